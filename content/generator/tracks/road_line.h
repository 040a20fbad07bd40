// The course of a road: straights and bends from a track's drawn line, as cross-sections every two metres.
#pragma once

#include "generator/tracks/layout.h"

namespace torvex::generator {

struct Section {
    Vector3 at{0}, ahead{0, 0, 1}, right{1, 0, 0}, up{0, 1, 0};  // the right side follows the camber
    float distance = 0, half = 5;  // metres from the start; half the width of the road
    float bend = 0;                // 1 / radius, positive to the right
    float line = 0;                // the racing line, metres right of the middle
    float drop = 0;                // how far the land lies below a bridge
    float water = 0;               // how deep a ford is
    Vector3 Point(float aside, float higher = 0) const { return at + right * aside + up * higher; }
};

class RoadLine {
public:
    static constexpr float kStep = 2, kFordDepth = 0.22f;

    explicit RoadLine(const Layout& layout);

    const std::vector<Section>& Sections() const { return m_sections; }
    const Section& At(float distance) const;
    Section Between(float distance) const;  // blended from the two around it
    // The number of a section, wrapped on a closed road and held at the ends of an open one.
    int Number(int section) const;
    const Section& operator[](int section) const { return m_sections[size_t(Number(section))]; }
    // As few of the sections between two as show the road's true course, both ends among them.
    std::vector<int> Course(int from, int to) const;
    // Where a triangle rises highest above the road that it lies over, in metres; 0 when it keeps below. What lies over
    // a car's head covers nothing.
    struct Cover {
        float distance = 0, high = 0;
    };
    Cover CoverBy(const std::array<Vector3, 3>& triangle) const;
    float Length() const { return m_length; }
    bool IsClosed() const { return m_isClosed; }

private:
    // The road on the map, metre by metre.
    struct Path {
        std::vector<Vector3> points;                    // x, z and half the width
        std::vector<std::pair<size_t, float>> heights;  // at some of the points
    };
    Path Trace(const std::vector<Layout::Corner>& corners) const;
    Path Trace(const std::vector<Layout::Leg>& legs, float height) const;
    void LayOut(const Path& path);
    void Raise(const std::vector<Layout::Jump>& jumps);
    // Calls for each leg with its first section and the one after its last.
    void ForEachLeg(const Layout& layout,
                    const std::function<void(const Layout::Leg&, int, int)>& visit) const;
    void DipIntoFord(int from, int to);
    void Shape(const Layout& layout);
    void SpanBridges(const std::vector<Layout::Bridge>& bridges);

    std::vector<Section> m_sections;
    struct Mark {
        float distance, height;
    };
    std::vector<Mark> m_marks;  // of each corner
    float m_length = 0;
    bool m_isClosed;
};

}  // namespace torvex::generator
