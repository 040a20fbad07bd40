// A ladder's prizes rung by rung, and whom the player has to beat next.
#pragma once

#include "ui/live_events/event_race_popup.h"

namespace torvex::game {

class RaceEventPrizesScrollRect;

// The base popup calls the overrides, and they read the ladder and the rung afresh each time, so
// no copy of either has to be kept in step.
class PvELadderRacePopup : public LiveEventRacePopup {
    REGISTERED(PvELadderRacePopup)
public:
    void OnWillTransitionIn() override;
    void OnHasTransitionedOut() override;
    void OnHelpRewardsClicked();

protected:
    void ReportOpened(const Shared<UserCar>& car) const override;
    void ReportUnableToRegister(const Shared<UserCar>& car, UnableToRegisterType type) const override;
    bool IsRunningForPlayer(const EventPlayerDataBase& playerData) const override;
    void StartRace() override;
    // Changes with the entry, so offers are reported from registration before it and from the race
    // after it.
    Analytics::Offer::Location GetAnalyticsOfferLocation() const override {
        using enum Analytics::Offer::Location;
        return IsRegistered() ? PvERace : PvERegistration;
    }
    void UpdateUI() override;

private:
    void SetupPrizes();
    void SetupTicket();
    Routine MovePrizesToBeginning();

    // Null for another kind of event. UpdateUI uses the result unchecked, so this popup must be
    // opened with a ladder.
    Shared<LadderEvent> Ladder() const { return Event().As<LadderEvent>(); }
    int32_t Rung() const;  // that the player races next, from 0

    Ref<Label> m_rungLabel, m_race_objective_text, m_eventNameText;
    Ref<Node> m_race_objectives_parent, m_completed_text_parent;
    Ref<RaceEventPrizesScrollRect> m_race_event_prizes_scroll_rect;
    float m_timeBeforeAutoScroll = 1;                                             // seconds
    Ref<Graphic> m_eventNodeEdgeImage, m_eventNodeImage, m_eventTicketTintImage;  // in the tier's colour
    // Runs before entry only. Each redraw and the closing of the popup stop it.
    RoutineHandle m_movePrizesToBeginningRoutine;
};

}  // namespace torvex::game
