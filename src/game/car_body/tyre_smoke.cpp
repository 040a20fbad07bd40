/*
 * Two components steer the particle system on their own node in late update, judging by how
 * squarely one direction of the node points at the main camera. The filler only switches emission
 * off, while the vortex keeps choosing a mesh and a playback speed. Both disable themselves in
 * OnCreate if there is no particle system, so the updates use it unchecked.
 */
#include "game/car_body/tyre_smoke.h"

#include "engine/engine.h"

namespace torvex::game {
namespace {

// Of the angle between a direction of a node and the way from there to the camera. None without one.
std::optional<float> CosineToCamera(const Node& node, const Vector3& direction) {
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return std::nullopt;
    return Dot(node.Rotation() * Normalised(direction),
               Normalised(camera->GetNode()->Position() - node.Position()));
}

}  // namespace

DESCRIBE(TyreSmokeFillerController, Component) { FIELDS(disableVector, disableThreshold); }
DESCRIBE(TyreSmokeVortexController, Component) {
    FIELDS(standardMesh, swapMeshA, swapMeshB, meshSwapVector, meshSwapThresholdA, meshSwapThresholdB,
           movingPlaybackSpeed, movingThreshold);
}

void TyreSmokeFillerController::OnCreate() {
    thisParticleSystem = Find<ParticleSystem>();
    if (!thisParticleSystem) SetEnabled(false);
}

void TyreSmokeFillerController::OnLateUpdate() {
    if (!thisParticleSystem->m_emissionEnabled || !thisParticleSystem->IsEmitting()) return;
    // Without a camera the empty optional compares as less than the threshold, so the smoke goes
    // on.
    if (CosineToCamera(*GetNode(), disableVector) > disableThreshold)
        thisParticleSystem->m_emissionEnabled = false;
}

void TyreSmokeVortexController::OnCreate() {
    thisParticleSystem = Find<ParticleSystem>();
    if (!thisParticleSystem) return SetEnabled(false);
    posLastFrame = posThisFrame = GetNode()->Position();
}

void TyreSmokeVortexController::OnLateUpdate() {
    if (!thisParticleSystem->IsPlaying()) return;
    // A is asked first. With the defaults a cosine of 0.7 gives A, -0.9 gives B and 0 the standard
    // mesh; without a camera the last mesh stays.
    if (const auto facing = CosineToCamera(*GetNode(), meshSwapVector))
        thisParticleSystem->m_mesh = *facing > meshSwapThresholdA   ? swapMeshA
                                     : *facing < meshSwapThresholdB ? swapMeshB
                                                                    : standardMesh;
    posLastFrame = std::exchange(posThisFrame, GetNode()->Position());
    if (movingPlaybackSpeed == 0 || Clock::Step() <= 0) return;
    const Vector3 way = posThisFrame - posLastFrame;
    // With a step of 0.02 s and the default 0.1, the node must move more than about 14 mm in the
    // frame.
    const bool isMoving = Dot(way, way) / Clock::Step() > movingThreshold * movingThreshold;
    thisParticleSystem->m_simulationSpeed = isMoving ? movingPlaybackSpeed : 1;
}

}  // namespace torvex::game
