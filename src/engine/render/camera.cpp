/*
 * Keeps the enabled cameras in one list, draws them at the frame's drawing step and converts
 * between world, view and pixels. Enabling a camera puts it into g_cameras and disabling takes it
 * out; the main camera and the drawing order both come from that list. Each draw tells the
 * listeners and the node's components, hands the camera to the GPU layer, then tells them again.
 */
#include "engine/render/camera.h"

#include <glm/gtc/matrix_transform.hpp>
#include <list>

#include "engine/app/app.h"
#include "engine/app/window.h"
#include "engine/object/layers.h"
#include "engine/render/gpu.h"

namespace torvex {
namespace {

constexpr Vector2 kSizeWithoutWindow{1280, 720};

struct Listening {
    Ref<Component> owner;
    Camera::Listener beforeDraw, afterDraw;
};
std::list<Listening> g_listeners;  // they may come and go while they are told
std::vector<Ref<Camera>> g_cameras;

void NotifyListeners(Camera::Listener Listening::*callback, Camera& camera) {
    for (const Listening& listener : g_listeners)
        if (listener.owner && listener.*callback)
            Guard(listener.owner.Get(), "a camera's callback", [&] { (listener.*callback)(camera); });
}

// Walks by index and reads the size anew each turn, since a callback may add a component to the
// node and so invalidate iterators.
void NotifyNeighbours(const Camera& camera, Component::Hook hook, void (Component::*callback)()) {
    const std::vector<Component*>& components = camera.GetNode()->Components();
    for (size_t i = 0; i < components.size(); ++i)
        if (Component* component = components[i]; component->Takes(hook) && component->IsActiveAndEnabled())
            Guard(component, "a camera's callback", [&] { (component->*callback)(); });
}

}  // namespace

DESCRIBE(Camera, Component) {
    FIELDS(m_fieldOfView, m_height, m_near, m_far, m_layers, m_order, m_background, m_colour, m_viewport,
           m_hasEffects, m_hasShadows, m_replacement, m_seesOnlyCanvases);
}

// A tagged camera wins at once, even with a target. Otherwise the lowest order without a target
// wins, and among equals the earliest in the list: orders 2, 0, 0 give the second. Null when none
// fits.
Ref<Camera> Camera::Main() {
    Ref<Camera> first;
    for (const Ref<Camera>& camera : g_cameras) {
        if (camera->GetNode()->Tag() == "MainCamera") return camera;
        if (!camera->m_target && (!first || camera->m_order < first->m_order)) first = camera;
    }
    return first;
}

// Worked out from the names on the first call and then kept, so later changes to m_layers don't
// count.
uint32_t Camera::Mask() const {
    if (!m_mask) {
        // Without names it starts from all bits and loses the two layers below. With names it
        // starts from 0, so naming one of those two still shows it.
        uint32_t mask = m_layers.empty() ? ~0u : 0;
        for (const char* name : {"RenderToDepthProxy", "PostEffects"})
            if (const auto layer = Layers::Find(name)) mask &= ~(1u << *layer);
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
    const Vector2 size = TargetSize() * Vector2(m_viewport.z, m_viewport.w);
    return size.y > 0 ? size.x / size.y : 1;
}

Matrix4 Camera::Projection() const {
    if (m_projection) return *m_projection;
    const float aspect = Aspect();
    if (m_height > 0) {
        const float half = m_height / 2;
        return glm::ortho(-half * aspect, half * aspect, -half, half, m_near, m_far);
    }
    return glm::perspective(Radians(m_fieldOfView), aspect, m_near, m_far);
}

Matrix4 Camera::WorldToCamera() const {
    if (m_worldToCamera) return *m_worldToCamera;
    const Node& node = *GetNode();
    // The node's scale is left out, so it can't distort the view. Mirroring z turns the node's
    // forward +z into the -z that the projection looks along: 5 m ahead becomes z = -5.
    const Matrix4 place = glm::translate(Matrix4(1), node.Position()) * glm::mat4_cast(node.Rotation());
    return glm::scale(Matrix4(1), {1, 1, -1}) * glm::inverse(place);
}

// Behind the camera the depth is negative and a perspective spot comes out mirrored, so check z
// before using x and y.
Vector3 Camera::ToScreen(const Vector3& worldPoint) const {
    const Vector4 inView = WorldToCamera() * Vector4(worldPoint, 1);
    const Vector4 projected = Projection() * inView;
    const Vector2 share = Vector2(projected) / projected.w * 0.5f + 0.5f;
    const Vector2 spot = Vector2(m_viewport) + share * Vector2(m_viewport.z, m_viewport.w);
    return Vector3(spot * TargetSize(), -inView.z);
}

// Undoes ToScreen: pixel (640, 360) of a full 1280 by 720 view is share 0.5, thus 0 in clip space.
// The ray starts on the near plane, not at the node.
Ray Camera::ToRay(const Vector2& pixel) const {
    const Vector2 share = (pixel / TargetSize() - Vector2(m_viewport)) / Vector2(m_viewport.z, m_viewport.w);
    const Matrix4 toWorld = glm::inverse(Projection() * WorldToCamera());
    const auto at = [&](float depth) {
        const Vector4 point = toWorld * Vector4(share * 2.0f - 1.0f, depth, 1);
        return Vector3(point) / point.w;
    };
    const Vector3 near = at(-1);
    return {near, Normalised(at(0) - near)};
}

// ---------------------------------------------------------------- drawing

void Camera::OnEnable() {
    // A static's initialiser runs once, so all cameras share a single DrawAll.
    [[maybe_unused]] static const bool isListening = (App::On(FrameStep::Drawing, -1, DrawAll), true);
    if (!m_seesOnlyCanvases) g_cameras.emplace_back(this);
}
void Camera::OnDisable() {
    std::erase(g_cameras, Ref(this));
    m_gpu = nullptr;
}

// Pictures in textures come first: the window may show them.
void Camera::DrawAll() {
    // Dead entries go here, before any camera draws: erasing one inside NotifyListeners would
    // break its loop.
    g_listeners.remove_if([](const Listening& listener) { return !listener.owner; });
    if (!gpu::IsFrameDue()) return;
    for (const Ref<Camera>& camera : InOrder())
        if (camera && camera->m_target && camera->IsActiveAndEnabled() && !camera->m_isCovered)
            camera->Draw();
    // Gathered after the textures are drawn, so that what their callbacks enabled, covered or
    // reordered counts.
    const std::vector<Ref<Camera>>& cameras = OfWindow();
    if (!gpu::IsSceneDue(cameras)) return;
    for (const Ref<Camera>& camera : cameras)
        if (camera && camera->IsActiveAndEnabled()) camera->Draw();
}

const std::vector<Ref<Camera>>& Camera::InOrder() {
    static std::vector<Ref<Camera>> cameras;
    cameras = g_cameras;
    // False sorts before true: a camera with a target and order 5 comes before one of the window
    // with order -1. Equals keep their order in the list.
    const auto rank = [](const Ref<Camera>& camera) { return std::pair(!camera->m_target, camera->m_order); };
    if (cameras.size() > 1)
        std::stable_sort(cameras.begin(), cameras.end(),
                         [&](const auto& a, const auto& b) { return rank(a) < rank(b); });
    return cameras;
}

const std::vector<Ref<Camera>>& Camera::OfWindow() {
    static std::vector<Ref<Camera>> cameras;
    cameras = InOrder();
    std::erase_if(cameras, [](const Ref<Camera>& camera) {
        return !camera || !camera->IsActiveAndEnabled() || camera->m_isCovered || camera->m_target;
    });
    return cameras;
}

Shared<RenderTexture> Camera::LastOfWindow() { return gpu::LastScene(); }
void Camera::KeepNextOfWindow() { gpu::KeepNextScene(); }

bool Camera::DrawWindowInto(const Shared<RenderTexture>& target) {
    // A copy, because a callback during Draw may lead to OfWindow again, which refills its static
    // vector.
    const std::vector<Ref<Camera>> cameras = OfWindow();
    for (const Ref<Camera>& camera : cameras) {
        if (!camera) continue;
        camera->m_target = target;
        camera->Draw();
        camera->m_target = nullptr;
    }
    return !cameras.empty();
}

void Camera::DrawOnce() {
    if (m_target)
        Draw();
    else
        LogError(Path() + ": a camera that draws once needs a target");
}

void Camera::Draw() {
    NotifyListeners(&Listening::beforeDraw, *this);
    NotifyNeighbours(*this, kBeforeCull, &Component::OnBeforeCull);
    NotifyNeighbours(*this, kBeforeDraw, &Component::OnBeforeDraw);
    gpu::Draw(*this);
    NotifyNeighbours(*this, kAfterDraw, &Component::OnAfterDraw);
    NotifyListeners(&Listening::afterDraw, *this);
}

void Camera::Listen(const Ref<Component>& owner, Listener beforeDraw, Listener afterDraw) {
    g_listeners.push_back({owner, std::move(beforeDraw), std::move(afterDraw)});
}
// Only blanks the owner, so it may be called from within a callback; DrawAll drops the entry
// later.
void Camera::StopListening(const Component& owner) {
    for (Listening& listener : g_listeners)
        if (listener.owner.Get() == &owner) listener.owner = nullptr;
}

}  // namespace torvex
