// Pointer events. A press belongs to the control under the finger at its start, also when the list below it
// scrolls. What a control doesn't handle bubbles up to its parents.
#pragma once

#include "engine/input/touches.h"
#include "engine/object/node.h"

namespace torvex {

struct PointerEvent {
    int finger = 0;
    Vector2 position{0}, delta{0}, start{0};  // pixels; start: where the press began
    int tapCount = 0;
    Ref<Node> node;     // that lies under the finger
    Ref<Node> pressed;  // whose press this is
    bool isDragging = false;
};

// Components that answer a press derive from this as well as from Component. The nearest one above what was hit
// gets all that follows.
class PressTarget {
public:
    virtual ~PressTarget() = default;
    virtual void OnPointerDown(const PointerEvent&) {}
    virtual void OnPointerUp(const PointerEvent&) {}     // also when the press ends without a click
    virtual void OnPointerClick(const PointerEvent&) {}  // let go where it was pressed
    virtual void OnPointerEnter(const PointerEvent&) {}  // a finger that is down slides on to it
    virtual void OnPointerExit(const PointerEvent&) {}
};

class DragTarget {
public:
    virtual ~DragTarget() = default;
    virtual void OnDragPossible(const PointerEvent&) {}  // a finger came down on it
    // False lets the nodes above have the drag.
    virtual bool OnDragBegin(const PointerEvent& event) = 0;
    virtual void OnDrag(const PointerEvent& event) = 0;
    virtual void OnDragEnd(const PointerEvent&) {}
};

class DropTarget {
public:
    virtual ~DropTarget() = default;
    virtual void OnDrop(const PointerEvent& event) = 0;  // a drag is let go over it
};

class WheelTarget {
public:
    virtual ~WheelTarget() = default;
    virtual void OnWheel(const PointerEvent& event) = 0;  // delta: how far it turned
};

ENUM(MoveDirection, int32_t, Left, Up, Right, Down)

// The one that was pressed last has the keyboard.
class SelectTarget {
public:
    virtual ~SelectTarget() = default;
    virtual void OnSelect() {}
    virtual void OnDeselect() {}
    virtual void OnUpdateSelected() {}  // once a frame

    // Keys reach it while nothing covers it.
    virtual void OnSubmit() {}             // Return
    virtual void OnCancel() {}             // Escape
    virtual void OnMove(MoveDirection) {}  // the arrows
};

class Pointers {
public:
    // A finger that moves less than this share of the screen's height still taps.
    static constexpr float kDragDistance = 0.016f;

    static void Listen();  // by the first canvas
    // While it is off, the UI gets no touches and keys, and running presses are cancelled.
    static void SetEnabled(bool isEnabled);
    static bool IsEnabled();
    // Whether a finger is pressing something of the UI; the world behind then leaves it alone.
    static bool IsOnUi(int finger);

    // Everything that answers a press and that a finger can reach now, with a pixel at which it does.
    static std::vector<std::pair<Ref<Node>, Vector2>> Reachable();

    // As a finger would on its middle, unless something else lies there. For keys that stand for a button.
    static void Tap(const Ref<Node>& button);

    static Ref<Node> Selected();
    static void Select(const Ref<Node>& node);  // the nearest target from there up; none for nobody
};

}  // namespace torvex
