// Drives races as a person of middling skill does: with a thumb that comes a moment late, in the car that somebody has
// who gets there in the usual way. scripts/race_trials.py hands it the races, in several processes, and reads the results.
// ./play --headless --scene RaceTrials --trials FILE
#pragma once

#include "core/csv.h"
#include "game/race/race_controller.h"

namespace torvex::game {

// A row of the file: who drives which race in what, and, while it is being tuned, which field he meets.
struct RaceTrial {
    REGISTERED_VALUE(RaceTrial)
    std::string racename, modelname;
    float upgrades = 0;                                    // of the player's car, 0 to 1
    float opponentupgrademin = 0, opponentupgrademax = 0;  // as in the table of races
    float opponentgridspacing = 0;                         // metres
    int32_t seed = 0;                                      // of the opponents; 0 is the race's own
    float reactiontime = 0.3f, tolerance = 12;             // see Thumb
    bool boosts = true;
    // For a rung of a live ladder, on the track of a race: its opponents' models, and the place that wins.
    std::string opponents;  // "Halden_Coupe_1_Star;Tarn_Fellrunner_1_Star"; empty for the race's own
    int32_t place = 1, laps = 1;
};

class RaceTrials : public Component {
    REGISTERED(RaceTrials)
public:
    void OnStart() override;

private:
    Routine DriveAll(std::string file);
    Routine Drive(RaceTrial trial);

    std::string m_results;  // a row for each trial
};

}  // namespace torvex::game
