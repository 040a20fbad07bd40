#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/window.h"
#include "engine/engine.h"
#include "engine/object/life.h"
#include "engine/render/camera.h"
#include "engine/render/capture.h"
#include "engine/render/detail_levels.h"
#include "engine/render/light.h"
#include "engine/render/mesh.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "engine/uikit/image.h"
#include "engine/uikit/picture.h"
#include "engine/uikit/screen.h"

namespace torvex {
namespace {

constexpr int kWidth = 320, kHeight = 180;

// A box with its middle at the origin, in one slot.
MeshData Box(const Vector3& size) {
    MeshData box;
    box.parts.push_back({"box", {}});
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : {-1.0f, 1.0f}) {
            Vector3 out(0), across(0);
            out[axis] = side;
            across[(axis + 1) % 3] = 1;
            const Vector3 along = Cross(out, across);
            const auto first = static_cast<uint32_t>(box.vertices.size());
            for (const Vector2 corner : {Vector2(-1, -1), Vector2(1, -1), Vector2(1, 1), Vector2(-1, 1)})
                box.vertices.push_back({(out + across * corner.x + along * corner.y) * size * 0.5f, out});
            for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) box.parts[0].corners.push_back(first + corner);
        }
    return box;
}

Shared<Material> Plain(const Colour& colour) {
    const auto material = Make<Material>(Resources::Load<Shader>("solid"));
    material->Set("colour", colour);
    material->Set("roughness", 0.8f);
    return material;
}

// Each test has a scene of its own, in one window for all.
class Pictures : public testing::Test {
protected:
    static void SetUpTestSuite() {
        Window::Open("Tests", kWidth, kHeight);
        Renderer::Start();
        Quality::SetLevel(1);
    }
    static void TearDownTestSuite() {
        Life::DestroyChildren(Life::SceneRoot());
        Life::EndFrame();
        Renderer::Stop();
        Window::Close();
    }
    void SetUp() override {
        m_eye = Node::Make("Eye")->Add<Camera>();
        m_eye->GetNode()->SetLocalPosition({0, 0, -10});
        m_eye->m_fieldOfView = 40;
    }
    void TearDown() override {
        Life::DestroyChildren(Life::SceneRoot());
        Life::EndFrame();
    }

    static Ref<MeshRenderer> PlaceBox(const Vector3& at, const Vector3& size, const Colour& colour) {
        const Ref<Node> node = Node::Make("Box");
        node->SetLocalPosition(at);
        const Ref<MeshRenderer> renderer = node->Add<MeshRenderer>();
        renderer->SetMesh(Make<Mesh>(Box(size)));
        renderer->SetMaterial(0, Plain(colour));
        return renderer;
    }
    static Pixels TakePicture() {
        const auto answer = CaptureWindow();
        for (int frame = 0; frame < 100 && !answer.IsThere(); ++frame) App::RunFrame();
        return answer.IsThere() && answer.Get() ? *answer.Get() : Pixels(kWidth, kHeight);
    }
    // The average colour of a few pixels where a point of the world shows, 0 to 255.
    Vector3 ColourAt(const Pixels& picture, const Vector3& worldPoint) const {
        const Vector3 spot = m_eye->ToScreen(worldPoint);
        Vector3 sum(0);
        for (int y = -1; y <= 1; ++y)
            for (int x = -1; x <= 1; ++x) {
                const uint8_t* pixel = picture.At(static_cast<int>(spot.x) + x,
                                                  picture.height - 1 - static_cast<int>(spot.y) + y);
                sum += Vector3(pixel[0], pixel[1], pixel[2]) / 9.0f;
            }
        return sum;
    }

    Ref<Camera> m_eye;
};

bool IsMostly(const Vector3& colour, int channel) {
    return colour[channel] > 1.5f * colour[(channel + 1) % 3] &&
           colour[channel] > 1.5f * colour[(channel + 2) % 3];
}

// No window is needed to choose a look.
TEST(DetailLevels, ThingsLoseDetailWithTheirDistanceFromTheCamera) {
    const std::string text = R"(
node: Thing
parts: [{DetailLevels: {m_radius: 2, m_levels: [{m_until: 10, m_nodes: [Fine]}, {m_until: 50, m_nodes: [Far]}]}}]
children: [{node: Fine}, {node: Far}]
)";
    const int quality = Quality::Level();
    Quality::SetLevel(2);
    const float unit = Quality::Current().detail;
    const Ref<Node> thing =
        Instantiate(*Template::FromYaml(ParseYaml(text, "thing"), "thing", LogContentFault));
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
    Life::DestroyChildren(Life::SceneRoot());
    Life::EndFrame();
}

}  // namespace

TEST_F(Pictures, EachAxisPointsWhereTheGameSays) {
    PlaceBox({2, 0, 0}, Vector3(1), {1, 0, 0});
    PlaceBox({0, 2, 0}, Vector3(1), {0, 1, 0});
    PlaceBox({-1, 0, 2}, Vector3(1), {0, 0, 1});
    PlaceBox({-2, 0, 6}, Vector3(3), {1, 0, 0});  // behind the blue one

    const Pixels picture = TakePicture();
    EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, -0.5f}), 0)) << "x points right";
    EXPECT_TRUE(IsMostly(ColourAt(picture, {0, 2, -0.5f}), 1)) << "y points up";
    EXPECT_TRUE(IsMostly(ColourAt(picture, {-1, 0, 1.5f}), 2)) << "z points forward";
    EXPECT_GT(m_eye->ToScreen({2, 0, 0}).x, kWidth * 0.6f);
    EXPECT_GT(m_eye->ToScreen({0, 2, 0}).y, kHeight * 0.6f);
}

TEST_F(Pictures, TheSunLightsOneSideAndThrowsAShadow) {
    const Ref<Node> lighting = Node::Make("Lighting");
    lighting->Add<SceneLighting>();
    PlaceBox({0, -1, 0}, {40, 0.2f, 40}, {0.5f, 0.5f, 0.5f});
    PlaceBox({0, 0.1f, 0}, Vector3(2), {0.5f, 0.5f, 0.5f});
    m_eye->GetNode()->SetLocalPosition({0, 8, -8});
    m_eye->GetNode()->SetLocalRotation(LookRotation({0, -1, 1}));

    const Pixels picture = TakePicture();
    const Vector3 toSun = Environment().ToSun();
    const Vector3 shadow = Vector3(0, 0, 0) - Vector3(toSun.x, 0, toSun.z) * 2.2f + Vector3(0, -0.9f, 0);
    EXPECT_LT(ColourAt(picture, shadow).y, 0.8f * ColourAt(picture, {4, -0.9f, -1}).y);
    EXPECT_GT(ColourAt(picture, {0, 1.1f, 0}).y, 1.2f * ColourAt(picture, {0, 0, -1}).y);
}

// Levels may change while the game runs. The lowest one has shaders of its own.
TEST_F(Pictures, EveryLevelShowsTheSameThings) {
    PlaceBox({-2, 0, 0}, Vector3(2), {1, 0, 0});
    PlaceBox({2, 0, 0}, Vector3(2), {0, 0, 1});
    for (const int level : {0, 1, 3, 0}) {
        SCOPED_TRACE(level);
        Quality::SetLevel(level);
        const Pixels picture = TakePicture();
        EXPECT_TRUE(IsMostly(ColourAt(picture, {-2, 0, -1}), 0));
        EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, -1}), 2));
    }
    Quality::SetLevel(1);
}

TEST_F(Pictures, AMaterialBelongsToOneOrToAll) {
    const Ref<MeshRenderer> left = PlaceBox({-2, 0, 0}, Vector3(2), {1, 0, 0});
    const Ref<MeshRenderer> right = PlaceBox({2, 0, 0}, Vector3(2), {1, 0, 0});
    right->SetMaterial(0, left->SharedMaterial(0));

    right->OwnMaterial(0)->Set("_Colour", Colour{0, 0, 1});
    right->OwnMaterial(0)->Set("_NoSuchThing", 5.0f);
    Pixels picture = TakePicture();
    EXPECT_TRUE(IsMostly(ColourAt(picture, {-2, 0, -1}), 0));
    EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, -1}), 2));

    right->SetMaterial(0, left->SharedMaterial(0));
    left->SharedMaterial(0)->Set("colour", Colour{0, 1, 0});
    picture = TakePicture();
    EXPECT_TRUE(IsMostly(ColourAt(picture, {-2, 0, -1}), 1));
    EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, -1}), 1));
}

TEST_F(Pictures, TheUiLiesOverTheSceneAsItWasDrawn) {
    PlaceBox({0, 0, 0}, Vector3(20, 20, 1), {1, 0, 0});
    const Ref<Node> screen = UiTest::Show(R"(
  - node: Sheet
    parts: [{Rectangle: {anchor: [0, 0, 0.5, 1]}}, {Image: {m_tint: "#59544C"}}]
    children:
      - {node: Veil, parts: [{Rectangle: {anchor: [0, 0, 1, 0.3]}}, {Image: {m_tint: "#D8FF2E80"}}]}
      - {node: Icon, parts: [{Rectangle: {anchor: [0, 1, 0, 1], pivot: [0, 1], size: [64, 64]}}, {Image: {m_sprite: icon_trophy, m_tint: "#FFC02E"}}]}
      - {node: Text, parts: [{Rectangle: {anchor: [0, 0, 1, 0.3]}}, {Label: {m_text: Juno 27, m_size: 30, m_alignment: MiddleCentre}}]}
      - node: Window
        parts: [{Rectangle: {anchor: [1, 1, 1, 1], pivot: [1, 1], position: [-8, -8], size: [70, 70]}}, {Mask: {m_radius: 20}}]
        children: [{node: Face, parts: [{Image: {m_tint: "#FF3D8A"}}]}]
      - node: Hole
        parts: [{Rectangle: {anchor: [0.5, 0.5, 0.5, 0.5], size: [48, 48]}}, {Image: {m_sprite: icon_star}}, {Mask: {m_shape: Picture, m_showsPicture: false}}]
        children: [{node: Face, parts: [{Image: {m_tint: "#3DDC97"}}]}]
  - node: Front
    parts: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], size: [20, 20]}}, {Canvas: {m_hasOwnOrder: true, m_order: 5}}, {Image: {m_tint: "#16140F"}}]
  - node: Behind
    parts: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], size: [40, 40]}}, {Canvas: {m_hasOwnOrder: true, m_order: -5}}, {Image: {m_tint: "#FFFFFF"}}])");
    screen->Find<Canvas>()->m_reference = Vector2(0);  // a unit is a pixel

    const Pixels picture = TakePicture(), drawn = PictureOfUi(kWidth, kHeight, Colour::kBlack);
    EXPECT_TRUE(ReplaceFile(TORVEX_BUILD "/pictures/ui_in_window.png", ToPng(picture)));
    int differing = 0;  // pixels; edges are smoothed in another way
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth / 2; ++x) {
            const uint8_t *a = picture.At(x, y), *b = drawn.At(x, y);
            differing += std::max({std::abs(a[0] - b[0]), std::abs(a[1] - b[1]), std::abs(a[2] - b[2])}) > 24;
        }
    EXPECT_LT(differing, kWidth / 2 * kHeight / 100);
    EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, -0.5f}), 0)) << "the scene shows beside it";
}

TEST_F(Pictures, ACameraDrawsIntoATextureThatTheUiShows) {
    PlaceBox({0, 0, 0}, Vector3(20, 20, 1), {1, 0, 0});
    PlaceBox({0, 6, -20}, Vector3(20, 10, 1), {0, 1, 0});  // behind the first camera, above the horizon
    PlaceBox({0, -6, -20}, Vector3(20, 10, 1), {0, 0, 1});
    const Ref<Camera> mirror = Node::Make("Mirror")->Add<Camera>();
    mirror->GetNode()->SetWorldPose({{0, 0, -10}, LookRotation({0, 0, -1})});
    mirror->m_order = -1;
    mirror->m_target = Make<RenderTexture>(64, 64);
    const Ref<Node> screen =
        UiTest::Show("  - {node: Glass, parts: [{Rectangle: {anchor: [0, 0, 0.5, 1]}}, RawImage]}");
    screen->FindNode("Glass")->Find<RawImage>()->SetTexture(mirror->m_target);

    const Pixels picture = TakePicture();
    const auto colour = [&](int x, int y) {
        const uint8_t* pixel = picture.At(x, y);
        return Vector3(pixel[0], pixel[1], pixel[2]);
    };
    EXPECT_TRUE(IsMostly(colour(kWidth / 4, kHeight / 4), 1)) << "upright";
    EXPECT_TRUE(IsMostly(colour(kWidth / 4, kHeight * 3 / 4), 2));
    EXPECT_TRUE(IsMostly(colour(kWidth * 3 / 4, kHeight / 2), 0))
        << "the window's camera keeps its own picture";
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
    copy->Set("_Colour", Colour::kBlack);
    EXPECT_NEAR(material->GetColour("colour").r, 0.5f, 1e-4f);
    EXPECT_NEAR(material->GetVector("colour").x, 0.2140f, 1e-3f) << "the shader gets light";
    material->Set("_Albedo", 3.0f);
    EXPECT_EQ(material->GetNumber("_Albedo"), 0);
}

TEST(Cameras, ScreenAndWorldAreTwoWays) {
    const Ref<Camera> camera = Node::Make("Eye")->Add<Camera>();
    camera->GetNode()->SetLocalPosition({3, 1, -2});
    camera->GetNode()->SetLocalRotation(FromEuler({10, 30, 5}));
    for (const float height : {0.0f, 12.0f}) {  // with and without perspective
        camera->m_height = height;
        const Vector3 point = camera->GetNode()->ToWorld({1, -0.5f, 9});
        const Vector3 spot = camera->ToScreen(point);
        EXPECT_NEAR(spot.z, 9, 1e-3f);
        const Ray ray = camera->ToRay(spot);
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
parts:
  - DetailLevels: {m_radius: 5, m_levels: [{m_until: 20, m_nodes: [Fine]}, {m_until: 100, m_nodes: [Plain]}]}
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
        EXPECT_EQ(tree->FindNode("Fine")->IsActive(), c.shown == std::string("Fine"));
        EXPECT_EQ(tree->FindNode("Plain")->IsActive(), c.shown == std::string("Plain"));
    }
    DestroyNow(tree);
    DestroyNow(eye);
    Life::EndFrame();
}

TEST(Png, KeepsEachPixelAndRefusesWhatIsCutShort) {
    Pixels picture(3, 2);
    for (size_t i = 0; i < picture.rgba.size(); ++i) picture.rgba[i] = static_cast<uint8_t>(i * 10);
    const std::string bytes = ToPng(picture);
    EXPECT_EQ(ReadPng(bytes).rgba, picture.rgba);
    EXPECT_THROW(ReadPng(bytes.substr(0, bytes.size() / 2)), ContentError);
    EXPECT_THROW(ReadPng(""), ContentError);
}

}  // namespace torvex
