// Dragging a car out of a list. An item gives up its car when the finger heads for the drop area; a floating copy then
// follows the finger. Whoever takes the car routes Drop with the item.
#pragma once

#include "ui/cars/car_list.h"

namespace torvex::game {

class CarDraggableScrollItem : public CarSelectScrollItem, public DragTarget {
    REGISTERED(CarDraggableScrollItem)
public:
    // A drag counts that is long enough and whose line, drawn on, meets the area. All in pixels; the corners run round.
    static bool IsValidDragDirection(const Vector2& start, const Vector2& now, const Vector2& screen,
                                     const std::array<Vector2, 4>& dropArea);

    Shared<UserCar> GetUserCar() const;

    bool OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;

protected:
    void OnIndexChanged(int index) override;

private:
    void OnDrop(const Value& payload);

    Ref<VantorScrollRect> m_parentScrollRect;  // scrolls with all other drags
    Ref<Rectangle> m_dragTarget;
    Ref<Node> m_blocker;  // covers the item while its car is away

    int m_numChecks = 0;
    bool m_doingValidation = false, m_draggingElement = false;
    bool m_usingElementInSlot = false;  // the car was dropped on a slot
    RouterSubscription m_dropEventSubscription;
};

// The floating copy.
class DraggableElement : public EventSubscriber {
    REGISTERED(DraggableElement)
public:
    void OnCreate() override;
    void OnUpdate() override;

protected:
    void Subscribe() override;

private:
    void OnBeginDrag(const Value& payload);
    void OnEndDrag();

    Ref<CarSelectElement> m_carElement;
};

}  // namespace torvex::game
