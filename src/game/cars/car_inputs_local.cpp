/*
 * Turns fingers, keys or tilt into one steering value and hands it to the car. In each fixed step
 * FollowTouches renews the list of steering fingers, with held keys entered as fingers of their
 * own, TouchSteering reads its last entry, and Drive times the steering and passes it on to the
 * wheels. Frames between the steps only renew the list. Its order is the order of arrival and must
 * survive every change.
 */
#include "game/cars/car_inputs_local.h"

#include "engine/app/display.h"
#include "engine/input/keys.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"
#include "game/cars/tilt_controls.h"
#include "game/tracks/collision_layers.h"

namespace torvex::game {
namespace {

// A held key steers like a finger in the corner, but presses no button there.
struct SteeringKey {
    const char* key;
    bool isLeft;
    // Each key needs an id of its own, because keys and fingers share one list that is searched by
    // id.
    int finger;
};
constexpr SteeringKey kSteeringKeys[] = {
    {"Left", true, 200}, {"A", true, 201}, {"Right", false, 202}, {"D", false, 203}};

}  // namespace

DESCRIBE(CarInputsLocal, CarInputs) {}

void CarInputsLocal::OnCreate() {
    CarInputs::OnCreate();
    m_steeringTouches.reserve(Touches::kMost);
    if (Controller) MakeCollisionDetector();
}

// Across the car's rear end, a little wider than the body. Computer drivers see it coming.
void CarInputsLocal::MakeCollisionDetector() {
    const Asset<MeshFile>& body = Controller->Physics->BodyCollider->Mesh();
    if (!body) return;
    const auto [low, high] = body->data.Bounds();
    const Vector3 half = (high - low) / 2.0f;
    const Ref<Node> detector = Node::Make("CollisionDetectorPlayer", GetNode());
    detector->SetLocalPose({{0, 0, -half.z}});
    detector->SetLayer(CollisionLayers::kAICollisionDetection);
    detector->SetTag(c_ai_collision_tag);
    const Ref<BoxCollider> box = detector->Add<BoxCollider>();
    box->SetTrigger(true);
    // Half the extents times two is the full size: a body 2 wide and 4 long gives 2.4 and 1 here,
    // with the height unchanged.
    box->Set(Vector3(0), half * Vector3(2 * 1.2f, 2, 2 * 0.25f));
}

// The list of fingers is kept, so a finger still held down steers on after a reset.
void CarInputsLocal::Reset() {
    m_steering = m_steeringDuration = m_brake = 0;
    m_throttle = 1;
    m_isSteering = false;
    m_steeringStartTime = 0;
}

void CarInputsLocal::OnFixedUpdate() {
    FollowTouches();
    const bool isDrifting =
        Controller && Controller->DriftingState == CarController::eDriftingState::Drifting;
    Drive(TiltControls::TiltControlsEnabled ? TiltControls::UpdateSteering(isDrifting) : TouchSteering());
}

// A finger may come down in a frame without a fixed step.
void CarInputsLocal::OnUpdate() { FollowTouches(); }

void CarInputsLocal::Drive(float steering) {
    m_steering = steering;
    if (m_steering != 0) {
        // Going from left to right without a step at 0 between them continues the same steering,
        // with its start time and duration.
        if (!m_isSteering) {
            m_steeringStartTime = Clock::Time();
            m_steeringDuration = 0;
        }
        m_isSteering = true;
        m_steeringDuration += Clock::kFixedStep;
    } else if (m_isSteering) {
        m_isSteering = false;
        m_steeringStartTime = 0;
    }
    m_throttle = CurrentRace::Exists() ? CurrentRace::Get()->PlayerThrottle : 1;
    m_brake = 0;
    if (Controller) Controller->UpdateWheelForces(m_steering, m_throttle, m_brake);
}

// ---------------------------------------------------------------- touches

// Only a finger that came down in a corner steers. Once it has left both corners it is forgotten.
void CarInputsLocal::FollowTouches() {
    // Whatever isn't renewed below, keys included, is dropped at the end. Renewing a finger writes
    // a whole new entry, whose IsValid is true by default.
    for (SteeringTouch& touch : m_steeringTouches) touch.IsValid = false;
    for (const Touch& touch : Touches::All()) {
        const bool isInCorner = IsValidLeftTouch(touch.position) || IsValidRightTouch(touch.position);
        const bool isOver = touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
        if (!isInCorner || isOver) continue;
        const int known = GetIndexOfSteeringTouchByTouchFingerId(touch.fingerId);
        if (known >= 0)
            m_steeringTouches[static_cast<size_t>(known)] = {touch.fingerId, touch.position};
        else if (touch.phase == TouchPhase::Began)
            m_steeringTouches.push_back({touch.fingerId, touch.position});
    }
    FollowKeys();
    std::erase_if(m_steeringTouches, [](const SteeringTouch& touch) { return !touch.IsValid; });
}

void CarInputsLocal::FollowKeys() {
    for (const SteeringKey& steering : kSteeringKeys) {
        // A key enters the list in the frame it goes down, one pixel inside its edge: on a width
        // of 1334 that is x 1 or 1333. At 0 it would fall on the margin, which doesn't count.
        if (!Keys::IsDown(steering.key)) continue;
        const int known = GetIndexOfSteeringTouchByTouchFingerId(steering.finger);
        if (known >= 0)
            m_steeringTouches[static_cast<size_t>(known)].IsValid = true;
        else if (Keys::IsPressed(steering.key))
            m_steeringTouches.push_back({steering.finger, {steering.isLeft ? 1 : Display::Size().x - 1, 1}});
    }
}

bool CarInputsLocal::IsSteeringKeyPressed(bool isLeft) {
    return std::ranges::any_of(kSteeringKeys, [isLeft](const SteeringKey& steering) {
        return steering.isLeft == isLeft && Keys::IsPressed(steering.key);
    });
}

// The finger that came last decides.
float CarInputsLocal::TouchSteering() const {
    if (m_steeringTouches.empty()) return 0;
    return IsValidLeftTouch(m_steeringTouches.back().Position) ? -1.0f : 1.0f;
}

int CarInputsLocal::GetIndexOfSteeringTouchByTouchFingerId(int fingerId) const {
    for (size_t i = 0; i < m_steeringTouches.size(); ++i)
        if (m_steeringTouches[i].FingerId == fingerId) return static_cast<int>(i);
    return -1;
}

// FollowTouches takes up a finger only as it comes down, and this one is already down, so it is
// entered here. Outside both corners it goes at the next renewal.
void CarInputsLocal::StoreDriftingTutorialConfirmationTouch(int fingerId, const Vector2& position) {
    if (GetIndexOfSteeringTouchByTouchFingerId(fingerId) < 0)
        m_steeringTouches.push_back({fingerId, position});
}

CarInputsLocal::TouchArea CarInputsLocal::GetTouchAreaDimensionsScaledForScreenSize() {
    const Vector2 screen = Display::Size();
    // The smaller ratio keeps the shape of the areas: 2668 x 1500 doubles them to 890 x 600, while
    // 2000 x 750 leaves them at 445 x 300.
    const float scale = std::min(screen.x / kReferenceResolutionWidth, screen.y / kReferenceResolutionHeight);
    return {
        Vector2(kReferenceResolutionTouchAreaWidth, kReferenceResolutionTouchAreaHeight) * scale,
        Vector2(kReferenceResolutionTouchAreaMarginWidth, kReferenceResolutionTouchAreaMarginHeight) * scale};
}

bool CarInputsLocal::IsValidLeftTouch(const Vector2& position) {
    const auto [size, margin] = GetTouchAreaDimensionsScaledForScreenSize();
    return position.x > margin.x && position.x < size.x && position.y > margin.y && position.y < size.y;
}

// Mirrors the position: x 1000 on a width of 1334 becomes 334, which is below 445 and so counts as
// right.
bool CarInputsLocal::IsValidRightTouch(const Vector2& position) {
    return IsValidLeftTouch({Display::Size().x - position.x, position.y});
}

}  // namespace torvex::game
