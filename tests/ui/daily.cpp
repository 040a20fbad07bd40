// The daily popup: the gift's calendar, the claim by touch, and the way back.
#include "core/events/game_event_codes.h"
#include "game/base/game_live_config_manager.h"
#include "game/base/request.h"
#include "game/data/api/account.h"
#include "game/data/api/sync.h"
#include "game/data/cars/car_rules.h"
#include "game/player/daily_reward_manager.h"
#include "game/player/user_profile_manager.h"
#include "platform/device/vantor_core.h"
#include "ui/daily/daily_rewards.h"
#include "ui/daily/more_games.h"
#include "ui/daily/news_page.h"
#include "ui/kit/widgets.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

// Plays the daily popup in the booted game, starting from the hub. A test that needs a certain
// calendar puts it in place with Receive, opens it with OpenCalendar or by touch, and reads the
// shown nodes back by path. The state lives in the game's managers and not in the fixture, so a
// test that skips Receive works with the gift that the booted game offers, which is waiting to be
// claimed.
class DailyGift : public SampleGame {
protected:
    // Popups that came up with the hub are destroyed first, since they would stand between the
    // taps and the hub's buttons.
    void SetUp() override {
        SampleGame::SetUp();
        Boot("mid");
        ASSERT_TRUE(Show("CarScreen"));
        EventRouter::Route(VantorUIEventCode::DestroyAllPopups);
        Run(0.5);
    }
    static bool IsOpen(PopupNames name) { return ScreenManager::Get()->IsPopupOpen(name); }
    // The number is the tile's place in the week and not its day: in the second week tile 3 holds
    // day 10.
    static std::string Tile(int number, const std::string& child) {
        return Format("DailyRewardsOverlay/Calendar/Week/Day{0}/{1}", number, child);
    }
    // The texts of the shown tiles; * marks the next gift, x a claimed one.
    static std::string Week() {
        std::string week;
        for (int i = 1; i <= 7; ++i) {
            const std::string tile = Format("DailyRewardsOverlay/Calendar/Week/Day{0}", i);
            // A calendar may end within a week. Of 30 days the last week has two tiles, and the
            // other five are hidden.
            if (!IsShown(tile)) continue;
            const auto label = [&](const char* name) { return NodeAt(Tile(i, name))->Find<Label>(); };
            const bool isNext = label("Today")->IsEnabled();
            // Cuts the four characters in front of the number, so "Day 10" becomes "10". A text of
            // fewer than four characters would throw here.
            week += (week.empty() ? "" : " ") + label(isNext ? "Today" : "Day")->GetText().substr(4);
            if (isNext) week += "*";
            if (IsShown(Tile(i, "Claimed"))) week += "x";
        }
        return week;
    }
    // A calendar of cash in which so many gifts have been taken. With one that waits, or the next one in an hour.
    static void Receive(int days, int claimed, int start, bool isWaiting) {
        const auto calendar = Make<DailyRewardConfig>();
        calendar->configStartDay = start;
        calendar->consecutiveDays = List<Shared<DailyRewardPrize>>::New();
        for (int day = 1; day <= days; ++day) {
            calendar->consecutiveDays.Add(Make<DailyRewardPrize>());
            // Day 3 is worth 300, so the prizes can be told apart. Days 7, 14, 21 and 28 are the
            // big ones.
            calendar->consecutiveDays.Last()->value = 100 * day;
            calendar->consecutiveDays.Last()->isBigPrize = day % 7 == 0;
        }
        const auto state = Make<DailyReward>();
        state->totalGiftsClaimed = claimed;
        // Behind the end of the calendar, or with an empty one, there is no current prize and
        // nextGift stays unset.
        if (const auto next = calendar->GetCurrentPrize(claimed)) state->nextGift = next.Clone();
        // Without a date the gift is due now. 3723 seconds are 1 hour, 2 minutes and 3 seconds,
        // which the countdown's test relies on.
        if (!isWaiting) state->dateNextConsecutiveGiftAvailable = Game::ServerUtcDateTime().AddSeconds(3723);
        // The calendar goes first, so the state never meets the one of an earlier call.
        EventRouter::Route(GameEventCode::Network_ReceivedDailyRewardConfig, calendar);
        EventRouter::Route(GameEventCode::Network_ReceivedDailyReward, state);
    }
    // They light the hub's dot too.
    void SeeOtherGames() {
        // A failed ASSERT returns from this helper but not from the test that called it.
        ASSERT_TRUE(RunUntil([] { return GameCrossPromoManager::Create()->IsInitialized(); }));
        GameCrossPromoManager::Get()->UpdateZevoGameHistory();
    }
    // Names the page, so a test doesn't depend on which one the popup would choose by itself.
    void OpenCalendar() {
        Navigation::OpenPopup(PopupNames::DailyPopup,
                              Make<DailyPopupData>(OverlayNames::DailyRewardsOverlay));
        ASSERT_TRUE(
            RunUntil([] { return ScreenManager::Get()->IsOverlayOpen(OverlayNames::DailyRewardsOverlay); }));
        Run(0.8);
    }
};

TEST_F(DailyGift, IsTakenFromTheHubByTouch) {
    const int64_t cash = Game::UserProfileManager()->Balance(Currency::Type::Cash);
    ASSERT_TRUE(IsShown("CarScreen/Daily/Dot"));
    Tap("CarScreen/Daily");
    ASSERT_TRUE(RunUntil([] { return IsShown("DailyRewardsOverlay/Calendar/Claim"); }));
    Run(1);
    Tap("DailyRewardsOverlay/Calendar/Claim");
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::RewardsPopup); }));
    EXPECT_FALSE(IsOpen(PopupNames::DailyPopup));
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::DailyRewardsOverlay));
    EXPECT_GT(Game::UserProfileManager()->Balance(Currency::Type::Cash), cash);
    EXPECT_EQ(Game::DailyRewardManager()->TotalRewardsClaimed(), 1);
    // The hub's dot has three reasons: a gift, unread news and other games. The gift has just been
    // taken, and these lines remove the other two.
    for (const Shared<Campaign>& news : VantorCampaigns::Get()->AllCampaigns())
        VantorCampaigns::Get()->AddSeenCampaign(news->Id(), news->Version());
    SeeOtherGames();
    App::RunFrame();
    EXPECT_FALSE(IsShown("CarScreen/Daily/Dot"));
}

// One gift is taken and the next is an hour away, the news are seen and the games aren't loaded,
// so no page has anything new. The popup must then fall back on the news.
TEST_F(DailyGift, GivesWayToTheNewsWhenNothingIsNew) {
    Receive(7, 1, 0, false);
    for (const Shared<Campaign>& news : VantorCampaigns::Get()->AllCampaigns())
        VantorCampaigns::Get()->AddSeenCampaign(news->Id(), news->Version());
    Tap("CarScreen/Daily");  // the list of games isn't there yet
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::DailyPopup); }));
    EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsOverlayOpen(OverlayNames::DailyNewsOverlay); }));
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::CrossPromoOverlay));
}

TEST_F(DailyGift, TheTopBarCountsOnInAShopThatIsOpenedWhileThePrizeFades) {
    Tap("CarScreen/Daily");
    ASSERT_TRUE(RunUntil([] { return IsShown("DailyRewardsOverlay/Calendar/Claim"); }));
    Run(1);
    Tap("DailyRewardsOverlay/Calendar/Claim");
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::RewardsPopup); }));
    Run(3);
    // The tap on the shop follows at once, so that it falls into the time in which the rewards
    // popup fades.
    EventRouter::Route(GameUIEventCode::RewardsAnimationFinished);
    InputScript::Play("- {tap: /Game/ScreenManager/CarScreen/Shop}", "");
    ASSERT_TRUE(RunUntil([] { return ScreenManager::Get()->IsScreenOpen(ScreenNames::ShopScreen); }));
    Run(1);
    UserProfileManager& wallet = *Game::UserProfileManager();
    wallet.DebugNetworkChangeValue("hardCurrency2", 1'000'000);
    // The new value comes back over the network, so the wallet isn't settled before this wait is
    // over.
    ASSERT_TRUE(RunUntil([&] { return !wallet.IsWaitingForDebugValueChange("hardCurrency2"); }));
    // The bar counts up over several frames, hence the polling. It is compared with the wallet and
    // not with a fixed sum, as the claimed gift has changed the balance too.
    EXPECT_TRUE(RunUntil(
        [&] { return TextAt("TopBar/Cash") == FormatAmount(wallet.Balance(Currency::Type::Cash)); }));
}

TEST_F(DailyGift, LeavesWithItsPopupAlsoWhileItLoads) {
    Await(m_preview->Prepare({.name = PopupNames::MessagePopup}));
    const ScreenManager& screens = *ScreenManager::Get();
    Navigation::OpenPopup(PopupNames::DailyPopup);
    ASSERT_TRUE(RunUntil([&] { return screens.IsPopupOpen(PopupNames::DailyPopup); }));
    // The popup is open while its page still loads, which is the moment in question. With the
    // overlay already in memory the last check would prove nothing about loading.
    ASSERT_FALSE(screens.IsOverlayInstanceLoaded(OverlayNames::DailyRewardsOverlay));
    Navigation::CloseAllPopups();
    Run(1);
    EXPECT_FALSE(screens.IsOverlayOpen(OverlayNames::DailyRewardsOverlay));
}

TEST_F(DailyGift, NewsWaitsUntilAllOfItHasBeenRead) {
    Receive(7, 1, 0, false);
    // The rest counts on three messages: the newest is read by opening the page, the other two by
    // tapping them.
    ASSERT_TRUE(RunUntil(
        [] { return VantorCampaigns::Get()->CampaignCount(Campaign::IntentType::InboxMessage) == 3; }));
    App::RunFrame();
    EXPECT_TRUE(IsShown("CarScreen/Daily/Dot"));
    Tap("CarScreen/Daily");
    // Unseen games would keep the hub's dot lit, and the last check would fail whatever became of
    // the news.
    SeeOtherGames();
    ASSERT_TRUE(RunUntil([] { return IsShown("DailyNewsOverlay/Page/Title"); }));
    Run(1);
    EXPECT_EQ(TextAt("DailyNewsOverlay/Page/Title"), "Ladders go up") << "the newest";
    EXPECT_TRUE(IsShown("CarScreen/Daily/Dot"));
    EXPECT_TRUE(IsShown("DailyPopup/News/Dot"));
    const auto picture = [] {
        return NodeAt("DailyNewsOverlay/Page/Picture/View")->Find<RawImage>()->GetTexture();
    };
    EXPECT_TRUE(RunUntil([&] { return picture() != nullptr; }));
    // Drags over 250 units in 0.2 seconds and holds still for another 0.2 before letting go. The
    // wait below lets the list come to rest before its rows are tapped.
    InputScript::Play(
        "- {press: [250, 150]}\n- {at: 0.1, move: [250, 400], in: 0.2}\n- {at: 0.5, release: true}", "");
    Run(1.5);
    // Rows are found by their words, as their places in the list aren't known here. Tap takes a
    // path below the screen manager, so that front part is cut off. A title that isn't found is
    // passed over, and the checks below then fail.
    for (const char* title : {"Find your crew", "Welcome to the coast"})
        for (const Ref<Label>& label : NodeAt("DailyNewsOverlay/List")->FindAllInChildren<Label>())
            if (label->GetText() == title)
                Tap(label->GetNode()->Path().substr(std::string("/Game/ScreenManager/").size()));
    EXPECT_FALSE(IsShown("DailyPopup/News/Dot"));
    EXPECT_EQ(TextAt("DailyNewsOverlay/Page/Title"), "Welcome to the coast");
    EXPECT_FALSE(IsShown("CarScreen/Daily/Dot"));
}

TEST_F(DailyGift, NewsMayArriveWhileTheirPageIsOpen) {
    const auto hasNews = [] { return VantorCampaigns::Get()->HasAnyCampaigns(); };
    ASSERT_TRUE(Show("DailyPopup.news"));
    ASSERT_TRUE(RunUntil(hasNews));
    // Drops the news that have come and fetches them again, which leaves the page open with
    // nothing to show.
    VantorCampaigns::Get()->ForceRefresh();
    ASSERT_TRUE(RunUntil([&] { return !hasNews(); }));
    // Makes the open page notice that it is empty. No such event follows once the news are back:
    // the page has to hear of them by itself.
    EventRouter::Route(VantorUIEventCode::RefreshContent,
                       List<Value>{OverlayNames::DailyNewsOverlay, Value()});
    ASSERT_FALSE(IsShown("DailyNewsOverlay/Page/Title"));
    ASSERT_TRUE(RunUntil(hasNews));
    EXPECT_TRUE(IsShown("DailyNewsOverlay/Page/Title"));
}

TEST_F(DailyGift, NewsMayArriveWhenTheirPageIsGone) {
    Boot("mid");
    ASSERT_TRUE(Show("DailyPopup.news"));
    EventRouter::Route(VantorUIEventCode::DestroyAllOverlays);
    Run(0.2);
    ASSERT_FALSE(NodeAt("DailyNewsOverlay"));
    // The page has been destroyed, so nothing may try to update it. There is no value to compare;
    // the test passes when the call returns.
    VantorCampaigns::Get()->CampaignsUpdated({});
}

TEST_F(DailyGift, ANewsItemLeadsToItsPageOrSupportArticle) {
    std::string page;
    // A request for a page shows up in the log, and the last part of its address is kept: a line
    // that ends in /sale gives "sale". Without a slash, npos + 1 wraps to 0 and the whole line is
    // kept.
    const auto listener = VantorCore::LogEvent.Add([&](const std::string& line, bool) {
        if (line.find("a web page was asked for") != line.npos) page = line.substr(line.rfind('/') + 1);
    });
    // An empty page means that none may be asked for. This holds for a deeplink, for a target of
    // blanks and for the kind None, whatever its target.
    const struct {
        const char *kind, *target, *page;
    } cases[] = {
        {"Helpshift", "ladders", "ladders"},
        {"External", "https://torvex.example/sale", "sale"},
        {"Platform", "https://torvex.example/app", "app"},
        {"Deeplink", "https://torvex.example/shop", ""},
        {"Helpshift", "  ", ""},
        {"None", "ladders", ""},
    };
    const Ref<CampaignPanel> panel =
        Instantiate("DailyNewsOverlay", NodeAt("CarScreen"))->FindInChildren<CampaignPanel>(Inactive::Too);
    for (const auto& c : cases) {
        const auto details = Make<CampaignDetails>();
        details->id = details->ctaType = c.kind;
        details->intent = "InboxMessage";
        // The same target goes into each address field, so that the kind alone decides what
        // happens.
        details->helpshiftID = details->externalUrl = details->androidStoreUrl = details->androidDeeplinkUrl =
            c.target;
        const auto campaign = Make<Campaign>();
        campaign->SetCampaignData(details);
        page.clear();
        panel->RefreshData(campaign);
        panel->OnCTAPressed();
        EXPECT_EQ(page, c.page) << c.kind;
    }
    // The listener writes to a local string, so it has to go before the test returns. EXPECT
    // doesn't return early, so a mismatch in the loop still leads here.
    VantorCore::LogEvent.Remove(listener);
}

TEST_F(DailyGift, TheCalendarShowsTheWeekOfTheNextGift) {
    // With nine claimed, day 10 is next and the big prize is day 14: four days on, or five while
    // day 10 isn't due yet. A start of 2 shifts the days, so the calendar's seventh prize falls on
    // day 9. The last week of 30 days counts to day 30, although Receive marks no big prize behind
    // day 28.
    const struct {
        const char* name;
        int days, claimed, start;
        bool isWaiting;
        const char* week;
        const char* untilBigPrize;  // empty: none is shown
    } cases[] = {
        {"the first day", 28, 0, 0, true, "1* 2 3 4 5 6 7", "6Days"},
        {"in the second week", 30, 9, 0, true, "8x 9x 10* 11 12 13 14", "4Days"},
        {"one more day while waiting", 30, 9, 0, false, "8x 9x 10* 11 12 13 14", "5Days"},
        {"a calendar that began later", 30, 3, 2, true, "3x 4* 5 6 7 8 9", "5Days"},
        {"the day before", 30, 29, 0, false, "29x 30*", "1Day"},
        {"the last day", 30, 29, 0, true, "29x 30*", "Today"},
        {"behind the end", 14, 20, 0, true, "", ""},
        {"an empty calendar", 0, 0, 0, true, "", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Receive(c.days, c.claimed, c.start, c.isWaiting);
        OpenCalendar();
        EXPECT_EQ(Week(), c.week);
        std::string untilBigPrize;
        // Labels that don't apply must read as empty: 6 and Days give "6Days", 1 and Day give
        // "1Day", and the day itself gives just "Today".
        for (const char* part : {"Days", "Unit", "SingleUnit", "Today"})
            untilBigPrize += TextAt("DailyRewardsOverlay/Calendar/BigPrize/" + std::string(part));
        EXPECT_EQ(untilBigPrize, c.untilBigPrize);
        // A gift that can be taken hides the close button. When no week is shown there is nothing
        // to take, so the button must be there although no date is set.
        EXPECT_EQ(IsShown("DailyRewardsOverlay/Close"), !c.isWaiting || std::string_view(c.week).empty());
        EventRouter::Route(VantorUIEventCode::CloseAllPopups);
        Run(0.8);
        EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::DailyRewardsOverlay));
    }
}

TEST_F(DailyGift, ACarAsTheBigPrizeShowsItsNameTierAndPower) {
    const auto details = [](const char* name) {
        return TextAt(std::string("DailyRewardsOverlay/Calendar/BigPrize/") + name);
    };
    const Shared<CarData> car = CarDatabase::GetAllByTier(2)[0];
    Receive(7, 2, 0, false);
    // Index 6 is day 7, the big prize. The record belongs to the manager's own calendar, so after
    // the change a refresh is enough and no new calendar is sent.
    const Shared<DailyRewardPrize> prize =
        Game::DailyRewardManager()->DailyRewardConfig()->consecutiveDays[6];
    OpenCalendar();
    EXPECT_FALSE(IsShown("DailyRewardsOverlay/Calendar/BigPrize/CarDetails")) << "it is cash";

    prize->type = RewardType::Car;
    prize->id = car->Guid.ToString();
    NodeAt("DailyRewardsOverlay")->Find<DailyRewardsOverlay>()->RefreshContent({});
    EXPECT_EQ(details("CarDetails/Model"), car->DisplayName);
    EXPECT_EQ(details("CarDetails/PP"), FormatAmount(CarRules::CalculateBasePP(car)));
    EXPECT_EQ(NodeAt("DailyRewardsOverlay/Calendar/BigPrize/CarDetails/Tier")->Find<Image>()->GetSprite(),
              SpritesPalette::GetTierSprite(2));
}

TEST_F(DailyGift, TheWaitCountsDownAndEndsWhileTheCalendarIsOpen) {
    Receive(28, 2, 0, false);
    OpenCalendar();
    // The countdown starts at 01:02:03 and OpenCalendar runs for at least 0.8 seconds, which
    // leaves two right readings.
    EXPECT_TRUE(TextAt("DailyRewardsOverlay/Calendar/Next").ends_with("in 01:02:02") ||
                TextAt("DailyRewardsOverlay/Calendar/Next").ends_with("in 01:02:01"))
        << TextAt("DailyRewardsOverlay/Calendar/Next");
    EXPECT_FALSE(IsShown(Tile(3, "Frame")));
    EXPECT_TRUE(NodeAt("DailyPopup/Gift")->Find<Control>()->IsInteractable());

    // Stands in for waiting out the hour. The open calendar must lose its close button, and the
    // tab of its own page must go dead.
    Receive(28, 2, 0, true);
    Run(1.5);
    EXPECT_FALSE(IsShown("DailyRewardsOverlay/Close"));
    EXPECT_FALSE(NodeAt("DailyPopup/Gift")->Find<Control>()->IsInteractable());
}

TEST_F(DailyGift, OneThatBecomesDueIsReachedFromAnotherPage) {
    Receive(28, 2, 0, false);
    OpenCalendar();
    Tap("DailyPopup/News");
    Run(1);
    Receive(28, 2, 0, true);
    Run(1.5);
    // With another page in front the tab has to stay usable, as it is the way back to the gift.
    EXPECT_TRUE(NodeAt("DailyPopup/Gift")->Find<Control>()->IsInteractable());
    Tap("DailyPopup/Gift");
    Run(1.5);
    EXPECT_TRUE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::DailyRewardsOverlay));
}

TEST_F(DailyGift, TheWayBackTakesAGiftThatWaitsAndElseCloses) {
    OpenCalendar();
    PressBack();
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::RewardsPopup); }));
    EXPECT_EQ(Game::DailyRewardManager()->TotalRewardsClaimed(), 1);
    EventRouter::Route(VantorUIEventCode::DestroyAllPopups);
    Run(1);

    OpenCalendar();
    // The gift has been taken and the next isn't due, so the same key now closes the popup and the
    // count stays at 1.
    PressBack();
    EXPECT_FALSE(IsOpen(PopupNames::DailyPopup));
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::DailyRewardsOverlay));
    EXPECT_EQ(Game::DailyRewardManager()->TotalRewardsClaimed(), 1);
}

TEST_F(DailyGift, AfterAFailureItCanBeClaimedAgain) {
    OpenCalendar();
    // Set right before the click, so that it is the claim that fails. The overlay must not stay
    // locked afterwards, since the second click goes through the same handler.
    Game::m_debugFailNextNetworkRequest = true;
    NodeAt("DailyRewardsOverlay")->Find<DailyRewardsOverlay>()->OnClaimButtonClicked();
    Run(1);
    EXPECT_EQ(Game::DailyRewardManager()->TotalRewardsClaimed(), 0);
    NodeAt("DailyRewardsOverlay")->Find<DailyRewardsOverlay>()->OnClaimButtonClicked();
    EXPECT_TRUE(RunUntil([] { return Game::DailyRewardManager()->TotalRewardsClaimed() == 1; }));
}

TEST_F(DailyGift, TheTileAmongTheOffersLeadsToItsPopup) {
    Receive(7, 6, 0, true);
    const Ref<Node> tile = Instantiate("OfferDailyRewardButton", NodeAt("CarScreen"));
    const auto button = tile->Find<OfferDailyRewardButton>();
    button->Refresh();
    EXPECT_TRUE(ResolvePath(*tile, "Free")->IsActive());
    EXPECT_EQ(ResolvePath(*tile, "Tomorrow/Day")->Find<Label>()->GetText(), "Day 8");  // of the next calendar

    // Three are taken and the fourth isn't due. From day 4 to day 7 it is three days, and one more
    // until day 4 itself, which makes the 4 below.
    Receive(7, 3, 0, false);
    button->Refresh();
    EXPECT_FALSE(ResolvePath(*tile, "Free")->IsActive());
    EXPECT_EQ(ResolvePath(*tile, "BigPrize/Days")->Find<Label>()->GetText(), "4");
    button->OpenDailyRewardPopup();
    EXPECT_TRUE(RunUntil([] { return IsOpen(PopupNames::DailyRewardsPopup); }));
}

}  // namespace
}  // namespace torvex::game
