// Signing in to accounts of other services. This machine has none of their apps, so a sign-in fails in the next frame
// unless somebody has put an account on the device.
#pragma once

#include "core/signal.h"
#include "engine/render/texture.h"
#include "platform/service.h"
#include "platform/services/social_provider.h"

namespace torvex::game {

struct SocialUser {
    std::string SocialID, AccessToken;
    Shared<Texture> Picture;
};

class VantorSocial_New : public VantorSingleton<VantorSocial_New> {
    REGISTERED(VantorSocial_New)
public:
    using PictureCallback = std::function<void(const Shared<Texture>& picture)>;

    static bool IsInitialised() { return true; }
    void SetDeviceAccount(ESocialProvider provider, SocialUser user) {
        m_accounts[provider] = std::move(user);
    }
    bool HasDeviceAccount(ESocialProvider provider) const { return m_accounts.contains(provider); }

    void LogIn(ESocialProvider provider) { Start(AnswerLogIn(provider)); }
    void LogOut(ESocialProvider provider);
    bool IsLoggedIn(ESocialProvider provider) const { return m_signedIn.contains(provider); }
    std::optional<SocialUser> PlayerUser(ESocialProvider provider) const;  // none while he isn't signed in
    std::string AccessToken(ESocialProvider provider) const {
        return PlayerUser(provider).value_or(SocialUser()).AccessToken;
    }
    // A square picture, or none.
    Routine DownloadProfilePicture(std::string socialId, PictureCallback done);

    Signal<ESocialProvider> NetworkLogInSuccess, NetworkLogInFail, NetworkLogOut;
    int m_sFacebookUserPictureWidth = 64, m_sFacebookUserPictureHeight = 64;

private:
    Routine AnswerLogIn(ESocialProvider provider);

    std::map<ESocialProvider, SocialUser> m_accounts;
    std::unordered_set<ESocialProvider> m_signedIn;
};

}  // namespace torvex::game
