// The line painted on the road that shows the way through the bends, and what it is made from.
#pragma once

#include "engine/object/spline_path.h"
#include "engine/render/material.h"
#include "game/tracks/collision_layers.h"

namespace torvex::game {

class TrackRacingLine : public Component {
    REGISTERED(TrackRacingLine)
public:
    static constexpr const char* kTrackRacingLineObjectName = "TrackRacingLine";
    static constexpr float kTrackRacingLineStartFinishFade = 10,
                           kTrackRacingLineDriftZoneFade = 40;  // metres
    static constexpr int kSmoothingSteps = 100;

    // A place on the line; a smoothed one is the mean of the course around it.
    struct MeshSegmentData {
        MeshSegmentData(const Spline& spline, float tf, bool isSmoothed, int stepCount,
                        float smoothingDistance);
        Vector3 Point, Up;
        float TF;
    };

    void OnCreate() override;  // the line is drawn over the road, so it gets a layer of its own

private:
    Asset<Material> m_material;
    float m_width = 1, m_interval = 2;  // metres
    float m_surfaceOffset = 0.1f;       // above the road
    int32_t m_surfaceLayerMask = CollisionLayers::kPaintedSurfaces;
    bool m_useSmoothing = false, m_fadeAtStartFinishLine = true;
    float m_smoothingDistance = 50;
};

}  // namespace torvex::game
