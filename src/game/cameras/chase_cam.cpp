#include "game/cameras/chase_cam.h"

#include "core/easing.h"
#include "engine/object/layers.h"
#include "game/cars/car_controller.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr const char* kViewPreference = "RaceCameraView";

}  // namespace

DESCRIBE_VALUE(ChaseCam::CameraShakeParams) {
    FIELDS(m_noise_settings, m_blend_in_duration, m_blend_out_duration, m_duration, m_priority);
}
DESCRIBE_VALUE(ChaseCam::OffRoadCameraShakeParams) {
    FIELDS(m_camera_shake_params, m_wheels_offroad_count, m_floor_materials);
}
DESCRIBE(ChaseCam, Component) {
    FIELDS(m_chase_camera, m_drifting_camera, m_bonnet_camera, m_grill_camera, m_lookback_camera,
           m_lookback_close_camera, m_collison_shake_params, m_boost_shake_params, m_landing_shake_params,
           m_offroad_shake_params, m_offroad_camera_shake_min_speed_mph, m_offroad_camera_shake_max_speed_mph,
           m_collision_camera_shake_min_mass_multiplier, m_collision_camera_shake_max_mass_multiplier,
           m_global_collision_camera_shake_multiplier, m_layer_names_to_ignore_on_collision, m_fov_min,
           m_fov_max, m_fov_max_tween_speed_mph, m_fov_is_boosting_tween_gain,
           m_fov_is_boosting_tween_gain_bonnet, m_fov_is_boosting_tween_gain_grill,
           m_fov_default_tween_damping, m_fov_accelerating_tween_damping, m_fov_after_boost_tween_damping);
}

void ChaseCam::Init(const Ref<CarController>& target) {
    Reset(target);
    const int32_t view = VantorPlayerPrefs::GetInt(kViewPreference);
    m_currentCameraView = static_cast<RaceCameraView>(std::clamp(view, 0, 2));
}

void ChaseCam::Reset(const Ref<CarController>& target) {
    m_target = target;
    m_isFilming = m_cameraLookBackOn = m_in_air = m_is_boosting = false;
    m_active_camera_shake = {};
    m_fov_tween = 0;
    ShowLiveCamera();
    UpdateFieldOfView();
    UpdateShake();
}

void ChaseCam::OnRaceStarted() {
    m_isFilming = true;
    ShowLiveCamera();
}
void ChaseCam::OnRaceFinished() {
    m_isFilming = false;
    ShowLiveCamera();
}

// ---------------------------------------------------------------- views

void ChaseCam::SetCurrentRaceCameraView(RaceCameraView view) {
    m_currentCameraView = view;
    VantorPlayerPrefs::SetInt(kViewPreference, static_cast<int32_t>(view));
}

void ChaseCam::OnCameraChangeButton() {
    SetCurrentRaceCameraView(
        static_cast<RaceCameraView>((static_cast<int32_t>(m_currentCameraView) + 1) % 3));
    ShowLiveCamera();
    Debug::Log("New Race Camera View: {0}", NameOf(m_currentCameraView));
}

void ChaseCam::OnTurnOnCameraLookBack() {
    m_cameraLookBackOn = true;
    ShowLiveCamera();
}
void ChaseCam::OnTurnOffCameraLookBack() {
    m_cameraLookBackOn = false;
    ShowLiveCamera();
}

std::array<Ref<VirtualCamera>, 6> ChaseCam::Cameras() const {
    return {m_chase_camera, m_drifting_camera, m_bonnet_camera,
            m_grill_camera, m_lookback_camera, m_lookback_close_camera};
}

Ref<VirtualCamera> ChaseCam::LiveCamera() const {
    using eDriftingState = CarController::eDriftingState;
    const bool isChasing = m_currentCameraView == RaceCameraView::Chase;
    if (m_cameraLookBackOn) return isChasing ? m_lookback_camera : m_lookback_close_camera;
    if (!isChasing) return m_currentCameraView == RaceCameraView::Bonnet ? m_bonnet_camera : m_grill_camera;
    const bool isDrifting = m_target && m_target->DriftingState == eDriftingState::Drifting;
    return isDrifting && m_drifting_camera ? m_drifting_camera : m_chase_camera;
}

void ChaseCam::ShowLiveCamera() {
    const Ref<VirtualCamera> live = m_isFilming ? LiveCamera() : nullptr;
    for (const Ref<VirtualCamera>& camera : Cameras())
        if (camera) camera->GetNode()->SetActive(camera == live);
}

// ---------------------------------------------------------------- a frame

void ChaseCam::OnUpdate() {
    if (!m_target || m_target->RaceState != CarController::eRaceState::Racing) return;
    UpdateLanding();
    UpdateBoost();
    UpdateOffRoad();
    UpdateShake();
    UpdateFieldOfView();
    if (m_isFilming) ShowLiveCamera();  // a drift begins or ends
}

CameraImpulse ChaseCam::ImpulseOf(const CameraShakeParams& params, float duration) {
    const float sustain = std::max(duration - params.m_blend_in_duration - params.m_blend_out_duration, 0.0f);
    return {params.m_noise_settings, params.m_blend_in_duration, sustain, params.m_blend_out_duration};
}

void ChaseCam::UpdateLanding() {
    constexpr float kLeastForce = 0.1f;
    if (m_target->NumWheelsOnGround == 0) m_in_air = true;
    if (!m_in_air || m_target->NumWheelsOnGround < CarWheel::Count) return;
    m_in_air = false;
    const float force = k_landingForceScale * -m_target->Velocity().y;
    const CameraShakeParams& shake = m_landing_shake_params;
    if (force <= kLeastForce || Clock::Time() - m_lastLandingTime <= shake.m_duration) return;
    ImpulseOf(shake, shake.m_duration).Raise(Clamp01(force));
    m_lastLandingTime = Clock::Time();
}

// The boost rumbles as long as it lasts.
void ChaseCam::UpdateBoost() {
    const bool hasBegun = m_target->Boosting && !m_is_boosting;
    m_is_boosting = m_target->Boosting;
    if (!hasBegun || m_in_air) return;
    const CarUpgrades& upgrades = m_target->Upgrades();
    const float duration = CarAttributes::CalculateBoostDuration(
        m_target->Attributes.Get(), m_target->CarData.Get(), upgrades.BoostUpgradePercent,
        upgrades.BoostDurationAugmentsBonus);
    ImpulseOf(m_boost_shake_params, duration).Raise();
}

void ChaseCam::OnCarCollisionEnter(const Ref<CarController>& car, const Contact& collision) {
    constexpr float kTonne = 1000;
    if (!car || car != m_target || car->RaceState != CarController::eRaceState::Racing || !collision.other)
        return;
    const std::string& layer = Layers::Name(collision.other->GetNode()->Layer());
    const std::vector<std::string>& ignored = m_layer_names_to_ignore_on_collision;
    if (std::find(ignored.begin(), ignored.end(), layer) != ignored.end()) return;
    const float mass = collision.otherBody ? collision.otherBody->Mass() : kTonne;
    const float weight = std::clamp(mass / kTonne, m_collision_camera_shake_min_mass_multiplier,
                                    m_collision_camera_shake_max_mass_multiplier);
    ImpulseOf(m_collison_shake_params, m_collison_shake_params.m_duration)
        .Raise(m_global_collision_camera_shake_multiplier * weight);
}

// ---------------------------------------------------------------- rough ground

void ChaseCam::UpdateOffRoad() {
    if (m_target->NumWheelsOnGround == 0) return;
    const float strength = Fraction(m_target->SpeedMPH, m_offroad_camera_shake_min_speed_mph,
                                    m_offroad_camera_shake_max_speed_mph);
    for (const OffRoadCameraShakeParams& shake : m_offroad_shake_params) {
        const auto& rough = shake.m_floor_materials;
        const auto& floors = m_target->FloorMaterialTypesCurrent;
        const auto wheels = std::count_if(floors.begin(), floors.end(), [&](eFloorMaterial floor) {
            return std::find(rough.begin(), rough.end(), floor) != rough.end();
        });
        if (wheels >= shake.m_wheels_offroad_count)
            InitiateCameraShake(shake.m_camera_shake_params, strength);
    }
}

// The more important one wins; what plays already goes on.
void ChaseCam::InitiateCameraShake(const CameraShakeParams& shake_params, float fixed_damping) {
    ActiveCameraShake& active = m_active_camera_shake;
    const bool isOther = active.m_params && active.m_params != &shake_params;
    if (isOther && active.m_params->m_priority >= shake_params.m_priority) return;
    active = {&shake_params, shake_params.m_duration, fixed_damping, active.m_blend};
}

void ChaseCam::UpdateShake() {
    ActiveCameraShake& active = m_active_camera_shake;
    if (active.m_params) {
        active.m_duration -= Clock::Step();
        const bool isFading = active.m_duration <= 0;
        const float duration =
            isFading ? active.m_params->m_blend_out_duration : active.m_params->m_blend_in_duration;
        const float step = duration > 0 ? Clock::Step() / duration : 1;
        active.m_blend = MoveTowards(active.m_blend, isFading ? 0.0f : 1.0f, step);
        if (m_in_air || (isFading && active.m_blend == 0)) active = {};
    }
    const float strength = EasingFunctions::SineEaseInOut(active.m_blend) * active.m_fixed_damping;
    for (const Ref<VirtualCamera>& camera : Cameras()) {
        if (!camera) continue;
        if (active.m_params) camera->m_noise = active.m_params->m_noise_settings;
        camera->m_noiseAmplitude = strength;
    }
}

// ---------------------------------------------------------------- lens

void ChaseCam::UpdateFieldOfView() {
    const float gain = m_currentCameraView == RaceCameraView::Chase    ? m_fov_is_boosting_tween_gain
                       : m_currentCameraView == RaceCameraView::Bonnet ? m_fov_is_boosting_tween_gain_bonnet
                                                                       : m_fov_is_boosting_tween_gain_grill;
    const float speed = m_target ? m_target->SpeedMPH : 0;
    const float target = std::min(speed / m_fov_max_tween_speed_mph, 1.0f) + (m_is_boosting ? gain : 0);
    const float rate = target > m_fov_tween ? m_fov_accelerating_tween_damping
                       : m_fov_tween > 1    ? m_fov_after_boost_tween_damping
                                            : m_fov_default_tween_damping;
    m_fov_tween += (target - m_fov_tween) * Clamp01(rate * Clock::Step());
    const float fieldOfView = m_fov_min + m_fov_tween * (m_fov_max - m_fov_min);
    for (const Ref<VirtualCamera>& camera :
         {m_chase_camera, m_drifting_camera, m_bonnet_camera, m_grill_camera})
        if (camera) camera->m_fieldOfView = fieldOfView;
}

}  // namespace torvex::game
