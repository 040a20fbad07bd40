// The client behind VantorBackend: one queue of requests, sent one at a time. It logs the player in, refreshes his
// token, and repeats what the network lost without doing anything twice.
#pragma once

#include <list>

#include "engine/net/http.h"
#include "platform/backend/login_token.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {

struct VantorBackend_RESTAPI_Helpers {
    static constexpr const char* AppVersionStringFormat = "{0}.{1}.00";
    // "1.42.00" of the app's version; throws Error for a version without a point.
    static std::string GetSafeAppVersion(const std::string& bundleVersion = VantorCore::GetBundleVersion());
};

struct RESTAPIRequestBase {
    std::string Url;
    std::optional<std::string> Payload;  // JSON
    JsonObject Metadata;                 // fields of a form, with RawData as its file
    std::optional<std::string> RawData;
    std::map<std::string, std::string> Headers;
    int AttemptNumber = 1;
    bool MayBeDone = false;  // the answer to a try was lost: it keeps its nonce, or it could be done twice
    RESTAPIConnectionState LoginStep = RESTAPIConnectionState::Unknown;  // which step of the login this is

    // One of these takes a good answer. They give what the caller gets, so that an answer that can't be read is told
    // from a caller that fails.
    RecordReader Read;
    BytesCallback RawDataSuccessCallback;
    FailureCallback OnFailure;
    std::function<bool(bool areTriesOver)> GoesOn;  // none: until its tries are over
};

class VantorBackend_RESTAPIClient : public IBackend {
public:
    static constexpr float Timeout = 31.0f;  // seconds for one request
    static constexpr int DefaultNumRequestRequeues = 10, MinimumNumRequestRequeues = 3;

    VantorBackend_RESTAPIClient(HostType type, std::string host);

    void Init(VantorBackend& owner) override;
    void SetDefaultHeader(const std::string& header, const std::optional<std::string>& value) override;
    void LogInWithDeviceId() override;
    void LogInWithSocial(ESocialProvider provider, const std::string& accessToken) override;
    void Associate(ESocialProvider provider, const std::string& accessToken, bool relogin) override;
    void NewPlayer() override;

    void Execute(const std::string& name, const JsonObject& data, TableCallback success,
                 FailureCallback failure) override;
    void Execute(const std::string& name, const JsonObject& data, RecordReader reader,
                 FailureCallback failure, RequestPatience patience) override;
    void Execute(const std::string& name, const JsonObject& metadata, const std::string& rawData,
                 RecordReader reader, FailureCallback failure, RequestPatience patience) override;
    void Execute(const std::string& name, BytesCallback success, FailureCallback failure) override;
    static RecordReader TableReader(TableCallback success);  // for answers that need no record

    std::string UserId() const override { return m_token.UserId(); }
    std::string DeviceId() const override { return m_token.Claim("deviceId"); }
    bool IsAssociated() const override { return m_token.IsAssociated(); }
    bool CheckAssociation(ESocialProvider provider) const override {
        return m_token.CheckAssociation(provider);
    }
    std::string GetAssociationSocialId(ESocialProvider provider) const override {
        return m_token.GetAssociationSocialId(provider);
    }
    std::string UserToken() const override { return m_token.Text(); }
    bool IsConnected() const override { return connected; }
    bool IsLoggedIn() const override { return state == RESTAPIConnectionState::Access; }
    HostType GetHostType() const override { return hostType; }
    void SetHostType(HostType type) override;
    std::string Host() const override { return hostPath; }
    void SetHost(const std::string& host) override { hostPath = host; }
    void MoveHost(const std::string& host);  // the same server at another address: waiting requests follow it
    double RPS() const override;

protected:
    // The answer of a login, which holds the game's own profile.
    virtual Shared<VantorResponse> ParseLogin(const std::string& bytes) = 0;
    virtual void TakeLogin(const VantorResponse& login) = 0;  // address and region of the player

private:
    using State = RESTAPIConnectionState;

    // ---- the pump
    void SessionStarted();
    static Routine ProcessRequests(Ref<VantorBackend> owner);
    bool CheckConnection();
    void AddLoginRequest();
    bool TakeNextRequest();
    bool IsActiveRequestWanted() const;
    void SendActiveRequest();
    void FinishActiveRequest();
    void Deliver(const RESTAPIRequestBase& request, const std::string& bytes);
    void Fail(const RESTAPIRequestBase& request, int status, const std::string& message);
    void RequeueRequestWithBackoff(int status, const std::string& message);
    void IncrementBackoffIndex() { backOffStrategyIndex = std::min(backOffStrategyIndex + 1, 6); }

    // ---- the login
    void ResetLoginFlowState();
    void CreateLoginFlowRequest(State step, const std::string& endpoint, State nextState,
                                const JsonObject& payload);
    void DropLoginFlowRequests();
    void OnLoginStep(const VantorResponse& response, const std::string& endpoint, State nextState);
    void OnLoginStepFailed(int status, const std::string& message);
    bool MayLogIn() const { return !userBanned && !accountDeleted && !upgradeRequired && !regionUnsupported; }

    RESTAPIRequestBase MakeRequest(const std::string& name);
    void Add(RESTAPIRequestBase request) { requests.push_back(std::move(request)); }
    void Add(RESTAPIRequestBase request, RequestPatience patience);

    Ref<VantorBackend> m_owner;
    State state = State::Unknown;
    LoginToken m_token;
    bool connected = false, previouslyConnected = false;
    float timeConnected = 0;  // seconds without a break
    HostType hostType;
    std::string hostPath;

    std::optional<RESTAPIRequestBase> activeRequest;
    std::list<RESTAPIRequestBase> requests;
    Http::Ticket m_ticket = 0;
    std::optional<HttpResponse> m_answer;  // of the active request

    bool userBanned = false, accountDeleted = false, upgradeRequired = false, regionUnsupported = false;
    bool newPlayer = true;
    std::string previousUserId;
    int backOffStrategyIndex = 0;
    DateTime sessionStart;
    std::map<std::string, std::string> m_defaultHeaders;
};

// P is the game's profile.
template <class P>
class VantorBackend_RESTAPI : public VantorBackend_RESTAPIClient {
public:
    using VantorBackend_RESTAPIClient::VantorBackend_RESTAPIClient;

protected:
    Shared<VantorResponse> ParseLogin(const std::string& bytes) override {
        return ParseJson<LoginResponse<P>>(bytes);
    }
    void TakeLogin(const VantorResponse& response) override {
        const auto& login = dynamic_cast<const LoginResponse<P>&>(response);
        UserIpAddress = OrEmpty(login.ip);
        RegionWillSunsetAt = login.regionWillSunsetAt;
    }
};

}  // namespace torvex::game
