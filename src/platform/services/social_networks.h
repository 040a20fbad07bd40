// The networks that the game knows.
#pragma once

#include "platform/services/social_base.h"

namespace torvex::game {

class FacebookProvider : public BaseSocialProvider {
public:
    explicit FacebookProvider(VantorSocial_New& social)
        : BaseSocialProvider(social, ESocialProvider::k_eFacebook) {}

    void Initialise() override;
    void LogIn() override;
    void Logout() override;
    std::string AccessToken() const override;

    void SetupUser(const JsonObject& profile);
    const std::vector<std::string>& Friends() const { return m_friends; }  // names of those who have the game
    void EnableLDU(bool isEnabled) { m_app->LimitsDataUse = isEnabled; }   // limited data use
    Routine FetchFBProfilePicCoroutine(const std::string& id, SocialApp::PictureCallback done) const;

private:
    void RequestProfile();

    std::vector<std::string> m_friends;
};

// Google Play Games. Nobody can sign out of it from inside a game.
class GPGSProvider : public BaseSocialProvider {
public:
    explicit GPGSProvider(VantorSocial_New& social)
        : BaseSocialProvider(social, ESocialProvider::k_eGooglePlayGameServices) {}

    void Initialise() override { AddPlaceholderUser("GPGSPlayer"); }
    void LogIn() override;
    void Logout() override;
    std::string AccessToken() const override { return m_authCode; }

private:
    void OnAuthenticate(bool isAuthenticated);

    std::string m_authCode;  // the backend's proof of the sign-in; never logged
};

}  // namespace torvex::game
