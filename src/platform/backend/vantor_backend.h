// The game's one way to its backend. A client behind it does the work; the events of the client are raised here
// again, so that nobody needs to know it.
#pragma once

#include "core/json.h"
#include "core/signal.h"
#include "platform/data/responses.h"
#include "platform/service.h"

namespace torvex::game {

// Accounts of other services that a player can be known by; a set of bits.
enum class ESocialProvider : int32_t {
    k_eNone = 0,
    k_eUnassigned = 1,
    k_eFacebook = 2,
    k_eTwitter = 4,
    k_eGameCenter = 8,
    k_eGameCircle = 16,
    k_eGooglePlayGameServices = 32,
    k_eShare = 64,
    k_eGetSocial = 128,
    k_eAmazon = 256,
    k_eApple = 512,
    k_eAll = 0x0FFFFFFF,
};

using FailureCallback = std::function<void(int status, const std::string& message)>;
using TableCallback = std::function<void(const JsonObject& response)>;
using BytesCallback = std::function<void(const std::string& bytes)>;
// Reads an answer into a record and hands it over; throws JsonError when it can't be read.
using RecordReader = std::function<std::function<void()>(const std::string& bytes)>;

// Why a request goes back into the queue.
struct RequestRequeueData {
    int NumAttempts = 0, StatusCode = 0;
    std::string Url, Message, Nonce;
    bool ReplayedNonce = false;  // the next try gets a new nonce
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
                         FailureCallback failure) = 0;
    virtual void Execute(const std::string& name, const JsonObject& metadata, const std::string& rawData,
                         RecordReader reader, FailureCallback failure) = 0;
    virtual void Execute(const std::string& name, BytesCallback success, FailureCallback failure) = 0;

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
    bool IsConnected() const { return m_backend && m_backend->IsConnected(); }
    bool IsLoggedIn() const { return m_backend && m_backend->IsLoggedIn(); }
    std::string UserIpAddress() const { return m_backend ? m_backend->UserIpAddress : "NO IP"; }
    std::optional<DateTime> RegionWillSunsetAt() const {
        return m_backend ? m_backend->RegionWillSunsetAt : std::nullopt;
    }
    void SetMinimumRequestRequeues(bool isOn) {
        if (m_backend) m_backend->MinimumRequestRequeues = isOn;
    }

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
