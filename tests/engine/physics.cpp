/*
 * Lets the physics run through whole frames of the app and compares the outcome with textbook
 * formulas or with an expected list of notices. The fixture's helpers build nodes with colliders
 * and bodies, Run() lets simulated time pass, and the tests then read speeds, places and touches.
 * TouchWitness components write into the shared g_touches in the order in which they are told, so
 * one string shows the order across several nodes. TearDown() empties the string and the scene;
 * tests that loop over cases call it themselves after each case.
 */
#include "engine/physics/physics.h"

#include <chrono>
#include <thread>

#include "caught_log.h"
#include "core/list.h"
#include "engine/app/app.h"
#include "engine/engine.h"
#include "engine/object/layers.h"
#include "engine/object/lifecycle.h"
#include "engine/object/spline_path.h"

namespace torvex {
namespace {

constexpr int kSecond = 25;  // frames of two fixed steps

// Shared by the witnesses of a test, so that the order between different nodes can be checked and
// not just the order within one.
std::string g_touches;

}  // namespace

// Writes down what it is told.
class TouchWitness : public Component {
    REGISTERED(TouchWitness)
public:
    void OnTriggerEnter(Ref<Collider> other) override { Note("in", other); }
    // Stays are counted and not written down, as they come with each fixed step and would flood
    // g_touches. A stay whose other collider is gone doesn't count.
    void OnTriggerStay(Ref<Collider> other) override { m_stays += other ? 1 : 0; }
    void OnTriggerExit(Ref<Collider> other) override { Note("out", other); }
    void OnContactBegin(const Contact& contact) override {
        Note("hit", contact.other);
        m_speed = Length(contact.relativeVelocity);
        m_push = contact.impulse;
        // Has to come last: Note() and the lines after it still read the contact, and Note() asks
        // the other node for its name.
        if (m_destroysOther) DestroyNow(contact.other->GetNode());
    }
    void OnContactEnd(const Contact& contact) override { Note("off", contact.other); }

    void Note(const std::string& what, const Ref<Collider>& other) const {
        g_touches += GetNode()->Name() + " " + what + " " + other->GetNode()->Name() + "; ";
    }
    bool m_destroysOther = false;
    int m_stays = 0;
    float m_speed = 0;
    Vector3 m_push{0};
};
DESCRIBE(TouchWitness, Component) {}

namespace {

class PhysicsWorlds : public testing::Test {
protected:
    // The string is cleared after the scene is destroyed, so a notice sent during the destruction
    // can't leak into the next test.
    void TearDown() override {
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        Lifecycle::EndFrame();
        g_touches.clear();
    }
    // Rounds down to whole frames: Run(0.1f) is 2.5 frames and runs 2, Run(0.2f) runs 5.
    static void Run(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * kSecond); ++i) App::RunFrame();
    }

    // The layer has to exist, because the result of Find() is dereferenced without a look.
    static Ref<Node> Thing(const char* name, const Vector3& position, const char* layer = "Default") {
        const Ref<Node> node = Node::Make(name);
        node->SetLayer(*Layers::Find(layer));
        node->SetPosition(position);
        return node;
    }
    // A square of two triangles, centred on the node, facing up.
    static Ref<Node> Ground(float slopeDegrees = 0, const char* layer = "Road") {
        const Ref<Node> node = Thing("Ground", {0, 0, 0}, layer);
        node->SetRotation(AngleAxis(slopeDegrees, kRight));  // positive: down ahead
        const auto mesh = Make<MeshFile>();
        // Gives the corners 0 (-200, -200), 1 (-200, 200), 2 (200, -200) and 3 (200, 200) in x and
        // z. The triangles 0 1 2 and 1 3 2 share the edge from 1 to 2 and both wind so that their
        // normal points up.
        for (const float x : {-200.0f, 200.0f})
            for (const float z : {-200.0f, 200.0f}) mesh->data.vertices.push_back({{x, 0, z}});
        mesh->data.parts.push_back({"road", {0, 1, 2, 1, 3, 2}});
        node->Add<MeshCollider>()->SetMesh(Asset<MeshFile>(mesh));
        return node;
    }
    static Ref<Rigidbody> Box(const char* name, const Vector3& position, const char* layer = "Prop") {
        const Ref<Node> node = Thing(name, position, layer);
        node->Add<BoxCollider>();
        return node->Add<Rigidbody>();
    }
    // 1400 kg on four wheels, its origin on the ground between them.
    static Ref<Rigidbody> Car(const Vector3& position, const Quaternion& rotation = {1, 0, 0, 0}) {
        // Parsed at the first call and kept for later ones; each car is a new instance of this
        // template. The pose is set on the finished instance, so the wheels move along with their
        // parent.
        static const auto car = Template::FromYaml(ParseYaml(R"(
node: Car
layer: CarBody
components:
  - Rigidbody: {m_mass: 1400, m_centreOfMass: [0, 0.8, 0], m_inertiaSize: [2, 1.2, 4.2], m_angularDrag: 2}
  - BoxCollider: {m_centre: [0, 0.8, 0], m_size: [1.9, 0.8, 4.4], m_friction: 0.1}
children:
  - {node: FL, layer: CarWheel, position: [-0.8, 0.4, 1.35], components: [WheelCollider: {spring: 90000, damper: 7000, forceHeight: 0.75}]}
  - {node: FR, layer: CarWheel, position: [0.8, 0.4, 1.35], components: [WheelCollider: {spring: 90000, damper: 7000, forceHeight: 0.75}]}
  - {node: RL, layer: CarWheel, position: [-0.8, 0.4, -1.25], components: [WheelCollider: {spring: 90000, damper: 7000, forceHeight: 0.75}]}
  - {node: RR, layer: CarWheel, position: [0.8, 0.4, -1.25], components: [WheelCollider: {spring: 90000, damper: 7000, forceHeight: 0.75}]}
)",
                                                             "Car.yaml"),
                                                   "Car.yaml", LogContentError);
        const Ref<Node> node = Instantiate(*car);
        node->SetWorldPose({position, rotation});
        return node->Find<Rigidbody>();
    }
    static void ForWheels(const Ref<Rigidbody>& car, const std::function<void(WheelCollider&)>& act) {
        for (const auto& wheel : car->GetNode()->FindAllInChildren<WheelCollider>()) act(*wheel);
    }
    static int WheelsOnGround(const Ref<Rigidbody>& car) {
        int count = 0;
        ForWheels(car, [&](WheelCollider& wheel) { count += wheel.Ground() ? 1 : 0; });
        return count;
    }
};

TEST_F(PhysicsWorlds, ABallRollsDownARamp) {
    const float slope = 10;
    Ground(slope);
    // Half a metre along the tilted normal of the ramp, so that the ball of radius 0.5 begins in
    // touch with it and doesn't drop first.
    const Ref<Node> ball = Thing("Ball", AngleAxis(slope, kRight) * Vector3(0, 0.5f, 0), "Prop");
    ball->Add<CapsuleCollider>()->Set({0, 0, 0}, 0.5f, 0);
    ball->Find<Collider>()->SetFriction(1);
    const Ref<Rigidbody> body = ball->Add<Rigidbody>();
    Run(2);
    // A rolling solid ball gains 5/7 of g sin(slope): 9.81 * 0.174 * 5/7 is 1.22 m/s², which makes
    // 2.43 m/s after two seconds. Rolling without sliding then means 2.43 / 0.5 = 4.87 radians a
    // second, and the tolerance below is again 5 percent of that.
    const float speed = 9.81f * std::sin(Radians(slope)) * 5 / 7 * 2;  // a solid ball that doesn't slide
    EXPECT_NEAR(Length(body->Velocity()), speed, 0.05f * speed);
    EXPECT_NEAR(Length(body->AngularVelocity()), speed / 0.5f, 0.1f * speed);
}

TEST_F(PhysicsWorlds, NothingPassesAWall) {
    struct Case {
        const char* name;
        float metresPerSecond;
    };
    // With fixed steps of 0.02 s the box moves 0.1, 1.2 and 2.7 m in a step. The last two are more
    // than its own length of 1 m, so looking at its place after each step alone could miss the
    // wall.
    const Case cases[] = {{"slow", 5}, {"fast", 60}, {"as fast as cars go", 135}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<Node> wall = Thing("Wall", {0, 0, 20}, "WallCollision");
        // Turns the side that faced up towards -z, from where the box comes.
        wall->SetRotation(AngleAxis(-90, kRight));
        const auto mesh = Make<MeshFile>();  // without any depth
        mesh->data.vertices = {{{-50, 0, -50}}, {{-50, 0, 50}}, {{50, 0, -50}}, {{50, 0, 50}}};
        mesh->data.parts.push_back({"wall", {0, 1, 2, 1, 3, 2}});
        wall->Add<MeshCollider>()->SetMesh(Asset<MeshFile>(mesh));
        const Ref<Rigidbody> box = Box("Box", {0, 0, 0});
        box->SetUseGravity(false);
        box->SetVelocity({0, 0, c.metresPerSecond});
        float furthest = 0;
        // The slow box needs 3.9 of these 4 seconds for the 19.5 m until its front meets the wall.
        // The furthest place is kept, as a box that bounced back would hide how deep it had been.
        for (int i = 0; i < 4 * kSecond; ++i) {
            App::RunFrame();
            furthest = std::max(furthest, box->GetNode()->Position().z);
        }
        EXPECT_GT(furthest, 18);
        EXPECT_LT(furthest, 20);
        EXPECT_LT(box->Velocity().z, 0.1f);
        TearDown();
    }
}

TEST_F(PhysicsWorlds, AWheelSpinsUpAndIsBraked) {
    const Ref<Rigidbody> car = Car({0, 5, 0});
    // Holds the car in the air, so no ground can turn or slow the wheels.
    car->SetKinematic(true);
    ForWheels(car, [](WheelCollider& wheel) { wheel.motorTorque = 50; });
    Run(1);
    const float inertia = 0.5f * 20 * 0.3f * 0.3f;
    // Solves inertia * w' = 50 - 0.25 * w after one second from rest. With an inertia of 0.9 this
    // is 200 * (1 - e^-0.278), about 48.5 radians a second or 463 turns a minute.
    const float expected = 50 / 0.25f * (1 - std::exp(-0.25f / inertia));  // against its own drag
    ForWheels(car, [&](WheelCollider& wheel) {
        EXPECT_NEAR(wheel.Rpm(), expected * 30 / kPi, 0.02f * expected * 30 / kPi);
        EXPECT_FALSE(wheel.Ground());
        wheel.motorTorque = 0;
        wheel.brakeTorque = 2000;
    });
    Run(1);
    // Exactly zero: 2000 against an inertia of 0.9 stops the wheel within about 0.02 s, and in the
    // rest of the second the brake must neither turn it backwards nor leave it trembling.
    ForWheels(car, [](WheelCollider& wheel) { EXPECT_EQ(wheel.Rpm(), 0); });
}

TEST_F(PhysicsWorlds, AParkedCarStays) {
    struct Case {
        const char* name;
        float slope, brakeTorque;
    };
    const Case cases[] = {{"on the flat", 0, 0}, {"on a slope with the brake on", 12, 3000}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Quaternion slope = AngleAxis(c.slope, kRight);
        Ground(c.slope);
        const Ref<Rigidbody> car = Car(slope * Vector3(0, 0.1f, 0), slope);
        ForWheels(car, [&](WheelCollider& wheel) { wheel.brakeTorque = c.brakeTorque; });
        // Gives the springs time to settle after the drop of 0.1 m, which must not count as
        // movement.
        Run(3);
        const Vector3 start = car->GetNode()->Position();
        float widest = 0;
        for (int i = 0; i < 10 * kSecond; ++i) {
            App::RunFrame();
            // The greatest distance from the start shows a slow creep as well as a swing that ends
            // where it began. The limit is a millimetre in ten seconds.
            widest = std::max(widest, Length(car->GetNode()->Position() - start));
        }
        EXPECT_LT(widest, 0.001f);
        EXPECT_EQ(WheelsOnGround(car), 4);
        TearDown();
    }
}

TEST_F(PhysicsWorlds, ADroppedCarLandsOnItsWheels) {
    Ground();
    const Ref<Rigidbody> car = Car({0, 2, 0}, FromEuler({10, 30, 15}));
    Run(5);
    EXPECT_EQ(WheelsOnGround(car), 4);
    // Allows a lean of about 2.5 degrees.
    EXPECT_GT(car->GetNode()->Up().y, 0.999f);
    EXPECT_LT(Length(car->Velocity()), 0.01f);
    EXPECT_NEAR(car->GetNode()->Position().y, 0, 0.01f);  // where its springs carry it
}

TEST_F(PhysicsWorlds, DragFollowsTheFormulaOfTheTopSpeeds) {
    const Ref<Rigidbody> box = Box("Box", {0, 0, 0});
    box->SetUseGravity(false);
    box->SetDrag(0.5f);
    box->SetVelocity({0, 0, 10});
    Run(1);
    // Each of the 50 steps takes one hundredth of the speed, so 10 * 0.99^50 = 6.050 is left. The
    // smooth formula 10 * e^-0.5 would give 6.065, which the tolerance of 0.001 tells apart.
    EXPECT_NEAR(box->Velocity().z, 10 * std::pow(1 - 0.5f * 0.02f, 50.0f), 1e-3);
}

TEST_F(PhysicsWorlds, MoveEvenlyWhenFramesDont) {
    const Ref<Rigidbody> box = Box("Box", {0, 0, 0});
    box->SetUseGravity(false);
    box->SetVelocity({0, 0, 10});
    Run(0.2f);
    // From here on frames last as long as they really take, and the sleeps below make them uneven
    // on purpose.
    Clock::Start(false);
    float last = 0;
    for (int frame = 0; frame < 20; ++frame) {
        std::this_thread::sleep_for(std::chrono::milliseconds(frame % 3 ? 5 : 12));
        App::RunFrame();
        const float place = box->GetNode()->Position().z;
        // The first nine frames aren't judged, so the change of clock has time to wear off.
        if (frame > 8) {
            EXPECT_NEAR(place - last, 10 * Clock::Step(), 0.01f);  // metres, not steps of 0.2
        }
        last = place;
    }
    // Later tests count on simulated time, in which Run() knows how long a frame is.
    Clock::Start(true);
}

TEST_F(PhysicsWorlds, TouchesAreToldOnceAndInOrder) {
    const Ref<Node> gate = Thing("Gate", {0, 5, 0}, "RaceVolume");
    gate->Add<BoxCollider>()->SetTrigger(true);
    const Ref<TouchWitness> watcher = gate->Add<TouchWitness>();
    Ground();
    // First falls through the gate at x 0 while Second, three metres aside, misses it. Both land
    // in the same step, and the expected string has the one that was made earlier first.
    const Ref<Rigidbody> second = Box("Second", {3, 8, 0}, "CarBody"),
                         first = Box("First", {0, 8, 0}, "CarBody");
    const Ref<TouchWitness> witness = first->GetNode()->Add<TouchWitness>();
    second->GetNode()->Add<TouchWitness>();
    Run(4);
    EXPECT_EQ(g_touches,
              "Gate in First; First in Gate; Gate out First; First out Gate; Second hit Ground; First hit "
              "Ground; ");
    // The boxes overlap while First falls from 6 to 4 m, about 0.26 s or 13 fixed steps.
    EXPECT_GT(watcher->m_stays, 5);
    // The lower side falls from 7.5 m to the ground, which gives 12.1 m/s. A single step adds
    // about 0.2 m/s, so the tolerance is two steps.
    EXPECT_NEAR(witness->m_speed, std::sqrt(2 * 9.81f * 7.5f), 0.4f);
    EXPECT_GT(witness->m_push.y, 5);  // newton seconds, upwards
    g_touches.clear();

    // A collider that is switched off has to end its touches too. Second still lies on the ground
    // and must stay silent.
    first->GetNode()->Find<Collider>()->SetEnabled(false);
    Run(0.1f);
    EXPECT_EQ(g_touches, "First off Ground; ");
}

TEST_F(PhysicsWorlds, ATriggerAtRestTouchesUntilItMoves) {
    Ground();
    const Ref<Rigidbody> cone = Box("Cone", {0, 0, 0});
    cone->SetKinematic(true);
    cone->GetNode()->Find<Collider>()->SetTrigger(true);
    const Ref<TouchWitness> witness = cone->GetNode()->Add<TouchWitness>();
    Run(1);
    // One second has 50 fixed steps; the first tells of the entry and the other 49 of a stay,
    // though nothing moves.
    EXPECT_EQ(witness->m_stays, 2 * kSecond - 1);
    cone->GetNode()->SetPosition({0, 5, 0});
    Run(0.1f);
    cone->GetNode()->SetPosition({0, 0, 0});
    Run(0.1f);
    EXPECT_EQ(g_touches, "Cone in Ground; Cone out Ground; Cone in Ground; ");
}

TEST_F(PhysicsWorlds, ANoticeMayDestroyWhatItTellsOf) {
    const Ref<Rigidbody> hunter = Box("Hunter", {0, 0, 0}), prey = Box("Prey", {0, 3, 0});
    hunter->SetUseGravity(false);
    hunter->GetNode()->Add<TouchWitness>()->m_destroysOther = true;
    prey->GetNode()->Add<TouchWitness>();
    Run(2);
    // The Ref turns false once its node is destroyed. Prey hears nothing of the hit, and Hunter
    // isn't told of an end either.
    EXPECT_FALSE(prey);
    EXPECT_EQ(g_touches, "Hunter hit Prey; ");
}

TEST_F(PhysicsWorlds, AnswerQuestions) {
    Ground();
    Thing("Gate", {0, 2, 0}, "RaceVolume")->Add<BoxCollider>()->SetTrigger(true);
    const Ref<Node> shelf = Thing("Shelf", {5, 1, 0});
    shelf->SetLocalScale({2, 1, 2});
    shelf->Add<BoxCollider>();
    const Ref<Rigidbody> box = Box("Box", {6.5f, 1.3f, 0});

    // No frame has run yet, so new colliders have to answer at once. The direction is three long,
    // yet the distance comes out in metres, and the trigger in the way is passed.
    const RayHit through = Physics::RayCast({0, 10, 0}, {0, -3, 0}, 20);
    ASSERT_TRUE(through);
    EXPECT_EQ(through.collider->GetNode()->Name(), "Ground");
    EXPECT_NEAR(through.distance, 10, 1e-4);
    EXPECT_NEAR(through.normal.y, 1, 1e-5);
    EXPECT_FALSE(Physics::RayCast({0, 10, 0}, {0, -1, 0}, 9));
    EXPECT_FALSE(Physics::RayCast({0, 10, 0}, {0, -1, 0}, 20, Layers::Mask({"Default"})));
    // At x 5.9 the ray meets the shelf just because it is twice as wide: without the scale it
    // would end at 5.5.
    EXPECT_NEAR(Physics::RayCast({5.9f, 10, 0}, {0, -1, 0}, 20).point.y, 1.5f, 1e-4);  // scaled with its node

    std::array<Ref<Collider>, 2> found;
    // Ground, shelf and box all lie within 3 m, but the answer is limited to the two places in the
    // array.
    EXPECT_EQ(Physics::OverlapSphere({5, 1, 0}, 3, ~0u, found), 2u);
    EXPECT_EQ(Physics::OverlapBox({{6, 1, 0}}, {0.5f, 0.5f, 0.5f}, Layers::Mask({"Default", "Prop"}), found),
              2u);
    EXPECT_EQ(found[0]->GetNode()->Name(), "Shelf");
    // The shelf ends at x 6, where the box begins. Moved to 6.2 the box begins at 5.7, so 0.3 m
    // sideways is the shortest way out.
    EXPECT_NEAR(Physics::Penetration(*shelf->Find<Collider>(), *box->GetNode()->Find<Collider>()), 0, 0.05f);
    box->GetNode()->SetPosition({6.2f, 1, 0});
    EXPECT_NEAR(Physics::Penetration(*shelf->Find<Collider>(), *box->GetNode()->Find<Collider>()), 0.3f,
                0.05f);
}

TEST_F(PhysicsWorlds, RefuseWhatCantBe) {
    const CaughtLog log;
    const Ref<Node> empty = Thing("Empty", {0, 0, 0});
    empty->Add<MeshCollider>()->SetMesh(Asset<MeshFile>(Make<MeshFile>()));
    const Ref<Node> weightless = Instantiate(*Template::FromYaml(
        ParseYaml("node: Weightless\ncomponents: [BoxCollider, Rigidbody: {m_mass: -2}]", ""), "",
        LogContentError));
    Thing("Road", {0, 0, 0})->Add<SplinePath>()->InWorld();
    Run(0.2f);
    const std::string errors = Join(log.lines, "\n");
    EXPECT_NE(errors.find("/Road (SplinePath): a spline needs two points"), std::string::npos) << errors;
    EXPECT_NE(errors.find("/Empty (MeshCollider): the mesh \"\" has no triangles"), std::string::npos)
        << errors;
    EXPECT_NE(errors.find("/Weightless (Rigidbody): a mass of -2"), std::string::npos) << errors;
    // The body with the refused mass doesn't fall, and the ray below finds nothing at the origin,
    // where the mesh without triangles stands.
    EXPECT_EQ(weightless->Position().y, 0);
    EXPECT_FALSE(Physics::RayCast({0, 10, 0}, {0, -1, 0}, 20));
}

}  // namespace
}  // namespace torvex
