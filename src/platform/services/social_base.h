// What all social networks have in common. A network overrides what it offers; the rest throws NotImplementedError.
#pragma once

#include "core/signal.h"
#include "platform/services/social_app.h"
#include "platform/services/social_provider.h"

namespace torvex::game {

class VantorSocial_New;
struct SocialConfig;

ENUM(ESocialUserGender, int32_t, k_eUnknown, k_eFemale, k_eMale)
ENUM(EScoreFormatType, int32_t, k_eInteger, k_eFixedPoint1DP, k_eFixedPoint2DP, k_eFixedPoint3DP,
     k_eElapsedTimeMin, k_eElapsedTimeSec, k_eElapsedTimeHun, k_eMoneyWhole, k_eMoney2DP)
ENUM(EScoreSortOrder, int32_t, k_eLowToHigh, k_eHighToLow)

class BaseSocialProvider {
public:
    // Screens, the network and the list of all users share it. Before the first sign-in it is a placeholder.
    struct User : Record {
        ESocialProvider Provider = ESocialProvider::k_eNone;
        int32_t m_nVantorUserID = 0;  // counts from 1 over all networks
        std::string Name;
        std::string SocialID;  // of the network; empty for a placeholder
        Shared<Texture> ProfilePicture;
        // As far as the network tells.
        ESocialUserGender Gender = ESocialUserGender::k_eUnknown;
        std::string Locale, Birthday, Email;
        int32_t AgeRangeMin = 0, AgeRangeMax = 0;
    };
    enum class UserScope : uint8_t { Everybody, FriendsOnly };
    enum class TimeScope : uint8_t { Today, ThisWeek, AllTime };
    struct LeaderboardSettings {
        UserScope m_userScope = UserScope::FriendsOnly;
        TimeScope m_timeScope = TimeScope::AllTime;
        int32_t m_nFrom = 1, m_nTo = 1;  // places
        EScoreFormatType m_eScoreFormat = EScoreFormatType::k_eInteger;
        EScoreSortOrder m_eScoreOrder = EScoreSortOrder::k_eHighToLow;
    };
    struct Score {
        int64_t m_nValue = 0;
        int32_t m_nVantorUserID = 0;
    };
    struct Leaderboard {
        LeaderboardSettings m_settings;
        std::vector<Score> m_scores;  // the best first, one for each user
    };

    BaseSocialProvider(VantorSocial_New& social, ESocialProvider type);
    BaseSocialProvider(const BaseSocialProvider&) = delete;
    virtual ~BaseSocialProvider() = default;

    ESocialProvider GetProviderType() const { return m_type; }
    virtual void Initialise() {}

    // ---- the player
    virtual bool IsLoggedIn() const { return m_app->IsSignedIn(); }
    virtual void LogIn() = 0;
    virtual void Logout() = 0;
    virtual std::string AccessToken() const = 0;  // for the backend; empty when there is none
    const Shared<User>& GetUser() const { return m_user; }
    Signal<const Shared<User>&> ProfilePictureLoaded;

    // ---- leaderboards and achievements, by the game's names for them
    virtual void Awake_Leaderboards();
    virtual void ShowNativeLeaderboardUI(const std::string& name);  // an empty name: all leaderboards
    virtual void AddLeaderboard(const std::string& name, const LeaderboardSettings& settings);
    virtual const Leaderboard* GetLeaderboard(const std::string& name) const;
    virtual void ReportScore(const std::string& name, int64_t score);
    virtual void RequestScores(const std::string& name);  // an empty name: of all leaderboards
    virtual void SyncScore(const std::string& name);
    virtual void Awake_Achievements();
    virtual void ShowNativeAchievementsUI();
    virtual void ReportAchievement(const std::string& name, float percentComplete);
    virtual void ResetAllAchievements();
    virtual void SyncAchievement(const std::string& name);

protected:
    const SocialConfig& Config() const;
    void AddPlaceholderUser(const std::string& name);
    void UsePicture(const Shared<Texture>& picture);

    VantorSocial_New& m_social;
    Ref<SocialApp> m_app;
    Shared<User> m_user;

private:
    ESocialProvider m_type;
};

}  // namespace torvex::game
