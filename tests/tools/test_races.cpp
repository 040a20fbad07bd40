// The races of developers: how they are set up, which one runs, and what they measure.
#include "core/enum_utils.h"
#include "core/files.h"
#include "engine/app/app.h"
#include "engine/object/scene.h"
#include "engine/render/material.h"
#include "engine/store/data_folder.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/driving/cars.h"
#include "game/race/race.h"
#include "game/tracks/collision_layers.h"
#include "platform/fresh_device.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "tools/solo_race.h"
#include "tools/test_races/car_resolver_race_controller.h"
#include "tools/test_races/choices.h"
#include "tools/test_races/ghost_viewer_controller.h"
#include "tools/test_races/pvg_test_race_controller.h"
#include "tools/test_races/repeated_test_race_controller.h"
#include "tools/test_races/straight_road_test.h"
#include "tools/test_races/test_race_controller.h"
#include "tools/test_races/test_scenes.h"

namespace torvex::game {
namespace {

// The car that most tests here drive. Its model name is part of the expected file names and of the
// rows read from the results, so another car here means other texts there.
Shared<CarData> Coupe() { return CarDatabase::GetByModel("Halden_Coupe_1_Star"); }

// Walks through the setters in turn and lists the filled slots after each. A new race empties the
// slots of the others, with one exception that the test pins down: the resolver leaves a waiting
// pvg race where it is.
TEST(TestRaces, TheNextRaceReplacesTheOneThatWaited) {
    // The names come in the order of these checks, not in the order of setting, and each brings a
    // space. That is why the resolver, set after the pvg race, still stands before it in "resolver
    // pvg ".
    const auto waiting = [] {
        std::string slots;
        if (RaceController::RaceEventPayload()) slots += "race ";
        if (TestRaceController::TestRacePayload()) slots += "test ";
        if (RepeatedTestRaceController::RepeatedTestRacePayload()) slots += "repeated ";
        if (CarResolverRaceController::CarResolverTestRacePayload()) slots += "resolver ";
        if (GhostViewerController::GhostViewerPayload()) slots += "viewer ";
        if (PvGTestRaceController::PvGTestRacePayload()) slots += "pvg ";
        return slots;
    };
    // One payload serves three controllers, so what differs between the steps is the slot it lies
    // in.
    const auto test = Make<TestRacePayload>();
    RaceController::SetRaceEventPayload(Make<RaceEventPayload>());
    EXPECT_EQ(waiting(), "race ");
    RepeatedTestRaceController::SetRepeatedTestRacePayload(test);
    EXPECT_EQ(waiting(), "repeated ");
    TestRaceController::SetTestRacePayload(test);
    EXPECT_EQ(waiting(), "test ");
    // This slot is empty by now, as the test race took its place. Setting null must not clear the
    // neighbours as a real payload does.
    RepeatedTestRaceController::SetRepeatedTestRacePayload(nullptr);
    EXPECT_EQ(waiting(), "test ") << "asking for none";
    PvGTestRaceController::SetPvGTestRacePayload(Make<PvGTestRacePayload>());
    EXPECT_EQ(waiting(), "pvg ");
    CarResolverRaceController::SetCarResolverRepeatedTestRacePayload(test);
    EXPECT_EQ(waiting(), "resolver pvg ");
    GhostViewerController::SetGhostViewerPayload(Make<GhostViewerPayload>());
    EXPECT_EQ(waiting(), "viewer ");
    RaceController::SetRaceEventPayload(Make<RaceEventPayload>());
    EXPECT_EQ(waiting(), "race ");
    // The slots are static and outlive the test, so the last one filled is emptied by hand.
    RaceController::SetRaceEventPayload(nullptr);
}

// The payload names a track that doesn't exist. The race then has to give up by itself and route
// GoToScreen, and the handler notes which scene is to follow.
TEST(TestRaces, ARaceThatCantLoadLeadsBackToItsTool) {
    const CaughtLog log;
    std::string way;
    const auto hears = EventRouter::Global().Subscribe(
        EventHandler([&](const Value& payload) {
            // The event's value may have another shape. Anything but a list whose second entry is
            // a SplashScreenData adds nothing, so such an event neither breaks the test nor ends
            // the wait below.
            const auto list = payload.If<List<Value>>();
            const auto data =
                list && list->Count() > 1 ? (*list)[1].If<Shared<SplashScreenData>>() : std::nullopt;
            if (data && *data) way += (*data)->m_sceneToFollow + " ";
        }),
        std::vector<EventCode>{VantorUIEventCode::GoToScreen});
    const auto viewed = Make<GhostViewerPayload>();
    viewed->TrackPrefab = "NoSuchTrack";
    GhostViewerController::SetGhostViewerPayload(viewed);
    Node::Make("Race")->Add<Race>();
    // Ends with the first frame that brings an answer, or after 100 frames. Two answers in that
    // frame would both be in the text and fail the comparison.
    for (int frame = 0; frame < 100 && way.empty(); ++frame) App::RunFrame();
    EXPECT_EQ(way, "GhostViewer ");
    GhostViewerController::SetGhostViewerPayload(nullptr);
    EndScene();
}

TEST(TestRaces, TheResultsAreNamedAfterTheSetup) {
    struct Case {
        const char* name;
        void (*choose)(TestRacePayload&);
        const char* file;  // without the date
    };
    // A name is made of the car, the track, its prefab, the upgrade levels and then the switches
    // that matter. Levels are written one higher than they are stored, with nothing between them:
    // six zeros give 111111, and Tyres at 9 turns the last 1 into 10, hence 1111110.
    const Case cases[] = {
        {"a computer alone", [](TestRacePayload&) {}, "Halden_Coupe_1_Star_OffRoad_Ford_111111"},
        {"a player's drivers don't matter",
         [](TestRacePayload& test) {
             test.PlayerControlled = true;
             test.AIParamsName = "Rookie";
         },
         "Halden_Coupe_1_Star_OffRoad_Ford_111111_PC"},
        {"his opponent's do",
         [](TestRacePayload& test) {
             // GhostMode is on as well, yet the name has no GHOST: the duel goes first. The
             // driver's name appears here, though it didn't in the case above, because now a
             // computer drives against the player.
             test.PlayerControlled = test.OneVersusOne = test.GhostMode = test.UseFastestRacingLine = true;
             test.AIParamsName = "Rookie";
         },
         "Halden_Coupe_1_Star_OffRoad_Ford_111111_PC_1V1_FASTLINE_Rookie"},
        {"a ghost, and a high level",
         [](TestRacePayload& test) {
             test.GhostMode = true;
             test.SetGhostCarData(Coupe());
             test.CarDebugUpgradeLevels.SetUpgradeLevel(CarUpgradeType::Tyres, 9);
         },
         "Halden_Coupe_1_Star_OffRoad_Ford_1111110_GHOST_Halden_Coupe_1_Star_1_STAR"},
        {"a race of the tables",
         [](TestRacePayload& test) {
             // A race of the tables takes the place of both the track and its prefab in the name.
             test.RaceEventData = RaceEventsDatabase::GetRaceEventByName("Road D Ladder 1");
         },
         "Halden_Coupe_1_Star_RACEEVENT_Road D Ladder 1_111111"},
        {"no car", [](TestRacePayload& test) { test.SetCarData(nullptr); }, "_OffRoad_Ford_111111"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Each case starts from a new payload with car and track set, and changes it afterwards.
        // So the last case can take the car away again.
        TestRacePayload test;
        test.SetCarData(Coupe());
        test.TrackName = "OffRoad";
        test.TrackPrefab = "Ford";
        c.choose(test);
        test.UpdateStatsSavePath();
        // Only the length of this sample counts: 24 characters for the separator, date, time and
        // extension. Cutting them off leaves the part that doesn't change from run to run.
        constexpr size_t kDate = std::string_view("_03-03-2024-14-05-09.csv").size();
        EXPECT_EQ(test.SavePath.substr(0, test.SavePath.size() - kDate), c.file);
        EXPECT_TRUE(test.SavePath.ends_with(".csv"));
    }
}

// Upgrade levels and augments live in one object but follow different rules: levels outlast a new
// Setup, augments don't, and an augment is taken only for a slot that exists.
TEST(TestRaces, AugmentsFitTheSlotsOfTheCarsTier) {
    CarDebugUpgradeLevels levels;
    const auto augment = CarUpgradesDatabase::GetAugments(CarUpgradeType::Intake, Manufacturer::None).First();
    levels.SetAugmentLevel(CarUpgradeType::Intake, 0, augment);
    EXPECT_EQ(levels.GetAugmentLevel(CarUpgradeType::Intake, 0), -1) << "no car, no slot";

    levels.Setup(Coupe());
    // Levels count from 0, so the highest is one less than their number. It must come out as a
    // percentage of 1 below.
    levels.SetUpgradeLevel(CarUpgradeType::Intake, levels.TierUpgrades()->NumLevels(1) - 1);
    levels.SetAugmentLevel(CarUpgradeType::Intake, 0, augment);
    // Slots count from 0 too, so the amount itself is the first index past the end. Were this
    // augment taken, the list below would hold two ids and the sums would no longer be those of
    // one augment.
    levels.SetAugmentLevel(CarUpgradeType::Intake, levels.GetAugmentSlotAmount(CarUpgradeType::Intake),
                           augment);
    EXPECT_EQ(levels.GetUpgradePercent(CarUpgradeType::Intake), 1);
    EXPECT_EQ(levels.GetAugmentIds(), std::vector{augment->id});
    EXPECT_EQ(levels.GetAugmentTotalPP(), augment->pp);
    EXPECT_EQ(levels.GetTorqueAugmentsBonus(), augment->torque);

    // The same model again is enough to empty the augment slots.
    levels.Setup(Coupe());
    EXPECT_EQ(levels.GetUpgradePercent(CarUpgradeType::Intake), 1) << "another car keeps the levels";
    EXPECT_TRUE(levels.GetAugmentIds().empty());
}

// ---------------------------------------------------------------- on the track

class TestRacesOnTrack : public FreshDevice {
protected:
    // Boots the game as a routine on a node of its own and runs frames until the last stage is
    // done. If that fails, the assertion ends SetUp and googletest skips the test's body.
    void SetUp() override {
        Node::Make("Boot")->Add<RoutineHost>()->Start(TestSceneRoot::Boot());
        ASSERT_TRUE(RunUntil([] { return Game::Exists() && Game::BootStage() == BootStageType::Done; }));
    }
    // Payload slots belong to the controller classes and not to the scene, so EndScene can't be
    // relied on for them. A race left waiting would still be there when the next test loads a
    // track.
    void TearDown() override {
        RaceController::SetRaceEventPayload(Make<RaceEventPayload>());  // empties the other slots
        RaceController::SetRaceEventPayload(nullptr);
        EndScene();
    }
    // Counts frames, not seconds, and returns false when they run out. The condition is asked
    // before each frame, so one that holds already costs no frame. It is asked once more at the
    // end and must give the same answer twice.
    static bool RunUntil(const std::function<bool()>& isDone, int frames = 60000) {
        for (; frames > 0 && !isDone(); --frames) App::RunFrame();
        return isDone();
    }
    // The kinds of payload are set up alike through these two fields. TrackName is also the name
    // of the scene that the tests load and wait for.
    template <class Payload>
    static Shared<Payload> OnTrack() {
        const auto payload = Make<Payload>();
        payload->TrackName = "BeachCoast_Day";
        payload->TrackPrefab = "Tier1_1_CliffBeach";
        return payload;
    }
};

// One payload leads to a whole series: the car is driven once per upgrade level, each drive adds a
// row to the file, and the tool's own scene comes back at the end. The series is run at two speeds
// and the files are compared.
TEST_F(TestRacesOnTrack, EachUpgradeLevelIsMeasuredOnceAndAtAnySpeed) {
    const auto measure = [](float timeScale) {
        const auto test = OnTrack<TestRacePayload>();
        test->SetCarData(Coupe());
        test->UseFastestRacingLine = true;
        // The speed is part of the name, so the second series can't be mistaken for the first.
        test->SavePath = Format("results{0}.csv", timeScale);
        RepeatedTestRaceController::SetRepeatedTestRacePayload(test);
        RepeatedTestRaceController::UnattendedTimeScale = timeScale;
        Scenes::Load(test->TrackName);
        // The second series starts in the scene in which the first one ended. Without this wait
        // for the track, the next wait could be over at once.
        EXPECT_TRUE(RunUntil([&] { return Scenes::Current() == test->TrackName; }));
        EXPECT_TRUE(RunUntil([] { return Scenes::Current() == "RepeatedTestRace"; }));
        // The scale is static, so it is put back before anything else runs.
        RepeatedTestRaceController::UnattendedTimeScale = 1;
        return ReadFile(DataFolder() + "/" + test->SavePath).value_or("");
    };
    const std::string measured = measure(1);
    // Whole texts are compared, so a time that differs in its last digit fails. The simulation may
    // not depend on how fast it is run.
    EXPECT_EQ(measure(10), measured) << "to the last digit";

    std::istringstream results(measured);
    std::vector<float> times;
    for (std::string line; std::getline(results, line);) {
        float percent = 0, time = 0;
        // sscanf returns how many numbers it read. Two means that car, track and prefab matched
        // and both numbers followed; further columns are left alone.
        ASSERT_EQ(std::sscanf(line.c_str(), "Halden_Coupe_1_Star,BeachCoast_Day,Tier1_1_CliffBeach,%f,%f,",
                              &percent, &time),
                  2)
            << line;
        // The size before the push is the row's index. Four levels give 0, 0.333, 0.667 and 1.
        EXPECT_NEAR(percent, static_cast<float>(times.size()) / 3, 0.001f);
        times.push_back(time);
    }
    ASSERT_EQ(times.size(), 4u);
    EXPECT_LT(times.back(), times.front() - 1) << "upgrades make it faster";
    // A floor that a race which ended right away would not reach.
    EXPECT_GT(times.back(), 20);
}

TEST_F(TestRacesOnTrack, ASilentRunLeavesTheSwitchesOn) {
    AudioManager::Mute();
    EXPECT_FALSE(AudioManager::IsSfxEnabled() || AudioManager::IsMusicEnabled());
    // The default is 1, so a key that was never written passes too. A stored 0 fails: muting must
    // not be saved as the player's own choice.
    for (const char* key : {"sfx_e", "race_e", "music_e", "engine_e"})
        EXPECT_EQ(VantorPlayerPrefs::GetInt(key, 1), 1) << key;
}

TEST_F(TestRacesOnTrack, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const auto test = OnTrack<TestRacePayload>();
    test->SetCarData(Coupe());
    // Starts after SetUp has booted the game, so the figure covers loading the track and starting
    // the race, but not the boot.
    const Stopwatch start;
    TestRaceChoices::StartRace(test, ScreenNames::TestRaceScreen);
    ASSERT_TRUE(
        RunUntil([] { return RaceController::Exists() && RaceController::Get()->RaceStartTime > 0; }));
    std::printf("from the race button to the first driven frame %.1f s   (aim: 2 s)\n", start.Seconds());
}

// Starts a race for each case and lists the engine upgrades of the cars that came. The text shows
// their number as well: "1 " is one car with the full upgrade, "0 0 " two without any, and an
// empty text nobody.
TEST_F(TestRacesOnTrack, OpponentsComeAsChosen) {
    struct Case {
        const char* name;
        void (*choose)(TestRacePayload&);
        const char* opponents;  // the engine's upgrade of each
    };
    const Case cases[] = {
        {"nobody", [](TestRacePayload& test) { test.RaceOpponents = {}; }, ""},
        {"one of the same tier, fully upgraded", [](TestRacePayload& test) { test.OneVersusOne = true; },
         "1 "},
        {"a duel comes before a ghost",
         [](TestRacePayload& test) { test.OneVersusOne = test.GhostMode = test.MatchPlayerUpgrades = true; },
         "0 "},
        {"a ghost with upgrades of its own",
         [](TestRacePayload& test) {
             test.GhostMode = true;
             // With matching off, the ghost's own levels count instead of the player's. Level 3 is
             // the highest of four, hence 1.
             test.GhostModeMatchUpgrades = false;
             test.SetGhostCarData(Coupe());
             test.CarDebugGhostUpgradeLevels.SetUpgradeLevel(CarUpgradeType::Engine, 3);
         },
         "1 "},
        {"a field of two",
         [](TestRacePayload& test) {
             test.FullRace = test.MatchPlayerUpgrades = true;
             // Places 1 and 4 are filled and the others left out. The gaps bring no cars, so two
             // opponents come.
             for (const int place : {1, 4}) {
                 test.RaceOpponents[place] = Make<TestRacePayload::OpponentData>();
                 test.RaceOpponents[place]->CarData = CarDatabase::GetByModel("Halden_Coupe_3_Star");
                 test.RaceOpponents[place]->CarVariant = CarVariant::Load("Halden_Coupe__Rival1");
                 test.RaceOpponents[place]->GridSlot = place;
             }
         },
         "0 0 "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto test = OnTrack<TestRacePayload>();
        test->SetCarData(Coupe());
        c.choose(*test);
        // The slot is filled before the track is loaded, as the scene finds its race there.
        TestRaceController::SetTestRacePayload(test);
        // This reference turns null when the last case's controller is gone. Waiting for that
        // keeps the test from reading the opponents of the race before; in the first case it may
        // be null from the start.
        const Ref<RaceController> last = RaceController::Get();
        Scenes::Load(test->TrackName);
        ASSERT_TRUE(
            RunUntil([&] { return !last && RaceController::Exists() && RaceController::Get()->PlayerCar; }));
        std::string opponents;
        for (const Ref<CarController>& car : RaceController::Get()->OpponentCars) {
            EXPECT_EQ(car->CarData->Tier, 1);
            if (test->FullRace) EXPECT_EQ(car->CarData->ModelName, "Halden_Coupe_3_Star");
            opponents += Format("{0} ", car->Upgrades().EngineUpgradePercent);
        }
        EXPECT_EQ(opponents, c.opponents);
    }
}

TEST_F(TestRacesOnTrack, WithoutAChoiceTheRaceBringsItsOwnField) {
    for (const char* chosen : {"Road D Ladder 1", "none"}) {
        SCOPED_TRACE(chosen);
        const auto test = OnTrack<TestRacePayload>();
        test->SetCarData(Coupe());
        // No event is called "none", so the second round has null here. The race then falls back
        // on the event TestRaceFullRace, which the check below looks up in the same way.
        test->RaceEventData = RaceEventsDatabase::GetRaceEventByName(chosen);
        test->FullRace = true;
        // Null means that nobody has chosen. An empty field, as in the test above, is a choice too
        // and brings no opponents.
        test->RaceOpponents = nullptr;
        TestRaceController::SetTestRacePayload(test);
        const Ref<RaceController> last = RaceController::Get();
        Scenes::Load(test->TrackName);
        ASSERT_TRUE(
            RunUntil([&] { return !last && RaceController::Exists() && RaceController::Get()->PlayerCar; }));
        const auto race = test->RaceEventData ? test->RaceEventData
                                              : RaceEventsDatabase::GetRaceEventByName("TestRaceFullRace");
        EXPECT_EQ(std::ssize(RaceController::Get()->OpponentCars), race->OpponentCarModels.Count());
        // Without this, an event with no opponents would pass as 0 equal to 0.
        EXPECT_GT(std::ssize(RaceController::Get()->OpponentCars), 0);
    }
}

// Takes one drive through three tools: a test race records it, a race of two cars drives against
// it, and the viewer shows it.
TEST_F(TestRacesOnTrack, ARecordedDriveIsComparedAndWatched) {
    const auto test = OnTrack<TestRacePayload>();
    test->SetCarData(Coupe());
    test->GhostMode = true;
    TestRaceController::SetTestRacePayload(test);
    Scenes::Load(test->TrackName);
    ASSERT_TRUE(RunUntil([] { return RaceController::Exists() && RaceController::Get()->RaceEndTime > 0; }));
    const Ref<CarController> recorded = RaceController::Get()->PlayerCar;
    // The ghost is made while the race's scene is still there. The shared pointer then keeps the
    // drive for the later races, when this car is gone.
    recorded->CreateGhost();
    const Shared<Ghost> drive = recorded->RecordedGhost();
    ASSERT_TRUE(drive);
    ASSERT_TRUE(RunUntil([] { return Scenes::Current() == "TestRace"; }));

    const auto pair = OnTrack<PvGTestRacePayload>();
    pair->SetCar(Coupe(), 0);
    pair->SetCar(Coupe(), 1);
    // Car 0 gets the highest level of each part and car 1 repeats the recorded drive, which was
    // made without upgrades. So car 0 has to win.
    for (const CarUpgradeType part : EnumUtils::GetValues<CarUpgradeType>())
        pair->CarDebugUpgradeLevels[0].SetUpgradeLevel(part, 3);
    pair->SetGhost(drive, 1);
    PvGTestRaceController::SetPvGTestRacePayload(pair);
    Scenes::Load(pair->TrackName);
    ASSERT_TRUE(RunUntil([] { return Scenes::Current() == "PvGTestRace"; }));
    EXPECT_NEAR(pair->LastTimes[1], test->LastTime, 0.2f) << "the ghost repeats its drive";
    EXPECT_LT(pair->LastTimes[0], pair->LastTimes[1]);
    EXPECT_GT(pair->LastTimesToSixty[0], 0);

    const auto viewed = OnTrack<GhostViewerPayload>();
    viewed->Ghost = drive;
    viewed->CarData = Coupe();
    GhostViewerController::SetGhostViewerPayload(viewed);
    Scenes::Load(viewed->TrackName);
    ASSERT_TRUE(
        RunUntil([] { return RaceController::Exists() && RaceController::Get()->RaceStartTime > 0; }));
    // The viewer has no driver of its own: the player's car replays the recording.
    EXPECT_TRUE(RaceController::Get()->PlayerCar->IsReplayingRealGhost);
    EXPECT_TRUE(RunUntil([] { return Scenes::Current() == "GhostViewer"; }));
}

// The same pair drives twice, and only the engine of car 1 differs. If the two touched, a faster
// car 1 would also change the time of car 0.
TEST_F(TestRacesOnTrack, AGhostHoldsNobodyUp) {
    const auto drive = [](int32_t ghostLevel) {
        const auto pair = OnTrack<PvGTestRacePayload>();
        for (const int car : {0, 1}) pair->SetCar(Coupe(), car);
        pair->CarDebugUpgradeLevels[1].SetUpgradeLevel(CarUpgradeType::Engine, ghostLevel);
        PvGTestRaceController::SetPvGTestRacePayload(pair);
        Scenes::Load(pair->TrackName);
        // The second drive starts from the scene in which the first ended, so the track has to be
        // seen before the end is waited for.
        EXPECT_TRUE(RunUntil([] { return Scenes::Current() == "BeachCoast_Day"; }));
        EXPECT_TRUE(RunUntil([] { return Scenes::Current() == "PvGTestRace"; }));
        return pair->LastTimes;
    };
    const auto equal = drive(0), faster = drive(1);
    // Keeps two equal times of nothing from passing as a result.
    EXPECT_GT(equal[0], 20);
    EXPECT_NEAR(equal[0], equal[1], 0.01f);
    EXPECT_LT(faster[1], equal[1]);
    EXPECT_NEAR(faster[0], equal[0], 0.01f);
}

TEST_F(TestRacesOnTrack, CarsThatAreMeasuredTogetherDriveAsIfAlone) {
    const auto drive = [](bool isAlone) {
        const SoloRace::Stage stage("Tier1_1_CliffBeach");
        App::RunFrame();
        const GhostConfig recording{GhostConfig::GhostMode::RecordGhostData};
        std::vector<Ref<CarController>> cars;
        // The slower car is lined up first. The measured one is then the last in both runs, and
        // cars.back() means the same car with and without company.
        if (!isAlone) cars.push_back(stage.race->LineUp(Coupe(), CarUpgrades::All(0), 30, recording));
        cars.push_back(stage.race->LineUp(Coupe(), CarUpgrades::All(1), 30, recording));
        stage.race->Start(stage.race->StartCars(cars));
        EXPECT_TRUE(RunUntil([&] { return cars.back()->Finished; }));
        return cars.back()->FinishTime;
    };
    EXPECT_NEAR(drive(false), drive(true), 0.01f);
}

// Drives the same straight on two surfaces and compares the times. An event changes the floor once
// the race has started.
TEST_F(TestRacesOnTrack, AMileOfMudTakesLonger) {
    constexpr int32_t kUnknownFloor = 7;
    const auto drive = [](int32_t surface) {
        Scenes::Load("StraightRoadTest");
        RunUntil([] { return RaceController::Exists() && RaceController::Get()->RaceStartTime > 0; });
        const Ref<MeshRenderer> road = First<StraightRoadTest>()->GetNode()->FindInChildren<MeshRenderer>();
        const Shared<Material> before = road->SharedMaterial(0);
        EventRouter::Route(GameUIEventCode::StraightRoadTest_SurfaceChanged, surface);
        EXPECT_EQ(road->GetNode()->Layer(), surface);
        // Road keeps the material it has, and so does a floor without one of its own. The layer is
        // changed in each case, as the check above shows.
        const bool isKnown = surface != CollisionLayers::kRoad && surface != kUnknownFloor;
        EXPECT_EQ(road->SharedMaterial(0) != before, isKnown);
        // Nobody waits for this race, so there is no time to return and the scene stays in the
        // middle of a drive. That is why this call comes last.
        if (surface == kUnknownFloor) return 0.0f;
        EXPECT_TRUE(RunUntil([] { return Scenes::Current() == "TestRace"; }));
        return TestRaceController::TestRacePayload()->LastTime;
    };
    const float onRoad = drive(CollisionLayers::kRoad), inMud = drive(CollisionLayers::kMud);
    EXPECT_GT(inMud, onRoad + 1);
    drive(kUnknownFloor);
}

}  // namespace
}  // namespace torvex::game
