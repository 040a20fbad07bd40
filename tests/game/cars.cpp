// One car: what upgrades make of it, how it is made, placed, steered and put back.
#include "caught_log.h"
#include "engine/app/app.h"
#include "engine/app/display.h"
#include "engine/object/layers.h"
#include "engine/object/lifecycle.h"
#include "engine/render/mesh.h"
#include "game/car_body/car_shadow.h"
#include "game/cars/car_controller_async_loader.h"
#include "game/driving/driver.h"

namespace torvex::game {
namespace {

using ePlayerType = CarController::ePlayerType;
using eRaceState = CarController::eRaceState;

// Collects what Catch receives. Each line ends in a newline, so counting the newlines counts the
// reported lines.
std::string g_errors;
void Catch(Severity, const Object*, std::span<const std::string> lines) {
    for (const std::string& line : lines) g_errors += line + "\n";
}

// Fixture for tests that put cars into a scene. The scene is ended after each test, so no node or
// car is left for the next one.
class Cars : public testing::Test {
protected:
    void TearDown() override { EndScene(); }
    // Advances the app by whole frames. A frame covers two of the kSecond steps in a second, hence
    // the division, and a remainder is cut off.
    static void Run(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * kSecond / 2); ++i) App::RunFrame();
    }
};

// ---------------------------------------------------------------- numbers

TEST_F(Cars, UpgradesChangeHowTheyDrive) {
    const auto car = Make<CarData>();
    car->BaseTorque = 100;
    car->UpgradedTorque = 200;
    car->BaseBoostForce = 1000;
    car->UpgradedBoostForce = 2000;
    car->BaseDrag = 0.06f;
    car->UpgradedDrag = 0.05f;
    car->TerrainModifiers = {{eFloorMaterial::Mud, 0.5f, 1}};
    struct Case {
        float progress, torque, boostForce, drag, mud;
    };
    // At -2 the torque would be 100 - 2 * 100 = -100 and is held at 0, while the mud modifier does
    // go to 0.5 - 2 * 0.5 = -0.5. At 1.5 torque and mud carry on to 250 and 1.25, but boost force
    // stops at its upgraded value. Drag never leaves the range between its two values.
    const Case cases[] = {{-2, 0, 0, 0.06f, -0.5f},    {-0.5f, 50, 500, 0.06f, 0.25f},
                          {0, 100, 1000, 0.06f, 0.5f}, {0.5f, 150, 1500, 0.055f, 0.75f},
                          {1, 200, 2000, 0.05f, 1},    {1.5f, 250, 2000, 0.05f, 1.25f}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.progress);
        const float p = c.progress;
        EXPECT_NEAR(CarAttributes::CalculateMotorTorque(nullptr, car.Get(), p, p, p, p, 0), c.torque, 1e-3);
        EXPECT_NEAR(CarAttributes::CalculateBoostForce(car.Get(), p), c.boostForce, 1e-2);
        EXPECT_NEAR(CarAttributes::CalculateDrag(car.Get(), p), c.drag, 1e-6);
        EXPECT_NEAR(CarAttributes::CalculateTerrainModifierForwardFriction(nullptr, car.Get(), p,
                                                                           eFloorMaterial::Mud),
                    c.mud, 1e-6);
    }
    // The last argument is a further gain on top of the upgrades: 0.1 turns 100 into 110.
    EXPECT_EQ(CarAttributes::CalculateMotorTorque(nullptr, car.Get(), 0, 0, 0, 0, 0.1f), 110);
    // The car has a modifier for mud only. A floor it doesn't list keeps the neutral factor 1.
    EXPECT_EQ(
        CarAttributes::CalculateTerrainModifierForwardFriction(nullptr, car.Get(), 1, eFloorMaterial::Road),
        1);
    // The list holds the number of stages for tiers 1, 2 and 3. A full upgrade in tier 1 is 5 of
    // 10 stages, hence 0.5, and in tier 2 it is 10 of 10. Tier 4 isn't in the list and gives 0.
    EXPECT_EQ(CarAttributes::AdjustPercentageToMaxUpgradeStages({5, 10, 10}, 1, 1), 0.5f);
    EXPECT_EQ(CarAttributes::AdjustPercentageToMaxUpgradeStages({5, 10, 10}, 2, 1), 1);
    EXPECT_EQ(CarAttributes::AdjustPercentageToMaxUpgradeStages({5, 10, 10}, 4, 1), 0);
}

TEST_F(Cars, TheTorqueCurveRunsOutAtASpeed) {
    NewRace(TestTrack(Straight(100)), 1);
    const Ref<CarController> car =
        AddCar(CarDatabase::GetByModel("Halden_Coupe_1_Star"), 0, {{0, 0, 20}}, ePlayerType::AI);
    // The expected ratio is 2000 divided by the wheel's rpm at that speed. The assertions make
    // sure the two speeds lie on either side of 2000 rpm, since otherwise the cases below would
    // not tell the two flags apart.
    const float slow = 2000 / car->GetSpeedRPM(50), fast = 2000 / car->GetSpeedRPM(200);
    ASSERT_GT(slow, 1);
    ASSERT_LT(fast, 1);
    struct Case {
        bool upwards, downwards;
        float slow, fast;
    };
    // The first flag lets the ratio drop below 1 at high speed, the second lets it rise above 1 at
    // low speed. A direction that isn't allowed stays at 1.
    const Case cases[] = {
        {false, false, 1, 1}, {true, false, 1, fast}, {false, true, slow, 1}, {true, true, slow, fast}};
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.upwards << c.downwards);
        EXPECT_FLOAT_EQ(car->GetRPMCurveAdjustedRatio(50, c.upwards, c.downwards, false), c.slow);
        EXPECT_FLOAT_EQ(car->GetRPMCurveAdjustedRatio(200, c.upwards, c.downwards, false), c.fast);
    }
    // A standing car has 0 rpm, and the ratio must be 1 and not a division by zero.
    EXPECT_EQ(car->GetRPMCurveAdjustedRatio(0, true, true, true), 1);
}

// The wheel on the inside of the bend gets exactly the requested angle and the outer one a smaller
// angle. A negative angle turns left, which makes the left wheel the inner one. The other two
// arguments are the distance between the wheels and the distance between the axles.
TEST_F(Cars, TheInnerWheelTurnsFurther) {
    for (const float angle : {-30.0f, -5.0f, 0.0f, 5.0f, 30.0f}) {
        const auto [left, right] = CarController::CalculateAckermanSteerAngles(angle, 1.6f, 2.6f);
        const float inner = angle < 0 ? left : right, outer = angle < 0 ? right : left;
        EXPECT_EQ(inner, angle);
        EXPECT_LE(std::abs(outer), std::abs(angle));
        // Straight ahead the axes are parallel and never meet, and the tangent of 0 would be
        // divided by.
        if (angle == 0) continue;
        // Both wheels' axes meet the rear axle's at one point.
        EXPECT_NEAR(1 / std::tan(Radians(std::abs(outer))) - 1 / std::tan(Radians(std::abs(inner))),
                    1.6f / 2.6f, 1e-4);
    }
}

// ---------------------------------------------------------------- on the road

TEST_F(Cars, StandOnTheGridOfATrackAndComeBackToIt) {
    // Starts from an empty scene, so that the track and the race made here are the only ones.
    EndScene();
    const Ref<TrackData> track = InstantiateAs<TrackData>("Tier1_1_CliffBeach");
    ASSERT_TRUE(track);
    const Ref<RaceController> race = Node::Make("Race")->Add<StagedRace>();
    race->SetTrack(*track);
    race->RaceEvent = Make<RaceEventData>();
    race->RaceEvent->LapCount = 1;
    const auto& places = race->RaceStartData->RaceStartPositions();
    std::vector<Ref<CarController>> cars;
    // Two models take turns on the first four places, so the check covers cars of different build.
    for (size_t i = 0; i < 4; ++i) {
        cars.push_back(
            AddCar(CarDatabase::GetByModel(i % 2 ? "Halden_Coupe_1_Star" : "Ridgeway_Packmule_1_Star"), 0,
                   {places[i]->Position(), places[i]->Rotation()}, ePlayerType::AI));
        AddDriver(cars.back());
    }
    Run(0.5f);  // onto their springs
    std::vector<Vector3> starts, ends;
    for (const auto& car : cars) {
        starts.push_back(car->GetNode()->Position());
        // The size of starts was just raised by the push, so its last index belongs to this car's
        // place. The distance allows for settling on the springs.
        EXPECT_LT(glm::distance(starts.back(), places[starts.size() - 1]->Position()), 0.3f);
        EXPECT_EQ(car->NumWheelsOnGround, CarWheel::Count);
        EXPECT_EQ(car->CurrentLap, 0);
    }
    // Ten seconds before the start signal the cars must not creep or slide. They are compared with
    // where they settled, not with the grid places, so the limit can be tight.
    Run(10);
    for (size_t i = 0; i < cars.size(); ++i)
        EXPECT_LT(glm::distance(starts[i], cars[i]->GetNode()->Position()), 0.01f);

    // The second round shows that Reset leaves nothing behind that would keep a car from racing
    // again. Both rounds are measured against the same settled positions.
    for (int round = 0; round < 2; ++round) {
        StartRace();
        Run(8);
        for (size_t i = 0; i < cars.size(); ++i) {
            EXPECT_EQ(cars[i]->RaceState, eRaceState::Racing);
            EXPECT_GT(cars[i]->SpeedMPH, 50);
            EXPECT_GT(cars[i]->SplineTracker->CurrentLapSplineDistance(), 100);
            if (round == 0) ends.push_back(cars[i]->GetNode()->Position());
        }
        // All cars are put back before time moves on, so none of them meets another that is still
        // driving. The half second lets them settle again before they are compared.
        for (const auto& car : cars) car->Reset(true);
        Run(0.5f);
        for (size_t i = 0; i < cars.size(); ++i) {
            EXPECT_LT(glm::distance(starts[i], cars[i]->GetNode()->Position()), 0.02f);
            EXPECT_EQ(cars[i]->RaceState, eRaceState::Intro);
            EXPECT_LT(cars[i]->SpeedMPH, 0.05f);  // held by its brakes
        }
    }
}

// Distances are measured from the line, and negative ones lie before it. A car that starts 30
// before the line is on lap -1, and its first crossing begins lap 0.
TEST_F(Cars, CountLapsOverTheLine) {
    const TestTrack track(TestCircuit());
    NewRace(track, 3);
    const Ref<CarController> car =
        AddCar(CarDatabase::GetByModel("Halden_Coupe_1_Star"), 0, track.PoseAt(-30, 0), ePlayerType::AI);
    CarSplineTracker& tracker = *car->SplineTracker;
    const float length = tracker.Length();
    EXPECT_EQ(car->CurrentLap, -1);
    EXPECT_EQ(tracker.CurrentSplineLap(), -1);
    EXPECT_NEAR(tracker.CurrentLapSplineDistance(), -30, 0.1f);
    // Places the car and updates the tracker once without running a frame, so the tracker sees one
    // jump and no physics. It has to judge from the two positions which way the line was crossed.
    const auto drive = [&](float distance) {
        car->GetNode()->SetWorldPose(track.PoseAt(distance, 0));
        tracker.UpdateSpline();
    };
    drive(-10);
    const Vector3 ahead =
        track.PoseAt(20, 0).position - car->GetNode()->Position();  // behind the spline's start
    // The car is at -10, so looking 30 ahead means the point at 20, beyond the line. The
    // look-ahead has to carry on across the start of the spline.
    EXPECT_NEAR(tracker.GetCarRelativeSplineAngle(30), Heading(ahead) - Heading(car->GetNode()->Forward()),
                0.1f);
    drive(5);
    EXPECT_EQ(tracker.CurrentSplineLap(), 0);
    EXPECT_NEAR(tracker.CurrentSplineDistance(), 5, 0.1f);
    // From 5 to length - 5 is a short way backwards over the line or nearly a full lap forwards.
    // The shorter way counts, so the lap goes back from 0 to -1.
    drive(length - 5);
    EXPECT_EQ(tracker.CurrentSplineLap(), -1);

    // Who has crossed the line and is put back behind it crosses it again.
    drive(5);
    // Here the tracker is reset in place of being updated. The lap must follow from the new
    // position, so the crossing after it gives 0 again and not 1.
    car->GetNode()->SetWorldPose(track.PoseAt(-5, 0));
    tracker.Reset(false);
    EXPECT_EQ(tracker.CurrentSplineLap(), -1);
    drive(5);
    EXPECT_EQ(tracker.CurrentSplineLap(), 0);
}

// If the prefab can't make a working car, Create returns null, removes what it has built from the
// scene and reports a single line.
TEST_F(Cars, APartOfACarIsNone) {
    struct Case {
        const char* text;
        const char* error;
    };
    const Case cases[] = {{"node: Bare\ncomponents: [CarController]", "Bare is missing a Rigidbody!"},
                          {"node: Curveless\ntemplate: RoadCar\nset: {CarController.TorqueCurve: [[0, 1]]}",
                           "a TorqueCurve over wheel rpm"},
                          {"node: Empty", "Failed to get CarController on \"Empty\""}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        const auto resources = Make<CarResources>("", "", ePlayerType::Local);
        // The prefab is built from the case's text and set by hand, which is why the resources are
        // made with empty names.
        resources->CarPrefab = Template::FromYaml(ParseYaml(c.text, "Test"), "Test", LogContentError);
        CarController::Setup setup;
        setup.PlayerType = ePlayerType::AI;
        setup.CarData = Make<CarData>();
        g_errors.clear();
        // The console listener is taken out so that the expected errors go to Catch alone. It is
        // put back right after Create, so that failures of the checks below are not affected by
        // it.
        Debug::RemoveListener(&Debug::WriteToConsole);
        Debug::AddListener(&Catch);
        const Ref<CarController> car = CarController::Create(setup, resources);
        Debug::RemoveListener(&Catch);
        Debug::AddListener(&Debug::WriteToConsole);
        EXPECT_FALSE(car);
        EXPECT_EQ(Lifecycle::SceneRoot().ChildCount(), 0);
        EXPECT_NE(g_errors.find(c.error), std::string::npos) << g_errors;
        EXPECT_EQ(std::count(g_errors.begin(), g_errors.end(), '\n'), 1) << g_errors;
    }
}

// ---------------------------------------------------------------- two thumbs

TEST_F(Cars, ThumbsInTheCornersSteer) {
    NewRace(TestTrack(Straight(100)), 1);
    const Ref<CarController> car =
        AddCar(CarDatabase::GetByModel("Halden_Coupe_1_Star"), 0, {{0, 0, 20}}, ePlayerType::Local);
    const Ref<CarInputsLocal> player = car->GetNode()->Add<CarInputsLocal>();
    const Vector2 before = Display::Size();
    Display::Simulate({2668, 1500});
    // The left corner reaches up to x = 890 and the right one begins at 2668 - 890 = 1778, so 1300
    // lies between them.
    EXPECT_EQ(CarInputsLocal::GetTouchAreaDimensionsScaledForScreenSize().size, Vector2(890, 600));
    Touches::All();

    using Kind = WindowEvent::Kind;
    struct Case {
        const char* name;
        Kind kind;
        int finger;
        Vector2 position;
        float steering;
    };
    // With both thumbs down the newer one counts, and when it is lifted the older one takes over
    // again. A finger that leaves its corner is dropped until it is lifted, even if it comes back.
    // The edge at 890 no longer belongs to the corner, and a touch that begins there can't start
    // steering by moving in.
    const Case cases[] = {{"left", Kind::PointerDown, 1, {100, 100}, -1},
                          {"right too: the last one counts", Kind::PointerDown, 2, {2600, 100}, 1},
                          {"right up", Kind::PointerUp, 2, {2600, 100}, -1},
                          {"out of the corner", Kind::PointerMoved, 1, {1300, 100}, 0},
                          {"and back: forgotten", Kind::PointerMoved, 1, {100, 100}, 0},
                          {"up", Kind::PointerUp, 1, {100, 100}, 0},
                          {"on the edge", Kind::PointerDown, 1, {890, 100}, 0},
                          {"from there into the corner", Kind::PointerMoved, 1, {100, 100}, 0},
                          {"up again", Kind::PointerUp, 1, {100, 100}, 0}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Touches::Feed({c.kind, c.finger, c.position, ""});
        App::RunFrame();
        App::RunFrame();
        EXPECT_EQ(player->Steering(), c.steering);
        EXPECT_EQ(player->IsSteering(), c.steering != 0);
    }
    // The simulated size belongs to the whole app and ending the scene doesn't undo it, so later
    // tests would otherwise run with it.
    Display::Simulate(before);
}

// ---------------------------------------------------------------- the spot under it

TEST_F(Cars, ShadowsLieOnTheGroundAndFadeInTheAir) {
    const Ref<Node> road = Node::Make("Road");
    road->SetLayer(*Layers::Find("Road"));
    // The box is 1 high and centred at -0.5, which puts the surface of the road at height 0.
    road->Add<BoxCollider>()->Set({0, -0.5f, 0}, {100, 1, 100});
    const Ref<Node> body = Node::Make("Body");
    const Ref<Node> node = Node::Make("Shadow", body);
    const Ref<MeshRenderer> look = node->Add<MeshRenderer>();
    look->SetMesh(Resources::Load<Mesh>("Square"));
    look->SetMaterial(0, Resources::Load<Material>("CarShadow"));
    const Ref<CarShadow> shadow = node->Add<CarShadow>();
    // The shadow's node hangs below the body and would rise with it, so the component has to bring
    // it back down to the road.
    shadow->RigidBody = body;
    struct Case {
        float height, opacity;  // of the full one
    };
    // The shadow is full up to a height of 0.15 and has half its opacity at 0.225, halfway to 0.3.
    // From 0.5 on nothing is left of it.
    for (const Case& c : {Case{0, 1}, Case{0.15f, 1}, Case{0.225f, 0.5f}, Case{0.5f, 0}, Case{50, 0}}) {
        SCOPED_TRACE(c.height);
        body->SetLocalPosition({3, c.height, 7});
        Run(3);
        // The full value is read from the loaded material and the faded one from the renderer.
        // They can differ only if the shadow fades a material of its own, which keeps one car from
        // fading the shadows of others.
        const float full = Resources::Load<Material>("CarShadow")->GetNumber("_Opacity");
        const float opacity = look->SharedMaterial(0)->GetNumber("_Opacity");
        EXPECT_NEAR(opacity, full * c.opacity, 0.01f);
        // Where the shadow can't be seen its position doesn't matter. Otherwise it has to lie 0.01
        // above the road, right below the body.
        if (c.opacity > 0) {
            EXPECT_LT(glm::distance(node->Position(), Vector3(3, 0.01f, 7)), 1e-3f);
        }
    }
}

// A car in the frontend gets its body and meshes but none of the three effect prefabs, while one
// driven by the AI gets them all. The last argument picks the level of detail, as the name ending
// in LOD1 shows.
TEST_F(Cars, OnlyThoseThatRaceLoadMarksAndTrails) {
    for (const ePlayerType type : {ePlayerType::Frontend, ePlayerType::AI}) {
        SCOPED_TRACE(NameOf(type));
        const auto resources = CarResources::Load("Halden_Coupe", "", type, 1);
        ASSERT_TRUE(resources->CarPrefab && resources->LodMeshesObject && !resources->LodMeshes.empty());
        EXPECT_EQ(resources->LodMeshesObject->TopName(), "Halden_Coupe_LOD1");
        for (const auto& effect : {resources->SkidmarkRendererPrefab, resources->BrakeLightTrailPrefab,
                                   resources->ExhaustTrailPrefab})
            EXPECT_EQ(static_cast<bool>(effect), type == ePlayerType::AI);
    }
}

TEST_F(Cars, AMissingDecalLeavesTheRest) {
    // Loading needs a component to run on, and any will do. A SplinePath serves here and in the
    // next test.
    const Ref<Component> owner = Node::Make("Shop")->Add<SplinePath>();
    // Has to exist before loading begins, as it collects the lines that are counted at the end.
    const CaughtLog log;
    const auto loader = CarResources::LoadAsync(*owner, "Halden_Coupe", "Nowhere", ePlayerType::Local, 0);
    while (loader.Coroutine().IsRunning()) App::RunFrame();
    EXPECT_TRUE(loader.Result()->CarPrefab && loader.Result()->SkidmarkRendererPrefab);
    // The failed decal doesn't fail the whole load: the coroutine ends, the other resources are
    // there, and the result can be asked whether the decal made it.
    EXPECT_FALSE(loader.Result()->HasDecalLoaded("Nowhere"));
    EXPECT_EQ(std::ranges::count_if(log.lines,
                                    [](const std::string& line) {
                                        return line.find("Failed to load resource \"Nowhere\"") != line.npos;
                                    }),
              1);
}

TEST_F(Cars, LoadInTheBackgroundUntilTheyAreStopped) {
    CarController::Setup setup;
    setup.PlayerType = ePlayerType::Frontend;
    setup.CarData = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    setup.Lod = 1;
    const Ref<Component> owner = Node::Make("Shop")->Add<SplinePath>();
    // The points at which a load is given up: before a frame has run, once the resources are there
    // but the coroutine may still be building the car, and after the car is complete.
    enum class Moment { AtOnce, WithItsFiles, WhenItStands };
    for (const Moment stop : {Moment::AtOnce, Moment::WithItsFiles, Moment::WhenItStands}) {
        SCOPED_TRACE(static_cast<int>(stop));
        const auto loader = Make<CarControllerAsyncLoader>(owner, setup);
        const RoutineHandle loading = owner->Start(loader->LoadCarController());
        EXPECT_TRUE(loader->IsLoading());
        // For AtOnce no frame runs at all. WithItsFiles stops at the first frame that has
        // resources, and WhenItStands goes on until the coroutine ends by itself.
        while (stop != Moment::AtOnce && loading.IsRunning() &&
               !(stop == Moment::WithItsFiles && loader->GetCarResources()))
            App::RunFrame();
        if (stop == Moment::WhenItStands) {
            ASSERT_TRUE(loader->IsLoaded() && loader->GetCarController());
            EXPECT_EQ(loader->GetCarController()->CarData, setup.CarData);
            EXPECT_FALSE(loader->GetCarResources()->LodMeshes.empty());
        }
        // One call has to cover all three moments, whether there is only a coroutine to stop or a
        // finished car to destroy. The frames that follow would reveal a load that carries on and
        // still puts a car into the scene.
        loader->StopLoadingAndDestroy();
        Run(0.5f);
        EXPECT_FALSE(loading.IsRunning() || loader->IsLoading() || loader->IsLoaded());
        EXPECT_TRUE(All<CarController>().empty());
    }
}

}  // namespace
}  // namespace torvex::game
