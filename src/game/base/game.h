// The root of the running game. It boots, holds the managers, sends every request and keeps the server's clock. One
// exists for the whole run, so work that belongs to no screen runs on it.
#pragma once

#include "game/base/network_request_payloads.h"
#include "game/base/pending_reveals.h"
#include "game/data/wire/sync_response.h"
#include "platform/backend/vantor_backend.h"
#include "platform/services/consent.h"

namespace torvex {
class AsyncLoadDelegate;
class RoutineManager;
}  // namespace torvex

namespace torvex::game {

ENUM(BootModeType, int32_t, None = -1, DoServerLogin, NoServerLogin)
ENUM(BootStageType, int32_t, None = -1, Initialise, Platform, Login, DataUpdate, AgeGate, Sync, Legal,
     Analytics, Done)

class AICarParams;
class ArCameraManager;
class CampaignsManager;
class CarCustomisationDatabase;
class CarCustomisations;
class CarImageCapture;
class CarImageCaptureLoadQueue;
class CurrencyAnimationManager;
class DailyRewardManager;
class DeepLinkManager;
class FTUEManager;
class FuelManager;
class GameLiveConfigManager;
class GlobalCarParams;
class LanguageProfanityManager;
class LiveEventsManager;
class LootCratesManager;
class MilestoneEventManager;
class OffersManager;
class PVELadderManager;
class PVGEventManager;
class ResourceShopManager;
class RewardedAdsManager;
class SmashEventManager;
class TXClubManager;
class TXGameSocketManager;
class TorvexPassManager;
class UserAugmentsManager;
class UserCarManager;
class UserProfileManager;
class UserResourcesManager;
class UserTierManager;
struct EncodedRequest;

class Game : public VantorSingleton<Game>, public PendingReveals {
    REGISTERED(Game)
public:
    static constexpr int kForceTimeSyncPausedTime = 30;  // seconds in the background
    static constexpr int kUpdateRequiredErrorCode = 406;
    static constexpr float kMemoryPressureMinProcessMemMB = 400;
    static constexpr const char* kLastLoginUserIdPrefsKey = "LastLoginUserId";
    static constexpr const char* kTargetedAdsDecisionPrefsKey = "TargetedAdsDecision";
    static constexpr const char* kTermsOfServiceAcceptanceDateTimePrefsKey =
        "TermsOfServiceAcceptanceDateTime";
    static constexpr bool IsAppleSignInAvailable = false;

    void OnCreate() override;
    void OnAppPause(bool isPaused) override;
    void OnLowMemory() override;
    void OnDeveloperPage() override { RenderDebugPanel(); }

    // ---- start
    static void StartBoot(BootModeType mode);
    static void StartReboot();  // as a new player, after his account was deleted
    static void RetryLogin();
    static void RetrySync();
    static void RetryDataUpdate();
    static BootModeType BootMode() { return Get()->m_bootMode; }
    static BootStageType BootStage() { return Exists() ? Get()->m_bootStage : BootStageType::None; }
    static bool LoginRequested() { return Get()->m_loginRequested; }
    static bool LoginUserBanned() { return Get()->m_loginUserBanned; }
    static bool LoginAccountDeleted() { return Get()->m_loginAccountDeleted; }
    static bool LoginUpgradeRequired() { return Get()->m_loginUpgradeRequired; }
    static bool LoginRegionUnsupported() { return Get()->m_loginRegionUnsupported; }
    static bool LoginFailed() { return Get()->m_loginFailed; }
    static bool LoginSucceeded() { return Get()->m_loginSucceeded; }
    static bool SyncRequested() { return Get()->m_syncRequested; }
    static bool SyncFailed() { return Get()->m_syncFailed; }
    static bool SyncSucceeded() { return Get()->m_syncSucceeded; }
    static bool SyncMalformed() { return Get()->m_syncMalformed; }
    static const Shared<game::SyncResponse>& SyncResponse() { return Get()->m_syncResponse; }

    // ---- the managers of the player's state
    static Ref<game::FTUEManager> FTUEManager();
    static Ref<game::FuelManager> FuelManager();
    static Ref<game::MilestoneEventManager> MilestoneEventManager();
    static Ref<game::PVELadderManager> PVELadderManager();
    static Ref<game::PVGEventManager> PVGEventManager();
    static Ref<game::RewardedAdsManager> RewardedAdsManager();
    static Ref<game::SmashEventManager> SmashEventManager();
    static Ref<game::UserCarManager> UserCarManager();
    static Ref<game::UserProfileManager> UserProfileManager();
    static Ref<game::UserTierManager> UserTierManager();
    // Each of these is defined beside its manager, so that a new manager changes no shared file.
    static Ref<game::ArCameraManager> ArCameraManager();
    static Ref<game::CampaignsManager> CampaignsManager();
    static Ref<game::TXClubManager> ClubManager();
    static Ref<game::CurrencyAnimationManager> CurrencyAnimationManager();
    static Ref<game::DailyRewardManager> DailyRewardManager();
    static Ref<game::DeepLinkManager> DeepLinkManager();
    static Ref<game::GameLiveConfigManager> LiveConfigManager();
    static Ref<game::LiveEventsManager> LiveEventsManager();
    static Ref<game::LootCratesManager> LootCratesManager();
    static Ref<game::OffersManager> OffersManager();
    static Ref<game::LanguageProfanityManager> ProfanityManager();
    static Ref<game::ResourceShopManager> ResourceShopManager();
    static Ref<game::TXGameSocketManager> SocketManager();
    static Ref<game::TorvexPassManager> TorvexPassManager();
    static Ref<game::UserAugmentsManager> UserAugmentsManager();
    static Ref<game::UserResourcesManager> UserResourcesManager();

    // ---- shared services
    static Ref<torvex::RoutineManager> RoutineManager();
    static Ref<game::CarImageCapture> CarImageCapture();
    static Ref<game::CarImageCaptureLoadQueue> CarImageCaptureLoadQueue();
    static Ref<torvex::AsyncLoadDelegate> AsyncLoadDelegate();
    static const Shared<game::CarCustomisationDatabase>& CarCustomisationDatabase();
    static game::CarCustomisations& CarCustomisations();
    static void SetupCustomisationsData();  // the looks of the player's cars; once, until a reset

    static inline void (*createScreenManager)() = nullptr;  // installed by the UI

    // ---- how cars and computer drivers are tuned
    static const Shared<game::GlobalCarParams>& GlobalCarParams();
    static const Shared<AICarParams>& DefaultAICarParams();
    static const Shared<AICarParams>& DefaultItalyAICarParams();
    static const Shared<AICarParams>& DefaultTLAICarParams();  // of tracks and laps
    static const std::vector<Asset<AICarParams>>& AllAICarParams() { return Get()->m_allAICarParams; }

    // ---- the run
    static void PauseGame(bool isPaused);
    static bool IsGamePaused() { return Get()->m_isGamePaused; }
    static bool IsApplicationPaused() { return Get()->m_applicationPausedUtcNow.has_value(); }
    static void QuitGame();
    static std::string
    DefaultSystemCulture();  // "de-AT"; the game's own numbers and dates are always "en-US"
    static Shared<game::LiveConfigVars> LiveConfigVars();  // the defaults before the first sync
    static bool HalloweenAssetsEnabled();
    // Routines that go on when a list's element or a screen is gone.
    static RoutineHandle StartDelegateCoroutine(Routine routine) { return Get()->Start(std::move(routine)); }
    static void StopDelegateCoroutine(const RoutineHandle& routine) { Stop(routine); }
    static void StopAllDelegateCoroutines() { Get()->StopAllRoutines(); }  // the boot too

    // ---- what the player has agreed to
    static bool HasMadeTargetedAdsDecision();
    static bool TargetedAdsAccepted();
    static bool TargetedAdsDeclined();
    static void AcceptTargetedAds() { DecideOnTargetedAds(true); }
    static void DeclineTargetedAds() { DecideOnTargetedAds(false); }
    static void CheckAdConsent();  // the first decision follows from what he told the consent form
    static bool TermsOfServiceAccepted();
    static void AcceptTermsOfService();
    static void CheckTermsOfServiceAcceptance(
        const std::string& termsDate);    // forgets one from before these terms
    static bool LDU();                    // he asked for limited use of his data
    Routine StartTargetedAdsCoroutine();  // the system's question about tracking

    // ---- beginning again
    static void ResetGame();        // nothing waits to be shown any more
    static void DeleteLocalData();  // what the device keeps of the player; a login and a sync must follow

    // ---- requests
    // What Request() of request.h stands on. False, and no callback runs, while nobody is logged in. A quiet request
    // opens no overlay and routes no request events.
    static bool NetworkRequest(const EncodedRequest& request, const Type& (*responseType)(),
                               std::function<void(const Shared<Record>&)> success, FailureCallback failure,
                               bool isQuietRequest);
    static Routine DoDataUpdateAndSync(bool isUpdateRequired);  // ends with the sync, however that went
    // After a request has failed for good: the player's state comes anew, and he goes on in the hub.
    static void ResetAndSync();
    static void AddNetworkRequestHeaders(std::map<std::string, std::string>& headers);

    // A record from the plain values of an answer; none when they make no such record.
    template <class T>
    static Shared<T> NetworkDeserializeObject(const Value& value) {
        Shared<T> record;
        if (value.Is<JsonObject>())
            Guard(nullptr, "reading a record", [&] { record = ParseJson<T>(ToJson(value)); });
        return record;
    }
    template <class T>
    static Shared<T> NetworkDeserializeObject(const JsonObject& dictionary, const std::string& key) {
        return dictionary.Contains(key) ? NetworkDeserializeObject<T>(dictionary[key]) : nullptr;
    }
    static inline bool m_debugFailNextNetworkRequest = false;

    // The server's time; the device's until the first answer.
    static DateTime ServerUtcDateTime();

private:
    // ---- requests
    struct OpenRequest;
    static void HandleResponse(const OpenRequest& request, const Shared<Record>& response);
    static void HandleBaseResponse(const VantorResponse& response, const std::string& endPoint);
    static void HandleRequestFailure(const OpenRequest& request, int status, std::string message);
    void StoreLatestServerUtcDateTime(const std::string& text);
    DateTime CalculateServerUtcDateTime() const;
    Routine DoTimeSync();

    // ---- start
    Routine DoBoot(BootModeType mode);
    Routine DoReboot();
    void SubscribeToEvents();
    Routine WaitForSplashScreen();
    Routine StartLoginCoroutine();
    Routine DoLogin();
    void AfterFirstLogin();
    Routine StartDataUpdateCoroutine();
    Routine StartSyncCoroutine();
    Routine DoSync();
    void ReceiveSync(const Shared<game::SyncResponse>& response);
    static bool ValidSyncResponseReceived(const game::SyncResponse& response);
    Routine StartLegalCoroutine();
    void BootAnalytics();

    // ---- consent
    static void CountConsentForm();
    Routine DoLegal();
    static void DecideOnTargetedAds(bool isAccepted);
    static void SetupVantorAdsBasedOnTargetedAdsDecision();
    void DoAppTrackingAnalytics();

    // ---- log, support and developers
    void AddLoggingProviders();
    void AddRemoteLogProvider();
    static void AddConsoleProvider();
    static void SetOptionalLoggingParameters();
    void UpdateSupportMetadata(std::map<std::string, std::string>& metadata, std::vector<std::string>& tags);
    static void LogUserIdAndSetClipboard();
    void RenderDebugPanel();

    Ref<Node> m_blockerRoot;  // covers the display until the loading screen does; may be none
    std::string m_remoteLogApiKey;
    Asset<game::GlobalCarParams> m_globalCarParams;
    Asset<AICarParams> m_defaultAICarParams, m_defaultItalyAICarParams, m_defaultTLAICarParams;
    std::vector<Asset<AICarParams>> m_allAICarParams;
    std::vector<RouterSubscription> m_subscriptions;
    bool m_hasBroadcastMemoryPressureThisSession = false;
    bool m_legalCompleted = false, m_appTrackingAuthorizationRequested = false,
         m_delayedTargetedAdsAnalytics = false;
    Shared<game::CarCustomisationDatabase> m_carCustomisationDatabase;
    std::shared_ptr<game::CarCustomisations> m_carCustomisations;
    BootModeType m_bootMode = BootModeType::None;
    BootStageType m_bootStage = BootStageType::None;
    bool m_isGamePaused = false;
    std::optional<DateTime> m_applicationPausedUtcNow;
    bool m_loginRequested = false, m_loginSucceeded = false, m_loginFailed = false, m_loginUserBanned = false,
         m_loginAccountDeleted = false, m_loginUpgradeRequired = false, m_loginRegionUnsupported = false;
    bool m_syncRequested = false, m_syncSucceeded = false, m_syncFailed = false, m_syncMalformed = false;
    Shared<game::SyncResponse> m_syncResponse;
    bool m_waitingForTimeSync = false;
    std::optional<double> m_serverUtcDateTimeReceived;  // real time at which the latest one came
    DateTime m_latestServerUtcDateTime;
};

}  // namespace torvex::game
