// Records a car's drive, and plays one back. Both run on the game's clock, so they stand still in a pause.
#pragma once

#include "engine/engine.h"
#include "game/car_body/car_wheel.h"
#include "game/data/ghosts/ghost_config.h"

namespace torvex::game {

class GhostRecorder : public Component {
    REGISTERED(GhostRecorder)
public:
    using WheelTorques = std::array<float, CarWheel::Count>;
    static constexpr float k_sample_period = 0.1f;  // seconds, at least

    void Setup(int laps) { m_laps = laps; }
    void StartRecording(const GhostSample& moment);  // whatever was recorded before is dropped
    void TakeSample(const GhostSample& moment,
                    const WheelTorques& torques);  // in each frame; it picks among them
    void ProcessLap(bool isLast);
    void StopRecording() { m_recording = false; }  // the drive is spoilt: it gives no ghost
    bool IsRecording() const { return m_recording; }
    Shared<Ghost> CreateGhost();  // ends the recording; none when there was none

    void OnDestroy() override;

private:
    float TimeFromStart() const { return static_cast<float>(Clock::Time() - m_start_time); }
    void StartBoost();
    void EndBoost();

    int m_laps = 1;
    TransformSamples m_transform_samples;
    // One entry for each lap; more boosts are only counted.
    std::vector<float> m_boost_start_times, m_boost_end_times, m_lap_times;
    float m_current_boost_start_time = 0;  // 0 while it doesn't boost
    uint8_t m_boost_count = 0, m_lap_count = 0;
    double m_start_time = 0, m_last_sample_time = 0;
    bool m_recording = false;
};

class GhostPlayer : public Component {
    REGISTERED(GhostPlayer)
public:
    bool LoadGhost(const std::string& name);  // false without a ghost of that name
    void SetGhost(Shared<Ghost> ghost) { m_ghost = std::move(ghost); }
    void StartPlaying();
    void StopPlaying() { m_playing = false; }
    void Reset();  // as if it had never begun
    bool IsPlaying() const { return m_playing; }
    bool HasBegun() const { return m_start_time > 0; }
    float CurrentTime() const { return m_time; }  // seconds into the drive

    // Of this moment; none once the samples are used up.
    std::optional<GhostSample> Play();
    std::optional<GhostSample> PeekFirstSample() const;
    std::optional<GhostSample> PeekLastSample() const;

private:
    bool IsBoosting() const;

    Shared<Ghost> m_ghost;
    bool m_playing = false;
    double m_start_time = 0;  // 0 until it has begun
    float m_time = 0;
    int m_current_sample_index = 0;  // -1 once the samples are used up
};

// Drives that developers keep on this device, by name.
struct GhostFiles {
    static std::string GhostFolderPath();
    static std::string GhostPath(const std::string& name);
    static bool SerialiseToFile(const Ghost& ghost,
                                const std::string& name);               // false leaves an old file as it was
    static Shared<Ghost> DeserialiseFromFile(const std::string& name);  // none when there is no such file
};

}  // namespace torvex::game
