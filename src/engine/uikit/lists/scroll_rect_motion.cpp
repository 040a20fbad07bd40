/*
 * Moves the content of a list and keeps it within its ends. OnLateUpdate polls the input first,
 * then lets a glide, the finger or the forces move the content, in that order of priority, and
 * corrects the ends last. The finger leaves its last speed in m_scrollSpeed, which then becomes
 * inertia, and the hit flags that CheckBounds sets tell a glide in the next frame that it can go
 * no farther. Snap rebuilds the row around an entry instead of travelling there. The nested list
 * also decides by a swipe's direction whether the view above gets it.
 */
#include "engine/uikit/canvas.h"
#include "engine/uikit/group.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "engine/uikit/scroll_view.h"
#include "engine/uikit/widgets/gesture_controller.h"
#include "engine/uikit/widgets/hit_zone.h"

namespace torvex {
namespace {

constexpr float kInertiaDelayAfterWheel = 0.1f;
constexpr float kWheelNotch = 3.2f;   // times the usual sensitivity: as far as in a ScrollView
constexpr float kLongestStep = 0.1f;  // seconds; the spring would overshoot in a longer one

// With the default elastic constant of 10, a step of 0.1 s brings an overshoot exactly home: 50 *
// 10 * 0.1 = 50. A longer one would pass the bound.
float Step() { return std::min(Clock::UnscaledStep(), kLongestStep); }

int SortingOrderOf(const Component& component) {
    // A nested canvas that doesn't override sorting takes its order from one above, so the climb
    // ends at the first that overrides it or at the top one. Each search resumes at the parent
    // node, past the canvas just looked at.
    Ref<Canvas> canvas = component.FindInParents<Canvas>(Inactive::Too);
    while (canvas && !canvas->m_overrideSorting && !canvas->IsTop())
        canvas = canvas->GetNode()->Parent()->FindInParents<Canvas>(Inactive::Too);
    return canvas ? canvas->m_order : 0;
}

}  // namespace

// ---------------------------------------------------------------- a frame

void VantorScrollRect::OnLateUpdate() {
    if (m_isSetupPending) WarnWhilePending();
    if (!m_isSetup || m_isShort) return;
    if (m_isDragging && (!GestureController::CanDrag() || !Pointers::IsEnabled())) StopDrag();

    UpdateInput();
    m_isAutoScrolling ? UpdateAutoScroll() : m_isDragging ? UpdateDrag() : UpdateForces();
    if (OffsetOf(*m_components.m_content) != m_wrappedAt) CheckWrapping();
    CheckBounds();
    // CheckBounds may have pulled the content back or shifted its coordinates, so the row is
    // checked a second time.
    if (OffsetOf(*m_components.m_content) != m_wrappedAt) CheckWrapping();
}

// The list runs only while it can be seen.
void VantorScrollRect::OnCanvasChanged() {
    // One disabled canvas anywhere above is enough to stop the list.
    bool isShown = true;
    for (Ref<Node> node = GetNode(); node; node = node->Parent())
        if (const Ref<Canvas> canvas = node->Find<Canvas>()) isShown &= canvas->IsEnabled();
    SetEnabled(isShown);
}

void VantorScrollRect::OnDisable() {
    if (!m_isSetup) return;
    // The qualified call skips overrides in derived lists.
    VantorScrollRect::StopDrag();
    m_scrollSpeed = 0;
}

void VantorScrollRect::StopMoving() {
    StopAutoScroll();
    m_elasticForce = 0;
    // With the hit flags cleared, an end that is still overshot counts as newly reached, and its
    // callbacks run again.
    m_isUsingForce = m_hitMinBounds = m_hitMaxBounds = false;
}

void VantorScrollRect::Drag(float amount) {
    // A NaN would stay in the offset for good, as adding to it gives NaN again.
    if (std::isnan(amount)) return;
    SetOffset(*m_components.m_content, OffsetOf(*m_components.m_content) + amount);
    OnItemsPositionChanged();
}

// ---------------------------------------------------------------- finger and wheel

// The list polls the touches, so that the buttons on its items keep their presses.
void VantorScrollRect::UpdateInput() {
    for (const Touch& touch : Touches::All()) {
        // The first finger to land on the list wins; later ones are ignored until its drag ends.
        if (m_isDragging || touch.phase != TouchPhase::Began || !DoesRaycastHitThisCanvas(touch.position))
            continue;
        m_finger = touch.fingerId;
        // Must be set before UpdateDrag runs in this same frame, so that the first delta is 0 and
        // not a jump from the previous touch.
        m_lastMousePosition = touch.position;
        StartDrag();
    }

    if (const float wheel = Touches::Wheel().y; wheel == 0) {
        if (m_isScrollWheeling) StopWheelScroll();
    } else if (DoesRaycastHitThisCanvas(Touches::Pointer())) {
        StartWheelScroll();
        m_scrollWheelTimer = Clock::RealTime() + kInertiaDelayAfterWheel;
        // With the default sensitivity, one unit of wheel moves 3.2 * 20 = 64 units. The wheel
        // leaves m_scrollSpeed alone and only holds the forces back for a moment.
        if (!m_isAutoScrolling) Drag(wheel * kWheelNotch * m_advanced.m_scrollWheelSensitivity);
    }

    // A finger that has vanished ends the drag here, before UpdateDrag dereferences its touch.
    const Touch* touch = Touches::Find(m_finger);
    if (m_isDragging &&
        (!touch || touch->phase == TouchPhase::Ended || touch->phase == TouchPhase::Cancelled))
        StopDrag();
}

// A popup above the list has another sorting order.
bool VantorScrollRect::DoesRaycastHitThisCanvas(const Vector2& pixel) const {
    const Ref<Rectangle> zone =
        m_advanced.m_overrideHitZone ? m_advanced.m_overrideHitZone : m_components.m_viewport;
    if (!m_scrollable || !Pointers::IsEnabled() || !zone->Holds(pixel)) return false;
    const std::vector<Canvas::Hit> hits = Canvas::HitsAt(pixel);
    // No hit means that no graphic covers the spot, so it still counts as the list's.
    return hits.empty() || SortingOrderOf(*hits.front().graphic) == SortingOrderOf(*this);
}

void VantorScrollRect::StartDrag() {
    if (m_isAutoScrolling || !m_scrollable) return;
    m_totalDragDistance = 0;
    m_isDragging = true;
    // After a Snap the ends are hard; a finger makes them give way again.
    m_isFocusMovement = false;
    if (const Ref<Canvas> canvas = FindInParents<Canvas>();
        canvas && canvas->Top()->m_mode == Canvas::Mode::Screen)
        m_advanced.m_scrollSensitivity = 1 / canvas->Top()->PixelsPerUnit();
}

void VantorScrollRect::StopDrag() {
    m_isDragging = false;
    // A glide keeps the items unpressable, and StopAutoScroll makes them pressable again. The
    // speed is kept, so that the list coasts after the finger lifts.
    if (!m_isAutoScrolling) m_contentGroup->m_blocksRaycasts = true;
}

void VantorScrollRect::CancelDrag() {
    if (!m_isDragging) return;
    StopDrag();
    // Without this the list would coast on. The finger can't take it up again, because only a
    // touch that has just begun starts a drag.
    m_scrollSpeed = 0;
}

void VantorScrollRect::UpdateDrag() {
    const Vector2 position = Touches::Find(m_finger)->position;
    // In a vertical list the sign is -1: at 0.5 units a pixel, a finger whose y grows by 20 gives
    // 20 * -1 * 0.5 = -10, which moves the row towards its later entries.
    const float delta = (position - std::exchange(m_lastMousePosition, position))[Axis()] * Sign() *
                        m_advanced.m_scrollSensitivity;
    // Sums the way there and back, so a finger that returns to its start still counts as having
    // dragged.
    m_totalDragDistance += std::abs(delta);
    if (Clock::UnscaledStep() > 0) m_scrollSpeed = delta / Clock::UnscaledStep();
    if (m_totalDragDistance > m_advanced.m_dragDisableThreshold) m_contentGroup->m_blocksRaycasts = false;
    Drag(delta);
}

// ---------------------------------------------------------------- inertia and bounds

void VantorScrollRect::UpdateForces() {
    if (!m_advanced.m_inertia) m_scrollSpeed = 0;

    float amount = 0;
    if (std::abs(m_scrollSpeed) > 1 || std::abs(m_elasticForce) > 1) {
        // With the default rate of 0.135, a frame keeps 1 - 0.25 * 0.135 = 0.966 of the speed.
        // This is per frame, whatever its length, and goes on while the wheel holds the movement
        // back.
        m_scrollSpeed *= std::max(1 - 0.25f * m_advanced.m_decelerationRate, 0.0f);
        if (Clock::RealTime() > m_scrollWheelTimer) amount = (m_scrollSpeed + m_elasticForce) * Step();
    }
    if (amount != 0) Drag(amount);

    if (amount != 0 && !m_isUsingForce)
        ForcesStarted();
    else if (std::abs(amount) < m_advanced.m_underForcesThreshold && m_isUsingForce)
        ForcesStopped();
}

void VantorScrollRect::CheckBounds() {
    const bool wasAtMin = std::exchange(m_hitMinBounds, false),
               wasAtMax = std::exchange(m_hitMaxBounds, false);
    // The spring is worked out anew in each frame, so it ends as soon as the row is back within
    // its bounds.
    m_elasticForce = 0;

    const MovementType movement = m_isFocusMovement ? MovementType::Clamped : m_advanced.m_movementType;
    if (!m_isLooped && movement != MovementType::Free) {
        VantorScrollerItem &first = *m_itemList.front(), &last = *m_itemList.back();
        // The first item in the row counts as the end only while it shows entry 0; otherwise the
        // list goes on before it.
        m_hitMinBounds = first.Index() == 0 && StartOf(first) > LeadingPadding();
        if (m_hitMinBounds) RespondToOvershoot(LeadingPadding() - StartOf(first), movement);

        const float limit = m_viewportSize - TrailingPadding();
        m_hitMaxBounds = last.Index() >= m_numberOfItems - 1 && EndOf(last) < limit;
        if (m_hitMaxBounds) RespondToOvershoot(limit - EndOf(last), movement);
    }

    const float offset = OffsetOf(*m_components.m_content);
    if (std::abs(offset) > k_rezeroThreshold) RezeroTranslate(-std::copysign(k_rezeroThreshold, offset));

    // The callbacks come last, when the content has been corrected, and only in the frame in which
    // the end is first overshot.
    if (m_hitMinBounds && !wasAtMin) InvokeAll(m_onHitMinBounds);
    if (m_hitMaxBounds && !wasAtMax) InvokeAll(m_onHitMaxBounds);
}

// The overshoot is the way back to the bound.
void VantorScrollRect::RespondToOvershoot(float overshoot, MovementType movement) {
    // With a buffer of 150, an overshoot of -200 moves the content by -50 at once and leaves the
    // remaining 150 to the spring. Clamped allows 0 and takes the whole way back in one frame.
    const float allowed = movement == MovementType::Elastic ? m_advanced.m_elasticBuffer : 0;
    if (movement == MovementType::Elastic) m_elasticForce = overshoot * m_advanced.m_elasticConstant;
    if (std::abs(overshoot) <= allowed) return;
    m_scrollSpeed = 0;
    Drag(overshoot - std::copysign(allowed, overshoot));
}

// Keeps the coordinates small enough for floats; nothing moves on the screen.
void VantorScrollRect::RezeroTranslate(float offset) {
    // Content and items shift by opposite amounts, so their sums stay the same: a content offset
    // of 32800 becomes 32, and each item gains 32768.
    SetOffset(*m_components.m_content, OffsetOf(*m_components.m_content) + offset);
    for (const Ref<VantorScrollerItem>& item : m_itemList)
        SetOffset(item->RectTransform(), OffsetOf(item->RectTransform()) - offset);
}

// ---------------------------------------------------------------- gliding

void VantorScrollRect::AutoScroll(float focus) {
    if (!Setup() || m_isShort) return;
    m_autoScrollTarget = std::clamp(focus, 0.0f, static_cast<float>(m_numberOfItems - 1));
    StartAutoScroll();
}

void VantorScrollRect::StartAutoScroll() {
    m_isAutoScrolling = true;
    m_isDragging = m_isFocusMovement = false;
    m_contentGroup->m_blocksRaycasts = false;
}

void VantorScrollRect::StopAutoScroll() {
    m_isAutoScrolling = m_isDragging = m_isFocusMovement = false;
    if (m_contentGroup) m_contentGroup->m_blocksRaycasts = true;
    m_scrollSpeed = 0;
}

void VantorScrollRect::UpdateAutoScroll() {
    constexpr float kArrivalDistance = 0.5f, kApproachRate = 8;
    const AutoscrollBlock& settings = m_advanced.m_autoscroll;
    const int target = ToInt32(m_autoScrollTarget);
    // AutoScroll clamped the target to the count of that moment, so it is tested again here.
    if (target >= m_numberOfItems) {
        Debug::LogError(this, "Unable to reach autoscroll target!");
        return StopAutoScroll();
    }
    // Negative inside the row. With items 20 to 29 and target 150 it is max(-130, 121) = 121,
    // which is above the default 100 and causes a jump.
    const int entriesAway =
        std::max(m_itemList.front()->Index() - target, target - m_itemList.back()->Index());
    if (settings.m_autoscrollTeleportThresh > 0 && entriesAway > settings.m_autoscrollTeleportThresh) {
        // Has to come before Snap: it clears m_isFocusMovement, which Snap may set.
        StopAutoScroll();
        return Snap(m_autoScrollTarget);
    }

    const float way = -DistanceToEntry(target), distance = std::abs(way);
    if (distance < kArrivalDistance) {
        Drag(way);
        return StopAutoScroll();
    }
    // Content that moves by a negative way heads for the last entry, so only that end can block
    // it. The flags date from the previous frame's CheckBounds.
    if (way < 0 ? m_hitMaxBounds : m_hitMinBounds) return StopAutoScroll();

    const float pull = std::min(distance / settings.m_autoscrollNearLimit, 1.0f);
    m_scrollSpeed -= m_scrollSpeed * settings.m_autoscrollNearDamping * (1 - pull);
    m_scrollSpeed += std::copysign(settings.m_autoscrollForce * pull * Step(), way);
    // It brakes in time rather than swing around its target.
    const float topSpeed =
        std::min(std::sqrt(2 * settings.m_autoscrollForce * distance), kApproachRate * distance);
    // With the default force, 200 units away allow sqrt(2 * 5000 * 200) = 1414 a second, while 50
    // units away the second limit is lower: 8 * 50 = 400.
    m_scrollSpeed = std::clamp(m_scrollSpeed, -topSpeed, topSpeed);
    Drag(m_scrollSpeed * Step());
}

// From the viewport's centre to an entry's, the shorter way round. An estimate for one that no item shows.
float VantorScrollRect::DistanceToEntry(int index) {
    const float pitch = m_itemSize[Axis()] * m_itemScale + m_spacing;
    float nearest = std::numeric_limits<float>::max();
    const auto consider = [&](VantorScrollerItem& item, int entriesAway) {
        const float distance = OffsetFromCentre(item) + static_cast<float>(entriesAway) * pitch;
        if (std::abs(distance) < std::abs(nearest)) nearest = distance;
    };

    for (const Ref<VantorScrollerItem>& item : m_itemList)
        if (item->Index() == index) consider(*item, 0);
    VantorScrollerItem &first = *m_itemList.front(), &last = *m_itemList.back();
    // In a looped list of 20 whose row shows 0 to 5, entry 18 is 13 ahead of the last item and 2
    // behind the first; the shorter distance wins.
    if (const int ahead = Wrapped(index - last.Index()); ahead > 0) consider(last, ahead);
    if (const int behind = Wrapped(first.Index() - index); behind > 0) consider(first, -behind);
    return nearest;
}

// ---------------------------------------------------------------- placing

void VantorScrollRect::Snap(float focus) {
    if (!Setup() || m_isShort) return;
    // With 10 entries the largest focus is 9.4, which rounds to 9 and never to an entry 10.
    focus = std::clamp(focus, 0.0f, static_cast<float>(m_numberOfItems) - 0.6f);
    const int index = ToInt32(RoundToEven(focus)), before = (static_cast<int>(m_itemList.size()) - 1) / 2;
    RebuildScroller(index, before, 0);

    const auto item = std::ranges::find(m_itemList, index, [](const auto& one) { return one->Index(); });
    const float fraction = focus - static_cast<float>(index);
    SetOffset(*m_components.m_content,
              index == 0 ? LeadingPadding() : SnapOffset(fraction, LengthOf(**item)));
    m_scrollSpeed = 0;
    // An entry near the end can leave a gap after the last one. CheckBounds then closes it at once
    // instead of letting it spring back.
    m_isFocusMovement |= index > 0;
    CheckWrapping();
    OnItemsPositionChanged();
}

float VantorScrollRect::SnapOffset(float fraction, float length) const {
    // In a viewport of 500, an item of 100 starts at 250 - 50 = 200; a fraction of 0.25 moves that
    // to 175.
    if (m_snap == SnapType::Center) return m_viewportSize / 2 - (fraction + 0.5f) * length;
    if (m_snap == (Axis() == 0 ? SnapType::Left : SnapType::Top)) return LeadingPadding() - fraction * length;
    if (m_snap == (Axis() == 0 ? SnapType::Right : SnapType::Bottom))
        return m_viewportSize - TrailingPadding() - (1 + fraction) * length;
    return 0;
}

// ---------------------------------------------------------------- inside another scroll view

DESCRIBE(NestedVantorScrollRect, VantorScrollRect) {}

void NestedVantorScrollRect::OnCreate() {
    // Without a view above, OnDragBegin declines every drag and the list just follows the finger.
    m_parentScrollRect = FindInParents<ScrollView>();
    if (!m_parentScrollRect) return;
    if (!m_components.m_viewport)
        Debug::LogError("NestedVantorScrollRect:OnCreate - no Viewport RectTransform set for {0}",
                        GetNode()->Path());
    else if (!m_components.m_viewport->Find<InvisibleHitZone>())
        Debug::LogError("NestedVantorScrollRect:OnCreate - no Viewport InvisibleHitZone found for {0}",
                        GetNode()->Path());
}

void NestedVantorScrollRect::OnDragPossible(const PointerEvent& event) {
    if (m_parentScrollRect) m_parentScrollRect->OnDragPossible(event);
}

// A drag that this doesn't take goes on to the view above.
bool NestedVantorScrollRect::OnDragBegin(const PointerEvent& event) {
    if (!m_parentScrollRect) return false;
    const Vector2 moved = glm::abs(event.position - event.start);
    // In a horizontal list, 5 along x and 12 along y count as across. An exact diagonal stays with
    // the list.
    const bool isAcross = moved[1 - Axis()] > moved[Axis()];
    // The list began to follow this finger when it touched down, so it has to let go or both would
    // move.
    if (isAcross) CancelDrag();
    return !isAcross;
}

}  // namespace torvex
