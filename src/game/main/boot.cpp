// From an empty root to a game that can be played: services, login, the player's state.
#include "core/time_text.h"
#include "engine/uikit/localisation/texts.h"
#include "game/audio/audio_manager.h"
#include "game/main/database_asset_manager.h"
#include "game/main/game.h"
#include "game/main/login_manager.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/user_details.h"

namespace torvex::game {
namespace {

constexpr const char* kLastLoginUserIdPrefsKey = "LastLoginUserId";

void LogStep(const char* step) { Debug::Log("{0:F3}: Game - {1}.", Clock::RealTime(), step); }

}  // namespace

void Game::StartBoot(BootModeType mode) {
    const Ref<Game> game = Create();
    game->Start(game->DoBoot(mode));
}

Routine Game::DoBoot(BootModeType mode) {
    LogStep("Initialise");
    m_bootStage = BootStageType::Initialise;
    m_bootMode = mode;
    SetLocalisedLabels(Localise(LocalisationKeys::TIME_DAY), Localise(LocalisationKeys::TIME_HOUR),
                       Localise(LocalisationKeys::TIME_MINUTE), Localise(LocalisationKeys::TIME_SECOND));
    LogStep("ScreenManager");
    if (createScreenManager) createScreenManager();
    LogStep("Database Asset Manager");
    DatabaseAssetManager::Initialise();

    LogStep("Platform");
    m_bootStage = BootStageType::Platform;
    LogStep("Audio");
    AudioManager::Create();

    if (mode == BootModeType::DoServerLogin) {
        LogStep("Clubs");
        LogStep("Torvex Pass");
        LogStep("Profanity");
        LogStep("Login");
        LoginManager::Create();
        VantorBackend::Get()->UserChanged.Add(&UserDetails::SetId);
        m_bootStage = BootStageType::Login;
        co_await Start("Login", DoLogin());
        co_await Until([this] { return m_loginSucceeded; });  // a retry may be needed
        UserDetails::SetId(VantorBackend::Get()->UserId());

        LogStep("Data Update");
        m_bootStage = BootStageType::DataUpdate;
        co_await Start("Data update", DoDataUpdate());
        CarCustomisationDatabase();  // linked before anybody's car needs it

        LogStep("Sync");
        m_bootStage = BootStageType::Sync;
        co_await Start("Sync", DoSync());
        co_await Until([this] { return m_syncSucceeded; });

        LogStep("Legal");
        m_bootStage = BootStageType::Legal;
        LogStep("Analytics");
        m_bootStage = BootStageType::Analytics;
    }
    LogStep("Finished");
    m_bootStage = BootStageType::Done;
}

// Asks until the backend has said where newer tables lie. It has none yet, so there is nothing to fetch.
Routine Game::DoDataUpdate() {
    constexpr double kPatience = 3;  // seconds
    m_dataUpdateSucceeded = false;
    while (!m_dataUpdateSucceeded) {
        m_waitingForDataUpdate = true;
        const auto onSuccess = [this](const Shared<AssetSyncResponse>&) {
            m_dataUpdateSucceeded = true;
            m_waitingForDataUpdate = false;
        };
        const auto onFailure = [this](int, const std::string&) { m_waitingForDataUpdate = false; };
        if (!NetworkRequest<AssetSyncResponse>("api/game/asset/sync", nullptr, onSuccess, onFailure, true))
            m_waitingForDataUpdate = false;
        co_await Until([this] { return !m_waitingForDataUpdate; });
        if (!m_dataUpdateSucceeded) co_await RealSeconds(kPatience);
    }
}

void Game::RetryLogin() {
    const Ref<Game> game = Get();
    game->Start("Login", game->DoLogin());
}

void Game::RetrySync() {
    const Ref<Game> game = Get();
    game->Start("Sync", game->DoSync());
}

Routine Game::DoLogin() {
    m_loginSucceeded = m_loginFailed = m_loginUserBanned = m_loginAccountDeleted = m_loginUpgradeRequired =
        m_loginRegionUnsupported = false;
    m_loginRequested = true;
    if (!VantorCore::IsInternetAvailable()) {
        m_loginFailed = true;
    } else {
        VantorBackend::Get()->SetMinimumRequestRequeues(true);
        const Ref<LoginManager> login = LoginManager::Get();
        login->StartLogin();
        co_await Until([login] { return login->HasOutcome(); });
        if (login->UserBanned())
            m_loginUserBanned = true;
        else if (login->AccountDeleted())
            m_loginAccountDeleted = true;
        else if (login->UpgradeRequired())
            m_loginUpgradeRequired = true;
        else if (login->RegionUnsupported())
            m_loginRegionUnsupported = true;
        else if (login->LoginFailed())
            m_loginFailed = true;
        else if (LoginManager::UserId().empty()) {
            Debug::LogError("NULL UserId returned by LoginManager, after a successful login!");
            m_loginFailed = true;
        } else {
            VantorPlayerPrefs::SetString(kLastLoginUserIdPrefsKey, LoginManager::UserId());
            m_loginSucceeded = true;
        }
        VantorBackend::Get()->SetMinimumRequestRequeues(false);
    }
    co_await RealSeconds(0.1);
    m_loginRequested = false;
}

}  // namespace torvex::game
