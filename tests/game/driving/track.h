// A track made from a short plan: course, ground, walls, zones and volumes. For tests; it needs no content.
#pragma once

#include "game/tracks/track_data.h"

namespace torvex::game {

struct Section {
    float length;                  // metres along the centre line
    float turn = 0;                // degrees, positive to the right
    float speed = 0;               // mph at the centre of a bend; 0 needs no braking
    bool isDrift = false;          // cars drift through this bend
    const char* surface = "Road";  // the layer
};

struct Hill {
    float start, length, height;
    bool isJump = false;  // a ramp with a sharp lip instead of a round crest
};

struct Plan {
    std::vector<Section> sections;
    bool isClosed = true;
    std::array<int, 2> freeStraights{};  // of a closed track: their lengths are found so that it closes
    std::vector<Hill> hills;
    float roadWidth = 14, runOffWidth = 4, resetWidth = 15;
    float slope = 0;         // metres down per metre of an open track
    float finishLine = 120;  // metres from the start of the centre line
    std::vector<float> boostVolumes;
};
Plan TestCircuit(const char* surface = "Road");
Plan Straight(float length, float slope = 0);  // wide and flat: for measurements

class TestTrack {
public:
    explicit TestTrack(const Plan& plan);

    Ref<TrackData> Build() const;                     // into the scene
    Pose PoseAt(float distance, float offset) const;  // on the road, facing ahead

    const Spline& Course() const { return m_spline; }
    const Plan& GetPlan() const { return m_plan; }

private:
    void CloseCircuit();
    std::vector<SplinePoint> CentreLine() const;
    float Height(float distance) const;
    std::string Text() const;
    void BuildGround(const Ref<Node>& track) const;

    Plan m_plan;
    Spline m_spline;
};

}  // namespace torvex::game
