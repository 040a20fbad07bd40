// Hands what a finger does on a node to operations that the template names. What begins something passes the gate.
//
//   - VantorEventTrigger: {m_triggers: {PointerDown: [BrakeButton.OnPointerDown], PointerUp: [BrakeButton.OnPointerUp]}}
#pragma once

#include "engine/object/template.h"
#include "engine/uikit/pointer.h"

namespace torvex {

class VantorEventTrigger : public Component,
                           public PressTarget,
                           public DragTarget,
                           public WheelTarget,
                           public SelectTarget {
    REGISTERED(VantorEventTrigger)
public:
    NESTED_ENUM(Event, uint8_t, PointerEnter, PointerExit, PointerDown, PointerUp, PointerClick,
                PotentialDrag, BeginDrag, Drag, EndDrag, Scroll, Select, Deselect, Submit)
    struct UIAdvancedBlock {
        REGISTERED_VALUE(UIAdvancedBlock)
        bool m_allowMultitouch = true;
    };

    void OnPointerDown(const PointerEvent&) override { ForwardIfAllowed(Event::PointerDown); }
    void OnPointerClick(const PointerEvent&) override { ForwardIfAllowed(Event::PointerClick); }
    void OnDragPossible(const PointerEvent&) override { ForwardIfAllowed(Event::PotentialDrag); }
    bool OnDragBegin(const PointerEvent& event) override;
    void OnSelect() override { ForwardIfAllowed(Event::Select); }
    void OnSubmit() override { ForwardIfAllowed(Event::Submit); }

    void OnPointerUp(const PointerEvent&) override { Forward(Event::PointerUp); }
    void OnPointerEnter(const PointerEvent&) override { Forward(Event::PointerEnter); }
    void OnPointerExit(const PointerEvent&) override { Forward(Event::PointerExit); }
    void OnDrag(const PointerEvent&) override { Forward(Event::Drag); }
    void OnDragEnd(const PointerEvent&) override { Forward(Event::EndDrag); }
    void OnWheel(const PointerEvent&) override { Forward(Event::Scroll); }
    void OnDeselect() override { Forward(Event::Deselect); }

private:
    void Forward(Event event) const;
    void ForwardIfAllowed(Event event) const;

    OrderedMap<Event, std::vector<Action>> m_triggers;
    UIAdvancedBlock m_advanced;
};

}  // namespace torvex
