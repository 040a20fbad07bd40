/*
 * Prepares a race before its first frame, then hands over to the Race routine, and takes the cars
 * down at the end. OnStart goes through the steps in a fixed order: the race event first, then the
 * car data, the cars, the rival picked from among them, and finally the cameras, which need all of
 * these. When the spline, the event or the player's car is missing, it leaves through FailToStart
 * before any routine has begun. Several steps are virtual, so developers' races can replace them
 * without changing the order. The remaining methods answer questions about the current camera view
 * and react to changed options.
 */
#include "game/race/race_controller.h"

#include "core/events/game_event_codes.h"
#include "engine/input/script.h"
#include "engine/object/scene.h"
#include "engine/render/renderer.h"
#include "game/audio/audio_manager.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/cameras/car_image_capture.h"
#include "game/cameras/race_cameras.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/race_options.h"
#include "game/race/race_furniture.h"
#include "game/race/race_smash.h"
#include "game/scenery/device_quality.h"
#include "game/scenery/place_lighting.h"
#include "game/scenery/reflection_cubemap.h"
#include "game/tracks/collision_layers.h"
#include "game/tracks/prop_controller.h"
#include "game/tracks/smash_obstacles.h"
#include "game/tracks/track_scene_names.h"

namespace torvex::game {
namespace {

// Reads the car data rather than the cars, so it can run before CreateCars, and the names are
// there even if creating the player's car fails.
void GatherLastCarNames(const RaceController& race) {
    const auto nameOf = [](const Shared<CarData>& car) { return car ? car->DisplayName : "N/A"; };
    RaceController::LastPlayerCarName = nameOf(race.PlayerCarData);
    // The list is static and still holds the previous race's names, so it has to be emptied before
    // it is filled.
    RaceController::LastOpponentCarNames.clear();
    for (const RaceController::Opponent& opponent : race.OpponentCarData)
        RaceController::LastOpponentCarNames.push_back(nameOf(opponent.Data));
}

void InitRaceCameras(RaceController& race) {
    Debug::Log("{0:F3}: Init Race Cameras", Clock::RealTime());
    race.RaceCameras = RaceCameras::FindInScene();
    // A scene without cameras is allowed; RaceCameras then stays null, and its users test for
    // that.
    if (!race.RaceCameras) return;
    std::vector<Ref<Node>> obstacles;
    if (race.SmashObstacleSpawner)
        for (const Ref<RaceSmashObstacle>& obstacle : race.SmashObstacleSpawner->SpawnedSmashObstacles())
            obstacles.push_back(obstacle->GetNode());
    // The cars, the rival's opponents list and the finish line are handed over here once, so this
    // has to come after CreateCars. A camera override is null when the scene names no node for it.
    race.RaceCameras->Init(
        {.playerCar = race.PlayerCar,
         .opponentCars = race.OpponentCars,
         .smashObstacles = obstacles,
         .startCamOverride = race.StartCam ? race.StartCam->Find<StartCam>() : nullptr,
         .finishCamOverride = race.FinishLineCam ? race.FinishLineCam->Find<FinishCam>() : nullptr,
         .spline = race.Spline,
         .finishLineCollider = race.FinishLineCollider,
         .establishingShots = {race.EstablishingShot, race.EstablishingShotBoss, race.EstablishingShotFTUE,
                               race.EstablishingShotSmash}});
}

void RivalAICarImageCallback(RaceController& race, const Shared<Texture>& picture) {
    constexpr float kPixelsPerUnit = 100;
    constexpr int kBody = CollisionLayers::kCarBody, kWheel = CollisionLayers::kCarWheel;
    // A null picture leaves the texture and the sprite as they were.
    if (!picture) return;
    race.RivalAICarTexture = picture;
    race.RivalAICarSprite = Sprite::Of(picture, kPixelsPerUnit);
    // The photographer had him on a layer of his own.
    if (race.RivalAICar && race.RivalAICar->Visuals)
        race.RivalAICar->Visuals->SetLayer(kBody, kBody, kWheel, kBody, kBody, kBody);
}

}  // namespace

DESCRIBE(RaceController, CurrentRace) {}

void RaceController::Subscribe() {
    // A payload that holds no bool is ignored, so a malformed event can't switch the line.
    SubscribeTo(GameEventCode::ShowRacingLineOptionChanged, [this](const Value& payload) {
        if (const auto isVisible = payload.If<bool>()) ShowRacingLine(*this, *isVisible);
    });
    SubscribeTo(GameEventCode::ShowOpponentGhostOptionChanged, [this](const Value& payload) {
        const auto isShown = payload.If<bool>();
        // Not every race has a rival, and the option may change in one that has none.
        if (!isShown || !RivalAICar) return;
        RivalAICar->HideGhost = !*isShown;
        RivalAICar->ChangeGhostLight(*isShown);
    });
}

// Also runs after a failed start, when there may be no player's car, hence the null tests. The
// base class is torn down last, after the cars it has fields for.
void RaceController::OnDestroy() {
    AudioManager::EndRace();
    if (PlayerCar) Destroy(PlayerCar->GetNode());
    for (const Ref<CarController>& car : OpponentCars)
        if (car) Destroy(car->GetNode());
    CurrentRace::OnDestroy();
}

// ---------------------------------------------------------------- before the first frame

void RaceController::OnStart() {
    ReflectionCubemaps::Find();
    if (!Spline) return FailToStart("No spline found for RaceController.");
    SetupRaceEvent();
    // SetupRaceEvent reports no failure of its own: a null RaceEvent is its only sign, and
    // everything below dereferences it.
    if (!RaceEvent) return FailToStart("RaceController:SetupRaceEvent - RaceEvent is null!");

    ShowRacingLine(*this, RaceOptions::IsOn(OptionType::ShowRacingLine));
    ShowFurniture(*this);
    PhysicalProps = All<PhysicalProp>();
    PropControllers = All<PropController>();
    if (IsSmashRace()) SetupSmashEvent(*this);
    // Lighting is placed only where something is drawn; a run without a renderer skips it.
    if (Renderer::IsRunning()) PlaceLighting::Along(Spline->InWorld());
    GatherCarData();
    GatherLastCarNames(*this);
    Debug::Log("{0:F3}: Create SFX", Clock::RealTime());
    CreateSFX();
    Debug::Log("{0:F3}: Create Cars", Clock::RealTime());
    CreateCars(DeviceQuality::PlayerCarInRaceLod(), DeviceQuality::RivalCarInRaceLod(),
               DeviceQuality::OpponentCarInRaceLod());
    if (!PlayerCar) return FailToStart("The player has no car for " + RaceEvent->Name + ".");

    StartRacePositionData();
    // RivalIndex gives -1 when nobody in particular is to be beaten. The upper bound keeps an
    // index beyond the opponents from reading past the end of OpponentCars, which CreateCars has
    // to have filled by now.
    if (const int rival = RivalIndex(); rival >= 0 && rival < RaceNumOpponents()) {
        RivalAICar = OpponentCars[static_cast<size_t>(rival)];
        Debug::Log("Set RivalAI car to: {0} ({1})", RivalAICar->GetNode()->Name(), rival);
    }
    Debug::Log("{0:F3}: Find Props", Clock::RealTime());
    if (FinishLineCollider) {
        const torvex::Spline& course = Spline->InWorld();
        // The finish line's position is turned into a place on the course, held between 0 and 1,
        // and then into a distance along it. Without a collider RaceFinishDistance isn't set here.
        RaceFinishDistance =
            course.Distance(Clamp01(course.Nearest(FinishLineCollider->GetNode()->Position())));
    }

    RaceWaitingForPlayer = false;
    // Asked through the virtual getter, so a developers' race can have a countdown of its own.
    RaceStartCountdown = GetRaceCountdownTime();
    RaceWaitingForRaceStart = true;
    RaceWaitingForFTUE = IsTutorialOpen();
    Restarts = 0;
    InitRaceCameras(*this);
    // The picture is taken by a routine of its own, so the race doesn't wait for it. During the
    // tutorial none is taken.
    if (RivalAICar && !IsTutorialOpen()) Start(CaptureRivalCar());
    Start("Race", Race());
}

Routine RaceController::CaptureRivalCar() {
    co_await Seconds(0.1);  // he has settled on his springs
    // The picture may arrive after the race has been torn down, so the callback holds a Ref and
    // tests it instead of capturing a bare this.
    const auto take = [race = Ref(this)](const Shared<Texture>& picture) {
        if (race) RivalAICarImageCallback(*race, picture);
    };
    EventRouter::Route(GameEventCode::Car_CaptureRuntimePanel,
                       Make<CarImageCapture::RuntimeImagePayload>(RivalAICar, take));
}

void RaceController::FailToStart(const std::string& why) {
    Debug::LogError(this, "{0}", why);
    Analytics::Error::RaceLoad(why);
    PerformRaceExitSceneChange();
}

// Takes the event from the payload if there is one. Otherwise the race was started straight from
// its scene, and the event is a test smash event, the one named in the defaults or \"Default\", in
// that order. Races without a payload send no analytics.
void RaceController::SetupRaceEvent() {
    const Shared<game::RaceEventPayload>& payload = RaceEventPayload();
    IsTestRace = IsPlayingFromScene = !payload;
    WillBroadcastAnalytics = !IsTestRace;
    RaceWaitingForIntro = true;
    if (payload) {
        RaceEvent = payload->RaceEvent();
        if (!RaceEvent) return;
        // A lap count of 0 means the event doesn't set one.
        if (RaceEvent->LapCount == 0) RaceEvent->LapCount = DefaultLapCount;
        RaceEvent->TrackScene = TrackSceneNames::CheckForLegacySceneName(RaceEvent->TrackScene);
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
    // Cloned because the laps and the scene are overwritten below, and the database's own event
    // must keep its values. An unknown name ends up here with a null race and gets \"Default\" as
    // well.
    RaceEvent = (race ? race : RaceEventsDatabase::GetRaceEventByName("Default")).Clone();
    if (!RaceEvent) return;
    RaceEvent->LapCount = DefaultLapCount;
    // The race takes place in the scene that is already open, whichever track the event names.
    RaceEvent->TrackScene = Scenes::Current();
}

bool RaceController::HUDAlwaysOff() const { return !RaceOptions::IsOn(OptionType::ShowHud); }

// ---------------------------------------------------------------- its films

bool RaceController::IsSeenFromCar() const {
    using View = ChaseCam::RaceCameraView;
    // Every view of the chase camera other than Chase counts as seen from the car. Any other
    // active camera gives false.
    return RaceCameras && RaceCameras->ChaseCamActive() &&
           RaceCameras->ChaseCam()->CurrentRaceCameraView() != View::Chase;
}
bool RaceController::IsFilmedFromGrill() const {
    // IsSeenFromCar has already made sure that the cameras exist, so it must stay on the left of
    // the test.
    return IsSeenFromCar() &&
           RaceCameras->ChaseCam()->CurrentRaceCameraView() == ChaseCam::RaceCameraView::Grill;
}

bool RaceController::IsPlayerAway() { return Clock::IsHeadless() && !InputScript::standsForPlayer; }

}  // namespace torvex::game
