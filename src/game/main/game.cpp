#include "game/main/game.h"

#include "engine/app/app.h"
#include "game/data/looks/customisation_database.h"
#include "game/data/server_clock.h"
#include "game/main/database_asset_manager.h"
#include "game/main/ftue_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_car_manager.h"
#include "game/player/user_tier_manager.h"
#include "platform/device/vantor_core.h"
#include "platform/log/vantor_log.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

DESCRIBE(Game, Component) {}

void Game::OnCreate() {
    SetInstance();
    DatabaseAssetManager::Initialise();
    ServerClock::Source = &Game::ServerUtcDateTime;
    VantorCore::Create();
    VantorLog::Get()->EnableProvider(std::make_shared<ConsoleLogStrategy>(), LoggingThreshold::None);
    VantorPlayerPrefs::Create();
    GetNode()->Add<game::FTUEManager>();
    GetNode()->Add<game::FuelManager>();
    GetNode()->Add<game::UserCarManager>();
    GetNode()->Add<game::UserTierManager>();
}

Ref<game::FTUEManager> Game::FTUEManager() { return Get()->Find<game::FTUEManager>(); }
Ref<game::FuelManager> Game::FuelManager() { return Get()->Find<game::FuelManager>(); }
Ref<game::UserCarManager> Game::UserCarManager() { return Get()->Find<game::UserCarManager>(); }
Ref<game::UserTierManager> Game::UserTierManager() { return Get()->Find<game::UserTierManager>(); }

// Loaded and linked at the first question.
const Shared<game::CarCustomisationDatabase>& Game::CarCustomisationDatabase() {
    auto& database = Get()->m_carCustomisationDatabase;
    if (!database) database = game::CarCustomisationDatabase::Load();
    if (!database->TablesFixedUp()) database->FixupTables();
    return database;
}

void Game::PauseGame(bool isPaused) {
    Clock::SetScale(isPaused ? 0.0f : 1.0f);
    Get()->m_isGamePaused = isPaused;
}

void Game::QuitGame() { App::Quit(); }

void Game::OnAppPause(bool isPaused) {
    if (isPaused) {
        if (!m_applicationPausedUtcNow) m_applicationPausedUtcNow = Clock::UtcNow();
        return;
    }
    if (!m_applicationPausedUtcNow) return;
    const double secondsAway = (Clock::UtcNow() - *m_applicationPausedUtcNow).TotalSeconds();
    m_applicationPausedUtcNow.reset();
    if (secondsAway >= kForceTimeSyncPausedTime && m_serverUtcDateTimeReceived) Start(DoTimeSync());
}

}  // namespace torvex::game
