// Drives every car alone over every track of its classes, stock, half and fully upgraded, and writes the times. The
// difficulties of races follow from them, so run it after a change of cars, tracks or driving:
// ./play --headless --scene LapTimes
// With --only NAME it drives the tracks or cars whose name holds that, and keeps the other rows.
#pragma once

#include <set>

#include "game/race/race_controller.h"

namespace torvex::game {

class LapTimes : public Component {
    REGISTERED(LapTimes)
public:
    void OnStart() override;

private:
    static constexpr std::array<float, 3> kUpgrades{0, 0.5f, 1};
    struct Entry {
        Shared<CarData> model;
        std::array<float, kUpgrades.size()> seconds{};  // 0 for a car that didn't arrive
    };

    static std::vector<Entry> EntriesOf(const std::set<CarClass>& classes);
    Routine DriveAll(std::string file);
    Routine Drive(std::string track, size_t upgrades);

    std::vector<Entry> m_entries;  // of the track that is being driven
};

}  // namespace torvex::game
