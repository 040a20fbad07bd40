// Races under way. A player has one of each kind at most, and a token serves one player, one race and one end.
#pragma once

#include "backend/call.h"

namespace torvex::backend {

enum class RaceKind : int32_t { Plain, Ladder, PvG, Milestone };  // as they are stored

// The new token. A race of the kind that was open is closed.
Guid OpenRaceOfKind(Call& call, RaceKind kind, const Record& race);
void CloseRaceOfKind(Call& call, RaceKind kind);

struct StoredRace {
    Guid token;
    DateTime started;
    std::string data;  // the record that it was opened with
};
StoredRace FindRaceOfKind(Call& call, RaceKind kind);  // refused when none is open
[[noreturn]] void RefuseRaceThatIsOver();

}  // namespace torvex::backend
