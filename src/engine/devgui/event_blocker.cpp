#include "engine/devgui/event_blocker.h"

#include "engine/app/display.h"
#include "engine/devgui/debug_panel.h"
#include "engine/uikit/image.h"
#include "engine/uikit/ui_builder.h"

namespace torvex {

DESCRIBE(EventBlocker, Component) {
    FIELDS(DebugRegions);
    DEVELOPER_PAGE("Event Blocker");
}
DESCRIBE(EventBlocker::Region, Component) {}

Ref<EventBlocker> EventBlocker::Create(const Ref<Node>& parent) {
    const Ref<Node> node = AddUiChild(parent, "Event Blocker")->GetNode();
    AddOverlayCanvas(node, Vector2(0), DebugPanel::kSortingOrder - 1);
    return node->Add<EventBlocker>();
}

bool EventBlocker::Blocked(const Vector2& position) {
    for (const Ref<EventBlocker>& blocker : Blockers)
        for (const Ref<Region>& region : blocker->Regions)
            if (region->Contains(position)) return true;
    return false;
}

Ref<EventBlocker::Region> EventBlocker::AddRegion() {
    const Ref<Node> node = AddUiChild(GetNode(), "Region", Vector2(0), Vector2(0))->GetNode();
    const Ref<Image> image = node->Add<Image>();
    image->SetTint(GetColour());
    image->SetRaycastTarget(true);
    return Regions.emplace_back(node->Add<Region>());
}

void EventBlocker::RemoveRegion(const Ref<Region>& region) {
    if (!region) return;
    const Ref<Node> node = region->GetNode();
    std::erase(Regions, Ref(region));
    DestroyNow(node);
}

void EventBlocker::OnUpdate() {
    if (std::exchange(PreviousDebug, DebugRegions) == DebugRegions) return;
    for (const Ref<Region>& region : Regions) region->Find<Image>()->SetTint(GetColour());
}

void EventBlocker::OnDeveloperPage() { GuiThings::Toggle(DebugRegions, "Show the blocked regions"); }

Colour EventBlocker::GetColour() const { return DebugRegions ? Colour{1, 0, 1, 1} : Colour::kClear; }

// The topmost row of pixels is the screen's height less one.
void EventBlocker::Region::SetPosition(const Box& rect) {
    const float top = Display::Size().y - 1;
    ScreenRect = {{rect.low.x, top - rect.high.y}, {rect.high.x, top - rect.low.y}};
    const Ref<Rectangle> rectangle = Find<Rectangle>();
    rectangle->position = ScreenRect.low;
    rectangle->size = ScreenRect.Size();
}

}  // namespace torvex
