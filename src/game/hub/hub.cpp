#include "game/hub/hub.h"

#include "game/cameras/shop_camera.h"
#include "game/cars/car_controller.h"
#include "game/scenery/realtime_reflection.h"

namespace torvex::game {

DESCRIBE(Hub, Component) { FIELDS(m_carNodesParent, m_pvgCarNode, m_defaultCamera, m_reflection); }
DESCRIBE(ShopHub, Component) { FIELDS(m_camera, m_carNode, m_reflection); }

void Hub::OnCreate() {
    g_instance = this;
    if (m_reflection) m_reflection->SetResolution(DeviceQuality::FrontendRealtimeReflectionResolution());
    SetDefaultCamera();
}

const Hub::HeroCarData* Hub::GetHeroCarForUserCarGUID(const Guid& userCarID) const {
    for (const HeroCarData& car : m_heroCars)
        if (car.m_userCarID == userCarID && car.m_carController) return &car;
    return nullptr;
}

void Hub::SetCurrentCamera(const Ref<VirtualCamera>& camera) {
    if (m_currentCamera && m_currentCamera != camera) m_currentCamera->GetNode()->SetActive(false);
    m_currentCamera = camera;
    if (camera) camera->GetNode()->SetActive(true);
}

void Hub::SetupForScreenShotCapture(bool isActive) {
    if (m_carNodesParent) m_carNodesParent->SetActive(false);
    GetNode()->SetActive(isActive);
}

void Hub::ReenableAfterScreenCapture() {
    if (m_carNodesParent) m_carNodesParent->SetActive(true);
    GetNode()->SetActive(true);
}

void ShopHub::OnStart() {
    if (m_reflection) m_reflection->SetResolution(DeviceQuality::ShopRealtimeReflectionResolution());
    m_camera->Setup();
}

void ShopHub::OnUpdate() {
    m_carNode->SetLocalRotation(AngleAxis(-m_camera->RotationVelocity().x, kUp) * m_carNode->LocalRotation());
}

}  // namespace torvex::game
