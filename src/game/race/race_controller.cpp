#include "game/race/race_controller.h"

#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_ai.h"
#include "game/tracks/track_select.h"

namespace torvex::game {

DESCRIBE(RaceController, EventSubscriber) {}

void RaceController::SetRaceEventPayload(const Shared<game::RaceEventPayload>& payload) {
    g_payload = payload;
    if (const auto race = payload ? payload->RaceEvent() : nullptr) TrackSelect::TakeExistingLayout(*race);
}

void RaceController::OnCreate() {
    EventSubscriber::OnCreate();
    g_instance = this;
}

void RaceController::OnDestroy() {
    EventSubscriber::OnDestroy();
    if (g_instance == Ref<RaceController>(this)) g_instance = nullptr;
}

void RaceController::SetTrack(const TrackData& track) {
    Spline = track.Spline();
    RacingLine = track.RacingLine();
    FinishLineCollider = track.FinishLineCollider();
    MaxFinishingDistance = track.MaxFinishingDistance();
    RaceStartData = track.RaceStartData();
    TrackDriftZones = track.TrackDriftZones();
    TrackBrakingZones = track.TrackBrakingZones();
    TrackThrottleZones = track.TrackThrottleZones();
    TrackSpeedLimitZones = track.TrackSpeedLimitZones();
    TrackBoostVolumes = track.TrackBoostVolumes();
    IgnoreWrongWayCarReset = track.IgnoreWrongWayCarReset();
    ResetCarOnSamePosition = track.ResetCarOnSamePosition();
    ApplyCarSpecificSpeedLimit = track.ApplyCarSpecificSpeedLimit();
    CarHeadlightsOn = track.CarHeadlightsOn();
    EnableFinishingSkidz = track.EnableFinishingSkidz();
    DefaultRaceEventName = track.DefaultRaceEventName();
    DefaultLapCount = track.DefaultLapCount();
}

// ---------------------------------------------------------------- before the first frame

void RaceController::OnStart() {
    if (!Spline) {
        Debug::LogError(this, "No spline found for RaceController.");
        return PerformRaceExitSceneChange();
    }
    SetupRaceEvent();
    if (!RaceEvent) return PerformRaceExitSceneChange();

    GatherCarData();
    CreateCars();
    if (!PlayerCar) return PerformRaceExitSceneChange();

    StartRacePositionData();
    const Shared<RaceEventWinCondition> condition = RaceWinCondition();
    const bool isForPosition = condition && condition->Type == RaceEventWinConditionType::Position;
    if (isForPosition && condition->Param > 0 && condition->Param <= RaceNumOpponents())
        RivalAICar = OpponentCars[static_cast<size_t>(condition->Param) - 1];

    RaceStartCountdown = GetRaceCountdownTime();
    RaceWaitingForRaceStart = true;
    Restarts = 0;
    Start("Race", Race());
}

void RaceController::SetupRaceEvent() {
    if (g_payload) {
        RaceEvent = g_payload->RaceEvent();
        if (!RaceEvent) return Debug::LogError("RaceController:SetupRaceEvent - RaceEvent is null!");
        if (RaceEvent->LapCount == 0) RaceEvent->LapCount = DefaultLapCount;
    } else {
        RaceEvent = RaceEventsDatabase::GetRaceEventByName(DefaultRaceEventName).Clone();
        if (RaceEvent) RaceEvent->LapCount = DefaultLapCount;
    }
    RaceWaitingForIntro = true;
}

bool RaceController::PlayerSuperBoostModeActive() const {
    return g_payload && g_payload->PlayerSuperBoostModeActive;
}
bool RaceController::IsAttemptingSuperBoostBossRace() const {
    return g_payload && g_payload->IsAttemptingSuperBoostBossRace();
}

// ---------------------------------------------------------------- told by the cars

void RaceController::OnCarEntersCollision(const Ref<CarController>&, const Contact&) {}

void RaceController::OnPlayerCarEntersTrigger(const Ref<CarController>&, const Ref<Collider>& collider) {
    for (const Ref<CarController>& car : OpponentCars)
        if (const Ref<CarInputsAI> driver = car->Inputs.As<CarInputsAI>())
            driver->OnPlayerCarEntersTrigger(collider);
}

void RaceController::OnCarFinishedRace(const Ref<CarController>& car) {
    const bool isPlayer = car == PlayerCar;
    FinishingRecords.push_back({car->FinishTime, car->CarData->Guid, isPlayer ? "" : car->CarVariant(), car});
    if (isPlayer)
        RaceEndTime = Clock::Time();
    else
        EventRouter::Route(GameEventCode::Opponent_FinishedRace);
}

}  // namespace torvex::game
