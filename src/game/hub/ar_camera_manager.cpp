/*
 * Finds where a screen pixel meets a level square floor centred on this node, once the scan time
 * has passed.
 */
#include "game/hub/ar_camera_manager.h"

namespace torvex::game {

DESCRIBE(ArCameraManager, Component) { FIELDS(m_camera, m_planeSize, m_scanSeconds); }

std::optional<Vector3> ArCameraManager::HitTest(const Vector2& pixel) const {
    if (!m_camera || !HasPlane()) return std::nullopt;
    const Ray ray = m_camera->ToRay(pixel);
    // A level or rising ray can't come down to the floor, and a level one would divide by zero
    // below.
    if (ray.direction.y >= 0) return std::nullopt;
    const Vector3 centre = GetNode()->Position();
    const Vector3 hit = ray.from + ray.direction * ((centre.y - ray.from.y) / ray.direction.y);
    if (std::max(std::abs(hit.x - centre.x), std::abs(hit.z - centre.z)) > m_planeSize / 2)
        return std::nullopt;
    return hit;
}

}  // namespace torvex::game
