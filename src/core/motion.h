// Units, lines and averages for whatever moves.
#pragma once

#include "core/math.h"

namespace torvex {

struct MathUtils {
    static constexpr float Mile2Meter = 1609.344f;
    static constexpr float Meter2Mile = 1 / 1609.344f;
    static constexpr float MS2MPH = 3600 / 1609.344f;  // miles per hour in one metre per second
    static constexpr float MPH2MS = 0.44704f;
};

struct LineUtils {
    // Where a point lies between the ends of a segment, 0 to 1; 0 when the segment has no length.
    static float NormalisedDistanceAlongLineSegment(const Vector3& start, const Vector3& end,
                                                    const Vector3& point) {
        const Vector3 along = end - start;
        const float square = Dot(along, along);
        return square > 1e-10f ? Clamp01(Dot(point - start, along) / square) : 0;
    }
    // The place on each of two endless lines that lies nearest to the other; false when they are parallel.
    static bool ClosestPointsOnTwoLines(Vector3& closest1, Vector3& closest2, const Vector3& point1,
                                        const Vector3& direction1, const Vector3& point2,
                                        const Vector3& direction2) {
        closest1 = closest2 = Vector3(0);
        const float a = Dot(direction1, direction1), b = Dot(direction1, direction2),
                    e = Dot(direction2, direction2), denominator = a * e - b * b;
        if (denominator == 0) return false;
        const Vector3 gap = point1 - point2;
        const float c = Dot(direction1, gap), f = Dot(direction2, gap);
        closest1 = point1 + direction1 * ((b * f - c * e) / denominator);
        closest2 = point2 + direction2 * ((a * f - b * c) / denominator);
        return true;
    }
};

struct Utils {
    // Brings an angle in degrees back by one turn, into -180 to 180 when it was at most a turn outside.
    static constexpr float ClampAngle(float angle) {
        return angle > 180 ? angle - 360 : angle < -180 ? angle + 360 : angle;
    }
};

// The direction of a vector as seen from above: 0 along z, 90 along x.
inline float Heading(const Vector3& v) { return Degrees(std::atan2(v.x, v.z)); }

// The mean of the last six samples; zero until there are two.
template <class T>
class Averager {
public:
    static constexpr int kNumSamples = 6;

    void AddSample(const T& sample) {
        m_samples[static_cast<size_t>(m_sampleCount++ % kNumSamples)] = sample;
        const int held = std::min(m_sampleCount, kNumSamples);
        if (held < 2) return;
        m_value = T{};
        for (int i = 0; i < held; ++i) m_value += m_samples[static_cast<size_t>(i)];
        m_value /= static_cast<float>(held);
    }
    const T& Value() const { return m_value; }
    void Reset() { *this = {}; }

private:
    std::array<T, kNumSamples> m_samples{};
    int m_sampleCount = 0;  // since the last reset
    T m_value{};
};
using FloatAverager = Averager<float>;

// Turns an error into a correction: by its size, by what it summed up to, and by how it changes.
class PIDController {
public:
    void Setup(float kp, float ki, float kd) {
        m_kp = kp;
        m_ki = ki;
        m_kd = kd;
        Reset();
    }
    void Reset() { m_integral = m_lastError = 0; }
    float Update(float error, float dt) {
        m_integral += error * dt;
        const float change = (error - std::exchange(m_lastError, error)) / dt;
        return m_kp * error + m_ki * m_integral + m_kd * change;
    }

private:
    float m_kp = 0, m_ki = 0, m_kd = 0, m_lastError = 0, m_integral = 0;
};

}  // namespace torvex
