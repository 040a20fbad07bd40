// A shot of a race's films: virtual cameras, and at times the cars, that a timeline moves once.
#pragma once

#include "engine/animation/animator.h"
#include "engine/camera/virtual_camera.h"
#include "game/data/ghosts/ghost.h"

namespace torvex::game {

struct RaceCameraShot {
    REGISTERED_VALUE(RaceCameraShot)
    // What it is aimed at on the start line. A ghost starts beside the player, and shots move with it.
    NESTED_ENUM(StartlineTargetMode, int32_t, Player, Ghost, Leftmost, Rightmost, Smash)

    RaceCameraShot() = default;
    explicit RaceCameraShot(const Ref<Animator>& timelinePlayer);  // of a track's own

    Ref<Node> m_object;  // active while the shot plays
    Ref<Animator> m_timelinePlayer;
    Ref<VirtualCamera> m_virtualCamera;  // rolls with a tilted phone
    float m_duration = 2;                // seconds, for a shot without a timeline
    StartlineTargetMode m_targetMode = StartlineTargetMode::Player;
    // A car with a target stands where that does. Its wheel node's yaw steers, its y scale is the speed in mph.
    Ref<Node> m_targetPlayerCar, m_targetOpponentCar, m_wheelPlayerCar, m_wheelOpponentCar;

    void Play() const;
    void Stop() const;
    float Duration() const;  // a timeline tells its length once it has been played
};

// Beside a track's own timeline: how it drives the cars.
class RaceCameraShotOverride : public Component {
    REGISTERED(RaceCameraShotOverride)
public:
    Ref<Node> m_targetPlayerCar, m_targetOpponentCar, m_wheelPlayerCar, m_wheelOpponentCar;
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
