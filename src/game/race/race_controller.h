// The race that runs: its track, its cars, its rules, and what the backend makes of it. Cars read them here and tell
// what happens to them.
//
// Start at Race (race_routine.cpp): it tells a race from the grid to the result. Before it, OnStart sets the race up.
#pragma once

#include "core/json.h"
#include "engine/physics/physics.h"
#include "engine/uikit/screens/names.h"
#include "engine/uikit/sprite.h"
#include "game/cars/car_debug_upgrade_levels.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/user_tier.h"
#include "game/player/race_event_payload.h"
#include "game/tracks/track_data.h"

namespace torvex::game {

class CarController;
class CarInputsAI;
class CarInputsGhost;
class CarInputsLocal;
class IRaceEventManager;
struct CarSmashPointsTracking;
struct CarUpgrades;
class PhysicalProp;
class PropController;
class RaceCameras;
struct IStartRaceResponse;
struct RaceResult;
struct SealedResult;

class RaceController : public EventSubscriber {
    REGISTERED(RaceController)
public:
    // ---- seconds between the finish and its report: the finish is still being filmed
    static constexpr float kDelayedEndRaceWithTokenDelay = 0.75f;
    static constexpr float kDelayedEndSmashRaceWithTokenDelay = 3, kDelayedEndPvGRaceWithTokenDelay = 1.75f;
    static constexpr float kDelayedEndRaceWithoutTokenDelay = 2.5f;

    static constexpr float kCloseFinishThreshold =
        10;  // metres before the line where a close finish is noticed

    // How the opponents of live events drive.
    static constexpr const char *kAICarParamsBossName = "AICarParamsBoss",
                                *kAICarParamsTracksAndLapsName = "AICarParamsT&L",
                                *kAICarParamsTracksAndLapsBossName = "AICarParamsT&LBoss";
    static constexpr const char* kPlayerCarDebugUpgradesLevelKey = "PlayerCarDebugUpgrade{0}Level";

    // How a car finished.
    struct FinishingRecord {
        float Time = 0;  // seconds since the start
        Guid CarDataGUID;
        std::string CarVariantName;  // empty for the player's car
        Ref<game::CarController> CarController;
    };
    // What ranks a car.
    struct RacePositionData {
        int CarIndex = -1;  // place in OpponentCars; the player's car has the next one
        int Lap = 0;
        float RaceDistance = 0;       // metres
        float FinishTime = 0;         // seconds; 0 until it finishes
        float FinishPenetration = 0;  // metres over the line at that moment
        Ref<game::CarController> CarController;
    };

    static const Ref<RaceController>& Get() { return g_instance; }  // none outside races
    static bool Exists() { return static_cast<bool>(g_instance); }

    // ================ what outlives a race

    // The race to run next, running, or just over. Set before its scene loads.
    static const Shared<game::RaceEventPayload>& RaceEventPayload() { return g_payload; }
    static void SetRaceEventPayload(const Shared<game::RaceEventPayload>& payload);

    // ---- since the start of the program
    static inline int NumRacesThisSession = 0, NumPvGRacesThisSession = 0, NumRaceRestartsThisSession = 0;
    // ---- of the last race; "N/A" for a car that is missing
    static inline std::string LastPlayerCarName = "N/A";
    static inline std::vector<std::string> LastOpponentCarNames;
    static inline std::optional<CarDebugUpgradeLevels> PlayerCarDebugUpgradeLevels;  // in developers' races

    // The backend opens and closes every race that counts. Each question clears the first flag and sets the second
    // while it waits; who asks looks at them.
    static inline bool ReceivedNetworkResponse = false, WaitingForNetworkResponse = false;
    static bool NetworkRaceStart(const Shared<game::RaceEventPayload>& payload);  // false without a race
    // The same race again, paid again; false when the running one is none of the backend's.
    static bool NetworkRaceRetry(const Shared<RaceEventData>& raceEvent);
    static bool NetworkRaceRematchForAd(const Shared<game::RaceEventPayload>& payload);  // costs no fuel

    // ---- also for the managers of live events, who send their own ends
    struct EndRaceContent {
        Shared<UserTier> userTier;
        List<Shared<UserTier>> unlockedTiers;
        Shared<RaceEventRewardBreakdown> rewardsBreakdown;
        Shared<Prizes> prizes;
        std::vector<Shared<LootCratePrizes>> lootCratePrizes;
        Shared<Prizes> levelUpPrizes;
        Shared<Refunds> refunds;
        Shared<Prizes> rungLootCratePrizes;
        int32_t clubPointsSubbedOut = 0;
    };
    static void ReceiveStartRaceResponse(const IStartRaceResponse& response);
    static void ReceiveEndRaceResponseContent(const EndRaceContent& content);
    void FillRaceResult(RaceResult& result) const;  // all but the seal
    static void AddPayloadHash(SealedResult& result,
                               const JsonObject& payload);  // payload: the result, encoded
    // Shows, one by one, what a game that has just booted into this scene has to say; installed by the loading screen.
    static inline Routine (*showBootPopups)(std::string scene) = nullptr;

    // ================ the track

    // Takes over what the track brings.
    void SetTrack(const TrackData& track);

    Ref<SplinePath> Spline;
    Ref<Node> RacingLine;
    Ref<Node> FinishLine;
    Ref<Collider> FinishLineCollider;
    float RaceFinishDistance = 0;       // metres along the spline
    Ref<Collider> CloseFinishCollider;  // a little before it
    float MaxFinishingDistance = 30;    // metres that the road goes on for finished cars
    Ref<game::StartCam> StartCam;       // the track's own directors and first shots, where it has any
    Ref<FinishCam> FinishLineCam;
    Ref<Animator> EstablishingShot, EstablishingShotBoss, EstablishingShotFTUE, EstablishingShotSmash;
    Ref<game::RaceStartData> RaceStartData;
    Ref<game::TrackDriftZones> TrackDriftZones;
    Ref<game::TrackBrakingZones> TrackBrakingZones;
    Ref<game::TrackThrottleZones> TrackThrottleZones;
    Ref<game::TrackSpeedLimitZones> TrackSpeedLimitZones;
    std::vector<Ref<RaceBoostVolume>> TrackBoostVolumes;
    std::vector<Ref<RaceCheckpointVolume>> TrackCheckpointVolumes;  // none in races: waypoints judge a lap
    Ref<RaceSmashObstacleSpawner> SmashObstacleSpawner;
    std::vector<Ref<PhysicalProp>> PhysicalProps;
    std::vector<Ref<PropController>> PropControllers;
    bool IgnoreWrongWayCarReset = false, ResetCarOnSamePosition = false;
    bool ApplyCarSpecificSpeedLimit = false, CarHeadlightsOn = false, EnableFinishingSkidz = true;
    // ---- when its scene is started on its own
    std::string DefaultRaceEventName, DefaultCarVariant;
    TrackData::DefaultUpgradeData DefaultCarUpgrade;
    int32_t DefaultLapCount = 0, DefaultSmashSeed = 0, DefaultSmashTimeout = 0;
    bool DefaultPlayerToAI = false, DefaultToSmashEvent = false;

    // ---- what the track shows for some races, or for a part of one
    std::vector<Ref<Node>> RaceFurnitureArray, SmashFurnitureArray, DayFurnitureArray, NightFurnitureArray,
        StartLineFurnitureArray, FinishLineFurnitureArray;
    Ref<Node> HalloweenTrackDressing;

    // ================ the race

    Shared<RaceEventData> RaceEvent;
    // The track's scene was started on its own, by a developer: no payload, no backend, no lessons.
    bool IsPlayingFromScene = false, IsTestRace = false;
    bool WillBroadcastAnalytics = true;
    bool IsTutorialOpen() const;  // the player has yet to learn how to race
    Guid RaceEventGUID() const { return RaceEvent ? RaceEvent->ID : Guid(); }
    int TotalLapCount() const { return RaceEvent ? RaceEvent->LapCount : 0; }
    float RaceTimeout() const { return RaceEvent ? RaceEvent->RaceTimeout : 0; }  // seconds
    bool IsSmashRace() const;
    bool InTimedRace() const { return RaceTimeout() > 0; }
    Shared<RaceEventWinCondition> RaceWinCondition() const {
        return RaceEvent ? RaceEvent->WinCondition : nullptr;
    }

    Ref<CarController> PlayerCar;
    // ---- who drives it; the others are none
    Ref<CarInputsLocal> PlayerInputsLocal;
    Ref<CarInputsAI> PlayerInputsAI;
    Ref<CarInputsGhost> PlayerInputsGhost;  // only where developers watch a recorded drive

    std::vector<Guid> PlayerCarAugments;  // those that count in this race
    Ref<CarController> RivalAICar;        // whom the player has to beat; none in most races
    Shared<Texture> RivalAICarTexture;
    Shared<Sprite> RivalAICarSprite;  // his picture, for the results; none until it is taken
    std::vector<Ref<CarController>> OpponentCars;
    Ref<game::RaceCameras> RaceCameras;  // who films the race; none where nobody does
    const std::vector<Ref<CarController>>& RaceOpponents() const { return OpponentCars; }
    int RaceNumOpponents() const { return static_cast<int>(OpponentCars.size()); }

    // ---- what the start waits for; cleared by whoever shows it
    bool RaceWaitingForPlayer = false, RaceWaitingForIntro = false, RaceWaitingForFTUE = false,
         RaceWaitingForSmashIntro = false, RaceWaitingForRaceStart = false;
    int RaceStartCountdown = 0;  // seconds left
    bool RacingLineVisible = true;

    // ---- timing and result
    double RaceStartTime = 0, RaceEndTime = 0;  // game time; 0 before
    float RaceDuration = 0;                     // seconds
    int RacePlayerFinishPosition = -1,
        RaceRivalFinishPosition = -1;  // from 1; -1 before, and without a rival
    bool RaceWon = false, RaceTimedOut = false, RaceRestarting = false;
    int Restarts = 0;
    float RaceTopSpeedMPH = 0;
    std::vector<FinishingRecord> FinishingRecords;  // in the order of the finish
    int NumWallCollisions = 0, NumOpponentCollisions = 0;

    // ---- what the player dared; known at the finish
    int OvertakesTracked = 0, OvertakingPoints = 0, DraftingPoints = 0, DriftingPoints = 0, AirTimePoints = 0,
        TotalTorvexPoints = 0;
    float DraftingDistance = 0, DriftingDistance = 0;  // metres
    float AirTime = 0;                                 // seconds

    // ---- questions of the race display
    const std::vector<RacePositionData>& RacePositions() const {
        return m_racePositionData;
    }  // first to last
    RacePositionData RacePositionDataForCar(
        const Ref<CarController>& car) const;                     // empty when it doesn't race
    int GetCarRacePosition(const Ref<CarController>& car) const;  // from 1; -1 for a car that doesn't race
    int GetPlayerRacePosition() const { return GetCarRacePosition(PlayerCar); }
    int GetPlayerRaceLap() const;      // from 0; -1 before the first
    int GetPlayerSmashPoints() const;  // -1 when nobody counts them
    Vector3 GetLastSmashPropPosition() const;
    Vector3 GetLastSmashPropVelocity() const;
    double GetPlayerLapStartTime() const;
    std::span<const float> GetPlayerLapTime() const;
    const FinishingRecord* GetCarFinishingRecord(const Ref<CarController>& car) const;
    // How far a car had come when the race was over, 0 to 1, and when it would have finished; 0 before.
    float GetCarRacePercentComplete(const Ref<CarController>& car) const;
    static float GetCarRaceEstimatedFinishTime(float percentComplete, float playerFinishTime) {
        return percentComplete == 0 ? 0 : playerFinishTime / percentComplete;
    }

    void StartRacePositionData();  // once the cars exist
    void UpdateRacePositionData();

    // ---- wishes of the player
    bool EnableRestart() const;  // whether this race may be driven again
    void Restart();              // from the grid, with the same cars
    void Quit();
    void PrepareForPausedRaceRetry();  // the track is about to load again for the next try
    void OnCameraLookBackOn() { LookBack(true); }
    void OnCameraLookBackOff() { LookBack(false); }

    // ---- told by the result screen
    void OnTorvexPointsResults();
    void OnRewardsResults();
    // The results page calls it when the rewards have come; races that don't reach that page report without any.
    void BroadcastRaceEndAnalytics(const Shared<RaceEventRewardBreakdown>& breakdown = nullptr) const;

    // ---- told by the cars
    void OnCarEntersCollision(const Ref<CarController>& car, const Contact& collision);
    void OnPlayerCarEntersTrigger(const Ref<CarController>& car, const Ref<Collider>& collider);
    void OnCarFinishedRace(const Ref<CarController>& car);

    // ---- what developers' races do in another way
    virtual bool PlayerSuperBoostModeActive() const;
    virtual bool IsAttemptingSuperBoostBossRace() const;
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

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;

    // Simulated time runs too fast for a person, so a computer driver takes the player's place, unless a script plays.
    static bool IsPlayerAway();

protected:
    void Subscribe() override;
    // By the event's condition, from the places and what the player dared.
    bool IsWon(int playerPosition, int rivalPosition) const;

    static inline int RaceCountdownTime = 4;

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

    void GatherOpponentCarData();  // those of the race event
    // Drivers of that name instead of the event's; with the flag, cars upgraded like the player's.
    void CreateOpponentCars(int rivalLod, int opponentLod, const std::string& paramsOverride,
                            bool matchPlayerUpgrades);
    Ref<CarController> CreateAICar(const Opponent& opponent, int index, int lod,
                                   const std::string& paramsOverride, bool matchPlayerUpgrades);

private:
    // ---- before the first frame (race_controller.cpp)
    void GatherLastCarNames();
    void InitRaceCameras();
    Routine CaptureRivalCar();
    void RivalAICarImageCallback(const Shared<Texture>& picture);
    // Lessons and popups are still being made; no race waits for a missing one.
    template <class Name>
    static bool CanShow(Name name) {
        return !Resources::PathOf("templates", NameOf(name)).empty();
    }
    void FailToStart(const std::string& why);

    // ---- what the track shows (race_furniture.cpp)
    static Ref<Collider> FindFinishLineCollider(const TrackData& track);
    void CreateCloseFinishCollider();
    void ShowFurniture();
    void ShowFinishFurniture(bool isFinish);
    void ShowRacingLine(bool isVisible);

    // ---- creation (race_cars.cpp)
    CarUpgrades ChoosePlayerUpgrades();
    void CreatePlayerInputs();
    int RivalIndex() const;  // among the opponents; -1 when nobody in particular is to be beaten
    Ref<RaceStartPosition> FindStartPosition(const Opponent& opponent, int index) const;

    // ---- from the grid to the result (race_routine.cpp)
    Routine Race();
    void CountRace() const;
    Routine WarmUpShaders();
    Routine Settle(bool isFTUERace);
    Routine PrewarmLessons();
    Routine Intro();
    Routine TeachSteering();
    Routine Countdown();
    bool IsPlayerRacing() const;
    bool HasPassedMidPoint() const;
    float ElapsedTime() const { return static_cast<float>(Clock::Time() - RaceStartTime); }
    void LookBack(bool isOn);

    // ---- things to smash (race_smash.cpp)
    void SetupSmashEvent();
    Routine ExplainSmashing();
    void KeepSmashResult() const;
    void ResetProps() const;
    const CarSmashPointsTracking* PlayerSmashTracking() const;

    // ---- how it was played (race_reports.cpp)
    void ReportStart() const;
    void ReportFrame(float raceTotalDistance, bool isMidPoint);
    void SampleSpeedCurve(float raceTotalDistance);
    void ReportBreak(bool isRestart) const;
    void UpdateAnalyticsFrameRate();

    // ---- touches (race_contacts.cpp)
    void FilmCloseFinish();
    void CountCollision(const Ref<Node>& other);
    void HearCollision(const CarController& car, const Ref<Node>& other);

    // ---- who is where, and who wins (race_positions.cpp)
    float CalculateCarRaceDistance(const CarController& car) const;
    void CheckWinCondition(int playerPosition, int rivalPosition);
    void TakeSkillResults();

    // ---- the backend (race_requests.cpp)
    void NetworkRaceEnd();
    void AddGoalProgress(RaceResult& result) const;
    static void ReceivePrizes(const Shared<Prizes>& prizes, const Shared<Refunds>& refunds);

    // ---- the way out (race_end.cpp)
    Routine DelayedEndRace();
    Routine DelayedEndRaceWithoutToken();
    bool EndsWithoutReport(const IRaceEventManager& manager);
    Routine ReportToEvent(Ref<IRaceEventManager> manager, float delay);
    Routine DelayedEndRaceAfterEventFinish(LocalisationKeys message, std::string eventName);

    std::vector<RacePositionData> m_racePositionData, m_raceEndPositionData;
    bool MidPointLogicDone = false, BoostAnalyticSent = false;
    float PreviousTimeScale = 0, MeanFrameRate = 0;
    int FrameCount = 0;
    Ref<Node> LastAnalyticsCollisionObject;
    double LastAnalyticsCollisionTime = 0;
    Ref<Node> LastAudioCollisionObject;
    double LastAudioCollisionTime = 0;
    // The drive as a line of samples, for the report at the end.
    std::vector<float> RaceSpeedCurveTimes, RaceSpeedCurveSpeeds;
    std::vector<int> RaceSpeedCurveXPositions, RaceSpeedCurveZPositions;

    static inline Ref<RaceController> g_instance;
    static inline Shared<game::RaceEventPayload> g_payload;
};

}  // namespace torvex::game
