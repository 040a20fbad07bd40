/*
 * Turns a level's prizes and refunds into reward entries and folds in what earlier levels left
 * pending in Game. The new list comes first, its cars are announced, the old entries are merged
 * into it, and the result replaces the pending rewards together with the summed refunds.
 */
#include "game/base/level_up_rewards.h"

#include "game/base/game.h"
#include "game/data/reward_item_data.h"
#include "game/data/wire/prizes.h"

namespace torvex::game {
namespace {

// With one side missing, the other is returned itself, not a copy; null comes out when both are
// missing.
Shared<Refunds> Sum(const Shared<Refunds>& earlier, const Shared<Refunds>& refunds) {
    if (!earlier || !refunds) return earlier ? earlier : refunds;
    const auto both = Make<Refunds>();
    both->userResources = Dictionary<Guid, int32_t>::New();
    for (const Shared<Refunds>& some : {earlier, refunds})
        for (const auto& [resource, amount] : some->userResources) both->userResources[resource] += amount;
    return both;
}

// What both levels give comes as one.
void AddTo(const RewardItemData::Items& rewards, const Shared<RewardItemData>& earlier) {
    const auto kindOf = [](const RewardItemData& reward) {
        return std::tie(reward.m_type, reward.m_id, reward.m_stringId, reward.m_manufacturer);
    };
    for (const Shared<RewardItemData>& reward : rewards) {
        if (kindOf(*reward) != kindOf(*earlier)) continue;
        // The first match takes the amount and ends the search: 50 now and 100 from before make
        // one entry of 150.
        reward->m_value0 += earlier->m_value0;
        reward->m_refund += earlier->m_refund;
        return;
    }
    rewards.Add(earlier);
}

}  // namespace

void QueueLevelUpRewards(const Shared<Prizes>& prizes, const Shared<Refunds>& refunds) {
    if (!prizes) return;
    Game& game = *Game::Get();
    const RewardItemData::Items rewards = RewardItemData::GetRewardsDataList(prizes, refunds);
    // Before the merge, so that this call gets the new level's rewards alone.
    game.AddPendingCarsFromRewards(PendingCarsToReveal::LevelUpCars, rewards);
    for (const Shared<RewardItemData>& earlier : game.PendingLevelUpRewards()) AddTo(rewards, earlier);
    game.SetPendingLevelUpRewards(rewards, Sum(game.PendingLevelUpRefunds(), refunds));
}

}  // namespace torvex::game
