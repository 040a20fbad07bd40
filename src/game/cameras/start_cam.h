// Films the start: the grid, then a shot for each step of the countdown. The race waits for both.
#pragma once

#include "game/cameras/race_camera_shot.h"

namespace torvex::game {

class CarController;

class StartCam : public Component {
    REGISTERED(StartCam)
public:
    // Chooses the film for the race's kind and plays its first shot; the tutorial's waits until it is told.
    void Init(const Ref<CarController>& playerCar, const Ref<CarController>& opponentCar);
    void OnRaceEstablishingShotStart();
    void OnRaceCountdownStart();
    void OnRestart();  // from the countdown on
    bool IsPlaying() const { return m_currentShotID >= 0; }

    void OnUpdate() override;

private:
    using Groups = std::array<const RaceCameraShotGroup*, 4>;
    std::array<Groups, 4> AllGroups() const;  // usual races, bosses, the tutorial, smash races
    void DisableAllShots() const;
    void PlayShot(int id);
    void PlayCurrentShot();
    void NextShot();
    void EndFilm();
    void FollowCars() const;
    static void StopWaiting();  // for a film that there isn't

    // ---- one shot of each group makes a film
    RaceCameraShotGroup m_shotGroupEstablishing, m_shotGroupThree, m_shotGroupTwo, m_shotGroupOne;
    RaceCameraShotGroup m_shotGroupEstablishingBoss, m_shotGroupThreeBoss, m_shotGroupTwoBoss,
        m_shotGroupOneBoss;
    RaceCameraShotGroup m_shotGroupEstablishingFTUE, m_shotGroupThreeFTUE, m_shotGroupTwoFTUE,
        m_shotGroupOneFTUE;
    RaceCameraShotGroup m_shotGroupEstablishingSmash, m_shotGroupThreeSmash, m_shotGroupTwoSmash,
        m_shotGroupOneSmash;
    Ref<Node> m_playerCarTarget, m_opponentCarTarget;  // what shots follow and look at
    float m_raceStartOffset = 0.5f;  // seconds from the start of the race to the end of the film
    int32_t m_wheelspinShot = 3;
    float m_wheelspinDelay = 0.2f;  // seconds

    Ref<CarController> m_playerCar, m_opponentCar;
    std::vector<RaceCameraShot> m_shots;  // the film
    int m_currentShotID = -1;             // -1 while nothing is filmed
    float m_shotTime = 0;                 // seconds since the shot began
    bool m_countdownCanStart = false, m_shouldSkipIntro = false;
    // Seconds left; below 0 when nothing is awaited.
    float m_raceStartTimer = -1, m_wheelspinTimer = -1;
};

}  // namespace torvex::game
