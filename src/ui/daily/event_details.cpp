/*
 * Fills the page that describes one live event, from its banner and name down to its dates,
 * tickets, entry rules and prizes. The page's RefreshData keeps the event, writes its own widgets
 * and then hands the event on to each group that the page has. The groups read the event without
 * testing it for null, so the page's own check has to come first. Each refresh sets both the
 * contents and the visibility of the optional parts, so one page can show different events in
 * turn.
 */
#include "ui/daily/event_details.h"

#include "core/time_text.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/data/events/milestone_event.h"
#include "game/data/events/pvg_event.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// Converts before splitting into date and time, because the shift can change the day: 23:30 moved
// two hours ahead is 01:30 of the next date. The text takes the date first, then the time.
void ShowMoment(const Ref<Label>& label, Key text, DateTime moment) {
    const DateTime local = ToLocalTime(moment);
    SetText(label, LocaliseFormat(text, FormatLongDate(local), FormatTimeOfDay(local)));
}

}  // namespace

DESCRIBE(DailyEventInfoDateAndTimeGroup, Component) {
    FIELDS(m_eventAppearsLabel, m_eventBeginsLabel, m_finalRegistrationLabel, m_eventEndsLabel);
}
DESCRIBE(DailyEventInfoTicketsGroup, Component) {
    FIELDS(m_maxTicketsLabel, m_refillCostGroup, m_refillCostLabel, m_noRefillGroup, m_regenTimeGroup,
           m_regenTimeLabel, m_noRegenGroup);
}
DESCRIBE(DailyEventInfoElement, Component) {
    FIELDS(m_banner, m_eventTypePanel, m_name, m_description, m_tierClassIcon, m_dateAndTimeGroup,
           m_ticketsGroup, m_entryRequirementsGroup, m_entryFuelRequirementsGroup, m_fusionRequirementsGroup,
           m_possiblePrizesGroup, m_scrollRect);
}

void DailyEventInfoElement::RefreshData(const Shared<EventBase>& event) {
    // Stored before the check, so after a null event LiveEvent() returns null while the widgets
    // still show what they had.
    m_liveEvent = event;
    if (!event)
        return Debug::LogError("DailyEventInfoElement:RefreshData - expected to receive a valid EventBase.");

    LoadPicture(m_banner, BannerOf(*event), ScreenImageFlags::Event);
    if (m_eventTypePanel) m_eventTypePanel->Refresh(event);
    SetText(m_name, event->name.value_or(""));
    SetText(m_description, event->description.value_or(""));
    ShowTierOrClass(m_tierClassIcon, *event);

    if (m_dateAndTimeGroup) m_dateAndTimeGroup->RefreshData(event);
    if (m_ticketsGroup) m_ticketsGroup->RefreshData(*event);
    if (m_entryRequirementsGroup) m_entryRequirementsGroup->RefreshData(*event);
    if (m_entryFuelRequirementsGroup) m_entryFuelRequirementsGroup->RefreshData(event);
    // Null for every other kind of event. The group is then hidden, and comes back when a ladder
    // is shown.
    const auto ladder = event.As<LadderEvent>();
    SetActive(m_fusionRequirementsGroup, ladder != nullptr);
    if (m_fusionRequirementsGroup && ladder) m_fusionRequirementsGroup->RefreshData(*ladder);
    if (m_possiblePrizesGroup) m_possiblePrizesGroup->RefreshData(event);
    // Otherwise a page that is used again would open where the last event was left.
    if (m_scrollRect) m_scrollRect->ScrollTo(0);
}

std::string DailyEventInfoElement::BannerOf(const EventBase& event) {
    // Whatever is neither PvG nor Milestone, ladders included, counts as PvE.
    const char* kind = event.eventType == LiveEventType::PvG         ? "PvG"
                       : event.eventType == LiveEventType::Milestone ? "Milestone"
                                                                     : "PvE";
    // Only road cars have a banner for each tier: a PvE event of tier 3 gives
    // "Event_Info_Banner_Road_Tier_03_PvE". The 0 is fixed text, not padding. Other classes use
    // their enum name and no tier, so renaming a CarClass value changes which picture is asked
    // for.
    if (event.carClass == CarClass::Road)
        return Format("Event_Info_Banner_Road_Tier_0{0}_{1}", event.tier, kind);
    return Format("Event_Info_Banner_Class_{0}_{1}", NameOf(event.carClass), kind);
}

// ---------------------------------------------------------------- when, and how often

void DailyEventInfoDateAndTimeGroup::RefreshData(const Shared<EventBase>& event) {
    ShowMoment(m_eventAppearsLabel, Key::DAILY_EVENT_INFO_EVENT_APPEARS_ON, event->startDate);
    ShowMoment(m_eventBeginsLabel, Key::DAILY_EVENT_INFO_EVENT_BEGINS_ON, event->registrationStartDateTime);
    ShowMoment(m_finalRegistrationLabel, Key::DAILY_EVENT_INFO_FINAL_REGISTRATION_ON,
               event->registrationEndDateTime);
    ShowMoment(m_eventEndsLabel, Key::DAILY_EVENT_INFO_EVENT_ENDS_ON, event->endDate);
    SetActive(m_eventEndsLabel,
              event.As<PvGEvent>() || event.As<MilestoneEvent>());  // a ladder's depends on the entry
}

void DailyEventInfoTicketsGroup::RefreshData(const EventBase& event) {
    SetText(m_maxTicketsLabel, Format("x{0}", event.maxTickets));
    // The two nodes of a pair get opposite states, so exactly one shows. Regeneration below works
    // the same way.
    SetActive(m_refillCostGroup, !event.disableTicketRefill);
    SetActive(m_noRefillGroup, event.disableTicketRefill);
    SetText(m_refillCostLabel, FormatAmount(event.ticketRefillGoldCost));
    SetActive(m_regenTimeGroup, !event.disableTicketRegen);
    SetActive(m_noRegenGroup, event.disableTicketRegen);
    // The time is in milliseconds and shown in minutes: 1,800,000 reads as 30.
    SetText(m_regenTimeLabel, Format("{0} {1}{2}", Localise(Key::LIVE_EVENT_PLUS_ONE_TICKET_TITLE),
                                     event.ticketRegenerationTime / 60'000, Localise(Key::TIME_MINUTE)));
}

}  // namespace torvex::game
