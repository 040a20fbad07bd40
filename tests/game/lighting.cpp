// The light that cars take from a place.
#include "engine/object/scene.h"
#include "engine/pictures.h"
#include "game/scenery/device_quality.h"
#include "game/scenery/light_glow.h"
#include "game/scenery/place_lighting.h"
#include "game/scenery/reflection_cubemap.h"
#include "game/scenery/shader_consts.h"
#include "game/scenery/shader_lods.h"

namespace torvex::game {
namespace {

// Each test builds its own scene. Boxes, shader level and quality outlive the scene's nodes, so
// TearDown resets them one by one; otherwise a test would depend on the one run before it.
class Lighting : public testing::Test {
protected:
    void SetUp() override { ShaderLods::SetLod(ShaderLods::HighLod); }
    void TearDown() override {
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        Lifecycle::EndFrame();
        ReflectionCubemaps::Free();
        ShaderLods::SetLod(ShaderLods::HighLod);
        Quality::SetLevel(m_quality);
    }
    // Read when the fixture is constructed, before a test body can change the level, so TearDown
    // has the value to go back to.
    const int m_quality = Quality::Level();
    // 30 m wide, with an inner box of 10 m.
    static Ref<ReflectionCubemap> AddBox(const char* name, float x) {
        const Ref<Node> node = Node::Make(name);
        node->SetPosition({x, 0, 0});
        node->SetLocalScale(Vector3(30));
        const Ref<ReflectionCubemap> box = node->Add<ReflectionCubemap>();
        box->FullInfluenceSize = Vector3(10);
        // Comes after position, scale and inner size are set, so that the influence is worked out
        // from all three.
        box->UpdateInfluence();
        return box;
    }
    static void Build(const Vector3& at, const Vector3& size) {
        const Ref<Node> node = Node::Make("Building");
        node->SetPosition(at);
        node->Add<MeshRenderer>()->SetMesh(Make<Mesh>(pictures::Box(size)));
    }
    // Takes the node nearest to a spot on the middle line and asks it for the light at that same
    // spot, so the result may be a blend and not just the node's own light.
    static InterpolatedSplineLightingNode LightAt(float z) {
        return InterpolatedSplineLighting::GetLights(
            GetNearestLightingNode(All<SplineLightingNode>(), {0, 0, z}), {0, 0, z});
    }
    // Writes the boxes in the order of the active list, each with a blank after it, so a
    // comparison checks names, weights and order at once. No box gives an empty text.
    static std::string Reflections(float x) {
        const ActiveReflectionCubemaps& active = ReflectionCubemaps::GetActiveReflections({x, 0, 0});
        std::string text;
        for (size_t i = 0; i < static_cast<size_t>(active.Count); ++i)
            text += Format("{0} {1:F3} ", active.Cubemaps[i]->GetNode()->Name(), active.Weights[i]);
        return text;
    }
};

// A reaches from -15 to 15 with its inner box from -5 to 5, B from 3 to 33 with 13 to 23. At 7, A
// is 0.8 deep and B 0.4. The wanted weights are 6 to 1, which is 0.8 * 0.6 to 0.4 * 0.2: own depth
// times what the other lacks. At 11 the depths are swapped, and the heavier box is named first.
TEST_F(Lighting, BoxesCountByHowDeepASpotLiesInThem) {
    const Ref<ReflectionCubemap> first = AddBox("A", 0);
    AddBox("B", 18);
    ReflectionCubemaps::Find();
    EXPECT_EQ(Reflections(-12), "A 1.000 ");
    EXPECT_EQ(Reflections(4), "A 1.000 ") << "in its inner box";
    EXPECT_EQ(Reflections(7), "A 0.857 B 0.143 ");
    EXPECT_EQ(Reflections(11), "B 0.857 A 0.143 ");
    EXPECT_EQ(Reflections(40), "");
    // At this level one box is left, with the whole weight, where two shared it before.
    ShaderLods::SetLod(ShaderLods::MidLod);
    EXPECT_EQ(Reflections(7), "A 1.000 ");
    // An inactive box drops out without another Find(), and the next one takes over its place.
    first->GetNode()->SetActive(false);
    EXPECT_EQ(Reflections(7), "B 1.000 ");
}

TEST_F(Lighting, APointFadesWithTheSquareOfWhatIsLeftOfItsRange) {
    const Ref<SplineLightingNode> node = Node::Make("Node")->Add<SplineLightingNode>();
    node->Light2 = Node::Make("Lamp")->Add<SplineLight>();
    node->Light2->Type = SplineLight::LightType::Point;
    // The shares fit a range of 10: at 5 half of it is left, and 0.5 squared is 0.25. The test
    // sets no range, colour or strength, so it rests on the defaults of SplineLight.
    for (const auto& [away, share] :
         {std::pair(0.0f, 1.0f), std::pair(5.0f, 0.25f), std::pair(10.0f, 0.0f)}) {
        const auto lights = InterpolatedSplineLighting::GetLights(node, {away, 0, 0});
        EXPECT_FLOAT_EQ(lights.Light2.Color.g, share);
        // The direction runs from the lamp to the lit spot. In the lamp itself there is none, and
        // it has to be zero rather than the result of dividing by a length of 0.
        EXPECT_EQ(lights.Light2.Dir, away > 0 ? kRight : Vector3(0));
        EXPECT_TRUE(InterpolatedSplineLight::Compare(lights.Light1, {}));
    }
}

// A straight road of 300 m: on stilts until 60, with a bridge over it at 100, a lamp at 140 and a lane between houses
// from 180 to 240.
TEST_F(Lighting, BridgesLanesAndLampsHaveTheirLightAndTheBoxesBlendWithoutAJump) {
    Quality::SetLevel(2);
    Build({0, -85, 30}, {40, 1, 60});
    Build({0, 6, 100}, {40, 1, 20});
    for (const float side : {-8.0f, 8.0f}) Build({side, 6, 210}, {6, 12, 60});
    Instantiate("StreetLight")->SetPosition({2, 5, 140});
    // Comes after the buildings and the lamp, since it makes the lighting nodes and boxes from
    // what stands along the road. The test adds no nodes itself.
    PlaceLighting::Along(Spline({{{0, 0, 0}}, {{0, 0, 150}}, {{0, 0, 300}}}, false));

    const auto open = LightAt(30), bridge = LightAt(100), lane = LightAt(210);
    EXPECT_LT(bridge.AmbientColor.b, 0.6f * open.AmbientColor.b);
    EXPECT_EQ(bridge.Light1.Color.r, 0);
    EXPECT_LT(lane.Light3.Color.b, open.Light3.Color.b);
    EXPECT_GT(lane.AmbientColor.r / lane.AmbientColor.b, open.AmbientColor.r / open.AmbientColor.b)
        << "walls are warm";
    // Twelve metres from the lamp less than half of its light may be left.
    EXPECT_GT(LightAt(140).Light2.Color.r, 2 * LightAt(128).Light2.Color.r);
    EXPECT_EQ(open.Light2.Color.r, 0);
    EXPECT_GT(lane.AmbientColor.b, bridge.AmbientColor.b);

    std::map<uint64_t, float> before;
    for (float z = 1; z < 295; z += 0.1f) {
        const ActiveReflectionCubemaps& active = ReflectionCubemaps::GetActiveReflections({0, 0.6f, z});
        ASSERT_GT(active.Count, 0) << z;
        std::map<uint64_t, float> now;
        // Boxes are matched by their key and not by their place in the list, because two boxes
        // change places when the other one becomes the heavier.
        for (size_t i = 0; i < 2; ++i) now[active.Cubemaps[i].Key()] = active.Weights[i];
        // A box that has left the list reads as 0 from the map, so it must have faded to 0.05 or
        // less before it goes. The steps are 0.1 m long.
        for (const auto& [box, weight] : before) ASSERT_NEAR(now[box], weight, 0.05f) << z;
        before = now;
    }
    const Vector3 eye =
        ReflectionCubemaps::GetActiveReflections({0, 0.6f, 100}).Cubemaps[0]->GetNode()->Position();
    EXPECT_NEAR(eye.z, 100, 8) << "the bridge is mirrored from below it";
}

TEST_F(Lighting, WhereNothingThrowsShadowsCarsAreDarkOnlyInTunnels) {
    Quality::SetLevel(0);
    // Two equal roofs, of which only the second has a lamp under it. The lamp is what makes the
    // difference: the first spot keeps the light of the open road, the second loses Light1.
    Build({0, 6, 50}, {40, 1, 20});
    Build({0, 6, 150}, {40, 1, 20});
    Instantiate("StreetLight")->SetPosition({2, 5, 150});
    PlaceLighting::Along(Spline({{{0, 0, 0}}, {{0, 0, 100}}, {{0, 0, 200}}}, false));
    const auto open = LightAt(20), hall = LightAt(50), tunnel = LightAt(150);
    EXPECT_EQ(hall.Light1.Color.r, open.Light1.Color.r);
    EXPECT_EQ(hall.AmbientColor.b, open.AmbientColor.b);
    EXPECT_EQ(tunnel.Light1.Color.r, 0);
}

TEST_F(Lighting, LevelsAndScenesTellTheShaders) {
    const auto global = [](const char* name) { return ShaderGlobals::GetVector(name); };
    // Kept and put back by the test itself, as TearDown sets only the level of Quality.
    const DeviceQuality::Quality quality = DeviceQuality::GetQuality();
    DeviceQuality::SetQuality(DeviceQuality::Quality::Medium);
    // Puts the three switches into one vector, so a single comparison shows that the middle one is
    // on and the others are off.
    EXPECT_EQ(Vector3(global("SHADER_LOD_0").x, global("SHADER_LOD_1").x, global("SHADER_LOD_2").x),
              Vector3(0, 1, 0));
    EXPECT_EQ(global("PARTICLE_SHADING").x, 0);
    EXPECT_EQ(ShaderLods::NumSpecularLights(), 1);
    DeviceQuality::SetQuality(quality);

    Node::Make("Lighting")->Add<SceneLighting>()->environment = "BeachCoast_Day";
    Node::Make("Consts")->Add<ShaderConsts>();
    App::RunFrame();
    const Environment& sky = *Resources::Load<Environment>("BeachCoast_Day");
    EXPECT_EQ(Vector3(global("_EnvLightDir")), sky.ToSun());
    EXPECT_NEAR(global("_EnvLightColor").z, sky.sunColour.z * sky.sunStrength, 1e-4f);

    // From here on the light in the scene replaces the sun of the environment. The wanted colour
    // is colour times strength, squared: (0.5 * 2)² = 1 and (1 * 2)² = 4, with the strength itself
    // as the fourth number. The direction points towards the sun, against the way its node faces.
    const Ref<Light> sun = Node::Make("Sun")->Add<Light>();
    sun->m_kind = Light::Kind::Sun;
    sun->m_colour = {0.5f, 1, 1};
    sun->m_strength = 2;
    // The falloff is not published as it stands: 1 becomes 0, less turns negative and more
    // positive. The ShaderConsts of earlier rounds are still in the scene, and the newest one has
    // to win.
    for (const auto& [falloff, published] :
         {std::pair(0.5f, -5.0f), std::pair(1.0f, 0.0f), std::pair(3.0f, 2.0f)}) {
        Node::Make("Consts")->Add<ShaderConsts>()->m_fogLightScatterFalloff = falloff;
        App::RunFrame();
        EXPECT_EQ(global("_FogLightScatterFalloff").x, published);
    }
    EXPECT_EQ(global("_EnvLightColor"), Vector4(1, 4, 4, 2));
    EXPECT_EQ(global("_EnvLightDir"), Vector4(0, 0, -1, 0));
    EXPECT_NEAR(LightingTextures::RoughnessToSpecPower(1), 8.13f, 0.01f);

    const Ref<RoutineHost> host = Node::Make("Host")->Add<RoutineHost>();
    host->Start(ShaderWarmup::Warmup());
    // The warmup has to count as running right after its start, before the first frame, and to be
    // over after two.
    EXPECT_TRUE(ShaderWarmup::Warming());
    for (int i = 0; i < 2; ++i) App::RunFrame();
    EXPECT_FALSE(ShaderWarmup::Warming());
}

TEST_F(Lighting, AGlowFacesTheEyeAndShrinksOffItsBeam) {
    const Ref<LightGlow> glow = Node::Make("Glow")->Add<LightGlow>();
    glow->ScaleSizeWithAngle = true;
    // The shares fit 1 - (1 - cos)³: at 60 degrees 1 - 0.5³ = 0.875, and from 90 on nothing is
    // left. One glow goes through all the cases, so the beam must not be read from the node, which
    // the case before has turned.
    for (const auto& [degrees, share] :
         {std::pair(0.0f, 1.0f), std::pair(60.0f, 0.875f), std::pair(90.0f, 0.0f), std::pair(180.0f, 0.0f)}) {
        const Vector3 toEye = AngleAxis(degrees, kUp) * kForward;
        // The way to the eye is 7 long here, and its length must change neither the size nor the
        // rotation.
        glow->Face(toEye * 7.0f);
        EXPECT_NEAR(glow->GetNode()->LocalScale().x, share, 1e-3f) << degrees;
        EXPECT_NEAR(Dot(glow->GetNode()->Forward(), toEye), -1, 1e-4f);
    }
}

}  // namespace
}  // namespace torvex::game
