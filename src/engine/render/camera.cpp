#include "engine/render/camera.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/app/window.h"
#include "engine/object/layers.h"
#include "engine/render/gpu.h"

namespace torvex {
namespace {

constexpr Vector2 kSizeWithoutWindow{1280, 720};

// Right-handed, looking along -z, as projections are written down.
Matrix4 FromWorld(const Node& node) {
    Matrix4 flip(1);
    flip[2][2] = -1;
    const Matrix4 place = glm::translate(Matrix4(1), node.Position()) * glm::mat4_cast(node.Rotation());
    return flip * glm::inverse(place);
}

}  // namespace

DESCRIBE(Camera, Component) {
    FIELDS(m_fieldOfView, m_height, m_near, m_far, m_layers, m_order, m_background, m_colour, m_rectangle,
           m_hasEffects);
}

Ref<Camera> Camera::Main() {
    Ref<Camera> first;
    for (const Ref<Camera>& camera : All<Camera>()) {
        if (camera->GetNode()->Tag() == "MainCamera") return camera;
        if (!camera->m_target && (!first || camera->m_order < first->m_order)) first = camera;
    }
    return first;
}

uint32_t Camera::Mask() const {
    if (!m_mask) {
        uint32_t mask = m_layers.empty() ? ~0u : 0;
        for (const std::string& name : m_layers) {
            const auto layer = Layers::Find(name);
            if (layer)
                mask |= 1u << *layer;
            else
                LogError(Path() + ": there is no layer " + name);
        }
        m_mask = mask;
    }
    return *m_mask;
}
void Camera::SetMask(uint32_t mask) { m_mask = mask; }

Vector2 Camera::TargetSize() const {
    if (m_target) return {m_target->Width(), m_target->Height()};
    return Window::IsOpen() ? Vector2(Window::Width(), Window::Height()) : kSizeWithoutWindow;
}
float Camera::Aspect() const {
    const Vector2 size = TargetSize() * Vector2(m_rectangle.z, m_rectangle.w);
    return size.y > 0 ? size.x / size.y : 1;
}

Matrix4 Camera::Projection() const {
    const float aspect = Aspect();
    if (m_height > 0) {
        const float half = m_height / 2;
        return glm::ortho(-half * aspect, half * aspect, -half, half, m_near, m_far);
    }
    return glm::perspective(Radians(m_fieldOfView), aspect, m_near, m_far);
}

Vector3 Camera::ToScreen(const Vector3& worldPoint) const {
    const Vector4 inView = FromWorld(*GetNode()) * Vector4(worldPoint, 1);
    const Vector4 projected = Projection() * inView;
    const Vector2 share = Vector2(projected) / projected.w * 0.5f + 0.5f;
    const Vector2 spot = Vector2(m_rectangle) + share * Vector2(m_rectangle.z, m_rectangle.w);
    return Vector3(spot * TargetSize(), -inView.z);
}

Ray Camera::ToRay(const Vector2& pixel) const {
    const Vector2 share =
        (pixel / TargetSize() - Vector2(m_rectangle)) / Vector2(m_rectangle.z, m_rectangle.w);
    const Matrix4 toWorld = glm::inverse(Projection() * FromWorld(*GetNode()));
    const auto at = [&](float depth) {
        const Vector4 point = toWorld * Vector4(share * 2.0f - 1.0f, depth, 1);
        return Vector3(point) / point.w;
    };
    const Vector3 near = at(-1);
    return {near, Normalised(at(0) - near)};
}

void Camera::OnEnable() { gpu::Show(*this); }
void Camera::OnDisable() { gpu::Hide(*this); }

}  // namespace torvex
