#include "ui/race/hud.h"

#include "engine/app/display.h"
#include "engine/input/keys.h"
#include "engine/uikit/localisation/texts.h"
#include "game/audio/audio_manager.h"
#include "game/cars/tilt_controls.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/main/screen_manager.h"
#include "ui/race/lessons.h"
#include "ui/widgets.h"

namespace torvex::game {

using eRaceState = CarController::eRaceState;

namespace {

constexpr const char* kBoostKey = "Space";

}  // namespace

DESCRIBE(HUD, VantorScreenBase) {
    FIELDS(m_posPanel, m_pos, m_posTotal, m_lapPanel, m_lapTimesContainer, m_lap, m_lapTotal, m_lapTimerArray,
           m_timerPanel, m_defaultTimerLabel, m_timeoutTimerLabel, m_defaultTimerIcon, m_timeoutTimerIcon,
           m_defaultTimerColor, m_timeoutTimerColor, m_objectivePanel, m_objectiveLabel, m_objectiveAnimator,
           m_winConditionPanel, m_winConditionProgressText, m_winConditionProgressBar);
    FIELDS(m_smashPanel, m_smashPoints, m_smashPanelAnimator, m_smashStarsAnimator, m_smashPointsFillBar,
           m_smashPointsBoltRatio, m_smashPropPointsTemplate, m_smashPropPointsParent);
    FIELDS(m_message, m_lapCompleteText, m_lapCompleteAnimator, m_checkPointMissedAnimator, m_carMarkerPrefab,
           m_opponentBehindIndicator, m_skill_action_tracking_hud, m_introAnimator, m_introObjective,
           m_introCarName, m_carNamePanel, m_introCarNameStars);
    FIELDS(m_steer, m_leftSteeringButton, m_middleLeftButtonLocation, m_middleRightButtonLocation,
           m_boostButton, m_superBoostButton, m_lookBackButton, m_changeCameraButton, m_rearViewMirror,
           m_rearViewMirrorPicture, m_pause, m_inputBlocker);
    FIELDS(m_debugSpeed, m_debugRPM, m_debugWheelRPM, m_debugThrottle, m_debugAutoBraking,
           m_debugAutoBrakingImage, m_debugAutoBrakingLabel, m_debugSteering, m_debugSteeringLeftIndicator,
           m_debugSteeringRightIndicator, m_debugSteeringLeftWheel, m_debugSteeringRightWheel,
           m_debugSteeringAutoCorrectingLabel, m_debugBrakeButton);
    OPERATIONS(OnPauseClicked, OnBoostClicked, PauseGame, Restart, Quit);
    DEVELOPER_PAGE("Race display");
}

// ---------------------------------------------------------------- stages of the screen

// The tag lies behind everything else.
void HUD::OnCreate() {
    if (const Shared<Template> marker = m_carMarkerPrefab.Get()) {
        const Ref<Node> node = Instantiate(*marker, GetNode());
        node->SetSiblingIndex(0);
        node->SetActive(false);
        m_carMarker = node->Find<HUDCarMarker>();
    }
    CreateSmashPropPoints();
    VantorScreenBase::OnCreate();
}

void HUD::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::HUD_Enable, &HUD::EnableHUD);
    SubscribeTo(GameUIEventCode::HUD_Reset, &HUD::Refresh);
    SubscribeTo(GameUIEventCode::HUD_ShowLapComplete, &HUD::OnShowLapComplete);
    SubscribeTo(GameUIEventCode::HUD_ShowCheckpointMissed, [this] {
        if (m_checkPointMissedAnimator) m_checkPointMissedAnimator->SetTrigger("CheckpointMissed");
    });
    SubscribeTo(GameUIEventCode::FTUE_ShowBoostOverlay, &HUD::OnShowBoostFTUE);
    SubscribeTo(GameUIEventCode::FTUE_ShowDriftOverlay, &HUD::OnShowDriftFTUE);
    SubscribeTo(GameUIEventCode::FTUE_SteeringButtonClicked,
                [] { EventRouter::Route(VantorUIEventCode::CloseOverlay, OverlayNames::FTUEHudOverlay); });
    SubscribeTo(GameEventCode::TiltControls_Off, [this] { ShowSteeringButtons(true); });
    SubscribeTo(GameEventCode::TiltControls_On, [this] { ShowSteeringButtons(false); });
    SubscribeTo(GameEventCode::SwapNitrousChanged, [this](const Value& payload) {
        if (const auto value = payload.If<int32_t>()) PlaceButtons(*value == 1);
        Canvas::LayoutNow();
        BindBoostKey();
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
    ShowAsChosen();
}

void HUD::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    SetActive(m_pause, false);
    SetActive(m_rearViewMirror, false);
    Touches::Unbind(kBoostKey);
    m_race = nullptr;
    m_isBehindPause = false;
}

void HUD::OnHasTransitionedOut() {
    VantorScreenBase::OnHasTransitionedOut();
    SetActive(m_carMarker, false);
    SetActive(m_opponentBehindIndicator, false);
}

// On a keyboard, a key taps the boost button.
void HUD::BindBoostKey() const {
    const Ref<Rectangle> boost = m_boostButton ? m_boostButton->Find<Rectangle>() : nullptr;
    if (!boost) return;
    const auto corners = boost->WorldCorners();
    Touches::Bind(kBoostKey, Vector2(corners[0] + corners[2]) / 2.0f / Display::Size());
}

// ---------------------------------------------------------------- stages of a race

// A race that is under way isn't set up again: it is the language that has changed.
void HUD::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    const Ref<RaceController>& race = RaceController::Get();
    if (!race || race != m_race || race->IsRaceRestarting()) return Refresh();
    SetObjectiveText(*race);
    m_lastProgress.reset();
}

// Before its start a race hides the display. One that is driven again keeps it.
void HUD::Refresh() {
    m_race = RaceController::Get();
    m_isVisible = m_race && m_race->IsRaceRestarting();
    m_hudEnabled = !m_isVisible;
    ShowAsChosen();
    SetActive(m_inputBlocker, !m_isVisible);
    if (m_race) Setup(*m_race);
}

void HUD::Setup(const RaceController& race) {
    const Shared<RaceEventWinCondition> goal = race.RaceWinCondition();
    m_isSmashRace = goal && goal->Type == RaceEventWinConditionType::SmashPoints;
    m_updateBoost = race.IsTestRace || HasCompleted(FTUEStep::FixerIntroduction);
    m_showPosition = m_showObjectiveIndicators = m_updateBoost && !m_isSmashRace;
    m_showLapIndicators = race.TotalLapCount() > 1;
    m_raceState = eRaceState::Intro;
    m_shownBoostTutorial = m_shownDriftingTutorial = m_startedClockTickingLoop = false;
    m_lastProgress.reset();

    for (const Ref<Node>& part :
         {m_posPanel, m_smashPanel, m_lapPanel, m_lapTimesContainer, m_timerPanel, m_objectivePanel,
          m_winConditionPanel, m_lookBackButton, m_changeCameraButton, m_rearViewMirror})
        SetActive(part, false);
    for (const Ref<LapTimer>& timer : m_lapTimerArray) SetActive(timer, false);
    SetActive(m_message, false);
    SetActive(m_boostButton, false);
    SetActive(m_superBoostButton, false);
    SetActive(m_pause, true);
    HideDebugDisplays();
    if (m_steer) m_steer->SetAlpha(0);
    PlaceButtons(VantorPlayerPrefs::GetInt("HUD.SwapNitrous") == 1);
    for (const Ref<Label>& number : {m_pos, m_lap, m_isSmashRace ? Ref<Label>(m_smashPoints) : Ref<Label>()})
        if (number) number->PrepareGlyphs("0123456789");

    m_skillActionTrackerEnabled = VantorPlayerPrefs::GetBool("HUD.ShowTorvexPoints", true);
    if (m_skill_action_tracking_hud) m_skill_action_tracking_hud->Init();
    UpdateReadouts(race);
    SetObjectiveText(race);
    SetupRival(race);
    UpdateBoost(race);
}

void HUD::StartRacing(const RaceController& race) {
    ShowSteeringButtons(!TiltControls::TiltControlsEnabled);
    SetActive(m_lookBackButton, HasCompleted(FTUEStep::BoostTutorial));
    SetActive(m_changeCameraButton, HasCompleted(FTUEStep::BoostTutorial));
    ShowRearViewMirror();
    SetActive(m_posPanel, m_showPosition);
    SetText(m_posTotal, Format("/{0}", race.RaceNumOpponents() + 1));
    SetText(m_lapTotal, Format("/{0}", race.TotalLapCount()));
    SetActive(m_lapPanel, m_showLapIndicators);
    SetActive(m_lapTimesContainer, m_showLapIndicators);
    SetActive(m_smashPanel, m_isSmashRace);
    if (m_isSmashRace && m_smashStarsAnimator) m_smashStarsAnimator->WakeAnimator();

    SetActive(m_timerPanel, true);
    SetActive(m_defaultTimerLabel, !m_isSmashRace);
    SetActive(m_defaultTimerIcon, !m_isSmashRace);
    SetActive(m_timeoutTimerLabel, m_isSmashRace);
    SetActive(m_timeoutTimerIcon, m_isSmashRace);

    // A plate with nothing on it stays away.
    const auto hasText = [](const Ref<Label>& label) { return label && !label->GetText().empty(); };
    SetActive(m_objectivePanel, hasText(m_objectiveLabel));
    SetActive(m_winConditionPanel, hasText(m_winConditionProgressText));
    if (m_objectiveAnimator && m_showObjectiveIndicators) m_objectiveAnimator->SetTrigger("Incomplete");
    m_objectiveAccomplished = false;
    StartDebugDisplays();
    if (m_introAnimator) m_introAnimator->SetTrigger("End");
    m_raceState = eRaceState::Racing;
    BindBoostKey();
}

void HUD::OnUpdate() {
    const Ref<RaceController> race = RaceController::Get();
    if (!race || !race->PlayerCar) return;
    MeasureRearViewMirror();
    switch (race->PlayerCar->RaceState) {
        case eRaceState::Intro: return SkipIntro(*race);
        case eRaceState::Racing: return RaceOn(*race);
        case eRaceState::Finishing: return FinishRacing(*race);
        case eRaceState::RestartingPosition:
        case eRaceState::Finished: return;
    }
}

void HUD::SkipIntro(RaceController& race) {
    const auto hasBegun = [](const Touch& touch) { return touch.phase == TouchPhase::Began; };
    const bool isPressed = std::ranges::any_of(Touches::All(), hasBegun) || Keys::IsAnyPressed();
    if (!isPressed || !race.RaceWaitingForIntro || !IsRaceAfterTutorial()) return;
    race.RaceWaitingForIntro = false;
    if (m_introAnimator) m_introAnimator->SetTrigger("SkipEstablishing");
}

void HUD::RaceOn(const RaceController& race) {
    if (m_raceState == eRaceState::Intro)
        StartRacing(race);
    else
        UpdateObjectiveIcons(race);
    UpdateReadouts(race);
    ShowSkillPoints();
    UpdateDebugDisplays(*race.PlayerCar);
    UpdateBoost(race);
}

// Clock and laps stand still from here on.
void HUD::FinishRacing(const RaceController& race) {
    if (m_raceState != eRaceState::Racing) return;
    m_raceState = eRaceState::Finishing;
    if (IsRaceAfterTutorial()) {
        Start("FlashFinish", FlashFinish());
        UpdateDuration(race);
        UpdateLapTimes(race);
    }
    if (std::exchange(m_startedClockTickingLoop, false))
        EventRouter::Route(VantorAudioEventCode::StopOneShotSound, SoundClipNames::ClockTickingLoop);
}

Routine HUD::FlashFinish() {
    if (!m_message) co_return;
    SetText(m_message, Localise(LocalisationKeys::HUD_FINISHED));
    SetActive(m_message, true);
    co_await Seconds(1);
    SetActive(m_message, false);
}

// The button appears with the first full charge, from where the track invites to boost. A boss in super boost is met
// with a button of its own.
void HUD::UpdateBoost(const RaceController& race) {
    if (!m_updateBoost || !race.PlayerCar) return;
    const CarController& car = *race.PlayerCar;
    const bool isSuper = race.PlayerSuperBoostModeActive() && m_superBoostButton;
    const Ref<BoostButton>& button = isSuper ? m_superBoostButton : m_boostButton;
    if (!button) return;
    button->UpdateBoost(car.Boost);
    const bool isReady =
        isSuper ? !car.Boosting && car.CompletedBoostCount < car.TotalBoostsAllowed() : car.CanBoost();
    if (button->GetNode()->IsActiveSelf() || !isReady || car.RaceState != eRaceState::Racing) return;
    const bool waitsForPlace =
        !race.TrackBoostVolumes.empty() && (race.IsTestRace || HasCompleted(FTUEStep::FixerIntroduction));
    if (waitsForPlace && !car.HasHitFirstBoostVolume) return;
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

// A track that a developer has started on its own has no result screen, so there the display outlasts the finish.
void HUD::SetVisibility(bool isVisible) {
    const Ref<RaceController>& race = RaceController::Get();
    const bool staysAtFinish = race && race->IsPlayingFromScene && race->PlayerCar &&
                               race->PlayerCar->RaceState == eRaceState::Finishing;
    m_isVisible = isVisible || staysAtFinish;
    ShowAsChosen();
    SetActive(m_inputBlocker, !m_isVisible || (race && race->HUDAlwaysOff()));
}

void HUD::ShowAsChosen() {
    const bool isAlwaysOff = RaceController::Exists() && RaceController::Get()->HUDAlwaysOff();
    if (CanvasGroup()) CanvasGroup()->SetAlpha(m_isVisible && !isAlwaysOff && !m_isBehindPause ? 1.0f : 0.0f);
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
    SetActive(m_rearViewMirror, VantorPlayerPrefs::GetInt(kRearViewMirrorKey) == 1);
}

// Before its first layout the frame may measure nothing.
void HUD::MeasureRearViewMirror() const {
    const Ref<Canvas> canvas =
        m_rearViewMirrorPicture && m_rearViewMirrorPicture->GetNode()->IsActive() ? Find<Canvas>() : nullptr;
    if (!canvas) return;
    const Vector2 pixels = glm::floor(m_rearViewMirrorPicture->Extent() * canvas->PixelsPerUnit());
    if (pixels.x < 1 || pixels.y < 1) return;
    RearViewMirrorSize::Width = ToInt32(pixels.x);
    RearViewMirrorSize::Height = ToInt32(pixels.y);
}

void HUD::ShowSkillPoints() {
    if (m_skill_action_tracking_hud)
        m_skill_action_tracking_hud->ShowTrackPanels =
            m_skillActionTrackerEnabled && (!m_introAnimator || m_introAnimator->IsAsleep());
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
    if (m_startedClockTickingLoop)
        EventRouter::Route(VantorAudioEventCode::StopOneShotSound, SoundClipNames::ClockTickingLoop);
    const Ref<ScreenManager> screens = ScreenManager::Get();
    if (!screens || screens->IsPopupOpen(PopupNames::PauseRacePopup) ||
        screens->IsOverlayOpen(OverlayNames::FTUEHudOverlay))
        return;
    EventRouter::Route(VantorUIEventCode::OpenPopup, PopupNames::PauseRacePopup);
    m_isBehindPause = true;
    ShowAsChosen();
}

void HUD::OnPopupClosed(const Value& payload) {
    const auto popup = payload.If<Ref<VantorScreenBase>>();
    if (!popup || !*popup || (*popup)->PopupName() != PopupNames::PauseRacePopup) return;
    m_isBehindPause = false;
    ShowAsChosen();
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

void HUD::Restart() {
    using Data = SplashScreenData;
    if (!RaceController::Exists()) return;
    RaceController::Get()->Restart();
    const auto data = Make<Data>(Data::RevealType::FadeIn, Data::RevealImageType::Daytime);
    EventRouter::Route(VantorUIEventCode::GoToScreen, List<Value>{ScreenNames::SplashScreen, data});
}

void HUD::Quit() {
    const Ref<RaceController> race = RaceController::Get();
    if (!race) return;
    race->Quit();
    race->PerformRaceExitSceneChange();
}

// The gas pedal starts a race that waits for its driver.
bool HUD::RapidActionStart(RapidActionType action, const std::string&, const Ref<Node>&) {
    if (action != RapidActionType::Gas) return false;
    const Ref<RaceController>& race = RaceController::Get();
    if (race && !race->RaceWaitingForIntro) race->RaceWaitingForPlayer = false;
    return true;
}

}  // namespace torvex::game
