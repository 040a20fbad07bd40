// The solid form of a car body without its cuts: a lower body and a cabin, each bounded by drawn lines
// and blended together, with swellings over the wheels and hollows where the drawing asks for them.
#pragma once

#include <vector>

#include "generator/forms/line.h"
#include "generator/forms/surface.h"

namespace torvex::generator {

// A ridge or a hollow drawn along the side of the body.
struct SideLine {
    Line path;      // height along the car
    Line profile;   // how far the skin stands out, by the distance above the path
    Line strength;  // fades in and out along the car
};

// An egg-shaped volume melted into the body (positive) or carved out of it (negative blend).
struct Volume {
    Vector3 centre{0.0f}, radius{0.3f};
    float blend = 0.1f;
    bool carve = false;
};

struct BodyShape {
    Line hood, shoulder, width, floor, section;  // along z; section: inset by relative height
    Line crown;                                  // from the middle (0) to the shoulder (1) across the top
    Line nose, noseSweep, tail, tailSweep;       // reach by height; pull-back by relative width
    Line shoulderBlend{0.12f};
    float noseBlend = 0.16f, tailBlend = 0.10f, floorBlend = 0.05f;
    bool cabin = true;
    Line roof, screen, back, cabinWidth;  // roof along z; screen and back by height
    float screenBow = 0.12f, backBow = 0.10f, roofCrown = 0.05f, lean = 0.5f, barrel = 0.08f;
    float headerBlend = 0.25f, backBlend = 0.35f, railBlend = 0.10f, baseBlend = 0.06f;
    float belt = 0.9f;  // height where the cabin width is measured
    std::vector<SideLine> lines;
    std::vector<Volume> volumes;
    struct Arch {
        float z = 0.0f, y = 0.34f, radius = 0.38f, flare = 0.02f, reach = 0.2f;
        // From the wheel's middle to a spot beside it; below the middle the opening runs straight down.
        float Away(float pz, float py) const { return std::hypot(pz - z, std::max(py - y, 0.0f)); }
    } front, rear;
};

class BodyField : public Field {
public:
    explicit BodyField(const BodyShape& shape) : m_s(shape) {}
    float At(const Vector3& p) const override;
    Dual Slope(const Vector3& p) const override;

    // Single bounds, used to draw windows and panels parallel to the edges of the body.
    struct Edges {
        float side, top, nose, tail, floor, roof, screen, back, glassSide, body, cabin;
    };
    Edges EdgesAt(const Vector3& p) const;
    const BodyShape& Shape() const { return m_s; }

private:
    template <class T>
    struct Parts;
    template <class T>
    T Evaluate(const T& x, const T& y, const T& z, Parts<T>* parts) const;
    BodyShape m_s;
};

}  // namespace torvex::generator
