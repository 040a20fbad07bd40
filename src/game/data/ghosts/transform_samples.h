// The poses of a recorded drive, ten a second, as whole numbers. The file keeps the first one in full and of each other
// one what has changed. Other copies of the game read these files: widths, steps and order stay as they are.
#pragma once

#include "core/math.h"

namespace torvex {
class ByteReader;
class ByteWriter;
}  // namespace torvex

namespace torvex::game {

// One moment of a drive, as the car shows it.
struct GhostSample {
    Pose pose;
    float visualSteerAngle = 0;                           // degrees
    float frontAxleExtension = 0, rearAxleExtension = 0;  // local heights of the wheels, in metres
    bool boosting = false;
};

struct TransformSample {
    static constexpr uint8_t k_version = 2;
    static constexpr float k_position_step = 0.01f;  // metres
    static constexpr float k_rotation_step = 0.3f;   // degrees
    // A unit vector's component fills a byte, which has one more negative value.
    static constexpr float k_vector_multiplier_min = 128, k_vector_multiplier_max = 127;

    TransformSample() = default;
    TransformSample(float time, const GhostSample& moment, int16_t motorTorque);

    float Time = 0;  // seconds since the start of the recording
    int32_t QuantisedPositionX = 0, QuantisedPositionY = 0, QuantisedPositionZ = 0;
    int32_t QuantisedForwardX = 0, QuantisedForwardY = 0, QuantisedForwardZ = 0;
    int32_t QuantisedUpX = 0, QuantisedUpY = 0, QuantisedUpZ = 0;
    int32_t QuantisedSteerAngle = 0, QuantisedFrontAxleExtension = 0, QuantisedRearAxleExtension = 0;
    int16_t MotorTorque = 0;

    Vector3 Position() const;
    Vector3 Forward() const;
    Vector3 Up() const;
    float SteerAngle() const;
    float FrontAxleExtension() const;
    float RearAxleExtension() const;

    // Cut towards zero. What is too large for a whole number becomes the lowest one.
    static int32_t Quantise(float value, float step);

    void SerialiseToBinary(ByteWriter& to) const;
    void SerialiseDeltaToBinary(ByteWriter& to, const TransformSample& previous) const;
    static TransformSample DeserialiseFromBinary(uint8_t version, ByteReader& from);
    static TransformSample DeserialiseDeltaFromBinary(uint8_t version, ByteReader& from,
                                                      const TransformSample& previous);
};

class TransformSamples {
public:
    static constexpr uint8_t k_version = 1;
    static constexpr int k_max_laps = 3;            // that a file has room for
    static constexpr int k_samples_per_lap = 1200;  // two minutes

    TransformSamples() = default;
    explicit TransformSamples(int laps);

    // In the order of their times. With an error in the log once all room is taken.
    void AddSample(float timeFromStart, const GhostSample& moment, int16_t motorTorque);
    const std::vector<TransformSample>& Samples() const { return m_samples; }
    int Count() const { return static_cast<int>(m_samples.size()); }
    bool SamplesExceeded() const { return m_samples_exceeded; }  // one found no room: the drive isn't whole

    size_t SizeInBytes() const { return 21 * m_samples.size() + 39; }
    void SerialiseToBinary(ByteWriter& to) const;  // at least one sample
    // None, with an error, for versions or counts that can't be.
    static std::optional<TransformSamples> DeserialiseFromBinary(ByteReader& from);

private:
    std::vector<TransformSample> m_samples;
    bool m_samples_exceeded = false;
    int32_t m_numLaps = 0;
};

}  // namespace torvex::game
