// Looks over the player's car from behind.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class ChaseCamera : public Component {
    REGISTERED(ChaseCamera)
public:
    void OnLateUpdate() override;

    void LookBack(bool isLookingBack) { m_isLookingBack = isLookingBack; }
    void OnCameraChangeButton() { ++m_view; }  // the next view

private:
    bool m_isLookingBack = false;
    size_t m_view = 0;
    bool m_isFollowing = false;
    Vector3 m_direction{0, 0, 1};  // from the camera to the car, level
    float m_speed = 0;             // m/s, as the picture shows it
    float m_height = 0;            // of the car, without the road's small bumps
};

}  // namespace torvex::game
