// From an empty root to a game that can be played: services, login, the player's state.
#include "core/events/game_event_codes.h"
#include "engine/app/arguments.h"
#include "engine/uikit/screens/screen_manager.h"
#include "game/audio/audio_manager.h"
#include "game/base/analytics.h"
#include "game/base/database_asset_manager.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/base/request.h"
#include "game/cameras/car_image_capture.h"
#include "game/clubs/club_manager.h"
#include "game/customisation/car_customisations.h"
#include "game/data/api/store.h"
#include "game/data/wire/sync_response.h"
#include "game/garage/user_car_manager.h"
#include "game/main/campaigns_manager.h"
#include "game/main/notifications_manager.h"
#include "game/player/ftue_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/scenery/device_quality.h"
#include "game/shop/rewarded_ads_manager.h"
#include "platform/analytics/services.h"
#include "platform/backend/local_backend.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/notifications.h"
#include "platform/services/promotion_network.h"
#include "platform/services/support.h"
#include "platform/store/iap_manager.h"
#include "platform/user_details.h"

namespace torvex::game {
namespace {

void LogStep(const char* step) { Debug::Log("{0:F3}: Game - {1}.", Clock::RealTime(), step); }

// The store then gives the money back. Another failure may pass, and the purchase is tried again.
bool IsRefusal(int status) { return status == 400 || status == 404 || status == 409; }

// Under the same nonce the backend repeats what a purchase has brought. After a sync, which brings that itself, the
// purchase gets another one: nothing is added twice.
Guid NonceOf(const std::string& transactionId) {
    // The key is the transaction with the id of the last sync's request, and try_emplace keeps a
    // nonce that is there already. Transaction T tried twice after sync A gets one nonce both
    // times; after sync B the key (T, B) is new and so is its nonce. The map lives as long as the
    // process.
    static std::map<std::pair<std::string, Guid>, Guid> nonces;
    return nonces.try_emplace({transactionId, Game::SyncResponse()->requestId}, Guid::Random()).first->second;
}

// Calls done once the backend has answered: with the response as a JSON object, or with null and
// whether the failure is final. Status 409 gives true, status 500 gives false, and the purchase
// stays open for another try.
void CreditPurchase(const StoreCreditRequest& purchase,
                    std::function<void(const VantorStore::CreditResult&)> done) {
    auto request = Prepare(Api::StoreCredit, purchase);
    request.nonce = NonceOf(purchase.transactionId);
    request.Send(kQuiet)
        .OnSuccess([done](const StoreCreditResponse& response) {
            done({ParseAnyJson(ToJson(response)).As<JsonObject>()});
        })
        .OnFailure([done](const RequestFailure& failure) {
            done({nullptr, IsRefusal(failure.status)});
        });
}

void StartStore(BootModeType mode) {
    VantorStore::UseEditorStrategy = mode == BootModeType::NoServerLogin || VantorCore::IsDeviceEditor();
    // The first function is true only when the boot is done and no sync is requested. NonceOf
    // reads the id of the sync response, which may be absent during the boot and changes with a
    // sync.
    VantorStore::Create()->Backend = {
        [] { return Game::BootStage() == BootStageType::Done && !Game::SyncRequested(); }, &CreditPurchase};
    Game::CampaignsManager()->Init();
    IAPManager::Create();
}

// Before the support service, which wants to hear of pushed messages.
void StartNotifications() {
    NotificationsManager::Create();
    VantorNotifications::Create()->Initialize();
    // Any value but 1 ends here, before authorization is requested. The services above exist
    // either way; BootAnalytics needs VantorNotifications later.
    if (VantorPlayerPrefs::GetInt(NotificationsManager::kLocalNotificationsEnabledKey) != 1) return;
    if (!NotificationsManager::AllPlayerPrefsCategoriesSetUp())
        NotificationsManager::SetCategoriesPlayerPrefs(true);
    NotificationsManager::RequestNotificationsAuthorization();
}

// The game boots whatever the outcome.
Routine CheckAnalyticsDependencies() {
    // The callback holds a copy, yet gives its result to the routine that waits on this one:
    // copies share their state.
    const Answer<bool> outcome;
    FirebaseCheckAndFixDependencies::StartDependencyCheck(
        [outcome](bool isAvailable) { outcome.Give(isAvailable); });
    co_await outcome;
}

}  // namespace

// ---------------------------------------------------------------- how far it is

BootModeType BootProgress::BootMode() { return Game::Get()->m_bootMode; }
// Can be polled before there is a game, and is None then. The other getters go straight to
// Game::Get().
BootStageType BootProgress::BootStage() {
    return Game::Exists() ? Game::Get()->m_bootStage : BootStageType::None;
}
bool BootProgress::LoginRequested() { return Game::Get()->m_loginRequested; }
bool BootProgress::LoginSucceeded() { return Game::Get()->m_loginSucceeded; }
bool BootProgress::LoginFailed() { return Game::Get()->m_loginFailed; }
bool BootProgress::LoginUserBanned() { return Game::Get()->m_loginUserBanned; }
bool BootProgress::LoginAccountDeleted() { return Game::Get()->m_loginAccountDeleted; }
bool BootProgress::LoginUpgradeRequired() { return Game::Get()->m_loginUpgradeRequired; }
bool BootProgress::LoginRegionUnsupported() { return Game::Get()->m_loginRegionUnsupported; }
bool BootProgress::SyncRequested() { return Game::Get()->m_syncRequested; }
bool BootProgress::SyncSucceeded() { return Game::Get()->m_syncSucceeded; }
bool BootProgress::SyncFailed() { return Game::Get()->m_syncFailed; }
bool BootProgress::SyncMalformed() { return Game::Get()->m_syncMalformed; }
const Shared<game::SyncResponse>& BootProgress::SyncResponse() { return Game::Get()->m_syncResponse; }

// ---------------------------------------------------------------- the boot

void Game::StartBoot(BootModeType mode) {
    const Ref<Game> game = Create();
    game->Start(game->DoBoot(mode));
}

// Starts the boot and returns when it is done. There is no time limit: after a failed login or
// sync it waits on until a retry has worked.
Routine Game::BootWithLogin() {
    StartBoot(BootModeType::DoServerLogin);
    co_await Until([] { return BootStage() == BootStageType::Done; });
}

// Walks through the stages in a fixed order: Initialise and Platform, then, with DoServerLogin
// only, Login, DataUpdate, Sync, Legal and Analytics, and at last Done. Another mode goes from
// Platform to Done, and nothing on that way sets the flags of login and sync.
Routine Game::DoBoot(BootModeType mode) {
    LogStep("Initialise");
    m_bootStage = BootStageType::Initialise;
    m_bootMode = mode;
    // The blocker stays up until the splash screen is open, or just until the tables are
    // initialised in a mode that shows none.
    if (m_blockerRoot) m_blockerRoot->SetActive(true);
    SubscribeToEvents();
    DeviceQuality::Create();
    if (DeviceQuality::ScreenResolutionScale != DeviceQuality::ResolutionScale::Full)
        co_await DeviceQuality::WaitForScreenResolutionChange();
    LogStep("ScreenManager");
    if (createScreenManager) createScreenManager();
    LogStep("Database Asset Manager");
    DatabaseAssetManager::Initialise();
    DatabaseAssetManager::Init();
    if (mode == BootModeType::DoServerLogin) co_await WaitForSplashScreen();
    if (m_blockerRoot) m_blockerRoot->SetActive(false);

    LogStep("Platform");
    m_bootStage = BootStageType::Platform;
    co_await CheckAnalyticsDependencies();
    StartStore(mode);
    StartNotifications();
    VantorSocial_New::Create();
    PromotionNetwork::Create();
    VantorSupport::Create()->UpdateMetadata.Add(this, &Game::UpdateSupportMetadata);
    LogStep("Audio");
    AudioManager::Create();

    if (mode == BootModeType::DoServerLogin) {
        LogStep("Clubs");
        LogStep("Torvex Pass");
        LogStep("Profanity");
        LogStep("Login");
        // DoLogin fetches the LoginManager with Get, so it is created before the login starts.
        LoginManager::Create();
        SetOptionalLoggingParameters();
        // Added before the login, so that a change of user during it is heard too.
        VantorBackend::Get()->UserChanged.Add(&UserDetails::SetId);
        co_await StartLoginCoroutine();
        AfterFirstLogin();

        LogStep("Data Update");
        m_bootStage = BootStageType::DataUpdate;
        Analytics::DatabaseAsset::SetTriggerLocation("Boot");
        // The tables come before the sync, as in DoDataUpdateAndSync, so the player's state meets
        // tables that are up to date.
        co_await StartDataUpdateCoroutine();
        CarCustomisations();  // with its tables linked, before anybody's car needs it

        co_await StartSyncCoroutine();
        co_await StartLegalCoroutine();
        BootAnalytics();
    }
    if (const Ref<game::CarImageCapture> capture = CarImageCapture()) capture->CreateRenderTexture();
    LogStep("Finished");
    // Set last, because it lets others go on: BootWithLogin returns, and purchases can be
    // credited.
    m_bootStage = BootStageType::Done;
}

void Game::StartReboot() { Get()->Start("Reboot", Get()->DoReboot()); }

// Services and managers are still there from the first boot.
Routine Game::DoReboot() {
    // Goes through Login, Sync, Legal and Analytics to Done, without a data update.
    // AfterFirstLogin is left out too: it would create Analytics a second time.
    LogStep("DoReboot");
    m_bootMode = BootModeType::DoServerLogin;
    m_bootStage = BootStageType::Initialise;
    // Cleared right away, so that the former player's sync doesn't pass for the new one's while
    // the login runs. DoLogin clears the login's flags itself.
    m_syncSucceeded = m_syncFailed = false;
    // Deleting comes before the login, or it could take what the login stores for the new player.
    DeleteLocalData();
    ResetGame();
    if (VantorBackend::Exists()) VantorBackend::Get()->Client().NewPlayer();

    LogStep("Login");
    co_await StartLoginCoroutine();
    Analytics::SetAppOpen();
    LogUserIdAndSetClipboard();
    co_await StartSyncCoroutine();
    if (const auto clubs = ClubManager()) clubs->ClearPendingLeaveMessage();  // it was another player's club
    co_await StartLegalCoroutine();
    BootAnalytics();
    m_bootStage = BootStageType::Done;
}

// Belongs to the first boot alone. A second call would add the handlers again, and each event
// would be handled twice.
void Game::SubscribeToEvents() {
    m_subscriptions.push_back(
        EventRouter::Global().Subscribe(EventHandler(&Game::DeleteLocalData), {GameEventCode::Save_Reset}));
    m_subscriptions.push_back(
        EventRouter::Global().Subscribe(EventHandler(&DatabaseAssetManager::OnReceivedContentVersion),
                                        {GameEventCode::Network_ReceivedContentVersion}));
}

Routine Game::WaitForSplashScreen() {
    const Ref<VantorScreenManager> screens = FindInChildren<VantorScreenManager>();
    if (!screens) co_return;

    using Data = SplashScreenData;
    const auto data = Make<Data>(Data::RevealType::ShowNow, Data::RevealImageType::Daytime);
    EventRouter::Route(VantorUIEventCode::GoToScreen, List<Value>{ScreenNames::SplashScreen, data});
    // Also ends when all assets are loaded and the splash screen isn't among them. Waiting for the
    // screen alone would then hold up the boot forever; this way the error is logged and the boot
    // goes on.
    co_await Until([screens] {
        return screens->IsScreenInstanceLoaded(ScreenNames::SplashScreen) || screens->AllAssetsLoaded();
    });
    if (screens->IsScreenInstanceLoaded(ScreenNames::SplashScreen))
        co_await Until([screens] { return screens->IsScreenOpen(ScreenNames::SplashScreen); });
    else
        Debug::LogError("Unable to get the SplashScreen instance!");
}

// ---------------------------------------------------------------- stages: each waits until it, or a retry, has worked

Routine Game::StartLoginCoroutine() {
    m_bootStage = BootStageType::Login;
    // DoLogin returns after a failure as well. The loop then looks at the flag once a frame, until
    // a DoLogin that RetryLogin has started elsewhere sets it.
    co_await Start(DoLogin());
    while (!m_loginSucceeded) co_await NextFrame();
}

void Game::AfterFirstLogin() {
    UserDetails::SetId(VantorBackend::Get()->UserId());
    Analytics::Create();
    // Without a stored value this counts as the first boot. Storing false at once keeps later
    // boots from reporting it again.
    if (VantorPlayerPrefs::GetBool("IsFirstBoot", true, false)) {
        Analytics::Flow::FirstBoot();
        VantorPlayerPrefs::SetBool("IsFirstBoot", false, false);
    }
    CountConsentForm();
    RewardedAdsManager()->InitializeVantorAds();
    Analytics::Flow::AgeGateComplete(ConsentManager::Get()->AgeGroup);
    LogUserIdAndSetClipboard();
    Analytics::ForceUpdate::TryLogCachedPopupEvent();
}

Routine Game::StartSyncCoroutine() {
    LogStep("Sync");
    m_bootStage = BootStageType::Sync;
    co_await Start(DoSync());
    while (!m_syncSucceeded) co_await NextFrame();
}

Routine Game::StartLegalCoroutine() {
    LogStep("Legal");
    m_bootStage = BootStageType::Legal;
    co_await DoLegal();
}

void Game::BootAnalytics() {
    LogStep("Analytics");
    m_bootStage = BootStageType::Analytics;
    Analytics::UserUpdate(static_cast<float>(Clock::RealTime()));
    // Reported at each boot and reboot until the player has completed this step.
    if (!FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::FixerIntroduction))
        Analytics::FTUE::Launch();
    Analytics::Notifications::NotificationsUserProperty(
        VantorNotifications::Get()->IsDeviceNotificationsEnabled());
    DoAppTrackingAnalytics();
}

Routine Game::DoDataUpdateAndSync(bool isUpdateRequired) {
    const Ref<Game> game = Get();
    if (isUpdateRequired) co_await game->Start("Data update", game->StartDataUpdateCoroutine());
    // Calls DoSync directly: StartSyncCoroutine would move the boot stage from Done back to Sync,
    // and nothing here would set it to Done again. So this waits for one attempt at the sync,
    // while the data update above is waited for until it has worked.
    co_await game->Start("Sync", game->DoSync());
}

Routine Game::StartDataUpdateCoroutine() {
    co_await DatabaseAssetManager::RequestUpdatedData();
    while (!DatabaseAssetManager::DataUpdateSucceeded()) co_await NextFrame();
}

// Only makes the request again. StartDataUpdateCoroutine is still polling for success and carries
// on by itself; RetryLogin and RetrySync rely on waiting routines in the same way.
void Game::RetryDataUpdate() {
    Get()->Start("RetryDataUpdateRoutine", DatabaseAssetManager::RequestUpdatedData());
}

void Game::RetryLogin() {
    LocalBackend::TryAgainToStart();
    const Ref<Game> game = Get();
    game->Start("Login", game->DoLogin());
}

void Game::RetrySync() {
    const Ref<Game> game = Get();
    game->Start("Sync", game->DoSync());
}

// Leaves exactly one of the six outcome flags set, while m_loginRequested is true for as long as
// it runs. Clearing all of them first keeps an earlier attempt's failure from standing beside a
// later success.
Routine Game::DoLogin() {
    m_loginSucceeded = m_loginFailed = m_loginUserBanned = m_loginAccountDeleted = m_loginUpgradeRequired =
        m_loginRegionUnsupported = false;
    m_loginRequested = true;
    // Offline, the attempt fails without asking the backend or the LoginManager.
    if (!VantorCore::IsInternetAvailable()) {
        m_loginFailed = true;
    } else {
        // Holds for the login only; each outcome below reaches the call that takes it back.
        VantorBackend::Get()->SetMinimumRequestRequeues(true);
        const Ref<LoginManager> login = LoginManager::Get();
        login->StartLogin();
        co_await Until([login] { return login->HasOutcome(); });
        // The particular reasons are asked before the general failure, so a banned player is
        // reported as banned even if the login also counts as failed.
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
            // Thanks to this check m_loginSucceeded implies a user id, which AfterFirstLogin
            // passes on.
            Debug::LogError("NULL UserId returned by LoginManager, after a successful login!");
            m_loginFailed = true;
        } else {
            // Another server knows another player.
            const std::string former = VantorPlayerPrefs::GetString(kLastLoginUserIdPrefsKey),
                              server = Arguments::Text("server");
            // Player A followed by player B on the same server marks A as gone. B on a different
            // server doesn't, nor does a first login, where the former id is empty.
            if (!former.empty() && former != LoginManager::UserId() &&
                VantorPlayerPrefs::GetString(kLastLoginServerPrefsKey) == server)
                VantorPlayerPrefs::SetBool(kPlayerIsGonePrefsKey, true);
            // Stored after the comparison; the other way round the new id would be compared with
            // itself, and no player would ever be gone.
            VantorPlayerPrefs::SetString(kLastLoginUserIdPrefsKey, LoginManager::UserId());
            VantorPlayerPrefs::SetString(kLastLoginServerPrefsKey, server);
            m_loginSucceeded = true;
        }
        VantorBackend::Get()->SetMinimumRequestRequeues(false);
    }
    // Keeps m_loginRequested up for at least a tenth of a second, even when being offline has
    // settled the outcome at once.
    co_await RealSeconds(0.1);
    m_loginRequested = false;
}

}  // namespace torvex::game
