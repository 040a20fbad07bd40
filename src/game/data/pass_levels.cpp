/*
 * Turns season pass points into levels and prices the skipping of levels. All of it rests on the
 * steps being in ascending order of points, with level n at index n - 1.
 */
#include "game/data/pass_levels.h"

namespace torvex::game {

PassLevels::PassLevels(const List<Shared<PassLevel>>& levels) {
    for (const Shared<PassLevel>& level : levels)
        if (level) m_steps.push_back({level->points, level->costToSkip});
}

int32_t PassLevels::LevelAt(int32_t points) const {
    // The steps before the first one out of reach are the levels reached: with steps at 100, 250
    // and 450, 250 points give level 2.
    const auto next =
        std::ranges::find_if(m_steps, [&](const PassLevelStep& step) { return step.points > points; });
    return static_cast<int32_t>(next - m_steps.begin());
}

int32_t PassLevels::PointsLimit(int32_t level) const {
    return level < 1 || level > Count() ? 0 : m_steps[static_cast<size_t>(level - 1)].points;
}

int32_t PassLevels::CostToSkip(int32_t level, int32_t points) const {
    // LevelAt is never negative, so this also turns away levels below 1 and keeps the index below
    // valid.
    if (level > Count() || level <= LevelAt(points)) return 0;

    const int32_t cost = m_steps[static_cast<size_t>(level - 1)].costToSkip;
    const int32_t start = PointsLimit(level - 1), gained = points - start;
    // The player hasn't got into this level yet, so all of it is missing.
    if (gained < 1) return cost;

    // In single precision, and up unless it is whole but for the rounding error.
    const auto length = static_cast<float>(PointsLimit(level) - start);
    // A level from 100 to 250 points that costs 50 is two thirds done at 200: 50 / 150 * 50 is
    // about 16.7, which makes 17. The length can't be 0 here, as the level would then count as
    // reached.
    const float price = (length - static_cast<float>(gained)) / length * static_cast<float>(cost);
    const float whole = std::trunc(price);
    return static_cast<int32_t>(whole) + (price - whole > 1e-6f * price ? 1 : 0);
}

Shared<LiveEventReward> ToLiveEventReward(const Reward& reward) {
    const auto converted = Make<LiveEventReward>();
    converted->rewardType = static_cast<RewardType>(reward.rewardType);
    converted->rewardId = reward.rewardId;
    converted->rewardAmount = reward.rewardAmount;
    return converted;
}

}  // namespace torvex::game
