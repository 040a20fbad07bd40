// The root of the running game. It boots, and sends every request. One exists for the whole run, so work that belongs to
// no screen runs on it. What it holds has headers of its own, and is reached through it: Game::FuelManager(),
// Game::ServerUtcDateTime().
#pragma once

#include "game/base/boot_progress.h"
#include "game/base/game_managers.h"
#include "game/base/network_request_payloads.h"
#include "game/base/pending_reveals.h"
#include "game/base/player_consent.h"
#include "game/base/server_clock.h"
#include "platform/backend/vantor_backend.h"
#include "platform/services/consent.h"

namespace torvex::game {

class AICarParams;
class GlobalCarParams;
struct PreparedRequest;

void LogProgress(const std::string& step);  // with the seconds since the start

class Game : public VantorSingleton<Game>,
             public BootProgress,
             public GameManagers,
             public PlayerConsent,
             public ServerClock,
             public PendingReveals {
    REGISTERED(Game)
public:
    static constexpr int kForceTimeSyncPausedTime = 30;  // seconds in the background
    static constexpr int kUpdateRequiredErrorCode = 406;
    static constexpr float kMemoryPressureMinProcessMemMB = 400;
    static constexpr const char* kLastLoginUserIdPrefsKey = "LastLoginUserId";
    static constexpr const char* kLastLoginServerPrefsKey =
        "LastLoginServer";  // none for the game's own backend
    // The backend no longer knows the player of this device. Stays until somebody who begins anew has been told.
    static constexpr const char* kPlayerIsGonePrefsKey = "PlayerIsGone";
    static constexpr bool IsAppleSignInAvailable = false;

    void OnCreate() override;
    void OnAppPause(bool isPaused) override;
    void OnLowMemory() override;
    void OnDeveloperPage() override { RenderDebugPanel(); }

    // ---- start
    static void StartBoot(BootModeType mode);
    static Routine BootWithLogin();  // to the end; for a scene's root that finds no game
    static void StartReboot();       // as a new player, after his account was deleted
    static void RetryLogin();
    static void RetrySync();
    static void RetryDataUpdate();

    static inline void (*createScreenManager)() = nullptr;  // app/connect_layers.cpp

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
    // For the payload of a screen's event: while the loading screen covers the hub, nothing may change under the next
    // screen.
    static bool IsSplashScreenOverHub(const Value& screen);
    static inline Ref<Component> hub;                      // the root of its scene; none elsewhere
    static std::string DefaultSystemCulture();             // "de-AT"
    static Shared<game::LiveConfigVars> LiveConfigVars();  // the defaults before the first sync
    static bool HalloweenAssetsEnabled();
    // Routines that go on when a list's element or a screen is gone.
    static RoutineHandle StartDelegateCoroutine(Routine routine) { return Get()->Start(std::move(routine)); }
    static void StopDelegateCoroutine(const RoutineHandle& routine) { Stop(routine); }
    static void StopAllDelegateCoroutines() { Get()->StopAllRoutines(); }  // the boot too

    // ---- beginning again
    static void ResetGame();        // nothing waits to be shown any more
    static void DeleteLocalData();  // what the device keeps of the player; a login and a sync must follow

    // ---- requests
    // What Request() of request.h stands on. False, and no callback runs, while nobody is logged in. A quiet request
    // opens no overlay and routes no request events. Another one goes on while its overlay says that there is no answer.
    static bool NetworkRequest(const PreparedRequest& request,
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

private:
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
    static void SendKeptRequests();  // those that a killed game or a broken line has left
    static bool GiveUpRequests();    // those that the player waits for; false when there are none
    static Routine DoResetAndSync();
    void ReceiveSync(const Shared<game::SyncResponse>& response);
    Routine StartLegalCoroutine();
    void BootAnalytics();

    // ---- log, support and developers
    void AddLoggingProviders();
    void AddRemoteLogProvider();
    void AddConsoleProvider();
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
    bool m_isGamePaused = false;
    std::optional<DateTime> m_applicationPausedUtcNow;
};

}  // namespace torvex::game
