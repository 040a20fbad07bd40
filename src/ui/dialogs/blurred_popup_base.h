// A popup that lies on a soft picture of the scene. While that covers the screen, the scene isn't drawn.
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "ui/main/screen_cameras.h"

namespace torvex::game {

// m_blur is set only while this popup has a picture from the shared blur, and each ShowIn that
// succeeds is matched by one Release in Uncover.
template <class T>
class BlurredPopupBase : public VantorPopupBase<T> {
public:
    void OnCreate() override {
        VantorPopupBase<T>::OnCreate();
        if (m_blurredImage) m_blurredImage->SetEnabled(false);
    }
    void OnWillTransitionIn() override {
        VantorPopupBase<T>::OnWillTransitionIn();
        if (!m_blurredImage || !ScreenCameras::Exists()) return;
        const Ref<UIScreenShotBlur>& blur = ScreenCameras::Get()->ScreenShotBlur();
        // If no picture can be shown, m_blur stays null: the image is switched off and no event is
        // sent.
        m_blur = blur && blur->ShowIn(m_blurredImage) ? blur : nullptr;
        m_blurredImage->SetEnabled(static_cast<bool>(m_blur));
    }
    void OnHasTransitionedIn() override {
        VantorPopupBase<T>::OnHasTransitionedIn();
        // Sent only once the popup is fully in, because the scene is still seen while it moves.
        if (m_blur) EventRouter::Route(GameUIEventCode::BlurredBackground_Active, true);
    }
    void OnWillTransitionOut() override {
        VantorPopupBase<T>::OnWillTransitionOut();
        Uncover();
    }
    void OnHasTransitionedOut() override {
        VantorPopupBase<T>::OnHasTransitionedOut();
        // The image stays on during the way out and goes only now, after Uncover has already let
        // the scene be drawn again.
        if (m_blurredImage) m_blurredImage->SetEnabled(false);
    }
    void OnDestroy() override {
        // Covers a popup that is destroyed without having left. After a normal way out m_blur is
        // already null and this does nothing.
        Uncover();
        VantorPopupBase<T>::OnDestroy();
    }

protected:
    Ref<RawImage> m_blurredImage;

private:
    void Uncover() {
        const Ref<UIScreenShotBlur> blur = std::exchange(m_blur, nullptr);
        if (!blur) return;
        blur->Release(m_blurredImage);
        // Another popup may still show the blur, so the scene comes back only when the last one
        // has released it.
        if (!blur->IsShown()) EventRouter::Route(GameUIEventCode::BlurredBackground_Active, false);
    }

    Ref<UIScreenShotBlur> m_blur;  // while it shows its picture
};

}  // namespace torvex::game
