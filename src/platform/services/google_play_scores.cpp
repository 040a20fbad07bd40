// Leaderboards and achievements of Google Play Games. The game names them; the settings tell the service's ids.
#include <charconv>

#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/social.h"

namespace torvex::game {
namespace {

void Log(const std::string& text) { VantorCore::Log("VantorSocial[GPGS] - " + text); }

// Names and ids of the entries that have both. The first one of a name counts.
template <class Entry>
std::map<std::string, std::string> MapIds(const std::vector<Entry>& entries, const std::string& kind) {
    std::map<std::string, std::string> ids;
    for (const Entry& entry : entries) {
        if (entry.m_sTitle.empty() || entry.m_nUniqueId.empty())
            Log("Could not add a google play games " + kind +
                " because either the title or unique ID are empty/null.");
        else if (!ids.emplace(entry.m_sTitle, entry.m_nUniqueId).second)
            Log("Could not add a google play games " + kind +
                " because there is already one with the same key in the " + kind + "s map.");
    }
    return ids;
}

// The service takes whole units, and times in milliseconds.
int64_t InUnitsOfTheService(int64_t score, EScoreFormatType format) {
    // The divisions drop the fraction: 1234 with two decimal places becomes 12. Times grow
    // instead: 2 minutes become 120000, and 150 hundredths of a second become 1500.
    switch (format) {
        case EScoreFormatType::k_eFixedPoint1DP: return score / 10;
        case EScoreFormatType::k_eFixedPoint2DP: return score / 100;
        case EScoreFormatType::k_eFixedPoint3DP: return score / 1000;
        case EScoreFormatType::k_eElapsedTimeMin: return score * 60'000;
        case EScoreFormatType::k_eElapsedTimeSec: return score * 1000;
        case EScoreFormatType::k_eElapsedTimeHun: return score * 10;
        default: return score;
    }
}

// None for -1, too.
std::optional<int64_t> StoredScore(const std::string& leaderboard) {
    const std::string text = VantorPlayerPrefs::GetString(leaderboard);
    int64_t score = -1;
    // Reading stops at the first character that isn't part of the number, so the end is compared
    // too: "120" is a score, "120x" is not. An empty text or a number too large for 64 bits gives
    // an error and so no score.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), score);
    const bool isWhole = error == std::errc() && end == text.data() + text.size();
    return isWhole && score != -1 ? std::optional(score) : std::nullopt;
}

}  // namespace

// ---------------------------------------------------------------- leaderboards

void GPGSProvider::Awake_Leaderboards() {
    // The boards are emptied first, because AddLeaderboard leaves a known name as it is and would
    // otherwise keep the old settings.
    m_leaderboards.clear();
    m_leaderboardIds = MapIds(Config().m_GPGLeaderboardIds, "leaderboard");
    // Only titles that got an id are added. When a title comes twice, the second call of
    // AddLeaderboard changes nothing.
    for (const GooglePlayGamesLeaderboard& entry : Config().m_GPGLeaderboardIds)
        if (m_leaderboardIds.contains(entry.m_sTitle))
            AddLeaderboard(entry.m_sTitle, {.m_eScoreFormat = entry.scoreFormatType});
}

void GPGSProvider::AddLeaderboard(const std::string& name, const LeaderboardSettings& settings) {
    if (name.empty())
        return VantorCore::LogWarning("VantorSocial.AddLeaderboard: leaderboard has a null or empty name!");
    // The stored score is synchronised only when the board is new, so adding a name again neither
    // changes its settings nor reports its score once more.
    if (m_leaderboards.emplace(name, Leaderboard{settings, {}}).second) SyncScore(name);
}

const BaseSocialProvider::Leaderboard* GPGSProvider::GetLeaderboard(const std::string& name) const {
    const auto known = m_leaderboards.find(name);
    // The pointer leads into m_leaderboards and must not be kept beyond Awake_Leaderboards, which
    // clears them. An unknown name gives null.
    return known == m_leaderboards.end() ? nullptr : &known->second;
}

void GPGSProvider::SyncScore(const std::string& name) {
    // The score is stored under the name of the leaderboard. An unknown board or a missing score
    // ends the work here.
    const auto score = GetLeaderboard(name) ? StoredScore(name) : std::nullopt;
    if (!score) return;
    // The local list takes the score even while nobody is logged in; ReportScore then does
    // nothing.
    InsertScore(name, *score, m_user->m_nVantorUserID);
    ReportScore(name, *score);
}

// Keeps the scores of a board sorted with the best first, and one entry for each user. With high
// to low and 90, 70, 50, a new 80 from the user who had 50 removes the 50 and goes in front of the
// 70, which gives 90, 80, 70. An unknown board is ignored.
void GPGSProvider::InsertScore(const std::string& name, int64_t value, int32_t userId) {
    const auto known = m_leaderboards.find(name);
    if (known == m_leaderboards.end()) return;
    auto& [settings, scores] = known->second;
    // The comparison is strict, so an equal score goes behind those that were there before.
    const auto isBetterThan = [&](const Score& other) {
        return settings.m_eScoreOrder == EScoreSortOrder::k_eHighToLow ? value > other.m_nValue
                                                                       : value < other.m_nValue;
    };
    if (const auto own = std::ranges::find(scores, userId, &Score::m_nVantorUserID); own != scores.end()) {
        // A result that is equal or worse leaves the user's entry and its rank alone.
        if (!isBetterThan(*own)) return;
        scores.erase(own);
    }
    scores.insert(std::ranges::find_if(scores, isBetterThan), {value, userId});
}

void GPGSProvider::ReportScore(const std::string& name, int64_t score) {
    // Without a login the score is dropped without a word; nothing here queues it for later.
    if (!IsLoggedIn()) return;
    const auto id = m_leaderboardIds.find(name);
    const Leaderboard* leaderboard = GetLeaderboard(name);
    // Both are needed: the id to address the service, the board for its format. A board that was
    // added by AddLeaderboard alone may have no id in the settings.
    if (id == m_leaderboardIds.end() || !leaderboard) return Log("Unable to find leaderboard " + name);
    // Converted only on the way out, so the local list stays in the game's own units.
    const int64_t converted = InUnitsOfTheService(score, leaderboard->m_settings.m_eScoreFormat);
    m_app->Scores[id->second] = converted;
    Log(Format("Report Score {0} to {1}", converted, id->second));
}

// ---------------------------------------------------------------- achievements

void GPGSProvider::Awake_Achievements() {
    m_achievementIds = MapIds(Config().m_GPGAchievementIds, "achievement");
}

void GPGSProvider::ReportAchievement(const std::string& name, float percentComplete) {
    // As with scores, a report without a login is dropped and not logged.
    if (!IsLoggedIn()) return;
    const auto id = m_achievementIds.find(name);
    if (id == m_achievementIds.end()) return Log("Unable to find achievement " + name);
    m_app->Achievements[id->second] = percentComplete;
}

// ---------------------------------------------------------------- the service's own screens

void GPGSProvider::ShowNativeLeaderboardUI(const std::string& name) {
    // The name is appended only if there is one, so a call for all boards logs the plain sentence.
    Log("this device has no screen for leaderboards" + (name.empty() ? "" : ": " + name));
}

void GPGSProvider::ShowNativeAchievementsUI() { Log("this device has no screen for achievements"); }

}  // namespace torvex::game
