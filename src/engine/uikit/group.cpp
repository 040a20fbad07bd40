#include "engine/uikit/group.h"

namespace torvex {

DESCRIBE(CanvasGroup, UiPart) { FIELDS(m_alpha, m_isInteractable, m_takesTouches, m_ignoresParents); }
DESCRIBE(Mask, UiPart) { FIELDS(m_shape, m_radius, m_padding, m_showsPicture); }

}  // namespace torvex
