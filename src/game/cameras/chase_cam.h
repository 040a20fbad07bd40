// Films the drive: from behind, from the bonnet, from the grille, and back. The lens widens with speed and boost, and
// the picture shakes with what the car goes through.
#pragma once

#include "engine/camera/virtual_camera.h"
#include "engine/object/event_subscriber.h"
#include "engine/physics/physics.h"
#include "game/data/cars/car_data.h"

namespace torvex::game {

class CameraOverrideAsset;
class CarController;

class ChaseCam : public EventSubscriber {
    REGISTERED(ChaseCam)
public:
    NESTED_ENUM(RaceCameraView, int32_t, Chase, Bonnet, Grill)
    NESTED_ENUM(RaceLookBackCameraView, int32_t, LookBack = 3, LookBackClose = 4)
    static constexpr float k_landingForceScale = 0.2f;

    struct CameraShakeParams {
        REGISTERED_VALUE(CameraShakeParams)
        CameraNoise m_noise_settings;
        float m_blend_in_duration = 0, m_blend_out_duration = 0, m_duration = 0;  // seconds
        int32_t m_priority = 0;
    };
    // Shakes while that many wheels are on one of the floors.
    struct OffRoadCameraShakeParams {
        REGISTERED_VALUE(OffRoadCameraShakeParams)
        CameraShakeParams m_camera_shake_params;
        int32_t m_wheels_offroad_count = 2;
        std::vector<eFloorMaterial> m_floor_materials;
    };

    // The player's choice; it outlives races and sessions.
    RaceCameraView CurrentRaceCameraView() const { return m_currentCameraView; }
    void SetCurrentRaceCameraView(RaceCameraView view);

    // Of the live view among the five, looking back or not.
    int GetCurrentCameraViewIndex() const;
    Vector3 GetCurrentCameraPosition() const;

    // While the rig's spring does the following, the views have no damping of their own.
    void Init(const Ref<CarController>& target, bool overrideDamping);
    void Reset(const Ref<CarController>& target);
    void UpdateOverrides(bool overrideDamping);  // with what the car asks for
    void OnRaceStarted();
    void OnRaceFinished();
    void OnCarCollisionEnter(const Ref<CarController>& car, const Contact& collision);
    void OnCameraChangeButton();
    void OnTurnOnCameraLookBack();
    void OnTurnOffCameraLookBack();

    void OnCreate() override;
    void OnUpdate() override;

protected:
    void Subscribe() override;

private:
    // The one that plays.
    struct ActiveCameraShake {
        const CameraShakeParams* m_params = nullptr;  // none while the picture is calm
        float m_duration = 0;                         // seconds left
        float m_fixed_damping = 0;                    // its strength, 0 to 1
        float m_blend = 0;                            // how far it has swelled, 0 to 1
        bool m_isSwelling = false;                    // its duration doesn't run yet
    };

    std::array<Ref<VirtualCamera>, 6> Cameras() const;
    void ApplyOverrides(const Ref<VirtualCamera>& camera, const Shared<CameraOverrideAsset>& asset,
                        bool overrideDamping) const;
    bool CanChangeActiveCamera() const;
    Ref<VirtualCamera> LiveCamera() const;
    void ShowLiveCamera();
    void UpdateRoll() const;
    void UpdateLanding();
    void UpdateBoost();
    void UpdateOffRoad();
    void CountFloors();
    void InitiateCameraShake(const CameraShakeParams& shake_params, float fixed_damping);
    bool ShouldCancelActiveShake() const { return m_in_air; }
    void UpdateShake();
    void AdvanceShake();
    void UpdateFieldOfView();

    Ref<VirtualCamera> m_chase_camera, m_drifting_camera, m_bonnet_camera, m_grill_camera, m_lookback_camera,
        m_lookback_close_camera;

    // ---- shakes
    CameraShakeParams m_collison_shake_params, m_boost_shake_params, m_landing_shake_params;
    std::vector<OffRoadCameraShakeParams> m_offroad_shake_params;
    float m_offroad_camera_shake_min_speed_mph = 10, m_offroad_camera_shake_max_speed_mph = 120;
    float m_collision_camera_shake_min_mass_multiplier = 0.2f,
          m_collision_camera_shake_max_mass_multiplier = 1;  // of a tonne that is hit
    float m_global_collision_camera_shake_multiplier = 0.2f;
    std::vector<std::string> m_layer_names_to_ignore_on_collision;
    bool m_test_force_active = false;  // a developer sets it to feel a landing

    // ---- lens, in degrees. Boost adds its gain to the 1 of full speed.
    float m_fov_min = 50, m_fov_max = 70, m_fov_max_tween_speed_mph = 50;
    float m_fov_is_boosting_tween_gain = 1.5f, m_fov_is_boosting_tween_gain_bonnet = 1.5f,
          m_fov_is_boosting_tween_gain_grill = 1.5f;
    float m_fov_default_tween_damping = 1, m_fov_accelerating_tween_damping = 5,
          m_fov_after_boost_tween_damping = 2.5f;  // per second

    Ref<CarController> m_target;
    std::vector<Ref<VirtualCamera>> m_raceVCams;         // by view; empty before the first race
    std::vector<Ref<VirtualCamera>> m_noise_components;  // those that rough ground shakes
    CameraImpulse m_impulseDefinitionCollision, m_impulseDefinitionBoost, m_impulseDefinitionLanding;
    std::array<int, static_cast<size_t>(eFloorMaterial::Reset) + 1>
        m_material_hit_counts{};  // wheels, by floor
    Vector3 m_defaultDampingValuesRace{0}, m_defaultDampingValuesDrift{0};
    uint32_t m_layer_mask_to_ignore_on_collision = 0;
    RaceCameraView m_currentCameraView = RaceCameraView::Chase;
    bool m_isFilming = false, m_cameraLookBackOn = false;
    ActiveCameraShake m_active_camera_shake;
    bool m_in_air = false, m_is_boosting = false;
    double m_lastLandingTime = -std::numeric_limits<double>::infinity();
    float m_fov_tween = 0;
};

}  // namespace torvex::game
