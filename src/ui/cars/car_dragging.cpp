/*
 * Decides whether a drag on a list item scrolls the list or carries its car away. The item tests
 * the first steps of the drag against the drop area; if they head there, it cancels the scrolling
 * and routes BeginDrag, and EndDrag on release. DraggableElement answers these two events by
 * showing a copy of the card under the pointer. The two classes meet only in the events, so the
 * list sent with BeginDrag must keep the form the copy expects: start point, then car.
 */
#include "ui/cars/car_dragging.h"

#include "core/motion.h"
#include "engine/app/display.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(CarDraggableScrollItem, CarSelectScrollItem) {
    FIELDS(m_parentScrollRect, m_dragTarget, m_blocker);
}
DESCRIBE(DraggableElement, EventSubscriber) { FIELDS(m_carElement); }

// ---------------------------------------------------------------- the item

bool CarDraggableScrollItem::IsValidDragDirection(const Vector2& start, const Vector2& now,
                                                  const Vector2& screen,
                                                  const std::array<Vector2, 4>& dropArea) {
    constexpr float kMinimumDragDistance = 0.01f;  // share of the screen
    constexpr float kIntersectionLineLength = 1000;
    // Each axis is measured against its own screen side: at 1920 by 1080 a level drag must exceed
    // 19.2 pixels, an upright one 10.8. This also turns away a drag of length 0, which the next
    // step would divide by.
    if (glm::length((now - start) / screen) <= kMinimumDragDistance) return false;

    const Vector2 end = now + (now - start) / glm::length(now - start) * kIntersectionLineLength;
    // The remainder closes the outline, as edge 3 runs from corner 3 back to corner 0.
    for (size_t i = 0; i < dropArea.size(); ++i)
        if (LineUtils::DoLineSegmentsIntersect(start, end, dropArea[i], dropArea[(i + 1) % dropArea.size()]))
            return true;
    return false;
}

Shared<UserCar> CarDraggableScrollItem::GetUserCar() const {
    return m_carElement ? m_carElement->UserCar() : nullptr;
}

void CarDraggableScrollItem::OnIndexChanged(int index) {
    CarSelectScrollItem::OnIndexChanged(index);
    m_dropEventSubscription = EventRouter::Global().Subscribe({this, &CarDraggableScrollItem::OnDrop},
                                                              std::vector<EventCode>{GameUIEventCode::Drop});
    SetActive(m_blocker, false);
}

bool CarDraggableScrollItem::OnDragBegin(const PointerEvent&) {
    m_numChecks = 0;
    m_draggingElement = false;
    // Without a target, or once the car sits in a slot, there is nothing to test and OnDrag leaves
    // the whole drag to the list.
    m_doingValidation = !m_usingElementInSlot && m_dragTarget;
    return true;  // the list follows the finger by itself
}

// The first steps of a drag tell where it goes.
void CarDraggableScrollItem::OnDrag(const PointerEvent& event) {
    constexpr int kNumTotalChecks = 3;
    if (!m_doingValidation) return;
    // Steps one to three each overwrite the verdict, so the third decides, and the fourth acts on
    // it. A drag with fewer steps remains a scroll.
    if (m_numChecks++ < kNumTotalChecks) {
        std::array<Vector2, 4> corners;
        std::ranges::transform(m_dragTarget->WorldCorners(), corners.begin(),
                               [](const Vector3& corner) { return Vector2(corner); });
        m_draggingElement = IsValidDragDirection(event.start, event.position, Display::Size(), corners);
        return;
    }

    m_doingValidation = false;
    if (!m_draggingElement) return;
    if (m_parentScrollRect) m_parentScrollRect->CancelDrag();
    SetActive(m_blocker, true);
    EventRouter::Route(GameUIEventCode::BeginDrag, List<Value>{event.start, GetUserCar()});
}

void CarDraggableScrollItem::OnDragEnd(const PointerEvent&) {
    // Read before the flags are cleared. During the tests m_draggingElement may already be true
    // although BeginDrag has not been routed, and EndDrag must not go out without it.
    const bool wasCarDrag = m_draggingElement && !m_doingValidation;
    m_doingValidation = m_draggingElement = false;
    if (!wasCarDrag) return;
    EventRouter::Route(GameUIEventCode::EndDrag);
    // If a Drop has named this item by now, its cover stays on; otherwise the car is back in the
    // list.
    SetActive(m_blocker, m_usingElementInSlot);
}

void CarDraggableScrollItem::OnDrop(const Value& payload) {
    // The subscription is global, so an item also hears of drops of other items. A payload of
    // another type becomes null and matches none.
    if (payload.If<Ref<CarDraggableScrollItem>>().value_or(nullptr) == Ref(this)) m_usingElementInSlot = true;
}

// ---------------------------------------------------------------- the floating copy

void DraggableElement::OnCreate() {
    EventSubscriber::OnCreate();
    GetNode()->SetActive(false);
}

void DraggableElement::Subscribe() {
    SubscribeTo(GameUIEventCode::BeginDrag, &DraggableElement::OnBeginDrag);
    SubscribeTo(GameUIEventCode::EndDrag, &DraggableElement::OnEndDrag);
}

void DraggableElement::OnBeginDrag(const Value& payload) {
    const List<Value> parts = payload.If<List<Value>>().value_or(nullptr);
    const auto car = parts.Count() == 2 ? parts[1].If<Shared<UserCar>>().value_or(nullptr) : nullptr;
    // The copy stays hidden unless the payload is a list of two whose second value is an owned car
    // known to the database.
    if (!car || !CarDatabase::GetByGUID(car->carId)) return;
    m_carElement->RefreshData(car);
    GetNode()->SetActive(true);
    // Moves the copy at once, or it could show for a moment where the last drag ended.
    OnUpdate();
}

void DraggableElement::OnUpdate() {
    const Vector2 finger = Touches::Pointer();
    GetNode()->SetPosition({finger.x, finger.y, GetNode()->Position().z});
}

void DraggableElement::OnEndDrag() { GetNode()->SetActive(false); }

}  // namespace torvex::game
