/*
 * Takes a picture of the window, saves it as a PNG and previews it, moving between the states
 * ready, capturing and previewing. SetState decides which nodes show in each state, and the garage
 * version extends it to the camera controls. TakeScreenshot spans several frames, during which the
 * screen may close, so it checks IsOpen before it writes the file or changes the state.
 */
#include "ui/hub/photo_screen.h"

#include "core/files.h"
#include "engine/render/capture.h"
#include "engine/uikit/localisation/texts.h"
#include "game/hub/hub_photo_setup.h"
#include "game/popups/message_popup_data.h"
#include "platform/device/vantor_core.h"
#include "platform/services/social.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

constexpr int kPixelsPerSide = 2;  // of a photo, for each of the window's

Ref<HubPhotoSetup> Setups() { return Hub::Exists() ? Hub::Get()->PhotoSetup() : nullptr; }

}  // namespace

DESCRIBE(PhotoScreenBase, VantorScreenBase) {
    FIELDS(m_screenshotFilename, m_controls, m_screenshotLogo, m_screenshotPreview, m_screenshotTexture);
    OPERATIONS(OnScreenshot, DismissScreenshot, ShareScreenshot);
}
DESCRIBE(HubPhotoScreen, PhotoScreenBase) {
    OPERATIONS(OnPrevPhotoSetupPressed, OnNextPhotoSetupPressed, ChangePhotoSetup);
}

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
    // Leaving the preview drops its sprite, so an old picture cannot show before the next one is
    // set.
    if (state != State::Previewing) SetSprite(m_screenshotTexture, nullptr);
}

// It counts only when the new file is there. What the window shows is never seen through.
Routine PhotoScreenBase::TakeScreenshot() {
    SetState(State::Capturing);
    // The controls have just been hidden and the logo shown; the wait lets a frame be drawn that
    // way before the window is read.
    co_await NextFrame();
    std::optional<Pixels> picture = co_await CaptureWindow(kPixelsPerSide);
    // Every fourth byte is alpha: in a picture of two pixels, bytes 3 and 7 become 255.
    for (size_t i = 3; picture && i < picture->rgba.size(); i += 4) picture->rgba[i] = 255;
    // IsOpen is tested first, so a screen that closed during the capture writes no file.
    const Shared<Texture> saved =
        IsOpen() && picture && WritePng(PicturePath(), *picture) ? Texture::FromFile(PicturePath()) : nullptr;
    // Leaving has already put the state back to ready, so a closed screen is left alone.
    if (!IsOpen()) co_return;
    SetState(saved ? State::Previewing : State::Ready);
    if (saved) SetSprite(m_screenshotTexture, Sprite::Of(saved));
}

void PhotoScreenBase::ShareScreenshot() {
    VantorSocial_New::Get()->Post(Localise(LocalisationKeys::AR_SHARE_SCREENSHOT_SUBJECT), PicturePath(),
                                  ESocialProvider::k_eShare);
    ShowMessage(LocalisationKeys::OPTIONS_USER_ID_COPIED);  // there is no share sheet
}

// ---------------------------------------------------------------- in the garage

void HubPhotoScreen::OnWillTransitionIn() {
    // The setup is enabled before the base class runs, because that calls SetState, which turns on
    // the setup's camera controls.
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

void HubPhotoScreen::LeaveSetup(Direction direction) {
    // Only the direction is kept here; the setup itself changes when ChangePhotoSetup runs. A
    // second press before then overrides the first.
    m_nextSetupDirection = direction;
    AnimManager()->SetTrigger("ChangeSetup");
}

void HubPhotoScreen::ChangePhotoSetup() {
    if (!Setups()) return;
    if (m_nextSetupDirection == Direction::Left)
        Setups()->ToPrevPhotoSetup();
    else
        Setups()->ToNextPhotoSetup();
}

namespace {

const ScreenSample kPreviewSample(
    {.name = ScreenNames::HubPhotoScreen, .variant = "preview", .then = [] {
         ScreenManager::Get()->CurrentScreen().As<HubPhotoScreen>()->OnScreenshot();
     }});

}  // namespace

}  // namespace torvex::game
