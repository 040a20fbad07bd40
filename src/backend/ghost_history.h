// What a player reads about his races in a ghost event, also about those against his own ghost while he was away.
#pragma once

#include "backend/call.h"
#include "game/data/api/pvg.h"

namespace torvex::backend {

List<Shared<game::PvGRaceHistoryEntry>> HistoryOf(Call& call, const Guid& bucket);  // newest first
void ForgetHistory(Call& call, const Guid& bucket);

// Seconds: 0 for who gave up, whose history names no rival.
void AddToHistory(Call& call, const game::PvGEvent& event, game::PvGEventPlayerData& entry,
                  const game::PvGMatchmakeOpponent& rival, float seconds, int32_t trophies,
                  bool wasAway = false);
// The rival reads in his own history who has raced his ghost.
void TellRival(Call& call, const game::PvGEvent& event, const game::PvGMatchmakeOpponent& rival,
               float seconds, int32_t trophies);

}  // namespace torvex::backend
