// The game's one way to its backend. A client behind it does the work; the events of the client are raised here
// again, so that nobody needs to know it.
#pragma once

#include "core/json.h"
#include "core/signal.h"
#include "platform/data/responses.h"
#include "platform/service.h"
#include "platform/services/social_provider.h"

namespace torvex::game {

// What a request fails with, beside status 0, when its answer came but made no sense.
inline constexpr std::string_view kUnreadableResponse = "Unreadable response";

using FailureCallback = std::function<void(int status, const std::string& message)>;
using TableCallback = std::function<void(const JsonObject& response)>;
using BytesCallback = std::function<void(const std::string& bytes)>;
// Reads an answer into a record and hands it over; throws JsonError when it can't be read.
using RecordReader = std::function<std::function<void()>(const std::string& bytes)>;

// How a request goes on without an answer, for callers that know better than the client.
struct RequestPatience {
    // Asked before and during each try; false lets the request fail. True after the last one begins another round.
    std::function<bool(bool areTriesOver)> goesOn;
    Guid nonce;  // of all its tries, when it may be sent again in another run; else the client chooses
};

// Why a request goes back into the queue.
struct RequestRequeueData {
    int NumAttempts = 0, StatusCode = 0;
    std::string Url, Message, Nonce;
    bool ReplayedNonce = false;  // the next try gets a new nonce
};

// What others may know of a player, and what only he may. This game's backend sends neither.
struct PublicPlayerData {
    std::string UserId, DisplayName;
    std::optional<bool> Online;
    std::vector<std::string> Achievements;
};
struct SecurePlayerData {
    std::string UserId;
    int64_t Currency1 = 0, Currency2 = 0, Currency3 = 0, Currency4 = 0;
    JsonObject Inventory;
    std::vector<std::string> Achievements;
    std::string City, Country;
    float Latitude = 0, Longitude = 0;
};

// The client can't do what it was asked for.
class NotImplementedError : public Error {
public:
    explicit NotImplementedError(const std::string& operation)
        : Error(operation + " is not implemented by this backend") {}
};

struct BackendTypes {
    NESTED_ENUM(AuthenticationError, int32_t, Unknown, NoResponse, SwitchDisallowed)
    NESTED_ENUM(AssociationError, int32_t, Unknown, NoResponse, SameAccount, AlreadyAssociated)
    NESTED_ENUM(HostType, int32_t, Dev, Test, Prod, Local)
};

class VantorBackend;

class IBackend : public BackendTypes {
public:
    virtual ~IBackend() = default;

    Signal<bool> LogInSuccess;  // whether the player is new
    Signal<AuthenticationError> LogInFailure;
    Signal<ESocialProvider, const JsonObject&> AssociateSuccess;
    Signal<ESocialProvider, AssociationError> AssociateFailure;
    Signal<bool> ConnectionStateChanged;
    Signal<const std::string&> UserChanged;
    Signal<> UserBanned, AccountDeleted, UpgradeRequired, RegionUnsupported;
    Signal<const std::string&> ServerTimeChanged, LogWritten, LogErrorWritten, LogWarningWritten;
    Signal<const RequestRequeueData&> RequestRequeued;
    Signal<std::map<std::string, std::string>&> ProcessRequestHeaders;
    Signal<const std::map<std::string, std::string>&> ProcessResponseHeaders;

    virtual void Init(VantorBackend& owner) = 0;
    virtual void SetDefaultHeader(const std::string& header, const std::optional<std::string>& value) = 0;

    virtual void LogInWithDeviceId() = 0;
    virtual void LogInWithSocial(ESocialProvider provider, const std::string& accessToken) = 0;
    virtual void Associate(ESocialProvider provider, const std::string& accessToken, bool relogin) = 0;
    virtual void NewPlayer() = 0;  // forgets the player and all waiting requests

    // The outcome arrives in a later frame, through exactly one of the two functions.
    virtual void Execute(const std::string& name, const JsonObject& data, TableCallback success,
                         FailureCallback failure) = 0;
    virtual void Execute(const std::string& name, const JsonObject& data, RecordReader reader,
                         FailureCallback failure, RequestPatience patience = {}) = 0;
    virtual void Execute(const std::string& name, const JsonObject& metadata, const std::string& rawData,
                         RecordReader reader, FailureCallback failure, RequestPatience patience = {}) = 0;
    virtual void Execute(const std::string& name, BytesCallback success, FailureCallback failure) = 0;

    // ---- what a client needn't offer
    using Done = std::function<void(bool isSuccess)>;
    struct GameCenterProof {
        std::string playerId, playerName, publicKeyUrl, signature, salt;
        int64_t timestamp = 0;
    };
    virtual void Connect() { throw NotImplementedError("Connect"); }
    virtual void Disconnect() { throw NotImplementedError("Disconnect"); }
    virtual void Reconnect() { throw NotImplementedError("Reconnect"); }
    virtual void LogOut() {}
    virtual void LogInWithGameCenter(const GameCenterProof&, bool /*allowSwitch*/) {
        throw NotImplementedError("LogInWithGameCenter");
    }
    virtual void AssociateGameCenter(const GameCenterProof&, bool /*relogin*/) {
        throw NotImplementedError("AssociateGameCenter");
    }
    virtual void LogInWithCredentials(const std::string& /*username*/, const std::string& /*password*/) {
        throw NotImplementedError("LogInWithCredentials");
    }
    virtual void RegisterAccount(const std::string& /*username*/, const std::string& /*password*/,
                                 const std::string& /*displayName*/, Done) {
        throw NotImplementedError("RegisterAccount");
    }
    virtual void RegisterForPushNotifications(const std::string& /*deviceToken*/, Done) {
        throw NotImplementedError("RegisterForPushNotifications");
    }
    virtual void UnregisterForPushNotifications(Done) {
        throw NotImplementedError("UnregisterForPushNotifications");
    }
    virtual void GetSecurePlayerData(std::function<void(const SecurePlayerData&)>) {
        throw NotImplementedError("GetSecurePlayerData");
    }
    virtual void GetPlayerData(TableCallback, FailureCallback) { throw NotImplementedError("GetPlayerData"); }
    virtual void SetPlayerData(const JsonObject&, TableCallback, FailureCallback) {
        throw NotImplementedError("SetPlayerData");
    }
    virtual void UpdatePlayerData(const JsonObject& /*upsert*/, const std::vector<std::string>& /*deleted*/,
                                  Done) {
        throw NotImplementedError("UpdatePlayerData");
    }

    virtual std::string UserId() const = 0;
    virtual std::string DeviceId() const = 0;
    virtual bool IsAssociated() const = 0;
    virtual bool CheckAssociation(ESocialProvider provider) const = 0;
    virtual std::string GetAssociationSocialId(ESocialProvider provider) const = 0;
    virtual std::string UserToken() const = 0;
    virtual bool IsConnected() const = 0;
    virtual bool IsLoggedIn() const = 0;
    virtual HostType GetHostType() const = 0;
    virtual void SetHostType(HostType type) = 0;
    virtual std::string Host() const = 0;
    virtual void SetHost(const std::string& host) = 0;

    int NumRequests = 0, NumSuccessfulRequests = 0, NumFailedRequests = 0;
    virtual double RPS() const = 0;  // requests a second
    bool AllowRequestRequeue = true;
    bool MinimumRequestRequeues = false;  // gives up sooner: while somebody waits for a login
    std::string UserIpAddress = "NO IP";
    std::optional<DateTime> RegionWillSunsetAt;
};

class VantorBackend : public VantorSingleton<VantorBackend>, public BackendTypes {
    REGISTERED(VantorBackend)
public:
    static constexpr const char* kDeleteAccountEndpoint = "api/game/deleteuser";

    // A request as an object, which a routine can wait for: co_await Until([&] { return request->Complete(); });
    class Request : public Record {
    public:
        Signal<> OnSuccess;
        Signal<int, const std::string&> OnFail;

        bool Complete() const { return !m_inProgress; }
        bool Succeeded() const { return Complete() && !m_hasFailed; }
        int StatusCode() const { return m_statusCode; }
        const std::string& Error() const { return m_error; }

    protected:
        virtual std::string Name() const = 0;  // its path
        virtual void Prepare(const JsonObject& args) = 0;
        virtual void ParseResponse(const JsonObject& response) = 0;
        virtual void HandleError(int /*status*/, const std::string& /*error*/) {}

    private:
        friend class VantorBackend;
        void OnExecute(const JsonObject& data);
        void OnSucceeded(const JsonObject& response);
        void OnError(int status, const std::string& error);

        bool m_inProgress = false;
        bool m_hasFailed = false;  // also with status 0, which is no answer at all
        int m_statusCode = 0;
        std::string m_error;
    };

    Signal<const std::string&> ServerTimeChanged, ServerLogWritten, ServerLogErrorWritten,
        ServerLogWarningWritten;
    Signal<bool> ServerLogInSuccess;
    Signal<AuthenticationError> ServerLogInFail;
    Signal<ESocialProvider, const JsonObject&> AssociateSuccess;
    Signal<ESocialProvider, AssociationError> AssociateFail;
    Signal<const std::string&> UserChanged;
    Signal<> UserBanned, AccountDeleted, UpgradeRequired, RegionUnsupported;
    Signal<const RequestRequeueData&> RequestRequeued;
    Signal<bool> ConnectionStateChanged;
    Signal<std::map<std::string, std::string>&> ProcessRequestHeaders;  // listeners may add their own
    Signal<const std::map<std::string, std::string>&> ProcessResponseHeaders;

    void Init(std::unique_ptr<IBackend> backendImp);
    bool HasClient() const { return m_backend != nullptr; }
    // Throws NoneError before Init; the read-outs below answer for a missing client too.
    IBackend& Client() const;

    std::string UserId() const { return m_backend ? m_backend->UserId() : ""; }
    std::string DeviceId() const { return m_backend ? m_backend->DeviceId() : ""; }
    std::string UserToken() const { return m_backend ? m_backend->UserToken() : ""; }
    bool IsAssociated() const { return m_backend && m_backend->IsAssociated(); }
    bool CheckAssociation(ESocialProvider provider) const {
        return m_backend && m_backend->CheckAssociation(provider);
    }
    std::string GetAssociationSocialId(ESocialProvider provider) const {
        return m_backend ? m_backend->GetAssociationSocialId(provider) : "";
    }
    int NumRequests() const { return m_backend ? m_backend->NumRequests : 0; }
    int NumSuccessfulRequests() const { return m_backend ? m_backend->NumSuccessfulRequests : 0; }
    int NumFailedRequests() const { return m_backend ? m_backend->NumFailedRequests : 0; }
    double RPS() const { return m_backend ? m_backend->RPS() : 0; }
    bool IsConnected() const { return m_backend && m_backend->IsConnected(); }
    bool IsLoggedIn() const { return m_backend && m_backend->IsLoggedIn(); }
    std::string UserIpAddress() const { return m_backend ? m_backend->UserIpAddress : "NO IP"; }
    std::optional<DateTime> RegionWillSunsetAt() const {
        return m_backend ? m_backend->RegionWillSunsetAt : std::nullopt;
    }
    void SetMinimumRequestRequeues(bool isOn) {
        if (m_backend) m_backend->MinimumRequestRequeues = isOn;
    }

    void LogInWithDeviceId() { Client().LogInWithDeviceId(); }
    void LogInWithFacebook(const std::string& token) {
        Client().LogInWithSocial(ESocialProvider::k_eFacebook, token);
    }
    void LogInWithPlayGameServices(const std::string& token) {
        Client().LogInWithSocial(ESocialProvider::k_eGooglePlayGameServices, token);
    }
    void LogInWithApple(const std::string& token) {
        Client().LogInWithSocial(ESocialProvider::k_eApple, token);
    }
    void AssociateFacebook(const std::string& token, bool relogin) {
        Client().Associate(ESocialProvider::k_eFacebook, token, relogin);
    }
    void AssociatePlayGameServices(const std::string& token, bool relogin) {
        Client().Associate(ESocialProvider::k_eGooglePlayGameServices, token, relogin);
    }
    void AssociateApple(const std::string& token, bool relogin) {
        Client().Associate(ESocialProvider::k_eApple, token, relogin);
    }

    void Execute(const Shared<Request>& request,
                 std::function<void(const Shared<Request>&)> completeCallback = nullptr);
    // T is the record of the answer.
    template <class T>
    void Execute(const std::string& function, const JsonObject& data,
                 std::function<void(const Shared<T>&)> success, FailureCallback failure) {
        Client().Execute(function, data, Reader<T>(std::move(success)), std::move(failure));
    }
    template <class T>
    void Execute(const std::string& function, const JsonObject& metadata, const std::string& rawdata,
                 std::function<void(const Shared<T>&)> success, FailureCallback failure) {
        Client().Execute(function, metadata, rawdata, Reader<T>(std::move(success)), std::move(failure));
    }
    // Gives the id of the player who was deleted.
    void DeleteAccount(std::function<void(const std::string&)> success, FailureCallback failure);

private:
    template <class T>
    static RecordReader Reader(std::function<void(const Shared<T>&)> success) {
        return [success](const std::string& bytes) -> std::function<void()> {
            const Shared<T> record = ParseJson<T>(bytes);
            return [success, record] {
                if (success) success(record);
            };
        };
    }
    std::unique_ptr<IBackend> m_backend;
};

}  // namespace torvex::game
