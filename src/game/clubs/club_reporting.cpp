#include "game/clubs/club_reporting.h"

#include <filesystem>

#include "core/debug.h"
#include "core/files.h"
#include "game/clubs/club_manager.h"

namespace torvex::game {
namespace {

struct ClubReportSave {
    REGISTERED_VALUE(ClubReportSave)
    Guid ClubId;
    DateTime ReportDate;  // by the server's clock
};

struct ClubReportingSaveData : Record {
    REGISTERED(ClubReportingSaveData)
public:
    std::vector<ClubReportSave> ClubsReported;
};

DESCRIBE_VALUE(ClubReportSave) { KEYS("ClubId", ClubId, "ReportDate", ReportDate); }
DESCRIBE(ClubReportingSaveData, Record) { KEYS("ClubsReported", ClubsReported); }

}  // namespace

ClubManagerReporting::ClubManagerReporting(const std::string& saveDataFolder)
    : m_saveDataFile(saveDataFolder + kSaveDataFilePath) {
    const std::optional<std::string> text = ReadFile(m_saveDataFile);
    if (!text) return;
    try {
        if (const auto saved = ParseJson<ClubReportingSaveData>(*text))
            for (const ClubReportSave& report : saved->ClubsReported)
                m_clubsReported[report.ClubId] = report.ReportDate;
    } catch (const torvex::Error& error) {
        Debug::LogException(error, "while reading {0}; all clubs can be reported again", m_saveDataFile);
    }
}

bool ClubManagerReporting::CanReportClub(const Guid& clubId) const {
    const auto reported = m_clubsReported.find(clubId);
    return reported == m_clubsReported.end() ||
           Game::ServerUtcDateTime() >= reported->second.AddSeconds(kReportAgainTime);
}

void ClubManagerReporting::ReportClub(const Guid& clubId, ClubReportType reason) {
    Request(Api::ReportClub, {clubId, reason}).OnSuccess([](ClubReportResponse& response) {
        const bool isAccepted = response.result == 0;
        if (isAccepted) Game::ClubManager()->Reporting().AddClubReported(response.clubId);
        EventRouter::Route(ClubReportingEventCode::Club_Reported, isAccepted);
    });
}

void ClubManagerReporting::AddClubReported(const Guid& clubId) {
    m_clubsReported[clubId] = Game::ServerUtcDateTime();

    ClubReportingSaveData data;
    for (const auto& [id, time] : m_clubsReported) data.ClubsReported.push_back({id, time});
    if (!ReplaceFile(m_saveDataFile, ToJson(data)))
        Debug::LogError("{0} can't be written; after the next start this club can be reported again.",
                        m_saveDataFile);
}

void ClubManagerReporting::DestroyReportingSaveData() {
    std::error_code missing;
    std::filesystem::remove(m_saveDataFile, missing);
}

}  // namespace torvex::game
