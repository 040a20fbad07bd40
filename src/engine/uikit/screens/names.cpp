/*
 * Adds names that only the content knows to the lists of screens, popups, overlays and text keys,
 * and describes two small value types. AddNamesOfContent filters the indexed template names by
 * their ending.
 */
#include "engine/uikit/screens/names.h"

#include "engine/object/layers.h"
#include "engine/uikit/localisation/texts.h"

namespace torvex {

DESCRIBE_VALUE(OptionalOverlayNamesClass) { FIELDS(Overlay, State); }
DESCRIBE_VALUE(VantorLayerName) { FIELDS(m_name); }

[[maybe_unused]] static const bool kSoundsAreKnown = SerializableEnum<>::Know(ShapeOf<SoundClipNames>());

namespace {

std::vector<std::string> TemplatesCalled(std::string_view ending) {
    std::vector<std::string> names = Resources::Names("templates");
    // A template stays only if it has the ending and its path contains "/ui/".
    std::erase_if(names, [&](const std::string& name) {
        return !name.ends_with(ending) ||
               Resources::PathOf("templates", name).find("/ui/") == std::string::npos;
    });
    return names;
}

}  // namespace

void AddNamesOfContent() {
    AddMembers(DescribeEnum(ScreenNames()), TemplatesCalled("Screen"));
    AddMembers(DescribeEnum(PopupNames()), TemplatesCalled("Popup"));
    AddMembers(DescribeEnum(OverlayNames()), TemplatesCalled("Overlay"));
    // Without a sheet of keys, the template names added above still count.
    if (Resources::PathOf(TextTable::kFolder, "Keys").empty()) return;
    if (const auto keys = Resources::Load<TextTable>("Keys"))
        AddMembers(DescribeEnum(LocalisationKeys()), keys->texts);
}

int VantorLayerName::LayerIndex() const { return Layers::Find(m_name).value_or(0); }

}  // namespace torvex
