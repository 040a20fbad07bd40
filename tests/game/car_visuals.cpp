// What is seen of a car, without a window: materials, wheels, lamps, ghosts.
#include "game/car_body/car_visuals.h"

#include <set>

#include "caught_log.h"
#include "engine/app/app.h"
#include "engine/render/camera.h"
#include "engine/render/quality.h"
#include "game/car_body/car_shadow.h"
#include "game/car_body/car_suspension_controller.h"
#include "game/car_body/driver_controller.h"
#include "game/cars/ghost_recording.h"
#include "game/driving/cars.h"
#include "game/scenery/place_lighting.h"

namespace torvex::game {

namespace {

using ePlayerType = CarController::ePlayerType;
using eRaceState = CarController::eRaceState;

// Checks a car's look by running frames and then reading nodes, materials and opacities back, with
// no picture taken. Each test gets a race on a straight track: Add puts cars on it, StartRace lets
// them go, and Run steps the frames, calling back before each one so that a test can steer. Tests
// that need only the look instantiate CarVisuals without a controller. Add reads m_isNight, so
// that must be set first, and ghosts that are placed beside the player need the local car added
// before them.
class Visuals : public testing::Test {
protected:
    void SetUp() override { m_race = NewRace(m_track, 1); }
    void TearDown() override { EndScene(); }

    Ref<CarController> Add(ePlayerType type, float distance, std::optional<GhostConfig> ghost = {},
                           const char* variant = "") {
        CarController::Setup setup;
        setup.PlayerType = type;
        setup.CarData = CarDatabase::GetByModel("Halden_Coupe_1_Star");
        setup.CarVariant = variant;
        setup.GhostConfig = ghost;
        setup.Splines = {m_race->Spline};
        setup.CarHeadlightsOnInRace = m_isNight;
        const Pose start = m_track.PoseAt(distance, 0);
        setup.Transform = {nullptr, start.position, start.rotation};
        const Ref<CarController> car = CarController::Create(setup);
        // Only a local car becomes the race's player; a second one would take the place of the
        // first.
        if (type == ePlayerType::Local) m_race->PlayerCar = car;
        return car;
    }
    static void Run(
        float seconds, const std::function<void()>& eachFrame = [] {}) {
        // Half as many frames as kSecond for each second, rounded to the nearest, so a time below
        // half a frame runs none.
        for (int i = 0; i < ToInt32(seconds * kSecond / 2 + 0.5f); ++i) {
            eachFrame();
            App::RunFrame();
        }
    }
    // Searches the first renderer found under the node and gives the material in use, not a copy,
    // so tests can compare it by identity. Without such a slot it returns null, which several
    // callers would dereference.
    static Shared<Material> MaterialOf(const Ref<Node>& node, const std::string& slot) {
        const MeshRenderer& renderer = *node->Find<MeshRenderer>();
        for (int i = 0; i < renderer.SlotCount(); ++i)
            if (renderer.SlotName(i) == slot) return renderer.SharedMaterial(i);
        return nullptr;
    }

    const TestTrack m_track{Straight(1000)};
    Ref<RaceController> m_race;
    bool m_isNight = false;
};

// The names in what the generator writes sort everything.
TEST_F(Visuals, EveryModelHasAllItsParts) {
    const std::vector<std::string>& names = CarDatabase::PrefabNames();
    // The set drops repeats, so models that share a prefab are tried once.
    for (const std::string& name : std::set(names.begin(), names.end())) {
        SCOPED_TRACE(name);
        const CaughtLog log;
        const Ref<CarVisuals> car = InstantiateAs<CarVisuals>(name + "__Rival1");
        // Level 0 comes last, so the checks below see the car in full detail.
        for (const int lod : {1, 2, 0}) car->SetLod(lod);
        EXPECT_EQ(log.errors, 0) << testing::PrintToString(log.lines);
        EXPECT_TRUE(car->GetPaintMaterial() && car->GetCaliperMaterial() && car->WheelBlurEnabled);
        EXPECT_EQ(car->BrakelightGlows.size(), 2u);
        EXPECT_EQ(car->HeadlightGlows.size(), 2u);
        EXPECT_GT(car->LocalBodyBounds.extents.z, 1);
        // Keeps the cars of earlier names out of the later rounds.
        DestroyNow(car->GetNode());
    }
}

TEST_F(Visuals, TwoCarsOfAModelKeepTheirOwnPaint) {
    const Ref<CarVisuals> first = Add(ePlayerType::Local, 50)->Visuals;
    const Ref<CarVisuals> second = Add(ePlayerType::AI, 60, {}, "Halden_Coupe__Rival1")->Visuals;
    const auto paintOf = [](const Ref<CarVisuals>& car) {
        return MaterialOf(car->Lod0MeshVariants.Bases[0], "paint");
    };
    // Kept to show at the end that taking the first car apart leaves the second as it was.
    const Vector4 colour = paintOf(second)->GetVector("_PaintDiffuseColorF0");
    EXPECT_NE(paintOf(first)->GetVector("_PaintDiffuseColorF0"), colour);

    // Fetched now because the component is destroyed below. Its nodes stay, and their materials
    // can still be read.
    const Ref<Node> body = first->Lod0MeshVariants.Bases[0], wheel = first->WheelMeshes[CarWheel::RearLeft];
    // With the coarsest level on show, the clean-up also has to reach the meshes of level 0.
    first->SetLod(2);
    DestroyNow(first);
    // Destroying the look must hand back the shared materials from the resources.
    EXPECT_EQ(MaterialOf(body, "paint"), Resources::Load<Material>("Halden_Coupe_Paint"));
    EXPECT_EQ(MaterialOf(body, "glass"), Resources::Load<Material>("glass"));
    EXPECT_EQ(MaterialOf(wheel, "tyre"), Resources::Load<Material>("tyre"));
    // The shared paint still holds zero, so the car's colour was written to its own copy.
    EXPECT_EQ(MaterialOf(body, "paint")->GetVector("_PaintDiffuseColorF0"), Vector4(0));
    EXPECT_EQ(paintOf(second)->GetVector("_PaintDiffuseColorF0"), colour);
}

TEST_F(Visuals, APanelMayDifferFromTheBody) {
    const Ref<CarVisuals> car = Add(ePlayerType::Frontend, 50)->Visuals;
    // Looked up anew at each call, because applying a variant may give the door another material.
    const auto door = [&] { return MaterialOf(car->Lod0MeshVariants.Doors.at(0), "paint"); };
    EXPECT_EQ(door(), car->GetPaintMaterial());

    // Cloned, so that the changes below stay out of the loaded variant that other cars use.
    const auto variant = CarVariant::Load("Halden_Coupe__Rival2").Clone();
    // The door asks for colours of its own and no decals, which takes it off the material it
    // shared with the body until now.
    variant->DoorPropertyOverrides = {.CustomColors = true, .NoDecals = true};
    variant->DefaultMaterialProperties.BodyMaterial = CarPaintLibrary::eBodyMaterial::CARBON_FIBRE;
    car->ApplyVariant(variant);
    EXPECT_TRUE(door()->GetBool("CARBON_FIBRE")) << "the finish is the body's";
    EXPECT_FALSE(door()->GetBool("DECALS_QUAD_TINT"));
    EXPECT_TRUE(car->GetPaintMaterial()->GetBool("DECALS_QUAD_TINT"));
    EXPECT_NEAR(door()->GetVector("_PaintDiffuseColorF0").y, 0.3564f, 0.005f);
    EXPECT_FALSE(car->Driver->GetNode()->IsActive());
    Run(0.2f);
    EXPECT_NEAR(car->WheelMeshes[0]->Position().y - m_track.PoseAt(50, 0).position.y,
                car->CarPhysics->WheelColliders[0]->radius, 0.01f);
    EXPECT_EQ(car->WheelMeshes[0]->ChildCount(), 4) << "one blocker, however often a variant is applied";

    const CaughtLog log;
    variant->DecalAlbedo = "decal_of_nothing";
    car->ApplyVariant(variant);
    // The count after the first try. Applying the same variant again must add nothing, so a
    // missing decal is reported once and not at every change.
    const int told = log.errors;
    car->ApplyVariant(variant);
    EXPECT_EQ(log.errors, told);
    // Reads the last message, so at least one must have been caught; it has to name the car.
    EXPECT_NE(log.lines.back().find("Halden_Coupe"), std::string::npos);
    EXPECT_FALSE(car->GetPaintMaterial()->GetBool("DECALS_QUAD_TINT"));
}

TEST_F(Visuals, PanelsTakeTheMeshesThatComeWithTheResources) {
    const Ref<CarVisuals> car = Add(ePlayerType::Frontend, 50)->Visuals;
    auto& panels = car->Lod1MeshVariants.MeshInfos;
    const Shared<Mesh> other = Resources::Load<Mesh>("Pip_City_Bases_LOD1");
    // The panel asks for its mesh by name, and the resources set below supply one of that name
    // when the level is shown.
    panels.at(0).MeshName = other->Name();
    // No mesh called Roof comes with the resources, which accounts for the single error expected.
    panels.push_back({nullptr, "Roof"});
    car->SetResources(Make<CarResources>("", "", ePlayerType::Local));
    car->CarResources->LodMeshes = {other};
    const CaughtLog log;
    car->SetLod(1);
    EXPECT_EQ(panels[0].MeshFilter->GetMesh(), other);
    EXPECT_EQ(log.errors, 1);
}

TEST_F(Visuals, LightsWithHighlightsComeFirstAndAParkedCarWritesNothing) {
    const Ref<CarVisuals> car = InstantiateAs<CarVisuals>("Halden_Coupe_LOD0");
    // Each light has a direction, a colour and a share of highlights. The one with highlights is
    // put in the third place on purpose, as it has to come out first.
    InterpolatedSplineLightingNode node;
    node.Light1 = {kRight, {0.5f, 0, 0}, 0};
    node.Light3 = {-kUp, {0, 0, 2}, 1};
    car->UpdateLighting(node, {});
    const Material& paint = *car->GetPaintMaterial();
    // The matrices hold one light to a row, while glm indexes columns; transposed, index 0 is the
    // first light.
    const Matrix4 directions = glm::transpose(paint.GetMatrix("_LightDirs")),
                  colours = glm::transpose(paint.GetMatrix("_LightColors"));
    // The direction is turned round to point at the light: one that shines down is stored as up.
    EXPECT_EQ(directions[0], Vector4(0, 1, 0, 0));
    // Colours are stored squared, 2 as 4 and 0.5 as 0.25, with the share of highlights in the last
    // component.
    EXPECT_EQ(colours[0], Vector4(0, 0, 4, 1));
    EXPECT_EQ(directions[1], Vector4(-1, 0, 0, 0));
    EXPECT_EQ(colours[1], Vector4(0.25f, 0, 0, 0));
    EXPECT_TRUE(paint.GetBool("ONE_SPEC_LIGHT"));

    Instantiate("RoomLighting");
    Add(ePlayerType::Frontend, 10);
    // Time for the car to settle, since wheels and body still move after it is placed.
    Run(6);
    // Counts writes to all materials, so a single one by either car in the next second would fail
    // the test.
    const uint64_t writes = Material::Writes();
    Run(1);
    EXPECT_EQ(Material::Writes(), writes);
}

TEST_F(Visuals, FarFromTheCameraOneMeshTakesThePlaceOfAllOthers) {
    const Ref<CarVisuals> car = InstantiateAs<CarVisuals>("Halden_Coupe_LOD0");
    car->PlayerType = ePlayerType::AI;
    const Ref<Camera> eye = Node::Make("Eye")->Add<Camera>();
    struct Case {
        float away;
        bool isDistant;
    };
    // The whole car comes back a little nearer than where it went.
    for (const Case& c :
         {Case{10, false}, Case{48, false}, Case{52, true}, Case{47, true}, Case{43, false}}) {
        SCOPED_TRACE(c.away);
        // The limits grow with the detail of the quality level, so the distances are scaled by it.
        eye->GetNode()->SetPosition({0, 0, -c.away * Quality::Current().detail});
        App::RunFrame();
        EXPECT_EQ(car->DistantLook->IsActive(), c.isDistant);
        EXPECT_FALSE(car->DistantLook->Find<MeshRenderer>()->m_isOccluded);
        // The whole car is hidden by marking its renderers as occluded, while the distant mesh is
        // switched by its node.
        EXPECT_EQ(car->Lod0MeshVariants.Bases[0]->Find<MeshRenderer>()->m_isOccluded, c.isDistant);
        for (const Ref<MeshRenderer>& wheel : car->WheelMeshRenderers)
            EXPECT_EQ(wheel->m_isOccluded, c.isDistant);
        // The brake lights stay visible at both distances.
        for (const Ref<MeshRenderer>& glow : car->BrakelightGlows) EXPECT_FALSE(glow->m_isOccluded);
    }

    car->PlayerType = ePlayerType::Frontend;
    eye->GetNode()->SetPosition({0, 0, -200});
    App::RunFrame();
    EXPECT_FALSE(car->DistantLook->IsActive()) << "a photographer may be nearer than the main camera";
}

TEST_F(Visuals, WheelsStandOnTheRoadSteerAndBlur) {
    const Ref<CarController> car = Add(ePlayerType::Local, 50);
    CarVisuals& look = *car->Visuals;
    StartRace();
    // The arguments are steering, throttle and brake: here full lock to the right, standing still.
    Run(0.4f, [&] { car->UpdateWheelForces(1, 0, 0); });
    const float road = m_track.PoseAt(50, 0).position.y;
    // The mesh is centred on its hub, so its highest point is the radius.
    const float radius = look.WheelMeshRenderers[CarWheel::RearLeft]->GetMesh()->High().y;
    EXPECT_NEAR(look.WheelMeshes[CarWheel::RearLeft]->Position().y - road, radius, 0.02f);
    EXPECT_NEAR(look.VisualBodyTransform->Position().y, road, 0.03f);
    // The heading of a wheel's right axis with the car's own rotation taken out, so it does not
    // matter which way the road runs.
    const auto outwards = [&](size_t wheel) {
        return Heading(glm::conjugate(car->GetNode()->Rotation()) * look.WheelMeshes[wheel]->Right());
    };
    // Makes sure that there is an angle to see before the next line compares with it.
    EXPECT_GT(car->VisualSteerAngleR, 5);
    EXPECT_NEAR(outwards(CarWheel::FrontRight), 90 + car->VisualSteerAngleR, 0.1f);
    // Wheels on the left are mirrored, so their right axis also points away from the car.
    EXPECT_NEAR(outwards(CarWheel::RearLeft), -90, 0.1f);

    struct Case {
        float mph, sharp, blurred;  // opacities; 0 for hidden
        int queue;
    };
    // The sharp spokes fade out evenly up to 30 mph while the blurred ones rise to 0.75. At 6 mph,
    // a fifth of the way, that gives 0.8 and 0.15. The last case shows that a wheel at rest
    // returns to the solid queue.
    for (const Case& c : {Case{1.5f, 0.95f, 0.0375f, 2030}, Case{6, 0.8f, 0.15f, 3000},
                          Case{31, 0, 0.75f, 3000}, Case{0, 1, 0, 2030}}) {
        look.UpdateWheelBlur(c.mph, 0, 0);
        const auto opacityOf = [](const Ref<MeshRenderer>& spokes) {
            // An inactive node counts as opacity 0, whatever its material still says.
            return spokes->GetNode()->IsActive() ? spokes->SharedMaterial(0)->GetNumber("_WheelSpokesOpacity")
                                                 : 0;
        };
        EXPECT_NEAR(opacityOf(look.WheelSpokeMeshRenderers[1]), c.sharp, 1e-4f) << c.mph;
        EXPECT_NEAR(opacityOf(look.WheelSpokeBlurredMeshRenderers[1]), c.blurred, 1e-4f) << c.mph;
        EXPECT_EQ(look.GetWheelMaterial()->GetRenderQueue(), c.queue);
    }
}

TEST_F(Visuals, TheBodyRearsPullingAwayAndLeansOutOfBends) {
    const Ref<CarVisuals> car = InstantiateAs<CarVisuals>("Halden_Coupe_LOD0");
    const Node& body = *car->VisualBodyTransform;
    // Starts at 170 so that the turn below soon passes 180, where the heading jumps to the
    // negative side. Read as a real turn, that jump would throw the body over.
    float speed = 0, heading = 170;
    Run(0.8f, [&] { car->UpdateBodyRoll(kForward, speed += 0.2f, 0); });
    EXPECT_GT(body.Forward().y, 0.02f);
    Run(3, [&] { car->UpdateBodyRoll(kForward, 30, heading = Utils::ClampAngle(heading + 1.6f)); });
    // The speed no longer changes, so the nose must have come level again.
    EXPECT_NEAR(body.Forward().y, 0, 1e-3f);
    // Turning right lifts the right side, by two degrees at this rate.
    EXPECT_NEAR(body.Right().y, std::sin(Radians(2)), 1e-3f) << "40 degrees a second to the right";
}

TEST_F(Visuals, LampsFollowBrakesAndNight) {
    // Set before the car is added, as the headlights are chosen in its setup.
    m_isNight = true;
    const Ref<CarController> car = Add(ePlayerType::Local, 50);
    CarVisuals& look = *car->Visuals;
    const auto masks = [&] {
        // The second of the two values is the brake's: 0.45 when it is only lit for the night and
        // 1 under braking. The first stays at 0.5.
        return Vector2(MaterialOf(look.Lod0MeshVariants.Bases[0], "brakelight")->GetVector("_EmissiveMasks"));
    };
    StartRace();
    Run(1, [&] { car->UpdateWheelForces(0, 1, 0); });
    EXPECT_EQ(masks(), Vector2(0.5f, 0.45f));
    EXPECT_TRUE(look.HeadlightGlows[0]->IsEnabled());
    // In the car's own frame: the glow must lie ahead of the nose and flat on the road.
    const Vector3 beam = car->GetNode()->ToLocal(look.CarHeadlightGroundGlow->GetNode()->Position());
    EXPECT_GT(beam.z, 4);
    EXPECT_NEAR(beam.y, 0, 0.15f);
    Run(0.2f, [&] { car->UpdateWheelForces(0, 0, 1); });
    EXPECT_EQ(masks(), Vector2(0.5f, 1));

    look.UpdateLights(false, false, true);
    EXPECT_FALSE(look.BrakelightGlows[0]->IsEnabled() ||
                 look.CarHeadlightGroundGlow->Find<MeshRenderer>()->IsEnabled());
}

TEST_F(Visuals, ADriveIsRecordedUnlessTheCarIsPutBack) {
    m_race->RaceEvent->LapCount = 2;
    const Ref<CarController> car =
        Add(ePlayerType::AI, 50, GhostConfig{GhostConfig::GhostMode::RecordGhostData});
    // The trigger is entered by hand below, so the car closes a lap without driving the whole
    // track.
    const Ref<Collider> line = Node::Make("Line")->Add<BoxCollider>();
    line->GetNode()->SetTag("Finish");
    const auto drive = [&] { Run(1, [&] { car->UpdateWheelForces(0.1f, 1, 0); }); };
    StartRace();
    drive();
    // The pose as the first lap ends, one second in. The recorded sample nearest to that time must
    // lie close to it.
    const Pose now = car->GetNode()->WorldPose();
    car->OnTriggerEnter(line);
    drive();
    car->OnTriggerEnter(line);
    car->CreateGhost();
    const Shared<Ghost> ghost = car->RecordedGhost();
    ASSERT_TRUE(ghost);
    EXPECT_EQ(ghost->LapCount, 2);
    EXPECT_NEAR(ghost->LapTimes[0], 1, 0.05f);
    EXPECT_NEAR(ghost->LapTimes[1], 1, 0.05f);
    const auto& samples = ghost->TransformSamples.Samples();
    const auto nearest = std::ranges::min_element(
        samples, {}, [](const TransformSample& sample) { return std::abs(sample.Time - 1); });
    EXPECT_LT(glm::distance(nearest->Position(), now.position), 0.6f);
    EXPECT_GT(nearest->SteerAngle(), 0);
    EXPECT_GT(nearest->MotorTorque, 0);
    EXPECT_NEAR(nearest->RearAxleExtension(), car->Visuals->WheelMeshes[2]->LocalPosition().y, 0.05f);

    // A second recording on the same car. The restart puts the car back on the track, and a drive
    // with such a jump must give no ghost.
    car->Reset(true);
    StartRace();
    car->SetGhostConfig(GhostConfig{GhostConfig::GhostMode::RecordGhostData});
    car->RestartCarOnTrack(0);
    Run(0.2f);
    car->CreateGhost();
    EXPECT_FALSE(car->RecordedGhost());
}

// Stands at each place from the time given until a little before the next one's.
Shared<Ghost> DriveThrough(const std::vector<std::pair<float, Pose>>& places) {
    constexpr float kJump = 0.01f;
    TransformSamples samples(3);
    for (size_t i = 0; i < places.size(); ++i) {
        samples.AddSample(places[i].first, {places[i].second}, 0);
        // Repeats the place just before the next one, or the replay would glide between them.
        // Places at 0 and 4.2 seconds give samples at 0, 4.19 and 4.2. The times must rise by more
        // than kJump, and the last place gets one sample only.
        if (i + 1 < places.size()) samples.AddSample(places[i + 1].first - kJump, {places[i].second}, 0);
    }
    const auto ghost = Make<Ghost>();
    ghost->TransformSamples = samples;
    return ghost;
}

TEST_F(Visuals, AReplayWaitsBesideThePlayerGlidesInAndFinishesInItsTime) {
    Add(ePlayerType::Local, 50);
    const Pose start = m_track.PoseAt(50, 0), end = m_track.PoseAt(90, 0);
    // The drive stays at the start until just before 4.2 seconds, so any sideways movement seen
    // until then is the replay's own.
    const auto drive = DriveThrough({{0, start}, {4.2f, end}, {4.4f, end}});
    drive->LapTimes = {1, 3};
    drive->RaceDuration = 4;
    const Ref<CarController> ghost =
        Add(ePlayerType::AI, 50, GhostConfig{GhostConfig::GhostMode::ReplayGhostData, drive});
    const auto aside = [&] { return start.ToLocal(ghost->GetNode()->Position()).x; };
    // One full width of the car and a gap of 0.75 to the left of the recorded line.
    const float offset = -2 * ghost->Visuals->LocalBodyBounds.extents.x - 0.75f;
    Run(0.08f);
    EXPECT_NEAR(aside(), offset, 0.02f);
    EXPECT_EQ(ghost->SpeedMS, 0);

    StartRace();
    Run(1.04f);
    // After 1.04 seconds 0.48 of the offset is left, as fits an even glide over two seconds.
    EXPECT_NEAR(aside(), offset * 0.48f, 0.05f);
    EXPECT_EQ(ghost->CurrentLap, 1);
    // This makes 3.84 seconds in all, just short of the recorded duration of 4.
    Run(2.8f);
    EXPECT_NEAR(aside(), 0, 0.011f);
    EXPECT_FALSE(ghost->Finished);
    const CaughtLog log;  // it never boosted
    Run(0.3f);
    EXPECT_NEAR(ghost->FinishTime, 4, 0.05f);
    EXPECT_EQ(ghost->RaceState, eRaceState::Finished);
    // Runs beyond the last sample at 4.4 seconds, where the ghost must stay at the end.
    Run(0.6f);
    EXPECT_LT(glm::distance(ghost->GetNode()->Position(), end.position), 0.02f);

    ghost->Reset(true);
    // Puts the race back to before its start, as the ghost's waiting depends on it.
    m_race->RaceStartTime = 0;
    Run(0.08f);
    EXPECT_NEAR(aside(), offset, 0.02f) << "when the race is restarted it waits at the start again";

    // A replay without a drive is refused, and that is the only error caught since the log was
    // opened.
    EXPECT_FALSE(
        Add(ePlayerType::AI, 70, GhostConfig{GhostConfig::GhostMode::ReplayGhostData})->IsReplayingGhost());
    EXPECT_EQ(log.errors, 1) << "there was nothing to replay";
}

TEST_F(Visuals, AGhostIsSeeThroughNearThePlayerAndGoneBeforeTheCamera) {
    struct Case {
        Vector3 offset;
        float density, marker;
        bool isSolid;
    };
    // The first place comes after 3.2 seconds, when the glide from beside the player is over, so
    // the offsets below are the true ones.
    constexpr float kFirst = 3.2f, kEach = 0.2f;  // seconds
    const Case cases[] = {{{0, 0, 3.9f}, 1, 0, false},     {{0, 0, 5}, 0.5f, 0, true},
                          {{0, 0, 6.1f}, 0, 0.55f, true},  {{3, 0, 0}, 0.75f, 0, true},
                          {{0, 0, -1.5f}, 0.5f, 0, false}, {{0, 0, -6.5f}, 0, 0.75f, false},
                          {{0, 0, -30}, 0, 1, true}};
    const Ref<CarController> player = Add(ePlayerType::Local, 50);
    Run(0.4f, [&] { player->RaceState = eRaceState::Intro; });  // until it stands still
    const Pose place = player->GetNode()->WorldPose();
    // The camera is 6.5 behind the player, so the last case but one puts the ghost right at it,
    // where neither body nor proxy may show.
    Node::Make("Camera")->Add<Camera>()->GetNode()->SetPosition(place.Point({0, 0.6f, -6.5f}));
    std::vector<std::pair<float, Pose>> places{{0.0f, place}};
    float time = kFirst;
    for (const Case& c : cases)
        places.emplace_back(std::exchange(time, time + kEach), Pose{place.Point(c.offset), place.rotation});
    // Gives the last case an end, so that it too is held until just before the next sample.
    places.emplace_back(time, place);
    const Ref<CarController> ghost =
        Add(ePlayerType::AI, 50, GhostConfig{GhostConfig::GhostMode::ReplayGhostData, DriveThrough(places)});
    const CarVisuals& look = *ghost->Visuals;
    StartRace();
    // Stops 0.08 short of the first place. Each later step of 0.2 then ends about 0.12 into a
    // stand, well away from the jumps. The player is held in its intro so that it does not drive
    // off.
    Run(kFirst - 0.08f, [&] { player->RaceState = eRaceState::Intro; });
    for (const Case& c : cases) {
        SCOPED_TRACE(Length(c.offset));
        Run(kEach);
        EXPECT_NEAR(look.CarGhostProxy->Find<MeshRenderer>()->SharedMaterial(0)->GetNumber("_Density"),
                    c.density, 0.02f);
        // The proxy is switched off at density 0 and not drawn invisibly.
        EXPECT_EQ(look.CarGhostProxy->IsActive(), c.density > 0);
        // Body and proxy are separate: at density 0.5 the body shows ahead of the player but not
        // close behind.
        EXPECT_EQ(look.Visible(), c.isSolid);
        EXPECT_NEAR(ghost->MarkerOpacity, c.marker, 0.02f);
        EXPECT_EQ(ghost->SpeedMS, 0);
    }
}

TEST_F(Visuals, AGhostStartsBesideThePlayerOnANarrowRoadToo) {
    // The race from SetUp is on the usual road, so it is ended before another is made. Add still
    // takes poses from m_track, which fits because both roads are straight and equally long.
    EndScene();
    Plan narrow = Straight(1000);
    narrow.roadWidth = 9;
    m_race = NewRace(TestTrack(narrow), 1);
    Add(ePlayerType::Local, 50);
    // Negative is to the left. Even on this road the ghost must be more than 2 to the side.
    EXPECT_LT(Add(ePlayerType::AI, 50, GhostConfig{})->CalculateGhostStartOffset(), -2);
}

TEST_F(Visuals, AnUnwantedGhostIsSeenOnlyAtStartAndFinish) {
    Add(ePlayerType::Local, 50);
    const Ref<CarController> ghost = Add(ePlayerType::AI, 50, GhostConfig{});
    ghost->HideGhost = true;
    Run(0.04f);
    EXPECT_LT(ghost->GhostStartOffset(), -2);
    struct Case {
        eRaceState state;
        bool isClose, isShown;
    };
    // Racing hides the ghost, unless the finish is close; the intro and the finished state show
    // it.
    for (const Case& c : {Case{eRaceState::Intro, false, true}, Case{eRaceState::Racing, false, false},
                          Case{eRaceState::RestartingPosition, false, false},
                          Case{eRaceState::Racing, true, true}, Case{eRaceState::Finished, false, true}}) {
        ghost->RaceState = c.state;
        ghost->InCloseFinish = c.isClose;
        Run(0.04f);
        EXPECT_EQ(ghost->Visuals->Visible(), c.isShown) << NameOf(c.state);
        EXPECT_EQ(ghost->Visuals->CarShadow->GetNode()->IsActive(), c.isShown);
    }
}

TEST_F(Visuals, ARestartedCarBlinksForASecond) {
    const Ref<CarController> car = Add(ePlayerType::Local, 50);
    StartRace();
    car->RestartCarOnTrack(0);
    int blinks = 0;
    bool wasSolid = true;
    Run(1.2f, [&] {
        car->UpdateWheelForces(0, 1, 0);
        // At each frame exactly one of body and proxy is shown, so the car never vanishes
        // altogether.
        EXPECT_NE(car->Visuals->Visible(), car->Visuals->CarGhostProxy->IsActive());
        // Counts the changes from solid to hidden: the exchange gives the state of the frame
        // before and stores the present one.
        blinks += std::exchange(wasSolid, car->Visuals->Visible()) && !car->Visuals->Visible();
    });
    EXPECT_EQ(blinks, 4);
    EXPECT_TRUE(car->Visuals->Visible());
}

TEST_F(Visuals, SuspensionPartsFollowTheirWheel) {
    using Type = CarSuspensionController::SuspensionType;
    struct Case {
        Type type;
        Vector3 tip;  // where the point that lay on the target ends up
    };
    for (const Case& c : {Case{Type::LookAt, {2, 1, 0.5f}}, Case{Type::HingeAlign, {2, 1, 0}},
                          Case{Type::Track, {2, 1, 0.5f}}}) {
        // The arm sits at the body's origin and the hub one unit to its right, so the arm's point
        // kRight begins exactly on the target.
        const Ref<Node> body = Node::Make("Body"), hub = Node::Make("Hub", body),
                        arm = Node::Make("Arm", body);
        // Moved and turned, so the parts must work in the body's frame and not only in that of the
        // world.
        body->SetWorldPose({{5, 0, 9}, FromEuler({0, 70, 0})});
        hub->SetLocalPosition({1, 0, 0});
        const Ref<CarSuspensionController> rig = arm->Add<CarSuspensionController>();
        rig->m_target = hub;
        rig->m_type = c.type;
        // Looking at the hub leaves an arm of length 1 too short once the hub is about 2.3 away,
        // so it is stretched. Track moves the whole arm along and needs no stretching.
        rig->m_scaleX = c.type != Type::Track;
        // A first step with the hub at rest, so that the rig can start from that pose before the
        // hub moves.
        Run(0.04f);
        hub->SetLocalPosition({2, 1, 0.5f});
        Run(0.04f);
        EXPECT_LT(glm::distance(body->ToLocal(arm->ToWorld(kRight)), c.tip), 1e-3f) << NameOf(c.type);

        const CaughtLog log;
        // The target now hangs from the part that follows it, so each step would push it further;
        // the rig must switch itself off.
        hub->SetParent(arm);
        Run(0.04f);
        EXPECT_FALSE(rig->IsEnabled());
    }
}

}  // namespace
}  // namespace torvex::game
