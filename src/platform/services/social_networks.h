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
    void FBPost(const std::string& status);
    void EnableLDU(bool isEnabled) { m_app->LimitsDataUse = isEnabled; }   // limited data use
    Routine FetchFBProfilePicCoroutine(const std::string& id, SocialApp::PictureCallback done) const;

private:
    void RequestProfile();
    void RequestPublishPermissions();

    std::vector<std::string> m_friends;
};

// Google Play Games. Nobody can sign out of it from inside a game.
class GPGSProvider : public BaseSocialProvider {
public:
    explicit GPGSProvider(VantorSocial_New& social)
        : BaseSocialProvider(social, ESocialProvider::k_eGooglePlayGameServices) {}

    void Initialise() override;
    void LogIn() override;
    void Logout() override;
    std::string AccessToken() const override { return m_authCode; }

    void Awake_Leaderboards() override;
    void ShowNativeLeaderboardUI(const std::string& name) override;
    void AddLeaderboard(const std::string& name, const LeaderboardSettings& settings) override;
    const Leaderboard* GetLeaderboard(const std::string& name) const override;
    void ReportScore(const std::string& name, int64_t score) override;
    void SyncScore(const std::string& name) override;  // reports the one that is stored under the name
    // Keeps only the user's best.
    void InsertScore(const std::string& name, int64_t value, int32_t userId);
    void Awake_Achievements() override;
    void ShowNativeAchievementsUI() override;
    void ReportAchievement(const std::string& name, float percentComplete) override;

private:
    void OnAuthenticate(bool isAuthenticated);

    std::map<std::string, Leaderboard> m_leaderboards;
    std::map<std::string, std::string> m_leaderboardIds,
        m_achievementIds;    // of the service, by the game's names
    std::string m_authCode;  // the backend's proof of the sign-in; never logged
};

// Sign in with Apple. Who signed in stays so in later runs.
class AppleSignInProvider : public BaseSocialProvider {
public:
    explicit AppleSignInProvider(VantorSocial_New& social)
        : BaseSocialProvider(social, ESocialProvider::k_eApple) {}

    void Initialise() override;
    bool IsLoggedIn() const override;
    void LogIn() override;
    void Logout() override;
    std::string AccessToken() const override { return m_authToken; }

private:
    void SignIn();

    std::string m_authToken;  // the identity token; never logged
};

}  // namespace torvex::game
