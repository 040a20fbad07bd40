// The physics world behind colliders, bodies and wheels. Only engine/physics includes this.
#pragma once

#include <btBulletDynamicsCommon.h>

#include "engine/physics/physics.h"

namespace torvex {

inline btVector3 ToBullet(const Vector3& v) { return {v.x, v.y, v.z}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline btTransform ToBullet(const Pose& pose) {
    const Quaternion& q = pose.rotation;
    return btTransform(btQuaternion(q.x, q.y, q.z, q.w), ToBullet(pose.position));
}
inline Pose FromBullet(const btTransform& pose) {
    const btQuaternion q = pose.getRotation();
    return {FromBullet(pose.getOrigin()), Quaternion(q.w(), q.x(), q.y(), q.z())};
}

// Where a node stands: seen from the node of its body, or in the world.
struct Standing {
    Pose pose;
    Vector3 scale{1};
    int layer = 0;

    static Standing Of(const Node& node, const Node* body);
    bool operator==(const Standing& other) const {
        return pose == other.pose && scale == other.scale && layer == other.layer;
    }
};

// A collider that takes part.
struct ColliderState {
    explicit ColliderState(Collider& collider) : collider(collider) {}

    Collider& collider;
    BodyState* body = nullptr;  // that it belongs to
    bool isChanged = true;      // the shape has to be built anew
    Standing standing;          // at the last look
    uint64_t placeVersion = 0;

    // Filled by the collider. A shape without its own frame of reference has corners: of a hull, in the node's
    // space with its scale.
    std::unique_ptr<btStridingMeshInterface> mesh;
    std::unique_ptr<btCollisionShape> shape;
    Pose offset;  // of the shape in the node
    std::vector<Vector3> corners;
    std::vector<Vector3>
        smoothNormals;  // of a mesh that stands: three for each triangle, in the order of the parts
    std::vector<size_t> partStarts;  // in smoothNormals

    // Of its own when it stands or is a trigger; else it is part of the body's shape.
    std::unique_ptr<btCollisionObject> object;
    uint64_t placedInStep = 0;  // of the world

    bool IsSolidBody() const { return body && !collider.IsTrigger(); }
    void Build();
    void Refuse(const std::string& reason);  // no shape, and a line in the log
};

// What a wheel needs while all wheels of its body are solved together.
class Ground;

struct WheelContact {
    WheelCollider* wheel;
    Vector3 mount{0};      // from the centre of mass, in the body's frame
    uint32_t layers = 0;   // that it stands on
    float sprungMass = 0;  // kilograms carried at rest
    Vector3 rayFrom, rayTo;
    bool isOnGround = false;
    Vector3 normal;
    Vector3 forward, sideways;                  // rolling direction and its right, in the ground's plane
    Vector3 arm, tyreArm;                       // from the centre of mass to where suspension and tyre push
    float lean;                                 // up · normal
    float pushMass, forwardMass, sidewaysMass;  // the body's mass that this wheel may stop in each direction
};

// A body that takes part.
struct BodyState {
    explicit BodyState(Rigidbody& rigidbody);

    Rigidbody& rigidbody;
    bool isChanged = true;  // its shape or mass has to be set anew
    uint64_t placeVersion = 0;
    std::vector<ColliderState*> solids;
    std::unique_ptr<btCollisionShape> shape;  // of all solids together; none while one of them lends its own
    btRigidBody bullet;
    Vector3 velocityBefore{0};  // this step's collision
    Pose lastPose;              // of the node, before this step
    bool isShownBetween = false;

    std::vector<WheelContact> wheels;
    bool hasNewWheels = true;  // the load has to be shared anew

    Vector3 CentreOfMass() const;  // from the node, in its frame
    void SetShape();
    void SetMass();
    void Place(const Pose& node);
    Pose NodePose() const;
    void MoveNode(const Pose& pose);

    void FollowWheels();  // their mounts may have moved
    void ShareLoad();
    void FindGround(btCollisionWorld& world, Ground& ground);
    void ShareMass(Vector3 WheelContact::*arm, Vector3 WheelContact::*direction, float WheelContact::*mass);
    void SolveWheels(float step);
};

// All of it in the running scene. A new Bullet world is made for the first object after none.
class PhysicsWorld {
public:
    static PhysicsWorld& Get();

    void Add(ColliderState& collider);
    void Remove(ColliderState& collider);
    void Add(BodyState& body);
    void Remove(BodyState& body);
    void Add(WheelCollider& wheel);
    void Remove(WheelCollider& wheel);
    void Changed() { m_isChanged = true; }    // a shape, a mass or the like
    void Regroup() { m_isRegrouped = true; }  // something may belong to another body now

    btDiscreteDynamicsWorld& Prepared();  // after all changes since the last time were taken over
    void RollWheels();                    // in each fixed step, after the game's forces
    void MoveBodies();                    // and then tells of touches
    void ShowBetween();  // after the fixed steps of a frame: nodes stand where the frame's time falls
    void ShowExactly();  // before the next fixed step
    void Restart();
    // Lends the shape and place of one collider to an object of its own. False when it has none.
    static bool Probe(const Collider& collider, btCollisionObject& probe);

private:
    PhysicsWorld();
    ~PhysicsWorld();
    struct CollisionFilter : btOverlapFilterCallback {
        bool needBroadphaseCollision(btBroadphaseProxy* one, btBroadphaseProxy* other) const override;
    };
    // These two have room from the start for a field of cars in one heap, so that no step of a race allocates.
    struct Dispatcher : btCollisionDispatcher {
        explicit Dispatcher(btCollisionConfiguration* configuration);
    };
    struct Solver : btSequentialImpulseConstraintSolver {
        Solver();
    };
    struct Bullet {
        Bullet();
        btDefaultCollisionConfiguration configuration;
        Dispatcher dispatcher{&configuration};
        btDbvtBroadphase broadphase;
        Solver solver;
        btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
        CollisionFilter rule;
    };
    struct Touch {
        uint64_t firstSerial, secondSerial;  // of their colliders, the lower one first
        Ref<Collider> first, second;
        bool isTrigger;
        bool isApart;              // by less than a skin
        Vector3 relativeVelocity;  // of the second
        Vector3 impulse;           // on the first
        size_t pointsFrom, pointsTo;
        auto Key() const { return std::tie(firstSerial, secondSerial, isTrigger); }
    };
    enum class Phase : uint8_t { Begin, Stay, End };

    static bool Rests(const btBroadphaseProxy& proxy);
    void Group();
    void Prepare(ColliderState& collider);
    void Prepare(BodyState& body);
    void Leave(btCollisionObject& object);
    void ReleaseAll();
    static bool IsIn(const std::vector<Touch>& all, const Touch& touch);
    void CollectTouches();
    void NotifyContacts();
    void Tell(const Touch& touch, Phase phase);
    void Tell(Component& listener, const Touch& touch, bool isFirst, Phase phase);
    static void Listen(const Collider& collider, Component::Hook hook,
                       std::vector<Ref<Component>>& listeners);

    std::unique_ptr<Bullet> m_bullet;
    std::unique_ptr<Ground> m_ground;         // of the body whose wheels are looked at
    std::vector<ColliderState*> m_colliders;  // these three in order of creation
    std::vector<BodyState*> m_bodies;
    std::vector<WheelCollider*> m_wheels;
    bool m_isChanged = false, m_isRegrouped = false;
    uint64_t m_step = 0;       // how many there were
    uint64_t m_seenMoves = 0;  // of nodes

    std::vector<Touch> m_touches, m_lastTouches;
    std::vector<ContactPoint> m_points, m_pointsSeen;
    std::vector<Ref<Component>> m_firstListeners, m_secondListeners;
};

// The nearest one in the scene on the component's node or above it.
Rigidbody* BodyAbove(const Component& part);

// The collider that a Bullet object stands for: its own, or the first of a body. None for a body without any.
Collider* ColliderOf(const btCollisionObject& object);
BodyState* BodyOf(const btCollisionObject& object);  // none for what stands

}  // namespace torvex
