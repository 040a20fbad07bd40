// Films the start: the grid, then a shot for each step of the countdown. The race waits for both.
#pragma once

#include "engine/object/event_subscriber.h"
#include "game/cameras/race_camera_shot.h"

namespace torvex::game {

class CarController;

class StartCam : public EventSubscriber {
    REGISTERED(StartCam)
public:
    // A track's own first shots, for usual races, bosses, the tutorial and smash races. Any may be missing.
    struct EstablishingShots {
        Ref<Animator> establishingShot, establishingShotBoss, establishingShotFTUE, establishingShotSmash;
    };

    // Chooses the film for the race's kind and plays its first shot; the tutorial's waits until it is told.
    void Init(const Ref<CarController>& playerCar, const Ref<CarController>& opponentCar,
              const Ref<Node>& smashObstacle, const EstablishingShots& trackShots);
    void OnRaceEstablishingShotStart();
    void OnRaceCountdownStart();
    void OnRestart();  // from the countdown on
    void DisableAllShots() const;
    void PlayCurrentShot();
    void NextShot();  // after the last one the film ends
    bool IsPlaying() const { return m_currentShotStarted; }
    const std::vector<RaceCameraShot>& Shots() const { return m_shots; }  // the film

    void OnUpdate() override;
    void OnLateUpdate() override;

protected:
    void Subscribe() override;

private:
    using Groups = std::array<const RaceCameraShotGroup*, 4>;
    std::array<Groups, 4> AllGroups() const;  // usual races, bosses, the tutorial, smash races
    void ChooseFilm(size_t kind, const EstablishingShots& trackShots, float ghostStartOffset);
    void OffsetShots(float ghostStartOffset) const;
    void SetSmashShots() const;
    void ChooseCameraHeight() const;
    void SelectShot(int id);  // -1 for none
    void PlayShot(int id);
    void AnimateCars(const RaceCameraShot& shot) const;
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
    // Shots that are kept beside those and never chosen; they are only switched off.
    std::vector<RaceCameraShotGroup> m_shotGroups, m_shotGroupsBoss, m_shotGroupsFTUE, m_shotGroupsSmash;
    Ref<Node> m_playerCarTarget, m_opponentCarTarget, m_smashBoxTarget;  // what shots follow and look at
    float m_raceStartOffset = 0.5f;  // seconds from the start of the race to the end of the film
    int32_t m_wheelspinShot = 3;
    float m_wheelspinDelay = 0.2f;  // seconds

    Ref<CarController> m_playerCar, m_opponentCar;
    Ref<Node> m_smashObstacle;
    std::vector<RaceCameraShot> m_shots;
    const RaceCameraShot* m_currentShot = nullptr;  // none before and after the film
    int m_currentShotID = -1;
    bool m_currentShotStarted = false, m_currentShotFinished = false;
    float m_shotTime = 0;  // seconds since the shot began
    bool m_countdownCanStart = false, m_shouldSkipIntro = false;
    bool m_shouldOffset = true, m_shouldSetSmashShots = true;  // shots are moved once
    bool m_testRaceSimulateOffset = false;  // the opponent's target stands where a ghost would
    // Seconds left; below 0 when nothing is awaited.
    float m_raceStartTimer = -1, m_wheelspinTimer = -1;
};

}  // namespace torvex::game
