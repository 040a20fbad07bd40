/*
 * Keeps at most one of six virtual cameras active while a race is filmed, and steers their lens,
 * roll and noise from the state of the target car. Init has to run first, because it fills the
 * list of views that the switching code indexes and hands the car to Reset and UpdateOverrides.
 * After that OnUpdate does the work of a frame, but only while the car is racing. Landing, boost
 * and collision raise impulses, whereas rough ground goes through a single active shake that is
 * blended here and written to the cameras as noise. The in-air flag links these parts: it holds
 * back the boost rumble and cancels the active shake.
 */
#include "game/cameras/chase_cam.h"

#include "core/easing.h"
#include "core/events/game_event_codes.h"
#include "engine/object/layers.h"
#include "game/cameras/tilt_roll.h"
#include "game/cars/camera_override_asset.h"
#include "game/cars/car_controller.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr const char* kViewPreference = "RaceCameraView";

CameraImpulse ImpulseOf(const ChaseCam::CameraShakeParams& params) {
    // What the two blends leave of the duration is held at full strength: 1 s with blends of 0.2
    // and 0.3 leaves 0.5. Blends longer than the duration leave 0 rather than a negative time.
    const float sustain =
        std::max(params.m_duration - params.m_blend_in_duration - params.m_blend_out_duration, 0.0f);
    return {params.m_noise_settings, params.m_blend_in_duration, sustain, params.m_blend_out_duration};
}

}  // namespace

DESCRIBE_VALUE(ChaseCam::CameraShakeParams) {
    FIELDS(m_noise_settings, m_blend_in_duration, m_blend_out_duration, m_duration, m_priority);
}
DESCRIBE_VALUE(ChaseCam::OffRoadCameraShakeParams) {
    FIELDS(m_camera_shake_params, m_wheels_offroad_count, m_floor_materials);
}
DESCRIBE(ChaseCam, EventSubscriber) {
    FIELDS(m_chase_camera, m_drifting_camera, m_bonnet_camera, m_grill_camera, m_lookback_camera,
           m_lookback_close_camera, m_collison_shake_params, m_boost_shake_params, m_landing_shake_params,
           m_offroad_shake_params, m_offroad_camera_shake_min_speed_mph, m_offroad_camera_shake_max_speed_mph,
           m_collision_camera_shake_min_mass_multiplier, m_collision_camera_shake_max_mass_multiplier,
           m_global_collision_camera_shake_multiplier, m_layer_names_to_ignore_on_collision, m_fov_min,
           m_fov_max, m_fov_max_tween_speed_mph, m_fov_is_boosting_tween_gain,
           m_fov_is_boosting_tween_gain_bonnet, m_fov_is_boosting_tween_gain_grill,
           m_fov_default_tween_damping, m_fov_accelerating_tween_damping, m_fov_after_boost_tween_damping,
           m_test_force_active);
}

void ChaseCam::OnCreate() {
    EventSubscriber::OnCreate();
    // The damping has to be copied before UpdateOverrides first writes to the cameras; it is what
    // ApplyOverrides puts back for a car that has no override asset.
    if (m_chase_camera) m_defaultDampingValuesRace = m_chase_camera->m_damping;
    if (m_drifting_camera) m_defaultDampingValuesDrift = m_drifting_camera->m_damping;
    m_impulseDefinitionCollision = ImpulseOf(m_collison_shake_params);
    m_impulseDefinitionBoost = ImpulseOf(m_boost_shake_params);
    m_impulseDefinitionLanding = ImpulseOf(m_landing_shake_params);
}

void ChaseCam::Subscribe() {
    // UpdateRoll writes nothing when TiltRoll yields no value, so the last roll would stay on the
    // cameras if it weren't cleared here.
    SubscribeTo(GameEventCode::TiltControls_Off, [this] {
        for (const Ref<VirtualCamera>& camera : Cameras())
            if (camera) camera->m_roll = 0;
    });
}

void ChaseCam::Init(const Ref<CarController>& target, bool overrideDamping) {
    // The order must match the values of RaceCameraView (0 to 2) and RaceLookBackCameraView (3 and
    // 4), since LiveCamera uses them as indexes. A camera that the rig lacks keeps its null slot,
    // or the later ones would shift. The drifting camera has no slot, as LiveCamera swaps it in
    // for the chase camera.
    m_raceVCams = {m_chase_camera, m_bonnet_camera, m_grill_camera, m_lookback_camera,
                   m_lookback_close_camera};
    m_noise_components = m_raceVCams;
    // Here the nulls can go, because nothing indexes this list, and UpdateShake dereferences its
    // entries without a check.
    std::erase_if(m_noise_components, [](const Ref<VirtualCamera>& camera) { return !camera; });
    // Reset stores the target that UpdateOverrides reads, so it comes first.
    Reset(target);
    UpdateOverrides(overrideDamping);
    // Built from zero each time, so a second Init doesn't keep layers from the first.
    m_layer_mask_to_ignore_on_collision = 0;
    for (const std::string& layer : m_layer_names_to_ignore_on_collision)
        m_layer_mask_to_ignore_on_collision |= Layers::Mask({layer});
    const int32_t view = VantorPlayerPrefs::GetInt(kViewPreference);
    // A stored number outside the three forward views would index the wrong slot or none, so it is
    // clamped: 7 becomes 2, the grille.
    m_currentCameraView = static_cast<RaceCameraView>(std::clamp(view, 0, 2));
}

void ChaseCam::Reset(const Ref<CarController>& target) {
    m_target = target;
    // With filming off, the ShowLiveCamera call below turns every camera off until OnRaceStarted.
    m_isFilming = m_cameraLookBackOn = m_in_air = m_is_boosting = false;
    // Clearing the shake before UpdateShake makes that call write a strength of 0, so no noise
    // carries over from the previous run.
    m_active_camera_shake = {};
    m_fov_tween = 0;
    ShowLiveCamera();
    UpdateFieldOfView();
    UpdateShake();
}

void ChaseCam::UpdateOverrides(bool overrideDamping) {
    if (!m_target) return;
    ApplyOverrides(m_chase_camera, m_target->ChaseCameraOverride.Get(), overrideDamping);
    ApplyOverrides(m_lookback_camera, m_target->ChaseCameraOverride.Get(), overrideDamping);
    ApplyOverrides(m_drifting_camera, m_target->DriftCameraOverride.Get(), overrideDamping);
}

void ChaseCam::ApplyOverrides(const Ref<VirtualCamera>& camera, const Shared<CameraOverrideAsset>& asset,
                              bool overrideDamping) const {
    if (!camera) return;
    // Each value of the asset has its own switch, and one that is off leaves the camera's present
    // value alone. Without an asset only the damping is put back.
    if (asset) {
        if (asset->m_body_follow_offset_active) camera->m_followOffset = asset->m_body_follow_offset;
        if (asset->m_body_x_damping_active) camera->m_damping.x = asset->m_body_x_damping;
        if (asset->m_body_y_damping_active) camera->m_damping.y = asset->m_body_y_damping;
        if (asset->m_body_z_damping_active) camera->m_damping.z = asset->m_body_z_damping;
        if (asset->m_body_pitch_damping_active) camera->m_pitchDamping = asset->m_body_pitch_damping;
        if (asset->m_body_yaw_damping_active) camera->m_yawDamping = asset->m_body_yaw_damping;
        if (asset->m_aim_tracked_object_offset_active)
            camera->m_trackedObjectOffset = asset->m_aim_tracked_object_offset;
    } else {
        camera->m_damping =
            camera == m_chase_camera ? m_defaultDampingValuesRace : m_defaultDampingValuesDrift;
    }
    // This comes last so that it wins over both the asset and the defaults. Pitch and yaw damping
    // are separate fields and keep their values.
    if (overrideDamping) camera->m_damping = Vector3(0);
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
    // This stores and saves the choice but switches no camera. The change shows with the next
    // ShowLiveCamera, which OnCameraChangeButton calls itself and OnUpdate calls while filming.
    m_currentCameraView = view;
    VantorPlayerPrefs::SetInt(kViewPreference, static_cast<int32_t>(view));
}

bool ChaseCam::CanChangeActiveCamera() const {
    // This tells whether Init has run, not whether the rig has cameras: after Init the list has
    // five slots, even if some are null.
    if (m_raceVCams.empty()) Debug::Log("ChangeActiveCamera: m_raceVcams is null");
    return !m_raceVCams.empty();
}

void ChaseCam::OnCameraChangeButton() {
    if (!CanChangeActiveCamera()) return;
    // Steps through the forward views and wraps around: 0, 1, 2, then (2 + 1) % 3 = 0. Looking
    // back is a separate flag, so the two look-back indexes are never stored as the player's
    // choice.
    SetCurrentRaceCameraView(
        static_cast<RaceCameraView>((static_cast<int32_t>(m_currentCameraView) + 1) % 3));
    ShowLiveCamera();
    Debug::Log("New Race Camera View: {0}", NameOf(m_currentCameraView));
}

void ChaseCam::OnTurnOnCameraLookBack() {
    if (!CanChangeActiveCamera()) return;
    // The chosen forward view stays untouched, so turning the flag off returns to it.
    m_cameraLookBackOn = true;
    ShowLiveCamera();
}
void ChaseCam::OnTurnOffCameraLookBack() {
    if (!CanChangeActiveCamera()) return;
    m_cameraLookBackOn = false;
    ShowLiveCamera();
}

std::array<Ref<VirtualCamera>, 6> ChaseCam::Cameras() const {
    // Entries may be null, so callers have to check each one.
    return {m_chase_camera, m_drifting_camera, m_bonnet_camera,
            m_grill_camera, m_lookback_camera, m_lookback_close_camera};
}

int ChaseCam::GetCurrentCameraViewIndex() const {
    if (!m_cameraLookBackOn) return static_cast<int>(m_currentCameraView);
    // From the chase view looking back gives index 3; from the bonnet or the grille it gives 4.
    return static_cast<int>(m_currentCameraView == RaceCameraView::Chase
                                ? RaceLookBackCameraView::LookBack
                                : RaceLookBackCameraView::LookBackClose);
}

Vector3 ChaseCam::GetCurrentCameraPosition() const {
    // LiveCamera doesn't ask whether filming is on, so this gives the view's position even while
    // all cameras are off. Before Init there is no live camera, and the rig's own node stands in.
    const Ref<VirtualCamera> live = LiveCamera();
    return (live ? live->GetNode() : GetNode())->Position();
}

// A view that the rig lacks is filmed from behind.
Ref<VirtualCamera> ChaseCam::LiveCamera() const {
    if (m_raceVCams.empty()) return nullptr;
    const Ref<VirtualCamera>& view = m_raceVCams[static_cast<size_t>(GetCurrentCameraViewIndex())];
    // Any view other than the chase camera is returned as it is, even during a drift. A null slot
    // falls through to the same choice as the chase view, so a missing look-back camera also ends
    // at the drifting or chase camera.
    if (view && view != m_chase_camera) return view;
    const bool isDrifting = m_target && m_target->DriftingState == CarController::eDriftingState::Drifting;
    return isDrifting && m_drifting_camera ? m_drifting_camera : m_chase_camera;
}

void ChaseCam::ShowLiveCamera() {
    // While not filming, live is null and equals none of the cameras that pass the check below, so
    // all of them go off.
    const Ref<VirtualCamera> live = m_isFilming ? LiveCamera() : nullptr;
    for (const Ref<VirtualCamera>& camera : Cameras())
        if (camera) camera->GetNode()->SetActive(camera == live);
}

// ---------------------------------------------------------------- a frame

void ChaseCam::OnUpdate() {
    // Outside racing nothing below runs, so lens, roll and noise keep their last values until
    // Reset or the next racing frame.
    if (!m_target || m_target->RaceState != CarController::eRaceState::Racing) return;
    // The exchange clears the flag as it reads it, so one setting gives one impulse.
    if (std::exchange(m_test_force_active, false)) m_impulseDefinitionLanding.Raise();
    // Landing goes first because it updates m_in_air, which UpdateBoost and the shake read in the
    // same frame. UpdateOffRoad precedes UpdateShake so that a shake it starts is blended and
    // written at once, and UpdateFieldOfView needs the boost flag that UpdateBoost sets.
    UpdateLanding();
    UpdateBoost();
    UpdateOffRoad();
    UpdateShake();
    UpdateFieldOfView();
    if (m_isFilming) ShowLiveCamera();  // a drift begins or ends
    UpdateRoll();
}

// The two views from behind roll together, since they take turns.
void ChaseCam::UpdateRoll() const {
    const std::optional<float> roll = TiltRoll();
    if (!roll) return;
    const Ref<VirtualCamera> live = LiveCamera();
    // Both cameras behind the car get the roll, including the inactive one, so a drift that begins
    // or ends doesn't make the horizon jump.
    if (live != m_chase_camera && live != m_drifting_camera) return ApplyCameraRoll(live, *roll);
    ApplyCameraRoll(m_chase_camera, *roll);
    ApplyCameraRoll(m_drifting_camera, *roll);
}

void ChaseCam::UpdateLanding() {
    constexpr float kLeastForce = 0.1f;
    // The car counts as airborne once no wheel touches, and as landed only when all of them do. In
    // between the flag keeps its value, so a landing on one wheel first is still one landing.
    if (m_target->NumWheelsOnGround == 0) m_in_air = true;
    if (!m_in_air || m_target->NumWheelsOnGround < CarWheel::Count) return;
    m_in_air = false;
    // Falling makes y negative, hence the minus. A fall at 2 units per second gives 0.4, one at
    // 0.3 gives 0.06 and is too weak to raise, and from 5 upwards Clamp01 holds the force at 1.
    const float force = k_landingForceScale * -m_target->Velocity().y;
    // A landing within the duration of the last one that was raised is dropped, so that impulses
    // don't pile up over bumps. The stored time starts at minus infinity, which lets the first
    // landing through.
    if (force <= kLeastForce || Clock::Time() - m_lastLandingTime <= m_landing_shake_params.m_duration)
        return;
    m_impulseDefinitionLanding.Raise(Clamp01(force));
    m_lastLandingTime = Clock::Time();
}

// The boost rumbles as long as it lasts.
void ChaseCam::UpdateBoost() {
    // The previous flag has to be read before the next line overwrites it. Since it is updated
    // before the early return, a boost that begins in the air raises no rumble later, after the
    // car lands; the next boost does.
    const bool hasBegun = m_target->Boosting && !m_is_boosting;
    m_is_boosting = m_target->Boosting;
    if (!hasBegun || m_in_air) return;
    m_boost_shake_params.m_duration = m_target->BoostDrainDuration;
    // ImpulseOf works the sustain out of the duration, so the impulse must be rebuilt after the
    // duration changes.
    m_impulseDefinitionBoost = ImpulseOf(m_boost_shake_params);
    m_impulseDefinitionBoost.Raise();
}

void ChaseCam::OnCarCollisionEnter(const Ref<CarController>& car, const Contact& collision) {
    constexpr float kTonne = 1000;
    if (!car || car != m_target || car->RaceState != CarController::eRaceState::Racing || !collision.other)
        return;
    // The mask has one bit per layer: shifting it right by the layer number brings that layer's
    // bit to the lowest place.
    if (m_layer_mask_to_ignore_on_collision >> collision.other->GetNode()->Layer() & 1) return;
    // Something without a body has no mass to read and counts as 1000. With the default limits and
    // multiplier, a mass of 500 weighs 0.5 and raises 0.1, 50 is lifted to 0.2 and raises 0.04,
    // and 3000 is held at 1 and raises 0.2.
    const float mass = collision.otherBody ? collision.otherBody->Mass() : kTonne;
    const float weight = std::clamp(mass / kTonne, m_collision_camera_shake_min_mass_multiplier,
                                    m_collision_camera_shake_max_mass_multiplier);
    m_impulseDefinitionCollision.Raise(m_global_collision_camera_shake_multiplier * weight);
}

// ---------------------------------------------------------------- rough ground

void ChaseCam::CountFloors() {
    m_material_hit_counts.fill(0);
    for (const eFloorMaterial floor : m_target->FloorMaterialTypesCurrent)
        if (const auto kind = static_cast<size_t>(floor); kind < m_material_hit_counts.size())
            ++m_material_hit_counts[kind];
}

void ChaseCam::UpdateOffRoad() {
    if (m_target->NumWheelsOnGround == 0) return;
    CountFloors();
    const float strength = Fraction(m_target->SpeedMPH, m_offroad_camera_shake_min_speed_mph,
                                    m_offroad_camera_shake_max_speed_mph);
    for (const OffRoadCameraShakeParams& shake : m_offroad_shake_params) {
        // The wheels are summed over all floors of the entry, so with the default count of 2, one
        // wheel on each of two listed floors is enough.
        int wheels = 0;
        for (const eFloorMaterial floor : shake.m_floor_materials)
            wheels += m_material_hit_counts.at(static_cast<size_t>(floor));
        if (wheels >= shake.m_wheels_offroad_count)
            InitiateCameraShake(shake.m_camera_shake_params, strength);
    }
}

// What plays already goes on; a more important one takes over at once; only a calm picture swells.
void ChaseCam::InitiateCameraShake(const CameraShakeParams& shake_params, float fixed_damping) {
    ActiveCameraShake& active = m_active_camera_shake;
    // Shakes are told apart by address, so the entries of m_offroad_shake_params must stay where
    // they are in memory while one plays. An equal priority doesn't displace the current shake.
    // One that takes over doesn't swell, and AdvanceShake puts it at full blend as long as its
    // duration is above 0.
    if (active.m_params != &shake_params) {
        if (active.m_params && active.m_params->m_priority >= shake_params.m_priority) return;
        active.m_isSwelling = !active.m_params;
        active.m_params = &shake_params;
    }
    // UpdateOffRoad comes here on each frame that the wheels qualify, which refills the time. The
    // countdown thus really runs only after the car leaves the floor.
    active.m_duration = shake_params.m_duration;
    active.m_fixed_damping = fixed_damping;
}

void ChaseCam::UpdateShake() {
    const ActiveCameraShake& active = m_active_camera_shake;
    // This may clear the shake. As active is a reference, the lines below then see no parameters
    // and a blend of 0, and write zero strength to the cameras.
    if (active.m_params) AdvanceShake();
    const float strength = EasingFunctions::SineEaseInOut(active.m_blend) * active.m_fixed_damping;
    for (const Ref<VirtualCamera>& camera : m_noise_components) {
        if (active.m_params) camera->m_noise = active.m_params->m_noise_settings;
        camera->m_noiseAmplitude = camera->m_noiseFrequency = strength;
    }
}

// It swells and fades in real time, and lasts in game time.
void ChaseCam::AdvanceShake() {
    ActiveCameraShake& active = m_active_camera_shake;
    const auto blendTo = [&](float end, float seconds) {
        // The step is the share of the blend that this frame covers: 0.1 s of a 0.5 s blend moves
        // it by 0.2. A blend of 0 seconds jumps to its end at once and avoids the division.
        active.m_blend = MoveTowards(active.m_blend, end, seconds > 0 ? Clock::UnscaledStep() / seconds : 1);
        return active.m_blend == end;
    };
    // In the air the shake ends without its fade.
    if (ShouldCancelActiveShake()) {
        active = {};
    } else if (active.m_isSwelling) {
        active.m_isSwelling = !blendTo(1, active.m_params->m_blend_in_duration);
    } else if (active.m_duration > 0) {
        active.m_duration -= Clock::Step();
        // A shake that took over from another skipped the swell and may start with a partial
        // blend; this brings it to full.
        active.m_blend = 1;
    } else if (blendTo(0, active.m_params->m_blend_out_duration)) {
        active = {};
    }
}

// ---------------------------------------------------------------- lens

void ChaseCam::UpdateFieldOfView() {
    const float gain = m_currentCameraView == RaceCameraView::Chase    ? m_fov_is_boosting_tween_gain
                       : m_currentCameraView == RaceCameraView::Bonnet ? m_fov_is_boosting_tween_gain_bonnet
                                                                       : m_fov_is_boosting_tween_gain_grill;
    const float speed = m_target ? m_target->SpeedMPH : 0;
    // Full speed gives 1 and boost adds to it, so the tween may pass 1 and the lens may pass
    // m_fov_max. With the defaults, 25 mph gives 0.5 and 60 degrees, 50 mph gives 1 and 70, and
    // boosting at that speed aims for 2.5 and 100.
    const float target = std::min(speed / m_fov_max_tween_speed_mph, 1.0f) + (m_is_boosting ? gain : 0);
    // Only boost brings the tween above 1, so a falling value up there means that a boost has
    // ended, and it comes back at its own rate.
    const float rate = target > m_fov_tween ? m_fov_accelerating_tween_damping
                       : m_fov_tween > 1    ? m_fov_after_boost_tween_damping
                                            : m_fov_default_tween_damping;
    // Covers a share of the remaining gap: a rate of 5 with a step of 0.02 s closes a tenth of it.
    // The clamp keeps a long frame from overshooting the target.
    m_fov_tween += (target - m_fov_tween) * Clamp01(rate * Clock::Step());
    const float fieldOfView = m_fov_min + m_fov_tween * (m_fov_max - m_fov_min);
    // The two look-back cameras are left out and keep their own field of view.
    for (const Ref<VirtualCamera>& camera :
         {m_chase_camera, m_drifting_camera, m_bonnet_camera, m_grill_camera})
        if (camera) camera->m_fieldOfView = fieldOfView;
}

}  // namespace torvex::game
