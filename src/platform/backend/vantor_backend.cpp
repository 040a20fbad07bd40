/*
 * Hands requests to the client it owns and raises the client's events again as its own. Init comes
 * first: until then Client() throws, and Execute and DeleteAccount with it. A Request object is
 * marked as running by OnExecute and ended by either OnSucceeded or OnError, both of which clear
 * that mark before they raise their signal.
 */
#include "platform/backend/vantor_backend.h"

namespace torvex::game {

DESCRIBE(VantorBackend, Component) {}

void VantorBackend::Init(std::unique_ptr<IBackend> backendImp) {
    m_backend = std::move(backendImp);
    m_backend->Init(*this);
    // The client dies with this component, so what it calls here is alive.
    const auto forward = []<class... A>(Signal<A...>& from, Signal<A...>& to) {
        // Arguments declared as references stay references, so headers that a listener of
        // ProcessRequestHeaders adds end up in the client's own map.
        from.Add([&to](A... arguments) { to(arguments...); });
    };
    forward(m_backend->UserChanged, UserChanged);
    forward(m_backend->UserBanned, UserBanned);
    forward(m_backend->AccountDeleted, AccountDeleted);
    forward(m_backend->UpgradeRequired, UpgradeRequired);
    forward(m_backend->RegionUnsupported, RegionUnsupported);
    forward(m_backend->ServerTimeChanged, ServerTimeChanged);
    forward(m_backend->RequestRequeued, RequestRequeued);
    forward(m_backend->LogInSuccess, ServerLogInSuccess);
    forward(m_backend->LogInFailure, ServerLogInFail);
    forward(m_backend->AssociateSuccess, AssociateSuccess);
    forward(m_backend->AssociateFailure, AssociateFail);
    forward(m_backend->LogWritten, ServerLogWritten);
    forward(m_backend->LogErrorWritten, ServerLogErrorWritten);
    forward(m_backend->LogWarningWritten, ServerLogWarningWritten);
    forward(m_backend->ConnectionStateChanged, ConnectionStateChanged);
    forward(m_backend->ProcessRequestHeaders, ProcessRequestHeaders);
    forward(m_backend->ProcessResponseHeaders, ProcessResponseHeaders);
}

IBackend& VantorBackend::Client() const {
    if (!m_backend) ThrowNone("IBackend");
    return *m_backend;
}

// An answer without a userId still counts as a success; the caller then gets an empty id.
void VantorBackend::DeleteAccount(std::function<void(const std::string&)> success, FailureCallback failure) {
    const TableCallback onDeleted = [success](const JsonObject& response) {
        const Value* userId = response.Find("userId");
        if (success) success(userId ? userId->If<std::string>().value_or("") : "");
    };
    Client().Execute(kDeleteAccountEndpoint, JsonObject::New(), onDeleted, std::move(failure));
}

void VantorBackend::Execute(const Shared<Request>& request,
                            std::function<void(const Shared<Request>&)> completeCallback) {
    const JsonObject args = JsonObject::New();
    request->OnExecute(args);
    // Both functions hold the request, which keeps it alive until its outcome arrives.
    // completeCallback runs after either outcome, so it has to ask Succeeded().
    const TableCallback success = [request, completeCallback](const JsonObject& response) {
        request->OnSucceeded(response);
        if (completeCallback) completeCallback(request);
    };
    Client().Execute(request->Name(), args, success,
                     [request, completeCallback](int status, const std::string& error) {
                         request->OnError(status, error);
                         if (completeCallback) completeCallback(request);
                     });
}

void VantorBackend::Request::OnExecute(const JsonObject& data) {
    // Comes before the state is touched: if Prepare throws, the request isn't left marked as
    // running.
    Prepare(data);
    m_statusCode = 0;
    m_hasFailed = false;
    m_inProgress = true;
}

void VantorBackend::Request::OnSucceeded(const JsonObject& response) {
    try {
        ParseResponse(response);
    } catch (const torvex::Error& error) {  // whoever waits for the request would wait for ever
        Debug::LogException(error, "reading the answer of {0}", Name());
        return OnError(0, std::string(kUnreadableResponse));
    }
    // Set only after parsing, so whoever waits for Complete() finds the fields filled. OnSuccess
    // is raised outside the try, so an error thrown by a listener isn't taken for an unreadable
    // answer.
    m_inProgress = false;
    OnSuccess();
}

void VantorBackend::Request::OnError(int status, const std::string& error) {
    // The state is complete before HandleError and OnFail run, so both can read StatusCode() and
    // Error().
    m_inProgress = false;
    m_hasFailed = true;
    m_statusCode = status;
    m_error = error;
    HandleError(status, error);
    OnFail(status, error);
}

}  // namespace torvex::game
