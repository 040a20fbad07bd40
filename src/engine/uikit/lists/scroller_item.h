// One row or column of a VantorScrollRect. An instance shows one entry at a time and is reused for others.
#pragma once

#include "engine/uikit/curve_utils.h"
#include "engine/uikit/graphic.h"
#include "engine/uikit/screens/screen_events.h"

namespace torvex {

class Label;
class VantorAnimatedUI;

class VantorScrollerItem : public Component, public IItemEventListener {
    REGISTERED(VantorScrollerItem)
public:
    static constexpr const char *k_defaultKey = "Normal", *k_expandKey = "Expanded",
                                *k_selectKey = "Selected";

    int Index() const override { return m_index; }
    void SetIndex(int index);

    bool IsSelected() const override { return m_isSelected; }
    void ToggleSelected() override;
    virtual void Select(bool isSelected, bool fromScrollRect);

    void ToggleExpanded() override { Expand(!m_isExpanded); }
    virtual void Expand(bool isExpanded);

    Rectangle& RectTransform();

    // The list's.
    void SetDimensionChangedCallback(std::function<void(VantorScrollerItem&)> callback) {
        m_dimensionsCallback = std::move(callback);
    }
    void SetSelectCallback(std::function<void(int index)> callback) {
        m_selectCallback = std::move(callback);
    }
    // For whoever wants to know which item the player opens.
    void SetExpandCallback(std::function<void(VantorScrollerItem&)> callback) {
        m_expandCallback = std::move(callback);
    }

    // Of the label with the entry's number: "Item {0}" counts from 1, and without a format it counts from 0.
    const std::string& ItemTextFormat() const { return m_itemTextFormat; }
    void SetItemTextFormat(const std::string& format);

    void OnCreate() override;
    void OnDisable() override;
    void OnRectangleResized() override;

protected:
    // Shows that entry. Call the base first. A list with few entries also hands out indices beyond its last one:
    // test the index before reading data.
    virtual void OnIndexChanged(int index);
    virtual void Setup();

    Ref<Label> m_itemText;  // shows the entry's number
    std::string m_itemTextFormat = "Item {0}";
    bool m_useAnimator = false;  // selection and expansion trigger its states

    bool m_useProceduralExpansion = false;  // the rectangle grows by the deltas
    float m_expansionDeltaX = 100, m_expansionDeltaY = 0;
    float m_expansionTime = 0.2f;
    CurveUtils::CurveType m_expansionCurve = CurveUtils::CurveType::kExpoInOut;

    bool m_useProceduralSelection = false;  // the glow shows while it is selected
    Ref<Graphic> m_selectionGlow;
    bool m_allowDeselection = false;

private:
    Routine ExpansionCoroutine(float targetExpansion);
    void SetExpansion(float expansion);
    void ShowGlow();
    void ShowNumber(int index);

    int m_index = 0;
    bool m_isSetup = false, m_isSelected = false, m_isExpanded = false;
    Ref<Rectangle> m_rectTransform;
    Ref<VantorAnimatedUI> m_animManager;
    std::function<void(VantorScrollerItem&)> m_dimensionsCallback, m_expandCallback;
    std::function<void(int)> m_selectCallback;

    Vector2 m_sizeDelta{0};  // the rectangle's size while collapsed
    float m_currentExpansion = 0;
    RoutineHandle m_expansionCoroutine;
};

}  // namespace torvex
