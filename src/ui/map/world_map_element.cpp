/*
 * Puts a sign on a marker of the world map and moves the arrow that points to it along the
 * display's border. An element holds both and destroys them together; its state tells the screen
 * when the sign must be replaced. In each late update the arrow measures how far its marker lies
 * from the point the camera looks at, lets PlacementFor turn this into position, angle, scale and
 * opacity, and applies them.
 */
#include "ui/map/world_map_element.h"

#include "engine/uikit/canvas.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// From 0 to 1 between two distances, by their squares.
float Ramp(const Vector2& way, float near, float far) {
    // Saves the square root, so the ramp isn't linear: between 5 and 95, a way of 50 gives (2500 -
    // 25) / (9025 - 25) = 0.275. The two distances must differ.
    return Clamp01((glm::dot(way, way) - near * near) / (far * far - near * near));
}

}  // namespace

DESCRIBE(WorldMapElement, Record) {}
DESCRIBE(WorldMapNodeEdgeIndicator, Component) {
    FIELDS(m_root, m_canvasGroup, m_raceEventElement, m_arrowTransform, m_arrowImage, m_scaleMinScaler,
           m_scaleMaxScaler, m_scaleMinDistance, m_scaleMaxDistance, m_alphaMinDistance, m_alphaMaxDistance);
    FIELDS(m_topClampRatio, m_bottomClampRatio, m_sidesClampRatio, m_lowerCorner, m_nodeOffset);
    OPERATIONS(GoToEvent);
}

void WorldMapElement::Init(const Visual& visual, RaceEventState state) {
    // Clears the old sign, its arrow and the state. If the template yields nothing, the state
    // stays Hidden, so the next refresh sees a difference and tries again.
    Destroy();
    m_nodeElement = InstantiateAs<WorldMapTransitionableElement>(visual.sign, visual.parent);
    if (!m_nodeElement) return;
    m_state = state;
    const Ref<Node> node = m_nodeElement->GetNode();
    node->SetPosition(Position());
    node->SetRotation(AngleAxis(visual.rotationAroundX, kRight));
    if (const Ref<Canvas> canvas = node->Find<Canvas>(); canvas && ScreenCameras::Exists())
        canvas->m_worldCamera = ScreenCameras::Get()->WorldSpaceCamera();
    if (visual.isHidden) m_nodeElement->Hide();
}

void WorldMapElement::Destroy() {
    if (m_nodeElement) torvex::Destroy(m_nodeElement->GetNode());
    if (NodeEdgeIndicator) torvex::Destroy(NodeEdgeIndicator->GetNode());
    m_nodeElement = nullptr;
    NodeEdgeIndicator = nullptr;
    m_state = RaceEventState::Hidden;
}

// ---------------------------------------------------------------- the arrow

void WorldMapNodeEdgeIndicator::Init(const Shared<WorldMapElement>& target) {
    m_targetWorldMapElement = target;
}

void WorldMapNodeEdgeIndicator::Refresh(const Shared<RaceEventPayload>& payload) {
    if (m_raceEventElement) m_raceEventElement->Refresh(payload);
    SetTint(m_arrowImage, SignColour(*payload));
}

void WorldMapNodeEdgeIndicator::GoToEvent() {
    EventRouter::Route(GameUIEventCode::WorldMap_GoToEvent, m_targetWorldMapElement);
}

WorldMapNodeEdgeIndicator::Placement WorldMapNodeEdgeIndicator::PlacementFor(const Vector2& way,
                                                                             const Vector2& canvasSize,
                                                                             const Vector2& ownSize) const {
    const Vector2 half = canvasSize * Vector2(m_sidesClampRatio, 1) / 2.0f;
    if (half.x <= k_nodeOffsetRatio * ownSize.x) return {};

    Placement placement;
    // Sideways metres are shrunk to the display's shape. With half at 450 by 250, a race 90 m to
    // the right counts as 50 m, which is full opacity at the default distances.
    placement.alpha = Ramp(way * Vector2(half.y / half.x, 1), m_alphaMinDistance, m_alphaMaxDistance);
    // Covers a way of zero length as well, which would give 0 / 0 for the position.
    if (placement.alpha == 0) return {};
    placement.scale =
        Lerp(m_scaleMinScaler, m_scaleMaxScaler, Ramp(way, m_scaleMinDistance, m_scaleMaxDistance));
    placement.angle = Degrees(std::atan2(way.y, way.x)) - 90;

    // Where a ray from the middle leaves the room that the arrow has.
    const Vector2 margin = ownSize * k_nodeOffsetRatio * placement.scale;
    const float usable = way.y >= 0 ? m_topClampRatio : m_bottomClampRatio;
    const Vector2 room = glm::max(half * Vector2(1, usable) - margin, Vector2(1));
    // The axis that reaches its border first decides. With room of 395 by 120, the way (30, 40) is
    // divided by 40 / 120 and ends at (90, 120), on the upper border. The minimum of 1 for the
    // room keeps the divisor finite.
    placement.position = way / std::max(std::abs(way.x) / room.x, std::abs(way.y) / room.y);
    if (std::abs(placement.position.x) + margin.x > canvasSize.x / 2 - m_lowerCorner.x)
        placement.position.y = std::max(placement.position.y, m_lowerCorner.y + margin.y - canvasSize.y / 2);
    return placement;
}

void WorldMapNodeEdgeIndicator::OnLateUpdate() {
    const Ref<Rectangle> rectangle = Find<Rectangle>();
    const Ref<Canvas> canvas = FindInParents<Canvas>();
    const Ref<WorldMapCamera> camera = WorldMap::Exists() ? WorldMap::Get()->WorldMapCamera() : nullptr;
    if (!rectangle || !canvas || !camera || !m_targetWorldMapElement || !m_targetWorldMapElement->Locator)
        return;

    const Vector3 target = m_targetWorldMapElement->Position() + kForward * m_nodeOffset;
    const Vector3 eye = camera->GetNode()->Position(), view = camera->GetNode()->Forward();
    // Follows the view from the eye to the target's height: from 50 m above it with the view (0,
    // -0.8, 0.6), a factor of 62.5 reaches a point 37.5 m ahead. A level view never gets there, so
    // the eye itself counts.
    const Vector3 way = target - (view.y == 0 ? eye : eye + view * ((target.y - eye.y) / view.y));
    const Placement placement = PlacementFor({way.x, way.z}, canvas->Area().Size(), rectangle->size);

    SetActive(m_root, placement.alpha > 0);
    rectangle->position = placement.position;
    if (m_root) m_root->SetLocalScale(Vector3(placement.scale));
    if (m_arrowTransform) m_arrowTransform->SetLocalRotation(AngleAxis(placement.angle, kForward));
    if (m_canvasGroup) m_canvasGroup->SetAlpha(placement.alpha);
}

}  // namespace torvex::game
