/*
 * Fills the base class's lists with ladders and the player's progress on them, and decides from
 * both whether a race can still be repeated. A retry asks the backend for the pending race again
 * and passes the answer on to the base class.
 */
#include "game/events/pve_ladder_manager.h"

#include "game/data/api/ladders.h"

namespace torvex::game {

DESCRIBE(PVELadderManager, LiveEventManager) {}

void PVELadderManager::Subscribe() {
    Follow<LadderEvent, LadderEventPlayerData>(GameEventCode::Network_ReceivedPVELadders,
                                               GameEventCode::Network_ReceivedPVELaddersPlayerData);
}

void PVELadderManager::CarryOver(const EventBase& older, EventBase& newer) const {
    auto& requirements = static_cast<LadderEvent&>(newer).carRequirements;
    // Only an empty list is filled, so requirements that the newer copy brings along win over the
    // older ones.
    if (requirements.IsEmpty()) requirements = static_cast<const LadderEvent&>(older).carRequirements;
}

bool PVELadderManager::OpenedEventHasEndedPopup(const Shared<RaceEventPayload>& payload) const {
    if (!payload || !RaceEventTypeExtensions::IsLiveLadderEvent(payload->RaceEventType())) return false;
    const Shared<LadderEvent> ladder = LadderEventForTierEvent(payload->TierEvent());
    if (!ladder) return false;
    const Shared<LadderEventPlayerData> entry = PlayerDataForEvent(ladder);
    // The player's own end time goes before the ladder's, which counts only while there is no
    // entry.
    const bool hasEnded = Game::ServerUtcDateTime() > (entry ? entry->endDateTime : ladder->endDate);
    // A climbed ladder is over before its time: with 30 rungs in total, rung 30 opens the popup
    // and rung 29 does not.
    if (!hasEnded && !(entry && entry->rung == ladder->totalRungs)) return false;
    OpenEventHasEndedPopup(*ladder, LocalisationKeys::LADDER_REMATCH_AFTER_EVENT_END_POPUP_MESSAGE);
    return true;
}

void PVELadderManager::NetworkRaceRetry(const Shared<TierEvent>& tierEvent) {
    const Shared<LadderEvent> ladder = LadderEventForTierEvent(tierEvent);
    const auto take = [this](const ILadderStartRaceResponse& response) {
        Take(response.ladderPlayerData);
        TakeRace(response.raceToken, response.fuel);
    };
    const LadderRetryRequest request{ladder ? ladder->id : Guid(), PendingRaceToken()};
    m_request = Request(Api::LadderRetryRace, request).OnSuccess(this, take);
}

}  // namespace torvex::game
