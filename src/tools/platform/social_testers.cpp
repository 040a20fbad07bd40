/*
 * Exercises the social network named by m_network: account, leaderboards and achievements. Buttons
 * call the operations, which mostly pass CheckLogin first and then hand the request to
 * VantorSocial_New together with the provider's type. Logins and logouts answer through events,
 * filtered by provider, that update the user line. Progress is written to a coloured on-screen
 * console and to the platform's log, while account verdicts go to DebugMessaging through
 * SocialMessageCompiler. Operations that need a value share one text input.
 */
#include "tools/platform/social_testers.h"

#include "core/number_text.h"
#include "core/text.h"
#include "platform/device/vantor_core.h"
#include "tools/platform/test_app.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// "00:01:30.25" in hundredths of a second; days may stand in front. 0 for anything else.
int64_t ToHundredths(const std::string& text) {
    // "00:01:30.25" splits into "00", "01" and "30.25". That is 1 whole minute, so 6000, plus 3025
    // for the seconds: 9025.
    std::vector<std::string> parts = Split(text, ':');
    if (parts.size() != 3) return 0;
    int64_t days = 0;
    // The search covers the first part alone, so the point in the seconds is left in peace.
    // "1.02:00:00" gives 1 day and leaves "02" as the hours: 26 hours, 1560 minutes, 9360000
    // hundredths.
    if (const size_t dot = parts[0].find('.'); dot != std::string::npos) {
        days = TryParseNumber<int64_t>(parts[0].substr(0, dot)).value_or(0);
        parts[0].erase(0, dot + 1);
    }
    const auto hours = TryParseNumber<int>(parts[0]), minutes = TryParseNumber<int>(parts[1]);
    const auto seconds = TryParseNumber<double>(parts[2]);
    // The empty optionals are ruled out first, so the comparisons after them can dereference.
    // "24:00:00" and "00:60:00" are out of range and give 0.
    if (!hours || !minutes || !seconds || *hours > 23 || *minutes > 59 || *seconds >= 60) return 0;
    const int64_t wholeMinutes = (days * 24 + *hours) * 60 + *minutes;
    // The cast cuts off the fraction, and a product can land just under the whole number: 0.29 *
    // 100 is 28.999999999999996 in a double and would become 28. The small addition lifts it to
    // 29.
    return wholeMinutes * 6000 + static_cast<int64_t>(*seconds * 100 + 1e-6);
}

}  // namespace

DESCRIBE(SocialTester, Component) {
    FIELDS(m_network, m_input, m_userConsole, m_userInfoDisplayPrefab, m_console);
    OPERATIONS(Login, Logout, ShowNativeLeaderboardUI, AddLeaderboardInt, AddLeaderboardElapsed,
               RequestScoresAllLeaderboards, RequestScoresFromOneLeaderboard);
    OPERATIONS(ReportScoreInteger, ReportScoreElapsedTimeToHundredthOfSecond, RequestScores,
               ShowNativeAchievementUI, ReportAchievementCompleted, ReportAchievementPercentage);
    OPERATIONS(ResetAllAchievements, SyncAchievement, CleanConsole);
}

void SocialTester::OnCreate() {
    const Ref<VantorSocial_New> social = VantorSocial_New::Create();
    m_provider = social->GetProvider(m_network);
    // The handlers are added for an existing provider alone, which is why they can use m_provider
    // without a check.
    if (m_provider) {
        // For this run only: the game couldn't log in with it.
        if (!social->HasDeviceAccount(m_network))
            social->AppOf(m_network)->Account = {"tester", "no backend takes it", "Tester"};
        social->NetworkLogInSuccess.Add(this, &SocialTester::OnLogInSuccess);
        social->NetworkLogInFail.Add(this, &SocialTester::OnLogInFail);
        social->NetworkLogOut.Add(this, &SocialTester::OnLogOut);
    }
    // These boards are entered without a login, since AddLeaderboard doesn't ask for one. They go
    // in under their titles, with the integer format.
    if (m_network == ESocialProvider::k_eGooglePlayGameServices)
        for (const GooglePlayGamesLeaderboard& board : social->SocialConfig().m_GPGLeaderboardIds)
            AddLeaderboard(board.m_sTitle, EScoreFormatType::k_eInteger);
}

// Needs a provider. Callers reach it after CheckLogin has passed or from an event handler, and
// both imply one.
std::string SocialTester::ProviderName() const { return std::string(NameOf(m_provider->GetProviderType())); }

// ---------------------------------------------------------------- the account

void SocialTester::Login() {
    // The name comes from m_network because ProviderName would dereference the missing provider.
    if (!m_provider) return SocialMessageCompiler::NotImplementedProvider(std::string(NameOf(m_network)));
    // The outcome is not known here; OnLogInSuccess or OnLogInFail reports it.
    VantorSocial_New::Get()->LogIn(m_provider->GetProviderType());
}
void SocialTester::Logout() {
    if (CheckLogin()) VantorSocial_New::Get()->LogOut(m_provider->GetProviderType());
}

// The gate in front of the operations: it fails for a missing provider as well as for a logged-out
// one, with the same warning. Code after a passed check may use m_provider freely.
bool SocialTester::CheckLogin() {
    if (m_provider && m_provider->IsLoggedIn()) return true;
    ConsoleLog("You are not logged in, please login first", LogLevel::Warn);
    return false;
}

void SocialTester::OnLogInSuccess(ESocialProvider provider) {
    // The event carries the provider it is about, and another network's login must not change this
    // screen. The failure and logout handlers filter in the same way.
    if (provider != m_provider->GetProviderType()) return;
    UpdateUserDisplay();
    ConsoleLog(ProviderName() + " log in", LogLevel::Log);
    SocialMessageCompiler::LoginSuccess(ProviderName());
}

void SocialTester::OnLogInFail(ESocialProvider provider) {
    if (provider == m_provider->GetProviderType()) SocialMessageCompiler::LogInFailure(ProviderName());
}

void SocialTester::OnLogOut(ESocialProvider provider) {
    if (provider != m_provider->GetProviderType()) return;
    RemoveUserDisplay();
    ConsoleLog(ProviderName() + " log out", LogLevel::Log);
    SocialMessageCompiler::LogoutSuccess(ProviderName());
}

// Reuses the existing line, so logging in twice doesn't add a second one. Without m_userConsole
// there is no place for it and nothing is shown.
void SocialTester::UpdateUserDisplay() {
    if (!m_userConsole) return;
    if (!m_userInfoDisplay) m_userInfoDisplay = Instantiate(m_userInfoDisplayPrefab, m_userConsole);
    const Shared<BaseSocialProvider::User>& user = m_provider->GetUser();
    SetText(m_userInfoDisplay->FindInChildren<Label>(),
            Format("{0}\t\t{1}\t\t{2}\t\t{3}", ProviderName(), user->Name, user->SocialID,
                   m_provider->IsLoggedIn()));
}

void SocialTester::RemoveUserDisplay() {
    // The member is cleared in the same step as the line is destroyed. A second logout then does
    // nothing, and the next login makes a fresh line.
    if (m_userInfoDisplay) Destroy(std::exchange(m_userInfoDisplay, nullptr));
}

// ---------------------------------------------------------------- leaderboards

void SocialTester::ShowNativeLeaderboardUI() {
    if (CheckLogin()) VantorSocial_New::Get()->ShowNativeLeaderboardUI(m_provider->GetProviderType());
}

// Integer and elapsed-time boards differ in the format alone; scope, range and sorting from high
// to low are shared.
void SocialTester::AddLeaderboard(const std::string& name, EScoreFormatType format) {
    using Provider = BaseSocialProvider;
    VantorSocial_New::Get()->AddLeaderboard(m_provider->GetProviderType(), name,
                                            {Provider::UserScope::FriendsOnly, Provider::TimeScope::AllTime,
                                             0, 100, format, EScoreSortOrder::k_eHighToLow});
}

void SocialTester::AddLeaderboardInt() {
    if (!CheckLogin()) return;
    if (Input().empty())
        return ConsoleLog("[AddLeaderboardInt] Please input the leaderboard name.", LogLevel::Warn);
    AddLeaderboard(Input(), EScoreFormatType::k_eInteger);
}

void SocialTester::AddLeaderboardElapsed() {
    if (!CheckLogin()) return;
    if (Input().empty())
        return ConsoleLog("[AddLeaderboardElapsed] Please input the leaderboard name.", LogLevel::Warn);
    AddLeaderboard(Input(), EScoreFormatType::k_eElapsedTimeSec);
}

void SocialTester::RequestScoresAllLeaderboards() {
    if (CheckLogin()) VantorSocial_New::Get()->RequestScores(m_provider->GetProviderType());
}
// The input goes on as typed, without the test for empty text that the reporting operations make.
void SocialTester::RequestScoresFromOneLeaderboard() {
    if (CheckLogin()) VantorSocial_New::Get()->RequestScores(m_provider->GetProviderType(), Input());
}

void SocialTester::ReportScoreInteger() {
    if (!CheckLogin()) return;
    if (Input().empty()) {
        VantorCore::Log("Please enter a value");
        return ConsoleLog("[ReportScoreInteger] Please input an integer score", LogLevel::Warn);
    }
    const ESocialProvider type = m_provider->GetProviderType();
    // Text that doesn't parse counts as 0 and is still reported: "abc" sends a score of 0, and the
    // console line shows that 0.
    const int64_t score = TryParseNumber<int64_t>(Input()).value_or(0);
    const std::string& board =
        type == ESocialProvider::k_eGooglePlayGameServices ? m_gpgsIntLeaderboardID : m_intLeaderboardID;
    // The score is handed over before SyncScore is called for the same board, so the sync comes
    // with the new score already reported. The time report below keeps the same order.
    VantorSocial_New::Get()->ReportScore(type, board, score);
    VantorSocial_New::Get()->SyncScore(type, board);
    ConsoleLog(Format("[ReportScoreInteger] leaderboard: {0}, Score: {1}, provider: {2}", board, score,
                      ProviderName()),
               LogLevel::Log);
}

void SocialTester::ReportScoreElapsedTimeToHundredthOfSecond() {
    if (!CheckLogin()) return;
    if (Input().empty())
        return ConsoleLog(
            "[ReportScoreElapsedTimeToHundredthOfSecond] Please input your time in format 00:00:00.00",
            LogLevel::Warn);
    const ESocialProvider type = m_provider->GetProviderType();
    const std::string& board =
        type == ESocialProvider::k_eGooglePlayGameServices ? m_gpgsTimeLeaderboardID : m_elapsedLeaderboardID;
    // The typed "00:01:30.25" is reported as 9025. A malformed time is reported as 0, although the
    // log line below repeats the text as it was typed.
    VantorSocial_New::Get()->ReportScore(type, board, ToHundredths(Input()));
    VantorSocial_New::Get()->SyncScore(type, board);
    const std::string text =
        Format("[ReportScore] leaderboard: {0}, Time: {1}, provider: {2}", board, Input(), ProviderName());
    VantorCore::Log(text);
    ConsoleLog(text, LogLevel::Log);
}

void SocialTester::RequestScores() {
    if (!CheckLogin()) return;
    const ESocialProvider type = m_provider->GetProviderType();
    VantorSocial_New::Get()->RequestScores(type, m_intLeaderboardID);
    // The board is read straight after the request, so the lines show the scores it holds at that
    // moment. A null pointer means that no such board is known.
    const auto* const board = VantorSocial_New::Get()->GetLeaderboard(type, m_intLeaderboardID);
    if (!board) {
        ConsoleLog(
            Format("Leaderboard [{0}] not exist, add some debug testing under\n\n", m_intLeaderboardID),
            LogLevel::Log);
        for (int i = 0; i < 4; ++i) ConsoleLog(Format("Tester{0}\t\tScore{0}\n", i), LogLevel::Log);
        return;
    }
    // Each text brings its own line break and ConsoleLog adds another, which leaves an empty line
    // between scores.
    for (const BaseSocialProvider::Score& score : board->m_scores)
        ConsoleLog(Format("{0}\t\t{1}\n", score.m_nVantorUserID, score.m_nValue), LogLevel::Log);
}

// ---------------------------------------------------------------- achievements

void SocialTester::ShowNativeAchievementUI() {
    if (!CheckLogin()) return;
    VantorSocial_New::Get()->ShowNativeAchievementUI(m_provider->GetProviderType());
    ConsoleLog("[ShowNativeAchievementUI] Show Achievements, provider: " + ProviderName(), LogLevel::Log);
}

// Takes the whole input as the achievement's id, spaces included, and reports it at 100 percent.
void SocialTester::ReportAchievementCompleted() {
    if (!CheckLogin()) return;
    if (Input().empty())
        return ConsoleLog("[ReportAchievementCompleted] Please input the achievement ID, or use \"test\"",
                          LogLevel::Warn);
    VantorSocial_New::Get()->ReportAchievement(m_provider->GetProviderType(), Input(), 100);
    ConsoleLog(Format("[ReportAchievementCompleted] achievement: {0}, percentage: 100, provider: {1}",
                      Input(), ProviderName()),
               LogLevel::Log);
}

void SocialTester::ReportAchievementPercentage() {
    if (!CheckLogin()) return;
    if (Input().empty())
        return ConsoleLog(
            "[ReportAchievementPercentage] Input required, format: [Achievement ID] [Progress rate]",
            LogLevel::Warn);
    // "first_win 50" gives the id "first_win" and a progress of 50. Further words are ignored, and
    // an id can't contain a space here.
    const std::vector<std::string> parts = Split(Input(), ' ');
    if (parts.size() < 2) {
        // The error is built first so that its text can be logged before it is thrown. The throw
        // leaves this operation, so the caller has to deal with it; nothing has been reported by
        // then.
        const RangeError error("There is no progress rate in " + Input());
        VantorCore::Log(error.what());
        ConsoleLog(
            "[ReportAchievementPercentage] Please check the format, format: [Achievement ID] "
            "[Progress rate]",
            LogLevel::Error);
        throw error;
    }
    // A rate that isn't a number is reported as 0: "first_win half" sends 0 for first_win.
    const float percentage = TryParseNumber<float>(parts[1]).value_or(0);
    VantorSocial_New::Get()->ReportAchievement(m_provider->GetProviderType(), parts[0], percentage);
    ConsoleLog(Format("[ReportAchievementPercentage] achievement: {0}, percentage: {1}, provider: {2}",
                      parts[0], percentage, ProviderName()),
               LogLevel::Log);
}

void SocialTester::ResetAllAchievements() {
    if (!CheckLogin()) return;
    // The request names k_eAll and not this screen's provider, although the login check covers
    // just the latter. SyncAchievement does the same.
    VantorSocial_New::Get()->ResetAllAchievements(ESocialProvider::k_eAll);
    ConsoleLog("[ResetAllAchievements] All Achievements have been reset", LogLevel::Log);
}

void SocialTester::SyncAchievement() {
    if (CheckLogin()) VantorSocial_New::Get()->SyncAchievement(ESocialProvider::k_eAll, Input());
}

// ---------------------------------------------------------------- the console

void SocialTester::ConsoleLog(const std::string& log, LogLevel level) {
    const char* colour = "#ffffffff";
    if (level == LogLevel::Log) {
        VantorCore::DebugLog(log);
    } else if (level == LogLevel::Error) {
        colour = "#ff0000ff";
        VantorCore::LogError(log);
    } else {
        colour = "#ffff00ff";
        VantorCore::LogWarning(log);
    }
    if (m_console)
        m_console->SetText(Format("{0}<color={1}>{2}</color>\n", m_console->GetText(), colour, log));
}

void SocialTester::CleanConsole() { SetText(m_console, ""); }

// ---------------------------------------------------------------- verdicts

namespace {

// The texts passed in begin with a line break, which puts them under the provider's name.
void TellOf(const std::string& provider, const std::string& text, DebugMessaging::TestResult result) {
    DebugMessaging::Log("\nProvider: " + provider + text, result);
}

}  // namespace

// The verdict asks for action instead of passing, because the tester has to compare the shown data
// by eye. LogoutSuccess does so for the same reason.
void SocialMessageCompiler::LoginSuccess(const std::string& provider) {
    TellOf(provider,
           "\nUser has successfully logged into the selected provider, please verify tokens found in the "
           "field shown are correct",
           DebugMessaging::TestResult::RequiresAction);
}
void SocialMessageCompiler::LogInFailure(const std::string& provider) {
    TellOf(provider,
           "\nUser has failed to log into the selected provider. Please verify that only an integrated "
           "provider has been selected and try again",
           DebugMessaging::TestResult::Fail);
}
void SocialMessageCompiler::LogoutSuccess(const std::string& provider) {
    TellOf(provider,
           "\nUser has successfully logged out, please verify social token in the list is no longer visible",
           DebugMessaging::TestResult::RequiresAction);
}
// Login sends the name of the configured network here when there is no provider object to ask.
void SocialMessageCompiler::NotImplementedProvider(const std::string& provider) {
    TellOf(provider, "\nProvider does not exist or has not been implemented",
           DebugMessaging::TestResult::Fail);
}

}  // namespace torvex::game
