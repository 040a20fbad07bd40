#include "engine/uikit/widgets/event_trigger.h"

#include "engine/uikit/widgets/gesture_controller.h"

namespace torvex {

DESCRIBE_VALUE(VantorEventTrigger::UIAdvancedBlock) { FIELDS(m_allowMultitouch); }
DESCRIBE(VantorEventTrigger, Component) {
    FIELDS(m_onPointerEnter, m_onPointerExit, m_onPointerDown, m_onPointerUp, m_onPointerClick,
           m_onPotentialDrag, m_onBeginDrag, m_onDrag, m_onEndDrag, m_onDrop, m_onScroll, m_onSelect,
           m_onDeselect, m_onUpdateSelected, m_onSubmit, m_onCancel, m_onMove, m_advanced);
}

// One press is a selection, a pointer down and a possible drag at once. Without multitouch the first of them would
// use up the gate, so there only those ask that somebody listens to.
void VantorEventTrigger::ForwardIfAllowed(const std::vector<Action>& actions) const {
    if (!m_advanced.m_allowMultitouch && actions.empty()) return;
    if (GestureController::CanPressButton(0, m_advanced.m_allowMultitouch)) InvokeAll(actions);
}

// A list around it keeps the drags that nobody here wants.
bool VantorEventTrigger::OnDragBegin(const PointerEvent&) {
    ForwardIfAllowed(m_onBeginDrag);
    return !m_onBeginDrag.empty() || !m_onDrag.empty() || !m_onEndDrag.empty();
}

}  // namespace torvex
