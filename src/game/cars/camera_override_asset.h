// How one car wants to be filmed. Only values whose flag is set count.
#pragma once

#include "engine/resource/resources.h"

namespace torvex::game {

class CameraOverrideAsset : public DataAsset {
    REGISTERED(CameraOverrideAsset)
public:
    // ---- of the view
    bool m_body_follow_offset_active = false;
    Vector3 m_body_follow_offset{0};
    bool m_body_x_damping_active = false, m_body_y_damping_active = false, m_body_z_damping_active = false;
    float m_body_x_damping = 0, m_body_y_damping = 0, m_body_z_damping = 0;
    bool m_body_pitch_damping_active = false, m_body_yaw_damping_active = false;
    float m_body_pitch_damping = 0, m_body_yaw_damping = 0;
    bool m_aim_tracked_object_offset_active = false;
    Vector3 m_aim_tracked_object_offset{0};

    // ---- of the rig's spring
    bool m_spring_stiffness_horizontal_active = false, m_spring_stiffness_vertical_active = false;
    float m_spring_stiffness_horizontal = 750, m_spring_stiffness_vertical = 500;
    bool m_vertical_offset_factor_active = false, m_aim_spring_active = false;
    float m_vertical_offset_factor = 0.4f, m_aim_spring = 0;
};

}  // namespace torvex::game
