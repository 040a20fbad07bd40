// What a finished race earns, given to the player at once.
#pragma once

#include "backend/open_races.h"
#include "game/data/api/races.h"
#include "game/data/races/race_event_reward.h"

namespace torvex::backend {

struct RacePay : game::RaceRewards {
    Shared<game::LootCratePrizes> crate;
    template <class Response>
    void PutInto(Response& response) const {
        static_cast<game::RaceRewards&>(response) = *this;
        // A smash run lists the crates that it has won itself.
        if constexpr (requires { response.lootCratePrizes = crate; }) response.lootCratePrizes = crate;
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
// the club. The refunds go on from what the same request has refunded before.
RacePay PayRace(Call& call, const game::RaceEventReward& reward, const game::RaceResult& result,
                const FinishedRace& race, Shared<game::Refunds> refunds = nullptr);

}  // namespace torvex::backend
