// What is filmed in a race, and what the race waits for.
#include "core/events/game_event_codes.h"
#include "engine/app/app.h"
#include "engine/camera/camera_blender.h"
#include "game/cameras/post_effects_camera_controller.h"
#include "game/cameras/race_cameras.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_inputs_ai.h"
#include "game/cars/car_racing_spline_generator.h"
#include "game/cars/tilt_controls.h"
#include "game/driving/cars.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "tools/thumb_inputs.h"

namespace torvex::game {

// Stands in for the race controller with the scene change at the race's end emptied, so a test can
// finish a race and go on looking at the cameras in the same scene.
class FilmedRace : public RaceController {
    REGISTERED(FilmedRace)
public:
    void PerformRaceEndedSceneChange() override {}
};
DESCRIBE(FilmedRace, RaceController) {}

namespace {

class RaceFilms : public testing::Test {
protected:
    // The payload is static and outlives the scene, so it is cleared here. Otherwise the next test
    // would begin with this test's race.
    void TearDown() override {
        EndScene();
        RaceController::SetRaceEventPayload(nullptr);
    }
    // With changes to the rig's template.
    static Ref<Node> AddRig(const std::string& changes) {
        // The changes become further top-level lines of the YAML, so they must be whole entries
        // such as "set: {...}". An empty string leaves the template as it is.
        const std::string text = "node: Rig\ntemplate: RaceCameras\n" + changes;
        return Instantiate(*Template::FromYaml(ParseYaml(text, "Rig"), "Rig", LogContentError));
    }
    // From now on it is a developer's race with its films and one more wish.
    static void Simulate(TestRaceRules rules) {
        // The rules arrive by value, so a caller names only its own wish and its own struct stays
        // untouched.
        rules.ShowsStartFilm = true;
        RaceController::SetRaceEventPayload(nullptr);
        // This needs a race that exists already, so Start comes before Simulate. Start also sets a
        // payload, which is why it is cleared again above.
        RaceController::Get()->Test = rules;
    }
    // Ends the scene before it, so a test may call this twice and see what carries over from one
    // race to the next. The payload has to be set first, because the track's prefab is read from
    // it.
    static Ref<RaceController> Start(const std::string& changes = "",
                                     const std::string& name = "Road D Easy Money Easy 1") {
        EndScene();
        RaceController::SetRaceEventPayload(RaceEventPayload::ForRace(name));
        AddRig(changes);
        const Ref<TrackData> track =
            InstantiateAs<TrackData>(RaceController::RaceEventPayload()->RaceEvent()->TrackPrefab);
        const Ref<FilmedRace> race = Node::Make("Race")->Add<FilmedRace>();
        race->SetTrack(*track);
        // One frame has already passed when a test gets its race. Counts of frames in the tests
        // begin after it.
        App::RunFrame();
        return race;
    }
    // So many metres to the left of the car's course, and enough to the right.
    static void LeaveRoom(const CarController& car, float left) {
        SplinePath& path = *car.SplineTracker->Spline();
        std::vector<SplinePoint> points = path.InWorld().Points();
        for (SplinePoint& point : points) {
            // The points were read in world space, but the path is set in its node's own space.
            // Without this step, a path whose node is moved or turned would be displaced a second
            // time.
            point.position = path.GetNode()->ToLocal(point.position);
            // Left is negative and right positive: a room of 1 gives -1 and 9, so the right side
            // is the roomier one, while 9 gives -9 and 9.
            point.values.at(CarRacingSplineGenerator::kBoundsValue) = {-left, 9, 0};
        }
        path.Set({points, path.InWorld().IsClosed()});
    }
    // A shot by the first word of its name: "GridLeft" is one of the shots of the grid.
    static std::string Live() {
        const Ref<Node> camera = First<CameraBlender>()->Live()->GetNode();
        // Cameras with a telling name, such as "Chase" or "LookBackClose", are returned whole. One
        // called "Camera..." is known by its parent, the shot.
        if (!camera->Name().starts_with("Camera")) return camera->Name();
        const std::string& shot = camera->Parent()->Name();
        // The search starts at index 1 to pass over the first capital. "GridLeft" is cut at index
        // 4 to "Grid"; "Three" has no second capital, so the search finds nothing and the whole
        // name remains.
        return shot.substr(0, shot.find_first_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ", 1));
    }
    // Gives full names, unlike Live, and puts a space after the last one too. Expected strings
    // therefore end in a space when they are compared whole.
    static std::string Names(const std::vector<RaceCameraShot>& film) {
        std::string names;
        for (const RaceCameraShot& shot : film) names += shot.m_object->Name() + " ";
        return names;
    }
    // The views until the cars drive, each with the number that stands on the screen.
    static std::string FilmUntilStart(const RaceController& race) {
        std::string film, last;
        // The limit of 500 frames turns a race that never starts into a failed comparison instead
        // of a hang. The state is checked before the frame runs, so the frame that ends the intro
        // is still recorded. A race already past its intro gives an empty string.
        for (int i = 0; i < 500 && race.PlayerCar->RaceState == CarController::eRaceState::Intro; ++i) {
            App::RunFrame();
            const int number = race.RaceWaitingForRaceStart ? race.RaceStartCountdown : 0;
            const std::string shot = Format("{0} {1}, ", Live(), number);
            // The exchange stores the new view and hands back the one before, so a view that
            // stands for thirty frames is written once. A change of the number alone also counts
            // as a new entry.
            if (shot != std::exchange(last, shot)) film += shot;
        }
        return film;
    }
};

TEST_F(RaceFilms, TheCountdownKeepsStepWithItsShots) {
    const Ref<RaceController> race = Start();
    EXPECT_EQ(FilmUntilStart(*race), "Grid 4, Three 3, Two 2, One 1, Chase 0, ");
    // A second try leaves out the view of the grid and opens on the count of three.
    race->Restart();
    EXPECT_EQ(FilmUntilStart(*race), "Three 3, Two 2, One 1, Chase 0, ");
}

TEST_F(RaceFilms, ATouchSkipsTheGrid) {
    const Ref<RaceController> race = Start();
    for (int i = 0; i < 20; ++i) App::RunFrame();
    // Clearing this flag is what ends the wait for the intro. The frame after it lets the cameras
    // move on, so the grid is gone before the recording begins.
    race->RaceWaitingForIntro = false;
    App::RunFrame();
    EXPECT_EQ(FilmUntilStart(*race), "Three 3, Two 2, One 1, Chase 0, ");
}

TEST_F(RaceFilms, MissingShotsHoldNobodyUp) {
    const std::string none = "{m_shots: []}";
    // All four groups of the start are emptied, so neither the grid nor a number of the countdown
    // has a shot whose end could be waited for.
    const Ref<RaceController> race =
        Start("set: {StartCam/StartCam: {m_shotGroupEstablishing: " + none + ", m_shotGroupThree: " + none +
              ", m_shotGroupTwo: " + none + ", m_shotGroupOne: " + none + "}}");
    for (int i = 0; i < 10; ++i) App::RunFrame();
    EXPECT_EQ(race->PlayerCar->RaceState, CarController::eRaceState::Racing);
    // A restart takes another way into the countdown than the first start, so the empty groups are
    // tried there as well.
    race->Restart();
    for (int i = 0; i < 10; ++i) App::RunFrame();
    EXPECT_EQ(race->PlayerCar->RaceState, CarController::eRaceState::Racing);
}

TEST_F(RaceFilms, ViewsChangeAndLookBack) {
    VantorPlayerPrefs::Create();
    // The view is stored between races. Setting it to 0, the chase view, keeps an earlier value
    // from shifting the whole sequence below.
    VantorPlayerPrefs::SetInt("RaceCameraView", 0);
    const Ref<RaceController> race = Start();
    FilmUntilStart(*race);
    RaceCameras& cameras = *race->RaceCameras;
    std::string views;
    // A change of camera shows in the next frame, so one runs before the live camera is read.
    const auto note = [&] {
        App::RunFrame();
        views += Live() + " ";
    };
    // Each round presses the view button while looking back. From Chase it goes LookBack, then
    // LookBackClose as the view becomes Bonnet, then Bonnet on release. Bonnet and Grill share
    // LookBackClose, so the second round's press changes nothing visible until the release. The
    // third press wraps round to Chase.
    for (int i = 0; i < 3; ++i) {
        cameras.OnCameraLookBackOn();
        note();
        cameras.OnCameraChangeButton();
        note();
        cameras.OnCameraLookBackOff();
        note();
    }
    EXPECT_EQ(
        views,
        "LookBack LookBackClose Bonnet LookBackClose LookBackClose Grill LookBackClose LookBack Chase ");
    cameras.OnCameraChangeButton();
    EXPECT_EQ(VantorPlayerPrefs::GetInt("RaceCameraView"), 1);

    // A new scene with a new rig opens on Bonnet, so the view came from the stored preference and
    // not from the old cameras.
    const Ref<RaceController> next = Start();
    EXPECT_TRUE(FilmUntilStart(*next).ends_with("Bonnet 0, "));
    // The stored view is the bonnet, yet taking away the grille's mount is enough to fall back to
    // Chase. The two views are offered together or not at all, and the button below cannot leave
    // Chase either.
    next->PlayerCar->Visuals->CameraLocationGrill = nullptr;
    next->Restart();
    EXPECT_TRUE(FilmUntilStart(*next).ends_with("Chase 0, ")) << "a car without both mounts";
    next->RaceCameras->OnCameraChangeButton();
    App::RunFrame();
    EXPECT_EQ(Live(), "Chase");
    // The preference would outlast the scene, so it is removed for the tests that follow.
    VantorPlayerPrefs::DeleteKey("RaceCameraView");
}

TEST_F(RaceFilms, TheCarIsAwayOnlyWhileItsGrilleFilms) {
    VantorPlayerPrefs::Create();
    // View 2 is the grille. From there the car's own meshes are switched off.
    VantorPlayerPrefs::SetInt("RaceCameraView", 2);
    const Ref<RaceController> race = Start();
    FilmUntilStart(*race);
    App::RunFrame();
    EXPECT_EQ(Live(), "Grill");
    EXPECT_FALSE(race->PlayerCar->Visuals->VisualMeshesEnabled);
    // The close finish takes the picture away from the grille while the race still runs, so the
    // meshes must come back without a restart or a change of view.
    race->RaceCameras->OnCloseFinish();
    App::RunFrame();
    App::RunFrame();
    EXPECT_TRUE(race->PlayerCar->Visuals->VisualMeshesEnabled);
    VantorPlayerPrefs::DeleteKey("RaceCameraView");
}

TEST_F(RaceFilms, TheFinishIsFilmedAndTheResultsAfterIt) {
    const Ref<RaceController> race = Start();
    FilmUntilStart(*race);
    race->RaceCameras->OnCloseFinish();
    App::RunFrame();
    EXPECT_EQ(Live(), "Close");
    // The result is announced while the close shot is still running. That shot is not cut: "Lose"
    // waits its turn and is live by the end of the sixty frames below.
    race->RaceCameras->OnRaceFinished(false);
    App::RunFrame();
    EXPECT_EQ(Live(), "Close");
    for (int i = 0; i < 60; ++i) App::RunFrame();
    EXPECT_EQ(Live(), "Lose");
    // The results have a trigger of their own and do not simply follow when the losing shot has
    // had its time.
    race->RaceCameras->OnTorvexPointsResults();
    App::RunFrame();
    EXPECT_EQ(Live(), "Results");
}

TEST_F(RaceFilms, AWinnerWhoIsNotFirstIsFilmedFromClosely) {
    const Ref<RaceController> race = Start();
    FilmUntilStart(*race);
    // The film depends on the place. With the player in first place, the expectation below would
    // test another case, so the test stops here instead.
    ASSERT_GT(race->GetPlayerRacePosition(), 1);
    // The choice is made ten times over, so a shot that turned up only now and then would be
    // noticed. OnRestart clears the film of the round before.
    for (int i = 0; i < 10; ++i) {
        race->RaceCameras->OnRestart(race->PlayerCar);
        race->RaceCameras->OnRaceFinished(true);
        EXPECT_EQ(Names(First<FinishCam>()->Shots()), "WinAlongside Results ");
    }
}

TEST_F(RaceFilms, ACloseFinishSlowsTimeForAMoment) {
    const Ref<RaceController> race = Start();
    FilmUntilStart(*race);
    race->RaceCameras->OnCloseFinish();
    float slowest = 1;
    for (int i = 0; i < 40; ++i) {
        App::RunFrame();
        slowest = std::min(slowest, Clock::Scale());
    }
    // The slowest moment must lie between 0.01 and 0.09 of normal speed, so time nearly stops but
    // does not stand still. After the forty frames it must be exactly 1 again.
    EXPECT_NEAR(slowest, 0.05f, 0.04f);
    EXPECT_EQ(Clock::Scale(), 1);

    race->Restart();
    race->RaceCameras->OnCloseFinish();
    // Eight frames in, the slow motion is still on. The restart then has to undo it, since the
    // shot no longer reaches the end at which it would give time back.
    for (int i = 0; i < 8; ++i) App::RunFrame();
    EXPECT_LT(Clock::Scale(), 1);
    race->Restart();
    EXPECT_EQ(Clock::Scale(), 1) << "a shot that is cut off leaves time as it was";
    // The restart also leaves the finish camera's node near the line, ready for the next finish.
    EXPECT_LT(
        Length(First<FinishCam>()->GetNode()->Position() - race->FinishLineCollider->GetNode()->Position()),
        10);
}

TEST_F(RaceFilms, BossesAndTheTutorialHaveFilmsOfTheirOwn) {
    const Ref<RaceController> boss = Start("", "Road D Boss 1");
    // A boss has its own first shot and its own "Three", but shares "Two" with other races.
    EXPECT_TRUE(Names(First<StartCam>()->Shots()).starts_with("Boss ThreeBoss Two"));
    boss->RaceCameras->OnRaceFinished(false);
    EXPECT_EQ(Names(First<FinishCam>()->Shots()), "Lose BossFinish Results ");

    // Its shot drives the car up to the line, and lets go of it there even when it is skipped.
    const Ref<RaceController> first = Start("", "Road D Tutorial");
    const Ref<Node> car = first->PlayerCar->GetNode();
    const Spline& course = first->Spline->InWorld();
    const Vector3 line = course.At(course.TF(5)).position;
    // The factor (1, 0, 1) drops the height, so a car that sits higher or lower than the course
    // does not count as away. An offset of (3, 1, 4) gives 5.
    const auto away = [&] { return Length((car->Position() - line) * Vector3(1, 0, 1)); };
    for (int i = 0; i < 15; ++i) App::RunFrame();
    EXPECT_TRUE(first->PlayerCar->IsAnimated);
    EXPECT_GT(away(), 2);
    // The countdown is called while the shot still has the car more than 2 from the line. One
    // frame later the car must stand at its place, not where the shot was cut off.
    first->RaceCameras->OnRaceCountdownStart();
    App::RunFrame();
    EXPECT_FALSE(first->PlayerCar->IsAnimated);
    EXPECT_LT(away(), 0.3f);
}

TEST_F(RaceFilms, TheTutorialsCountdownStartsWithoutItsFirstShot) {
    const Ref<RaceController> race = Start("", "Road D Tutorial");
    StartCam& director = *First<StartCam>();
    // Init takes hold of the car before any shot plays. The release therefore has to hang on the
    // start of the countdown and not on the end of a shot, or a car whose first shot never ran
    // would stay animated.
    director.Init(race->PlayerCar, nullptr, nullptr, {});
    EXPECT_FALSE(director.IsPlaying());
    EXPECT_TRUE(race->PlayerCar->IsAnimated);
    director.OnRaceCountdownStart();
    App::RunFrame();
    EXPECT_EQ(Live(), "Three");
    EXPECT_FALSE(race->PlayerCar->IsAnimated);
}

TEST_F(RaceFilms, AGhostMovesTheShotsOnItsSideAndATrackMayBringItsOwn) {
    struct Case {
        const char* name;
        bool isSimulated;
        float roomLeft;  // metres; to the right there is enough
        std::string shot;
        float side;
    };
    // With 9 metres on the left the ghost goes there and the offset is negative. With 1 metre it
    // does not fit, so it goes to the right, where there are 9. The third case has no rival car at
    // all and relies on the simulated offset.
    const Case cases[] = {
        {"a rival on the left", false, 9, "GridLeft", -1},
        {"a rival on the right", false, 1, "GridRight", 1},
        {"a test's ghost", true, 9, "GridLeft", -1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<RaceController> race = Start();
        const Ref<CarController> car = race->PlayerCar, rival = race->OpponentCars[0];
        LeaveRoom(*car, c.roomLeft);
        race->RivalAICar = c.isSimulated ? nullptr : rival;
        rival->IsReplayingFakeAIGhost = true;
        if (c.isSimulated) Simulate({.SimulatesGhostOffset = true});
        // A second rig is added with just two opening shots, one for each side, so the name of the
        // first shot tells which side was chosen.
        const Ref<Node> rig = AddRig(R"(set:
  StartCam/StartCam.m_shotGroupEstablishing:
    m_shots: [{m_object: GridLeft, m_targetMode: Leftmost}, {m_object: GridRight, m_targetMode: Rightmost}])");
        const Ref<StartCam> director = rig->FindInChildren<StartCam>();
        director->Init(car, race->RivalAICar, nullptr, {});
        const Ref<Node> first = director->Shots().front().m_object;
        const float offset = first->LocalPosition().x;
        EXPECT_EQ(first->Name(), c.shot);
        EXPECT_NEAR(offset, c.side * 2.7f, 0.3f) << "two half cars and a gap";
        // Called by hand, because the anchor for the opponent is read at once, with no frame
        // between.
        director->OnUpdate();
        const Vector3 target = rig->FindNode("Anchors/Opponent")->Position();
        // Without a rival, the anchor is put beside the player's car: an offset of -2.7 along its
        // right is 2.7 metres to its left. With a rival, the anchor sits on the rival itself.
        EXPECT_LT(Length(target - (c.isSimulated ? car->GetNode()->ToWorld(kRight * offset)
                                                 : rival->GetNode()->Position())),
                  0.01f);

        // The list holds the shots a track brings along; the rig's own "Smash" animator serves as
        // one. It takes the place of the opening group, and "Three" follows as before.
        director->Init(car, nullptr, nullptr, {director->FindNode("Smash")->Find<Animator>()});
        EXPECT_TRUE(Names(director->Shots()).starts_with("Smash Three"));
        // Init has now run twice on the same shots. If it added the offset again, -2.7 would
        // become -5.4.
        EXPECT_NEAR(first->LocalPosition().x, offset, 0.01f) << "shots move once";
    }
}

TEST_F(RaceFilms, ASmashRaceBeginsAtItsFirstObstacle) {
    const Ref<RaceController> race = Start();
    Simulate({.Kind = RaceEventType::Smash});
    const Ref<Node> box = Node::Make("Box");
    // The pose is applied in the car's own space: 2 to the side and 90 ahead, whichever way the
    // grid faces.
    box->SetWorldPose(race->PlayerCar->GetNode()->WorldPose() * Pose{{2, 0, 90}});
    DestroyNow(race->RaceCameras->GetNode());  // it has aimed its shots already
    race->RaceCameras = AddRig("")->Find<RaceCameras>();
    race->RaceCameras->Init({.playerCar = race->PlayerCar, .smashObstacles = {box}});
    for (int i = 0; i < 5; ++i) App::RunFrame();
    EXPECT_EQ(Live(), "Smash");
    const Node& eye = *Camera::Main()->GetNode();
    EXPECT_LT(Length(box->Position() - eye.Position()), 9);
    // A dot product above 0.95 means that the box lies within about 18 degrees of the middle of
    // the picture. Being near it alone would not show that the camera looks at it.
    EXPECT_GT(Dot(Normalised(box->Position() - eye.Position()), eye.Forward()), 0.95f);
    // Five frames have passed already, but the opening shot is still live and is recorded first.
    EXPECT_EQ(FilmUntilStart(*race), "Smash 4, Three 3, Two 2, One 1, Chase 0, ");
}

TEST_F(RaceFilms, ASmashRaceEndsAtTheLineOrWhereTheCarIs) {
    struct Case {
        const char* name;
        bool didWin, timedOut;
        int points;
        std::string film, shower;
    };
    // The step between the two star displays lies at 280 points: 279 is one short. Running out of
    // time outweighs a win, so the last case gets the losing film and no stars in spite of its 280
    // points.
    const Case cases[] = {
        {"all stars", true, false, 280, "Win", "AllStars"},
        {"one short", true, false, 279, "Win", "SomeStars"},
        {"lost", false, false, 10, "TimeOut", ""},
        {"out of time", true, true, 280, "TimeOut", ""},
    };
    const Ref<RaceController> race = Start();
    Simulate({.Kind = RaceEventType::Smash});
    FinishCam& director = *First<FinishCam>();
    // The names of both nodes are joined, so a display left on from the case before would show up
    // as "AllStarsSomeStars" and fail.
    const auto shower = [&] {
        std::string names;
        for (const char* name : {"AllStars", "SomeStars"})
            if (director.FindNode(name)->IsActiveSelf()) names += name;
        return names;
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        race->RaceCameras->OnRestart(race->PlayerCar);
        // The time-out and the points are read when the race is finished, so they have to be set
        // before OnRaceFinished.
        race->RaceTimedOut = c.timedOut;
        race->PlayerCar->SmashPointsTracking = {.CurrentPoints = c.points};
        race->RaceCameras->OnRaceFinished(c.didWin);
        EXPECT_TRUE(Names(director.Shots()).starts_with(c.film)) << Names(director.Shots());
        EXPECT_EQ(shower(), c.shower);
        // A win is filmed at the finish line. Otherwise the camera goes to the car, which may be
        // anywhere on the track when time runs out.
        const Ref<Node> place =
            c.film == "Win" ? race->FinishLineCollider->GetNode() : race->PlayerCar->GetNode();
        EXPECT_LT(Length(director.GetNode()->Position() - place->Position()), 10);
    }
}

TEST_F(RaceFilms, TheGroundSplashesOnTheLensUntilTheFinish) {
    using Floor = eFloorMaterial;
    struct Case {
        const char* name;
        float mph;
        std::array<Floor, 4> floors;
        float water, mud;  // a second
        bool sand;
    };
    // Water and mud never splash together: the kind under more wheels wins, and a tie goes to
    // water. One wheel of each at 60 gives water 8 and mud 0; two of mud against one of water at
    // 90 give mud 8 and water 0. Run-off splashes less than standing water, and a beach shows sand
    // without either.
    const Case cases[] = {
        {"too slow", 10, {Floor::Water, Floor::Water, Floor::Water, Floor::Water}, 0, 0, false},
        {"a ford", 35, {Floor::Water, Floor::DeepWater, Floor::Water, Floor::Road}, 12, 0, false},
        {"one wheel in a puddle", 60, {Floor::Water, Floor::DeepMud, Floor::Road, Floor::Road}, 8, 0, false},
        {"the water's edge",
         60,
         {Floor::WaterRunOff, Floor::WaterRunOff, Floor::Road, Floor::Road},
         3.2f,
         0,
         false},
        {"more mud than water", 90, {Floor::Water, Floor::DeepMud, Floor::DeepMud, Floor::Road}, 0, 8, false},
        {"a beach", 60, {Floor::Beach, Floor::BeachRunOff, Floor::Road, Floor::Road}, 0, 0, true},
    };
    const Ref<RaceController> race = Start();
    FilmUntilStart(*race);
    CarController& car = *race->PlayerCar;
    car.SetEnabled(false);  // the test says how it fares
    car.Inputs->SetEnabled(false);
    const Ref<Node> lens = First<PostEffectsCameraController>()->FindNode("Pane");
    const ParticleSystem &water = *lens->FindNode("Water")->Find<ParticleSystem>(),
                         &mud = *lens->FindNode("Mud")->Find<ParticleSystem>(),
                         &lines = *lens->FindNode("BoostWindLines")->Find<ParticleSystem>();
    const MeshRenderer& sand = *lens->FindNode("Sand")->Find<MeshRenderer>();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        car.SpeedMPH = c.mph;
        car.FloorMaterialTypesCurrent = c.floors;
        for (int i = 0; i < 5; ++i) App::RunFrame();
        EXPECT_NEAR(water.m_rate, c.water, 0.01f);
        EXPECT_NEAR(mud.m_rate, c.mud, 0.01f);
        EXPECT_EQ(sand.IsEnabled(), c.sand);
    }
    car.Boosting = true;
    App::RunFrame();
    EXPECT_TRUE(lines.IsEmitting());
    // The last case emits no mud, so these drops are left over from the case before. They give the
    // finish something to clear.
    EXPECT_FALSE(mud.Particles().empty());

    race->RaceCameras->OnRaceFinished(true);
    App::RunFrame();
    EXPECT_FALSE(First<CameraSettings>()->PostEffectsActive());
    EXPECT_FALSE(lines.IsEmitting() || sand.IsEnabled());
    // Stopping the emitter would not be enough, since drops already on the lens would live on into
    // the finish film.
    EXPECT_TRUE(mud.Particles().empty());
    race->Restart();
    EXPECT_TRUE(First<CameraSettings>()->PostEffectsActive()) << "the next try has them again";
}

TEST_F(RaceFilms, TheViewWidensShakesAndRolls) {
    const Ref<RaceController> race = Start();
    FilmUntilStart(*race);
    const Ref<Camera> lens = Camera::Main();
    EXPECT_NEAR(lens->m_fieldOfView, 50, 1);
    for (int i = 0; i < 500 && race->PlayerCar->SpeedMPH < 58; ++i) App::RunFrame();
    // A boost widens the view further, and the car may be boosting on its own at this moment, so
    // the tolerance grows from 1 to 11.
    EXPECT_NEAR(lens->m_fieldOfView, 66, race->PlayerCar->Boosting ? 11 : 1);
    // The boost is refilled first, so that the click does not depend on what the car has used up
    // by now.
    race->PlayerCar->TryRefillBoost();
    race->PlayerCar->OnBoostClick();
    for (int i = 0; i < 20; ++i) App::RunFrame();
    EXPECT_GT(lens->m_fieldOfView, 72);
    EXPECT_NE(CameraImpulse::CombinedOffset(1), Pose()) << "the boost rumbles";

    TiltControls::TiltControlsEnabled = true;
    TiltControls::TiltTurnAmount = 0.5f;
    for (int i = 0; i < 25; ++i) App::RunFrame();
    const Ref<VirtualCamera> view = First<CameraBlender>()->Live();
    // Half a turn of tilt rolls the view by 9 degrees, reached gradually over the frames above.
    EXPECT_NEAR(view->m_roll, 9, 0.1f);
    TiltControls::TiltControlsEnabled = false;
    // No frame runs between the event and the check: the roll has to be dropped by the handler
    // itself and not faded out.
    EventRouter::Route(GameEventCode::TiltControls_Off);
    EXPECT_EQ(view->m_roll, 0);
}

// How far the car moves on a screen of 1280 x 720 from one frame to the next, at 60 frames a second.
TEST_F(RaceFilms, BenchmarkOfDrifts) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const Ref<RaceController> race = Start("", "Road C Easy Money Medium 1");
    FilmUntilStart(*race);
    for (int i = 0; i < 50; ++i) App::RunFrame();
    const CarController& car = *race->PlayerCar;
    // The computer's driver is removed before the thumbs are added, so that two sources of input
    // do not steer the same car.
    DestroyNow(car.Find<CarInputsAI>());
    car.GetNode()->Add<ThumbInputs>();
    for (const Ref<CarController>& other : race->OpponentCars)
        other->GetNode()->SetActive(false);  // no knocks
    const auto placeOnScreen = [&] {
        const Camera& lens = *Camera::Main();
        const Vector3 seen = lens.GetNode()->ToLocal(car.GetNode()->Position());
        // Half the screen's height is 360 pixels, divided by the tangent of half the field of
        // view. At 90 degrees the scale is 360, at 50 about 772. The division by depth below then
        // turns metres into pixels.
        const float scale = 360 / std::tan(Radians(lens.m_fieldOfView / 2));
        return Vector2(seen.x, seen.y) / seen.z * scale;
    };
    // Scales a headless frame to a sixtieth of a second, so the movement per frame is that of a
    // real screen.
    Clock::SetScale(1 / (60 * Clock::kHeadlessFrame));
    Vector2 last = placeOnScreen();
    auto state = car.DriftingState;
    // Starting at 99 puts the frames before the first drift among those elsewhere.
    int drifts = 0, sinceChange = 99;
    float most = 0, mostElsewhere = 0;
    // At most 7200 frames, two minutes of play, unless the race ends sooner.
    for (int i = 0; i < 60 * 120; ++i) {
        App::RunFrame();
        if (car.RaceState != CarController::eRaceState::Racing) break;
        const Vector2 place = placeOnScreen();
        if (std::exchange(state, car.DriftingState) != car.DriftingState) {
            ++drifts;
            sinceChange = 0;
        }
        // The count is raised before the comparison, so the frame of the change is number 1 and
        // nine frames in all, 1 to 9, go to the drift. A new change within them starts the count
        // afresh.
        float& largest = ++sinceChange < 10 ? most : mostElsewhere;
        largest = std::max(largest, glm::distance(std::exchange(last, place), place));
    }
    // The clock's scale is shared by the whole program, so it is put back before the next test.
    Clock::SetScale(1);
    std::printf(
        "%d times a drift began or ended: the car moved by up to %.1f px in a frame, elsewhere %.1f\n",
        drifts, most, mostElsewhere);
}

TEST_F(RaceFilms, HitsLandingsAndRoughGroundShake) {
    const Ref<RaceController> race = Start();
    FilmUntilStart(*race);
    CarController& car = *race->PlayerCar;
    ChaseCam& chase = *race->RaceCameras->ChaseCam();
    car.SetEnabled(false);  // the test says how it fares
    car.Inputs->SetEnabled(false);
    car.Boosting = false;
    // Looks at the shake after the last of its frames only. A shake that came and went in between
    // is not seen.
    const auto shakes = [](int frames) {
        for (int i = 0; i < frames; ++i) App::RunFrame();
        return First<CameraBlender>()->Live()->Shake() != Pose();
    };
    // The start itself may leave the camera moving, so it gets 200 frames to settle. Without that,
    // the shakes below would prove nothing.
    EXPECT_FALSE(shakes(200));
    // The collision is handed straight to the camera, so no real crash has to be arranged. Its
    // shake shows within two frames and is gone fifteen frames later.
    chase.OnCarCollisionEnter(&car, {.other = race->OpponentCars[0]->Physics->BodyCollider});
    EXPECT_TRUE(shakes(2)) << "a hit";
    EXPECT_FALSE(shakes(15));

    car.SpeedMPH = 80;
    car.NumWheelsOnGround = 4;
    car.FloorMaterialTypesCurrent.fill(eFloorMaterial::Beach);
    EXPECT_TRUE(shakes(10)) << "sand";
    // The sand and the speed are unchanged, so wheels off the ground are enough to end the shaking
    // within one frame.
    car.NumWheelsOnGround = 0;
    EXPECT_FALSE(shakes(1)) << "nothing shakes in the air";

    // The car has to run again to notice its own landing, so it is switched back on before it is
    // lifted by two metres and dropped.
    car.SetEnabled(true);
    car.GetNode()->SetPosition(car.GetNode()->Position() + kUp * 2.0f);
    bool hasLanded = false;
    // A landing's shake is short and its frame is not known beforehand, so each of the forty
    // frames is checked and the results are gathered. The |= calls shakes every time, even after a
    // hit, so all the frames run.
    for (int i = 0; i < 40; ++i) hasLanded |= shakes(1);
    EXPECT_TRUE(hasLanded);
}

}  // namespace
}  // namespace torvex::game
