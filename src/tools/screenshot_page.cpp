// A developer page that photographs the game without the panel.
#include "engine/devgui/debug_panel.h"
#include "engine/devgui/pages.h"
#include "engine/object/deferred_action.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

std::string g_last;

void TakeWithoutPanel() {
    constexpr float kUntilClosed = 0.6f;  // seconds
    DebugPanel::Close();
    // Real time, so that the wait doesn't depend on the speed of the game's clock. The panel needs
    // it to move out of the picture.
    DeferredAction::InvokeAfterRealTime(kUntilClosed, [] {
        const Ref<Node> panel = DebugPanel::Instance()->GetNode();
        panel->SetActive(false);
        g_last = VantorCore::CreateNumberedFilenameInPhotoStorage("Photo.png");
        // The panel stays off until the picture has been dealt with. Its node may be gone by then,
        // hence the test.
        VantorCore::SaveScreenshotToPhotoAlbum("Photo.png", 0, [panel] {
            if (panel) panel->SetActive(true);
        });
    });
}

void RenderDebugPanel() {
    Gui::Label("Twice as large as the window, in " + VantorCore::GetPictureStorageDirectory());
    if (Gui::Button("Take a screenshot")) TakeWithoutPanel();
    if (!g_last.empty()) Gui::Label("The last one: " + g_last);
}

// Initialised when the program starts, which registers the page; the value itself isn't read.
[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("Screenshots", RenderDebugPanel);

}  // namespace
}  // namespace torvex::game
