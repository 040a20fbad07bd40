// The player has no ticket for a live event: he buys them, earns one with an advert, or waits.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/popups/shortfall_data.h"

namespace torvex::game {

class LiveEventPurchaseTicketsPopup : public BlurredPopupBase<LiveEventPurchaseTicketsPopupData> {
    REGISTERED(LiveEventPurchaseTicketsPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnUpdate() override;

    void OnPurchaseClicked();
    void OnWatchAdClicked();

private:
    const Shared<EventBase>& Event() const { return m_popupData->m_event; }
    void UpdateUI();
    void UpdateNextTicketTimer();
    void UpdateWatchAdButton();
    bool IsRacingWithFullTickets() const;
    void OnSyncedEvents();
    void OnEventEnded(const Value& payload);
    void OnPVGTicketAdCompleted();
    void StayForAdvert();
    Routine AddTicket();

    Ref<Label> m_ticketRestrictionText;
    Ref<Node> m_buttonGroup;
    Ref<VantorButton> m_purchaseButton, m_watchAdButton, m_waitButton;
    Ref<Label> m_purchase_gold_cost_text, m_watchAdButtonLabel, m_waitTimerText;
    double m_nextUpdateTime = 0, m_staysUntil = 0;  // real seconds
    RoutineHandle m_addTicket;                      // that an advert has paid for
};

}  // namespace torvex::game
