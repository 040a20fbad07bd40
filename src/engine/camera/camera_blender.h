// Moves the real camera on its node to the virtual camera of highest priority, and blends when that changes.
#pragma once

#include "engine/camera/virtual_camera.h"

namespace torvex {

class CameraBlender : public Component {
    REGISTERED(CameraBlender)
public:
    static bool IsBlending();  // any of them
    const Ref<VirtualCamera>& Live() const { return m_live; }

    void OnEnable() override;
    void OnDisable() override;

private:
    static void UpdateAll();
    void Update();
    void Begin(const Ref<VirtualCamera>& live, const CameraView& view);
    CameraView Blended(CameraView view) const;  // with what is left of the last blend

    Ref<VirtualCamera> m_live;
    bool m_hasView = false;
    CameraView m_shown;  // without shakes
    // How the old view looked from the new one when that took over. It shrinks to nothing, so that the picture leaves
    // a moving view as smoothly as a standing one.
    CameraView m_gap;
    float m_blend = 0, m_blendLeft = 0;  // seconds
};

}  // namespace torvex
