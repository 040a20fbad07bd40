/*
 * Keeps a notice on the screen while the clock is shifted, or when it is asked for, and gives the
 * clock a debug page. Each update of the overlay compares the offset with zero and creates or
 * destroys the notice to match; the notice then refreshes its own text.
 */
#include "engine/devgui/debug_overlay.h"

#include "engine/app/time_utils.h"
#include "engine/devgui/debug_panel.h"
#include "engine/devgui/debuggable_class.h"
#include "engine/uikit/ui_builder.h"

namespace torvex {
namespace {

// Initialising this constant is what lists the page; its value isn't read here.
const bool kCanShiftTheClock =
    MarkDebuggable<TimeUtils>(DebugPanelFlags::StaticOnly, [](DebugMembers<TimeUtils>& members) {
        members.Field("Offset", &TimeUtils::Offset, {DebugEdit{}});
        members.Property("UtcNow", &TimeUtils::UtcNow, {DebugView{}});
    });

}  // namespace

DESCRIBE(DebugOverlay, Component) {
    ATTRIBUTE(PersistSubPath, "Debug Panel");
    FIELDS(AlwaysDisplayTimeOffset);
}
DESCRIBE(DebugTimeOffset, Component) {}

void DebugOverlay::UpdateTimeOffset() {
    const bool isShown = TimeUtils::Offset != Duration() || AlwaysDisplayTimeOffset;
    if (isShown && !TimeOffset) {
        const Ref<Node> node = AddUiChild(GetNode(), "Time Offset")->GetNode();
        // One above the order of the canvas with the panel's open button, so that the two don't
        // tie.
        AddOverlayCanvas(node, DebugPanel::ReferenceResolution, DebugPanel::kSortingOrder + 1, false);
        TimeOffset = node->Add<DebugTimeOffset>();
    } else if (!isShown && TimeOffset) {
        // The member is emptied as its node goes, so a later offset builds a new notice.
        torvex::Destroy(std::exchange(TimeOffset, nullptr)->GetNode());
    }
}

void DebugTimeOffset::OnCreate() {
    AddVerticalGroup(GetNode(), Alignment::LowerCentre);
    const TextLook look{.size = TextSize, .colour = TextColour, .alignment = Alignment::MiddleCentre};
    Offset = AddText(AddUiChild(GetNode(), "Offset")->GetNode(), "", look);
    Time = AddText(AddUiChild(GetNode(), "Time")->GetNode(), "", look);
    AddTextShadows(GetNode());
}

void DebugTimeOffset::OnUpdate() {
    Offset->SetText(Format("Offset: {0}", Format(TimeUtils::Offset)));
    Time->SetText(Format("Time: {0:u}", TimeUtils::Now()));
}

}  // namespace torvex
