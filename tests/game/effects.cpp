// What cars throw up and leave behind, and when they stop doing so.
#include <set>

#include "allocations.h"
#include "caught_log.h"
#include "engine/app/app.h"
#include "engine/render/camera.h"
#include "engine/render/particles.h"
#include "engine/render/trail.h"
#include "game/base/database_asset_manager.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/skid_mark.h"
#include "game/driving/cars.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {

// Counts how often the pool hands out each object, since OnAllocate adds one per call. The pool
// test reads it to see that an object lent twice was told so twice.
struct Lent : Record, IPoolable {
    REGISTERED(Lent)
public:
    void OnAllocate() override { ++times; }
    int times = 0;
};
DESCRIBE(Lent, Record) {}

namespace {

using Floor = eFloorMaterial;
using Who = CarController::ePlayerType;

// Runs whole cars on a small test track and looks at what is in the air or on the ground
// afterwards. A test lays a track first, then adds cars, then runs frames; the helpers read every
// particle system and strip in the scene, not those of one car.
class CarEffects : public testing::Test {
protected:
    void SetUp() override {
        DatabaseAssetManager::Initialise();
        DeviceQuality::SetQuality(DeviceQuality::Quality::High);
    }
    void TearDown() override {
        EndScene();
        DeviceQuality::SetQuality(m_quality);
    }
    // Replaces the track of an earlier case, so one test can go through several surfaces. Only the
    // first section takes the surface, which covers the whole length because Straight is used as
    // it comes.
    void Lay(const char* surface) {
        Plan plan = Straight(600);
        plan.sections.front().surface = surface;
        m_track.emplace(plan);
        NewRace(*m_track, 1);
    }
    // Needs a track in m_track, as it dereferences the optional without asking. The car comes back
    // after ten frames in which nothing held its speed, so a test starts from a car that has
    // already been simulated.
    Ref<CarController> Add(Who who, float offset = 0) {
        CarController::Setup setup;
        setup.PlayerType = who;
        setup.CarData = CarDatabase::GetByPrefabName("Halden_Coupe");
        const Pose start = m_track->PoseAt(20, offset);
        setup.Transform = {nullptr, start.position, start.rotation};
        const Ref<CarController> car = CarController::Create(setup);
        Node::Make("Camera", car->GetNode())->Add<Camera>();
        Run(10);
        return car;
    }
    // With the speeds that the cars are held at.
    static void Run(int frames, const std::vector<std::pair<Ref<CarController>, Vector3>>& pushed = {}) {
        for (int i = 0; i < frames; ++i) {
            // The velocity is set again before every frame, so what the floor, the engine or a
            // collision did in the last frame cannot build up. Cars that are not listed move
            // freely, and a listed one is let go once the call returns.
            for (const auto& [car, velocity] : pushed) {
                car->Rigidbody->SetVelocity(velocity);
                car->Rigidbody->SetAngularVelocity(Vector3(0));
            }
            App::RunFrame();
        }
    }
    // The effects that have particles in the air, in order and each once.
    static std::string InTheAir() {
        // Several wheels may run an effect of the same name; the set folds them into one and gives
        // an order that does not depend on how the scene is searched. The order is by character,
        // so MudSprayFront_Opponent comes before MudSpray_Opponent, as F sorts before the
        // underscore.
        std::set<std::string> names;
        for (const Ref<ParticleSystem>& system : All<ParticleSystem>()) {
            // A system whose parent node has one too counts under the parent's name, so an effect
            // built from several systems shows up as one.
            const Ref<Node> node = system->GetNode(), parent = node->Parent();
            if (!system->Particles().empty())
                names.insert((parent->Find<ParticleSystem>() ? parent : node)->Name());
        }
        std::string all;
        // The space after each name, the last included, is part of what the tests compare. It lets
        // a search for "ExhaustFlameMedium " pass over "ExhaustFlameMediumBoost ".
        for (const std::string& name : names) all += name + " ";
        return all;
    }
    static size_t SkidEdges() {
        size_t edges = 0;
        for (const Ref<TrailRenderer>& strip : All<TrailRenderer>()) edges += strip->Edges().size();
        return edges;
    }

    std::optional<TestTrack> m_track;
    // Read when the fixture is constructed, which is before SetUp asks for High, so TearDown can
    // give back the quality that was set before the test.
    const DeviceQuality::Quality m_quality = DeviceQuality::GetQuality();
};

TEST_F(CarEffects, EachFloorThrowsUpItsOwnAndItSettles) {
    struct Case {
        const char* surface;
        Who who;
        float sideways;  // m/s
        std::string effects;
    };
    // The first two rows differ only in the sideways speed, so the smoke and the marks must come
    // from sliding. Opponents are expected to use effects of their own, told apart by the ending
    // of the name.
    const Case cases[] = {
        {"Road", Who::Local, 0, ""},
        {"Road", Who::Local, 7, "TyreSmoke "},
        {"Road", Who::AI, 7, "TyreSmoke_Opponent "},
        {"Beach", Who::Local, 0, "SandDust SandDustFront "},
        {"Mud", Who::AI, 0, "MudSprayFront_Opponent MudSpray_Opponent "},
        {"Water", Who::Local, 0, "WaterSpray WaterSprayFront "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.surface + c.effects);
        Lay(c.surface);
        const Ref<CarController> car = Add(c.who, -3);
        Run(15, {{car, {c.sideways, 0, 20}}});
        EXPECT_EQ(InTheAir(), c.effects);
        // Compares two truths: a sliding car must leave more than ten edges, and one that runs
        // straight must not.
        EXPECT_EQ(SkidEdges() > 10, c.sideways > 0);
        // Particles have 50 frames at a standstill to die out. The skid strips are given 260 more
        // before they must be gone as well.
        Run(50, {{car, Vector3(0)}});
        EXPECT_EQ(InTheAir(), "");
        Run(260);
        EXPECT_EQ(SkidEdges(), 0u);
    }
}

TEST_F(CarEffects, WhereCarsArePutBackOnlyTheVergeIsInTheAir) {
    Plan plan = Straight(600);
    // Cars are put down at 20, so 15 of sand lie ahead before the floor changes. The two lengths
    // add up to the 600 of the plan.
    plan.sections = {{.length = 35, .surface = "Beach"}, {.length = 565, .surface = "Reset"}};
    m_track.emplace(plan);
    NewRace(*m_track, 1);
    const Ref<CarController> car = Add(Who::Local);
    Run(30, {{car, {0, 0, 20}}});
    EXPECT_EQ(car->FloorMaterialTypesCurrent[CarWheel::RearLeft], Floor::Reset);
    EXPECT_EQ(InTheAir(), "SandDust SandDustFront ");
}

TEST_F(CarEffects, AStripKeepsItsNewestSegmentsAndTakesNoMemory) {
    struct Case {
        const char* name;
        int segments;
        Floor floor;
        size_t edges;
        float alpha;  // of the newest edge
    };
    // A fresh strip has two edges and each segment adds one, so 1 gives 3 and 5 gives 7. At 50
    // edges it is full and the oldest must go: 130 segments would make 132, yet 50 remain.
    const Case cases[] = {
        {"just begun", 0, Floor::Road, 2, 0},
        {"one segment", 1, Floor::Road, 3, 0.375f},
        {"full", 48, Floor::Mud, 50, 0.375f},
        {"round and round", 130, Floor::Road, 50, 0.375f},
        {"nothing shows on grass", 5, Floor::Grass, 7, 0},
    };
    const Ref<SkidMark> strip = InstantiateAs<SkidMark>("SkidMark");
    strip->SetEnabled(true);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const int before = Allocations();
        // The same strip serves every case, so this call has to clear what the last one left. The
        // grass case shows it: it expects 7 edges right after a case that ended with 50.
        strip->OnAllocate();
        SkidMark::Contact contact{c.floor, Vector3(0), kForward, kRight, 0.5f};
        strip->StartMesh(contact, 1, 0.25f, 5, 5);
        for (int i = 0; i < c.segments; ++i) {
            contact.point.z += 1;
            strip->ContinueMesh(contact);
        }
        // Must stay ahead of the vertices below, since that vector allocates for itself.
        EXPECT_EQ(Allocations(), before);
        EXPECT_EQ(strip->Edges().size(), c.edges);
        EXPECT_NEAR(strip->Edges().back().colour.a, c.alpha, 1e-4f);
        // The contact moves on by 1 per segment and the newest edge lies half a unit ahead of it,
        // so 130 segments end at 130.5. That also proves that a full strip drops its old end and
        // not its new one.
        EXPECT_NEAR(strip->Edges().back().middle.z, static_cast<float>(c.segments) + 0.5f, 1e-4f);
        std::vector<EffectVertex> vertices;
        strip->WriteQuads(vertices);
        // Each pair of neighbouring edges makes one quad of four vertices: 3 edges give 8.
        EXPECT_EQ(vertices.size(), (c.edges - 1) * 4);
        EXPECT_EQ(vertices.front().colour.a, 0) << "its tail is clear";
    }
    strip->EndSkid();
    EXPECT_EQ(strip->Edges().back().colour.a, 0);
    // The strip must outlast 225 frames after the skid ends and be dead by 255, when it also has
    // to have switched itself off.
    Run(9 * 25);
    EXPECT_FALSE(strip->Dead);
    Run(30);
    EXPECT_TRUE(strip->Dead);
    EXPECT_FALSE(strip->IsEnabled());
}

TEST(Pool, LendsWhatItHasAndTakesBackOnlyThat) {
    Pool<Lent> pool;
    pool.Preallocate(2, "Left");
    const CaughtLog log;
    // Looks at the last line only, so it has to be asked straight after the call that should have
    // logged.
    const auto hasSaid = [&](std::string_view text) {
        return !log.lines.empty() && log.lines.back().find(text) != std::string::npos;
    };
    const Shared<Lent> first = pool.Alloc(), second = pool.Alloc();
    EXPECT_NE(first, second);
    EXPECT_EQ(pool.Alloc(), nullptr);
    EXPECT_TRUE(hasSaid("[Left] The Lent pool has run out! Returning null"));
    pool.Free(first);
    // The second return is refused and logged. Were it accepted, the free and lent counts below
    // would add up to 3, and the same object could be lent to two users at once.
    pool.Free(first);
    EXPECT_TRUE(hasSaid("[Left] Couldn't find the object to remove in the pool"));
    EXPECT_EQ(pool.FreeCount() + pool.InUseCount(), 2u);
    // The other object is still lent, so the one just returned is the only one the pool can give.
    EXPECT_EQ(pool.Alloc(), first);
    EXPECT_EQ(first->times, 2);
    pool.Preallocate(2, "Left");
    EXPECT_TRUE(hasSaid("[Left] The Lent pool has already been preallocated"));
}

TEST_F(CarEffects, SmokeOnTheLineAndFlamesInABoost) {
    Lay("Road");
    const Ref<CarController> car = Add(Who::Local);
    car->PlayStartlineWheelSpin();
    Run(10);
    EXPECT_EQ(InTheAir(), "StartSmokeLeft StartSmokeRight ");
    StartRace();
    Run(75);
    EXPECT_EQ(InTheAir(), "");

    car->OnBoostClick();
    int burning = 0;
    // Looks after every single frame and counts, because one look could fall into a gap between
    // flames.
    for (int i = 0; i < 25; ++i) {
        Run(1);
        burning += InTheAir().find("ExhaustFlameMedium ") != std::string::npos;
    }
    EXPECT_GT(burning, 3) << "they flicker";
    // Nothing here ends the boost by a call; the flames have to go out by themselves within these
    // frames.
    Run(100, {{car, {0, 0, 5}}});
    EXPECT_EQ(InTheAir(), "");
}

TEST_F(CarEffects, ASuperBoostBurnsInItsOwnFlamesAndBurstsMarkTheirStart) {
    Lay("Road");
    const Ref<CarController> car = Add(Who::Local);
    car->SetEnabled(false);  // it would say itself whether it boosts
    for (const bool isSuper : {false, true}) {
        SCOPED_TRACE(isSuper);
        car->Visuals->EnableExhaustFlames(true, isSuper);
        // Gathers the names over all 25 frames, so a burst that shows only briefly is still found.
        std::string seen;
        for (int i = 0; i < 25; ++i) {
            Run(1);
            seen += InTheAir();
        }
        const auto has = [&](const char* effect) { return seen.find(effect) != std::string::npos; };
        EXPECT_EQ(has("ExhaustFlameMedium "), !isSuper);
        EXPECT_EQ(has("ExhaustFlameBurst "), !isSuper);
        EXPECT_EQ(has("ExhaustFlameMediumBoost "), isSuper);
        EXPECT_EQ(has("ExhaustFlameBurstBoost "), isSuper);
        car->Visuals->EnableExhaustFlames(false, isSuper);
        // The air must be empty before the next round, or flames of the plain boost would be taken
        // for those of the super boost.
        Run(25);
        EXPECT_EQ(InTheAir(), "");
    }
}

TEST_F(CarEffects, EveryCarThatBurnsFuelHasAPipeForItsFlames) {
    std::set<std::string> models;
    for (const Shared<CarData>& car : CarDatabase::All()) {
        // The engine is asked first, so an electric car does not enter its model in the set. A
        // fuel car that shares the model is then still checked.
        if (car->Engine == EngineSound::Electric || !models.insert(car->PrefabName).second) continue;
        const Ref<Node> shown = Instantiate(car->PrefabName + "_LOD0");
        EXPECT_FALSE(shown->Find<CarVisuals>()->ExhaustPoints.empty()) << car->PrefabName;
    }
}

TEST_F(CarEffects, WheelsRattleOnRoughGround) {
    struct Case {
        const char* surface;
        float speed;  // m/s
        bool rattles;
    };
    const Case cases[] = {{"Road", 20, false}, {"Mud", 20, true}, {"Beach", 20, true}, {"Mud", 0, false}};
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} at {1} m/s", c.surface, c.speed));
        Lay(c.surface);
        const Ref<CarController> car = Add(Who::Local);
        // Start the wrong way round, so that the first frame sets both. Only the span between them
        // is judged, so a fixed height between mesh and hub cancels out.
        float low = 1, high = -1;  // metres over where the springs hold the wheel
        for (int i = 0; i < 50; ++i) {
            Run(1, {{car, {0, 0, c.speed}}});
            const float lift = car->Visuals->WheelMeshes[CarWheel::RearLeft]->Position().y -
                               car->Physics->WheelColliders[CarWheel::RearLeft]->Hub().y;
            low = std::min(low, lift);
            high = std::max(high, lift);
        }
        if (c.rattles)
            EXPECT_GT(high - low, 0.01f);
        else
            EXPECT_LT(high - low, 0.001f);
        EXPECT_LT(high - low, 0.08f) << "it must not seem to fly";
        EndScene();
    }
}

TEST_F(CarEffects, AnAxleSplashesAndASingleWheelLess) {
    Lay("Water");
    const Ref<CarController> car = Add(Who::Local);
    const CarVisuals::WheelParticle& spray =
        car->Visuals->ParticlesOfWheel(CarWheel::FrontLeft)[static_cast<size_t>(Floor::Water)];
    struct Case {
        const char* name;
        int steps, otherSteps;
        Floor other;
        float slip, size, speed;
    };
    // Sizes and speeds are factors on the authored start values. A wheel alone in the water starts
    // at 0.3 and has reached 0.7 after 50 steps; a slip of -0.5 multiplies only its speed, giving
    // 0.7 * 1.5 = 1.05. With the other wheel in the water too, the splash begins at 1.3 and
    // settles at 1.
    const Case cases[] = {
        {"both dive in", 0, 1, Floor::Water, 0, 1.3f, 1.3f},
        {"and are in", 25, 25, Floor::Water, 0, 1, 1},
        {"alone", 0, 99, Floor::Road, 0, 0.3f, 0.3f},
        {"alone for a second, and leaned on", 50, 99, Floor::Road, -0.5f, 0.7f, 0.7f * 1.5f},
        {"after the other", 50, 99, Floor::Water, 0.5f, 1, 1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // No frame runs inside this loop, so the values set by hand are the ones that
        // UpdateParticleSystems reads.
        car->FloorMaterialTimers = {c.steps, c.otherSteps};
        car->FloorMaterialTypesCurrent[CarWheel::FrontRight] = c.other;
        car->SideSlip = c.slip;
        car->Visuals->UpdateParticleSystems(CarWheel::FrontLeft, *car, Floor::Water, 1, false);
        // Dividing by the authored value leaves just the factor. The last entries of both lists
        // must belong to the same system.
        EXPECT_NEAR(spray.m_allParticles.back()->m_startSize.x / spray.m_startSizes.back().x, c.size, 1e-4f);
        EXPECT_NEAR(spray.m_allParticles.back()->m_startSpeed.x / spray.m_startSpeeds.back().x, c.speed,
                    1e-4f);
    }
}

TEST_F(CarEffects, SparksFlyFromTheFasterOfTwoCarsThatRub) {
    Lay("Road");
    const Ref<CarController> fast = Add(Who::Local, -1.2f), slow = Add(Who::AI, 1.2f);
    const auto sparks = [](const Ref<CarController>& car) {
        return car->FindNode("Particles/TradingPaintSparks")->Find<ParticleSystem>()->Particles().size();
    };
    // The cars start 2.4 apart; the first is pushed sideways into the other while going 2 m/s
    // faster. Afterwards it is steered away, and its sparks must have died 20 frames later.
    Run(15, {{fast, {4, 0, 22}}, {slow, {0, 0, 20}}});
    EXPECT_GT(sparks(fast), 4u);
    EXPECT_EQ(sparks(slow), 0u);
    Run(20, {{fast, {-4, 0, 25}}, {slow, {0, 0, 20}}});
    EXPECT_EQ(sparks(fast), 0u);
}

}  // namespace
}  // namespace torvex::game
