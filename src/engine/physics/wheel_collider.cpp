#include "engine/physics/wheel_collider.h"

#include "engine/object/layers.h"
#include "engine/physics/bullet/ground.h"

namespace torvex {
namespace {

constexpr int kSubsteps = 8;
constexpr float kSlowSpeed = 1.0f;  // m/s: below it slip is measured as if the wheel rolled this fast
constexpr float kHoldSpeed = 2.0f;  // m/s: below it the tyre increasingly sticks instead of slipping
constexpr float kTyreLoadLimit =
    3.0f;  // times the load at rest: a hard landing must not throw the car sideways
constexpr float kSteepestGround = 0.3f;  // up · normal

float SmoothStep(float t) { return t * t * (3 - 2 * t); }

float SlipRatio(float treadSpeed, float roadSpeed) {
    return (treadSpeed - roadSpeed) / std::max({std::abs(treadSpeed), std::abs(roadSpeed), kSlowSpeed});
}

glm::mat3 FromBullet(const btMatrix3x3& m) {
    return {torvex::FromBullet(m.getColumn(0)), torvex::FromBullet(m.getColumn(1)),
            torvex::FromBullet(m.getColumn(2))};
}

}  // namespace

DESCRIBE_VALUE(FrictionCurve) {
    FIELDS(extremumSlip, extremumValue, asymptoteSlip, asymptoteValue, stiffness);
}
DESCRIBE(WheelCollider, Component) {
    FIELDS(radius, mass, suspensionDistance, targetPosition, spring, damper, dampingRate, forceHeight,
           forwardFriction, sidewaysFriction);
}

void WheelCollider::OnEnable() { PhysicsWorld::Get().Add(*this); }
void WheelCollider::OnDisable() {
    PhysicsWorld::Get().Remove(*this);
    Stop();
}

void WheelCollider::Stop() {
    m_spin = 0;
    m_hit = {};
}

// The springs of a body that the game moves rest.
Vector3 WheelCollider::Hub() const {
    const Ref<Rigidbody> body = FindInParents<Rigidbody>();
    const float compression =
        body && body->IsKinematic() ? suspensionDistance * targetPosition : m_compression;
    return GetNode()->Position() - GetNode()->Up() * (suspensionDistance - compression);
}

float FrictionCurve::Grip(float slip) const {
    slip = std::abs(slip);
    float value = asymptoteValue;
    if (slip < extremumSlip) {
        const float t = slip / extremumSlip;
        value = extremumValue * t * (1.5f - 0.5f * t * t);
    } else if (slip < asymptoteSlip) {
        const float t = (slip - extremumSlip) / (asymptoteSlip - extremumSlip);
        value = extremumValue + (asymptoteValue - extremumValue) * SmoothStep(t);
    }
    return value * stiffness;
}

// ---------------------------------------------------------------- all wheels of a body

void BodyState::FollowWheels() {
    const Vector3 centre = CentreOfMass();
    for (WheelContact& contact : wheels) {
        const Standing standing = Standing::Of(*contact.wheel->GetNode(), rigidbody.GetNode().Get());
        const Vector3 mount = standing.pose.position - centre;
        if (mount != contact.mount) hasNewWheels = true;
        contact.mount = mount;
        contact.layers = Layers::CollisionMask(standing.layer);
    }
    if (std::exchange(hasNewWheels, false)) ShareLoad();
}

// The loads that carry the body at rest: they sum up to its mass, balance around its centre of mass and differ
// as little as possible, load = a + b x + c z.
void BodyState::ShareLoad() {
    glm::mat3 sums(0);
    for (const WheelContact& contact : wheels) {
        const Vector3 row(1, contact.mount.x, contact.mount.z);
        sums += glm::outerProduct(row, row);
    }
    const bool isEven = std::abs(glm::determinant(sums)) < 1e-6f;  // in a line, or fewer than three
    const Vector3 load = isEven ? Vector3(rigidbody.m_mass / static_cast<float>(wheels.size()), 0, 0)
                                : glm::inverse(sums) * Vector3(rigidbody.m_mass, 0, 0);
    for (WheelContact& contact : wheels)
        contact.sprungMass = std::max(0.0f, Dot(load, Vector3(1, contact.mount.x, contact.mount.z)));
}

// One ray for each wheel, along its suspension.
void BodyState::FindGround(btCollisionWorld& world, Ground& ground) {
    const Pose pose = torvex::FromBullet(bullet.getCenterOfMassTransform());
    const Vector3 right = pose.rotation * kRight, up = pose.rotation * kUp,
                  forward = pose.rotation * kForward;

    Vector3 low(std::numeric_limits<float>::max()), high = -low;
    uint32_t layers = 0;
    for (WheelContact& contact : wheels) {
        const WheelCollider& wheel = *contact.wheel;
        const Vector3 mount = pose.Point(contact.mount);
        contact.rayFrom = mount + up * (2 * wheel.radius);
        contact.rayTo = mount - up * (wheel.suspensionDistance + 1.5f * wheel.radius);
        low = glm::min(low, glm::min(contact.rayFrom, contact.rayTo));
        high = glm::max(high, glm::max(contact.rayFrom, contact.rayTo));
        layers |= contact.layers;
    }
    ground.Gather(world, *this, layers, low, high);

    for (WheelContact& contact : wheels) {
        WheelCollider& wheel = *contact.wheel;
        contact.isOnGround = false;
        wheel.m_hit.collider = nullptr;
        wheel.m_compression = 0;
        const Ground::Hit hit = ground.Below(contact.rayFrom, contact.rayTo);
        if (!hit.collider) continue;

        const Vector3 mount = pose.Point(contact.mount), normal = hit.normal, point = hit.point;
        contact.lean = Dot(up, normal);
        if (contact.lean < kSteepestGround) continue;

        // Let the disc of the wheel rest on the plane that the ray found: smooth over slopes, at no extra cost.
        const float angle = Radians(wheel.steerAngle);
        const Vector3 heading = forward * std::cos(angle) + right * std::sin(angle);
        const float tilt = Dot(Cross(up, heading), normal);
        const float reach = wheel.radius * std::sqrt(std::max(0.0f, 1 - tilt * tilt));
        const float extension = (Dot(mount - point, normal) - reach) / contact.lean;
        if (extension > wheel.suspensionDistance) continue;

        contact.isOnGround = true;
        wheel.m_compression = wheel.suspensionDistance - extension;
        wheel.m_hit.collider = hit.collider;
        wheel.m_hit.normal = normal;
        wheel.m_hit.point = mount - up * extension - normal * reach;
        contact.normal = normal;
        contact.forward = Normalised(heading - normal * Dot(heading, normal));
        contact.sideways = Cross(normal, contact.forward);
        contact.arm = wheel.m_hit.point - pose.position;
        contact.tyreArm = contact.arm + up * wheel.forceHeight;
    }
    ShareMass(&WheelContact::arm, &WheelContact::normal, &WheelContact::pushMass);
    ShareMass(&WheelContact::tyreArm, &WheelContact::forward, &WheelContact::forwardMass);
    ShareMass(&WheelContact::tyreArm, &WheelContact::sideways, &WheelContact::sidewaysMass);
}

// All wheels push at once. Each gets the mass that lets them stop the body together, but never turn it back: one
// over the speed that its contact would gain if every wheel pushed with one newton second.
void BodyState::ShareMass(Vector3 WheelContact::*arm, Vector3 WheelContact::*direction,
                          float WheelContact::*mass) {
    const glm::mat3 inverseInertia = FromBullet(bullet.getInvInertiaTensorWorld());
    for (WheelContact& contact : wheels) {
        if (!contact.isOnGround) continue;
        const Vector3 turn = inverseInertia * Cross(contact.*arm, contact.*direction);
        float gain = 0;
        for (const WheelContact& other : wheels)
            if (other.isOnGround)
                gain += std::abs(Dot(other.*direction, contact.*direction) * bullet.getInvMass() +
                                 Dot(Cross(other.*arm, other.*direction), turn));
        contact.*mass = 1 / gain;
    }
}

void BodyState::SolveWheels(float step) {
    const float h = step / kSubsteps;
    const float gravity = bullet.getGravity().length();
    const float inverseMass = bullet.getInvMass();
    const glm::mat3 inverseInertia = FromBullet(bullet.getInvInertiaTensorWorld());
    const Vector3 acceleration =
        torvex::FromBullet(bullet.getGravity() + bullet.getTotalForce() * bullet.getInvMass());
    const Vector3 turning = inverseInertia * torvex::FromBullet(bullet.getTotalTorque());
    Vector3 velocity = torvex::FromBullet(bullet.getLinearVelocity());
    Vector3 rotation = torvex::FromBullet(bullet.getAngularVelocity());
    for (const WheelContact& contact : wheels) contact.wheel->m_hit.force = 0;

    for (int i = 0; i < kSubsteps; ++i) {
        // Dampers work on the speed before gravity pulls, tyres on the speed after: a parked car stays where it is.
        const Vector3 lastVelocity = velocity, lastRotation = rotation;
        velocity += acceleration * h;
        rotation += turning * h;
        Vector3 push{0}, twist{0};

        for (const WheelContact& contact : wheels) {
            WheelCollider& wheel = *contact.wheel;
            const float spinMass = 0.5f * wheel.mass;  // the spinning disc, felt at its tread
            const float drive = wheel.motorTorque / wheel.radius * h;
            const float brake = wheel.brakeTorque / wheel.radius * h;
            float tread = wheel.m_spin * wheel.radius + drive / spinMass;
            tread /= 1 + wheel.dampingRate * h / (spinMass * wheel.radius * wheel.radius);

            if (!contact.isOnGround) {
                tread -= std::copysign(std::min(std::abs(tread), brake / spinMass), tread);
                wheel.m_spin = tread / wheel.radius;
                continue;
            }

            // Suspension: the rest load at the target position, spring and damper around it, a stop at the end.
            const float sinking = -Dot(lastVelocity + Cross(lastRotation, contact.arm), contact.normal);
            const float travel = sinking / contact.lean;
            const float rest = wheel.suspensionDistance * wheel.targetPosition;
            const float force = std::max(0.0f, contact.sprungMass * gravity + wheel.damper * travel +
                                                   wheel.spring * (wheel.m_compression - rest));
            float support = force * h;
            if (wheel.m_compression > wheel.suspensionDistance)
                support = std::max(support, sinking * contact.pushMass);
            wheel.m_compression += travel * h;
            wheel.m_hit.force += support / step;
            push += contact.normal * support;
            twist += Cross(contact.arm, contact.normal) * support;

            // Tyre: grip from the curves, but never more than stops the slip within this substep.
            const Vector3 sliding = velocity + Cross(rotation, contact.tyreArm);
            const float rolling = Dot(sliding, contact.forward), drifting = Dot(sliding, contact.sideways);
            const float pressure = std::min(force, kTyreLoadLimit * contact.sprungMass * gravity) * h;
            const float hold = std::max(0.0f, 1 - std::abs(rolling) / kHoldSpeed);
            const auto limit = [&](const FrictionCurve& curve, float slip) {
                const float grip = curve.Grip(slip);
                return (grip + (curve.Peak() - grip) * hold) * pressure;
            };

            wheel.m_hit.sidewaysSlip = std::atan2(drifting, std::max(std::abs(rolling), kSlowSpeed));
            const float sideways =
                -std::copysign(std::min(limit(wheel.sidewaysFriction, wheel.m_hit.sidewaysSlip),
                                        std::abs(drifting) * contact.sidewaysMass),
                               drifting);

            // A brake strong enough for wheel and tyre locks the wheel; a weaker one slows it.
            float slip = SlipRatio(0, rolling);
            float forward = -std::copysign(
                std::min(limit(wheel.forwardFriction, slip), std::abs(rolling) * contact.forwardMass),
                rolling);
            if (brake > 0 && brake >= std::abs(tread * spinMass - forward)) {
                tread = 0;
            } else {
                tread -= std::copysign(std::min(std::abs(tread), brake / spinMass), tread);
                slip = SlipRatio(tread, rolling);
                const float matching = (tread - rolling) / (1 / spinMass + 1 / contact.forwardMass);
                forward =
                    std::copysign(std::min(limit(wheel.forwardFriction, slip), std::abs(matching)), matching);
                tread -= forward / spinMass;
            }
            wheel.m_hit.forwardSlip = slip;
            wheel.m_spin = tread / wheel.radius;

            const Vector3 grip = contact.forward * forward + contact.sideways * sideways;
            push += grip;
            twist += Cross(contact.tyreArm, grip);
        }

        velocity += push * inverseMass;
        rotation += inverseInertia * twist;
    }

    // The world adds gravity and forces itself.
    bullet.setLinearVelocity(ToBullet(velocity - acceleration * step));
    bullet.setAngularVelocity(ToBullet(rotation - turning * step));
}

}  // namespace torvex
