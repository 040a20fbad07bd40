/*
 * Drives the login: a stored method decides where DoLogin begins, a failed account login moves
 * that method on, and the device is the last resort. OnCreate has to run first, as it subscribes
 * to the backend and social signals, installs the client and sets its default headers. Answers
 * return through those signals, whose handlers set the outcome flags, start another round or raise
 * ServerLoginSuccess and ServerLoginFail. One flag, m_waitingForSocialLogin, ties the social
 * callbacks to the routines that wait for them.
 */
#include "game/base/login_manager.h"

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/data/api/login.h"
#include "platform/backend/local_backend.h"
#include "platform/backend/rest_api.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/campaigns.h"

namespace torvex::game {
namespace {

using enum ESocialProvider;

// Names under which choices stay on the device. Under a changed name the old value is no longer
// found, and the player counts as one who has chosen nothing.
constexpr const char *kLoginMethodKey = "LoginMethod", *kSocialEnabledKey = "SocialEnabled";

// Gives the REST client the game's own login reply, so that the key and vector for race results
// reach LoginManager along with the base login.
class GameClient : public VantorBackend_RESTAPI<TorvexRacingUserAppProfile> {
public:
    using VantorBackend_RESTAPI::VantorBackend_RESTAPI;

private:
    Shared<VantorResponse> ParseLogin(const std::string& bytes) override {
        return ParseJson<GameLoginResponse>(bytes);
    }
    void TakeLogin(const VantorResponse& response) override {
        VantorBackend_RESTAPI::TakeLogin(response);
        // Must name the type that ParseLogin makes: a reference cast to any other type throws
        // std::bad_cast.
        const auto& login = dynamic_cast<const GameLoginResponse&>(response);
        LoginManager::Get()->TakeKeys(OrEmpty(login.raceEndKey), OrEmpty(login.raceEndVector));
    }
};

}  // namespace

DESCRIBE(LoginManager, Component) { FIELDS(m_hostType, m_prodHost, m_dataVersion); }

void LoginManager::Log(const std::string& text) { VantorCore::Log("LoginManager: " + text); }

// The handlers are attached before Init and before the first sign-in, so that no answer can come
// while nobody listens.
void LoginManager::OnCreate() {
    SetInstance();
    const Ref<VantorBackend> backend = VantorBackend::Create();
    backend->ServerLogInSuccess.Add(this, &LoginManager::OnServerLoginSuccess);
    backend->ServerLogInFail.Add(this, &LoginManager::OnServerLoginFail);
    backend->AssociateSuccess.Add(this, &LoginManager::OnAssociateSuccess);
    backend->AssociateFail.Add(this, &LoginManager::OnAssociateFail);
    backend->RequestRequeued.Add(this, &LoginManager::OnRequestRequeued);
    backend->UserBanned.Add(this, &LoginManager::OnUserBanned);
    backend->AccountDeleted.Add(this, &LoginManager::OnAccountDeleted);
    backend->UpgradeRequired.Add(this, &LoginManager::OnUpgradeRequired);
    backend->RegionUnsupported.Add(this, &LoginManager::OnRegionUnsupported);
    backend->ProcessRequestHeaders.Add(this, &LoginManager::OnProcessRequestHeaders);

    const Ref<VantorSocial_New> social = VantorSocial_New::Create();
    social->NetworkLogInSuccess.Add(this, &LoginManager::OnSocialLoginSuccess);
    social->NetworkLogInFail.Add(this, &LoginManager::OnSocialLoginFail);
    social->NetworkLogOut.Add(this, &LoginManager::OnSocialLogout);

    // The exchange sets Prod and yields the old value, so the log line appears just when something
    // changed. It must precede CreateVantorBackend, which reads m_hostType.
    if (std::exchange(m_hostType, VantorBackend::HostType::Prod) != VantorBackend::HostType::Prod)
        Log("Forcing host type to Prod");
    backend->Init(CreateVantorBackend(m_prodHost.empty() ? LocalBackend::Address() : m_prodHost));
    if (m_prodHost.empty() && LocalBackend::Exists())
        LocalBackend::Get()->Moved.Add(this, &LoginManager::OnBackendMoved);
    // The comparison is with an optional: an empty one also differs from false. So the sign-in is
    // tried when it is enabled and when nothing is stored yet, and skipped after a stored no.
    if (IsGooglePlayEnabled() != false) Start(SocialLogin(k_eGooglePlayGameServices));
    // The headers belong to the client that Init was given, so they can't be set before it.
    backend->Client().SetDefaultHeader("Vantor-App-Version",
                                       VantorBackend_RESTAPI_Helpers::GetSafeAppVersion());
    backend->Client().SetDefaultHeader("Vantor-Data-Version", std::to_string(m_dataVersion));
}

std::unique_ptr<IBackend> LoginManager::CreateVantorBackend(const std::string& host) const {
    return std::make_unique<GameClient>(m_hostType, host);
}

void LoginManager::TakeKeys(const std::string& key, const std::string& vector) {
    m_encryptionKey = key;
    m_encryptionVector = vector;
}

// ---------------------------------------------------------------- the login

// At once, or whoever tries again would read the last failure.
void LoginManager::StartLogin() {
    ClearOutcome();
    // With the local backend in trouble no routine starts. The flag is set before the signal, so
    // that a listener who asks LoginFailed gets the right answer.
    if (LocalBackend::WhatIsWrong() != LocalBackend::Trouble::None) {
        m_loginFailed = true;
        return ServerLoginFail();
    }
    VantorCore::SettleDeviceIdentifier();
    Start("Login", DoLogin());
}

// Leaves m_waitingForSocialLogin alone: it isn't an outcome, and clearing it would release a
// routine whose sign-in is still running.
void LoginManager::ClearOutcome() {
    m_loginFailed = m_loginSucceeded = m_userBanned = m_accountDeleted = m_upgradeRequired =
        m_regionUnsupported = false;
}

// Each way that fails leads to the next, and the last one is the device.
Routine LoginManager::DoLogin() {
    Log("DoLogin...");
    const Ref<VantorBackend> backend = VantorBackend::Get();
    const Ref<VantorSocial_New> social = VantorSocial_New::Get();
    // Also waits for the sign-in that OnCreate may have started. All providers share one flag, so
    // a second sign-in must not begin while the first is open.
    co_await Until([this, backend] { return backend->IsConnected() && !m_waitingForSocialLogin; });
    // Cleared again, because a retry from OnServerLoginFail doesn't pass through StartLogin.
    ClearOutcome();
    Log("Starting login...");

    for (;;) {
        // Read afresh in each round, as the branches below move on by storing another method.
        const LoginMethod method = ServerLoginMethod();
        Log("Attempting login via " + NameOf(method));
        if (method == LoginMethod::GooglePlay) {
            if (IsGooglePlayEnabled() != false) co_await SocialLogin(k_eGooglePlayGameServices);
            // SocialLogin returns no result, so success is read from the provider's state.
            if (social->IsLoggedIn(k_eGooglePlayGameServices)) {
                Log("Logged into GPGS, attempting backend login");
                // The routine ends with the request sent; OnServerLoginSuccess or
                // OnServerLoginFail takes over from there.
                co_return backend->LogInWithPlayGameServices(social->AccessToken(k_eGooglePlayGameServices));
            }
            ClearAssociationID(k_eGooglePlayGameServices);
            Log("Failed GPGS login, retrying with device ID");
            // This is stored, so later starts begin with the device as well.
            SetServerLoginMethod(LoginMethod::DeviceId);
        } else if (method == LoginMethod::Facebook) {
            while (!VantorSocial_New::IsInitialised()) co_await NextFrame();
            co_await SocialLogin(k_eFacebook);
            if (social->IsLoggedIn(k_eFacebook)) {
                Log("Logged into FB, attempting backend FB login");
                co_return backend->LogInWithFacebook(social->AccessToken(k_eFacebook));
            }
            ClearAssociationID(k_eFacebook);
            Log("Failed FB login, retrying with new method");
            // Apple has no branch of its own: away from Android the next round falls into the last
            // branch and logs in with the device.
            SetServerLoginMethod(VantorCore::IsDeviceAndroid() ? LoginMethod::GooglePlay
                                                               : LoginMethod::Apple);
        } else {
            Log("Logging in with device ID");
            co_return backend->LogInWithDeviceId();
        }
    }
}

// Without a stored value this gives 0, which is DeviceId. The numbers lie on players' devices, so
// the enum's order must not change.
LoginManager::LoginMethod LoginManager::ServerLoginMethod() {
    return static_cast<LoginMethod>(VantorPlayerPrefs::GetInt(kLoginMethodKey, 0));
}

void LoginManager::SetServerLoginMethod(LoginMethod method) {
    Log("Setting login method to " + NameOf(method));
    VantorPlayerPrefs::SetInt(kLoginMethodKey, static_cast<int32_t>(method));
}

// ---------------------------------------------------------------- signing in elsewhere

Routine LoginManager::SocialLogin(ESocialProvider provider) {
    const Ref<VantorSocial_New> social = VantorSocial_New::Get();
    // Returns at once both when the player is already signed in and when there is no such
    // provider, so callers have to check IsLoggedIn themselves.
    if (social->IsLoggedIn(provider) || !social->GetProvider(provider)) co_return;
    // Set before LogIn: if a provider answered within that call, setting the flag afterwards would
    // undo the answer and the loop would wait for good.
    m_waitingForSocialLogin = true;
    Log("Logging into social provider " + NameOf(provider));
    social->LogIn(provider);
    while (m_waitingForSocialLogin) co_await NextFrame();
}

// Three states in one number: 0 is undecided, 1 is on, and other values, such as the -1 that
// SetGooglePlayEnabled stores, are off.
std::optional<bool> LoginManager::IsGooglePlayEnabled() {
    const int32_t stored = VantorPlayerPrefs::GetInt(kSocialEnabledKey, 0);
    return stored == 0 ? std::nullopt : std::optional(stored == 1);
}

void LoginManager::SetGooglePlayEnabled(bool isEnabled) {
    VantorPlayerPrefs::SetInt(kSocialEnabledKey, isEnabled ? 1 : -1);
}

void LoginManager::OnSocialLoginSuccess(ESocialProvider provider) {
    m_waitingForSocialLogin = false;
    if (provider == k_eGooglePlayGameServices) SetGooglePlayEnabled(true);
}

void LoginManager::OnSocialLoginFail(ESocialProvider provider) {
    m_waitingForSocialLogin = false;
    // A failure decides just for a player without a stored choice: 0 becomes -1, and the next
    // start doesn't ask. A stored 1 stays, so one bad sign-in doesn't end the later ones.
    if (provider == k_eGooglePlayGameServices && !IsGooglePlayEnabled().has_value())
        SetGooglePlayEnabled(false);
}

void LoginManager::OnSocialLogout(ESocialProvider provider) {
    if (provider == k_eGooglePlayGameServices) SetGooglePlayEnabled(false);
}

// ---------------------------------------------------------------- what the backend answers

void LoginManager::OnServerLoginSuccess(bool isNewPlayer) {
    Log(std::string("OnServerLoginSuccess, newUser=") + (isNewPlayer ? "True" : "False"));
    ClearOutcome();
    m_loginSucceeded = true;

    const Ref<VantorSocial_New> social = VantorSocial_New::Get();
    // Started without waiting; the answer comes through the social signals, and the login is
    // complete regardless.
    if (ServerLoginMethod() == LoginMethod::DeviceId && VantorBackend::Get()->CheckAssociation(k_eFacebook))
        social->LogIn(k_eFacebook);
    // Links accounts that are already signed in but not yet associated. It must follow the server
    // login, as the links are made for that player.
    for (const ESocialProvider provider : {k_eGooglePlayGameServices, k_eApple})
        if (social->IsLoggedIn(provider) && !IsAssociated(provider)) Associate(provider);
    // Last, so that listeners find the flags already set.
    ServerLoginSuccess();
}

// The error is logged but doesn't steer the retry. Facebook moves to GooglePlay, and GooglePlay or
// Apple to DeviceId; m_loginFailed is set once DeviceId itself is refused, so HasOutcome isn't
// made true by the steps between.
void LoginManager::OnServerLoginFail(VantorBackend::AuthenticationError error) {
    Log("Server login fail, error=" + NameOf(error));
    if (const LoginMethod method = ServerLoginMethod(); method != LoginMethod::DeviceId) {
        SetServerLoginMethod(method == LoginMethod::Facebook ? LoginMethod::GooglePlay
                                                             : LoginMethod::DeviceId);
        Log("Server login fail retrying with " + NameOf(ServerLoginMethod()));
        Start("Login", DoLogin());
        return;
    }
    m_loginFailed = true;
    m_loginSucceeded = false;
    ServerLoginFail();
}

// This and the next three handlers just set a flag and raise no signal, so whoever waits for the
// login must look at HasOutcome as well.
void LoginManager::OnUserBanned() {
    Log("User Banned");
    m_userBanned = true;
}

void LoginManager::OnAccountDeleted() {
    Log("Account Deleted");
    m_accountDeleted = true;
}

void LoginManager::OnUpgradeRequired() {
    Log("Upgrade Required");
    m_upgradeRequired = true;
}

void LoginManager::OnRegionUnsupported() {
    Log("Region Unsupported");
    m_regionUnsupported = true;
}

void LoginManager::OnBackendMoved(const std::string& address) {
    Log("The backend has moved to " + address);
    // The cast isn't checked at run time. It relies on the REST client that CreateVantorBackend
    // installs, so another kind of client would need a change here.
    static_cast<VantorBackend_RESTAPIClient&>(VantorBackend::Get()->Client()).MoveHost(address);
    if (VantorCampaigns::Exists()) VantorCampaigns::Get()->SetServer(address);
}

void LoginManager::OnRequestRequeued(const RequestRequeueData& data) {
    EventRouter::Route(GameEventCode::Network_RequestRequeued, data);
}

void LoginManager::OnProcessRequestHeaders(std::map<std::string, std::string>& headers) {
    // Unlike the default headers from OnCreate, these are worked out whenever the signal fires, so
    // they can follow values that change during play.
    Game::AddNetworkRequestHeaders(headers);
}

}  // namespace torvex::game
