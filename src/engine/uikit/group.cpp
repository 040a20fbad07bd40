/*
 * Lists the fields of the group and mask components for the type description.
 */
#include "engine/uikit/group.h"

namespace torvex {

DESCRIBE(CanvasGroup, UiComponent) {
    FIELDS(m_alpha, m_isInteractable, m_blocksRaycasts, m_ignoreParentGroups);
}
DESCRIBE(Mask, UiComponent) { FIELDS(m_shape, m_radius, m_padding, m_showMaskGraphic); }

}  // namespace torvex
