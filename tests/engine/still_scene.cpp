// A scene in which nothing changes is drawn once and then kept. Whatever changes must be seen at once.
#include <functional>

#include "engine/object/layers.h"
#include "engine/object/scene.h"
#include "engine/pictures.h"
#include "engine/render/light.h"
#include "engine/render/particles.h"
#include "engine/uikit/screen.h"
#include "game/scenery/ocean_shoreline_animator.h"

namespace torvex {
namespace {

using namespace pictures;

// The back wall is mostly blue and the box in front of it red, so one colour channel tells which
// of them a point shows. TakePicture gives what the running game shows, perhaps a kept picture,
// and DrawAnew gives one drawn on request.
class StillScene : public Pictures {
protected:
    void SetUp() override {
        Pictures::SetUp();
        PlaceBox({0, 0, 5}, Vector3(60, 60, 1), {0.1f, 0.1f, 0.5f});
        m_box = PlaceBox({-2, 0, 0}, Vector3(2), {0.8f, 0, 0});
    }
    // The quality level is shared by the whole process and some tests change it, so it goes back
    // to 1 for the next test.
    void TearDown() override {
        Pictures::TearDown();
        Quality::SetLevel(1);
    }

    // How often the camera draws in a frame, some time after the last change.
    int DrawsInAFrame() const {
        // Three frames let the last change settle, and the first TakeStats throws away what they
        // counted, so the answer covers one frame: 0 if the picture was kept.
        for (int i = 0; i < 3; ++i) App::RunFrame();
        Renderer::TakeStats();
        App::RunFrame();
        return Renderer::TakeStats().cameras["Eye"];
    }
    Pixels DrawAnew() const {
        const auto answer = Capture(m_eye, kWidth, kHeight);
        for (int frame = 0; frame < 100 && !answer.IsReady(); ++frame) App::RunFrame();
        return *answer.Get();
    }
    // Counts channels, not pixels; both pictures must have the same size. Alpha, each fourth byte,
    // is left out, and a difference of up to 2 passes: 100 against 102 adds nothing, 100 against
    // 103 adds one.
    static int CountDifferent(const Pixels& a, const Pixels& b) {
        constexpr int kRounding = 2;
        int count = 0;
        for (size_t i = 0; i < a.rgba.size(); ++i)
            count += i % 4 != 3 && std::abs(int{a.rgba[i]} - int{b.rgba[i]}) > kRounding;
        return count;
    }

    Ref<MeshRenderer> m_box;
};

// Each change starts from the state the ones before it left, so their order matters: the box is
// hidden before it is shown again, and destroyed before another takes its place.
TEST_F(StillScene, IsDrawnAgainWhenAnythingInItChanges) {
    const Ref<MeshRenderer> sign = PlaceBox({2, 0, 0}, Vector3(2), {}),
                            gauge = PlaceBox({2, -3, 0}, Vector3(2), {});
    const Shared<Material> plastic = Resources::Load<Material>("plastic").Clone();
    const Shared<RenderTexture> shown = Make<RenderTexture>(8, 8);
    plastic->Set("BADGE", true);
    plastic->Set("colour", Vector3(0.6f));
    plastic->Set("albedo", shown);
    sign->SetMaterial(0, plastic);
    gauge->SetMaterial(0, Resources::Load<Material>("depth").Clone());
    ShaderGlobals::Set("_Reach", 12.0f);
    const Ref<Camera> painter = Node::Make("Painter")->Add<Camera>();
    // The painter is off and draws just when DrawOnce asks. None of the boxes lies in its layer,
    // so it fills the texture with its background colour, and that is what the sign wears.
    painter->SetEnabled(false);
    painter->m_background = Camera::Background::Plain;
    painter->m_layers = {"UI"};
    painter->m_target = shown;
    painter->m_colour = {0, 0.2f, 0};
    painter->DrawOnce();
    const Ref<SceneLighting> lighting = Node::Make("Lighting")->Add<SceneLighting>();
    const Ref<Node> parent = Node::Make("Parent");
    m_box->GetNode()->SetParent(parent);

    const std::pair<const char*, std::function<void()>> changes[] = {
        {"a thing moves",
         [&] {
             m_box->GetNode()->SetPosition({-2, 1, 0});
         }},
        {"its parent turns",
         [&] {
             parent->SetRotation(FromEuler({0, 0, 20}));
         }},
        {"its colour",
         [&] {
             m_box->SharedMaterial(0)->Set("colour", Colour{0, 0.8f, 0});
         }},
        {"its material",
         [&] {
             m_box->SetMaterial(0, pictures::Plain({0.8f, 0.8f, 0}));
         }},
        {"its mesh",
         [&] {
             m_box->SetMesh(Make<Mesh>(pictures::Box({3, 1, 1})));
         }},
        {"its layer", [&] { m_box->GetNode()->SetLayer(*Layers::Find("RenderToDepthProxy")); }},
        {"back in its layer", [&] { m_box->GetNode()->SetLayer(0); }},
        {"it is hidden", [&] { m_box->SetEnabled(false); }},
        {"it is shown", [&] { m_box->SetEnabled(true); }},
        {"something hides it", [&] { m_box->m_isOccluded = true; }},
        {"nothing hides it", [&] { m_box->m_isOccluded = false; }},
        {"it goes", [&] { DestroyNow(m_box->GetNode()); }},
        {"another one comes",
         [&] {
             m_box = PlaceBox({-2, 0, 0}, Vector3(2), {0.8f, 0, 0.8f});
         }},
        {"a value of all materials", [&] { ShaderGlobals::Set("_Reach", 100.0f); }},
        {"the texture on a sign",
         [&] {
             // The new colour reaches the texture when the painter draws. Nothing is set on the
             // sign or its material, so the change must be noticed from the texture's content
             // alone.
             painter->m_colour = {0.9f, 0.2f, 0};
             painter->DrawOnce();
         }},
        {"the sky and its light", [&] { lighting->environment = "BeachValley_Moon"; }},
        {"the exposure", [&] { lighting->exposure = 1.5f; }},
        {"the camera moves",
         [&] {
             m_eye->GetNode()->SetPosition({0.5f, 0, -10});
         }},
        {"its lens", [&] { m_eye->m_fieldOfView = 50; }},
        {"what it sees",
         [&] {
             // No box lies in the UI layer, so from here on the background is what remains to be
             // changed.
             m_eye->m_layers = {"UI"};
             m_eye->SetMask(0);
         }},
        {"its background",
         [&] {
             m_eye->m_background = Camera::Background::Plain;
             m_eye->m_colour = {0, 0.5f, 0};
         }},
        {"the background's colour",
         [&] {
             m_eye->m_colour = {0.5f, 0, 0};
         }},
    };
    for (const auto& [name, change] : changes) {
        SCOPED_TRACE(name);
        EXPECT_EQ(DrawsInAFrame(), 0);
        const Pixels before = TakePicture();
        change();
        // The first picture after the change must already show it. More than 20 channels must
        // differ from before, which a stale picture would fail, and none from the freshly drawn
        // one.
        const Pixels after = TakePicture(), anew = DrawAnew();
        EXPECT_GT(CountDifferent(before, after), 20);
        EXPECT_EQ(CountDifferent(after, anew), 0);
        EXPECT_EQ(DrawsInAFrame(), 0);
        // By now the camera has stopped drawing, so this is the kept picture, which must match the
        // fresh one as well.
        EXPECT_EQ(CountDifferent(TakePicture(), anew), 0);
    }
}

TEST_F(StillScene, LooksTheSameOnEachLevelWhetherItIsKeptOrNot) {
    const Ref<Light> lamp = Node::Make("Lamp")->Add<Light>();
    lamp->GetNode()->SetPosition({0, 0, -3});
    lamp->m_strength = 20;
    for (const int level : {0, 1, 2, 3}) {
        SCOPED_TRACE(level);
        Quality::SetLevel(level);
        // A new place for the lamp at each level, x = 2 at level 2, makes the first picture one of
        // a changed scene; the kept one must match it.
        lamp->GetNode()->SetPosition({static_cast<float>(level), 0, -3});
        const Pixels moving = TakePicture();
        EXPECT_EQ(DrawsInAFrame(), 0);
        EXPECT_EQ(CountDifferent(TakePicture(), moving), 0);
    }
}

TEST_F(StillScene, WhatMovesByItselfIsDrawnInEachFrame) {
    const Ref<ParticleSystem> smoke = Node::Make("Smoke")->Add<ParticleSystem>();
    smoke->m_material.SetName("Smoke");
    smoke->m_startSpeed = {0, 0};
    smoke->m_startSize = {3, 3};
    // The particles have no speed and outlive the test, so it is their presence that makes the
    // camera draw in each frame.
    smoke->m_startLifetime = {99, 99};
    smoke->Emit(20);
    EXPECT_EQ(DrawsInAFrame(), 1);
    smoke->Clear();
    EXPECT_EQ(DrawsInAFrame(), 0);

    const Ref<MeshRenderer> sea = PlaceBox({2, 0, 0}, Vector3(2), {});
    sea->SetMaterial(0, Resources::Load<Material>("MapSea"));
    Node::Make("Waves")->Add<game::OceanShorelineAnimator>();
    EXPECT_EQ(DrawsInAFrame(), 1);
    // The animator stays, but with the one surface that shows its waves hidden the camera can
    // rest.
    sea->SetEnabled(false);
    EXPECT_EQ(DrawsInAFrame(), 0) << "nobody sees the waves";
}

// It is drawn alone, behind a picture of all the rest.
TEST_F(StillScene, AMovingSurfaceMovesAmongWhatStandsStill) {
    Quality::SetLevel(0);
    const Shared<Material> sea = Resources::Load<Material>("MapSea").Clone();
    PlaceBox({0, 0, 1}, {8, 4, 1}, {})->SetMaterial(0, sea);
    const Shared<Material> glass = Resources::Load<Material>("lampglass").Clone();
    glass->Set("opacity", 0.5f);
    glass->SetRenderQueue(RenderQueue::kTransparent);
    // The glass is see-through and stands in front of the sea, so it must be blended over the
    // sea's new colour in each round.
    PlaceBox({2, 0, -1}, Vector3(2), {})->SetMaterial(0, glass);
    for (int i = 0; i < 12; ++i) {
        // Halfway a still thing moves too, but before the first picture is taken. So the
        // difference counted below comes from the sea alone, and the comparison with the fresh
        // picture checks the box.
        if (i == 6) m_box->GetNode()->SetPosition({-2, 1, 0});
        const Pixels before = TakePicture();
        sea->Set("shallow", Vector3(0, 0.2f + 0.05f * static_cast<float>(i), 0.3f));
        const Pixels picture = TakePicture();
        EXPECT_GT(CountDifferent(picture, before), 20);
        EXPECT_EQ(CountDifferent(picture, DrawAnew()), 0);
        for (int frame = 0; frame < 3; ++frame) App::RunFrame();
    }
}

// Both draw into the window, one over the other.
TEST_F(StillScene, IsDrawnByAllCamerasOrByNone) {
    const Ref<Camera> second = Node::Make("Second")->Add<Camera>();
    second->GetNode()->SetWorldPose(m_eye->GetNode()->WorldPose());
    second->m_fieldOfView = m_eye->m_fieldOfView;
    // The second camera draws later and keeps what is there. If it alone drew again, its box would
    // still stand at the old place too.
    second->m_order = 1;
    second->m_background = Camera::Background::Keep;
    second->m_layers = {"UI"};
    m_eye->RemoveFromCullingMask(Layers::Mask({"UI"}));
    const Ref<MeshRenderer> near = PlaceBox({0, 0, 0}, Vector3(2), {0, 0.8f, 0});
    near->GetNode()->SetLayer(*Layers::Find("UI"));
    EXPECT_EQ(DrawsInAFrame(), 0);
    near->GetNode()->SetPosition({2, 0, 0});
    const Pixels picture = TakePicture();
    // The moved box is green at its new place, the eye's red box is still there, and the middle,
    // where the green one stood, shows the blue wall again.
    EXPECT_TRUE(IsMostly(ColourAt(picture, {2, 0, -1}), 1));
    EXPECT_TRUE(IsMostly(ColourAt(picture, {-2, 0, -1}), 0));
    EXPECT_TRUE(IsMostly(ColourAt(picture, {0, 0, -1}), 2));
}

// The UI covers it while it changes.
TEST_F(StillScene, ComesBackAsItIsByThen) {
    const Ref<Node> screen = UiTest::Show("  - {node: Ground, components: [{Image: {m_tint: \"#2A1F0C\"}}]}");
    screen->SetActive(false);
    EXPECT_EQ(DrawsInAFrame(), 0);
    screen->SetActive(true);
    for (int i = 0; i < 3; ++i) App::RunFrame();
    // The box turns green while the screen covers the scene. When the screen goes, the picture
    // kept from before, with a red box, must not come back.
    m_box->SharedMaterial(0)->Set("colour", Colour{0, 0.8f, 0});
    for (int i = 0; i < 3; ++i) App::RunFrame();
    screen->SetActive(false);
    EXPECT_TRUE(IsMostly(ColourAt(TakePicture(), {-2, 0, -1}), 1));
}

}  // namespace
}  // namespace torvex
