// The season pass of one player while a request runs. Handlers say what has happened (Call::Happened); here the goals
// count it, and the response tells what has moved.
#pragma once

#include "backend/call.h"
#include "backend/rules/schedule.h"
#include "game/data/api/races.h"
#include "game/data/pass_levels.h"

namespace torvex::backend {

struct Season {
    Guid player, pass;
    Window window;  // the player's own
    Shared<game::BattlePassPlayerData> progress;
    Shared<game::BattlePassData> change;  // none while nothing has moved
};

// On the first use of a day its goals are dealt, and the player's visit counts.
Season& SeasonOf(Call& call);
Shared<game::TXBattlePass> PassOf(Call& call);  // the running season, with this player's goals
game::PassLevels LevelsOf(const Tables& tables);
// The numbers of the prizes that the player has reached and not collected.
std::vector<int32_t> PrizesLeft(const Tables& tables, const game::BattlePassPlayerData& progress);
// Of an earlier season; none when the player wasn't there.
Shared<game::BattlePassPlayerData> EarlierSeason(Call& call, const Guid& pass);
void SaveEarlierSeason(Call& call, const Guid& pass, const game::BattlePassPlayerData& progress);
Shared<game::EndedBattlePass> EndedPassOf(Call& call);  // the first one that still has prizes for the player
void StoreSeason(Call& call, Record& response);         // after a request that may have changed something

void ReportRace(Call& call, const game::RaceResult& result);  // all but the win

// Points that the player is given. The price of the next level follows.
void AddPassPoints(Call& call, int32_t points);
void UnlockPass(Call& call, bool isVeteran);  // a veteran also gets levels at once

// ---- one goal of the player
struct PlayersGoal {
    Shared<game::Goal> goal;
    Shared<game::GoalProgress>* progress = nullptr;  // its place in the player's list
};
PlayersGoal FindGoal(Call& call, int32_t goalIndex, bool isWeekly);  // refused when it isn't his
void SetGoalProgress(Call& call, const PlayersGoal& goal, double progression, bool isWeekly);
// Another one takes its place: the named one, or any that the player doesn't have.
PlayersGoal SwapGoal(Call& call, int32_t goalIndex, bool isWeekly, std::optional<int32_t> newGoalIndex = {});
void DealGoals(Call& call, bool isWeekly);  // anew, for developers

}  // namespace torvex::backend
