// The push at the start, and the boost: one charge, spent at once and filled again on the next lap.
#include "game/cars/car_audio.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"

namespace torvex::game {

// Shared by the click and the start line. It doesn't look at the charge, so the caller makes sure
// of a full one. The place and time are recorded here, but the duration only when DrainBoost ends
// the boost, so while one runs BoostDuration is an entry behind.
static void ActivateBoost(CarController& car) {
    car.Boosting = true;
    if (car.Audio) car.Audio->PlayBoostingSound();
    car.CurrentBoostDuration = 0;
    ++car.BoostActivatedAmount;
    const float progress = car.SplineTracker ? car.SplineTracker->TotalLapFragment() : 0;
    // Rounded up to a whole percent: a fragment of 0.421 is stored as 43.
    car.BoostActivatedSpline.push_back(static_cast<int>(std::ceil(progress * 100)));
    car.BoostActivatedTime.push_back(car.RaceTime());
}

void CarController::RaceStarted() {
    constexpr float StartlineWheelSpinDelay = 1;  // seconds
    IsAnimated = false;
    // Puts the car back where it came to rest and takes away all motion, so nothing gathered since
    // then is carried into the race.
    if (RestingPose) {
        GetNode()->SetWorldPose(*RestingPose);
        Rigidbody->SetVelocity({0, 0, 0});
        Rigidbody->SetAngularVelocity({0, 0, 0});
        SpeedMS = SpeedMPH = 0;
    }
    // OnUpdate counts this down and ends the wheel spin when it runs out.
    m_startlineWheelSpinTime = StartlineWheelSpinDelay;
    RaceState = eRaceState::Racing;
    LapStartTime = Clock::Time();
    StartGhost(*this);

    // With AllStartAlike the opponents get the player's multiplier and duration too.
    const bool isPlayer =
        PlayerType == ePlayerType::Local || (CurrentRace::Exists() && CurrentRace::Get()->Test.AllStartAlike);
    RaceStartTorqueBoost = MotorTorque * (isPlayer ? Attributes->PlayerStartTorqueBoostMultiplier()
                                                   : Attributes->OpponentStartTorqueBoostMultiplier());
    RaceStartTorqueBoostTime = isPlayer ? Attributes->PlayerStartTorqueBoostDuration()
                                        : Attributes->OpponentStartTorqueBoostDuration();

    // ActivateBoost leaves the charge alone, so it is filled here first. The duration is worked
    // out from the unmodified one, so that the multiplier can't pile up.
    if (SuperBoostModeActive() && GlobalParams->TriggerSuperBoostAtStart && TotalBoostsAllowed() > 0) {
        if (GlobalParams->StartLineSuperBoostUsesDurationMultiplier)
            BoostDrainDuration =
                BoostDrainDurationUnmodified * GlobalParams->SuperBoostDrainDurationMultiplier;
        Boost = 1;
        ActivateBoost(*this);
    }
    FinishedCount = 0;
}

// ---------------------------------------------------------------- super boost

bool CarController::PlayerSuperBoostModeActive() const {
    return CurrentRace::Exists() && CurrentRace::Get()->PlayerSuperBoostModeActive();
}
bool CarController::BossSuperBoostModeActive() const {
    // The player's mode wins: while it is active, the boss has none.
    return CurrentRace::Exists() && CurrentRace::Get()->IsAttemptingSuperBoostBossRace() &&
           !PlayerSuperBoostModeActive();
}
// An AI car that stands in as the race's player car is left out. Get() can be used here because
// the boss test has already seen that a race exists.
bool CarController::SuperBoostModeActive() const {
    if (PlayerType == ePlayerType::Local) return PlayerSuperBoostModeActive();
    return PlayerType == ePlayerType::AI && BossSuperBoostModeActive() &&
           CurrentRace::Get()->PlayerCar != Ref<const CarController>(this);
}

int CarController::TotalBoostsAllowed() const {
    if (SuperBoostModeActive()) return GlobalParams->TotalSuperBoostsAllowed;
    // A race of three laps allows three boosts; no race, or a lap count of 0, allows one.
    const int laps = CurrentRace::Exists() ? CurrentRace::Get()->TotalLapCount() : 0;
    return laps > 0 ? laps : 1;
}

void RefillSuperBoost(CarController& car) {
    // A charge in use or still full is left alone, and completed boosts count against the limit:
    // with three allowed, nothing is refilled after the third.
    if (car.Boosting || car.Boost == 1 || !car.SuperBoostModeActive() ||
        car.CompletedBoostCount >= car.TotalBoostsAllowed())
        return;
    car.Boost = 1;
    car.HasSuperBoosted = true;
    car.BoostDrainDuration =
        car.BoostDrainDurationUnmodified * car.GlobalParams->SuperBoostDrainDurationMultiplier;
}

// ---------------------------------------------------------------- the charge

void CarController::OnBoostClick() {
    if (RaceState != eRaceState::Racing || Boosting || !CanBoost()) return;
    ActivateBoost(*this);
    if (PlayerType == ePlayerType::Local && CurrentRace::Exists() && CurrentRace::Get()->IsTutorialOpen())
        EventRouter::Route(VantorUIEventCode::CloseOverlay,
                           OverlayNames::FTUEHudOverlay);  // it asked for this
}

// Only a car with all wheels on the ground is pushed.
void DrainBoost(CarController& car) {
    constexpr int kMostRecorded = 10;
    if (!car.Boosting) return;
    car.CurrentBoostDuration += Clock::kFixedStep;
    car.TotalBoostActiveDuration += Clock::kFixedStep;
    // With a step of 0.02 s and a duration of 2 s, each step takes 0.01, so a full charge lasts
    // about 100 steps. A duration of 0 empties it at once instead of dividing by zero.
    car.Boost = car.BoostDrainDuration > 0
                    ? std::max(0.0f, car.Boost - Clock::kFixedStep / car.BoostDrainDuration)
                    : 0;
    // The charge drains in the air as well, where it gives no push.
    if (car.Boost > 0) {
        if (car.NumWheelsOnGround == CarWheel::Count)
            car.Rigidbody->AddForce(car.GetNode()->Forward() * car.BoostForce);
        return;
    }
    car.Boosting = false;
    if (car.Audio) car.Audio->StopBoostingSound();
    if (car.FinishedBoostStats) return;
    if (car.CompletedBoostCount < kMostRecorded) {
        car.BoostDuration.push_back(car.CurrentBoostDuration);
        ++car.CompletedBoostCount;
    }
    car.CurrentBoostDuration = 0;
}

void CarBoost::ResetBoost() {
    TotalBoostActiveDuration = CurrentBoostDuration = 0;
    BoostActivatedAmount = CompletedBoostCount = 0;
    Boost = 1;
    // Takes back the super boost's multiplier.
    BoostDrainDuration = BoostDrainDurationUnmodified;
    Boosting = HasHitFirstBoostVolume = HasSuperBoosted = FinishedBoostStats = false;
    BoostActivatedSpline.clear();
    BoostActivatedTime.clear();
    BoostDuration.clear();
}

void CarController::TryRefillBoost() {
    // Filling a charge in use would just lengthen the present boost, so the refill waits for its
    // end. Reset stops the routine by this name.
    if (Boosting)
        Start("Refill boost", RefillBoostWhenDone());
    else
        Boost = 1;
}

Routine CarController::RefillBoostWhenDone() {
    co_await Until([this] { return !Boosting; });
    // The race may have ended for this car during the wait.
    if (RaceState == eRaceState::Racing) Boost = 1;
}

}  // namespace torvex::game
