// A race from the grid to the result.
#include "core/events/game_event_codes.h"
#include "engine/object/scene.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"
#include "engine/uikit/screens/names.h"
#include "engine/uikit/screens/screen_manager.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/cameras/race_cameras.h"
#include "game/car_body/car_shadow.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/race/race_controller.h"
#include "game/race/race_furniture.h"
#include "game/race/race_smash.h"
#include "game/race/race_sounds.h"
#include "game/scenery/shader_consts.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

// The line on the road fades in from this moment of game time; never, while nobody races.
void FadeRacingLineFrom(double time) {
    // The shader gets a float; an infinite double stays infinite in that conversion, so kNever is
    // a moment the clock does not reach.
    ShaderGlobals::Set("_RacingLineFadeStartTime", static_cast<float>(time));
}
constexpr double kNever = std::numeric_limits<double>::infinity();

// The menus come back to the race that was driven last.
void CountRace(const RaceEventPayload& payload, bool isRestart) {
    // The two flags are added as 0 or 1: a restarted race raises both the number of races and the
    // number of restarts.
    ++RaceController::NumRacesThisSession;
    RaceController::NumPvGRacesThisSession += RaceEventTypeExtensions::IsPvGEvent(payload.RaceEventType());
    RaceController::NumRaceRestartsThisSession += isRestart;
    VantorPlayerPrefs::SetInt("LastRaceTier", payload.Tier());
    VantorPlayerPrefs::SetInt("LastRaceEventType", static_cast<int32_t>(payload.RaceEventType()));
    VantorPlayerPrefs::SetInt("LastRaceCarClass", static_cast<int32_t>(payload.CarClass()));
    VantorPlayerPrefs::SetInt("LastRaceMapSlotIndex", static_cast<int32_t>(payload.MapSlotIndex()));
}

// Else the first car or wall that comes into view would stop the race for a moment.
Routine WarmUpShaders() {
    // Without a running renderer there is nothing to warm up, and the routine ends at once.
    if (!Renderer::IsRunning()) co_return;
    Debug::Log("{0:F3}: Start Warmup", Clock::RealTime());
    co_await ShaderWarmup::Warmup();
    Debug::Log("{0:F3}: End Warmup", Clock::RealTime());
}

// They open in the middle of the race, where nothing may load.
Routine PrewarmLessons() {
    // The manager is tested again on each frame of the wait, so the loop also ends if it
    // disappears meanwhile.
    const Ref<VantorScreenManager> screens = First<VantorScreenManager>();
    if (!screens) co_return;
    for (const OverlayNames overlay : {OverlayNames::FTUESteeringOverlay, OverlayNames::FTUEHudOverlay,
                                       OverlayNames::FTUEDialoguePhoneOverlay})
        EventRouter::Route(VantorUIEventCode::Prewarm, overlay);
    while (screens && !screens->AllAssetsLoaded()) co_await NextFrame();
}

// This is the condition of the main loop in Race(). A car that is being put back on the track
// counts as racing; without that state the race would end at the first such reset.
bool IsPlayerRacing(const CarController& car) {
    using eRaceState = CarController::eRaceState;
    return car.RaceState == eRaceState::Racing || car.RaceState == eRaceState::RestartingPosition;
}

// A share of the lap or, in a race against the clock, of the time.
bool HasPassed(const RaceController& race, float share) {
    // With a timeout of 60 seconds, a share of 0.5 is passed at 30 seconds. Otherwise the spline
    // tracker decides, and a car without one has not passed anything.
    if (race.InTimedRace()) return race.ElapsedTime() >= race.RaceTimeout() * share;
    return race.PlayerCar->SplineTracker && race.PlayerCar->SplineTracker->TotalFragment() >= share;
}

// Laps count from zero: of three laps the last is CurrentLap 2. A race against the clock has no
// last lap to wait for, so only its time matters; a timeout of 100 seconds gives 78.
bool IsNearEnd(const RaceController& race) {
    const bool isLastLap = race.InTimedRace() || race.PlayerCar->CurrentLap >= race.TotalLapCount() - 1;
    return isLastLap && HasPassed(race, 0.78f);
}

// Cameras, car, visuals and shadow are each tested, so the call does nothing for whichever is
// absent. The shadow turns along with the view.
void LookBack(const RaceController& race, bool isOn) {
    if (race.RaceCameras)
        isOn ? race.RaceCameras->OnCameraLookBackOn() : race.RaceCameras->OnCameraLookBackOff();
    if (race.PlayerCar && race.PlayerCar->Visuals && race.PlayerCar->Visuals->CarShadow)
        race.PlayerCar->Visuals->CarShadow->SetOrientation(isOn ? CarShadow::Orientation::Forward
                                                                : CarShadow::Orientation::Back);
}

}  // namespace

// Runs as the routine named "Race", from the grid to the result, and pauses at each co_await.
// Restart, Quit and PrepareForPausedRaceRetry may stop it at such a point. The stages before the
// loop are steered by the RaceWaitingFor... flags, and a restart sets these so that only the
// countdown is repeated.
Routine RaceController::Race() {
    // Read once, before any stage runs, so the choices of sound and delay below stay consistent
    // even if the tutorial moves on during the race.
    const bool completedFixerIntroduction = !IsTutorialOpen();
    const Shared<game::RaceEventPayload>& payload = RaceEventPayload();
    const bool isFTUERace = payload && payload->RaceEventType() == RaceEventType::FTUE;

    EventRouter::Route(GameEventCode::Race_Started, RaceEvent);
    if (payload) CountRace(*payload, RaceRestarting);
    // A restart stays in the loaded scene: it keeps its music and its shaders, and Restart() has
    // already restarted the physics.
    if (!RaceRestarting) {
        AudioManager::RaceMusic = ChooseRaceMusic(RaceEvent->TrackScene, AudioManager::RaceMusic);
        Physics::Restart();  // it forgets in which order the scene was loaded
        co_await WarmUpShaders();
    }
    if (WillBroadcastAnalytics) ReportStart(*this);
    if (!IsTestRace) co_await Settle(isFTUERace);

    Debug::Log("{0:F3}: GoToScreen:HUD", Clock::RealTime());
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::HUD);
    // Cleared only now, since CountRace and the branch above still had to know whether this is a
    // restart.
    RaceRestarting = false;
    FadeRacingLineFrom(kNever);
    NumWallCollisions = NumOpponentCollisions = 0;
    AudioManager::StopMusic();
    AudioManager::StartRace();
    // The very first race has a sound of its own until its lesson is over.
    if (!IsTestRace && (completedFixerIntroduction || !isFTUERace))
        AudioManager::PlaySfx(SFX::Race::Excitement);

    co_await Intro();
    if (RaceWaitingForFTUE) co_await TeachSteering();
    if (RaceWaitingForSmashIntro && SmashObstacleSpawner) co_await ExplainSmashing();
    if (!completedFixerIntroduction) co_await Seconds(1);
    co_await Countdown();

    EventRouter::Route(GameUIEventCode::HUD_Enable, 1);
    if (RaceCameras) RaceCameras->OnRaceStart();
    // From here the line fades in; until now it was held back by kNever.
    FadeRacingLineFrom(Clock::Time());
    AudioManager::StopSfx(SFX::Race::Excitement);
    // Must come before the loop: it resets the top speed and the Recorder, which the loop fills,
    // and tells the cars that the race is on.
    RaceStarted();
    Vector3 position = PlayerCar->GetNode()->Position();
    float totalDistance = 0;
    bool hasPassedMidPoint = false, isInFinale = false;
    while (IsPlayerRacing(*PlayerCar)) {
        UpdateRacePositionData();
        RaceTopSpeedMPH = std::max(RaceTopSpeedMPH, PlayerCar->SpeedMPH);
        // The exchange stores the new position and hands back the old one, so distance is the
        // straight step of this frame. A car that went from x = 10 to x = 12 adds 2 to the total.
        const Vector3 before = std::exchange(position, PlayerCar->GetNode()->Position());
        const float distance = glm::distance(position, before);
        totalDistance += distance;
        RaceTick(ElapsedTime(), distance);
        // True in a single frame only, because the next line latches it. The finish furniture and
        // the report thus get the midpoint once.
        const bool isMidPoint = !hasPassedMidPoint && HasPassed(*this, 0.5f);
        hasPassedMidPoint |= isMidPoint;
        if (isMidPoint) ShowFinishFurniture(*this, true);
        if (!isInFinale && IsNearEnd(*this)) {
            isInFinale = true;
            AudioManager::StartFinale();
        }
        if (WillBroadcastAnalytics) Recorder.ReportFrame(*this, totalDistance, isMidPoint);
        co_await NextFrame();
    }

    FadeRacingLineFrom(kNever);
    // Brings the places up to date after the last frame of the loop; RaceFinished then keeps this
    // data as the final order.
    UpdateRacePositionData();
    const int playerPosition = GetPlayerRacePosition(), rivalPosition = GetCarRacePosition(RivalAICar);
    RaceFinished(playerPosition, rivalPosition, totalDistance);
    // RaceStarted cleared RaceWon and RaceFinished leaves it alone, so the check has to come
    // before the camera and the music ask for it.
    CheckWinCondition(playerPosition, rivalPosition);
    if (RaceCameras) RaceCameras->OnRaceFinished(RaceWon);
    if (payload) {
        // While the tutorial is open the winning sound plays whatever the result was.
        AudioManager::PlaySfx(RaceWon || !completedFixerIntroduction ? SFX::Music::WinSting
                                                                     : SFX::Music::LoseSting);
        AudioManager::EndRace();
    }
    Debug::Log("{0} player finished in pos {1}, with a time of {2}s", RaceEvent->TrackScene, playerPosition,
               PlayerCar->FinishTime);
    // A FinishTime of zero means that the rival has no time to tell of.
    if (RivalAICar && RivalAICar->FinishTime > 0)
        Debug::Log("{0} rival finished in pos {1}, with a time of {2}s", RaceEvent->TrackScene, rivalPosition,
                   RivalAICar->FinishTime);
    EventRouter::Route(GameEventCode::Race_Finished, RaceEvent);
    // Restart() stops the routine named "Race", which is this one, and starts a new one. Nothing
    // that has to happen may be placed after it.
    if (ShouldRestartRaceWhenFinished())
        Restart();
    else
        PerformRaceEndedSceneChange();
}

// Behind the loading screen. The cars come to rest on their springs; the tutorial's film begins at once.
Routine RaceController::Settle(bool isFTUERace) {
    constexpr double kCarSettleDuration = 0.25;  // seconds
    if (isFTUERace) co_await PrewarmLessons();
    // The callback is optional, and the race waits until its popups are done. For the first race
    // this comes after the lessons are loaded and before the film starts.
    if (showBootPopups) co_await showBootPopups(Scenes::Current());
    if (!isFTUERace) {
        co_await Seconds(kCarSettleDuration);
        co_return;
    }
    if (RaceCameras && RaceWaitingForIntro) RaceCameras->OnRaceEstablishingShotStart();
    AudioManager::PlaySfx(SFX::Race::IntoFTUE);
    co_await NextFrame();
}

// The cars are filmed before the start. That film clears the flag; where the chase view shows them, a second will do.
Routine RaceController::Intro() {
    while (RaceCameras && RaceWaitingForIntro && !RaceCameras->ChaseCamActive()) co_await NextFrame();
    // The flag is still set here only if the wait ended for another reason than the film, such as
    // the chase view. After a film that cleared it there is no extra second.
    if (RaceCameras && RaceWaitingForIntro) co_await Seconds(1);
    RaceWaitingForIntro = false;
}

// The first race explains itself before it starts. The overlay clears the flag when it closes.
Routine RaceController::TeachSteering() {
    // With the player away no overlay opens, so nobody would clear the flag and the wait would not
    // end. In that case the lesson is skipped and the flag is cleared below.
    if (!IsPlayerAway()) {
        EventRouter::Route(VantorUIEventCode::OpenOverlay,
                           List<Value>{OverlayNames::FTUESteeringOverlay,
                                       List<Value>{FTUEStory::MainFTUE, FTUEStep::SteeringTutorial}});
        co_await Until([this] { return !RaceWaitingForFTUE; });
    }
    RaceWaitingForFTUE = false;
    // Race() held this sound back for the first race; it starts now that the lesson is over.
    AudioManager::PlaySfx(SFX::Race::Excitement);
}

// Whoever films the start counts with his shots and ends the waiting.
Routine RaceController::Countdown() {
    // A test race without a start film has nothing to count down for and goes straight on.
    if (IsTestRace && !Test.ShowsStartFilm) RaceWaitingForRaceStart = false;
    if (!RaceWaitingForRaceStart) co_return;
    if (RaceCameras) RaceCameras->OnRaceCountdownStart();
    while (RaceCameras && RaceCameras->IsFilmingStart() && RaceWaitingForRaceStart) co_await NextFrame();
    // Takes over when the cameras are not filming, or stop filming with the flag still set. A
    // RaceStartCountdown of 3 takes three seconds. Clearing the flag ends the count early, though
    // only after the current second.
    while (RaceWaitingForRaceStart && RaceStartCountdown > 0) {
        co_await Seconds(1);
        --RaceStartCountdown;
    }
    RaceWaitingForRaceStart = false;
}

void RaceController::RaceStarted() {
    PlayerCar->RaceStarted();
    for (const Ref<CarController>& car : OpponentCars) car->RaceStarted();
    RaceStartTime = Clock::Time();
    // Zero stands for a race that has not ended; RaceFinished relies on it.
    RaceEndTime = 0;
    RaceDuration = RaceTopSpeedMPH = 0;
    // -1 marks a place that is not known yet.
    RacePlayerFinishPosition = RaceRivalFinishPosition = -1;
    RaceTimedOut = RaceWon = false;
    FinishingRecords.clear();
    Recorder = {};
}

void RaceController::RaceFinished(int playerPosition, int rivalPosition, float /*totalDistance*/) {
    PlayerCar->RaceFinished();
    for (const Ref<CarController>& car : OpponentCars) car->RaceFinished();
    // An end time that was set earlier is kept. The duration follows from it: a start at 12.0 and
    // an end at 95.5 give 83.5 seconds.
    if (RaceEndTime == 0) RaceEndTime = Clock::Time();
    RacePlayerFinishPosition = playerPosition;
    RaceRivalFinishPosition = rivalPosition;
    RaceDuration = static_cast<float>(RaceEndTime - RaceStartTime);
    RaceTimedOut = PlayerCar->TimedOut;
    // A copy, so the order at the finish remains when the running data is updated or started anew.
    m_raceEndPositionData = m_racePositionData;
    if (IsSmashRace() && SmashObstacleSpawner) KeepSmashResult(*this);
}

// ---------------------------------------------------------------- wishes of the player

// What is won stays won. A race that opens once a day may start again while it is under way: it is the same attempt.
bool RaceController::EnableRestart() const {
    using Kind = RaceEventType;
    const Shared<game::RaceEventPayload>& payload = RaceEventPayload();
    if (!payload) return true;
    const Kind kind = payload->RaceEventType();
    constexpr Kind kOnce[] = {Kind::Boss, Kind::Ladder,     Kind::Daily,
                              Kind::FTUE, Kind::BossLadder, Kind::DailyClass};
    const bool isOnce = std::find(std::begin(kOnce), std::end(kOnce), kind) != std::end(kOnce);
    // Only a victory closes these races: a Daily that was won gives false, while one that was lost
    // goes on to the test below. Live events are treated like the kinds in the list.
    if (RaceWon && (isOnce || RaceEventTypeExtensions::IsLiveEvent(kind))) return false;
    // An attempt at a super boost boss race needs the payload's consent as well; all others may
    // restart.
    return !payload->IsAttemptingSuperBoostBossRace() || payload->CouldRestartSuperBoostRace();
}

// The order counts. The old routines are stopped before anything is reset, so they cannot act on a
// half-reset race, and the break is reported while the cars still stand as they were driven. The
// new routine starts last, when cars, props, flags and countdown are ready.
void RaceController::Restart() {
    RaceRestarting = true;
    Stop("Race");
    Stop("End race");
    ReportBreak(*this, true);
    Physics::Restart();
    PlayerCar->Reset(true);
    for (const Ref<CarController>& car : OpponentCars) car->Reset(true);
    ResetProps(*this);
    StartRacePositionData();
    ShowFinishFurniture(*this, false);
    RaceStartCountdown = GetRaceCountdownTime();
    // The intro is skipped on a restart, but the next flag makes Countdown() run again.
    RaceWaitingForPlayer = RaceWaitingForIntro = false;
    RaceWaitingForRaceStart = true;
    ++Restarts;
    if (RaceCameras) RaceCameras->OnRestart(PlayerCar);
    EventRouter::Route(GameUIEventCode::HUD_Reset);
    RaceStartTime = 0;
    Start("Race", Race());
}

// Only halts the routine. Nothing is reported or reset, so cars, flags and results stay as they
// are.
void RaceController::PrepareForPausedRaceRetry() { Stop("Race"); }

void RaceController::Quit() {
    Stop("Race");
    // Reported before the sound ends and Race_Quit goes out, so the report sees the race before
    // any listener reacts to its end.
    ReportBreak(*this, false);
    AudioManager::EndRace();
    EventRouter::Route(GameEventCode::Race_Quit, RaceEvent);
}

void RaceController::OnCameraLookBackOn() { LookBack(*this, true); }
void RaceController::OnCameraLookBackOff() { LookBack(*this, false); }

void RaceController::OnTorvexPointsResults() {
    if (RaceCameras) RaceCameras->OnTorvexPointsResults();
}

void RaceController::OnRewardsResults() {
    if (RaceCameras) RaceCameras->OnRewardsResults();
}

}  // namespace torvex::game
