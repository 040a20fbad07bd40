// A new player's way: from nothing to his first result, and on to the next race.
#include <filesystem>

#include "caught_log.h"
#include "core/events/game_event_codes.h"
#include "developer_page.h"
#include "engine/app/app.h"
#include "engine/input/script.h"
#include "engine/object/lifecycle.h"
#include "engine/object/scene.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/screens/names.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/cameras/race_cameras.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller.h"
#include "game/customisation/car_customisations.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/frontend.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/fuel_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "game/scenery/device_quality.h"
#include "game/tracks/track_scene_names.h"
#include "recorded_analytics.h"
#include "tools/race_shortcut.h"
#include "tools/test_races/test_race_controller.h"
#include "usual_day.h"

namespace torvex::game {
namespace {

// Plays the game frame by frame, starting from an empty data folder, through the first race and
// back to the hub, and checks what it shows, reports and announces on the way. Arrive puts a test
// on the first track, Enter loads a further race from a payload, and RunUntil moves the game on
// until a condition holds. Races are handed over through static state in RaceController, which
// outlives a scene and is therefore cleared after a test. The tests of live events add the backend
// to this path: register, wait for the answer, race, then compare the player's standing with the
// outcome.
class FirstRaces : public testing::Test {
protected:
    void SetUp() override {
        SplashScreenData::skipsBootPopups = true;
        // The random name gives a test its own folder, so progress saved by one test, such as
        // learnt lessons, can't be found by the next.
        SetDataFolder(
            (std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string());
    }
    void TearDown() override {
        SplashScreenData::skipsBootPopups = false;
        // The objects go first, then a frame is ended, and only then is the folder removed, so the
        // data isn't taken from under a game that still stands.
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        Lifecycle::DestroyChildren(Lifecycle::PersistentRoot());
        Lifecycle::EndFrame();
        std::filesystem::remove_all(DataFolder());
        // Both payloads are static and would otherwise carry this test's race into the next one.
        TestRaceController::SetTestRacePayload(nullptr);
        RaceController::SetRaceEventPayload(nullptr);
    }
    // The first race has begun; the game is up.
    static void Arrive() {
        // A fatal assertion leaves just the function it stands in. If the first race doesn't come
        // up, Arrive returns early with a failure on record, but the calling test runs on.
        RaceShortcut::Start(RaceShortcut::kFirstRace);
        ASSERT_TRUE(RunUntil([] { return RaceOnTrack() == "Road D Easy Money Easy 1"; }));
    }
    // The payload has to be in place before the scene is loaded, because the scene itself doesn't
    // say which race is to be run on it.
    static void Enter(const Shared<RaceEventPayload>& payload) {
        RaceController::SetRaceEventPayload(payload);
        Scenes::Load(payload->RaceEvent()->TrackScene);
    }
    static bool IsBackInHub() { return Frontend::Exists(); }
    // The condition is tested before a frame is run, so one that already holds costs no frame. It
    // is asked once more at the end, so the last frame counts too; a condition must therefore bear
    // being asked again after it came true.
    static bool RunUntil(const std::function<bool()>& isDone, int frames = 6000) {
        for (; frames > 0 && !isDone(); --frames) App::RunFrame();
        return isDone();
    }
    // Gives an empty name both without a controller and with one that has no event yet. Waiting
    // for a name that isn't empty thus means waiting until the race is really set up.
    static std::string RaceOnTrack() {
        const auto race = RaceController::Get();
        return race && race->RaceEvent ? race->RaceEvent->Name : "";
    }
    int Reports(const std::string& name) const { return m_analytics.Count(name); }

    // As a member it is constructed before SetUp, so it is there before the game starts.
    RecordedAnalytics m_analytics;
};

TEST_F(FirstRaces, AreRewardedAndLeadToTheHub) {
    Arrive();
    EXPECT_EQ(RaceController::Get()->OpponentCars.size(), 7u);
    ASSERT_TRUE(RunUntil([] { return RaceController::Get()->RacePlayerFinishPosition > 0; }));
    ASSERT_TRUE(RaceController::Get()->RaceWon);

    // The flag is only ever switched on: with a plain assignment, the next event of another kind
    // would wipe out the one that was waited for.
    bool isRewarded = false;
    const auto note = [&](const EventCode& code, const Value&) {
        isRewarded |= code.ToString() == "GameEventCode.RaceEnd_ReceivedRewardsBreakdown";
    };
    const auto token = EventRouter::Global().Subscribe<GameEventCode>(EventHandler(note));
    ASSERT_TRUE(RunUntil([&] { return isRewarded; }));
    RaceController::Get()->PerformRaceExitSceneChange();  // "Next"
    EXPECT_TRUE(RunUntil(IsBackInHub));
}

TEST_F(FirstRaces, CarsRaceAtTheDevicesLevelsAndThePlayersInHisPaint) {
    Arrive();
    // The paint is put on before the races are loaded, so the check further down shows that a
    // newly built car takes it over.
    const auto look = Game::CarCustomisations().GetCustomisation(Game::UserCarManager()->SelectedUserCar());
    look->SetBodyPaint(Game::CarCustomisations()
                           .GetAvailableOptions(Game::UserCarManager()->SelectedUserCar())
                           ->m_body_paints.RecordsForPaintCategory(PaintCategory::Foil)
                           .at(0));
    const DeviceQuality::Quality before = DeviceQuality::GetQuality();
    using enum DeviceQuality::Quality;
    // The text is the player's level, a space, then one digit per opponent in their order. "1
    // 2212222" means the player at 1, the third opponent at 1 and the other six at 2.
    for (const auto& [quality, levels] : {std::pair(Medium, "1 2212222"), std::pair(VeryHigh, "0 0000000")}) {
        DeviceQuality::SetQuality(quality);
        // The reference turns false once the old controller is destroyed. Without waiting for
        // that, RaceOnTrack would still answer with the old race, since the same payload is
        // entered again and the name doesn't change.
        const Ref<RaceController> last = RaceController::Get();
        Enter(RaceController::RaceEventPayload());
        ASSERT_TRUE(RunUntil([&] { return !last && !RaceOnTrack().empty(); }));
        const RaceController& race = *RaceController::Get();
        std::string seen = Format("{0} ", race.PlayerCar->Visuals->Lod);
        for (const Ref<CarController>& car : race.OpponentCars) seen += std::to_string(car->Visuals->Lod);
        EXPECT_EQ(seen, levels) << "the third is the rival";
        EXPECT_NE(race.PlayerCar->Visuals->Variant->DefaultColorProperties.Name, "Factory");
    }
    // The quality is set through a static call and isn't tied to a scene, so the level found at
    // the start is put back.
    DeviceQuality::SetQuality(before);
}

TEST_F(FirstRaces, TheTutorialLeadsToTheHubAndTellsTheBackendNothing) {
    Arrive();
    Enter(RaceEventPayload::ForRace("Road D Tutorial"));
    ASSERT_TRUE(RunUntil([] { return RaceOnTrack() == "Road D Tutorial"; }));
    EXPECT_EQ(Scenes::Current(), "BeachCoast_Day");
    // The first race has left its own reports; from here on the counts belong to the tutorial.
    m_analytics.Clear();
    int requests = 0;
    const auto token = EventRouter::Global().Subscribe<GameEventCode>(
        EventHandler([&](const EventCode& code, const Value& path) {
            // The code is compared first, so the payload is read as text just for request events.
            // The result adds 0 or 1 to the count.
            requests += code.ToString() == "GameEventCode.Network_RequestStarted" &&
                        path.As<std::string>().find("race") != std::string::npos;
        }));
    // Completion is the moment to count: by then a result would have had its chance to be sent.
    ASSERT_TRUE(RunUntil([&] { return Reports("Race.Complete") > 0; }));
    EXPECT_EQ(requests, 0);
    EXPECT_EQ(Reports("Race.Midpoint"), 1);
    EXPECT_EQ(Reports("Race.Boost"), 1);
    EXPECT_TRUE(RunUntil(IsBackInHub));
}

TEST_F(FirstRaces, PassThePlacesOfTheirLessons) {
    std::string lessons;
    const auto token = EventRouter::Global().Subscribe<GameUIEventCode>(
        EventHandler([&](const EventCode& code, const Value&) {
            // An overlay that is announced several times in a row adds its word once. Lessons that
            // alternate would still show up as separate words, so the text keeps their order.
            if (code == GameUIEventCode::FTUE_ShowBoostOverlay && !lessons.ends_with("boost "))
                lessons += "boost ";
            if (code == GameUIEventCode::FTUE_ShowDriftOverlay && !lessons.ends_with("drift "))
                lessons += "drift ";
        }));
    const auto hasLearnt = [](FTUEStep step) {
        return Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, step);
    };
    Arrive();
    EXPECT_FALSE(hasLearnt(FTUEStep::DriftingTutorial));
    ASSERT_TRUE(RunUntil([&] { return hasLearnt(FTUEStep::DriftingTutorial); }));
    // Reads the lessons so far and empties the text in one go, so that the second half of the test
    // starts with a clean record.
    EXPECT_EQ(std::exchange(lessons, ""), "drift ");
    // The step is completed during the race, not by its end.
    EXPECT_EQ(RaceController::Get()->PlayerCar->RaceState, CarController::eRaceState::Racing);

    // With the steps still marked as completed, the tutorial would have nothing left to teach.
    Game::FTUEManager()->DeleteProgress();
    Enter(RaceEventPayload::ForRace("Road D Tutorial"));
    ASSERT_TRUE(RunUntil([&] { return !lessons.empty(); }));
    EXPECT_EQ(lessons, "boost ");
    EXPECT_EQ(RaceOnTrack(), "Road D Tutorial");
}

TEST_F(FirstRaces, AnswerTheThumbsFromTheStartToASecondTry) {
    using View = ChaseCam::RaceCameraView;
    // The condition is never true, so this runs exactly the given number of frames, which gives
    // the game time to react to the touch.
    const auto play = [](const std::string& script, int frames = 20) {
        InputScript::Play(script, "");
        RunUntil([] { return false; }, frames);
    };
    const auto tap = [&](const std::string& path) { play("- {tap: /Game/ScreenManager/" + path + "}"); };
    Arrive();
    const Ref<RaceController> race = RaceController::Get();
    // The buttons are tried after the drift lesson, so that the lesson and the touches don't get
    // in each other's way.
    ASSERT_TRUE(RunUntil([] {
        return Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::DriftingTutorial);
    }));
    // A positive product means less than 90 degrees between the camera's direction and the car's,
    // so the test doesn't depend on the camera's exact angle.
    const auto looksAhead = [&] {
        return Dot(Camera::Main()->GetNode()->Forward(), race->PlayerCar->GetNode()->Forward()) > 0;
    };
    // A press stays down until the release below; the view must hold for as long as the thumb
    // does.
    play("- {press: /Game/ScreenManager/HUD/MiddleLeft/LookBack/Button}");
    EXPECT_FALSE(looksAhead());
    play("- {release: true}");
    EXPECT_TRUE(looksAhead());
    // The list is in the order in which the taps step through the views, so it can't be
    // rearranged.
    for (const View view : {View::Bonnet, View::Grill, View::Chase}) {
        tap("HUD/ChangeCamera");
        EXPECT_EQ(race->RaceCameras->ChaseCam()->CurrentRaceCameraView(), view);
    }

    tap("HUD/Pause");
    EXPECT_TRUE(Game::IsGamePaused());
    tap("PauseRacePopup/Restart");
    // The reference taken before the restart is still used here: the same controller starts over
    // and counts it, instead of a new one taking its place.
    ASSERT_TRUE(RunUntil([&] { return race->Restarts == 1; }));
    ASSERT_TRUE(RunUntil([&] { return race->RacePlayerFinishPosition > 0; }));
    EXPECT_FALSE(Camera::Main()->m_isCovered);
    EXPECT_EQ(Reports("Race.Pause"), 1);
}

TEST_F(FirstRaces, AMissingTrackIsReportedOnceAndLeadsToTheHub) {
    Arrive();
    const CaughtLog log;
    const Shared<RaceEventPayload> payload = RaceEventPayload::ForRace("Road D Ladder 2");
    // The layout is swapped on the race event itself rather than on the payload, so the true name
    // is kept and put back at the end.
    const std::string layout = std::exchange(payload->RaceEvent()->TrackPrefab, "Nowhere");
    Enter(payload);
    EXPECT_TRUE(RunUntil(IsBackInHub));
    EXPECT_EQ(Reports("Error.RaceLoad"), 1);
    payload->RaceEvent()->TrackPrefab = layout;
}

TEST_F(FirstRaces, OnlyARunningEventGetsTheResult) {
    Arrive();
    const DateTime now = Game::ServerUtcDateTime();
    struct Case {
        const char* name;
        std::optional<DateTime> end;
        bool isReported;
    };
    // One event ended a second ago, one has an hour left, and the one without an end is withdrawn
    // before the race is over.
    const Case cases[] = {
        {"over", now.AddSeconds(-1), false}, {"running", now.AddSeconds(3600), true}, {"gone", {}, false}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // A case may end in the hub, where there is no race left to finish, so the next one needs
        // a new race.
        if (IsBackInHub()) Arrive();
        EventRouter::Route(GameEventCode::Race_Started, nullptr);
        const auto event = Make<PvGEvent>();
        event->id = Guid::Random();
        event->name = "Night Run";
        event->tier = 1;
        event->slotIndex = MapSlotIndex::PvG1;
        event->endDate = c.end.value_or(now);
        const auto entry = Make<PvGEventPlayerData>();
        entry->eventId = event->id;
        // The player's entry and the event are tied by the event's id, which is new for each case,
        // so an earlier case can't answer for a later one.
        EventRouter::Route(GameEventCode::Network_ReceivedPVGEventsPlayerData,
                           List<Shared<PvGEventPlayerData>>{entry});
        EventRouter::Route(GameEventCode::Network_ReceivedPVGEvents, List<Shared<PvGEvent>>{event});
        const auto payload =
            Make<RaceEventPayload>(CarClass::Road, 1, RaceEventType::PvG, MapSlotIndex::PvG1, event->id,
                                   nullptr, 0, RaceEventOpenContext::WorldMap, false);
        payload->NetworkRaceToken = Guid::Random();
        RaceController::SetRaceEventPayload(payload);
        // The event was known when the payload was made; the empty list takes it away afterwards,
        // as if it had vanished during the race.
        if (!c.end)
            EventRouter::Route(GameEventCode::Network_ReceivedPVGEvents, List<Shared<PvGEvent>>::New());

        bool isAnnouncedAsEnded = false;
        const auto ending = EventRouter::Global().Subscribe(
            [&](const EventCode&) { isAnnouncedAsEnded = true; }, {GameEventCode::PVG_EventEnded});
        bool isReported = false;
        const auto result = EventRouter::Global().Subscribe<VantorUIEventCode>(
            [&](const EventCode& code, const Value& screen) {
                if (code == EventCode(VantorUIEventCode::GoToScreen) &&
                    screen.If<ScreenNames>() == ScreenNames::ResultScreen)
                    isReported = true;
            });
        RaceController::Get()->PerformRaceEndedSceneChange();
        EXPECT_TRUE(RunUntil([&] {
            // The condition closes the message each time it is asked, because an open message
            // would wait for a tap that nobody gives here.
            EventRouter::Route(VantorUIEventCode::ClosePopup, PopupNames::MessagePopup);  // that it is over
            return isReported || IsBackInHub();
        }));
        EXPECT_EQ(isReported, c.isReported);
        // Expected to be true for "over" alone: "running" is reported instead, and "gone" has no
        // end that could be announced.
        EXPECT_EQ(isAnnouncedAsEnded, c.end && !c.isReported) << "without results, events go on at once";
    }
}

TEST_F(FirstRaces, TheTrackPageLeadsOntoAnyTrack) {
    Arrive();
    {
        const OpenDeveloperPage page("Tracks");
        page.Unfold("BeachCoast_Day", "Tier1_1_CliffBeach");
        page.Press("Tier1_1_CliffBeach");
    }
    // The test race has a name of its own, so the old race can't be mistaken for it and needn't be
    // waited out.
    ASSERT_TRUE(RunUntil([] { return RaceOnTrack() == "TestRaceEmpty"; }));
    const Ref<RaceController> race = RaceController::Get();
    EXPECT_TRUE(race->OpponentCars.empty());
    EXPECT_EQ(race->PlayerCar->CarData->ModelName, "Halden_Coupe_1_Star");
    // No input is given, so the car must pull away by itself within 300 frames.
    EXPECT_TRUE(RunUntil([&] { return race->PlayerCar->SpeedMPH > 50; }, 300));
    EXPECT_EQ(Reports("Race.Quit"), 1);
}

TEST_F(FirstRaces, ATrackSceneThatIsOpenedDirectlyStartsTheGame) {
    for (const std::string& scene : Resources::Names("scenes")) {
        const std::vector<std::string> layouts = TrackSceneNames::TrackPrefabNames(scene);
        if (layouts.empty()) continue;
        SCOPED_TRACE(scene);
        // Called by hand so that each scene meets a game that hasn't started, with a new folder.
        // The first call undoes the framework's SetUp, and the framework's TearDown follows the
        // last scene.
        TearDown();
        SetUp();
        Scenes::Load(scene);
        ASSERT_TRUE(RunUntil([] { return Game::Exists() && Game::BootStage() == BootStageType::Done; }));
        {
            const OpenDeveloperPage page("Tracks");
            page.Unfold(scene, layouts[0]);
            page.Press(layouts[0]);
        }
        EXPECT_TRUE(RunUntil([] { return RaceOnTrack() == "TestRaceEmpty"; }));
    }
}

// ---------------------------------------------------------------- races of live events

class EventRaces : public FirstRaces {
protected:
    // Of the road's first tier, and open for entries.
    template <class Event>
    static Shared<Event> OpenEvent(const IRaceEventManager& events) {
        // Takes the first event that fits. Being in its time window isn't enough, as registration
        // may close earlier than the event.
        for (const Shared<EventBase>& event : events.AllEvents())
            if (event->carClass == CarClass::Road && event->tier == 1 && events.IsInTimeWindow(event) &&
                Game::ServerUtcDateTime() <= event->registrationEndDateTime)
                return event.As<Event>();
        // A fatal assertion can't be used in a function that returns a value, so the failure is
        // noted and null returned.
        ADD_FAILURE() << "no event is open";
        return nullptr;
    }
    // To be called after a request was sent: with nothing under way it returns at once. The wait
    // ends with a failure too, so the answer itself is asked for separately.
    static bool IsAnswered(const IRaceEventManager& events) {
        RunUntil([&] { return !events.WaitingForNetworkResponse(); });
        return events.ReceivedNetworkResponse();
    }
    static Shared<RaceEventPayload> PayloadOf(const EventBase& event, RaceEventType kind) {
        return Make<RaceEventPayload>(event.carClass, event.tier, kind, event.slotIndex, event.id, nullptr, 0,
                                      RaceEventOpenContext::WorldMap, false);
    }
    // Until the backend has the result.
    static void Race(
        const IRaceEventManager& events, const std::function<void()>& load = [] {
            // The usual way in reads the scene from the current payload, which must be set before
            // Race is called.
            Scenes::Load(RaceController::RaceEventPayload()->RaceEvent()->TrackScene);
        }) {
        const Ref<RaceController> last = RaceController::Get();
        load();
        ASSERT_TRUE(RunUntil([&] { return !last && !RaceOnTrack().empty(); }));
        // Twice the usual number of frames, as a whole race has to fit in.
        ASSERT_TRUE(RunUntil([] { return RaceController::Get()->RacePlayerFinishPosition > 0; }, 12000));
        ASSERT_TRUE(RunUntil([&] { return events.ReceivedNetworkResponse(); }));
    }
    static Shared<UserCar> Car() { return Game::UserCarManager()->SelectedUserCar(); }

    // Constructed before SetUp like the other members, so the day is settled before the game
    // starts.
    const UsualDay m_day;  // its events admit the first car
};

TEST_F(EventRaces, AGhostIsWorthTrophies) {
    Arrive();
    PVGEventManager& events = *Game::PVGEventManager();
    const auto event = OpenEvent<PvGEvent>(events);
    events.NetworkRegister(event, Car());
    ASSERT_TRUE(IsAnswered(events));

    Shared<PVGMatchmakeSucessData> offer;
    const auto hears = EventRouter::Global().Subscribe(
        [&](const Value& payload) { offer = payload.As<Shared<PVGMatchmakeSucessData>>(); },
        {GameEventCode::PVG_MatchmakeSuccess});
    // Registration, match and start build on each other, so each is sent after the one before has
    // been answered.
    events.NetworkMatchmake(event, Car());
    ASSERT_TRUE(IsAnswered(events));
    ASSERT_EQ(offer->m_race_opponents.Count(), PVGEventManager::kNumOpponents);
    const auto rival = offer->m_race_opponents[0];
    events.NetworkRaceStart(event, rival);
    // The opponent is known from the match, but his ghost arrives separately and must be there
    // before the race is loaded.
    ASSERT_TRUE(RunUntil([&] { return rival->m_ghostConfig.has_value(); }));

    const auto payload = PayloadOf(*event, RaceEventType::PvG);
    payload->NetworkRaceToken = offer->m_race_token;
    events.SetRaceStartData(event, rival, payload);
    Race(events);
    const auto entry = events.PlayerDataForEvent(event);
    // The test doesn't need a win. As this is the first race in the event, the total equals what
    // the rival was worth for the outcome that came about.
    EXPECT_EQ(entry->eventTrophies, RaceController::Get()->RaceWon
                                        ? rival->m_opponent->playerTrophiesForWin
                                        : rival->m_opponent->playerTrophiesForLose);
    EXPECT_FALSE(entry->challengeInProgress);
    EXPECT_EQ(events.RaceHistoryForEvent(event).Count(), 1);
    EXPECT_EQ(events.GetPlayerLeaderboardEntry(event).position, entry->position);
}

TEST_F(EventRaces, AWinLeadsToTheNextRung) {
    Arrive();
    PVELadderManager& ladders = *Game::PVELadderManager();
    const auto ladder = OpenEvent<LadderEvent>(ladders);
    ladders.NetworkRegister(ladder, Car());
    ASSERT_TRUE(IsAnswered(ladders));
    const auto payload = PayloadOf(*ladder, RaceEventType::LiveLadder);
    RaceController::SetRaceEventPayload(payload);
    ladders.NetworkRaceStart(payload->TierEvent(), Car());
    ASSERT_TRUE(IsAnswered(ladders));
    Race(ladders);
    // Both outcomes are covered: after a win the payload already names rung 2 of the ladder, after
    // a loss still rung 1.
    const int rung = RaceController::Get()->RaceWon ? 1 : 0;
    EXPECT_EQ(ladders.PlayerDataForEvent(ladder)->rung, rung);
    EXPECT_TRUE(payload->RaceEvent()->Name.ends_with(Format("{0}/{1}", rung + 1, ladder->totalRungs)));
}

TEST_F(EventRaces, AMilestoneGoesOnWithItsNextLevel) {
    Arrive();
    MilestoneEventManager& milestones = *Game::MilestoneEventManager();
    const auto event = OpenEvent<MilestoneEvent>(milestones);
    milestones.NetworkRegister(event, Car());
    ASSERT_TRUE(IsAnswered(milestones));
    const auto payload = PayloadOf(*event, RaceEventType::Milestone);
    milestones.NetworkStartRace(event, Car(), payload, false);
    ASSERT_TRUE(IsAnswered(milestones));
    ASSERT_TRUE(payload->MilestoneEventRaceOpponentData);
    // The manager loads this race itself, so it takes the place of the usual loading step; the
    // waits around it stay the same.
    Race(milestones, [&] { milestones.StartRace(event->id, payload); });
    const int32_t number = RaceController::Get()->RaceWon ? 2 : 1;
    EXPECT_EQ(MilestoneEventManager::GetCurrentRaceNumber(event, milestones.GetPlayerData(event)), number);
}

}  // namespace
}  // namespace torvex::game
