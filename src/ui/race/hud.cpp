#include "ui/race/hud.h"

#include "engine/app/display.h"
#include "engine/uikit/localisation/texts.h"
#include "game/audio/audio_manager.h"
#include "game/main/game.h"
#include "game/race/race_controller.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/main/screen_manager.h"
#include "ui/widgets.h"

namespace torvex::game {

using eRaceState = CarController::eRaceState;

namespace {

constexpr const char *kLeftKey = "Left", *kRightKey = "Right", *kBoostKey = "Space";

// The player wants to see nothing but the race.
bool IsAlwaysOff() { return !VantorPlayerPrefs::GetBool("HUD.ShowHud", true); }

}  // namespace

DESCRIBE(HUD, VantorScreenBase) {
    FIELDS(m_posPanel, m_pos, m_posTotal, m_lapPanel, m_lapTimesContainer, m_lap, m_lapTotal, m_lapTimerArray,
           m_timerPanel, m_defaultTimerLabel, m_defaultTimerIcon, m_defaultTimerColor, m_timeoutTimerColor,
           m_objectivePanel, m_objectiveLabel, m_objectiveAnimator, m_message, m_lapCompleteText,
           m_lapCompleteAnimator, m_checkPointMissedAnimator, m_steer, m_middleLeftButtonLocation,
           m_middleRightButtonLocation, m_boostButton, m_superBoostButton, m_lookBackButton,
           m_changeCameraButton, m_rearViewMirror, m_pause, m_inputBlocker, m_carMarker,
           m_opponentBehindIndicator, m_skill_action_tracking_hud, m_introAnimator, m_introObjective,
           m_introCarName, m_carNamePanel, m_introCarNameStars, m_debugSpeed, m_debugWheelRPM,
           m_debugThrottle, m_debugAutoBraking);
    OPERATIONS(OnPauseClicked, OnBoostClicked, PauseGame);
}

// ---------------------------------------------------------------- stages of the screen

void HUD::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::HUD_Enable, &HUD::EnableHUD);
    SubscribeTo(GameUIEventCode::HUD_Reset, &HUD::Refresh);
    SubscribeTo(GameUIEventCode::HUD_ShowLapComplete, &HUD::OnShowLapComplete);
    SubscribeTo(GameUIEventCode::HUD_ShowCheckpointMissed, [this] {
        if (m_checkPointMissedAnimator) m_checkPointMissedAnimator->SetTrigger("CheckpointMissed");
    });
    SubscribeTo(GameEventCode::TiltControls_Off, [this] { ShowSteeringButtons(true); });
    SubscribeTo(GameEventCode::TiltControls_On, [this] { ShowSteeringButtons(false); });
    SubscribeTo(GameEventCode::SwapNitrousChanged, [this](const Value& payload) {
        if (const auto value = payload.If<int32_t>()) PlaceButtons(*value == 1);
        BindKeys();
    });
    SubscribeTo(GameEventCode::ShowHudOptionChanged, [this] { SetVisibility(m_hudEnabled); });
    SubscribeTo(GameEventCode::ShowOpponentTagOptionChanged, [this](const Value& payload) {
        if (const auto isShown = payload.If<bool>(); isShown && m_carMarker)
            m_carMarker->SetVisible(*isShown && m_carMarkerEnabled);
    });
    SubscribeTo(GameEventCode::ShowTorvexPointsOptionChanged, [this](const Value& payload) {
        if (const auto isShown = payload.If<bool>()) m_skillActionTrackerEnabled = *isShown;
        ShowSkillPoints();
    });
    SubscribeTo(GameEventCode::RearViewMirror_On, &HUD::ShowRearViewMirror);
    SubscribeTo(GameEventCode::RearViewMirror_Off, [this] { SetActive(m_rearViewMirror, false); });
    SubscribeTo(VantorUIEventCode::PopupClosed, &HUD::OnPopupClosed);
}

void HUD::OnHasTransitionedIn() {
    VantorScreenBase::OnHasTransitionedIn();
    if (IsAlwaysOff() && CanvasGroup()) CanvasGroup()->SetAlpha(0);
}

void HUD::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    SetActive(m_pause, false);
    SetActive(m_rearViewMirror, false);
    for (const char* key : {kLeftKey, kRightKey, kBoostKey}) Touches::Unbind(key);
}

// On a keyboard, two keys are thumbs in the steering corners, and a third one taps the boost button.
void HUD::BindKeys() const {
    Touches::Bind(kLeftKey, {0.08f, 0.12f});
    Touches::Bind(kRightKey, {0.92f, 0.12f});
    const Ref<Rectangle> boost = m_boostButton ? m_boostButton->Find<Rectangle>() : nullptr;
    if (!boost) return;
    const auto corners = boost->WorldCorners();
    Touches::Bind(kBoostKey, Vector2(corners[0] + corners[2]) / 2.0f / Display::Size());
}

// ---------------------------------------------------------------- stages of a race

void HUD::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    Refresh();
}

// Before its start a race hides the display. One that is driven again keeps it.
void HUD::Refresh() {
    const Ref<RaceController> race = RaceController::Get();
    const bool isRestarting = race && race->RaceRestarting;
    m_hudEnabled = !isRestarting;
    if (CanvasGroup()) CanvasGroup()->SetAlpha(isRestarting ? 1.0f : 0.0f);
    SetActive(m_inputBlocker, !isRestarting);
    if (race) Setup(*race);
}

void HUD::Setup(const RaceController& race) {
    const Shared<RaceEventWinCondition> goal = race.RaceWinCondition();
    const bool isSmashRace = goal && goal->Type == RaceEventWinConditionType::SmashPoints;
    m_showObjectiveIndicators = goal && goal->Type == RaceEventWinConditionType::Position && goal->Param >= 1;
    m_showLapIndicators = race.TotalLapCount() > 1;
    m_raceState = eRaceState::Intro;
    m_startedClockTickingLoop = false;

    for (const Ref<Node>& panel :
         {m_posPanel, m_lapPanel, m_lapTimesContainer, m_timerPanel, m_objectivePanel})
        SetActive(panel, false);
    for (const Ref<LapTimer>& timer : m_lapTimerArray) SetActive(timer, false);
    SetActive(m_message, false);
    SetActive(m_boostButton, false);
    SetActive(m_superBoostButton, false);
    SetActive(m_lookBackButton, false);
    SetActive(m_changeCameraButton, false);
    SetActive(m_rearViewMirror, false);
    SetActive(m_pause, true);
    if (m_steer) m_steer->SetAlpha(0);
    PlaceButtons(VantorPlayerPrefs::GetInt("HUD.SwapNitrous") == 1);

    SetActive(m_posPanel, !isSmashRace);
    UpdatePosition(race);
    UpdateLaps(race);
    UpdateDuration(race);
    SetObjectiveText(race);
    SetupRival(race);
    m_skillActionTrackerEnabled = VantorPlayerPrefs::GetBool("HUD.ShowTorvexPoints", true);
    if (m_skill_action_tracking_hud) m_skill_action_tracking_hud->Init();
}

void HUD::StartRacing(const RaceController& race) {
    ShowSteeringButtons(true);
    SetActive(m_lookBackButton, true);
    SetActive(m_changeCameraButton, true);
    ShowRearViewMirror();
    SetText(m_posTotal, Format("/{0}", race.OpponentCars.size() + 1));
    SetText(m_lapTotal, Format("/{0}", race.TotalLapCount()));
    SetActive(m_lapPanel, m_showLapIndicators);
    SetActive(m_lapTimesContainer, m_showLapIndicators);
    SetActive(m_timerPanel, true);
    SetActive(m_defaultTimerIcon, race.InTimedRace());
    SetActive(m_objectivePanel, m_showObjectiveIndicators);
    if (m_objectiveAnimator) m_objectiveAnimator->SetTrigger("Incomplete");
    m_objectiveAccomplished = false;
    StartDebugDisplays();
    if (m_introAnimator) m_introAnimator->SetTrigger("End");
    m_raceState = eRaceState::Racing;
    BindKeys();
}

void HUD::OnUpdate() {
    const Ref<RaceController> race = RaceController::Get();
    if (!race || !race->PlayerCar) return;
    switch (race->PlayerCar->RaceState) {
        case eRaceState::Intro: return SkipIntro(*race);
        case eRaceState::Racing: return RaceOn(*race);
        case eRaceState::Finishing: return FinishRacing(*race);
        case eRaceState::RestartingPosition:
        case eRaceState::Finished: return;
    }
}

void HUD::SkipIntro(RaceController& race) {
    const std::vector<Touch>& touches = Touches::All();
    const bool isPressed = std::any_of(touches.begin(), touches.end(),
                                       [](const Touch& touch) { return touch.phase == TouchPhase::Began; });
    if (!isPressed || !race.RaceWaitingForIntro) return;
    race.RaceWaitingForIntro = false;
    if (m_introAnimator) m_introAnimator->SetTrigger("SkipEstablishing");
}

void HUD::RaceOn(const RaceController& race) {
    if (m_raceState == eRaceState::Intro)
        StartRacing(race);
    else
        UpdateObjectiveIcons(race);
    UpdatePosition(race);
    UpdateLaps(race);
    UpdateDuration(race);
    UpdateLapTimes(race);
    UpdateDebugDisplays(*race.PlayerCar);
    UpdateBoost(race);
    ShowSkillPoints();
}

// Clock and laps stand still from here on.
void HUD::FinishRacing(const RaceController& race) {
    if (m_raceState != eRaceState::Racing) return;
    m_raceState = eRaceState::Finishing;
    Start("FlashFinish", FlashFinish());
    UpdateDuration(race);
    UpdateLapTimes(race);
    if (m_startedClockTickingLoop)
        EventRouter::Route(VantorAudioEventCode::StopOneShotSound, SoundClipNames::ClockTickingLoop);
}

Routine HUD::FlashFinish() {
    if (!m_message) co_return;
    SetText(m_message, Localise(LocalisationKeys::HUD_FINISHED));
    SetActive(m_message, true);
    co_await Seconds(1);
    SetActive(m_message, false);
}

// The button appears with the first full charge. A boss in super boost is met with a button of its own.
void HUD::UpdateBoost(const RaceController& race) {
    const CarController& car = *race.PlayerCar;
    const bool isSuper = race.PlayerSuperBoostModeActive() && m_superBoostButton;
    const Ref<BoostButton>& button = isSuper ? m_superBoostButton : m_boostButton;
    if (!button) return;
    button->UpdateBoost(car.Boost);
    const bool isReady =
        isSuper ? !car.Boosting && car.CompletedBoostCount < car.TotalBoostsAllowed() : car.CanBoost();
    if (button->GetNode()->IsActiveSelf() || !isReady) return;
    PlaySound(SoundClipNames::BoostReady);
    SetActive(button, true);
}

// ---------------------------------------------------------------- what is seen

void HUD::EnableHUD(const Value& payload) {
    const auto value = payload.If<int32_t>();
    if (!value) return;
    m_hudEnabled = *value == 1;
    SetVisibility(m_hudEnabled);
}

void HUD::SetVisibility(bool isVisible) {
    if (IsAlwaysOff()) isVisible = false;
    if (CanvasGroup()) CanvasGroup()->SetAlpha(isVisible ? 1.0f : 0.0f);
    SetActive(m_inputBlocker, !isVisible);
}

void HUD::ShowSteeringButtons(bool isShown) {
    if (!m_steer) return;
    m_steer->SetAlpha(isShown ? 1.0f : 0.0f);
    m_steer->GetNode()->SetActive(isShown);
}

// Boost lies under one thumb, the look back under the other.
void HUD::PlaceButtons(bool isSwapped) {
    if (!m_middleLeftButtonLocation || !m_middleRightButtonLocation) return;
    const auto place = [](const Ref<Node>& button, const Ref<Rectangle>& location) {
        if (!button) return;
        button->SetParent(location->GetNode(), KeepPlace::Local);
        if (const Ref<Rectangle> rectangle = button->Find<Rectangle>()) rectangle->Stretch();
    };
    const Ref<Rectangle>&boost = isSwapped ? m_middleLeftButtonLocation : m_middleRightButtonLocation,
          &other = isSwapped ? m_middleRightButtonLocation : m_middleLeftButtonLocation;
    for (const Ref<BoostButton>& button : {m_boostButton, m_superBoostButton})
        if (button) place(button->GetNode(), boost);
    place(m_lookBackButton, other);
}

void HUD::ShowRearViewMirror() {
    SetActive(m_rearViewMirror, VantorPlayerPrefs::GetInt("HUD.RearViewMirror") == 1);
}

void HUD::ShowSkillPoints() {
    if (m_skill_action_tracking_hud)
        m_skill_action_tracking_hud->ShowTrackPanels = m_skillActionTrackerEnabled;
}

void HUD::OnShowLapComplete(const Value& payload) {
    const auto laps = payload.If<int32_t>();
    if (!laps) return;
    SetText(m_lapCompleteText, LocaliseFormat(LocalisationKeys::LAP_COMPLETE, *laps + 1));
    if (m_lapCompleteAnimator) m_lapCompleteAnimator->SetTrigger("LapComplete");
}

// ---------------------------------------------------------------- pause

void HUD::OnPauseClicked() {
    const Ref<RaceController> race = RaceController::Get();
    if (race && race->PlayerCar && race->PlayerCar->RaceState == eRaceState::Racing) PauseGame();
}

void HUD::PauseGame() {
    if (!Game::IsGamePaused()) Game::PauseGame(true);
    AudioManager::PauseRace(true);
    if (m_startedClockTickingLoop)
        EventRouter::Route(VantorAudioEventCode::StopOneShotSound, SoundClipNames::ClockTickingLoop);
    const Ref<ScreenManager> screens = ScreenManager::Get();
    if (!screens || screens->IsPopupOpen(PopupNames::PauseRacePopup)) return;
    EventRouter::Route(VantorUIEventCode::OpenPopup, PopupNames::PauseRacePopup);
    if (!CanvasGroup()) return;
    m_alphaBeforePause = CanvasGroup()->Alpha();
    CanvasGroup()->SetAlpha(0);
}

void HUD::OnPopupClosed(const Value& payload) {
    const auto popup = payload.If<Ref<VantorScreenBase>>();
    if (!popup || !*popup || (*popup)->PopupName() != PopupNames::PauseRacePopup) return;
    if (CanvasGroup()) CanvasGroup()->SetAlpha(m_alphaBeforePause);
    if (m_startedClockTickingLoop) PlaySound(SoundClipNames::ClockTickingLoop);
}

// Who leaves the game in a race finds it paused.
void HUD::OnAppPause(bool isPaused) {
    if (!IsOpen() || !RaceController::Exists() || m_raceState != eRaceState::Racing) return;
    if (isPaused) AudioManager::PauseRace(true);
    if (!isPaused)
        Start("PauseAfterReturn", PauseAfterReturn());
    else if (!Game::IsGamePaused())
        Game::PauseGame(true);
}

Routine HUD::PauseAfterReturn() {
    co_await EndOfFrame();
    PauseGame();
}

// ---------------------------------------------------------------- pressed

void HUD::OnBoostClicked() {
    const Ref<RaceController> race = RaceController::Get();
    if (race && race->PlayerCar) race->PlayerCar->OnBoostClick();
}

// The gas pedal starts a race that waits for its driver.
bool HUD::RapidActionStart(RapidActionType action, const std::string&, const Ref<Node>&) {
    return action == RapidActionType::Gas;
}

}  // namespace torvex::game
