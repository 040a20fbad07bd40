// What the loading screen says when the login, the sync or a download has failed: one dialog at a time.
#include "engine/app/window.h"
#include "game/base/analytics.h"
#include "game/base/database_asset_manager.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "platform/backend/local_backend.h"
#include "platform/backend/vantor_backend.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/dialogs/data_update_required_popup.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"
#include "ui/startup/splash_screen.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// For the support: the player's id, or else the device's. It also goes to the clipboard. Empty without either.
std::string CopyPlayerId() {
    const std::string user = VantorPlayerPrefs::GetString(Game::kLastLoginUserIdPrefsKey);
    const std::string id = user.empty() ? VantorCore::DeviceIdentifier() : user;
    if (id.empty()) return "";
    // The clipboard gets the bare id. The suffix appears in the dialog's text alone and tells
    // which kind it is: (U) for the stored user id, (D) for the device identifier that steps in
    // when none is stored.
    Window::SetClipboard(id);
    return id + (user.empty() ? " (D)" : " (U)");
}

// Building the text overwrites the player's clipboard, so call it just for a message that is about
// to be shown.
std::string WithPlayerId(const std::string& message) {
    const std::string id = CopyPlayerId();
    return id.empty() ? message : message + "\n\n" + id;
}

// Texts that only this file names need no constants.
Key KeyOf(const char* name) { return TryParse<Key>(name).value_or(Key::None); }

// The backend of this machine, which keeps it, doesn't come up.
std::string WhyTheSaveIsClosed() {
    // Asked after WhatIsWrong() has reported some trouble. A kind without a text of its own lands
    // in the default, which names the log file.
    switch (LocalBackend::WhatIsWrong()) {
        case LocalBackend::Trouble::FolderInUse: return Localise(KeyOf("SYSTEM_SAVE_CLOSED_IN_USE"));
        case LocalBackend::Trouble::DiskFull: return Localise(KeyOf("SYSTEM_SAVE_CLOSED_NO_ROOM"));
        default: return LocaliseFormat(KeyOf("SYSTEM_SAVE_CLOSED_MESSAGE"), LocalBackend::LogFile());
    }
}

// The login goes first: a sync is retried only after a login has succeeded. When both have
// succeeded it does nothing.
void RetryLoginOrSync() {
    if (!Game::LoginSucceeded())
        Game::RetryLogin();
    else if (!Game::SyncSucceeded())
        Game::RetrySync();
}

}  // namespace

// True once the server's clock is past the region's closing time and the hub comes next; other
// scenes still open. Without a backend or a closing time it is false. It reads m_data, which must
// be set. Reveal() asks it too, and then holds back the change of scene.
bool SplashScreen::IsHubClosedToRegion() const {
    const auto sunset = VantorBackend::Exists() ? VantorBackend::Get()->RegionWillSunsetAt() : std::nullopt;
    return sunset && Game::ServerUtcDateTime() > *sunset &&
           m_data->m_sceneToFollow == Data::FrontendSceneName();
}

// Runs once a frame while the screen is visible. One call opens at most one dialog, and the order
// of the tests is their priority: the particular reasons for a failed login come before the plain
// LoginFailed(), so that its general message can't hide them. Failures of the sync come last.
void SplashScreen::CheckLoginAndSyncState() {
    using enum LoginErrorDialogOKAction;
    // A new attempt is under way, so whatever was shown belongs to the old one. Clearing the flag
    // lets the outcome of this attempt open a dialog again.
    if (Game::LoginRequested() || Game::SyncRequested() || DatabaseAssetManager::DataDownloadRequested()) {
        m_isShowingErrorPopup = false;
        return;
    }
    if (m_isShowingErrorPopup || VantorCore::OpenDialog()) return;

    constexpr Key kOffline = Key::SYSTEM_INTERNET_UNAVAILABLE_TITLE;
    const std::string& noLogin = Localise(Key::SYSTEM_INTERNET_UNAVAILABLE_LOGIN_MESSAGE);
    if (Game::LoginUserBanned())
        return ShowLoginErrorDialog(kOffline, WithPlayerId(noLogin + " (4248)"), RetryLoginOrSync);
    if (Game::LoginAccountDeleted()) return ShowAccountDeletedDialog(false);
    // m_data keeps its mark after the player has confirmed, so m_isGameRebooting is what stops the
    // dialog from opening again during the reboot.
    if (m_data->m_accountDeleted && !m_isGameRebooting) return ShowAccountDeletedDialog(true);
    if (Game::LoginUpgradeRequired()) return ShowUpgradeRequiredDialog();
    if (Game::LoginRegionUnsupported() || IsHubClosedToRegion())
        return ShowLoginErrorDialog(Key::SYSTEM_REGION_UNSUPPORTED_TITLE,
                                    WithPlayerId(Localise(Key::SYSTEM_REGION_UNSUPPORTED_MESSAGE)), QuitGame);
    if (Game::LoginFailed() && LocalBackend::WhatIsWrong() != LocalBackend::Trouble::None)
        return ShowLoginErrorDialog(KeyOf("SYSTEM_SAVE_CLOSED_TITLE"), WhyTheSaveIsClosed(),
                                    RetryLoginOrSync);
    if (Game::LoginFailed()) return ShowLoginErrorDialog(kOffline, WithPlayerId(noLogin), RetryLoginOrSync);
    if (DatabaseAssetManager::DataDownloadSaveFailed())
        return ShowLoginErrorDialog(Key::APP_ASSET_UPDATE_SAVE_FAILED_TITLE,
                                    WithPlayerId(Localise(Key::APP_ASSET_UPDATE_SAVE_FAILED)),
                                    RetryDataUpdate);
    if (!Game::SyncFailed()) return;
    // When the boot was already over as this screen opened, the game has to reboot; during the
    // boot a new login is enough.
    if (LoginManager::Get()->AccountDeleted()) return ShowAccountDeletedDialog(!m_isGameBooting);
    if (LoginManager::Get()->UpgradeRequired()) return ShowUpgradeRequiredDialog();
    if (!DatabaseAssetManager::DataUpdateRequired())
        return ShowLoginErrorDialog(kOffline,
                                    WithPlayerId(Localise(Key::SYSTEM_INTERNET_UNAVAILABLE_PROFILE_MESSAGE)),
                                    RetryLoginOrSync);

    Analytics::DatabaseAsset::SetTriggerLocation("SyncFailure");
    // Set by hand, since this popup doesn't go through ShowLoginErrorDialog(). Otherwise the next
    // frame would find the same failed sync and open another one.
    m_isShowingErrorPopup = true;
    ShowDataUpdatePopup([this] {
        m_isShowingErrorPopup = false;
        Start("RetryDataSyncRoutine", Game::DoDataUpdateAndSync(true));
    });
}

// Reveal() passes no continuation and polls m_isShowingDataUpdatePopup instead; a failed sync
// passes one. The continuation may hold a bare this, so splash must be tested before it runs.
void SplashScreen::ShowDataUpdatePopup(std::function<void()> then) {
    m_isShowingDataUpdatePopup = true;
    Navigation::OpenPopup(PopupNames::DataUpdateRequiredPopup,
                          Make<DataUpdateRequiredPopupData>([splash = Ref(this), then] {
                              if (!splash) return;
                              splash->m_isShowingDataUpdatePopup = false;
                              if (then) then();
                          }));
}

// After the second button the failure still stands, so the dialog comes back in the next frame.
void SplashScreen::ShowLoginErrorDialog(Key title, const std::string& message,
                                        LoginErrorDialogOKAction action) {
    const bool quits = action == LoginErrorDialogOKAction::QuitGame;
    // Copied into the callback, so that the page can be opened even when the screen is gone by
    // then.
    const std::string link = quits ? m_helpshiftRegionUnsupportedLink : m_helpshiftSupportLink;
    const bool hasPages = LocalBackend::WhatIsWrong() == LocalBackend::Trouble::None;  // it has them
    m_isShowingErrorPopup = true;
    if (!quits) Analytics::Boot::OpenedPopupDuringBoot();
    VantorCore::ShowSystemDialog(
        Localise(title), message, Localise(quits ? Key::BUTTON_QUIT : Key::BUTTON_TRY_AGAIN),
        hasPages ? Localise(quits ? Key::BUTTON_FIND_OUT_MORE : Key::BUTTON_SUPPORT) : "",
        [splash = Ref(this), action, quits, link](bool isOk) {
            if (isOk && quits) return Game::QuitGame();
            if (splash) splash->m_isShowingErrorPopup = false;
            if (!isOk) return OpenWebPage(link);
            Analytics::Boot::ClosedPopupDuringBoot();
            action == LoginErrorDialogOKAction::RetryDataUpdate ? Game::RetryDataUpdate()
                                                                : RetryLoginOrSync();
        });
}

// With shouldReboot the game reboots and goes on to the tutorial. Without it the local data is
// deleted and NewPlayer() called before the login is tried again, so that the login doesn't start
// from the deleted account.
void SplashScreen::ShowAccountDeletedDialog(bool shouldReboot) {
    m_isShowingErrorPopup = true;
    if (!shouldReboot) Analytics::Boot::OpenedPopupDuringBoot();
    const std::string id = CopyPlayerId();
    const auto goOn = [splash = Ref(this), shouldReboot](bool) {
        if (!splash) return;
        splash->m_isShowingErrorPopup = false;
        if (shouldReboot) {
            splash->m_isGameRebooting = true;
            splash->Stop("Reveal");  // it may wait for the sync of the player who is gone
            // This must come before the routine below, which waits for the boot stage Done and
            // could otherwise pass on the stage of the old boot.
            Game::StartReboot();
            splash->Start("DelayedLoadTutorialScene", splash->DelayedLoadTutorialScene());
            return;
        }
        Analytics::Boot::ClosedPopupDuringBoot();
        Game::DeleteLocalData();
        if (VantorBackend::Exists()) VantorBackend::Get()->Client().NewPlayer();
        Game::RetryLogin();
    };
    VantorCore::ShowSystemDialog(
        VantorCore::GetProductName(),
        LocaliseFormat(Key::ACCOUNT_DELETION_CONFIRMATION_MESSAGE, id.empty() ? "N/A" : id),
        Localise(Key::BUTTON_OK), "", goOn);
}

// Changes the target in the same object that RefreshContent() has made current, so that the empty
// scene of SwapScene() picks it up. Without a prepareTutorialRace function the target is "Start".
Routine SplashScreen::DelayedLoadTutorialScene() {
    co_await Until([] { return Game::BootStage() == BootStageType::Done; });
    m_data->m_sceneToFollow = Data::prepareTutorialRace ? Data::prepareTutorialRace() : "Start";
    SwapScene();
}

// Closing the dialog clears the flag and opens the store page, so a player who comes back without
// the upgrade gets the dialog again while it is still required.
void SplashScreen::ShowUpgradeRequiredDialog() {
    m_isShowingErrorPopup = true;
    Analytics::ForceUpdate::TryLogPopup();
    VantorCore::ShowSystemDialog(Localise(Key::SYSTEM_APP_UPGRADE_REQUIRED_TITLE),
                                 WithPlayerId(Localise(Key::SYSTEM_APP_UPGRADE_REQUIRED_MESSAGE)),
                                 Localise(Key::BUTTON_GO_TO_PLAY_STORE), "", [splash = Ref(this)](bool) {
                                     if (!splash) return;
                                     splash->m_isShowingErrorPopup = false;
                                     OpenWebPage(splash->m_storePage);
                                 });
}

}  // namespace torvex::game
