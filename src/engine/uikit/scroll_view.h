// Shows a part of something larger, which a finger drags and flings.
#pragma once

#include "engine/uikit/control.h"

namespace torvex {

// Tells how much of a list is seen and where; its handle can be dragged too.
class Scrollbar : public Control, public DragTarget {
    REGISTERED(Scrollbar)
public:
    float Value() const { return m_value; }  // 0 at the top or left, 1 at the other end
    void Show(float value, float size);      // size: the share that is seen; tells nobody

    void OnPointerDown(const PointerEvent& event) override;
    bool OnDragBegin(const PointerEvent&) override { return CanBePressed(); }
    void OnDrag(const PointerEvent& event) override;

    std::vector<Action> m_onChanged;  // takes the new value

private:
    float FractionAt(const Vector2& pixel) const;  // along the bar

    Ref<Rectangle> m_handle;  // stands in the bar's own rectangle
    bool m_vertical = true;
    float m_minSize = 0.12f;  // of the handle, so that a long list keeps one
    float m_value = 0, m_size = 1;
    float m_grip = 0.5f;  // where the finger holds the handle
};

// Its own node is the window: it needs a Mask, and a picture that takes touches. It moves on real time.
class ScrollView : public Component, public DragTarget, public WheelTarget {
    REGISTERED(ScrollView)
public:
    // How far the content has moved, in units: x to the left, y up. Beyond its range while an end is stretched.
    Vector2 Offset() const;
    Vector2 Range() const;  // the largest offset; 0 where all is seen
    void SetOffset(const Vector2& offset);
    void ScrollTo(float share);                             // of the range
    const Vector2& Velocity() const { return m_velocity; }  // units a second

    void OnCreate() override;
    void OnLateUpdate() override;
    void OnDisable() override;
    void OnDragPossible(const PointerEvent&) override { m_velocity = Vector2(0); }
    bool OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    void OnWheel(const PointerEvent& event) override;

private:
    int Axis() const { return m_vertical ? 1 : 0; }
    float AlongAt(const Vector2& pixel) const;
    float Overshoot(float offset) const;
    void MoveTo(float offset);
    void Coast(float seconds);
    void ChoosePage();
    void GlideToPage(float seconds);

    Ref<Rectangle> m_content;  // hangs from the upper left corner
    Ref<Scrollbar> m_scrollbar;
    bool m_vertical = true;
    bool m_snapsToPages = false;    // comes to rest on a whole number of windows
    bool m_isElastic = true;        // the ends give way and come back
    float m_deceleration = 0.135f;  // share of a fling's speed that is left after a second

    std::optional<float> m_pageOffset;  // that it glides to
    Vector2 m_velocity{0};
    Vector2 m_velocityBefore{0};  // the last frame of the drag
    std::optional<int> m_finger;  // that drags
    float m_dragStart = 0;        // the offset less the finger's place
};

}  // namespace torvex
