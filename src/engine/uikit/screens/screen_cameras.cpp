/*
 * Keeps a camera for signs aligned with the main one, and makes a small blurred picture of the
 * scene for backgrounds. At the layout step a static callback copies pose and field of view to the
 * sign camera while that is enabled. An event with a bool switches that camera off and marks the
 * main camera as covered, or undoes both. The picture starts from the kept window image, or from
 * an extra draw if there is none, and ends in one texture that is reused for later captures.
 */
#include "engine/uikit/screens/screen_cameras.h"

#include "engine/app/app.h"
#include "engine/app/display.h"

namespace torvex {

DESCRIBE(ScreenCameras, EventSubscriber) { FIELDS(m_worldSpaceCamera, m_screenShotBlur); }
DESCRIBE(UIScreenShotBlur, Component) { FIELDS(m_blurDarken, m_blurStartRadius, m_renderTextureSize); }

void ScreenCameras::OnCreate() {
    // The static makes the callback register once per process, however many instances are created.
    // It looks up m_instance when it runs, so it serves whichever instance is current.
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
    const Ref<Camera> main = signs && signs->IsEnabled() ? m_instance->MainCamera() : nullptr;
    if (!main) return;
    signs->GetNode()->SetWorldPose(main->GetNode()->WorldPose());
    signs->m_fieldOfView = main->m_fieldOfView;
}

// What nobody can see isn't drawn. The camera stays enabled, so that the game still finds it.
void ScreenCameras::OnBlurredBackgroundActive(const Value& payload) {
    const auto isActive = payload.If<bool>();
    if (!isActive) return;
    // The camera covered earlier is released first, since MainCamera may name another one by now
    // and the old one would stay covered.
    if (m_coveredCamera) m_coveredCamera->m_isCovered = false;
    m_coveredCamera = *isActive ? MainCamera() : nullptr;
    if (m_coveredCamera) m_coveredCamera->m_isCovered = true;
    if (m_worldSpaceCamera) m_worldSpaceCamera->SetEnabled(!*isActive);
}

// ---------------------------------------------------------------- the blurred picture

void UIScreenShotBlur::OnCreate() {
    // The height follows the window's shape: 512 across in a window of 1920 x 1080 gives 512 *
    // 1080 / 1920 = 288.
    const int height =
        ToInt32(RoundToEven(static_cast<float>(m_renderTextureSize) * Display::Size().y / Display::Size().x));
    const Shared<Shader> shader = Resources::Load<Shader>("ScreenBlur");
    // Blur works at a quarter of this size, so a side below 4 would divide down to 0.
    if (!shader || std::min(m_renderTextureSize, height) < 4)
        return Debug::LogError("UIScreenShotBlur unable to create the blur render texture!");

    m_blurMaterial = Make<Material>(shader);
    m_renderTexture = Make<torvex::RenderTexture>(m_renderTextureSize, height);
    m_renderTexture->m_repeats = false;
    // The driver compiles the shader at its first use: not when the first popup opens.
    Blur(torvex::RenderTexture::Temporary(ToInt32(Display::Size().x), ToInt32(Display::Size().y)));
}

void UIScreenShotBlur::StartCapture() { Start("DoCapture", DoCapture()); }

Routine UIScreenShotBlur::DoCapture() {
    m_capturing = true;
    Camera::KeepNextOfWindow();
    co_await NextFrame();
    if (const Ref<Camera> camera = ScreenCameras::Exists() ? ScreenCameras::Get()->MainCamera() : nullptr)
        CaptureNow(*camera);
    m_capturing = false;
}

void UIScreenShotBlur::CaptureNow(Camera& camera) {
    if (!m_renderTexture) return;
    Shared<torvex::RenderTexture> sharp = Camera::LastOfWindow();
    if (!sharp) {
        // The window may have changed its shape since the texture was made.
        const int width = m_renderTexture->Width();
        const int height =
            std::max(ToInt32(static_cast<float>(width) * Display::Size().y / Display::Size().x), 1);
        sharp = torvex::RenderTexture::Temporary(width, height);
        // The camera draws into the temporary texture for this one picture, and gets its own
        // target back right after.
        const Shared<torvex::RenderTexture> own = std::exchange(camera.m_target, sharp);
        camera.DrawOnce();
        camera.m_target = own;
    }
    Blur(sharp);
}

void UIScreenShotBlur::Blur(const Shared<torvex::RenderTexture>& sharp) {
    using Target = Shared<torvex::RenderTexture>;
    enum Pass { kShrink, kAcross, kUpright };
    const auto draw = [&](Pass pass, const Target& from, const Target& to) {
        m_blurMaterial->Set("pass", static_cast<float>(pass));
        to->Blit(from, *m_blurMaterial);
    };
    // A texture of 512 x 288 is blurred at 128 x 72. Each round goes across from a to b and
    // upright back to a, so a holds the result; the radii are 0.0035, 0.007 and 0.014 by default.
    const int width = m_renderTexture->Width(), height = m_renderTexture->Height();
    const Target a = torvex::RenderTexture::Temporary(width / 4, height / 4),
                 b = torvex::RenderTexture::Temporary(width / 4, height / 4);
    m_blurMaterial->Set("_Darken", m_blurDarken);
    draw(kShrink, sharp, a);
    for (const float factor : {1.0f, 2.0f, 4.0f}) {
        m_blurMaterial->Set("_Radius", factor * m_blurStartRadius);
        draw(kAcross, a, b);
        draw(kUpright, b, a);
    }
    // The last draw uses the same pass as the first, so with the old value it would be given the
    // darkening a second time.
    m_blurMaterial->Set("_Darken", 0.0f);
    draw(kShrink, a, m_renderTexture);
}

}  // namespace torvex
