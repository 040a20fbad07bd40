// The race display: place, laps, clock and goal, and what the thumbs press. It keeps nothing of the race; it reads
// the running race and the player's car once a frame.
#pragma once

#include "engine/uikit/control.h"
#include "engine/uikit/image.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/vantor_text.h"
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

    // The name of the one to beat, a boss or somebody made up; the same each time for the same race.
    static std::string GetOpponentName(const Shared<RaceEventData>& event);
    // "01:24:318": minutes, seconds and milliseconds; hours are left out.
    static std::string& BuildDurationString(std::string& text, Duration time);

    void OnUpdate() override;
    void OnAppPause(bool isPaused) override;

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnBackButton() override { PauseGame(); }
    bool RapidActionStart(RapidActionType action, const std::string& custom,
                          const Ref<Node>& source) override;

    // ---- pressed
    void OnPauseClicked();
    void OnBoostClicked();
    void PauseGame();

private:
    // ---- stages of a race (hud.cpp)
    void Refresh();
    void Setup(const RaceController& race);
    void StartRacing(const RaceController& race);
    void RaceOn(const RaceController& race);
    void FinishRacing(const RaceController& race);
    void SkipIntro(RaceController& race);
    Routine FlashFinish();
    Routine PauseAfterReturn();

    // ---- the one to beat (hud_rival.cpp)
    void SetupRival(const RaceController& race);
    void ShowIntro(const RaceController& race, const std::string& objective);

    // ---- what the player sees and has chosen
    void EnableHUD(const Value& payload);
    void SetVisibility(bool isVisible);
    void ShowSteeringButtons(bool isShown);
    void PlaceButtons(bool isSwapped);
    void ShowRearViewMirror();
    void ShowSkillPoints();
    void OnPopupClosed(const Value& payload);
    void OnShowLapComplete(const Value& payload);

    void UpdateBoost(const RaceController& race);
    void BindKeys() const;

    // ---- numbers (hud_readouts.cpp)
    void UpdatePosition(const RaceController& race);
    void UpdateLaps(const RaceController& race);
    void UpdateLapTimes(const RaceController& race);
    void UpdateDuration(const RaceController& race);
    void UpdateObjectiveIcons(const RaceController& race);
    void SetObjectiveText(const RaceController& race);

    // ---- for developers (hud_debug.cpp)
    void StartDebugDisplays();
    void UpdateDebugDisplays(const CarController& car);

    // ---- position
    Ref<Node> m_posPanel;
    Ref<Label> m_pos, m_posTotal;
    // ---- laps
    Ref<Node> m_lapPanel, m_lapTimesContainer;
    Ref<Label> m_lap, m_lapTotal;
    std::vector<Ref<LapTimer>> m_lapTimerArray;
    // ---- clock
    Ref<Node> m_timerPanel;
    Ref<Label> m_defaultTimerLabel;
    Ref<Image> m_defaultTimerIcon;  // of a race against the clock
    Colour m_defaultTimerColor = Colour::kWhite, m_timeoutTimerColor = Colour::kWhite;
    // ---- goal
    Ref<Node> m_objectivePanel;
    Ref<Label> m_objectiveLabel;
    Ref<Animator> m_objectiveAnimator;
    // ---- the rival
    Ref<HUDCarMarker> m_carMarker;
    Ref<OpponentBehindIndicator> m_opponentBehindIndicator;
    Ref<CarSkillActionTrackingHUD> m_skill_action_tracking_hud;
    // ---- before the start; seen while the rest of the display isn't
    Ref<VantorAnimatedUI> m_introAnimator;
    Ref<Label> m_introObjective, m_introCarName;
    Ref<Node> m_carNamePanel;
    std::vector<Ref<Node>> m_introCarNameStars;
    // ---- messages
    Ref<Label> m_message, m_lapCompleteText;
    Ref<VantorAnimatedUI> m_lapCompleteAnimator, m_checkPointMissedAnimator;
    // ---- controls
    Ref<torvex::CanvasGroup> m_steer;
    Ref<Rectangle> m_middleLeftButtonLocation, m_middleRightButtonLocation;
    Ref<BoostButton> m_boostButton, m_superBoostButton;
    Ref<Node> m_lookBackButton, m_changeCameraButton, m_rearViewMirror;
    Ref<Node> m_pause, m_inputBlocker;
    // ---- for developers
    Ref<Label> m_debugSpeed, m_debugWheelRPM, m_debugThrottle, m_debugAutoBraking;

    CarController::eRaceState m_raceState = CarController::eRaceState::Intro;  // Intro, Racing or Finishing
    bool m_hudEnabled = false;
    float m_alphaBeforePause = 1;
    bool m_showObjectiveIndicators = false, m_showLapIndicators = false;
    bool m_carMarkerEnabled = false;  // there is a rival to mark
    bool m_skillActionTrackerEnabled = false;
    bool m_objectiveAccomplished = false;
    bool m_startedClockTickingLoop = false;  // of the last seconds
    int m_lastPos = 0, m_lastLap = 0;        // as they are shown, also over a restart
    std::string m_duration;
};

}  // namespace torvex::game
