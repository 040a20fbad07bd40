// The wheels that are seen follow those that drive, and the body sways on them.
#include "core/motion.h"
#include "core/noise.h"
#include "game/car_body/car_physics.h"
#include "game/car_body/car_visuals.h"

namespace torvex::game {
namespace {

constexpr float kStartlineSpinFrom = 0.1f, kStartlineSpinSpeed = 1000;  // degrees a second
constexpr float kSpokesFadeFrom = 0.1f;                                 // of the full blur

// These tests rest on the order in CarWheel: 0 and 1 are in front, even places on the left.
// UpdateAxleBlur also takes the right wheel as left + 1.
bool IsFront(size_t wheel) { return wheel < CarWheel::RearLeft; }
bool IsLeft(size_t wheel) { return wheel % 2 == 0; }
float SteerAngleOf(size_t wheel, float left, float right) {
    return !IsFront(wheel) ? 0 : IsLeft(wheel) ? left : right;
}

// From the car's axes to a wheel's, whose x points outwards. Degrees; it rolls forwards with a positive turn.
Quaternion WheelRotation(size_t wheel, float steerAngle, float turn) {
    // The rightmost factor acts first: a left wheel is turned round, then rolls about the car's x,
    // then steers. Rolling after the half turn lets one positive turn carry both sides forwards.
    return AngleAxis(steerAngle, kUp) * AngleAxis(turn, kRight) * AngleAxis(IsLeft(wheel) ? 180 : 0, kUp);
}

// Where a wheel is after a while at that many degrees a second.
float TurnByNow(float speed) { return static_cast<float>(std::fmod(speed * Clock::Time(), 360.0)); }

}  // namespace

static void UpdateCaliper(CarVisuals& car, size_t wheel, float left, float right) {
    if (const Ref<MeshRenderer>& caliper = car.BrakeCaliperMeshRenderers[wheel])
        caliper->GetNode()->SetRotation(car.GetNode()->Rotation() *
                                        WheelRotation(wheel, SteerAngleOf(wheel, left, right), 0));
}

// For a car with colliders. A wheel starts at its hub, is raised for its visual radius, shaken by
// the ground, kept under its limit and then turned.
void CarVisuals::UpdateVisualWheels(const CarContact& contact,
                                    const std::vector<Ref<WheelCollider>>& colliders, float visualSteerAngleL,
                                    float visualSteerAngleR, float frontWheelSpeedMPH,
                                    float rearWheelSpeedMPH, float startlineWheelSpeedNormalised) {
    const float scale = GetNode()->Scale().y;
    const Vector3 up = GetNode()->Up() * scale;  // as long as a metre of a car that is shown smaller
    // Nothing loads the springs of a car that a stage or a film holds; it is shown as it would rest on them.
    const bool isHeld = CarPhysics && CarPhysics->RigidBody && CarPhysics->RigidBody->IsKinematic();
    for (size_t i = 0; i < std::min(colliders.size(), CarWheel::Count); ++i) {
        if (!colliders[i] || !WheelMeshes[i]) continue;
        const WheelCollider& collider = *colliders[i];
        const Node& mount = *collider.GetNode();
        // 0.2 m of travel and a targetPosition of 0.5 put a held hub 0.1 m below its mount, times
        // the car's scale.
        Vector3 position =
            isHeld ? mount.Position() - up * (collider.suspensionDistance * (1 - collider.targetPosition))
                   : collider.Hub();
        // A wheel that looks larger than it drives needs a higher hub, or its tyre would sink into
        // the ground.
        position += up * (WheelRadiusOffset + (IsFront(i) ? FrontWheelRadiusOffset : 0));

        const CarContact::WheelHitInfo& ground = contact.WheelHitInfos()[i];
        if (ground.m_grounded && ground.m_floorMaterial->VisualWheelBobble > 0) {
            float& bobble = WheelBobble[i];
            // Closes 1/30 of the gap in a step of 1/60 s, so a new floor doesn't jolt the wheel.
            // Off such floors the value stays as it was.
            bobble = Lerp(bobble, ground.m_floorMaterial->VisualWheelBobble, Clamp01(2 * Clock::Step()));
            const Vector3& v = contact.Velocity();
            position = CalculateBobble(position, up, bobble, v.x * v.x + v.z * v.z);
        }
        const float limit = IsFront(i) ? MaxWheelCompressionFront : MaxWheelCompressionRear;
        // Comes last so that neither offsets nor bobble lift the hub past the limit. With a limit
        // of 0.05 m, a hub 0.08 m above its mount goes down by 0.03 m; the default, infinity,
        // moves nothing.
        position -= up * std::max(mount.WorldPose().ToLocal(position).y / scale - limit, 0.0f);

        // Revolutions a minute times 360 / 60 are degrees a second.
        float turn = m_wheelTurns[i] =
            std::fmod(m_wheelTurns[i] + collider.Rpm() * 6 * Clock::Step(), 360.0f);
        // Added to the local copy alone, so m_wheelTurns keeps the collider's roll and the wheel
        // goes on from there afterwards.
        if (!IsFront(i) && startlineWheelSpeedNormalised > kStartlineSpinFrom)
            turn += TurnByNow(kStartlineSpinSpeed);
        const float steerAngle = SteerAngleOf(i, visualSteerAngleL, visualSteerAngleR);
        WheelMeshes[i]->SetWorldPose({position, mount.Rotation() * WheelRotation(i, steerAngle, turn)});
        UpdateCaliper(*this, i, visualSteerAngleL, visualSteerAngleR);
    }
    UpdateWheelBlur(frontWheelSpeedMPH, rearWheelSpeedMPH, startlineWheelSpeedNormalised);
}

void CarVisuals::UpdateVisualWheels(float frontAxleExtension, float rearAxleExtension,
                                    float visualSteerAngleL, float visualSteerAngleR,
                                    float frontWheelSpeedMPH, float rearWheelSpeedMPH, float frontWheelsRps,
                                    float rearWheelsRps, float startlineWheelSpeedNormalised) {
    const Quaternion body = VisualBodyTransform->Rotation();
    for (size_t i = 0; i < CarWheel::Count; ++i) {
        if (!WheelMeshes[i]) continue;
        Node& wheel = *WheelMeshes[i];
        const Vector3& offset = IsFront(i) ? Variant->FrontWheelOffsets : Variant->RearWheelOffsets;
        // The offset's x is mirrored for a left wheel. Height is left at 0 because the axle's
        // extension replaces it below.
        wheel.SetPosition(GetNode()->Position() +
                          body *
                              (Vector3(IsLeft(i) ? -offset.x : offset.x, 0, offset.z) * GetNode()->Scale()));
        const Vector3 local = wheel.LocalPosition();
        wheel.SetLocalPosition({local.x, IsFront(i) ? frontAxleExtension : rearAxleExtension, local.z});
        // Taken from the clock, not summed in m_wheelTurns: 2 turns a second at 10.25 s are 7380
        // degrees, which leaves 180.
        const float turn = TurnByNow((IsFront(i) ? frontWheelsRps : rearWheelsRps) * 360);
        wheel.SetRotation(body *
                          WheelRotation(i, SteerAngleOf(i, visualSteerAngleL, visualSteerAngleR), turn));
        UpdateCaliper(*this, i, visualSteerAngleL, visualSteerAngleR);
    }
    UpdateWheelBlur(frontWheelSpeedMPH, rearWheelSpeedMPH, startlineWheelSpeedNormalised);
}

// Fine grain, a kick now and then, and a swell over both.
Vector3 CarWheelLooks::CalculateBobble(const Vector3& position, const Vector3& up, float amount,
                                       float speedSquared) {
    const auto noise = [&](float frequency) {
        return PerlinNoise(position.x * frequency, position.z * frequency);
    };
    // Noise up to 0.7 gives no kick; 0.85 lies halfway to 1 and gives 1.
    const float kick = Fraction(noise(2), 0.7f, 1) * 2;
    // A squared speed of 75 lets a quarter of the shaking through, 300 or more all of it, and a
    // standing car none.
    return position + up * (noise(0.5f) * std::max(noise(7), kick) * amount * Clamp01(speedSquared / 300));
}

Vector3 CarWheelLooks::GetFloorPos(const WheelCollider& collider) {
    if (const GroundHit* ground = collider.Ground()) return ground->point;
    const Node& mount = *collider.GetNode();
    return mount.Position() - mount.Up() * (collider.suspensionDistance + collider.radius);
}

// ---------------------------------------------------------------- blur

static void UpdateTyreBlur(const CarVisuals& car, const Shared<Material>& tyre, float blur) {
    if (tyre) tyre->Set(car.WheelBlurPropertyID, blur);
}

// Sharp spokes fade out as blurred ones fade in.
static void UpdateAxleBlur(CarVisuals& car, size_t left, float blur) {
    for (const size_t wheel : {left, left + 1}) {
        if (const Ref<MeshRenderer>& sharp = car.WheelSpokeMeshRenderers[wheel])
            sharp->GetNode()->SetActive(blur < 1);
        car.WheelSpokeBlurredMeshRenderers[wheel]->GetNode()->SetActive(blur > 0);
    }
    const bool isFront = IsFront(left);
    if (const Shared<Material>& sharp =
            isFront ? car.FrontWheelSpokesMaterial : car.RearWheelSpokesMaterial) {
        sharp->Set(car.WheelSpokesOpacityPropertyID, 1 - blur);
        // Below a blur of 0.1 the sharp spokes stay in the opaque queue, though their opacity is
        // already slightly under 1.
        sharp->SetRenderQueue(blur >= kSpokesFadeFrom ? CarVisuals::AlphaWheelRenderQueue
                                                      : CarVisuals::OpaqueWheelRenderQueue);
    }
    if (const Shared<Material>& blurred =
            isFront ? car.FrontWheelSpokesBlurredMaterial : car.RearWheelSpokesBlurredMaterial)
        blurred->Set(car.WheelSpokesOpacityPropertyID, blur * car.MaxWheelBlurOpacity);
    UpdateTyreBlur(car, isFront ? car.FrontTyreMaterial : car.RearTyreMaterial, blur);
}

void CarVisuals::UpdateWheelBlur(float frontWheelSpeedMPH, float rearWheelSpeedMPH,
                                 float startlineWheelSpeedNormalised) {
    // The last amounts are left alone here, so a later call that gets through still finds the
    // difference and applies it.
    if (!MaterialsDuplicated || !WheelBlurEnabled) return;
    const float front = Clamp01(frontWheelSpeedMPH / MaxWheelBlurSpeed);
    const float rear =
        Clamp01(std::max(startlineWheelSpeedNormalised, rearWheelSpeedMPH / MaxWheelBlurSpeed));
    // Stores the new amount and compares the old, so materials and nodes are touched only on a
    // change. From MaxWheelBlurSpeed upwards the amount stays at 1.
    if (std::exchange(LastFrontWheelBlurAmount, front) != front)
        UpdateAxleBlur(*this, CarWheel::FrontLeft, front);
    if (std::exchange(LastRearWheelBlurAmount, rear) != rear) UpdateAxleBlur(*this, CarWheel::RearLeft, rear);
}

// ---------------------------------------------------------------- sway

// The body nods when the car pulls away or brakes, but not at speed; it leans out of bends at any speed.
void CarVisuals::UpdateBodyRoll(const Vector3& look, float speedMS, float carAngle) {
    const float step = Clock::Step(), mph = speedMS * MathUtils::MS2MPH;
    // The divisions below need a step above zero. The last speed and angle are kept, so the next
    // real step counts the whole change.
    if (step <= 0) return;
    // With the defaults this rises from 0 at rest to 1 at 10 mph and is back at 0 at 40, so 5 and
    // 25 mph both give a half.
    const float share = mph <= BodyPitchMaxForceSpeed
                            ? Fraction(mph, 0, BodyPitchMaxForceSpeed)
                            : Fraction(mph, BodyPitchMaxSpeed, BodyPitchMaxForceSpeed);
    // Gaining 0.05 m/s in 0.02 s gives -2.5 degrees with the default force of -1.
    const float pitch = std::clamp((speedMS - LastCarSpeedMS) / step * BodyPitchAccelForce,
                                   -BodyPitchAccelMax, BodyPitchDecelMax);
    // The old value stands second, so the damping is the share of it that is kept.
    SmoothedPitchForce = Lerp(pitch * std::sin(share * kPi / 2), SmoothedPitchForce,
                              GetTimeAdjustedFilterDamping(BodyPitchForceSmoothing));

    const float roll = std::clamp(Utils::ClampAngle(carAngle - LastCarAng) / step * BodyRollForce,
                                  -BodyRollMax, BodyRollMax);
    SmoothedRollForce = Lerp(roll, SmoothedRollForce, GetTimeAdjustedFilterDamping(BodyRollForceSmoothing));

    ApplyBodyRollTransform({look.z, 0, -look.x}, SmoothedPitchForce, SmoothedRollForce);
    LastCarSpeedMS = speedMS;
    LastCarAng = carAngle;
}

float CarSway::GetTimeAdjustedFilterDamping(float damping) {
    // A damping of 1 would divide by zero below; it keeps the old value for good, and 0 keeps none
    // of it.
    if (damping <= 0 || damping >= 1) return Clamp01(damping);
    // A time constant makes the smoothing last about as long at any frame rate. 0.95 becomes 0.317
    // s, which gives 0.95 again for a step of 1/60 s and 0.905 for 1/30 s.
    const float memory = damping / 60 / (1 - damping);  // seconds
    return memory / (memory + Clock::Step());
}

// A negative roll leans to the left. The body rises a little meanwhile, so that it stays off its tyres.
void CarVisuals::ApplyBodyRollTransform(const Vector3& pitchAxis, float pitch, float roll) {
    Node& body = *VisualBodyTransform;
    // The larger lift counts, not the sum: by default 3 degrees of pitch ask for 0.03 m and 10 of
    // roll for 0.05 m, so it is 0.05 m.
    const float lift = std::max(std::abs(pitch) * BodyPitchHeightScale, std::abs(roll) * BodyRollHeightScale);
    // Set from the default pose each time, so that leans don't add up from step to step.
    body.SetLocalPose({VisualBodyDefaultPosition + kUp * (WheelRadiusOffset + lift),
                       VisualBodyDefaultRotation * AngleAxis(roll, -kForward)});
    // The axis is given in the world's directions, so the pitch is multiplied on the left, after
    // the local pose has set the rotation it reads.
    if (const Vector3 axis = Normalised(pitchAxis); pitch != 0 && axis != Vector3(0))
        body.SetRotation(AngleAxis(pitch, axis) * body.Rotation());
}

}  // namespace torvex::game
