// Drives every race of the map in a car for which it counts as medium, and writes how close it was. A race's opponents
// are rated by that, so run it after LapTimes, build, and run it again: the second time it tells whether medium is close.
// ./play --headless --scene RaceTrials --into content/tables
#pragma once

#include "game/race/race_controller.h"

namespace torvex::game {

class RaceTrials : public Component {
    REGISTERED(RaceTrials)
public:
    void OnStart() override;

private:
    struct Trial {
        Shared<RaceEventData> race;
        Shared<CarData> car;
        float upgrades = 0;
        bool isMedium =
            false;  // no upgrades may make a race medium that is far too easy or too hard for the car
        float playerSeconds = 0, rivalSeconds = 0;  // 0 for who didn't arrive
    };

    static std::vector<Trial> Plan(const std::string& only);
    Routine DriveAll(std::string file);
    Routine Drive(size_t trial);
    void Report() const;

    std::vector<Trial> m_trials;
};

}  // namespace torvex::game
