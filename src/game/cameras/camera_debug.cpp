// A developer page that switches the scene's cameras on and off.
#include "engine/devgui/pages.h"
#include "engine/render/camera.h"

namespace torvex::game {
namespace {

struct CameraDebug {
    static void DebugPanelRender() {
        for (const Ref<Camera>& camera : All<Camera>(Inactive::Too))
            if (Gui::Button((camera->IsEnabled() ? "Disable " : "Enable ") + camera->GetNode()->Name()))
                camera->SetEnabled(!camera->IsEnabled());
    }
};
const bool kHasPage = DeveloperPanel::AddPage("Cameras", CameraDebug::DebugPanelRender);

}  // namespace
}  // namespace torvex::game
