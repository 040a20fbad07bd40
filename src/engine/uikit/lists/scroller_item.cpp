/*
 * Lets one reusable item show an entry's number, its selection and its expansion. SetIndex gives
 * it another entry and collapses it at once, while Select and Expand change its state through an
 * animator, a glow or a growing rectangle, as its settings say. Expansion is kept as linear
 * progress from 0 to 1, from which SetExpansion derives the size, so that an animation can turn
 * round midway.
 */
#include "engine/uikit/lists/scroller_item.h"

#include "engine/object/node_operations.h"
#include "engine/uikit/label.h"
#include "engine/uikit/screens/animated_ui.h"

namespace torvex {

DESCRIBE(VantorScrollerItem, Component) {
    FIELDS(m_itemText, m_itemTextFormat, m_useAnimator, m_useProceduralExpansion, m_expansionDeltaX,
           m_expansionDeltaY, m_expansionTime, m_expansionCurve, m_useProceduralSelection, m_selectionGlow,
           m_allowDeselection);
    OPERATIONS(ToggleSelected, ToggleExpanded);
}

void VantorScrollerItem::OnCreate() {
    // OnIndexChanged may have come first and done the set-up already.
    if (!m_isSetup) Setup();
    ShowGlow();
}

void VantorScrollerItem::Setup() {
    m_isSetup = true;
    m_animManager = Find<VantorAnimatedUI>();
}

Rectangle& VantorScrollerItem::RectTransform() {
    if (!m_rectTransform) m_rectTransform = GetOrAddComponent<Rectangle>(*GetNode());
    return *m_rectTransform;
}

void VantorScrollerItem::OnRectangleResized() {
    if (m_dimensionsCallback) m_dimensionsCallback(*this);
}

// An item that fails on its data keeps its place in the list.
void VantorScrollerItem::SetIndex(int index) {
    // Stored outside the guard, so that Index() is right even when OnIndexChanged fails.
    m_index = index;
    Guard(this, "OnIndexChanged", [&] { OnIndexChanged(index); });
}

void VantorScrollerItem::OnIndexChanged(int index) {
    if (!m_isSetup) Setup();
    ShowNumber(index);

    // No entry inherits another's expansion.
    if (m_isExpanded) {
        // This may start a collapsing routine. The Stop below ends it, and SetExpansion(0)
        // restores the collapsed size in the same call.
        Expand(false);
        if (m_animManager) m_animManager->FastForward(k_defaultKey);
    }
    Stop(m_expansionCoroutine);
    if (m_currentExpansion > 0) SetExpansion(0);
}

void VantorScrollerItem::SetItemTextFormat(const std::string& format) {
    m_itemTextFormat = format;
    ShowNumber(m_index);
}

void VantorScrollerItem::ShowNumber(int index) {
    SetText(m_itemText,
            m_itemTextFormat.empty() ? std::to_string(index) : Format(m_itemTextFormat, index + 1));
}

// ---------------------------------------------------------------- selection

void VantorScrollerItem::ToggleSelected() {
    if (!m_isSelected || m_allowDeselection) Select(!m_isSelected, false);
}

void VantorScrollerItem::Select(bool isSelected, bool fromScrollRect) {
    if (std::exchange(m_isSelected, isSelected) != isSelected) {
        // Only a change that didn't come from the list is reported, so the list doesn't hear its
        // own calls back.
        if (!fromScrollRect && m_selectCallback) m_selectCallback(m_index);
        ShowGlow();
    }
    if (!m_useAnimator || !m_animManager) return;
    const char* state = m_isSelected ? k_selectKey : k_defaultKey;
    // A change from the list shows its final state at once; one from the item itself plays the
    // transition.
    fromScrollRect ? m_animManager->FastForward(state) : m_animManager->SetTrigger(state);
}

void VantorScrollerItem::ShowGlow() {
    if (m_useProceduralSelection && m_selectionGlow) m_selectionGlow->SetEnabled(m_isSelected);
}

// ---------------------------------------------------------------- expansion

void VantorScrollerItem::Expand(bool isExpanded) {
    if (std::exchange(m_isExpanded, isExpanded) == isExpanded) return;
    if (isExpanded && m_expandCallback) m_expandCallback(*this);
    if (m_useProceduralExpansion) {
        Stop(m_expansionCoroutine);
        // Measured only when fully collapsed: midway, the partly grown size would be taken for the
        // collapsed one.
        if (m_currentExpansion == 0) m_sizeDelta = RectTransform().size;
        // The direct way also keeps an expansion time of 0 out of the routine's division.
        if (m_expansionTime > 0 && GetNode()->IsActive())
            m_expansionCoroutine = Start(ExpansionCoroutine(isExpanded ? 1 : 0));
        else
            SetExpansion(isExpanded ? 1 : 0);
    }
    if (m_useAnimator && m_animManager) m_animManager->SetTrigger(isExpanded ? k_expandKey : k_defaultKey);
}

Routine VantorScrollerItem::ExpansionCoroutine(float targetExpansion) {
    while (m_currentExpansion != targetExpansion) {
        // With 0.2 s and frames of 0.02 s, each step is 0.1, about ten frames for the whole way.
        // MoveTowards stops exactly on the target, so the comparison above can end the loop.
        SetExpansion(
            MoveTowards(m_currentExpansion, targetExpansion, Clock::UnscaledStep() / m_expansionTime));
        co_await NextFrame();
    }
}

void VantorScrollerItem::SetExpansion(float expansion) {
    m_currentExpansion = expansion;
    const float eased = Clamp01(CurveUtils::ApplyCurve(m_expansionCurve, expansion));
    // A collapsed width of 200 with a delta of 100 is 250 at an eased value of 0.5.
    RectTransform().size = m_sizeDelta + Vector2(m_expansionDeltaX, m_expansionDeltaY) * eased;
}

// Its routine has ended with the node.
void VantorScrollerItem::OnDisable() {
    // An item caught midway goes straight to the end it was heading for, or it would stay half
    // open.
    if (m_currentExpansion > 0 && m_currentExpansion < 1) SetExpansion(m_isExpanded ? 1 : 0);
}

}  // namespace torvex
