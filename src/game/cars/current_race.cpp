#include "game/cars/current_race.h"

#include "game/cars/car_controller.h"
#include "game/player/ftue_manager.h"

namespace torvex::game {

DESCRIBE(CurrentRace, EventSubscriber) {}

void CurrentRace::OnCreate() {
    EventSubscriber::OnCreate();
    g_race = this;
}

void CurrentRace::OnDestroy() {
    EventSubscriber::OnDestroy();
    // Only the race that is still entered may clear the entry; if another has been created
    // meanwhile, that one stays.
    if (g_race == Ref<CurrentRace>(this)) g_race = nullptr;
}

// The payload is stored before the hook runs, so the hook already sees the new one. Null clears
// the payload and leaves the developers' races alone.
void CurrentRace::SetRaceEventPayload(const Shared<game::RaceEventPayload>& payload) {
    g_payload = payload;
    if (payload && forgetTestRaces) forgetTestRaces();
}

// A payload takes precedence over Test.Kind, even while a race exists.
RaceEventType CurrentRace::KindOfRace() {
    if (g_payload) return g_payload->RaceEventType();
    return g_race ? g_race->Test.Kind : RaceEventType::None;
}

// ---------------------------------------------------------------- its rules

bool CurrentRace::IsSmashRace() const {
    const Shared<RaceEventWinCondition> condition = RaceWinCondition();
    return condition && condition->Type == RaceEventWinConditionType::SmashPoints;
}

// Game::Exists is asked before the FTUE manager is fetched, so a scene running without the game
// answers false.
bool CurrentRace::IsTutorialOpen() const {
    return !IsTestRace && Game::Exists() &&
           !Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::FixerIntroduction);
}

bool CurrentRace::PlayerSuperBoostModeActive() const {
    return g_payload && g_payload->PlayerSuperBoostModeActive;
}
bool CurrentRace::IsAttemptingSuperBoostBossRace() const {
    return g_payload && g_payload->IsAttemptingSuperBoostBossRace();
}

// ---------------------------------------------------------------- how the player does

int CurrentRace::GetPlayerRaceLap() const { return PlayerCar ? PlayerCar->CurrentLap : -1; }
double CurrentRace::GetPlayerLapStartTime() const { return PlayerCar ? PlayerCar->LapStartTime : 0; }
// A view of the car's own list, not a copy: use it only while the car and that list last.
std::span<const float> CurrentRace::GetPlayerLapTime() const {
    return PlayerCar ? PlayerCar->LapTime : std::span<const float>();
}

// The pointer leads into the car's own tracking, so fetch it anew instead of keeping it.
const CarSmashPointsTracking* CurrentRace::PlayerSmashTracking() const {
    return PlayerCar && PlayerCar->SmashPointsTracking ? &*PlayerCar->SmashPointsTracking : nullptr;
}
int CurrentRace::GetPlayerSmashPoints() const {
    return PlayerSmashTracking() ? PlayerSmashTracking()->CurrentPoints : -1;
}
// A zero vector also stands for nobody counting; ask PlayerSmashTracking first where that matters.
Vector3 CurrentRace::GetLastSmashPropPosition() const {
    return PlayerSmashTracking() ? PlayerSmashTracking()->LastHitPosition : Vector3(0);
}
Vector3 CurrentRace::GetLastSmashPropVelocity() const {
    return PlayerSmashTracking() ? PlayerSmashTracking()->LastHitVelocity : Vector3(0);
}

// Null while the car has no record. The pointer leads into FinishingRecords, so don't hold it
// while that list changes.
const RaceOutcome::FinishingRecord* RaceOutcome::GetCarFinishingRecord(const Ref<CarController>& car) const {
    for (const FinishingRecord& record : FinishingRecords)
        if (record.CarController == car) return &record;
    return nullptr;
}

}  // namespace torvex::game
