/*
 * Signs the player in with Apple and keeps the result between runs. The user id goes to the
 * preferences and the token to a file, and an empty value in either place means signed out. LogIn
 * checks a stored sign-in first and turns to SignIn when there is none or the check reports an
 * error. Each path ends by telling m_social how it went.
 */
#include "core/files.h"
#include "engine/store/data_folder.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/social.h"

namespace torvex::game {
namespace {

constexpr const char *kUserIdKey = "AppleId", *kTokenKey = "AppleAuthToken";

void Log(const std::string& text) { VantorCore::Log("VantorSocial[Apple] " + text); }

std::string StoredUserId() { return VantorPlayerPrefs::GetString(kUserIdKey); }

// The token proves who the player is, so it has a file that nobody else can read.
std::string TokenPath() { return DataFolder() + "/" + kTokenKey; }
std::string StoredToken() { return ReadFile(TokenPath()).value_or(""); }

// Called with two empty strings to forget the sign-in, since IsLoggedIn needs both values.
void Store(const std::string& userId, const std::string& token) {
    VantorPlayerPrefs::SetString(kUserIdKey, userId);
    ReplaceFile(TokenPath(), token, FileAccess::OwnerOnly);
}

}  // namespace

void AppleSignInProvider::Initialise() {
    AddPlaceholderUser("AppleSignInPlayer");
    m_user->SocialID = StoredUserId();
    m_authToken = StoredToken();
}

// Reads storage and not m_user or m_authToken, so the answer changes as soon as Store has run.
bool AppleSignInProvider::IsLoggedIn() const { return !StoredUserId().empty() && !StoredToken().empty(); }

// A returning player sees no dialog unless the sign-in was revoked.
void AppleSignInProvider::LogIn() {
    if (!IsLoggedIn()) return SignIn();
    m_app->CheckCredentials(StoredUserId(), [this](const std::string& error) {
        if (error.empty()) return m_social.NetworkLogInSuccess(GetProviderType());
        Log("Credentials revoked or non existent");
        // Memory and storage are cleared before the new dialog, so a player who cancels it stays
        // signed out.
        m_user->SocialID = m_authToken = "";
        Store("", "");
        SignIn();
    });
}

void AppleSignInProvider::SignIn() {
    m_app->SignIn([this](const std::string& error) {
        if (!error.empty()) {
            Log("Login Failed for user. Message = " + error);
            return m_social.NetworkLogInFail(GetProviderType());
        }
        m_user->SocialID = m_app->Account->SocialID;
        m_authToken = m_app->Account->AccessToken;
        // Stored before success is announced, so that a listener who asks IsLoggedIn gets the new
        // state.
        Store(m_user->SocialID, m_authToken);
        Log("Login complete for user " + m_user->SocialID);
        m_social.NetworkLogInSuccess(GetProviderType());
    });
}

void AppleSignInProvider::Logout() {
    Log("Logged out");
    Store("", "");
    m_social.NetworkLogOut(GetProviderType());
}

}  // namespace torvex::game
