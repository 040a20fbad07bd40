// The passes of a race's main camera: sizes, what lies on the lens, and the mirror.
#include <ctime>

#include "core/files.h"
#include "engine/app/display.h"
#include "engine/object/spline_path.h"
#include "engine/pictures.h"
#include "game/base/database_asset_manager.h"
#include "game/cameras/camera_settings.h"
#include "game/cameras/post_effects_camera_controller.h"
#include "game/cameras/rear_view_mirror_size.h"
#include "game/cameras/screen_parts.h"
#include "game/cars/skid_mark.h"
#include "game/driving/cars.h"
#include "game/scenery/device_quality.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using Scale = DeviceQuality::ResolutionScale;
using Size = CameraSettings::Size;

TEST(CameraPasses, TexturesFollowScreenAndDevice) {
    struct Case {
        Vector2 screen;
        Scale scale;
        Size main, mirror;
    };
    // The main texture is the screen times the scale, but its shorter side doesn't fall below 540
    // unless the screen itself is smaller. Half of 1280 x 720 would have 360 lines and is raised
    // to 960 x 540; half of 2560 x 1440 has 720 and stays; a screen of 640 x 360 is used whole
    // even at a quarter. The mirror has no such limit: 320 x 80 at a quarter is 80 x 20.
    const Case cases[] = {
        {{1280, 720}, Scale::Half, {960, 540}, {160, 40}},
        {{1280, 720}, Scale::Full, {1280, 720}, {320, 80}},
        {{720, 1280}, Scale::ThreeQuarters, {540, 960}, {240, 60}},
        {{2560, 1440}, Scale::Half, {1280, 720}, {160, 40}},
        {{640, 360}, Scale::Quarter, {640, 360}, {80, 20}},
    };
    // The scales are shared by the whole process, so the one found here is put back at the end.
    const Scale own = DeviceQuality::MainRenderTextureResolutionScale;
    RearViewMirrorSize::Width = 320, RearViewMirrorSize::Height = 80;
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} {1}", c.screen.x, c.scale));
        Display::Simulate(c.screen);
        DeviceQuality::MainRenderTextureResolutionScale = c.scale;
        EXPECT_EQ(CameraSettings::MainRenderTextureSize(), c.main);
        EXPECT_EQ(CameraSettings::RearViewMirrorTextureSize(), c.mirror);
    }
    Display::Simulate({1280, 720});
    DeviceQuality::MainRenderTextureResolutionScale = Scale::Full;
    // This second scale shrinks the screen itself, so its half really is 640 x 360 and isn't held
    // at 540 lines.
    DeviceQuality::ScreenResolutionScale = Scale::Half;
    EXPECT_EQ(CameraSettings::MainRenderTextureSize(), Size(640, 360)) << "as developers choose it";
    DeviceQuality::ScreenResolutionScale = Scale::Full;
    DeviceQuality::MainRenderTextureResolutionScale = own;
}

// The proxy is switched off in two ways, its renderer and its node, so the controller has to find
// renderers below it in nodes that aren't active too.
TEST(CameraPasses, StandInsForDistancesAreSwitchedOn) {
    const Ref<Node> parent = Node::Make("Proxies");
    const Ref<MeshRenderer> proxy = Node::Make("Proxy", parent)->Add<MeshRenderer>();
    proxy->SetEnabled(false);
    proxy->GetNode()->SetActive(false);
    parent->Add<DepthProxyController>();
    App::RunFrame();
    EXPECT_TRUE(proxy->IsEnabled());
    EndScene();
}

// Of a pixel's bytes, on average.
double Difference(const Pixels& a, const Pixels& b) {
    // The result runs from 0, for equal pictures, to 255. If every byte were off by 3 it would be
    // 3. Both pictures must have the same size, because the length of the first is used to read
    // the second.
    double sum = 0;
    for (size_t i = 0; i < a.rgba.size(); ++i) sum += std::abs(a.rgba[i] - b.rgba[i]);
    return sum / static_cast<double>(a.rgba.size());
}

// What the shaders are told while its camera draws.
class KeywordWitness : public Component {
    REGISTERED(KeywordWitness)
public:
    // A keyword is held as a global vector whose x is 1 while it is on.
    static bool IsOn(const char* keyword) { return ShaderGlobals::GetVector(keyword).x == 1; }
    // The values are noted at this moment because they hold only for the camera's own drawing;
    // once the frame is over they are off again.
    void OnBeforeDraw() override {
        hasDepth = IsOn("DEPTH_RENDERED");
        hasTexture = IsOn("MAIN_RENDER_TEXTURE");
    }
    bool hasDepth = false, hasTexture = false;
};
DESCRIBE(KeywordWitness, Component) {}

// One car on a straight road, seen from behind.
class DrawnRace : public testing::Test {
protected:
    // Builds everything anew for one quality, so a test that compares qualities has to call
    // TearDown before the next Open. Window and renderer come first, as the scene's textures and
    // meshes need them.
    void Open(int width, int height, int quality) {
        Window::Open("Tests", width, height);
        Renderer::Start();
        VantorPlayerPrefs::Create();
        // A mirror chosen by an earlier test or run would add a camera to every picture.
        VantorPlayerPrefs::DeleteKey(kMirror);
        DatabaseAssetManager::Initialise();
        // There are two settings of quality, one for the game's choice of effects and one for the
        // renderer, and both follow the same number here.
        DeviceQuality::SetQuality(static_cast<DeviceQuality::Quality>(quality));
        Quality::SetLevel(quality);
        DeviceQuality::MainRenderTextureResolutionScale = quality == 1 ? Scale::ThreeQuarters : Scale::Full;
        NewRace(m_track, 1);
        Node::Make("Lighting")->Add<SceneLighting>()->environment = "BeachCoast_Day";
        CarController::Setup setup;
        setup.PlayerType = CarController::ePlayerType::Local;
        setup.CarData = CarDatabase::GetByPrefabName("Halden_Coupe");
        const Pose start = m_track.PoseAt(20, 0);
        setup.Transform = {nullptr, start.position, start.rotation};
        m_car = CarController::Create(setup);
        RaceController::Get()->PlayerCar = m_car;
        // The camera is a child of the car, 2 above and 6 behind it, so it follows without a
        // controller.
        const Ref<Node> eye = Node::Make("Camera", m_car->GetNode());
        eye->SetTag("MainCamera");
        eye->SetLocalPosition({0, 2, -6});
        m_camera = eye->Add<Camera>();
        m_settings = eye->Add<CameraSettings>();
        m_settings->m_enablePostEffects = true;
    }
    // Also called by tests between two qualities. The scene goes before the renderer and the
    // window that it was drawn with, and then both settings of quality return to what they were
    // before the test.
    void TearDown() override {
        EndScene();
        Renderer::Stop();
        Window::Close();
        DeviceQuality::SetQuality(m_quality);
        Quality::SetLevel(m_level);
        VantorPlayerPrefs::DeleteKey(kMirror);
    }
    // Three frames let a changed setting reach the picture before it is captured. The capture is
    // ready only some frames later, so frames have to go on while it is awaited.
    static Pixels Look() {
        for (int i = 0; i < 3; ++i) App::RunFrame();
        const auto picture = CaptureWindow();
        while (!picture.IsReady()) App::RunFrame();
        return *picture.Get();
    }
    // Puts the car a fifth of the way along a real track, half a unit above the road and facing
    // along it, for pictures that need scenery.
    void StandOnTheCoast() const {
        const Ref<Node> track = Instantiate("Tier1_1_CliffBeach");
        const Spline::Frame at = track->FindInChildren<SplinePath>()->InWorld().At(0.2f);
        m_car->GetNode()->SetWorldPose({at.position + kUp * 0.5f, at.Rotation()});
    }
    static Shared<Texture> Published(const char* name) { return ShaderGlobals::GetTexture(name); }

    static constexpr const char* kMirror = "HUD.RearViewMirror";
    // Read when the fixture is constructed, before Open changes them, so that TearDown can put
    // them back.
    const DeviceQuality::Quality m_quality = DeviceQuality::GetQuality();
    const int m_level = Quality::Level();
    TestTrack m_track{Straight(600)};
    Ref<CarController> m_car;
    Ref<Camera> m_camera;
    Ref<CameraSettings> m_settings;
};

// Half the size, full size and drawing without effects must give nearly the same picture. The half
// may differ by 3 of 255 a byte, as it is enlarged; the other two have equally many pixels and get
// only 1.
TEST_F(DrawnRace, LooksAlikeAtEachScaleAndWithoutTheTexture) {
    for (const int quality : {0, 2}) {
        SCOPED_TRACE(quality);
        Open(1280, 720, quality);
        DeviceQuality::MainRenderTextureResolutionScale = Scale::Half;
        const Pixels half = Look();
        // Half of 720 lines would be 360, raised to the least of 540.
        EXPECT_EQ(Published("_MainRenderTexture")->Height(), 540);
        DeviceQuality::MainRenderTextureResolutionScale = Scale::Full;
        const Pixels full = Look();
        // At the lowest quality a plain picture of full size can go straight to the window, so
        // nothing is asked of the texture there.
        if (quality > 0) {
            EXPECT_EQ(Published("_MainRenderTexture")->Height(), 720);
        }
        m_settings->m_enablePostEffects = false;
        const Pixels straight = Look();
        EXPECT_LT(Difference(half, full), 3);
        EXPECT_LT(Difference(full, straight), 1);
        // Compared with an empty picture, since three black ones would also look alike.
        EXPECT_GT(Difference(full, Pixels(1280, 720)), 40) << "something is seen";
        WritePng(Format(TORVEX_BUILD "/pictures/race_half_{0}.png", quality), half);
        WritePng(Format(TORVEX_BUILD "/pictures/race_full_{0}.png", quality), full);
        // Makes room for the second Open. The last quality is left to the fixture's own TearDown.
        if (quality == 0) TearDown();
    }
}

TEST_F(DrawnRace, HasFewerPixelsWhileFramesTakeTooLong) {
    Open(1280, 720, 2);
    Quality::drawsAllPixels = false;  // as in play
    // Draws one frame and returns how many lines its texture had.
    const auto lines = [] {
        App::RunFrame();
        return Published("_MainRenderTexture")->Height();
    };
    EXPECT_EQ(lines(), 720);
    // Sixty frames reported as far too slow bring the height down to three quarters, 540 of 720.
    for (int i = 0; i < 60; ++i) Quality::NoteFrame(1);
    EXPECT_EQ(lines(), 540);
    // The request applies to the very next frame, which is drawn with all pixels; the one after it
    // is reduced again.
    const auto photo = CaptureWindow();
    EXPECT_EQ(lines(), 720) << "a photo has all pixels";
    EXPECT_EQ(lines(), 540);
    // The switch is shared with other tests, whose pictures would otherwise depend on how fast the
    // machine is.
    Quality::drawsAllPixels = true;
}

TEST_F(DrawnRace, ASlideLeavesDarkStripsBehind) {
    Open(1280, 720, 2);  // weak devices leave them out
    // Only the renderer's level goes down, while DeviceQuality stays at 2 and with it the strips.
    Quality::SetLevel(0);
    StandOnTheCoast();
    const Vector3 ahead = m_car->GetNode()->Forward(), aside = m_car->GetNode()->Right();
    // Sets the same motion before each frame, as the tyres' grip would soon end the slide: 16
    // ahead and 8 to the left, about 27 degrees off the car's heading, with a little downwards to
    // keep the wheels on the road. Without spin the car keeps its heading, so the two directions
    // taken above stay right.
    const auto slide = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            m_car->Rigidbody->SetVelocity(ahead * 16.0f - aside * 8.0f - kUp * 2.0f);
            m_car->Rigidbody->SetAngularVelocity(Vector3(0));
            App::RunFrame();
        }
    };
    // The slide goes to the left, so the car begins 4 further to the right to have road beside it.
    m_car->GetNode()->SetPosition(m_car->GetNode()->Position() + aside * 4.0f);
    slide(20);
    // The camera lets go of the car and looks down from behind it, so that the strips already laid
    // come into view.
    m_camera->GetNode()->SetParent(nullptr);
    m_camera->GetNode()->SetPosition(m_car->GetNode()->Position() - ahead * 9.0f + kUp * 4.0f);
    m_camera->GetNode()->SetRotation(LookRotation(ahead - kUp * 0.4f));
    slide(4);
    size_t edges = 0;
    // Strips that exist but have no edges would draw nothing, so it is the edges that are counted.
    for (const Ref<SkidMark>& strip : All<SkidMark>()) edges += strip->Edges().size();
    EXPECT_GT(edges, 10u);
    const auto picture = CaptureWindow();
    while (!picture.IsReady()) slide(1);
    WritePng(TORVEX_BUILD "/pictures/slide.png", *picture.Get());

    // The smoke may have a texture of its own, half as large.
    m_settings->m_enableOffScreenParticles = true;
    DeviceQuality::ParticleRenderTextureResolutionScale = Scale::Half;
    // Particles drawn apart must be missing from the main picture, which takes a change to what
    // the camera sees. After the frame its mask has to be as before.
    const uint32_t mask = m_camera->Mask();
    slide(2);
    EXPECT_EQ(m_camera->Mask(), mask);
    const Shared<Texture> particles = Published("_OffScreenParticlesTexture");
    ASSERT_TRUE(particles);
    // Half of 1280 x 720; the least of 540 lines doesn't apply to this texture.
    EXPECT_EQ(Size(particles->Width(), particles->Height()), Size(640, 360));
    const auto apart = CaptureWindow();
    while (!apart.IsReady()) slide(1);
    WritePng(TORVEX_BUILD "/pictures/slide_particles_apart.png", *apart.Get());
    EXPECT_LT(Difference(*picture.Get(), *apart.Get()), 12) << "the car has gone on a little";
}

TEST_F(DrawnRace, TheMirrorShowsTheRoadBehindWhenThePlayerWantsIt) {
    Open(640, 360, 0);
    StandOnTheCoast();
    // Tells whether the mirror's camera has drawn. The first TakeStats throws away what earlier
    // frames had counted, and three frames give a changed preference time to take effect.
    const auto mirrors = [] {
        Renderer::TakeStats();
        for (int i = 0; i < 3; ++i) App::RunFrame();
        return Renderer::TakeStats().cameras.count("RearViewMirrorCamera");
    };
    App::RunFrame();
    EXPECT_EQ(mirrors(), 0u);
    // Only 1 shows the mirror here: without the preference, as above, and with 2, as at the end,
    // its camera doesn't draw.
    VantorPlayerPrefs::SetInt(kMirror, 1);
    EXPECT_EQ(mirrors(), 1u);
    EXPECT_TRUE(Published("_RearViewMirrorTexture"));
    // Drawing the mirror mustn't leave the main camera with a target of its own.
    EXPECT_TRUE(m_camera->m_target == nullptr);
    const Ref<Camera> mirror = Node::FindFromRoot("/RearViewMirrorCamera")->Find<Camera>();
    // Below -0.99 the two directions are opposite to within about 8 degrees.
    EXPECT_LT(Dot(mirror->GetNode()->Forward(), m_car->GetNode()->Forward()), -0.99f);
    // Four times as wide as high, like the mirror's 320 x 80.
    const auto view = Capture(mirror, 640, 160);
    while (!view.IsReady()) App::RunFrame();
    WritePng(TORVEX_BUILD "/pictures/mirror.png", *view.Get());
    VantorPlayerPrefs::SetInt(kMirror, 2);
    EXPECT_EQ(mirrors(), 0u);
}

// A pass that draws distances costs a second look at the scene, so it may run only once some
// layers are asked for. The witness tells what the shaders knew while the main camera drew.
TEST_F(DrawnRace, DistancesAreDrawnOnlyForThoseWhoWantThem) {
    Open(640, 360, 0);
    StandOnTheCoast();
    DeviceQuality::MainRenderTextureResolutionScale = Scale::Half;
    m_settings->m_enableOffScreenParticles = true;  // else a plain picture goes straight to the window
    // Distances are shown in relation to the farthest one drawn; a near limit makes the difference
    // between road and sky plain.
    m_camera->m_far = 200;
    const Ref<KeywordWitness> witness = m_camera->GetNode()->Add<KeywordWitness>();
    Renderer::TakeStats();
    Look();
    EXPECT_EQ(Renderer::TakeStats().cameras.count("DepthCamera"), 0u);
    EXPECT_TRUE(witness->hasTexture && !witness->hasDepth);

    m_settings->m_depthLayerMask = {"Default", "Road", "Beach", "CarBody"};
    Look();
    EXPECT_EQ(Renderer::TakeStats().cameras.count("DepthCamera"), 1u);
    EXPECT_TRUE(witness->hasTexture && witness->hasDepth);
    // After the frames both keywords are off again, so that cameras drawn later don't read
    // textures that aren't theirs.
    EXPECT_FALSE(KeywordWitness::IsOn("DEPTH_RENDERED") || KeywordWitness::IsOn("MAIN_RENDER_TEXTURE"));

    // The window can show them.
    const Ref<CameraBlitToScreen> screen = m_camera->GetNode()->Add<CameraBlitToScreen>();
    const Pixels scene = Look();
    // Any texture can take the scene's place in the window. This one grows brighter with distance:
    // the row near the top is almost white, and the one near the bottom, just before the camera,
    // almost black.
    screen->renderTexture = Published("_CameraDepthTexture").As<RenderTexture>();
    const Pixels distances = Look();
    WritePng(TORVEX_BUILD "/pictures/distances.png", distances);
    EXPECT_GT(distances.At(320, 5)[0], 240) << "the sky";
    EXPECT_LT(distances.At(320, 350)[0], 40) << "the road before the camera";
    // Without a texture the scene must come back as it was.
    screen->renderTexture = nullptr;
    EXPECT_LT(Difference(scene, Look()), 3);
}

// Sand lies on the window's lens. A photo taken through the same camera takes another way and has
// to stay free of it.
TEST_F(DrawnRace, SandCoversTheWindowsCornersAndNoOtherPicture) {
    // Compares only the red of a single pixel, because an average over the picture would hide a
    // change in its corners.
    const auto change = [](const Pixels& a, const Pixels& b, int x, int y) {
        return std::abs(a.At(x, y)[0] - b.At(x, y)[0]);
    };
    const auto photograph = [&] {
        const auto picture = Capture(m_camera, 640, 360);
        while (!picture.IsReady()) App::RunFrame();
        return *picture.Get();
    };
    for (const int quality : {0, 1}) {
        SCOPED_TRACE(quality);
        Open(640, 360, quality);
        // Both are taken before the sand is switched on, to be compared with the later ones.
        const Pixels clean = Look(), cleanPhoto = photograph();
        const Ref<PostEffectsCameraController> lens = First<PostEffectsCameraController>();
        const Ref<MeshRenderer> sand = lens->FindNode("Pane/Sand")->Find<MeshRenderer>();
        // The controller is stopped first, as it could otherwise undo what the test sets on the
        // sand by hand.
        lens->SetEnabled(false);
        sand->SetEnabled(true);
        // A full bias shows the sand at its thickest. It is set on the renderer's own material,
        // not on one that others share.
        sand->OwnMaterial(0)->Set("_AlphaBias", 1.0f);
        const Pixels caked = Look();
        // The corner must change clearly, while the place near the middle stays as it was, so that
        // the road can still be seen.
        EXPECT_GT(change(clean, caked, 4, 4), 10);
        EXPECT_LT(change(clean, caked, 320, 100), 4);
        EXPECT_LT(change(cleanPhoto, photograph(), 4, 4), 4);
        EXPECT_LT(caked.At(4, 4)[2], clean.At(4, 4)[2]) << "sand takes blue from the sky; snow wouldn't";
        if (quality == 0) TearDown();
    }
}

// What each pass costs all threads together, since other programs may run beside.
TEST_F(DrawnRace, BenchmarkOfTheCamerasPasses) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    std::printf(
        "quality  straight  main texture and lens  particles apart  with the mirror  (ms of processor time a "
        "picture)\n");
    for (int quality = 0; quality < Quality::kLevels; ++quality) {
        Open(1280, 720, quality);
        StandOnTheCoast();
        // Gives the milliseconds of processor time for one picture with these settings. The first
        // Look lies outside the measurement, so that new textures and the change of settings
        // aren't counted.
        const auto cost = [&](bool hasEffects, bool hasParticles, int mirror) {
            m_settings->m_enablePostEffects = hasEffects;
            m_settings->m_enableOffScreenParticles = hasParticles;
            VantorPlayerPrefs::SetInt(kMirror, mirror);
            // The higher qualities cost more a frame, so fewer frames are enough.
            const int frames = quality == 0 ? 20 : 6;
            Look();
            const std::clock_t start = std::clock();
            for (int i = 0; i < frames; ++i) App::RunFrame();
            // The closing Look waits for a capture, and with it for work that had been queued. Its
            // three frames and at least one of waiting are the 4 in the divisor below.
            Look();
            return 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / (frames + 4);
        };
        // Each column adds to the one that holds the effects alone: the mirror is measured without
        // particles, so it has to be compared with the second figure, not the third.
        const double straight = cost(false, false, 0), passes = cost(true, false, 0),
                     particles = cost(true, true, 0), mirror = cost(true, false, 1);
        std::printf("%7d  %8.1f  %21.1f  %15.1f  %15.1f\n", quality, straight, passes, particles, mirror);
        if (quality + 1 < Quality::kLevels) TearDown();
    }
}

}  // namespace
}  // namespace torvex::game
