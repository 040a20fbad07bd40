// The push at the start, and the boost: one charge, spent at once and filled again on the next lap.
#include "game/cars/car_audio.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"

namespace torvex::game {

void CarController::RaceStarted() {
    IsAnimated = false;
    m_startlineWheelSpinTime = StartlineWheelSpinDelay;
    RaceState = eRaceState::Racing;
    LapStartTime = Clock::Time();
    StartGhost();

    const bool isPlayer =
        PlayerType == ePlayerType::Local || (CurrentRace::Exists() && CurrentRace::Get()->Test.AllStartAlike);
    RaceStartTorqueBoost = MotorTorque * (isPlayer ? Attributes->PlayerStartTorqueBoostMultiplier()
                                                   : Attributes->OpponentStartTorqueBoostMultiplier());
    RaceStartTorqueBoostTime = isPlayer ? Attributes->PlayerStartTorqueBoostDuration()
                                        : Attributes->OpponentStartTorqueBoostDuration();

    if (SuperBoostModeActive() && GlobalParams->TriggerSuperBoostAtStart && TotalBoostsAllowed() > 0) {
        if (GlobalParams->StartLineSuperBoostUsesDurationMultiplier)
            BoostDrainDuration =
                BoostDrainDurationUnmodified * GlobalParams->SuperBoostDrainDurationMultiplier;
        Boost = 1;
        ActivateBoost();
    }
    FinishedCount = 0;
}

// ---------------------------------------------------------------- super boost

bool CarController::PlayerSuperBoostModeActive() const {
    return CurrentRace::Exists() && CurrentRace::Get()->PlayerSuperBoostModeActive();
}
bool CarController::BossSuperBoostModeActive() const {
    return CurrentRace::Exists() && CurrentRace::Get()->IsAttemptingSuperBoostBossRace() &&
           !PlayerSuperBoostModeActive();
}
bool CarController::SuperBoostModeActive() const {
    if (PlayerType == ePlayerType::Local) return PlayerSuperBoostModeActive();
    return PlayerType == ePlayerType::AI && BossSuperBoostModeActive() &&
           CurrentRace::Get()->PlayerCar != Ref<const CarController>(this);
}

int CarController::TotalBoostsAllowed() const {
    if (SuperBoostModeActive()) return GlobalParams->TotalSuperBoostsAllowed;
    const int laps = CurrentRace::Exists() ? CurrentRace::Get()->TotalLapCount() : 0;
    return laps > 0 ? laps : 1;
}

void CarController::RefillSuperBoost() {
    if (Boosting || Boost == 1 || !SuperBoostModeActive() || CompletedBoostCount >= TotalBoostsAllowed())
        return;
    Boost = 1;
    HasSuperBoosted = true;
    BoostDrainDuration = BoostDrainDurationUnmodified * GlobalParams->SuperBoostDrainDurationMultiplier;
}

// ---------------------------------------------------------------- the charge

void CarController::OnBoostClick() {
    if (RaceState != eRaceState::Racing || Boosting || !CanBoost()) return;
    ActivateBoost();
    if (PlayerType == ePlayerType::Local && CurrentRace::Exists() && CurrentRace::Get()->IsTutorialOpen())
        EventRouter::Route(VantorUIEventCode::CloseOverlay,
                           OverlayNames::FTUEHudOverlay);  // it asked for this
}

void CarController::ActivateBoost() {
    Boosting = true;
    if (Audio) Audio->PlayBoostingSound();
    CurrentBoostDuration = 0;
    ++BoostActivatedAmount;
    const float progress = SplineTracker ? SplineTracker->TotalLapFragment() : 0;
    BoostActivatedSpline.push_back(static_cast<int>(std::ceil(progress * 100)));
    BoostActivatedTime.push_back(RaceTime());
}

// Only a car with all wheels on the ground is pushed.
void CarController::DrainBoost() {
    constexpr int kMostRecorded = 10;
    if (!Boosting) return;
    CurrentBoostDuration += Clock::kFixedStep;
    TotalBoostActiveDuration += Clock::kFixedStep;
    Boost = BoostDrainDuration > 0 ? std::max(0.0f, Boost - Clock::kFixedStep / BoostDrainDuration) : 0;
    if (Boost > 0) {
        if (NumWheelsOnGround == CarWheel::Count) Rigidbody->AddForce(GetNode()->Forward() * BoostForce);
        return;
    }
    Boosting = false;
    if (Audio) Audio->StopBoostingSound();
    if (FinishedBoostStats) return;
    if (CompletedBoostCount < kMostRecorded) {
        BoostDuration.push_back(CurrentBoostDuration);
        ++CompletedBoostCount;
    }
    CurrentBoostDuration = 0;
}

void CarController::TryRefillBoost() {
    if (Boosting)
        Start("Refill boost", RefillBoostWhenDone());
    else
        Boost = 1;
}

Routine CarController::RefillBoostWhenDone() {
    co_await Until([this] { return !Boosting; });
    if (RaceState == eRaceState::Racing) Boost = 1;
}

}  // namespace torvex::game
