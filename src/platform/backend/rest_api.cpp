/*
 * Sends requests to the backend one after another and carries the login along with them. Execute
 * builds requests for a queue; the routine ProcessRequests takes the first, sends it, waits for
 * m_answer and has FinishActiveRequest deliver it, fail it or put it back. The login steps use the
 * same queue but go ahead of the game's requests, and a step that succeeds sets state, from which
 * AddLoginRequest makes the next one. Callbacks may change the queue, activeRequest, state and
 * m_token, so a request is moved out of activeRequest before they run. Nothing is sent until Init
 * has started the routine.
 */
#include "platform/backend/rest_api.h"

#include "core/crypto.h"
#include "core/files.h"
#include "core/list.h"
#include "engine/uikit/localisation/texts.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr float backoffStrategy[] = {0.2f, 1, 2, 3, 5, 10, 30};  // seconds of rest after a request
constexpr size_t kLargestAnswer =
    16 << 20;                  // bytes, unpacked; the whole state of a player takes less than one million
constexpr float kSettled = 5;  // seconds that a connection must last before it is trusted

// A text in the server's compact answer, found by its place behind the key; empty when there is none.
std::string ParseValueFromJSONResponse(const std::string& response, std::string_view key) {
    // The 3 skips the quote, colon and quote behind the key. In {"message":"Expired token"} the
    // key is found at 2, so the text starts at 2 + 7 + 3 = 12. A space after the colon would make
    // the result empty, and an escaped quote would end the text early.
    const size_t found = response.find(key);
    if (found == response.npos) return "";
    const size_t from = found + key.size() + 3, end = response.find('"', from);
    return end == response.npos ? "" : response.substr(from, end - from);
}

std::vector<std::string> PartsBetweenPoints(const std::string& text) {
    return Filter(Split(text, '.'), [](const std::string& part) { return !part.empty(); });
}

std::string WhyItIsRepeated(const HttpResponse& answer) {
    if (!answer.error.empty()) return answer.error;
    switch (answer.status) {
        case 0: return "Internet is unreachable - backing off...";
        case 408:
        case 429: return Format("Received raw response {0} - backing off...", answer.body);
        case 504: return Format("Received 504 response {0} - backing off and retrying...", answer.body);
        default: return "Retrying server request...";
    }
}

// Logs the failure even when the caller gave no callback.
FailureCallback Logged(FailureCallback failure) {
    return [failure](int status, const std::string& message) {
        VantorCore::LogError(Format("Received status code: {0} - {1}", status, message));
        if (failure) failure(status, message);
    };
}

// Turns pt_BR into pt-BR, for example.
std::string Locale() { return Replace(Languages::Current(), {"_"}, "-"); }

// A form with the fields and one file; boundary is what separates them.
std::string FormOf(const JsonObject& fields, const std::string& file, const std::string& boundary) {
    std::string form;
    for (const auto& [name, value] : fields) {
        // Text goes in without quotes and a bool as True or False; other values are written as
        // JSON, so the number 42 becomes 42. The boundary must not occur in any field or in the
        // file, or the form would be cut there.
        const auto text = value.If<std::string>();
        form += "--" + boundary + "\r\nContent-Disposition: form-data; name=\"" + name + "\"\r\n\r\n";
        form += (text               ? *text
                 : value.If<bool>() ? (value.As<bool>() ? "True" : "False")
                                    : ToJson(value)) +
                "\r\n";
    }
    form += "--" + boundary + "\r\nContent-Disposition: form-data; name=\"file\"; filename=\"file.dat\"\r\n";
    form += "Content-Type: application/octet-stream\r\n\r\n" + file + "\r\n--" + boundary + "--\r\n";
    return form;
}

}  // namespace

std::string VantorBackend_RESTAPI_Helpers::GetSafeAppVersion(const std::string& bundleVersion) {
    // 2.14.3 puts 2 and 14 into the format and leaves out the 3; a version of one part, such as 7,
    // throws.
    const std::vector<std::string> parts = PartsBetweenPoints(bundleVersion);
    if (parts.size() < 2)
        throw Error(
            "Invalid App Version set! VantorCore.GetBundleVersion() is expected to return at least a "
            "two-part "
            "identifier (eg Major.Minor)");
    return Format(AppVersionStringFormat, parts[0], parts[1]);
}

VantorBackend_RESTAPIClient::VantorBackend_RESTAPIClient(HostType type, std::string host)
    : hostType(type), hostPath(std::move(host)) {
    SessionStarted();
    // A stored access token spares the whole login: state goes straight to Access. previousUserId
    // is set along with it, so that a later login of the same user doesn't raise UserChanged.
    if (!m_token.ReadToken(hostType)) return;
    newPlayer = false;
    previousUserId = UserId();
    state = State::Access;
}

void VantorBackend_RESTAPIClient::Init(VantorBackend& owner) {
    // Set before the routine starts, because sending and the callbacks use it.
    m_owner = &owner;
    timeConnected = kSettled;  // the first request needn't wait
    owner.Start(ProcessRequests(&owner));
}

void VantorBackend_RESTAPIClient::SetDefaultHeader(const std::string& header,
                                                   const std::optional<std::string>& value) {
    // SendActiveRequest writes these last, so they win over a header of the same name that the
    // request brought or was given there.
    if (value)
        m_defaultHeaders[header] = *value;
    else
        m_defaultHeaders.erase(header);
}

void VantorBackend_RESTAPIClient::SetHostType(HostType type) {
    VantorCore::Log("SetHostType " + NameOf(type));
    // Changes only the keys under which tokens are read and written from now on; hostPath and the
    // token in memory stay.
    hostType = type;
}

void VantorBackend_RESTAPIClient::MoveHost(const std::string& host) {
    // Requests hold their full address from the moment they are made, so the waiting ones must be
    // rewritten. Only the leading host is exchanged, and an address that doesn't begin with the
    // old host stays.
    const std::string before = std::exchange(hostPath, host);
    const auto follow = [&](RESTAPIRequestBase& request) {
        if (request.Url.starts_with(before)) request.Url.replace(0, before.size(), host);
    };
    std::ranges::for_each(requests, follow);
    if (activeRequest) follow(*activeRequest);  // in case it has to be repeated
}

void VantorBackend_RESTAPIClient::SessionStarted() {
    sessionStart = Clock::UtcNow();
    VantorPlayerPrefs::SetFloat("ClientRPS", 0);
}

double VantorBackend_RESTAPIClient::RPS() const {
    // The lower bound avoids a division by zero right after the start of a session; 5 requests at
    // that moment would give 5000.
    return NumRequests / std::max((Clock::UtcNow() - sessionStart).TotalSeconds(), 0.001);
}

// ---------------------------------------------------------------- requests of the game

RESTAPIRequestBase VantorBackend_RESTAPIClient::MakeRequest(const std::string& name) {
    RESTAPIRequestBase request;
    // Names have no leading slash, so hostPath must end with one.
    request.Url = hostPath + name;
    return request;
}

RecordReader VantorBackend_RESTAPIClient::TableReader(TableCallback success) {
    // Reading and handing over are two steps: this part only parses and may throw, which Deliver
    // turns into a failure, and the function it returns calls the caller. An empty answer counts
    // as an empty object. The answer is parsed even without a success callback, so an unreadable
    // one is still a failure.
    return [success](const std::string& bytes) -> std::function<void()> {
        const auto table = ParseAnyJson(bytes.empty() ? "{}" : bytes).If<JsonObject>();
        if (!table) throw JsonError("the answer is no object");
        return [success, table] {
            if (success) success(*table);
        };
    };
}

void VantorBackend_RESTAPIClient::Add(RESTAPIRequestBase request, RequestPatience patience) {
    request.GoesOn = std::move(patience.goesOn);
    // A nonce from the caller means that the request may have been carried out before. MayBeDone
    // then keeps that nonce through every repetition; without one, SendActiveRequest draws a nonce
    // itself.
    request.MayBeDone = patience.nonce.IsValid();
    if (request.MayBeDone) request.Headers["Vantor-Nonce"] = patience.nonce.ToString();
    Add(std::move(request));
}

void VantorBackend_RESTAPIClient::Execute(const std::string& name, const JsonObject& data,
                                          TableCallback success, FailureCallback failure) {
    Execute(name, data, TableReader(std::move(success)), std::move(failure), {});
}

void VantorBackend_RESTAPIClient::Execute(const std::string& name, const JsonObject& data,
                                          RecordReader reader, FailureCallback failure,
                                          RequestPatience patience) {
    RESTAPIRequestBase request = MakeRequest(name);
    // Without data the request has neither a body nor a content type.
    if (data.Exists()) {
        request.Payload = ToJson(data);
        request.Headers["Content-Type"] = "application/json";
    }
    ProcessRequestHeaders(request.Headers);
    request.Read = std::move(reader);
    request.OnFailure = std::move(failure);
    Add(std::move(request), std::move(patience));
}

void VantorBackend_RESTAPIClient::Execute(const std::string& name, const JsonObject& metadata,
                                          const std::string& rawData, RecordReader reader,
                                          FailureCallback failure, RequestPatience patience) {
    RESTAPIRequestBase request = MakeRequest(name);
    // The multipart type is provisional: SendActiveRequest replaces it by one that names the
    // boundary.
    request.Headers["Content-Type"] = metadata.Exists() ? "multipart/form-data" : "application/octet-stream";
    ProcessRequestHeaders(request.Headers);
    request.RawData = rawData;
    // A copy, so that the hash set below doesn't show up in the caller's object.
    request.Metadata = metadata.Clone();
    if (metadata.Exists()) request.Metadata.Set("hash", Sha1Pairs(rawData));
    request.Read = std::move(reader);
    request.OnFailure = std::move(failure);
    Add(std::move(request), std::move(patience));
}

void VantorBackend_RESTAPIClient::Execute(const std::string& name, BytesCallback success,
                                          FailureCallback failure) {
    RESTAPIRequestBase request = MakeRequest(name);
    ProcessRequestHeaders(request.Headers);
    // Read stays unset, and that is how Deliver knows to pass the bytes on unparsed.
    request.RawDataSuccessCallback = std::move(success);
    request.OnFailure = Logged(std::move(failure));
    Add(std::move(request));
}

// ---------------------------------------------------------------- the pump

Routine VantorBackend_RESTAPIClient::ProcessRequests(Ref<VantorBackend> owner) {
    auto& client = static_cast<VantorBackend_RESTAPIClient&>(owner->Client());  // lives as long as its owner
    for (;;) {
        if (!client.CheckConnection()) {
            co_await EndOfFrame();
            continue;
        }
        client.AddLoginRequest();
        if (client.requests.empty()) {
            co_await EndOfFrame();
            continue;
        }
        // Needs no wait for a frame: each request refused here has left the queue, and an empty
        // queue waits above.
        if (!client.TakeNextRequest()) continue;

        client.SendActiveRequest();
        // Ends with an answer, after Timeout, or as soon as nobody wants the request any more.
        // FinishActiveRequest must follow in all three cases, since it also cancels the call.
        for (float waited = 0; !client.m_answer && waited <= Timeout && client.IsActiveRequestWanted();
             waited += Clock::UnscaledStep())
            co_await NextFrame();
        client.FinishActiveRequest();

        // Read only now, because finishing the request may have changed the index.
        float rest = backoffStrategy[client.backOffStrategyIndex];
        for (; rest > 0; rest -= Clock::UnscaledStep()) co_await NextFrame();
    }
}

// After a break nothing is sent until the connection has lasted a while.
bool VantorBackend_RESTAPIClient::CheckConnection() {
    connected = Device::IsNetworkReachable();
    if (!connected)
        timeConnected = 0;
    else
        timeConnected += Clock::UnscaledStep();

    // A loss is announced at once, a return only after kSettled seconds. When the network comes
    // back for 3 seconds and goes again, timeConnected falls to 0 and no event is raised, as
    // previouslyConnected has been false all along.
    const bool isSettled = connected && timeConnected >= kSettled;
    if (previouslyConnected != connected && (isSettled || !connected)) {
        previouslyConnected = connected;
        ConnectionStateChanged(connected);
    }
    return isSettled;
}

// The step of the login that is due goes out before everything else. At most one such request exists.
void VantorBackend_RESTAPIClient::AddLoginRequest() {
    // A step is sent with the token that the step before it brought. When state and token don't
    // fit together, the login starts again from the factory step, which needs no token.
    if (state == State::Register && m_token.tokenType != State::Register) state = State::Factory;
    if (state == State::Login && m_token.tokenType != State::Login && m_token.tokenType != State::Access)
        state = State::Factory;
    // Unknown means that no login was asked for, Access that it is done.
    if (state == State::Unknown || state == State::Access) return;
    for (const RESTAPIRequestBase& request : requests)
        if (request.LoginStep == state) return;  // it was put back and keeps its count of tries

    // What is left of the login in the queue belongs to another step and would go out with the
    // wrong token.
    DropLoginFlowRequests();
    const JsonObject locale{{"locale", Value(Locale())}};
    if (state == State::Factory) {
        CreateLoginFlowRequest(State::Factory, "reg/factory", State::Register,
                               {{"appId", Value(VantorCore::GetBundleIdentifier())},
                                {"appVersion", Value(VantorBackend_RESTAPI_Helpers::GetSafeAppVersion())},
                                {"deviceId", Value(VantorCore::DeviceIdentifier())}});
    } else if (MayLogIn()) {
        if (state == State::Register)
            CreateLoginFlowRequest(State::Register, "api/game/register", State::Login, locale);
        else
            CreateLoginFlowRequest(State::Login, "api/game/login_v2", State::Access, locale);
    }
}

// False when the request had its last try.
bool VantorBackend_RESTAPIClient::TakeNextRequest() {
    activeRequest = std::move(requests.front());
    requests.pop_front();
    // Judged before sending: with a limit of 3, a request that has reached number 3 isn't sent
    // again by itself.
    const bool areTriesOver =
        activeRequest->AttemptNumber >=
        (MinimumRequestRequeues ? MinimumNumRequestRequeues : DefaultNumRequestRequeues);
    // GoesOn, where there is one, decides alone: it can give up a request early or keep it beyond
    // the limit. In the second case the count starts again at 1, and MayBeDone holds on to the
    // nonce from then on.
    if (activeRequest->GoesOn ? activeRequest->GoesOn(areTriesOver) : !areTriesOver) {
        if (areTriesOver) {
            activeRequest->AttemptNumber = 1;
            activeRequest->MayBeDone = true;
        }
        return true;
    }
    const RESTAPIRequestBase request = *std::exchange(activeRequest, std::nullopt);
    Fail(request, 0, "");
    return false;
}

// Asked in every frame of the wait. It is also false once NewPlayer has emptied activeRequest.
bool VantorBackend_RESTAPIClient::IsActiveRequestWanted() const {
    return activeRequest && (!activeRequest->GoesOn || activeRequest->GoesOn(false));
}

void VantorBackend_RESTAPIClient::SendActiveRequest() {
    // A reference on purpose: headers set here stay with the request when it is put back, which is
    // how it keeps its nonce.
    RESTAPIRequestBase& request = *activeRequest;
    HttpRequest http;
    http.url = request.Url;
    http.largestAnswer = kLargestAnswer;
    // The first kind of body that exists is taken. A form gets a fresh random boundary with each
    // try.
    if (request.Metadata.Exists()) {
        const std::string boundary = "torvex" + ToHex(RandomBytes(12));
        http.body = FormOf(request.Metadata, OrEmpty(request.RawData), boundary);
        request.Headers["Content-Type"] = "multipart/form-data; boundary=\"" + boundary + "\"";
    } else if (request.RawData) {
        http.body = request.RawData;
    } else if (request.Payload) {
        http.body = request.Payload;
    }

    // Written anew with each try, so a request that waited for a refresh goes out with the new
    // token.
    if (state != State::Factory) request.Headers["Authorization"] = "Bearer " + m_token.Text();
    request.Headers["Accept-Encoding"] = "gzip";
    request.Headers["Vantor-OS"] = Format("android {0:0.00}", VantorCore::OperatingSystemVersion());
    request.Headers.emplace("Vantor-Nonce", Guid::Random().ToString());  // a repeated request keeps its own
    for (const auto& [name, value] : m_defaultHeaders) request.Headers[name] = value;
    http.headers.assign(request.Headers.begin(), request.Headers.end());

    // Must come before sending, or the wait would end at once with the answer to the previous
    // request.
    m_answer.reset();
    // The owner is checked because this object lives only as long as it does, and an answer may
    // come later.
    m_ticket = Http::Send(std::move(http), [owner = m_owner, this](const HttpResponse& answer) {
        if (owner) m_answer = answer;
    });
}

void VantorBackend_RESTAPIClient::FinishActiveRequest() {
    // After a timeout the call may still be running.
    Http::Cancel(m_ticket);
    HttpResponse answer;
    if (m_answer)
        answer = *m_answer;
    else
        answer.body = "Aborted request - client side timeout";
    if (!activeRequest) return;  // NewPlayer dropped it meanwhile
    if (m_answer) ProcessResponseHeaders(answer.headers);

    const int status = answer.status;
    const std::string& text = answer.body;
    const std::string& reason = answer.error.empty() ? text : answer.error;
    // What may go better next time: no status at all, 408, 429 and the server's own errors. An
    // unreadable answer is not repeated, whatever its status.
    const bool isTransient =
        !answer.isUnreadable && (status == 0 || status == 408 || status == 429 || status >= 500);
    // Counts tries, not requests: one that succeeds at the third try adds three.
    ++NumRequests;
    ++(status == 200 || (status > 0 && status < 400) ? NumSuccessfulRequests : NumFailedRequests);

    if (status == 401 && ParseValueFromJSONResponse(text, "message") == "Expired token") {
        // The token of a login step, or the one sent for the refresh itself, can't be refreshed,
        // so only a new start helps. A refresh runs while state is Access, and so it is recognised
        // by its own LoginStep.
        if (state == State::Register || state == State::Login || activeRequest->LoginStep == State::Refresh) {
            state = State::Factory;  // the login begins anew, and the waiting requests follow it
            activeRequest.reset();
            return;
        }
        // The order matters: both calls put their request at the front, so the refresh, added
        // second, goes out first. The status 200 is passed only to lengthen the rest step by step
        // instead of setting it to one second.
        RequeueRequestWithBackoff(200, "Refreshing access token...");
        CreateLoginFlowRequest(State::Refresh, "api/refresh", State::Access, JsonObject::New());
        return;
    }
    if (isTransient && AllowRequestRequeue) {
        // With these the server may have carried out the request although no answer came from it,
        // so the next try must show the same nonce. Once set, the mark stays.
        activeRequest->MayBeDone |= status == 0 || status == 408 || status == 504;
        return RequeueRequestWithBackoff(status, WhyItIsRepeated(answer));
    }

    // Emptied before anything is called: a callback may call NewPlayer or cause new requests, and
    // the request in hand must outlive that.
    const RESTAPIRequestBase request = *std::exchange(activeRequest, std::nullopt);
    // The flag is set first, so that a listener already finds it. It stays until the next login is
    // asked for, and the request still fails below.
    const auto mark = [](bool& flag, Signal<>& event) {
        flag = true;
        event();
    };
    switch (status) {
        case 200: backOffStrategyIndex = 0; return Deliver(request, text);
        case 403: mark(userBanned, UserBanned); break;
        case 410: mark(accountDeleted, AccountDeleted); break;
        case 426: mark(upgradeRequired, UpgradeRequired); break;
        case 451: mark(regionUnsupported, RegionUnsupported); break;
        default: break;
    }
    Fail(request, status, reason);
}

void VantorBackend_RESTAPIClient::Deliver(const RESTAPIRequestBase& request, const std::string& bytes) {
    // Read may throw but hands nothing over yet, so an answer that turns out to be unreadable
    // halfway leaves the caller with a failure only, never with both.
    std::function<void()> handOver;
    try {
        if (request.Read)
            handOver = request.Read(bytes);
        else if (request.RawDataSuccessCallback)
            handOver = [&] { request.RawDataSuccessCallback(bytes); };
        Debug::Log("UTF8 Parsed Response [{0}] from url: {1}", bytes.size(), request.Url);
    } catch (const std::exception& error) {
        // The caller, and all later requests, would wait for ever otherwise.
        Debug::LogException(error, "reading the answer of {0}", request.Url);
        // FinishActiveRequest has already counted the status 200 as a success; this moves the try
        // to the failures.
        --NumSuccessfulRequests;
        ++NumFailedRequests;
        return Fail(request, 0, std::string(kUnreadableResponse));
    }
    if (handOver) Guard(m_owner.Get(), "a request's success", handOver);
}

void VantorBackend_RESTAPIClient::Fail(const RESTAPIRequestBase& request, int status,
                                       const std::string& message) {
    if (request.OnFailure)
        Guard(m_owner.Get(), "a request's failure", [&] { request.OnFailure(status, message); });
}

void VantorBackend_RESTAPIClient::RequeueRequestWithBackoff(int status, const std::string& message) {
    // activeRequest must hold a request here.
    RESTAPIRequestBase request = *std::exchange(activeRequest, std::nullopt);
    // A request that was surely not carried out gets a new nonce at its next try. After a first
    // try with 429, listeners hear number 1 and the nonce just used; then the nonce goes and the
    // number becomes 2.
    const bool clearNonce = !request.MayBeDone;
    const auto nonce = request.Headers.find("Vantor-Nonce");
    RequestRequeued({request.AttemptNumber, status, request.Url, message,
                     nonce == request.Headers.end() ? Guid().ToString() : nonce->second, clearNonce});
    if (clearNonce) request.Headers.erase("Vantor-Nonce");
    ++request.AttemptNumber;
    // At the front, so that the game's requests keep their order.
    requests.push_front(std::move(request));
    // Without a status the rest stays at one second however often this happens; otherwise it moves
    // on with each repetition.
    if (status == 0)
        backOffStrategyIndex = 1;
    else
        IncrementBackoffIndex();
}

// ---------------------------------------------------------------- the login

void VantorBackend_RESTAPIClient::ResetLoginFlowState() {
    // What the last login found out must not count for the new one.
    userBanned = accountDeleted = upgradeRequired = regionUnsupported = false;
    RegionWillSunsetAt.reset();
    UserIpAddress = "NO IP";
}

void VantorBackend_RESTAPIClient::LogInWithDeviceId() {
    ResetLoginFlowState();
    // Without access only state is set: the routine then makes the factory, register and login
    // requests in turn. With access a single login request is enough, and state stays Access
    // meanwhile, so the game's requests go on.
    if (state != State::Access)
        state = State::Factory;
    else
        CreateLoginFlowRequest(State::Login, "api/game/login_v2", State::Access,
                               {{"locale", Value(Locale())}});
}

// Without a login the device comes first; the social account follows when it is associated.
void VantorBackend_RESTAPIClient::LogInWithSocial(ESocialProvider provider, const std::string& accessToken) {
    ResetLoginFlowState();
    if (state != State::Access)
        state = State::Factory;
    else
        CreateLoginFlowRequest(State::Login, "api/game/login_v2", State::Access,
                               {{"socialType", Value(NameOfProvider(provider))},
                                {"socialAccessToken", Value(accessToken)},
                                {"locale", Value(Locale())}});
}

void VantorBackend_RESTAPIClient::Associate(ESocialProvider provider, const std::string& accessToken,
                                            bool relogin) {
    const JsonObject payload{{"socialType", Value(NameOfProvider(provider))},
                             {"socialAccessToken", Value(accessToken)}};
    const TableCallback onSuccess = [this, provider, accessToken, relogin](const JsonObject& response) {
        // The association brings a new access token that replaces the old one in memory and on the
        // device. tokenType isn't touched, and WriteToken stores the token only when that is
        // Access.
        const Value* fresh = response.Find("accessToken");
        if (!m_token.SetToken(fresh ? fresh->If<std::string>().value_or("") : ""))
            return AssociateFailure(provider, AssociationError::Unknown);
        m_token.WriteToken(hostType);
        AssociateSuccess(provider, response);
        // Comes last, so that the login is sent with the new token.
        if (relogin) LogInWithSocial(provider, accessToken);
    };
    const FailureCallback onFailure = [this, provider](int status, const std::string& message) {
        // The only refusal told apart is that of an account which already belongs to a player; it
        // is known by its text.
        const bool isTaken = status == 400 && message.find("Social mapping already exists") != message.npos;
        AssociateFailure(provider, isTaken ? AssociationError::SameAccount : AssociationError::Unknown);
    };
    Execute("api/game/associate", payload, onSuccess, onFailure);
}

void VantorBackend_RESTAPIClient::NewPlayer() {
    // The next successful login reports a new player. With state Unknown no login step is made
    // until one is asked for.
    newPlayer = true;
    state = State::Unknown;
    previousUserId.clear();
    m_token.Clear();
    // These requests vanish without a call of their callbacks. If one is on its way, the routine
    // sees activeRequest empty, stops waiting, and FinishActiveRequest cancels the call.
    activeRequest.reset();
    requests.clear();
    backOffStrategyIndex = 0;
}

// Requests of the game have LoginStep Unknown and stay. The dropped ones don't report a failure.
void VantorBackend_RESTAPIClient::DropLoginFlowRequests() {
    std::erase_if(requests,
                  [](const RESTAPIRequestBase& request) { return request.LoginStep != State::Unknown; });
}

void VantorBackend_RESTAPIClient::CreateLoginFlowRequest(State step, const std::string& endpoint,
                                                         State nextState, const JsonObject& payload) {
    RESTAPIRequestBase request = MakeRequest(endpoint);
    request.LoginStep = step;
    request.Payload = ToJson(payload);
    request.Headers["Content-Type"] = "application/json";
    // Each step has its own kind of answer. An empty one throws, which ends in OnLoginStepFailed
    // by way of Deliver and Fail.
    request.Read = [this, step, endpoint, nextState](const std::string& bytes) -> std::function<void()> {
        Shared<VantorResponse> response;
        switch (step) {
            case State::Factory: response = ParseJson<FactoryResponse>(bytes); break;
            case State::Register: response = ParseJson<RegisterResponse>(bytes); break;
            case State::Refresh: response = ParseJson<RefreshResponse>(bytes); break;
            default: response = ParseLogin(bytes);
        }
        if (!response) throw JsonError("the answer is empty");
        return [this, response, endpoint, nextState] { OnLoginStep(*response, endpoint, nextState); };
    };
    request.OnFailure = [this](int status, const std::string& message) {
        OnLoginStepFailed(status, message);
    };
    // Must come before the new request is added, or that would be dropped as well.
    if (step != State::Refresh) DropLoginFlowRequests();  // a login with an old token waits for the fresh one
    requests.push_front(std::move(request));
}

void VantorBackend_RESTAPIClient::OnLoginStep(const VantorResponse& response, const std::string& endpoint,
                                              State nextState) {
    if (!m_token.SetToken(dynamic_cast<const ITokenResponse&>(response).GetToken()))
        return OnLoginStepFailed(0, "the answer brought no usable token");

    // Set before UserId is asked, which gives nothing for a token of type Unknown or Factory. The
    // next round of the routine goes on from this state.
    m_token.tokenType = state = nextState;
    if (IsLoggedIn() && UserId() != previousUserId) {
        previousUserId = UserId();
        UserChanged(previousUserId);
    }
    // A refresh goes to api/refresh and so renews the token without reporting a login. newPlayer
    // is told once and is false for later logins.
    if (endpoint.starts_with("api/game/login")) {
        TakeLogin(response);
        LogInSuccess(std::exchange(newPlayer, false));
    }
    // Does nothing for the factory and register steps, whose tokens don't give access yet.
    m_token.WriteToken(hostType);
}

void VantorBackend_RESTAPIClient::OnLoginStepFailed(int status, const std::string& message) {
    VantorCore::LogError(Format("Login flow received status code: {0} - {1}", status, message));
    // The token doesn't fit the step: the stored access token takes its place if it can be read,
    // otherwise the login begins anew. After other failures state stays, so a login step that is
    // still due is made again after the rest, which the next call lengthens.
    if (status == 401 &&
        ParseValueFromJSONResponse(message, "message").find("Incorrect scope") != std::string::npos)
        state = m_token.ReadToken(hostType) ? State::Access : m_token.tokenType = State::Factory;
    IncrementBackoffIndex();
    LogInFailure(AuthenticationError::Unknown);
}

}  // namespace torvex::game
