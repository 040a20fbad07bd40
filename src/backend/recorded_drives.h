// The drives of computer drivers that come with the game. Simulated players race them until real ones have recorded some.
#pragma once

#include "core/guid.h"

namespace torvex::backend {

struct RecordedDrive {
    Guid id;
    Guid carId;
    float pp = 0;       // performance points, without augments
    float seconds = 0;  // to the finish
    std::string bytes;
};

class RecordedDrives {
public:
    // Computer drivers make no mistakes. To a person they are a match in a car with this share of his car's power.
    static constexpr float kMatchingPower = 0.9f;

    // Reads the files of a folder, "Tier1_1_CliffBeach.1.3.dat": track, tier, and a number. What can't be read is left out,
    // with a line in the log.
    explicit RecordedDrives(const std::string& folder);

    // On that track, in cars of that tier; the first is the slowest car.
    const std::vector<RecordedDrive>& Of(const std::string& track, int32_t tier) const;
    // The one on that track, in a car of that tier, which comes nearest to the power. None without a recording, or when
    // all are taken.
    const RecordedDrive* Nearest(const std::string& track, int32_t tier, float pp,
                                 std::span<const Guid> taken = {}) const;
    const RecordedDrive* Find(const Guid& id) const;

private:
    std::map<std::pair<std::string, int32_t>, std::vector<RecordedDrive>> m_drives;
};

}  // namespace torvex::backend
