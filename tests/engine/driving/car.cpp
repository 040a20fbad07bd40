/*
 * Simulates a raced car and its place on the track. Make builds body, hull and four wheels from a
 * model row and its class tuning. After that two entry points share the car's state:
 * UpdateWheelForces turns steering, throttle and brake into wheel torques and angles and then
 * moves the progress along the course, while OnFixedUpdate reads that progress to run drifting,
 * downforce, boost, drag, grip and restarts. The race state decides how both behave, and a car in
 * Restarting does nothing in OnFixedUpdate but try to return to the track.
 */
#include "engine/driving/car.h"

#include "engine/object/layers.h"

namespace torvex::driving {
namespace {

constexpr float kStep = Clock::kFixedStep;
constexpr float kMaxSpeed = 135;
constexpr float kMaxAirTime = 5;  // seconds
constexpr float kMaxWheelSlip = 0.05f;
constexpr float kBrakeTorque = 20000;
constexpr float kCentreOfMassHeight = 0.8f;  // amid the body: a wall pushes the car away, not over

// What a class's template would hold.
struct Tuning {
    // Half width, half height and half length of the hull. These defaults are the Road figures,
    // and the other classes override just what differs.
    Vector3 halfSize{0.95f, 0.42f, 2.2f};
    float track = 1.6f, frontAxle = 1.35f, rearAxle = -1.25f;
    float suspensionDistance = 0.2f, spring = 90000, damper = 7000;
    float rearGrip = 1.5f;
    float frontStiffness = 1.5f;  // at speed
    float maxSteerAngle = 30, steerRate = 100;
};

// Starts from the Road defaults and changes them per class, so a class without a case of its own
// would drive like Road. OffRoad and Buggy share one block and differ in travel, steering rate and
// steering angle.
Tuning TuningOf(CarClass carClass) {
    Tuning tuning;
    switch (carClass) {
        case CarClass::Road: break;
        case CarClass::OffRoad:  // long, soft travel over bumps and landings; slower hands, wider slides
        case CarClass::Buggy:    // as soft, but light on its feet
            tuning.suspensionDistance = carClass == CarClass::Buggy ? 0.4f : 0.35f;
            tuning.spring = 50000;
            tuning.damper = 5500;
            tuning.rearGrip = 1.4f;
            tuning.steerRate = carClass == CarClass::Buggy ? 110.0f : 85.0f;
            if (carClass == CarClass::Buggy) tuning.maxSteerAngle = 32;
            break;
        case CarClass::Italy:  // short town cars: they turn in at once
            tuning.halfSize = {0.85f, 0.42f, 1.9f};
            tuning.track = 1.45f;
            tuning.frontAxle = 1.15f;
            tuning.rearAxle = -1.1f;
            tuning.steerRate = 120;
            tuning.maxSteerAngle = 31;
            break;
        case CarClass::TracksAndLaps:  // stiff and planted: more grip in front, smaller slides
            tuning.suspensionDistance = 0.15f;
            tuning.spring = 130000;
            tuning.damper = 9000;
            tuning.frontStiffness = 1.65f;
            tuning.rearGrip = 1.6f;
            tuning.maxSteerAngle = 32;
            break;
    }
    return tuning;
}

const Curve kTorqueCurve{{{0, 0.75f}, {700, 1}, {1400, 0.85f}, {1900, 0.62f}, {2000, 0}}};  // over wheel rpm

// Degrees in the ground plane: 0 looks along +z and 90 along +x. Height is ignored.
float Heading(const Vector3& v) { return Degrees(std::atan2(v.x, v.z)); }

// Gives 16 points, two per corner at two heights. With the Road half size a corner is cut between
// (0.95, 1.85) and (0.6, 2.2), and the hull spans heights from 0.4 to 1.24, which leaves the space
// below it to the wheels.
Asset<MeshFile> HullOf(const Vector3& half) {
    // Upright sides, corners cut in plan: cars slide past each other instead of climbing or hooking.
    const auto mesh = Make<MeshFile>();
    const float cut = 0.35f, clearance = 0.4f;
    for (const float y : {clearance, clearance + 2 * half.y})
        for (const float x : {-1.0f, 1.0f})
            for (const float z : {-1.0f, 1.0f}) {
                mesh->data.vertices.push_back({{x * half.x, y, z * (half.z - cut)}});
                mesh->data.vertices.push_back({{x * (half.x - cut), y, z * half.z}});
            }
    mesh->data.parts.push_back({"hull", {0, 1, 2}});
    return Asset<MeshFile>(mesh);
}

}  // namespace

DESCRIBE(Car, Component) {}

// clang-format off
const std::vector<Model>& Models() {
    // Built on the first call and returned by reference. Car::Make stores the address of the row
    // it is given, so rows must not move or go away while cars exist.
    static const std::vector<Model> models = {
        {"Halden Coupe", CarClass::Road, 1, 110, {572, 727}, {4268, 5548}, {1.95f, 2.925f}, {4481, 5826}, {0.062f, 0.054f}, {1, 1.06f}, {0.72f, 0.82f}},
        {"Makoto Tsubaki", CarClass::Road, 2, 121, {669, 850}, {5044, 6557}, {2, 3}, {4889, 6355}, {0.062f, 0.054f}, {1, 1.06f}, {0.72f, 0.82f}},
        {"Stahlberg Amboss", CarClass::Road, 3, 136, {823, 1045}, {3880, 5044}, {2.05f, 3.075f}, {5296, 6885}, {0.06f, 0.052f}, {1, 1.06f}, {0.72f, 0.82f}},
        {"Nishino Kirisame", CarClass::Road, 4, 148, {956, 1214}, {5141, 6683}, {2.1f, 3.15f}, {5704, 7415}, {0.062f, 0.054f}, {0.98f, 1.04f}, {0.81f, 0.91f}},
        {"Corwin Stormcrow", CarClass::Road, 5, 164, {1100, 1397}, {4947, 6431}, {2.25f, 3.375f}, {6402, 8323}, {0.06f, 0.052f}, {1, 1.06f}, {0.72f, 0.82f}},
        {"Ridgeway Packmule", CarClass::OffRoad, 1, 110, {578, 734}, {3822, 4969}, {1.95f, 2.925f}, {4528, 5886}, {0.064f, 0.056f}, {0.94f, 1}, {0.99f, 1.09f}},
        {"Crestline Trail", CarClass::OffRoad, 2, 122, {696, 885}, {4116, 5351}, {2, 3}, {4939, 6421}, {0.062f, 0.054f}, {0.94f, 1}, {0.99f, 1.09f}},
        {"Kalder Caribou", CarClass::OffRoad, 3, 136, {808, 1026}, {4900, 6370}, {2.05f, 3.075f}, {5351, 6956}, {0.06f, 0.052f}, {0.94f, 1}, {0.99f, 1.09f}},
        {"Prairie Dustbowl", CarClass::OffRoad, 4, 151, {976, 1239}, {4257, 5534}, {2.2f, 3.3f}, {6118, 7954}, {0.06f, 0.052f}, {0.94f, 1}, {0.99f, 1.09f}},
        {"Nishino Ridgeback Concept", CarClass::OffRoad, 5, 166, {1155, 1466}, {5544, 7207}, {2.15f, 3.225f}, {6237, 8108}, {0.06f, 0.052f}, {0.94f, 1}, {0.99f, 1.09f}},
        {"Wisp Sandhopper", CarClass::Buggy, 1, 112, {620, 787}, {4998, 6497}, {2.05f, 3.075f}, {5018, 6524}, {0.064f, 0.056f}, {0.96f, 1.02f}, {0.9f, 1}},
        {"Tarn Dunlin", CarClass::Buggy, 2, 125, {768, 975}, {5460, 7098}, {2.1f, 3.15f}, {5607, 7289}, {0.064f, 0.056f}, {0.96f, 1.02f}, {0.9f, 1}},
        {"KDX Sandfly", CarClass::Buggy, 4, 155, {1085, 1378}, {6206, 8068}, {2.2f, 3.3f}, {6613, 8596}, {0.062f, 0.054f}, {0.96f, 1.02f}, {0.9f, 1}},
        {"Carrick Breaker", CarClass::Buggy, 5, 171, {1225, 1555}, {6405, 8326}, {2.25f, 3.375f}, {6930, 9009}, {0.06f, 0.052f}, {0.96f, 1.02f}, {0.9f, 1}},
        {"Pip City", CarClass::Italy, 1, 108, {596, 756}, {5292, 6880}, {1.95f, 2.925f}, {4528, 5886}, {0.066f, 0.058f}, {1, 1.06f}, {0.72f, 0.82f}},
        {"Pip City S", CarClass::Italy, 2, 121, {724, 920}, {5643, 7336}, {2, 3}, {4990, 6486}, {0.064f, 0.056f}, {1, 1.06f}, {0.72f, 0.82f}},
        {"Pip Saltimbanco", CarClass::Italy, 3, 135, {840, 1066}, {5940, 7722}, {2.05f, 3.075f}, {5405, 7027}, {0.062f, 0.054f}, {1, 1.06f}, {0.72f, 0.82f}},
        {"Cobham Trackday", CarClass::TracksAndLaps, 3, 135, {816, 1036}, {5940, 7722}, {2.05f, 3.075f}, {5405, 7027}, {0.062f, 0.054f}, {1, 1.06f}, {0.72f, 0.82f}},
        {"Carrick Catapult", CarClass::TracksAndLaps, 4, 149, {1004, 1275}, {5742, 7465}, {2.2f, 3.3f}, {6118, 7954}, {0.062f, 0.054f}, {1, 1.06f}, {0.72f, 0.82f}},
        {"KDX Scalpel", CarClass::TracksAndLaps, 5, 166, {1123, 1426}, {6534, 8494}, {2.15f, 3.225f}, {6237, 8108}, {0.06f, 0.052f}, {1, 1.06f}, {0.72f, 0.82f}},
        {"Stahlberg Langstrecke", CarClass::TracksAndLaps, 6, 181, {1203, 1528}, {5841, 7593}, {2.2f, 3.3f}, {6653, 8649}, {0.056f, 0.048f}, {1, 1.06f}, {0.72f, 0.82f}},
    };
    return models;
}
// clang-format on

// ---------------------------------------------------------------- progress

void Progress::MoveTo(float tf) {
    m_tf = tf;
    m_frame = m_spline->At(tf);
    // The old distance must be saved before the new one is written: Update and the wrong-way check
    // both compare the two.
    m_lastDistance = m_distance;
    m_distance = m_spline->Distance(tf);
}

// Searches the whole spline, since the car may have been put anywhere. A start in the second half
// of the course counts as lap -1, because the car stands behind the line: on a 1000 m course a
// grid place at 980 m gives -1, and crossing the line makes it 0. With resetLap false the lap
// count stays as it was.
void Progress::Reset(const Vector3& position, bool resetLap) {
    MoveTo(m_spline->Nearest(position));
    m_lastDistance = m_distance;
    if (resetLap) m_lap = m_distance > m_spline->Length() / 2 ? -1 : 0;
}

// Distance jumps by nearly a full course length when the car passes the line. On a 1000 m course a
// step from 995 to 5 changes it by 990, over the limit of 900, and adds a lap; from 5 to 995 takes
// one away, so reversing over the line and back gains nothing.
void Progress::Update(const Vector3& position) {
    MoveTo(m_spline->Nearest(position, m_spline->SegmentOf(m_tf)));
    if (std::abs(m_distance - m_lastDistance) > 0.9f * m_spline->Length())
        m_lap += m_distance < m_lastDistance ? 1 : -1;
}

float Progress::AngleTo(const Node& car, float lookAhead) const {
    const Vector3 aim = m_spline->At(m_spline->TF(m_distance + lookAhead)).position;
    // The remainder brings the difference into -180 to 180, so the short way round is returned:
    // 170 minus -170 is 340 and comes out as -20.
    return std::remainder(Heading(aim - car.Position()) - Heading(car.Forward()), 360.0f);
}

// ---------------------------------------------------------------- making

Ref<Car> Car::Make(const Track& track, const Model& model, float upgrades, const Pose& start, bool isLocal) {
    const Tuning tuning = TuningOf(model.carClass);
    // Parsed once and shared by every class; what differs per class, such as hull and suspension,
    // is set on the instance afterwards.
    static const auto body = Template::FromYaml(
        ParseYaml(
            "node: Car\nlayer: CarBody\nparts: [MeshCollider: {m_friction: 0.1}, Rigidbody: {m_mass: 1400, "
            "m_centreOfMass: [0, 0.8, 0], m_inertiaSize: [2, 1.2, 4.2], m_angularDrag: 2}]",
            "Car"),
        "Car", LogContentFault);
    const Ref<Node> node = Instantiate(*body);
    node->SetName(model.name);
    node->SetWorldPose(start);
    node->Find<MeshCollider>()->SetMesh(HullOf(tuning.halfSize));

    const Ref<Car> car = node->Add<Car>();
    // Track and model are kept as plain pointers, so both must outlive the car. The track's zone
    // lists must stay put as well, since m_brakingZone points into one of them.
    car->m_track = &track;
    car->m_model = &model;
    car->m_upgrades = upgrades;
    car->m_isLocal = isLocal;
    car->m_body = node->Find<Rigidbody>();
    for (int i = 0; i < 4; ++i) {  // front left, front right, rear left, rear right
        const Ref<Node> hub = Node::Make("Wheel", node);
        hub->SetLayer(*Layers::Find("CarWheel"));
        const Ref<WheelCollider> wheel = hub->Add<WheelCollider>();
        wheel->suspensionDistance = tuning.suspensionDistance;
        wheel->spring = tuning.spring;
        wheel->damper = tuning.damper;
        wheel->forceHeight = 0.75f;
        wheel->forwardFriction = {0.15f, 2.0f, 0.6f, 1.6f};
        wheel->sidewaysFriction = i < 2 ? FrictionCurve{0.08f, 1.1f, 0.6f, 1.0f}
                                        : FrictionCurve{0.05f, tuning.rearGrip, 0.8f, tuning.rearGrip};
        // Mounts the hub above the ground by the wheel radius plus the part of the travel still
        // open at rest. With 0.2 of travel and a target position of 0.5 that adds 0.1 to the
        // radius.
        const float height = wheel->radius + wheel->suspensionDistance * (1 - wheel->targetPosition);
        hub->SetLocalPosition(
            {(i % 2 ? 0.5f : -0.5f) * tuning.track, height, i < 2 ? tuning.frontAxle : tuning.rearAxle});
        // The order of creation matters later: Steer takes 0 and 1 as front left and right and 2
        // as a rear wheel, and GripWheels treats indices below 2 as the front.
        car->m_wheels.push_back(wheel);
    }

    car->m_drag = model.drag.At(Clamp01(upgrades));
    car->m_motorTorque = model.torque.At(upgrades);
    car->m_boostDuration = model.boostDuration.At(upgrades);
    // Needs the model and the first wheel's radius, so it has to come after the wheels are made.
    car->m_rpmCurveRatio = car->RpmCurveRatio(model.topSpeedMph);
    car->m_progress.emplace(track.Course());
    car->m_progress->Reset(start.position, true);
    return car;
}

// Returns a reference to static settings, which callers may hold for the step. A drifting car uses
// one set whatever its class. A new class must also be added to the list below, or at() throws for
// it.
const Steering& Car::CurrentSteering() const {
    static const Curve lessWithSpeed{
        {{0, 1}, {0.2f, 0.55f}, {0.4f, 0.30f}, {0.6f, 0.17f}, {0.8f, 0.12f}, {1, 0.1f}}};
    static const Curve slowerWithSpeed{
        {{0, 1}, {0.2f, 0.9f}, {0.4f, 0.6f}, {0.6f, 0.35f}, {0.8f, 0.25f}, {1, 0.2f}}};
    static const Steering drifting{20, {{{0, 1}, {1, 0.3f}}}, 120, 1, {{{0, 1}, {1, 1}}}};
    static const std::map<CarClass, Steering> normal = [] {
        std::map<CarClass, Steering> all;
        for (const CarClass carClass :
             {CarClass::Road, CarClass::OffRoad, CarClass::Buggy, CarClass::Italy, CarClass::TracksAndLaps}) {
            const Tuning tuning = TuningOf(carClass);
            all[carClass] = {tuning.maxSteerAngle, lessWithSpeed, tuning.steerRate, 0.45f, slowerWithSpeed};
        }
        return all;
    }();
    return isDrifting ? drifting : normal.at(m_model->carClass);
}

// Scales the wheel rpm so that the torque curve runs out at the given speed.
float Car::RpmCurveRatio(float mph) const {
    // Without a speed there is no rpm to scale by, and the division at the end would fail; 1
    // leaves the rpm as it is.
    if (mph <= 0) return 1;
    // Drag takes a share of the speed in each step and the wheels slip by up to 5 percent, so they
    // must turn faster than the plain road speed suggests. The rpm found here, times the returned
    // ratio, is 2000, the last key of the curve, where the torque is 0.
    const float slowing = 1 - m_model->drag.upgraded * kStep;
    const float circumference = 2 * kPi * m_wheels[0]->radius;
    const float rpm = mph / kMph / slowing * 60 / circumference / (1 - kMaxWheelSlip);
    return kTorqueCurve.keys.back().time / rpm;
}

// Mean over all four wheels, held at zero or above, so a car rolling backwards is given the torque
// of a standing one.
float Car::WheelRpm() const {
    float sum = 0;
    for (const auto& wheel : m_wheels) sum += wheel->Rpm();
    return std::max(0.0f, sum / 4);
}

// A wheel in the air has no layer and gets the same values as one on plain road. Mud uses the
// model's own mud figure, while the Reset layer uses a reduced road figure.
Car::Surface Car::SurfaceBelow(const WheelCollider& wheel) const {
    static const int mud = *Layers::Find("Mud"), reset = *Layers::Find("Reset");
    const GroundHit* ground = wheel.Ground();
    const int layer = ground ? ground->collider->GetNode()->Layer() : -1;
    if (layer == mud) return {0.8f * m_model->mud.At(m_upgrades), 0.85f, 1.5f};
    if (layer == reset) return {0.8f * m_model->road.At(m_upgrades), 0.9f, 3};
    return {m_model->road.At(m_upgrades), 1, 1};
}

// The first zone holding the current distance wins. The limit runs from start to centre and then
// from centre to exit: halfway between a start limit of 100 and a centre limit of 60 it is 80.
// Outside the zones the top speed comes back, which UpdateWheelForces takes as no limit.
float Car::SpeedLimitInZone() const {
    const float distance = m_progress->Distance();
    for (const SpeedLimitZone& zone : m_track->speedLimitZones) {
        if (distance < zone.startDistance || distance > zone.endDistance) continue;
        return distance < zone.centreDistance
                   ? Lerp(zone.startSpeedLimit, zone.centreSpeedLimit,
                          Fraction(distance, zone.startDistance, zone.centreDistance))
                   : Lerp(zone.centreSpeedLimit, zone.exitSpeedLimit,
                          Fraction(distance, zone.centreDistance, zone.endDistance));
    }
    return m_model->topSpeedMph;
}

// ---------------------------------------------------------------- driving

void Car::UpdateWheelForces(float steering, float throttle, float brake) {
    float motorTorque = 0, brakeTorque = 0;
    if (raceState == RaceState::Intro || raceState == RaceState::Restarting) {
        // Velocity is cleared on each call as well as braking, so that slopes or knocks can't move
        // a car that waits for the start or for a free place.
        m_body->SetVelocity({0, 0, 0});
        m_body->SetAngularVelocity({0, 0, 0});
        brakeTorque = kBrakeTorque;
    } else if (raceState == RaceState::Racing) {
        const float rpm = WheelRpm(), limit = SpeedLimitInZone();
        const float torque = Clamp01(kTorqueCurve.At(rpm * m_rpmCurveRatio));
        // The zone's limit is applied by capping the throttle. If the curve gives 0.85 now and
        // 0.62 with the ratio for the limit, the throttle may be at most 0.73, and their product
        // is again 0.62. The check for torque above 0 avoids dividing by zero at the end of the
        // curve.
        if (limit < m_model->topSpeedMph && torque > 0) {
            const float limited = Clamp01(kTorqueCurve.At(rpm * std::max(RpmCurveRatio(limit), 1.0f)));
            throttle = std::min(throttle, limited / torque);
        }
        motorTorque = m_motorTorque * torque * throttle;
        // The extra tenth of torque in the first seconds after StartRace is added after the
        // throttle, so it works with the throttle released too.
        if (m_startTorqueTime > 0) motorTorque += 0.1f * m_motorTorque;
        brakeTorque = kBrakeTorque * brake;
    } else {
        // After the finish the motor gives nothing and the car coasts down, losing 2 percent of
        // its speed per call.
        m_body->SetVelocity(m_body->Velocity() * 0.98f);
    }
    for (const auto& wheel : m_wheels) {
        wheel->motorTorque = motorTorque;
        wheel->brakeTorque = brakeTorque;
    }
    Steer(steering);
    // OnFixedUpdate doesn't move the progress itself: drift zones, braking zones and the wrong-way
    // check all work from the value left here.
    m_progress->Update(GetNode()->Position());
}

void Car::Steer(float steering) {
    const Steering& settings = CurrentSteering();
    const float fraction = Clamp01(Mph() / 150);
    // Winding on more lock uses the class's multiplier, while steering back goes at the full rate.
    // A Road car at rest turns outward at 100 * 0.45 = 45 degrees per second and back at 100.
    // While drifting the multiplier is 1, so both ways are equally fast.
    const bool isOutward = steering != 0 && (steering > 0) == (steerAngle >= 0);
    const float change = settings.rateChange * (isOutward ? settings.rateMultiplier : 1) *
                         settings.rateChangeCurve.At(fraction) * kStep;
    targetSteerAngle = settings.maxSteerAngle * settings.maxSteerAngleCurve.At(fraction) * steering;
    steerAngle = MoveTowards(steerAngle, targetSteerAngle, change);

    // The outer wheel follows the wider circle.
    const Vector3 across = m_wheels[1]->GetNode()->LocalPosition() - m_wheels[0]->GetNode()->LocalPosition();
    const Vector3 along = m_wheels[0]->GetNode()->LocalPosition() - m_wheels[2]->GetNode()->LocalPosition();
    const float angle = Radians(std::abs(steerAngle));
    // Uses cot(outer) = track / wheelbase + cot(inner). With the Road axles, 1.6 / 2.6 and an
    // inner angle of 30 degrees give about 23 for the outer wheel. Angles near zero are skipped,
    // as 1 / tan would grow without bound.
    const float outer =
        angle > 0.0001f ? Degrees(std::atan(1 / (across.x / along.z + 1 / std::tan(angle)))) : 0;
    // A positive angle turns right, so the right wheel is then the inner one and takes the full
    // angle; for a left turn the roles swap.
    m_wheels[0]->steerAngle = steerAngle < 0 ? steerAngle : outer;
    m_wheels[1]->steerAngle = steerAngle > 0 ? steerAngle : -outer;
}

void Car::StartRace() {
    raceState = RaceState::Racing;
    m_startTorqueTime = 4;
}

void Car::Boost() {
    // Needs a full charge, so a boost can't be restarted until the next refill at the finish line.
    if (raceState == RaceState::Racing && !isBoosting && m_boost >= 1) isBoosting = true;
}

void Car::OnTriggerEnter(Ref<Collider> other) {
    if (raceState != RaceState::Racing) return;
    // Other triggers are passed on by name to onVolume, if one is set, and leave the lap data
    // alone.
    if (other->GetNode()->Name() != "Finish") {
        if (onVolume) onVolume(other->GetNode()->Name());
        return;
    }
    // A crossing while lap is below zero just starts the lap clock. Counting from -1 with laps at
    // 3, the fourth crossing brings lap to 3 and ends the race. The boost is refilled from the
    // first completed lap on, but not while one is still running, so a boost carried over the line
    // ends with what it had left.
    if (lap >= 0) lapTimes.push_back(raceTime - m_lapStart);
    m_lapStart = raceTime;
    if (++lap > 0 && !isBoosting) m_boost = 1;
    if (lap >= laps) raceState = RaceState::Finishing;
}

void Car::OnContactBegin(const Contact& contact) {
    if (const Ref<Car> other = contact.other->Find<Car>()) {
        // Counted on the car that receives this call, in any race state, whereas wall touches
        // count during the race alone.
        ++carTouches;
        if (onKnock) onKnock(*other);
    } else if (raceState == RaceState::Racing && contact.other->GetNode()->Name() == "WallCollision") {
        ++wallTouches;
    }
}

// Onto the floor below, level with it, at the height where the springs carry the car.
void Car::PlaceOnTrack(const Pose& pose) {
    static const uint32_t ground = Layers::Meets(*Layers::Find("CarWheel"));
    const Vector3 up = pose.rotation * kUp;
    Pose placed = pose;
    // The ray starts 5 above the pose, so a pose slightly under the floor still finds it. The turn
    // from the pose's up to the floor's normal lays the car along slopes and banking. If nothing
    // is hit, the pose is used as given.
    if (const RayHit floor = Physics::RayCast(pose.position + up * 5.0f, -up, 100, ground))
        placed = {floor.point, TurnFromTo(up, floor.normal) * pose.rotation};
    GetNode()->SetWorldPose(placed);
    m_body->SetVelocity({0, 0, 0});
    m_body->SetAngularVelocity({0, 0, 0});
    // Keeps the lap count, since a restart mustn't give or cost a lap.
    m_progress->Reset(placed.position, false);

    raceState = RaceState::Racing;
    isDrifting = false;
    // A zone the car was in or waiting to drift in is remembered as used, so the car isn't pulled
    // straight into a drift when put back inside it.
    if (m_driftZone >= 0) m_lastDriftZone = m_driftZone;
    m_driftZone = -1;
    m_hasDrifted = false;
    m_brakingZone = nullptr;
    // All timers that can trigger a restart begin anew; otherwise CheckRestart could send the car
    // back again at once.
    speed = m_airTime = m_roofTime = m_stuckTime = m_wrongWayTime = 0;
}

// Back onto the centre line, as soon as no other car is near.
void Car::Restart() {
    // OnFixedUpdate calls this each step while the car waits, so the restart is counted just on
    // the way out of Racing.
    if (raceState == RaceState::Racing) ++restarts;
    raceState = RaceState::Restarting;
    const Pose pose = m_track->PoseAt(m_progress->Distance(), 0);
    for (const Ref<Car>& other : All<Car>()) {
        // Looks at a box around the place, 5 to either side and 12 ahead and behind, in the pose's
        // own axes. Waiting cars are left out, or two with the same restart place could block each
        // other for good. On a blocked place the state stays Restarting and the next step tries
        // again.
        const Vector3 gap = pose.ToLocal(other->GetNode()->Position());
        if (other != Ref<Car>(this) && other->raceState != RaceState::Restarting && std::abs(gap.x) < 5 &&
            std::abs(gap.z) < 12)
            return;
    }
    PlaceOnTrack(pose);
}

// UpdateDrift comes first because PushDrift and GripWheels use its state and time, and Fly sets
// the air time that CheckRestart reads. Speed is measured after the forces and the braking, so Fly
// and AutoBrake work with the value of the step before.
void Car::OnFixedUpdate() {
    raceTime += kStep;
    if (raceState == RaceState::Restarting) return Restart();

    wheelsOnGround = 0;
    for (const auto& wheel : m_wheels) wheelsOnGround += wheel->Ground() != nullptr;
    sideSlip = 0;
    // The slip is averaged over the rear wheels that touch the ground. With both in the air
    // nothing is added, so the slip stays 0 and no division by zero occurs.
    const int rear = (m_wheels[2]->Ground() != nullptr) + (m_wheels[3]->Ground() != nullptr);
    for (const size_t i : {2u, 3u})
        if (const GroundHit* ground = m_wheels[i]->Ground())
            sideSlip += ground->sidewaysSlip / static_cast<float>(rear);

    UpdateDrift();
    PushDrift();
    Fly();
    DrainBoost();
    UpdateBody();
    GripWheels();
    speed = std::min(Length(m_body->Velocity()), kMaxSpeed);
    CheckRestart();
}

// Goes through three stages: outside, inside a zone but not yet drifting, and drifting. The first
// step in a zone just notes it in m_driftZone; a later step starts the drift, for a local car once
// steering is held. Leaving the zone ends it. driftTime restarts at both start and end, and
// GripWheels uses it to blend the grip.
void Car::UpdateDrift() {
    const float tf = m_progress->TF();
    const auto& zones = m_track->driftZones;
    const auto isInside = [&](int zone) {
        const DriftZone& wanted = zones[static_cast<size_t>(zone)];
        return tf >= wanted.startTF && tf <= wanted.endTF;
    };
    driftTime += kStep;
    if (isDrifting) {
        if (isInside(m_driftZone)) return;
        m_lastDriftZone = std::exchange(m_driftZone, -1);
        m_hasDrifted = true;
        isDrifting = false;
        driftTime = 0;
    } else if (m_driftZone >= 0) {
        if (m_isLocal && !isSteeringHeld) return;
        isDrifting = true;
        driftTime = 0;
    } else {
        for (int i = 0; i < static_cast<int>(zones.size()); ++i) {
            if (!isInside(i)) continue;
            // The zone just left can't start a second drift. Entering a different one clears the
            // memory, so the first counts again on the next lap if the track has more than one.
            if (i != m_lastDriftZone) {
                m_driftZone = i;
                m_lastDriftZone = -1;
            }
            break;
        }
    }
}

void Car::PushDrift() {
    const float slip = std::abs(sideSlip), side = sideSlip >= 0 ? 1.0f : -1.0f;
    // Pushes forward in proportion to the slip, drifting or not, which makes up for speed lost by
    // sliding.
    m_body->AddForce(GetNode()->Forward() * (slip * m_model->driftAssistSpeed.At(m_upgrades)));
    if (!isDrifting) return;

    constexpr float kStart = 0.05f, kEnd = 0.6f;
    float torque = 0;
    // With slip and wanted steering of opposite sign the torque follows half a sine wave: zero at
    // slips of 0.05 and 0.6 and 9000 at 0.325, so it fades in and out without a jolt. With equal
    // signs it turns the other way and grows with the slip: 0.25 gives 0.2 * 25000 = 5000.
    if (sideSlip * targetSteerAngle < 0 && slip > kStart && slip < kEnd)
        torque = -side * 9000 * std::sin(kPi * Fraction(slip, kStart, kEnd));
    if (sideSlip * targetSteerAngle >= 0 && slip >= kStart) torque += side * (slip - kStart) * 25000;
    m_body->AddTorque(GetNode()->Up() * torque);
}

void Car::Fly() {
    // One wheel on the ground is enough to end the flight. Below 0.1 s the car still counts as
    // grounded, so bumps don't switch the forces.
    m_airTime = wheelsOnGround ? 0 : m_airTime + kStep;
    float down = 8, most = 23000;
    if (m_airTime > 0.1f) {
        // The force grows with flight time, up to five times after 2.5 s, but under a lower cap.
        // At a speed of 30 it is 900 * 8 = 7200 on the ground and at most 4000 in the air.
        down *= Lerp(1, 5, Clamp01(m_airTime / 2.5f));
        most = 4000;
        const float rightHeight = GetNode()->Right().y, upHeight = GetNode()->Up().y;
        m_roofTime = upHeight < -0.125f || rightHeight < -0.825f ? m_roofTime + kStep : 0;
        // After 1.5 s on its side or roof the car loses two thirds of its speed per step and gets
        // no further force here. It soon stands still, and CheckRestart then takes it back.
        if (m_roofTime >= 1.5f) return m_body->SetVelocity(m_body->Velocity() * 0.33f);
        // Rounding can push the component just past 1, where asin gives NaN, hence the clamp. The
        // torque acts against rolls between 30 and 60 degrees: 45 gives 15 * 100 = 1500. Beyond 60
        // the car is left to tumble.
        const float roll = Degrees(std::asin(std::clamp(rightHeight, -1.0f, 1.0f))),
                    over = std::abs(roll) - 30;
        if (over > 0 && std::abs(roll) < 60)
            m_body->AddTorque(GetNode()->Forward() * -std::copysign(std::min(over * 100, 3000.0f), roll));
    }
    m_body->AddForce(GetNode()->Up() * -std::min(speed * speed * down, most));
}

void Car::DrainBoost() {
    m_startTorqueTime -= kStep;
    if (!isBoosting) return;
    // A full charge lasts m_boostDuration seconds. It drains in the air as well, though the push
    // needs all four wheels on the ground.
    m_boost = std::max(0.0f, m_boost - kStep / m_boostDuration);
    if (m_boost > 0 && wheelsOnGround == 4)
        m_body->AddForce(GetNode()->Forward() * m_model->boostForce.At(m_upgrades));
    isBoosting = m_boost > 0;
}

void Car::UpdateBody() {
    float drag = 0;
    // Each wheel brings in a quarter, so with two wheels on another surface the car feels half of
    // its change in drag.
    for (const auto& wheel : m_wheels) drag += SurfaceBelow(*wheel).drag / 4;
    m_body->SetDrag(m_drag * drag);
    Vector3 spin = m_body->AngularVelocity();
    // Limits the turning rate about the world's vertical axis, so knocks and drift torque can't
    // whirl the car round.
    spin.y = std::clamp(spin.y, -1.5f, 1.5f);
    m_body->SetAngularVelocity(spin);
    // AutoBrake returns 1 when there is nothing to slow for, and the car's own brakePercent is
    // taken off on top. The product changes sideways and vertical speed too, not just forward
    // speed.
    m_body->SetVelocity(m_body->Velocity() * (AutoBrake() - brakePercent));
}

void Car::GripWheels() {
    constexpr float kFull = 3, kStraightSlip = 0.05f, kDriftingSlip = 0.5f;
    float multiplier = kFull, extremumSlip = kStraightSlip;
    const float easeIn = 0.4f * (m_isLocal ? 1.5f : 1);
    if (raceState != RaceState::Racing) {
        multiplier = 1;
    } else if (isDrifting) {
        // Rear grip falls from 3 to 1 within 0.2 s of a drift's start, so 0.1 s in it is 2.
        multiplier = Lerp(kFull, 1, Clamp01(driftTime / 0.2f));
        extremumSlip = kDriftingSlip;
    } else if (m_hasDrifted && driftTime < easeIn) {
        multiplier = Lerp(1, kFull, driftTime / easeIn);
        extremumSlip = Lerp(kDriftingSlip, kStraightSlip, driftTime / easeIn);
    }
    // The exact comparison is meant for the plain case, in which multiplier keeps the value kFull
    // it was given. The front wheels then stiffen with speed: a Road car at 20 mph gets 1.25, and
    // 1.5 from 40 mph on.
    const bool isFirm = raceState == RaceState::Racing && multiplier == kFull;
    const float front = isFirm ? Lerp(1, TuningOf(m_model->carClass).frontStiffness, Clamp01(Mph() / 40)) : 1;
    for (size_t i = 0; i < 4; ++i) {
        WheelCollider& wheel = *m_wheels[i];
        // A wheel in the air keeps its last friction until it lands.
        if (!wheel.Ground()) continue;
        if (i < 2) {
            wheel.sidewaysFriction.stiffness = front;
            continue;
        }
        const Surface floor = SurfaceBelow(wheel);
        wheel.forwardFriction.stiffness = floor.forward;
        wheel.sidewaysFriction.stiffness = floor.sideways * multiplier;
        wheel.sidewaysFriction.extremumSlip = extremumSlip;
    }
}

void Car::CheckRestart() {
    static const int reset = *Layers::Find("Reset");
    const bool isRacing = raceState == RaceState::Racing;
    m_stuckTime = isRacing && Mph() < 1 ? m_stuckTime + kStep : 0;
    // Crossing the line also makes the distance drop, but for a single step, and the next forward
    // step sets the time back to 0. Driving backwards has to last a full second.
    m_wrongWayTime =
        isRacing && m_progress->Distance() < m_progress->LastDistance() ? m_wrongWayTime + kStep : 0;
    int lost = 0;
    for (const auto& wheel : m_wheels)
        lost += wheel->Ground() && wheel->Ground()->collider->GetNode()->Layer() == reset;
    // All four wheels must stand on the Reset layer, so a car with one wheel still on the track
    // may drive back by itself.
    if (isRacing && (lost == 4 || m_airTime > kMaxAirTime || m_stuckTime >= 1 || m_wrongWayTime >= 1))
        Restart();
}

// Slows the whole car towards the speed of the bend ahead; returns the factor for this step's velocity.
float Car::AutoBrake() {
    const float distance = m_progress->Distance();
    if (!m_brakingZone) {
        // Looks further ahead the faster the car goes: 20 m at 20 mph, 90 m at 110 and 160 m at
        // 200. The step that finds a zone just clears the braking history, and slowing starts with
        // a later one.
        const float lookAhead = Lerp(20, 160, Fraction(Mph(), 20, 200));
        for (const BrakingZone& zone : m_track->brakingZones) {
            if (distance < zone.exitDistance - lookAhead || distance > zone.exitDistance) continue;
            m_brakingZone = &zone;
            m_brakeLastMph = m_brakeLastStrength = 0;
            m_brakeSampleCount = 0;
            break;
        }
        return 1;
    }
    const BrakingZone& zone = *m_brakingZone;
    const float remaining = zone.exitDistance - distance;
    if (remaining <= 0) {
        m_brakingZone = nullptr;
        return 1;
    }
    // Place across the exit: 0.5 at exitPosition, rising towards the apex side and held between 0
    // and 1. It picks the target speed for the car's line.
    const float t =
        Clamp01(0.5f + 0.5f * Dot(GetNode()->Position() - zone.exitPosition, zone.exitApexDirection) /
                           zone.exitWidth);
    const float target = t < 0.5f ? Lerp(zone.exitOuterSpeed, zone.exitCentreSpeed, t)
                                  : Lerp(zone.exitCentreSpeed, zone.exitInnerSpeed, t);
    if (Mph() <= target) return 1;

    // The speed shall fall evenly over the remaining metres.
    const float needed = (Mph() - target) / remaining * speed * kStep, lost = m_brakeLastMph - Mph();
    // Feedback on the last step: strength grows by 5 percent if less speed was lost than needed
    // and shrinks by 5 percent otherwise. The first step has no earlier speed to compare, marked
    // by 0, and begins at 0.009. At 20 mph too fast with 50 m left that gives a sample of 0.0036.
    float strength = 0.009f;
    if (m_brakeLastMph > 0) strength = m_brakeLastStrength * (lost < needed ? 1.05f : 0.95f);
    m_brakeLastMph = Mph();
    m_brakeLastStrength = strength;
    // The samples form a ring in which new ones overwrite the oldest. Their mean smooths the steps
    // in strength, and a single sample isn't used yet, so the first step leaves the speed alone.
    m_brakeSamples[m_brakeSampleCount++ % m_brakeSamples.size()] =
        Clamp01(strength * (Mph() - target) / remaining);
    const size_t held = std::min(m_brakeSampleCount, m_brakeSamples.size());
    float sum = 0;
    for (size_t i = 0; i < held; ++i) sum += m_brakeSamples[i];
    return held < 2 ? 1 : 1 - sum / static_cast<float>(held);
}

}  // namespace torvex::driving
