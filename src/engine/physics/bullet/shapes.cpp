// Shapes of colliders, and of the bodies that they make up together.
#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <LinearMath/btConvexHullComputer.h>

#include <numeric>

#include "core/log.h"
#include "engine/physics/bullet/world.h"

namespace torvex {
namespace {

constexpr float kMargin = 0.02f;     // metres of skin around hulls
constexpr float kFastSpeed = 30;     // m/s: above it a body could pass a thin thing between two steps
constexpr float kLongestStep = 3;    // metres: what the game moves further in a step has jumped
// About 32 degrees: faces that are turned further from each other keep separate normals.
constexpr float kSharpEdge = 0.85f;  // cosine between faces that no wheel shall feel as one

// One shared shape stands for "none", because a btRigidBody needs a shape. SetMass recognises it
// by its address, so there must be just one.
btEmptyShape& NoShape() {
    static btEmptyShape shape;
    return shape;
}

// Reads the positions in place, stepping over the other vertex data. The mesh must have vertices;
// MeshCollider::Build turns away a mesh without triangles before it gets here. The two zeros ask
// for a hull that isn't shrunk.
std::vector<Vector3> HullOf(const MeshData& mesh) {
    btConvexHullComputer hull;
    hull.compute(&mesh.vertices.data()->position.x, sizeof(MeshData::Vertex),
                 static_cast<int>(mesh.vertices.size()), 0, 0);
    std::vector<Vector3> corners;
    for (int i = 0; i < hull.vertices.size(); ++i) corners.push_back(FromBullet(hull.vertices[i]));
    return corners;
}

std::unique_ptr<btConvexHullShape> MakeHull(const std::vector<Vector3>& corners) {
    auto hull = std::make_unique<btConvexHullShape>();
    // With false the bounds aren't worked out again for each corner; recalcLocalAabb does it once
    // for all.
    for (const Vector3& corner : corners) hull->addPoint(ToBullet(corner), false);
    hull->recalcLocalAabb();
    hull->setMargin(kMargin);
    return hull;
}

// For each vertex the number of its place; those of one place share it.
std::vector<size_t> PlacesOf(const std::vector<MeshData::Vertex>& vertices) {
    std::vector<size_t> order(vertices.size()), places(vertices.size());
    std::iota(order.begin(), order.end(), size_t{0});
    const auto key = [&](size_t vertex) {
        const Vector3& place = vertices[vertex].position;
        return std::tie(place.x, place.y, place.z);
    };
    std::ranges::sort(order, {}, key);
    // After sorting, equal positions are neighbours and the number rises only where the position
    // changes. For positions A, B, A with A before B the result is 0, 1, 0. The first in order
    // keeps the 0 that the list was filled with. Positions must match exactly to share a place.
    for (size_t i = 1, count = 0; i < order.size(); ++i) {
        if (key(order[i]) != key(order[i - 1])) ++count;
        places[order[i]] = count;
    }
    return places;
}

// Three for each triangle. Faces that meet in a corner share its normal unless the edge between them is sharp.
std::vector<Vector3> SmoothNormals(const MeshData& mesh) {
    struct Face {
        Vector3 normal;  // as long as twice the area
        Vector3 direction;
    };
    const std::vector<size_t> places = PlacesOf(mesh.vertices);
    std::vector<Face> faces;
    std::vector<size_t> placeOfCorner, ends(mesh.vertices.size() + 1);
    for (const MeshData::Part& part : mesh.parts)
        for (size_t i = 0; i + 2 < part.indices.size(); i += 3) {
            const uint32_t* indices = &part.indices[i];
            const Vector3 &a = mesh.vertices[indices[0]].position, &b = mesh.vertices[indices[1]].position,
                          &c = mesh.vertices[indices[2]].position;
            const Vector3 normal = Cross(b - a, c - a);
            faces.push_back({normal, Normalised(normal)});
            for (int k = 0; k < 3; ++k) {
                placeOfCorner.push_back(places[indices[k]]);
                // Counts the corners of a place one slot further on, so that the running sum turns
                // the counts into the start of each place.
                ++ends[placeOfCorner.back() + 1];
            }
        }

    // The corners at each place lie side by side, in the order of their triangles.
    std::partial_sum(ends.begin(), ends.end(), ends.begin());
    std::vector<size_t> cornersByPlace(placeOfCorner.size());
    // Each start moves on as its place fills and ends up as the end of that place. Corners at
    // places 0, 1, 0 give starts 0, 2 and then ends 2, 3, with the corners in the order 0, 2, 1.
    // Slots without a place of their own hold the total and yield empty ranges.
    for (size_t corner = 0; corner < placeOfCorner.size(); ++corner)
        cornersByPlace[ends[placeOfCorner[corner]]++] = corner;

    std::vector<Vector3> normals(placeOfCorner.size());
    size_t start = 0;
    for (const size_t end : ends) {
        const std::span here(cornersByPlace.begin() + static_cast<std::ptrdiff_t>(start), end - start);
        // Each corner compares the others with its own face, so corners at one place can get
        // different normals across a sharp edge. Three corners were added per face, hence the
        // division by 3. Summing the unnormalised normals lets large faces weigh more.
        for (const size_t own : here) {
            Vector3 sum{0};
            for (const size_t other : here)
                if (Dot(faces[own / 3].direction, faces[other / 3].direction) > kSharpEdge)
                    sum += faces[other / 3].normal;
            normals[own] = Normalised(sum);
        }
        start = end;
    }
    return normals;
}

}  // namespace

// ---------------------------------------------------------------- colliders

void ColliderState::Build() {
    // The shape points into the mesh data without owning it, so it goes first. A collider that
    // refuses leaves the shape empty, and SetShape then passes over it.
    shape.reset();
    mesh.reset();
    corners.clear();
    smoothNormals.clear();
    partStarts.clear();
    offset = {};
    collider.Build(*this);
    if (shape) shape->setUserPointer(this);
}

void ColliderState::Refuse(const std::string& reason) {
    LogError(collider.Path() + ": " + reason + ". Nothing touches it.");
}

// A mirrored scale must not give a negative size, but it does move the centre to the other side:
// size 2, centre 1 and scale -1.5 give a half of 1.5 and a centre at -1.5.
void BoxCollider::Build(ColliderState& state) const {
    const Vector3 half = glm::abs(m_size * state.standing.scale) * 0.5f;
    if (!(std::min({half.x, half.y, half.z}) > 0)) return state.Refuse("a box needs a size above 0");
    state.shape = std::make_unique<btBoxShape>(ToBullet(half));
    state.offset.position = m_centre * state.standing.scale;
    // These corners already contain the offset, unlike the shape itself. SetShape uses them to
    // turn a lone box into a hull.
    for (const float x : {-half.x, half.x})
        for (const float y : {-half.y, half.y})
            for (const float z : {-half.z, half.z})
                state.corners.push_back(state.offset.position + Vector3(x, y, z));
}

void CapsuleCollider::Build(ColliderState& state) const {
    const Vector3 scale = glm::abs(state.standing.scale);
    const float radius = m_radius * std::max(scale.x, scale.z);
    if (!(radius > 0)) return state.Refuse("a capsule needs a radius above 0");
    // Bullet wants the distance between the centres of the two round ends, while m_height covers
    // the whole capsule: height 2 and radius 0.5 leave 1. When nothing is left, a ball takes its
    // place.
    const float straight = m_height * scale.y - 2 * radius;
    if (straight > 0)
        state.shape = std::make_unique<btCapsuleShape>(radius, straight);
    else
        state.shape = std::make_unique<btSphereShape>(radius);
    state.offset.position = m_centre * state.standing.scale;
}

void MeshCollider::Build(ColliderState& state) const {
    if (m_mesh.Name().empty() && !m_mesh) return state.Refuse("no mesh is set");
    if (!m_mesh || m_mesh->data.Triangles() == 0)
        return state.Refuse("the mesh \"" + m_mesh.Name() + "\" has no triangles");

    const MeshData& data = m_mesh->data;
    const Vector3 scale = state.standing.scale;
    // Bullet's triangle mesh shape is for things that stand still, so a collider of a body becomes
    // a convex hull and hollows in the mesh are filled.
    if (state.body) {
        for (const Vector3& corner : HullOf(data)) state.corners.push_back(corner * scale);
        state.shape = MakeHull(state.corners);
        return;
    }
    auto triangles = std::make_unique<btTriangleIndexVertexArray>();
    size_t normals = 0;
    for (const MeshData::Part& part : data.parts) {
        // Parts too small for a triangle are left out of both lists, so that Bullet's part numbers
        // match partStarts. Parts of 6, 2 and 9 indices give the starts 0 and 6. SmoothNormals
        // also drops leftover indices, which keeps the counts equal.
        if (part.indices.size() < 3) continue;
        btIndexedMesh indexed;
        indexed.m_numTriangles = static_cast<int>(part.indices.size() / 3);
        // Bullet keeps these pointers and copies nothing, so the mesh's data must stay in place as
        // long as the shape is used.
        indexed.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(part.indices.data());
        indexed.m_triangleIndexStride = 3 * sizeof(uint32_t);
        indexed.m_numVertices = static_cast<int>(data.vertices.size());
        indexed.m_vertexBase = reinterpret_cast<const unsigned char*>(&data.vertices.data()->position);
        indexed.m_vertexStride = sizeof(MeshData::Vertex);
        triangles->addIndexedMesh(indexed, PHY_INTEGER);
        state.partStarts.push_back(normals);
        normals += part.indices.size() / 3 * 3;
    }
    // Must come before the shape is made, since its search tree is built from the scaled
    // triangles.
    triangles->setScaling(ToBullet(scale));
    auto shape = std::make_unique<btBvhTriangleMeshShape>(triangles.get(), true);
    shape->setMargin(0);
    state.smoothNormals = SmoothNormals(data);
    state.shape = std::move(shape);
    state.mesh = std::move(triangles);
}

// ---------------------------------------------------------------- bodies

BodyState::BodyState(Rigidbody& owner)
    : rigidbody(owner), bullet(btRigidBody::btRigidBodyConstructionInfo(1, nullptr, &NoShape())) {
    bullet.setUserPointer(this);
    bullet.setUserIndex(1);
}

Vector3 BodyState::CentreOfMass() const { return rigidbody.m_centreOfMass * rigidbody.GetNode()->Scale(); }

void BodyState::Place(const Pose& node) {
    const btTransform pose = ToBullet(Pose{node.Point(CentreOfMass()), node.rotation});
    // Measured before the new pose is set, as it needs the old one.
    const bool isStep = pose.getOrigin().distance(bullet.getWorldTransform().getOrigin()) < kLongestStep;
    isShownBetween = false;
    bullet.setWorldTransform(pose);
    if (rigidbody.m_isKinematic && bullet.getBroadphaseHandle() && isStep)
        return;  // the library finds its speed from where it stood before
    // For a jump the earlier pose is overwritten too; otherwise Bullet would turn the distance
    // into a huge speed for a kinematic body. The speed of a dynamic body isn't touched.
    bullet.setCenterOfMassTransform(pose);
    bullet.setInterpolationWorldTransform(pose);
    bullet.activate();
    for (const WheelContact& wheel : wheels) wheel.wheel->Stop();
}

Pose BodyState::NodePose() const {
    Pose pose = FromBullet(bullet.getCenterOfMassTransform());
    // Undoes the shift in Place: Bullet's origin is the centre of mass, not the node.
    pose.position -= pose.rotation * CentreOfMass();
    return pose;
}

void BodyState::MoveNode(const Pose& pose) {
    Node& node = *rigidbody.GetNode();
    if (node.Parent())
        node.SetWorldPose(pose);
    else
        node.SetLocalPose(pose);
    // Read after the move, so that it includes the change made here.
    placeVersion = node.TransformVersion();
}

// A single hull takes its place in the body into itself, a single ball amid the body lends its own shape. All else
// needs a shape of shapes.
void BodyState::SetShape() {
    const Vector3 centre = CentreOfMass();
    std::vector<const ColliderState*> shaped;
    for (const ColliderState* solid : solids)
        if (solid->shape) shaped.push_back(solid);
    const ColliderState* only = shaped.size() == 1 ? shaped[0] : nullptr;

    btCollisionShape* used = &NoShape();
    // Until setCollisionShape below, the Bullet body may still point at the shape freed here, so
    // nothing may use it in between.
    shape.reset();
    if (only && !only->corners.empty()) {
        std::vector<Vector3> corners = only->corners;
        for (Vector3& corner : corners) corner = only->standing.pose.Point(corner) - centre;
        shape = MakeHull(corners);
    } else if (only && only->standing.pose * only->offset == Pose{centre}) {
        // Fits only without any shift or turn from the centre of mass. The collider still owns the
        // shape, as it does those in a compound, so SetShape must run again after a collider is
        // rebuilt.
        used = only->shape.get();
    } else if (!shaped.empty()) {
        auto all = std::make_unique<btCompoundShape>();
        for (const ColliderState* solid : shaped) {
            Pose pose = solid->standing.pose * solid->offset;
            pose.position -= centre;
            all->addChildShape(ToBullet(pose), solid->shape.get());
        }
        shape = std::move(all);
    }
    bullet.setCollisionShape(shape ? shape.get() : used);
    // A body has one friction and one restitution; the first collider with a shape decides them.
    if (!shaped.empty()) {
        bullet.setFriction(shaped[0]->collider.m_friction);
        bullet.setRestitution(shaped[0]->collider.m_restitution);
    }
}

// Needs SetShape first, because inertia and the size for fast motion are taken from the current
// shape.
void BodyState::SetMass() {
    btCollisionShape& used = *bullet.getCollisionShape();
    const bool hasShape = &used != &NoShape();
    const float mass = rigidbody.m_isKinematic ? 0 : rigidbody.m_mass;
    const Vector3 square = rigidbody.m_inertiaSize * rigidbody.m_inertiaSize;
    // The inertia of a solid box: mass 1200 and size (2, 1, 4) give (1700, 2000, 500).
    btVector3 inertia =
        ToBullet(Vector3(square.y + square.z, square.x + square.z, square.x + square.y) * (mass / 12));
    if (square == Vector3(0)) {
        // Stands in when there is neither a size nor a shape; an inertia of 0 would keep a dynamic
        // body from turning.
        inertia.setValue(mass, mass, mass);
        if (hasShape) used.calculateLocalInertia(mass, inertia);
    }
    bullet.setMassProps(mass, inertia);
    bullet.updateInertiaTensor();

    // Read after setMassProps, which marks a body of mass 0 as static; a kinematic one must not
    // keep that flag.
    int flags = bullet.getCollisionFlags() &
                ~(btCollisionObject::CF_KINEMATIC_OBJECT | btCollisionObject::CF_STATIC_OBJECT);
    if (rigidbody.m_isKinematic) flags |= btCollisionObject::CF_KINEMATIC_OBJECT;
    bullet.setCollisionFlags(flags);
    bullet.setFlags(rigidbody.m_useGravity ? 0 : BT_DISABLE_WORLD_GRAVITY);
    // The flag only stops the world from handing out its gravity; what the body already has must
    // be cleared.
    if (!rigidbody.m_useGravity) bullet.setGravity(btVector3(0, 0, 0));
    const bool isAlwaysAwake = rigidbody.m_isKinematic || !wheels.empty();
    // Forced, because the ordinary setter can't leave DISABLE_DEACTIVATION, and a body that loses
    // its wheels must be able to sleep again.
    bullet.forceActivationState(isAlwaysAwake ? DISABLE_DEACTIVATION : ACTIVE_TAG);

    btVector3 low(0, 0, 0), high(0, 0, 0);
    if (hasShape) used.getAabb(btTransform::getIdentity(), low, high);
    const btVector3 half = (high - low) / 2;
    // Bullet compares this with the distance moved in one step, and 0 turns the check off. A step
    // of 0.02 s would give 0.6 m.
    bullet.setCcdMotionThreshold(hasShape ? kFastSpeed * Clock::kFixedStep : 0);
    // Half of the smallest half size keeps the swept ball well inside the bounds: for 2 by 1 by 4
    // metres it is 0.25.
    bullet.setCcdSweptSphereRadius(0.5f * half[half.minAxis()]);
}

}  // namespace torvex
