// The prizes of the season pass. Each has a number: first the free ones of all levels, then the pro ones.
#pragma once

#include "game/data/reward_item_data.h"
#include "game/player/season_pass.h"

namespace torvex::game {

class SeasonPassPrizes : public SeasonPass {
public:
    int32_t FreePrizeIndex(int32_t level) const { return level - 1; }
    int32_t ProPrizeIndex(int32_t level) const { return m_levels.Count() + level - 1; }

    bool HasPrizeLevelsToClaim() const { return !m_prizeLevelsLeftToClaim.empty(); }
    int32_t GetAmountPrizeLevelsToClaim() const {
        return static_cast<int32_t>(m_prizeLevelsLeftToClaim.size());
    }
    int32_t GetNextPrizeLevelToClaim() const;  // the lowest one; -1 when nothing is left
    const std::vector<int32_t>& GetPrizeIndexesLeftToClaim() const { return m_prizeIndexesLeftToClaim; }
    bool IsPrizeIndexAvailableToClaim(int32_t index) const;

    struct LevelPrizes {
        Shared<Reward> free, pro;  // either may be none
    };
    std::optional<LevelPrizes> TryGetLevelPrizes(int32_t level) const;  // none for a level that doesn't exist
    std::pair<Shared<Reward>, int32_t> GetBigPrize() const;  // the season's, and its level; none at level 0
    bool IsCarPrize(const Guid& carId) const;                // of the running season
    static Shared<RewardItemData> ConvertRewardToRewardItemData(const Shared<Reward>& reward);

protected:
    void UpdatePrizesLeftToClaim();

private:
    std::vector<int32_t> m_prizeLevelsLeftToClaim, m_prizeIndexesLeftToClaim;
};

}  // namespace torvex::game
