// Small components that templates put on rectangles.
#pragma once

#include "engine/uikit/graphic.h"
#include "engine/uikit/pointer.h"

namespace torvex {

// Follows a finger, and tilts with its speed like a held card. No list moves meanwhile.
class UIDraggable : public Component, public DragTarget {
    REGISTERED(UIDraggable)
public:
    NESTED_ENUM(DragStartDirection, int32_t, Any, Vertical, Horizontal, Up, Down, Left, Right)

    bool m_interactable = true;  // switching it off ends a drag

    bool OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override { m_targetPosition = {event.position, 0}; }
    void OnDragEnd(const PointerEvent&) override { EndDrag(); }
    void OnUpdate() override;
    void OnDisable() override { EndDrag(); }

private:
    bool IsInStartDirection(const Vector2& movement) const;
    void EndDrag();

    bool m_lerpPosition = true, m_tilt = true;
    float m_lerpRate = 20, m_tiltLerpRate = 20;  // a second
    float m_tiltAmount = 0.02f;                  // degrees for each pixel a second
    float m_tiltLimit = 45;
    Ref<Node> m_dragCanvas;  // its parent while it is dragged
    DragStartDirection m_dragStartDirection = DragStartDirection::Any;
    float m_tolerance = 0.5f;  // the first movement needs at least 1 less this along that direction

    bool m_isDragging = false;
    Vector3 m_targetPosition{0};
    Ref<Node> m_defaultCanvas;
};

// Stands in a layout for a target elsewhere, which takes its place, size and colour, and lives and shows with it.
class RectTransformDummy : public Component {
    REGISTERED(RectTransformDummy)
public:
    const Ref<Rectangle>& Target() const { return m_target; }
    void SetTarget(const Ref<Rectangle>& target);
    void SetSyncColor(bool syncs) { m_syncColorOnFrame = syncs; }  // while an animator moves the colour

    Colour m_color = Colour::kWhite;

    void OnStart() override { SetTarget(m_target); }
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnLateUpdate() override;
    void OnRectangleResized() override { m_syncedVersion = 0; }

private:
    void Sync();

    Ref<Rectangle> m_target;
    Ref<Graphic> m_graphic;  // the target's
    bool m_syncColorOnFrame = false;
    uint64_t m_syncedVersion = 0;
};

// Gives its rectangle another placement for each shape of screen.
class UIMultiRect : public Component {
    REGISTERED(UIMultiRect)
public:
    // A tablet without an override takes the phone's.
    NESTED_ENUM(ScreenLayoutType, int32_t, None, Portrait, Landscape, Portrait_Tablet, Landscape_Tablet)

    struct RectTransformOverride {
        REGISTERED_VALUE(RectTransformOverride)
        ScreenLayoutType m_layoutType = ScreenLayoutType::None;
        Vector2 m_anchoredPosition{0}, m_sizeDelta{100};
        Vector2 m_anchorMin{0}, m_anchorMax{0}, m_pivot{0};
        Vector3 m_localRotation{0}, m_localScale{1};

        void Apply(Rectangle& rectangle) const;
    };

    void OnUpdate() override;

private:
    const RectTransformOverride* OverrideFor(ScreenLayoutType layout) const;

    std::vector<RectTransformOverride> m_overrides;
    ScreenLayoutType m_currentLayout = ScreenLayoutType::None;
};

// Switches a component off while a graphic can't be seen, so that hidden UI does no work.
class UISleepMonoUpdate : public Component {
    REGISTERED(UISleepMonoUpdate)
public:
    Ref<Component> m_target;
    Ref<Graphic> m_graphic;  // the first one below when none is set

    void OnCreate() override;
    void OnCanvasChanged() override;
};

}  // namespace torvex
