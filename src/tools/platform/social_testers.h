// The screens of the social networks: sign-in, leaderboards and achievements of one network each. Results go to a
// console on the screen.
#pragma once

#include "engine/uikit/input_field.h"
#include "engine/uikit/label.h"
#include "platform/services/social.h"

namespace torvex::game {

class SocialTester : public Component {
    REGISTERED(SocialTester)
public:
    enum class LogLevel : uint8_t { Log, Error, Warn };

    void OnCreate() override;

    // ---- the account
    void Login();
    void Logout();

    // ---- leaderboards
    void ShowNativeLeaderboardUI();
    void AddLeaderboardInt();
    void AddLeaderboardElapsed();
    void RequestScoresAllLeaderboards();
    void RequestScoresFromOneLeaderboard();
    void ReportScoreInteger();
    void ReportScoreElapsedTimeToHundredthOfSecond();
    void RequestScores();

    // ---- achievements
    void ShowNativeAchievementUI();
    void ReportAchievementCompleted();
    void ReportAchievementPercentage();
    void ResetAllAchievements();
    void SyncAchievement();

    void CleanConsole();

private:
    void AddLeaderboard(const std::string& name, EScoreFormatType format);
    void OnLogInSuccess(ESocialProvider provider);
    void OnLogInFail(ESocialProvider provider);
    void OnLogOut(ESocialProvider provider);
    void ConsoleLog(const std::string& log, LogLevel level);
    bool CheckLogin();
    std::string Input() const { return m_input->GetText(); }
    std::string ProviderName() const;
    void UpdateUserDisplay();
    void RemoveUserDisplay();

    ESocialProvider m_network = ESocialProvider::k_eNone;
    BaseSocialProvider* m_provider = nullptr;  // none for a network that this device doesn't know
    std::string m_intLeaderboardID = "testLeaderboard", m_gpgsIntLeaderboardID = "Test",
                m_gpgsTimeLeaderboardID = "TestTime", m_elapsedLeaderboardID = "elapsed1";
    Ref<InputField> m_input;
    Ref<Node> m_userConsole;
    std::string m_userInfoDisplayPrefab = "TesterUser";
    Ref<Node> m_userInfoDisplay;  // while somebody is signed in
    Ref<Label> m_console;
};

// Verdicts for the line of results.
struct SocialMessageCompiler {
    static void LoginSuccess(const std::string& provider);
    static void LogInFailure(const std::string& provider);
    static void LogoutSuccess(const std::string& provider);
    static void NotImplementedProvider(const std::string& provider);
};

}  // namespace torvex::game
