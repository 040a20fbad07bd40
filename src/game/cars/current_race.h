// The race that runs, as cars, cameras and live events see it: its track, its rules and its cars. They read it here and
// tell what happens to them; RaceController, in game/race, runs it.
#pragma once

#include "game/cars/race_outcome.h"
#include "game/player/race_event_payload.h"
#include "game/tracks/race_track.h"

namespace torvex::game {

struct CarSmashPointsTracking;

// In what a developers' race differs for cars, cameras and the track. It is set up before any car exists.
struct TestRaceRules {
    RaceEventType Kind = RaceEventType::None;  // that it stands for; real races have a payload that tells
    bool ComputerMayDrivePlayer = false;       // the player's car is heard and smokes whoever drives it
    bool AllStartAlike = false;                // no car gets a better start than another
    bool IsGhostTest = false;                  // computer drivers don't avoid each other
    bool TakesSeasonalTrack = false;           // dressed for the season, like live events
    bool ShowsStartFilm = false;
    bool SimulatesGhostOffset = false;  // that film shows the car as if a ghost stood beside it
};

class CurrentRace : public EventSubscriber, public RaceTrack, public RaceOutcome {
    REGISTERED(CurrentRace)
public:
    static const Ref<CurrentRace>& Get() { return g_race; }  // none outside races
    static bool Exists() { return static_cast<bool>(g_race); }

    // The race to run next, running, or just over; outlives the change of scene. Set before its scene loads.
    static const Shared<game::RaceEventPayload>& RaceEventPayload() { return g_payload; }
    static void SetRaceEventPayload(const Shared<game::RaceEventPayload>& payload);
    // The next track scene runs one race, so a real one takes back what developers have asked for.
    static inline void (*forgetTestRaces)() = nullptr;
    static RaceEventType KindOfRace();  // None outside races, and for most of the developers'
    static bool IsGhostTest() { return g_race && g_race->Test.IsGhostTest; }

    // Shows, one by one, what a game that has just booted into this scene has to say.
    static inline Routine (*showBootPopups)(std::string scene) = nullptr;

    // ---- its rules
    Shared<RaceEventData> RaceEvent;
    // The track's scene was started on its own, by a developer: no payload, no backend, no lessons.
    bool IsPlayingFromScene = false, IsTestRace = false;
    TestRaceRules Test;
    float PlayerThrottle = 1;  // the most that the player's car gets; less where he needs time to aim
    int TotalLapCount() const { return RaceEvent ? RaceEvent->LapCount : 0; }
    float RaceTimeout() const { return RaceEvent ? RaceEvent->RaceTimeout : 0; }  // seconds
    bool InTimedRace() const { return RaceTimeout() > 0; }
    bool IsSmashRace() const;
    bool IsTutorialOpen() const;  // the player has yet to learn how to race
    Shared<RaceEventWinCondition> RaceWinCondition() const {
        return RaceEvent ? RaceEvent->WinCondition : nullptr;
    }
    // Developers' races have their own answers.
    virtual bool PlayerSuperBoostModeActive() const;
    virtual bool IsAttemptingSuperBoostBossRace() const;

    // ---- its cars
    Ref<CarController> PlayerCar;
    std::vector<Guid> PlayerCarAugments;  // those that count in this race
    Ref<CarController> RivalAICar;        // whom the player has to beat; none in most races
    std::vector<Ref<CarController>> OpponentCars;
    const std::vector<Ref<CarController>>& RaceOpponents() const { return OpponentCars; }
    int RaceNumOpponents() const { return static_cast<int>(OpponentCars.size()); }

    // ---- its start, and what that waits for; a flag is cleared by whoever shows it
    bool RaceWaitingForPlayer = false, RaceWaitingForIntro = false, RaceWaitingForFTUE = false,
         RaceWaitingForSmashIntro = false, RaceWaitingForRaceStart = false;
    int RaceStartCountdown = 0;  // seconds left
    double RaceStartTime = 0;    // game time; 0 before
    float ElapsedTime() const { return static_cast<float>(Clock::Time() - RaceStartTime); }

    // ---- how the player does
    virtual int GetPlayerRacePosition() const = 0;  // from 1; -1 without a car
    int GetPlayerRaceLap() const;                   // from 0; -1 before the first
    double GetPlayerLapStartTime() const;
    std::span<const float> GetPlayerLapTime() const;
    const CarSmashPointsTracking* PlayerSmashTracking() const;  // none when nobody counts
    int GetPlayerSmashPoints() const;                           // -1 when nobody counts them
    Vector3 GetLastSmashPropPosition() const;
    Vector3 GetLastSmashPropVelocity() const;
    virtual bool HasAllSmashStars() const = 0;

    // ---- told by the cars
    virtual void OnCarEntersCollision(const Ref<CarController>& car, const Contact& collision) = 0;
    virtual void OnPlayerCarEntersTrigger(const Ref<CarController>& car, const Ref<Collider>& collider) = 0;
    virtual void OnCarFinishedRace(const Ref<CarController>& car) = 0;
    virtual void OnPlayerCarReset() = 0;

    // ---- how the player sees his car while he drives
    virtual bool IsSeenFromCar() const = 0;  // from its bonnet or grill
    virtual bool IsFilmedFromGrill() const = 0;

    void OnCreate() override;
    void OnDestroy() override;

private:
    static inline Ref<CurrentRace> g_race;
    static inline Shared<game::RaceEventPayload> g_payload;
};

}  // namespace torvex::game
