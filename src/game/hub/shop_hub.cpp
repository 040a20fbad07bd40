/*
 * Applies the shop camera's velocity to the car's node each frame, and switches the camera's
 * controls as popups and overlays come and go. Nothing turns until Setup has run with true.
 */
#include "game/hub/shop_hub.h"

namespace torvex::game {

DESCRIBE(ShopHub, HubPlace) { FIELDS(m_shopCamera, m_shopCarNode); }

void ShopHub::OnCreate() {
    HubPlace::OnCreate();
    s_instance = this;
}

void ShopHub::Subscribe() {
    using Event = VantorUIEventCode;
    SubscribeTo(Event::PopupOpened, [this] { m_shopCamera->ControlsEnabled = false; });
    // One popup closing may leave another open, so these events ask for the whole state again.
    for (const Event event : {Event::PopupClosed, Event::OverlayOpened, Event::OverlayClosed})
        SubscribeTo(event, [this] { m_shopCamera->ControlsEnabled = CameraControlsActive(); });
}

bool ShopHub::CameraControlsActive() {
    return !IsAnyPopupOpen() && IsOverlayOpen(OverlayNames::ShopCarsSelectOverlay);
}

void ShopHub::Setup(bool isActive) {
    Show(isActive);
    if (!isActive) return;
    m_shopCamera->Setup();
    m_shopCamera->ControlsEnabled = true;
    m_isSetup = true;
}

// The camera's velocity is in degrees per frame.
void ShopHub::OnUpdate() {
    if (!m_isSetup) return;
    // Multiplied from the left, the turn is about the parent's up axis, however the car itself is
    // tilted.
    m_shopCarNode->SetLocalRotation(AngleAxis(-m_shopCamera->RotationVelocity().x, kUp) *
                                    m_shopCarNode->LocalRotation());
}

}  // namespace torvex::game
