#include "game/race/race_controller.h"

#include "engine/app/arguments.h"
#include "game/cameras/race_cameras.h"
#include "game/cars/car_controller.h"
#include "game/main/ftue_manager.h"
#include "game/main/game.h"
#include "game/tracks/track_select.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

DESCRIBE(RaceController, EventSubscriber) {}

void RaceController::SetRaceEventPayload(const Shared<game::RaceEventPayload>& payload) {
    g_payload = payload;
    if (const auto race = payload ? payload->RaceEvent() : nullptr) TrackSelect::TakeExistingLayout(*race);
}

void RaceController::OnCreate() {
    EventSubscriber::OnCreate();
    g_instance = this;
}

void RaceController::Subscribe() {
    SubscribeTo(GameEventCode::ShowRacingLineOptionChanged, [this](const Value& payload) {
        if (const auto isVisible = payload.If<bool>()) ShowRacingLine(*isVisible);
    });
}

void RaceController::OnDestroy() {
    EventSubscriber::OnDestroy();
    if (g_instance == Ref<RaceController>(this)) g_instance = nullptr;
}

void RaceController::SetTrack(const TrackData& track) {
    Spline = track.Spline();
    RacingLine = track.RacingLine();
    FinishLineCollider = track.FinishLineCollider();
    MaxFinishingDistance = track.MaxFinishingDistance();
    RaceStartData = track.RaceStartData();
    TrackDriftZones = track.TrackDriftZones();
    TrackBrakingZones = track.TrackBrakingZones();
    TrackThrottleZones = track.TrackThrottleZones();
    TrackSpeedLimitZones = track.TrackSpeedLimitZones();
    TrackBoostVolumes = track.TrackBoostVolumes();
    IgnoreWrongWayCarReset = track.IgnoreWrongWayCarReset();
    ResetCarOnSamePosition = track.ResetCarOnSamePosition();
    ApplyCarSpecificSpeedLimit = track.ApplyCarSpecificSpeedLimit();
    CarHeadlightsOn = track.CarHeadlightsOn();
    EnableFinishingSkidz = track.EnableFinishingSkidz();
    DefaultRaceEventName = track.DefaultRaceEventName();
    DefaultLapCount = track.DefaultLapCount();
    DefaultPlayerToAI = track.DefaultPlayerToAI();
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
    if (!Spline) {
        Debug::LogError(this, "No spline found for RaceController.");
        return PerformRaceExitSceneChange();
    }
    SetupRaceEvent();
    if (!RaceEvent) return PerformRaceExitSceneChange();

    ShowRacingLine(VantorPlayerPrefs::GetBool("HUD.ShowRacingLine", true));
    ShowFurniture();
    GatherCarData();
    GatherLastCarNames();
    CreateCars();
    if (!PlayerCar) return PerformRaceExitSceneChange();

    CreateSFX();
    StartRacePositionData();
    const Shared<RaceEventWinCondition> condition = RaceWinCondition();
    const bool isForPosition = condition && condition->Type == RaceEventWinConditionType::Position;
    if (isForPosition && condition->Param > 0 && condition->Param <= RaceNumOpponents())
        RivalAICar = OpponentCars[static_cast<size_t>(condition->Param) - 1];

    RaceStartCountdown = GetRaceCountdownTime();
    RaceWaitingForRaceStart = true;
    RaceWaitingForFTUE = IsTutorialOpen();
    Restarts = 0;
    RaceCameras = game::RaceCameras::FindInScene();
    if (RaceCameras)
        RaceCameras->Init({.playerCar = PlayerCar,
                           .opponentCars = OpponentCars,
                           .startCamOverride = StartCam,
                           .finishCamOverride = FinishLineCam,
                           .spline = Spline,
                           .finishLineCollider = FinishLineCollider,
                           .establishingShots = {EstablishingShot, EstablishingShotBoss, EstablishingShotFTUE,
                                                 EstablishingShotSmash}});
    Start("Race", Race());
}

void RaceController::SetupRaceEvent() {
    if (g_payload) {
        RaceEvent = g_payload->RaceEvent();
        if (!RaceEvent) return Debug::LogError("RaceController:SetupRaceEvent - RaceEvent is null!");
        if (RaceEvent->LapCount == 0) RaceEvent->LapCount = DefaultLapCount;
        RaceEvent->TrackScene = TrackSelect::CheckForLegacySceneName(RaceEvent->TrackScene);
    } else {
        IsPlayingFromScene = true;
        Shared<RaceEventData> race = RaceEventsDatabase::GetRaceEventByName(DefaultRaceEventName);
        if (!race) race = RaceEventsDatabase::GetRaceEventByName("Default");
        RaceEvent = race.Clone();
        if (RaceEvent) RaceEvent->LapCount = DefaultLapCount;
    }
    RaceWaitingForIntro = true;
}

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
    for (const Opponent& opponent : Opponents) LastOpponentCarNames.push_back(nameOf(opponent.Data));
}

bool RaceController::IsTutorialOpen() const {
    return !IsPlayingFromScene && Game::Exists() &&
           !Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::FixerIntroduction);
}

bool RaceController::CanShow(OverlayNames overlay) {
    return !Resources::PathOf("templates", NameOf(overlay)).empty();
}

bool RaceController::IsPlayerAway() { return Clock::IsHeadless() && !Arguments::Has("input"); }

}  // namespace torvex::game
