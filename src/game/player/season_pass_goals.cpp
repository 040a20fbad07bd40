/*
 * Holds the daily and the weekly goals, finds out which ones have just been completed and queues
 * those until they are shown. Completion is a change from incomplete to complete, seen either by
 * merging single changes into the held progress or by comparing two whole states. The queues hold
 * indexes and not goals, so a goal is looked up only when it is taken, and may be gone by then.
 * The set of active goal types is a separate extract of the progress, and is as fresh as its last
 * update.
 */
#include "game/player/season_pass_goals.h"

#include "game/base/game.h"
#include "game/player/ftue_manager.h"

namespace torvex::game {

void SeasonPassGoals::SetGoals(const List<Shared<Goal>>& goals, bool isWeekly) {
    if (!goals.Exists()) return;
    // Only the goals are replaced. The queue and the update times stay, so a queued index may no
    // longer have a goal.
    ListOf(isWeekly).goals.Clear();
    for (const Shared<Goal>& goal : goals)
        if (goal) ListOf(isWeekly).goals.Set(goal->goalIndex, goal);
}

void SeasonPassGoals::ReplaceGoal(int32_t oldGoalIndex, const Shared<Goal>& goal, bool isWeekly) {
    // Removing comes first: if the new goal has the old one's index, the other order would delete
    // it again. The goal must not be null.
    ListOf(isWeekly).goals.Remove(oldGoalIndex);
    ListOf(isWeekly).goals.Set(goal->goalIndex, goal);
}

int64_t SeasonPassGoals::LastUpdateOf(int32_t goalIndex, bool isWeekly) const {
    const auto& updated = (isWeekly ? m_weekly : m_daily).updated;
    const auto found = updated.find(goalIndex);
    return found == updated.end() ? 0 : found->second;
}

// ---------------------------------------------------------------- progress

std::vector<Shared<Goal>> SeasonPassGoals::MergeProgress(Progress& held, const Progress& changes,
                                                         bool isWeekly) {
    // held is a reference into the player's data, so the list made here stays there for the next
    // merge.
    if (!held.Exists()) held = List<Shared<GoalProgress>>::New();
    GoalList& list = ListOf(isWeekly);

    std::vector<Shared<Goal>> completed;
    for (const Shared<GoalProgress>& change : changes) {
        if (!change) continue;
        list.updated[change->goalIndex] = Game::ServerUtcDateTime().Ticks();
        const auto entry = FindGoal(held, change->goalIndex);
        if (entry == held.end()) {
            held.Add(change);
            continue;
        }
        // Compared before the entry is overwritten. Only the step from incomplete to complete
        // counts, so a completed goal that is told of twice is reported once and its points aren't
        // added again.
        if (!(*entry)->isComplete && change->isComplete) {
            list.completed.push_back(change->goalIndex);
            // The caller needs the goal itself for its points, so one that isn't known is queued
            // but not returned.
            if (const Shared<Goal>* goal = list.goals.Find(change->goalIndex)) completed.push_back(*goal);
        }
        *entry = change;
    }
    return completed;
}

void SeasonPassGoals::QueueCompleted(const Progress& before, const Progress& now, bool isWeekly) {
    // Entries are compared by position. Lists of different length queue nothing, and neither does
    // a pair whose indexes differ, as after a swap.
    if (before.Count() != now.Count()) return;
    for (int i = 0; i < now.Count(); ++i)
        if (before[i] && now[i] && before[i]->goalIndex == now[i]->goalIndex && !before[i]->isComplete &&
            now[i]->isComplete)
            ListOf(isWeekly).completed.push_back(now[i]->goalIndex);
}

void SeasonPassGoals::UpdateActiveGoalTypes(const BattlePassPlayerData& playerData) {
    // Built anew each time, since a type stays active while any goal of it is incomplete: of two
    // goals with one type, completing the first must not remove it.
    m_activeGoalTypeSet.clear();
    for (const auto& entries : {playerData.dailyGoalProgress, playerData.weeklyGoalProgress})
        for (const Shared<GoalProgress>& entry : entries)
            if (entry && !entry->isComplete) m_activeGoalTypeSet.insert(entry->type);
}

bool SeasonPassGoals::IsGoalTypeActive(GoalTypes types) const {
    return Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable) &&
           std::ranges::any_of(types, [this](GoalTypeEnum type) {
               return m_activeGoalTypeSet.contains(static_cast<int32_t>(type));
           });
}

// ---------------------------------------------------------------- completed and not shown yet

// None when the goal has gone meanwhile.
Shared<Goal> SeasonPassGoals::GoalList::TakeFirstCompleted() {
    if (completed.empty()) return nullptr;
    const int32_t index = completed.front();
    // The index leaves the queue even when its goal is gone, or it would block those behind it.
    completed.erase(completed.begin());
    const Shared<Goal>* goal = goals.Find(index);
    return goal ? *goal : nullptr;
}

Shared<Goal> SeasonPassGoals::TakeFirstGoalCompletedToShow() {
    // Daily goals go before weekly ones, whichever was completed first. If the first daily index
    // has no goal it is dropped and the weekly queue is asked, so null can come while daily ones
    // still wait.
    if (const Shared<Goal> goal = m_daily.TakeFirstCompleted()) return goal;
    return m_weekly.TakeFirstCompleted();
}

List<Shared<Goal>> SeasonPassGoals::GetGoalsCompletedToShow() const {
    // A new list that skips goals that are gone. The queues stay as they are until they are
    // cleared or taken from.
    const auto completed = List<Shared<Goal>>::New();
    for (const GoalList* list : {&m_daily, &m_weekly})
        for (const int32_t index : list->completed)
            if (const Shared<Goal>* goal = list->goals.Find(index)) completed.Add(*goal);
    return completed;
}

void SeasonPassGoals::ClearGoalsCompletedToShow() {
    m_daily.completed.clear();
    m_weekly.completed.clear();
}

void SeasonPassGoals::DebugQueueCompletedGoal() {
    // Queues the first daily goal that isn't queued yet, so repeated calls go through them one by
    // one and then do nothing.
    for (const auto& [index, goal] : m_daily.goals)
        if (std::ranges::count(m_daily.completed, index) == 0) return m_daily.completed.push_back(index);
}

}  // namespace torvex::game
