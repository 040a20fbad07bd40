// Drives the car that has to be beaten, race by race: each start of the program takes the next race of a list and ends
// after it. ./play --headless --scene CarResolverLocalOpponents
//
// The list is one race, or what an earlier start has left, or all races of a tier.
#pragma once

#include "core/local_settings.h"
#include "tools/test_races/car_resolver_run.h"

namespace torvex::game {

class CarResolverLocalOpponentsRunner : public Component {
    REGISTERED(CarResolverLocalOpponentsRunner)
public:
    NESTED_ENUM(State, int32_t, Initial, GlobalSetup, FindingIteration, IterationSetup, IterationRun, Done)
    static constexpr const char* kInputKey =
        "CloudResolverLocalRivalsInput";  // the races still to do after this one

    void OnCreate() override;
    void OnUpdate() override;

    // The ids of its bosses' races, then of double payout, easy money and the ladder.
    static std::vector<std::string> GetEventsForTier(CarClass carClass, int32_t tier);

private:
    void SetState(State state);
    void TakeNextRace();
    Routine Prepare();
    bool Validate();
    void Setup();
    void Finish();

    // ---- set in the scene
    int32_t m_tier = 1;
    CarClass m_carClass = CarClass::Road;
    std::string m_raceEventId;  // then only this one
    int32_t m_time_scale = 1;

    State m_state = State::Initial;
    CarResolverRun m_run;
    Guid m_race_event_guid;  // the one that is driven
    std::vector<std::string> m_toProcess;
    LocalSettings m_settings;
};

// What a finish time is worth in performance points.
struct CarResolverPPCalculator {
    static constexpr float WorstRaceTime = 45, BestRaceTime = 20;  // seconds
    static constexpr float PPRange = 375,
                           PPBaseValue = 115;  // what lies between them, and what the worst gets

    static constexpr float Calculate(float finishTime) {
        return (WorstRaceTime - finishTime) * (PPRange / (WorstRaceTime - BestRaceTime)) + PPBaseValue;
    }
};

}  // namespace torvex::game
