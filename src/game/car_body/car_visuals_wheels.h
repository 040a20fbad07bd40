// How a car's wheels look, and how its body sways on them.
#pragma once

#include "engine/physics/physics.h"
#include "engine/render/mesh.h"
#include "game/car_body/car_wheel.h"

namespace torvex::game {

struct CarWheelLooks {
    using WheelRenderers =
        std::array<Ref<MeshRenderer>, CarWheel::Count>;  // none where a wheel lacks the part

    // ---- the template
    float MaxWheelBlurSpeed = 30, MaxWheelBlurOpacity = 0.75f;  // mph
    float WheelAODepthScale = 0.5f, WheelAODepthOffset = 0.5f, WheelAOHeightScale = 0.5f,
          WheelAOHeightOffset = 0.5f;
    // How high a hub may rise over its collider.
    float MaxWheelCompressionFront = std::numeric_limits<float>::infinity();
    float MaxWheelCompressionRear = std::numeric_limits<float>::infinity();
    bool WheelBackfaceBlocker = true;
    Asset<Template> WheelBackfaceBlockerPrefab;

    // ---- the wheels as they are shown
    WheelRenderers WheelMeshRenderers, WheelSpokeMeshRenderers, WheelSpokeBlurredMeshRenderers,
        BrakeCaliperMeshRenderers;
    // Metres by which the rear wheels look larger than they drive, and the front wheels larger than those.
    float WheelRadiusOffset = 0, FrontWheelRadiusOffset = 0;
    float FrontWheelCamber = 0, RearWheelCamber = 0;
    bool WheelBlurEnabled = false;
    std::array<Ref<Node>, CarWheel::Count> m_wheelBackFaceBlockers;
    std::array<float, CarWheel::Count> m_wheelTurns{};  // degrees that each has rolled
    std::array<float, CarWheel::Count> WheelBobble{};   // metres that the ground shakes it
    float LastFrontWheelBlurAmount = 0, LastRearWheelBlurAmount = 0;

    const PropertyID AOHorizPlanePropertyID{"_AOHorizPlane"}, AOVertPlanePropertyID{"_AOVertPlane"},
        AOPlaneScaleAndOffsetsPropertyID{"_AOPlaneScaleAndOffsets"};
    const PropertyID WheelBlurPropertyID{"_AlbedoBlurAmount"},
        WheelSpokesOpacityPropertyID{"_WheelSpokesOpacity"};

    static Vector3 CalculateBobble(const Vector3& position, const Vector3& up, float amount,
                                   float speedSquared);
    static Vector3 GetFloorPos(const WheelCollider& collider);
};

struct CarSway {
    // ---- the template: degrees, and speeds in mph
    float BodyPitchAccelForce = -1, BodyPitchAccelMax = 3, BodyPitchDecelMax = 3,
          BodyPitchHeightScale = 0.01f;
    float BodyPitchForceSmoothing = 0.95f, BodyPitchMaxForceSpeed = 10, BodyPitchMaxSpeed = 40;
    float BodyRollForce = -0.05f, BodyRollMax = 10, BodyRollHeightScale = 0.005f,
          BodyRollForceSmoothing = 0.9f;

    // ---- the last step
    float SmoothedPitchForce = 0, SmoothedRollForce = 0, LastCarSpeedMS = 0, LastCarAng = 0;
    Quaternion VisualBodyDefaultRotation{1, 0, 0, 0};
    Vector3 VisualBodyDefaultPosition{0};

    // A share that is kept in each of 60 steps a second, for the step that runs now.
    static float GetTimeAdjustedFilterDamping(float damping);
};

}  // namespace torvex::game
