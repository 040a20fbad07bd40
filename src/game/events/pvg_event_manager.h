// Races against the recorded drives of other players, for trophies.
#pragma once

#include "game/data/events/pvg_event.h"
#include "game/events/live_event_manager.h"

namespace torvex::game {

struct PvGRaceRestart;

class PVGEventManager : public LiveEventManager {
    REGISTERED(PVGEventManager)
public:
    Shared<PvGEvent> PVGEventForTierEvent(const Shared<TierEvent>& tierEvent) const {
        return FindEvent(tierEvent).As<PvGEvent>();
    }
    Shared<PvGEventPlayerData> PlayerDataForEvent(const Shared<PvGEvent>& event) const {
        return FindPlayerData(event).As<PvGEventPlayerData>();
    }
    const Shared<game::PvGConfig>& PvGConfig() const { return m_config; }  // none before the first sync
    // The highest band that so many trophies reach; 0 without bands.
    int32_t CalculateTrophyBandIndex(int32_t trophies) const;
    // The event's rewards for that band; none when it has none.
    Shared<PvGEventRewardTrophyGroup> RewardTrophyGroupForTrophies(const Shared<PvGEvent>& event,
                                                                   int32_t trophies) const;
    // The tier that rewards a final position, from 1 on. Behind the last tier comes the default one; -1 without tiers.
    static int32_t PvGEventRewardTierIndexForPosition(const Shared<PvGEventRewardTrophyGroup>& group,
                                                      int32_t position);

    // The pending race once more, against the same ghost: for Gold, or for the advert PVGRematch.
    void NetworkRaceRetry(TypedRewardedAd::RewardType payment, const PvGEvent& event);
    // Counts as a loss.
    void NetworkRaceQuit(const PvGEvent& event, const PvGEventPlayerData& playerData,
                         const GhostOpponent& opponent, bool isQuiet);

protected:
    void Subscribe() override;

private:
    void TakeRetry(const PvGRaceRestart& response);

    Shared<game::PvGConfig> m_config;
};

}  // namespace torvex::game
