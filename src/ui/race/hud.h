// The race display: place, laps, clock and goal, and what the thumbs press. It keeps nothing of the race; it reads
// the running race and the player's car once a frame.
#pragma once

#include "engine/uikit/control.h"
#include "engine/uikit/image.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/animated_number.h"
#include "game/cameras/rear_view_mirror_size.h"
#include "game/cars/car_controller.h"
#include "ui/race/car_marker.h"
#include "ui/race/driving_controls.h"
#include "ui/race/lap_timer.h"
#include "ui/race/skill_points.h"

namespace torvex::game {

class RaceController;

class HUD : public VantorScreenBase {
    REGISTERED(HUD)
public:
    static constexpr float kCloseToTimeoutDuration = 10;  // seconds left when the clock changes its colour
    static constexpr int kSmashPropPointsPool = 5;
    static constexpr float kSmashPropPointsScreenMin = 0.25f, kSmashPropPointsScreenMax = 0.75f;
    static constexpr const char* kRearViewMirrorKey = "HUD.RearViewMirror";

    static int RearViewMirrorWidth() { return RearViewMirrorSize::Width; }
    static int RearViewMirrorHeight() { return RearViewMirrorSize::Height; }
    // A made-up name, the same each time for the same race.
    static std::string GetOpponentName(const Shared<RaceEventData>& event);
    // "01:24:318": minutes, seconds and milliseconds; hours are left out.
    static std::string& BuildDurationString(std::string& text, Duration time);
    // Whole metres and places, and tenths of a second in the air: more can't be read on the way.
    static float ReadableProgress(RaceEventWinConditionType goal, float done);

    void OnCreate() override;
    void OnDestroy() override;
    void OnUpdate() override;
    void OnDeveloperPage() override { RenderDebugPanel(); }
    void OnAppPause(bool isPaused) override;

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;
    void OnBackButton() override { PauseGame(); }
    bool RapidActionStart(RapidActionType action, const std::string& custom,
                          const Ref<Node>& source) override;

    // ---- pressed
    void OnPauseClicked();
    void OnBoostClicked();
    void PauseGame();
    void Restart();
    void Quit();

private:
    // ---- stages of a race (hud.cpp)
    void ResetHUD();
    void Setup(const RaceController& race);
    void StartRacing(const RaceController& race);
    void RaceOn(const RaceController& race);
    void FinishRacing(const RaceController& race);
    void SkipIntro(RaceController& race);
    void StopClockTicking() const;
    Routine FlashFinish();
    Routine PauseAfterReturn();

    // ---- the one to beat (hud_rival.cpp)
    bool HasRival(const RaceController& race) const;
    void SetupRival(const RaceController& race);
    void ShowIntro(const RaceController& race, const std::string& objective);

    // ---- what the player sees and has chosen
    void EnableHUD(const Value& payload);
    void SetVisibility(bool isVisible);
    void ShowAsChosen();
    void ShowSteeringButtons() { SetSteeringButtonsShown(true); }
    void HideSteeringButtons() { SetSteeringButtonsShown(false); }
    void SetSteeringButtonsShown(bool areShown);
    void PlaceButtons(bool isSwapped);
    void ShowRearViewMirror();
    void HideRearViewMirror();
    void MeasureRearViewMirror() const;
    void ShowSkillPoints();
    void ShowPosition(bool isShown);
    void ShowLapIndicators(bool areShown);
    void OnSwapNitrousChanged(const Value& payload);
    void OnShowHUDOptionChanged() { SetVisibility(m_hudEnabled); }
    void OnShowOpponentTagOptionChanged(const Value& payload);
    void OnShowTorvexPointsOptionChanged(const Value& payload);
    void OnShowCheckpointMissed();
    void OnPopupClosed(const Value& payload);
    void OnShowLapComplete(const Value& payload);

    void UpdateBoost(const RaceController& race);
    void BindBoostKey() const;

    // ---- a new player's first races (hud_lessons.cpp)
    void OnShowBoostFTUE();
    void OnShowDriftFTUE();
    void OnSteeringButtonClicked();

    // ---- numbers (hud_readouts.cpp)
    void UpdatePosition(const RaceController& race);
    void UpdateLaps(const RaceController& race);
    void UpdateLapTimes(const RaceController& race);
    void UpdateDuration(const RaceController& race);
    void UpdateWinConditionProgress(const RaceController& race);
    void UpdateReadouts(const RaceController& race);
    void UpdateObjectiveIcons(const RaceController& race);
    void ShowObjectiveMet(bool isMet);
    void SetObjectiveText(const RaceController& race);

    // ---- smash races (hud_smash.cpp)
    void CreateSmashPropPoints();
    void UpdateSmashPoints(const RaceController& race);
    void ShowSmashPropPoints(const RaceController& race, int gained);

    // ---- for developers (hud_debug.cpp)
    struct DebugDisplay {
        const char *name, *key;
        Ref<Node> node;
    };
    std::array<DebugDisplay, 6> DebugDisplays() const;
    void HideDebugDisplays();
    void StartDebugDisplays();
    void UpdateDebugDisplays(const CarController& car);
    void UpdateDebugAutoBraking(const CarController& car);
    void UpdateDebugSteering(const CarController& car);
    void UpdateDebugRPM(const CarController& car);
    void UpdateDebugWheelRPM(const CarController& car);
    void UpdateDebugSpeed(const CarController& car);
    void UpdateDebugThrottle(const CarController& car);
    void RenderDebugPanel();

    // ---- position
    Ref<Node> m_posPanel;
    Ref<Label> m_pos, m_posTotal, m_posLabel;
    Ref<Image> m_posBackground;
    Ref<Animator> m_posAnimator;
    // ---- smash
    Ref<Node> m_smashPanel, m_smashPropPointsParent;
    Ref<Label> m_smashPoints;
    Ref<AnimatedNumber> m_smashPointsAnimatedNumber;
    Ref<Canvas> m_smashPointsCanvasScaler;  // what a thing has brought is placed within its reference
    Ref<VantorAnimatedUI> m_smashPanelAnimator, m_smashStarsAnimator;
    Ref<Image> m_smashPointsFillBar;
    std::vector<float> m_smashPointsBoltRatio{0.3f, 0.6f, 1};  // where the stars stand on the bar
    Asset<Template> m_smashPropPointsTemplate;
    // ---- laps
    Ref<Node> m_lapPanel, m_lapTimesContainer;
    Ref<Label> m_lap, m_lapTotal;
    std::vector<Ref<LapTimer>> m_lapTimerArray;
    // ---- clock
    Ref<Node> m_timerPanel;
    Ref<Label> m_defaultTimerLabel, m_timeoutTimerLabel;  // the second ones are a smash race's
    Ref<Image> m_defaultTimerIcon, m_timeoutTimerIcon;
    Colour m_defaultTimerColor = Colour::kWhite, m_timeoutTimerColor = Colour::kWhite;
    // ---- goal
    Ref<Node> m_objectivePanel;
    Ref<Label> m_objectiveLabel;
    Ref<Animator> m_objectiveAnimator;
    Ref<Node> m_winConditionPanel;
    Ref<Label> m_winConditionProgressText;
    Ref<Image> m_winConditionProgressBar;
    // ---- the rival
    Asset<Template> m_carMarkerPrefab;
    Ref<OpponentBehindIndicator> m_opponentBehindIndicator;
    Ref<CarSkillActionTrackingHUD> m_skill_action_tracking_hud;
    // ---- before the start; seen while the rest of the display isn't
    Ref<VantorAnimatedUI> m_introAnimator;
    Ref<Label> m_introObjective, m_introTopObjective, m_introCarName;  // the second one comes with the start
    std::vector<Ref<Node>> m_introObjectivePlates;                     // that the two stand on
    Ref<Node> m_carNamePanel;
    std::vector<Ref<Node>> m_introCarNameStars;
    // ---- messages
    Ref<Label> m_message, m_lapCompleteText, m_checkpointMissedText;
    Ref<VantorAnimatedUI> m_lapCompleteAnimator, m_checkPointMissedAnimator;
    // ---- controls
    Ref<torvex::CanvasGroup> m_steer;
    Ref<Rectangle> m_middleLeftButtonLocation, m_middleRightButtonLocation;
    Ref<BoostButton> m_boostButton, m_superBoostButton;
    Ref<SteeringButton> m_leftSteeringButton;
    Ref<Node> m_lookBackButton, m_changeCameraButton, m_rearViewMirror;
    Ref<Rectangle> m_rearViewMirrorImage;
    Ref<Node> m_pause, m_inputBlocker;
    // ---- for developers
    Ref<Label> m_debugSpeed, m_debugRPM, m_debugWheelRPM, m_debugThrottle;
    Ref<Node> m_debugAutoBraking, m_debugSteering, m_debugBrakeButton;
    Ref<Image> m_debugAutoBrakingImage, m_debugAutoBrakingLabelBG;
    Ref<Image> m_debugSteeringLeftIndicator, m_debugSteeringRightIndicator;
    Ref<Image> m_debugSteeringLeftWheel, m_debugSteeringRightWheel;
    Ref<Label> m_debugAutoBrakingLabel, m_debugSteeringAutoCorrectingLabel;

    // ---- made once
    struct SmashPropPoints {
        Ref<Rectangle> place;
        Ref<VantorAnimatedUI> animator;
        Ref<Label> text;
    };
    std::vector<SmashPropPoints> m_smashPropPointsInstances;
    size_t m_smashPropPointsCurrentID = 0;
    Ref<HUDCarMarker> m_carMarker;

    Ref<RaceController> m_race;                                                // that it is set up for
    CarController::eRaceState m_raceState = CarController::eRaceState::Intro;  // Intro, Racing or Finishing
    bool m_hudEnabled = false;                                                 // as the race last asked
    bool m_isVisible = false, m_isBehindPause = false;
    bool m_isSmashRace = false;
    bool m_updateBoost = false;  // a new player gets the button when it is explained
    bool m_shownBoostTutorial = false, m_shownDriftingTutorial = false;
    bool m_showObjectiveIndicators = false, m_showLapIndicators = false;
    bool m_carMarkerEnabled = false;  // there is a rival to mark
    bool m_showOpponentTag = true;    // as the player has chosen
    bool m_skillActionTrackerEnabled = false;
    bool m_objectiveAccomplished = false;
    bool m_startedClockTickingLoop = false;                    // of the last seconds
    int m_lastPos = 0, m_lastLap = 0, m_lastSmashPoints = -1;  // as they are shown, also over a restart
    std::optional<float> m_lastProgress;                       // towards the goal
    std::string m_durationStringBuilder;
};

}  // namespace torvex::game
