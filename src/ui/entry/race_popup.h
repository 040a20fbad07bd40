// The entry of a campaign race: one panel for its kind, and the button that starts it.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/entry/race_entry_data.h"
#include "game/entry/race_state.h"
#include "game/popups/ftue_step_data.h"

namespace torvex::game {

class RacePopupBasePanel;

// For bosses and ladders of the road, and for all plain races.
class RacePopup : public BlurredPopupBase<RacePopupData> {
    REGISTERED(RacePopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;

    void OnRaceClicked();
    void OnHelpClicked();
    void OnHelpRewardsClicked();

protected:
    void OnOverlaysRefreshed() override;

    virtual Ref<RacePopupBasePanel> PanelFor(const RaceEventPayload& race) const;  // none for other kinds
    virtual bool HasNothingToOffer(const RaceState& state) const { return !state.IsOpen(); }
    virtual Shared<FTUEStepData> ClassTutorialStep() const;  // none when the class's story says nothing now
    Shared<FTUEStepData> TutorialStep(FTUEStory story, LocalisationKeys message) const;
    void ShowTutorial(const Shared<FTUEStepData>& step);

    Ref<RacePopupBasePanel> m_bossRacePanel, m_defaultRacePanel, m_easyMoneyRacePanel;
    Ref<Node> m_rewardsHelpButton;  // not for bosses, who drop no parts
    Shared<RaceEventPayload> m_raceEventPayload;

private:
    void SetupPanels();
    void OnSelectedCarChanged(const Value& payload);

    OverlayNames m_tutorialOverlay = OverlayNames::FTUERacePopupOverlay;
    float m_tutorialDelay = 0.9f;  // seconds
    bool m_showsTutorial = false;
};

// For bosses and ladders of the other classes, which browse through their tiers.
class WideRacePopup : public RacePopup {
    REGISTERED(WideRacePopup)
public:
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;

protected:
    Ref<RacePopupBasePanel> PanelFor(const RaceEventPayload& race) const override;
    bool HasNothingToOffer(const RaceState& state) const override;
    Shared<FTUEStepData> ClassTutorialStep() const override;

private:
    Shared<FTUEStepData> LapsButtonStep() const;

    Ref<RacePopupBasePanel> m_ladderRacePanel, m_carLadderRacePanel;
};

}  // namespace torvex::game
