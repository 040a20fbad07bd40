// What a finished race earns, given to the player at once.
#pragma once

#include "backend/open_races.h"
#include "game/data/api/races.h"
#include "game/data/races/race_event_reward.h"

namespace torvex::backend {

struct RacePay {
    Shared<game::RaceEventRewardBreakdown> breakdown;
    Shared<game::Prizes> prizes;  // beside the breakdown; the game reveals them one by one
    Shared<game::LootCratePrizes> crate;
    Shared<game::Prizes> levelUpPrizes;
    Shared<game::Refunds> refunds;
    int32_t clubPointsSubbedOut = 0;  // cash

    // Into a response; all race ends name these alike.
    template <class Response>
    void PutInto(Response& response) const {
        response.rewardsBreakdown = breakdown;
        response.prizes = prizes;
        response.levelUpPrizes = levelUpPrizes;
        response.refunds = refunds;
        if constexpr (requires { response.clubPointsSubbedOut; })
            response.clubPointsSubbedOut = clubPointsSubbedOut;
    }
};

// A race that has just ended.
struct FinishedRace {
    RaceKind kind = RaceKind::Plain;
    Guid id;         // of the race, or of its live event
    Guid userCarId;  // none when the race came with its own car
    bool isWon = false;
};

// Every race that is driven to its end passes here, so its result is stored here, too. Some cars earn more points for
// the club.
RacePay PayRace(Call& call, const game::RaceEventReward& reward, const game::RaceResult& result,
                const FinishedRace& race);

}  // namespace torvex::backend
