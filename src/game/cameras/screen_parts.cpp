/*
 * Shows a camera's texture through a raw image on an overlay canvas, made when first needed and
 * destroyed once the camera no longer draws or is covered, and switches on the mesh renderers
 * below a depth proxy at its start.
 */
#include "game/cameras/screen_parts.h"

#include "engine/render/camera.h"
#include "engine/render/mesh.h"
#include "engine/uikit/ui_builder.h"

namespace torvex::game {
namespace {

constexpr int kBehindAllCanvases = -10000;

Ref<RawImage> MakeScreen() {
    const Ref<Node> node = Node::Make("Screen");
    AddOverlayCanvas(node, Canvas::kReference, kBehindAllCanvases, false);
    return AddUiChild(node, "Picture")->GetNode()->Add<RawImage>();
}

}  // namespace

DESCRIBE(CameraBlitToScreen, Component) {}
DESCRIBE(DepthProxyController, Component) {}
DESCRIBE(BlurredPlane, Component) {}

void CameraBlitToScreen::OnLateUpdate() {
    const Ref<Camera> camera = Find<Camera>();
    if (!renderTexture || !camera || !camera->IsActiveAndEnabled() || camera->m_isCovered) return OnDisable();
    if (!m_screen) m_screen = MakeScreen();
    m_screen->SetTexture(renderTexture);
}

void CameraBlitToScreen::OnDisable() {
    // The picture is a child of the canvas node, so destroying its parent takes both away.
    if (m_screen) Destroy(std::exchange(m_screen, nullptr)->GetNode()->Parent());
}

void DepthProxyController::OnStart() {
    for (const Ref<MeshRenderer>& renderer : GetNode()->FindAllInChildren<MeshRenderer>(Inactive::Too))
        renderer->SetEnabled(true);
}

}  // namespace torvex::game
