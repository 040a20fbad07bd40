#include "game/base/level_up_rewards.h"

#include "game/base/game.h"
#include "game/data/reward_item_data.h"

namespace torvex::game {

void QueueLevelUpRewards(const Shared<Prizes>& prizes, const Shared<Refunds>& refunds) {
    if (!prizes) return;
    Game& game = *Game::Get();
    const RewardItemData::Items rewards = RewardItemData::GetRewardsDataList(prizes, refunds);
    game.AddPendingCarsFromRewards(PendingCarsToReveal::LevelUpCars, rewards);
    for (const Shared<RewardItemData>& earlier : game.PendingLevelUpRewards()) rewards.Add(earlier);
    game.SetPendingLevelUpRewards(rewards, refunds);
}

}  // namespace torvex::game
