// Races under way. A player has one of each kind at most, and a token serves one player, one race and one end.
#pragma once

#include "backend/call.h"
#include "backend/rules/race_limits.h"

namespace torvex::backend {

enum class RaceKind : int32_t {  // as they are stored
    Plain,
    Ladder,
    PvG,
    Milestone,
    Smash,
    LostToGhost,  // over, but it may be raced again
    LostOnLadder,
    LostMilestone
};

// The new token. A race of the kind that was open is closed.
Guid OpenRaceOfKind(Call& call, RaceKind kind, const Record& race);
void CloseRaceOfKind(Call& call, RaceKind kind);

struct StoredRace {
    Guid token;
    DateTime started;
    std::string data;  // the record that it was opened with
};
std::optional<StoredRace> TryFindRaceOfKind(Call& call, RaceKind kind);
StoredRace FindRaceOfKind(Call& call, RaceKind kind);  // refused when none is open
[[noreturn]] void RefuseRaceThatIsOver();

// Closes the race, for every kind with opponents. A broken seal is refused and leaves it open; an impossible result is
// refused and closes it.
void FinishRace(Call& call, RaceKind kind, const game::RaceResult& result, const RaceLimits& limits);

}  // namespace torvex::backend
