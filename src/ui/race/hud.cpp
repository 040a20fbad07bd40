#include "ui/race/hud.h"

#include "engine/app/display.h"
#include "engine/input/keys.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "game/audio/audio_manager.h"
#include "game/cars/tilt_controls.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"
#include "ui/race/lessons.h"

namespace torvex::game {

using eRaceState = CarController::eRaceState;

namespace {

constexpr const char* kBoostKey = "Space";
constexpr const char *kPosTotalFormatString = "/{0}", *kLapTotalFormatString = "/{0}";
constexpr const char* kFontRequestString = "0123456789";

void EnableWorldSpaceCamera(bool isEnabled) {
    if (ScreenCameras::Exists() && ScreenCameras::Get()->WorldSpaceCamera())
        ScreenCameras::Get()->WorldSpaceCamera()->SetEnabled(isEnabled);
}

// One that is hidden would keep the trigger for the next race.
void ShowBanner(const Ref<VantorAnimatedUI>& banner, const char* trigger) {
    if (banner && banner->GetNode()->IsActive()) banner->SetTrigger(trigger);
}

}  // namespace

DESCRIBE(HUD, VantorScreenBase) {
    FIELDS(m_posPanel, m_pos, m_posTotal, m_posLabel, m_posBackground, m_posAnimator, m_lapPanel,
           m_lapTimesContainer, m_lap, m_lapTotal, m_lapTimerArray, m_timerPanel, m_defaultTimerLabel,
           m_timeoutTimerLabel, m_defaultTimerIcon, m_timeoutTimerIcon, m_defaultTimerColor,
           m_timeoutTimerColor, m_objectivePanel, m_objectiveLabel, m_objectiveAnimator, m_winConditionPanel,
           m_winConditionProgressText, m_winConditionProgressBar);
    FIELDS(m_smashPanel, m_smashPoints, m_smashPointsAnimatedNumber, m_smashPointsCanvasScaler,
           m_smashPanelAnimator, m_smashStarsAnimator, m_smashPointsFillBar, m_smashPointsBoltRatio,
           m_smashPropPointsTemplate, m_smashPropPointsParent);
    FIELDS(m_message, m_lapCompleteText, m_lapCompleteAnimator, m_checkpointMissedText,
           m_checkPointMissedAnimator, m_carMarkerPrefab, m_opponentBehindIndicator,
           m_skill_action_tracking_hud, m_introAnimator, m_introObjective, m_introTopObjective,
           m_introObjectivePlates, m_introCarName, m_carNamePanel, m_introCarNameStars);
    FIELDS(m_steer, m_leftSteeringButton, m_middleLeftButtonLocation, m_middleRightButtonLocation,
           m_boostButton, m_superBoostButton, m_lookBackButton, m_changeCameraButton, m_rearViewMirror,
           m_rearViewMirrorImage, m_pause, m_inputBlocker);
    FIELDS(m_debugSpeed, m_debugRPM, m_debugWheelRPM, m_debugThrottle, m_debugAutoBraking,
           m_debugAutoBrakingImage, m_debugAutoBrakingLabel, m_debugAutoBrakingLabelBG, m_debugSteering,
           m_debugSteeringLeftIndicator, m_debugSteeringRightIndicator, m_debugSteeringLeftWheel,
           m_debugSteeringRightWheel, m_debugSteeringAutoCorrectingLabel, m_debugBrakeButton);
    OPERATIONS(OnPauseClicked, OnBoostClicked, PauseGame, Restart, Quit);
    DEVELOPER_PAGE("Race display");
}

// ---------------------------------------------------------------- stages of the screen

// The tag stands in the world, so it has its place beside the display's canvas and not in it.
void HUD::OnCreate() {
    if (const Shared<Template> marker = m_carMarkerPrefab.Get()) {
        const Ref<Node> node = Instantiate(*marker, GetNode()->Parent());
        node->SetActive(false);
        m_carMarker = node->Find<HUDCarMarker>();
    }
    CreateSmashPropPoints();
    VantorScreenBase::OnCreate();
}

void HUD::OnDestroy() {
    if (m_carMarker) Destroy(m_carMarker->GetNode());
    VantorScreenBase::OnDestroy();
}

void HUD::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    EnableWorldSpaceCamera(true);
    SubscribeTo(GameUIEventCode::HUD_Enable, &HUD::EnableHUD);
    SubscribeTo(GameUIEventCode::HUD_Reset, &HUD::ResetHUD);
    SubscribeTo(GameUIEventCode::HUD_ShowLapComplete, &HUD::OnShowLapComplete);
    SubscribeTo(GameUIEventCode::HUD_ShowCheckpointMissed, &HUD::OnShowCheckpointMissed);
    SubscribeTo(GameUIEventCode::FTUE_ShowBoostOverlay, &HUD::OnShowBoostFTUE);
    SubscribeTo(GameUIEventCode::FTUE_ShowDriftOverlay, &HUD::OnShowDriftFTUE);
    SubscribeTo(GameUIEventCode::FTUE_SteeringButtonClicked, &HUD::OnSteeringButtonClicked);
    SubscribeTo(GameEventCode::TiltControls_Off, &HUD::ShowSteeringButtons);
    SubscribeTo(GameEventCode::TiltControls_On, &HUD::HideSteeringButtons);
    SubscribeTo(GameEventCode::SwapNitrousChanged, &HUD::OnSwapNitrousChanged);
    SubscribeTo(GameEventCode::ShowHudOptionChanged, &HUD::OnShowHUDOptionChanged);
    SubscribeTo(GameEventCode::ShowOpponentTagOptionChanged, &HUD::OnShowOpponentTagOptionChanged);
    SubscribeTo(GameEventCode::ShowTorvexPointsOptionChanged, &HUD::OnShowTorvexPointsOptionChanged);
    SubscribeTo(GameEventCode::RearViewMirror_On, &HUD::ShowRearViewMirror);
    SubscribeTo(GameEventCode::RearViewMirror_Off, &HUD::HideRearViewMirror);
    SubscribeTo(VantorUIEventCode::PopupClosed, &HUD::OnPopupClosed);
}

void HUD::OnHasTransitionedIn() {
    VantorScreenBase::OnHasTransitionedIn();
    ShowAsChosen();
}

// A close finish sends the display away before the line, with the clock still ticking.
void HUD::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    StopClockTicking();
    m_startedClockTickingLoop = false;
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
    EnableWorldSpaceCamera(false);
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
    if (!race || race != m_race || race->IsRaceRestarting()) return ResetHUD();
    SetObjectiveText(*race);
    m_lastProgress.reset();
}

// Before its start a race hides the display. One that is driven again keeps it, and a developer's race may have started
// before the display was there.
void HUD::ResetHUD() {
    m_race = RaceController::Get();
    const bool isRestarting = m_race && m_race->IsRaceRestarting();
    m_hudEnabled = !isRestarting;
    if (m_race) Setup(*m_race);
    SetVisibility(isRestarting || (m_race && m_race->RaceStartTime > 0));
}

void HUD::Setup(const RaceController& race) {
    m_isSmashRace = race.IsSmashRace();
    m_updateBoost = race.IsTestRace || HasCompleted(FTUEStep::FixerIntroduction);
    m_showObjectiveIndicators = m_updateBoost && !m_isSmashRace;
    m_showLapIndicators = race.TotalLapCount() > 1;
    m_raceState = eRaceState::Intro;
    StopClockTicking();
    m_shownBoostTutorial = m_shownDriftingTutorial = m_startedClockTickingLoop = false;
    m_lastProgress.reset();

    for (const Ref<Node>& part : {m_smashPanel, m_timerPanel, m_objectivePanel, m_winConditionPanel,
                                  m_lookBackButton, m_changeCameraButton, m_rearViewMirror})
        SetActive(part, false);
    SetActive(m_posPanel, m_showObjectiveIndicators);
    ShowPosition(false);
    ShowLapIndicators(false);
    SetActive(m_message, false);
    SetActive(m_boostButton, false);
    SetActive(m_superBoostButton, false);
    SetActive(m_pause, true);
    HideDebugDisplays();
    if (m_steer) m_steer->SetAlpha(0);
    PlaceButtons(VantorPlayerPrefs::GetInt("HUD.SwapNitrous") == 1);
    for (const Ref<Label>& number : {m_pos, m_lap, m_isSmashRace ? m_smashPoints : Ref<Label>()})
        if (number) number->PrepareGlyphs(kFontRequestString);

    m_skillActionTrackerEnabled = VantorPlayerPrefs::GetBool("HUD.ShowTorvexPoints", true);
    if (m_skill_action_tracking_hud) m_skill_action_tracking_hud->Init();
    UpdateReadouts(race);
    SetObjectiveText(race);
    SetupRival(race);
    UpdateBoost(race);
}

void HUD::StartRacing(const RaceController& race) {
    SetSteeringButtonsShown(!TiltControls::TiltControlsEnabled);
    SetActive(m_lookBackButton, HasCompleted(FTUEStep::BoostTutorial));
    SetActive(m_changeCameraButton, HasCompleted(FTUEStep::BoostTutorial));
    ShowRearViewMirror();
    ShowPosition(true);
    SetText(m_posTotal, Format(kPosTotalFormatString, race.RaceNumOpponents() + 1));
    SetText(m_lapTotal, Format(kLapTotalFormatString, race.TotalLapCount()));
    ShowLapIndicators(m_showLapIndicators);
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
    ShowObjectiveMet(false);
    StartDebugDisplays();
    if (m_introAnimator)
        for (const char* trigger : {"End", "ShowTopObjective"}) m_introAnimator->SetTrigger(trigger);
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
    StopClockTicking();
    m_startedClockTickingLoop = false;
}

void HUD::StopClockTicking() const {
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

// The button appears with the first full charge, from where the track invites to boost. A boss in super boost is met
// with a button of its own.
void HUD::UpdateBoost(const RaceController& race) {
    if (!m_updateBoost || !race.PlayerCar) return;
    const CarController& car = *race.PlayerCar;
    const bool isSuper = race.PlayerSuperBoostModeActive();
    const Ref<BoostButton>& button = isSuper && m_superBoostButton ? m_superBoostButton : m_boostButton;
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
    m_isVisible = (isVisible && !(race && race->HUDAlwaysOff())) || staysAtFinish;
    ShowAsChosen();
    SetActive(m_inputBlocker, !m_isVisible);
}

void HUD::ShowAsChosen() {
    const bool isShown = m_isVisible && !m_isBehindPause;
    if (CanvasGroup()) CanvasGroup()->SetAlpha(isShown ? 1.0f : 0.0f);
    if (m_carMarker) m_carMarker->SetVisible(isShown && m_carMarkerEnabled && m_showOpponentTag);
}

void HUD::OnShowOpponentTagOptionChanged(const Value& payload) {
    m_showOpponentTag = payload.If<bool>().value_or(m_showOpponentTag);
    ShowAsChosen();
}

void HUD::OnShowTorvexPointsOptionChanged(const Value& payload) {
    m_skillActionTrackerEnabled = payload.If<bool>().value_or(m_skillActionTrackerEnabled);
    ShowSkillPoints();
}

void HUD::OnSwapNitrousChanged(const Value& payload) {
    const auto value = payload.If<int32_t>();
    if (!value) return;
    PlaceButtons(*value == 1);
    Canvas::LayoutNow();
    BindBoostKey();
}

void HUD::ShowPosition(bool isShown) {
    for (const Ref<Label>& label : {m_pos, m_posTotal, m_posLabel}) SetActive(label, isShown);
    SetActive(m_posBackground, isShown);
}

// Each row of the lap times comes with its lap.
void HUD::ShowLapIndicators(bool areShown) {
    SetActive(m_lapPanel, areShown);
    SetActive(m_lapTimesContainer, areShown);
    for (const Ref<LapTimer>& timer : m_lapTimerArray) SetActive(timer, false);
    for (const Ref<Label>& text : {m_lapCompleteText, m_checkpointMissedText}) SetActive(text, areShown);
    for (const Ref<VantorAnimatedUI>& banner : {m_lapCompleteAnimator, m_checkPointMissedAnimator})
        SetActive(banner, areShown);
}

void HUD::SetSteeringButtonsShown(bool areShown) {
    if (!m_steer) return;
    m_steer->SetAlpha(areShown ? 1.0f : 0.0f);
    m_steer->GetNode()->SetActive(areShown);
}

// Boost lies under one thumb, the look back under the other.
void HUD::PlaceButtons(bool isSwapped) {
    if (!m_middleLeftButtonLocation || !m_middleRightButtonLocation) return;
    const auto place = [](const Ref<Node>& button, const Ref<Rectangle>& location) {
        if (!button) return;
        button->SetParent(location->GetNode(), KeepTransform::Local);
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

void HUD::HideRearViewMirror() { SetActive(m_rearViewMirror, false); }

// Before its first layout the frame may measure nothing.
void HUD::MeasureRearViewMirror() const {
    const Ref<Canvas> canvas =
        m_rearViewMirrorImage && m_rearViewMirrorImage->GetNode()->IsActive() ? Find<Canvas>() : nullptr;
    if (!canvas) return;
    const Vector2 pixels = glm::floor(m_rearViewMirrorImage->Extent() * canvas->PixelsPerUnit());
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
    ShowBanner(m_lapCompleteAnimator, "LapComplete");
}

void HUD::OnShowCheckpointMissed() { ShowBanner(m_checkPointMissedAnimator, "CheckpointMissed"); }

// ---------------------------------------------------------------- pause

void HUD::OnPauseClicked() {
    const Ref<RaceController> race = RaceController::Get();
    if (race && race->PlayerCar && race->PlayerCar->RaceState == eRaceState::Racing) PauseGame();
}

void HUD::PauseGame() {
    if (!Game::IsGamePaused()) Game::PauseGame(true);
    StopClockTicking();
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

namespace {

const ScreenSample kHudSample({.name = ScreenNames::HUD, .stage = ScreenSample::Stage::Race});

}  // namespace

}  // namespace torvex::game
