/*
 * Packs the moments of a drive into whole numbers and writes them as one full sample followed by
 * small differences. Recording goes through AddSample, which quantises each moment; reading
 * rebuilds every sample by adding its difference to the one before, so a sample can't be read
 * without all its predecessors. Both directions walk the same table of members, which keeps their
 * order equal. A refused header gives none, while bytes that end too early also leave the reader
 * unsound, and the caller has to look at that before it uses the samples.
 */
#include "game/data/ghosts/transform_samples.h"

#include "core/debug.h"
#include "core/motion.h"
#include "game/data/ghosts/byte_stream.h"

namespace torvex::game {
namespace {

using Sample = TransformSample;

// In the order of the file. Changes of the first three take two bytes, those of the others one.
constexpr int32_t Sample::*kStored[] = {&Sample::QuantisedPositionX,
                                        &Sample::QuantisedPositionY,
                                        &Sample::QuantisedPositionZ,
                                        &Sample::QuantisedForwardX,
                                        &Sample::QuantisedForwardY,
                                        &Sample::QuantisedForwardZ,
                                        &Sample::QuantisedUpX,
                                        &Sample::QuantisedUpY,
                                        &Sample::QuantisedUpZ,
                                        &Sample::QuantisedSteerAngle,
                                        &Sample::QuantisedFrontAxleExtension,
                                        &Sample::QuantisedRearAxleExtension};
// Counts the leading entries of the table above, so the positions must stay first there. Two bytes
// hold up to 32767 steps of a centimetre, about 327 metres between two samples.
constexpr size_t kWide = 3;

// The step is 1 because the multiplier has already scaled the component. So -1 becomes -128, 1
// becomes 127 and 0.5 becomes 63, cut from 63.5.
int32_t QuantiseDirection(float component) {
    return Sample::Quantise(
        component * (component < 0 ? Sample::k_vector_multiplier_min : Sample::k_vector_multiplier_max), 1);
}
// Zero and above divide by 127, below by 128, as they were multiplied; 63 comes back as about
// 0.496.
float InverseQuantiseDirection(int32_t stored) {
    return static_cast<float>(stored) /
           (stored < 0 ? Sample::k_vector_multiplier_min : Sample::k_vector_multiplier_max);
}
float InverseQuantise(int32_t stored, float step) { return static_cast<float>(stored) * step; }

// What doesn't fit is left out, and every later sample keeps the gap.
template <class T>
T Difference(int32_t value, int32_t previous) {
    // Subtracts in 64 bits, as the distance between two 32-bit numbers may not fit 32. In one
    // byte, a change from -100 to 100 is 200 and is stored as 127: the reader arrives at 27 and
    // stays 73 short, because later differences start from the true 100.
    return static_cast<T>(std::clamp<int64_t>(int64_t{value} - previous, std::numeric_limits<T>::min(),
                                              std::numeric_limits<T>::max()));
}

// A stranger's file may go on adding for ever.
int32_t WrappingSum(int32_t a, int32_t b) {
    // Unsigned addition wraps round, where signed overflow would be undefined behaviour.
    return static_cast<int32_t>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b));
}

// Returns the empty optional itself, so that a caller can log and leave in one statement. It
// serves the version of the list and that of the samples alike.
std::nullopt_t RefuseVersion(uint8_t version) {
    Debug::LogError("TransformSamples version must be 1 or greater. Read version {0} from the bytestream.",
                    version);
    return std::nullopt;
}

}  // namespace

// ---------------------------------------------------------------- one sample

Sample::TransformSample(float time, const GhostSample& moment, int16_t motorTorque)
    : Time(time), MotorTorque(motorTorque) {
    // The & belongs to position alone; forward and up are values of their own.
    const Vector3 &position = moment.pose.position, forward = moment.pose.Direction(kForward),
                  up = moment.pose.Direction(kUp);
    QuantisedPositionX = Quantise(position.x, k_position_step);
    QuantisedPositionY = Quantise(position.y, k_position_step);
    QuantisedPositionZ = Quantise(position.z, k_position_step);
    QuantisedForwardX = QuantiseDirection(forward.x);
    QuantisedForwardY = QuantiseDirection(forward.y);
    QuantisedForwardZ = QuantiseDirection(forward.z);
    QuantisedUpX = QuantiseDirection(up.x);
    QuantisedUpY = QuantiseDirection(up.y);
    QuantisedUpZ = QuantiseDirection(up.z);
    QuantisedSteerAngle = Quantise(Utils::ClampAngle(moment.visualSteerAngle), k_rotation_step);
    QuantisedFrontAxleExtension = Quantise(moment.frontAxleExtension, k_position_step);
    QuantisedRearAxleExtension = Quantise(moment.rearAxleExtension, k_position_step);
}

// 1.239 metres in steps of 0.01 is 123.9 and becomes 123; -1.239 becomes -123. The limit is 2 to
// the power of 31, and casting a float beyond it would be undefined. A NaN fails the comparison
// too and also becomes the lowest number.
int32_t Sample::Quantise(float value, float step) {
    constexpr float kBeyond = 2147483648.0f;
    const float steps = value / step;
    return std::abs(steps) < kBeyond ? static_cast<int32_t>(steps) : std::numeric_limits<int32_t>::min();
}

Vector3 Sample::Position() const {
    return Vector3(QuantisedPositionX, QuantisedPositionY, QuantisedPositionZ) * k_position_step;
}
// Each component was cut towards zero, so the vector is often a little shorter than 1: (0.6, 0,
// 0.8) is stored as 76, 0, 101 and comes back with a length of about 0.995.
Vector3 Sample::Forward() const {
    return {InverseQuantiseDirection(QuantisedForwardX), InverseQuantiseDirection(QuantisedForwardY),
            InverseQuantiseDirection(QuantisedForwardZ)};
}
Vector3 Sample::Up() const {
    return {InverseQuantiseDirection(QuantisedUpX), InverseQuantiseDirection(QuantisedUpY),
            InverseQuantiseDirection(QuantisedUpZ)};
}
float Sample::SteerAngle() const { return InverseQuantise(QuantisedSteerAngle, k_rotation_step); }
float Sample::FrontAxleExtension() const {
    return InverseQuantise(QuantisedFrontAxleExtension, k_position_step);
}
float Sample::RearAxleExtension() const {
    return InverseQuantise(QuantisedRearAxleExtension, k_position_step);
}

// 54 bytes: 4 for the time, 12 numbers of 4, and 2 for the torque.
void Sample::SerialiseToBinary(ByteWriter& to) const {
    to.Put(Time);
    for (const auto value : kStored) to.Put(this->*value);
    to.Put(MotorTorque);
}

// 21 bytes: 4 for the time, three positions of 2, nine numbers of 1, and 2 for the torque, which
// is written whole. Differences are taken between the stored numbers and not the original floats,
// so what quantising cuts off doesn't add up along the drive.
void Sample::SerialiseDeltaToBinary(ByteWriter& to, const Sample& previous) const {
    to.Put(Time - previous.Time);
    for (size_t i = 0; i < std::size(kStored); ++i) {
        const int32_t now = this->*kStored[i], before = previous.*kStored[i];
        if (i < kWide)
            to.Put(Difference<int16_t>(now, before));
        else
            to.Put(Difference<int8_t>(now, before));
    }
    to.Put(MotorTorque);
}

Sample Sample::DeserialiseFromBinary(uint8_t version, ByteReader& from) {
    Sample sample;
    sample.Time = from.Take<float>();
    for (const auto value : kStored) sample.*value = from.Take<int32_t>();
    if (version > 1) sample.MotorTorque = from.Take<int16_t>();
    return sample;
}

Sample Sample::DeserialiseDeltaFromBinary(uint8_t version, ByteReader& from, const Sample& previous) {
    // Starts as a copy, since each number read is added to the previous one. In version 1, which
    // has no torque, the first sample's 0 is carried along.
    Sample sample = previous;
    sample.Time += from.Take<float>();
    // Two finite times can still add up to infinity, which the reader's own check of single values
    // doesn't notice.
    if (!std::isfinite(sample.Time)) from.Fail();
    for (size_t i = 0; i < std::size(kStored); ++i) {
        int32_t& value = sample.*kStored[i];
        value = WrappingSum(value, i < kWide ? from.Take<int16_t>() : from.Take<int8_t>());
    }
    if (version > 1) sample.MotorTorque = from.Take<int16_t>();
    return sample;
}

// ---------------------------------------------------------------- all of them

TransformSamples::TransformSamples(int laps) : m_numLaps(laps) {
    if (laps > k_max_laps)
        Debug::LogError("{0} laps specified for TransformSamples, but the max laps allowed is {1}", laps,
                        k_max_laps);
    // A negative number of laps would turn into a huge size without the max.
    m_samples.reserve(static_cast<size_t>(std::max(laps, 0)) * k_samples_per_lap);
}

// The room is shared by all laps: two laps have 2400 samples, however they divide them. A list
// from the default constructor has room for none. One refused sample marks the drive for good, and
// Ghost::SerialiseToBinary then gives an empty string.
void TransformSamples::AddSample(float timeFromStart, const GhostSample& moment, int16_t motorTorque) {
    if (Count() < m_numLaps * k_samples_per_lap) {
        m_samples.emplace_back(timeFromStart, moment, motorTorque);
        return;
    }
    Debug::LogError("TRANSFORM RECORDER SAMPLE BUFFER FULL, INCREASE BUFFER SIZE IN GHOSTRECORDER");
    m_samples_exceeded = true;
}

// A header of 6 bytes, the first sample in full, then the differences. One sample makes 60 bytes,
// which SizeInBytes counts as 21 + 39, so a change of widths has to be made there too. Calling
// front() on an empty list is undefined; the ghost checks the count first.
void TransformSamples::SerialiseToBinary(ByteWriter& to) const {
    to.Put(k_version);
    to.Put(Sample::k_version);
    to.Put(static_cast<int32_t>(Count()));
    m_samples.front().SerialiseToBinary(to);
    for (size_t i = 1; i < m_samples.size(); ++i) m_samples[i].SerialiseDeltaToBinary(to, m_samples[i - 1]);
}

std::optional<TransformSamples> TransformSamples::DeserialiseFromBinary(ByteReader& from) {
    const auto version = from.Take<uint8_t>(), sampleVersion = from.Take<uint8_t>();
    const auto count = from.Take<int32_t>();
    // Comes first, or the zeros of a file that is too short would be reported as version 0.
    if (!from.IsSound()) return std::nullopt;
    if (version < 1) return RefuseVersion(version);
    if (sampleVersion < 1) return RefuseVersion(sampleVersion);
    // Checked before anything is reserved, so the number in a file can't ask for more than 3600
    // samples.
    if (count > k_samples_per_lap * k_max_laps) {
        Debug::LogError("TransformSamples count read as {0} which is larger than ({1} x {2}).", count,
                        k_samples_per_lap, k_max_laps);
        return std::nullopt;
    }
    if (count < 1) return std::nullopt;

    // Samples are pushed straight into the list, past the limit in AddSample, because the number
    // of laps is 0 here.
    TransformSamples samples;
    samples.m_samples.reserve(static_cast<size_t>(count));
    samples.m_samples.push_back(Sample::DeserialiseFromBinary(sampleVersion, from));
    // Stops at the first failure instead of filling up with copies of the last sample. The new
    // sample is complete before push_back touches the list, so passing back() by reference is
    // fine.
    while (samples.Count() < count && from.IsSound())
        samples.m_samples.push_back(
            Sample::DeserialiseDeltaFromBinary(sampleVersion, from, samples.m_samples.back()));
    return samples;
}

}  // namespace torvex::game
