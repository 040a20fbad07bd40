// Hands what a finger does on a node to operations that the template names. What begins something passes the gate.
//
//   - VantorEventTrigger: {m_onPointerDown: BrakeButton.OnPointerDown, m_onPointerUp: BrakeButton.OnPointerUp}
#pragma once

#include "engine/object/template.h"
#include "engine/uikit/pointer.h"

namespace torvex {

// Receives pointer, drag, drop, wheel and selection callbacks and runs the list of actions that
// belongs to each. Down, click, possible drag, drag begin, select and submit go through
// ForwardIfAllowed, which asks GestureController first; the others run their lists directly. A
// subclass that overrides a callback has to call this version too, or the template's actions for
// it don't run.
class VantorEventTrigger : public Component,
                           public PressTarget,
                           public DragTarget,
                           public DropTarget,
                           public WheelTarget,
                           public SelectTarget {
    REGISTERED(VantorEventTrigger)
public:
    // While the flag is on, a press may follow another at once, but disabled input or a loading
    // screen still holds it back.
    struct UIAdvancedBlock {
        REGISTERED_VALUE(UIAdvancedBlock)
        bool m_allowMultitouch = true;
    };

    void OnPointerDown(const PointerEvent&) override { ForwardIfAllowed(m_onPointerDown); }
    void OnPointerClick(const PointerEvent&) override { ForwardIfAllowed(m_onPointerClick); }
    void OnDragPossible(const PointerEvent&) override { ForwardIfAllowed(m_onPotentialDrag); }
    // The result tells whether one of the three drag lists is filled, not whether the gate let
    // m_onBeginDrag run.
    bool OnDragBegin(const PointerEvent& event) override;
    void OnSelect() override { ForwardIfAllowed(m_onSelect); }
    void OnSubmit() override { ForwardIfAllowed(m_onSubmit); }

    // No gate from here on: a release or an exit that was refused would leave its receiver
    // pressed.
    void OnPointerUp(const PointerEvent&) override { InvokeAll(m_onPointerUp); }
    void OnPointerEnter(const PointerEvent&) override { InvokeAll(m_onPointerEnter); }
    void OnPointerExit(const PointerEvent&) override { InvokeAll(m_onPointerExit); }
    void OnDrag(const PointerEvent&) override { InvokeAll(m_onDrag); }
    void OnDragEnd(const PointerEvent&) override { InvokeAll(m_onEndDrag); }
    void OnDrop(const PointerEvent&) override { InvokeAll(m_onDrop); }
    void OnWheel(const PointerEvent&) override { InvokeAll(m_onScroll); }
    void OnDeselect() override { InvokeAll(m_onDeselect); }
    void OnUpdateSelected() override { InvokeAll(m_onUpdateSelected); }
    void OnMove(MoveDirection direction) override { InvokeAll(m_onMove, Value(direction)); }
    void OnCancel() override { InvokeAll(m_onCancel); }

protected:
    // Subclasses read it to ask the gate with the same multitouch setting.
    UIAdvancedBlock m_advanced;

private:
    void ForwardIfAllowed(const std::vector<Action>& actions) const;

    std::vector<Action> m_onPointerEnter, m_onPointerExit, m_onPointerDown, m_onPointerUp, m_onPointerClick;
    std::vector<Action> m_onPotentialDrag, m_onBeginDrag, m_onDrag, m_onEndDrag, m_onDrop, m_onScroll;
    std::vector<Action> m_onSelect, m_onDeselect, m_onUpdateSelected, m_onSubmit, m_onCancel;
    std::vector<Action> m_onMove;  // takes the direction
};

}  // namespace torvex
