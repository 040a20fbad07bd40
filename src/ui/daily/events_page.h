// The daily popup's events: those that come, run or have just ended, the latest first, and all about the chosen one.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "ui/daily/daily_popup.h"
#include "ui/daily/event_details.h"

namespace torvex::game {

// One event's summary within a row. RefreshData() sets the content and Select() the highlight;
// neither does the other's work, so a reused row needs both.
class DailyEventInfoSummaryElement : public Component {
    REGISTERED(DailyEventInfoSummaryElement)
public:
    void RefreshData(const Shared<EventBase>& event);
    void Select(bool isSelected);
    const Shared<EventBase>& LiveEvent() const { return m_liveEvent; }

private:
    Ref<Image> m_bg, m_backgroundImage, m_tierClassIcon, m_selectedArrow;
    Ref<Label> m_name, m_tierText, m_startDate;
    Ref<Node> m_selectedFade, m_unselectedFade;
    Ref<EventTypePanel> m_eventTypePanel;
    // The defaults mirror each other: dark blue text on white when selected, white text on dark
    // blue when not.
    Colour m_selectedTextColour{0.21484375f, 0.32421875f, 0.40625f}, m_unselectedTextColour = Colour::kWhite;
    Colour m_selectedBackgroundColour = Colour::kWhite,
           m_unselectedBackgroundColour{0.21484375f, 0.32421875f, 0.40625f};
    Shared<EventBase> m_liveEvent;
};

// Owns the list of events that the rows read from. Rows hold no index into any other list, so
// replacing the events has to go through Init(), which refreshes them too.
class DailyEventInfoScrollRect : public VantorScrollRect {
    REGISTERED(DailyEventInfoScrollRect)
public:
    using Events = std::vector<Shared<EventBase>>;
    void Init(Events liveEvents);
    void ResetPositionAndSelectFirstIndex();
    Shared<EventBase> EventAt(int index) const;  // none outside the list

private:
    Events m_liveEvents;
};

class DailyEventInfoScrollRectItem : public VantorScrollerItem {
    REGISTERED(DailyEventInfoScrollRectItem)
public:
    void Select(bool isSelected, bool fromScrollRect) override;
    void OnClicked();

protected:
    void OnIndexChanged(int index) override;

private:
    // Looked up anew on each call, and null if there is no list above the row or its index is out
    // of range.
    Shared<EventBase> Event() const;

    Ref<DailyEventInfoSummaryElement> m_dailyEventInfoSummaryElement;
};

class DailyEventInfoOverlay : public DailyOverlayBase {
    REGISTERED(DailyEventInfoOverlay)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;

private:
    // True goes back to the first event, false keeps the selected position.
    void Build(bool fromStart);

    Ref<Node> m_dailyEventInfoGroup, m_noEventsAvailableGroup;
    Ref<DailyEventInfoScrollRect> m_dailyEventInfoScrollRect;
    Ref<DailyEventInfoElement> m_dailyEventInfoElement;
};

}  // namespace torvex::game
