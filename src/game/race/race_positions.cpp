/*
 * Ranks the cars of a race and decides whether the player has won. StartRacePositionData fills the
 * list, UpdateRacePositionData refreshes and sorts it, and the lookups then read a car's place
 * from its index. The share of the race that a car has driven comes from the separate list of the
 * race's end. CheckWinCondition stores the skill results in the race before IsWon reads them.
 */
#include "game/race/race_positions.h"

#include "core/sort.h"
#include "game/cars/car_controller.h"
#include "game/race/losses_since_rematch.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

using Position = RaceRanking::RacePositionData;

// Below 0 when a is ahead. What is equal keeps its last order.
float Compare(const Position& a, const Position& b) {
    // A finish time of 0 means still driving, and whoever has finished is ahead of all who
    // haven't.
    const bool hasFinished = a.FinishTime != 0, otherHasFinished = b.FinishTime != 0;
    if (hasFinished != otherHasFinished) return hasFinished ? -1.0f : 1.0f;
    // The higher lap wins, then the longer distance: lap 2 against lap 1 gives 1 - 2 = -1, and 350
    // m against 300 m on the same lap gives -50, so a is ahead both times.
    if (!hasFinished)
        return a.Lap != b.Lap ? static_cast<float>(b.Lap - a.Lap) : b.RaceDistance - a.RaceDistance;
    // The earlier time wins. Cars that finish in the same frame can share a time; then the one
    // further over the line is ahead: 0.5 m against 0.2 m gives -0.3.
    return a.FinishTime != b.FinishTime ? a.FinishTime - b.FinishTime
                                        : b.FinishPenetration - a.FinishPenetration;
}

// All laps together.
float CalculateCarRaceDistance(const CarController& car, float wholeRace) {
    using eRaceState = CarController::eRaceState;
    // A car past the finish gets the full distance, which makes its share of the race exactly 1.
    if (car.RaceState == eRaceState::Finishing || car.RaceState == eRaceState::Finished) return wholeRace;
    return car.FollowingMainRaceSpline() && car.SplineTracker ? car.SplineTracker->CurrentLapSplineDistance()
                                                              : 0;
}

void TakeSkillResults(const CarSkillActionTracking& skills, RaceOutcome& outcome) {
    using Action = CarSkillActionTracking::TrackedAction;
    outcome.OvertakesTracked = ToInt32(skills.TrackerTotalActionDistance(Action::Overtaking));
    outcome.OvertakingPoints = skills.TrackerTotalScore(Action::Overtaking);
    outcome.DraftingPoints = skills.TrackerTotalScore(Action::Drafting);
    outcome.DriftingPoints = skills.TrackerTotalScore(Action::Drifting);
    outcome.AirTimePoints = skills.TrackerTotalScore(Action::Jumping);
    outcome.DraftingDistance = skills.TrackerTotalActionDistance(Action::Drafting);
    outcome.DriftingDistance = skills.TrackerTotalActionDistance(Action::Drifting);
    outcome.AirTime = skills.TrackerTotalActionTime(Action::Jumping);
    outcome.TotalTorvexPoints = skills.TotalScore();
}

}  // namespace

// ---------------------------------------------------------------- who is where

void RaceController::StartRacePositionData() {
    m_racePositionData.clear();
    const auto add = [&](const Ref<CarController>& car) {
        Position position;
        // Taken before the car is added, so it equals the place in the list: with 9 opponents they
        // get 0 to 8 and the player 9.
        position.CarIndex = static_cast<int>(m_racePositionData.size());
        position.CarController = car;
        m_racePositionData.push_back(position);
    };
    for (const Ref<CarController>& car : OpponentCars) add(car);
    add(PlayerCar);
    // Sorts at once, so that places can be asked for before the first update.
    UpdateRacePositionData();
}

float RaceController::WholeRaceDistance() const {
    // A lap count of 0 is taken as one lap, which keeps the distance usable as a divisor. A spline
    // of 1200 m gives 3600 m for 3 laps and 1200 m for none.
    return Spline->InWorld().Length() * static_cast<float>(std::max(TotalLapCount(), 1));
}

void RaceController::UpdateRacePositionData() {
    const float wholeRace = WholeRaceDistance();
    for (Position& position : m_racePositionData) {
        const CarController& car = *position.CarController;
        position.Lap = car.CurrentLap;
        position.RaceDistance = CalculateCarRaceDistance(car, wholeRace);
        position.FinishTime = car.FinishTime;
        position.FinishPenetration = car.FinishPenetration;
    }
    // From here on the order is by rank; CarIndex still tells which car an entry began as.
    Sort(m_racePositionData, Compare);
}

int RaceRanking::GetCarRacePosition(const Ref<CarController>& car) const {
    for (size_t i = 0; i < m_racePositionData.size(); ++i)
        if (car && m_racePositionData[i].CarController == car) return static_cast<int>(i) + 1;
    return -1;
}

Position RaceRanking::RacePositionDataForCar(const Ref<CarController>& car) const {
    const int place = GetCarRacePosition(car);
    // Places start at 1 and the list at 0. A car that isn't found gives an entry with CarIndex -1
    // and no car.
    return place > 0 ? m_racePositionData[static_cast<size_t>(place - 1)] : Position{};
}

float RaceController::GetCarRacePercentComplete(const Ref<CarController>& car) const {
    // 2700 m of 3600 m gives 0.75. A car that isn't in the list of the race's end gives 0.
    for (const Position& position : m_raceEndPositionData)
        if (position.CarController == car) return Clamp01(position.RaceDistance / WholeRaceDistance());
    return 0;
}

// ---------------------------------------------------------------- who wins

void RaceController::CheckWinCondition(int playerPosition, int rivalPosition) {
    const auto& skills = PlayerCar->SkillActionTracking;
    // Must come before IsWon, which reads the drift, draft and air time values stored here. A car
    // without skill tracking loses under any condition, even one on position.
    if (skills) TakeSkillResults(*skills, *this);
    RaceWon = skills && IsWon(playerPosition, rivalPosition);
    if (!RaceWon) LossesSinceRematch::RegisterRaceLoss(RaceEventPayload());
}

bool RaceController::IsWon(int playerPosition, int rivalPosition) const {
    const Shared<RaceEventWinCondition> condition = RaceWinCondition();
    if (!condition) return false;
    const auto wanted = static_cast<float>(condition->Param);
    switch (condition->Type) {
        case RaceEventWinConditionType::Position:
            // Without a rival (-1), Param is the last place that wins: 3 lets places 1 to 3 win.
            // With a rival Param is ignored, and fourth wins against fifth.
            return rivalPosition == -1 ? playerPosition <= condition->Param : playerPosition < rivalPosition;
        case RaceEventWinConditionType::DriftingDistance: return DriftingDistance >= wanted;
        case RaceEventWinConditionType::DraftingDistance: return DraftingDistance >= wanted;
        case RaceEventWinConditionType::AirTime: return AirTime >= wanted;
        case RaceEventWinConditionType::SmashPoints:
            return PlayerSmashTracking() && GetPlayerSmashPoints() >= condition->Param;
    }
    return false;
}

}  // namespace torvex::game
