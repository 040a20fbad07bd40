// Lies over a race that stands still: drive on, start again, or leave.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/player/race_event_payload.h"
#include "ui/kit/option_toggle.h"
#include "ui/race/pvg_retry_buttons.h"
#include "ui/race/race_event_name_element.h"

namespace torvex::game {

class RaceController;

class PauseRacePopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(PauseRacePopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnBackButton() override { Resume(); }
    void Close() override;

    // ---- pressed
    void Resume();
    void Restart();
    void Quit();  // after a question

private:
    using Payload = Shared<RaceEventPayload>;

    // ---- what it shows (pause_race_popup.cpp)
    void ShowRace(const RaceController& race);
    void ShowRestartButton(const RaceController& race);
    void ShowPvgRetryButtons(const RaceController& race);
    void SetupRestartButtonTicketCosts();
    static bool IsRacing(const RaceController& race);
    static bool HasLearntToRace();
    bool IsBusy() const;

    // ---- once more, and away (pause_race_restart.cpp)
    Routine DelayedRestart();
    Routine DoLiveLadderRestart(Payload payload);
    Routine DoMilestoneRestart(Payload payload);
    Routine DoRestart();
    void LoadTrackAgain();
    Routine DelayedQuit();
    void DoQuit();

    Ref<VantorButton> m_quitButton, m_restartButton, m_advancedOptionsButton;
    Ref<Image> m_restartButtonTicketCostImage;  // the tag that the number stands on
    Ref<Node> m_restartButtonFuelCost;          // hidden for a race that costs none
    Ref<Label> m_restartButtonFuelCostLabel, m_restartButtonTicketCostLabel;
    Ref<PvGRetryButtons> m_pvgRetryButtons;
    std::vector<Ref<OptionToggle>> m_optionToggles;
    Ref<TiltSensitivitySlider> m_tiltSensitivitySlider;
    Ref<RaceEventNameElement> m_raceNameElement;
    Ref<Label> m_position, m_lap;
    Ref<Node> m_positionPanel, m_lapPanel;

    RoutineHandle m_retryRequest;  // one at a time, or the player would pay twice
    bool m_isResuming = false;     // only then the race is heard again
};

}  // namespace torvex::game
