/*
 * Sets up the social networks and leads accounts, sharing and leaderboards to them. OnCreate fills
 * m_providers, and GetProvider searches it in that order, so the order decides who answers for
 * k_eAll. Questions about a network that isn't in the list get an empty or null answer. Each
 * network's SocialApp is made when AppOf is first asked for it.
 */
#include "platform/services/social.h"

#include "platform/device/vantor_core.h"

namespace torvex::game {

namespace {

// Treats the values as bits, so one set can name Facebook and the share sheet together.
bool Includes(ESocialProvider set, ESocialProvider provider) {
    return (static_cast<int32_t>(set) & static_cast<int32_t>(provider)) != 0;
}

}  // namespace

DESCRIBE_VALUE(GooglePlayGamesAchievement) { FIELDS(m_sTitle, m_nUniqueId); }
DESCRIBE_VALUE(GooglePlayGamesLeaderboard) { FIELDS(m_sTitle, m_nUniqueId, scoreFormatType); }
DESCRIBE_VALUE(SocialConfig) {
    FIELDS(m_bGooglePlayGameServicesActive, m_GPGAchievementIds, m_GPGLeaderboardIds, m_sFacebookTestUserId,
           m_sFacebookBasicPermissions, m_sFacebookPublishPermissions, m_sPostAppURL);
}
DESCRIBE(VantorSocial_New, Component) { FIELDS(m_socialConfig); }

void VantorSocial_New::OnCreate() {
    SetInstance();
    VantorCore::Log("VantorSocial: the social service starts");
    // Each provider joins the list before its Initialise, so GetProvider can already find it
    // during that call.
    m_providers.push_back(std::make_unique<GPGSProvider>(*this));
    m_providers.back()->Initialise();
    m_providers.push_back(std::make_unique<FacebookProvider>(*this));
    m_providers.back()->Initialise();
    if (VantorCore::IsIOSAndOverMinAppleSigninVersion) {
        m_providers.push_back(std::make_unique<AppleSignInProvider>(*this));
        m_providers.back()->Initialise();
    }
}

BaseSocialProvider* VantorSocial_New::GetProvider(ESocialProvider provider) const {
    const auto found = std::ranges::find_if(m_providers, [provider](const auto& known) {
        // k_eAll matches the first entry, so IsLoggedIn(k_eAll) speaks for GPGSProvider alone.
        return provider == ESocialProvider::k_eAll || provider == known->GetProviderType();
    });
    return found == m_providers.end() ? nullptr : found->get();
}

const Ref<SocialApp>& VantorSocial_New::AppOf(ESocialProvider provider) {
    // The returned reference stays valid when other networks are added, since a std::map doesn't
    // move its entries.
    Ref<SocialApp>& app = m_apps[provider];
    if (app) return app;
    app = GetNode()->Add<SocialApp>();
    // Done at creation, so the caller gets the app with its stored account already in place.
    app->RestoreAccount(NameOf(provider));
    return app;
}

void VantorSocial_New::AddUser(const Shared<User>& user) {
    m_users.push_back(user);
    // Counted after the push, so ids start at 1. They stay unique as long as no user is taken out
    // of the list.
    user->m_nVantorUserID = static_cast<int32_t>(m_users.size());
}

// ---------------------------------------------------------------- the player's accounts

bool VantorSocial_New::IsLoggedIn(ESocialProvider provider) const {
    const BaseSocialProvider* known = GetProvider(provider);
    return known && known->IsLoggedIn();
}

std::string VantorSocial_New::AccessToken(ESocialProvider provider) const {
    const BaseSocialProvider* known = GetProvider(provider);
    return known ? known->AccessToken() : "";
}

Shared<VantorSocial_New::User> VantorSocial_New::PlayerUser(ESocialProvider provider) const {
    const BaseSocialProvider* known = GetProvider(provider);
    return known ? known->GetUser() : nullptr;
}

Shared<VantorSocial_New::User> VantorSocial_New::SignedInUser() const {
    // Has its own order, with Facebook first; k_eAll would ask Google Play Games first.
    for (const ESocialProvider provider :
         {ESocialProvider::k_eFacebook, ESocialProvider::k_eGooglePlayGameServices})
        if (IsLoggedIn(provider)) return PlayerUser(provider);
    return nullptr;
}

// ---------------------------------------------------------------- sharing and scores

void VantorSocial_New::Post(const std::string& status, const std::string& imageFilePath, ESocialProvider to) {
    VantorCore::Log("VantorSocial.Post to " + NameOf(to));
    // Facebook() dereferences what GetProvider finds, so OnCreate must have run. The image isn't
    // passed on here; only the share sheet gets it.
    if (Includes(to, ESocialProvider::k_eFacebook)) Facebook().FBPost(status);
    if (!Includes(to, ESocialProvider::k_eShare)) return;
    if (imageFilePath.empty())
        VantorCore::ShareText(status);
    else
        VantorCore::ShareFile(imageFilePath, status);
    // Speaks for the share sheet alone and follows the call directly. How FBPost went isn't
    // reported here.
    PostSuccess(ESocialProvider::k_eShare);
}

const BaseSocialProvider::Leaderboard* VantorSocial_New::GetLeaderboard(ESocialProvider provider,
                                                                        const std::string& name) const {
    if (const BaseSocialProvider* known = GetProvider(provider)) return known->GetLeaderboard(name);
    // Reached only when the network is unknown. A name that a known network lacks is left to its
    // own GetLeaderboard.
    VantorCore::Log("Leaderboard [" + name + "] does not exist, please add the leaderboard first.");
    return nullptr;
}

}  // namespace torvex::game
