#include "engine/uikit/widgets/event_trigger.h"

#include "engine/uikit/widgets/gesture_controller.h"

namespace torvex {

DESCRIBE_VALUE(VantorEventTrigger::UIAdvancedBlock) { FIELDS(m_allowMultitouch); }
DESCRIBE(VantorEventTrigger, Component) { FIELDS(m_triggers, m_advanced); }

void VantorEventTrigger::Forward(Event event) const {
    if (const std::vector<Action>* actions = m_triggers.Find(event)) InvokeAll(*actions);
}

// One press is a selection, a pointer down and a possible drag at once. Without multitouch the first of them would
// use up the gate, so there only those ask that somebody listens to.
void VantorEventTrigger::ForwardIfAllowed(Event event) const {
    if (!m_advanced.m_allowMultitouch && !m_triggers.Contains(event)) return;
    if (GestureController::CanPressButton(0, m_advanced.m_allowMultitouch)) Forward(event);
}

// A list around it keeps the drags that nobody here wants.
bool VantorEventTrigger::OnDragBegin(const PointerEvent&) {
    ForwardIfAllowed(Event::BeginDrag);
    return m_triggers.Contains(Event::BeginDrag) || m_triggers.Contains(Event::Drag) ||
           m_triggers.Contains(Event::EndDrag);
}

}  // namespace torvex
