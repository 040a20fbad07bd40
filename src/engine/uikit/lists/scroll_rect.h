// A virtualised list. It shows any number of entries through a pool of items cloned from one item template: an item
// that leaves the viewport moves to the other end of the row and gets the next index. The list knows no data.
//
//   void CarList::Show(std::vector<Shared<UserCar>> cars) {
//       m_cars = std::move(cars);                 // the items read it in OnIndexChanged
//       SetItemCount(std::ssize(m_cars));
//       RefreshContent();
//   }
//   void CarList::OnItemInstantiated(const Ref<VantorScrollerItem>& item) { item.As<CarItem>()->Init(this); }
//
// It moves in unscaled time, so also while the game is paused.
#pragma once

#include "engine/object/template.h"
#include "engine/uikit/lists/scroller_item.h"
#include "engine/uikit/pointer.h"

namespace torvex {

class CanvasGroup;
class ParticleSystem;

ENUM(MovementType, int32_t, Free, Elastic, Clamped)  // at the ends of a list

class VantorScrollRect : public Component {
    REGISTERED(VantorScrollRect)
public:
    NESTED_ENUM(ScrollerType, int32_t, Horizontal, Vertical)
    NESTED_ENUM(SnapType, int32_t, Left, Right, Top, Bottom, Center)
    NESTED_ENUM(ShortAlignment, int32_t, LeftOrTop, Middle, RightOrBottom)

    static constexpr float k_minViewportSize = 5, k_rezeroThreshold = 32768;

    struct AutoscrollBlock {
        REGISTERED_VALUE(AutoscrollBlock)
        float m_autoscrollForce = 5000;        // units a second squared
        float m_autoscrollNearLimit = 100;     // nearer than this, the pull weakens
        float m_autoscrollNearDamping = 0.2f;  // and the speed falls by up to this share a frame
        int m_autoscrollTeleportThresh = 100;  // entries; a farther target is reached by a jump
    };
    struct ScrollerAdvancedBlock {
        REGISTERED_VALUE(ScrollerAdvancedBlock)
        int m_itemBuffer = 1;               // items kept beyond each end of the viewport
        float m_dragDisableThreshold = 40;  // units of drag after which the items can't be pressed
        MovementType m_movementType = MovementType::Elastic;
        float m_elasticBuffer = 150;  // the largest overshoot
        float m_elasticConstant = 10;
        bool m_inertia = true;
        float m_decelerationRate = 0.135f;  // a quarter of this share of the speed is lost each frame
        float m_scrollSensitivity = 1;      // units a pixel of drag; on the screen each drag sets it
        float m_scrollWheelSensitivity = 20;
        Ref<Rectangle> m_overrideHitZone;  // takes the touches in place of the viewport
        ShortAlignment m_shortAlignment = ShortAlignment::LeftOrTop;
        float m_underForcesThreshold = 1;  // units a frame; less counts as standing still
        AutoscrollBlock m_autoscroll;
    };
    struct ScrollerComponentsBlock {
        REGISTERED_VALUE(ScrollerComponentsBlock)
        Ref<Rectangle> m_viewport, m_maskRect;
        Ref<Rectangle> m_content;  // holds the items and moves; set-up empties it
    };

    // ---- entries. The list sets itself up on first use.
    int ItemCount() const { return m_numberOfItems; }
    void SetItemCount(int count);
    void RefreshContent();                                 // every item shows its entry again
    bool IsShort() const { return m_isShort; }             // all entries fit, so it doesn't move
    int SelectedIndex() const { return m_selectedIndex; }  // -1 for none
    void SetSelectedIndex(int index);
    // In the order of the row. Those of a short list beyond its last entry are inactive.
    const std::vector<Ref<VantorScrollerItem>>& Items() const { return m_itemList; }

    // ---- position; a focus is an entry's index and may have a fraction
    void Snap(float focus);  // at once
    void SnapNormalized(float position) { Snap(static_cast<float>(m_numberOfItems) * position - 1); }
    void ResetPosition() { Snap(m_startingFocus - 1); }
    void AutoScroll(float focus);  // glides until the entry is centred, or an end is reached
    void AutoScrollNormalized(float position) {
        AutoScroll(static_cast<float>(m_numberOfItems) * position - 1);
    }
    virtual void StopAutoScroll();

    // ---- settings
    bool Scrollable() const { return m_scrollable; }
    void SetScrollable(bool isScrollable) { m_scrollable = isScrollable; }
    bool IsMasked() const { return m_isMasked; }
    void SetIsMasked(bool isMasked);
    void SetComponents(const ScrollerComponentsBlock& components) { m_components = components; }
    Ref<Node> Content() const { return m_components.m_content->GetNode(); }
    const Ref<VantorScrollerItem>& ItemTemplate() const { return m_itemTemplate; }
    void SetItemTemplate(const Ref<VantorScrollerItem>& item) { m_itemTemplate = item; }

    float Spacing() const { return m_spacing; }
    float ItemWidth() const { return m_itemSize.x; }
    float TotalLeftPadding() const { return m_padding + m_leftPadding; }
    float TotalRightPadding() const { return m_padding + m_rightPadding; }
    float TotalTopPadding() const { return m_padding + m_topPadding; }
    float TotalBottomPadding() const { return m_padding + m_bottomPadding; }
    float TotalHorizontalPadding() const { return TotalLeftPadding() + TotalRightPadding(); }
    float TotalVerticalPadding() const { return TotalTopPadding() + TotalBottomPadding(); }
    float TotalContentWidth() const;

    void CancelDrag();  // the finger goes on without the list

    // In its items, for the screen that stops them while it is closed.
    const std::vector<Ref<ParticleSystem>>& ParticleSystems() const { return m_particleSystems; }

    std::vector<Action> m_onHitMinBounds, m_onHitMaxBounds;  // once each time that an end is reached

    void OnStart() override;
    void OnLateUpdate() override;
    void OnDisable() override;
    void OnRectangleResized() override;
    void OnCanvasChanged() override;

protected:
    // ---- hooks for derived lists
    virtual void OnItemInstantiated(const Ref<VantorScrollerItem>&) {}  // before its first index
    virtual void OnItemDestroyed(const Ref<VantorScrollerItem>&) {}
    virtual void OnItemSelected(int index);
    virtual void OnItemsPositionChanged() {}
    virtual void StartDrag();
    virtual void StopDrag();
    virtual void StartWheelScroll() { m_isScrollWheeling = true; }
    virtual void StopWheelScroll() { m_isScrollWheeling = false; }
    virtual void StartAutoScroll();
    virtual void ForcesStarted() { m_isUsingForce = true; }
    virtual void ForcesStopped() { m_isUsingForce = false; }

    // Offsets run along the list, from its first entry towards its last: to the right, or downwards.
    int Axis() const { return m_type == ScrollerType::Horizontal ? 0 : 1; }
    float ViewportLength() const { return m_components.m_viewport->Extent()[Axis()]; }
    float LengthOf(VantorScrollerItem& item) const;
    float StartOf(VantorScrollerItem& item) const;  // from the viewport's leading edge
    float EndOf(VantorScrollerItem& item) const { return StartOf(item) + LengthOf(item); }
    float OffsetFromCentre(VantorScrollerItem& item) const;
    ScrollerType m_type = ScrollerType::Horizontal;
    SnapType m_snap = SnapType::Center;
    bool m_isLooped = false;  // the first entry follows the last
    bool m_isMasked = false;
    bool m_scrollable = true;
    Ref<VantorScrollerItem> m_itemTemplate;  // an inactive node outside the content
    float m_spacing = 10;
    float m_padding = 10;  // at both ends, on top of the four below
    float m_leftPadding = 0, m_rightPadding = 0, m_topPadding = 0, m_bottomPadding = 0;
    int m_numberOfItems = 10;
    float m_startingFocus = 1;  // counts from 1
    ScrollerAdvancedBlock m_advanced;
    ScrollerComponentsBlock m_components;

    int m_selectedIndex = -1;
    bool m_isShort = false;
    Ref<CanvasGroup> m_contentGroup;
    bool m_isDragging = false, m_isUsingForce = false, m_isScrollWheeling = false, m_isAutoScrolling = false;
    float m_totalDragDistance = 0;

private:
    // ---- scroll_rect.cpp: the pool
    bool Setup();
    void InitTemplate();
    void CheckItemCount();
    void CreateItems(int count);
    Ref<VantorScrollerItem> CachedInstantiate();
    void RebuildScroller(int index, int itemsBefore, float offset);
    void CheckWrapping();
    void SetItemIndex(VantorScrollerItem& item, int index);
    void OnItemDimensionsChanged(VantorScrollerItem& item);
    void RefreshItemCount();
    void CheckMask();
    void WarnWhilePending();

    float Sign() const { return m_type == ScrollerType::Horizontal ? 1.0f : -1.0f; }
    float OffsetOf(const Rectangle& rectangle) const { return rectangle.position[Axis()] * Sign(); }
    void SetOffset(Rectangle& rectangle, float offset) const { rectangle.position[Axis()] = offset * Sign(); }
    float LeadingPadding() const { return Axis() == 0 ? TotalLeftPadding() : TotalTopPadding(); }
    float TrailingPadding() const { return Axis() == 0 ? TotalRightPadding() : TotalBottomPadding(); }
    int Wrapped(int index) const;

    // ---- scroll_rect_motion.cpp
    void UpdateInput();
    bool DoesRaycastHitThisCanvas(const Vector2& pixel) const;
    void UpdateDrag();
    void UpdateForces();
    void UpdateAutoScroll();
    float DistanceToEntry(int index);
    void CheckBounds();
    void RespondToOvershoot(float overshoot, MovementType movement);
    void RezeroTranslate(float offset);
    void Drag(float amount);
    float SnapOffset(float fraction, float length) const;
    void StopMoving();

    bool m_isSetup = false;
    bool m_isSetupPending = false;  // the viewport was too small
    int m_framesPending = 0;
    float m_viewportSize = 0;
    Vector2 m_itemSize{0};  // the template's
    float m_itemScale = 1;
    int m_maxItemCount = 0;
    int m_prevNumberOfItems = 0;
    std::vector<Ref<VantorScrollerItem>> m_itemList, m_cachedItemList;  // the row, and inactive spares
    std::vector<Ref<ParticleSystem>> m_particleSystems;
    float m_wrappedAt = 0;  // the content's offset when the row was last checked

    float m_scrollSpeed = 0, m_elasticForce = 0;  // offset units a second
    int m_finger = 0;
    Vector2 m_lastMousePosition{0};
    double m_scrollWheelTimer = 0;  // real time until which inertia waits
    float m_autoScrollTarget = 0;
    bool m_isFocusMovement = false;  // placed by Snap: the ends don't give way
    bool m_hitMinBounds = false, m_hitMaxBounds = false;
};

// A list inside a ScrollView that scrolls the other way. A swipe across the list moves that view instead. The
// viewport needs an InvisibleHitZone, so that touches between the items count.
class NestedVantorScrollRect : public VantorScrollRect, public DragTarget {
    REGISTERED(NestedVantorScrollRect)
public:
    void OnCreate() override;
    void OnDragPossible(const PointerEvent& event) override;
    bool OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent&) override {}  // the list follows the finger by itself

private:
    Ref<DragTarget> m_parentScrollRect;
};

}  // namespace torvex
