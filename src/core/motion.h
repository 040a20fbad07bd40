// Unit conversions, line geometry and running averages.
#pragma once

#include <bit>

#include "core/math.h"
#include "core/random.h"

namespace torvex {

struct MathUtils {
    static constexpr float Mile2Meter = 1609.344f;
    static constexpr float Meter2Mile = 1 / 1609.344f;
    static constexpr float MS2MPH = 3600 / 1609.344f;  // miles per hour in one metre per second
    static constexpr float MPH2MS = 0.44704f;

    static constexpr float UnlimitedLerp(float from, float to, float t) { return (to - from) * t + from; }
    // The same angle, told so that it lies within half a turn of the target.
    static constexpr float EnsureAngleWithin180Degrees(float angleToUpdate, float targetAngle) {
        return Nearer(angleToUpdate, targetAngle, 360);
    }
    // The same place on a closed track, told so that it lies within half a lap of the target.
    static constexpr float NormaliseSplineDistance(float distanceToUpdate, float targetDistance,
                                                   float splineLength) {
        return Nearer(distanceToUpdate, targetDistance, splineLength);
    }

    // x, y, z: the normal; w: how far the plane is from the origin, against the normal.
    static Vector4 PlaneToVector4(const Vector3& normal, const Vector3& point) {
        return Vector4(normal, -Dot(normal, point));
    }
    static constexpr int NextPowerOf2(int value) {
        return value > 0 ? static_cast<int>(std::bit_ceil(static_cast<unsigned>(value))) : 0;
    }

private:
    static constexpr float Nearer(float value, float target, float turn) {
        const float gap = target - value;
        return gap > turn / 2 ? value + turn : gap < -turn / 2 ? value - turn : value;
    }
};

struct LineUtils {
    // Where a point lies between the ends of a segment, 0 to 1; 0 when the segment has no length.
    static float NormalisedDistanceAlongLineSegment(const Vector3& start, const Vector3& end,
                                                    const Vector3& point) {
        const Vector3 along = end - start;
        const float square = Dot(along, along);
        return square > 1e-10f ? Clamp01(Dot(point - start, along) / square) : 0;
    }
    static Vector3 NearestPointOnLineSegment(const Vector3& start, const Vector3& end, const Vector3& point) {
        return start + (end - start) * NormalisedDistanceAlongLineSegment(start, end, point);
    }
    // Whether the way from p1 to p2 meets the one from p3 to p4, ends included; never for parallel ones.
    static bool DoLineSegmentsIntersect(const Vector2& p1, const Vector2& p2, const Vector2& p3,
                                        const Vector2& p4) {
        const auto cross = [](const Vector2& a, const Vector2& b) { return a.x * b.y - a.y * b.x; };
        const Vector2 r = p2 - p1, s = p4 - p3, gap = p3 - p1;
        const float denominator = cross(r, s);
        if (denominator == 0) return false;
        const float t = cross(gap, s) / denominator, u = cross(gap, r) / denominator;
        return std::min(t, u) >= 0 && std::max(t, u) <= 1;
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
    // One seed, one order on every device. The game's other random numbers stay what they would have been. Each partner
    // comes from the whole list, so some orders are a little likelier than others.
    template <class Items>
    static void ShuffleFast(Items&& items, int seed) {
        Random random(static_cast<uint64_t>(seed));
        const auto first = std::begin(items);
        const auto count = static_cast<int>(std::end(items) - first);
        for (int place = count - 1; place > 0; --place) std::swap(first[place], first[random.Index(count)]);
    }
};

// The direction of a vector as seen from above: 0 along z, 90 along x.
inline float Heading(const Vector3& v) { return Degrees(std::atan2(v.x, v.z)); }

// The mean of the last six samples; zero until there are two, or all six when a full set is required.
template <class T>
class Averager {
public:
    static constexpr int kNumSamples = 6;

    void RequiresNumSamples(bool isRequired) { m_requiresNumSamples = isRequired; }
    void AddSample(const T& sample) {
        m_samples[static_cast<size_t>(m_sampleCount++ % kNumSamples)] = sample;
        const int held = std::min(m_sampleCount, kNumSamples);
        if (held < Needed()) return;
        m_value = T{};
        for (int i = 0; i < held; ++i) m_value += m_samples[static_cast<size_t>(i)];
        m_value /= static_cast<float>(held);
    }
    const T& Value() const { return m_value; }
    bool FirstValue() const { return m_sampleCount == Needed(); }  // the last sample gave the first mean
    void Reset() {
        m_sampleCount = 0;
        m_value = T{};
    }

private:
    int Needed() const { return m_requiresNumSamples ? kNumSamples : 2; }

    std::array<T, kNumSamples> m_samples{};
    int m_sampleCount = 0;  // since the last reset
    bool m_requiresNumSamples = false;
    T m_value{};
};
using FloatAverager = Averager<float>;
using Vector2Averager = Averager<Vector2>;
using Vector3Averager = Averager<Vector3>;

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
