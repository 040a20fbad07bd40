#include "platform/device/vantor_core.h"
#include "platform/services/social.h"

namespace torvex::game {

void FacebookProvider::LogIn() {
    if (IsLoggedIn()) return;
    VantorCore::Log("VantorSocial[Facebook]: Logging in...");
    m_app->SignIn([this](const std::string& error) {
        if (error.empty()) {
            UseAccount(*m_app->Account);
            return m_social.NetworkLogInSuccess(GetProviderType());
        }
        VantorCore::Log("VantorSocial[Facebook]: Login failed, error: " + error);
        m_social.NetworkLogInFail(GetProviderType());
    });
}

void FacebookProvider::Logout() {
    VantorCore::Log("VantorSocial[Facebook]: Logged out.");
    m_app->SignOut();
    m_social.NetworkLogOut(GetProviderType());
}

std::string FacebookProvider::AccessToken() const { return IsLoggedIn() ? m_app->Account->AccessToken : ""; }

}  // namespace torvex::game
