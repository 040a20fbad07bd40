/*
 * Remembers which clubs and players were reported and when, so that the same one isn't reported
 * again too soon. The constructor fills two maps from a file; an accepted report goes through
 * Remember, which updates one map and writes both back. CanReport compares the stored date with
 * the server's clock, and ReportClub and ReportPlayer leave that check to their callers.
 */
#include "game/clubs/club_reporting.h"

#include <filesystem>

#include "core/debug.h"
#include "core/files.h"
#include "game/clubs/club_manager.h"

namespace torvex::game {
namespace {

// The dates are by the server's clock.
struct ClubReportSave {
    REGISTERED_VALUE(ClubReportSave)
    Guid ClubId;
    DateTime ReportDate;
};
struct PlayerReportSave {
    REGISTERED_VALUE(PlayerReportSave)
    Guid PlayerId;
    DateTime ReportDate;
};

struct ClubReportingSaveData : Record {
    REGISTERED(ClubReportingSaveData)
public:
    std::vector<ClubReportSave> ClubsReported;
    std::vector<PlayerReportSave> PlayersReported;
};

// The quoted names are the keys in the saved file; changing one would lose reports already saved.
DESCRIBE_VALUE(ClubReportSave) { KEYS("ClubId", ClubId, "ReportDate", ReportDate); }
DESCRIBE_VALUE(PlayerReportSave) { KEYS("PlayerId", PlayerId, "ReportDate", ReportDate); }
DESCRIBE(ClubReportingSaveData, Record) {
    KEYS("ClubsReported", ClubsReported, "PlayersReported", PlayersReported);
}

}  // namespace

ClubManagerReporting::ClubManagerReporting(const std::string& saveDataFolder)
    : m_saveDataFile(saveDataFolder + kSaveDataFilePath) {
    const std::optional<std::string> text = ReadFile(m_saveDataFile);
    if (!text) return;
    // Parsing ends before the maps are touched, so a damaged file leaves them empty rather than
    // half filled.
    try {
        const auto saved = ParseJson<ClubReportingSaveData>(*text);
        if (!saved) return;
        for (const auto& [id, date] : saved->ClubsReported) m_clubsReported[id] = date;
        for (const auto& [id, date] : saved->PlayersReported) m_playersReported[id] = date;
    } catch (const torvex::Error& error) {
        Debug::LogException(error, "while reading {0}; everybody can be reported again", m_saveDataFile);
    }
}

// With 172800 seconds, a report from Monday noon blocks the next until Wednesday noon, when the
// answer turns true again. The old entry stays in the map.
bool ClubManagerReporting::CanReport(const Reports& reports, const Guid& id) {
    const auto reported = reports.find(id);
    return reported == reports.end() ||
           Game::ServerUtcDateTime() >= reported->second.AddSeconds(kReportAgainTime);
}

// Only an accepted report is remembered, and before the event, so listeners already find
// CanReportClub false. The manager is looked up when the answer comes, so the callback holds no
// pointer to this object.
void ClubManagerReporting::ReportClub(const Guid& clubId, ClubReportType reason) {
    Request(Api::ReportClub, {clubId, reason}).OnSuccess([](ClubReportResponse& response) {
        const bool isAccepted = response.result == 0;
        if (isAccepted) Game::ClubManager()->Reporting().AddClubReported(response.clubId);
        EventRouter::Route(ClubReportingEventCode::Club_Reported, isAccepted);
    });
}

void ClubManagerReporting::ReportPlayer(const Guid& playerId, PlayerReportType reason) {
    Request(Api::ReportPlayer, {playerId, reason}).OnSuccess([](PlayerReportResponse& response) {
        const bool isAccepted = response.result == 0;
        if (isAccepted) Game::ClubManager()->Reporting().AddPlayerReported(response.playerId);
        EventRouter::Route(ClubReportingEventCode::Player_Reported, isAccepted);
    });
}

// Expects one of the two member maps, as only those are written.
void ClubManagerReporting::Remember(Reports& reports, const Guid& id) {
    reports[id] = Game::ServerUtcDateTime();

    ClubReportingSaveData data;
    for (const auto& [club, date] : m_clubsReported) data.ClubsReported.push_back({club, date});
    for (const auto& [player, date] : m_playersReported) data.PlayersReported.push_back({player, date});
    if (!ReplaceFile(m_saveDataFile, ToJson(data)))
        Debug::LogError("{0} can't be written; after the next start the same can be reported again.",
                        m_saveDataFile);
}

// The error code keeps a missing file from throwing. The maps stay, so the next accepted report
// writes their entries out again.
void ClubManagerReporting::DestroyReportingSaveData() {
    std::error_code missing;
    std::filesystem::remove(m_saveDataFile, missing);
}

}  // namespace torvex::game
