// The goals of the season pass, by their index; a daily and a weekly one may share it.
#pragma once

#include "game/data/goal_type.h"
#include "game/data/wire/season_pass.h"

namespace torvex::game {

class SeasonPassGoals {
public:
    using GoalTypes = std::initializer_list<GoalTypeEnum>;
    using Goals = OrderedMap<int32_t, Shared<Goal>>;
    using Progress = List<Shared<GoalProgress>>;

    const Goals& DailyGoalDictionary() const { return m_daily.goals; }
    const Goals& WeeklyGoalDictionary() const { return m_weekly.goals; }
    // When the goal last moved, in ticks of the server's clock; 0 for one that hasn't since the start.
    int64_t LastUpdateOf(int32_t goalIndex, bool isWeekly) const;
    // False until the first boss race: before that the player doesn't know the pass.
    bool IsGoalTypeActive(GoalTypes types) const;

    // ---- goals that were completed and not shown yet, the oldest first
    bool HasGoalsCompletedToShow() const { return !m_daily.completed.empty() || !m_weekly.completed.empty(); }
    Shared<Goal> TakeFirstGoalCompletedToShow();
    List<Shared<Goal>> GetGoalsCompletedToShow() const;
    void ClearGoalsCompletedToShow();

    // ---- for developers
    void DebugQueueCompletedGoal();
    int DebugCompletedDailyGoals() const { return static_cast<int>(m_daily.completed.size()); }

protected:
    void SetGoals(const List<Shared<Goal>>& goals, bool isWeekly);  // none changes nothing
    void ClearGoals() { m_daily = m_weekly = {}; }                  // without a season there are none
    void ReplaceGoal(int32_t oldGoalIndex, const Shared<Goal>& goal, bool isWeekly);
    void UpdateActiveGoalTypes(const BattlePassPlayerData& playerData);
    // Takes changes over into the player's progress, and gives the goals that this has completed.
    std::vector<Shared<Goal>> MergeProgress(Progress& held, const Progress& changes, bool isWeekly);
    void QueueCompleted(const Progress& before, const Progress& now, bool isWeekly);

private:
    // The goals of one kind.
    struct GoalList {
        Goals goals;
        std::vector<int32_t> completed;                // to be shown
        std::unordered_map<int32_t, int64_t> updated;  // by goal, in ticks

        Shared<Goal> TakeFirstCompleted();
    };
    GoalList& ListOf(bool isWeekly) { return isWeekly ? m_weekly : m_daily; }

    GoalList m_daily, m_weekly;
    std::unordered_set<int32_t> m_activeGoalTypeSet;
};

// Where the progress names the goal; the end when it doesn't.
template <class Entries>
auto FindGoal(const Entries& entries, int32_t goalIndex) {
    return std::ranges::find_if(
        entries, [&](const Shared<GoalProgress>& entry) { return entry && entry->goalIndex == goalIndex; });
}

}  // namespace torvex::game
