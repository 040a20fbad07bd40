/*
 * Keeps a Bullet world in line with the scene's colliders, bodies and wheels, and moves it by one
 * fixed step at a time. Adding, removing and changing mostly set flags; Prepared() then takes the
 * changes over in a fixed order: grouping under bodies, places of bodies, colliders, and last the
 * bodies whose parts changed. RollWheels() and MoveBodies() both start from Prepared(), and
 * MoveBodies() writes the result back to the nodes before touches are told. Between steps
 * ShowBetween() puts nodes at blended poses for drawing, and ShowExactly() takes that back before
 * the next step reads them.
 */
#include "engine/physics/bullet/ground.h"

#include <BulletCollision/CollisionDispatch/btCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

#include "core/log.h"
#include "engine/app/app.h"
#include "engine/app/clock.h"
#include "engine/object/layers.h"

namespace torvex {
namespace {

constexpr float kGravity = 9.81f;
constexpr int kMostTouches = 256;  // between two things, for which there is room from the start

enum Kind : int { kCollider, kBody };  // what the user pointer of a Bullet object holds

// BodyOf() and ColliderOf() read whatever isn't marked kCollider as a BodyState, so an object in
// this world has to carry one of these two as its user pointer.
ColliderState* OwnCollider(const btCollisionObject& object) {
    return object.getUserIndex() == kCollider ? static_cast<ColliderState*>(object.getUserPointer())
                                              : nullptr;
}

// The colliders of one body may lie on several layers; the body as a whole meets what any of them meets.
bool PartsMeet(const btCollisionShape* one, const btCollisionShape* other) {
    // The user pointer of a child shape has to be its ColliderState. A shape without one meets
    // everything. With a mask of binary 101, layer 2 gives 1 and meets, layer 1 gives 0 and
    // doesn't.
    const auto* first = static_cast<const ColliderState*>(one->getUserPointer());
    const auto* second = static_cast<const ColliderState*>(other->getUserPointer());
    return !first || !second ||
           (Layers::CollisionMask(first->standing.layer) >> second->standing.layer & 1) != 0;
}

// A body that slides over a mesh must not catch on the edges between its triangles: every contact gets the normal
// of its triangle, towards the side on which the body's centre lies.
bool FlattenMeshContact(btManifoldPoint& point, const btCollisionObjectWrapper* first, int, int,
                        const btCollisionObjectWrapper* second, int, int) {
    const bool isMeshFirst = first->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE;
    const btCollisionObjectWrapper* mesh = isMeshFirst ? first : second;
    // Bullet hands over a mesh one triangle at a time; contacts without a triangle stay as they
    // are.
    if (mesh->getCollisionShape()->getShapeType() != TRIANGLE_SHAPE_PROXYTYPE) return false;
    const btTransform& body = (isMeshFirst ? second : first)->getCollisionObject()->getWorldTransform();
    const btTransform& ground = mesh->getCollisionObject()->getWorldTransform();
    const auto& triangle = *static_cast<const btTriangleShape*>(mesh->getCollisionShape());
    const btVector3 corner = ground * triangle.m_vertices1[0];
    btVector3 normal;
    triangle.calcNormal(normal);
    // The triangle's normal is in the mesh's own frame. Only the rotation applies to a direction,
    // not the position.
    normal = ground.getBasis() * normal;
    // Triangles thus push from both sides, whichever way their corners wind.
    if (normal.dot(body.getOrigin() - corner) < 0) normal = -normal;

    // A wall pushes an upright body at the height of its centre of mass: it turns a car, but never rolls it over.
    btVector3 onBody = isMeshFirst ? point.m_positionWorldOnB : point.m_positionWorldOnA;
    const btVector3 up = body.getBasis().getColumn(1);
    // 0.5 is the cosine of 60 degrees: the body leans less than that from upright, and the normal
    // is more than that away from its up axis. On a flat road the normal and up give 1, so wheels
    // and floors keep their contact height.
    if (up.y() > 0.5f && std::abs(normal.dot(up)) < 0.5f) {
        // Takes away the part along up: a point at (1, 0.3, 2) from the centre of an upright body
        // becomes (1, 0, 2).
        onBody -= up * up.dot(onBody - body.getOrigin());
        (isMeshFirst ? point.m_positionWorldOnB : point.m_positionWorldOnA) = onBody;
        (isMeshFirst ? point.m_localPointB : point.m_localPointA) = body.invXform(onBody);
    }
    // The point may have moved and the normal is another, so the depth is measured again from the
    // triangle's plane. A point 3 cm behind it gives -0.03.
    point.m_distance1 = normal.dot(onBody - corner);
    // Bullet wants this normal to point from the second object to the first. Ours points to the
    // body, so it is turned when the mesh comes first.
    point.m_normalWorldOnB = isMeshFirst ? -normal : normal;
    const btVector3 onMesh = onBody - normal * point.m_distance1;
    (isMeshFirst ? point.m_positionWorldOnA : point.m_positionWorldOnB) = onMesh;
    (isMeshFirst ? point.m_localPointA : point.m_localPointB) = ground.invXform(onMesh);
    return true;
}

// Keeps a list sorted by serial, whatever the order of adding: 5 goes between 3 and 7. The order
// of later loops therefore doesn't depend on when something was switched on.
template <class State>
void InsertByAge(std::vector<State*>& all, State& one, uint64_t (*serial)(const State&)) {
    const auto place =
        std::upper_bound(all.begin(), all.end(), serial(one),
                         [&](uint64_t age, const State* other) { return age < serial(*other); });
    all.insert(place, &one);
}

}  // namespace

// Layers decide, and nothing meets its own body. What stands has none, so it doesn't meet what stands.
bool PhysicsWorld::CollisionFilter::needBroadphaseCollision(btBroadphaseProxy* one,
                                                            btBroadphaseProxy* other) const {
    // Tested in one direction only, so the outcome relies on layer masks that agree both ways. A
    // body's trigger has an object of its own, and the comparison of bodies keeps the two apart.
    return (one->m_collisionFilterGroup & other->m_collisionFilterMask) != 0 &&
           BodyOf(*static_cast<btCollisionObject*>(one->m_clientObject)) !=
               BodyOf(*static_cast<btCollisionObject*>(other->m_clientObject));
}

BodyState* BodyOf(const btCollisionObject& object) {
    if (const ColliderState* collider = OwnCollider(object)) return collider->body;
    return static_cast<BodyState*>(object.getUserPointer());
}

// A body of several colliders is one object to Bullet, so its touches are told in the name of the
// first solid, the oldest.
Collider* ColliderOf(const btCollisionObject& object) {
    if (const ColliderState* collider = OwnCollider(object)) return &collider->collider;
    const auto& solids = static_cast<const BodyState*>(object.getUserPointer())->solids;
    return solids.empty() ? nullptr : &solids.front()->collider;
}

Rigidbody* BodyAbove(const Component& part) {
    // Starts at the part's own node. A body that is switched off is passed over and the search
    // goes on above it.
    for (Ref<Node> node = part.GetNode(); node; node = node->Parent())
        if (const Ref<Rigidbody> body = node->Find<Rigidbody>(); body && body->IsActiveAndEnabled())
            return body.Get();
    return nullptr;
}

Standing Standing::Of(const Node& node, const Node* body) {
    if (!body) return {node.WorldPose(), node.Scale(), node.Layer()};
    Standing standing;
    standing.layer = node.Layer();
    // Climbs from the node to the body, which must be the node itself or lie above it. A node at
    // (1, 0, 0) under a parent at (0, 0, 3) with scale 2 and no rotation ends at (2, 0, 3).
    for (const Node* at = &node; at != body; at = at->Parent().Get()) {
        standing.pose.position =
            at->LocalPosition() + at->LocalRotation() * (at->LocalScale() * standing.pose.position);
        standing.pose.rotation = at->LocalRotation() * standing.pose.rotation;
        standing.scale *= at->LocalScale();
    }
    // The body's position and rotation live in its Bullet transform, which has no scale, so the
    // scale goes into the parts here.
    const Vector3 scale = body->Scale();
    standing.pose.position *= scale;
    standing.scale *= scale;
    return standing;
}

// The object of a single collider that stands where it stood in the last step.
bool PhysicsWorld::Rests(const btBroadphaseProxy& proxy) {
    // Null for the object of a rigid body, so a pair with one is examined in each step.
    const ColliderState* collider = OwnCollider(*static_cast<const btCollisionObject*>(proxy.m_clientObject));
    // m_step goes up after the simulation. What is placed at step 5 is therefore examined in that
    // step, and counts as resting from 6 on.
    return collider && collider->placedInStep < Get().m_step;
}

PhysicsWorld::Dispatcher::Dispatcher(btCollisionConfiguration* configuration)
    : btCollisionDispatcher(configuration) {
    m_manifoldsPtr.reserve(kMostTouches);
    setNearCallback(
        [](btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
            // Two that rest touch as they did in the last step: most props wait beside the road for a whole race.
            const bool isKnown = pair.m_algorithm && Rests(*pair.m_pProxy0) && Rests(*pair.m_pProxy1);
            // A skipped pair keeps its algorithm and the contact points in it, so CollectTouches()
            // still finds the touch. Without an algorithm the pair was never examined and has to
            // go through here.
            if (!isKnown) defaultNearCallback(pair, dispatcher, info);
        });
}

PhysicsWorld::Solver::Solver() {
    // Bullet keeps up to four points in a manifold: 1024 contacts, and 2048 rows of friction.
    constexpr int kPoints = 4 * kMostTouches;  // each with friction along two directions
    m_tmpSolverBodyPool.reserve(kMostTouches);
    m_tmpSolverContactConstraintPool.reserve(kPoints);
    m_tmpSolverContactFrictionConstraintPool.reserve(2 * kPoints);
    m_orderTmpConstraintPool.reserve(kPoints);
    m_orderFrictionConstraintPool.reserve(2 * kPoints);
}

// The cache only grows by use. Once it has held this many pairs, a crowd of cars needs no more memory.
static void ReservePairs(btOverlappingPairCache& pairs, btDispatcher& dispatcher) {
    constexpr int kProxies = 24;  // each with each: 276 pairs
    std::vector<btBroadphaseProxy> proxies;
    for (int i = 0; i < kProxies; ++i)
        proxies.emplace_back(btVector3(0, 0, 0), btVector3(0, 0, 0), nullptr, 1, 1).m_uniqueId = i + 1;
    // Takes addresses inside the vector, so it may run only after the last proxy was added.
    const auto forEachPair = [&](const auto& visit) {
        for (btBroadphaseProxy& one : proxies)
            for (btBroadphaseProxy* other = &one + 1; other <= &proxies.back(); ++other) visit(&one, other);
    };
    forEachPair([&](auto* one, auto* other) { pairs.addOverlappingPair(one, other); });
    // The pairs must go before the proxies do, as the cache holds pointers to them. Its memory
    // stays.
    forEachPair([&](auto* one, auto* other) { pairs.removeOverlappingPair(one, other, &dispatcher); });
}

// Room for what a busy track has at once; the library's own default fills thousands of pages.
static btDefaultCollisionConstructionInfo PoolSizes() {
    btDefaultCollisionConstructionInfo sizes;
    // Not a limit: when a pool is used up, Bullet takes further ones from the heap.
    sizes.m_defaultMaxPersistentManifoldPoolSize = sizes.m_defaultMaxCollisionAlgorithmPoolSize = 1024;
    return sizes;
}

PhysicsWorld::Bullet::Bullet() : configuration(PoolSizes()) {
    // Comes before the filter is set, because the filter looks into m_clientObject, which is null
    // in these proxies.
    ReservePairs(*broadphase.getOverlappingPairCache(), dispatcher);
    broadphase.getOverlappingPairCache()->setOverlapFilterCallback(&rule);
    // Bullet hands the world's gravity to a body when it is added, so it is set before any can be.
    world.setGravity(btVector3(0, -kGravity, 0));
    // Bullet now refreshes the bounding boxes of active objects only. Whoever moves something that
    // stands must call updateSingleAabb(), as Prepare() does.
    world.setForceUpdateAllAabbs(false);
}

PhysicsWorld& PhysicsWorld::Get() {
    static PhysicsWorld world;
    return world;
}

// Defined here because world.h only declares Ground, and a unique_ptr needs the whole type to
// delete it.
PhysicsWorld::~PhysicsWorld() = default;
PhysicsWorld::PhysicsWorld() : m_ground(std::make_unique<Ground>()) {
    for (auto* touches : {&m_touches, &m_lastTouches}) touches->reserve(256);  // a step allocates nothing
    for (auto* points : {&m_points, &m_pointsSeen}) points->reserve(1024);
    for (auto* listeners : {&m_firstListeners, &m_secondListeners}) listeners->reserve(64);
    // Both are globals of the library and outlast each Bullet world. The first is called just for
    // objects with CF_CUSTOM_MATERIAL_CALLBACK, which Prepare() gives to meshes.
    gContactAddedCallback = FlattenMeshContact;
    gCompoundChildShapePairCallback = PartsMeet;
    App::On(FrameStep::BeforeFixed, -10000, [this] { ShowExactly(); });
    App::On(FrameStep::Physics, 0, [this] { RollWheels(); });
    App::On(FrameStep::Physics, 10, [this] { MoveBodies(); });
    App::On(FrameStep::AfterFixed, 0, [this] { ShowBetween(); });
}

// ---------------------------------------------------------------- who takes part

void PhysicsWorld::Add(ColliderState& collider) {
    InsertByAge<ColliderState>(m_colliders, collider,
                               [](const ColliderState& one) { return one.collider.Serial(); });
    // Grouping waits for the next Prepared(), so a whole scene can be added at the cost of one
    // pass.
    m_isRegrouped = true;
}
void PhysicsWorld::Add(BodyState& body) {
    InsertByAge<BodyState>(m_bodies, body, [](const BodyState& one) { return one.rigidbody.Serial(); });
    m_isRegrouped = true;
}
void PhysicsWorld::Add(WheelCollider& wheel) {
    InsertByAge<WheelCollider>(m_wheels, wheel, [](const WheelCollider& one) { return one.Serial(); });
    m_isRegrouped = true;
}

void PhysicsWorld::Remove(ColliderState& collider) {
    std::erase(m_colliders, &collider);
    if (collider.object) Leave(*collider.object);
    if (collider.body) {
        // The body must forget the pointer now, since the collider may be gone before the next
        // Group(). Both flags are needed: one picks the body, the other keeps Prepared() from
        // returning early.
        std::erase(collider.body->solids, &collider);
        collider.body->isChanged = true;
        m_isChanged = true;
    }
    ReleaseAll();
}
void PhysicsWorld::Remove(BodyState& body) {
    std::erase(m_bodies, &body);
    Leave(body.bullet);
    for (ColliderState* collider : m_colliders)
        if (collider->body == &body) {
            // Its parts are built anew, either as things that stand or for a body further up, if
            // Group() finds one.
            collider->body = nullptr;
            collider->isChanged = true;
        }
    m_isRegrouped = true;
    ReleaseAll();
}
void PhysicsWorld::Remove(WheelCollider& wheel) {
    std::erase(m_wheels, &wheel);
    // The body's own list still holds this wheel until Group() fills it again, so Prepared() has
    // to run before anyone walks those wheels.
    m_isRegrouped = true;
}

void PhysicsWorld::Leave(btCollisionObject& object) {
    // Without a handle the object is in no world, so leaving twice does no harm and m_bullet isn't
    // touched while it is null.
    if (object.getBroadphaseHandle()) m_bullet->world.removeCollisionObject(&object);
}
// The next scene begins with a new world: nothing of this one may change how it runs.
void PhysicsWorld::ReleaseAll() {
    // Wheels alone don't keep the world. Prepared() makes the next one when it is needed.
    if (m_colliders.empty() && m_bodies.empty()) m_bullet.reset();
}

// Colliders and wheels go to the nearest body above them.
void PhysicsWorld::Group() {
    const auto bodyOf = [](const Component& part) {
        const Rigidbody* body = BodyAbove(part);
        return body ? body->m_state.get() : nullptr;
    };
    // The lists are emptied and filled again in order of creation, which the loops below take from
    // m_colliders and m_wheels.
    for (BodyState* body : m_bodies) {
        body->solids.clear();
        body->wheels.clear();
        body->hasNewWheels = true;
    }
    for (ColliderState* collider : m_colliders) {
        BodyState* body = bodyOf(collider->collider);
        if (body != collider->body) {
            // The body that loses the collider is marked here. The one that gains it is marked in
            // Prepare(), which sees that the collider changed.
            if (collider->body) collider->body->isChanged = true;
            collider->body = body;
            collider->isChanged = true;
        }
        if (collider->IsSolidBody()) body->solids.push_back(collider);
    }
    for (WheelCollider* wheel : m_wheels) {
        BodyState* body = bodyOf(*wheel);
        if (!body) continue;
        // MoveBodies() passes over sleeping bodies, so one with wheels is kept awake.
        if (body->wheels.empty()) body->bullet.forceActivationState(DISABLE_DEACTIVATION);
        body->wheels.push_back({wheel});
    }
}

// ---------------------------------------------------------------- changes between the steps

btDiscreteDynamicsWorld& PhysicsWorld::Prepared() {
    if (!m_bullet) m_bullet = std::make_unique<Bullet>();
    // Makes repeated calls cheap: if nothing was added, changed or moved since the last one, the
    // world is returned as it is.
    const bool isSame = !m_isRegrouped && !m_isChanged && m_seenMoves == Node::Moves();
    if (isSame) return m_bullet->world;

    // Goes first, since the place of a collider is measured from its body.
    if (std::exchange(m_isRegrouped, false)) Group();
    for (BodyState* body : m_bodies) {
        const Node& node = *body->rigidbody.GetNode();
        if (body->placeVersion == node.TransformVersion()) continue;
        body->placeVersion = node.TransformVersion();
        body->Place(node.WorldPose());
    }
    // Colliders go before bodies: they build the shapes a body is put together from, and mark the
    // bodies that the next loop has to set up.
    for (ColliderState* collider : m_colliders) Prepare(*collider);
    for (BodyState* body : m_bodies)
        if (body->isChanged) Prepare(*body);
    m_isChanged = false;
    m_seenMoves = Node::Moves();
    return m_bullet->world;
}

void PhysicsWorld::Prepare(ColliderState& collider) {
    const Node& node = *collider.collider.GetNode();
    const BodyState* body = collider.body;
    if (!collider.isChanged && collider.placeVersion == node.TransformVersion()) return;

    const Standing standing = Standing::Of(node, body ? body->rigidbody.GetNode().Get() : nullptr);
    // A solid part is measured from its body, so when the whole body moves, this stays the same
    // and the body isn't built again.
    const bool isSame = standing == collider.standing && !collider.isChanged;
    // A change of place alone keeps the shape; a new scale needs another one.
    const bool needsShape = collider.isChanged || standing.scale != collider.standing.scale;
    const bool changesLayer = standing.layer != collider.standing.layer;
    collider.standing = standing;
    collider.placeVersion = node.TransformVersion();

    // Bullet takes the layer when an object is added, so a new layer means leaving and entering
    // again. The old object must also go before Build() replaces the shape it points to.
    if (needsShape || (changesLayer && collider.object)) {
        if (collider.object) Leave(*collider.object);
        collider.object.reset();
        if (needsShape) collider.Build();
        collider.isChanged = false;
    }
    // A solid part has no object of its own. It passes the change on, and Prepare() of the body
    // does the rest.
    if (collider.IsSolidBody()) {
        if (!isSame) collider.body->isChanged = true;
        return;
    }
    if (!collider.shape) return;

    const bool isNew = !collider.object;
    if (isNew) {
        collider.object = std::make_unique<btCollisionObject>();
        btCollisionObject& object = *collider.object;
        object.setCollisionShape(collider.shape.get());
        object.setUserPointer(&collider);
        object.setUserIndex(kCollider);
        object.setFriction(collider.collider.m_friction);
        object.setRestitution(collider.collider.m_restitution);
        int flags = btCollisionObject::CF_STATIC_OBJECT;
        if (collider.collider.IsTrigger()) flags |= btCollisionObject::CF_NO_CONTACT_RESPONSE;
        if (collider.mesh) flags |= btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK;
        object.setCollisionFlags(flags);
        // What stands never wakes others; what moves with a body is always looked at.
        object.forceActivationState(body ? DISABLE_DEACTIVATION : ISLAND_SLEEPING);
    }
    // A trigger on a body is stored relative to it, so the body's pose comes first, then the
    // trigger's place, then the offset of the shape.
    const Pose pose = (body ? body->rigidbody.GetNode()->WorldPose() * standing.pose : standing.pose);
    collider.object->setWorldTransform(ToBullet(pose * collider.offset));
    // Makes Rests() say no for the coming step, so that its pairs are examined at the new place.
    collider.placedInStep = m_step;
    // What moves with a body is kept active, and Bullet refreshes its box in each step. What
    // stands needs that done by hand.
    if (isNew)
        m_bullet->world.addCollisionObject(collider.object.get(), 1 << standing.layer,
                                           static_cast<int>(Layers::CollisionMask(standing.layer)));
    else if (!body)
        m_bullet->world.updateSingleAabb(collider.object.get());
}

void PhysicsWorld::Prepare(BodyState& body) {
    Rigidbody& rigidbody = body.rigidbody;
    // Taken out before shape, mass and layers change, and added again below with the new ones.
    if (body.bullet.getBroadphaseHandle()) m_bullet->world.removeRigidBody(&body.bullet);
    // Cleared before the mass is checked, so a bad mass is logged once for each change and not in
    // each step.
    body.isChanged = false;
    body.hasNewWheels = true;
    // Written as a negation so that NaN is refused too. The body then has no broadphase handle, by
    // which RollWheels() and MoveBodies() pass over it.
    if (!(rigidbody.m_mass > 0) || !std::isfinite(rigidbody.m_mass)) {
        LogError(rigidbody.Path() + ": a mass of " + std::to_string(rigidbody.m_mass) +
                 " kg can't move; more than 0 is expected. It gets no body.");
        return;
    }

    body.SetShape();
    body.SetMass();
    int layers = 0;
    uint32_t meets = 0;
    // Parts on layers 0 and 3 give the group 1 | 8 = 9. This lets in too many pairs, which
    // PartsMeet() sorts out part by part. Without solids both values stay 0 and the body meets
    // nothing.
    for (const ColliderState* solid : body.solids) {
        layers |= 1 << solid->standing.layer;
        meets |= Layers::CollisionMask(solid->standing.layer);
    }
    m_bullet->world.addRigidBody(&body.bullet, layers, static_cast<int>(meets));
}

bool PhysicsWorld::Probe(const Collider& collider, btCollisionObject& probe) {
    const ColliderState* state = collider.m_state.get();
    if (!state || !state->shape) return false;
    Pose pose = state->standing.pose * state->offset;
    // The pose is put together from the body's node as it is now and the part's place as last
    // prepared. The probe only borrows the shape, so it mustn't be used after the collider is
    // rebuilt or removed.
    if (state->body) pose = state->body->rigidbody.GetNode()->WorldPose() * pose;
    probe.setCollisionShape(state->shape.get());
    probe.setWorldTransform(ToBullet(pose));
    return true;
}

void PhysicsWorld::Restart() {
    // Takes over what is pending and makes sure that there is a world to leave.
    Prepared();
    for (ColliderState* collider : m_colliders)
        if (collider->object) m_bullet->world.removeCollisionObject(collider->object.get());
    // The Bullet bodies live on in their BodyState, so they must let go of the old world before it
    // is destroyed.
    for (BodyState* body : m_bodies)
        if (body->bullet.getBroadphaseHandle()) m_bullet->world.removeRigidBody(&body->bullet);
    m_bullet = std::make_unique<Bullet>();
    for (ColliderState* collider : m_colliders) {
        collider->object.reset();
        collider->placeVersion = 0;  // it enters the new world with the shape that it has
    }
    for (BodyState* body : m_bodies) {
        body->isChanged = true;
        body->Place(body->rigidbody.GetNode()->WorldPose());
    }
    // Without it Prepared() could return early and hand out an empty world.
    m_isChanged = true;
}

// ---------------------------------------------------------------- a fixed step

void PhysicsWorld::RollWheels() {
    // Also keeps Prepared() from making a Bullet world for a scene without bodies.
    if (m_bodies.empty()) return;
    btDiscreteDynamicsWorld& world = Prepared();
    for (BodyState* body : m_bodies) {
        if (body->wheels.empty() || !body->bullet.getBroadphaseHandle()) continue;
        // In this order: the mounts decide where to look for ground, and the ground decides how
        // the wheels push.
        body->FollowWheels();
        body->FindGround(world, *m_ground);
        body->SolveWheels(Clock::kFixedStep);
    }
}

void PhysicsWorld::MoveBodies() {
    if (m_bodies.empty()) return;
    btDiscreteDynamicsWorld& world = Prepared();
    for (BodyState* body : m_bodies) {
        // Noted after the wheels have pushed and before the collision; CollectTouches() works out
        // the speed of impact from it.
        body->velocityBefore = FromBullet(body->bullet.getLinearVelocity());
        body->lastPose = body->rigidbody.GetNode()->WorldPose();
    }
    // With 0 substeps Bullet makes one step of exactly this length and doesn't gather or blend
    // time on its own.
    world.stepSimulation(Clock::kFixedStep, 0);
    ++m_step;

    for (BodyState* body : m_bodies) {
        btRigidBody& bullet = body->bullet;
        const Rigidbody& rigidbody = body->rigidbody;
        // Kinematic bodies, sleeping ones and those that aren't in the world leave their nodes
        // alone.
        if (rigidbody.m_isKinematic || !bullet.isActive() || !bullet.getBroadphaseHandle()) continue;
        // Top speeds are computed with this formula. The library damps along another curve, so its own stays 0.
        bullet.setLinearVelocity(bullet.getLinearVelocity() * (1 - rigidbody.m_drag * Clock::kFixedStep));
        bullet.setAngularVelocity(bullet.getAngularVelocity() *
                                  (1 - rigidbody.m_angularDrag * Clock::kFixedStep));
        body->MoveNode(body->NodePose());
    }
    CollectTouches();
    // Comes last, when the loops over m_bodies are done: a callback may add or remove bodies, and
    // it finds the nodes where the step ended.
    NotifyContacts();
}

// ---------------------------------------------------------------- drawing between two steps

// A headless run looks at bodies only where their steps end.
void PhysicsWorld::ShowBetween() {
    if (Clock::IsHeadless()) return;
    const float fraction = Clock::FixedFraction();
    for (BodyState* body : m_bodies) {
        // A node moved since its body was placed isn't overwritten; the next Prepared() brings the
        // body there instead.
        const bool isMoved = body->placeVersion != body->rigidbody.GetNode()->TransformVersion();
        if (body->rigidbody.m_isKinematic || !body->bullet.isActive() || isMoved) continue;
        const Pose now = body->NodePose();
        // From 2 to 3 with a fraction of 0.25 the node is shown at 2.25. The Bullet body stays at
        // 3, so drawing has no effect on the simulation.
        body->MoveNode({Lerp(body->lastPose.position, now.position, fraction),
                        glm::slerp(body->lastPose.rotation, now.rotation, fraction)});
        body->isShownBetween = true;
    }
}

void PhysicsWorld::ShowExactly() {
    for (BodyState* body : m_bodies) {
        const bool isMoved = body->placeVersion != body->rigidbody.GetNode()->TransformVersion();
        // The flag is cleared even if the node was moved meanwhile. Without the way back,
        // MoveBodies() would take a blended pose as the start of the next step.
        if (std::exchange(body->isShownBetween, false) && !isMoved) body->MoveNode(body->NodePose());
    }
}

}  // namespace torvex
