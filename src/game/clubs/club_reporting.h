// Reports of clubs and players. Whoever has reported one can't do so again for two days; the device remembers it.
#pragma once

#include "game/data/api/clubs.h"

namespace torvex::game {

class ClubManagerReporting {
public:
    static constexpr double kReportAgainTime = 172800;  // seconds
    static constexpr const char* kSaveDataFilePath = "/clubReportingSaveData.dat";

    explicit ClubManagerReporting(const std::string& saveDataFolder);

    bool IsClubReported(const Guid& clubId) const { return m_clubsReported.contains(clubId); }
    bool CanReportClub(const Guid& clubId) const { return CanReport(m_clubsReported, clubId); }
    bool CanReportPlayer(const Guid& playerId) const { return CanReport(m_playersReported, playerId); }
    // They route Club_Reported and Player_Reported with whether the report was accepted.
    void ReportClub(const Guid& clubId, ClubReportType reason);
    void ReportPlayer(const Guid& playerId, PlayerReportType reason);
    void AddClubReported(const Guid& clubId) { Remember(m_clubsReported, clubId); }
    void AddPlayerReported(const Guid& playerId) { Remember(m_playersReported, playerId); }
    void DestroyReportingSaveData();  // what is known stays known until the game ends

private:
    using Reports = std::unordered_map<Guid, DateTime>;  // when, by the server's clock

    static bool CanReport(const Reports& reports, const Guid& id);
    void Remember(Reports& reports, const Guid& id);

    std::string m_saveDataFile;
    Reports m_clubsReported, m_playersReported;
};

}  // namespace torvex::game
