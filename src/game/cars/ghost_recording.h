// Where a car hands in its drive, and where a ghost's car asks for one. No samples are kept yet: the recorder makes no
// ghost, and the player has nothing to show.
#pragma once

#include "engine/engine.h"
#include "game/cars/car_wheel.h"
#include "game/cars/ghost_config.h"

namespace torvex::game {

class GhostRecorder : public Component {
    REGISTERED(GhostRecorder)
public:
    using WheelTorques = std::array<float, CarWheel::Count>;

    virtual void Setup(int /*laps*/) {}
    virtual void StartRecording(const GhostSample&) {}
    virtual void TakeSample(const GhostSample&, const WheelTorques&) {}  // in each frame; it picks among them
    virtual void ProcessLap(bool /*isLast*/) {}
    virtual void StopRecording() {}  // the drive is spoilt
    virtual Shared<Ghost> CreateGhost() { return nullptr; }
};

class GhostPlayer : public Component {
    REGISTERED(GhostPlayer)
public:
    void SetGhost(Shared<Ghost> ghost) { m_ghost = std::move(ghost); }
    void StartPlaying();
    void StopPlaying() { m_playing = false; }
    bool IsPlaying() const { return m_playing; }
    double CurrentTime() const { return m_time; }  // 0 until it has begun

    // Of this moment; none once the samples are used up.
    virtual std::optional<GhostSample> Play() { return std::nullopt; }
    virtual std::optional<GhostSample> PeekFirstSample() const { return std::nullopt; }
    virtual std::optional<GhostSample> PeekLastSample() const { return std::nullopt; }

protected:
    Shared<Ghost> m_ghost;
    bool m_playing = false;
    double m_time = 0;
};

}  // namespace torvex::game
