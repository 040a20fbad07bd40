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
