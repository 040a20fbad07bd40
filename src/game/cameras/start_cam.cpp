/*
 * Films the start of a race as a list of shots: an establishing one, then the countdown. Init()
 * chooses them by the kind of race, shifts them for a ghost or a smash target and selects the
 * first; OnUpdate() moves on when a shot's time is up, and OnLateUpdate() poses the cars on the
 * shot's targets. The first shot holds until OnRaceCountdownStart(). The race follows through
 * flags of CurrentRace: RaceWaitingForIntro falls when the first shot has run,
 * RaceWaitingForRaceStart at or shortly before the end of the last.
 */
#include "game/cameras/start_cam.h"

#include "core/events/game_event_codes.h"
#include "game/cameras/tilt_roll.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"

namespace torvex::game {
namespace {

using Aim = RaceCameraShot::StartlineTargetMode;
// Indices into AllGroups() and into the track's own shots in ChooseFilm(); the order must be the
// same in all three places.
constexpr size_t kUsual = 0, kBoss = 1, kTutorial = 2, kSmash = 3;  // films

size_t FilmOfRace() {
    switch (CurrentRace::KindOfRace()) {
        case RaceEventType::Boss: return kBoss;
        case RaceEventType::FTUE: return kTutorial;
        case RaceEventType::Smash: return kSmash;
        default: return kUsual;
    }
}

// Metres to the right of the player; 0 when his rival is no ghost.
float GhostStartOffset() {
    const Ref<CarController> rival = CurrentRace::Exists() ? CurrentRace::Get()->RivalAICar : nullptr;
    if (!rival || !rival->IsReplayingGhost()) return 0;
    return rival->GhostStartOffsetIsSet() ? rival->GhostStartOffset() : rival->CalculateGhostStartOffset();
}

void PoseCar(const Ref<CarController>& car, const Ref<Node>& target, const Ref<Node>& wheel) {
    if (!car) return;
    if (target) car->GetNode()->SetWorldPose(target->WorldPose());
    if (!wheel || !car->Visuals) return;
    const float steer = Utils::ClampAngle(ToEuler(wheel->LocalRotation()).y), mph = wheel->LocalScale().y;
    const std::vector<Ref<Node>>& wheels = car->Visuals->WheelMeshes;
    // Turns a second are the speed in m/s over the wheel's circumference: with a radius of 0.35 m,
    // 60 mph is 26.8 / 2.2, about 12 turns.
    const float turns = mph * MathUtils::MPH2MS / (2 * kPi * CarController::UniformWheelRadius);
    // The heights are read from the left wheels and handed straight back, so a shot sets steering
    // and speed but not the height.
    car->Visuals->UpdateVisualWheels(wheels[CarWheel::FrontLeft]->LocalPosition().y,
                                     wheels[CarWheel::RearLeft]->LocalPosition().y, steer, steer, mph, mph,
                                     turns, turns, 0);
}

// Counts down and says once that the time has come.
bool RunsOut(float& timer) {
    // Below 0 means off, so a timer set to 0 still fires at the next step. With 0.01 left and a
    // step of 0.016 it falls to -0.006 and answers true, then false until it is set again.
    if (timer < 0) return false;
    timer -= Clock::Step();
    return timer < 0;
}

}  // namespace

DESCRIBE(StartCam, EventSubscriber) {
    ORDER(-10);  // cars that it drives stand in their place before anything follows them
    FIELDS(m_shotGroupEstablishing, m_shotGroupThree, m_shotGroupTwo, m_shotGroupOne,
           m_shotGroupEstablishingBoss, m_shotGroupThreeBoss, m_shotGroupTwoBoss, m_shotGroupOneBoss,
           m_shotGroupEstablishingFTUE, m_shotGroupThreeFTUE, m_shotGroupTwoFTUE, m_shotGroupOneFTUE,
           m_shotGroupEstablishingSmash, m_shotGroupThreeSmash, m_shotGroupTwoSmash, m_shotGroupOneSmash,
           m_playerCarTarget, m_opponentCarTarget, m_smashBoxTarget, m_raceStartOffset, m_wheelspinShot,
           m_wheelspinDelay);
    FIELDS(m_shotGroups, m_shotGroupsBoss, m_shotGroupsFTUE, m_shotGroupsSmash);
}

std::array<StartCam::Groups, 4> StartCam::AllGroups() const {
    return {{{&m_shotGroupEstablishing, &m_shotGroupThree, &m_shotGroupTwo, &m_shotGroupOne},
             {&m_shotGroupEstablishingBoss, &m_shotGroupThreeBoss, &m_shotGroupTwoBoss, &m_shotGroupOneBoss},
             {&m_shotGroupEstablishingFTUE, &m_shotGroupThreeFTUE, &m_shotGroupTwoFTUE, &m_shotGroupOneFTUE},
             {&m_shotGroupEstablishingSmash, &m_shotGroupThreeSmash, &m_shotGroupTwoSmash,
              &m_shotGroupOneSmash}}};
}

void StartCam::Subscribe() {
    SubscribeTo(GameEventCode::TiltControls_Off, [this] {
        // OnUpdate() writes a roll only while TiltRoll() gives one, so the last one would stay on
        // the camera.
        if (m_currentShot && m_currentShot->m_virtualCamera) m_currentShot->m_virtualCamera->m_roll = 0;
    });
}

void StartCam::Init(const Ref<CarController>& playerCar, const Ref<CarController>& opponentCar,
                    const Ref<Node>& smashObstacle, const EstablishingShots& trackShots) {
    const TestRaceRules test = CurrentRace::Exists() ? CurrentRace::Get()->Test : TestRaceRules();
    m_playerCar = playerCar;
    m_opponentCar = opponentCar;
    m_smashObstacle = smashObstacle;
    m_countdownCanStart = false;
    m_testRaceSimulateOffset = test.ShowsStartFilm && test.SimulatesGhostOffset;
    // Developers drive at once.
    m_shouldSkipIntro = !test.ShowsStartFilm && !CurrentRace::RaceEventPayload();
    // m_currentShot points into m_shots, which ChooseFilm() clears and fills again, so nothing may
    // be selected meanwhile.
    SelectShot(-1);
    GetNode()->SetWorldPose(playerCar->GetNode()->WorldPose());
    // SetSmashShots() further down reads the pose that this gives m_smashBoxTarget.
    FollowCars();
    DisableAllShots();

    const float offset =
        m_testRaceSimulateOffset ? playerCar->CalculateGhostStartOffset() : GhostStartOffset();
    const size_t kind = FilmOfRace();
    ChooseFilm(kind, trackShots, offset);
    // Without shots there is no film to clear the flags later, and the race would go on waiting.
    if (m_shots.empty()) return StopWaiting();

    // Shots are moved from where they stand, so another Init() must not add the offset a second
    // time.
    if (std::exchange(m_shouldOffset, false)) OffsetShots(offset);
    if (m_smashBoxTarget && std::exchange(m_shouldSetSmashShots, false)) SetSmashShots();
    ChooseCameraHeight();
    if (m_shouldSkipIntro) return StopWaiting();
    SelectShot(0);
    // The tutorial's first shot is selected but not yet played; OnRaceEstablishingShotStart()
    // plays it. Its cars already count as animated.
    if (kind == kTutorial) return AnimateCars(*m_currentShot);
    PlayCurrentShot();
}

// A ghost beside the player leaves no shot from the far side of the player's car.
void StartCam::ChooseFilm(size_t kind, const EstablishingShots& trackShots, float ghostStartOffset) {
    // Erased from the group itself, so these shots are gone for later films too.
    std::erase_if(m_shotGroupEstablishing.m_shots, [&](const RaceCameraShot& shot) {
        return (shot.m_targetMode == Aim::Leftmost && ghostStartOffset > 0) ||
               (shot.m_targetMode == Aim::Rightmost && ghostStartOffset < 0);
    });
    // A track's own shot for this kind of race replaces the establishing group; the countdown
    // still comes from the groups.
    const Ref<Animator> ownShot =
        std::array{trackShots.establishingShot, trackShots.establishingShotBoss,
                   trackShots.establishingShotFTUE, trackShots.establishingShotSmash}[kind];
    const Groups groups = AllGroups()[kind];
    m_shots.clear();
    if (ownShot)
        m_shots.emplace_back(ownShot);
    else
        groups.front()->AddOneTo(m_shots);
    // An empty group adds nothing, so a film may have fewer than four shots.
    for (const RaceCameraShotGroup* group : std::span(groups).subspan(1)) group->AddOneTo(m_shots);
}

void StartCam::OffsetShots(float ghostStartOffset) const {
    // A negative offset is a ghost on the player's left. At -4, shots aimed at the ghost or at the
    // leftmost car move 4 m against their own right axis; the others stay.
    const Aim outermost = ghostStartOffset < 0 ? Aim::Leftmost : Aim::Rightmost;
    for (const RaceCameraShot& shot : m_shots)
        if (shot.m_object && (shot.m_targetMode == Aim::Ghost || shot.m_targetMode == outermost))
            shot.m_object->SetPosition(shot.m_object->Position() + shot.m_object->Right() * ghostStartOffset);
    if (m_testRaceSimulateOffset && m_opponentCarTarget)
        m_opponentCarTarget->SetWorldPose(m_playerCar->GetNode()->WorldPose() *
                                          Pose{kRight * ghostStartOffset});
}

void StartCam::SetSmashShots() const {
    for (const RaceCameraShot& shot : m_shots)
        if (shot.m_object && shot.m_targetMode == Aim::Smash)
            shot.m_object->SetWorldPose(m_smashBoxTarget->WorldPose());
}

// The first shot may come with cameras named "…High" for a tall opponent, and "…Low" for any other.
void StartCam::ChooseCameraHeight() const {
    // Expects a film with at least one shot. Children with neither ending in their name are left
    // as they are.
    if (!m_shots.front().m_object) return;
    const bool isHigh =
        m_opponentCar && m_opponentCar->Visuals && m_opponentCar->Visuals->UseHighStartCameras;
    for (const Ref<Node>& part : m_shots.front().m_object->Children()) {
        if (part->Name().ends_with("High")) part->SetActive(isHigh);
        if (part->Name().ends_with("Low")) part->SetActive(!isHigh);
    }
}

void StartCam::StopWaiting() {
    if (!CurrentRace::Exists()) return;
    CurrentRace::Get()->RaceWaitingForIntro = CurrentRace::Get()->RaceWaitingForRaceStart = false;
}

void StartCam::DisableAllShots() const {
    for (const Groups& film : AllGroups())
        for (const RaceCameraShotGroup* group : film) group->Stop();
    for (const auto* groups : {&m_shotGroups, &m_shotGroupsBoss, &m_shotGroupsFTUE, &m_shotGroupsSmash})
        for (const RaceCameraShotGroup& group : *groups) group.Stop();
    // A track's own shot belongs to no group and is reached here alone.
    for (const RaceCameraShot& shot : m_shots) shot.Stop();
}

// ---------------------------------------------------------------- the moments of a race

void StartCam::OnRaceEstablishingShotStart() { PlayCurrentShot(); }

void StartCam::OnRaceCountdownStart() {
    m_countdownCanStart = true;
    // Cuts the establishing shot short. A film that is already further on, or has ended with -1,
    // isn't touched.
    if (m_currentShotID == 0) NextShot();
}

void StartCam::OnRestart() {
    CurrentRace& race = *CurrentRace::Get();
    race.RaceWaitingForIntro = false;
    race.RaceWaitingForRaceStart = true;
    m_countdownCanStart = true;
    DisableAllShots();
    // In a film of four, 1 begins the countdown and 3 is its last shot. A film too short for that
    // ends at once, which starts the race.
    const int first = m_shouldSkipIntro ? 3 : 1;
    if (first < static_cast<int>(m_shots.size())) return PlayShot(first);
    EndFilm();
}

// ---------------------------------------------------------------- the film

void StartCam::SelectShot(int id) {
    m_currentShotID = id;
    m_currentShot = id < 0 ? nullptr : &m_shots[static_cast<size_t>(id)];
    // Cleared with every selection, so a started shot is never null; OnUpdate() and OnLateUpdate()
    // rely on it.
    m_currentShotStarted = m_currentShotFinished = false;
}

void StartCam::PlayShot(int id) {
    SelectShot(id);
    PlayCurrentShot();
}

void StartCam::PlayCurrentShot() {
    if (!m_currentShot) return;
    const RaceCameraShot& shot = *m_currentShot;
    const int left = static_cast<int>(m_shots.size()) - m_currentShotID;
    m_currentShotStarted = true;
    m_shotTime = 0;
    m_wheelspinTimer = m_currentShotID == m_wheelspinShot ? m_wheelspinDelay : -1;
    // Counted from the end of the film: with four shots, shots 1, 2 and 3 show 3, 2 and 1.
    if (m_currentShotID > 0) CurrentRace::Get()->RaceStartCountdown = left;
    // A shot that drove the car leaves the next ones a new place to film.
    if (m_currentShotID > 0 && m_playerCar->IsAnimated)
        GetNode()->SetWorldPose(m_playerCar->GetNode()->WorldPose());
    shot.Play();
    // Asked after Play(), when the timeline knows its length. A last shot of 2 seconds with an
    // offset of 0.5 starts the race after 1.5. The floor of 0 matters, as RunsOut() takes a
    // negative timer as switched off.
    m_raceStartTimer = left == 1 ? std::max(shot.Duration() - m_raceStartOffset, 0.0f) : -1;
    // Comes last, because the check of IsAnimated above still has to see what the shot before
    // left.
    AnimateCars(shot);
}

void StartCam::AnimateCars(const RaceCameraShot& shot) const {
    m_playerCar->IsAnimated = static_cast<bool>(shot.m_targetPlayerCar);
    if (m_opponentCar) m_opponentCar->IsAnimated = static_cast<bool>(shot.m_targetOpponentCar);
}

void StartCam::NextShot() {
    if (!m_currentShot) return;
    // A shot that is skipped still brings its cars to where it would have left them.
    if (!m_currentShotStarted) PlayCurrentShot();
    if (const Ref<Animator>& timeline = m_currentShot->m_timelinePlayer) timeline->SkipToEnd();
    // Run by hand so that the cars take the timeline's final pose before the shot is switched off
    // and the next one looks where the player stands.
    OnLateUpdate();
    m_currentShot->Stop();
    if (m_currentShotID + 1 < static_cast<int>(m_shots.size())) return PlayShot(m_currentShotID + 1);
    EndFilm();
}

void StartCam::EndFilm() {
    SelectShot(-1);
    m_raceStartTimer = m_wheelspinTimer = -1;
    for (const RaceCameraShot& shot : m_shots) shot.Stop();
    // An empty shot has no targets, so both cars are given back to the drive.
    AnimateCars({});
    // Cleared here as well, since a film can end before the timer of its last shot was set or ran
    // out.
    CurrentRace::Get()->RaceWaitingForRaceStart = false;
}

// The first shot stays until the countdown may start.
void StartCam::OnUpdate() {
    if (!m_playerCar || !CurrentRace::Exists()) return;
    FollowCars();
    if (!m_currentShotStarted) return;
    if (const std::optional<float> roll = TiltRoll()) ApplyCameraRoll(m_currentShot->m_virtualCamera, *roll);
    if (RunsOut(m_wheelspinTimer)) m_playerCar->PlayStartlineWheelSpin();
    if (RunsOut(m_raceStartTimer)) CurrentRace::Get()->RaceWaitingForRaceStart = false;
    m_shotTime += Clock::Step();
    if (m_shotTime < m_currentShot->Duration()) return;
    // Told once, though a first shot that is held passes here every frame until the countdown may
    // start.
    if (!std::exchange(m_currentShotFinished, true) && m_currentShotID == 0)
        CurrentRace::Get()->RaceWaitingForIntro = false;
    if (m_currentShotID > 0 || m_countdownCanStart) NextShot();
}

void StartCam::OnLateUpdate() {
    if (!m_currentShotStarted) return;
    PoseCar(m_playerCar, m_currentShot->m_targetPlayerCar, m_currentShot->m_wheelPlayerCar);
    PoseCar(m_opponentCar, m_currentShot->m_targetOpponentCar, m_currentShot->m_wheelOpponentCar);
    // Again after OnUpdate(), because PoseCar() may just have moved the cars that the targets
    // follow.
    FollowCars();
}

// What is missing is looked for where the player stands.
void StartCam::FollowCars() const {
    const Ref<Node>& player = m_playerCar->GetNode();
    if (m_playerCarTarget) m_playerCarTarget->SetWorldPose(player->WorldPose());
    // In a simulated ghost start OffsetShots() has placed this target beside the player, and
    // following would undo that.
    if (m_opponentCarTarget && !m_testRaceSimulateOffset)
        m_opponentCarTarget->SetWorldPose((m_opponentCar ? m_opponentCar->GetNode() : player)->WorldPose());
    if (m_smashBoxTarget)
        m_smashBoxTarget->SetWorldPose((m_smashObstacle ? m_smashObstacle : player)->WorldPose());
}

}  // namespace torvex::game
