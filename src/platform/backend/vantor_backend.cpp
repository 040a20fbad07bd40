#include "platform/backend/vantor_backend.h"

namespace torvex::game {

DESCRIBE(VantorBackend, Component) {}

void VantorBackend::Init(std::unique_ptr<IBackend> backendImp) {
    m_backend = std::move(backendImp);
    m_backend->Init(*this);
    // The client dies with this component, so what it calls here is alive.
    m_backend->UserChanged.Add([this](const std::string& userId) { UserChanged(userId); });
    m_backend->UserBanned.Add([this] { UserBanned(); });
    m_backend->AccountDeleted.Add([this] { AccountDeleted(); });
    m_backend->UpgradeRequired.Add([this] { UpgradeRequired(); });
    m_backend->RegionUnsupported.Add([this] { RegionUnsupported(); });
    m_backend->RequestRequeued.Add([this](const RequestRequeueData& data) { RequestRequeued(data); });
    m_backend->LogInSuccess.Add([this](bool isNewPlayer) { ServerLogInSuccess(isNewPlayer); });
    m_backend->LogInFailure.Add([this](AuthenticationError error) { ServerLogInFail(error); });
    m_backend->AssociateSuccess.Add(
        [this](ESocialProvider p, const JsonObject& response) { AssociateSuccess(p, response); });
    m_backend->AssociateFailure.Add(
        [this](ESocialProvider p, AssociationError error) { AssociateFail(p, error); });
    m_backend->ConnectionStateChanged.Add([this](bool isConnected) { ConnectionStateChanged(isConnected); });
    m_backend->ProcessRequestHeaders.Add(
        [this](std::map<std::string, std::string>& headers) { ProcessRequestHeaders(headers); });
    m_backend->ProcessResponseHeaders.Add(
        [this](const std::map<std::string, std::string>& headers) { ProcessResponseHeaders(headers); });
}

IBackend& VantorBackend::Client() const {
    if (!m_backend) ThrowNone("IBackend");
    return *m_backend;
}

void VantorBackend::DeleteAccount(std::function<void(const std::string&)> success, FailureCallback failure) {
    const TableCallback onDeleted = [success](const JsonObject& response) {
        const Value* userId = response.Find("userId");
        if (success) success(userId ? userId->If<std::string>().value_or("") : "");
    };
    Client().Execute(kDeleteAccountEndpoint, JsonObject::New(), onDeleted, std::move(failure));
}

}  // namespace torvex::game
