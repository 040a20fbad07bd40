#include "ui/race/rear_view_mirror.h"

#include "engine/uikit/canvas.h"
#include "game/cars/car_controller.h"
#include "game/race/race_controller.h"

namespace torvex::game {

DESCRIBE(RearViewMirror, Component) { FIELDS(m_picture); }

void RearViewMirror::OnEnable() {
    if (!m_picture) return;
    // The frame may not have been laid out yet; a picture needs at least a pixel.
    const Vector2 size =
        glm::max(m_picture->Place()->Extent() * m_picture->GetCanvas()->PixelsPerUnit(), 1.0f);
    m_camera = Node::Make("Rear-view mirror")->Add<Camera>();
    m_camera->m_order = -1;
    m_camera->m_fieldOfView = 22;
    m_camera->m_target = Make<RenderTexture>(ToInt32(size.x), ToInt32(size.y));
    m_picture->SetTexture(m_camera->m_target);
    m_picture->m_uv = {1, 0, 0, 1};  // as a mirror shows it
}

void RearViewMirror::OnDisable() {
    if (m_camera) Destroy(m_camera->GetNode());
    m_camera = nullptr;
}

void RearViewMirror::OnLateUpdate() {
    const Ref<RaceController>& race = RaceController::Get();
    if (!m_camera || !race || !race->PlayerCar) return;
    const Node& car = *race->PlayerCar->GetNode();
    m_camera->GetNode()->SetWorldPose(
        {car.Position() + car.Up() * 1.3f - car.Forward() * 1.8f, LookRotation(-car.Forward())});
}

}  // namespace torvex::game
