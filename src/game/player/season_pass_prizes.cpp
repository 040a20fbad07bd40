/*
 * Works out which prizes the player can still claim, and finds prizes by level, by mark or by car.
 * UpdatePrizesLeftToClaim derives two lists, of levels and of prize numbers, from the pass, the
 * current level and what has been claimed. The questions about claiming only read these lists, so
 * they give the state of its last run, which has to follow each change of the player's data.
 */
#include "game/player/season_pass_prizes.h"

namespace torvex::game {

// A level counts as soon as it has any prize. Then its free number must be claimed, even without a free prize.
void SeasonPassPrizes::UpdatePrizesLeftToClaim() {
    m_prizeLevelsLeftToClaim.clear();
    m_prizeIndexesLeftToClaim.clear();
    if (!m_currentBattlePass || !m_battlePassPlayerData) return;

    const List<int32_t>& claimed = m_battlePassPlayerData->prizeLevelsClaimed;
    for (int32_t level = 1; level <= GetCurrentLevel(); ++level) {
        const auto prizes = TryGetLevelPrizes(level);
        if (!prizes || (!prizes->free && !prizes->pro)) continue;
        bool isLeft = false;
        // With 10 levels, level 3 has the numbers 2 and 12. If the player is at level 3 and has
        // claimed 0 and 1, then 2 is left; with the pro pass it is 10, 11, 2 and 12, so the
        // numbers aren't in ascending order.
        for (const int32_t index : {FreePrizeIndex(level), ProPrizeIndex(level)}) {
            if (claimed.Contains(index) || (index != FreePrizeIndex(level) && !IsProUnlocked())) continue;
            m_prizeIndexesLeftToClaim.push_back(index);
            isLeft = true;
        }
        // Once per level, even if both its numbers are left. The loop goes upwards, so the front
        // is the lowest level.
        if (isLeft) m_prizeLevelsLeftToClaim.push_back(level);
    }
}

int32_t SeasonPassPrizes::GetNextPrizeLevelToClaim() const {
    return m_prizeLevelsLeftToClaim.empty() ? -1 : m_prizeLevelsLeftToClaim.front();
}

bool SeasonPassPrizes::IsPrizeIndexAvailableToClaim(int32_t index) const {
    return std::ranges::count(m_prizeIndexesLeftToClaim, index) > 0;
}

std::optional<SeasonPassPrizes::LevelPrizes> SeasonPassPrizes::TryGetLevelPrizes(int32_t level) const {
    // A level outside the pass gives no value at all, while an empty entry within it gives a value
    // without prizes. Level 1 is at position 0.
    if (!m_currentBattlePass || level < 1 || level > m_currentBattlePass->levels.Count()) return std::nullopt;
    const auto first = [](const List<Shared<Reward>>& rewards) {
        return rewards.IsEmpty() ? nullptr : rewards.First();
    };
    const Shared<PassLevel>& entry = m_currentBattlePass->levels[level - 1];
    return entry ? LevelPrizes{first(entry->amateurRewards), first(entry->proRewards)} : LevelPrizes();
}

// The first one that is marked; without a mark, the last pro prize.
std::pair<Shared<Reward>, int32_t> SeasonPassPrizes::GetBigPrize() const {
    if (!m_currentBattlePass || m_currentBattlePass->levels.IsEmpty()) return {};
    const List<Shared<PassLevel>>& levels = m_currentBattlePass->levels;
    for (int32_t i = 0; i < levels.Count(); ++i) {
        if (!levels[i]) continue;
        // The lowest level with a mark wins, and within a level a pro prize goes before a free
        // one.
        for (const List<Shared<Reward>>& rewards : {levels[i]->proRewards, levels[i]->amateurRewards})
            for (const Shared<Reward>& reward : rewards)
                if (reward && reward->isBigPrize) return {reward, i + 1};
    }
    // Only the last level is asked here. If it has no pro prize the result is empty, with level 0,
    // even when earlier levels have some.
    if (!levels.Last()) return {};
    const List<Shared<Reward>>& last = levels.Last()->proRewards;
    return last.IsEmpty() ? std::pair<Shared<Reward>, int32_t>() : std::pair(last.Last(), levels.Count());
}

bool SeasonPassPrizes::IsCarPrize(const Guid& carId) const {
    // This also makes sure that there is a pass, which the search below uses unchecked.
    if (!IsPassActive()) return false;
    return std::ranges::any_of(m_currentBattlePass->levels, [&](const Shared<PassLevel>& level) {
        const auto isIt = [&](const Shared<Reward>& reward) {
            // The type is compared first, so only the id of a car is parsed. An id that can't be
            // parsed equals no car.
            return reward && reward->rewardType == static_cast<int32_t>(RewardType::Car) &&
                   Guid::Parse(OrEmpty(reward->rewardId)) == carId;
        };
        return level && (std::ranges::any_of(level->amateurRewards, isIt) ||
                         std::ranges::any_of(level->proRewards, isIt));
    });
}

Shared<RewardItemData> SeasonPassPrizes::ConvertRewardToRewardItemData(const Shared<Reward>& reward) {
    return reward ? RewardItemData::GetDataFromLiveReward(*ToLiveEventReward(*reward)) : nullptr;
}

}  // namespace torvex::game
