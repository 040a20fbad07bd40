#include "ui/hub/photo_screen.h"

#include "core/files.h"
#include "engine/render/capture.h"
#include "engine/uikit/localisation/texts.h"
#include "game/hub/hub_photo_setup.h"
#include "platform/device/vantor_core.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

Ref<HubPhotoSetup> Setups() { return Hub::Exists() ? Hub::Get()->PhotoSetup() : nullptr; }

}  // namespace

DESCRIBE(PhotoScreenBase, VantorScreenBase) {
    FIELDS(m_screenshotFilename, m_controls, m_screenshotLogo, m_screenshotPreview, m_screenshotTexture);
    OPERATIONS(OnScreenshot, DismissScreenshot, ShareScreenshot);
}
DESCRIBE(HubPhotoScreen, PhotoScreenBase) { OPERATIONS(OnPrevPhotoSetupPressed, OnNextPhotoSetupPressed); }

std::string PhotoScreenBase::PicturePath() const {
    const std::string folder = VantorCore::GetPictureStorageDirectory();
    return folder + (folder.ends_with('/') ? "" : "/") + m_screenshotFilename;
}

void PhotoScreenBase::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    SetState(State::Ready);
}

void PhotoScreenBase::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    SetState(State::Ready);
}

void PhotoScreenBase::SetState(State state) {
    m_state = state;
    for (const Ref<Node>& control : m_controls) SetActive(control, state == State::Ready);
    SetActive(m_screenshotLogo, state == State::Capturing);
    SetActive(m_screenshotPreview, state == State::Previewing);
    if (state != State::Previewing) SetSprite(m_screenshotTexture, nullptr);
}

// It counts only when the new file is there.
Routine PhotoScreenBase::TakeScreenshot() {
    SetState(State::Capturing);
    co_await NextFrame();
    const std::optional<Pixels> picture = co_await CaptureWindow();
    const Shared<Texture> saved = IsOpen() && picture && ReplaceFile(PicturePath(), ToPng(*picture))
                                      ? Texture::FromFile(PicturePath())
                                      : nullptr;
    if (!IsOpen()) co_return;
    SetState(saved ? State::Previewing : State::Ready);
    if (saved) SetSprite(m_screenshotTexture, Sprite::Of(saved));
}

void PhotoScreenBase::ShareScreenshot() {
    VantorCore::ShareFile(PicturePath(), Localise(LocalisationKeys::AR_SHARE_SCREENSHOT_SUBJECT));
}

// ---------------------------------------------------------------- in the garage

void HubPhotoScreen::OnWillTransitionIn() {
    if (Setups()) Setups()->EnablePhotoSetup();
    PhotoScreenBase::OnWillTransitionIn();
}

void HubPhotoScreen::OnWillTransitionOut() {
    PhotoScreenBase::OnWillTransitionOut();
    if (Setups()) Setups()->DisablePhotoSetup();
}

void HubPhotoScreen::SetState(State state) {
    PhotoScreenBase::SetState(state);
    if (Setups()) Setups()->SetPhotoHubCameraControls(state == State::Ready);
}

void HubPhotoScreen::OnPrevPhotoSetupPressed() {
    if (Setups()) Setups()->ToPrevPhotoSetup();
}

void HubPhotoScreen::OnNextPhotoSetupPressed() {
    if (Setups()) Setups()->ToNextPhotoSetup();
}

namespace {

const ScreenSample kPreviewSample(
    {.name = ScreenNames::HubPhotoScreen, .variant = "preview", .then = [] {
         ScreenManager::Get()->CurrentScreen().As<HubPhotoScreen>()->OnScreenshot();
     }});

}  // namespace

}  // namespace torvex::game
