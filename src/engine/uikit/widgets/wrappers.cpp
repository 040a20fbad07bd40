/*
 * Registers the kit's elements under the template names and puts a gate before the clicks of input
 * fields and dropdowns. A click that GestureController refuses is dropped before the kit's own
 * handler sees it. The swipe handler does no work itself but routes an event code to the game.
 */
#include "engine/uikit/widgets/wrappers.h"

#include "engine/uikit/widgets/gesture_controller.h"

namespace torvex {

DESCRIBE(VantorImage, Image) {}
DESCRIBE(VantorRawImage, RawImage) {}
DESCRIBE(VantorScrollbar, Scrollbar) {}
DESCRIBE(VantorRectMask2D, Mask) {}
DESCRIBE(VantorMask, Mask) {}
DESCRIBE(ImageCanvas, Component) {}
DESCRIBE(TextCanvas, Component) {}
DESCRIBE(VantorInputField, InputField) {}
DESCRIBE(VantorDropdown, Dropdown) {}
DESCRIBE(AgeGateDropdown, VantorDropdown) { FIELDS(m_highlight); }
DESCRIBE(SwipeButtonAnimEventHandler, EventSubscriber) { OPERATIONS(OnSwipeAnimationEvent); }

void VantorInputField::OnPointerClick(const PointerEvent& event) {
    if (GestureController::CanPressButton(0, false)) InputField::OnPointerClick(event);
}
void VantorDropdown::OnPointerClick(const PointerEvent& event) {
    if (GestureController::CanPressButton(0, false)) Dropdown::OnPointerClick(event);
}

void AgeGateDropdown::OnPointerClick(const PointerEvent& event) {
    // The gate is asked inside this call. The picture below comes back even if the click was
    // refused, or it would stay hidden after OnSelect.
    VantorDropdown::OnPointerClick(event);
    if (m_targetGraphic) m_targetGraphic->GetNode()->SetActive(true);
}

// A picture on its own node stays, or the whole control would be gone before its click.
void AgeGateDropdown::OnSelect() {
    VantorDropdown::OnSelect();
    if (m_targetGraphic && m_targetGraphic->GetNode() != GetNode())
        m_targetGraphic->GetNode()->SetActive(false);
}

void SwipeButtonAnimEventHandler::OnSwipeAnimationEvent() {
    EventRouter::Route(GameUIEventCode::SwipeButtonAnimEvent);
}

}  // namespace torvex
