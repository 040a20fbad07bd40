// Runs a race from the grid to a stored result. CurrentRace has what cars and cameras read of it.
//
// Start at Race (race_routine.cpp): it tells a race from the grid to the result. Before it, OnStart sets the race up.
// Each step has a file of its own, named after it.
#pragma once

#include "engine/physics/physics.h"
#include "engine/uikit/screens/names.h"
#include "engine/uikit/sprite.h"
#include "game/cars/car_debug_upgrade_levels.h"
#include "game/live_events/race_messages.h"
#include "game/race/race_positions.h"
#include "game/race/race_reports.h"

namespace torvex::game {

class CarInputsAI;
class CarInputsGhost;
class CarInputsLocal;
class IRaceEventManager;
class RaceCameras;

class RaceController : public CurrentRace, public RaceMessages, public RaceRanking {
    REGISTERED(RaceController)
public:
    // Seconds between the finish and its report: the finish is still being filmed.
    static constexpr float kDelayedEndRaceWithTokenDelay = 0.75f;
    static constexpr float kDelayedEndSmashRaceWithTokenDelay = 3, kDelayedEndPvGRaceWithTokenDelay = 1.75f;
    static constexpr float kDelayedEndRaceWithoutTokenDelay = 2.5f;

    static Ref<RaceController> Get() {
        return CurrentRace::Get().As<RaceController>();
    }  // none outside races

    // ---- since the start of the program
    static inline int NumRacesThisSession = 0, NumPvGRacesThisSession = 0, NumRaceRestartsThisSession = 0;
    // ---- of the last race, empty before the first; "N/A" for a car that is missing
    static inline std::string LastPlayerCarName;
    static inline std::vector<std::string> LastOpponentCarNames;
    static inline std::optional<CarDebugUpgradeLevels> PlayerCarDebugUpgradeLevels;  // in developers' races

    // ---- which cars it has, and who drives them
    struct Opponent {
        Shared<CarData> Data;
        std::string Variant;
        int VariantIndex = 0;     // in the race event's lists
        Shared<CarVariant> Look;  // that has no name of its own; comes first
    };
    Shared<CarData> PlayerCarData;
    std::string PlayerCarVariant;
    std::vector<Opponent> OpponentCarData;
    Shared<TierUpgradesData> PlayerCarUpgrades;  // of its tier
    Ref<CarInputsLocal> PlayerInputsLocal;       // one of these three drives; the others are none
    Ref<CarInputsAI> PlayerInputsAI;
    Ref<CarInputsGhost> PlayerInputsGhost;  // only where developers watch a recorded drive
    Shared<Texture> RivalAICarTexture;
    Shared<Sprite> RivalAICarSprite;     // the rival's picture, for the results; none until it is taken
    Ref<game::RaceCameras> RaceCameras;  // who films the race; none where nobody does

    bool WillBroadcastAnalytics = true, RacingLineVisible = true, RaceRestarting = false;
    RaceRecorder Recorder;

    void StartRacePositionData();  // once the cars exist
    void UpdateRacePositionData();
    int GetPlayerRacePosition() const override { return GetCarRacePosition(PlayerCar); }
    // How far a car had come when the race was over, 0 to 1; 0 before.
    float GetCarRacePercentComplete(const Ref<CarController>& car) const;
    // By the event's condition, from the places and what the player dared.
    bool IsWon(int playerPosition, int rivalPosition) const;
    int RivalIndex() const;  // among the opponents; -1 when nobody in particular is to be beaten

    // ---- wishes of the player
    bool EnableRestart() const;  // as the rules say; fuel and tickets are another matter
    void Restart();              // from the grid, with the same cars
    void Quit();
    void PrepareForPausedRaceRetry();  // the track is about to load again for the next try
    void OnCameraLookBackOn();
    void OnCameraLookBackOff();

    // ---- told by the result screen
    void OnTorvexPointsResults();
    void OnRewardsResults();
    // The results page calls it when the rewards have come; races that don't reach that page report without any.
    void BroadcastRaceEndAnalytics(const Shared<RaceEventRewardBreakdown>& breakdown = nullptr) const;

    // ---- what developers' races do in another way
    virtual void SetupRaceEvent();
    virtual void GatherCarData();
    virtual void CreateCars(int playerLod, int rivalLod, int opponentLod);
    virtual void CreateSFX();  // in game/race/race_sounds.cpp
    virtual int GetRaceCountdownTime() const { return RaceCountdownTime; }
    virtual bool ShouldRestartRaceWhenFinished() const { return false; }
    virtual bool IsRaceRestarting() const { return RaceRestarting; }
    virtual bool HUDAlwaysOff() const;
    virtual void PerformRaceEndedSceneChange();
    virtual void PerformRaceExitSceneChange();  // the player left before the end
    virtual void RaceStarted();
    virtual void RaceTick(float /*raceTime*/, float /*distance*/) {}  // in each frame; metres since the last
    virtual void RaceFinished(int playerPosition, int rivalPosition, float totalDistance);
    virtual void OnCarCollidedWithWall(const Ref<CarController>& /*car*/, float /*kiloNewtons*/) {}

    void OnCarEntersCollision(const Ref<CarController>& car, const Contact& collision) override;
    void OnPlayerCarEntersTrigger(const Ref<CarController>& car, const Ref<Collider>& collider) override;
    void OnCarFinishedRace(const Ref<CarController>& car) override;
    void OnPlayerCarReset() override;
    bool IsSeenFromCar() const override;
    bool IsFilmedFromGrill() const override;
    bool HasAllSmashStars() const override;

    void OnStart() override;
    void OnDestroy() override;
    void OnAppQuit() override;

    // Simulated time runs too fast for a person, so a computer driver takes the player's place, unless a script plays.
    static bool IsPlayerAway();

protected:
    static inline int RaceCountdownTime = 4;

    void Subscribe() override;
    void GatherOpponentCarData();  // those of the race event
    // Drivers of that name instead of the event's; with the flag, cars upgraded like the player's.
    void CreateOpponentCars(int rivalLod, int opponentLod, const std::string& paramsOverride,
                            bool matchPlayerUpgrades);
    Ref<CarController> CreateAICar(const Opponent& opponent, int index, int lod,
                                   const std::string& paramsOverride, bool matchPlayerUpgrades);

private:
    void FailToStart(const std::string& why);
    Routine CaptureRivalCar();
    float WholeRaceDistance() const;  // metres, all laps

    Routine Race();
    Routine Settle(bool isFTUERace);
    Routine Intro();
    Routine TeachSteering();
    Routine ExplainSmashing();
    Routine Countdown();
    void CheckWinCondition(int playerPosition, int rivalPosition);

    Routine DelayedEndRace(float delay);
    Routine DelayedEndRaceWithoutToken();
    Routine DelayedEndRaceAfterEventFinish(LocalisationKeys message, std::string eventName);
    void Report();

    std::function<void()> m_report;  // tells the backend how the race ended; none once it has run
};

}  // namespace torvex::game
