// A car whose drive is recorded, or that replays one.
#pragma once

#include "engine/engine.h"
#include "game/data/ghosts/ghost_config.h"

namespace torvex::game {

class CarController;
class GhostPlayer;
class GhostRecorder;

struct CarGhost {
    bool IsRecordingGhost = false, IsReplayingRealGhost = false, IsReplayingFakeAIGhost = false;
    std::optional<game::GhostConfig> m_ghost_config;
    Ref<GhostRecorder> m_ghost_recorder;
    Ref<GhostPlayer> m_ghost_player;
    std::optional<GhostSample> m_currentGhostPlaySample;
    bool m_isLastGhostSample = false;
    Vector3 m_last_update_position{0};
    const std::optional<game::GhostConfig>& GhostConfig() const { return m_ghost_config; }
    void SetGhostConfig(const game::GhostConfig& config);  // another drive for a car that replays
    Shared<Ghost> RecordedGhost() const;  // none before the finish, or when the car was put back on the way
    bool IsReplayingGhost() const { return IsReplayingRealGhost || IsReplayingFakeAIGhost; }

    // ---- the start: metres to the right of the player's car
    float m_ghost_start_offset = 0;
    bool m_set_ghost_start_offset = false;
    float GhostStartOffset() const { return m_ghost_start_offset; }
    bool GhostStartOffsetIsSet() const { return m_set_ghost_start_offset; }

    // ---- how much of it is seen
    enum class HideGhostTransition : uint8_t { None, Hide, Show };
    bool HideGhost = false;  // the player doesn't want to see ghosts while he races; written by the race
    bool m_isForceShowingGhost = true;
    HideGhostTransition m_hideGhostTransition = HideGhostTransition::None;
    bool HideGhostVisualsActive() const { return HideGhost && IsReplayingGhost(); }
    void ChangeGhostLight(bool lightsEnabled);
};

void InitGhost(CarController& car, const GhostConfig& config);
void StartGhost(CarController& car);
void StopGhost(CarController& car);
// ---- in each frame
void UpdateGhostSamples(CarController& car);
void UpdateGhostLook(CarController& car);

}  // namespace torvex::game
