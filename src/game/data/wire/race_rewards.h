// What the end of any race brings.
#pragma once

#include "game/data/wire/forward.h"

namespace torvex::game {

// RACE_REWARD_KEYS lists them for all responses. Backend and game pass them on as a whole.
struct RaceRewards {
    Shared<RaceEventRewardBreakdown> rewardsBreakdown;
    Shared<Prizes> prizes;  // beside the breakdown; the game reveals them one by one
    Shared<Prizes> levelUpPrizes;
    Shared<Refunds> refunds;
    int32_t clubPointsSubbedOut = 0;  // cash; plain races and smash runs don't tell it
};

}  // namespace torvex::game
