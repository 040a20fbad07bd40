// Rewards from the real tables, for screen samples and tests.
#pragma once

#include "game/data/reward_item_data.h"

namespace torvex::game {

Shared<RewardItemData> SampleReward(RewardType type);
Shared<Refunds> SampleRefunds();

}  // namespace torvex::game
