// A shot of a race's films: a virtual camera that an animator moves once.
#pragma once

#include "engine/animation/animator.h"
#include "engine/camera/virtual_camera.h"

namespace torvex::game {

struct RaceCameraShot {
    REGISTERED_VALUE(RaceCameraShot)
    Ref<Node> m_object;  // active while the shot plays
    Ref<Animator> m_timelinePlayer;
    float m_duration = 2;  // seconds, for a shot without a timeline

    void Play() const;
    void Stop() const;
    float Duration() const;
};

// Shots of which a film takes any one.
struct RaceCameraShotGroup {
    REGISTERED_VALUE(RaceCameraShotGroup)
    std::string m_name = "Default";
    std::vector<RaceCameraShot> m_shots;

    void AddOneTo(std::vector<RaceCameraShot>& film) const;  // nothing when the group is empty
    void Stop() const;
};

}  // namespace torvex::game
