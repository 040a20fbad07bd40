// Reports of clubs with a bad name. Whoever has reported one can't do so again for two days; the device remembers it.
#pragma once

#include "game/data/api/clubs.h"

namespace torvex::game {

class ClubManagerReporting {
public:
    static constexpr double kReportAgainTime = 172800;  // seconds
    static constexpr const char* kSaveDataFilePath = "/clubReportingSaveData.dat";

    explicit ClubManagerReporting(const std::string& saveDataFolder);

    bool IsClubReported(const Guid& clubId) const { return m_clubsReported.contains(clubId); }
    bool CanReportClub(const Guid& clubId) const;
    // Routes Club_Reported with whether the report was accepted.
    void ReportClub(const Guid& clubId, ClubReportType reason);
    void AddClubReported(const Guid& clubId);
    void DestroyReportingSaveData();  // what is known stays known until the game ends

private:
    std::string m_saveDataFile;
    std::unordered_map<Guid, DateTime> m_clubsReported;  // when, by the server's clock
};

}  // namespace torvex::game
