// The race that runs: its track, its cars, its rules, and what the backend makes of it. Cars read them here and tell
// what happens to them.
//
// Start at Race (race_routine.cpp): it tells a race from the grid to the result. Before it, OnStart sets the race up.
#pragma once

#include "core/json.h"
#include "engine/physics/physics.h"
#include "game/data/wire/race_responses.h"
#include "game/race/race_event_payload.h"
#include "game/tracks/track_data.h"

namespace torvex::game {

class CarController;
class CarInputs;

class RaceController : public EventSubscriber {
    REGISTERED(RaceController)
public:
    // ---- seconds between the finish and its report: the finish is still being filmed
    static constexpr float kDelayedEndRaceWithTokenDelay = 0.75f;
    static constexpr float kDelayedEndRaceWithoutTokenDelay = 2.5f;

    // How a car finished.
    struct FinishingRecord {
        float Time = 0;  // seconds since the start
        Guid CarDataGUID;
        std::string CarVariantName;  // empty for the player's car
        Ref<game::CarController> CarController;
    };
    // What ranks a car.
    struct RacePositionData {
        int CarIndex = -1;  // place in OpponentCars; the player's car has the next one
        int Lap = 0;
        float RaceDistance = 0;       // metres
        float FinishTime = 0;         // seconds; 0 until it finishes
        float FinishPenetration = 0;  // metres over the line at that moment
        Ref<game::CarController> CarController;
    };

    static const Ref<RaceController>& Get() { return g_instance; }  // none outside races
    static bool Exists() { return static_cast<bool>(g_instance); }

    // ================ what outlives a race

    // The race to run next, running, or just over. Set before its scene loads.
    static const Shared<game::RaceEventPayload>& RaceEventPayload() { return g_payload; }
    static void SetRaceEventPayload(const Shared<game::RaceEventPayload>& payload);

    // The backend opens and closes every race that counts. Each question clears the first flag and sets the second
    // while it waits; who asks looks at them.
    static inline bool ReceivedNetworkResponse = false, WaitingForNetworkResponse = false;
    static bool NetworkRaceStart(const Shared<game::RaceEventPayload>& payload);  // false without a race
    static bool NetworkRaceRetry(const Shared<RaceEventData>& raceEvent);

    // ================ the track

    // Takes over what the track brings.
    void SetTrack(const TrackData& track);

    Ref<SplinePath> Spline;
    Ref<Node> RacingLine;
    Ref<Collider> FinishLineCollider;
    float MaxFinishingDistance = 30;  // metres that the road goes on for finished cars
    Ref<game::RaceStartData> RaceStartData;
    Ref<game::TrackDriftZones> TrackDriftZones;
    Ref<game::TrackBrakingZones> TrackBrakingZones;
    Ref<game::TrackThrottleZones> TrackThrottleZones;
    Ref<game::TrackSpeedLimitZones> TrackSpeedLimitZones;
    std::vector<Ref<RaceBoostVolume>> TrackBoostVolumes;
    std::vector<Ref<RaceCheckpointVolume>> TrackCheckpointVolumes;  // none in races: waypoints judge a lap
    bool IgnoreWrongWayCarReset = false, ResetCarOnSamePosition = false;
    bool ApplyCarSpecificSpeedLimit = false, CarHeadlightsOn = false, EnableFinishingSkidz = true;
    std::string DefaultRaceEventName;
    int32_t DefaultLapCount = 0;

    // ================ the race

    Shared<RaceEventData> RaceEvent;
    Guid RaceEventGUID() const { return RaceEvent ? RaceEvent->ID : Guid(); }
    int TotalLapCount() const { return RaceEvent ? RaceEvent->LapCount : 0; }
    float RaceTimeout() const { return RaceEvent ? RaceEvent->RaceTimeout : 0; }  // seconds
    bool InTimedRace() const { return RaceTimeout() > 0; }
    Shared<RaceEventWinCondition> RaceWinCondition() const {
        return RaceEvent ? RaceEvent->WinCondition : nullptr;
    }

    Ref<CarController> PlayerCar;
    Ref<CarController> RivalAICar;  // whom the player has to beat; none in most races
    std::vector<Ref<CarController>> OpponentCars;
    int RaceNumOpponents() const { return static_cast<int>(OpponentCars.size()); }

    // ---- what the start waits for; cleared by whoever shows it
    bool RaceWaitingForIntro = false, RaceWaitingForRaceStart = false;
    int RaceStartCountdown = 0;  // seconds left

    // ---- timing and result
    double RaceStartTime = 0, RaceEndTime = 0;  // game time; 0 before
    float RaceDuration = 0;                     // seconds
    int RacePlayerFinishPosition = -1,
        RaceRivalFinishPosition = -1;  // from 1; -1 before, and without a rival
    bool RaceWon = false, RaceTimedOut = false, RaceRestarting = false;
    int Restarts = 0;
    float RaceTopSpeedMPH = 0;
    std::vector<FinishingRecord> FinishingRecords;  // in the order of the finish

    // ---- questions of the race display
    const std::vector<RacePositionData>& RacePositions() const {
        return m_racePositionData;
    }                                                             // first to last
    int GetCarRacePosition(const Ref<CarController>& car) const;  // from 1; -1 for a car that doesn't race
    int GetPlayerRacePosition() const { return GetCarRacePosition(PlayerCar); }
    const FinishingRecord* GetCarFinishingRecord(const Ref<CarController>& car) const;

    void StartRacePositionData();  // once the cars exist
    void UpdateRacePositionData();

    // ---- wishes of the player
    void Restart();  // from the grid, with the same cars
    void Quit();

    // ---- told by the cars
    void OnCarEntersCollision(const Ref<CarController>& car, const Contact& collision);
    void OnPlayerCarEntersTrigger(const Ref<CarController>& car, const Ref<Collider>& collider);
    void OnCarFinishedRace(const Ref<CarController>& car);

    // ---- what developers' races do in another way
    virtual bool PlayerSuperBoostModeActive() const;
    virtual bool IsAttemptingSuperBoostBossRace() const;
    virtual void SetupRaceEvent();
    virtual void GatherCarData();
    virtual void CreateCars();
    virtual int GetRaceCountdownTime() const { return RaceCountdownTime; }
    virtual void PerformRaceEndedSceneChange();
    virtual void PerformRaceExitSceneChange();  // the player left before the end
    virtual void RaceStarted();
    virtual void RaceFinished(int playerPosition, int rivalPosition);

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;

protected:
    static inline int RaceCountdownTime = 4;

    struct Opponent {
        Shared<CarData> Data;
        std::string Variant;
        int VariantIndex = 0;  // in the race event's lists
    };
    Shared<CarData> PlayerCarData;
    std::string PlayerCarVariant;
    std::vector<Opponent> Opponents;

private:
    // ---- creation (race_cars.cpp)
    void GatherOpponentCarData();
    Ref<CarController> CreateAICar(const Opponent& opponent, int index);

    // ---- from the grid to the result (race_routine.cpp)
    Routine Race();
    Routine Countdown();
    bool IsPlayerRacing() const;

    // ---- who is where, and who wins (race_positions.cpp)
    float CalculateCarRaceDistance(const CarController& car) const;
    void CheckWinCondition(int playerPosition, int rivalPosition);

    // ---- the backend (race_requests.cpp)
    static void AskForRace(const std::string& endPoint, const JsonObject& body);
    static void ReceiveStartRaceResponse(IStartRaceResponse& response);
    void NetworkRaceEnd();
    static void ReceiveEndRaceResponseContent(const EndRaceResponse& response);
    static void ReceivePrizes(const Shared<Prizes>& prizes, const Shared<Refunds>& refunds);

    // ---- the way out (race_end.cpp)
    Routine DelayedEndRace();
    Routine DelayedEndRaceWithoutToken();

    std::vector<RacePositionData> m_racePositionData;

    static inline Ref<RaceController> g_instance;
    static inline Shared<game::RaceEventPayload> g_payload;
};

}  // namespace torvex::game
