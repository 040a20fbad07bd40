#include "ui/startup/splash_screen.h"

#include "core/easing.h"
#include "engine/object/scene.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/widgets/screen_images.h"
#include "game/main/database_asset_manager.h"
#include "game/main/game.h"
#include "platform/device/vantor_core.h"
#include "ui/kit/screen_sample.h"

namespace torvex::game {
namespace {

void OfferAnotherDataUpdate() {
    using Key = LocalisationKeys;
    VantorCore::ShowSystemDialog(
        Localise(Key::APP_ASSET_UPDATE_SAVE_FAILED_TITLE), Localise(Key::APP_ASSET_UPDATE_SAVE_FAILED),
        Localise(Key::BUTTON_TRY_AGAIN), Localise(Key::BUTTON_QUIT),
        [](bool triesAgain) { triesAgain ? Game::RetryDataUpdate() : Game::QuitGame(); });
}

}  // namespace

DESCRIBE(SplashScreen, VantorScreenBase) { FIELDS(m_fadeGroup); }

void SplashScreen::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    const auto list = payload.If<List<Value>>();
    m_data = list && list->Count() > 1 ? (*list)[1].If<Shared<Data>>().value_or(nullptr) : nullptr;
    if (!m_data)
        return Debug::LogError("SplashScreen:RefreshContent expected to receive a SplashScreen:Data object.");
    Start("Reveal", Reveal());
}

// Once nobody sees the old scene any more, the new one takes its place. The first screen there ends this one.
Routine SplashScreen::Reveal() {
    const std::string scene = m_data->m_sceneToFollow;
    if (m_fadeGroup && m_data->m_reveal == Data::RevealType::FadeIn) {
        m_fadeGroup->SetAlpha(0);
        co_await NextFrame();
        for (float t = 0; t < kFadeGroupFadeInTime; t += Clock::UnscaledStep()) {
            m_fadeGroup->SetAlpha(Ease(Easing::SineIn, t / kFadeGroupFadeInTime));
            co_await NextFrame();
        }
    }
    if (m_fadeGroup) m_fadeGroup->SetAlpha(1);
    if (m_data->m_triggerSync) {
        co_await Game::DoDataUpdateAndSync(m_data->m_triggerDataUpdate);
        while (!Game::SyncSucceeded()) co_await NextFrame();  // OnUpdate offers another try
    }
    if (scene.empty()) co_return;

    Game::PauseGame(false);
    for (const VantorUIEventCode code :
         {VantorUIEventCode::DestroyAllPopups, VantorUIEventCode::DestroyAllOverlays,
          VantorUIEventCode::DestroyAllScreensWithoutPrewarm})
        EventRouter::Route(code);
    if (ScreenImages::Exists()) ScreenImages::Get()->ClearAllCachedEntries(false);
    if (!co_await Scenes::LoadInBackground(scene)) Debug::LogError("There is no scene {0} to go to", scene);
}

// A login, data update or sync that has failed waits for the player's word.
void SplashScreen::OnUpdate() {
    if (!IsOpen() || !Game::Exists() || VantorCore::OpenDialog() || Game::LoginRequested() ||
        Game::SyncRequested() || DatabaseAssetManager::DataDownloadRequested())
        return;
    if (DatabaseAssetManager::DataDownloadSaveFailed()) return OfferAnotherDataUpdate();
    const bool isLoginFailure = Game::BootStage() == BootStageType::Login && !Game::LoginSucceeded();
    if (!isLoginFailure && !Game::SyncFailed()) return;

    using Key = LocalisationKeys;
    const Key message = isLoginFailure ? Key::SYSTEM_INTERNET_UNAVAILABLE_LOGIN_MESSAGE
                                       : Key::SYSTEM_INTERNET_UNAVAILABLE_PROFILE_MESSAGE;
    VantorCore::ShowSystemDialog(Localise(Key::SYSTEM_INTERNET_UNAVAILABLE_TITLE), Localise(message),
                                 Localise(Key::BUTTON_TRY_AGAIN), Localise(Key::BUTTON_QUIT),
                                 [isLoginFailure](bool triesAgain) {
                                     if (!triesAgain) return Game::QuitGame();
                                     if (!isLoginFailure) return Game::RetrySync();
                                     if (Game::LoginAccountDeleted()) {
                                         Game::DeleteLocalData();
                                         VantorBackend::Get()->Client().NewPlayer();
                                     }
                                     Game::RetryLogin();
                                 });
}

namespace {

const ScreenSample kSplashSample({.name = ScreenNames::SplashScreen, .open = [] {
                                      using Data = SplashScreenData;
                                      Data::Show(Make<Data>(Data::RevealType::ShowNow,
                                                            Data::RevealImageType::Daytime));
                                  }});

}  // namespace

}  // namespace torvex::game
