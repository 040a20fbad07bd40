/*
 * Holds components that move, mirror, reshape or suspend user interface nodes. A draggable closes
 * the shared drag gate, follows its target position each frame and opens the gate when it ends. A
 * dummy passes its own pose, size and colour on to a target rectangle elsewhere in the tree. The
 * other two apply a layout per screen shape and switch a component along with its canvas.
 */
#include "engine/uikit/widgets/rectangle_helpers.h"

#include "engine/app/display.h"
#include "engine/app/main_thread.h"
#include "engine/object/node_operations.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/widgets/gesture_controller.h"

namespace torvex {

DESCRIBE(UIDraggable, Component) {
    FIELDS(m_interactable, m_lerpPosition, m_lerpRate, m_tilt, m_tiltAmount, m_tiltLimit, m_tiltLerpRate,
           m_dragCanvas, m_dragStartDirection, m_tolerance);
}
DESCRIBE(RectTransformDummy, Component) {
    ORDER(200);
    FIELDS(m_target, m_color);
}
DESCRIBE_VALUE(UIMultiRect::RectTransformOverride) {
    FIELDS(m_layoutType, m_anchoredPosition, m_sizeDelta, m_anchorMin, m_anchorMax, m_pivot, m_localRotation,
           m_localScale);
}
DESCRIBE(UIMultiRect, Component) { FIELDS(m_overrides); }
DESCRIBE(UISleepMonoUpdate, Component) { FIELDS(m_target, m_graphic); }

// ---------------------------------------------------------------- dragging

bool UIDraggable::OnDragBegin(const PointerEvent& event) {
    // The gate is shut while another node is being dragged, so there is one drag at a time.
    if (!m_interactable || !GestureController::CanDrag() || !IsInStartDirection(event.position - event.start))
        return false;
    GestureController::EnableDrag(false);
    m_isDragging = true;
    OnDrag(event);
    if (m_dragCanvas) {
        // Remembered once: a drag that starts before the posted return has run would otherwise
        // take the drag canvas for the home parent.
        if (!m_defaultCanvas) m_defaultCanvas = GetNode()->Parent();
        GetNode()->SetParent(m_dragCanvas);
    }
    return true;
}

bool UIDraggable::IsInStartDirection(const Vector2& movement) const {
    const Vector3 way = Normalised({movement, 0});
    // The direction's enum value is the index, so both orders must match. A movement of (3, 4)
    // becomes (0.6, 0.8): with a tolerance of 0.3 the limit is 0.7, so the vertical score passes
    // and the horizontal one fails. The first entry accepts every movement.
    const float scores[] = {1, std::abs(way.y), std::abs(way.x), way.y, -way.y, -way.x, way.x};
    return scores[static_cast<size_t>(m_dragStartDirection)] >= 1 - m_tolerance;
}

void UIDraggable::OnUpdate() {
    if (!m_isDragging) return;
    if (!m_interactable) return EndDrag();

    Node& node = *GetNode();
    const float step = Clock::UnscaledStep();
    const Vector3 from = node.Position();
    // A rate of 10 and a step of 0.02 cover 0.2 of the remaining way. The clamp keeps a long frame
    // from overshooting the target.
    node.SetPosition(Lerp(from, m_targetPosition, m_lerpPosition ? Clamp01(step * m_lerpRate) : 1));
    // The speed below divides by the step.
    if (!m_tilt || step <= 0) return;

    const Vector3 tilt =
        glm::clamp((node.Position() - from) / step * m_tiltAmount, -m_tiltLimit, m_tiltLimit);
    // The axes swap because sideways movement turns the node about y, and vertical movement about
    // x.
    node.SetLocalRotation(glm::normalize(
        glm::lerp(node.LocalRotation(), FromEuler({-tilt.y, tilt.x, 0}), Clamp01(step * m_tiltLerpRate))));
}

// Also when it is hidden or destroyed in mid-drag: the gate must open again.
void UIDraggable::EndDrag() {
    // Makes repeated calls harmless, and keeps a node that isn't dragging from opening the gate
    // during another's drag.
    if (!std::exchange(m_isDragging, false)) return;
    GestureController::EnableDrag(true);
    if (m_tilt) GetNode()->SetLocalRotation({1, 0, 0, 0});
    if (!m_dragCanvas || !m_defaultCanvas) return;
    // The tree must not change while it is being switched off or destroyed.
    MainThread::Post([node = GetNode(), parent = m_defaultCanvas, self = Ref(this)] {
        // Checked when the task runs: by then the component or the parent may be gone, or a new
        // drag may have begun.
        if (self && parent && !self->m_isDragging) node->SetParent(parent);
    });
}

// ---------------------------------------------------------------- placeholders

void RectTransformDummy::SetTarget(const Ref<Rectangle>& target) {
    m_target = target;
    m_graphic = target ? target->Find<Graphic>() : nullptr;
    // The target's own tint is taken over first, or Sync would paint it with the dummy's old
    // colour.
    if (m_graphic) m_color = m_graphic->Tint();
    if (target) Sync();
}

void RectTransformDummy::OnLateUpdate() {
    if (!m_target) return;
    GetOrAddComponent<Rectangle>(*GetNode())->Place();
    // A moved transform needs a full sync, which sets the tint as well; otherwise the tint alone
    // is refreshed, if asked for.
    if (m_syncedVersion != GetNode()->TransformVersion())
        Sync();
    else if (m_syncColorOnFrame && m_graphic)
        m_graphic->SetTint(m_color);
}

void RectTransformDummy::Sync() {
    Rectangle& own = *GetOrAddComponent<Rectangle>(*GetNode());
    own.Place();
    // With both anchors on one point, the size is the full extent and doesn't depend on the
    // target's parent.
    m_target->SetAnchor(Vector2(0.5f));
    m_target->size = own.Extent();
    m_target->pivot = own.pivot;
    m_target->Place();

    Node& target = *m_target->GetNode();
    const Vector3 parentScale = target.Parent() ? target.Parent()->Scale() : Vector3(1);
    target.SetWorldPose(GetNode()->WorldPose());
    // Turns a world scale into a local one: 2 under a parent of scale 4 gives 0.5. The lower bound
    // avoids a division by zero.
    target.SetLocalScale(GetNode()->Scale() / glm::max(parentScale, Vector3(1e-6f)));
    if (m_graphic) m_graphic->SetTint(m_color);
    m_syncedVersion = GetNode()->TransformVersion();
}

void RectTransformDummy::OnEnable() {
    // The target's node needn't be below this one, so its activity and its end are passed on by
    // hand.
    if (m_target) m_target->GetNode()->SetActive(true);
}
void RectTransformDummy::OnDisable() {
    if (m_target) m_target->GetNode()->SetActive(false);
}
void RectTransformDummy::OnDestroy() {
    if (m_target) Destroy(m_target->GetNode());
}

// ---------------------------------------------------------------- shapes of screens

void UIMultiRect::OnUpdate() {
    using enum ScreenLayoutType;
    constexpr float kTabletRatio = 0.665f;
    const Vector2 size = Display::Size();
    // The short side over the long one: 1080 by 1920 gives 0.56, a phone, and 1536 by 2048 gives
    // 0.75, a tablet. A square counts as portrait.
    const bool isLandscape = size.x > size.y,
               isTablet = std::min(size.x, size.y) / std::max(size.x, size.y) > kTabletRatio;
    const ScreenLayoutType phone = isLandscape ? Landscape : Portrait;
    const ScreenLayoutType layout = !isTablet ? phone : isLandscape ? Landscape_Tablet : Portrait_Tablet;
    // Applied only when the layout changes, so later changes to the rectangle last until then.
    if (std::exchange(m_currentLayout, layout) == layout) return;

    // A tablet without an override of its own uses the phone's; without either, the rectangle
    // stays as it is.
    if (const RectTransformOverride* chosen = OverrideFor(layout) ? OverrideFor(layout) : OverrideFor(phone))
        chosen->Apply(*GetOrAddComponent<Rectangle>(*GetNode()));
}

const UIMultiRect::RectTransformOverride* UIMultiRect::OverrideFor(ScreenLayoutType layout) const {
    // With two entries for one layout, the first wins.
    const auto found = std::ranges::find(m_overrides, layout, &RectTransformOverride::m_layoutType);
    return found == m_overrides.end() ? nullptr : &*found;
}

void UIMultiRect::RectTransformOverride::Apply(Rectangle& rectangle) const {
    rectangle.anchor = {m_anchorMin, m_anchorMax};
    rectangle.pivot = m_pivot;
    rectangle.position = m_anchoredPosition;
    rectangle.size = m_sizeDelta;
    rectangle.GetNode()->SetLocalRotation(FromEuler(m_localRotation));
    rectangle.GetNode()->SetLocalScale(m_localScale);
}

// ---------------------------------------------------------------- sleeping

void UISleepMonoUpdate::OnCreate() {
    if (!m_graphic) m_graphic = FindInChildren<Graphic>();
}

void UISleepMonoUpdate::OnCanvasChanged() {
    if (!m_target || !m_graphic) return;
    const Ref<Canvas> canvas = m_graphic->GetCanvas();
    // The graphic stands for the whole control: if it, its canvas or the top canvas is off, the
    // target stops too.
    m_target->SetEnabled(m_graphic->IsEnabled() && m_graphic->GetNode()->IsActive() && canvas &&
                         canvas->IsEnabled() && canvas->Top()->IsEnabled());
}

}  // namespace torvex
