/*
 * Turns the course of a race into analytics. ReportStart names the race and opens it, and
 * ReportFrame then gathers the first boost, the midpoint, the speed curve and the frame rate while
 * the player drives. A race ends either in ReportBreak, for a quit or a restart, or in
 * BroadcastRaceEndAnalytics, which joins the recorded curves with the result and the rewards. Both
 * of these stay silent unless WillBroadcastAnalytics is set.
 */
#include "game/race/race_reports.h"

#include "game/base/game.h"
#include "game/base/live_event_analytics.h"
#include "game/base/race_analytics.h"
#include "game/cars/car_controller.h"
#include "game/data/wire/prizes.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/race/race_controller.h"
#include "game/tracks/smash_obstacles.h"

namespace torvex::game {
namespace {

// The points of a smash race, and how many things of each value are gone; nothing in other races.
Analytics::Payload SmashedSoFar(const RaceController& race, bool isOver) {
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    if (!payload || payload->RaceEventType() != RaceEventType::Smash || !race.SmashObstacleSpawner) return {};
    Analytics::Payload smashed;
    // Both functions take the same arguments, so one pointer serves the midpoint and the end.
    const auto add = isOver ? &Analytics::SmashEvents::AddSmashRaceCompletePayload
                            : &Analytics::SmashEvents::AddSmashRaceMidpointPayload;
    add(smashed, Game::SmashEventManager()->SmashEventForTierEvent(payload->TierEvent()),
        race.GetPlayerSmashPoints(), race.SmashObstacleSpawner->GetSmashedObstacleByValue());
    return smashed;
}

}  // namespace

void ReportStart(const RaceController& race) {
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    // A missing payload counts as a lesson, which is also what makes it possible to read the
    // payload's type below without another check.
    const bool isLesson = race.IsTutorialOpen() || !payload;
    const AnalyticsRaceEvent names =
        isLesson ? AnalyticsRaceEvent::AnalyticsFTUEEvent()
                 : AnalyticsRaceEvent::GetAnalyticsForRaceType(payload->RaceEventType());
    // The setup comes before RaceStart, so that the race is described when its start is reported.
    // In a lesson the payload may be null.
    names.RaceAnalyticsSetup(payload);
    Analytics::Race::RaceStart();
}

// ---------------------------------------------------------------- while it runs

void RaceRecorder::ReportFrame(const RaceController& race, float raceTotalDistance, bool isMidPoint) {
    const CarController& car = *race.PlayerCar;
    // Catches the first frame in which a boost has been used; the flag keeps later boosts from
    // replacing its time, speed and place.
    if (!BoostAnalyticSent && car.BoostActivatedAmount > 0) {
        Analytics::Race::PendingBoostEvent = {race.ElapsedTime(), car.SpeedMPH, raceTotalDistance,
                                              car.GetNode()->Position()};
        BoostAnalyticSent = true;
    }
    // Each call with isMidPoint set overwrites the pending event, so the caller should set it for
    // one frame of the race.
    if (isMidPoint)
        Analytics::Race::PendingMidPointEvent = {race.ElapsedTime(), race.NumWallCollisions,
                                                 race.NumOpponentCollisions, SmashedSoFar(race, false)};
    SampleSpeedCurve(race, raceTotalDistance);
    UpdateAnalyticsFrameRate();
}

// Adds a sample about every 10 m. The four lists grow together, and one index means the same
// moment in all of them.
void RaceRecorder::SampleSpeedCurve(const RaceController& race, float raceTotalDistance) {
    constexpr float kMetresApart = 10;
    // The number of samples gives the next distance that is due: with 3 taken, at 0, 10 and 20 m,
    // the next waits for 30 m. A call adds one at most, so after a long frame the following frames
    // catch up.
    if (raceTotalDistance < static_cast<float>(RaceSpeedCurveTimes.size()) * kMetresApart) return;
    const Vector3 position = race.PlayerCar->GetNode()->Position();
    RaceSpeedCurveTimes.push_back(race.ElapsedTime());
    RaceSpeedCurveSpeeds.push_back(race.PlayerCar->SpeedMPH);
    // Whole metres on the ground plane; the height is left out.
    RaceSpeedCurveXPositions.push_back(ToInt32(std::round(position.x)));
    RaceSpeedCurveZPositions.push_back(ToInt32(std::round(position.z)));
}

// Frames of a pause or a slow motion don't count, nor the one after.
void RaceRecorder::UpdateAnalyticsFrameRate() {
    using Report = Analytics::Race;
    // Stores the present scale and gets that of the last call. Both must be 1, which is how the
    // first frame after a pause drops out. A step of 0 is left out because the rate divides by it.
    const float before = std::exchange(PreviousTimeScale, Clock::Scale());
    if (before != 1 || Clock::Scale() != 1 || Clock::UnscaledStep() == 0) return;
    const float rate = 1 / Clock::UnscaledStep();
    Report::MaxFrameRate = std::max(Report::MaxFrameRate, rate);
    Report::MinFrameRate = std::min(Report::MinFrameRate, rate);
    // A running mean that needs no list of rates. With the count at 0, a rate of 60 gives 60; a
    // following 30 gives 60 + (30 - 60) / 2 = 45.
    MeanFrameRate += (rate - MeanFrameRate) / static_cast<float>(++FrameCount);
    Report::MeanFrameRate = MeanFrameRate;
}

// ---------------------------------------------------------------- its end

void ReportBreak(const RaceController& race, bool isRestart) {
    if (!race.WillBroadcastAnalytics) return;
    // The time is reported as 0 unless the player's car is racing, so a break before the start or
    // after the finish carries no time.
    const bool isRacing = race.PlayerCar && race.PlayerCar->RaceState == CarController::eRaceState::Racing;
    const Analytics::Race::Standing standing{isRacing ? race.ElapsedTime() : 0, race.GetPlayerRacePosition(),
                                             race.NumWallCollisions, race.NumOpponentCollisions};
    if (!isRestart) return Analytics::Race::RaceQuit(standing);
    // The restart is reported before RaceReset clears the way for the next attempt; a quit returns
    // above and resets nothing.
    Analytics::Race::RaceRestart(standing);
    Analytics::Race::RaceReset();
}

// Gathers the result from the race, its recorder and the player's car, which must still exist. The
// breakdown may be null; the rewards then keep their defaults.
void RaceController::BroadcastRaceEndAnalytics(const Shared<RaceEventRewardBreakdown>& breakdown) const {
    if (!WillBroadcastAnalytics) return;
    Analytics::Race::Result result{
        .won = RaceWon,
        .finishTime = RaceDuration,
        .finishPosition = RacePlayerFinishPosition,
        .lapCount = TotalLapCount(),
        .restarts = Restarts,
        .opponentFinishPosition = RaceRivalFinishPosition,
        .carSkillActionTracking = PlayerCar->SkillActionTracking ? &*PlayerCar->SkillActionTracking : nullptr,
        .raceTimes = Recorder.RaceSpeedCurveTimes,
        .raceSpeeds = Recorder.RaceSpeedCurveSpeeds,
        .raceXCoords = Recorder.RaceSpeedCurveXPositions,
        .raceZCoords = Recorder.RaceSpeedCurveZPositions,
        .numWallCollisions = NumWallCollisions,
        .numOpponentCollisions = NumOpponentCollisions,
        .boostLength = PlayerCar->TotalBoostActiveDuration,
        .boostActivatedAmount = PlayerCar->BoostActivatedAmount,
        .superBoostUsed = PlayerCar->HasSuperBoosted};
    // Without a rival, the opponent's time and percentage keep their defaults.
    if (RivalAICar) {
        const FinishingRecord* record = GetCarFinishingRecord(RivalAICar);
        // A time of 0 means that the rival has no finishing record. His time is then estimated
        // from his share of the race: 0.8 of it when the player finishes at 60 s gives 60 / 0.8 =
        // 75 s. A share of 0 gives 0 rather than a division by zero.
        const float time = record ? record->Time : 0, percent = GetCarRacePercentComplete(RivalAICar);
        result.opponentFinishTime = time;
        result.opponentPercentCompletion = percent;
        result.opponentEstimatedFinishTime =
            time > 0 ? time : GetCarRaceEstimatedFinishTime(percent, RaceDuration);
    }

    Analytics::Race::Rewards rewards;
    if (breakdown)
        rewards = {breakdown->AllCash(), breakdown->gold, breakdown->clubPoints,
                   PlayerCarData ? PlayerCarData->ClubPointsMultiplier : 1};
    // Starts with the smash totals, or empty in other races; the block below can add the first of
    // the PvG opponents before all of it is sent together.
    Analytics::Payload more = SmashedSoFar(*this, true);
    const Shared<game::RaceEventPayload>& payload = RaceEventPayload();
    if (payload && RaceEventTypeExtensions::IsPvGEvent(payload->RaceEventType()) &&
        !payload->PVGRaceOpponents.empty())
        Analytics::PvGEvents::AddPvGRaceCompletePayload(more, RaceWon,
                                                        payload->PVGRaceOpponents.front()->m_opponent);
    Analytics::Race::RaceComplete(result, rewards, more);
}

}  // namespace torvex::game
