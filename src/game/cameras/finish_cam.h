// Films the finish at its line, then the player's car while the results are shown.
#pragma once

#include "game/cameras/race_camera_shot.h"

namespace torvex {
class Collider;
class SplinePath;
}  // namespace torvex

namespace torvex::game {

class CarController;

class FinishCam : public Component {
    REGISTERED(FinishCam)
public:
    void Init(const Ref<CarController>& playerCar, const Ref<CarController>& opponentCar,
              const Ref<SplinePath>& spline, const Ref<Collider>& finishLineCollider);
    void Restart(const Ref<CarController>& playerCar);  // the same race again: nothing is filmed yet
    void OnCloseFinish();  // the rival is near; what follows is filmed after that shot
    void OnRaceFinished(bool didWin);
    void OnTorvexPointsResults();
    void OnRewardsResults() {}  // the results' shot goes on
    void NextShot(int shotID);  // past the end the last one stays
    void DisableAllShots() const;
    const std::vector<RaceCameraShot>& Shots() const { return m_shots; }  // the film

    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    using Groups = std::vector<RaceCameraShotGroup>;
    std::array<const Groups*, 7> AllGroups() const;
    void Add(const Groups& groups);
    void AddWon(const Groups& groups);
    void StandAt(float tf);
    void StandAtFinish(const Ref<Collider>& finishLineCollider);
    void StandNearCar();
    void ShowSmashWinObjects(bool complete, bool incomplete) const;
    void FollowCars() const;

    // ---- each film takes one shot of each group
    Groups m_shotGroupsCloseFinish, m_shotGroupsWin, m_shotGroupsLose, m_shotGroupsBoss, m_shotGroupsFTUE,
        m_shotGroupsTimeOut, m_shotGroupsResults;
    Ref<Node> m_playerCarTarget, m_opponentCarTarget;  // what shots follow and look at
    Ref<Node> m_playerCarTrackAimTarget;               // at the player's car, facing the middle of the track
    // What a won smash race shows with all its stars, and with fewer.
    std::vector<Ref<Node>> m_completeWinSmashObjects, m_incompleteWinSmashObjects;

    Ref<CarController> m_playerCar, m_opponentCar;
    Ref<SplinePath> m_spline;
    Pose m_finish;  // of the middle of the road at the line
    std::vector<RaceCameraShot> m_shots;
    int m_currentShotID = -1, m_firstResultsShot = -1;
    float m_shotTimer = 0;  // seconds left
    bool m_closeFinish = false;
};

}  // namespace torvex::game
