// The race that runs: its track, its cars and its rules. Cars read them here and tell what happens to them.
#pragma once

#include "engine/physics/physics.h"
#include "game/data/races/race_event_data.h"
#include "game/tracks/track_data.h"

namespace torvex::game {

class CarController;

class RaceController : public EventSubscriber {
    REGISTERED(RaceController)
public:
    void OnCreate() override;
    void OnDestroy() override;

    static const Ref<RaceController>& Get() { return g_instance; }  // none outside races
    static bool Exists() { return static_cast<bool>(g_instance); }

    // Takes over what the track brings.
    void SetTrack(const TrackData& track);

    // ---- the track
    Ref<SplinePath> Spline;
    Ref<Collider> FinishLineCollider;
    float MaxFinishingDistance = 30;  // metres that the road goes on for finished cars
    Ref<game::RaceStartData> RaceStartData;
    Ref<game::TrackDriftZones> TrackDriftZones;
    Ref<game::TrackBrakingZones> TrackBrakingZones;
    Ref<game::TrackThrottleZones> TrackThrottleZones;
    Ref<game::TrackSpeedLimitZones> TrackSpeedLimitZones;
    std::vector<Ref<RaceBoostVolume>> TrackBoostVolumes;
    std::vector<Ref<RaceCheckpointVolume>> TrackCheckpointVolumes;
    bool IgnoreWrongWayCarReset = false, ResetCarOnSamePosition = false;
    bool ApplyCarSpecificSpeedLimit = false, CarHeadlightsOn = false, EnableFinishingSkidz = true;

    // ---- the race
    Shared<RaceEventData> RaceEvent;
    double RaceStartTime = 0;  // game time; 0 before the start
    Ref<CarController> PlayerCar;
    Ref<CarController> RivalAICar;  // whom the player has to beat; none in most races
    std::vector<Ref<CarController>> OpponentCars;

    int TotalLapCount() const { return RaceEvent ? RaceEvent->LapCount : 0; }
    float RaceTimeout() const { return RaceEvent ? RaceEvent->RaceTimeout : 0; }  // seconds
    bool InTimedRace() const { return RaceTimeout() > 0; }
    Shared<RaceEventWinCondition> RaceWinCondition() const {
        return RaceEvent ? RaceEvent->WinCondition : nullptr;
    }
    virtual bool PlayerSuperBoostModeActive() const { return false; }
    virtual bool IsAttemptingSuperBoostBossRace() const { return false; }

    // ---- asked and told by the display
    bool RaceWaitingForIntro = false;  // the player may clear it
    bool RaceWon = false, RaceRestarting = false;
    int RacePlayerFinishPosition = -1;  // from 1
    float RaceDuration = 0;             // seconds
    int GetPlayerRacePosition() const { return GetCarRacePosition(PlayerCar); }
    int GetCarRacePosition(const Ref<CarController>& car) const;  // from 1; -1 for a car that doesn't race
    void Restart();
    void Quit();
    virtual void PerformRaceExitSceneChange();

    // ---- told by the cars
    void OnCarEntersCollision(const Ref<CarController>& car, const Contact& collision);
    void OnPlayerCarEntersTrigger(const Ref<CarController>& car, const Ref<Collider>& collider);
    void OnCarFinishedRace(const Ref<CarController>& car);

private:
    static inline Ref<RaceController> g_instance;
};

}  // namespace torvex::game
