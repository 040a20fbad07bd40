/*
 * Shows the live events as a list beside the details of one of them. Build() collects the events
 * from the managers, sorts them and hands them to the scroll rect, whose rows look up their own
 * event by index. A click on a row doesn't reach the page directly: the row routes
 * LiveEvent_Selected with its event, and the overlay's subscription passes that on to the details.
 * A sync of the events rebuilds the list but keeps the selected position, whereas opening the page
 * starts at the top.
 */
#include "ui/daily/events_page.h"

#include "core/events/game_event_codes.h"
#include "core/time_text.h"
#include "game/live_events/live_events_manager.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(DailyEventInfoSummaryElement, Component) {
    FIELDS(m_bg, m_name, m_tierText, m_startDate, m_tierClassIcon, m_selectedArrow, m_selectedFade,
           m_unselectedFade, m_eventTypePanel, m_backgroundImage);
    FIELDS(m_selectedTextColour, m_unselectedTextColour, m_selectedBackgroundColour,
           m_unselectedBackgroundColour);
}
DESCRIBE(DailyEventInfoScrollRect, VantorScrollRect) {}
DESCRIBE(DailyEventInfoScrollRectItem, VantorScrollerItem) {
    FIELDS(m_dailyEventInfoSummaryElement);
    OPERATIONS(OnClicked);
}
DESCRIBE(DailyEventInfoOverlay, DailyOverlayBase) {
    FIELDS(m_dailyEventInfoGroup, m_dailyEventInfoScrollRect, m_dailyEventInfoElement,
           m_noEventsAvailableGroup);
}

// ---------------------------------------------------------------- the page

void DailyEventInfoOverlay::RefreshContent(const Value& payload) {
    DailyOverlayBase::RefreshContent(payload);
    Build(true);
}

void DailyEventInfoOverlay::OnWillTransitionIn() {
    DailyOverlayBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::LiveEvent_Selected, [this](const Value& payload) {
        // The payload has to hold exactly a Shared<EventBase>, as OnClicked() routes it. With
        // anything else, or a null event, the details stay as they were.
        const auto event = payload.If<Shared<EventBase>>().value_or(nullptr);
        if (!event)
            return Debug::LogError(
                "DailyEventInfoOverlay:OnLiveEventSelected - expected to receive a valid EventBase.");
        if (m_dailyEventInfoElement) m_dailyEventInfoElement->RefreshData(event);
    });
    SubscribeTo(GameEventCode::LiveEvents_SyncedEvents, [this] { Build(false); });
}

void DailyEventInfoOverlay::Build(bool fromStart) {
    DailyEventInfoScrollRect::Events events;
    // The sort below is stable, so this order decides between events that start at the same time:
    // PvG, then ladder, then milestone. A type without a manager is passed over.
    for (const LiveEventType type : {LiveEventType::PvG, LiveEventType::Ladder, LiveEventType::Milestone})
        if (const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(type))
            std::ranges::copy(manager->GetEventsForDailyEventInfo(), std::back_inserter(events));
    std::ranges::stable_sort(events, std::greater(), &EventBase::startDate);

    SetActive(m_dailyEventInfoGroup, !events.empty());
    SetActive(m_noEventsAvailableGroup, events.empty());
    if (events.empty()) return;
    size_t shown = 0;
    if (m_dailyEventInfoScrollRect) {
        m_dailyEventInfoScrollRect->Init(events);
        if (fromStart)
            m_dailyEventInfoScrollRect->ResetPositionAndSelectFirstIndex();
        else
            shown = std::min(static_cast<size_t>(std::max(m_dailyEventInfoScrollRect->SelectedIndex(), 0)),
                             events.size() - 1);
    }
    if (m_dailyEventInfoElement) m_dailyEventInfoElement->RefreshData(events[shown]);
}

// ---------------------------------------------------------------- the list

void DailyEventInfoScrollRect::Init(Events liveEvents) {
    // The events must be in place before the count and the refresh, because rows fetch theirs
    // through EventAt() when they get an index.
    m_liveEvents = std::move(liveEvents);
    SetItemCount(static_cast<int>(m_liveEvents.size()));
    RefreshContent();
}

void DailyEventInfoScrollRect::ResetPositionAndSelectFirstIndex() {
    // A list that counts as short keeps its scroll position; the first row is selected either way.
    if (!IsShort()) ResetPosition();
    SetSelectedIndex(0);
}

Shared<EventBase> DailyEventInfoScrollRect::EventAt(int index) const {
    return index >= 0 && index < std::ssize(m_liveEvents) ? m_liveEvents[static_cast<size_t>(index)]
                                                          : nullptr;
}

Shared<EventBase> DailyEventInfoScrollRectItem::Event() const {
    // Inactive parents are searched too, so a row finds its list even while the page is hidden.
    const auto list = FindInParents<DailyEventInfoScrollRect>(Inactive::Too);
    return list ? list->EventAt(Index()) : nullptr;
}

void DailyEventInfoScrollRectItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const Shared<EventBase> event = Event();
    if (!event || !m_dailyEventInfoSummaryElement) return;
    m_dailyEventInfoSummaryElement->RefreshData(event);
    // RefreshData() leaves the selection colours alone, so they are set again for the new index;
    // otherwise the row would keep the look of the event it showed before.
    m_dailyEventInfoSummaryElement->Select(IsSelected());
}

void DailyEventInfoScrollRectItem::Select(bool isSelected, bool fromScrollRect) {
    VantorScrollerItem::Select(isSelected, fromScrollRect);
    if (m_dailyEventInfoSummaryElement) m_dailyEventInfoSummaryElement->Select(isSelected);
}

void DailyEventInfoScrollRectItem::OnClicked() {
    // The row is marked first, and false says that the selection didn't come from the scroll rect.
    // The details change only through the routed event.
    Select(true, false);
    if (const Shared<EventBase> event = Event())
        return EventRouter::Route(GameUIEventCode::LiveEvent_Selected, event);
    Debug::LogError("DailyEventInfoScrollRectItem:OnClicked - unable to get live event for index {0}",
                    Index());
}

void DailyEventInfoSummaryElement::RefreshData(const Shared<EventBase>& event) {
    // Stored before the check, so a null event clears LiveEvent() although the labels keep their
    // old text.
    m_liveEvent = event;
    if (!event)
        return Debug::LogError(
            "DailyEventInfoSummaryElement:RefreshData - expected to receive a valid EventBase.");
    SetText(m_name, event->name.value_or(""));
    SetText(m_startDate, FormatDate(ToLocalTime(event->startDate)));
    ShowTierOrClass(m_tierClassIcon, *event);
    SetText(m_tierText,
            LocaliseFormat(LocalisationKeys::RACE_POPUP_TIER, TierDatabase::GetString(event->tier)));
    if (m_eventTypePanel) m_eventTypePanel->Refresh(event);
    SetActive(m_backgroundImage, true);
    // The list uses the smaller picture, named by a suffix: "cup" loads "cup_Thumb". A non-empty
    // name also proves that the optional holds a value.
    if (!event->eventHubBackImage.value_or("").empty())
        LoadPicture(m_backgroundImage, *event->eventHubBackImage + "_Thumb", ScreenImageFlags::Event);
}

void DailyEventInfoSummaryElement::Select(bool isSelected) {
    SetTint(m_bg, isSelected ? m_selectedBackgroundColour : m_unselectedBackgroundColour);
    // The tier text isn't among the tinted labels and looks the same in both states.
    for (const Ref<Label>& label : {m_name, m_startDate})
        SetTint(label, isSelected ? m_selectedTextColour : m_unselectedTextColour);
    SetVisible(m_selectedArrow, isSelected);
    SetActive(m_selectedFade, isSelected);
    SetActive(m_unselectedFade, !isSelected);
}

namespace {
// Shares the popup's name with the sample of the other games' page; the variant tells them apart.
const ScreenSample kEventsSample({.name = PopupNames::DailyPopup, .variant = "events", .data = [] {
                                      return Make<DailyPopupData>(OverlayNames::DailyEventInfoOverlay);
                                  }});
}

}  // namespace torvex::game
