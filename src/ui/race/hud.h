// The race display: place, laps, clock and goal, and what the thumbs press. It keeps nothing of the race; it reads
// the running race and the player's car once a frame. Each of its parts has a header of its own.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "game/cars/car_controller.h"
#include "game/player/opponent_names.h"
#include "ui/race/hud_clock.h"
#include "ui/race/hud_controls.h"
#include "ui/race/hud_debug.h"
#include "ui/race/hud_goal.h"
#include "ui/race/hud_lessons.h"
#include "ui/race/hud_rival.h"
#include "ui/race/hud_smash.h"
#include "ui/race/skill_points.h"

namespace torvex::game {

class HUD : public VantorScreenBase,
            private HUDClock,
            private HUDGoal,
            private HUDRival,
            private HUDSmash,
            private HUDControls,
            private HUDLessons,
            private HUDDebug {
    REGISTERED(HUD)
public:
    using HUDClock::BuildDurationString;
    using HUDGoal::ReadableProgress;
    // A made-up name, the same each time for the same race.
    static std::string GetOpponentName(const Shared<RaceEventData>& event) { return OpponentNameOf(event); }

    void OnCreate() override;
    void OnDestroy() override;
    void OnUpdate() override;
    void OnDeveloperPage() override;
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
    // ---- stages of a race
    void ResetHUD();
    void Setup(const RaceController& race);
    void StartRacing(const RaceController& race);
    void RaceOn(const RaceController& race);
    void UpdateReadouts(const RaceController& race);
    void FinishRacing(const RaceController& race);
    Routine FlashFinish();
    void PauseWithoutFocus();
    Routine PauseAfterReturn();

    // ---- what the player sees and has chosen
    void EnableHUD(const Value& payload);
    void SetVisibility(bool isVisible);
    void ShowAsChosen();
    void ShowSkillPoints();
    void OnSwapNitrousChanged(const Value& payload);
    void OnShowHUDOptionChanged() { SetVisibility(m_hudEnabled); }
    void OnShowOpponentTagOptionChanged(const Value& payload);
    void OnShowTorvexPointsOptionChanged(const Value& payload);
    void OnPopupClosed(const Value& payload);
    void OnShowLapComplete(const Value& payload);
    void OnShowBoostFTUE();
    void OnShowDriftFTUE();
    void OnSteeringButtonClicked();

    Ref<Label> m_message;
    Ref<CarSkillActionTrackingHUD> m_skill_action_tracking_hud;
    Ref<Node> m_pause, m_inputBlocker;

    Ref<RaceController> m_race;                                                // that it is set up for
    CarController::eRaceState m_raceState = CarController::eRaceState::Intro;  // Intro, Racing or Finishing
    bool m_hudEnabled = false;                                                 // as the race last asked
    bool m_isVisible = false, m_isBehindPause = false, m_wasFocused = true;
    bool m_skillActionTrackerEnabled = false;
};

}  // namespace torvex::game
