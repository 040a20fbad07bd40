/*
 * Names the camera overrides to the engine's data description, each value beside its flag. The
 * number alone can't tell whether it counts: the spring stiffness is 750 by default, yet its flag
 * is off.
 */
#include "game/cars/camera_override_asset.h"

namespace torvex::game {

DESCRIBE(CameraOverrideAsset, DataAsset) {
    FIELDS(m_body_follow_offset_active, m_body_follow_offset, m_body_x_damping_active, m_body_x_damping,
           m_body_y_damping_active, m_body_y_damping, m_body_z_damping_active, m_body_z_damping,
           m_body_pitch_damping_active, m_body_pitch_damping, m_body_yaw_damping_active, m_body_yaw_damping,
           m_aim_tracked_object_offset_active, m_aim_tracked_object_offset);
    FIELDS(m_spring_stiffness_horizontal_active, m_spring_stiffness_horizontal,
           m_spring_stiffness_vertical_active, m_spring_stiffness_vertical, m_vertical_offset_factor_active,
           m_vertical_offset_factor, m_aim_spring_active, m_aim_spring);
}

}  // namespace torvex::game
