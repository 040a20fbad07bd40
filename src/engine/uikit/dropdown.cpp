/*
 * Runs a choice list: ShowList builds a row for each option, and a row's button calls Choose with
 * its index. Choose goes through ChooseQuietly, which limits the index, updates the caption and
 * closes the list, and then tells the listeners if the index has changed. An index of -1 stands
 * for no choice.
 */
#include "engine/uikit/dropdown.h"

#include "engine/app/display.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/scroll_view.h"

namespace torvex {
namespace {

// The list stands above its control where there is too little room below.
void ChooseSide(Rectangle& control, Rectangle& list) {
    const auto corners = control.WorldCorners();
    // Compared in pixels: a control 60 pixels high and 30 units tall has 2 pixels a unit, so a
    // list of 200 units needs 400. If neither side has enough, the roomier one wins.
    const float below = corners[0].y, above = Display::Size().y - corners[2].y;
    const float pixelsPerUnit = (corners[2].y - corners[0].y) / control.Extent().y;
    const bool isAbove = below < list.size.y * pixelsPerUnit && above > below;
    // The sign flips with the side, so an earlier call may have left either one; only the distance
    // counts.
    const float gap = std::abs(list.position.y);
    list.anchor = isAbove ? Vector4(0, 1, 1, 1) : Vector4(0, 0, 1, 0);
    list.pivot.y = isAbove ? 0.0f : 1.0f;
    list.position.y = isAbove ? gap : -gap;
}

}  // namespace

DESCRIBE(Dropdown, Control) {
    FIELDS(m_options, m_selectedIndex, m_caption, m_list, m_items, m_item, m_onChanged);
    OPERATIONS(Choose, ShowList, HideList);
}

void Dropdown::OnCreate() {
    Control::OnCreate();
    ShowCaption();
}

void Dropdown::SetOptions(std::vector<std::string> options) {
    m_options = std::move(options);
    // Keeps the index where it can: 4 becomes 2 when three options are left, and -1 becomes 0.
    // Listeners aren't told.
    ChooseQuietly(m_selectedIndex);
}

void Dropdown::ShowCaption() {
    // Only the upper end is limited, so that the -1 of ChooseNone survives. The cast comes before
    // the subtraction, as an unsigned size of 0 would wrap around.
    m_selectedIndex = std::min(m_selectedIndex, std::max(static_cast<int>(m_options.size()) - 1, 0));
    const bool isNone = m_options.empty() || m_selectedIndex < 0;
    SetText(m_caption, isNone ? "" : m_options[static_cast<size_t>(m_selectedIndex)]);
}

void Dropdown::ChooseQuietly(int index) {
    m_selectedIndex = std::max(index, 0);
    ShowCaption();
    HideList();
}

void Dropdown::ChooseNone() {
    m_selectedIndex = -1;
    ShowCaption();
    HideList();
}

void Dropdown::Choose(int index) {
    const int before = m_selectedIndex;
    ChooseQuietly(index);
    // Compared after limiting: an index past the end says nothing if the last option was already
    // chosen.
    if (m_selectedIndex != before) InvokeAll(m_onChanged, Value(m_selectedIndex));
}

void Dropdown::ShowList() {
    if (!CanBePressed() || !m_list || !m_items || !m_item || IsListShown()) return;
    // Rows outlive the closing of the list and are cleared at the next opening.
    for (const Ref<Node>& row : m_items->Children()) DestroyNow(row);
    m_list->SetActive(true);
    for (int i = 0; i < std::ssize(m_options); ++i) {
        const Ref<Node> row = Instantiate(*m_item, m_items);
        row->SetName(std::to_string(i));
        SetText(row->FindInChildren<Label>(), m_options[static_cast<size_t>(i)]);
        // The template needs its Button on the topmost node; this isn't checked. The Label may sit
        // deeper.
        Button& button = *row->Find<Button>();
        button.SetSelected(i == m_selectedIndex);
        button.m_onPressed = {{this, "Choose", Value(i)}};
    }

    const Ref<ScrollView> window = m_items->FindInParents<ScrollView>();
    if (!window) return;
    // Climbs to the direct child of m_list that holds the window, as this is what gets moved. The
    // window must lie below m_list, or the climb finds no end.
    Ref<Node> plate = window->GetNode();
    while (plate->Parent() != m_list) plate = plate->Parent();
    ChooseSide(*Find<Rectangle>(), *plate->Find<Rectangle>());
    // The rows are new and the plate may have changed sides, so the layout is renewed before
    // scrolling.
    Canvas::LayoutNow();
    // The third of five options gives 2 / 4 = 0.5. Counting at least two options keeps the divisor
    // from being 0.
    window->ScrollTo(static_cast<float>(m_selectedIndex) /
                     static_cast<float>(std::max<size_t>(m_options.size(), 2) - 1));
}

void Dropdown::HideList() {
    if (m_list) m_list->SetActive(false);
}

}  // namespace torvex
