// Particles, trails and decals, as far as they need no picture.
#include "engine/app/app.h"
#include "engine/object/lifecycle.h"
#include "engine/physics/physics.h"
#include "engine/render/decal.h"
#include "engine/render/particles.h"
#include "engine/render/quality.h"
#include "engine/render/trail.h"

namespace torvex {
namespace {

// Each test builds its effects from template text, drives the engine frame by frame and then reads
// what is left. 25 frames make one second here, so a frame lasts 0.04 s, and the expected numbers
// rest on that.
class Effects : public testing::Test {
protected:
    void TearDown() override {
        // A test may have stopped game time, and the scale would outlast it. Particles are counted
        // after the scene is cleared and the frame ended, so one that outlives its system shows
        // up.
        Clock::SetScale(1);
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        Lifecycle::EndFrame();
        EXPECT_EQ(ParticleSystem::CountAll(), 0);
    }
    template <class T>
    static Ref<T> Build(const std::string& components, const std::string& more = "") {
        // The components text becomes a single entry of the list; what comes in more stands at the
        // top level of the node, such as its children.
        const std::string text = "node: Effect\ncomponents: [{" + components + "}]\n" + more;
        return Instantiate(*Template::FromYaml(ParseYaml(text, "Effect"), "Effect", LogContentError))
            ->Find<T>();
    }
    static void Run(int frames, const Ref<Component>& moved = nullptr, const Vector3& perFrame = Vector3(0)) {
        for (int i = 0; i < frames; ++i) {
            // The node moves before the frame runs, so that frame already sees the step.
            if (moved) moved->GetNode()->SetPosition(moved->GetNode()->Position() + perFrame);
            App::RunFrame();
        }
    }
};

TEST_F(Effects, ParticlesComeByTimeByWayOrAtOnce) {
    struct Case {
        const char* name;
        std::string settings;
        float metresPerFrame;
        int afterOneSecond;
    };
    // A lifetime of 9 s keeps particles from dying within the second. By way, 24 steps of 1 m
    // count, one fewer than the frames: 24 x 2 = 48. Rounds of 0.38 s begin at 0, 0.38 and 0.76 s,
    // so bursts give 3 x 5 = 15.
    const Case cases[] = {
        {"by time", "m_rate: 30", 0, 30},
        {"by way", "m_ratePerMetre: 2", 1, 48},
        {"a jump is no way", "m_ratePerMetre: 2", 100, 0},
        {"a burst in each round", "m_burst: 5, m_duration: 0.38", 0, 15},
        {"one round only", "m_burst: 5, m_duration: 0.38, m_isLooping: false", 0, 5},
        {"no more than its own limit", "m_rate: 100, m_maxParticles: 7", 0, 7},
        {"nor than the quality's", "m_burst: 99999, m_maxParticles: 99999", 0, Quality::Current().particles},
        {"emission off", "m_rate: 30, m_emissionEnabled: false", 0, 0},
        {"waits to be played", "m_rate: 30, m_playOnAwake: false", 0, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto system =
            Build<ParticleSystem>("ParticleSystem: {m_startLifetime: [9, 9], " + c.settings + "}");
        Run(25, system, kRight * c.metresPerFrame);
        // The comparison serves as the tolerance: 1 for counts from 30 up, 0 for smaller ones,
        // which must match exactly.
        EXPECT_NEAR(system->Particles().size(), c.afterOneSecond, c.afterOneSecond >= 30);
        DestroyNow(system->GetNode());
    }
}

// Two layers of a quarter each leave 9/16 of what is behind them, as one of 7/16 does.
TEST_F(Effects, OnSlowMachinesACloudHasHalfThePuffsAndHidesAsMuch) {
    const int level = Quality::Level();
    for (const auto& [tried, puffs, opacity] : {std::tuple{3, 30, 0.25f}, std::tuple{0, 15, 7 / 16.0f}}) {
        SCOPED_TRACE(tried);
        Quality::SetLevel(tried);
        const auto cloud = Build<ParticleSystem>(
            "ParticleSystem: {m_rate: 30, m_startLifetime: [9, 9], m_isAboveGround: true, "
            "m_alphaOverLife: [[0, 0.25], [1, 0.25]]}");
        Run(25);
        EXPECT_NEAR(cloud->Particles().size(), puffs, 1);
        std::vector<EffectVertex> vertices;
        cloud->WriteQuads(vertices);
        ASSERT_FALSE(vertices.empty());
        // The curve has the same alpha at both ends, so the age of the first puff doesn't matter.
        EXPECT_NEAR(vertices[0].colour.a, opacity, 0.001f);
        DestroyNow(cloud->GetNode());
    }
    Quality::SetLevel(level);
}

TEST_F(Effects, StoppedSmokeDriftsAwayAndClearedSmokeIsGone) {
    const auto system =
        Build<ParticleSystem>("ParticleSystem: {m_rate: 50}",
                              "children: [{node: Below, components: [{ParticleSystem: {m_rate: 50}}]}]");
    Run(10);
    system->Stop();
    // 0.4 s at 50 a second make about 20 particles in each of the two systems, so more than 30
    // need the child to play as well.
    const int left = ParticleSystem::CountAll();
    EXPECT_GT(left, 30);
    Clock::SetScale(0);
    Run(50);
    EXPECT_EQ(ParticleSystem::CountAll(), left) << "a pause holds them";
    Clock::SetScale(1);
    // 27 frames are 1.08 s. Zero is reached only if Stop has silenced the child too.
    Run(27);
    EXPECT_FALSE(system->IsPlaying());
    EXPECT_EQ(ParticleSystem::CountAll(), 0);

    ParticleSystemUtils::Play(system, {1, 2, 3});
    Run(10);
    ParticleSystemUtils::Play(system);
    EXPECT_EQ(system->GetNode()->LocalPosition(), Vector3(1, 2, 3)) << "what plays stays where it is";
    EXPECT_GT(ParticleSystem::CountAll(), 30);
    // Unlike the member Stop above, this one takes the particles away at once, with no frame in
    // between.
    ParticleSystemUtils::Stop(system);
    EXPECT_EQ(ParticleSystem::CountAll(), 0);
}

TEST_F(Effects, ParticlesFlyWhereTheirNodePointsAndStayBehindOrGoAlong) {
    for (const std::string space : {"World", "Local"}) {
        const auto system = Build<ParticleSystem>("ParticleSystem: {m_space: " + space +
                                                  ", m_startSpeed: [2, 2], m_startLifetime: [9, 9]}");
        // A quarter turn about up sends forward to +x, and the scale of a half shrinks 2 m to 1 m.
        // Meanwhile the node climbs 25 m: a local particle climbs along, a world one stays at
        // height 0.
        system->GetNode()->SetLocalRotation(AngleAxis(90, kUp));
        system->GetNode()->SetLocalScale(Vector3(0.5f));
        system->Emit(1);
        Run(25, system, kUp);
        std::vector<EffectVertex> vertices;
        system->WriteQuads(vertices);
        ASSERT_EQ(vertices.size(), 4u);
        EXPECT_LT(Length(vertices[0].spot - Vector3(1, space == "Local" ? 25 : 0, 0)), 0.01f) << space;
    }
}

TEST_F(Effects, ATrailKeepsItsNewestEdgesUntilTheyAreOld) {
    const auto trail = Build<TrailRenderer>("TrailRenderer: {m_spacing: 1, m_maxEdges: 5, m_lifetime: 2}");
    // At half a metre a frame, edges fall at 0.5, 1.5 and so on up to 9.5. The newest five begin
    // at 5.5, the oldest in front.
    Run(20, trail, kForward * 0.5f);
    ASSERT_EQ(trail->Edges().size(), 5u);
    EXPECT_EQ(trail->Edges().front().middle.z, 5.5f);
    trail->m_isEmitting = false;
    Run(52);
    EXPECT_TRUE(trail->Edges().empty());
}

TEST_F(Effects, ADecalLiesOnTheSlopeBelowIt) {
    const Ref<Node> slope = Node::Make("Slope");
    slope->SetLocalRotation(AngleAxis(20, kRight));
    // The upper face passes through the node's origin, so tilting the node leaves the spot
    // straight below the decal at the origin.
    slope->Add<BoxCollider>()->Set({0, -0.5f, 0}, {20, 1, 20});
    const auto decal = Build<Decal>("Decal: {m_maxDistance: 3}");
    Run(2, decal, kUp);
    ASSERT_TRUE(decal->Place());
    EXPECT_LT(Length(decal->Place()->position), 0.05f);
    EXPECT_GT(Dot(decal->Place()->Direction(kUp), slope->Up()), 0.999f);
    // Climbs from 2 m to 4 m above the slope, past the reach of 3 m.
    Run(2, decal, kUp);
    EXPECT_FALSE(decal->Place());
}

}  // namespace
}  // namespace torvex
