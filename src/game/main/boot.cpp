// From an empty root to a game that can be played: services, login, the player's state.
#include "game/main/game.h"
#include "game/main/login_manager.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/user_details.h"

namespace torvex::game {
namespace {

constexpr const char* kLastLoginUserIdPrefsKey = "LastLoginUserId";

void LogStep(const char* step) { Debug::Log("{0:F3}: Game - {1}.", Clock::RealTime(), step); }

float SecondsSinceStart() { return static_cast<float>(Clock::RealTime()); }

}  // namespace

void Game::StartBoot(BootModeType mode) {
    const Ref<Game> game = Create();
    game->Start(game->DoBoot(mode));
}

Routine Game::DoBoot(BootModeType mode) {
    LogStep("Initialise");
    m_bootStage = BootStageType::Initialise;
    m_bootMode = mode;
    if (createScreenManager) createScreenManager();
    LogStep("Platform");
    m_bootStage = BootStageType::Platform;

    if (mode == BootModeType::DoServerLogin) {
        LogStep("Login");
        LoginManager::Create();
        VantorBackend::Get()->UserChanged.Add(&UserDetails::SetId);
        m_bootStage = BootStageType::Login;
        co_await Start("Login", DoLogin());
        co_await Until([this] { return m_loginSucceeded; });  // a retry may be needed
        UserDetails::SetId(VantorBackend::Get()->UserId());

        LogStep("Sync");
        m_bootStage = BootStageType::Sync;
        co_await Start("Sync", DoSync());
        co_await Until([this] { return m_syncSucceeded; });
    }
    LogStep("Finished");
    m_bootStage = BootStageType::Done;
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

Routine Game::DoSync() {
    m_syncRequested = true;
    m_syncSucceeded = m_syncFailed = m_syncMalformed = false;
    if (!VantorCore::IsInternetAvailable()) {
        m_syncFailed = true;
    } else {
        VantorBackend::Get()->SetMinimumRequestRequeues(true);
        EventRouter::Route(GameEventCode::Network_SyncStarted, SecondsSinceStart());
        const auto onSuccess = [this](const Shared<game::SyncResponse>& response) { ReceiveSync(response); };
        const auto onFailure = [this](int, const std::string&) {
            EventRouter::Route(GameEventCode::Network_SyncFailed, SecondsSinceStart());
            m_syncFailed = true;
        };
        if (!NetworkRequest<game::SyncResponse>("api/game/sync", nullptr, onSuccess, onFailure, true))
            m_syncFailed = true;
        co_await Until([this] { return m_syncSucceeded || m_syncFailed || m_syncMalformed; });
        VantorBackend::Get()->SetMinimumRequestRequeues(false);
    }
    co_await RealSeconds(0.1);
    m_syncRequested = false;
}

// Each part of the state goes to whoever keeps it; the managers only listen.
void Game::ReceiveSync(const Shared<game::SyncResponse>& response) {
    if (!response->user || !response->fuel || response->userTiers.IsEmpty()) {
        EventRouter::Route(GameEventCode::Network_SyncFailed, SecondsSinceStart());
        Debug::LogError(
            "Game:DoSync - received a malformed sync response. Please reset your save from the debug menu.");
        m_syncMalformed = true;
        return;
    }
    m_syncResponse = response;
    EventRouter::Route(GameEventCode::Network_ReceivedUserCars, response->userCars);
    EventRouter::Route(GameEventCode::Network_ReceivedFuelRegenTime, response->fuelRegenTime);
    EventRouter::Route(GameEventCode::Network_ReceivedFuel, response->fuel);
    EventRouter::Route(GameEventCode::Network_ReceivedUserTiers, response->userTiers);
    EventRouter::Route(GameEventCode::Network_ReceivedUserAugments, response->userAugments);
    EventRouter::Route(GameEventCode::Network_ReceivedUserResources, response->userResources);
    EventRouter::Route(GameEventCode::Network_ReceivedUnequippedCustomisations,
                       response->unequippedCustomisations);
    EventRouter::Route(GameEventCode::Network_ReceivedManufacturerFusionCredits, response->fusionCredits);
    EventRouter::Route(GameEventCode::Network_ReceivedFTUEProgress, response->ftueProgress);
    EventRouter::Route(GameEventCode::Network_SyncSucceeded, SecondsSinceStart());
    m_syncSucceeded = true;
}

}  // namespace torvex::game
