// What places leave out far away and on weak devices, and what animations set off.
#include "engine/app/app.h"
#include "engine/engine.h"
#include "engine/render/distance_fade.h"
#include "engine/render/particle_lod.h"
#include "engine/render/quality.h"
#include "game/driving/cars.h"
#include "game/scenery/animation_effects.h"
#include "game/scenery/device_materials.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {
namespace {

class Scenery : public testing::Test {
protected:
    // The camera is made after EndScene, which would otherwise take it away with the rest of the
    // scene.
    void SetUp() override {
        EndScene();
        Quality::SetLevel(2);  // a detail bias of 1
        m_eye = Node::Make("Eye");
        m_eye->Add<Camera>();
    }
    // Both quality settings are global, so they are put back for the tests that come after.
    void TearDown() override {
        EndScene();
        Quality::SetLevel(m_level);
        DeviceQuality::SetQuality(m_quality);
    }
    template <class T>
    static Ref<T> Build(const std::string& components) {
        // Builds one node named Thing from a YAML list. An entry is either a bare component name
        // or a name with its fields, as in {ParticleLod: {m_cullDistance: 100}}. The result is the
        // component of type T, through which tests reach the node.
        const std::string text = "node: Thing\ncomponents: [" + components + "]";
        return Instantiate(*Template::FromYaml(ParseYaml(text, "Thing"), "Thing", LogContentError))
            ->Find<T>();
    }
    // What Build makes stays at the origin, so the camera's place on the z axis is its distance.
    // The frame lets components react to it.
    void SeeFrom(float away) const {
        m_eye->SetPosition({0, 0, -away});
        App::RunFrame();
    }

    Ref<Node> m_eye;
    // Read while the fixture is constructed, before SetUp changes the level, so it holds the value
    // to go back to.
    const int m_level = Quality::Level();
    const DeviceQuality::Quality m_quality = DeviceQuality::GetQuality();
};

TEST_F(Scenery, FarParticlesRest) {
    const auto smoke =
        Build<ParticleSystem>("{ParticleSystem: {m_rate: 50}}, {ParticleLod: {m_cullDistance: 100}}");
    // Returning to 50 shows that smoke culled at 150 starts again by itself.
    for (const float away : {50.0f, 150.0f, 50.0f}) {
        SeeFrom(away);
        EXPECT_EQ(smoke->IsEmitting(), away < 100) << away;
    }
    // Lowered before the build. Below its threshold of 1 the whole node is switched off, not just
    // the emission.
    Quality::SetLevel(0);
    const auto fine = Build<ParticleSystem>("ParticleSystem, {ParticleLod: {m_qualityThreshold: 1}}");
    SeeFrom(1);
    EXPECT_FALSE(fine->GetNode()->IsActive());
}

TEST_F(Scenery, AThingShrinksAndFadesBeforeTheCameraReachesIt) {
    const auto fade = Build<DistanceFade>(
        "{MeshRenderer: {m_mesh: Square, m_materials: {square: BrakeLightGlow}}}, DistanceFade");
    const Ref<Node> node = fade->GetNode();
    // Going from 15 to 40 and then to 5 shows that the scale follows the present distance: it
    // grows back to full size and then shrinks to nothing.
    for (const auto& [away, scale] : {std::pair(15.0f, 0.25f), {40.0f, 1.0f}, {5.0f, 0.0f}}) {
        SeeFrom(away);
        EXPECT_NEAR(node->LocalScale().x, scale, 1e-4f) << away;
    }
}

TEST_F(Scenery, WeakDevicesGetLessAndCheaperMaterials) {
    using enum DeviceQuality::Quality;
    // The two limits count differently. m_disableBelow leaves its own level alone, so High stays
    // active, while m_maxQualityThreshold includes its level, so Medium is swapped as well as Low.
    for (const auto quality : {Low, Medium, High}) {
        SCOPED_TRACE(NameOf(quality));
        DeviceQuality::SetQuality(quality);
        EXPECT_EQ(
            Build<DisableOnLowPower>("{DisableOnLowPower: {m_disableBelow: High}}")->GetNode()->IsActive(),
            quality == High);
        const auto look = Build<MeshRenderer>(
            "{MeshRenderer: {m_mesh: Square, m_materials: {square: kerb}}}, {MaterialSwap: "
            "{m_shaderToSwapOut: "
            "matter, m_materialToSwapIn: plain, m_maxQualityThreshold: Medium}}");
        EXPECT_EQ(look->SharedMaterial(0)->Name(), quality == High ? "kerb" : "plain");
    }
}

TEST_F(Scenery, OnlyTheFirstShakesAreFeltAndTheyEnd) {
    const auto shake = Build<AnimationEventScreenShake>("AnimationEventScreenShake");
    shake->Count = 2;
    // Returns the largest scale seen in the ten frames after a shake. It starts from 1, so a
    // result of 1 means that nothing was felt. By the tenth frame the node must be back at exactly
    // its own size.
    const auto largest = [&](int32_t number) {
        float most = 1;
        shake->DoScreenShake(number);
        for (int i = 0; i < 10; ++i) {
            App::RunFrame();
            most = std::max(most, shake->GetNode()->LocalScale().x);
        }
        EXPECT_EQ(shake->GetNode()->LocalScale(), Vector3(1));
        return most;
    };
    // With a Count of 2 the third shake is ignored and the second is still felt.
    EXPECT_EQ(largest(3), 1);
    const float felt = largest(2);
    EXPECT_GT(felt, 1.02f);
    EXPECT_LE(felt, 1.2f);
}

TEST_F(Scenery, AnimationsPlayParticlesByName) {
    const auto all = Build<AnimationEventParticles>(
        "AnimationEventParticles, {ParticleSystem: {m_playOnAwake: false, m_rate: 90}}");
    const Ref<ParticleSystem> system = all->Find<ParticleSystem>();
    // Particles are addressed by the name of their node, and Build calls it Thing, so "Other" must
    // start nothing.
    all->PlayParticles("Other");
    EXPECT_FALSE(system->IsEmitting());
    all->PlayParticles("Thing");
    EXPECT_TRUE(system->IsEmitting());
    // Lets some particles be born first. Stopping ends only the emission, so the system still
    // plays while they fly; clearing removes them too.
    for (int i = 0; i < 5; ++i) App::RunFrame();
    all->StopParticles("Thing");
    EXPECT_TRUE(!system->IsEmitting() && system->IsPlaying()) << "what flies goes on";
    all->StopAndClearAllParticles();
    EXPECT_FALSE(system->IsPlaying());
}

TEST_F(Scenery, AboutHalfOfThemStay) {
    int staying = 0;
    for (int i = 0; i < 200; ++i)
        staying += Build<AnimationRandomStart>("AnimationRandomStart")->GetNode()->IsActive();
    // For an even chance the standard deviation over 200 tries is about 7, so a margin of 40 is
    // more than five of them and chance alone will hardly ever fail the test.
    EXPECT_NEAR(staying, 100, 40);
}

}  // namespace
}  // namespace torvex::game
