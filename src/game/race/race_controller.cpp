#include "game/race/race_controller.h"

#include "engine/input/script.h"
#include "engine/object/scene.h"
#include "engine/render/renderer.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/cameras/car_image_capture.h"
#include "game/cameras/race_cameras.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/ftue_manager.h"
#include "game/scenery/device_quality.h"
#include "game/scenery/place_lighting.h"
#include "game/scenery/reflection_cubemap.h"
#include "game/tracks/collision_layers.h"
#include "game/tracks/prop_controller.h"
#include "game/tracks/smash_obstacles.h"
#include "game/tracks/track_select.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

DESCRIBE(RaceController, EventSubscriber) {}

void RaceController::OnCreate() {
    EventSubscriber::OnCreate();
    g_instance = this;
}

void RaceController::Subscribe() {
    SubscribeTo(GameEventCode::ShowRacingLineOptionChanged, [this](const Value& payload) {
        if (const auto isVisible = payload.If<bool>()) ShowRacingLine(*isVisible);
    });
    SubscribeTo(GameEventCode::ShowOpponentGhostOptionChanged, [this](const Value& payload) {
        const auto isShown = payload.If<bool>();
        if (!isShown || !RivalAICar) return;
        RivalAICar->HideGhost = !*isShown;
        RivalAICar->ChangeGhostLight(*isShown);
    });
}

void RaceController::OnDestroy() {
    EventSubscriber::OnDestroy();
    if (PlayerCar) Destroy(PlayerCar->GetNode());
    for (const Ref<CarController>& car : OpponentCars)
        if (car) Destroy(car->GetNode());
    if (g_instance == Ref<RaceController>(this)) g_instance = nullptr;
}

void RaceController::SetTrack(const TrackData& track) {
    Spline = track.Spline();
    RacingLine = track.RacingLine();
    FinishLine = track.FinishLine();
    FinishLineCollider = FindFinishLineCollider(track);
    MaxFinishingDistance = track.MaxFinishingDistance();
    RaceStartData = track.RaceStartData();
    TrackDriftZones = track.TrackDriftZones();
    TrackBrakingZones = track.TrackBrakingZones();
    TrackThrottleZones = track.TrackThrottleZones();
    TrackSpeedLimitZones = track.TrackSpeedLimitZones();
    TrackBoostVolumes = track.TrackBoostVolumes();
    SmashObstacleSpawner = track.TrackSmashObstacleSpawner();
    IgnoreWrongWayCarReset = track.IgnoreWrongWayCarReset();
    ResetCarOnSamePosition = track.ResetCarOnSamePosition();
    ApplyCarSpecificSpeedLimit = track.ApplyCarSpecificSpeedLimit();
    CarHeadlightsOn = track.CarHeadlightsOn();
    EnableFinishingSkidz = track.EnableFinishingSkidz();
    DefaultRaceEventName = track.DefaultRaceEventName();
    DefaultCarVariant = track.DefaultCarVariant();
    DefaultLapCount = track.DefaultLapCount();
    DefaultPlayerToAI = track.DefaultPlayerToAI();
    DefaultCarUpgrade = track.DefaultCarUpgrade();
    DefaultToSmashEvent = track.DefaultToSmashEvent();
    DefaultSmashSeed = track.DefaultSmashEventSeed();
    DefaultSmashTimeout = track.DefaultSmashEventTimeout();
    RaceFurnitureArray = track.RaceFurnitureArray();
    SmashFurnitureArray = track.SmashFurnitureArray();
    DayFurnitureArray = track.DayFurnitureArray();
    NightFurnitureArray = track.NightFurnitureArray();
    StartLineFurnitureArray = track.StartLineFurnitureArray();
    FinishLineFurnitureArray = track.FinishLineFurnitureArray();
    HalloweenTrackDressing = track.HalloweenTrackDressing();
    StartCam = track.m_startCam;
    FinishLineCam = track.m_finishLineCam;
    EstablishingShot = track.m_establishingShot;
    EstablishingShotBoss = track.m_establishingShotBoss;
    EstablishingShotFTUE = track.m_establishingShotFTUE;
    EstablishingShotSmash = track.m_establishingShotSmash;
    CreateCloseFinishCollider();
}

// ---------------------------------------------------------------- before the first frame

void RaceController::OnStart() {
    ReflectionCubemaps::Find();
    if (!Spline) return FailToStart("No spline found for RaceController.");
    SetupRaceEvent();
    if (!RaceEvent) return FailToStart("RaceController:SetupRaceEvent - RaceEvent is null!");

    ShowRacingLine(VantorPlayerPrefs::GetBool("HUD.ShowRacingLine", true));
    ShowFurniture();
    PhysicalProps = All<PhysicalProp>();
    PropControllers = All<PropController>();
    if (IsSmashRace()) SetupSmashEvent();
    if (Renderer::IsRunning()) PlaceLighting::Along(Spline->InWorld());
    GatherCarData();
    GatherLastCarNames();
    Debug::Log("{0:F3}: Create SFX", Clock::RealTime());
    CreateSFX();
    Debug::Log("{0:F3}: Create Cars", Clock::RealTime());
    CreateCars(DeviceQuality::PlayerCarInRaceLod(), DeviceQuality::RivalCarInRaceLod(),
               DeviceQuality::OpponentCarInRaceLod());
    if (!PlayerCar) return FailToStart("The player has no car for " + RaceEvent->Name + ".");

    StartRacePositionData();
    if (const int rival = RivalIndex(); rival >= 0 && rival < RaceNumOpponents()) {
        RivalAICar = OpponentCars[static_cast<size_t>(rival)];
        Debug::Log("Set RivalAI car to: {0} ({1})", RivalAICar->GetNode()->Name(), rival);
    }
    Debug::Log("{0:F3}: Find Props", Clock::RealTime());
    if (FinishLineCollider) {
        const torvex::Spline& course = Spline->InWorld();
        RaceFinishDistance =
            course.Distance(Clamp01(course.Nearest(FinishLineCollider->GetNode()->Position())));
    }

    RaceWaitingForPlayer = false;
    RaceStartCountdown = GetRaceCountdownTime();
    RaceWaitingForRaceStart = true;
    RaceWaitingForFTUE = IsTutorialOpen();
    Restarts = 0;
    InitRaceCameras();
    if (RivalAICar && !IsTutorialOpen()) Start(CaptureRivalCar());
    Start("Race", Race());
}

void RaceController::InitRaceCameras() {
    Debug::Log("{0:F3}: Init Race Cameras", Clock::RealTime());
    RaceCameras = game::RaceCameras::FindInScene();
    if (!RaceCameras) return;
    std::vector<Ref<Node>> obstacles;
    if (SmashObstacleSpawner)
        for (const Ref<RaceSmashObstacle>& obstacle : SmashObstacleSpawner->SpawnedSmashObstacles())
            obstacles.push_back(obstacle->GetNode());
    RaceCameras->Init({.playerCar = PlayerCar,
                       .opponentCars = OpponentCars,
                       .smashObstacles = obstacles,
                       .startCamOverride = StartCam,
                       .finishCamOverride = FinishLineCam,
                       .spline = Spline,
                       .finishLineCollider = FinishLineCollider,
                       .establishingShots = {EstablishingShot, EstablishingShotBoss, EstablishingShotFTUE,
                                             EstablishingShotSmash}});
}

Routine RaceController::CaptureRivalCar() {
    co_await Seconds(0.1);  // he has settled on his springs
    const auto take = [race = Ref(this)](const Shared<Texture>& picture) {
        if (race) race->RivalAICarImageCallback(picture);
    };
    EventRouter::Route(GameEventCode::Car_CaptureRuntimePanel,
                       Make<CarImageCapture::RuntimeImagePayload>(RivalAICar, take));
}

void RaceController::RivalAICarImageCallback(const Shared<Texture>& picture) {
    constexpr float kPixelsPerUnit = 100;
    constexpr int kBody = CollisionLayers::kCarBody, kWheel = CollisionLayers::kCarWheel;
    if (!picture) return;
    RivalAICarTexture = picture;
    RivalAICarSprite = Sprite::Of(picture, kPixelsPerUnit);
    // The photographer had him on a layer of his own.
    if (RivalAICar && RivalAICar->Visuals)
        RivalAICar->Visuals->SetLayer(kBody, kBody, kWheel, kBody, kBody, kBody);
}

void RaceController::FailToStart(const std::string& why) {
    Debug::LogError(this, "{0}", why);
    Analytics::Error::RaceLoad(why);
    PerformRaceExitSceneChange();
}

void RaceController::SetupRaceEvent() {
    IsTestRace = IsPlayingFromScene = !g_payload;
    WillBroadcastAnalytics = !IsTestRace;
    RaceWaitingForIntro = true;
    if (g_payload) {
        RaceEvent = g_payload->RaceEvent();
        if (!RaceEvent) return;
        if (RaceEvent->LapCount == 0) RaceEvent->LapCount = DefaultLapCount;
        RaceEvent->TrackScene = TrackSelect::CheckForLegacySceneName(RaceEvent->TrackScene);
        return;
    }

    if (DefaultToSmashEvent) {
        RaceEvent = SmashEventManager::GetTestSmashEvent(DefaultSmashSeed, DefaultSmashTimeout);
        return;
    }

    Shared<RaceEventData> race;
    if (!DefaultRaceEventName.empty()) {
        race = RaceEventsDatabase::GetRaceEventByName(DefaultRaceEventName);
        if (!race)
            Debug::LogError(
                "RaceController:SetupRaceEvent - unable to load race event {0}, loading race event "
                "Default instead.",
                DefaultRaceEventName);
    }
    RaceEvent = (race ? race : RaceEventsDatabase::GetRaceEventByName("Default")).Clone();
    if (!RaceEvent) return;
    RaceEvent->LapCount = DefaultLapCount;
    RaceEvent->TrackScene = Scenes::Current();
}

bool RaceController::HUDAlwaysOff() const { return !VantorPlayerPrefs::GetBool("HUD.ShowHud", true); }

bool RaceController::PlayerSuperBoostModeActive() const {
    return g_payload && g_payload->PlayerSuperBoostModeActive;
}
bool RaceController::IsAttemptingSuperBoostBossRace() const {
    return g_payload && g_payload->IsAttemptingSuperBoostBossRace();
}

void RaceController::GatherLastCarNames() {
    const auto nameOf = [](const Shared<CarData>& car) { return car ? car->DisplayName : "N/A"; };
    LastPlayerCarName = nameOf(PlayerCarData);
    LastOpponentCarNames.clear();
    for (const Opponent& opponent : OpponentCarData) LastOpponentCarNames.push_back(nameOf(opponent.Data));
}

bool RaceController::IsTutorialOpen() const {
    return !IsTestRace && Game::Exists() &&
           !Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::FixerIntroduction);
}

bool RaceController::IsPlayerAway() { return Clock::IsHeadless() && !InputScript::standsForPlayer; }

}  // namespace torvex::game
