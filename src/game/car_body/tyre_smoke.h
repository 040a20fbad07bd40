// The smoke of a sliding tyre follows the view on it.
#pragma once

#include "engine/render/camera.h"
#include "engine/render/particles.h"

namespace torvex::game {

// Ends its node's smoke once the camera looks at it from a side on which it would only hide the road.
class TyreSmokeFillerController : public Component {
    REGISTERED(TyreSmokeFillerController)
public:
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    Vector3 disableVector = kForward;  // in the node's space
    float disableThreshold = 0.5f;     // cosine of the angle between that and the way to the camera
    Ref<ParticleSystem> thisParticleSystem;
};

// Gives its node's smoke the shape that looks best from where the camera is, and hurries it along with the car.
class TyreSmokeVortexController : public Component {
    REGISTERED(TyreSmokeVortexController)
public:
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    Asset<Mesh> standardMesh, swapMeshA, swapMeshB;
    Vector3 meshSwapVector = kForward;                            // in the node's space
    float meshSwapThresholdA = 0.5f, meshSwapThresholdB = -0.8f;  // A above, B below: cosines as above
    float movingPlaybackSpeed = 2;                                // 0 leaves it as it is
    float movingThreshold = 0.1f;                                 // metres a frame, squared, a second

    Ref<ParticleSystem> thisParticleSystem;
    Vector3 posLastFrame{0}, posThisFrame{0};
};

}  // namespace torvex::game
