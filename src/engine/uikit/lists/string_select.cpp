/*
 * Fills the rows of a list with strings and routes an event when a row is clicked. Each row gets
 * its own list of all the strings and looks up its text whenever its index changes.
 */
#include "engine/uikit/lists/string_select.h"

#include "core/events/event_router.h"
#include "engine/uikit/label.h"

namespace torvex {

DESCRIBE(StringSelectScrollRect, VantorScrollRect) {}
DESCRIBE(StringSelectScrollItem, VantorScrollerItem) {
    FIELDS(m_label, m_highlight);
    OPERATIONS(OnClicked);
}

void StringSelectScrollRect::Init(const List<std::string>& strings, int selectedIndex) {
    m_strings = strings;
    // Rows that exist already hold the earlier strings; they need the new ones before SetItemCount
    // can change their index.
    for (const Ref<VantorScrollerItem>& item : Items()) OnItemInstantiated(item);
    SetItemCount(m_strings.Count());
    SetSelectedIndex(selectedIndex);
    RefreshContent();
}

void StringSelectScrollRect::OnItemInstantiated(const Ref<VantorScrollerItem>& item) {
    if (const Ref<StringSelectScrollItem> row = item.As<StringSelectScrollItem>()) row->Init(m_strings);
}

void StringSelectScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    SetText(m_label, TextAt(index));
    // A row that moves to another index must not carry along the highlight of its former text.
    if (m_highlight) m_highlight->SetEnabled(false);
}

std::string StringSelectScrollItem::TextAt(int index) const {
    return index >= 0 && index < m_strings.Count() ? m_strings[index] : "";
}

void StringSelectScrollItem::Select(bool isSelected, bool fromScrollRect) {
    VantorScrollerItem::Select(isSelected, fromScrollRect);
    // Shows the state the base keeps, so the base's call has to come first.
    if (m_highlight) m_highlight->SetEnabled(IsSelected());
}

void StringSelectScrollItem::OnClicked() {
    Select(true, false);
    EventRouter::Route(GameUIEventCode::StringSelectScrollItemSelected, Ref(this));
}

}  // namespace torvex
