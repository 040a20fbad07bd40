#include "engine/uikit/screens/names.h"

namespace torvex {

DESCRIBE_VALUE(OptionalOverlayNamesClass) { FIELDS(Overlay, State); }

}  // namespace torvex
