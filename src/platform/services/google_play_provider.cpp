/*
 * Signs the player in to Google Play Games and takes over the account. Both a fresh sign-in and an
 * existing one end in OnAuthenticate, which fills m_user and signals success or failure through
 * m_social.
 */
#include "platform/device/vantor_core.h"
#include "platform/services/social.h"

namespace torvex::game {

void GPGSProvider::Initialise() {
    // The user has to exist before the leaderboards, because stored scores are entered there under
    // its id.
    AddPlaceholderUser("GPGSPlayer");
    Awake_Leaderboards();
    Awake_Achievements();
}

// A player who turned the service off gets an answer too, or the game's login would wait for it forever.
void GPGSProvider::LogIn() {
    if (IsLoggedIn()) return OnAuthenticate(true);
    if (!Config().m_bGooglePlayGameServicesActive) return m_social.NetworkLogInFail(GetProviderType());
    VantorCore::Log("VantorSocial[GPGS]: Start GPGS login.");
    m_app->SignIn([this](const std::string& error) { OnAuthenticate(error.empty()); });
}

void GPGSProvider::OnAuthenticate(bool isAuthenticated) {
    VantorCore::Log(Format("VantorSocial[GPGS] - auth callback, user logged in = {0}", isAuthenticated));
    if (!isAuthenticated) return m_social.NetworkLogInFail(GetProviderType());

    const DeviceAccount& account = *m_app->Account;
    m_user->SocialID = account.SocialID;
    m_user->Name = account.Name;
    UsePicture(account.Picture);
    m_authCode = account.AccessToken;
    // A missing code is only logged; the login still counts as a success.
    if (m_authCode.empty()) VantorCore::LogError("[GPGS] No GPGSAuthCode received!");
    m_social.NetworkLogInSuccess(GetProviderType());
}

void GPGSProvider::Logout() {
    VantorCore::Log("VantorSocial[GPGS] - Logging out...");
    m_social.NetworkLogOut(GetProviderType());
}

}  // namespace torvex::game
