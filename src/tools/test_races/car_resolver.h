// Measures a car on a track without a person, and ends the program. For one car, without upgrades and with all:
//   ./play --headless --scene CarResolver -car_id ID -scene BeachCoast_Day -track Tier1_1_CliffBeach -time_scale 1
// or for the car that has to be beaten in a race:
//   ./play --headless --scene CarResolver -race_event_id ID -time_scale 1
// More: -augment_id ID, -start_position_index N, -record_ghost_file True, -play_ghost_file True.
#pragma once

#include "tools/test_races/car_resolver_run.h"

namespace torvex::game {

class CarResolver : public Component {
    REGISTERED(CarResolver)
public:
    void OnCreate() override;

    // What the command line asks for. A word in front of a known name is skipped.
    void CollectParameters(const std::vector<std::string>& arguments);
    bool Validate();  // logs all that is wrong

private:
    Routine Initialise();
    void Setup();
    static void Quit();
    bool Take(const std::string& name, const std::string& value);  // false for an unknown name

    CarResolverRun m_run;
    Guid m_car_guid, m_augment_guid, m_race_event_guid;  // not valid where none is asked for
    int32_t m_override_start_position_index = -1;
    bool m_play_ghost_file = false, m_record_ghost_file = false;
    std::vector<std::string> m_unreadable;  // parameters whose value makes no sense
    Shared<CarData> m_car_data;
    Shared<UpgradeAugmentsData> m_augment_data;
};

}  // namespace torvex::game
