/*
 * Keeps a second camera aligned with the main one for signs in the world, and makes the blurred
 * picture behind popups. ScreenCameras follows the main camera in the layout step and marks it as
 * covered when an event says a blurred background is active. UIScreenShotBlur captures once for
 * the first image and hands the same texture to those that join while it is shown.
 */
#include "ui/main/screen_cameras.h"

#include "engine/app/app.h"
#include "engine/app/display.h"

namespace torvex::game {

DESCRIBE(ScreenCameras, EventSubscriber) { FIELDS(m_worldSpaceCamera, m_screenShotBlur); }
DESCRIBE(UIScreenShotBlur, Component) { FIELDS(m_renderTextureSize, m_blurStartRadius); }

void ScreenCameras::OnCreate() {
    // The static makes this register once per run, however many instances are created. The
    // callback is static too and looks up m_instance each time.
    [[maybe_unused]] static const bool isListening =
        (App::On(FrameStep::Layout, kFollowOrder, FollowMainCamera), true);
    EventSubscriber::OnCreate();
    m_instance = this;
    if (m_worldSpaceCamera) m_worldSpaceCamera->SetEnabled(false);
}

void ScreenCameras::Subscribe() {
    SubscribeTo(GameUIEventCode::BlurredBackground_Active, &ScreenCameras::OnBlurredBackgroundActive);
}

void ScreenCameras::FollowMainCamera() {
    const Ref<Camera> signs = m_instance ? m_instance->m_worldSpaceCamera : nullptr;
    // With the sign camera missing or off, main stays null and nothing is copied.
    const Ref<Camera> main = signs && signs->IsEnabled() ? Camera::Main() : nullptr;
    if (!main) return;
    signs->GetNode()->SetWorldPose(main->GetNode()->WorldPose());
    signs->m_fieldOfView = main->m_fieldOfView;
}

// What nobody can see isn't drawn.
void ScreenCameras::OnBlurredBackgroundActive(const Value& payload) {
    const auto isActive = payload.If<bool>();
    if (!isActive) return;
    // The camera covered earlier is released first, since the main camera may have changed since
    // then.
    if (m_coveredCamera) m_coveredCamera->m_isCovered = false;
    m_coveredCamera = *isActive ? Camera::Main() : nullptr;
    if (m_coveredCamera) m_coveredCamera->m_isCovered = true;
}

// ---------------------------------------------------------------- the soft picture

bool UIScreenShotBlur::IsShown() const {
    // Empty references don't count, so an image that is gone doesn't keep an old picture in use.
    return std::ranges::any_of(m_images, [](const Ref<RawImage>& image) { return static_cast<bool>(image); });
}

bool UIScreenShotBlur::ShowIn(const Ref<RawImage>& image) {
    if (!IsShown()) {
        // Capturing comes before the image joins the list, because IsShown() is judged by that
        // list.
        const Ref<Camera> camera = Camera::Main();
        if (!camera) return false;
        DoCapture(*camera);
    }
    m_images.push_back(image);
    image->SetTexture(m_renderTexture);
    return true;
}

void UIScreenShotBlur::DoCapture(Camera& camera) {
    enum Pass { kSmaller, kAcross, kUpright };
    const int width = m_renderTextureSize;
    // Keeps the display's proportions: at 1920 by 1080 a width of 320 gives 320 * 1080 / 1920 =
    // 180. At least one row remains on very wide displays.
    const int height =
        std::max(ToInt32(RoundToEven(static_cast<float>(width) * Display::Size().y / Display::Size().x)), 1);
    if (!m_renderTexture || m_renderTexture->Height() != height) {
        m_renderTexture = Make<RenderTexture>(width, height);
        m_renderTexture->m_repeats = false;
    }
    if (!m_blurMaterial) m_blurMaterial = Make<Material>(Resources::Load<Shader>("PostEffectBlur"));
    const auto draw = [&](Pass pass, const Shared<RenderTexture>& from, const Shared<RenderTexture>& to) {
        m_blurMaterial->Set("pass", static_cast<float>(pass));
        to->Blit(from, *m_blurMaterial);
    };

    const auto sharp = RenderTexture::Temporary(2 * width, 2 * height),
               half = RenderTexture::Temporary(width, height);
    // The camera draws into the large temporary texture once, then gets its own target back.
    const Shared<RenderTexture> own = std::exchange(camera.m_target, sharp);
    camera.DrawOnce();
    camera.m_target = own;
    m_blurMaterial->Set("_TapOffset", 1.0f);
    draw(kSmaller, sharp, m_renderTexture);
    // Each round blurs sideways into half and upright back, so the result ends in m_renderTexture.
    // With the default sizes the offsets are 1.12, 2.24 and 3.36 pixels.
    for (const float radius : {1.0f, 2.0f, 3.0f}) {
        m_blurMaterial->Set("_BlurOffset", radius * m_blurStartRadius * static_cast<float>(width));
        draw(kAcross, m_renderTexture, half);
        draw(kUpright, half, m_renderTexture);
    }
}

}  // namespace torvex::game
