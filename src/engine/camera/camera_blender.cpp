#include "engine/camera/camera_blender.h"

#include "core/easing.h"
#include "engine/app/app.h"
#include "engine/app/clock.h"
#include "engine/render/camera.h"

namespace torvex {
namespace {

std::vector<CameraBlender*> g_active;  // in the order in which they were switched on

}  // namespace

DESCRIBE(CameraBlender, Component) {}

void CameraBlender::OnEnable() {
    [[maybe_unused]] static const bool isListening = (App::On(FrameStep::VirtualCameras, 0, UpdateAll), true);
    g_active.push_back(this);
    m_hasView = false;
}
void CameraBlender::OnDisable() { std::erase(g_active, this); }

void CameraBlender::UpdateAll() {
    for (CameraBlender* blender : g_active) Guard(blender, "a virtual camera", [&] { blender->Update(); });
}

bool CameraBlender::IsBlending() {
    return std::ranges::any_of(g_active, [](const auto* blender) { return blender->m_blendLeft > 0; });
}

void CameraBlender::Update() {
    const Ref<VirtualCamera> live = VirtualCamera::Best();
    if (!live) return;  // the picture stays as it is
    CameraView view = live->Update();
    if (live != m_live) Begin(live, view);
    view = Blended(view);
    m_blendLeft = std::max(m_blendLeft - Clock::Step(), 0.0f);
    m_shown = view;
    m_hasView = true;
    GetNode()->SetWorldPose(view.pose * live->Shake());
    if (const Ref<Camera> camera = Find<Camera>()) camera->m_fieldOfView = view.fieldOfView;
}

CameraView CameraBlender::Blended(CameraView view) const {
    if (m_blendLeft <= 0) return view;
    const float left = EasingFunctions::SineEaseInOut(m_blendLeft / m_blend);
    const Pose& gap = m_gap.pose;
    view.pose = view.pose * Pose{gap.position * left, glm::slerp(Quaternion(1, 0, 0, 0), gap.rotation, left)};
    view.fieldOfView += m_gap.fieldOfView * left;
    return view;
}

// The old view moves on in this frame, too: measured to where it stood in the last one, the gap would hold a step of
// the car, and the picture would jolt. Nobody wants to be whirled round: a view to the other side is cut to.
void CameraBlender::Begin(const Ref<VirtualCamera>& live, const CameraView& view) {
    if (m_live && m_hasView) m_shown = Blended(m_live->Update());
    m_live = live;
    const bool isTurning = Dot(m_shown.pose.rotation * kForward, view.pose.rotation * kForward) < 0;
    m_blend = m_blendLeft = m_hasView && !isTurning ? live->m_blendIn : 0;
    m_gap.pose = {view.pose.ToLocal(m_shown.pose.position),
                  glm::conjugate(view.pose.rotation) * m_shown.pose.rotation};
    m_gap.fieldOfView = m_shown.fieldOfView - view.fieldOfView;
}

}  // namespace torvex
