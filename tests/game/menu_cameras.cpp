// The views of the menus under a player's fingers, in the places as they are built.
#include "core/events/game_event_codes.h"
#include "engine/app/app.h"
#include "engine/app/display.h"
#include "engine/camera/camera_blender.h"
#include "engine/physics/physics.h"
#include "engine/uikit/canvas.h"
#include "game/driving/cars.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/hub.h"
#include "game/hub/hub_camera.h"
#include "game/hub/hub_photo_setup.h"
#include "game/hub/shop_camera.h"
#include "game/hub/world_map_camera.h"
#include "game/scenery/realtime_reflection.h"
#include "tools/showroom.h"

namespace torvex::game {
namespace {

// Opens the menu places, feeds them simulated fingers and measures where the camera comes to rest.
// Open replaces the scene, puts a camera with a blender at m_eye and a car into the place, and
// must come before any gesture. Swipe sends the touches and runs the frames itself, Pinch is built
// on it, and Wait lets the movement run out before a pose is read. Touches are in pixels of a
// window of 1280 by 720, unless a test simulates another one.
class MenuCameras : public testing::Test {
protected:
    void TearDown() override {
        EndScene();
        // The simulated size outlasts the scene, so a test with another window must not leave it
        // to the next one.
        Display::Simulate({1280, 720});
    }
    void Open(const std::string& place) {
        // Lets a test open several places in turn. References into the old scene, such as the Hub
        // that FillGarage returns, have to be fetched again after this.
        EndScene();
        m_eye = Node::Make("Camera");
        m_eye->Add<Camera>();
        m_eye->Add<CameraBlender>();
        m_car = Node::Make("Showroom")->Add<Showroom>()->Open(place, "Halden_Coupe");
        Wait(30);
    }
    static void Wait(int frames) {
        for (int i = 0; i < frames; ++i) App::RunFrame();
    }
    struct Stroke {
        Vector2 from, to;
    };
    // All fingers at once, in a second.
    static void Swipe(const std::vector<Stroke>& strokes, const std::function<void()>& afterFrame = [] {}) {
        using Kind = WindowEvent::Kind;
        constexpr int kFrames = 25;
        // Frame 0 puts the fingers down, 1 to 25 move them and 26 lifts them: 27 frames in all,
        // with the end point reached at frame 25.
        for (int frame = 0; frame <= kFrames + 1; ++frame) {
            const Kind kind = frame == 0        ? Kind::PointerDown
                              : frame > kFrames ? Kind::PointerUp
                                                : Kind::PointerMoved;
            // Ids count from 1 in the order of the strokes, so a finger keeps its id from down to
            // up. All of them are fed before the frame runs, which therefore sees them together.
            for (int finger = 1; const auto& [from, to] : strokes)
                Touches::Feed({kind, finger++, from + (to - from) * Fraction(float(frame), 0, kFrames), ""});
            App::RunFrame();
            // Lets a test check each frame of a gesture, not just its result.
            afterFrame();
        }
    }
    // Both numbers are distances from the middle of the window, half the gap between the fingers.
    // Pinch(20, 600) spreads them from 40 to 1200 pixels and zooms in; Pinch(600, 20) zooms out.
    static void Pinch(float from, float to) {
        Swipe({{{640 - from, 360}, {640 - to, 360}}, {{640 + from, 360}, {640 + to, 360}}});
    }
    // All places taken by cars of one model.
    static Hub& FillGarage(const char* model) {
        const auto garage = List<Shared<UserCar>>::New();
        for (int slot = 0; slot < UserCarManager::kMaxHeroCars; ++slot) {
            garage.Add(Make<UserCar>());
            // A car of its own for each slot, although the model is the same: the tests select
            // cars by m_userCar.
            garage[slot]->userCarId = Guid::Random();
            garage[slot]->carId = CarDatabase::GetByPrefabName(model)->Guid;
        }
        Hub::Get()->SetupWithCars(garage);
        return *Hub::Get();
    }
    // From the eye to the nearest point of the body; 0 if that point is the eye itself.
    static float Gap(const HeroCarData& car, const Vector3& eye) {
        return Length(Physics::ClosestPoint(*car.m_carController->Physics->BodyCollider, eye) - eye);
    }
    // Measured to the point the camera circles, not to the body as in Gap.
    float Distance() const { return Length(m_eye->Position() - First<HubCamera>()->Target->Position()); }

    Ref<Node> m_eye;
    Ref<CarController> m_car;
};

TEST(TouchFilters, ForgetAsFastAtAnyFrameRate) {
    EXPECT_NEAR(TouchVirtualCameraBase::GetTimeAdjustedFilterDamping(0.95f, 1 / 60.0f), 0.95f, 1e-5f);
    // The filter keeps 0.95 per frame at 60 Hz. Squaring it for a frame twice as long gives
    // 0.9025, which the tolerance rules out; 0.95 / (0.95 + 2 * 0.05) = 0.9048 fits.
    EXPECT_NEAR(TouchVirtualCameraBase::GetTimeAdjustedFilterDamping(0.95f, 1 / 30.0f), 0.905f, 1e-3f);
}

TEST_F(MenuCameras, OneFingerOrbitsBetweenFloorAndLamps) {
    Open("Hub");
    const float heading = Heading(m_eye->Forward()), distance = Distance(), height = m_eye->Position().y;
    Swipe({{{400, 300}, {700, 340}}});
    // Two headings may lie on either side of the point where the circle starts again, so their
    // difference goes through ClampAngle before it is compared.
    EXPECT_GT(Utils::ClampAngle(Heading(m_eye->Forward()) - heading), 30);
    EXPECT_NEAR(Distance(), distance, 0.01f);
    EXPECT_NEAR(m_eye->Position().y, height, 0.01f) << "a stroke near an axis counts for that one only";

    // A stroke of 680 pixels is meant to run into the limit. At the top that is a tilt of 24
    // degrees, read from the forward vector as minus its sine; at the bottom, after the stroke
    // back, it is a height of about 0.25.
    Swipe({{{600, 700}, {600, 20}}});
    Wait(50);
    EXPECT_NEAR(m_eye->Forward().y, -std::sin(Radians(24)), 0.02f);
    Swipe({{{600, 20}, {600, 700}}});
    Wait(50);
    EXPECT_NEAR(m_eye->Position().y, 0.25f, 0.06f);

    // With the clock stopped, frames still run and touches still arrive, but the camera must stay.
    // The scale is global, so it is set back before the check.
    Clock::SetScale(0);
    const Vector3 paused = m_eye->Position();
    Pinch(50, 300);
    Clock::SetScale(1);
    EXPECT_EQ(m_eye->Position(), paused);
}

TEST_F(MenuCameras, ADragAcrossAWindowOfAnySizeTurnsAsFar) {
    // Window and stroke grow by the same factor: at 3 the drag covers 600 of 3840 pixels, at 1 it
    // covers 200 of 1280. The turn must depend on that share, not on the pixels.
    const auto turnIn = [&](float size) {
        Display::Simulate(Vector2(1280, 720) * size);
        Open("Hub");
        const float heading = Heading(m_eye->Forward());
        Swipe({{Vector2(400, 300) * size, Vector2(600, 300) * size}});
        return Utils::ClampAngle(Heading(m_eye->Forward()) - heading);
    };
    EXPECT_NEAR(turnIn(3), turnIn(1), 0.1f);
}

TEST_F(MenuCameras, OnlyTouchesInTheRegionCount) {
    for (const Canvas::Mode mode : {Canvas::Mode::Screen, Canvas::Mode::World}) {
        SCOPED_TRACE(NameOf(mode));
        Open("Hub");
        const Ref<Camera> onlooker = Node::Make("Onlooker")->Add<Camera>();
        // Switched off so that it doesn't take over the picture; it serves only to find where the
        // region lies on the screen. For a canvas in the world its place, 500 in front of the
        // sheet, decides that.
        onlooker->SetEnabled(false);
        onlooker->GetNode()->SetPosition({0, 0, -500});
        // The anchors run from 0.5 to 1 across and the size adds nothing, so the region is the
        // right half of the sheet. The first stroke below stays left of the middle at 640, the
        // second right of it.
        const std::string text = Format(R"(
node: Sheet
components:
  - Rectangle:
      size: [1136, 640]
  - Canvas:
      m_mode: {0}
children:
  - node: RightHalf
    components:
      - Rectangle:
          anchor: [0.5, 0, 1, 1]
          size: [0, 0])",
                                        NameOf(mode));
        const Ref<Node> sheet =
            Instantiate(*Template::FromYaml(ParseYaml(text, "Sheet"), "Sheet", LogContentError));
        First<HubCamera>()->SetTouchRegion(sheet->FindNode("RightHalf")->Find<Rectangle>(), onlooker);
        const float heading = Heading(m_eye->Forward());
        Swipe({{{200, 300}, {500, 300}}});
        EXPECT_NEAR(Heading(m_eye->Forward()), heading, 0.01f);
        Swipe({{{700, 300}, {1000, 300}}});
        EXPECT_GT(Utils::ClampAngle(Heading(m_eye->Forward()) - heading), 30);
    }
}

TEST_F(MenuCameras, TwoFingersZoomUpToTheBodyAndRoll) {
    Open("Hub");
    // Three wide pinches, so that the limit is reached from wherever the zoom starts.
    for (int i = 0; i < 3; ++i) Pinch(20, 600);
    const float gap =
        Length(m_eye->Position() - Physics::ClosestPoint(*m_car->Physics->BodyCollider, m_eye->Position()));
    EXPECT_GT(gap, 0.1f);
    EXPECT_LT(gap, 0.9f);
    for (int i = 0; i < 3; ++i) Pinch(600, 20);
    EXPECT_NEAR(Distance(), First<HubCamera>()->GetMaxTargetDistance(), 0.01f);

    // A bare box stands in for a car: it shares the car's layer and sits where the camera is,
    // turned the same way. It is 4 long, so its near face is 2 closer to the target; with about
    // 0.3 to spare the camera ends 2.3 nearer.
    const Ref<Node> other = Node::Make("Other car");
    other->SetLayer(m_car->GetNode()->Layer());
    other->SetWorldPose({m_eye->Position(), m_eye->Rotation()});
    other->Add<BoxCollider>()->Set(Vector3(0), {2, 1.4f, 4});
    Wait(2);
    EXPECT_NEAR(Distance(), First<HubCamera>()->GetMaxTargetDistance() - 2.3f, 0.06f)
        << "it stays before a car behind it";

    First<HubCamera>()->RollRotationForce = 0.6f;  // as for photos
    // The line between the fingers turns by 90 degrees, and they are 400 pixels apart at the start
    // and at the end, so no zoom is left over. The roll of 30 degrees shows in the right vector,
    // whose height is then sin 30 = 0.5.
    Swipe({{{440, 360}, {640, 560}}, {{840, 360}, {640, 160}}});
    EXPECT_NEAR(First<HubCamera>()->RollRotationAng, 30, 0.5f);
    EXPECT_NEAR(std::abs(m_eye->Right().y), 0.5f, 0.05f);
}

// There the camera looks beside the car, to leave room for the list, and lower than a high body reaches.
TEST_F(MenuCameras, WhileACarIsPaintedThePinchStopsAtItsBody) {
    for (const char* model : {"Tarn_Thimble", "Auric_Solidus", "Ridgeway_Packmule"}) {
        Open("Hub");
        Hub& hub = FillGarage(model);
        hub.SetCarCustomisationPreviewActive(true);
        Wait(20);
        for (int turn = 0; turn < 12; ++turn) {
            SCOPED_TRACE(Format("{0}, turn {1}", model, turn));
            Swipe({{{400, 300}, {520, 300}}});
            Wait(20);
            for (int i = 0; i < 3; ++i) Pinch(20, 600);
            // After the fingers are lifted the camera may glide on, but by less than 0.1 a frame.
            // One that is pushed out of the body and drawn in again in turn would jump farther.
            Vector3 before = m_eye->Position();
            for (int frame = 0; frame < 20; ++frame) {
                Wait(1);
                ASSERT_LT(Length(m_eye->Position() - before), 0.1f);
                ASSERT_GT(Gap(hub.HeroCars()[0], m_eye->Position()), 0.1f);
                before = m_eye->Position();
            }
        }
    }
}

// All that is drawn of the room stops a ray here, as the cars do.
TEST_F(MenuCameras, NothingCoversTheCarHoweverItIsTurned) {
    // Sends rays from the eye to five points of the body: the top, both sides, front and back,
    // drawn in to 0.8 of the bounds. A ray may meet nothing or this body; any other collider
    // covers the car.
    const auto expectWholeCar = [](const Vector3& eye, const MeshCollider& body) {
        ASSERT_GT(Length(Physics::ClosestPoint(body, eye) - eye), 0.3f);
        const Vector3 size = body.Mesh()->data.Bounds().second * 0.8f;
        for (const Vector3& end :
             {Vector3(0, 1, 0), {1, 0.5f, 0}, {-1, 0.5f, 0}, {0, 0.5f, 1}, {0, 0.5f, -1}}) {
            const Vector3 way = body.GetNode()->ToWorld(end * size) - eye;
            const RayHit hit = Physics::RayCast(eye, Normalised(way), Length(way));
            ASSERT_TRUE(!hit || hit.collider.Get() == &body) << hit.collider->GetNode()->Path();
        }
    };
    for (const char* model : {"Tarn_Thimble", "Auric_Solidus", "Ridgeway_Packmule"}) {
        Open("Hub");
        Hub& hub = FillGarage(model);
        const Ref<Node> room = hub.FindNode("Environment"), dressing = room->FindNode("Dressing");
        // Active and with its mesh before the loop below, which makes colliders from the meshes it
        // finds. Done later, the decoration would not stop a ray.
        dressing->SetActive(true);
        dressing->Find<MeshRenderer>()->SetMesh(Resources::Load<Mesh>("Garage_Christmas"));
        for (const Ref<MeshRenderer>& thing : room->FindAllInChildren<MeshRenderer>()) {
            const auto shape = Make<MeshFile>();
            shape->data = thing->GetMesh()->Data();
            thing->GetNode()->Add<MeshCollider>()->SetMesh(shape);
        }

        HubCamera& orbit = *hub.DefaultCamera();
        for (const HeroCarData& car : hub.HeroCars()) {
            EventRouter::Route(GameEventCode::UserCar_SelectedCarChanged, car.m_userCar);
            Wait(20);
            // One counter runs through two zooms, three tilts and 72 turns. View 9, for instance,
            // has zoom 1, tilt 0 (9 / 2 % 3 = 1) and turn 5 (9 / 6 * 5).
            for (int view = 0; view < 6 * 72; ++view) {
                orbit.ZoomFactor = view % 2;
                const Vector3 angles(24 * (view / 2 % 3 - 1), view / 6 * 5, 0);
                const float distance = orbit.ZoomFactor > 0 ? orbit.GetMaxTargetDistance() : 2.5f;
                SCOPED_TRACE(Format("{0}, zoom {1}, tilt {2}, turn {3}",
                                    car.m_carController->GetNode()->Path(), orbit.ZoomFactor, angles.x,
                                    angles.y));
                // Puts the camera on a sphere around its target, looking inward. The frames that
                // follow let its own rules move it from there, and the result of those is what is
                // checked.
                orbit.GetNode()->SetPosition(orbit.Target->Position() -
                                             FromEuler(angles) * kForward * distance);
                Wait(10);
                // A failed ASSERT inside the lambda only leaves the lambda; this makes it end the
                // test.
                ASSERT_NO_FATAL_FAILURE(
                    expectWholeCar(orbit.GetNode()->Position(), *car.m_carController->Physics->BodyCollider));
            }
        }
        // The orbit may have hidden cars that stood in its way. Once another camera is current,
        // each of them has to be back.
        hub.SetCurrentCamera(Node::Make("Idle film")->Add<VirtualCamera>());
        for (const HeroCarData& car : hub.HeroCars()) EXPECT_TRUE(car.m_carController->GetNode()->IsActive());
    }
}

TEST_F(MenuCameras, NoNeighbourStandsInTheWayOfACloseUp) {
    Open("Hub");
    Hub& hub = FillGarage("Ridgeway_Packmule");
    for (const HeroCarData& selected : hub.HeroCars()) {
        EventRouter::Route(GameEventCode::UserCar_SelectedCarChanged, selected.m_userCar);
        for (int turn = 0; turn < 360; turn += 15) {
            SCOPED_TRACE(Format("{0}, turn {1}", selected.m_carController->GetNode()->Path(), turn));
            // Each round starts from the orbit again, so that the glide to the wheel sets out from
            // the chosen angle.
            hub.SetDefaultCamera();
            Wait(20);
            Node& orbit = *hub.DefaultCamera()->GetNode();
            orbit.SetPosition(hub.DefaultCamera()->Target->Position() -
                              FromEuler({8, float(turn), 0}) * kForward * 7.3f);
            Wait(2);
            hub.SetCustomisationWheelAreaCamera();
            // Looks at m_eye, the picture as it is blended, and not at the close-up camera: it is
            // on the way between the two that the view could pass through a neighbour. A hidden
            // car may be passed through.
            const auto expectFreeView = [&] {
                for (const HeroCarData& car : hub.HeroCars())
                    EXPECT_TRUE(!car.m_carController->GetNode()->IsActive() ||
                                Gap(car, m_eye->Position()) > 0.1f);
            };
            for (int frame = 0; frame < 20; ++frame) {
                Wait(1);
                expectFreeView();
            }
            Swipe({{{400, 300}, {420, 300}}}, expectFreeView);  // back to the whole car
        }
    }
}

TEST_F(MenuCameras, APhotoOfCarsInARowIsTakenFromOutsideThem) {
    for (const char* model : {"Tarn_Thimble", "Auric_Solidus", "Ridgeway_Packmule"}) {
        Open("Hub");
        Hub& hub = FillGarage(model);
        EventRouter::Route(GameEventCode::UserCar_SelectedCarChanged, hub.HeroCars().back().m_userCar);
        hub.PhotoSetup()->EnablePhotoSetup();
        hub.PhotoSetup()->ToNextPhotoSetup();
        HubCamera& orbit = *First<HubCamera>();
        // Three zooms for each of 36 directions: view 7 has zoom 0.3 and turn 20.
        for (int view = 0; view < 3 * 36; ++view) {
            const int turn = view / 3 * 10;
            orbit.ZoomFactor = 0.3f * static_cast<float>(view % 3);
            SCOPED_TRACE(Format("{0}, zoom {1}, turn {2}", model, orbit.ZoomFactor, turn));
            // The camera is put only one unit from its target, and after two frames it has to be
            // outside the bodies.
            orbit.GetNode()->SetPosition(orbit.Target->Position() -
                                         FromEuler({5, float(turn), 0}) * kForward);
            Wait(2);
            for (const HeroCarData& car : hub.HeroCars()) EXPECT_GT(Gap(car, orbit.GetNode()->Position()), 0);
        }
    }
}

TEST_F(MenuCameras, ANarrowScreenWidensTheLensOnce) {
    Display::Simulate({1024, 768});
    Open("Hub");
    // Setup runs at each visit. If it widened the lens from its current angle and not from the
    // first one, three visits would go past 31 degrees.
    for (int visit = 0; visit < 3; ++visit) First<HubCamera>()->Setup();
    EXPECT_NEAR(First<HubCamera>()->Camera->m_fieldOfView, 31, 0.05f);

    const Ref<PhotoCamera> photo = First<PhotoCamera>(Inactive::Too);
    const Pose home = photo->GetNode()->WorldPose();
    for (int visit = 0; visit < 3; ++visit) photo->AdjustForAspectRatio();
    // Measured in the frame of the first pose, so z is the way straight back: 6.5 / 3, about 2.17,
    // once and not three times.
    EXPECT_NEAR(home.ToLocal(photo->GetNode()->Position()).z, -6.5f / 3, 0.01f);
}

TEST_F(MenuCameras, ADragLeavesTheCloseUp) {
    Open("Hub");
    const Ref<CustomisationCamera> closeUp = First<CustomisationCamera>(Inactive::Too);
    Hub::Get()->SetCustomisationBodyAreaCamera();
    closeUp->SetVehicleHeight(1.3f);
    Wait(30);
    // ToScreen gives pixels in x and y and the distance ahead of the camera in z, so one call
    // checks both the height in the picture and the 8 units.
    const Vector3 car = Camera::Main()->ToScreen(closeUp->Camera->m_follow->Position());
    EXPECT_NEAR(car.y / 720, 1 - 0.7f, 0.01f);
    EXPECT_NEAR(car.z, 8.0f, 0.01f);
    Swipe({{{400, 300}, {450, 300}}});
    EXPECT_EQ(First<CameraBlender>()->Live()->GetNode()->Name(), "HubCamera");
}

TEST_F(MenuCameras, TheShopTurnsItsCarAndGlidesToItsHeight) {
    Open("ShopHub");
    const Vector3 nose = m_car->GetNode()->Forward();
    Swipe({{{400, 300}, {700, 300}}});
    // Here the finger turns the car and not the camera, and to the right means a falling heading.
    EXPECT_LT(Utils::ClampAngle(Heading(m_car->GetNode()->Forward()) - Heading(nose)), -15);

    int calls = 0;
    First<ShopCamera>()->SetVehicleHeight(0.48f, [&] { ++calls; });
    // The callback belongs to the end of the glide: not yet called after 10 frames, and called
    // once after 30.
    Wait(10);
    EXPECT_EQ(calls, 0);
    Wait(20);
    EXPECT_EQ(calls, 1);
    EXPECT_NEAR(m_eye->Position().y, 1, 0.001f);

    Display::Simulate({1024, 768});
    First<ShopCamera>()->SetVehicleHeight(1.3f);
    Wait(30);
    EXPECT_NEAR(First<MixingCamera>()->m_weights[0], 0.8f, 0.001f);
}

TEST_F(MenuCameras, TheMapFollowsTheFingerWithinItsBounds) {
    Open("WorldMapHub");
    for (int i = 0; i < 2; ++i) Pinch(600, 20);
    // The finger goes left, so the map follows it and the camera moves right. Four strokes are
    // more than enough to reach the bound.
    for (int i = 0; i < 4; ++i) Swipe({{{1200, 300}, {50, 300}}});
    EXPECT_NEAR(m_eye->Position().x, 180, 0.1f);
    for (int i = 0; i < 6; ++i) Pinch(20, 600);
    EXPECT_NEAR(m_eye->Position().y, 52, 0.1f);
    for (int i = 0; i < 4; ++i) Swipe({{{1200, 300}, {50, 300}}});
    EXPECT_NEAR(m_eye->Position().x, 180 + 21.6f, 0.1f) << "from near, it may look past the edge";
}

TEST_F(MenuCameras, TheMapFliesToAPinAndRefusesASecondFlight) {
    Open("WorldMapHub");
    WorldMapCamera& map = *First<WorldMapCamera>();
    const Vector3 pin = First<Showroom>()->FindNode("WorldMapHub/Markers/Road2Boss")->Position();
    std::string calls;
    const auto fly = [&](const Vector3& to) {
        map.MoveTo(
            to, [&] { calls += "half "; }, [&] { calls += "end "; });
    };
    fly(pin);
    Wait(15);
    // Asked for in the middle of a flight, this one is ignored: the calls below come from the
    // first flight alone, and the camera still arrives at the pin.
    fly({0, 2, 0});
    EXPECT_EQ(calls, "");
    Wait(10);
    EXPECT_EQ(calls, "half ");
    Wait(15);
    EXPECT_EQ(calls, "half end ");
    EXPECT_LT(glm::distance(Vector2(Camera::Main()->ToScreen(pin)), Vector2(640, 360)), 1);
    // Both callbacks run within the call itself, without a frame between, so a caller must be
    // ready for them before MoveTo returns.
    fly(pin);
    EXPECT_EQ(calls, "half end half end ") << "it is there already";

    fly({500, 2, 0});
    Wait(38);
    // The goal at 500 is out of bounds. The flight ends 10.8 past 180, half of the 21.6 that the
    // nearest zoom allows.
    EXPECT_NEAR(m_eye->Position().x, 180 + 10.8f, 0.1f);
}

// ---------------------------------------------------------------- the mirroring floor

TEST_F(MenuCameras, OneFloorMirrorsAtATimeAndOnlyOnHighQuality) {
    // The quality is a global setting, kept here and put back in the last line.
    const DeviceQuality::Quality quality = DeviceQuality::GetQuality();
    DeviceQuality::SetQuality(DeviceQuality::Quality::Medium);
    Open("Hub");
    EXPECT_FALSE(First<RealtimeReflection>(Inactive::Too)->ReflectionCamera());

    DeviceQuality::SetQuality(DeviceQuality::Quality::High);
    // The place is opened again, so that its floor starts under the new quality.
    Open("Hub");
    const Ref<RealtimeReflection> first = First<RealtimeReflection>();
    const Ref<RealtimeReflection> second = Node::Make("Floor")->Add<RealtimeReflection>();
    Wait(2);
    ASSERT_TRUE(first->ReflectionCamera());
    EXPECT_FALSE(second->ReflectionCamera());

    // It sees a lamp where the main camera sees its image, and nothing that lies below the floor.
    const Camera& mirror = *first->ReflectionCamera();
    EXPECT_EQ(mirror.TargetSize(), Vector2(1280, 720));
    // The floor lies at height 0, so the image of a lamp at height 1 appears at height -1. Both
    // cameras must put it on the same pixel.
    EXPECT_LT(
        glm::distance(Vector2(mirror.ToScreen({1, 1, 0})), Vector2(Camera::Main()->ToScreen({1, -1, 0}))),
        0.5f);
    // Depth after projection, where -1 is the near plane. A point 0.1 below the floor falls before
    // that plane and is cut off, one 0.1 above stays: the near plane lies in the floor.
    const auto depth = [&](float y) {
        const Vector4 seen = mirror.Projection() * mirror.WorldToCamera() * Vector4(0, y, 0, 1);
        return seen.z / seen.w;
    };
    EXPECT_LT(depth(-0.1f), -1);
    EXPECT_GT(depth(0.1f), -1);

    first->SetEnabled(false);
    Wait(2);
    EXPECT_TRUE(second->ReflectionCamera()) << "the waiting one takes over";
    DeviceQuality::SetQuality(quality);
}

}  // namespace
}  // namespace torvex::game
