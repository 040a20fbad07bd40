/*
 * Works out the view of each virtual camera and picks the one to show. Enabled cameras join a list
 * from which Best chooses; Update then composes the view and advances the noise. The damped place
 * and angles carry over between updates, so a second Update in one frame would move them further.
 * A MixingCamera updates its child cameras itself, which is why they stay off the list.
 */
#include "engine/camera/virtual_camera.h"

#include "core/motion.h"
#include "engine/app/clock.h"
#include "engine/object/layers.h"
#include "engine/physics/physics.h"

namespace torvex {
namespace {

std::vector<Ref<VirtualCamera>> g_active;  // in the order in which they were switched on

// The share of a gap that closes in this frame.
float Closing(float damping) {
    constexpr float kHundredth = -4.605f;
    // After damping seconds a hundredth of the gap is left, whatever the frame rate. With a
    // damping of 1 and a step of 0.02, about 0.088 of it closes in a frame.
    return damping > 0 ? 1 - std::exp(kHundredth * Clock::Step() / damping) : 1;
}

}  // namespace

DESCRIBE(VirtualCamera, Component) {
    FIELDS(m_priority, m_blendIn, m_fieldOfView, m_roll, m_follow, m_followOffset, m_orbit, m_course,
           m_damping, m_yawDamping, m_pitchDamping, m_lookAt, m_trackedObjectOffset, m_obstacles, m_clearance,
           m_noise, m_noiseAmplitude, m_noiseFrequency, m_impulseGain);
    FIELDS(m_path, m_pathPosition, m_cameraDistance, m_screenY);
}
DESCRIBE(MixingCamera, VirtualCamera) { FIELDS(m_weights); }
DESCRIBE(CameraPath, Component) { FIELDS(m_waypoints, m_isLooped); }

void VirtualCamera::OnEnable() {
    m_isFresh = true;
    const Ref<Node> parent = GetNode()->Parent();
    if (!parent || !parent->Find<MixingCamera>()) g_active.push_back(this);
}
void VirtualCamera::OnDisable() { std::erase(g_active, Ref(this)); }

Ref<VirtualCamera> VirtualCamera::Best() {
    Ref<VirtualCamera> best;
    for (const Ref<VirtualCamera>& camera : g_active)
        if (camera && (!best || camera->m_priority >= best->m_priority)) best = camera;
    return best;
}

const CameraView& VirtualCamera::Update() {
    m_view = Compose();
    // Cleared only now, as Compose uses it to jump to the target instead of gliding there.
    m_isFresh = false;
    // Summed up step by step, so a change of frequency alters the pace without a jump in the
    // noise.
    m_noiseTime += Clock::Step() * m_noiseFrequency;
    return m_view;
}

CameraView VirtualCamera::Compose() {
    Pose pose = m_path                 ? m_path->At(m_pathPosition)
                : !m_follow            ? GetNode()->WorldPose()
                : m_cameraDistance > 0 ? FrameTarget()
                                       : FollowTarget();
    if (m_lookAt) {
        const Vector3 target = m_lookAt->Position() + m_lookAt->Rotation() * m_trackedObjectOffset;
        // Moves the eye, so it must come before the rotation is worked out.
        KeepClear(pose.position, target);
        pose.rotation = LookRotation(target - pose.position);
    }
    // The node gets the pose without the roll. FrameTarget reads its rotation back in the next
    // frame, and the roll would add up.
    if (m_follow || m_path) GetNode()->SetWorldPose(pose);
    return {{pose.position, pose.rotation * AngleAxis(m_roll, kForward)}, m_fieldOfView};
}

Pose VirtualCamera::FrameTarget() const {
    const Quaternion rotation = GetNode()->Rotation();
    // At distance 10 and a field of view of 60 degrees the picture is 11.55 high. An m_screenY of
    // 0.75 raises the eye by 2.89, so the target appears a quarter of the picture below the
    // middle.
    const float pictureHeight = 2 * m_cameraDistance * std::tan(Radians(m_fieldOfView / 2));
    return {
        m_follow->Position() + rotation * Vector3(0, (m_screenY - 0.5f) * pictureHeight, -m_cameraDistance),
        rotation};
}

Pose VirtualCamera::FollowTarget() {
    constexpr float kSlow = 3, kFast = 10;  // m/s: a target that hardly moves has no course
    const Vector3 target = m_follow->Position(), ahead = m_follow->Forward();
    // In a fresh frame the last target is out of date, so the movement is used only after that.
    const Vector3 moved = target - std::exchange(m_lastTarget, target);
    float yaw = Heading(ahead);
    if (!m_isFresh && m_course > 0 && Clock::Step() > 0) {
        const float speed = Length(moved * Vector3(1, 0, 1)) / Clock::Step();
        const float course = MathUtils::EnsureAngleWithin180Degrees(Heading(moved), yaw);
        yaw = Lerp(yaw, course, m_course * Fraction(speed, kSlow, kFast));
    }
    // Rounding may push ahead.y just past 1, where asin gives no number.
    const float pitch = -Degrees(std::asin(std::clamp(ahead.y, -1.0f, 1.0f)));
    if (m_isFresh) {
        m_place = target;
        m_yaw = yaw;
        m_pitch = pitch;
    }
    // Brought near the new angle first, or the Lerp from 350 to 10 degrees would swing the long
    // way round.
    m_yaw = MathUtils::EnsureAngleWithin180Degrees(m_yaw, yaw);
    m_yaw = Lerp(m_yaw, yaw, Closing(m_yawDamping));
    m_pitch = Lerp(m_pitch, pitch, Closing(m_pitchDamping));
    const Quaternion frame = FromEuler({m_pitch, m_yaw, 0});
    const Vector3 closing(Closing(m_damping.x), Closing(m_damping.y), Closing(m_damping.z));
    // The gap is turned into the camera's frame and back, so that the three dampings act sideways,
    // upwards and along the view, not along the world's axes.
    m_place += frame * (glm::conjugate(frame) * (target - m_place) * closing);
    // The orbit comes after the damping, so a change of it shows at once.
    return {m_place + frame * (AngleAxis(m_orbit, kUp) * m_followOffset), frame * AngleAxis(m_orbit, kUp)};
}

// Ground or a wall between the two brings the eye nearer; over flat ground it stays above it.
void VirtualCamera::KeepClear(Vector3& eye, const Vector3& target) const {
    if (m_obstacles.empty()) return;
    constexpr float kAbove = 3;  // metres
    uint32_t mask = 0;
    for (const std::string& layer : m_obstacles) mask |= Layers::Mask({layer});
    const Vector3 sight = eye - target;
    const float distance = Length(sight);
    // The ray reaches past the eye by the clearance, to notice a wall just behind it. With
    // distance 5, clearance 0.5 and a hit at 5.2 the eye moves to 4.7.
    if (const RayHit hit = Physics::RayCast(target, Normalised(sight), distance + m_clearance, mask))
        eye = target + Normalised(sight) * std::max(hit.distance - m_clearance, 0.0f);
    // Starts above the eye, so that ground is found even when the eye has sunk a little below it.
    if (const RayHit ground = Physics::RayCast(eye + kUp * kAbove, -kUp, kAbove + m_clearance, mask))
        eye.y = std::max(eye.y, ground.point.y + m_clearance);
}

Pose VirtualCamera::Shake() const {
    const Pose noise = m_noiseAmplitude > 0 ? m_noise.At(m_noiseTime, m_noiseAmplitude) : Pose();
    return m_impulseGain > 0 ? noise * CameraImpulse::CombinedOffset(m_impulseGain) : noise;
}

// Children without a camera are skipped, so a weight's index counts cameras, not children.
std::vector<Ref<VirtualCamera>> MixingCamera::ChildCameras() const {
    std::vector<Ref<VirtualCamera>> cameras;
    for (const Ref<Node>& child : GetNode()->Children())
        if (const Ref<VirtualCamera> camera = child->Find<VirtualCamera>()) cameras.push_back(camera);
    return cameras;
}

CameraView MixingCamera::Compose() {
    const std::vector<Ref<VirtualCamera>> cameras = ChildCameras();
    CameraView mix{GetNode()->WorldPose(), m_fieldOfView};
    float sum = 0;
    for (size_t i = 0; i < std::min(cameras.size(), m_weights.size()); ++i) {
        // Updated even at weight 0, so that its damping keeps up until it is mixed in.
        const CameraView& view = cameras[i]->Update();
        if (m_weights[i] <= 0) continue;
        sum += m_weights[i];
        // A running average: weights 1, 1 and 2 give shares of 1, 1/2 and 1/2. The first share is
        // always 1 and replaces the node's own view.
        const float share = m_weights[i] / sum;
        mix = {{Lerp(mix.pose.position, view.pose.position, share),
                glm::slerp(mix.pose.rotation, view.pose.rotation, share)},
               Lerp(mix.fieldOfView, view.fieldOfView, share)};
    }
    return mix;
}

void CameraPath::OnCreate() {
    std::vector<SplinePoint> points;
    for (const Vector3& waypoint : m_waypoints) points.push_back({waypoint});
    m_spline = Spline(std::move(points), m_isLooped);
}

Pose CameraPath::At(float position) const {
    // Without a segment to travel along, the camera stays at the first waypoint, or at the node if
    // there is none.
    if (m_spline.Segments() == 0)
        return GetNode()->WorldPose() * Pose{m_waypoints.empty() ? Vector3(0) : m_waypoints.front()};
    // Positions count segments. On a loop of 4, position 5 gives 1.25 and wraps to 0.25; an open
    // path stops at its end.
    const float share = position / static_cast<float>(m_spline.Segments());
    const Spline::Frame frame = m_spline.At(m_isLooped ? share - std::floor(share) : Clamp01(share));
    return GetNode()->WorldPose() * Pose{frame.position, frame.Rotation()};
}

}  // namespace torvex
