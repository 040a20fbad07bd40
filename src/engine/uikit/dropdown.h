// Shows one of several choices; a tap opens the list of them all.
#pragma once

#include "engine/uikit/control.h"
#include "engine/uikit/label.h"

namespace torvex {

class Dropdown : public Control {
    REGISTERED(Dropdown)
public:
    void SetOptions(std::vector<std::string> options);
    int Chosen() const { return m_selectedIndex; }
    void Choose(int index);  // closes the list, and tells who listens of another choice
    void ChooseQuietly(int index);
    void ChooseNone();  // an empty caption, until somebody chooses

    bool IsListShown() const { return m_list && m_list->IsActiveSelf(); }
    void ShowList();
    void HideList();

    void OnCreate() override;
    void OnPointerClick(const PointerEvent&) override { ShowList(); }

    std::vector<Action> m_onChanged;  // takes the index

private:
    void ShowCaption();

    std::vector<std::string> m_options;
    int m_selectedIndex = 0;
    Ref<Label> m_caption;
    Ref<Node> m_list;        // inactive until it opens; it brings along what closes it at a tap elsewhere
    Ref<Node> m_items;       // takes a row for each option
    Asset<Template> m_item;  // a Button with a Label below it
};

}  // namespace torvex
