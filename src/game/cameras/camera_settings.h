// How the main camera of a scene draws: the scene into a texture that the device can carry, a second camera lays that over
// the window with what is on the lens, and a third one fills the rear-view mirror.
#pragma once

#include "engine/render/camera.h"
#include "engine/render/mesh.h"

namespace torvex::game {

class CarController;
class PostEffectsCameraController;

class CameraSettings : public Component {
    REGISTERED(CameraSettings)
public:
    // What a mirror shows, by quality.
    struct RearViewMirrorSettings {
        REGISTERED_VALUE(RearViewMirrorSettings)
        std::vector<std::string> m_layerMask;  // by name; all when empty
        float m_lodBias = 1;                   // factor on the distances at which things lose detail
        float m_farClip = 1000;                // metres
    };

    bool m_enablePostEffects = false;
    // Particles get a coarser texture on devices that ask for one. Worth it only where pixels cost more than triangles.
    bool m_enableOffScreenParticles = false;
    bool m_enableDepth = true;  // solid things hide them
    // Whose distances shaders find in "_CameraDepthTexture", as shares of how far the camera sees. None are drawn
    // while it is empty. "DEPTH_RENDERED" tells that they are there.
    std::vector<std::string> m_depthLayerMask;
    std::vector<std::string> m_particlesLayerMask{"Particles"};
    float m_fieldOfView = 45;  // of the mirror, in degrees
    RearViewMirrorSettings m_rearViewMirrorSettingsLow, m_rearViewMirrorSettingsMedium,
        m_rearViewMirrorSettingsHigh, m_rearViewMirrorSettingsVeryHigh;

    // Width and height in pixels.
    using Size = std::pair<int, int>;
    static Size MainRenderTextureSize();
    static Size ParticlesTextureSize();
    static Size RearViewMirrorTextureSize();

    // Without effects they are never active.
    bool PostEffectsActive() const;
    void SetPostEffectsActive(bool isActive);
    void OnRestart();

    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnBeforeCull() override;
    void OnAfterDraw() override;
    void OnDisable() override;

private:
    void CreatePostEffects();
    bool CreateFullScreenQuad();
    void DisablePostEffects(std::string_view reason);
    void DestroyPostEffects();
    void RenderDepth();
    bool RenderOffScreenParticles();
    void CopyViewTo(Camera& camera) const;
    Ref<Camera> MakeAuxiliaryCamera(const char* name) const;
    void RenderRearViewMirror();
    const RearViewMirrorSettings& MirrorSettings() const;
    Pose MirrorPose() const;

    Ref<Camera> m_mainCamera;
    Ref<Node> m_postEffectsInstance;
    Ref<Camera> m_postEffectsCam;
    Ref<PostEffectsCameraController> m_postEffectsScript;
    Ref<MeshRenderer> m_fullScreenQuad;
    bool m_postEffectsEnabled = false;   // the main texture is drawn in this frame
    uint32_t m_originalCullingMask = 0;  // of the main camera
    Ref<Camera> m_depthCam, m_particlesCam, m_rearViewMirrorCam;
};

}  // namespace torvex::game
