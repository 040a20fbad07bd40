// Screens and popups that lie on a blurred picture of the scene. While that covers the display, the scene isn't drawn.
// Their templates name the frame's image: "m_blurredImage: Blur".
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/screens/popup_base.h"

namespace torvex {

// Lets one screen ask whether another shows the picture already.
class IBlurredBackground {
public:
    virtual ~IBlurredBackground() = default;
    const Ref<RawImage>& BlurredImage() const { return m_blurredImage; }

protected:
    bool ShowsBlur() const {
        return m_blurredImage && m_blurredImage->IsEnabled() && m_blurredImage->GetTexture();
    }
    bool ShowBlur(float alpha);  // false, and hidden, when there is no picture to show
    void HideBlur();
    static void Announce(bool isActive);

    // ---- for popups; owner is the popup itself
    void BeginPopupBlur(VantorScreenBase& owner);
    void EndPopupBlur(VantorScreenBase& owner);
    // On the current screen, or on another open popup.
    static bool IsBlurAvailable(const VantorScreenBase& owner);

    Ref<RawImage> m_blurredImage;

private:
    RoutineHandle m_popupRoutine;
};

class BlurredScreenBase : public VantorScreenBase, public IBlurredBackground {
    REGISTERED(BlurredScreenBase)
public:
    void OnCreate() override;
    void OnDestroy() override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;

private:
    bool PreviousScreenUsedBlur() const;
    Routine CaptureAndAnimatorTransitionInBlur();
    Routine CaptureAndCodeTransitionInBlur();
    Routine CodeTransitionOutBlur();

    float m_transitionInDuration = 0.15f, m_transitionOutDuration = 0.25f;  // seconds
    bool m_transitionsControlledByAnimator = false;  // it raises the image's alpha to 1
    RoutineHandle m_fade;
};

// Its animator must raise the image's alpha to 1, as the kit's popup frames do.
template <class T>
class BlurredPopupBase : public VantorPopupBase<T>, public IBlurredBackground {
public:
    void OnCreate() override {
        VantorPopupBase<T>::OnCreate();
        HideBlur();
    }
    void OnDestroy() override {
        if (this->IsOpen()) EndPopupBlur(*this);
        VantorPopupBase<T>::OnDestroy();
    }
    void OnWillTransitionIn() override {
        VantorPopupBase<T>::OnWillTransitionIn();
        BeginPopupBlur(*this);
    }
    void OnWillTransitionOut() override {
        VantorPopupBase<T>::OnWillTransitionOut();
        EndPopupBlur(*this);
    }
    void OnHasTransitionedOut() override {
        VantorPopupBase<T>::OnHasTransitionedOut();
        HideBlur();
    }
};

}  // namespace torvex
