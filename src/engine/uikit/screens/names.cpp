#include "engine/uikit/screens/names.h"

#include "engine/object/layers.h"

namespace torvex {

DESCRIBE_VALUE(OptionalOverlayNamesClass) { FIELDS(Overlay, State); }
DESCRIBE_VALUE(VantorLayerName) { FIELDS(m_name); }

[[maybe_unused]] static const bool kSoundsAreKnown = SerializableEnum<>::Know(ShapeOf<SoundClipNames>());

int VantorLayerName::LayerIndex() const { return Layers::Find(m_name).value_or(0); }

}  // namespace torvex
