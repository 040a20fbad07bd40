// The developer page of the season pass: it shows everything and drives everything.
#include "core/number_text.h"
#include "core/time_text.h"
#include "game/base/game.h"
#include "game/player/torvex_pass_manager.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "tools/player_pages/foldout.h"
#include "ui/main/screen_manager.h"
#include "ui/season_pass/level_up_popup.h"
#include "ui/season_pass/pass_purchase.h"
#include "ui/season_pass/pro_pass_popup.h"

namespace torvex::game {
namespace {

// Shows the current season pass and lets a developer change its tier, points, rewards and goals.
// RenderDebugPanel runs on each draw: it settles what the page was waiting for, stops if the pass
// or the player's data is missing, and then draws facts, progress, goal tools and the goals by day
// and week. Changes go out as requests through Pass(), and the next draws show what the manager
// then holds. The shared variable sent remembers which request is pending, so that a text can
// replace the buttons that made it. Pass() dereferences the manager untested, so Game must exist.
TorvexPassManager& Pass() { return *Game::TorvexPassManager(); }

// What the page waits for.
enum class Sent { Nothing, Reset, Points };
// Set right after a request is made and cleared by RenderDebugPanel on the first draw in which the
// manager no longer waits. It only chooses the waiting text; the buttons also ask the manager
// itself.
Sent sent = Sent::Nothing;

std::string TimeUntil(DateTime moment) { return ToLongString(moment - Game::ServerUtcDateTime()); }

// As if it had been paid, while a popup that sells it is open.
void SetPro(bool isVeteran) {
    // Without a screen manager there can be no open popup, and the request takes the plain way
    // below.
    const Ref<VantorScreenBase> popup =
        ScreenManager::Exists() ? ScreenManager::Get()->CurrentPopup() : nullptr;
    // With one of the two selling popups open, the change runs as a coroutine that is given the
    // popup. Its last argument is true only when a player who already has Pro moves up to Veteran.
    if (popup.As<TorvexPassProPassPopup>() || popup.As<TorvexPassLevelUpPopup>())
        Game::StartDelegateCoroutine(
            DebugSetProRoutine(popup, isVeteran, isVeteran && Pass().IsProUnlocked()));
    else
        Pass().NetworkDebugSetIsPro(isVeteran);
}

void DrawFacts() {
    // Both pointers are dereferenced untested; RenderDebugPanel returns before this call when
    // either is missing.
    const TXBattlePass& pass = *Pass().GetCurrentPass();
    const BattlePassPlayerData& progress = *Pass().GetBattlePassPlayerData();
    Gui::Label("Guid: " + pass.id.ToString());
    Gui::Label("Name: " + OrEmpty(pass.name));
    Gui::Label("Expires in: " + TimeUntil(pass.endDate));
    Gui::Label("Next day refresh: " + TimeUntil(Pass().NextDayStartTime()));

    const GuiHorizontal row(GuiAlign::Left);
    // The argument chooses the tier and does not switch it on or off: false asks for Pro, true for
    // Veteran. A tier the player already has is disabled.
    if (EnabledButton("Pro Pass", !progress.isPro)) SetPro(false);
    if (EnabledButton("Veteran Pass", !progress.isVeteran, 130)) SetPro(true);
    // Returning here keeps the reset button away until the answer has come, while the tier buttons
    // before it stay.
    if (sent == Sent::Reset) return Gui::Label("Resetting Torvex Pass...");
    if (EnabledButton("Reset Torvex Pass", !Pass().WaitingForNetworkResponse(), 180)) {
        Pass().NetworkDebugResetBattlePassData();
        sent = Sent::Reset;
    }
}

// One button for each step, up to what is left.
void DrawSteps(const std::string& label, const char* waitingText, std::initializer_list<int32_t> steps,
               int32_t left, const std::function<int32_t(int32_t step)>& points) {
    const GuiHorizontal row(GuiAlign::Left);
    Gui::Label(label, Width(300));
    // The level row and the points row both send points and share this state, so a press in either
    // one replaces the buttons of both.
    if (sent == Sent::Points) return Gui::Label(waitingText);
    const bool isEnabled = left > 0 && !Pass().WaitingForNetworkResponse();
    for (const int32_t step : steps)
        if (EnabledButton(Format("+{0}", step), isEnabled, 75)) {
            // A step is cut to what is left, so large steps stay usable near the end: at level 48
            // of 50, +5 asks the callback for 2 levels. The callback turns steps into pass points,
            // the only unit the request takes.
            Pass().NetworkDebugAddPassPoints(points(std::min(step, left)));
            sent = Sent::Points;
        }
}

void DrawProgress() {
    const int32_t level = Pass().GetCurrentLevel(), levels = Pass().GetPassLevelAmount();
    // The points limit of the last level serves as the maximum for the whole pass.
    const int32_t points = Pass().GetCurrentPoints(), most = Pass().GetLevelPointsLimit(levels);
    // Levels are raised by adding the points still missing to the target level. At level 4 with
    // 430 points and a limit of 500 for level 5, +1 sends 70. The lambda captures by reference,
    // which holds because DrawSteps calls it before returning.
    DrawSteps(Format("Pass LvL: {0}/{1}", level, levels), "Changing level...", {1, 5, 10, 50}, levels - level,
              [&](int32_t step) { return Pass().GetLevelPointsLimit(level + step) - points; });
    // Here a step already is a number of points, so the callback passes it through.
    DrawSteps(Format("Battle Pass Points: {0}/{1}", points, most), "Changing points...", {1, 10, 100, 1000},
              most - points, [](int32_t step) { return step; });
    if (EnabledButton("Claim all rewards", Pass().HasPrizeLevelsToClaim(), 200))
        Pass().NetworkClaimPrizes(Pass().GetPrizeIndexesLeftToClaim());
}

void DrawGoalTools() {
    {
        // The inner block ends this row before the next one begins; in a single scope the second
        // row would be nested in the first.
        const GuiHorizontal row(GuiAlign::Left);
        Gui::Label("Refresh Challenges: ");
        // The first flag resets the daily goals, the second the weekly ones.
        if (Gui::Button("Refresh Daily", Width(130))) Pass().NetworkDebugResetGoalProgress(true, false);
        if (Gui::Button("Refresh Weekly", Width(130))) Pass().NetworkDebugResetGoalProgress(false, true);
        if (Gui::Button("Refresh All", Width(130))) Pass().NetworkDebugResetGoalProgress(true, true);
    }
    const GuiHorizontal row(GuiAlign::Left);
    Gui::Label(Format("Challenges queued up to show: {0}", Pass().DebugCompletedDailyGoals()));
    if (Gui::Button("Add fake challenge complete", Width(270))) Pass().DebugQueueCompletedGoal();
}

// ---------------------------------------------------------------- one goal

// Empty when the number can be taken.
std::string WhyNotIndex(const std::string& text, const TorvexPassManager::Goals& goals) {
    const auto index = TryParseNumber<int32_t>(text);
    if (goals.Contains(index.value_or(0))) return "Can't have repeat goals";
    if (!index) return "Insert a number";
    // Zero is allowed and only negative numbers are refused. No upper limit is checked here.
    return *index < 0 ? "Goal number must be equals or over 0" : "";
}

void DrawSwap(int32_t goalIndex, bool isWeekly) {
    // Static because the page is drawn anew each time, while the typed text and the last refusal
    // must outlive a draw. All goals share this one pair.
    static std::string newIndex = "0", message;
    {
        const GuiHorizontal row(GuiAlign::Left);
        Gui::Label("Swap Goal: ");
        // No index means that the choice of the new goal is left to the manager.
        if (Gui::Button("Random", Width(90))) Pass().NetworkDebugSwapGoal(goalIndex, isWeekly, std::nullopt);
        newIndex = Gui::TextField(newIndex, Width(70));
        if (Gui::Button("Change Goal Index", Width(170))) {
            // The check runs only on a press, so a refusal stays visible until the next press
            // replaces or clears it. It looks in the dictionary of the same kind, daily or weekly,
            // as the goal being swapped.
            message = WhyNotIndex(newIndex,
                                  isWeekly ? Pass().WeeklyGoalDictionary() : Pass().DailyGoalDictionary());
            if (message.empty())
                Pass().NetworkDebugSwapGoal(goalIndex, isWeekly, TryParseNumber<int32_t>(newIndex));
        }
    }
    if (!message.empty()) Gui::Label(message);
}

void RenderGoalProgress(const GoalProgress& progress, const Goal& goal, bool isWeekly) {
    // The key holds the kind as well as the index, because daily and weekly goals come from
    // separate dictionaries and could use the same number.
    if (!Foldout(OrEmpty(goal.goalString), Format("goal {0} {1}", isWeekly, goal.goalIndex))) return;
    if (progress.isComplete) return Gui::Label("Progress: Complete");

    // Takes the new total, not a change. The sum is clamped in 64 bits before it is narrowed: with
    // a target of 50 and 45 reached, +10 sends 50 and -100 sends 0.
    const auto set = [&](int64_t points) {
        Pass().NetworkDebugSetGoalPoints(
            goal.goalIndex, static_cast<int32_t>(std::clamp<int64_t>(points, 0, goal.targetAmount)),
            isWeekly);
    };
    {
        const GuiHorizontal row(GuiAlign::Left);
        Gui::Label(Format("Progress: {0:0.##}/{1}", progress.progression, goal.targetAmount), Width(220));
        if (Gui::Button("Complete", Width(100))) set(goal.targetAmount);
        // Steps start from the whole part of the progress: 3.7 is shown as such, but +1 sets 4.
        // Below 1 the whole part is 0, which disables the minus buttons.
        const auto reached = static_cast<int64_t>(progress.progression);
        for (const int32_t step : {1, 10, 100, 1000}) {
            if (EnabledButton(Format("-{0}", step), reached > 0, 70)) set(reached - step);
            if (Gui::Button(Format("+{0}", step), Width(70))) set(reached + step);
        }
    }
    DrawSwap(goal.goalIndex, isWeekly);
}

void DrawGoals(const List<Shared<GoalProgress>>& entries, int from, int to, bool isWeekly) {
    const auto& goals = isWeekly ? Pass().WeeklyGoalDictionary() : Pass().DailyGoalDictionary();
    // A week can start past the end of the list when the player has fewer entries than the pass
    // has weeks; it then says so instead of staying blank.
    if (from >= entries.Count()) return Gui::Label("No Goals");
    // The range is cut to the list's length. Empty entries and those whose goal is not in the
    // dictionary are passed over.
    for (int i = from; i < std::min(to, entries.Count()); ++i)
        if (const Shared<Goal>* goal = entries[i] ? goals.Find(entries[i]->goalIndex) : nullptr)
            RenderGoalProgress(*entries[i], **goal, isWeekly);
}

void RenderDebugPanel() {
    if (!Game::Exists()) return;
    // This must come before anything is drawn, since DrawFacts and DrawSteps decide by it whether
    // to show buttons or a waiting text.
    if (!Pass().WaitingForNetworkResponse()) sent = Sent::Nothing;
    Pass().RenderRefreshPanel();
    {
        const GuiHorizontal row(GuiAlign::Left);
        if (Gui::Button("Clear Torvex Pro Pass Popup Seen Key", Width(360)))
            VantorPlayerPrefs::DeleteKey(TorvexPassManager::kProPassSeenVersionPrefsKey);
        if (Gui::Button("Clear Torvex Pass Button Seen Key", Width(330)))
            VantorPlayerPrefs::DeleteKey(TorvexPassManager::kPassPressedVersionPrefsKey);
    }
    // The refresh panel and the key buttons above work without a pass; everything below
    // dereferences both pointers.
    if (!Pass().GetCurrentPass() || !Pass().GetBattlePassPlayerData()) return;
    DrawFacts();
    DrawProgress();
    DrawGoalTools();

    const TXBattlePass& pass = *Pass().GetCurrentPass();
    const BattlePassPlayerData& progress = *Pass().GetBattlePassPlayerData();
    if (Foldout("Daily Goals", "daily goals"))
        DrawGoals(progress.dailyGoalProgress, 0, progress.dailyGoalProgress.Count(), false);
    // A started week counts as a whole one: a pass of 30 days gives 30 / 7 = 4.29, hence 5 weeks.
    const int weeks = ToInt32(std::ceil((pass.endDate - pass.startDate).TotalSeconds() / (7 * 86'400)));
    // The weekly entries form one flat list cut into equal slices. With 4 goals a week, week 2
    // covers entries 8 to 11, and a list of 10 ends it after entry 9. Weeks are numbered from 0 in
    // the titles as well.
    for (int week = 0; week < weeks; ++week)
        if (Foldout(Format("Week {0}", week), Format("week {0}", week)))
            DrawGoals(progress.weeklyGoalProgress, week * pass.numberOfWeeklyGoals,
                      (week + 1) * pass.numberOfWeeklyGoals, true);
}

// Initialising this constant is what adds the page to the developer panel.
[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("Torvex Pass", RenderDebugPanel);

}  // namespace
}  // namespace torvex::game
