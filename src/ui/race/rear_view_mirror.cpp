#include "ui/race/rear_view_mirror.h"

#include "game/cameras/rear_view_mirror_size.h"
#include "game/cars/car_controller.h"
#include "game/race/race_controller.h"

namespace torvex::game {

DESCRIBE(RearViewMirror, Component) { FIELDS(m_image); }

void RearViewMirror::OnEnable() {
    if (!m_image) return;
    m_camera = Node::Make("Rear-view mirror")->Add<Camera>();
    m_camera->m_order = -1;
    m_camera->m_fieldOfView = 22;
    m_size = {};
    FitPicture();
    m_image->m_uv = {1, 0, 0, 1};  // as a mirror shows it
}

void RearViewMirror::FitPicture() {
    const std::pair size(RearViewMirrorSize::Width, RearViewMirrorSize::Height);
    if (std::exchange(m_size, size) == size) return;
    m_camera->m_target = Make<RenderTexture>(size.first, size.second);
    m_image->SetTexture(m_camera->m_target);
}

void RearViewMirror::OnDisable() {
    if (m_camera) Destroy(m_camera->GetNode());
    m_camera = nullptr;
}

void RearViewMirror::OnLateUpdate() {
    const Ref<RaceController>& race = RaceController::Get();
    if (!m_camera || !race || !race->PlayerCar) return;
    FitPicture();
    const Node& car = *race->PlayerCar->GetNode();
    m_camera->GetNode()->SetWorldPose(
        {car.Position() + car.Up() * 1.3f - car.Forward() * 1.8f, LookRotation(-car.Forward())});
}

}  // namespace torvex::game
