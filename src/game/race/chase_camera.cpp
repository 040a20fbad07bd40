#include "game/race/chase_camera.h"

#include "engine/render/camera.h"
#include "game/cars/car_controller.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

struct View {
    float distance, height;  // metres from the car
};
constexpr View kViews[] = {{5.6f, 2.1f}, {7.8f, 2.9f}};
constexpr float kAimHeight = 1.1f;
constexpr float kFieldOfView = 56, kFieldOfViewAtSpeed = 72;  // degrees
constexpr float kFastest = 60;                                // m/s

// How much of a gap closes in this frame, for a gap that halves in the given time.
float Closing(float halfTime) { return 1 - std::exp2(-Clock::Step() / halfTime); }

}  // namespace

DESCRIBE(ChaseCamera, Component) {}

void ChaseCamera::OnLateUpdate() {
    const Ref<CarController> car = RaceController::Exists() ? RaceController::Get()->PlayerCar : nullptr;
    if (!car) return;
    const Vector3 position = car->GetNode()->Position(), velocity = car->Rigidbody->Velocity();
    // In a slide it looks where the car goes rather than where it points.
    Vector3 wanted = car->GetNode()->Forward();
    if (car->SpeedMS > 5) wanted = Normalised(wanted) + 0.8f * Normalised(velocity);
    wanted = Normalised(wanted * Vector3(1, 0, 1));
    if (!std::exchange(m_isFollowing, true)) {
        m_direction = wanted;
        m_height = position.y;
    }
    m_direction = Normalised(Lerp(m_direction, wanted, Closing(0.12f)));
    m_height = Lerp(m_height, position.y, Closing(0.05f));
    m_speed = Lerp(m_speed, car->SpeedMS, Closing(0.4f));

    const Vector3 at(position.x, m_height, position.z);
    const View& view = kViews[m_view % std::size(kViews)];
    const Vector3 direction = m_isLookingBack ? -m_direction : m_direction;
    const Vector3 eye = at - direction * view.distance + kUp * view.height;
    GetNode()->SetWorldPose({eye, LookRotation(at + kUp * kAimHeight + direction * 3.0f - eye)});
    if (const Ref<Camera> camera = Find<Camera>())
        camera->m_fieldOfView = Lerp(kFieldOfView, kFieldOfViewAtSpeed, Clamp01(m_speed / kFastest));
}

}  // namespace torvex::game
