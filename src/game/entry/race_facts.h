// Small things about a race that its rules and its displays all ask for.
#pragma once

#include "game/data/events/live_event.h"
#include "game/data/races/boss_database.h"
#include "game/player/race_event_payload.h"

namespace torvex::game {

inline bool IsBossRace(RaceEventType kind) {
    return kind == RaceEventType::Boss || kind == RaceEventType::BossLadder;
}
// They can be raced only so often, and then count down.
inline bool IsTimedRace(RaceEventType kind) {
    return RaceEventTypeExtensions::IsDailyRace(kind) || kind == RaceEventType::DoublePayout;
}

Shared<BossData> BossOf(const RaceEventPayload& payload);      // none for a race without a boss
Shared<UserTier> ProgressOf(const RaceEventPayload& payload);  // none while its tier is locked
Duration TimeUntilAvailable(const RaceEventPayload& payload);  // zero for now

// The event of a live race, and the player's part in it.
struct LiveRace {
    Shared<EventBase> event;            // none for another kind of race, or when it is unknown
    Shared<EventPlayerDataBase> entry;  // none until he has registered
};
LiveRace LiveRaceOf(const RaceEventPayload& payload);
// Rungs, levels and ghosts are raced for tickets. 0 for other races.
int32_t TicketCostOf(const RaceEventPayload& payload);

// The player's next race of a kind, as it stands on the map.
Shared<RaceEventPayload> MapRace(CarClass carClass, int32_t tier, RaceEventType kind, MapSlotIndex slot,
                                 const Guid& liveEventId, int32_t carPP);
// The same kind and place, looked up anew for a car of that strength.
Shared<RaceEventPayload> Renewed(const RaceEventPayload& payload, int32_t carPP,
                                 std::optional<int32_t> tier = {});
// The race for the last boss's car, also once the try without the boost is lost.
Shared<RaceEventPayload> SuperBoostRaceOf(const RaceEventPayload& payload);

}  // namespace torvex::game
