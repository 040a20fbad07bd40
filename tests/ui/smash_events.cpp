// A smash event by touch: the free run from the map to its crates, and the runs that are paid for.
#include "caught_log.h"
#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/navigation.h"
#include "game/cars/car_controller.h"
#include "game/data/api/smash.h"
#include "game/data/api/store.h"
#include "game/data/api/sync.h"
#include "game/entry/race_popups.h"
#include "game/live_events/race_messages.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/shop_data.h"
#include "game/tracks/smash_obstacles.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/store/iap_manager.h"
#include "platform/store/local_store.h"
#include "ui/event_hub/event_panel.h"
#include "ui/live_events/event_samples.h"
#include "ui/map/race_event_element.h"
#include "ui/sample_game.h"
#include "ui/smash_events/race_popup.h"

namespace torvex::game {
namespace {

// Each test starts on the map with the same player. The helpers either drive a run through the
// real race, or settle the free one with the backend alone when a test is only about what comes
// after it.
class SmashEvents : public SampleGame {
protected:
    void SetUp() override {
        SampleGame::SetUp();
        Boot("mid");
        ASSERT_TRUE(Show("WorldMapScreen"));
        Run(1);
    }
    // Read from the current sample at each call, so the result changes when the day's event does.
    // A test that moves the clock has to keep the event it started with.
    static Shared<SmashEvent> Event() {
        return SampleOfEvent(LiveEventType::Smash, false)
            .As<Shared<LiveEventRacePopupData>>()
            ->m_event.As<SmashEvent>();
    }
    // Null until the player has entered the event, so callers check it first or wait for it.
    static Shared<SmashEventPlayerData> Player() {
        return Game::SmashEventManager()->PlayerDataForEvent(Event());
    }
    // The first event of the week has a scene of its own, and older popups.
    static std::string Popup(const std::string& name) {
        return Event()->raceScene == SmashEventManager::kOldSmashEventScene ? name : name + "New";
    }
    // Opens the event's popup as the map does and notes its name in m_popup. The taps in the tests
    // build their paths from that name, so this has to run before them.
    void OpenPopup() {
        OpenRacePopup(SampleOfEvent(LiveEventType::Smash, false)
                          .As<Shared<LiveEventRacePopupData>>()
                          ->m_raceEventPayload,
                      true);
        Run(1);
        m_popup = Popup("SmashEventRacePopup");
        ASSERT_TRUE(IsShown(m_popup));
    }
    // Drives over some of the obstacles by hand and lets the time run out.
    void RaceFor(int32_t points, const Shared<SmashEvent>& event = Event()) {
        // The high limit leaves room for loading the track. The default event is worked out at
        // each call and not once for the class.
        ASSERT_TRUE(
            RunUntil([] { return RaceController::Exists() && RaceController::Get()->PlayerCar; }, 20'000));
        RaceController& race = *RaceController::Get();
        ASSERT_TRUE(
            RunUntil([&] { return race.PlayerCar->RaceState == CarController::eRaceState::Racing; }, 20'000));
        ASSERT_TRUE(race.IsSmashRace());
        // Each player has a layout of his own: the last eight digits of his id move the event's seed.
        const std::string id = Game::UserProfileManager()->UserProfile()->vantorId.ToString();
        // Eight hex digits fill exactly 32 bits: an id that ends in 0000000a moves the seed by 10,
        // so 5 becomes 15. The sum is compared as unsigned, so it may wrap round, as 0xffffffff +
        // 2 gives 1.
        const auto offset = static_cast<uint32_t>(std::stoul(id.substr(id.size() - 8), nullptr, 16));
        EXPECT_EQ(static_cast<uint32_t>(race.RaceEvent->SmashSeed),
                  static_cast<uint32_t>(event->seed) + offset);
        // Shortened only once the car is racing, so that the run ends soon after the hits below.
        race.RaceEvent->RaceTimeout = 2;
        CarSmashPointsTracking& smashed = *race.PlayerCar->SmashPointsTracking;
        // Collisions are reported by hand instead of being driven. The points are checked before
        // each hit, so the last obstacle can carry the total past the target, and the tests
        // compare with >=. If the obstacles run out first, the total stays below it.
        for (const Ref<RaceSmashObstacle>& obstacle : race.SmashObstacleSpawner->SpawnedSmashObstacles()) {
            if (smashed.CurrentPoints >= points) break;
            smashed.CheckObstacleColision({.other = obstacle->FindInChildren<Collider>()});
        }
        ASSERT_TRUE(RunUntil([] { return IsShown("ResultScreen"); }, 20'000));
    }
    // Without hitting anything.
    void EndTheFreeRun() {
        EndSmashRaceRequest result;
        result.eventId = Event()->id;
        // The end of a run is accepted with the token of its start, so the answer to this request
        // has to be there before the result is sent.
        Request(Api::SmashStartRace, {Event()->id}).OnSuccess([&](const StartSmashRaceResponse& response) {
            result.raceToken = response.raceToken;
        });
        ASSERT_TRUE(RunUntil([&] { return result.raceToken.IsValid(); }));
        // The hash is taken over the encoded request as it stands before the hash is added. Any
        // field changed after this line would no longer match it.
        RaceMessages::AddPayloadHash(result, EncodeRequest(Api::SmashEndRace, &result).payload);
        // No race runs that would pass the answer on, so it's routed here. Without this, the
        // manager wouldn't learn that the free run is spent, and the wait below would fail.
        Request(Api::SmashEndRace, result).OnSuccess([](const EndSmashRaceResponse& response) {
            EventRouter::Route(GameEventCode::Network_ReceivedSmashEventsPlayerData,
                               List<Shared<SmashEventPlayerData>>{response.smashPlayerData});
        });
        ASSERT_TRUE(RunUntil([] { return Player() && !Player()->HasRun(); }));
    }
    void BackToTheMap() {
        ASSERT_TRUE(Show("WorldMapScreen"));
        Run(1);
    }

    std::string m_popup;
};

TEST_F(SmashEvents, TheirSignStandsOnTheMap) {
    // A set, since the map may hold several signs of the same kind.
    std::set<RaceEventType> kinds;
    for (const auto& sign : ScreenManager::Get()->GetNode()->FindAllInChildren<MapRaceEventElement>())
        kinds.insert(sign->RaceEventPayload()->RaceEventType());
    EXPECT_TRUE(kinds.contains(RaceEventType::Smash));
}

TEST_F(SmashEvents, TheFirstOnePointsAtTheGoldCrateUntilItIsLookedAtOrThePopupCloses) {
    const auto isTaught = [] {
        return ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUESmashEventRacePopupOverlay);
    };
    // Back comes first: it closes the hint together with the popup and leaves none open. In the
    // second pass the tap on the crate ends the hint and opens the crate's own popup.
    for (const bool isLookedAt : {false, true}) {
        SCOPED_TRACE(isLookedAt);
        // The hint is remembered as seen in the preferences, so it's forgotten before each pass.
        VantorPlayerPrefs::DeleteKey(SmashEventRacePopup::kSmashEventFTUESeenKey);
        OpenPopup();
        ASSERT_TRUE(isTaught());
        if (isLookedAt)
            Tap(m_popup + "/Crates/Gold");
        else
            PressBack();
        EXPECT_FALSE(isTaught());
        EXPECT_EQ(ScreenManager::Get()->IsPopupOpen(PopupNames::SmashCrateInfoPopup), isLookedAt);
        EXPECT_EQ(ScreenManager::Get()->IsAnyPopupOpen(), isLookedAt);
    }
    // Two presses, one for the crate's popup and one for the race popup beneath it. The key isn't
    // deleted this time, so the hint must stay away.
    PressBack();
    PressBack();
    OpenPopup();
    EXPECT_FALSE(isTaught()) << "it is taught once";
}

TEST_F(SmashEvents, TheFreeRunWinsACrate) {
    ASSERT_FALSE(Player());
    OpenPopup();
    EXPECT_TRUE(IsShown(m_popup + "/FirstRun"));
    EXPECT_FALSE(IsShown(m_popup + "/Buy"));
    // The flag is static, so it has to be put back by hand, here before the obstacles are hit.
    InputScript::standsForPlayer = true;
    const std::string intro = Popup("SmashEventIntroPopup");
    Tap(m_popup + "/Free");
    ASSERT_TRUE(RunUntil([&] { return IsShown(intro + "/Start"); }, 20'000));
    Run(1);
    // The race stands still behind the introduction, and only Start lets it go on.
    EXPECT_TRUE(Game::IsGamePaused());
    EXPECT_NE(TextAt(intro + "/Gold/Points").find("10"), std::string::npos);
    Tap(intro + "/Start");
    EXPECT_FALSE(Game::IsGamePaused());
    InputScript::standsForPlayer = false;
    // Just enough for the first crate. The result goes through the backend, so the prize is waited
    // for after the result screen has appeared.
    RaceFor(Event()->prizePoints[0]);
    ASSERT_TRUE(RunUntil([] { return Player() && Player()->prizesWon.Count() > 0; }, 20'000));
    EXPECT_GE(Player()->highestPoints, Event()->prizePoints[0]);
    // Both kinds of obstacle must be recorded on the way to that total, not merely the points.
    EXPECT_GT(Player()->lowValueObjectsHit.Count(), 0);
    EXPECT_GT(Player()->highValueObjectsHit.Count(), 0);
}

// Any press skips the film before the start, but not one that pauses it.
TEST_F(SmashEvents, APauseDuringTheFilmHoldsTheRace) {
    OpenPopup();
    const std::string intro = Popup("SmashEventIntroPopup");
    InputScript::standsForPlayer = true;
    Tap(m_popup + "/Free");
    // The HUD can be there while the splash screen still covers it, so both are asked about before
    // any press.
    ASSERT_TRUE(RunUntil(
        [] { return IsShown("HUD") && !ScreenManager::Get()->IsScreenOpen(ScreenNames::SplashScreen); },
        20'000));
    // Far enough to be inside the film but not past it; the next line makes sure that the race is
    // still waiting.
    Run(0.8);
    ASSERT_TRUE(RaceController::Get()->RaceWaitingForIntro);
    PressBack();
    ASSERT_TRUE(IsShown("PauseRacePopup"));
    // A press inside the pause popup is a press as well. It must neither skip the film nor lift
    // the pause.
    Tap("PauseRacePopup/Options/Music/Switch");
    EXPECT_FALSE(IsShown(intro));
    EXPECT_TRUE(Game::IsGamePaused());
    Tap("PauseRacePopup/Resume");
    EXPECT_TRUE(RunUntil([&] { return IsShown(intro); }, 20'000));
    InputScript::standsForPlayer = false;
}

TEST_F(SmashEvents, AnEventThatEndsUnenteredSaysSoAtTheNextPress) {
    OpenPopup();
    // The event is taken away under the open popup. Nothing has to happen until the press, which
    // then gives a message and enters nobody.
    EventRouter::Route(GameEventCode::Smash_EventRemoved, Shared<EventBase>(Event()));
    Tap(m_popup + "/Free");
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::MessagePopup));
    EXPECT_FALSE(Player());
}

TEST_F(SmashEvents, OffRoadTracksAreDressedUpAtHalloween) {
    Game::LiveConfigVars()->OverrideHalloweenAssetsStatusUsingDates = false;  // the switch alone counts
    Game::LiveConfigVars()->HalloweenAssetsEnabled = true;
    // The popup starts the race from this same data, so the track has to be changed before it's
    // opened.
    const Shared<RaceEventData> race = SampleOfEvent(LiveEventType::Smash, false)
                                           .As<Shared<LiveEventRacePopupData>>()
                                           ->m_raceEventPayload->RaceEvent();
    race->TrackScene = "OffRoad";
    race->TrackPrefab = "OffRoad7_3_EasyRide";
    OpenPopup();
    Tap(m_popup + "/Free");
    ASSERT_TRUE(
        RunUntil([] { return RaceController::Exists() && RaceController::Get()->PlayerCar; }, 20'000));
    // The scene asked for was plain OffRoad; the switch alone turns it into the Halloween one.
    EXPECT_EQ(Scenes::Current(), "OffRoad_Halloween");
    EXPECT_TRUE(RaceController::Get()->HalloweenTrackDressing->IsActive());
    EXPECT_TRUE(RaceController::Get()->CarHeadlightsOn);
    Game::LiveConfigVars()->HalloweenAssetsEnabled = false;
}

// The event of the purchase may have ended before it was credited, or something else is paid only now.
TEST_F(SmashEvents, OtherPurchasesStartNoRunHere) {
    OpenPopup();
    StoreCreditResponse otherEvent;
    otherEvent.raceToken = Guid::Random();
    otherEvent.smashPlayerData = Make<SmashEventPlayerData>();
    otherEvent.smashPlayerData->eventId = Guid::Random();
    // The first response has a valid token but belongs to another event, the second is empty.
    // Neither a token alone nor a missing entry may start a race or log an error.
    for (const StoreCreditResponse& response : {otherEvent, StoreCreditResponse()}) {
        const CaughtLog log;
        // The response is turned into JSON and parsed again, because listeners of this event
        // receive the raw object and not the typed one.
        EventRouter::Route(
            GameEventCode::IAP_ValidationSucceeded,
            List<Value>{std::string("a product"), ParseAnyJson(ToJson(response)).As<JsonObject>()});
        Run(2);
        EXPECT_TRUE(IsShown(m_popup));
        EXPECT_FALSE(RaceController::RaceEventPayload());
        EXPECT_EQ(CaughtLog::errors, 0);
    }
}

TEST_F(SmashEvents, APaidRunStartsAtOnceOrWhenThePlayerComesBack) {
    ASSERT_TRUE(RunUntil(IAPManager::IsStoreAvailable));
    const Ref<SmashEventManager> events = Game::SmashEventManager();
    // The free run has to be gone first, otherwise the popup would offer that one and no purchase.
    EndTheFreeRun();
    const auto pay = [this] {
        const auto sheet = [] { return Lifecycle::PersistentRoot().FindInChildren<StoreSheet>(); };
        ASSERT_TRUE(RunUntil([&] { return static_cast<bool>(sheet()); }));
        sheet()->OnBuy();
    };

    // Credited while nobody looks at the event, as at a later start of the game.
    Navigation::OpenPopup(PopupNames::IAPBlockerPopup,
                          Make<IAPBlockerPopupData>(events->IapIdForSmashEvent(Event())));
    pay();
    ASSERT_TRUE(RunUntil([] { return Player()->hasPaidRun; }));
    Run(3);
    OpenPopup();
    // With a paid run in hand there is nothing to buy, and the button of the free run starts it.
    EXPECT_FALSE(IsShown(m_popup + "/Buy"));
    Tap(m_popup + "/Free");
    RaceFor(10);
    ASSERT_TRUE(RunUntil([] { return Player()->highestPoints >= 10; }, 20'000));
    // The result uses up the paid run, which is why Buy is back at the next opening.
    EXPECT_FALSE(Player()->hasPaidRun);
    BackToTheMap();

    OpenPopup();
    ASSERT_TRUE(IsShown(m_popup + "/Buy"));
    EXPECT_EQ(TextAt(m_popup + "/Price"),
              IAPManager::GetIAPFormattedPrice(events->IapIdForSmashEvent(Event())));
    // This time the race popup is open when the payment is credited, so the race loads without
    // another tap.
    Tap(m_popup + "/Buy");
    pay();
    ASSERT_TRUE(
        RunUntil([] { return RaceController::Exists() && RaceController::Get()->PlayerCar; }, 20'000));
    // Leaves before any result is sent, so the run isn't used up.
    RaceController::Get()->Quit();
    BackToTheMap();

    OpenPopup();
    EXPECT_FALSE(IsShown(m_popup + "/Buy")) << "who leaves a run that he has paid can start it again";
    Tap(m_popup + "/Free");
    // highestPoints keeps the best run, and the earlier one already satisfies 10. The target is
    // raised so that it asks for more than was asked before.
    RaceFor(20);
    ASSERT_TRUE(RunUntil([] { return Player()->highestPoints >= 20; }, 20'000));
}

// The map's place belongs to that day's event.
TEST_F(SmashEvents, APaidRunIsDrivenOnAnyLaterDay) {
    // Kept, because Event() will give another event once the clock has moved.
    const Shared<SmashEvent> bought = Event();
    EndTheFreeRun();
    RequestHandle request = Request(Api::DebugSmashSkipPurchase, {bought->tier}, kQuiet);
    ASSERT_TRUE(RunUntil([&] { return request.HasSucceeded(); }));
    // With two hours left this moves the clock by 7,200 + 60 seconds, to one minute past the end.
    const Duration left = bought->endDate - Game::ServerUtcDateTime();
    request = Request(Api::DebugMoveClock, {left.TotalSeconds() + 60}, kQuiet);
    ASSERT_TRUE(RunUntil([&] { return request.HasSucceeded(); }));
    // The new day's events come only with a full sync, and the checks below read them.
    const RoutineHandle sync = Game::StartDelegateCoroutine(Game::DoDataUpdateAndSync(false));
    ASSERT_TRUE(RunUntil([&] { return !sync.IsRunning(); }));
    EXPECT_NE(Event()->id, bought->id);
    EXPECT_TRUE(Game::SmashEventManager()->GetTierEventForEvent(Event())) << "it stands on the map";

    // The event hub lists it.
    const auto listed = [&]() -> Shared<EventBase> {
        for (const Shared<EventBase>& event : Game::SmashEventManager()->GetUnlockedActiveEvents())
            if (event->id == bought->id) return event;
        return nullptr;
    };
    ASSERT_TRUE(listed());
    OpenRacePopup(RaceFromHub(listed()), true);
    Run(1);
    // Popup() would go by the scene of today's event, but this is the popup of the bought one, so
    // the name is taken from what is shown.
    const std::string popup =
        IsShown("SmashEventRacePopup") ? "SmashEventRacePopup" : "SmashEventRacePopupNew";
    Tap(popup + "/Free");
    // The bought event is passed on because the layout comes from its seed; the default would
    // compare with today's.
    RaceFor(10, bought);
    // The result puts another entry in place of the one remembered here, and that change shows
    // that it was taken although the event's day is over.
    const auto entry = Game::SmashEventManager()->GetPlayerDataForEvent(bought);
    EXPECT_TRUE(
        RunUntil([&] { return Game::SmashEventManager()->GetPlayerDataForEvent(bought) != entry; }, 20'000))
        << "the result has come";
}

}  // namespace
}  // namespace torvex::game
