// How the screens see the scene: a camera for the signs that are in it, and a blurred picture of it for backgrounds.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/render/camera.h"

namespace torvex {

// One blurred picture for all who show it.
class UIScreenShotBlur : public Component {
    REGISTERED(UIScreenShotBlur)
public:
    const Shared<torvex::RenderTexture>& RenderTexture() const { return m_renderTexture; }
    bool HasRenderTexture() const { return m_renderTexture != nullptr; }
    bool CapturingBlur() const { return m_capturing; }
    void StartCapture();              // the picture is ready in the next frame
    void CaptureNow(Camera& camera);  // also when the camera is covered

    void OnCreate() override;

private:
    Routine DoCapture();
    void Blur(const Shared<torvex::RenderTexture>& sharp);  // into the texture

    float m_blurDarken = 0.05f;
    float m_blurStartRadius = 0.0035f;  // of the width
    int m_renderTextureSize = 512;      // pixels across
    Shared<Material> m_blurMaterial;
    Shared<torvex::RenderTexture> m_renderTexture;
    bool m_capturing = false;
};

// Screen canvases need no camera: one unit of the world is a pixel, from the lower left corner.
class ScreenCameras : public EventSubscriber {
    REGISTERED(ScreenCameras)
public:
    // Of the frame's layout step: the cameras have moved, and signs that face them come next.
    static constexpr int kFollowOrder = -2;

    static const Ref<ScreenCameras>& Get() { return m_instance; }  // none before the screen manager
    static bool Exists() { return static_cast<bool>(m_instance); }

    // The one that a scene has named; without one, or once that is gone, the engine's main camera.
    Ref<Camera> MainCamera() const { return m_mainCamera ? m_mainCamera : Camera::Main(); }
    void SetMainCamera(const Ref<Camera>& camera) { m_mainCamera = camera; }
    // It looks as the main camera does. It starts switched off.
    const Ref<Camera>& WorldSpaceCamera() const { return m_worldSpaceCamera; }
    const Ref<UIScreenShotBlur>& ScreenShotBlur() const { return m_screenShotBlur; }

    void OnCreate() override;

protected:
    void Subscribe() override;

private:
    static void FollowMainCamera();
    void OnBlurredBackgroundActive(const Value& payload);

    static inline Ref<ScreenCameras> m_instance;
    Ref<Camera> m_worldSpaceCamera;
    Ref<UIScreenShotBlur> m_screenShotBlur;
    Ref<Camera> m_mainCamera, m_coveredCamera;
};

}  // namespace torvex
