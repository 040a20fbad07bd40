/*
 * Picks and fills the large view of one event. The main panel chooses the smash or the default
 * panel by the event's type and tells it whether the event differs from the last one, so that the
 * fade-in plays only on a change. Both hand the event to a base panel for the shared parts: texts,
 * picture, timer and costs. The default panel then shows either the entry panel or the registered
 * panel, depending on whether the player is registered. StopUpdating passes down the same panels,
 * and the race button routes a RaceSelected event with a payload built from the event on show.
 */
#include "ui/event_hub/event_panel.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/animated_ui.h"
#include "engine/uikit/screens/navigation.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/race_event_payload.h"
#include "platform/store/iap_manager.h"
#include "ui/entry/entry_criteria.h"
#include "ui/event_hub/event_list.h"
#include "ui/event_hub/grand_prize.h"
#include "ui/event_hub/registered_panels.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_top_bar.h"
#include "ui/main/destinations.h"
#include "ui/smash_events/smash_panel.h"

namespace torvex::game {

DESCRIBE(EventHubBasePanel, Component) {
    FIELDS(m_panelAnimation, m_eventName, m_eventDescription, m_eventBackground, m_stripes, m_eventIcon,
           m_eventTimer, m_eventTypePanel, m_eventStatusOverlay, m_eventStatusOverlayText, m_fuelCostLabel,
           m_ticketCostLabel);
    OPERATIONS(OnRaceButtonPressed);
}
DESCRIBE(EventHubEntryPanel, Component) { FIELDS(m_grandPrize, m_entryCriteriaElement); }
DESCRIBE(EventHubDefaultPanel, Component) {
    FIELDS(m_eventHubBasePanel, m_eventHubEntryPanel, m_eventHubRegisteredPanel, m_enterEventButton,
           m_enterEventLabel);
}
DESCRIBE(EventHubSmashPanel, EventSubscriber) { FIELDS(m_eventHubBasePanel, m_eventSmashPanel); }
DESCRIBE(EventHubMainPanel, Component) { FIELDS(m_eventHubDefaultPanel, m_eventHubSmashPanel); }

// Both the event and its manager are dereferenced without a check, so call this only for an event
// that has a manager. The performance value is that of the car selected at the moment of the call.
Shared<RaceEventPayload> RaceFromHub(const Shared<EventBase>& event) {
    return Make<RaceEventPayload>(
        event->carClass, event->tier, LiveEventsManager::GetRaceEventType(event), event->slotIndex, event->id,
        LiveEventsManager::GetEventManager(event)->GetTierEventForEvent(event),
        Game::UserCarManager()->CalculateSelectedUserCarPP(), RaceEventOpenContext::EventHub, false);
}

// ---------------------------------------------------------------- which panel

void EventHubMainPanel::Refresh(const Shared<EventBase>& event, const Shared<RaceEventPayload>& race) {
    // Ids are compared, not objects, so a reloaded copy of the same event does not fade in again.
    // This has to come before m_eventBase is overwritten. Passing null clears the stored event, so
    // the sequence A, null, A counts the second A as another event.
    const bool isAnother = event && (!m_eventBase || m_eventBase->id != event->id);
    m_eventBase = event;
    if (!event) return;
    const bool isSmash = event->eventType == LiveEventType::Smash;
    // Exactly one of the two panels is active for an event; the hidden one is not refreshed and
    // keeps its old content.
    SetActive(m_eventHubSmashPanel, isSmash);
    SetActive(m_eventHubDefaultPanel, !isSmash);
    if (isSmash && m_eventHubSmashPanel) m_eventHubSmashPanel->Refresh(event, isAnother);
    if (!isSmash && m_eventHubDefaultPanel) m_eventHubDefaultPanel->Refresh(event, race, isAnother);
}

void EventHubMainPanel::StopUpdating() {
    if (m_eventHubDefaultPanel) m_eventHubDefaultPanel->StopUpdating();
    if (m_eventHubSmashPanel) m_eventHubSmashPanel->StopUpdating();
}

void EventHubDefaultPanel::Refresh(const Shared<EventBase>& event, const Shared<RaceEventPayload>& race,
                                   bool triggerFadeInAnimation) {
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(event);
    // Without a manager or a race the panel keeps what it showed before, its button included.
    if (!manager || !race) return;
    if (m_eventHubBasePanel) m_eventHubBasePanel->Refresh(event, triggerFadeInAnimation);
    // Registration decides between the two lower panels, so a Refresh is needed after the player
    // registers to swap them.
    const bool isRegistered = manager->IsRegisteredForEvent(event);
    SetActive(m_eventHubEntryPanel, !isRegistered);
    SetActive(m_eventHubRegisteredPanel, isRegistered);
    if (isRegistered && m_eventHubRegisteredPanel) m_eventHubRegisteredPanel->Refresh(event, race);
    if (!isRegistered && m_eventHubEntryPanel) m_eventHubEntryPanel->Refresh(event);

    const DateTime now = Game::ServerUtcDateTime();
    // The start counts as inside and the end as outside: for an event from 10:00 to 12:00 the
    // button is there at 10:00 and gone at 12:00.
    SetActive(m_enterEventButton, event->startDate <= now && now < manager->GetEventEndDate(event));
    // The order of the cases matters: an event that is over offers its prizes whether or not the
    // player is registered, and only then does registration choose between racing and entering.
    const bool isOver = static_cast<bool>(manager->HasEventEndedOrCompleted(event));
    SetText(m_enterEventLabel, Localise(isOver         ? LocalisationKeys::PVG_PRIZES_BUTTON_TITLE
                                        : isRegistered ? LocalisationKeys::BUTTON_RACE
                                                       : LocalisationKeys::EVENT_HUB_ENTER_EVENT));
}

// The entry panel is left out because it has nothing that keeps running.
void EventHubDefaultPanel::StopUpdating() {
    if (m_eventHubBasePanel) m_eventHubBasePanel->StopUpdating();
    if (m_eventHubRegisteredPanel) m_eventHubRegisteredPanel->StopUpdating();
}

// ---------------------------------------------------------------- a smash event

void EventHubSmashPanel::Subscribe() {
    // One handler is registered for each store state. The flag is copied into the lambda, since
    // the loop variable is gone when the handler runs, while m_smashEvent is read at that later
    // time and so is the event shown last, or null before the first Refresh.
    for (const auto& [code, isAvailable] :
         {std::pair(GameEventCode::IAP_StoreAvailable, true), {GameEventCode::IAP_StoreUnavailable, false}})
        SubscribeTo(code, [this, isAvailable = isAvailable] {
            if (m_eventSmashPanel) m_eventSmashPanel->RefreshIAPCost(isAvailable, m_smashEvent);
        });
}

void EventHubSmashPanel::Refresh(const Shared<EventBase>& event, bool triggerFadeInAnimation) {
    // Kept as a member because the store handlers need it long after this call. The main panel
    // comes here only for events of type Smash.
    m_smashEvent = event.As<SmashEvent>();
    if (m_eventHubBasePanel) m_eventHubBasePanel->Refresh(event, triggerFadeInAnimation);
    if (!m_eventSmashPanel) return;
    m_eventSmashPanel->Refresh(m_smashEvent, Game::SmashEventManager()->PlayerDataForEvent(event));
    // The subscriptions report only changes, so the present state of the store is asked for here.
    m_eventSmashPanel->RefreshIAPCost(IAPManager::IsStoreAvailable(), m_smashEvent);
}

void EventHubSmashPanel::StopUpdating() {
    if (m_eventHubBasePanel) m_eventHubBasePanel->StopUpdating();
}

// ---------------------------------------------------------------- what all events have in common

void EventHubBasePanel::Refresh(const Shared<EventBase>& event, bool triggerFadeInAnimation) {
    // Stored before the null check: a null event leaves the texts standing but makes the race
    // button do nothing.
    m_eventBase = event;
    if (!event) return;
    SetText(m_eventName, event->name.value_or(""));
    SetText(m_eventDescription, event->description.value_or(""));
    // The panel has its own picture, named after the event's image with a suffix: "Desert" loads
    // "Desert_Panel".
    LoadPicture(m_eventBackground, event->eventHubBackImage.value_or("") + "_Panel", ScreenImageFlags::Event);
    // An event without a colour leaves the tint of the stripes as it is.
    for (const Ref<Graphic>& stripe : m_stripes)
        if (event->backImageColour) SetTint(stripe, event->backImageColour->ToColor());
    if (m_eventIcon)
        m_eventIcon->Refresh(event->eventHubFrontImageType, event->eventHubFrontImageValue.value_or(""));
    if (m_eventTypePanel) m_eventTypePanel->Refresh(event);
    if (m_eventTimer) m_eventTimer->Refresh(event);
    ShowCosts();
    if (triggerFadeInAnimation && m_panelAnimation) m_panelAnimation->SetTrigger("FadeIn");
    // The smash panel calls this without looking for a manager, so a missing one is handled here
    // with a default Ending.
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(event);
    ShowEnding(m_eventStatusOverlay, m_eventStatusOverlayText,
               manager ? manager->HasEventEndedOrCompleted(event) : IRaceEventManager::Ending());
}

// Reads m_eventBase, which Refresh must have set first. Without a manager both costs read 0.
void EventHubBasePanel::ShowCosts() {
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(m_eventBase);
    SetText(m_fuelCostLabel, std::to_string(manager ? manager->GetFuelCost(m_eventBase) : 0));
    SetText(m_ticketCostLabel, std::to_string(manager ? manager->GetTicketCost(m_eventBase) : 0));
}

void EventHubBasePanel::StopUpdating() {
    if (m_eventTimer) m_eventTimer->StopUpdating();
}

void EventHubBasePanel::OnRaceButtonPressed() {
    if (!m_eventBase) return;
    // The overlay is closed only when the pressed event is the one the hub wants focused; racing
    // any other event leaves it alone.
    if (Game::LiveEventsManager()->GetHubEventToFocus() == m_eventBase)
        Navigation::CloseOverlay(OverlayNames::FTUEEventHubScreenNewOverlay);
    // When AskToSkipFusion returns true nothing is routed from here, and the payload is not even
    // built.
    if (!AskToSkipFusion()) EventRouter::Route(GameUIEventCode::RaceSelected, RaceFromHub(m_eventBase));
}

// ---------------------------------------------------------------- the entry

void EventHubEntryPanel::Refresh(const Shared<EventBase>& event) {
    if (m_grandPrize) m_grandPrize->Refresh(event);
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(event);
    // An event without a manager gets a default id, which is treated below like an event without
    // criteria.
    const Guid id = manager ? manager->PreEntryCriteriaIDForEvent(event) : Guid();
    if (!m_entryCriteriaElement) return;
    const EntryCriteriaResult result = LiveEventUtil::EvaluateEntryCriteria(id, true);
    // An invalid id passes null criteria, whatever the evaluation returned, while the car is
    // passed on in both cases.
    m_entryCriteriaElement->Refresh(id.IsValid() ? result.criteria : nullptr, result.car);
}

}  // namespace torvex::game
