#include "engine/uikit/dropdown.h"

namespace torvex {

DESCRIBE(Dropdown, Control) {
    FIELDS(m_options, m_chosen, m_caption, m_list, m_items, m_item, m_onChanged);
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
    m_chosen = std::max(std::min(m_chosen, static_cast<int>(m_options.size()) - 1), 0);
    SetText(m_caption, m_options.empty() ? "" : m_options[static_cast<size_t>(m_chosen)]);
}

void Dropdown::Choose(int index) {
    const int before = std::exchange(m_chosen, index);
    ShowCaption();
    HideList();
    if (m_chosen != before) InvokeAll(m_onChanged, Value(m_chosen));
}

void Dropdown::ShowList() {
    if (!CanBePressed() || !m_list || !m_items || !m_item || IsListShown()) return;
    for (const Ref<Node>& row : m_items->Children()) DestroyNow(row);
    m_list->SetActive(true);
    for (int i = 0; i < std::ssize(m_options); ++i) {
        const Ref<Node> row = Instantiate(*m_item, m_items);
        SetText(row->FindInChildren<Label>(), m_options[static_cast<size_t>(i)]);
        Button& button = *row->Find<Button>();
        button.SetSelected(i == m_chosen);
        button.m_onPressed = {{this, "Choose", Value(i)}};
    }
}

void Dropdown::HideList() {
    if (m_list) m_list->SetActive(false);
}

}  // namespace torvex
