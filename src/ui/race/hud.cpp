/*
 * Leads the race display through opening, setup, racing, finish and pause. RefreshContent or the
 * reset event sets it up, then OnUpdate follows the state of the player's car. m_raceState is the
 * display's own stage and trails the car's: the difference between them sets off StartRacing and
 * FinishRacing once for each setup. What is seen follows from m_isVisible and m_isBehindPause,
 * which ShowAsChosen applies, so it has to be called after either changes. The button, a lost
 * focus and the return to the app all lead to PauseGame.
 */
#include "ui/race/hud.h"

#include "core/events/game_event_codes.h"
#include "engine/app/app.h"
#include "engine/devgui/gui.h"
#include "engine/input/script.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "game/audio/audio_manager.h"
#include "game/cars/tilt_controls.h"
#include "game/player/race_options.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"
#include "ui/race/lessons.h"

namespace torvex::game {

using eRaceState = CarController::eRaceState;

namespace {

constexpr const char* kFontRequestString = "0123456789";  // drawn ahead, as a race has no time for it

void EnableWorldSpaceCamera(bool isEnabled) {
    if (ScreenCameras::Exists() && ScreenCameras::Get()->WorldSpaceCamera())
        ScreenCameras::Get()->WorldSpaceCamera()->SetEnabled(isEnabled);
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

void HUD::OnCreate() {
    // The tag gets the display's parent and not its node. So it has to be destroyed by hand in
    // OnDestroy, and ShowAsChosen shows or hides it apart from the display's alpha.
    CreateCarMarker(GetNode()->Parent(), m_middleLeftButtonLocation, m_middleRightButtonLocation);
    CreateSmashPropPoints();
    VantorScreenBase::OnCreate();
}

void HUD::OnDestroy() {
    DestroyCarMarker();
    VantorScreenBase::OnDestroy();
}

void HUD::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    // The camera for signs runs only while the display is open; OnHasTransitionedOut turns it off
    // again.
    EnableWorldSpaceCamera(true);
    SubscribeTo(GameUIEventCode::HUD_Enable, &HUD::EnableHUD);
    SubscribeTo(GameUIEventCode::HUD_Reset, &HUD::ResetHUD);
    SubscribeTo(GameUIEventCode::HUD_ShowLapComplete, &HUD::OnShowLapComplete);
    SubscribeTo(GameUIEventCode::HUD_ShowCheckpointMissed, [this] { OnShowCheckpointMissed(); });
    SubscribeTo(GameUIEventCode::FTUE_ShowBoostOverlay, &HUD::OnShowBoostFTUE);
    SubscribeTo(GameUIEventCode::FTUE_ShowDriftOverlay, &HUD::OnShowDriftFTUE);
    SubscribeTo(GameUIEventCode::FTUE_SteeringButtonClicked, &HUD::OnSteeringButtonClicked);
    SubscribeTo(GameEventCode::TiltControls_Off, [this] { ShowSteeringButtons(); });
    SubscribeTo(GameEventCode::TiltControls_On, [this] { HideSteeringButtons(); });
    SubscribeTo(GameEventCode::SwapNitrousChanged, &HUD::OnSwapNitrousChanged);
    SubscribeTo(GameEventCode::ShowHudOptionChanged, &HUD::OnShowHUDOptionChanged);
    SubscribeTo(GameEventCode::ShowOpponentTagOptionChanged, &HUD::OnShowOpponentTagOptionChanged);
    SubscribeTo(GameEventCode::ShowTorvexPointsOptionChanged, &HUD::OnShowTorvexPointsOptionChanged);
    SubscribeTo(GameEventCode::RearViewMirror_On, [this] { ShowRearViewMirror(); });
    SubscribeTo(GameEventCode::RearViewMirror_Off, [this] { HideRearViewMirror(); });
    SubscribeTo(VantorUIEventCode::PopupClosed, &HUD::OnPopupClosed);
}

void HUD::OnHasTransitionedIn() {
    VantorScreenBase::OnHasTransitionedIn();
    // The screen can be open and still have to stay unseen, as before a start, so the choice is
    // applied once more after the transition.
    ShowAsChosen();
}

// A close finish sends the display away before the line, with the clock still ticking.
void HUD::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    StopTicking();
    SetActive(m_pause, false);
    HideRearViewMirror();
    // Forgetting the race makes the next RefreshContent set everything up, even if the same race
    // is still there.
    m_race = nullptr;
    // Otherwise a display sent away while the pause popup was open would come back invisible.
    m_isBehindPause = false;
}

void HUD::OnHasTransitionedOut() {
    VantorScreenBase::OnHasTransitionedOut();
    // The rival's tag goes only now, so it isn't torn away while the display is still on its way
    // out.
    HideRival();
    EnableWorldSpaceCamera(false);
}

// ---------------------------------------------------------------- stages of a race

// A race that is under way isn't set up again: it is the language that has changed.
void HUD::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    const Ref<RaceController>& race = RaceController::Get();
    // No race, another race or one that restarts leads to a full reset. In all other cases
    // position, clock and stage have to survive, so only the goal's text is renewed.
    if (!race || race != m_race || race->IsRaceRestarting()) return ResetHUD();
    TranslateGoal(*race);
}

// Before its start a race hides the display. One that is driven again keeps it, and a developer's race may have started
// before the display was there.
void HUD::ResetHUD() {
    m_race = RaceController::Get();
    const bool isRestarting = m_race && m_race->IsRaceRestarting();
    m_hudEnabled = !isRestarting;
    if (m_race) Setup(*m_race);
    // A fresh race with a start time of 0 leaves the display hidden until HUD_Enable brings a 1.
    SetVisibility(isRestarting || (m_race && m_race->RaceStartTime > 0));
}

void HUD::Setup(const RaceController& race) {
    const bool isExplained = race.IsTestRace || HasCompleted(FTUEStep::FixerIntroduction);
    // Has to be set before the readouts below, which depend on it. It also makes the first racing
    // frame call StartRacing, after a restart too.
    m_raceState = eRaceState::Intro;
    SetActive(m_message, false);
    SetActive(m_pause, true);
    SetupClock(race);
    SetupGoal(race, isExplained);
    SetActive(m_smashPanel, false);
    // The label for smash points takes part only in a smash race; the null put in its place is
    // skipped.
    for (const Ref<Label>& digits : {m_pos, m_lap, race.IsSmashRace() ? m_smashPoints : nullptr})
        if (digits) digits->PrepareGlyphs(kFontRequestString);
    SetupControls(isExplained);
    SetupLessons();
    HideDebugDisplays();

    m_skillActionTrackerEnabled = RaceOptions::IsOn(OptionType::ShowTorvexPoints);
    if (m_skill_action_tracking_hud) m_skill_action_tracking_hud->Init();
    // The stage is still Intro here, so this fills in what is shown before the start, without a
    // running clock.
    UpdateReadouts(race);
    SetupRival(race, HasRival(race));
    UpdateBoost(race);
}

void HUD::StartRacing(const RaceController& race) {
    StartClock(race);
    StartGoal(race);
    StartSmashPoints(race.IsSmashRace());
    StartDebugDisplays();
    EndIntro();
    StartControls();
    m_raceState = eRaceState::Racing;
    // Has to follow the change of stage, since OnAppPause does nothing outside of Racing.
    if (App::IsPaused()) OnAppPause(true);  // he left during the film before the start
}

void HUD::OnUpdate() {
    const Ref<RaceController> race = RaceController::Get();
    if (!race || !race->PlayerCar) return;
    MeasureRearViewMirror(Find<Canvas>());
    switch (race->PlayerCar->RaceState) {
        case eRaceState::Intro: return SkipIntro(*race);
        case eRaceState::Racing: return RaceOn(*race);
        case eRaceState::Finishing: return FinishRacing(*race);
        // In both states the display keeps the readouts it had.
        case eRaceState::RestartingPosition:
        case eRaceState::Finished: return;
    }
}

void HUD::RaceOn(const RaceController& race) {
    // The start comes before the readouts, so that in this very frame they already count as
    // racing. The objective's icons are updated from the second frame on.
    if (m_raceState == eRaceState::Intro)
        StartRacing(race);
    else
        UpdateObjectiveIcons(race);
    UpdateReadouts(race);
    PauseWithoutFocus();
    ShowSkillPoints();
    UpdateDebugDisplays(*race.PlayerCar);
    UpdateBoost(race);
    ReadBoostKey();
}

void HUD::UpdateReadouts(const RaceController& race) {
    // The clock counts as started in Racing and in Finishing, while the position is told apart by
    // Racing alone.
    const bool hasStarted = m_raceState != eRaceState::Intro;
    UpdatePosition(race, m_raceState == eRaceState::Racing);
    UpdateSmashPoints(race);
    UpdateLaps(race);
    UpdateDuration(race, hasStarted);
    UpdateLapTimes(race);
    UpdateWinConditionProgress(race);
}

// Clock and laps stand still from here on.
void HUD::FinishRacing(const RaceController& race) {
    // Lets the finish through once. A car that finishes before the display has seen it racing
    // changes nothing here.
    if (m_raceState != eRaceState::Racing) return;
    m_raceState = eRaceState::Finishing;
    if (IsRaceAfterTutorial()) {
        Start("FlashFinish", FlashFinish());
        // One last update puts the final times on display, as OnUpdate no longer calls
        // UpdateReadouts after this frame.
        UpdateDuration(race, true);
        UpdateLapTimes(race);
    }
    StopTicking();
}

Routine HUD::FlashFinish() {
    if (!m_message) co_return;
    SetText(m_message, Localise(LocalisationKeys::HUD_FINISHED));
    SetActive(m_message, true);
    // Setup hides the message as well, so a race that begins within this second doesn't start with
    // it.
    co_await Seconds(1);
    SetActive(m_message, false);
}

// ---------------------------------------------------------------- what is seen

void HUD::EnableHUD(const Value& payload) {
    // Only a whole number counts: 1 shows the display, any other hides it, and a payload of
    // another type changes nothing.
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
    // The exception for the finish comes last and wins, even over a request to hide and over
    // HUDAlwaysOff.
    m_isVisible = (isVisible && !(race && race->HUDAlwaysOff())) || staysAtFinish;
    ShowAsChosen();
    // An alpha of 0 hides the buttons but doesn't keep them from being pressed; the blocker does.
    // It goes by m_isVisible alone, so hiding behind the pause popup doesn't bring it up.
    SetActive(m_inputBlocker, !m_isVisible);
}

void HUD::ShowAsChosen() {
    const bool isShown = m_isVisible && !m_isBehindPause;
    // Only the alpha changes here and the node stays active, so OnUpdate goes on following the
    // race while nothing is seen.
    if (CanvasGroup()) CanvasGroup()->SetAlpha(isShown ? 1.0f : 0.0f);
    ShowCarMarker(isShown);
}

void HUD::OnShowOpponentTagOptionChanged(const Value& payload) {
    // A payload that isn't a bool leaves the present choice as it is.
    m_showOpponentTag = payload.If<bool>().value_or(m_showOpponentTag);
    ShowAsChosen();
}

void HUD::OnShowTorvexPointsOptionChanged(const Value& payload) {
    m_skillActionTrackerEnabled = payload.If<bool>().value_or(m_skillActionTrackerEnabled);
    ShowSkillPoints();
}

void HUD::OnSwapNitrousChanged(const Value& payload) {
    if (const auto value = payload.If<int32_t>()) PlaceButtons(*value == 1);
}

void HUD::ShowSkillPoints() {
    // RaceOn calls this in each frame, so the panels appear by themselves once the intro is over.
    if (m_skill_action_tracking_hud)
        m_skill_action_tracking_hud->ShowTrackPanels = m_skillActionTrackerEnabled && IsIntroOver();
}

void HUD::OnShowLapComplete(const Value& payload) {
    if (const auto laps = payload.If<int32_t>()) ShowLapComplete(*laps);
}

// ---------------------------------------------------------------- lessons

void HUD::OnShowBoostFTUE() {
    // Set even without a race, whereas the lesson itself needs the one the display was set up for.
    m_updateBoost = true;
    if (m_race) ShowBoostLesson(*m_race);
}

void HUD::OnShowDriftFTUE() {
    if (m_race) ShowDriftLesson(*m_race, m_leftSteeringButton);
}

// He has learnt it.
void HUD::OnSteeringButtonClicked() { Navigation::CloseOverlay(OverlayNames::FTUEHudOverlay); }

// ---------------------------------------------------------------- pause

void HUD::OnPauseClicked() {
    const Ref<RaceController> race = RaceController::Get();
    // PauseGame doesn't ask for the car's stage, so the button has to do it: a tap in the intro or
    // after the finish does nothing.
    if (race && race->PlayerCar && race->PlayerCar->RaceState == eRaceState::Racing) PauseGame();
}

// A lesson holds the race itself, and a race that is just starting again needs time to do so.
void HUD::PauseGame() {
    const Ref<ScreenManager> screens = ScreenManager::Get();
    const Ref<RaceController>& race = RaceController::Get();
    if (!screens || screens->IsOverlayOpen(OverlayNames::FTUEHudOverlay) ||
        (race && race->IsRaceRestarting()))
        return;
    // Each step bears being repeated. After OnAppPause the game is already paused, and this call
    // only adds silence and the popup. With the popup open it ends before a second one is asked
    // for.
    if (!Game::IsGamePaused()) Game::PauseGame(true);
    SilenceTicking();
    if (screens->IsPopupOpen(PopupNames::PauseRacePopup)) return;
    EventRouter::Route(VantorUIEventCode::OpenPopup, PopupNames::PauseRacePopup);
    // Set only when the popup is asked for, since its closing is what clears the flag again.
    m_isBehindPause = true;
    ShowAsChosen();
}

void HUD::OnPopupClosed(const Value& payload) {
    const auto popup = payload.If<Ref<VantorScreenBase>>();
    // The event comes for other popups too, and those must not bring the display back.
    if (!popup || !*popup || (*popup)->PopupName() != PopupNames::PauseRacePopup) return;
    m_isBehindPause = false;
    ShowAsChosen();
    // Display and ticking return here; the pause of the game itself isn't lifted by this method.
    ResumeTicking();
}

// Who leaves the game in a race finds it paused.
void HUD::OnAppPause(bool isPaused) {
    if (!IsOpen() || !RaceController::Exists() || m_raceState != eRaceState::Racing) return;
    // Done even if the game was paused before, when the call further down is left out.
    if (isPaused) AudioManager::PauseRace(true);
    // Leaving only stops the game. The popup waits for the return and for the end of that frame,
    // where PauseGame finds the game paused and opens it.
    if (!isPaused)
        Start("PauseAfterReturn", PauseAfterReturn());
    else if (!Game::IsGamePaused())
        Game::PauseGame(true);
}

// Once for each time, so that a race can go on while the keys are elsewhere. Who wakes the computer may first have to type
// his password.
void HUD::PauseWithoutFocus() {
    // A step of more than 5 seconds between two frames counts as sleep: after ten minutes with the
    // lid closed the first step is about 600.
    const bool hasSlept = Clock::UnscaledStep() > 5;
    const bool isFocused = App::IsFocused() || InputScript::standsForPlayer;
    // The exchange has to stay on the left, so that it runs in each frame and remembers the focus
    // even when the sleep alone would be enough. Only the change from focused to unfocused pauses.
    // A script that plays for the player counts as focus.
    if ((std::exchange(m_wasFocused, isFocused) && !isFocused) || hasSlept) PauseGame();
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
    // The list holds the screen's name first and its data second.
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
    // Other actions are reported as not handled. Gas counts as handled even when there is no race,
    // or when it still waits for its intro and the pedal changes nothing.
    if (action != RapidActionType::Gas) return false;
    const Ref<RaceController>& race = RaceController::Get();
    if (race && !race->RaceWaitingForIntro) race->RaceWaitingForPlayer = false;
    return true;
}

// ---------------------------------------------------------------- for developers

void HUD::OnDeveloperPage() {
    RenderDebugButtons();
    // Read anew each time the page is drawn, so the caption follows the option wherever it was
    // changed.
    const bool hasMirror = RaceOptions::IsOn(OptionType::RearViewMirror);
    if (Gui::Button(hasMirror ? "Deactivate Rear View Mirror" : "Activate Rear View Mirror"))
        RaceOptions::Set(OptionType::RearViewMirror, !hasMirror);
}

namespace {

const ScreenSample kHudSample({.name = ScreenNames::HUD, .stage = ScreenSample::Stage::Race});

}  // namespace

}  // namespace torvex::game
