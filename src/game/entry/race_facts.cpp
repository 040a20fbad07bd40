/*
 * Answers questions about a race from its payload and builds new payloads from old ones. The
 * lookups combine the databases, the player's tiers and the live event managers; BossOf,
 * TimeUntilAvailable and LiveRaceOf give an empty result when a part they need is missing. A new
 * payload is made from class, tier, kind, map slot and live event, so the race index of the old
 * one is not handed over.
 */
#include "game/entry/race_facts.h"

#include "game/live_events/live_events_manager.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {

Shared<BossData> BossOf(const RaceEventPayload& payload) {
    const Shared<RaceEventData> race = payload.RaceEvent();
    if (!race || !IsBossRace(payload.RaceEventType())) return nullptr;
    // A ladder boss belongs to the class as a whole, so the tier takes no part in that lookup.
    return payload.RaceEventType() == RaceEventType::Boss
               ? BossDatabase::Get(payload.CarClass(), payload.Tier(), race->BossIndex)
               : BossDatabase::GetBossLadder(payload.CarClass(), race->BossIndex);
}

Shared<UserTier> ProgressOf(const RaceEventPayload& payload) {
    return Game::UserTierManager()->GetUserTier(payload.CarClass(), payload.Tier());
}

Duration TimeUntilAvailable(const RaceEventPayload& payload) {
    const Shared<UserTier> progress = ProgressOf(payload);
    const Shared<RaceEventData> race = payload.RaceEvent();
    // Zero also stands for a locked tier, a missing race and a kind that isn't timed, so it
    // doesn't prove that the race can be started.
    if (!progress || !race || !IsTimedRace(payload.RaceEventType())) return {};
    return progress->getTimeUntilNextAvailableRace(payload.RaceEventType(), Game::ServerUtcDateTime(),
                                                   race->TimePeriodMaxRaces, race->TimePeriodInMins);
}

LiveRace LiveRaceOf(const RaceEventPayload& payload) {
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(payload.RaceEventType());
    if (!manager || !payload.TierEvent()) return {};
    const Shared<EventBase> event = manager->GetEventBaseForTierEvent(payload.TierEvent());
    return {event, manager->GetPlayerDataForEvent(event)};
}

int32_t TicketCostOf(const RaceEventPayload& payload) {
    const RaceEventType kind = payload.RaceEventType();
    using Kinds = RaceEventTypeExtensions;
    // The kind is tested first because the manager is used straight away below.
    if (!Kinds::IsLiveLadderEvent(kind) && !Kinds::IsMilestoneEvent(kind) && !Kinds::IsPvGEvent(kind))
        return 0;
    return LiveEventsManager::GetEventManager(kind)->GetTicketCost(LiveRaceOf(payload).event);
}

Shared<RaceEventPayload> MapRace(CarClass carClass, int32_t tier, RaceEventType kind, MapSlotIndex slot,
                                 const Guid& liveEventId, int32_t carPP) {
    return Make<RaceEventPayload>(carClass, tier, kind, slot, liveEventId, nullptr, carPP,
                                  RaceEventOpenContext::WorldMap, false);
}

Shared<RaceEventPayload> Renewed(const RaceEventPayload& payload, int32_t carPP,
                                 std::optional<int32_t> tier) {
    const auto renewed = MapRace(payload.CarClass(), tier.value_or(payload.Tier()), payload.RaceEventType(),
                                 payload.MapSlotIndex(), payload.LiveEventId(), carPP);
    // MapRace sets the world map as context and no boost, so both have to be carried over from the
    // old payload.
    renewed->OpenContext = payload.OpenContext;
    renewed->PlayerSuperBoostModeActive = payload.PlayerSuperBoostModeActive;
    return renewed;
}

Shared<RaceEventPayload> SuperBoostRaceOf(const RaceEventPayload& payload) {
    return Make<RaceEventPayload>(payload.CarClass(), payload.Tier(), payload.RaceEventType(),
                                  payload.MapSlotIndex(), payload.LiveEventId(), nullptr,
                                  payload.CurrentCarPP(), payload.OpenContext, true);
}

}  // namespace torvex::game
