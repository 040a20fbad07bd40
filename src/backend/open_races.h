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

// The new token. Nobody drives two races at a time, so one that is under way is given up.
Guid OpenRaceOfKind(Call& call, RaceKind kind, const Record& race);
void GiveUpRaces(Call& call);
void CloseRaceOfKind(Call& call, RaceKind kind);

void RequireAtHand(const Call& call, const game::UserCar& car);  // refused while it is being fused

struct StoredRace {
    Guid token;
    DateTime started;
    std::string data;   // the record that it was opened with
    double uptime = 0;  // of the machine at the start, in seconds

    // Also right when the clock was set back meanwhile. A machine that was restarted can't tell, so any time fits.
    double SecondsSinceStart(DateTime now) const;
};
std::optional<StoredRace> TryFindRaceOfKind(Call& call, RaceKind kind);
StoredRace FindRaceOfKind(Call& call, RaceKind kind);  // refused when none is open
[[noreturn]] void RefuseRaceThatIsOver();

// With the parts that the car had when the player set off. Before that he may choose his rival for as long as he likes.
void SetOwnCar(Call& call, RaceKind kind, const Guid& userCarId, const game::RaceResult& result,
               RaceLimits& limits);

// Closes the race, for every kind with opponents. A broken seal is refused and leaves it open; an impossible result is
// refused and closes it.
void FinishRace(Call& call, RaceKind kind, const game::RaceResult& result, const RaceLimits& limits);

}  // namespace torvex::backend
