/*
 * Shows the shared blurred picture behind screens and popups, and tells listeners when it covers
 * the scene and when it stops doing so. On the way in, ShowBlur attaches the texture, a capture is
 * started unless a picture can be reused, and the active event follows once the image is opaque.
 * On the way out, the inactive event goes first and HideBlur drops the texture at the end. Since
 * all images share one texture, an attached texture is the sign that a screen has the picture.
 */
#include "engine/uikit/screens/blurred_background.h"

#include "core/easing.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "engine/uikit/screens/screen_manager.h"

namespace torvex {
namespace {

Ref<UIScreenShotBlur> SharedBlur() {
    return ScreenCameras::Exists() ? ScreenCameras::Get()->ScreenShotBlur() : nullptr;
}

// Looks at the texture alone, so it counts a picture that is still transparent or fading out.
bool HoldsPicture(const Ref<VantorScreenBase>& screen) {
    const auto* blurred = dynamic_cast<const IBlurredBackground*>(screen.Get());
    return blurred && blurred->BlurredImage() && blurred->BlurredImage()->GetTexture();
}

// Asks for the blur anew at each check, so the wait also ends when the cameras go away.
Wait UntilCaptured() {
    return Until([] { return !SharedBlur() || !SharedBlur()->CapturingBlur(); });
}

Wait UntilOpaque(Ref<RawImage> image) {
    return Until([image] { return !image || image->Tint().a >= 1; });
}

}  // namespace

DESCRIBE(BlurredScreenBase, VantorScreenBase) {
    FIELDS(m_blurredImage, m_transitionInDuration, m_transitionOutDuration,
           m_transitionsControlledByAnimator);
}

bool IBlurredBackground::ShowBlur(float alpha) {
    const Ref<UIScreenShotBlur> blur = SharedBlur();
    // The order matters: a blur that isn't null shows that ScreenCameras exists, before its main
    // camera is asked for.
    if (!m_blurredImage || !blur || !blur->HasRenderTexture() || !ScreenCameras::Get()->MainCamera()) {
        HideBlur();
        return false;
    }
    m_blurredImage->SetTint(Colour::kWhite.WithAlpha(alpha));
    m_blurredImage->SetTexture(blur->RenderTexture());
    m_blurredImage->SetEnabled(true);
    return true;
}

void IBlurredBackground::HideBlur() {
    if (!m_blurredImage) return;
    m_blurredImage->SetTexture(nullptr);
    m_blurredImage->SetEnabled(false);
}

void IBlurredBackground::Announce(bool isActive) {
    EventRouter::Route(GameUIEventCode::BlurredBackground_Active, isActive);
}

// ---------------------------------------------------------------- popups

bool IBlurredBackground::IsBlurAvailable(const VantorScreenBase& owner) {
    const Ref<VantorScreenManager> manager = owner.FindInParents<VantorScreenManager>(Inactive::Too);
    if (!manager) return false;
    if (manager->CurrentScreen() && manager->CurrentScreen()->IsOpen() &&
        HoldsPicture(manager->CurrentScreen()))
        return true;
    return std::ranges::any_of(manager->AllResources(), [&](const ScreenResource* resource) {
        const Ref<VantorScreenBase>& other = resource->Instance();
        // The owner is left out because ShowBlur has already given it the texture; it would
        // otherwise find its own picture and skip the capture.
        return other && other.Get() != &owner && other->IsPopup() && other->IsOpen() && HoldsPicture(other);
    });
}

namespace {

Routine AnnounceWhenOpaque(Ref<RawImage> image) {
    co_await UntilOpaque(image);
    // One more frame passes with the image opaque before listeners hear of it.
    co_await NextFrame();
    EventRouter::Route(GameUIEventCode::BlurredBackground_Active, true);
}

}  // namespace

void IBlurredBackground::BeginPopupBlur(VantorScreenBase& owner) {
    Component::Stop(m_popupRoutine);
    // Starts transparent; the popup's animator raises the alpha that the routine below waits for.
    if (!ShowBlur(0)) return;
    if (!IsBlurAvailable(owner)) SharedBlur()->StartCapture();
    m_popupRoutine = owner.Start(AnnounceWhenOpaque(m_blurredImage));
}

void IBlurredBackground::EndPopupBlur(VantorScreenBase& owner) {
    // Stopped first, or a popup closed early could still announce true after this.
    Component::Stop(m_popupRoutine);
    if (ShowsBlur() && !IsBlurAvailable(owner)) Announce(false);
}

// ---------------------------------------------------------------- screens

void BlurredScreenBase::OnCreate() {
    VantorScreenBase::OnCreate();
    HideBlur();
}

void BlurredScreenBase::OnDestroy() {
    if (IsOpen() && ShowsBlur()) Announce(false);
    VantorScreenBase::OnDestroy();
}

void BlurredScreenBase::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    Stop(m_fade);
    // A picture that the previous screen still holds is taken over at full alpha, with no capture
    // or fade. With an animator in charge, the screen captures its own.
    const bool inheritsPicture = !m_transitionsControlledByAnimator && PreviousScreenUsedBlur();
    if (!ShowBlur(inheritsPicture ? 1.0f : 0.0f)) return;
    if (inheritsPicture) return Announce(true);

    SharedBlur()->StartCapture();
    m_fade = Start(m_transitionsControlledByAnimator ? CaptureAndAnimatorTransitionInBlur()
                                                     : CaptureAndCodeTransitionInBlur());
}

bool BlurredScreenBase::PreviousScreenUsedBlur() const {
    const Ref<VantorScreenManager> manager = FindInParents<VantorScreenManager>(Inactive::Too);
    return manager && HoldsPicture(manager->PreviousScreen());
}

Routine BlurredScreenBase::CaptureAndAnimatorTransitionInBlur() {
    co_await UntilCaptured();
    co_await UntilOpaque(m_blurredImage);
    Announce(true);
}

Routine BlurredScreenBase::CaptureAndCodeTransitionInBlur() {
    co_await UntilCaptured();
    // With 0.15 s and steps of 0.06 s the alphas are 0, 0.4 and 0.8. A duration of 0 skips the
    // loop, and with it the division.
    for (float elapsed = 0; elapsed < m_transitionInDuration; elapsed += Clock::UnscaledStep()) {
        m_blurredImage->SetTint(Colour::kWhite.WithAlpha(elapsed / m_transitionInDuration));
        co_await NextFrame();
    }
    // The loop ends short of full alpha, so the last step is made here.
    m_blurredImage->SetTint(Colour::kWhite);
    Announce(true);
}

void BlurredScreenBase::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    if (!ShowsBlur()) return;
    // Goes out before the image starts to fade, as the scene shows through from then on.
    Announce(false);
    // A fade-in cut short would otherwise go on changing the tint and announce true at its end.
    Stop(m_fade);
    if (!m_transitionsControlledByAnimator) m_fade = Start(CodeTransitionOutBlur());
}

Routine BlurredScreenBase::CodeTransitionOutBlur() {
    for (float elapsed = 0; elapsed < m_transitionOutDuration; elapsed += Clock::UnscaledStep()) {
        // Halfway, at 0.125 of 0.25 s, the eased share is 0.5 and so is the alpha.
        m_blurredImage->SetTint(
            Colour::kWhite.WithAlpha(1 - Ease(Easing::SineInOut, elapsed / m_transitionOutDuration)));
        co_await NextFrame();
    }
    HideBlur();
}

void BlurredScreenBase::OnHasTransitionedOut() {
    VantorScreenBase::OnHasTransitionedOut();
    Stop(m_fade);
    // For transitions run by the animator, this is where the picture is let go; a later screen
    // then no longer inherits it.
    HideBlur();
}

}  // namespace torvex
