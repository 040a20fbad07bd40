#include "engine/uikit/dropdown.h"

namespace torvex {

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
    HideList();
    ShowCaption();
}

void Dropdown::ShowCaption() {
    m_selectedIndex = std::max(std::min(m_selectedIndex, static_cast<int>(m_options.size()) - 1), 0);
    SetText(m_caption, m_options.empty() ? "" : m_options[static_cast<size_t>(m_selectedIndex)]);
}

void Dropdown::ChooseQuietly(int index) {
    m_selectedIndex = index;
    ShowCaption();
    HideList();
}

void Dropdown::Choose(int index) {
    const int before = m_selectedIndex;
    ChooseQuietly(index);
    if (m_selectedIndex != before) InvokeAll(m_onChanged, Value(m_selectedIndex));
}

void Dropdown::ShowList() {
    if (!CanBePressed() || !m_list || !m_items || !m_item || IsListShown()) return;
    for (const Ref<Node>& row : m_items->Children()) DestroyNow(row);
    m_list->SetActive(true);
    for (int i = 0; i < std::ssize(m_options); ++i) {
        const Ref<Node> row = Instantiate(*m_item, m_items);
        row->SetName(std::to_string(i));
        SetText(row->FindInChildren<Label>(), m_options[static_cast<size_t>(i)]);
        Button& button = *row->Find<Button>();
        button.SetSelected(i == m_selectedIndex);
        button.m_onPressed = {{this, "Choose", Value(i)}};
    }
}

void Dropdown::HideList() {
    if (m_list) m_list->SetActive(false);
}

}  // namespace torvex
