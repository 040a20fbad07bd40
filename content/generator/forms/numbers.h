// Blending, a value that carries its own gradient, and a small random generator.
#pragma once

#include "core/math.h"

namespace torvex::generator {

inline float Smoothstep(float from, float to, float value) {
    const float t = Clamp01((value - from) / (to - from));
    return t * t * (3 - 2 * t);
}

// A number together with its gradient in space. Surfaces written for a scalar type T give exact normals when
// they are evaluated with Dual instead of float.
struct Dual {
    float v = 0;
    Vector3 d{0};

    Dual() = default;
    Dual(float value) : v(value) {}
    Dual(float value, const Vector3& gradient) : v(value), d(gradient) {}
};

inline Dual operator+(const Dual& a, const Dual& b) { return {a.v + b.v, a.d + b.d}; }
inline Dual operator-(const Dual& a, const Dual& b) { return {a.v - b.v, a.d - b.d}; }
inline Dual operator-(const Dual& a) { return {-a.v, -a.d}; }
inline Dual operator*(const Dual& a, const Dual& b) { return {a.v * b.v, a.d * b.v + b.d * a.v}; }

inline Dual operator/(const Dual& a, const Dual& b) {
    const float v = a.v / b.v;
    return {v, (a.d - b.d * v) / b.v};
}

inline float ValueOf(float a) { return a; }
inline float ValueOf(const Dual& a) { return a.v; }

inline float Root(float a) { return std::sqrt(a); }
inline Dual Root(const Dual& a) {
    const float root = std::sqrt(a.v);
    return {root, a.d * (0.5f / std::max(root, 1e-6f))};
}

// The larger of two; where they are closer than k, the seam is blended with continuous curvature.
template <class T>
T SmoothMax(const T& a, const T& b, float k) {
    const float gap = ValueOf(a) - ValueOf(b);
    const T& top = gap > 0 ? a : b;
    if (k <= 0 || std::fabs(gap) >= k) return top;
    const T h = (gap > 0 ? T(k) - a + b : T(k) - b + a) * T(1 / k);
    return top + h * h * h * T(k / 6);
}
template <class T>
T SmoothMin(const T& a, const T& b, float k) {
    return -SmoothMax(T(-a), T(-b), k);
}

// Draws numbers in a sequence that never changes, so that the same description always gives the same mesh.
class Dice {
public:
    explicit Dice(uint32_t seed) : m_state(seed * 747796405u + 2891336453u) {}

    uint32_t Next() {
        m_state = m_state * 747796405u + 2891336453u;
        const uint32_t word = ((m_state >> ((m_state >> 28u) + 4u)) ^ m_state) * 277803737u;
        return (word >> 22u) ^ word;
    }
    float Unit() { return float(Next() >> 8) * (1.0f / 16777216.0f); }  // 0 to 1
    float Range(float from, float to) { return from + (to - from) * Unit(); }
    int Index(int count) { return int(Next() % uint32_t(count)); }

private:
    uint32_t m_state;
};

}  // namespace torvex::generator
