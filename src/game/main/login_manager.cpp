/*
 * Installs the backend's client and turns its signals into flags and two signals of its own.
 * OnCreate connects the handlers, sets the client up and reads the keys; it must have run before
 * StartLogin, whose routine waits for a connection, clears the flags and sends the login. The
 * answer comes later through OnServerLoginSuccess or OnServerLoginFail, or through a refusal such
 * as a ban. Whoever waits can watch HasOutcome, which covers all of these.
 */
#include "game/main/login_manager.h"

#include "core/files.h"
#include "game/data/wire/profile.h"
#include "game/main/game.h"
#include "platform/backend/local_backend.h"
#include "platform/backend/rest_api.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr const char* kLoginMethodKey = "LoginMethod";

void Log(const std::string& text) { VantorCore::Log("LoginManager: " + text); }

}  // namespace

DESCRIBE(LoginManager, Component) { FIELDS(m_dataVersion); }

void LoginManager::OnCreate() {
    SetInstance();
    const Ref<VantorBackend> backend = VantorBackend::Create();
    // The handlers are connected before Init, so that nothing the client reports from then on is
    // missed.
    backend->ServerLogInSuccess.Add(this, &LoginManager::OnServerLoginSuccess);
    backend->ServerLogInFail.Add(this, &LoginManager::OnServerLoginFail);
    backend->RequestRequeued.Add([](const RequestRequeueData& data) {
        EventRouter::Route(GameEventCode::Network_RequestRequeued, data);
    });
    // This and the next three only set a flag and raise no signal, so a waiting caller has to look
    // at the flags.
    backend->UserBanned.Add([this] { m_userBanned = true; });
    backend->AccountDeleted.Add([this] { m_accountDeleted = true; });
    backend->UpgradeRequired.Add([this] { m_upgradeRequired = true; });
    backend->RegionUnsupported.Add([this] { m_regionUnsupported = true; });
    backend->ProcessRequestHeaders.Add(&Game::AddNetworkRequestHeaders);

    using Client = VantorBackend_RESTAPI<TorvexRacingUserAppProfile>;
    backend->Init(std::make_unique<Client>(VantorBackend::HostType::Prod, LocalBackend::Address()));
    // The default headers are set on the client that Init was just given, so they can't come
    // before it.
    backend->Client().SetDefaultHeader("Vantor-App-Version",
                                       GetSafeAppVersion(VantorCore::GetBundleVersion()));
    backend->Client().SetDefaultHeader("Vantor-Data-Version", std::to_string(m_dataVersion));
    ReadKeys();
}

// The backend of this machine made them at its first start, in a file that only the user can read.
void LoginManager::ReadKeys() {
    const auto text = ReadFile(VantorCore::GetGameStorageDirectory() + "backend/shared.key");
    // Without the file both keys keep their values. The login doesn't use them, so it goes on all
    // the same.
    if (!text) return;
    const auto keys = ParseAnyJson(*text).As<JsonObject>();
    m_encryptionKey = keys["raceEndKey"].As<std::string>();
    m_encryptionVector = keys["raceEndVector"].As<std::string>();
}

LoginManager::LoginMethod LoginManager::ServerLoginMethod() {
    // The method is stored as a number, so the order of the enum must stay as it is. With nothing
    // stored, 0 means DeviceId.
    return static_cast<LoginMethod>(VantorPlayerPrefs::GetInt(kLoginMethodKey, 0));
}

void LoginManager::SetServerLoginMethod(LoginMethod method) {
    Log("Setting login method to " + NameOf(method));
    VantorPlayerPrefs::SetInt(kLoginMethodKey, static_cast<int32_t>(method));
}

// An id of 123 with a linked Facebook account 456 gives "123 (FB: 456)". Accounts that aren't
// linked are left out, and a linked one without an id shows "N/A".
std::string LoginManager::GetUserIdString() {
    const auto orNone = [](const std::string& id) { return id.empty() ? "N/A" : id; };
    // May be asked before there is a backend or a client; the text is then just "N/A".
    if (!VantorBackend::Exists() || !VantorBackend::Get()->HasClient()) return orNone("");
    std::string text = orNone(UserId());
    const IBackend& client = VantorBackend::Get()->Client();
    constexpr std::pair<ESocialProvider, const char*> kAccounts[] = {
        {ESocialProvider::k_eFacebook, "FB"},
        {ESocialProvider::k_eGooglePlayGameServices, "GP"},
        {ESocialProvider::k_eApple, "AP"}};
    for (const auto& [provider, name] : kAccounts)
        if (client.CheckAssociation(provider))
            text += Format(" ({0}: {1})", name, orNone(client.GetAssociationSocialId(provider)));
    return text;
}

void LoginManager::StartLogin() { Start(DoLogin()); }

Routine LoginManager::DoLogin() {
    Log("DoLogin...");
    // There is no time limit: without a connection the routine stays here and no outcome follows.
    co_await Until([] { return VantorBackend::Get()->IsConnected(); });
    // Cleared after the wait and right before the request, so that HasOutcome speaks of this
    // attempt and not of the last one.
    m_loginFailed = m_loginSucceeded = m_userBanned = m_accountDeleted = m_upgradeRequired =
        m_regionUnsupported = false;
    Log("Starting login...");
    // Accounts of other services can't be signed in to yet, so the device decides.
    if (ServerLoginMethod() != LoginMethod::DeviceId) SetServerLoginMethod(LoginMethod::DeviceId);
    Log("Logging in with device ID");
    // Nothing is awaited here; the routine ends and the handlers below take the answer.
    VantorBackend::Get()->Client().LogInWithDeviceId();
}

void LoginManager::OnServerLoginSuccess(bool isNewPlayer) {
    Log(std::string("OnServerLoginSuccess, newUser=") + (isNewPlayer ? "True" : "False"));
    m_userBanned = m_accountDeleted = m_upgradeRequired = m_regionUnsupported = m_loginFailed = false;
    // Set before the signal, so that whoever listens to it already reads the new state.
    m_loginSucceeded = true;
    ServerLoginSuccess();
}

void LoginManager::OnServerLoginFail(VantorBackend::AuthenticationError error) {
    Log("Server login fail, error=" + NameOf(error));
    // The refusal flags are left alone, unlike on success, so a reason such as a ban can still be
    // read beside the failure.
    m_loginFailed = true;
    m_loginSucceeded = false;
    ServerLoginFail();
}

}  // namespace torvex::game
