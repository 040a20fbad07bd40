// What a race tells of how it was played.
#include "game/analytics/race_analytics.h"
#include "game/cars/car_controller.h"
#include "game/race/race_controller.h"
#include "game/race/smash_obstacles.h"

namespace torvex::game {
namespace {

template <class Number>
std::string Joined(const std::vector<Number>& numbers) {
    std::string text;
    for (const Number number : numbers) text += Format(text.empty() ? "{0}" : ",{0}", number);
    return text;
}

// The points of a smash race, and how many things of each value are gone; nothing in other races.
Analytics::Payload SmashedSoFar(const RaceController& race) {
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    if (!payload || payload->RaceEventType() != RaceEventType::Smash || !race.SmashObstacleSpawner) return {};
    Analytics::Payload smashed;
    smashed["SmashPoints"] = std::to_string(race.GetPlayerSmashPoints());
    for (const auto& [value, count] : race.SmashObstacleSpawner->GetSmashedObstacleByValue())
        smashed[Format("Smashed{0}", value)] = std::to_string(count);
    return smashed;
}

}  // namespace

void RaceController::ReportStart() const {
    const bool isLesson = IsTutorialOpen() || !g_payload;
    Analytics::Race::RaceStart({{"Race", RaceEvent->Name},
                                {"Kind", NameOf(isLesson ? RaceEventType::FTUE : g_payload->RaceEventType())},
                                {"Track", RaceEvent->TrackPrefab},
                                {"Car", LastPlayerCarName}});
}

void RaceController::ReportFrame(float raceTotalDistance, bool isMidPoint) {
    if (!BoostAnalyticSent && PlayerCar->BoostActivatedAmount > 0) {
        Analytics::Race::PendingBoostEvent = {ElapsedTime(), PlayerCar->SpeedMPH, raceTotalDistance,
                                              PlayerCar->GetNode()->Position()};
        BoostAnalyticSent = true;
    }
    if (isMidPoint)
        Analytics::Race::PendingMidPointEvent = {ElapsedTime(), NumWallCollisions, NumOpponentCollisions,
                                                 SmashedSoFar(*this)};
    UpdateAnalyticsFrameRate();
}

// Frames of a pause or a slow motion don't count, nor the one after.
void RaceController::UpdateAnalyticsFrameRate() {
    using Report = Analytics::Race;
    const float before = std::exchange(PreviousTimeScale, Clock::Scale());
    if (before != 1 || Clock::Scale() != 1 || Clock::UnscaledStep() == 0) return;
    const float rate = 1 / Clock::UnscaledStep();
    Report::MaxFrameRate = std::max(Report::MaxFrameRate, rate);
    Report::MinFrameRate = FrameCount == 0 ? rate : std::min(Report::MinFrameRate, rate);
    MeanFrameRate += (rate - MeanFrameRate) / static_cast<float>(++FrameCount);
    Report::MeanFrameRate = MeanFrameRate;
}

void RaceController::ReportBreak(bool isRestart) const {
    if (!WillBroadcastAnalytics) return;
    const bool isRacing = PlayerCar && PlayerCar->RaceState == CarController::eRaceState::Racing;
    const Analytics::Race::Standing standing{isRacing ? ElapsedTime() : 0, GetPlayerRacePosition(),
                                             NumWallCollisions, NumOpponentCollisions};
    if (!isRestart) return Analytics::Race::RaceQuit(standing);
    Analytics::Race::RaceRestart(standing);
    Analytics::Race::RaceReset();
}

void RaceController::BroadcastRaceEndAnalytics() const {
    if (!WillBroadcastAnalytics) return;
    Analytics::Payload result;
    const auto add = [&](const char* key, const auto& value) { result[key] = Format("{0}", value); };
    add("Won", RaceWon);
    add("Position", RacePlayerFinishPosition);
    add("Laps", TotalLapCount());
    add("Restarts", Restarts);
    add("Duration", RaceDuration);
    add("Points", TotalTorvexPoints);
    add("WallCollisions", NumWallCollisions);
    add("OpponentCollisions", NumOpponentCollisions);
    add("BoostTime", PlayerCar->TotalBoostActiveDuration);
    add("Boosts", PlayerCar->BoostActivatedAmount);
    add("SuperBoost", PlayerCar->HasSuperBoosted);
    add("SpeedCurveTimes", Joined(RaceSpeedCurveTimes));
    add("SpeedCurveSpeeds", Joined(RaceSpeedCurveSpeeds));
    add("SpeedCurveX", Joined(RaceSpeedCurveXPositions));
    add("SpeedCurveZ", Joined(RaceSpeedCurveZPositions));
    add("RivalPosition", RaceRivalFinishPosition);
    if (RivalAICar) {
        const FinishingRecord* record = GetCarFinishingRecord(RivalAICar);
        const float time = record ? record->Time : 0, percent = GetCarRacePercentComplete(RivalAICar);
        add("RivalFinishTime", time);
        add("RivalPercentComplete", percent);
        add("RivalEstimatedTime", time > 0 ? time : GetCarRaceEstimatedFinishTime(percent, RaceDuration));
    }
    Analytics::Race::RaceComplete(std::move(result));
}

}  // namespace torvex::game
