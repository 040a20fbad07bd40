// The root of the running game. It boots, holds the managers, sends every request and keeps the server's clock. One
// exists for the whole run, so work that belongs to no screen runs on it.
#pragma once

#include "game/data/wire/sync_response.h"
#include "game/popups/network_request_payloads.h"
#include "platform/backend/vantor_backend.h"

namespace torvex::game {

ENUM(BootModeType, int32_t, None = -1, DoServerLogin, NoServerLogin)
ENUM(BootStageType, int32_t, None = -1, Initialise, Platform, Login, DataUpdate, AgeGate, Sync, Legal,
     Analytics, Done)

class CarCustomisationDatabase;
class FTUEManager;
class FuelManager;
class UserCarManager;
class UserTierManager;

class Game : public VantorSingleton<Game> {
    REGISTERED(Game)
public:
    static constexpr int kForceTimeSyncPausedTime = 30;  // seconds in the background
    static constexpr int kUpdateRequiredErrorCode = 406;

    void OnCreate() override;
    void OnAppPause(bool isPaused) override;

    // ---- start
    static void StartBoot(BootModeType mode);
    static void RetryLogin();
    static void RetrySync();
    static BootModeType BootMode() { return Get()->m_bootMode; }
    static BootStageType BootStage() { return Exists() ? Get()->m_bootStage : BootStageType::None; }
    static bool LoginFailed() { return Get()->m_loginFailed; }
    static bool LoginSucceeded() { return Get()->m_loginSucceeded; }
    static bool SyncRequested() { return Get()->m_syncRequested; }
    static bool SyncFailed() { return Get()->m_syncFailed; }
    static bool SyncSucceeded() { return Get()->m_syncSucceeded; }
    static bool SyncMalformed() { return Get()->m_syncMalformed; }
    static const Shared<game::SyncResponse>& SyncResponse() { return Get()->m_syncResponse; }

    // ---- who keeps what the backend tells of the player
    static Ref<game::FTUEManager> FTUEManager();
    static Ref<game::FuelManager> FuelManager();
    static Ref<game::UserCarManager> UserCarManager();
    static Ref<game::UserTierManager> UserTierManager();
    static const Shared<game::CarCustomisationDatabase>& CarCustomisationDatabase();

    static inline void (*createScreenManager)() = nullptr;  // installed by the UI

    // ---- the run
    static void PauseGame(bool isPaused);
    static bool IsGamePaused() { return Get()->m_isGamePaused; }
    static void QuitGame();
    // Routines that go on when a list's element or a screen is gone.
    static RoutineHandle StartDelegateCoroutine(Routine routine) { return Get()->Start(std::move(routine)); }

    // ---- requests
    // False, and no function is called, while nobody is logged in. A quiet request opens no cover and routes no events.
    template <class T>
    static bool NetworkRequest(const std::string& endPoint, const JsonObject& payload,
                               std::function<void(const Shared<T>&)> success, FailureCallback failure,
                               bool isQuietRequest) {
        const auto request = BeginRequest(endPoint, isQuietRequest);
        if (!request) return false;
        VantorBackend::Get()->Execute<T>(endPoint, payload,
                                         OnSuccess<T>(request, std::move(success), isQuietRequest),
                                         OnFailure(request, std::move(failure), isQuietRequest));
        return true;
    }
    // With bytes, such as a ghost; the payload becomes the fields of a form.
    template <class T>
    static bool NetworkRequest(const std::string& endPoint, const JsonObject& payload,
                               const std::string& bytes, std::function<void(const Shared<T>&)> success,
                               FailureCallback failure, bool isQuietRequest) {
        const auto request = BeginRequest(endPoint, isQuietRequest);
        if (!request) return false;
        VantorBackend::Get()->Execute<T>(endPoint, payload, bytes,
                                         OnSuccess<T>(request, std::move(success), isQuietRequest),
                                         OnFailure(request, std::move(failure), isQuietRequest));
        return true;
    }
    // After a request has failed for good: the player's state comes anew, and he goes on in the hub.
    static void ResetAndSync();
    static void AddNetworkRequestHeaders(std::map<std::string, std::string>& headers);

    // The server's time; the device's until the first answer.
    static DateTime ServerUtcDateTime();

private:
    // None while nobody is logged in.
    static Shared<EndPointPayload> BeginRequest(const std::string& endPoint, bool isQuiet);
    static void HandleBaseResponse(const VantorResponse& response, const std::string& endPoint);
    static void EndRequest(EndPointPayload& request, bool isQuiet);
    static FailureCallback OnFailure(const Shared<EndPointPayload>& request, FailureCallback failure,
                                     bool isQuiet);
    template <class T>
    static std::function<void(const Shared<T>&)> OnSuccess(const Shared<EndPointPayload>& request,
                                                           std::function<void(const Shared<T>&)> success,
                                                           bool isQuiet) {
        return [request, success, isQuiet](const Shared<T>& response) {
            if (response) {
                HandleBaseResponse(*response, request->EndPoint);
                if (success) success(response);
            } else {
                Debug::LogError("Game:NetworkRequest - received a null success response, expected a {0}.",
                                TypeNameOf<T>());
            }
            EndRequest(*request, isQuiet);
        };
    }
    void StoreLatestServerUtcDateTime(const std::string& text);

    Routine DoBoot(BootModeType mode);
    Routine DoLogin();
    Routine DoDataUpdate();
    Routine DoSync();
    Routine DoTimeSync();
    void ReceiveSync(const Shared<game::SyncResponse>& response);

    Shared<game::CarCustomisationDatabase> m_carCustomisationDatabase;
    BootModeType m_bootMode = BootModeType::None;
    BootStageType m_bootStage = BootStageType::None;
    bool m_isGamePaused = false;
    std::optional<DateTime> m_applicationPausedUtcNow;
    bool m_loginRequested = false, m_loginSucceeded = false, m_loginFailed = false, m_loginUserBanned = false,
         m_loginAccountDeleted = false, m_loginUpgradeRequired = false, m_loginRegionUnsupported = false;
    bool m_waitingForDataUpdate = false, m_dataUpdateSucceeded = false;
    bool m_syncRequested = false, m_syncSucceeded = false, m_syncFailed = false, m_syncMalformed = false;
    Shared<game::SyncResponse> m_syncResponse;
    bool m_waitingForTimeSync = false;
    std::optional<double> m_serverUtcDateTimeReceived;  // real time at which the latest one came
    DateTime m_latestServerUtcDateTime;
};

}  // namespace torvex::game
