/*
 * Reads all recordings of a folder once, in the constructor, and keeps them by track and tier. The
 * lookups hand out references and pointers into that map, which nothing changes afterwards, so
 * they stay valid as long as the object lives.
 */
#include "backend/recorded_drives.h"

#include <filesystem>
#include <numeric>

#include "backend/rules/schedule.h"
#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "game/data/cars/car_rules.h"
#include "game/data/ghosts/ghost.h"

namespace torvex::backend {

using namespace game;

RecordedDrives::RecordedDrives(const std::string& folder) {
    std::error_code missing;  // a game without recordings has computer drivers
    std::vector<std::string> files;
    for (const auto& file : std::filesystem::directory_iterator(folder, missing))
        files.push_back(file.path().filename());
    // A directory is listed in no certain order. Sorting gives the drives of a course the same
    // order in every run, on which ties in Nearest depend. It sorts as text, so number 10 comes
    // before 2.
    std::ranges::sort(files);
    for (const std::string& file : files) {
        const std::vector<std::string> name = Split(file, '.');  // track, tier, number, "dat"
        auto bytes = ReadFile(folder + "/" + file);
        const Shared<Ghost> ghost = bytes ? Ghost::DeserialiseFromBinary(*bytes) : nullptr;
        const Shared<CarData> car = ghost ? CarDatabase::GetByGUID(ghost->CarID) : nullptr;
        // Each step above passes a null on, so this one check catches an unreadable file, a broken
        // ghost and an unknown car. The four parts also mean that a track's name can't contain a
        // dot.
        if (!car || name.size() != 4) {
            LogWarning(folder + "/" + file + " is no recorded drive of a car that exists. It is left out.");
            continue;
        }
        const auto& levels = ghost->UpgradeLevels;
        // The levels of all upgrades are added up: 2, 3 and 1 count as 6.
        const auto pp = static_cast<float>(
            CarRules::CalculateUpgradedPP(car, std::accumulate(levels.begin(), levels.end(), 0)));
        // The id is made from the file name without its ending, so it depends on the name and not
        // on the contents.
        m_drives[{name[0], std::atoi(name[1].c_str())}].push_back({IdOf(file.substr(0, file.rfind('.')), {}),
                                                                   ghost->CarID, pp, ghost->RaceDuration,
                                                                   *std::move(bytes)});
    }
}

const std::vector<RecordedDrive>& RecordedDrives::Of(const std::string& track, int32_t tier) const {
    static const std::vector<RecordedDrive> kNone;
    const auto drives = m_drives.find({track, tier});
    return drives == m_drives.end() ? kNone : drives->second;
}

const RecordedDrive* RecordedDrives::Nearest(const std::string& track, int32_t tier, float pp,
                                             std::span<const Guid> taken) const {
    const RecordedDrive* nearest = nullptr;
    // On a tie the earlier drive stays. For a power of 300 among 280, 310 and 320 it is 310, and
    // once that is taken, 280.
    for (const RecordedDrive& drive : Of(track, tier))
        if (std::ranges::find(taken, drive.id) == taken.end() &&
            (!nearest || std::abs(drive.pp - pp) < std::abs(nearest->pp - pp)))
            nearest = &drive;
    return nearest;
}

const RecordedDrive* RecordedDrives::Find(const Guid& id) const {
    for (const auto& [course, drives] : m_drives)
        for (const RecordedDrive& drive : drives)
            if (drive.id == id) return &drive;
    return nullptr;
}

}  // namespace torvex::backend
