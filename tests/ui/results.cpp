// From the finish of a race that the backend let start, over the results, into the next race or the hub.
#include "core/events/game_event_codes.h"
#include "engine/uikit/widgets/screen_image_loader.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/cars/car_controller.h"
#include "game/clubs/club_manager.h"
#include "game/clubs/club_season.h"
#include "game/data/api/ladders.h"
#include "game/data/api/milestones.h"
#include "game/data/api/smash.h"
#include "game/data/api/sync.h"
#include "game/data/wire/prizes.h"
#include "game/entry/race_start.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/end_race_content.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/losses_since_rematch.h"
#include "game/shop/rewarded_ads_manager.h"
#include "ui/ghost_events/leaderboard.h"
#include "ui/kit/elements.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_samples.h"
#include "ui/map/race_texts.h"
#include "ui/results/ghost_event_complete.h"
#include "ui/results/milestones_complete.h"
#include "ui/results/result_screen.h"
#include "ui/results/retry_race_ad_popup.h"
#include "ui/results/super_boost.h"
#include "ui/rewards/reward_item.h"
#include "ui/rewards/sample_rewards.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

// StartRace brings a booted sample game onto the track. From there a test either lets the race be
// driven, loses it with Lose, or skips the driving with Finish, which sets the outcome by hand and
// opens the results. Receive plays the backend's answer as JSON, and GoOn leaves the page. Tests
// that need no race just call Boot.
class Results : public SampleGame {
protected:
    void StartRace(RaceEventType kind, int tier = 3) {
        Boot("mid");
        Await(m_preview->Prepare({.name = ScreenNames::EmptyScreen}));
        // The backend admits only cars of the tier.
        const auto power = [&](const Shared<UserCar>& car) {
            // A car of another tier counts as 0, so the search below finds the strongest car of
            // the wanted tier. With cars of 300 in tier 3 and 500 in tier 4, tier 3 picks the one
            // of 300.
            return CarDatabase::GetByGUID(car->carGUID())->Tier == tier ? CarDataUtils::CalculatePP(car) : 0;
        };
        // The car is chosen before the payload is made, since the payload takes over the
        // performance points of the selected car.
        Game::UserCarManager()->SetSelectedUserCar(
            *std::ranges::max_element(Game::UserCarManager()->UserCars(), {}, power));
        RaceController::SetRaceEventPayload(Make<RaceEventPayload>(
            CarClass::Road, tier, kind, Game::UserCarManager()->CalculateSelectedUserCarPP(),
            RaceEventOpenContext::WorldMap, false));
        Await(DelayedRaceStart());
        WaitForTheStart();
    }
    void WaitForTheStart() {
        // The race is ready once its controller exists and its start time is set; the scene has to
        // load before that, hence the high limit.
        ASSERT_TRUE(RunUntil(
            [] { return RaceController::Exists() && RaceController::Get()->RaceStartTime > 0; }, 100'000));
    }
    // Without driving: the page opens, and a response comes that the backend never sent.
    void Finish(bool isWon, const Shared<RaceEventRewardBreakdown>& paid = Make<RaceEventRewardBreakdown>()) {
        // The outcome has to be complete and free of contradiction before the page opens: a won
        // race puts the player first and the rival second, a lost one puts the rival first and the
        // player fifth.
        RaceController::Get()->RaceWon = isWon;
        RaceController::Get()->RacePlayerFinishPosition = isWon ? 1 : 5;
        RaceController::Get()->RaceRivalFinishPosition = isWon ? 2 : 1;
        Navigation::GoToScreen(ScreenNames::ResultScreen);
        EXPECT_TRUE(
            RunUntil([] { return IsOpen(ScreenNames::ResultScreen); }, 100'000));  // it may load first
        Run(2);
        // By default the breakdown is an empty one, so the page goes on without amounts. Tests
        // that care about the pay hand in their own.
        EventRouter::Route(GameEventCode::RaceEnd_ReceivedRewardsBreakdown, paid);
        Run(0.2);
    }
    // What the backend answers to the result.
    template <class Response>
    static void Receive(const std::string& json) {
        // The parsed response is dereferenced at once, so the JSON must fit the type that the
        // caller names.
        RaceMessages::ReceiveEndRaceResponseContent(*ParseJson<Response>(json));
    }
    void GoOn() {
        EXPECT_TRUE(RunUntil([] { return TakesTouches(); }));  // a boss has a shot of his own before
        // Which button leads away depends on the page: where the choices stand it is Leave,
        // otherwise Continue.
        Tap(IsShown("ResultScreen/Choices") ? "ResultScreen/Leave" : "ResultScreen/Continue");
    }
    // The player waits on the grid until the others have gone far enough.
    void Lose(const std::string& waysOn = "Choices") {
        const Ref<CarController> car = RaceController::Get()->PlayerCar;
        // The car is stopped again at each check, for 40 seconds of game time. The result of this
        // RunUntil isn't needed, as the condition is nothing but the end of that time. Afterwards
        // the car is let go, so that the race can come to its finish.
        RunUntil([&, end = Clock::Time() + 40] {
            car->Rigidbody->SetVelocity(Vector3(0));
            return Clock::Time() > end;
        });
        // The caller names the node that shows the page is complete, because a lost ghost race
        // offers RematchForGold in place of the usual choices.
        ASSERT_TRUE(RunUntil(
            [&] { return IsOpen(ScreenNames::ResultScreen) && IsShown("ResultScreen/" + waysOn); }, 100'000));
        Run(2);
    }
    static bool IsOpen(ScreenNames name) { return ScreenManager::Get()->IsScreenOpen(name); }
    // The page must already exist, as its node is used without a check; wait for IsOpen first.
    static bool TakesTouches() { return NodeAt("ResultScreen")->Find<CanvasGroup>()->m_blocksRaycasts; }
    static int Fuel() { return Game::FuelManager()->FuelRemaining(); }
    // Adds up the prizes that the player receives.
    static RouterSubscription CountClubPoints(int32_t& sum) {
        // The handler writes into the caller's sum, so the sum has to outlive the subscription.
        // The caller keeps the returned object for as long as it wants to count.
        return EventRouter::Global().Subscribe([&](const Value& points) { sum += points.As<int32_t>(); },
                                               {ClubEventCode::Network_ReceivedUserClubPointsPrize});
    }
    // The backend knows of no loss.
    void ExpectNoRaceByARefusedRematch() {
        // The popup gets the race that was just run, and the event stands in for an advert watched
        // to its end. The backend refuses, which shows as a reason on the request overlay. The
        // last second gives a wrongly started race time to be counted.
        int starts = 0;
        const auto data = Make<RetryRaceAdPopupData>();
        data->RaceEventPayload = RaceController::RaceEventPayload();
        data->OnRaceStart = [&] { ++starts; };
        Navigation::OpenPopup(PopupNames::RetryRaceAdPopup, data);
        Run(1);
        EventRouter::Route(GameEventCode::Network_ReceivedAdRematch);
        ASSERT_TRUE(RunUntil([] { return IsShown("NetworkRequestOverlay/Reason"); }));
        Run(1);
        EXPECT_EQ(starts, 0);
    }
    static Shared<Prizes> SomeGold() {
        const auto prizes = Make<Prizes>();
        prizes->gold = 7;
        return prizes;
    }
};

TEST_F(Results, ADrivenRaceShowsWhatTheBackendPaid) {
    StartRace(RaceEventType::Ladder);
    // This starts as the balance before the race, and the handler adds the cash of each prize.
    // What the balance has gained beyond it is the pay of the race alone: from 1,000 with a prize
    // of 50 and a final 1,350 the page must show 300.
    int32_t cash = Game::UserProfileManager()->Balance(Currency::Type::Cash);
    const RouterSubscription prizes =
        EventRouter::Global().Subscribe<GameEventCode>([&](const EventCode& code, const Value& payload) {
            // A level-up event adds its cash here and then leaves at the next line, which lets
            // only race prizes pass.
            if (code == EventCode(GameEventCode::RaceEnd_ReceivedLevelUpPrizes))
                cash += FromPayload<RaceLevelUpPrizes>(payload, "test")->prizes->cash;
            if (code != EventCode(GameEventCode::RaceEnd_ReceivedRacePrizes)) return;
            const auto paid = FromPayload<RacePrizes>(payload, "test");
            for (const auto& won : paid->prizes) cash += won->cash;
        });
    ASSERT_TRUE(RunUntil([] { return IsOpen(ScreenNames::ResultScreen) && IsShown("ResultScreen/Choices"); },
                         100'000));
    Run(2);
    // The race is really driven, so its outcome isn't fixed beforehand. The streak is checked for
    // either case: a win leaves 0, a loss makes it 1.
    const bool isWon = RaceController::Get()->RaceWon;
    EXPECT_EQ(LossesSinceRematch::GetLossStreakCount(), isWon ? 0 : 1);
    EXPECT_EQ(TextAt("ResultScreen/Rewards/First/Amount"),
              FormatAmount(Game::UserProfileManager()->Balance(Currency::Type::Cash) - cash));
}

TEST_F(Results, TheRivalsCarIsSeenOnceHeIsIn) {
    StartRace(RaceEventType::EasyMoney);
    RaceController& race = *RaceController::Get();
    race.RivalAICarSprite = SpritesPalette::GetTierSprite(1);  // nobody takes pictures in a test
    Finish(true);
    const Ref<Image> picture = NodeAt("ResultScreen/Places/Second/CarPicture")->Find<Image>();
    // The picture is there but fully transparent as long as the rival has no finishing record.
    EXPECT_EQ(picture->Tint().a, 0);
    // The record is added before the event is routed, because the event carries no payload: the
    // page has to look the rival up among the records.
    race.FinishingRecords.push_back({100, race.RivalAICar->CarData->Guid, "", race.RivalAICar});
    EventRouter::Route(GameEventCode::Opponent_FinishedRace);
    EXPECT_EQ(picture->GetSprite(), race.RivalAICarSprite);
    EXPECT_EQ(picture->Tint().a, 1);
}

TEST_F(Results, TakeNoTouchesBeforeTheyAreSeen) {
    StartRace(RaceEventType::EasyMoney);
    Navigation::GoToScreen(ScreenNames::ResultScreen);
    bool tookSome = false;
    // The page is watched from its first appearance. One sight of it half faded in and already
    // taking touches is enough to set the flag for good. Before the page is loaded there is no
    // group, which counts as not ready.
    ASSERT_TRUE(RunUntil(
        [&] {
            const Ref<Node> results = NodeAt("ResultScreen");
            const auto group = results ? results->Find<CanvasGroup>() : nullptr;
            tookSome |= group && group->Alpha() > 0 && group->Alpha() < 0.9f && group->m_blocksRaycasts;
            return group && group->Alpha() == 1 && group->m_blocksRaycasts;
        },
        100'000));
    EXPECT_FALSE(tookSome);
}

TEST_F(Results, TwoQuickTapsRetryALostRaceOnce) {
    StartRace(RaceEventType::EasyMoney);
    // The retry writes its new token into this same payload, so the old token is copied out now to
    // compare with later.
    const Shared<RaceEventPayload> race = RaceController::RaceEventPayload();
    const Guid token = race->NetworkRaceToken;
    Finish(false);
    const int fuel = Fuel();
    EXPECT_EQ(TextAt("ResultScreen/Again/Label"), "Again");
    const Ref<ResultScreen> results = ScreenManager::Get()->CurrentScreen().As<ResultScreen>();
    // The handler is called directly, since a tap on the button might be stopped before it. The
    // second call comes after the backend has answered but before the splash screen stands, which
    // is the gap where a second race could be started.
    results->OnRaceAgain();
    RunUntil([] { return !RaceController::WaitingForNetworkResponse(); });
    results->OnRaceAgain();
    ASSERT_TRUE(RunUntil([] { return IsOpen(ScreenNames::SplashScreen); }));
    Run(1);
    // Exactly one fuel cost may be gone; a second start would have taken it twice.
    EXPECT_EQ(Fuel(), fuel - race->RaceEvent()->FuelCost);
    EXPECT_NE(race->NetworkRaceToken, token);
}

TEST_F(Results, PrizesAreRevealedBeforeTheNextRaceAndALevelWaitsForTheHub) {
    StartRace(RaceEventType::EasyMoney);
    Finish(true);
    // The race's own prize and the two level prizes are 7 gold each. The race prize is revealed
    // from the results page, while the level prizes are added up to 7 + 7 = 14 and wait in the
    // game.
    EventRouter::Route(GameEventCode::RaceEnd_ReceivedRacePrizes, ToPayload(RacePrizes{{SomeGold()}}));
    EventRouter::Route(GameEventCode::RaceEnd_ReceivedLevelUpPrizes,
                       ToPayload(RaceLevelUpPrizes{SomeGold()}));
    EventRouter::Route(GameEventCode::RaceEnd_ReceivedLevelUpPrizes,
                       ToPayload(RaceLevelUpPrizes{SomeGold()}));
    const auto rewards = Game::Get()->PendingLevelUpRewards();
    ASSERT_EQ(rewards.Count(), 1) << "two levels' gold is one prize";
    EXPECT_EQ(rewards[0]->m_value0, 14);
    EXPECT_TRUE(IsShown("ResultScreen/NextRace"));

    // The fuel is read before the tap, because the retry must not be paid while the prize is still
    // being shown. Only the tap on the prize lets the race start and the fuel go down.
    const int fuel = Fuel();
    Tap("ResultScreen/Again");
    Run(1.5);
    ASSERT_TRUE(IsOpen(ScreenNames::BonusRewardsScreen));
    EXPECT_EQ(NodeAt("RewardsPopup/Card")->Find<RewardItem>()->RewardData()->m_value0, 7);
    EXPECT_EQ(Fuel(), fuel);
    Tap("RewardsPopup/Tap");
    ASSERT_TRUE(RunUntil([] { return IsOpen(ScreenNames::HUD); }, 100'000));
    EXPECT_LT(Fuel(), fuel);
}

// Each amount is another one, so that none can take another's place.
TEST_F(Results, ShowAllThatTheBackendPays) {
    StartRace(RaceEventType::EasyMoney);
    Finish(true);
    // The key has to be a resource that the game knows, so it is taken from the sample refunds and
    // written into the JSON.
    const std::string resource = SampleRefunds()->userResources.begin()->first.ToString(),
                      refunds = R"({"userResources": {")" + resource + R"(": 340}})";
    // The answer is spread over several pages, and the checks below follow their order: pay on the
    // results, then the gold and the silver keys one by one, the refund, the converted club points
    // and, once the hub is reached, the gold keys of the level.
    Receive<LadderEndRaceResponse>(R"({
        "rewardsBreakdown": {"cash": 1100, "xp": 120},
        "prizes": {"gold": 7},
        "rungLootCratePrizes": {"prizes": {"silverKeys": 3}},
        "levelUpPrizes": {"goldKeys": 2},
        "clubPointsSubbedOut": 560,
        "refunds": )" + refunds + "}");
    // The earlier level is set one lower, so that there is a risen level to celebrate in the hub.
    Game::UserProfileManager()->SetPreviousLevel(Game::UserProfileManager()->Level() - 1);
    Run(3);
    EXPECT_EQ(TextAt("ResultScreen/Rewards/First/Amount"), "1,100");
    GoOn();
    Run(1.5);
    // The prize of the race comes before the content of the rung's crate; gold is shown as a bare
    // number and keys with an "x".
    for (const char* amount : {"7", "x3"}) {
        EXPECT_EQ(TextAt("RewardsPopup/Card/Amount"), amount);
        Tap("RewardsPopup/Tap");
    }
    EXPECT_EQ(TextAt("RefundedResourcesPopup/Cash"), "340");
    Tap("RefundedResourcesPopup/Confirm");
    EXPECT_EQ(TextAt("ConvertedClubPointsPopup/Number"), "560");
    Tap("ConvertedClubPointsPopup/Confirm");
    ASSERT_TRUE(RunUntil([] { return IsShown("LevelUpRewardPopup/First/Amount"); }, 100'000));
    EXPECT_EQ(TextAt("LevelUpRewardPopup/First/Amount"), "x2");
}

TEST_F(Results, AllPrizesOfARaceAreThePlayersAtOnce) {
    Boot("mid");
    int32_t received = 0;
    const auto counts = CountClubPoints(received);
    // The four sources pay 1, 10, 100 and 1000, so a wrong sum tells which one was left out or
    // paid twice: 1011 would mean that the rung's crate is missing.
    Receive<LadderEndRaceResponse>(R"({
        "prizes": {"clubPoints": 1},
        "lootCratePrizes": {"prizes": {"clubPoints": 10}},
        "rungLootCratePrizes": {"prizes": {"clubPoints": 100}},
        "levelUpPrizes": {"clubPoints": 1000}
    })");
    EXPECT_EQ(received, 1111);
}

TEST_F(Results, WithoutAResponseContinueStillLeadsToTheHub) {
    StartRace(RaceEventType::EasyMoney);
    Navigation::GoToScreen(ScreenNames::ResultScreen);
    // No response is routed in this test, which is why Finish isn't used: it would send a
    // breakdown.
    Run(1.7);
    Tap("ResultScreen/Continue");
    EXPECT_TRUE(IsOpen(ScreenNames::ResultScreen)) << "the result may not have been sent yet";
    EXPECT_TRUE(IsShown("ResultScreen/Waiting"));
    // From here on a request counts as under way. The page must go on waiting, now because the
    // answer with the prizes can still come.
    RaceController::lastRequest = RequestHandle::Begin();
    Run(3);
    Tap("ResultScreen/Continue");
    EXPECT_TRUE(IsOpen(ScreenNames::ResultScreen)) << "he would never see his prizes";
    // The request ends without success, so nothing is left to wait for, and the next tap on
    // Continue may leave the page.
    RaceController::lastRequest.End(false);
    Run(0.5);
    EXPECT_FALSE(IsShown("ResultScreen/Waiting"));
    Tap("ResultScreen/Continue");
    EXPECT_TRUE(RunUntil([] { return Scenes::Current().starts_with("Frontend"); }, 100'000));
}

TEST_F(Results, AfterThreeLossesAnAdvertPaysForTheRetry) {
    StartRace(RaceEventType::EasyMoney);
    const Shared<RaceEventPayload> race = RaceController::RaceEventPayload();
    // Two losses are registered by hand and Lose adds the third, so the checks in between still
    // see a streak that is one short.
    for (int losses = 0; losses < 2; ++losses) LossesSinceRematch::RegisterRaceLoss(race);
    // The streak belongs to one race: a payload of another class and tier isn't counted towards
    // it.
    EXPECT_FALSE(LossesSinceRematch::Counts(Make<RaceEventPayload>(
        CarClass::OffRoad, 1, RaceEventType::EasyMoney, 100, RaceEventOpenContext::WorldMap, false)));
    // The advert has to be ready first. Otherwise the refusal in the next check could come from
    // the missing advert instead of from the two losses.
    ASSERT_TRUE(RunUntil([] { return Game::RewardedAdsManager()->IsRewardedAdReadyToPlay(); }));
    EXPECT_FALSE(LossesSinceRematch::EarnsRematch(race));
    Lose();
    const int fuel = Fuel();
    Tap("ResultScreen/Again");
    ASSERT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::RetryRaceAdPopup));
    // The event replaces the advert itself. The rematch it brings costs no fuel and starts the
    // streak again at 0.
    EventRouter::Route(GameEventCode::Network_ReceivedAdRematch);
    ASSERT_TRUE(RunUntil([] { return IsOpen(ScreenNames::SplashScreen); }));
    EXPECT_EQ(Fuel(), fuel);
    EXPECT_EQ(LossesSinceRematch::GetLossStreakCount(), 0);
}

TEST_F(Results, ARefusedRematchStartsNoRace) {
    StartRace(RaceEventType::EasyMoney);
    Finish(false);
    ExpectNoRaceByARefusedRematch();
}

TEST_F(Results, ClubPointsAreCountedOnlyInASeason) {
    StartRace(RaceEventType::EasyMoney);
    CarData& car = *Game::UserCarManager()->SelectedUserCarData();
    // The old multiplier is kept and put back further down, as the change is made in the car's
    // data and not in a copy. A multiplier of 1.125 is 12.5 percent more, and the label shows it
    // without the half.
    const float worth = std::exchange(car.ClubPointsMultiplier, 1.125f);
    ClubSeason& season = *Game::ClubManager()->SeasonLeaderboard()->ClubSeason();
    // Both values matter: the season has to be running, and its end has to lie ahead, here by one
    // day of 86'400 seconds.
    season.state = ClubSeasonState::Running;
    season.endDate = Game::ServerUtcDateTime().AddSeconds(86'400);
    Finish(true);
    EXPECT_EQ(TextAt("ResultScreen/Places/First/Club/Percent"), "+12%");
    EXPECT_FALSE(IsShown("ResultScreen/Places/Second/Club"));
    EXPECT_TRUE(IsShown("ResultScreen/Rewards/Second"));
    EXPECT_FALSE(IsShown("ResultScreen/Rewards/NoSeason"));

    car.ClubPointsMultiplier = worth;
    // The state still says Running, but the end is now a default date and no longer lies ahead.
    // That alone must be enough to take the club points off the page and show the note about the
    // season.
    season.endDate = DateTime();
    Finish(true);
    EXPECT_FALSE(IsShown("ResultScreen/Rewards/Second"));
    EXPECT_TRUE(IsShown("ResultScreen/Rewards/NoSeason"));
}

TEST_F(Results, AfterAnAdvertTheMelodyIsHeardAlone) {
    StartRace(RaceEventType::EasyMoney);
    Finish(false);
    // This order copies what an advert does to the sound: the race is over and the background
    // music has been started again before the page hears that the advert is finished.
    AudioManager::EndRace();
    AudioManager::StartMusic();  // as the end of an advert does
    EventRouter::Route(GameEventCode::RewardedAd_RewardedAdFinished);
    const std::string melody = SFX::EventName(SFX::Music::LoseSting);
    EXPECT_TRUE(Audio::IsPlaying(melody));
    EXPECT_FALSE(Audio::IsPlaying("Music_BGM"));
    // The background music comes back by itself, and by then the melody must have ended, so that
    // the two don't overlap.
    EXPECT_TRUE(RunUntil([] { return Audio::IsPlaying("Music_BGM"); }));
    EXPECT_FALSE(Audio::IsPlaying(melody));
}

class EachRaceKind : public Results, public testing::WithParamInterface<RaceEventType> {};
// The kind's own name becomes the name of the test, so a failure tells which kind of race didn't
// lead back.
INSTANTIATE_TEST_SUITE_P(, EachRaceKind,
                         testing::Values(RaceEventType::Boss, RaceEventType::Ladder, RaceEventType::EasyMoney,
                                         RaceEventType::Daily, RaceEventType::DoublePayout),
                         [](const auto& kind) { return NameOf(kind.param); });

TEST_P(EachRaceKind, LeadsBackToTheHub) {
    // In the third tier the sample player hasn't beaten enough bosses for the double payout.
    StartRace(GetParam(), GetParam() == RaceEventType::DoublePayout ? 2 : 3);
    // Each kind is lost, which keeps the way short: a win could put prizes or further screens
    // before the hub.
    Finish(false);
    GoOn();
    EXPECT_TRUE(RunUntil([] { return IsOpen(ScreenNames::CarScreen); }, 100'000));
}

// ---------------------------------------------------------------- races of live events

class LiveResults : public Results {
protected:
    // The steps depend on each other. The sample yields an open event, the event's entry criteria
    // yield a car that may take part, and the registration needs both. Then the payload is built,
    // and Open asks the backend for the race in the way that the event's type requires. Members
    // are filled along the way, and the helpers below rely on them.
    void StartLiveRace(LiveEventType type) {
        Boot("mid");
        Await(m_preview->Prepare({.name = ScreenNames::EmptyScreen}));
        m_manager = LiveEventsManager::GetEventManager(type);
        const Value sample = SampleOfEvent(type, true);
        ASSERT_FALSE(sample.IsNothing()) << "no event is open";
        m_event = sample.As<Shared<LiveEventRacePopupData>>()->m_event;
        const Guid criteria = m_manager->PreEntryCriteriaIDForEvent(m_event);
        const Shared<UserCar> car = LiveEventUtil::EvaluateEntryCriteria(criteria, true).car;
        Game::UserCarManager()->SetSelectedUserCar(car);
        // The sample player may already take part in the event, so registering is done just where
        // it is still needed.
        if (!m_manager->IsRegisteredForEvent(m_event)) {
            m_manager->NetworkRegister(m_event, car);
            WaitForResponse();
        }
        m_race = Make<RaceEventPayload>(m_event->carClass, m_event->tier,
                                        LiveEventsManager::GetRaceEventType(m_event), m_event->slotIndex,
                                        m_event->id, nullptr, 0, RaceEventOpenContext::WorldMap, false);
        RaceController::SetRaceEventPayload(m_race);
        Open(car);
        // The token is read after Open, because it is the backend's answer that brings it.
        // IsOffAgain later compares with it to tell a new race from this one.
        m_token = RaceController::RaceEventPayload()->NetworkRaceToken;
        ASSERT_TRUE(m_token.IsValid());
        WaitForTheStart();
    }
    // There are three ways to a start. A milestone level is requested from its manager and then
    // started, a ladder race takes the same path as in StartRace, and the rest is treated as a
    // ghost event: find a rival, start against him, wait for his ghost and load the track here.
    void Open(const Shared<UserCar>& car) {
        if (const auto level = m_event.As<MilestoneEvent>()) {
            Game::MilestoneEventManager()->NetworkStartRace(level, car, m_race, false);
            WaitForResponse();
            return Game::MilestoneEventManager()->StartRace(m_event->id, m_race);
        }
        if (m_event.As<LadderEvent>()) return Await(DelayedRaceStart());
        PVGEventManager& ghosts = *Game::PVGEventManager();
        Shared<PVGMatchmakeSucessData> offer;
        // The subscription has to stand before the matchmaking is requested, as the offer arrives
        // only through this event. It is read as soon as the response is in.
        const auto hears = EventRouter::Global().Subscribe(
            [&](const Value& payload) { offer = payload.As<Shared<PVGMatchmakeSucessData>>(); },
            {GameEventCode::PVG_MatchmakeSuccess});
        ghosts.NetworkMatchmake(m_event.As<PvGEvent>(), car);
        WaitForResponse();
        m_race->NetworkRaceToken = offer->m_race_token;
        const auto rival = offer->m_race_opponents[0];
        ghosts.NetworkRaceStart(m_event.As<PvGEvent>(), rival);
        // The response to the start isn't enough: the rival's ghost has to be there before the
        // race data is put together from it.
        ASSERT_TRUE(RunUntil([&] { return rival->m_ghostConfig.has_value(); }));
        ghosts.SetRaceStartData(m_event.As<PvGEvent>(), rival, m_race);
        Scenes::Load(m_race->RaceEvent()->TrackScene);
    }
    void WaitForResponse() {
        // A finished wait doesn't mean success, so the second check makes sure that an answer was
        // really received.
        ASSERT_TRUE(RunUntil([&] { return !m_manager->WaitingForNetworkResponse(); }));
        ASSERT_TRUE(m_manager->ReceivedNetworkResponse());
    }
    Shared<EventPlayerDataBase> Entry() const { return m_manager->GetPlayerDataForEvent(m_event); }
    // The splash screen alone could belong to something else; only together with a token that
    // differs from the first one does it prove a new race.
    bool IsOffAgain() {
        return RunUntil([] { return IsOpen(ScreenNames::SplashScreen); }) &&
               RaceController::RaceEventPayload()->NetworkRaceToken != m_token;
    }

    Ref<IRaceEventManager> m_manager;
    Shared<EventBase> m_event;
    Shared<RaceEventPayload> m_race;
    Guid m_token;
};

class RacesForTickets : public LiveResults, public testing::WithParamInterface<LiveEventType> {};
INSTANTIATE_TEST_SUITE_P(, RacesForTickets, testing::Values(LiveEventType::Ladder, LiveEventType::Milestone),
                         [](const auto& kind) { return NameOf(kind.param); });

TEST_P(RacesForTickets, AreRetriedForAnotherOne) {
    StartLiveRace(GetParam());
    Lose();
    EXPECT_EQ(TextAt("ResultScreen/Again/Tickets/Number"), "1");
    // The tickets are taken away in the player's entry and given back below. With none left, the
    // tap must leave the player on the results.
    const int tickets = std::exchange(Entry()->numTickets, 0);
    Tap("ResultScreen/Again");
    EXPECT_TRUE(IsOpen(ScreenNames::ResultScreen)) << "there is no ticket left";
    Entry()->numTickets = tickets;
    Run(1);  // the popup that sells them closes by itself
    Tap("ResultScreen/Again");
    EXPECT_TRUE(IsOffAgain());
    // Both taps together may cost one ticket: the first was refused and must not have been
    // charged.
    EXPECT_EQ(Entry()->numTickets, tickets - 1);
}

TEST_P(RacesForTickets, DontStartByARefusedRematch) {
    StartLiveRace(GetParam());
    Finish(false);
    ExpectNoRaceByARefusedRematch();
}

TEST_F(LiveResults, AWonRungLeadsToTheNextOne) {
    StartLiveRace(LiveEventType::Ladder);
    Finish(true);
    // The rung is counted from 0 and the label from 1, so rung 4 reads as "Race 5". It is taken
    // after the finish, as the label has to agree with the entry as it stands then.
    const auto climber = Entry().As<LadderEventPlayerData>();
    EXPECT_EQ(TextAt("ResultScreen/Progress"),
              Format("Race {0} of {1}", climber->rung + 1, m_event.As<LadderEvent>()->totalRungs));
    EXPECT_FALSE(IsShown("ResultScreen/Difficulty"));
    Tap("ResultScreen/Again");
    EXPECT_TRUE(IsOffAgain());
}

TEST_F(LiveResults, ClubPointsOfARungAreAPrize) {
    StartLiveRace(LiveEventType::Ladder);
    // The rung's own reward is replaced by 40 club points, so that the test knows which part of
    // the pay is the prize.
    RaceEventReward::AdditionalRewardItem points;
    points.m_additionalRewardType = RewardType::ClubPoints;
    points.m_additionalRewardAmount = 40;
    const auto rung = static_cast<size_t>(Entry().As<LadderEventPlayerData>()->rung);
    Game::PVELadderManager()
        ->RaceEventRewardsForLadderEvent(m_event.As<LadderEvent>())
        .at(rung)
        ->ReplaceRewardItem(points);

    const auto paid = Make<RaceEventRewardBreakdown>();
    // The backend pays 100 in one sum. The page has to take the rung's 40 out of it and count up
    // to 100 - 40 = 60, as the 40 are revealed later as a prize.
    paid->clubPoints = 100;
    Finish(true, paid);
    // This must be read right after Finish, while the number is still moving.
    EXPECT_NE(TextAt("ResultScreen/Rewards/Second/Amount"), "60") << "it counts up";
    EXPECT_TRUE(RunUntil([] { return TextAt("ResultScreen/Rewards/Second/Amount") == "60"; }));
    // The prizes from the backend are empty here, so the card that is revealed at the end can only
    // come from the rung's reward.
    EventRouter::Route(GameEventCode::RaceEnd_ReceivedRacePrizes, ToPayload(RacePrizes{{Make<Prizes>()}}));
    GoOn();
    Run(1.5);
    ASSERT_TRUE(IsOpen(ScreenNames::BonusRewardsScreen));
    EXPECT_EQ(NodeAt("RewardsPopup/Card")->Find<RewardItem>()->RewardData()->m_value0, 40);
}

TEST_F(LiveResults, ALostGhostIsMetAgainForGold) {
    StartLiveRace(LiveEventType::PvG);
    // The trophies are noted before the loss and the gold after it, so each check sees just the
    // change that it is about.
    const int64_t trophies = Entry().As<PvGEventPlayerData>()->eventTrophies;
    Lose("RematchForGold");
    EXPECT_LT(Entry().As<PvGEventPlayerData>()->eventTrophies, trophies);
    const int gold = Game::UserProfileManager()->Balance(Currency::Type::Gold);
    Tap("ResultScreen/RematchForGold");
    Tap("ConfirmationPopup/Plate/Confirm");
    EXPECT_TRUE(IsOffAgain());
    EXPECT_EQ(Game::UserProfileManager()->Balance(Currency::Type::Gold),
              gold - m_event.As<PvGEvent>()->goldRetry);
}

// The pause has the same button, and is still there behind the results.
TEST_F(LiveResults, AnAdvertPaysForOneRematch) {
    StartLiveRace(LiveEventType::PvG);
    Run(1);
    // The pause is opened and left once, so that it exists behind the results when the event
    // arrives. Without this step only one button could react to it.
    PressBack();
    ASSERT_TRUE(IsShown("PauseRacePopup"));
    Tap("PauseRacePopup/Resume");
    Lose("RematchForGold");
    // The names of all requests are gathered in one text. Comparing the whole of it proves that
    // the rematch was asked for once, and that no other request went out beside it.
    std::string requests;
    const auto hears = EventRouter::Global().Subscribe(
        [&](const Value& endpoint) { requests += endpoint.As<std::string>() + " "; },
        {GameEventCode::Network_RequestStarted});
    EventRouter::Route(GameEventCode::Network_ReceivedPVGRematch);
    EXPECT_TRUE(IsOffAgain());
    EXPECT_EQ(requests, "api/game/pvg/rematchrewardedad ");
}

TEST_F(LiveResults, ARaceThatIsDrivenAgainFromThePauseTakesItsMusicAlong) {
    StartLiveRace(LiveEventType::Milestone);
    // The name is kept now, because the restart picks another piece of music. Once the name has
    // changed, the old piece must be silent, or two would be heard together.
    const std::string music = AudioManager::RaceMusic;
    ASSERT_TRUE(Audio::IsPlaying(music));
    Run(1);
    PressBack();
    Tap("PauseRacePopup/Restart");
    EXPECT_TRUE(RunUntil([&] { return AudioManager::RaceMusic != music; }));
    EXPECT_FALSE(Audio::IsPlaying(music));
}

TEST_F(LiveResults, BackOnTheLeaderboardLeavesTheRace) {
    StartLiveRace(LiveEventType::PvG);
    Finish(true);
    GoOn();
    ASSERT_TRUE(RunUntil([] { return IsOpen(ScreenNames::PvGEventResultsLeaderboardScreen); }, 10'000));
    Run(1);
    bool sawResultsAgain = false;
    PressBack();
    EXPECT_TRUE(RunUntil(
        [&] {
            // The results lie behind the leaderboard, so the way back could open them for a
            // moment. They are looked for at each check until the race is gone, as a look at the
            // end would miss that.
            sawResultsAgain |= IsOpen(ScreenNames::ResultScreen);
            return !RaceController::Exists();
        },
        10'000));
    EXPECT_FALSE(sawResultsAgain);
}

TEST_F(Results, SmashPointsLightTheirStars) {
    Boot("mid");
    // The part is taken from a page that was created without a race, so the points can be set
    // directly.
    const Ref<RaceResultsSmash> smash = Instantiate("ResultScreen")->FindInChildren<RaceResultsSmash>();
    // The stars stand at 100, 200 and 300 points, but not evenly along the bar: 50 points fill
    // 0.15 of it and 250 fill 0.8, where even steps would give about 0.17 and 0.83. Points beyond
    // the last star leave the bar full at 1.
    for (const auto& [points, level] : {std::pair(50, 0.15f), {250, 0.8f}, {350, 1.0f}}) {
        smash->SetResults(points, {100, 200, 300});
        Run(4);
        EXPECT_NEAR(smash->FindInChildren<ProgressBar>()->Value(), level, 1e-4f);
        // The lit stars are counted by their picture. The whole division gives what is expected:
        // 50 / 100 is 0, 250 / 100 is 2 and 350 / 100 is 3.
        EXPECT_EQ(std::ranges::count_if(smash->GetNode()->FindAllInChildren<Image>(),
                                        [](const Ref<Image>& image) {
                                            return image->GetSprite() == Resources::Load<Sprite>("icon_star");
                                        }),
                  points / 100);
    }
}

TEST_F(Results, AWonCrateOpensBeforeTheWayBack) {
    StartRace(RaceEventType::EasyMoney);
    // The race gets a win condition of smash points, since the answer further down is one for a
    // smash race.
    RaceController::Get()->RaceEvent->WinCondition =
        Make<RaceEventWinCondition>(RaceEventWinConditionType::SmashPoints, 100);
    Finish(true);
    // The ids are looked up by name, so that the answer names crates that exist. Doubled braces
    // stand for single ones in the finished JSON.
    const auto crate = [](const char* name) {
        return Format(R"({{"id": "{0}", "prizes": {{"gold": 7}}}})",
                      LootCratesDatabase::GetLootCrateByName(name)->m_ID);
    };
    Receive<EndSmashRaceResponse>(R"({"lootCratePrizes": [)" + crate("Smash Bronze Crate") + ", " +
                                  crate("Smash Silver Crate") + "]}");
    GoOn();
    Run(1.5);
    ASSERT_TRUE(IsOpen(ScreenNames::SmashCrateRewardScreen));
    // The answer lists two crates, bronze before silver, and it is the silver one that stands on
    // the screen.
    EXPECT_EQ(NodeAt("SmashCrateRewardScreen/Closed")->Find<ScreenImageLoader>()->ImageKey(), "silver_crate");
    // The middle of the display is tapped once per second of game time until the splash screen
    // comes. So the test doesn't depend on how many taps the crate takes, and the lambda is
    // mutable because it moves its next time on.
    ASSERT_TRUE(RunUntil([&, next = Clock::Time()]() mutable {
        if (Clock::Time() >= next) {
            InputScript::Play("- {tap: [640, 360]}", "");
            next = Clock::Time() + 1;
        }
        return IsOpen(ScreenNames::SplashScreen);
    }));
}

TEST_F(Results, AWonLadderRaceLeadsToTheNextInOneTap) {
    StartRace(RaceEventType::Ladder);
    const Shared<RaceEventPayload> race = RaceController::RaceEventPayload();
    UserTierManager& tiers = *Game::UserTierManager();
    tiers.DebugNetworkSetTierCounters(CarClass::Road, 3, RaceEventType::Ladder, 1, 1, kQuiet);  // it is won
    // The counters are changed on the backend by a quiet request; the results may be opened only
    // when that has been answered.
    RunUntil([&] { return !tiers.DebugNetworkSetTierDataRequested(CarClass::Road, 3); });
    Finish(true);
    // The index is counted from 0 and the label names the race to come: after the race with index
    // 4, the fifth, it must say "Race 6".
    EXPECT_EQ(TextAt("ResultScreen/Progress"),
              Format("Race {0} of {1}", race->RaceEventIndex + 2, race->TierEvent()->RaceEvents.Count()));
    const int fuel = Fuel();
    Tap("ResultScreen/Again");
    ASSERT_TRUE(RunUntil([] { return IsOpen(ScreenNames::SplashScreen); }));
    // The tap puts a new payload in place, while race still holds the old one. That allows the two
    // indices to be compared, and the fuel below is the cost of the new race.
    EXPECT_EQ(RaceController::RaceEventPayload()->RaceEventIndex, race->RaceEventIndex + 1);
    EXPECT_EQ(SplashScreenData::Current()->m_sceneToFollow,
              RaceController::RaceEventPayload()->RaceEvent()->TrackSceneName());
    EXPECT_EQ(Fuel(), fuel - RaceController::RaceEventPayload()->RaceEvent()->FuelCost);
}

TEST_F(Results, ABossAndAWonCarWaitForTheHub) {
    StartRace(RaceEventType::Boss);
    const Shared<RaceEventPayload> race = RaceController::RaceEventPayload();
    Finish(true);
    // The boss isn't shown on the results but noted in the game, with index, tier and outcome, for
    // the hub to pick up.
    const Game& game = *Game::Get();
    EXPECT_EQ(game.PendingBossIndex(), race->RaceEvent()->BossIndex);
    EXPECT_EQ(game.PendingBossTier(), race->Tier());
    EXPECT_TRUE(game.PendingBossWonRace());
    EXPECT_TRUE(IsShown("ResultScreen/Places/Second/Boss"));
    EXPECT_GT(std::stoi(TextAt("ResultScreen/Places/Second/PP")), 0);
    EXPECT_EQ(TextAt("ResultScreen/Race/Kind"), RaceName(*race));
    const Ref<CanvasGroup> page = ScreenManager::Get()->CurrentScreen()->CanvasGroup();
    // Finish has already let more than two seconds pass, so the page is held back here and not
    // just slow to fade in. After three more it has to be fully visible.
    EXPECT_EQ(page->Alpha(), 0) << "the boss is still being filmed";
    Run(3);
    EXPECT_EQ(page->Alpha(), 1);

    const auto prizes = Make<Prizes>();
    // The first car belongs to the player, the second is an empty one that he doesn't own. Just
    // the first may be kept for the hub, so one id is pending and not two.
    prizes->userCars = {Game::UserCarManager()->UserCars()[2], Make<UserCar>()};  // the second is nobody's
    EventRouter::Route(GameEventCode::RaceEnd_ReceivedRacePrizes, ToPayload(RacePrizes{{prizes}}));
    ASSERT_EQ(game.PendingPrizeCars().size(), 1u);
    EXPECT_EQ(game.PendingPrizeCars()[0], prizes->userCars[0]->userCarId);
}

TEST_F(Results, ATapLetsAllNumbersStand) {
    StartRace(RaceEventType::EasyMoney);
    RaceController::Get()->TotalTorvexPoints = 12'276;
    Finish(true);
    // This makes the test worth something: if the number already stood at its end, the tap below
    // would prove nothing.
    EXPECT_NE(TextAt("ResultScreen/Total/Number"), "12,276");
    Tap("ResultScreen/Skip");
    EXPECT_EQ(TextAt("ResultScreen/Total/Number"), "12,276");
}

// The last boss dares, the fixer explains, and the boost is bought: the next race is the one that is made for it.
TEST_F(Results, TheLastBossLeadsToASuperBoostRace) {
    StartRace(RaceEventType::Boss);
    // The count of bosses won is set to the number of bosses in the tier, so the game takes the
    // last of them as beaten.
    Game::UserTierManager()->GetUserTier(CarClass::Road, 3)->bossRacesWon =
        TierDatabase::Get(CarClass::Road, 3)->BossEvents.Count();
    // The payload is refreshed after the count has changed, and the index is set after that, so
    // that the refresh can't replace it.
    RaceController::RaceEventPayload()->Refresh();
    RaceController::RaceEventPayload()->RaceEventIndex = 0;  // the last boss himself
    Finish(true);
    GoOn();
    Run(1);
    ASSERT_TRUE(IsOpen(ScreenNames::SuperBoostScreen));
    // Both texts appear in the same popup, one after the other: the boss speaks first, and a tap
    // anywhere brings the explanation.
    EXPECT_EQ(TextAt("BossPopUp/Body"), Localise(LocalisationKeys::SUPER_BOOST_BOSS_CHALLENGE_TIER_3));
    Tap("BossPopUp/Anywhere");
    EXPECT_EQ(TextAt("BossPopUp/Body"), Localise(LocalisationKeys::SUPER_BOOST_BOSS_EXPLAINER_TIER_3));
    Tap("BossPopUp/Anywhere");
    ASSERT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::SuperBoostRaceIAPPopup));

    Tap("SuperBoostRaceIAPPopup/Decline");
    EXPECT_TRUE(IsShown("SuperBoostRaceIAPPopup/Sure")) << "it asks once more";
    Tap("SuperBoostRaceIAPPopup/Sure/No");
    // The purchase is entered by hand instead of going through a store. Closing the offer after
    // that must lead into the boosted race, even though it is the declining path that is called.
    Game::UserTierManager()->GetUserTier(CarClass::Road, 3)->purchasedSuperBoost = true;
    ScreenManager::Get()
        ->GetPopupInstance(PopupNames::SuperBoostRaceIAPPopup)
        .As<SuperBoostRaceIAPPopup>()
        ->ConfirmDeclineIAP();
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    EXPECT_TRUE(race->PlayerSuperBoostModeActive);
    EXPECT_TRUE(race->IsAttemptingSuperBoostBossRace());
}

// A change of trophies is cut into one move for each band that it touches. A move holds the index
// of the band, the trophies at its start and end, and how full the band is at both, from 0 to 1.
TEST(EventResults, TrophiesMoveWithinTheirBands) {
    const auto config = Make<PvGConfig>();
    config->bands = List<Shared<PvGTrophyBand>>::New();
    for (const int32_t required : {0, 100, 300}) {
        const auto band = Make<PvGTrophyBand>();
        band->requiredTrophies = required;
        config->bands.Add(band);
    }
    struct Case {
        const char* name;
        int32_t before, after;
        std::vector<TrophyBandMove> moves;
    };
    // The bands begin at 0, 100 and 300. From 50 to 200 the cut is at 100: the first band goes
    // from 0.5 to 1, and the second from 0 to (200 - 100) / (300 - 100) = 0.5. On the way down the
    // same 100 is the empty end of the upper band and the full end of the lower one. The last band
    // has no upper end and counts as full.
    const Case cases[] = {
        {"up within a band", 100, 200, {{1, 100, 200, 0, 0.5f}}},
        {"up a band", 50, 200, {{0, 50, 100, 0.5f, 1}, {1, 100, 200, 0, 0.5f}}},
        {"down a band", 200, 50, {{1, 200, 100, 0.5f, 0}, {0, 100, 50, 1, 0.5f}}},
        {"nothing won", 200, 200, {{1, 200, 200, 0.5f, 0.5f}}},
        {"the last band has no end", 300, 900, {{2, 300, 900, 1, 1}}},
    };
    for (const Case& c : cases)
        EXPECT_EQ(TrophyBandMove::Between(config, c.before, c.after), c.moves) << c.name;
    // The last digit decides the ending, except after 11: 22 gives "22nd", but 11 and 111 take
    // "th".
    for (const auto& [position, text] :
         {std::pair(1, "1st"), {2, "2nd"}, {3, "3rd"}, {11, "11th"}, {22, "22nd"}, {111, "111th"}})
        EXPECT_EQ(OrdinalText(position), text);
}

// The stage index is also the number of stages that lie behind the player, and the present one is
// added once its last level is done. With two levels each, stage 1 with level 0 counts 1, and with
// level 1 it counts 2. A level of -1 means that none is done there, so stage 3 with -1 gives all
// three.
TEST(EventResults, AStageCountsOnceItsLastLevelIsDone) {
    MilestoneEvent event;
    event.stages = List<Shared<MilestoneStage>>::New();
    for (int i = 0; i < 3; ++i) {
        event.stages.Add(Make<MilestoneStage>());
        // Two levels per stage are needed to tell a stage that is begun from one that is finished.
        event.stages[i]->levels = {Make<MilestoneLevel>(), Make<MilestoneLevel>()};
    }
    struct Case {
        int32_t stage, level, reached;
    };
    for (const Case& c : {Case{0, -1, 0}, {1, 0, 1}, {1, 1, 2}, {2, 1, 3}, {3, -1, 3}}) {
        MilestoneEventCompletedPlayerData player;
        player.highestStageIndex = c.stage;
        player.highestLevelIndex = c.level;
        EXPECT_EQ(MilestoneEventCompletePopup::GetHighestMilestoneCompleted(event, player), c.reached);
    }
}

TEST_F(Results, AMilestoneEventWithEveryStageDoneHasItsOwnColour) {
    Boot("mid");
    const auto show = [this](int32_t stage, int32_t level) {
        const auto data = Make<MilestoneEventCompletePopupData>();
        const auto event = Make<MilestoneEvent>();
        event->stages = List<Shared<MilestoneStage>>::New();
        for (int i = 0; i < 3; ++i) {
            event->stages.Add(Make<MilestoneStage>());
            event->stages[i]->levels = {Make<MilestoneLevel>()};
        }
        data->m_event = event;
        data->PlayerData = Make<MilestoneEventCompletedPlayerData>();
        data->PlayerData->highestStageIndex = stage;
        data->PlayerData->highestLevelIndex = level;
        Navigation::OpenPopup(PopupNames::MilestoneEventCompletePopup, data);
        Run(0.5);
        return NodeAt("MilestoneEventCompletePopup/Reached")->Find<Shadow>()->m_colour;
    };
    // Each stage has a single level here, so level 0 finishes it. Stage 2 with -1 is therefore two
    // of three, and stage 2 with 0 is all of them. The three colours must differ from each other
    // in every pair.
    const Colour none = show(0, -1), butOne = show(2, -1), all = show(2, 0);  // as the backend says it
    EXPECT_NE(all, butOne);
    EXPECT_NE(butOne, none);
    EXPECT_NE(all, none);
}

TEST_F(Results, TrophiesTickWhileTheyAreCountedAndANewTierIsHeard) {
    Boot("mid");
    Await(m_preview->Prepare({.name = ScreenNames::EmptyScreen}));
    std::string heard;
    const auto hears = EventRouter::Global().Subscribe<VantorAudioEventCode>(
        EventHandler([&](const EventCode& code, const Value& payload) {
            // Payloads that aren't sound names are passed over, and so is the sound of the reward
            // items, which would mix with the order under test. A sound that is stopped is written
            // with a minus before its name.
            if (const auto name = payload.If<SoundClipNames>(); name && *name != SoundClipNames::RewardItem)
                heard += (code == VantorAudioEventCode::StopOneShotSound ? "-" : "") + NameOf(*name) + " ";
        }));
    // The second band's threshold comes from the game's own configuration, so the cases cross it
    // whatever its value is.
    const int32_t band = Game::PVGEventManager()->PvGConfig()->GetTrophyBand(1)->requiredTrophies;
    struct Case {
        int32_t trophies, scored;
        const char* heard;
    };
    // The trophies are those after the event. With band + 10 and 20 scored the player came from
    // band - 10, so he rises past the threshold while the ticking runs; band - 10 with -20 falls
    // past it in the same way. Without a change there is no ticking at all.
    const Case cases[] = {
        {band + 10, 20, "PopupOpening PvGTrophyTickingLoop PvGTierUp -PvGTrophyTickingLoop PopupClosing "},
        {band - 10, -20, "PopupOpening PvGTrophyTickingLoop PvGTierDown -PvGTrophyTickingLoop PopupClosing "},
        {band, 0, "PopupOpening PopupClosing "}};
    for (const Case& c : cases) {
        const auto data = Make<PvGEventCompletePopupData>();
        data->m_event = Make<PvGEvent>();
        data->m_trophies = c.trophies;
        data->m_trophiesScored = c.scored;
        // The text is emptied before the popup opens and compared after it has closed, so it holds
        // both the opening and the closing sound.
        heard.clear();
        Navigation::OpenPopup(PopupNames::PvGEventCompletePopup, data);
        Run(3);
        ScreenManager::Get()->CurrentPopup()->Close();
        Run(1);
        EXPECT_EQ(heard, c.heard) << c.scored;
    }
}

TEST_F(Results, AnEventShowsItsOwnPrizesAndBringsThoseOfTheLevelToo) {
    Boot("mid");
    int32_t received = 0;
    const auto counts = CountClubPoints(received);
    const auto levelUp = Make<Prizes>();
    levelUp->clubPoints = 40;
    const auto milestones = Make<MilestoneEventClaimPrizesResponse>();
    milestones->eventPrizes = SomeGold();
    milestones->levelUpPrizes = levelUp;
    // Making the popup's data also hands out the prizes of the level, so each of the two calls has
    // an effect on the player and not just on the popup.
    const Shared<EventCompletePopupData> shown[] = {
        PvGEventCompletePopup::CreatePopupDataFromEvent(
            ToPayload(PvGClaim{.event = Make<PvGEvent>(), .levelUpPrizes = levelUp, .prizes = SomeGold()})),
        MilestoneEventCompletePopup::CreatePopupDataFromEvent(
            ToPayload(MilestoneClaim{Make<MilestoneEvent>(), milestones})),
    };
    for (const Shared<EventCompletePopupData>& data : shown) {
        // The popup may list the event's gold but not the level's club points; these reach the
        // player without being shown there.
        ASSERT_EQ(data->m_rewards.Count(), 1);
        EXPECT_EQ(data->m_rewards[0]->m_type, RewardType::Gold);
    }
    // Both claims carry the same 40 club points, so 80 in all proves that neither kind of event
    // loses them.
    EXPECT_EQ(received, 2 * 40);
}

TEST_F(Results, FivePrizesOfAnEventComeOnTwoPages) {
    Boot("mid");
    ASSERT_TRUE(Show("PvGEventCompletePopup"));
    const auto shown = [] {
        // Each test of a slot counts as 0 or 1, so the sum is the number of prizes on the page:
        // three on the first, and the remaining two on the second.
        return IsShown("PvGEventCompletePopup/Prizes/First") +
               IsShown("PvGEventCompletePopup/Prizes/Second") + IsShown("PvGEventCompletePopup/Prizes/Third");
    };
    Run(3);
    EXPECT_EQ(shown(), 3);
    // The choice stays invisible until the last prizes are on view, so that the player can't leave
    // with some of them unseen.
    EXPECT_EQ(NodeAt("PvGEventCompletePopup/Choice")->Find<CanvasGroup>()->Alpha(), 0);
    Tap("PvGEventCompletePopup/TapToContinue");
    Run(1);
    EXPECT_EQ(shown(), 2);
    EXPECT_EQ(NodeAt("PvGEventCompletePopup/Choice")->Find<CanvasGroup>()->Alpha(), 1);

    Tap("PvGEventCompletePopup/Leaders");
    // The leaderboard takes the place of the prizes, so none of the three slots may still show.
    EXPECT_EQ(shown(), 0);
    std::string places;
    for (const auto& row :
         NodeAt("PvGEventCompletePopup/Leaderboard")->FindAllInChildren<PvGEventLeaderboardElement>())
        places += ResolvePath(*row->GetNode(), "Place/Number")->Find<Label>()->GetText() + " ";
    // The places jump from 3 to 41: the list isn't continuous, and the rows have to show their
    // real places instead of being numbered through from 1 to 6.
    EXPECT_EQ(places, "1 2 3 41 42 43 ");
    Tap("PvGEventCompletePopup/Continue");
    EXPECT_FALSE(ScreenManager::Get()->IsPopupOpen(PopupNames::PvGEventCompletePopup));
}

}  // namespace
}  // namespace torvex::game
