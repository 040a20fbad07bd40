// The attract sequence of the home screen: left alone, the interface goes and a camera pans and zooms round the
// selected car. A touch brings the home screen back.
#pragma once

#include "engine/camera/virtual_camera.h"
#include "engine/engine.h"

namespace torvex {
class CanvasGroup;
}

namespace torvex::game {

class IdleCamera : public EventSubscriber {
    REGISTERED(IdleCamera)
public:
    // Seconds.
    static constexpr float k_timeUntilIdleScreen = 12;
    static constexpr float k_minTransitionTime = 6, k_maxTransitionTime = 8;

    bool IsOn() const { return m_cameraIsOn; }

    void OnUpdate() override;
    void OnDisable() override;

protected:
    void Subscribe() override;

private:
    enum class CameraAnimType : uint8_t { None, Pan, Zoom };

    void CheckTouches();
    bool CanStartCamera() const;
    void SetUp();
    void EndFilm();
    void ResetCamera();
    float DrawPathPosition() const;
    void MoveCamera();

    Ref<VirtualCamera> m_idleVirtualCamera;
    Ref<CameraPath> m_dollyPath;
    Ref<CanvasGroup> m_cover;  // hides the cut to the first shot

    CameraAnimType m_currentAnim = CameraAnimType::None;
    float m_screenTouchTimer = 0, m_shotTimeLeft = 0;  // seconds
    float m_prevPathPosition = -1;
    float m_FOVMin = 0, m_FOVMax = 0;  // degrees, for the selected car
    bool m_carScreenOpen = false, m_cameraIsOn = false, m_reverseDirection = false;
};

}  // namespace torvex::game
