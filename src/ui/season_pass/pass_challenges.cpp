/*
 * Fills the challenges tab of the season pass and runs the banner for goals that were just
 * reached. For the tab, the pass and the player's progress become a list of panel records, one for
 * the day and one for each week, and each panel fills a row per goal. The two battle pass events
 * rebuild all of it from TorvexPassManager. The banner works apart from that: it takes goals off a
 * queue in the same manager, one at a time, and pauses while a popup is open.
 */
#include "ui/season_pass/pass_challenges.h"

#include "core/time_text.h"
#include "game/base/game.h"
#include "game/player/ftue_manager.h"
#include "game/player/torvex_pass_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/shortfall_data.h"
#include "ui/kit/elements.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

constexpr const char* k_comingSoonImageName = "TX_Backing";

TorvexPassManager& Pass() { return *Game::TorvexPassManager(); }

// Weeks count from 0 here. The pass's own list repeats when it is shorter than the season: with 3
// names, week 4 takes the one at index 1. An empty list or a blank name falls back to the four
// defaults, which repeat too, so week 5 gets the peaks. The count is tested first because a modulo
// by 0 is undefined.
std::string BackgroundOfWeek(const TXBattlePass& pass, int week) {
    static constexpr const char* kDefaults[] = {"Week_backing_road", "Week_backing_peaks",
                                                "Week_backing_harbour", "Week_backing_canyon"};
    const int count = pass.weeklyBackgrounds.Count();
    const std::string named = count > 0 ? pass.weeklyBackgrounds[week % count] : "";
    return named.empty() ? kDefaults[week % std::ssize(kDefaults)] : named;
}

}  // namespace

DESCRIBE(PassChallengeRow, Component) {
    FIELDS(m_challengeElement, m_swapChallengeButton, m_swapCostText);
    OPERATIONS(OnSwapChallengePressed);
}
DESCRIBE(PassChallengePanel, Component) {
    FIELDS(m_title, m_titleColourActive, m_titleColourComingSoon, m_progressPercentageText, m_progressRing,
           m_progressRingImage, m_timerLabel, m_timer, m_activeBackgroundImage, m_comingSoonBackgroundImage,
           m_comingSoonBackgroundColour, m_rows);
}
DESCRIBE(TorvexPassChallengesOverlay, VantorScreenBase) {
    FIELDS(m_activePassContainer, m_passComingSoonContainer, m_nextPrizePanelContainer,
           m_passCompleteContainer, m_panels, m_torvexPassLevel, m_torvexPassLevelProgress, m_cpBarImage,
           m_torvexPassNextReward, m_offer);
}
DESCRIBE(TorvexPassChallengeCompleteOverlay, VantorScreenBase) { FIELDS(m_banner, m_challengeElement); }

// ---------------------------------------------------------------- one goal

void PassChallengeRow::RefreshData(const Shared<GoalProgress>& progress, bool isWeekly) {
    // Kept for OnSwapChallengePressed, which needs the goal's index and its kind.
    m_progress = progress;
    m_isWeeklyGoal = isWeekly;
    const auto& goals = isWeekly ? Pass().WeeklyGoalDictionary() : Pass().DailyGoalDictionary();
    // Progress holds only an index, which is looked up in the dictionary of its own kind, daily or
    // weekly. The whole row hides when there is no progress or the index is unknown.
    const Shared<Goal>* goal = progress ? goals.Find(progress->goalIndex) : nullptr;
    GetNode()->SetActive(goal != nullptr);
    if (!goal) return;
    m_challengeElement->RefreshData(**goal, *progress);
    // Behind the last level points bring nothing.
    SetActive(m_swapChallengeButton,
              !progress->isComplete && Pass().GetCurrentLevel() < Pass().GetPassLevelAmount());
    const auto price = Pass().SwapPrice(isWeekly);
    if (m_swapCostText) m_swapCostText->Show(price.first, price.second);
}

void PassChallengeRow::OnSwapChallengePressed() {
    // Checked again at the press, since the pass can end or the goal be completed while the button
    // is still on show.
    if (!m_progress || m_progress->isComplete || !Pass().IsPassActive()) return;
    const auto [currency, price] = Pass().SwapPrice(m_isWeeklyGoal);
    // A price in any other currency ends the press without a message, before a balance is asked
    // for.
    if (currency != Currency::Type::Cash && currency != Currency::Type::Gold) return;
    // At a price of 50 and a balance of 30, 20 are missing: the mini shop opens for those 20 and
    // the swap isn't asked about. A balance that just covers the price gives 0 and goes on to the
    // question.
    const int32_t missing = price - Game::UserProfileManager()->Balance(currency);
    if (missing > 0) return MiniShopPopupData::Show(currency, missing);

    // The row may show another goal by the time of the answer.
    AskToConfirm(Key::TORVEX_PASS_SWAP_GOAL_TITLE, Key::TORVEX_PASS_SWAP_GOAL_DESCRIPTION,
                 [goal = m_progress->goalIndex, isWeekly = m_isWeeklyGoal] {
                     Pass().NetworkSwapGoals(goal, isWeekly);
                 });
}

void PassChallengePanel::RefreshData(const Data& data) {
    const int total = data.progress.Count();
    // An empty entry counts towards the total but never as complete, so it keeps the panel below
    // 100%.
    const auto complete = static_cast<int>(std::ranges::count_if(
        data.progress, [](const Shared<GoalProgress>& entry) { return entry && entry->isComplete; }));
    SetText(m_title, data.title);
    SetTint(m_title, data.hasBegun ? m_titleColourActive : m_titleColourComingSoon);
    // Whole-number division rounds down: 2 of 3 goals read 66%, and 100% appears only when all are
    // complete. A panel without goals counts as complete, which also avoids dividing by 0. The
    // ring below follows the same rule with the exact fraction.
    SetText(m_progressPercentageText, Format("{0}%", total == 0 ? 100 : complete * 100 / total));
    SetActive(m_progressPercentageText, data.hasBegun);
    SetActive(m_progressRing, data.hasBegun);
    if (m_progressRingImage)
        m_progressRingImage->SetFill(total == 0 ? 1
                                                : static_cast<float>(complete) / static_cast<float>(total));
    // The timer runs for the day's goals, until they are replaced, and for a week that lies ahead,
    // until it starts. A week that has begun shows neither timer nor label.
    SetActive(m_timer, !data.hasBegun || !data.isWeekly);
    SetText(m_timerLabel,
            Localise(data.hasBegun ? Key::TORVEX_PASS_REFRESH_IN : Key::TORVEX_PASS_CHALLENGE_REFRESH));
    SetActive(m_timerLabel, !data.hasBegun || !data.isWeekly);
    if (m_timer) m_timer->SetEnd(data.end);
    SetActive(m_activeBackgroundImage, data.isWeekly && data.hasBegun);
    LoadPicture(m_activeBackgroundImage, data.background, ScreenImageFlags::TorvexPass);
    SetActive(m_comingSoonBackgroundImage, !data.hasBegun);
    if (!data.hasBegun)
        LoadPicture(m_comingSoonBackgroundImage, k_comingSoonImageName, ScreenImageFlags::TorvexPass,
                    m_comingSoonBackgroundColour);
    // A week that lies ahead gets an empty list even if its progress entries exist already, so its
    // goals aren't given away early.
    FillRows<PassChallengeRow>(m_rows, "PassChallengeRow",
                               data.hasBegun ? data.progress : List<Shared<GoalProgress>>(),
                               [&](PassChallengeRow& row, const Shared<GoalProgress>& progress) {
                                   row.RefreshData(progress, data.isWeekly);
                               });
}

// ---------------------------------------------------------------- the tab

std::vector<PassChallengePanel::Data> TorvexPassChallengesOverlay::ListPanels() {
    const Shared<TXBattlePass>& pass = Pass().GetCurrentPass();
    const Shared<BattlePassPlayerData>& player = Pass().GetBattlePassPlayerData();
    // Without a pass or player data the list is empty, not even holding the day's panel.
    if (!pass || !player) return {};
    std::vector<PassChallengePanel::Data> panels;
    panels.push_back(
        {Localise(Key::DAILY_CHALLENGES), player->dailyGoalProgress, false, true, Pass().NextDayStartTime()});

    const int64_t week = 7 * SingleDay.Ticks();
    // Rounds up, so that a started week gets its panel: a season of 30 days gives 5 weeks, and one
    // of 28 days exactly 4. Adding one tick less than a week is what keeps full weeks from gaining
    // another.
    const int64_t numWeeks = ((pass->endDate - pass->startDate).Ticks() + week - 1) / week;
    for (int i = 0; i < numWeeks; ++i) {
        const DateTime start = pass->startDate + Duration(i * week);
        const auto progress = List<Shared<GoalProgress>>::New();
        // The player's weekly progress is one flat list, week after week. With 5 goals a week, the
        // panel at i = 2 takes entries 10 to 14. If the list has only 12 entries it gets 10 and
        // 11, and later panels get none.
        const int first = i * pass->numberOfWeeklyGoals;
        for (int at = first;
             at < std::min(first + pass->numberOfWeeklyGoals, player->weeklyGoalProgress.Count()); ++at)
            progress.Add(player->weeklyGoalProgress[at]);
        // The title counts weeks from 1, the background from 0. A week begins at the exact moment
        // of its start by the server's clock, and that same start is the time its countdown runs
        // to.
        panels.push_back({LocaliseFormat(Key::WEEK_CHALLENGES, i + 1), progress, true,
                          start <= Game::ServerUtcDateTime(), start, BackgroundOfWeek(*pass, i)});
    }
    return panels;
}

void TorvexPassChallengesOverlay::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    RefreshUI();
}

void TorvexPassChallengesOverlay::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    // Either event redraws the whole tab, as level, prizes, offer and goals are all read anew.
    for (const BattlePassEventCode code :
         {BattlePassEventCode::BattlePassChanged, BattlePassEventCode::PlayerDataChanged})
        SubscribeTo(code, [this] { RefreshUI(); });
    // The pass screen's own lesson is closed first, so that it doesn't lie over the one for this
    // tab.
    Navigation::CloseOverlay(OverlayNames::FTUETorvexPassScreenOverlay);
    if (Game::FTUEManager()->IsCurrentlyInFTUEStep(FTUEStory::TorvexPass, FTUEStep::TorvexPassProPass))
        OpenPassLesson(OverlayNames::FTUETorvexPassChallengesOverlay, {Key::FTUE_TORVEX_PASS_PRO_PASS_3},
                       FTUEStep::TorvexPassProPass);
}

void TorvexPassChallengesOverlay::RefreshUI() {
    const bool isActive = Pass().IsPassActive();
    SetActive(m_activePassContainer, isActive);
    SetActive(m_passComingSoonContainer, !isActive);
    // Level, points and prizes are read only while a pass is active. Otherwise the coming soon
    // container is all that shows.
    if (!isActive) return;

    const int32_t level = Pass().GetCurrentLevel(), limit = Pass().GetLevelAdjustedPointsLimit(level + 1);
    // On the last level the panel for the next prize gives way to the one for a completed pass.
    const bool isLast = level == Pass().GetPassLevelAmount();
    SetText(m_torvexPassLevel, std::to_string(level));
    SetActive(m_nextPrizePanelContainer, !isLast);
    SetActive(m_passCompleteContainer, isLast);
    SetText(m_torvexPassLevelProgress,
            FormatNumber("{0:#,##0}/{1:#,##0}", Pass().GetLevelAdjustedPoints(), limit));
    if (m_cpBarImage) m_cpBarImage->SetValue(Pass().GetLevelProgress());
    if (m_torvexPassNextReward) m_torvexPassNextReward->RefreshItem(GetNextTorvexPassPrize());
    if (m_offer) m_offer->Refresh();
    FillRows<PassChallengePanel>(
        m_panels, "PassChallengePanel", ListPanels(),
        [](PassChallengePanel& panel, const PassChallengePanel::Data& data) { panel.RefreshData(data); });
}

// The pro prize for whoever can have it, or when there is no free one.
PassPrize TorvexPassChallengesOverlay::GetNextTorvexPassPrize() {
    const auto prizes = Pass().TryGetLevelPrizes(Pass().GetCurrentLevel() + 1);
    // Without an entry for the next level, an empty prize is returned.
    if (!prizes) return {};
    // A level with both prizes gives the free one until the pro pass is unlocked. A level with
    // only a pro prize gives that one, shown as locked if need be, and a level with only a free
    // prize gives the free one to everybody.
    const bool isPro = prizes->pro && (!prizes->free || Pass().IsProUnlocked());
    return {TorvexPassManager::ConvertRewardToRewardItemData(isPro ? prizes->pro : prizes->free), isPro,
            false};
}

// ---------------------------------------------------------------- the banner

void TorvexPassChallengeCompleteOverlay::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    // An open popup ends the loop in ShowGoals, so its closing has to start the loop again. New
    // player data can bring new goals. The direct call below covers goals that were queued before
    // this overlay opened.
    SubscribeTo(VantorUIEventCode::PopupClosed, [this] { ShowNextCompletedGoal(); });
    SubscribeTo(BattlePassEventCode::PlayerDataChanged, [this] { ShowNextCompletedGoal(); });
    ShowNextCompletedGoal();
}

void TorvexPassChallengeCompleteOverlay::OnHasTransitionedOut() {
    VantorScreenBase::OnHasTransitionedOut();
    // The routine would otherwise go on with a banner that is off the screen. A goal it had
    // already taken doesn't return to the queue.
    Stop(m_showNextChallengeCompleteRoutine);
}

void TorvexPassChallengeCompleteOverlay::ShowNextCompletedGoal() {
    // Only one routine may run, since all goals share one banner and a second routine would
    // overwrite the first one's goal. Events that come meanwhile lose nothing, because the running
    // loop looks at the queue again after each goal.
    if (!m_showNextChallengeCompleteRoutine.IsRunning())
        m_showNextChallengeCompleteRoutine = Start(ShowGoals());
}

Routine TorvexPassChallengeCompleteOverlay::ShowGoals() {
    const ScreenManager& screens = *ScreenManager::Get();
    // Tested anew before each goal. When a popup has opened, the loop ends instead of waiting, and
    // the remaining goals stay queued for the next event.
    while (!screens.IsAnyPopupOpen() && screens.AllAssetsLoaded() && Pass().HasGoalsCompletedToShow()) {
        const Shared<Goal> goal = Pass().TakeFirstGoalCompletedToShow();
        // An empty goal has already left the queue, so skipping it still moves the loop on.
        if (!goal) continue;
        m_challengeElement->RefreshData(*goal);
        PlaySound(SoundClipNames::TorvexPassChallengeComplete);
        const Answer<bool> hasGone;
        // The animation's callback gives the answer that the routine waits for. Without the wait,
        // the next goal would replace the text while this one is still on show.
        m_banner->SetTrigger("ShowChallengeComplete", [hasGone] { hasGone.Give(true); });
        co_await hasGone;
    }
}

}  // namespace torvex::game
