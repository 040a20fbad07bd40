/*
 * Puts together a list of camera shots for the end of a race and plays them one after another by
 * timer. Init places the node at the finish and remembers that pose, and Restart returns to it
 * with an empty list. A close finish may start the film early, in which case the result of the
 * race is appended behind the shot that is playing; otherwise OnRaceFinished starts it. While a
 * shot is current, OnUpdate counts it down and OnLateUpdate carries the cars' poses to the target
 * nodes.
 */
#include "game/cameras/finish_cam.h"

#include "engine/physics/physics.h"
#include "game/base/game.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"

namespace torvex::game {

DESCRIBE(FinishCam, Component) {
    FIELDS(m_shotGroupsCloseFinish, m_shotGroupsWin, m_shotGroupsLose, m_shotGroupsBoss, m_shotGroupsFTUE,
           m_shotGroupsTimeOut, m_shotGroupsResults, m_playerCarTarget, m_opponentCarTarget,
           m_playerCarTrackAimTarget, m_completeWinSmashObjects, m_incompleteWinSmashObjects);
}

// DisableAllShots reaches the shots through this list, so a new set of groups has to be added here
// as well, and the array's size raised.
std::array<const FinishCam::Groups*, 7> FinishCam::AllGroups() const {
    return {&m_shotGroupsCloseFinish, &m_shotGroupsWin,     &m_shotGroupsLose,   &m_shotGroupsBoss,
            &m_shotGroupsFTUE,        &m_shotGroupsTimeOut, &m_shotGroupsResults};
}

void FinishCam::Init(const Ref<CarController>& playerCar, const Ref<CarController>& opponentCar,
                     const Ref<SplinePath>& spline, const Ref<Collider>& finishLineCollider) {
    m_opponentCar = opponentCar;
    m_spline = spline;
    StandAtFinish(finishLineCollider);
    // Stored after the node has been placed, because StandNearCar may move it later and Restart
    // needs the way back.
    m_finish = GetNode()->WorldPose();
    Restart(playerCar);
}

void FinishCam::DisableAllShots() const {
    for (const Groups* groups : AllGroups())
        for (const RaceCameraShotGroup& group : *groups) group.Stop();
}

void FinishCam::Restart(const Ref<CarController>& playerCar) {
    m_playerCar = playerCar;
    DisableAllShots();
    ShowSmashWinObjects(false, false);
    m_shots.clear();
    // The index must go back to -1 together with the cleared list, since NextShot uses it to find
    // the shot to stop.
    m_currentShotID = m_firstResultsShot = -1;
    m_closeFinish = false;
    GetNode()->SetWorldPose(m_finish);
}

// ---------------------------------------------------------------- where it stands

void FinishCam::StandAtFinish(const Ref<Collider>& finishLineCollider) {
    if (m_spline) {
        const Spline& course = m_spline->InWorld();
        // With a spline but no finish line the node stands at 1, the end of the course.
        return StandAt(finishLineCollider ? course.Nearest(finishLineCollider->GetNode()->Position()) : 1);
    }
    if (finishLineCollider) return GetNode()->SetWorldPose(finishLineCollider->GetNode()->WorldPose());
    Debug::LogWarning("Not able to position finish cams due to missing spline and finish line.");
}

void FinishCam::StandNearCar() {
    if (!m_spline || !m_playerCar)
        return Debug::LogWarning("Not able to position finish cams due to missing spline and car.");
    const Spline& course = m_spline->InWorld();
    const Vector3 car = m_playerCar->GetNode()->Position();
    StandAt(course.Nearest(car));
    if (!m_playerCarTrackAimTarget) return;

    constexpr int kSamples = 10;
    Vector3 middle(0);
    // Averages ten points at 0, 0.1 and so on to 0.9 along the course as a rough middle of the
    // track. The aim node is turned from the car towards it; FollowCars later moves only its
    // position, so this rotation lasts.
    for (int i = 0; i < kSamples; ++i)
        middle += course.At(static_cast<float>(i) / kSamples).position / float{kSamples};
    m_playerCarTrackAimTarget->SetWorldPose({car, LookRotation(middle - car)});
}

// In the middle of the road, on the ground.
void FinishCam::StandAt(float tf) {
    constexpr size_t kLateral = 2;  // how far racing cars may go to the left and right
    constexpr float kAbove = 5, kRayLength = 50;
    const Spline& course = m_spline->InWorld();
    const Spline::Frame frame = course.At(tf);
    const Vector3 lateral = course.Value(kLateral, tf);
    // The two limits are signed offsets along the right vector, and their mean is the middle of
    // the road: -4 and 6 move the point 1 to the right of the spline.
    Pose pose{frame.position + frame.right * ((lateral.x + lateral.y) / 2), frame.Rotation()};
    // The ray starts 5 above the point, so ground slightly higher than the spline is found too,
    // and reaches 45 below it. Without a hit the pose stays on the spline.
    if (const RayHit ground = Physics::RayCast(pose.position + kUp * kAbove, -kUp, kRayLength)) {
        pose.position = ground.point;
        // Tilts the pose just as far as its up vector needs to meet the ground's normal, which
        // otherwise keeps its heading.
        pose.rotation = TurnFromTo(pose.rotation * kUp, ground.normal) * pose.rotation;
    }
    GetNode()->SetWorldPose(pose);
}

// ---------------------------------------------------------------- the moments of a race

void FinishCam::Add(const Groups& groups) {
    for (const RaceCameraShotGroup& group : groups) group.AddOneTo(m_shots);
}

// Most shots look along the road, where those who came in before him stand in the way. The last one stands close by.
void FinishCam::AddWon(const Groups& groups) {
    Add(groups);
    // back() needs an element in both lists, so either being empty ends it here, with the shots
    // from Add left as they are.
    if (groups.empty() || groups.back().m_shots.empty()) return;
    if (CurrentRace::Get()->GetPlayerRacePosition() > 1) m_shots.back() = groups.back().m_shots.back();
}

void FinishCam::OnCloseFinish() {
    m_shots.clear();
    Add(m_shotGroupsCloseFinish);
    // Without a close-finish shot the flag stays false, and OnRaceFinished starts the film itself.
    m_closeFinish = !m_shots.empty();
    NextShot(0);
}

void FinishCam::OnRaceFinished(bool didWin) {
    const RaceEventType kind = CurrentRace::KindOfRace();
    const bool isSmash = kind == RaceEventType::Smash;
    // After a close finish the list holds the shot that is playing, so the new ones go behind it.
    if (!m_closeFinish) m_shots.clear();
    // The order of the cases matters: FTUE comes first whatever didWin says, and a smash race that
    // ran out of time doesn't count as won even if didWin is true. It then shares the time-out
    // shots with lost smash races and timed races.
    if (kind == RaceEventType::FTUE) {
        AddWon(m_shotGroupsFTUE);
    } else if (didWin && !(isSmash && CurrentRace::Get()->RaceTimedOut)) {
        AddWon(m_shotGroupsWin);
        const bool hasAllStars = isSmash && CurrentRace::Get()->HasAllSmashStars();
        if (isSmash) ShowSmashWinObjects(hasAllStars, !hasAllStars);
    } else if (isSmash || CurrentRace::Get()->InTimedRace()) {
        // Here the car may be far from the line, so the node moves to the road beside it.
        StandNearCar();
        Add(m_shotGroupsTimeOut);
    } else {
        Add(m_shotGroupsLose);
    }
    if (kind == RaceEventType::Boss) Add(m_shotGroupsBoss);
    // Taken before the results are added, so it is the index of their first shot: one close-finish
    // shot and two for the win give 3. If no results shot follows, it lies past the end and
    // NextShot ignores it.
    m_firstResultsShot = static_cast<int>(m_shots.size());
    Add(m_shotGroupsResults);
    if (!m_closeFinish) NextShot(0);
}

void FinishCam::ShowSmashWinObjects(bool complete, bool incomplete) const {
    for (const Ref<Node>& object : m_completeWinSmashObjects)
        if (object) object->SetActive(complete);
    for (const Ref<Node>& object : m_incompleteWinSmashObjects)
        if (object) object->SetActive(incomplete);
}

void FinishCam::OnTorvexPointsResults() {
    // Skips whatever is left before the results, but never goes back once the film has passed
    // their first shot. Before the race is finished the index is -1, which leads to no change.
    if (m_firstResultsShot >= m_currentShotID) NextShot(m_firstResultsShot);
}

// ---------------------------------------------------------------- the film

void FinishCam::NextShot(int shotID) {
    if (shotID < 0 || shotID >= std::ssize(m_shots)) return;
    // The old shot is stopped only after the range check, so a request past the end leaves the
    // last one playing.
    if (m_currentShotID >= 0) m_shots[static_cast<size_t>(m_currentShotID)].Stop();
    m_currentShotID = shotID;
    const RaceCameraShot& shot = m_shots[static_cast<size_t>(shotID)];
    shot.Play();
    m_shotTimer = shot.Duration();
}

void FinishCam::OnLateUpdate() {
    if (m_currentShotID >= 0) FollowCars();
}

void FinishCam::OnUpdate() {
    if (m_currentShotID < 0) return;
    m_shotTimer -= Clock::Step();
    // After the last shot the timer stays below zero and this asks again each frame, without
    // effect. Should shots be appended meanwhile, the next frame moves on to them.
    if (m_shotTimer <= 0) NextShot(m_currentShotID + 1);
}

void FinishCam::FollowCars() const {
    if (m_playerCarTarget && m_playerCar)
        m_playerCarTarget->SetWorldPose(m_playerCar->GetNode()->WorldPose());
    // Only the position is copied, to keep the rotation that StandNearCar gave this node.
    if (m_playerCarTrackAimTarget && m_playerCar)
        m_playerCarTrackAimTarget->SetPosition(m_playerCar->GetNode()->Position());
    if (m_opponentCarTarget && m_opponentCar)
        m_opponentCarTarget->SetWorldPose(m_opponentCar->GetNode()->WorldPose());
}

}  // namespace torvex::game
