/*
 * Starts the platform services when the root object of the game is created, finds the managers on
 * that object for everyone else, and resets or deletes what is kept of the player. The managers
 * are components that are looked up at each call, while the customisation database and the looks
 * are made on first use and kept in Game. A reset runs as a routine: requests are given up,
 * pending state is cleared, and a splash screen is shown with flags that ask for a new sync.
 * Returning from the background or running low on memory is handled here too.
 */
#include "game/base/game.h"

#include "engine/app/app.h"
#include "engine/resource/async_load.h"
#include "engine/store/data_folder.h"
#include "engine/store/preferences.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/extensions.h"
#include "game/base/analytics.h"
#include "game/base/database_asset_manager.h"
#include "game/base/kept_requests.h"
#include "game/car_body/global_car_params.h"
#include "game/cars/ai_car_params.h"
#include "game/clubs/club_manager.h"
#include "game/customisation/car_customisations.h"
#include "game/data/looks/customisation_database.h"
#include "game/data/wire/live_config.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/car_image_capture_load_queue.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/scenery/device_quality.h"
#include "game/shop/offers_manager.h"
#include "game/shop/rewarded_ads_manager.h"
#include "platform/backend/rest_api.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"
#include "platform/device/vantor_system.h"
#include "platform/log/log_capture.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

DESCRIBE(Game, Component) {
    FIELDS(m_blockerRoot, m_remoteLogApiKey);
    FIELDS(m_globalCarParams, m_defaultAICarParams, m_defaultItalyAICarParams, m_defaultTLAICarParams,
           m_allAICarParams);
    DEVELOPER_PAGE("Game");
}

void LogProgress(const std::string& step) { Debug::Log("{0:F3}: {1}", Clock::RealTime(), step); }

void Game::OnCreate() {
    // The instance is set before anything else, since the static functions of Game reach their
    // fields through Get().
    SetInstance();
    Debug::Log("{0:F3}: Game - OnCreate.", Clock::RealTime());
    DatabaseAssetManager::Initialise();
    DeviceQuality::ApplyVSyncSettings();
    VantorCore::Create();
    AddLoggingProviders();
    VantorLogCapture::Start();
    VantorPlayerPrefs::Create();
}

// This and the three getters below read through the instance, so Game must have been created
// before anyone asks.
const Shared<game::GlobalCarParams>& Game::GlobalCarParams() { return Get()->m_globalCarParams.Get(); }
const Shared<AICarParams>& Game::DefaultAICarParams() { return Get()->m_defaultAICarParams.Get(); }
const Shared<AICarParams>& Game::DefaultItalyAICarParams() { return Get()->m_defaultItalyAICarParams.Get(); }
const Shared<AICarParams>& Game::DefaultTLAICarParams() { return Get()->m_defaultTLAICarParams.Get(); }

Ref<torvex::AsyncLoadDelegate> GameManagers::AsyncLoadDelegate() {
    return Game::Get()->Find<torvex::AsyncLoadDelegate>();
}
Ref<torvex::RoutineManager> GameManagers::RoutineManager() {
    return Game::Get()->Find<torvex::RoutineManager>();
}
// Unlike most managers, this one and the load queue below are searched among the children of the
// Game object too, not just on the object itself.
Ref<game::CarImageCapture> GameManagers::CarImageCapture() {
    return Game::Get()->FindInChildren<game::CarImageCapture>();
}
Ref<game::CarImageCaptureLoadQueue> GameManagers::CarImageCaptureLoadQueue() {
    return Game::Get()->FindInChildren<game::CarImageCaptureLoadQueue>();
}
Ref<game::FTUEManager> GameManagers::FTUEManager() { return Game::Get()->Find<game::FTUEManager>(); }
Ref<game::FuelManager> GameManagers::FuelManager() { return Game::Get()->Find<game::FuelManager>(); }
Ref<game::MilestoneEventManager> GameManagers::MilestoneEventManager() {
    return Game::Get()->Find<game::MilestoneEventManager>();
}
Ref<game::PVELadderManager> GameManagers::PVELadderManager() {
    return Game::Get()->Find<game::PVELadderManager>();
}
Ref<game::PVGEventManager> GameManagers::PVGEventManager() {
    return Game::Get()->Find<game::PVGEventManager>();
}
Ref<game::RewardedAdsManager> GameManagers::RewardedAdsManager() {
    return Game::Get()->Find<game::RewardedAdsManager>();
}
Ref<game::SmashEventManager> GameManagers::SmashEventManager() {
    return Game::Get()->Find<game::SmashEventManager>();
}
Ref<game::UserCarManager> GameManagers::UserCarManager() { return Game::Get()->Find<game::UserCarManager>(); }
Ref<game::UserProfileManager> GameManagers::UserProfileManager() {
    return Game::Get()->Find<game::UserProfileManager>();
}
Ref<game::UserTierManager> GameManagers::UserTierManager() {
    return Game::Get()->Find<game::UserTierManager>();
}

// Loaded and linked at the first question.
const Shared<game::CarCustomisationDatabase>& GameManagers::CarCustomisationDatabase() {
    // A reference to the field itself, so what is loaded below stays in Game for the next call.
    auto& database = Game::Get()->m_carCustomisationDatabase;
    if (!database) database = game::CarCustomisationDatabase::Load();
    // Asked apart from the load, so a database that is already held but not linked yet is linked
    // as well.
    if (!database->TablesFixedUp()) database->FixupTables();
    return database;
}

// Made on first use, which also loads and links the database if nobody has asked for it before.
// Game owns the result; callers only get a reference.
game::CarCustomisations& GameManagers::CarCustomisations() {
    auto& looks = Game::Get()->m_carCustomisations;
    if (!looks) looks = std::make_shared<game::CarCustomisations>(CarCustomisationDatabase());
    return *looks;
}

// Init gets the cars as the user car manager has them at this moment, so that manager must exist
// and should have received them before.
void GameManagers::SetupCustomisationsData() { CarCustomisations().Init(UserCarManager()->UserCars()); }

// Pauses are not counted: a single call with false sets the time running again, however many calls
// with true came before it.
void Game::PauseGame(bool isPaused) {
    Clock::SetScale(isPaused ? 0.0f : 1.0f);
    Get()->m_isGamePaused = isPaused;
}

void Game::QuitGame() { App::Quit(); }

bool Game::IsSplashScreenOverHub(const Value& payload) {
    // A payload that holds something other than a screen becomes null here, and the answer is then
    // false.
    const auto screen = payload.If<Ref<VantorScreenBase>>().value_or(nullptr);
    return hub && screen && screen->ScreenName() == ScreenNames::SplashScreen;
}

std::string Game::DefaultSystemCulture() {
    const DeviceFacts& device = Device::Facts();
    // Language "en" with country "GB" gives "en-GB"; without a country it is just "en".
    return device.country.empty() ? device.language : device.language + "-" + device.country;
}

bool Game::HalloweenAssetsEnabled() {
    // The date is taken from ServerUtcDateTime, so once the server has answered, its clock decides
    // and not the device's.
    return LiveConfigVars()->HalloweenAssetsEnabledBool(ServerUtcDateTime());
}

void Game::OnAppPause(bool isPaused) {
    if (isPaused) {
        // A second pause without a return between them keeps the first time, so the whole absence
        // is measured.
        if (!m_applicationPausedUtcNow) m_applicationPausedUtcNow = Clock::UtcNow();
        return;
    }
    // A return that no pause came before has nothing to measure.
    if (!m_applicationPausedUtcNow) return;
    const double secondsAway = (Clock::UtcNow() - *m_applicationPausedUtcNow).TotalSeconds();
    // Cleared before the check, so that the next pause notes its own time whether or not a sync
    // follows.
    m_applicationPausedUtcNow.reset();
    // With the limit of 30 seconds, 29.9 seconds away changes nothing and 30.0 starts a sync.
    // Without a server time there is no clock to correct yet, so nothing is asked.
    if (secondsAway >= kForceTimeSyncPausedTime && HasServerTime()) Start(DoTimeSync());
}

// At most one report goes to the analytics in a session. The flag is set only above the limit, so
// an early warning at low usage doesn't use the report up. Once it is set, later warnings return
// at the top and are not logged either.
void Game::OnLowMemory() {
    if (!Analytics::Exists() || m_hasBroadcastMemoryPressureThisSession) return;
    // Bytes to megabytes, in floating point so that the fraction is kept: 1,572,864,000 bytes give
    // 1500.
    const float megabytes = static_cast<float>(VantorCore::GetProcessMemUsed()) / 1024 / 1024;
    if (megabytes > kMemoryPressureMinProcessMemMB) {
        m_hasBroadcastMemoryPressureThisSession = true;
        Analytics::MemoryPressure(megabytes);
    }
    Debug::LogError("{0}: Memory pressure received by Game with process mem at {1:F2}MB", Clock::RealTime(),
                    megabytes);
}

// ---------------------------------------------------------------- beginning again

void Game::ResetGame() {
    // The field is read directly, because GameManagers::CarCustomisations() would load the
    // database and make the looks just to reset them.
    if (const auto& looks = Get()->m_carCustomisations) looks->Reset(false);
    Get()->ClearAllPending();
    // The garage may not be there yet, in which case it has nothing pending to drop.
    if (const auto garage = UserCarManager()) {
        garage->ClearPendingFusionCars();
        garage->ClearUnequippedCustomisations();
    }
    EventRouter::Route(VantorUIEventCode::CloseAllPopups);
}

// The caller gets control back before the sync is done; the routine belongs to Game, so it goes on
// when the screen that asked for it is closed.
void Game::ResetAndSync() { Get()->Start("Reset", DoResetAndSync()); }

// Whoever waited for a request may still lead elsewhere when it is given up.
Routine Game::DoResetAndSync() {
    if (GiveUpRequests()) {
        // Waited only if there was something to give up. The two frames let those who waited react
        // first, so that ResetGame and the splash screen have the last word.
        co_await NextFrame();
        co_await NextFrame();
    }
    ResetGame();
    using Data = SplashScreenData;
    const auto data =
        Make<Data>(Data::RevealType::FadeIn, Data::RevealImageType::NightTime, Data::FrontendSceneName());
    // The sync is not requested here. The splash screen's data carries the wish, so the flags must
    // be set before Show.
    data->m_triggerSync = true;
    // The game data is fetched anew only if the asset manager says that it needs it; the sync is
    // asked for in either case.
    data->m_triggerDataUpdate = DatabaseAssetManager::DataUpdateRequired();
    Data::Show(data);
}

// The looks of his cars and their pictures stay.
void Game::DeleteLocalData() {
    constexpr const char* kWhat = "deleting a file of the player";
    // Each deletion has a Guard of its own instead of one around them all, which keeps the steps
    // apart from each other.
    Guard(nullptr, kWhat, &Analytics::DestroyDataFile);
    Guard(nullptr, kWhat, &KeptRequest::DropAll);
    // A manager that does not exist is passed over, and its data is then not deleted by this call.
    if (const auto events = LiveEventsManager()) Guard(nullptr, kWhat, [&] { events->DestroyDataFile(); });
    if (const auto offers = OffersManager()) Guard(nullptr, kWhat, [&] { offers->DestroyDataFile(); });
    if (const auto clubs = ClubManager())
        Guard(nullptr, kWhat, [&] { clubs->Reporting().DestroyReportingSaveData(); });
    // The tutorial's progress is dropped in memory, so that until the backend tells it anew no
    // step counts as completed.
    if (const auto tutorial = FTUEManager()) tutorial->DeleteProgress();
    LoginToken::DeleteTokens();
    // This also forgets the stored login method, which then reads as 0, the device ID.
    VantorPlayerPrefs::DeleteAll();
    Preferences::DeleteAll();
}

}  // namespace torvex::game
