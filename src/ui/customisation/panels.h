// Tabs for areas of the car, over the list of the chosen area's options.
#pragma once

#include "ui/customisation/option_list.h"

namespace torvex {
class Toggle;
}

namespace torvex::game {

class CustomisationScreen;

class CustomisationToggle : public Component {
    REGISTERED(CustomisationToggle)
public:
    CustomisationRecordType Area() const { return m_area; }
    void RefreshData(const CustomisationPreview& preview, bool isChosen);
    void OnToggleChanged(bool isOn);

    std::function<void()> ChosenAction;

private:
    CustomisationRecordType m_area = CustomisationRecordType::BodyPaint;
    Ref<Toggle> m_toggle;
    Ref<Label> m_text;
    Ref<Node> m_notification;
};

class CustomisationScreenPaintPanel : public Component {
    REGISTERED(CustomisationScreenPaintPanel)
public:
    void Init(const Ref<CustomisationScreen>& screen);
    void Open();     // on its first tab, or the second when the first has nothing to choose
    void Refresh();  // keeps the tab
    void UpdatePanelSelection() { m_scroll_rect->SetSelectedElement(SelectedElementKey()); }
    void OnToggleSelected(int tab);

protected:
    virtual std::string SelectedElementKey() const;
    const CustomisationPreview& Preview() const;

private:
    CustomisationRecordType ActiveArea() const { return m_tab_toggles.at(m_current_selection)->Area(); }
    void MoveCamera() const;

    std::vector<Ref<CustomisationToggle>> m_tab_toggles;
    Ref<CustomisationScrollRect> m_scroll_rect;
    Ref<Node> m_no_customisations_available_panel;

    Ref<CustomisationScreen> m_customisation_screen;
    int m_current_selection = 0;
};

// For decals alone. It also marks "no decal".
class CustomisationScreenDecalPanel : public CustomisationScreenPaintPanel {
    REGISTERED(CustomisationScreenDecalPanel)
protected:
    std::string SelectedElementKey() const override;
};

}  // namespace torvex::game
