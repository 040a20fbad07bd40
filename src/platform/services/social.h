// The way to all social networks. Each operation names one network, or k_eAll for all of them in turn; where one answer
// is wanted, k_eAll asks the first. A network that the game doesn't know does nothing and answers nothing.
//
//     VantorSocial_New::Get()->LogIn(ESocialProvider::k_eFacebook);   // then NetworkLogInSuccess or NetworkLogInFail
#pragma once

#include "platform/service.h"
#include "platform/services/privacy.h"
#include "platform/services/social_networks.h"

namespace torvex::game {

// Scores and achievements of Google Play Games: the game's name for one, and the service's id.
struct GooglePlayGamesAchievement {
    REGISTERED_VALUE(GooglePlayGamesAchievement)
    std::string m_sTitle, m_nUniqueId;
};
struct GooglePlayGamesLeaderboard {
    REGISTERED_VALUE(GooglePlayGamesLeaderboard)
    std::string m_sTitle, m_nUniqueId;
    EScoreFormatType scoreFormatType = EScoreFormatType::k_eInteger;
};

// Set in the service's template.
struct SocialConfig {
    REGISTERED_VALUE(SocialConfig)
    bool m_bGooglePlayGameServicesActive = true;
    std::vector<GooglePlayGamesAchievement> m_GPGAchievementIds;
    std::vector<GooglePlayGamesLeaderboard> m_GPGLeaderboardIds;
    std::string m_sFacebookTestUserId;  // whose picture shows for a player without an id
    // Asked for at the sign-in, and after it.
    std::vector<std::string> m_sFacebookBasicPermissions, m_sFacebookPublishPermissions;
    std::string m_sPostAppURL;  // the link in a Facebook post
};

class VantorSocial_New : public VantorSingleton<VantorSocial_New> {
    REGISTERED(VantorSocial_New)
public:
    using User = BaseSocialProvider::User;
    using PictureCallback = SocialApp::PictureCallback;

    void OnCreate() override;
    static bool IsInitialised() { return true; }
    const game::SocialConfig& SocialConfig() const { return m_socialConfig; }

    // ---- the player's accounts
    void LogIn(ESocialProvider provider) { Forward(provider, &BaseSocialProvider::LogIn); }
    void LogOut(ESocialProvider provider) { Forward(provider, &BaseSocialProvider::Logout); }
    bool IsLoggedIn(ESocialProvider provider) const;
    std::string AccessToken(ESocialProvider provider) const;  // empty when there is none
    Shared<User> PlayerUser(ESocialProvider provider) const;  // a placeholder before the first sign-in
    Shared<User> SignedInUser() const;  // of Facebook, else of Google Play Games, else none
    Signal<ESocialProvider> NetworkLogInSuccess, NetworkLogInFail, NetworkLogOut;
    FacebookProvider& Facebook() const {
        return static_cast<FacebookProvider&>(*GetProvider(ESocialProvider::k_eFacebook));
    }
    void OnCCPADecision(CCPAConsent::CCPADecision decision) {
        Facebook().EnableLDU(decision == CCPAConsent::CCPADecision::LimitedDataUse);
    }

    // ---- sharing
    // k_eShare: with the device's share sheet, the picture when there is one, else the text. k_eFacebook: as the
    // caption of a link to the game. Both at once are possible.
    void Post(const std::string& status, const std::string& imageFilePath, ESocialProvider to);
    Signal<ESocialProvider> PostSuccess, PostFail;

    // ---- leaderboards and achievements
    void Awake_Leaderboards(ESocialProvider provider) {
        Forward(provider, &BaseSocialProvider::Awake_Leaderboards);
    }
    void ShowNativeLeaderboardUI(ESocialProvider provider) {
        Forward(provider, &BaseSocialProvider::ShowNativeLeaderboardUI, "");
    }
    void AddLeaderboard(ESocialProvider provider, const std::string& name,
                        const BaseSocialProvider::LeaderboardSettings& settings) {
        Forward(provider, &BaseSocialProvider::AddLeaderboard, name, settings);
    }
    const BaseSocialProvider::Leaderboard* GetLeaderboard(ESocialProvider provider,
                                                          const std::string& name) const;
    void ReportScore(ESocialProvider provider, const std::string& name, int64_t score) {
        Forward(provider, &BaseSocialProvider::ReportScore, name, score);
    }
    void RequestScores(ESocialProvider provider, const std::string& name = "") {
        Forward(provider, &BaseSocialProvider::RequestScores, name);
    }
    void SyncScore(ESocialProvider provider, const std::string& name) {
        Forward(provider, &BaseSocialProvider::SyncScore, name);
    }
    void Awake_Achievements(ESocialProvider provider) {
        Forward(provider, &BaseSocialProvider::Awake_Achievements);
    }
    void ShowNativeAchievementUI(ESocialProvider provider) {
        Forward(provider, &BaseSocialProvider::ShowNativeAchievementsUI);
    }
    void ReportAchievement(ESocialProvider provider, const std::string& name, float percentComplete) {
        Forward(provider, &BaseSocialProvider::ReportAchievement, name, percentComplete);
    }
    void ResetAllAchievements(ESocialProvider provider) {
        Forward(provider, &BaseSocialProvider::ResetAllAchievements);
    }
    void SyncAchievement(ESocialProvider provider, const std::string& name) {
        Forward(provider, &BaseSocialProvider::SyncAchievement, name);
    }

    // ---- what the networks use
    BaseSocialProvider* GetProvider(ESocialProvider provider) const;
    const Ref<SocialApp>& AppOf(ESocialProvider provider);
    void AddUser(const Shared<User>& user);  // gives it the next id
    const std::vector<Shared<User>>& Users() const { return m_users; }

    // ---- accounts on this device
    void SetDeviceAccount(ESocialProvider provider, DeviceAccount account) {
        AppOf(provider)->KeepAccount(NameOf(provider), std::move(account));
    }
    bool HasDeviceAccount(ESocialProvider provider) { return AppOf(provider)->Account.has_value(); }

private:
    template <class... P, class... A>
    void Forward(ESocialProvider to, void (BaseSocialProvider::*operation)(P...), const A&... arguments) {
        for (const auto& provider : m_providers)
            if (to == ESocialProvider::k_eAll || to == provider->GetProviderType())
                ((*provider).*operation)(arguments...);
    }

    game::SocialConfig m_socialConfig;
    std::vector<std::unique_ptr<BaseSocialProvider>> m_providers;
    std::map<ESocialProvider, Ref<SocialApp>> m_apps;
    std::vector<Shared<User>> m_users;
};

}  // namespace torvex::game
