// Cars of the game's catalogue in a small race on a test track.
#pragma once

#include "game/cars/car_controller.h"
#include "game/driving/track.h"
#include "game/race/race_controller.h"

namespace torvex::game {

constexpr int kSecond = 50;  // fixed steps

// Holds track and cars; the test itself lines them up and starts them.
class StagedRace : public RaceController {
    REGISTERED(StagedRace)
public:
    void OnStart() override {}
};

// Clears the scene and lays the track; the race on it has that many laps.
Ref<RaceController> NewRace(const TestTrack& track, int laps);
// The same on one of the game's own tracks.
Ref<RaceController> NewRace(const std::string& layout, int laps);
// On its wheels at the pose.
Ref<CarController> AddCar(const Shared<CarData>& car, float upgrades, const Pose& start,
                          CarController::ePlayerType playerType);
void StartRace();
void EndScene();

}  // namespace torvex::game
