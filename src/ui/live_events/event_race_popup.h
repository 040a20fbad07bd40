// The entry of a live event and of its races. Before the entry it has an Enter button with its price, after it a race
// button with fuel and tickets. The kinds differ in what they show beside that, and in how a race starts.
#pragma once

#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/base/live_event_analytics.h"
#include "game/entry/race_entry_data.h"
#include "game/live_events/live_events_manager.h"

namespace torvex::game {

class EntryCriteriaElement;
class LiveEventTopBarElement;
class OfferItem;
class RaceButtonElement;
class RaceEventNameElement;

class LiveEventRacePopup : public BlurredPopupBase<LiveEventRacePopupData> {
    REGISTERED(LiveEventRacePopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;

    void OnEnterClicked();
    void OnRaceClicked();
    void OnHelpClicked();

protected:
    using State = LiveEventRacePopupData::State;
    using UnableToRegisterType = Analytics::LiveEvent::UnableToRegisterType;

    // ---- what each kind adds
    virtual void ReportOpened(const Shared<UserCar>& /*car*/) const {}
    virtual void ReportUnableToRegister(const Shared<UserCar>& /*car*/, UnableToRegisterType) const {}
    virtual LocalisationKeys NoCarsMessage() const {
        return LocalisationKeys::PVE_LADDER_NO_CARS_MEET_CRITERIA;
    }
    virtual bool OffersShopWithoutCar() const { return false; }              // when a race is tapped
    virtual Shared<EventBase> EventForCarChoice() const { return nullptr; }  // that heads the choice
    virtual bool IsRegistrationOpen() const;
    virtual bool IsRunningForPlayer(const EventPlayerDataBase& playerData) const;
    virtual DateTime EndForPlayer() const;
    virtual void StartRace() = 0;
    virtual Analytics::Offer::Location GetAnalyticsOfferLocation() const {
        return Analytics::Offer::Location::Unknown;
    }
    virtual void UpdateUI();

    virtual void OnSelectedCarChanged();
    virtual void OnRegistered(const Value& payload);
    virtual Shared<RaceEventPayload> RaceAfterSync() { return RenewedRace(); }

    // Newer records of the same event. The popup closes once there is nothing to enter or to race any more.
    void FollowEvent(GameEventCode registered, GameEventCode refilledTickets,
                     std::optional<GameEventCode> ended = {});
    void RefreshPopupDataAndUI(State state, const Shared<EventBase>& event,
                               const Shared<EventPlayerDataBase>& playerData,
                               const Shared<RaceEventPayload>& payload);
    void EnableRaceButtons(bool isCompleted);
    void UpdateEntryButton();

    bool IsRegistered() const { return m_popupData && m_popupData->m_state == State::Registered; }
    const Shared<EventBase>& Event() const { return m_popupData->m_event; }
    const Shared<RaceEventPayload>& Race() const { return m_popupData->m_raceEventPayload; }
    Ref<IRaceEventManager> Manager() const { return LiveEventsManager::GetEventManager(Event()); }
    bool HasEntryCriteria() const { return m_entryCriteria.criteria != nullptr; }

    Ref<EntryCriteriaElement> m_entry_criteria_element;
    Ref<Node> m_entry_criteria_parent;
    EntryCriteriaResult m_entryCriteria;
    bool m_waitingForRaceToStart = false;  // once a start was asked for

private:
    Shared<RaceEventPayload> RenewedRace() const;
    void EvaluateEntryCriteria();
    void OnSyncedEvents();
    void UpdateOffer();
    void SubscribeToOffers();
    void UpdateBackgroundImage();
    void UpdateColours();
    void UpdateEntryButtonState();
    void UpdateEntryTimer();
    Routine UpdateTimedUI();
    void MarkAsSeen() const;

    bool MayRace() const;
    void EnterEvent();
    void AskForCurrency(Currency::Type currency, int32_t missing);

    Ref<LiveEventTopBarElement> m_top_bar;
    Ref<Image> m_background_image;
    Ref<Graphic> m_background_solid;     // behind the picture, except at Halloween
    Ref<Graphic> m_background_gradient;  // over it
    Colour m_background_gradient_color_default = Colour::kWhite,
           m_background_gradient_color_halloween = Colour::kWhite;
    Ref<VantorButton> m_enter_button;
    Ref<Image> m_enter_button_cost_image;
    Ref<Label> m_enter_button_cost_text;
    Ref<Node> m_enter_button_cost_group, m_enter_button_free_entry_group;
    Ref<Label> m_enterButtonEntryTimerLabel, m_enterButtonEntryTimerText;
    std::vector<Ref<RaceButtonElement>> m_race_buttons;
    Ref<RaceEventNameElement> m_race_name;
    Ref<Label> m_descriptionLabel;
    std::vector<Ref<Graphic>> m_bottom_panel_gradient_array;  // in the event's colour
    Ref<Graphic> m_bottomPanelBackground, m_rightPanelBackground;
    Colour m_defaultBottomPanelBackgroundColor = Colour::kWhite,
           m_defaultRightPanelBackgroundColor = Colour::kWhite;
    Ref<Image> m_rightPanelEventImage;  // only at Halloween
    Ref<OfferItem> m_offer_item;        // the offer that is sold for this event, if there is one
    RoutineHandle m_updateTimedUIRoutine;
};

}  // namespace torvex::game
