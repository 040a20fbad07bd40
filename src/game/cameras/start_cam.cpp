#include "game/cameras/start_cam.h"

#include "game/cars/car_controller.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

// Counts down and says once that the time has come.
bool RunsOut(float& timer) {
    if (timer < 0) return false;
    timer -= Clock::Step();
    return timer < 0;
}

}  // namespace

DESCRIBE(StartCam, Component) {
    FIELDS(m_shotGroupEstablishing, m_shotGroupThree, m_shotGroupTwo, m_shotGroupOne,
           m_shotGroupEstablishingBoss, m_shotGroupThreeBoss, m_shotGroupTwoBoss, m_shotGroupOneBoss,
           m_shotGroupEstablishingFTUE, m_shotGroupThreeFTUE, m_shotGroupTwoFTUE, m_shotGroupOneFTUE,
           m_shotGroupEstablishingSmash, m_shotGroupThreeSmash, m_shotGroupTwoSmash, m_shotGroupOneSmash,
           m_playerCarTarget, m_opponentCarTarget, m_raceStartOffset, m_wheelspinShot, m_wheelspinDelay);
}

std::array<StartCam::Groups, 4> StartCam::AllGroups() const {
    return {{{&m_shotGroupEstablishing, &m_shotGroupThree, &m_shotGroupTwo, &m_shotGroupOne},
             {&m_shotGroupEstablishingBoss, &m_shotGroupThreeBoss, &m_shotGroupTwoBoss, &m_shotGroupOneBoss},
             {&m_shotGroupEstablishingFTUE, &m_shotGroupThreeFTUE, &m_shotGroupTwoFTUE, &m_shotGroupOneFTUE},
             {&m_shotGroupEstablishingSmash, &m_shotGroupThreeSmash, &m_shotGroupTwoSmash,
              &m_shotGroupOneSmash}}};
}

void StartCam::Init(const Ref<CarController>& playerCar, const Ref<CarController>& opponentCar) {
    m_playerCar = playerCar;
    m_opponentCar = opponentCar;
    m_countdownCanStart = false;
    FollowCars();
    DisableAllShots();
    m_currentShotID = -1;
    m_shots.clear();

    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const RaceEventType kind = payload ? payload->RaceEventType() : RaceEventType::None;
    const size_t film = kind == RaceEventType::Boss    ? 1
                        : kind == RaceEventType::FTUE  ? 2
                        : kind == RaceEventType::Smash ? 3
                                                       : 0;
    const Groups groups = AllGroups()[film];
    for (const RaceCameraShotGroup* group : groups) group->AddOneTo(m_shots);

    m_shouldSkipIntro = !payload;  // developers drive at once
    if (m_shots.empty() || m_shouldSkipIntro) return StopWaiting();
    if (kind != RaceEventType::FTUE) PlayShot(0);
}

void StartCam::StopWaiting() {
    if (!RaceController::Exists()) return;
    RaceController::Get()->RaceWaitingForIntro = RaceController::Get()->RaceWaitingForRaceStart = false;
}

void StartCam::DisableAllShots() const {
    for (const Groups& film : AllGroups())
        for (const RaceCameraShotGroup* group : film) group->Stop();
}

// ---------------------------------------------------------------- the moments of a race

void StartCam::OnRaceEstablishingShotStart() {
    if (!m_shots.empty()) PlayShot(0);
}

void StartCam::OnRaceCountdownStart() {
    m_countdownCanStart = true;
    if (m_currentShotID == 0) NextShot();
}

void StartCam::OnRestart() {
    RaceController& race = *RaceController::Get();
    race.RaceWaitingForIntro = false;
    race.RaceWaitingForRaceStart = true;
    m_countdownCanStart = true;
    DisableAllShots();
    const int first = m_shouldSkipIntro ? 3 : 1;
    if (first < static_cast<int>(m_shots.size())) return PlayShot(first);
    EndFilm();
}

// ---------------------------------------------------------------- the film

void StartCam::PlayShot(int id) {
    m_currentShotID = id;
    PlayCurrentShot();
}

void StartCam::PlayCurrentShot() {
    const RaceCameraShot& shot = m_shots[static_cast<size_t>(m_currentShotID)];
    const int left = static_cast<int>(m_shots.size()) - m_currentShotID;
    m_shotTime = 0;
    m_wheelspinTimer = m_currentShotID == m_wheelspinShot ? m_wheelspinDelay : -1;
    m_raceStartTimer = left == 1 ? std::max(shot.Duration() - m_raceStartOffset, 0.0f) : -1;
    if (m_currentShotID > 0) RaceController::Get()->RaceStartCountdown = left;
    shot.Play();
}

void StartCam::NextShot() {
    m_shots[static_cast<size_t>(m_currentShotID)].Stop();
    if (m_currentShotID + 1 < static_cast<int>(m_shots.size())) return PlayShot(m_currentShotID + 1);
    EndFilm();
}

void StartCam::EndFilm() {
    m_currentShotID = -1;
    m_raceStartTimer = m_wheelspinTimer = -1;
    for (const RaceCameraShot& shot : m_shots) shot.Stop();
    RaceController::Get()->RaceWaitingForRaceStart = false;
}

// The first shot stays until the countdown may start.
void StartCam::OnUpdate() {
    if (!m_playerCar || !RaceController::Exists()) return;
    FollowCars();
    if (m_currentShotID < 0) return;
    if (RunsOut(m_wheelspinTimer)) m_playerCar->PlayStartlineWheelSpin();
    if (RunsOut(m_raceStartTimer)) RaceController::Get()->RaceWaitingForRaceStart = false;
    m_shotTime += Clock::Step();
    if (m_shotTime < m_shots[static_cast<size_t>(m_currentShotID)].Duration()) return;
    if (m_currentShotID == 0) RaceController::Get()->RaceWaitingForIntro = false;
    if (m_currentShotID > 0 || m_countdownCanStart) NextShot();
}

void StartCam::FollowCars() const {
    if (m_playerCarTarget) m_playerCarTarget->SetWorldPose(m_playerCar->GetNode()->WorldPose());
    if (m_opponentCarTarget && m_opponentCar)
        m_opponentCarTarget->SetWorldPose(m_opponentCar->GetNode()->WorldPose());
}

}  // namespace torvex::game
