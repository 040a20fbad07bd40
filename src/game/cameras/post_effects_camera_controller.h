// What the player's drive leaves on the lens: drops, mud and sand, and the lines of the wind in a boost. All lies on a
// pane before a camera of its own, and always fills the picture.
#pragma once

#include "engine/render/camera.h"
#include "engine/render/mesh.h"
#include "engine/render/particles.h"

namespace torvex::game {

class CarController;

class PostEffectsCameraController : public Component {
    REGISTERED(PostEffectsCameraController)
public:
    bool Active = true;  // the lens is clean while it isn't

    void OnRestart();  // clean, and active again

    void OnCreate() override;
    void OnLateUpdate() override;

private:
    void FillPicture();
    void UpdateSplatter(const CarController& car, float speedFactor);
    void SetEmissionRates(float water, float mud, bool clear);
    void UpdateSand();
    void UpdateWind(float speedFactor);
    void UpdateWindLines(const Ref<CarController>& car);

    Ref<Node> m_pane;
    float m_halfHeight = 0.4f;  // of the pane, in metres
    Ref<ParticleSystem> m_splatterWater, m_splatterMud;
    Ref<MeshRenderer> m_splatterSand;
    Ref<WindZone> m_wind;
    float m_emissionScaleWater = 8, m_emissionScaleMud = 4;     // splashes a second from each wheel
    float m_sandFadeInSpeed = 0.1f, m_sandFadeOutSpeed = 0.2f;  // per second
    float m_emissionSpeedMin = 10, m_emissionSpeedMax = 60;     // mph
    std::string m_boostWindLines = "BoostWindLines";            // a template
    float m_boostWindLinesFadeIn = 0.3f;

    Ref<Camera> m_camera;
    std::optional<Vector3> m_lastCameraPosition;
    float m_sandAlphaBias = 0;  // 0 clean, 1 caked
    Ref<ParticleSystem> m_boostWindLinesParticleSystem;
    bool m_isBoosting = false;
};

}  // namespace torvex::game
