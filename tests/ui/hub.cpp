// The home screen with its top bar, its queue of popups and its tutorial.
#include "core/events/game_event_codes.h"
#include "engine/camera/virtual_camera.h"
#include "engine/object/scene.h"
#include "engine/render/camera.h"
#include "game/base/game_live_config_manager.h"
#include "game/base/login_manager.h"
#include "game/base/request.h"
#include "game/campaign.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller.h"
#include "game/data/api/sync.h"
#include "game/data/races/race_database.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/idle_camera.h"
#include "game/player/daily_reward_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/hub_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/splash_screen_data.h"
#include "game/shop/offers_manager.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/campaigns.h"
#include "platform/store/iap_manager.h"
#include "recorded_analytics.h"
#include "ui/hub/car_screen.h"
#include "ui/hub/hub_tutorial.h"
#include "ui/hub/pending_popups.h"
#include "ui/hub/photo_screen.h"
#include "ui/main/destinations.h"
#include "ui/sample_game.h"
#include "usual_day.h"

namespace torvex::game {
namespace {

using Entry = PendingPopups::Entry;
using Key = LocalisationKeys;

// Drives the running game as a named stored player and leaves each test on the home screen. Enter
// comes first, because the other helpers reach into managers of a booted game. After that a test
// usually changes the player's state, calls ComeBack so that the screen is entered afresh, and
// looks at what opened. Due and HubTutorial::Plan answer the same questions without opening
// anything, yet building either answer can itself change what is due next.
class HomeScreen : public SampleGame {
protected:
    // Whatever popups greet the player are thrown away, so a test starts from the bare screen and
    // sees only what it brings about itself. The half second lets that closing take effect.
    void Enter(const std::string& player) {
        Boot(player);
        ASSERT_TRUE(Show("CarScreen"));
        EventRouter::Route(VantorUIEventCode::DestroyAllPopups);
        Run(0.5);
    }
    // Returns through the splash screen even when the car screen is already the current one, so
    // popups and tutorial are considered again. The 2.5 seconds cover the way there and the
    // opening of the first popup. Tests that measure the arrival itself must call GoToScreen on
    // their own.
    void ComeBack() {
        SplashScreenData::GoToScreen(ScreenNames::CarScreen, SplashScreenData::RevealImageType::NightTime);
        Run(2.5);
    }
    // Adds delta to the stat, it doesn't set it: trophies at 1,482 changed by 18 and then by 100
    // end at 1,600. The wait runs the game until the change is no longer pending, so the next line
    // can rely on the new value.
    void Change(const std::string& stat, int32_t delta) {
        Game::UserProfileManager()->DebugNetworkChangeValue(stat, delta);
        RunUntil([&] { return !Game::UserProfileManager()->IsWaitingForDebugValueChange(stat); });
    }
    // A lesson is open when its step has been started but a lesser one, or None, stands as
    // complete. Passing the same step twice means that it is learnt.
    static void SetProgress(FTUEStory story, FTUEStep started, FTUEStep completed) {
        const auto progress = Make<FTUEProgress>();
        progress->ftueStory = story;
        progress->lastStepStarted = started;
        progress->lastStepComplete = completed;
        Game::FTUEManager()->UpdateFTUEProgress(progress);
    }
    // Builds a queue of its own and shows none of it. Building still leaves traces: a starter
    // offer listed by one call is absent from the next, so keep the result if it is needed twice.
    static std::deque<Entry> Due() {
        PendingPopups queue;
        queue.BuildPendingPopups();
        return queue.Entries();
    }
    static bool IsOpen(PopupNames name) { return ScreenManager::Get()->IsPopupOpen(name); }

    // As a member of the fixture it is in place before a test's body boots the game.
    const UsualDay m_day;  // no sale is announced
};

TEST_F(HomeScreen, TheWayOfANewPlayerThroughTheMenusIsReported) {
    const RecordedAnalytics analytics;
    Enter("mid");
    // Entering has already opened the screen, so the test counts from here instead of from zero.
    const int before = analytics.Count("CarScreen.Open");
    // The car screen comes last, because the player stands on it at the start and only a return
    // opens it again.
    for (const ScreenNames screen :
         {ScreenNames::UpgradeScreen, ScreenNames::ShopScreen, ScreenNames::CarScreen}) {
        Navigation::GoToScreen(screen);
        Run(1);
    }
    EXPECT_EQ(analytics.Count("UpgradeScreen.Open"), 1);
    EXPECT_EQ(analytics.Count("ShopScreen.Open"), 1);
    EXPECT_EQ(analytics.Count("CarScreen.Open"), before + 1);
}

TEST_F(HomeScreen, TheArrowsStepThroughTheHeroCars) {
    Enter("mid");
    // At either end of the row just one arrow is shown. The player starts at an end, so the
    // visible arrow is the one that leads through the whole row.
    const std::string forth = IsShown("CarScreen/NextCar") ? "CarScreen/NextCar" : "CarScreen/PreviousCar";
    EXPECT_NE(IsShown("CarScreen/NextCar"), IsShown("CarScreen/PreviousCar"));
    // Counting from 1 gives one tap fewer than there are places, which is exactly the way from one
    // end to the other.
    for (int car = 1; car < UserCarManager::kMaxHeroCars; ++car) Tap(forth);
    EXPECT_EQ(Game::UserCarManager()->SelectedUserCarIndex(), 4);
    // The screen shows only the tail of the full display name, hence the comparison with
    // ends_with.
    EXPECT_TRUE(
        Game::UserCarManager()->SelectedUserCarData()->DisplayName.ends_with(TextAt("CarScreen/Model")));
    EXPECT_NE(IsShown("CarScreen/NextCar"), IsShown("CarScreen/PreviousCar"));
}

TEST_F(HomeScreen, AButtonLeadsToTheCommunitysPage) {
    Enter("mid");
    std::vector<std::string> log;
    // The handler writes into the local log, so it must be removed before the test ends.
    const auto token = VantorCore::LogEvent.Add([&](const std::string& text, bool) { log.push_back(text); });
    Tap("CarScreen/Community");
    VantorCore::LogEvent.Remove(token);
    // The exact count also catches a button that asks for the page twice.
    EXPECT_EQ(
        std::ranges::count(log, "a web page was asked for: " + LoginManager::Host() + "pages/community"), 1);
}

TEST_F(HomeScreen, GivesWayToTheCarWhileNobodyTouchesIt) {
    Enter("mid");
    // The top bar serves as the sign of idling: it goes when the idle view takes over and returns
    // with the first touch.
    const auto hasTopBar = [] { return ScreenManager::Get()->IsOverlayOpen(OverlayNames::TopBar); };
    ASSERT_TRUE(hasTopBar());
    // The search has to include inactive components, or it could miss the one that is to be
    // switched on here.
    First<IdleCamera>(Inactive::Too)->SetEnabled(true);  // previews do without
    ASSERT_TRUE(RunUntil([&] { return !hasTopBar(); }));
    EXPECT_FALSE(ScreenManager::Get()->IsScreenOpen(ScreenNames::CarScreen));

    // The first way out of the idle view is a tap on the open screen. It must bring back both the
    // bar and the car screen.
    InputScript::Play("- {tap: [568, 300]}", "");
    Run(1);
    EXPECT_TRUE(hasTopBar());
    EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::CarScreen));

    // The second way out is the back button. It may only end the idling, and must not also act on
    // the home screen underneath.
    ASSERT_TRUE(RunUntil([&] { return !hasTopBar(); }));
    PressBack();
    EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::CarScreen));
    EXPECT_FALSE(First<IdleCamera>()->IsOn());
}

TEST_F(HomeScreen, WaitsForATapOnARequestsMessageAndComesBackAfterIt) {
    Enter("mid");
    First<IdleCamera>(Inactive::Too)->SetEnabled(true);
    // The flag hits the next request, so it has to be set directly before the one that is meant to
    // fail.
    Game::m_debugFailNextNetworkRequest = true;
    Request(Api::TimeSync);
    // Two seconds more than the idle view needs. If the car screen is still open then, the message
    // has held the idling back and not a wait that was too short.
    Run(IdleCamera::k_timeUntilIdleScreen + 2);
    EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::CarScreen));

    // Tapping the error restarts the way to the home screen, so the splash screen must be up at
    // once and the car screen must follow it.
    Tap("NetworkRequestOverlay/Error");
    EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::SplashScreen));
    EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsCurrentScreen(ScreenNames::CarScreen); }));
}

TEST_F(HomeScreen, IsReachedWithoutTheLoadingScreen) {
    Enter("mid");
    // The home screen is left first, so that its being current at the end proves an arrival and
    // not that it had stayed open.
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::EmptyScreen);
    Run(1);
    Scenes::Load("SceneSwap");
    Run(1);
    EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsCurrentScreen(ScreenNames::CarScreen); }));
}

TEST_F(HomeScreen, TheShopLightsUpWhileThePlayerCanBuyHisFirstCarOfTheNewTier) {
    Enter("mid");
    const char* light = "CarScreen/Shop/Highlight";
    EXPECT_FALSE(IsShown(light));
    const auto tier = Make<UserTier>();
    tier->carClass = CarClass::Road;
    // One tier above the campaign's. The event below stands in for the server's answer that this
    // tier is now unlocked.
    tier->tierIndex = HubTutorial::CampaignTier() + 1;
    EventRouter::Route(GameEventCode::Network_ReceivedUnlockedUserTiers, List<Shared<UserTier>>{tier});
    Change("hardCurrency2", 10'000'000);
    EXPECT_TRUE(IsShown(light));
    // The player owns 248,300 at the start. Ten million more lights the shop, and taking
    // 10,240,000 away leaves 8,300, which is less than he began with and too little for a car of
    // that tier.
    Change("hardCurrency2", -10'240'000);
    EXPECT_FALSE(IsShown(light)) << "too dear";
}

TEST_F(HomeScreen, ALevelWithoutRewardsSilencesNoLaterPopup) {
    Enter("mid");
    UserProfileManager& profile = *Game::UserProfileManager();
    // A previous level one below the present one makes the level-up due without any race being
    // run.
    profile.SetPreviousLevel(profile.UserProfile()->level - 1);
    // Without offers nothing else joins the queue, so the level-up is its only entry, as the
    // assertion below makes sure.
    Game::OffersManager()->DestroyDataFile();
    SetProgress(FTUEStory::CarInventory, FTUEStep::CarInventoryIntroduction, FTUEStep::None);
    ASSERT_EQ(Due(), std::deque{Entry::LevelUpRewards});
    ComeBack();
    // The visit must mark the level as seen although there was nothing to show for it. Otherwise
    // the same entry would come up on each visit and the tutorial behind it would never get its
    // turn.
    EXPECT_FALSE(profile.LevelHasIncreased());
    EXPECT_TRUE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUECarScreenOverlay))
        << "nor the tutorial";
}

TEST_F(HomeScreen, StaysWhileALessonPointsAtIt) {
    // Boot is used in place of Enter, because the lesson's overlay is to be shown straight away.
    Boot("mid");
    ASSERT_TRUE(Show("FTUECarScreenOverlay"));
    First<IdleCamera>(Inactive::Too)->SetEnabled(true);
    // Long enough for the idle view to have begun if the lesson did not prevent it.
    Run(IdleCamera::k_timeUntilIdleScreen + 2);
    EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::CarScreen));
}

TEST_F(HomeScreen, TheTopBarCountsUpAndStandsStillWhileLocked) {
    Enter("mid");
    // The bar counts up to the balance after opening. Locking it before it has arrived would
    // freeze some number on the way.
    ASSERT_TRUE(RunUntil([] { return TextAt("TopBar/Cash") == "248,300"; }));
    EventRouter::Route(GameUIEventCode::TopBar_Lock);
    // Two changes while locked make sure that unlocking shows their sum, 1,482 + 18 + 100 = 1,600,
    // and not just the last of them.
    Change("trophies", 18);
    Change("trophies", 100);
    Change("hardCurrency2", 1'234'567 - 248'300);
    Run(3);
    EXPECT_EQ(TextAt("TopBar/Cash"), "248,300");
    EXPECT_EQ(TextAt("TopBar/Trophies"), "1,482");
    EventRouter::Route(GameUIEventCode::TopBar_Unlock);
    // Trophies jump to their new value with the unlocking itself, before another frame has run.
    // Cash counts up instead, so 0.2 seconds later it must be neither the old number nor the final
    // one.
    EXPECT_EQ(TextAt("TopBar/Trophies"), "1,600");
    Run(0.2);
    EXPECT_NE(TextAt("TopBar/Cash"), "248,300");
    EXPECT_NE(TextAt("TopBar/Cash"), "1,234,567");
    EXPECT_TRUE(RunUntil([] { return TextAt("TopBar/Cash") == "1,234,567"; }));
}

TEST_F(HomeScreen, TheTopBarLiesOverPopupsThatListItAndUnderOthers) {
    Enter("mid");
    const ScreenManager& screens = *ScreenManager::Get();
    const Ref<VantorScreenBase> bar = screens.GetOverlayInstance(OverlayNames::TopBar);
    const int original = bar->GetHighestSortingOrder();
    // Waits a second before comparing, so the orders are read after the popup has opened or
    // closed. It measures against the topmost popup, whichever that is at the time.
    const auto isOverPopup = [&] {
        Run(1);
        return bar->GetHighestSortingOrder() > screens.CurrentPopup()->GetHighestSortingOrder();
    };
    Navigation::OpenPopup(PopupNames::RateTheAppPopup);
    EXPECT_FALSE(isOverPopup());
    // Taken while the popup is open. The changes below are made after it has closed and rely on
    // the same instance being used for its next opening.
    const Ref<VantorScreenBase> popup = screens.CurrentPopup();
    Tap("RateTheAppPopup/Decline");

    popup->SetDoesSetOverlays(true);
    popup->Overlays().push_back(OverlayNames::TopBar);
    Navigation::OpenPopup(PopupNames::RateTheAppPopup);
    EXPECT_TRUE(isOverPopup());
    // This second popup does not list the bar, so the bar has to sink below it and rise again once
    // it is closed.
    Navigation::OpenPopup(PopupNames::MessagePopup, Make<MessagePopupData>(std::string("Hi")));
    EXPECT_FALSE(isOverPopup());
    Tap("MessagePopup/Confirm");
    EXPECT_TRUE(isOverPopup());
    Tap("RateTheAppPopup/Decline");
    EXPECT_TRUE(bar->IsOpen());
    // After the last popup the bar must be back at the order it had before the first, or it would
    // creep upwards with each one.
    EXPECT_EQ(bar->GetHighestSortingOrder(), original);
}

TEST_F(HomeScreen, TheTankShowsItsNextPipAndTwoTapsOpenOnePopup) {
    Enter("mid");
    Game::FuelManager()->DebugNetworkSetFuel(3);
    Run(3);
    // Waiting for a fixed reading of the timer gives the next line an exact text to compare. The
    // result needs no check of its own, since a wait that fails shows up there.
    RunUntil([] { return TextAt("TopBar/Fuel/Timer") == "04:05"; }, 10'000);
    // The parts are joined as the player reads them, "3" and "/10" and then the time, so a pip
    // that came too early would be noticed as well.
    EXPECT_EQ(TextAt("TopBar/Fuel/Left") + TextAt("TopBar/Fuel/Most") + " " + TextAt("TopBar/Fuel/Timer"),
              "3/10 04:05");

    int openings = 0;
    // Counts the requests to open a popup. IsOpen alone could not tell one opening from two.
    const RouterSubscription counting =
        EventRouter::Global().Subscribe(EventHandler([&] { ++openings; }), {VantorUIEventCode::OpenPopup});
    // Both calls reach the handler with no frame between them, as two very quick taps would, so
    // the second has to be refused before the popup is visible.
    for (int tap = 0; tap < 2; ++tap) NodeAt("TopBar")->Send("OnFuelButtonClicked");
    Run(1);
    EXPECT_EQ(openings, 1);
    EXPECT_TRUE(IsOpen(PopupNames::OutOfFuelPopup));
}

TEST_F(HomeScreen, TheShopsLabelPrefersTheGiftAndThenShowsASaleThatBeganMeanwhile) {
    Enter("mid");
    const auto label = [] { return NodeAt("CarScreen/News/Label")->Find<Label>()->GetText(); };
    const DateTime now = Game::ServerUtcDateTime();
    *Game::LiveConfigManager()->GoldSalePeriod() = SalePeriod(now.AddSeconds(-60), now.AddSeconds(600));
    // Gives the game time to notice the new period. The assertion after it matters: without a
    // running sale the label would show the gift for want of a rival.
    Run(1.5);
    ASSERT_TRUE(Game::LiveConfigManager()->IsGoldOnSale());
    EXPECT_EQ(label(), Localise(Key::SHOP_NOTIFICATION_FREE_REWARD));

    // Claiming takes a request, so the test waits until the gift is really gone. A single frame
    // must then be enough for the label to change to the sale.
    Game::DailyRewardManager()->ClaimDailyReward();
    ASSERT_TRUE(RunUntil([] { return !Game::DailyRewardManager()->IsRewardAvailable(); }));
    App::RunFrame();
    EXPECT_EQ(label(), Localise(Key::CAR_SCREEN_SHOP_GOLD_OFFER));
}

TEST_F(HomeScreen, APurchaseThatWasPaidLaterIsAnnouncedOnce) {
    Enter("mid");
    // The preference is what a purchase that was confirmed later leaves behind for the next visit.
    VantorPlayerPrefs::SetString(IAPManager::k_iapValidatedDeferredKey, "torvex_racing_gold_1");
    // The second round sets nothing anew, so it passes only if the first announcement has used up
    // the preference.
    for (const bool isAnnounced : {true, false}) {
        ComeBack();
        EXPECT_EQ(ScreenManager::Get()->IsPopupOpen(PopupNames::IAPValidatedDeferredPopup), isAnnounced);
        EventRouter::Route(VantorUIEventCode::DestroyAllPopups);
    }
}

TEST_F(HomeScreen, AGoldSaleIsAnnouncedOnce) {
    Enter("mid");
    const DateTime now = Game::ServerUtcDateTime();
    *Game::LiveConfigManager()->GoldSalePeriod() = SalePeriod(now.AddSeconds(-60), now.AddSeconds(600));
    for (const bool isAnnounced : {true, false}) {
        // The sale has to be noticed before the visit, because the popups are chosen on arrival.
        Run(1.5);
        ComeBack();
        EXPECT_EQ(IsOpen(PopupNames::GoldSaleOfferPopup), isAnnounced);
        // Clears the first round's popup, so that the second round can't mistake it for a new one.
        Navigation::CloseAllPopups();
    }
}

TEST_F(HomeScreen, AnInterstitialOpensTheNewsOnce) {
    Enter("mid");
    const auto details = Make<CampaignDetails>();
    details->id = "sale";
    details->intent = "Interstitial";
    details->messageLocales = {{"titleen", "Half price"}};
    // Replaces the data of the last campaign in the list, so the stored player needs at least one.
    VantorCampaigns::Get()->AllCampaigns().back()->SetCampaignData(details);
    // The popup about the half-empty tank would otherwise be a rival for the place that the news
    // should take.
    Game::FuelManager()->SetCanShowHalfFuelPopup(false);
    ComeBack();
    ASSERT_TRUE(IsOpen(PopupNames::DailyPopup));
    EXPECT_EQ(TextAt("DailyNewsOverlay/Page/Title"), "Half price");
    Tap("DailyNewsOverlay/Close");
    // The campaign is still there on this visit. That it was shown before is what keeps the news
    // closed.
    ComeBack();
    EXPECT_FALSE(IsOpen(PopupNames::DailyPopup));
}

TEST_F(HomeScreen, GoToShopLeadsToTheOffersWhenThereAreAny) {
    Enter("mid");
    // The round with offers must come first, as their data is destroyed for the second and not
    // restored.
    for (const bool hasOffers : {true, false}) {
        if (!hasOffers) Game::OffersManager()->DestroyDataFile();
        Navigation::OpenPopup(
            PopupNames::MessagePopup,
            Make<MessagePopupData>(std::string("Hi"), std::vector{MessagePopupData::CallToAction::GoToShop},
                                   "", nullptr));
        Run(1);
        NodeAt("MessagePopup")->Send("OnGoToShopPressed");
        // The test looks at the splash screen's orders and does not wait for the shop: they
        // already name the overlay that will open there.
        ASSERT_TRUE(RunUntil([] { return SplashScreenData::Current() != nullptr; }));
        EXPECT_EQ(SplashScreenData::Current()->m_screenToFollowParameter.As<OverlayNames>(),
                  hasOffers ? OverlayNames::ShopOffersOverlay : OverlayNames::ShopCarsFilterOverlay);
        // Turns the player back from his way to the shop, so the next message opens over the home
        // screen again.
        ComeBack();
    }
}

TEST_F(HomeScreen, CallsToActionLeadThereUnlessItIsShownAlready) {
    Enter("mid");
    // Presses one button of a fresh message and returns the screen that the splash screen is
    // heading for, or None if the press started no journey.
    const auto press = [this](const char* operation) {
        Navigation::OpenPopup(PopupNames::MessagePopup, Make<MessagePopupData>(std::string("Hi")));
        Run(1);
        NodeAt("MessagePopup")->Send(operation);
        const Shared<SplashScreenData> way = SplashScreenData::Current();
        return way ? way->m_screenToFollow : ScreenNames::None;
    };
    struct Case {
        const char* operation;
        ScreenNames target;
    };
    for (const Case& c : {Case{"OnSearchOnMapPressed", ScreenNames::WorldMapScreen},
                          Case{"OnFindAnEventPressed", ScreenNames::EventHubScreenNew}}) {
        EXPECT_EQ(press(c.operation), c.target);
        ComeBack();
    }

    // A completion time an hour ahead puts the selected car into fusion. It can't race, so the map
    // must not open and the offer to skip the fusion takes its place.
    Game::UserCarManager()->SelectedUserCar()->fusionCompletionTime =
        Game::ServerUtcDateTime().AddSeconds(3600);
    EXPECT_EQ(press("OnSearchOnMapPressed"), ScreenNames::None) << "the car is still in fusion";
    Run(1);
    EXPECT_TRUE(IsOpen(PopupNames::ConfirmCarFusionSkipPopup));

    ASSERT_TRUE(Show("ShopScreen"));
    bool changesTab = false;
    // Subscribed only after the shop has opened, so a tab that the opening itself chooses is not
    // counted.
    const RouterSubscription hears = EventRouter::Global().Subscribe(EventHandler([&] { changesTab = true; }),
                                                                     {GameUIEventCode::Shop_ChangeTab});
    // The shop is on screen already. No journey may start, and the press has to be passed on as a
    // change of tab.
    EXPECT_EQ(press("OnGoToShopPressed"), ScreenNames::None);
    EXPECT_TRUE(changesTab);
}

TEST_F(HomeScreen, ALevelWithACarHoldsTheStarterOfferBackUntilTheNextVisit) {
    Enter("early");
    VantorPlayerPrefs::DeleteKey("ShowStarterOffer");
    // The offer must be available before the queue is built. Otherwise its absence below would
    // prove nothing about its being held back.
    ASSERT_TRUE(RunUntil([] {
        return std::ranges::any_of(Game::OffersManager()->AvailableOffers(), [](const auto& offer) {
            return offer->placementType == OfferPlacementType::StarterOffer;
        });
    }));
    // With 3 as the previous level a level-up is due, with 4 further down it is not.
    Game::UserProfileManager()->SetPreviousLevel(3);
    Game::Get()->AddPendingCar(PendingCarsToReveal::LevelUpCars,
                               Game::UserCarManager()->SelectedUserCar()->userCarGUID());
    // The starter offer is ready but not listed: the delivery of the car leads away from the home
    // screen, so the offer waits.
    EXPECT_EQ(Due(), (std::deque{Entry::LevelUpRewards, Entry::GoToLevelUpCarDelivery}));

    Game::UserProfileManager()->SetPreviousLevel(4);
    EXPECT_EQ(Due(), std::deque{Entry::StarterOffer});
    // Building the queue above has already counted as showing the offer, even though no popup was
    // opened.
    EXPECT_EQ(std::ranges::count(Due(), Entry::StarterOffer), 0) << "it is shown once";

    SetProgress(FTUEStory::OffRoad, FTUEStep::OffRoadIntroduction, FTUEStep::None);
    Game::Get()->SetPendingBossRaceResult(CarClass::Road, 1, 1, true, false, RaceEventType::Boss);
    VantorPlayerPrefs::SetBool(PendingPopups::kShowNotificationsDialogueKey, true);
    const std::deque<Entry> due = Due();
    // Only the first two entries are compared, since their order is the point here and others may
    // follow. The range requires that the queue has at least two.
    EXPECT_EQ(std::deque(due.begin(), due.begin() + 2),
              (std::deque{Entry::AllowNotifications, Entry::BossMessage}));
}

TEST_F(HomeScreen, ABossOfALadderNamesTheCarOfHisNextRace) {
    Enter("veteran");
    struct Case {
        CarClass carClass;
        int32_t boss;
        // Empty after the last boss of a ladder. An empty string is found in any text, so for
        // those rows only the check for filled-in words has force.
        const char* nextCar;
    };
    const Case cases[] = {{CarClass::OffRoad, 2, "Wisp Sandhopper"},
                          {CarClass::OffRoad, 8, "Prairie Dustbowl"},
                          {CarClass::OffRoad, 12, ""},
                          {CarClass::Italy, 2, "Pip Merenda"},
                          {CarClass::Italy, 8, "Pip Saltimbanco"},
                          {CarClass::Italy, 12, ""}};
    for (const auto& [carClass, boss, nextCar] : cases) {
        SCOPED_TRACE(NameOf(carClass) + std::to_string(boss));
        // Spreads the wins over the tiers from the first one on. If the tiers had five races each,
        // boss 8 would become 5, 3 and 0 wins.
        int32_t left = boss;
        for (const Shared<UserTier>& tier : Game::UserTierManager()->GetClassUserTiers(carClass)) {
            const int32_t races = TierDatabase::Get(carClass, tier->tierIndex)->BossLadderEvents.Count();
            tier->bossLadderRacesWon = std::min(left, races);
            left -= tier->bossLadderRacesWon;
        }
        Game::Get()->SetPendingBossRaceResult(carClass, 0, boss, true, false, RaceEventType::BossLadder);
        // Showing the queue's first popup directly spares a trip through the splash screen for
        // each row.
        PendingPopups queue;
        queue.BuildPendingPopups();
        queue.ShowNextPopup();
        Run(0.5);
        const std::string words = TextAt("BossPopUp/Body");
        // A brace left in the text means that a placeholder was not filled in.
        EXPECT_TRUE(!words.empty() && words.find('{') == std::string::npos) << words;
        EXPECT_NE(words.find(nextCar), std::string::npos) << words;
        PressBack();
    }
}

TEST_F(HomeScreen, PopupsComeOneAfterAnotherAndTheTutorialLast) {
    Enter("veteran");
    // Forgetting both preferences makes the two popups due again for a player who has seen them.
    VantorPlayerPrefs::DeleteKey("ShowEndOfCampaignDialogue");
    VantorPlayerPrefs::DeleteKey("LastSeenUpdatePopup");
    SetProgress(FTUEStory::CarInventory, FTUEStep::CarInventoryIntroduction, FTUEStep::None);
    ComeBack();
    ASSERT_TRUE(IsOpen(PopupNames::EndOfCampaignPopup));
    // By now the fixer has finished speaking, so a single tap closes the popup. The next one must
    // follow without another visit.
    Tap("EndOfCampaignPopup/Tap");
    Run(0.5);
    ASSERT_TRUE(IsOpen(PopupNames::TracksAndLapsHelpPopup));
    // Three taps lead from the first page to the fourth, where the popup can be closed.
    for (int page = 1; page < 4; ++page) Tap("TracksAndLapsHelpPopup/Next");
    // The tutorial has been due since the visit began, yet it must wait while a popup is still
    // open.
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUECarScreenOverlay));
    Tap("TracksAndLapsHelpPopup/Close");
    EXPECT_TRUE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUECarScreenOverlay));
}

// They are said only once.
TEST_F(HomeScreen, TheFixersLastWordsComeInBeforeATapEndsThem) {
    Enter("veteran");
    for (int time = 0; time < 2; ++time) {
        Navigation::OpenPopup(PopupNames::EndOfCampaignPopup);
        // Waits no longer than until the popup is open, so that the first tap falls while the
        // words are still coming in.
        ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::EndOfCampaignPopup); }));
        // This tap only completes the words. The second one closes the popup, and both must work
        // the same way when it is opened again.
        Tap("EndOfCampaignPopup/Tap");
        EXPECT_TRUE(IsOpen(PopupNames::EndOfCampaignPopup));
        Tap("EndOfCampaignPopup/Tap");
        EXPECT_FALSE(IsOpen(PopupNames::EndOfCampaignPopup));
    }
}

TEST_F(HomeScreen, TellsOnceThatACopyHasTakenTheSavesPlace) {
    Enter("early");
    // A day above 12 can't be taken for a month, so the text below also proves the order in which
    // the date is written.
    Game::SyncResponse()->restoredFrom = DateTime::ParseIso("2026-12-24T18:30:00Z");
    ComeBack();
    ASSERT_TRUE(IsOpen(PopupNames::MessagePopup));
    EXPECT_NE(TextAt("MessagePopup/Body").find("12/24/2026"), std::string::npos);
    Tap("MessagePopup/Confirm");
    // The answer still belongs to the same session. The first message must have settled the
    // matter, or it would return on each visit.
    ComeBack();
    EXPECT_FALSE(IsOpen(PopupNames::MessagePopup));
}

TEST_F(HomeScreen, ACarWhoseFusionWasPaidForHereIsDelivered) {
    Enter("mid");
    Navigation::OpenPopup(PopupNames::FusionCompletePopup,
                          Make<FusionCompletePopupData>(Game::UserCarManager()->SelectedUserCar()));
    Run(1);
    // Closing the popup is enough to start the delivery, no particular button has to be pressed.
    Navigation::ClosePopup(PopupNames::FusionCompletePopup);
    ASSERT_TRUE(RunUntil([] { return SplashScreenData::Current() != nullptr; }));
    EXPECT_EQ(SplashScreenData::Current()->m_screenToFollow, ScreenNames::CarDeliveryScreen);
    // The car must stay pending during the journey, because the delivery screen has yet to reveal
    // it.
    EXPECT_TRUE(Game::Get()->HasPendingCarToReveal(PendingCarsToReveal::FusionCompleteCars));
}

TEST_F(HomeScreen, TheTutorialPointsAtWhatComesNext) {
    Enter("mid");
    EnterClass(CarClass::Italy);
    using enum FTUEStep;
    using Story = FTUEStory;
    struct Case {
        Story story;
        FTUEStep started, completed;
        // The places that the lesson points at, in the order of its steps. Empty means that there
        // is no lesson.
        std::vector<int32_t> places;
        bool shopGlints, raceGlows;
    };
    // Each row gives the progress and then the plan expected from it. In the second row the
    // starter car is chosen and the easy money lesson is open, so the pointer is on the race and
    // only the race glows. In the third that lesson is learnt too, and the pointer moves on to the
    // upgrades. Nothing resets the progress between rows, so the main story stands at its end when
    // the others begin.
    const Case cases[] = {
        {Story::MainFTUE,
         ChooseStarterCar,
         ShopIntroduction,
         {HubTutorial::Welcome, HubTutorial::Shop},
         true,
         false},
        {Story::MainFTUE, EasyMoneyIntroduction, ChooseStarterCar, {HubTutorial::Race}, false, true},
        {Story::MainFTUE,
         EasyMoneyIntroduction,
         EasyMoneyIntroduction,
         {HubTutorial::Upgrades},
         false,
         false},
        {Story::MainFTUE, LadderIntroduction, ClaimFreeUpgrade, {HubTutorial::Race}, false, true},
        {Story::MainFTUE, FirstBossRaceAvailable, LadderIntroduction, {HubTutorial::Race}, false, true},
        {Story::MainFTUE, FirstBossRaceAvailable, FirstBossRaceAvailable, {}, true, true},
        {Story::Italy, ItalyIntroduction, None, {HubTutorial::RacePointer}, true, true},
        {Story::CarInventory, CarInventoryIntroduction, None, {HubTutorial::Garage}, true, true},
        {Story::Tiers, CompleteTier2, CompleteTier1, {HubTutorial::Middle}, true, true}};
    for (const Case& one : cases) {
        SCOPED_TRACE(NameOf(one.started) + " after " + NameOf(one.completed));
        SetProgress(one.story, one.started, one.completed);
        const HubTutorial tutorial = HubTutorial::Plan();
        std::vector<int32_t> places;
        for (const Shared<FTUEStepData>& step : tutorial.Steps) places.push_back(step->m_stepLocatorIndex);
        EXPECT_EQ(places, one.places);
        // Compared as a pair, so that a failure prints both lights at once.
        EXPECT_EQ(std::pair(tutorial.ShopGlints, tutorial.RaceGlows),
                  std::pair(one.shopGlints, one.raceGlows));
    }
}

TEST_F(HomeScreen, ALessonThatWasShownTwiceIsLearntWhateverThePlayerDid) {
    Enter("mid");
    SetProgress(FTUEStory::CarInventory, FTUEStep::CarInventoryIntroduction, FTUEStep::None);
    // Two visits show the lesson and the third does not, although nothing is tapped in between.
    // The showing alone counts.
    for (const bool isShown : {true, true, false}) {
        ComeBack();
        EXPECT_EQ(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUECarScreenOverlay), isShown);
    }
    // The lesson has to be closed in the progress as well, not merely hidden, or it would block
    // those after it.
    EXPECT_FALSE(Game::FTUEManager()->IsAnyFTUEStepStarted());
}

// It is about the first boss, and uncovers the season pass, to which the next one points.
TEST_F(HomeScreen, TheLessonAfterALearntOneFindsItsButton) {
    Enter("mid");
    // The lesson about the pass has not begun, so it may follow as soon as the one about the boss
    // is done.
    SetProgress(FTUEStory::TorvexPass, FTUEStep::None, FTUEStep::None);
    SetProgress(FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable, FTUEStep::LadderIntroduction);
    // The first two visits show the lesson about the boss with the pass still hidden. On the third
    // it counts as learnt, and the overlay may only open together with the button that it points
    // at.
    for (const bool hasPass : {false, false, true}) {
        ComeBack();
        EXPECT_TRUE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUECarScreenOverlay));
        EXPECT_EQ(IsShown("CarScreen/Pass"), hasPass);
    }
}

TEST_F(HomeScreen, NobodyIsSentToTheGarageForACarThatHeHasSold) {
    Enter("mid");
    SetProgress(FTUEStory::CarInventory, FTUEStep::CarInventoryIntroduction, FTUEStep::None);
    // Taking cars out of this list takes them from the player too. What remains fits into the row
    // on the home screen, so there is nothing to look for in the garage.
    const auto cars = Game::UserCarManager()->UserCars();
    while (cars.Count() > UserCarManager::kMaxHeroCars) cars.RemoveAt(cars.Count() - 1);
    EXPECT_TRUE(HubTutorial::Plan().Steps.IsEmpty());
    // Planning has also ended the lesson that can't be given any more. Plan therefore changes the
    // stored progress and is not a mere query.
    EXPECT_FALSE(Game::FTUEManager()->IsAnyFTUEStepStarted());
}

TEST_F(HomeScreen, OneLessonSpeaksAtATime) {
    Enter("mid");
    SetProgress(FTUEStory::CarInventory, FTUEStep::CarInventoryIntroduction, FTUEStep::None);
    Navigation::OpenOverlay(OverlayNames::FTUEDialogueTracksAndLapsOverlay, ConversationPartType::Part3);
    Run(1);
    // Closing a popup is a moment at which the home screen may start its tutorial. The dialogue is
    // still open underneath, so it has to hold back.
    Navigation::OpenPopup(PopupNames::MessagePopup, Make<MessagePopupData>(std::string("Leave?")));
    Run(1);
    Navigation::ClosePopup(PopupNames::MessagePopup);
    Run(1);
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUECarScreenOverlay));

    SetProgress(FTUEStory::Tiers, FTUEStep::CompleteTier2, FTUEStep::CompleteTier1);
    SetProgress(FTUEStory::TorvexPass, FTUEStep::TorvexPassProPass, FTUEStep::TorvexPassIntroduction);
    // Two stories have an open lesson, yet the plan may take steps from only one of them.
    EXPECT_EQ(HubTutorial::Plan().Steps.Count(), 1) << "the new tier's feast would come again";
}

TEST_F(HomeScreen, ANewTierTellsWhatItsCheapestCarCosts) {
    Enter("mid");
    const FTUEStepMessageData news = HubTutorial::NewsOfTier(2);
    // The price is the text's single argument, and the line below makes sure that the text has a
    // place for it.
    ASSERT_EQ(news.Arguments.size(), 1u);
    EXPECT_NE(Localise(news.Key).find("{0}"), std::string::npos);
    std::vector<int32_t> prices;
    // Cars that can't be bought or cost nothing would give a misleading minimum. At least one must
    // remain, as the minimum of an empty list is undefined.
    for (const Shared<CarData>& car : CarDatabase::GetAllByTier(2))
        if (car->ContainsCarClass(CarClass::Road) && car->Purchasable && car->Cost > 0)
            prices.push_back(car->Cost);
    EXPECT_EQ(news.Arguments[0], FormatNumber("{0:N0}", std::ranges::min(prices)));
}

// Cash that goes into any other car is missing for the next boss.
TEST_F(HomeScreen, UpgradesGlowOnlyForTheFastestCarOfTheTierToBeWon) {
    Enter("mid");
    const int32_t tier = Game::UserTierManager()->CurrentCampaignTier();
    UserCar& car = *Game::UserCarManager()->SelectedUserCar();
    // Turns the selected car into the fastest or slowest road model of a tier and tells whether
    // the upgrades glow. A million in cash is added each time, so a dark tile is never due to a
    // lack of money.
    const auto glowsFor = [&](int32_t ofTier, bool fastest) {
        auto models = List<Shared<CarData>>::New();
        for (const Shared<CarData>& model : CarDatabase::GetAllByTier(ofTier))
            if (model->CarClass == CarClass::Road) models.Add(model);
        // The pair holds iterators into models, the lowest BasePP first and the highest second.
        const auto [slow, fast] =
            std::ranges::minmax_element(models, {}, [](const auto& one) { return one->BasePP; });
        car.carId = (fastest ? *fast : *slow)->Guid;
        Change("hardCurrency2", 1'000'000);
        return IsShown("CarScreen/Tiles/Upgrades/Highlight");
    };
    EXPECT_TRUE(glowsFor(tier, true));
    EXPECT_FALSE(glowsFor(tier, false)) << "another one is faster";
    EXPECT_FALSE(glowsFor(tier + 1, true)) << "still closed";
    EXPECT_FALSE(glowsFor(tier - 1, true)) << "won already";
}

TEST_F(HomeScreen, TheCircuitsAreIntroducedUntilTheirFirstWinAndItsTalk) {
    Enter("veteran");
    // The class's first tier decides whether the circuits still need their introduction.
    UserTier& tier = *Game::UserTierManager()->GetUserTier(
        CarClass::TracksAndLaps, TierDatabase::MinTierInClass(CarClass::TracksAndLaps));
    SetProgress(FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsIntroduction, FTUEStep::None);
    tier.bossRacesWon = tier.bossRacesAttempted = 0;
    // Without any attempt the introduction has two steps.
    EXPECT_EQ(HubTutorial::Plan().Steps.Count(), 2);
    // One attempt and no win: the lesson goes on, but its first message now encourages another
    // try.
    tier.bossRacesAttempted = 1;
    EXPECT_EQ(HubTutorial::Plan().Steps[0]->m_messages[0].Key, Key::FTUE_TRACKS_LAPS_TRY_AGAIN);

    tier.bossRacesWon = 1;
    SetProgress(FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsIntroduction,
                FTUEStep::TracksAndLapsIntroduction);
    // The closing talk is due once the win is there, the lesson is complete and this preference is
    // missing.
    VantorPlayerPrefs::DeleteKey(HubTutorial::kHasSeenTracksAndLapsFTUEOutroPrefsKey);
    EXPECT_TRUE(HubTutorial::Plan().PlaysCircuitOutro);
    // The first plan has already recorded the talk as seen, so whoever asks for a plan must also
    // play it.
    EXPECT_FALSE(HubTutorial::Plan().PlaysCircuitOutro);
}

TEST_F(HomeScreen, ANewPlayerIsWelcomedAfterTwoSecondsAndThenSentToTheShop) {
    Enter("new");
    // ComeBack would run 2.5 seconds and swallow the very delay that is measured here.
    SplashScreenData::GoToScreen(ScreenNames::CarScreen, SplashScreenData::RevealImageType::NightTime);
    // The car screen is current before the journey starts. Without this pause the wait below would
    // be over at once.
    Run(0.6);
    ASSERT_TRUE(RunUntil([] { return ScreenManager::Get()->IsCurrentScreen(ScreenNames::CarScreen); }));
    // 1.7 seconds after arrival is short of the two, and one more second makes 2.7, which is past
    // them.
    Run(1.7);
    EXPECT_FALSE(IsShown("FTUECarScreenOverlay/Welcome"));
    Run(1);
    EXPECT_TRUE(
        TextAt("FTUECarScreenOverlay/Welcome/Words").ends_with(Localise(Key::FTUE_WELCOME_DIALOGUE_3)));
    Tap("FTUECarScreenOverlay/Tap");
    EXPECT_EQ(TextAt("FTUECarScreenOverlay/Shop/Words"), Localise(Key::FTUE_SHOP_INTRODUCTION));
}

TEST_F(HomeScreen, TheMapAndTheWayBackAreCoveredForTheLeastTime) {
    Enter("mid");
    for (const auto& [button, target] : {std::pair{"CarScreen/Race", ScreenNames::WorldMapScreen},
                                         {"WorldMapScreen/Back", ScreenNames::CarScreen}}) {
        // The tap is only queued here, so the wait below catches the cover in the frame in which
        // it appears and the clock starts on time.
        InputScript::Play("- {tap: /Game/ScreenManager/" + std::string(button) + "}", "");
        ASSERT_TRUE(RunUntil([] { return SplashScreenData::Current() != nullptr; })) << button;
        const double start = Clock::RealTime();
        ASSERT_TRUE(RunUntil([target] { return ScreenManager::Get()->IsCurrentScreen(target); }, 5000));
        EXPECT_GE(Clock::RealTime() - start, 0.8);  // the frame that opened the cover has passed
        Run(12);                                    // the map shows its new signs
        EventRouter::Route(VantorUIEventCode::DestroyAllPopups);
    }
}

TEST_F(HomeScreen, APictureThatCannotBeTakenBringsTheButtonsBack) {
    Enter("mid");
    Tap("CarScreen/Photo");
    Tap("HubPhotoScreen/Shutter");  // there is no window
    // The way out of photo mode must be there again after a failed shot, and no empty preview may
    // be left in front of it.
    EXPECT_TRUE(IsShown("HubPhotoScreen/Back"));
    EXPECT_FALSE(IsShown("HubPhotoScreen/Preview"));
}

TEST_F(HomeScreen, PhotoModeChangesItsSetupInTheDark) {
    Enter("mid");
    Tap("CarScreen/Photo");
    // The parent node of the leading virtual camera names the setup that is in use.
    const auto staging = [] { return VirtualCamera::Best()->GetNode()->Parent()->Name(); };
    const auto darkness = [] { return NodeAt("HubPhotoScreen/Curtain")->Find<CanvasGroup>()->Alpha(); };
    const std::string first = staging();
    EXPECT_EQ(darkness(), 0);
    for (const char* button : {"Next", "Previous"}) {
        const std::string before = staging();
        // Submits the button directly, so that no frames pass unseen between the press and the
        // wait for the change.
        NodeAt(std::string("HubPhotoScreen/") + button)->Find<VantorButton>()->OnSubmit();
        ASSERT_TRUE(RunUntil([&] { return staging() != before; })) << button;
        // In the very frame in which the setup changes the curtain must be fully closed, or the
        // player would see the cut.
        EXPECT_EQ(darkness(), 1);
        Run(1);
        EXPECT_EQ(darkness(), 0);
    }
    // Next and then Previous must lead back to where the tour began.
    EXPECT_EQ(staging(), first);
}

TEST_F(HomeScreen, TheViewerOpensOnceTheCameraIsAllowed) {
    Enter("mid");
    const Ref<CarScreen> home = ScreenManager::Get()->CurrentScreen().As<CarScreen>();
    // The answer arrives as text. The refusal must lead to an explanation, and the consent further
    // down to the viewer.
    home->OnPermissionsCallback("false");
    Run(0.5);
    EXPECT_EQ(TextAt("ConfirmationPopup/Body"), Localise(Key::AR_CAMERA_PERMISSIONS_MESSAGE));
    Tap("ConfirmationPopup/Plate/Confirm");
    home->OnPermissionsCallback("true");
    EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsCurrentScreen(ScreenNames::ARViewerScreen); }));
}

TEST_F(HomeScreen, TheViewerParksTurnsAndScalesTheCarAndGivesTheCameraBack) {
    Enter("mid");
    const Ref<Camera> camera = Camera::Main();
    const Ref<ARViewerScreen> viewer = Show("ARViewerScreen").As<ARViewerScreen>();
    Run(0.5);
    ASSERT_TRUE(viewer->PlacedCar());
    // The viewer brings its own view, so the main camera rests until the player goes back.
    EXPECT_FALSE(camera->IsEnabled());
    const Node& car = *viewer->PlacedCar()->GetNode();
    // Copies of the values at the start, against which the gestures below are compared.
    const Vector3 place = car.Position(), heading = car.Forward();
    // Measured in the car's own space, so its reduced scale does not matter. Wheel centres above
    // the origin mean that the origin lies at floor level.
    for (const Ref<Node>& wheel : viewer->PlacedCar()->Visuals->WheelMeshes)
        EXPECT_GT(car.ToLocal(wheel->Position()).y, 0.1f) << "a small car's wheels stand on the floor too";

    // The finger rests for 0.6 seconds and then drags 80 pixels to the side. That must turn the
    // car by more than about 26 degrees, where the cosine is 0.9, without moving it.
    InputScript::Play("[{press: [400, 300]}, {at: 0.6, move: [480, 300], in: 0.4}, {at: 1.1, release: true}]",
                      "");
    Run(1.3);
    EXPECT_LT(Dot(car.Forward(), heading), 0.9f);
    EXPECT_EQ(car.Position(), place);

    InputScript::Play("[{press: [400, 300]}, {at: 0.1, move: [500, 300], in: 0.1}, {at: 0.3, release: true}]",
                      "");
    Run(0.5);
    EXPECT_EQ(car.Position(), place);  // a short swipe is no tap

    // One finger rests at 400 while the other goes from 600 to 689, so the gap between them grows
    // from 200 to 289 pixels. Both are lifted together, which leaves no single finger to start
    // another gesture.
    InputScript::Play(
        "[{press: [400, 300]}, {press: [600, 300], finger: 2}, {at: 0.1, move: [689, 300], in: 0.3, finger: "
        "2},"
        " {at: 0.5, release: true}, {at: 0.5, release: true, finger: 2}]",
        "");
    Run(0.7);
    EXPECT_NEAR(car.LocalScale().x, 0.2f, 0.005f);  // 100 pixels

    Tap("ARViewerScreen/Back");
    EXPECT_TRUE(camera->IsEnabled());
}

}  // namespace
}  // namespace torvex::game
