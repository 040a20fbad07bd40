// How the screens see the scene: a camera for the signs that stand in it, and a soft picture of it to lie behind popups.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/render/camera.h"
#include "engine/uikit/image.h"

namespace torvex::game {

// One picture for all who show it at a time.
class UIScreenShotBlur : public Component {
    REGISTERED(UIScreenShotBlur)
public:
    // The first image gets a new picture. False when no camera has anything to show.
    bool ShowIn(const Ref<RawImage>& image);
    void Release(const Ref<RawImage>& image) { std::erase(m_images, image); }
    bool IsShown() const;

private:
    void DoCapture(Camera& camera);

    int m_renderTextureSize = 320;      // pixels across
    float m_blurStartRadius = 0.0035f;  // of the width
    Shared<RenderTexture> m_renderTexture;
    Shared<Material> m_blurMaterial;
    std::vector<Ref<RawImage>> m_images;
};

class ScreenCameras : public EventSubscriber {
    REGISTERED(ScreenCameras)
public:
    // Of the frame's layout step: the cameras have moved, and signs that face them come next.
    static constexpr int kFollowOrder = -2;

    static const Ref<ScreenCameras>& Get() { return m_instance; }  // none before the screen manager
    static bool Exists() { return static_cast<bool>(m_instance); }

    // It looks as the main camera does. It is off until a screen has signs in the world.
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
    Ref<Camera> m_coveredCamera;
};

}  // namespace torvex::game
