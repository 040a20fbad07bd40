// The goals of the season pass, and how the backend's news about them comes in.
#include "core/time_text.h"
#include "game/base/analytics.h"
#include "game/player/ftue_manager.h"
#include "game/player/torvex_pass_manager.h"

namespace torvex::game {
namespace {

// Null entries are skipped, and a missing goal gives the end iterator. Callers write through the
// iterator to replace an entry in its place.
template <class Entries>
auto FindGoal(const Entries& entries, int32_t goalIndex) {
    return std::ranges::find_if(
        entries, [&](const Shared<GoalProgress>& entry) { return entry && entry->goalIndex == goalIndex; });
}

}  // namespace

// ---------------------------------------------------------------- a change

// Only what moved, without a total: the points of a completed goal are added here.
void TorvexPassManager::ReceiveBattlePassData(const Shared<BattlePassData>& change) {
    // A change can only be applied to a state that is already held; before the first whole state
    // it is dropped.
    if (!change || !m_battlePassPlayerData) return;
    // With this flag the rest of the change is ignored, as the whole state is asked for instead.
    if (change->needToRefresh) return UpdateWhenAllowed();

    // Zero or less leaves the cost as it was.
    if (change->upgradeToNextLevelCost > 0)
        m_battlePassPlayerData->upgradeToNextLevelCost = change->upgradeToNextLevelCost;
    // The daily or weekly kind is kept beside each goal, because the announcements come after both
    // lists have been merged and must still tell it.
    std::vector<std::pair<Shared<Goal>, bool>> completed;
    for (const bool isWeekly : {false, true})
        for (const Shared<Goal>& goal :
             MergeGoals(isWeekly ? change->battlePassWeeklyGoalProgress : change->battlePassDailyGoalProgress,
                        isWeekly))
            completed.emplace_back(goal, isWeekly);

    // Whoever hears of a goal may ask anything, so all is in place before the first one is announced.
    for (const auto& [goal, isWeekly] : completed) m_battlePassPlayerData->currentPoints += goal->pointsWorth;
    UpdateWhatFollows();
    for (const auto& [goal, isWeekly] : completed) {
        EventRouter::Route(BattlePassEventCode::GoalComplete, List<Value>{goal, isWeekly});
        Analytics::TorvexPass::ChallengeComplete(m_currentBattlePass, m_battlePassPlayerData,
                                                 GetCurrentLevel(), *goal, isWeekly);
    }
    EventRouter::Route(BattlePassEventCode::PlayerDataChanged, m_battlePassPlayerData);
}

// Gives the goals that this has completed.
std::vector<Shared<Goal>> TorvexPassManager::MergeGoals(const List<Shared<GoalProgress>>& changes,
                                                        bool isWeekly) {
    // A reference, so that a list created on the next line becomes part of the player data and not
    // just a local copy.
    List<Shared<GoalProgress>>& held =
        isWeekly ? m_battlePassPlayerData->weeklyGoalProgress : m_battlePassPlayerData->dailyGoalProgress;
    if (!held.Exists()) held = List<Shared<GoalProgress>>::New();
    GoalList& list = ListOf(isWeekly);

    std::vector<Shared<Goal>> completed;
    for (const Shared<GoalProgress>& change : changes) {
        if (!change) continue;
        // Noted for each change, whether or not it completes the goal. LastUpdateOf reads it.
        list.updated[change->goalIndex] = Game::ServerUtcDateTime().Ticks();
        const auto entry = FindGoal(held, change->goalIndex);
        // There is no earlier state to compare with, so a goal that is new to the list is only
        // stored, and isn't treated as just completed even if it arrives complete.
        if (entry == held.end()) {
            held.Add(change);
            continue;
        }
        // Only the step from incomplete to complete counts. The same news arriving twice adds the
        // points and the announcement once.
        if (!(*entry)->isComplete && change->isComplete) {
            list.completed.push_back(change->goalIndex);
            // The index is queued above even if the goal itself isn't known, but only a known goal
            // is returned, since its points are needed. Those who read the queue look the goal up
            // again.
            if (const Shared<Goal>* goal = list.goals.Find(change->goalIndex)) completed.push_back(*goal);
        }
        *entry = change;
    }
    return completed;
}

// ---------------------------------------------------------------- the whole state

// It has its own total.
void TorvexPassManager::ReceiveBattlePassPlayerData(const Shared<BattlePassPlayerData>& playerData) {
    // The comparison needs the old state, so it comes before the replacement. The first state has
    // nothing to be compared with and queues nothing. No points are added and no GoalComplete is
    // routed here; the goals are only queued to be shown.
    if (playerData && m_battlePassPlayerData) {
        QueueCompleted(m_battlePassPlayerData->dailyGoalProgress, playerData->dailyGoalProgress, false);
        QueueCompleted(m_battlePassPlayerData->weeklyGoalProgress, playerData->weeklyGoalProgress, true);
    }
    m_battlePassPlayerData = playerData;
    UpdateWhatFollows();
    EventRouter::Route(BattlePassEventCode::PlayerDataChanged, playerData);
}

void TorvexPassManager::QueueCompleted(const List<Shared<GoalProgress>>& before,
                                       const List<Shared<GoalProgress>>& now, bool isWeekly) {
    // Entries are compared by position. Lists of different length are not compared at all, and a
    // position that now holds another goal is passed over.
    if (before.Count() != now.Count()) return;
    for (int i = 0; i < now.Count(); ++i)
        if (before[i] && now[i] && before[i]->goalIndex == now[i]->goalIndex && !before[i]->isComplete &&
            now[i]->isComplete)
            ListOf(isWeekly).completed.push_back(now[i]->goalIndex);
}

// Both results are derived from the player data, so this has to run after each change to it and
// before the change is announced.
void TorvexPassManager::UpdateWhatFollows() {
    UpdateActiveGoalTypes();
    UpdatePrizesLeftToClaim();
}

// ---------------------------------------------------------------- a swap

// The new goal takes the old one's place in its week.
void TorvexPassManager::ReceiveSwapGoals(int32_t oldGoalIndex, const Shared<Goal>& goal,
                                         const Shared<GoalProgress>& progress, bool isWeekly) {
    if (!goal || !progress || !m_battlePassPlayerData) return;
    const List<Shared<GoalProgress>>& held =
        isWeekly ? m_battlePassPlayerData->weeklyGoalProgress : m_battlePassPlayerData->dailyGoalProgress;
    const auto entry = FindGoal(held, oldGoalIndex);
    // If the old goal isn't held, nothing is changed or announced.
    if (entry == held.end()) return;

    *entry = progress;
    // Removing comes before setting. Were the new goal to have the same index as the old one, the
    // other order would delete it again.
    ListOf(isWeekly).goals.Remove(oldGoalIndex);
    ListOf(isWeekly).goals.Set(goal->goalIndex, goal);
    UpdateWhatFollows();
    EventRouter::Route(BattlePassEventCode::PlayerDataChanged, m_battlePassPlayerData);
}

// ---------------------------------------------------------------- questions

void TorvexPassManager::UpdateActiveGoalTypes() {
    if (!m_battlePassPlayerData) return;
    // Built anew each time, so a type disappears once its last open goal is completed or swapped
    // away.
    m_activeGoalTypeSet.clear();
    for (const auto& entries :
         {m_battlePassPlayerData->dailyGoalProgress, m_battlePassPlayerData->weeklyGoalProgress})
        for (const Shared<GoalProgress>& entry : entries)
            if (entry && !entry->isComplete) m_activeGoalTypeSet.insert(entry->type);
}

bool TorvexPassManager::IsGoalTypeActive(GoalTypes types) const {
    // Until this tutorial step is completed no type counts as active, whatever goals are open.
    return Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable) &&
           std::ranges::any_of(types, [this](GoalTypeEnum type) {
               return m_activeGoalTypeSet.contains(static_cast<int32_t>(type));
           });
}

int TorvexPassManager::NumWeeklyGoalsBegun() const {
    if (!m_currentBattlePass) return 0;
    const int64_t sinceStart = (Game::ServerUtcDateTime() - m_currentBattlePass->startDate).Ticks();
    // A week counts from its first moment, hence the 1: ten days after the start, 10 / 7 gives 1,
    // so 2 weeks have begun, and with 5 goals a week the result is 10. The maximum on the next
    // line keeps the number from going negative.
    const auto weeks = static_cast<int>(sinceStart / (7 * SingleDay.Ticks()) + 1);
    return std::max(weeks, 0) * m_currentBattlePass->numberOfWeeklyGoals;
}

std::pair<Currency::Type, int32_t> TorvexPassManager::SwapPrice(bool isWeekly) const {
    if (!m_currentBattlePass) return {Currency::Type::None, 0};
    const TXBattlePass& pass = *m_currentBattlePass;
    // The backend sends the currency as a name, which may be missing; OrEmpty lets the lookup run
    // without one.
    return {Currency::TryGetCurrencyBasedOnServerName(
                OrEmpty(isWeekly ? pass.swapWeeklyGoalCostCurrencyType : pass.swapGoalCostCurrencyType)),
            isWeekly ? pass.swapWeeklyGoalCostAmount : pass.swapGoalCostAmount};
}

int64_t TorvexPassManager::LastUpdateOf(int32_t goalIndex, bool isWeekly) const {
    const auto& updated = (isWeekly ? m_weekly : m_daily).updated;
    const auto found = updated.find(goalIndex);
    // Zero means that no change to this goal has been merged.
    return found == updated.end() ? 0 : found->second;
}

// ---------------------------------------------------------------- completed and not shown yet

// None when the goal has gone meanwhile.
Shared<Goal> TorvexPassManager::GoalList::TakeFirstCompleted() {
    if (completed.empty()) return nullptr;
    const int32_t index = completed.front();
    // The index leaves the queue before the goal is looked up, so one whose goal has gone can't
    // block those behind it.
    completed.erase(completed.begin());
    const Shared<Goal>* goal = goals.Find(index);
    return goal ? *goal : nullptr;
}

Shared<Goal> TorvexPassManager::TakeFirstGoalCompletedToShow() {
    if (!m_currentBattlePass) return nullptr;
    // Daily goals come first. A daily index whose goal has gone is used up, and the weekly queue
    // is tried in the same call.
    if (const Shared<Goal> goal = m_daily.TakeFirstCompleted()) return goal;
    return m_weekly.TakeFirstCompleted();
}

// Only reads the queues, daily before weekly; unlike TakeFirstGoalCompletedToShow it removes
// nothing. Indices without a known goal are left out.
List<Shared<Goal>> TorvexPassManager::GetGoalsCompletedToShow() const {
    const auto completed = List<Shared<Goal>>::New();
    if (!m_currentBattlePass) return completed;
    for (const GoalList* list : {&m_daily, &m_weekly})
        for (const int32_t index : list->completed)
            if (const Shared<Goal>* goal = list->goals.Find(index)) completed.Add(*goal);
    return completed;
}

void TorvexPassManager::ClearGoalsCompletedToShow() {
    // Only the queues are emptied; the goals and their update times stay.
    m_daily.completed.clear();
    m_weekly.completed.clear();
}

void TorvexPassManager::DebugQueueCompletedGoal() {
    // Queues one goal a call, the first daily one not queued yet, whether or not it is complete.
    // When all are queued, nothing happens.
    for (const auto& [index, goal] : m_daily.goals)
        if (std::ranges::count(m_daily.completed, index) == 0) return m_daily.completed.push_back(index);
}

}  // namespace torvex::game
