/*
 * Draws small scenes and checks what comes out: the colours at known points, the counts that
 * Renderer::TakeStats() kept, or what components did to their nodes. Tests with the Pictures
 * fixture share one window and one renderer and get a new camera and an empty scene each time; the
 * others do without that fixture. Quality level, clock, the drawing switch and
 * Quality::drawsAllPixels are global and outlive a test, so a change to them has to be undone for
 * the next one.
 */
#include <SDL2/SDL.h>
#include <X11/Xlib.h>
#undef None
#include <dlfcn.h>
#include <pthread.h>

#include <atomic>
#include <thread>

#include "caught_log.h"
#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/window.h"
#include "engine/engine.h"
#include "engine/input/keys.h"
#include "engine/object/lifecycle.h"
#include "engine/pictures.h"
#include "engine/render/camera.h"
#include "engine/render/capture.h"
#include "engine/render/detail_levels.h"
#include "engine/render/driver_locks.h"
#include "engine/render/gpu.h"
#include "engine/render/light.h"
#include "engine/render/mesh.h"
#include "engine/render/mesh_lod.h"
#include "engine/render/particles.h"
#include "engine/render/quality.h"
#include "engine/render/reflection.h"
#include "engine/render/renderer.h"
#include "engine/render/trail.h"
#include "engine/uikit/image.h"
#include "engine/uikit/picture.h"
#include "engine/uikit/screen.h"

namespace torvex {
namespace {

using namespace pictures;

// No window is needed to choose a look.
TEST(DetailLevels, ThingsLoseDetailWithTheirDistanceFromTheCamera) {
    const std::string text = R"(
node: Thing
components: [{DetailLevels: {m_radius: 2, m_levels: [{m_maxDistance: 10, m_nodes: [Fine]}, {m_maxDistance: 50, m_nodes: [Far]}]}}]
children: [{node: Fine}, {node: Far}]
)";
    const int quality = Quality::Level();
    Quality::SetLevel(2);
    // The level's detail stretches the distances of the looks. The cases are therefore given in
    // this unit and counted from the rim, 2 m from the middle.
    const float unit = Quality::Current().detail;
    const Ref<Node> thing =
        Instantiate(*Template::FromYaml(ParseYaml(text, "thing"), "thing", LogContentError));
    const Ref<Camera> eye = Node::Make("Eye")->Add<Camera>();
    struct Case {
        float away;
        std::string shown;
    };
    // A look comes back a little nearer than where it went.
    for (const Case& c : {Case{5, "Fine"}, Case{9, "Fine"}, Case{11, "Far"}, Case{9.5f, "Far"},
                          Case{8, "Fine"}, Case{60, ""}}) {
        SCOPED_TRACE(c.away);
        eye->GetNode()->SetPosition({0, 0, 2 + c.away * unit});
        App::RunFrame();
        for (const char* look : {"Fine", "Far"})
            EXPECT_EQ(thing->FindNode(look)->IsActive(), c.shown == look) << look;
    }
    Quality::SetLevel(quality);
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::EndFrame();
}

}  // namespace

TEST_F(Pictures, EachAxisPointsWhereTheGameSays) {
    PlaceBox({2, 0, 0}, Vector3(1), {1, 0, 0});
    PlaceBox({0, 2, 0}, Vector3(1), {0, 1, 0});
    PlaceBox({-1, 0, 2}, Vector3(1), {0, 0, 1});
    // Its front is at z 4.5 and covers the blue spot as seen from the eye, so a mix-up of near and
    // far would show red there.
    PlaceBox({-2, 0, 6}, Vector3(3), {1, 0, 0});  // behind the blue one

    const Pixels picture = TakePicture();
    // The eye stands at z -10, so the side of a box of size 1 that it sees lies half a metre
    // before the middle. The tests below pick their points on the near side in the same way.
    EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, -0.5f}), 0)) << "x points right";
    EXPECT_TRUE(IsMostly(ColourAt(picture, {0, 2, -0.5f}), 1)) << "y points up";
    EXPECT_TRUE(IsMostly(ColourAt(picture, {-1, 0, 1.5f}), 2)) << "z points forward";
    // Beyond 0.6 of the window means right of the middle and, as y counts upwards here, above it.
    EXPECT_GT(m_eye->ToScreen({2, 0, 0}).x, kWidth * 0.6f);
    EXPECT_GT(m_eye->ToScreen({0, 2, 0}).y, kHeight * 0.6f);
}

// The software driver that runs here would draw into any window.
TEST_F(Pictures, TheWindowIsOneThatEachDriverDrawsInto) {
    // A connection of the test's own, which is closed again below; the null takes the display from
    // the environment.
    auto* const display = XOpenDisplay(nullptr);
    XWindowAttributes window;
    XGetWindowAttributes(display, reinterpret_cast<XID>(Window::NativeHandle()), &window);
    EXPECT_EQ(window.visual->c_class, TrueColor);
    XCloseDisplay(display);
}

TEST_F(Pictures, WhatIsPastedCountsAsTyped) {
    EXPECT_FALSE(Keys::IsDown("V"));  // from the first question on, frames take input
    std::string typed;
    // No text event is sent, just the key press, so the letters can come from nowhere but the
    // clipboard.
    Window::SetClipboard("an invitation");
    SDL_Event paste{};
    paste.type = SDL_KEYDOWN;
    paste.key.keysym.sym = SDLK_v;
    paste.key.keysym.mod = KMOD_LCTRL;
    SDL_PushEvent(&paste);
    // What is typed is gathered over three frames, so it doesn't matter in which of them the text
    // arrives. Twice the same text would fail as well.
    for (int frame = 0; frame < 3; ++frame) {
        App::RunFrame();
        typed += Keys::Typed();
    }
    EXPECT_EQ(typed, "an invitation");
}

TEST_F(Pictures, TheSunLightsOneSideAndThrowsAShadow) {
    const Ref<Node> lighting = Node::Make("Lighting");
    lighting->Add<SceneLighting>();
    PlaceBox({0, -1, 0}, {40, 0.2f, 40}, {0.5f, 0.5f, 0.5f});
    // Reaches from -0.9 to 1.1 and so stands exactly on the ground, whose top is at -0.9.
    PlaceBox({0, 0.1f, 0}, Vector3(2), {0.5f, 0.5f, 0.5f});
    m_eye->GetNode()->SetLocalPosition({0, 8, -8});
    m_eye->GetNode()->SetLocalRotation(LookRotation({0, -1, 1}));

    const Pixels picture = TakePicture();
    const Vector3 toSun = Environment().ToSun();
    // From the middle of the box away from the sun along the ground, by up to 2.2 m. The box
    // itself reaches 1 m, so the spot lies beside it.
    const Vector3 shadow = Vector3(0, 0, 0) - Vector3(toSun.x, 0, toSun.z) * 2.2f + Vector3(0, -0.9f, 0);
    // Everything has the same grey, so one channel is enough and differences come from light
    // alone. The shadow is compared with open ground, then the top of the box with the side that
    // faces the eye.
    EXPECT_LT(ColourAt(picture, shadow).y, 0.8f * ColourAt(picture, {4, -0.9f, -1}).y);
    EXPECT_GT(ColourAt(picture, {0, 1.1f, 0}).y, 1.2f * ColourAt(picture, {0, 0, -1}).y);
}

TEST_F(Pictures, WhatHillsHideFromTheRoadIsDrawnForCamerasElsewhere) {
    const std::string text = R"(
node: Look
components: [{OcclusionSets: {m_radius: 15, m_height: 5, m_views: [{m_position: [0, 0, -10], m_children: "-+"}]}}]
)";
    const Ref<Node> look = Instantiate(*Template::FromYaml(ParseYaml(text, "look"), "look", LogContentError));
    // The order of the children matters: in "-+" the minus belongs to the first child, the red
    // box, and the plus to the second, the blue one.
    PlaceBox({-2, 0, 0}, Vector3(2), {1, 0, 0})->GetNode()->SetParent(look);
    PlaceBox({2, 0, 0}, Vector3(2), {0, 0, 1})->GetNode()->SetParent(look);
    struct Case {
        const char* name;
        Vector3 eye;
        bool isHidden;
    };
    // The view holds within 15 m and 5 m of height around its place. 7 m above it or 16 m behind
    // it the eye is out of reach and the red box has to come back.
    for (const Case& c : {Case{"on the road", {0, 0, -10}, true}, Case{"above it", {0, 7, -10}, false},
                          Case{"back again", {1, 1, -12}, true}, Case{"far behind", {0, 0, -26}, false}}) {
        SCOPED_TRACE(c.name);
        m_eye->GetNode()->SetLocalPosition(c.eye);
        m_eye->GetNode()->SetLocalRotation(LookRotation(-c.eye));
        const Pixels picture = TakePicture();
        // Red shows exactly when the case doesn't hide it. The blue box, which the set leaves
        // visible, proves that the rest is still drawn.
        EXPECT_NE(IsMostly(ColourAt(picture, {-2, 0, -1}), 0), c.isHidden);
        EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, -1}), 2));
    }
}

// Levels may change while the game runs. The lowest one has shaders of its own.
TEST_F(Pictures, EveryLevelShowsTheSameThings) {
    PlaceBox({-2, 0, 0}, Vector3(2), {1, 0, 0});
    PlaceBox({2, 0, 0}, Vector3(2), {0, 0, 1});
    // The boxes are made once, before the first change, so things that already exist have to
    // follow. The last step goes from the highest of these levels straight back to the lowest.
    for (const int level : {0, 1, 3, 0}) {
        SCOPED_TRACE(level);
        Quality::SetLevel(level);
        const Pixels picture = TakePicture();
        EXPECT_TRUE(IsMostly(ColourAt(picture, {-2, 0, -1}), 0));
        EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, -1}), 2));
    }
    Quality::SetLevel(1);
}

// The lowest level has a shader of its own for what shows a picture.
TEST_F(Pictures, ACarsBadgeTakesAPictureAndGivesItBack) {
    // A clone, so that the loaded material stays as it is for whoever loads it next.
    const Shared<Material> badge = Resources::Load<Material>("plastic").Clone();
    badge->Set("BADGE", true);
    badge->Set("colour", Vector3(0.6f));
    PlaceBox({0, 0, 0}, Vector3(4), {})->SetMaterial(0, badge);
    Pixels red(1, 1);
    red.rgba = {255, 0, 0, 255};
    for (const int level : {0, 1}) {
        SCOPED_TRACE(level);
        Quality::SetLevel(level);
        EXPECT_FALSE(IsMostly(ColourAt(TakePicture(), {0, 0, -2}), 0));
        badge->Set("albedo", Make<Texture>(red));
        EXPECT_TRUE(IsMostly(ColourAt(TakePicture(), {0, 0, -2}), 0));
        // Takes the picture away again. The first check at the next level then shows that the
        // badge is back to its grey.
        badge->Set("albedo", Shared<Texture>());
    }
}

TEST_F(Pictures, ThePlainSkyIsSharpEnoughForStars) {
    Quality::SetLevel(0);
    Node::Make("Lighting")->Add<SceneLighting>()->environment = "BeachValley_Moon";
    // A negative angle about x looks up, here by 50 degrees.
    m_eye->GetNode()->SetRotation(FromEuler({-50, 0, 0}));
    const Pixels sky = TakePicture();
    int stars = 0;
    // Counts pixels that are more than 40 brighter than those two places to the left and right. A
    // sharp star passes, while a blurred one spreads over its neighbours and doesn't. The columns
    // keep two pixels from each edge so that both neighbours exist.
    for (int y = 0; y < sky.height; ++y)
        for (int x = 2; x < sky.width - 2; ++x)
            stars += sky.At(x, y)[0] > std::max(sky.At(x - 2, y)[0], sky.At(x + 2, y)[0]) + 40;
    EXPECT_GT(stars, 10);
    Quality::SetLevel(1);
}

TEST_F(Pictures, SmokeAndTrailsShowAndGo) {
    // A blue wall behind both, so the places turn blue whenever nothing is in front of them.
    PlaceBox({0, 0, 5}, Vector3(40, 40, 1), {0, 0, 1});
    const Ref<ParticleSystem> smoke = Node::Make("Smoke")->Add<ParticleSystem>();
    smoke->GetNode()->SetPosition({-2, 0, 0});
    smoke->m_material.SetName("Smoke");
    smoke->m_startColour = {1, 0, 0};
    // Without speed and with 99 seconds to live the smoke stays where it is, and just Clear() can
    // make it go.
    smoke->m_startSpeed = {0, 0};
    smoke->m_startSize = {3, 3};
    smoke->m_startLifetime = {99, 99};
    smoke->m_tiles = 4;
    const Ref<TrailRenderer> trail = Node::Make("Trail")->Add<TrailRenderer>();
    trail->m_material.SetName("SkidMark");
    // The trail doesn't add to itself; the three edges that each round gives it by hand run from y
    // -3 to 2 and so cover the point at y 0.
    trail->m_isEmitting = false;
    trail->m_alignment = TrailRenderer::Alignment::View;
    for (const int level : {0, 1}) {
        SCOPED_TRACE(level);
        Quality::SetLevel(level);
        smoke->Emit(100);
        for (const float y : {-3.0f, -2.0f, 2.0f}) trail->AddEdge({2, y, 0}, kForward * 2.0f, {0, 1, 0});
        Pixels picture = TakePicture();
        EXPECT_TRUE(IsMostly(ColourAt(picture, {-2, 0, 0}), 0));
        EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, 0}), 1));

        // Checks that both vanish and also leaves nothing behind for the next level, which begins
        // with new smoke and new edges.
        smoke->Clear();
        trail->Clear();
        picture = TakePicture();
        EXPECT_TRUE(IsMostly(ColourAt(picture, {-2, 0, 0}), 2));
        EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, 0}), 2));
    }
}

TEST_F(Pictures, AMaterialBelongsToOneOrToAll) {
    const Ref<MeshRenderer> left = PlaceBox({-2, 0, 0}, Vector3(2), {1, 0, 0});
    const Ref<MeshRenderer> right = PlaceBox({2, 0, 0}, Vector3(2), {1, 0, 0});
    right->SetMaterial(0, left->SharedMaterial(0));

    // Asking for an own material parts the right box from the shared one, so the left box stays
    // red. The second value is unknown to the shader and must do no harm.
    right->OwnMaterial(0)->Set("_Colour", Colour{0, 0, 1});
    right->OwnMaterial(0)->Set("_NoSuchThing", 5.0f);
    Pixels picture = TakePicture();
    EXPECT_TRUE(IsMostly(ColourAt(picture, {-2, 0, -1}), 0));
    EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, -1}), 2));

    // Setting a material replaces the box's own copy. From then on one change to the shared
    // material reaches both boxes.
    right->SetMaterial(0, left->SharedMaterial(0));
    left->SharedMaterial(0)->Set("colour", Colour{0, 1, 0});
    picture = TakePicture();
    EXPECT_TRUE(IsMostly(ColourAt(picture, {-2, 0, -1}), 1));
    EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, -1}), 1));
}

TEST_F(Pictures, AGlobalValueReachesAll) {
    const auto distances = Resources::Load<Material>("depth");
    // Two clones, to show that a global value doesn't depend on sharing a material. Their near
    // sides are at z 0, 10 m from the eye.
    for (const float x : {-2.0f, 2.0f})
        PlaceBox({x, 0, 1}, Vector3(2), {})->SetMaterial(0, distances.Clone());
    // Effects would change the colours, which are read as numbers here.
    m_eye->m_hasEffects = false;
    for (const float reach : {20.0f, 100.0f}) {
        ShaderGlobals::Set("_Reach", reach);
        const Pixels picture = TakePicture();
        // The brightness is the distance divided by the reach: 10 of 20 m gives 127.5 and 10 of
        // 100 m gives 25.5. The loop ends at 100, the reach that the numbers in
        // ACameraMayDrawEverythingWithOneMaterial stand for as well.
        for (const float x : {-2.0f, 2.0f}) EXPECT_NEAR(ColourAt(picture, {x, 0, 0}).x, 255 * 10 / reach, 3);
    }
}

TEST_F(Pictures, HazeGrowsWithDistance) {
    // Both boxes are black, so whatever blue shows on them comes from the haze before them. One is
    // 19 m away, the other about 3 km.
    PlaceBox({-2, 0, 10}, Vector3(2), Colour::kBlack);
    PlaceBox({400, 0, 3000}, {600, 600, 1}, Colour::kBlack);
    const Pixels picture = TakePicture();
    EXPECT_GT(ColourAt(picture, {400, 0, 3000}).z, ColourAt(picture, {-2, 0, 9}).z + 60);
}

// The library ends the program when it has to draw them.
TEST_F(Pictures, ShadersWithoutAVersionForTheirSurroundingsAreLeftOut) {
    Node::Make("Lighting")->Add<SceneLighting>()->environment = "BeachCoast_Day";  // has haze
    PlaceBox({-2, 0, 0}, Vector3(1), {1, 0, 0});
    const Ref<MeshRenderer> box = PlaceBox({2, 0, 0}, Vector3(1), {0, 1, 0});
    struct Case {
        const char *shader, *missing;
        bool hasLamp;
    };
    // Each case uses a shader that lacks what the scene asks of it: the first has no version with
    // haze, the second none with lamps. The lamp comes with the last case because it stays in the
    // scene.
    for (const Case& c : {Case{"copy", "fog", false}, Case{"car_paint", "dynamicLighting", true}}) {
        SCOPED_TRACE(c.shader);
        box->SetMaterial(0, Make<Material>(Resources::Load<Shader>(c.shader)));
        if (c.hasLamp) Node::Make("Lamp")->Add<Light>()->m_kind = Light::Kind::Point;
        // Begins after the material is set, so it hears what drawing says and nothing from an
        // earlier case.
        const CaughtLog log;
        const Pixels picture = TakePicture();
        EXPECT_TRUE(IsMostly(ColourAt(picture, {-2, 0, -0.5f}), 0)) << "the other box is drawn";
        EXPECT_FALSE(IsMostly(ColourAt(picture, {2, 0, -0.5f}), 1));
        EXPECT_EQ(log.errors, 1) << "it is told once";
        // The message has to name what is missing, so that whoever reads it knows which version to
        // add.
        EXPECT_TRUE(std::ranges::any_of(
            log.lines, [&](const std::string& line) { return line.find(c.missing) != line.npos; }));
        box->SetMaterial(0, pictures::Plain({0, 1, 0}));
        EXPECT_TRUE(IsMostly(ColourAt(TakePicture(), {2, 0, -0.5f}), 1)) << "with another shader it is back";
    }
}

// What lies on the ground comes before what flies, whichever is nearer.
TEST_F(Pictures, SeeThroughThingsAreDrawnByTheirKind) {
    // At an opacity of 0.95 the sheet drawn last nearly hides the one before, so the colour tells
    // the order of drawing.
    const auto sheet = [](float z, const Colour& colour, int queue) {
        const Shared<Material> glass = Resources::Load<Material>("lampglass").Clone();
        glass->Set("opacity", 0.95f);
        glass->Set("glow", colour);
        glass->SetRenderQueue(queue);
        PlaceBox({0, 0, z}, {4, 4, 0.1f}, colour)->SetMaterial(0, glass);
        return glass;
    };
    // Within one queue the nearer sheet is drawn later and covers the farther one, though it was
    // made first.
    const Shared<Material> near = sheet(0, {1, 0, 0}, RenderQueue::kTransparent);
    sheet(3, {0, 0, 1}, RenderQueue::kTransparent);
    EXPECT_TRUE(IsMostly(ColourAt(TakePicture(), {0, 0, 0}), 0));
    // The earlier queue now puts the red sheet first, and the blue one covers it although it
    // stands 3 m behind.
    near->SetRenderQueue(RenderQueue::kOnTheGround);
    EXPECT_TRUE(IsMostly(ColourAt(TakePicture(), {0, 0, 0}), 2));
}

TEST_F(Pictures, TheUiLiesOverTheSceneAsItWasDrawn) {
    PlaceBox({0, 0, 0}, Vector3(20, 20, 1), {1, 0, 0});
    // Sheet is opaque and fills the left half, so that half must look the same whatever the scene
    // shows. Front and Behind sort themselves: the small one has to lie over the sheet, the larger
    // white one under it although it comes last in the list.
    const Ref<Node> screen = UiTest::Show(R"(
  - node: Sheet
    components: [{Rectangle: {anchor: [0, 0, 0.5, 1]}}, {Image: {m_tint: "#59544C"}}]
    children:
      - {node: Veil, components: [{Rectangle: {anchor: [0, 0, 1, 0.3]}}, {Image: {m_tint: "#D8FF2E80"}}]}
      - {node: Icon, components: [{Rectangle: {anchor: [0, 1, 0, 1], pivot: [0, 1], size: [64, 64]}}, {Image: {m_sprite: icon_trophy, m_tint: "#FFC02E"}}]}
      - {node: Text, components: [{Rectangle: {anchor: [0, 0, 1, 0.3]}}, {Label: {m_text: Juno 27, m_size: 30, m_alignment: MiddleCentre}}]}
      - node: Window
        components: [{Rectangle: {anchor: [1, 1, 1, 1], pivot: [1, 1], position: [-8, -8], size: [70, 70]}}, {Mask: {m_radius: 20}}]
        children: [{node: Face, components: [{Image: {m_tint: "#FF3D8A"}}]}]
      - node: Hole
        components: [{Rectangle: {anchor: [0.5, 0.5, 0.5, 0.5], size: [48, 48]}}, {Image: {m_sprite: icon_star}}, {Mask: {m_shape: Picture, m_showMaskGraphic: false}}]
        children: [{node: Face, components: [{Image: {m_tint: "#3DDC97"}}]}]
  - node: Front
    components: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], size: [20, 20]}}, {Canvas: {m_overrideSorting: true, m_order: 5}}, {Image: {m_tint: "#16140F"}}]
  - node: Behind
    components: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], size: [40, 40]}}, {Canvas: {m_overrideSorting: true, m_order: -5}}, {Image: {m_tint: "#FFFFFF"}}])");
    screen->Find<Canvas>()->m_referenceResolution = Vector2(0);  // a unit is a pixel

    const Shared<Texture> atlas =
        Resources::Load<Sprite>("icon_trophy")->texture.Get();  // else it comes later
    // The same UI twice: once through the window over the scene, once by PictureOfUi() on plain
    // black.
    const Pixels picture = TakePicture(), drawn = PictureOfUi(kWidth, kHeight, Colour::kBlack);
    EXPECT_TRUE(WritePng(TORVEX_BUILD "/pictures/ui_in_window.png", picture));
    int differing = 0;  // pixels; edges are smoothed in another way
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth / 2; ++x) {
            const uint8_t *a = picture.At(x, y), *b = drawn.At(x, y);
            differing += std::max({std::abs(a[0] - b[0]), std::abs(a[1] - b[1]), std::abs(a[2] - b[2])}) > 24;
        }
    // At most one pixel in a hundred of the left half, 288 of 28,800, may differ by more than 24
    // in some channel.
    EXPECT_LT(differing, kWidth / 2 * kHeight / 100);
    EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, -0.5f}), 0)) << "the scene shows beside it";
}

// Drivers mix up the buffers with the places of things when they delete one that was drawn with.
TEST_F(Pictures, TheUiStaysWhereItIsWhileTheSceneBelowIsFreed) {
    Quality::SetLevel(0);  // nothing is drawn between the scene and the UI
    const Ref<MeshRenderer> box = PlaceBox({0, 0, 0}, Vector3(4), {1, 0, 0});
    box->SetMaterial(0, Resources::Load<Material>("lampglass").Clone());  // the last thing of the scene
    TakePicture();
    // The cover hides the scene completely, so taking the box away must not change a single byte.
    // The white half gives the UI an edge that would show any shift.
    UiTest::Show(R"(
  - {node: Cover, components: [{Rectangle: {anchor: [0, 0, 1, 1]}}, {Image: {m_tint: "#000000"}}]}
  - {node: Sheet, components: [{Rectangle: {anchor: [0.5, 0, 1, 1]}}, {Image: {m_tint: "#FFFFFF"}}]})");
    const Pixels before = TakePicture();
    Destroy(box->GetNode());
    // Several pictures are compared, so buffers that are freed a few frames after the node are
    // noticed too.
    for (int frame = 0; frame < 4; ++frame) EXPECT_TRUE(TakePicture().rgba == before.rgba) << frame;
    Quality::SetLevel(1);
}

TEST_F(Pictures, WhatNobodyCanSeeIsNotDrawn) {
    PlaceBox({0, 0, 0}, Vector3(4), {1, 0, 0});  // an empty scene is like the last one, whose picture is kept
    const Ref<Node> screen = UiTest::Show("  - {node: Ground, components: [{Image: {m_tint: \"#2A1F0C\"}}]}");
    const Ref<Image> ground = screen->FindNode("Ground")->Find<Image>();
    // The first frame takes in the new tint, then TakeStats() empties the counts, and the second
    // frame alone is what gets counted.
    const auto drawnWith = [&](const Colour& tint) {
        ground->SetTint(tint);
        App::RunFrame();
        Renderer::TakeStats();
        App::RunFrame();
        return Renderer::TakeStats().cameras["Eye"];
    };
    EXPECT_EQ(drawnWith({0.2f, 0.1f, 0}), 0);
    // With an alpha of 0.9 the image no longer hides the scene, so its camera has to draw again.
    EXPECT_EQ(drawnWith({0.2f, 0.1f, 0, 0.9f}), 1) << "it shows through";
}

// A field of 100 x 100 squares, 400 m wide, and a camera that looks at one side of it.
TEST_F(Pictures, OfALargePlaceOnlyWhatIsNearTheViewIsDrawn) {
    constexpr uint32_t kSide = 101;
    MeshData field;
    field.parts.push_back({"field", {}});
    // The number of a corner holds its column and row: 102 is column 1, row 1 and lies at (-196,
    // 0, -196).
    for (uint32_t i = 0; i < kSide * kSide; ++i)
        field.vertices.push_back({Vector3(i % kSide, 0, i / kSide) * 4.0f - Vector3(200, 0, 200), kUp});
    // Stops one short of the last row and column, as a square needs the corners after it. 100 x
    // 100 squares of two triangles make the 20,000.
    for (uint32_t z = 0; z + 1 < kSide; ++z)
        for (uint32_t x = 0; x + 1 < kSide; ++x) {
            const uint32_t first = z * kSide + x;
            for (const uint32_t corner :
                 {first, first + kSide, first + 1, first + 1, first + kSide, first + kSide + 1})
                field.parts[0].indices.push_back(corner);
        }
    const Ref<MeshRenderer> renderer = Node::Make("Field")->Add<MeshRenderer>();
    renderer->SetMesh(Make<Mesh>(std::move(field)));
    renderer->SetMaterial(0, pictures::Plain({1, 0, 0}));
    // Looks forward from z 120, so just the last 80 of the field's 400 m lie ahead.
    m_eye->GetNode()->SetWorldPose({{0, 20, 120}, LookRotation({0, -0.3f, 1})});

    const Pixels picture = TakePicture();
    for (const Vector3 spot : {Vector3(0, 0, 190), Vector3(20, 0, 170), Vector3(-20, 0, 180)})
        EXPECT_TRUE(IsMostly(ColourAt(picture, spot), 0));
    const size_t triangles = Renderer::TakeStats().triangles;
    // The lower limit makes sure that the triangles were counted at all, since zero would pass the
    // upper one.
    EXPECT_GT(triangles, 500u);
    EXPECT_LT(triangles, 12'000u) << "of 20,000";
}

// A driver without a graphics card begins with the pixels before it knows all triangles.
TEST_F(Pictures, ThingsOfManyTrianglesHideEachOther) {
    const auto place = [](const Vector3& at, const Colour& colour) {
        MeshData box = pictures::Box({2, 2, 2});
        // A copy, because the list grows while its parts are added and may not be filled from
        // itself.
        const std::vector<uint32_t> once = box.parts[0].indices;
        // Lays the same 12 triangles over each other 2001 times. The box looks as before but has
        // 24,012 of them.
        for (int i = 0; i < 2000; ++i)
            box.parts[0].indices.insert(box.parts[0].indices.end(), once.begin(), once.end());
        const Ref<MeshRenderer> renderer = PlaceBox(at, {2, 2, 2}, colour);
        renderer->SetMesh(Make<Mesh>(std::move(box)));
        renderer->SetMaterial(0, pictures::Plain(colour));
    };
    place({0, 0, 0}, {0, 1, 0});
    place({1, 0, 3}, {1, 0, 0});
    place({2, 0, 6}, {0, 0, 1});
    const Pixels picture = TakePicture();
    // At each of the first two spots the next box lies straight behind the one that is expected,
    // so its colour would show if depth were ignored while the triangles are still coming in.
    EXPECT_TRUE(IsMostly(ColourAt(picture, {0.7f, 0, -1}), 1));
    EXPECT_TRUE(IsMostly(ColourAt(picture, {1.7f, 0, 2}), 0));
    EXPECT_TRUE(IsMostly(ColourAt(picture, {2.8f, 0, 5}), 2));
}

TEST_F(Pictures, ABlurredSpriteKeepsItsNeighboursInTheAtlasOut) {
    const auto atlas = Make<Texture>(torvex::Pixels(64, 32));
    torvex::Pixels pixels(64, 32);  // the sprite is the green left half
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 64; ++x) {
            const uint8_t colour[] = {static_cast<uint8_t>(x < 32 ? 0 : 255),
                                      static_cast<uint8_t>(x < 32 ? 255 : 0), 0, 255};
            std::copy(colour, colour + 4, pixels.At(x, y));
        }
    // The right half is pure red, a colour that the sprite doesn't contain. Any red beyond that of
    // the sky must have come over from the neighbour.
    atlas->Replace(std::move(pixels));
    const Shared<Sprite> sprite = Sprite::Of(atlas);
    sprite->uv = {0, 0, 0.5f, 1};
    const Ref<Node> screen = UiTest::Show(
        "  - {node: Soft, components: [{Rectangle: {anchor: centre, size: [64, 64]}}, Image, {UIAtlasBlur: "
        "{m_Blur: 1}}]}");
    screen->Find<Canvas>()->m_referenceResolution = Vector2(0);  // a unit is a pixel
    screen->FindNode("Soft")->Find<Image>()->SetSprite(sprite);

    const torvex::Pixels picture = TakePicture();
    EXPECT_TRUE(WritePng(TORVEX_BUILD "/pictures/ui_atlas_blur.png", picture));
    const auto green = [&](int x) { return int(picture.At(x, kHeight / 2)[1]); };
    const auto red = [&](int x) { return int(picture.At(x, kHeight / 2)[0]); };
    // The sprite is 64 pixels wide and centred, so it ends 32 to the right of the middle, at 192.
    // The sky is measured at 204, a little way outside.
    const int rim = kWidth / 2 + 32, background = red(rim + 12);  // the sky isn't the same everywhere
    EXPECT_GT(green(kWidth / 2), 240);
    EXPECT_LT(green(rim), 235) << "softer at its rim";
    // Goes from the middle over the rim to the soft edge outside. Two steps of brightness are
    // allowed for the sky.
    for (int x = kWidth / 2; x < rim + 10; ++x) EXPECT_LE(red(x), background + 2) << x;
}

TEST_F(Pictures, ASmallerPictureIsTheSameWhoeverPreparedIt) {
    constexpr int kEdge = 256;  // fine chequers beside plain red
    Pixels pixels(kEdge, kEdge);
    for (int y = 0; y < kEdge; ++y)
        for (int x = 0; x < kEdge; ++x) {
            // Neighbours alternate between black and white, so their average is 128 wherever it is
            // taken, while a single sample would be 0 or 255.
            const uint8_t light = (x + y) % 2 ? 255 : 0;
            const bool isRed = x >= kEdge / 2;
            const uint8_t colour[] = {isRed ? uint8_t{255} : light, isRed ? uint8_t{0} : light,
                                      isRed ? uint8_t{0} : light, 255};
            std::copy(colour, colour + 4, pixels.At(x, y));
        }
    const auto byWorker = Make<Texture>(pixels);
    // Joined at once, so the work is finished before the texture is used and the locals that it
    // refers to are still there.
    std::thread([&] { gpu::PrepareUpload(*byWorker, pixels); }).join();
    const Ref<Node> screen = UiTest::Show(
        "  - {node: Small, components: [{Rectangle: {anchor: centre, size: [32, 32]}}, RawImage]}");
    screen->Find<Canvas>()->m_referenceResolution = Vector2(0);  // a unit is a pixel
    for (const auto& [who, texture] :
         {std::pair("the graphics card", Make<Texture>(pixels)), std::pair("a worker", byWorker)}) {
        SCOPED_TRACE(who);
        screen->FindNode("Small")->Find<RawImage>()->SetTexture(texture);
        const Pixels picture = TakePicture();
        // The 256 pixels are shrunk to 32, and 8 to either side of the middle is the centre of
        // each half. Grey has to be near 128, the average of the stored values; an average of the
        // light would come out near 188.
        const uint8_t *grey = picture.At(kWidth / 2 - 8, kHeight / 2),
                      *red = picture.At(kWidth / 2 + 8, kHeight / 2);
        for (int channel = 0; channel < 3; ++channel) {
            EXPECT_NEAR(grey[channel], 128, 3);
            EXPECT_NEAR(red[channel], channel == 0 ? 255 : 0, 3);
        }
    }
}

TEST_F(Pictures, InPlayTexturesThatTakeLongComeOneAfterTheOther) {
    struct Case {
        const char* name;
        int width, heights[2];
    };
    std::vector<Case> cases{{"large ones", 2048, {1200, 1200}}};
    if (Renderer::IsSoftware()) cases.push_back({"a shader is compiled for each kind", 60, {60, 64}});
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<Node> screen = UiTest::Show(R"(
  - {node: Left, components: [{Rectangle: {anchor: [0, 0, 0.5, 1]}}, RawImage]}
  - {node: Right, components: [{Rectangle: {anchor: [0.5, 0, 1, 1]}}, RawImage]})");
        for (const int half : {0, 1}) {
            Pixels white(c.width, c.heights[half]);
            // Fills alpha as well, so the texture is opaque white and can be told from the sky by
            // the value 255.
            std::ranges::fill(white.rgba, uint8_t{255});
            screen->FindNode(half ? "Right" : "Left")->Find<RawImage>()->SetTexture(Make<Texture>(white));
        }

        // The tests otherwise wait for whole pictures; this switches to the behaviour in play,
        // where slow work is spread over frames. It is set back after the loop.
        Quality::drawsAllPixels = false;
        int shown = 0;
        for (int frame = 0; frame < 4; ++frame) {
            const Pixels picture = TakePicture();
            const auto isWhite = [&](int x) { return picture.At(x, kHeight / 2)[0] == 255; };
            // Counts the halves that are white by now and keeps the former count. From 0 to 1 to 2
            // is right, while both at once would fail the line below.
            const int before = std::exchange(shown, isWhite(kWidth / 4) + isWhite(kWidth * 3 / 4));
            EXPECT_LE(shown, before + 1);
        }
        EXPECT_EQ(shown, 2);
        Quality::drawsAllPixels = true;
        // The next case builds its own screen with the same node names.
        DestroyNow(screen);
    }
}

TEST_F(Pictures, AReflectionProbeIsDrawnAheadAFaceInEachFrame) {
    const Ref<ReflectionProbe> probe = Node::Make("Tunnel")->Add<ReflectionProbe>();
    const auto facesDrawn = [] { return Renderer::TakeStats().cameras["ReflectionProbeCamera"]; };
    // Throws away what was counted before, so the loop sees its own frames alone.
    facesDrawn();
    for (const int expected : {1, 1}) {
        App::RunFrame();
        EXPECT_EQ(facesDrawn(), expected);
    }
    probe->Cube();
    // Of the six faces of a cube two were drawn ahead in the loop, so asking for the whole cube
    // draws the remaining four. The next frame has nothing left to do.
    EXPECT_EQ(facesDrawn(), 4) << "a car needs the others at once";
    App::RunFrame();
    EXPECT_EQ(facesDrawn(), 0);
}

TEST_F(Pictures, ATextureWithoutPixelsIsDrawnWhite) {
    const Ref<Node> screen = UiTest::Show("  - {node: Whole, components: [RawImage]}");
    const auto texture = Make<Texture>(Pixels());
    // The first round goes from no texture to the empty one, the second sets the same one again.
    // Both have to end in white.
    for (int frame = 0; frame < 2; ++frame) {
        screen->FindNode("Whole")->Find<RawImage>()->SetTexture(frame ? texture : nullptr);
        screen->FindNode("Whole")->Find<RawImage>()->SetTexture(texture);
        EXPECT_GT(TakePicture().At(kWidth / 2, kHeight / 2)[1], 240);
    }
}

TEST_F(Pictures, ACameraDrawsIntoATextureThatTheUiShows) {
    PlaceBox({0, 0, 0}, Vector3(20, 20, 1), {1, 0, 0});
    // The mirror looks back from the same place as the eye. Green above and blue below tell
    // whether its picture stands upright in the UI.
    PlaceBox({0, 6, -20}, Vector3(20, 10, 1), {0, 1, 0});  // behind the first camera, above the horizon
    PlaceBox({0, -6, -20}, Vector3(20, 10, 1), {0, 0, 1});
    const Ref<Camera> mirror = Node::Make("Mirror")->Add<Camera>();
    mirror->GetNode()->SetWorldPose({{0, 0, -10}, LookRotation({0, 0, -1})});
    mirror->m_order = -1;
    mirror->m_target = Make<RenderTexture>(64, 64);
    const Ref<Node> screen =
        UiTest::Show("  - {node: Glass, components: [{Rectangle: {anchor: [0, 0, 0.5, 1]}}, RawImage]}");
    screen->FindNode("Glass")->Find<RawImage>()->SetTexture(mirror->m_target);

    const Pixels picture = TakePicture();
    // Reads pixels of the window directly, counted from the top, because the glass has its place
    // on the screen and not in the world.
    const auto colour = [&](int x, int y) {
        const uint8_t* pixel = picture.At(x, y);
        return Vector3(pixel[0], pixel[1], pixel[2]);
    };
    EXPECT_TRUE(IsMostly(colour(kWidth / 4, kHeight / 4), 1)) << "upright";
    EXPECT_TRUE(IsMostly(colour(kWidth / 4, kHeight * 3 / 4), 2));
    EXPECT_TRUE(IsMostly(colour(kWidth * 3 / 4, kHeight / 2), 0))
        << "the window's camera keeps its own picture";
}

TEST_F(Pictures, ACaptureIsOfItsMomentAndClearWhereNothingStands) {
    const Ref<MeshRenderer> box = PlaceBox({0, 2, 0}, Vector3(3), {1, 0, 0});
    m_eye->m_background = Camera::Background::Plain;
    for (const int level : {0, 1, 3}) {
        SCOPED_TRACE(level);
        Quality::SetLevel(level);
        // Colours are set again in each round, since the one before ended with a green box on
        // blue.
        m_eye->m_colour = Colour::kClear;
        box->SharedMaterial(0)->Set("colour", Colour{1, 0, 0});
        const auto red = Capture(m_eye, kWidth, kHeight);
        // No frame runs between the two requests. The first must keep the red box and the clear
        // background, although both change before anything is read.
        box->SharedMaterial(0)->Set("colour", Colour{0, 1, 0});
        m_eye->m_colour = {0, 0, 0.6f};
        const auto green = Capture(m_eye, kWidth, kHeight);
        TakePicture();
        ASSERT_TRUE(red.Get() && green.Get());
        EXPECT_TRUE(IsMostly(ColourAt(*red.Get(), {0, 2, -1.5f}), 0));
        // Alpha tells what stands there: full on the box, a fifth down from the top, and zero in
        // the empty corner.
        EXPECT_EQ(red.Get()->At(kWidth / 2, kHeight / 5)[3], 255);
        EXPECT_EQ(red.Get()->At(5, 5)[3], 0);
        EXPECT_TRUE(IsMostly(ColourAt(*green.Get(), {0, 2, -1.5f}), 1));
        EXPECT_TRUE(IsMostly(ColourAt(*green.Get(), {0, -2, 0}), 2));
    }
    Quality::SetLevel(1);
}

TEST_F(Pictures, InPlayACaptureComesLaterAndIsStillOfItsMoment) {
    const Ref<MeshRenderer> box = PlaceBox({0, 0, 0}, Vector3(4), {1, 0, 0});
    Clock::Start(false);
    const auto picture = Capture(m_eye, kWidth, kHeight);
    // The box goes right after the request, yet the picture that arrives later has to show it.
    Destroy(box->GetNode());
    // Gives up after 20 seconds of real time, so a picture that never comes fails the test and
    // doesn't hang it.
    for (const Stopwatch waiting; !picture.IsReady() && waiting.Seconds() < 20;) App::RunFrame();
    // Before the ASSERT, which may leave the function and would otherwise let later tests run in
    // real time.
    Clock::Start(true);
    ASSERT_TRUE(picture.IsReady());
    EXPECT_TRUE(IsMostly(ColourAt(picture.Get().value(), {0, 0, -2}), 0));
}

TEST_F(Pictures, AFrameIsShownWithTheSceneBehindTheUi) {
    PlaceBox({0, 0, 0}, Vector3(4), {1, 0, 0});  // an empty scene is like the last one, whose picture is kept
    UiTest::Show("  - {node: Cover, components: [{Rectangle: {anchor: [0, 0, 1, 1]}}, Image]}");
    const Ref<RoutineHost> host = Node::Make("Host")->Add<RoutineHost>();
    // How often the scene was drawn until then, in frames that nobody sees.
    const auto drawsUntilShown = [&](bool hasScene) {
        Renderer::TakeStats();
        // Starts with empty counts, so the result is how often the camera drew between the request
        // and the moment the frame was shown.
        const RoutineHandle shown = host->Start(Renderer::FrameShown(hasScene));
        EXPECT_TRUE(shown.IsRunning());
        for (const Stopwatch waiting; shown.IsRunning() && waiting.Seconds() < 20;) App::RunFrame();
        EXPECT_FALSE(shown.IsRunning());
        return Renderer::TakeStats().cameras["Eye"];
    };
    Clock::Start(false);
    // The cover hides the scene, so a frame by itself needs no drawing of it. Asking for the scene
    // too makes it be drawn once behind the cover.
    EXPECT_EQ(drawsUntilShown(false), 0);
    EXPECT_EQ(drawsUntilShown(true), 1);
    Renderer::SetDrawing(false);
    EXPECT_FALSE(host->Start(Renderer::FrameShown()).IsRunning()) << "it would wait for ever";
    Renderer::SetDrawing(true);
    Clock::Start(true);
    EXPECT_FALSE(host->Start(Renderer::FrameShown()).IsRunning()) << "simulated time waits for each frame";
}

TEST_F(Pictures, SimulatedTimeWaitsForAPictureOfTheWindowEvenWhileDrawingIsOff) {
    PlaceBox({0, 0, 0}, Vector3(4), {1, 0, 0, 1});
    Renderer::SetDrawing(false);
    for (int i = 0; i < 3; ++i) App::RunFrame();
    const auto picture = CaptureWindow();
    // One frame has to be enough here, so there is no waiting loop as in TakePicture().
    App::RunFrame();
    Renderer::SetDrawing(true);
    ASSERT_TRUE(picture.IsReady());
    EXPECT_TRUE(IsMostly(ColourAt(*picture.Get(), {0, 0, 0}), 0));
}

TEST_F(Pictures, AMirroredCameraSeesTheFrontsOfThings) {
    PlaceBox({2, 2, 0}, Vector3(2), {1, 0, 0});
    PlaceBox({2, 2, 0}, Vector3(1.5f), {0, 1, 0});  // seen only when the outer one is turned inside out
    Matrix4 mirror(1);
    mirror[1][1] = -1;
    // The mirror is applied to the world first and then the camera's own view, so what is above
    // appears below. A mirror also reverses the winding of triangles, which m_flipsWinding makes
    // up for.
    m_eye->m_worldToCamera = m_eye->WorldToCamera() * mirror;
    Matrix4 narrower = m_eye->Projection();
    // Doubles the scale sideways, to see that a projection of one's own is used along with the
    // view.
    narrower[0][0] *= 2;
    m_eye->m_projection = narrower;
    m_eye->m_flipsWinding = true;
    EXPECT_LT(m_eye->ToScreen({2, 2, 0}).y, kHeight * 0.4f);
    EXPECT_TRUE(IsMostly(ColourAt(TakePicture(), {2, 2, 0}), 0));
}

TEST_F(Pictures, ACameraMayDrawEverythingWithOneMaterial) {
    PlaceBox({-2, 0, 1}, Vector3(2), {1, 0, 0});
    PlaceBox({8, 0, 41}, {10, 10, 2}, {1, 0, 0});
    m_eye->m_hasEffects = false;
    m_eye->m_replacement = Asset<Material>("depth");
    const Pixels picture = TakePicture();
    // The near sides are 10 and 50 m from the eye, so with a reach of 100 m they get 0.1 and 0.5
    // of full brightness, whatever their own red material says.
    EXPECT_NEAR(ColourAt(picture, {-2, 0, 0}).y, 255 * 0.1f, 3);
    EXPECT_NEAR(ColourAt(picture, {8, 0, 40}).y, 255 * 0.5f, 3);
    // Emptying the replacement gives the things their own materials back.
    m_eye->m_replacement = {};
    EXPECT_TRUE(IsMostly(ColourAt(TakePicture(), {-2, 0, 0}), 0));
}

TEST_F(Pictures, APictureIsCopiedThroughTemporaryTextures) {
    PlaceBox({0, 6, 0}, Vector3(20, 10, 1), {0, 1, 0});
    PlaceBox({0, -6, 0}, Vector3(20, 10, 1), {0, 0, 1});
    const Shared<RenderTexture> first = m_eye->m_target = RenderTexture::Temporary(64, 64);
    m_eye->DrawOnce();
    m_eye->m_target = nullptr;
    const Shared<RenderTexture> copy = RenderTexture::Temporary(64, 64);
    // The first texture is still in use, so a second request of the same size must not get it as
    // well.
    ASSERT_NE(copy, first);
    copy->Blit(first, *Make<Material>(Resources::Load<Shader>("copy")));
    RenderTexture::ReleaseTemporary(first);
    // Once released it is handed out again, and a request of equal size gets the same texture.
    EXPECT_EQ(RenderTexture::Temporary(64, 64), first);

    // Behind the boxes and looking away from them, so green and blue can reach the window through
    // the copied texture alone.
    m_eye->GetNode()->SetLocalPosition({0, 0, 10});
    const Ref<Node> screen =
        UiTest::Show("  - {node: Glass, components: [{Rectangle: {anchor: [0, 0, 1, 1]}}, RawImage]}");
    screen->FindNode("Glass")->Find<RawImage>()->SetTexture(copy);
    const Pixels picture = TakePicture();
    EXPECT_TRUE(IsMostly(ColourAt(picture, {0, 2, 20}), 1));
    EXPECT_TRUE(IsMostly(ColourAt(picture, {0, -2, 20}), 2));
    EXPECT_EQ(RenderTexture::Temporary(64, 64), first) << "all come back with the end of the frame";
}

TEST(Cameras, TellTheirListenersAlsoWithoutARenderer) {
    const Ref<Camera> window = Node::Make("Window")->Add<Camera>(),
                      byHand = Node::Make("ByHand")->Add<Camera>();
    // Switched off, it isn't drawn by the frame itself and appears just where DrawOnce() asks for
    // it.
    byHand->SetEnabled(false);
    byHand->m_target = Make<RenderTexture>(8, 8);
    std::string heard;
    // The first argument is the owner of the listeners, by which StopListening() finds them. They
    // hear of other cameras too, as the name ByHand shows.
    Camera::Listen(
        window,
        [&](Camera& camera) {
            heard += "<" + camera.GetNode()->Name();
            // Just for the window's camera: ByHand is told of as well, and drawing it from its own
            // notice would never end.
            if (&camera == window.Get()) byHand->DrawOnce();
        },
        [&](Camera&) { heard += ">"; });
    App::RunFrame();
    // The inner pair lies within the outer one, because ByHand is drawn while Window's drawing is
    // being announced.
    EXPECT_EQ(heard, "<Window<ByHand>>");
    Camera::StopListening(*window);
    App::RunFrame();
    EXPECT_EQ(heard, "<Window<ByHand>>");
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
}

// As libraries call it, which are loaded while the game runs.
TEST(DriverLocks, AreDestroyedOnceTheirHolderLetsGo) {
    gpu::KeepHeldLocks();
    // Looks the function up by name at run time, as the dynamic linker would for a library that is
    // loaded late.
    const auto destroy =
        reinterpret_cast<int (*)(pthread_mutex_t*)>(dlsym(RTLD_DEFAULT, "pthread_mutex_destroy"));
    pthread_mutex_t lock = PTHREAD_MUTEX_INITIALIZER;
    std::atomic<bool> isHeld = false, isDone = false;
    // The main thread waits until isHeld is set, so destroy() surely meets a lock that another
    // thread holds.
    std::thread holder([&] {
        pthread_mutex_lock(&lock);
        isHeld = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        // Set before the unlock. If destroy() waited for the holder, isDone is therefore true when
        // it returns.
        isDone = true;
        pthread_mutex_unlock(&lock);
    });
    while (!isHeld) std::this_thread::yield();
    EXPECT_EQ(destroy(&lock), 0);
    EXPECT_TRUE(isDone);
    holder.join();
}

TEST(MeshLod, HidesWhatIsFarOrSeenFromBehind) {
    // Fixes the level, so the outcome doesn't depend on the tests that ran before.
    Quality::SetLevel(2);
    const Ref<Node> eye = Node::Make("Eye"), thing = Node::Make("Thing");
    eye->Add<Camera>();
    const Ref<MeshRenderer> renderer = thing->Add<MeshRenderer>();
    const Ref<MeshLod> lod = thing->Add<MeshLod>();
    lod->m_enableDirectionalCull = true;
    lod->m_cullDistance = 50;
    struct Case {
        const char* name;
        float height;
        bool isForced, isShown;
    };
    // The camera moves along y, and above the thing counts as in front of it. The cull distance is
    // 50, so 49 is shown and 51 isn't. The forced case is both behind and too far, and ForceOn has
    // to win over both.
    for (const Case& c : {Case{"in front", 10, false, true}, Case{"behind", -10, false, false},
                          Case{"back again", 49, false, true}, Case{"far", 51, false, false},
                          Case{"forced", -51, true, true}}) {
        eye->SetPosition({0, c.height, 0});
        lod->ForceOn = c.isForced;
        App::RunFrame();
        EXPECT_EQ(renderer->IsEnabled(), c.isShown) << c.name;
    }
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
}

TEST(Quality, ASceneGivesWayWhileFramesTakeTooLong) {
    const int level = Quality::Level(), rate = App::TargetFrameRate();
    App::SetTargetFrameRate(30);
    Quality::drawsAllPixels = false;
    Quality::SetLevel(0);
    constexpr int kLines = 1080;
    // Tells the given number of frames of equal length to Quality without drawing any, and returns
    // the scale that comes of it.
    const auto after = [](int frames, double seconds) {
        while (frames-- > 0) Quality::NoteFrame(seconds);
        return Quality::SceneScale(kLines);
    };
    // Half of 1080 and three quarters of 720 are both 540 lines. A window of 480 has fewer than
    // that and is drawn in full.
    EXPECT_EQ(Quality::SceneScale(kLines), 0.5f);
    EXPECT_EQ(Quality::SceneScale(720), 0.75f) << "a small window keeps a good picture";
    EXPECT_EQ(Quality::SceneScale(480), 1);
    Quality::NoteDrag();
    EXPECT_NEAR(Quality::SceneScale(720), 0.6f, 1e-6f) << "while a finger moves the camera";
    EXPECT_EQ(Quality::SceneScale(480), 1);
    // Lets two seconds of real time pass without a drag, after which the former scale is back.
    for (const double end = Clock::RealTime() + 2; Clock::RealTime() < end;) App::RunFrame();
    EXPECT_EQ(Quality::SceneScale(720), 0.75f);
    // The target of 30 frames allows 33 ms for each, so 20 ms is fast. Six seconds of that are too
    // few for a change, a hundred seconds are enough.
    EXPECT_EQ(after(300, 0.02), 0.5f) << "it doesn't change all the time";
    EXPECT_EQ(after(5000, 0.02), 1) << "a fast machine draws all pixels";
    EXPECT_EQ(after(10, 0.2), 1) << "a short stall";
    // Fifty seconds at 50 ms are a lasting slowness, unlike the two seconds of the stall before.
    EXPECT_EQ(after(1000, 0.05), 0.5f);
    EXPECT_EQ(after(5000, 0.02), 1);
    App::SetTargetFrameRate(60);
    // The same 20 ms that were fast at a target of 30 are too slow at 60, which allows 16.7.
    EXPECT_EQ(after(1000, 0.02), 0.5f) << "who wants more frames gets fewer pixels";
    Quality::SetLevel(3);
    // Both this and the next line add up to 12 seconds. Four frames of three seconds are taken for
    // loading and change nothing, while twelve of one second count as slow drawing.
    EXPECT_EQ(after(4, 3), 1) << "something loads";
    EXPECT_EQ(after(12, 1), 0.5f) << "who sees one frame a second waits no minute for more";
    App::SetTargetFrameRate(rate);
    Quality::SetLevel(level);
    Quality::drawsAllPixels = true;
}

TEST(Materials, ValuesFollowTheShader) {
    const Shared<Shader> shader = Resources::Load<Shader>("solid");
    ASSERT_TRUE(shader);
    const auto material = Make<Material>(shader);
    EXPECT_TRUE(material->Has("_Colour"));
    EXPECT_TRUE(material->Has("colour"));
    EXPECT_FALSE(material->Has("_Albedo"));

    material->Set("_Colour", Colour{0.5f, 0.25f, 1});
    const auto copy = material.Clone();
    // Changing the clone must leave the original alone, which the next two lines read.
    copy->Set("_Colour", Colour::kBlack);
    EXPECT_NEAR(material->GetColour("colour").r, 0.5f, 1e-4f);
    // GetColour() returns the value as it was set, GetVector() the one turned into linear light:
    // 0.5 becomes 0.214.
    EXPECT_NEAR(material->GetVector("colour").x, 0.2140f, 1e-3f) << "the shader gets light";
    material->Set("_Albedo", 3.0f);
    // The shader has no such value, so setting it is ignored and reading it gives zero.
    EXPECT_EQ(material->GetNumber("_Albedo"), 0);
}

TEST(Cameras, ScreenAndWorldAreTwoWays) {
    const Ref<Camera> camera = Node::Make("Eye")->Add<Camera>();
    camera->GetNode()->SetLocalPosition({3, 1, -2});
    camera->GetNode()->SetLocalRotation(FromEuler({10, 30, 5}));
    for (const float height : {0.0f, 12.0f}) {  // with and without perspective
        camera->m_height = height;
        // Nine metres ahead of the camera and off its axis, turned into a place in the world. The
        // z of the spot below is that depth, not the straight distance.
        const Vector3 point = camera->GetNode()->ToWorld({1, -0.5f, 9});
        const Vector3 spot = camera->ToScreen(point);
        EXPECT_NEAR(spot.z, 9, 1e-3f);
        const Ray ray = camera->ToRay(spot);
        // With a direction of length 1 this cross product is as long as the distance of the point
        // from the ray. A ray that runs the wrong way would pass too, which is why the dot product
        // is checked as well.
        const Vector3 missed = Cross(point - ray.from, ray.direction);
        EXPECT_LT(Length(missed), 1e-2f);
        EXPECT_GT(Dot(point - ray.from, ray.direction), 0);
    }
    DestroyNow(camera->GetNode());
}

TEST(DetailLevels, FollowTheDistanceAndDontFlicker) {
    Quality::SetLevel(2);
    const std::string text = R"(
node: Tree
components:
  - DetailLevels: {m_radius: 5, m_levels: [{m_maxDistance: 20, m_nodes: [Fine]}, {m_maxDistance: 100, m_nodes: [Plain]}]}
children: [{node: Fine}, {node: Plain}]
)";
    const Ref<Node> tree = Instantiate(*Template::FromYaml(ParseYaml(text, "a tree"), "a tree", {}));
    const Ref<Node> eye = Node::Make("Eye");
    eye->Add<Camera>();
    struct Case {
        const char* name;
        float away;
        const char* shown;
    };
    // The distance counts from the rim, 5 m from the middle: 24 is 19 and below the limit of 20,
    // 26 is 21 and above it. Back at 24 the look stays, and 20, which is 15 from the rim, brings
    // the fine one back. At 110 the rim is 105 away, past the last limit.
    const Case cases[] = {{"near", 10, "Fine"},
                          {"distances count from the rim", 24, "Fine"},
                          {"behind the first limit", 26, "Plain"},
                          {"a little nearer changes nothing", 24, "Plain"},
                          {"clearly nearer", 20, "Fine"},
                          {"too far to see", 110, "nothing"}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        eye->SetLocalPosition({0, 0, -c.away});
        App::RunFrame();
        // One side is a std::string so that the letters are compared and not two pointers.
        EXPECT_EQ(tree->FindNode("Fine")->IsActive(), c.shown == std::string("Fine"));
        EXPECT_EQ(tree->FindNode("Plain")->IsActive(), c.shown == std::string("Plain"));
    }
    DestroyNow(tree);
    DestroyNow(eye);
    Lifecycle::EndFrame();
}

TEST(Png, KeepsEachPixelAndRefusesWhatIsCutShort) {
    Pixels picture(3, 2);
    // The 24 bytes run from 0 to 230, so none overflows and all differ. Alpha differs from pixel
    // to pixel too and has to survive like the colours.
    for (size_t i = 0; i < picture.rgba.size(); ++i) picture.rgba[i] = static_cast<uint8_t>(i * 10);
    const std::string bytes = ToPng(picture);
    EXPECT_EQ(ReadPng(bytes).rgba, picture.rgba);
    // Half a file and an empty one must both end in an error and not in a partly filled picture.
    EXPECT_THROW(ReadPng(bytes.substr(0, bytes.size() / 2)), ContentError);
    EXPECT_THROW(ReadPng(""), ContentError);
}

}  // namespace torvex
