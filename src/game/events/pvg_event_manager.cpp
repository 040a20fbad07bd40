/*
 * Follows the events, the player's entries and the trophy configuration, and turns trophies and
 * final positions into indexes of reward groups and tiers. Retries and quits go to the backend,
 * and their answers refresh the kept event and entry. A retry paid with an advert also reports the
 * advert by an event, to which RewardedAdsManager listens.
 */
#include "game/events/pvg_event_manager.h"

#include "game/data/api/pvg.h"
#include "game/player/user_car_manager.h"
#include "game/race/race_controller.h"

namespace torvex::game {

LocalisationKeys PvGRaceHistoryEntry::raceTrackKey() const {
    return TryParse<LocalisationKeys>(raceTrack.value_or("")).value_or(LocalisationKeys::None);
}

DESCRIBE(PVGEventManager, LiveEventManager) {}

void PVGEventManager::Subscribe() {
    Follow<PvGEvent, PvGEventPlayerData>(GameEventCode::Network_ReceivedPVGEvents,
                                         GameEventCode::Network_ReceivedPVGEventsPlayerData);
    SubscribeTo(GameEventCode::Network_ReceivedPVGConfig, [this](const Value& payload) {
        m_config = payload.If<Shared<game::PvGConfig>>().value_or(nullptr);
    });
}

// Shared by both ways of paying. No fuel is passed on here, unlike in the retries of ladders and
// milestones.
void PVGEventManager::TakeRetry(const PvGRaceRestart& response) {
    Take(response.pvgEvent);
    Take(response.pvgEventPlayerData);
    if (const auto& pending = RaceController::RaceEventPayload())
        RaceController::SetRaceEventPayload(RaceEventPayload::Copy(pending));
    TakeRace(response.raceToken, nullptr);
}

int32_t PVGEventManager::CalculateTrophyBandIndex(int32_t trophies) const {
    int32_t reached = 0;
    // The walk ends at the first index without a band, and goes on past bands that are out of
    // reach. With bands from 0, 100 and 300 trophies, 150 trophies give index 1. Too few trophies
    // for the first band also give 0.
    for (int32_t index = 0; const auto band = m_config ? m_config->GetTrophyBand(index) : nullptr; ++index)
        if (band->requiredTrophies <= trophies) reached = index;
    return reached;
}

Shared<PvGEventRewardTrophyGroup> PVGEventManager::RewardTrophyGroupForTrophies(
    const Shared<PvGEvent>& event, int32_t trophies) const {
    const int32_t band = CalculateTrophyBandIndex(trophies);
    // The band's index doubles as the index of the reward group. It is never negative, so only the
    // upper end needs a check.
    return event && band < event->rewardTrophyGroups.Count() ? event->rewardTrophyGroups[band] : nullptr;
}

int32_t PVGEventManager::PvGEventRewardTierIndexForPosition(const Shared<PvGEventRewardTrophyGroup>& group,
                                                            int32_t position) {
    if (!group || group->tiers.IsEmpty()) return -1;
    int32_t lastPosition = 0;
    for (int32_t index = 0; index < group->tiers.Count(); ++index) {
        // Adds up to the last position that this tier rewards. Tiers for 1, 2 and 7 people end at
        // positions 1, 3 and 10, so position 3 gives index 1, and position 11 falls through to 3,
        // the count of tiers.
        lastPosition += group->tiers[index]->numPeopleInTier;
        if (lastPosition >= position) return index;
    }
    return group->tiers.Count();
}

void PVGEventManager::NetworkRaceRetry(TypedRewardedAd::RewardType payment, const PvGEvent& event) {
    using Type = TypedRewardedAd::RewardType;
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    const PvGRetryRequest request{event.id, car ? car->userCarId : Guid(), PendingRaceToken()};
    // Other kinds of payment send nothing and leave m_request as it was, so its state is then
    // still that of the request before.
    if (payment == Type::Gold) {
        m_request = Request(Api::PvGRetryForGold, request).OnSuccess(this, &PVGEventManager::TakeRetry);
    } else if (payment == Type::PVGRematch) {
        const auto take = [this](const PvGRewardedAdRetryResponse& response) {
            TakeRetry(response);
            EventRouter::Route(GameEventCode::Network_PVGRematchAdCompleted,
                               Make<TypedRewardedAd>(Type::PVGRematch, response.rewardedAd));
        };
        m_request = Request(Api::PvGRetryForAd, request).OnSuccess(this, take);
    }
}

void PVGEventManager::NetworkRaceQuit(const PvGEvent& event, const PvGEventPlayerData& playerData,
                                      const GhostOpponent& opponent, bool isQuiet) {
    const auto take = [this](const PvGQuitRaceResponse& response) {
        Take(response.pvgEvent);
        Take(response.pvgEventPlayerData);
    };
    const PvGQuitRaceRequest request{event.id, playerData.bucketId, opponent.ghostId};
    m_request = Request(Api::PvGQuitRace, request, isQuiet).OnSuccess(this, take);
}

}  // namespace torvex::game
