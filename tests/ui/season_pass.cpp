// The season pass by touch: levels that pay out, the paid passes, bought levels and swapped goals.
#include "game/clubs/club_manager.h"
#include "game/clubs/club_season.h"
#include "game/data/api/sync.h"
#include "game/data/wire/prizes.h"
#include "game/player/ftue_manager.h"
#include "game/player/torvex_pass_manager.h"
#include "game/player/user_profile_manager.h"
#include "platform/store/local_store.h"
#include "ui/kit/elements.h"
#include "ui/rewards/sample_rewards.h"
#include "ui/sample_game.h"
#include "ui/season_pass/pass_challenges.h"
#include "ui/season_pass/pass_prizes.h"
#include "ui/season_pass/pass_rewards.h"

namespace torvex::game {
namespace {

TEST(PassBar, ReachesTheMiddleOfEachLevel) {
    const struct {
        const char* name;
        int32_t levels, level, points, limit;
        float ratio;
    } cases[] = {
        {"half-way from level 3 to 4", 10, 3, 50, 100, 3.0f / 9.5f},
        {"below the first level", 10, 0, 0, 100, 0},
        {"just reached", 10, 1, 0, 100, 0.5f / 9.5f},
        {"the last level", 10, 10, 0, 0, 1},
        {"no levels", 0, 0, 0, 0, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_NEAR(PassBarRatio(c.levels, c.level, c.points, c.limit), c.ratio, 1e-5);
    }
}

// Each test boots the sample game anew and then works on it as a player would, by taps. The debug
// calls of the pass manager only prepare points, passes or goals. Their answers come later, so a
// test has to wait for a state before it reads it.
class PassScreen : public SampleGame {
protected:
    void SetUp() override {
        SampleGame::SetUp();
        Boot("mid");
    }
    static TorvexPassManager& Pass() { return *Game::TorvexPassManager(); }
    static int Gold() { return Game::UserProfileManager()->Balance(Currency::Type::Gold); }
    static bool IsOpen(PopupNames name) { return ScreenManager::Get()->IsPopupOpen(name); }
    // Call this after a debug request and before reading what it changed. An assertion that fails
    // in a helper leaves only the helper, so the test goes on after it.
    void Settle() {
        ASSERT_TRUE(RunUntil([] { return !Pass().WaitingForNetworkResponse(); }));
    }
    // Taps until the prizes are revealed and the next popup, or none, is there.
    void SeeRewards() {
        ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::RewardsPopup); }));
        // The back key both reveals prizes and closes the popup, so the number of presses depends
        // on the prizes. Twelve is the bound that keeps a popup that won't close from hanging the
        // test.
        for (int tap = 0; tap < 12 && IsOpen(PopupNames::RewardsPopup); ++tap) {
            Run(1);
            PressBack();
        }
        Run(1);
    }
    // The extra second lets a popup that comes with the screen open too, since some tests check
    // that none does.
    void ShowPass() {
        ASSERT_TRUE(Show("TorvexPassScreen"));
        Run(1);
    }
};

TEST_F(PassScreen, TwoReachedLevelsPayOutOneAfterTheOther) {
    ShowPass();
    EXPECT_FALSE(IsOpen(PopupNames::TorvexPassLevelUpPopup));
    const int32_t level = Pass().GetCurrentLevel();
    // The call takes a difference, not a total. With a limit of 900 for the wanted level and 650
    // points in hand, for example, it would add 250 and land exactly on the limit.
    Pass().NetworkDebugAddPassPoints(Pass().GetLevelPointsLimit(level + 2) - Pass().GetCurrentPoints());
    // Both levels are reached by one gift of points, yet each has its own popup with its own
    // number. The second may only come after the first one's rewards are seen.
    for (int next = 1; next <= 2; ++next) {
        ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::TorvexPassLevelUpPopup); }));
        Run(1);
        EXPECT_EQ(TextAt("TorvexPassLevelUpPopup/Roundel/Number"), std::to_string(level + next));
        EXPECT_TRUE(IsShown("TorvexPassLevelUpPopup/BuyPro"));
        Tap("TorvexPassLevelUpPopup/Collect");
        SeeRewards();
    }
    EXPECT_FALSE(ScreenManager::Get()->IsAnyPopupOpen());

    // Loads the player again from the server. If the prizes had been collected only on the device,
    // the popup would come back here.
    Game::ResetAndSync();
    ASSERT_TRUE(
        RunUntil([] { return ScreenManager::Get()->IsCurrentScreen(ScreenNames::CarScreen); }, 100'000));
    ShowPass();
    EXPECT_FALSE(ScreenManager::Get()->IsAnyPopupOpen());
    EXPECT_FALSE(Pass().HasPrizeLevelsToClaim());
}

TEST_F(PassScreen, TheLastSeasonsPrizesWaitInTheHub) {
    // Two levels above the present one, so that there are uncollected prizes when the season ends.
    const int32_t level = Pass().GetCurrentLevel() + 2;
    Pass().NetworkDebugAddPassPoints(Pass().GetLevelPointsLimit(level) - Pass().GetCurrentPoints());
    // The points must have arrived before the clock moves, or they would not count for the season
    // that is about to end.
    Settle();
    // Moves the clock on by 28 days, given in seconds: 28 * 86,400 = 2,419,200.
    const RequestHandle clock = Request(Api::DebugMoveClock, {28 * 86'400.0}, kQuiet);
    ASSERT_TRUE(RunUntil([&] { return !clock.IsWaiting(); }));
    Game::ResetAndSync();
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::TorvexPassLevelUpPopup); }, 100'000));
    Run(1);
    // None for who joins his club in a season's last hours.
    const bool hasClubPrize = Game::ClubManager()->SeasonLeaderboard()->HasSeasonRewards();
    EXPECT_EQ(TextAt("TorvexPassLevelUpPopup/Title"),
              Localise(Parse<LocalisationKeys>("TORVEX_PASS_LAST_SEASON")));
    // Two levels were gained, but the ended season is settled in one popup, which shows the higher
    // one.
    EXPECT_EQ(TextAt("TorvexPassLevelUpPopup/Roundel/Number"), std::to_string(level));
    Tap("TorvexPassLevelUpPopup/Collect");
    SeeRewards();
    EXPECT_FALSE(Pass().EndedPass());
    // The club's results must follow if there are rewards in them and must stay away if there are
    // none, so both outcomes are checked against the value read before collecting.
    EXPECT_EQ(IsOpen(PopupNames::ClubSeasonResultsPopup), hasClubPrize) << "those of the club follow";
}

// The new season comes with a refresh, or with the first prize that he collects.
TEST_F(PassScreen, ASeasonThatEndsMeanwhileTakesNoPrize) {
    // The second round goes on with the player of the first, so the level and the season are read
    // anew in each.
    for (const bool isRefreshed : {true, false}) {
        SCOPED_TRACE(isRefreshed);
        ShowPass();
        // Kept to recognise the new season by its different id.
        const Guid season = Pass().GetCurrentPass()->id;
        const int32_t level = Pass().GetCurrentLevel() + 2;
        Pass().NetworkDebugAddPassPoints(Pass().GetLevelPointsLimit(level) - Pass().GetCurrentPoints());
        // The popup of the running season has to be open before the clock moves. The test is about
        // a popup that has gone stale under the player's finger.
        ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::TorvexPassLevelUpPopup); }));
        Run(1);
        const RequestHandle clock = Request(Api::DebugMoveClock, {28 * 86'400.0}, kQuiet);
        ASSERT_TRUE(RunUntil([&] { return !clock.IsWaiting(); }));
        if (isRefreshed) Pass().DebugUpdateNow();
        // Without a refresh there is no new season to wait for yet, so the condition holds at
        // once.
        ASSERT_TRUE(RunUntil([&] { return !isRefreshed || Pass().GetCurrentPass()->id != season; }));

        Tap("TorvexPassLevelUpPopup/Collect");
        // Without a refresh the first tap still leads to rewards, which have to be seen through
        // before the next popup. After a refresh the tap leads straight to the popup of the last
        // season.
        if (!isRefreshed) SeeRewards();
        ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::TorvexPassLevelUpPopup); }));
        Run(1);
        EXPECT_EQ(TextAt("TorvexPassLevelUpPopup/Title"),
                  Localise(Parse<LocalisationKeys>("TORVEX_PASS_LAST_SEASON")));
        // The level that was reached before the change must survive it, now under the title of the
        // last season.
        EXPECT_EQ(TextAt("TorvexPassLevelUpPopup/Roundel/Number"), std::to_string(level));
        Tap("TorvexPassLevelUpPopup/Collect");
        SeeRewards();
        EXPECT_FALSE(Pass().EndedPass());
    }
}

TEST_F(PassScreen, ALevelIsBoughtAtItsPriceAndAShortfallIsNamed) {
    ShowPass();
    const int32_t level = Pass().GetCurrentLevel(), price = Pass().GetLevelCostToSkip(level + 1);
    EXPECT_EQ(TextAt("TorvexPassRewardsOverlay/BuyLevel/Price/Number"), std::to_string(price));
    // The call adds to the balance, so the present gold is taken off again. At a price of 50 and
    // 200 gold it would send 50 - 3 - 200 = -153, which leaves 47, three short.
    Game::UserProfileManager()->DebugNetworkChangeValue("hardCurrency1", price - 3 - Gold());
    ASSERT_TRUE(RunUntil([&] { return Gold() == price - 3; }));
    Tap("TorvexPassRewardsOverlay/BuyLevel");
    // With too little gold the tap leads to the shop and not to the question whether to buy.
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::MiniShopPopup); }));
    // The shop would otherwise lie over the button that is tapped next.
    EventRouter::Route(VantorUIEventCode::CloseAllPopups);
    Run(1);

    // Fills exactly the missing three, so the balance equals the price. That must be enough, and
    // it lets the last check prove that the full price was taken.
    Game::UserProfileManager()->DebugNetworkChangeValue("hardCurrency1", 3);
    ASSERT_TRUE(RunUntil([&] { return Gold() == price; }));
    Tap("TorvexPassRewardsOverlay/BuyLevel");
    Tap("ConfirmationPopup/Confirm");
    ASSERT_TRUE(RunUntil([&] { return Pass().GetCurrentLevel() == level + 1; }));
    EXPECT_EQ(Gold(), 0);
}

TEST_F(PassScreen, TheProPassIsBoughtAndAllItsPrizesFollow) {
    ShowPass();
    Tap("TorvexPassRewardsOverlay/Offer/Buy");
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::TorvexPassProPassPopup); }));
    Run(1);
    Tap("TorvexPassProPassPopup/BuyPro");
    // Looked up anew at each call, because the sheet doesn't exist until the store has opened it.
    const auto sheet = [] { return Lifecycle::PersistentRoot().FindInChildren<StoreSheet>(); };
    ASSERT_TRUE(RunUntil([&] { return static_cast<bool>(sheet()); }));
    Run(0.5);
    sheet()->OnBuy();
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::TorvexPassProPassUnlockedPopup); }));
    // The offer has to close by itself beneath the popup that confirms the purchase. The run gives
    // it the time for that.
    Run(3);
    EXPECT_FALSE(IsOpen(PopupNames::TorvexPassProPassPopup));
    Tap("TorvexPassProPassUnlockedPopup/Collect");
    // The claim is settled before the cards are turned, so the levels already count as collected
    // while the rewards are still being shown.
    ASSERT_TRUE(RunUntil([] { return !Pass().HasPrizeLevelsToClaim(); }));
    EXPECT_TRUE(Pass().IsProUnlocked());

    // Who is in no club gets cash for club points, after the last card.
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::RewardsPopup); }));
    // The number of cards depends on the prizes of the pass, so the loop taps until the next popup
    // comes. After 60 taps it gives up, and the tap on the missing popup fails.
    for (int card = 0; card < 60 && !IsOpen(PopupNames::ConvertedClubPointsPopup); ++card)
        Tap("RewardsPopup/Tap");
    Run(1);
    Tap("ConvertedClubPointsPopup/Confirm");
    Run(1);
    EXPECT_FALSE(ScreenManager::Get()->IsAnyPopupOpen());
    EXPECT_TRUE(ScreenManager::Get()->IsCurrentScreen(ScreenNames::TorvexPassScreen));
}

// The pass then opens without the popup that follows its purchase.
TEST_F(PassScreen, AProPassThatIsPaidLaterPromisesNoCollectedPrizeAgain) {
    // Changes the pass on the server without going through the store, so the popup about the
    // purchase never opens. The answer must be in before the screen is shown, since the screen
    // decides then what it offers.
    Pass().NetworkDebugSetIsPro(false);
    Settle();
    ShowPass();
    ASSERT_TRUE(IsShown("TorvexPassLevelUpPopup"));
    // The free prizes of these levels were collected earlier, so only the row of the paid pass may
    // be shown.
    EXPECT_TRUE(IsShown("TorvexPassLevelUpPopup/Prizes/Pro"));
    EXPECT_FALSE(IsShown("TorvexPassLevelUpPopup/Prizes/Free"));
}

TEST_F(PassScreen, ThePointsBarEndsFullInTheMiddleOfTheLastLevel) {
    // The number of levels is also the number of the last level, so its limit is what the whole
    // pass takes. The difference to the present points brings the player exactly there.
    Pass().NetworkDebugAddPassPoints(Pass().GetLevelPointsLimit(Pass().GetPassLevelAmount()) -
                                     Pass().GetCurrentPoints());
    Settle();
    ASSERT_TRUE(Show("TorvexPassRewardsOverlay"));
    Run(1);
    const auto& levels =
        NodeAt("TorvexPassRewardsOverlay/Levels")->Find<TorvexPassRewardScrollRect>()->Items();
    // Every column has a full bar, but the last one's is only half as wide as the column: a column
    // of 200 would have a bar of 100. This is the half level that PassBarRatio leaves out of its
    // length.
    for (const Ref<VantorScrollerItem>& level : levels) {
        const auto bar = level->GetNode()->FindInChildren<ProgressBar>();
        const float width = level->Find<Rectangle>()->Extent().x;
        EXPECT_EQ(bar->Value(), 1);
        EXPECT_EQ(bar->Find<Rectangle>()->Extent().x, level == levels.back() ? width / 2 : width);
    }
}

TEST_F(PassScreen, CashForClubPointsIsShownWhateverElseWasWon) {
    const auto gold = Make<Prizes>();
    gold->gold = 7;
    struct Case {
        const char* name;
        Shared<Prizes> prizes;
        Shared<Refunds> refunds;
    };
    // The popups come in a fixed order: prizes, refunds, then the cash for club points. The last
    // must come even if the claim holds nothing else, and must not get lost behind the others.
    for (const Case& c :
         {Case{"with a prize", gold, nullptr}, Case{"with a refund", Make<Prizes>(), SampleRefunds()},
          Case{"alone", Make<Prizes>(), nullptr}}) {
        SCOPED_TRACE(c.name);
        // A new receiver for each case, so nothing that an earlier claim brought is shown again.
        PassPrizes received;
        received.Receive(ToPayload(PassClaim{c.prizes, c.refunds, 560}));
        received.Show();
        Run(1.5);
        // Compares with the one object that holds gold. The other cases carry empty prizes, for
        // which no rewards popup is tapped away.
        if (c.prizes == gold) Tap("RewardsPopup/Tap");
        if (c.refunds) Tap("RefundedResourcesPopup/Confirm");
        EXPECT_TRUE(IsOpen(PopupNames::ConvertedClubPointsPopup));
        EXPECT_EQ(TextAt("ConvertedClubPointsPopup/Number"), "560");
        // Closes the last popup, so the check in the next case can't pass on the one from this
        // case.
        Tap("ConvertedClubPointsPopup/Confirm");
    }
}

TEST_F(PassScreen, ThePassesAreSoldUnderTheirNames) {
    ASSERT_TRUE(Show("TorvexPassProPassPopup"));
    EXPECT_EQ(TextAt("TorvexPassProPassPopup/Title"), "Pro pass");
    // The same popup in its variant for the upgrade. Only the title tells the two sales apart
    // here.
    ASSERT_TRUE(Show("TorvexPassProPassPopup.upgrade"));
    EXPECT_EQ(TextAt("TorvexPassProPassPopup/Title"), "Veteran pass");
}

TEST_F(PassScreen, AGoalIsSwappedInItsRow) {
    ASSERT_TRUE(Show("TorvexPassScreen.goals"));
    Run(1);
    // The search below has no end of its own: the sample player must have at least one goal of the
    // day that is not complete.
    const auto goals = Pass().GetBattlePassPlayerData()->dailyGoalProgress;
    int row = 0;
    while (goals[row]->isComplete) ++row;  // what he has earned so far reaches some days' goals
    // Kept as a number, so it stays the old one when the answer changes the progress.
    const int32_t before = goals[row]->goalIndex;
    // The overlay's rows stand in the order of the player's list, so the place found there also
    // picks the row.
    NodeAt("TorvexPassChallengesOverlay/Goals/Content")
        ->FindAllInChildren<PassChallengeRow>()
        .at(static_cast<size_t>(row))
        ->OnSwapChallengePressed();
    Run(1);
    Tap("ConfirmationPopup/Confirm");
    Settle();
    // The data is fetched again after the answer. The new goal must take the same place in the
    // list, not be added at its end.
    EXPECT_NE(Pass().GetBattlePassPlayerData()->dailyGoalProgress[row]->goalIndex, before);
}

TEST_F(PassScreen, TheSeasonsWeeksBeginOneAfterTheOther) {
    const auto pass = Pass().GetCurrentPass();
    // Moves the current pass in time and counts its panels: how many there are, how many have
    // begun, and how many goals the last one holds. The extra 60 seconds put the start safely past
    // a full day, so the edge of a week is not missed.
    const auto count = [&](int days, int daysSinceStart) {
        pass->startDate = Game::ServerUtcDateTime().AddSeconds(-daysSinceStart * 86'400.0 - 60);
        pass->endDate = pass->startDate.AddSeconds(days * 86'400.0);
        const auto panels = TorvexPassChallengesOverlay::ListPanels();
        const auto begun = std::ranges::count_if(panels, [](const auto& panel) { return panel.hasBegun; });
        return std::tuple(panels.size(), begun, panels.back().progress.Count());
    };
    // 28 days make four weeks, and with one more panel that is five. After 8 days the second week
    // runs, so 2 + 1 = 3 have begun.
    EXPECT_EQ(count(28, 8), std::tuple(5u, 3, 5));
    // A 29th day opens a fifth week, so there are six panels. After 28 days that week has begun
    // too, but it has no goals.
    EXPECT_EQ(count(29, 28), std::tuple(6u, 6, 0));
}

TEST_F(PassScreen, TheHubsButtonShowsTheGoalThatMovedLastAndItsDotGoes) {
    ASSERT_TRUE(Show("CarScreen"));
    // Popups that came with the hub are removed first, since they could hide the button.
    EventRouter::Route(VantorUIEventCode::DestroyAllPopups);
    Run(1);
    EXPECT_TRUE(IsShown("CarScreen/Pass/Dot"));
    // Other days have other goals. One that a point completes would give way to the next.
    const auto goals = Pass().GetBattlePassPlayerData()->dailyGoalProgress;
    // A goal with a target above 1 is still open after the single point that is added below.
    const auto isLong = [](const auto& progress) {
        return (*Pass().DailyGoalDictionary().Find(progress->goalIndex))->targetAmount > 1;
    };
    const auto found = std::ranges::find_if(goals, isLong);
    // Guards the lines below, which read the element that was found.
    ASSERT_NE(found, goals.end());
    // The place is kept besides the goal, because the list is read anew after the answer.
    const auto place = found - goals.begin();
    const auto goal = *found;
    Pass().NetworkDebugSetGoalPoints(goal->goalIndex, 1, false);
    Settle();
    // A message with this one progress only, so there is no doubt which goal moved last.
    const auto change = Make<BattlePassData>();
    change->battlePassDailyGoalProgress = {
        Pass().GetBattlePassPlayerData()->dailyGoalProgress.begin()[place]};
    EventRouter::Route(BattlePassEventCode::Network_ReceivedBattlePassData, change);
    EXPECT_EQ(TextAt("CarScreen/Pass/Goal/Name"),
              *(*Pass().DailyGoalDictionary().Find(goal->goalIndex))->goalString);
    NodeAt("CarScreen/Pass")->Find<TorvexPassButton>()->OnButtonPressed();
    Run(2);
    EXPECT_TRUE(ScreenManager::Get()->IsCurrentScreen(ScreenNames::TorvexPassScreen));
    // Setup makes the button read its state again. The dot is gone because the pass was opened in
    // between.
    NodeAt("CarScreen/Pass")->Find<TorvexPassButton>()->Setup();
    EXPECT_FALSE(NodeAt("CarScreen/Pass/Dot")->IsActive());

    // A copy, so that the current pass keeps its id until the event delivers the new one. A
    // different id is enough to make it a new season, and the dot must return.
    const auto nextSeason = Make<TXBattlePass>(*Pass().GetCurrentPass());
    nextSeason->id = Guid::Random();
    EventRouter::Route(BattlePassEventCode::Network_ReceivedBattlePass, nextSeason);
    NodeAt("CarScreen/Pass")->Find<TorvexPassButton>()->Setup();
    EXPECT_TRUE(NodeAt("CarScreen/Pass/Dot")->IsActive());
}

TEST_F(PassScreen, AGoalsShareIsCutToWholePercent) {
    ASSERT_TRUE(Show("CarScreen"));
    Goal goal;
    // Points are cut before the share is taken: 7.9 of 10 counts as 7, which is 70% and not 79%.
    // Then the share is cut: 2 of 3 gives 66%. 29 of 100 guards against 28%, since 0.29 has no
    // exact binary form. A target of zero counts as reached instead of dividing by it.
    for (const auto& [target, done, text] :
         {std::tuple(100, 29.0f, "29%"), {10, 7.9f, "70%"}, {3, 2.0f, "66%"}, {0, 0.0f, "100%"}}) {
        goal.targetAmount = target;
        NodeAt("CarScreen/Pass/Goal")->Find<TorvexPassChallengeElement>()->RefreshData(goal, false, done);
        EXPECT_EQ(TextAt("CarScreen/Pass/Goal/Percent"), text);
    }

    const auto player = Pass().GetBattlePassPlayerData();
    // With the goals of the day and of the weeks complete there is none left to name, so the
    // button turns to its closing text.
    for (const auto& goals : {player->dailyGoalProgress, player->weeklyGoalProgress})
        for (const auto& progress : goals) progress->isComplete = true;
    NodeAt("CarScreen/Pass")->Find<TorvexPassButton>()->Setup();
    EXPECT_EQ(TextAt("CarScreen/Pass/Goal/Name") + " " + TextAt("CarScreen/Pass/Goal/Percent"),
              "All goals reached 100%");
}

TEST_F(PassScreen, TheSeasonsTimeFitsOnEachOfItsDays) {
    for (const char* language : {"EN", "DE"}) {
        Languages::SwitchTo(language);
        for (const std::string screen : {"CarScreen/Pass", "TorvexPassScreen"}) {
            // Show needs the screen's name alone, so what follows the slash is cut off. A name
            // without a slash stays whole.
            ASSERT_TRUE(Show(screen.substr(0, screen.find('/'))));
            // The cases are a season that is already over, one with 27 days, 23 hours and 45
            // minutes left, and one that is a second short of a day.
            for (const double secondsLeft : {-1.0, 27.99 * 86'400, 86'399.0}) {
                Pass().GetCurrentPass()->endDate = Game::ServerUtcDateTime().AddSeconds(secondsLeft);
                // Longer than a second, so that the label has taken over the new end before it is
                // measured.
                Run(1.1);
                const Ref<Label> time = NodeAt(screen + "/Time/Left")->Find<Label>();
                EXPECT_FALSE(time->Overflows()) << time->GetText() << " on " << screen;
            }
        }
    }
}

TEST_F(PassScreen, LaterInARunItOpensWithTheGoals) {
    // Only what stands after the second opening is checked. The first one is there to make it a
    // later one.
    for (int opening = 0; opening < 2; ++opening) {
        Navigation::GoToScreen(ScreenNames::CarScreen);
        Run(2);
        Navigation::GoToScreen(ScreenNames::TorvexPassScreen);
        Run(2);
    }
    EXPECT_TRUE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::TorvexPassChallengesOverlay));
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::TorvexPassRewardsOverlay));
}

// The goals would have ended the lesson, but nobody has to find them.
TEST_F(PassScreen, WhoeverLeavesTheLessonIsNotCalledBack) {
    // The introduction is complete and the next step has started, so the player is in the middle
    // of the lesson.
    const auto progress = Make<FTUEProgress>();
    progress->ftueStory = FTUEStory::TorvexPass;
    progress->lastStepStarted = FTUEStep::TorvexPassProPass;
    progress->lastStepComplete = FTUEStep::TorvexPassIntroduction;
    Game::FTUEManager()->UpdateFTUEProgress(progress);
    // The order matters: the first visit must show the lesson, and leaving it must end it, so that
    // the second visit stays quiet.
    for (const bool isSaid : {true, false}) {
        // The rewards are named explicitly, because a later opening would otherwise begin with the
        // goals.
        Navigation::GoToScreen(ScreenNames::TorvexPassScreen, OverlayNames::TorvexPassRewardsOverlay);
        Run(2);
        EXPECT_EQ(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUETorvexPassScreenOverlay), isSaid);
        Navigation::GoToScreen(ScreenNames::CarScreen);
        Run(2);
        EXPECT_FALSE(Game::FTUEManager()->IsAnyFTUEStepStarted());
        EventRouter::Route(VantorUIEventCode::DestroyAllPopups);
    }
}

TEST_F(PassScreen, TheEmblemIsAPictureALetterOrAClass) {
    ShowPass();
    using Type = TorvexPassIcon::Type;
    // Neither flag set means that the emblem falls back on something other than a picture or a
    // class. That must happen for names that are empty, not a number, such as "x3", or a number
    // without a picture, such as 9999.
    const struct {
        Type type;
        const char* name;
        bool hasPicture, hasClass;
    } cases[] = {
        {Type::Null, "Voltari", false, false},
        {Type::Car, "Voltari_Ampersand", true, false},
        {Type::Car, "", false, false},
        {Type::XP, "", true, false},
        {Type::Tier, "3", true, false},
        {Type::Tier, "x3", false, false},
        {Type::Manufacturer, "3", true, false},
        {Type::Manufacturer, "9999", false, false},
        {Type::CarClass, "1", false, true},
        {Type::CarClass, "", false, false},
        {Type::Boss, "BossTier1_01_Panel", true, false},
        {Type::Boss, "", false, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(NameOf(c.type)) + " " + c.name);
        // The same icon is used for the whole table, so each refresh must also clear what the row
        // before it has shown. The empty car class after class 1 would reveal a leftover.
        NodeAt("TorvexPassScreen/Emblem")->Find<TorvexPassIcon>()->Refresh(c.type, c.name);
        EXPECT_EQ(IsShown("TorvexPassScreen/Emblem/Picture"), c.hasPicture);
        EXPECT_EQ(IsShown("TorvexPassScreen/Emblem/CarClass"), c.hasClass);
    }
}

TEST_F(PassScreen, ReachedGoalsAppearOverTheHubOneByOneUntilALevelUpClearsThem) {
    ASSERT_TRUE(Show("CarScreen"));
    // Popups can keep coming, so they are closed in each round until the overlay is open.
    ASSERT_TRUE(RunUntil([] {  // after the day's offers
        Navigation::CloseAllPopups();
        return ScreenManager::Get()->IsOverlayOpen(OverlayNames::TorvexPassChallengeCompleteOverlay);
    }));
    Run(1);
    for (int goal = 0; goal < 3; ++goal) Pass().DebugQueueCompletedGoal();
    const auto waiting = Pass().GetGoalsCompletedToShow();
    ASSERT_EQ(waiting.Count(), 3);
    // The goals were queued without a word to the overlay. This event makes it look at the queue.
    EventRouter::Route(BattlePassEventCode::PlayerDataChanged, Pass().GetBattlePassPlayerData());
    const std::string banner = "TorvexPassChallengeCompleteOverlay/Banner";
    // Two of the three banners are awaited, in the order of the queue. The third is left so that
    // the level-up has something to clear.
    for (int goal = 0; goal < 2; ++goal) {
        ASSERT_TRUE(RunUntil([&] { return TextAt(banner + "/Goal/Name") == *waiting[goal]->goalString; }));
        EXPECT_TRUE(IsShown(banner));
    }
    ASSERT_TRUE(Show("TorvexPassLevelUpPopup"));
    Run(1);
    EXPECT_FALSE(Pass().HasGoalsCompletedToShow());
}

TEST_F(PassScreen, BenchmarkOfALongTrack) {
    // Runs only on request, when the environment variable is set, since it measures and checks
    // nothing.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    // The pass and its list of levels are both cloned, so lengthening the track leaves the current
    // pass alone. The level at index 10 is repeated up to 100, so the sample needs at least 11
    // levels.
    const auto pass = Pass().GetCurrentPass().Clone();
    pass->levels = pass->levels.Clone();
    while (pass->levels.Count() < 100) pass->levels.Add(pass->levels[10]);
    EventRouter::Route(BattlePassEventCode::Network_ReceivedBattlePass, pass);
    ShowPass();
    const Stopwatch watch;
    // The mean of 20 refreshes evens out single slow ones. Half a second in all, for example,
    // would print as 25 ms.
    for (int i = 0; i < 20; ++i) EventRouter::Route(BattlePassEventCode::BattlePassChanged, pass);
    // The number of live columns is printed beside the time, to show how many of the 100 levels
    // really have a column.
    const auto list = NodeAt("TorvexPassRewardsOverlay/Levels")->Find<TorvexPassRewardScrollRect>();
    std::printf("refresh a track of 100 levels %8.2f ms, live columns: %zu\n", watch.Seconds() / 20 * 1e3,
                list->Items().size());
}

}  // namespace
}  // namespace torvex::game
