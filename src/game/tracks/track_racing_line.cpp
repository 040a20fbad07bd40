/*
 * Moves the line's node to its drawing layer and works out single places on the line, either
 * straight from the spline or averaged over a window around them.
 */
#include "game/tracks/track_racing_line.h"

#include "game/tracks/collision_layers.h"

namespace torvex::game {

DESCRIBE(TrackRacingLine, Component) {
    FIELDS(m_material, m_width, m_interval, m_surfaceOffset, m_surfaceLayerMask, m_useSmoothing,
           m_smoothingDistance, m_fadeAtStartFinishLine);
}

void TrackRacingLine::OnCreate() {
    for (const Ref<Node>& child : GetNode()->Children())
        if (child->Name() == kTrackRacingLineObjectName) child->SetLayer(CollisionLayers::kTransparentFX);
}

TrackRacingLine::MeshSegmentData::MeshSegmentData(const Spline& spline, float tf, bool isSmoothed,
                                                  int stepCount, float smoothingDistance)
    : TF(tf) {
    // The window is a share of the course: 50 on a length of 1000 gives 0.05. Places below 0.025
    // or above 0.975 lack a full half window and take the spline's own frame.
    const float window = smoothingDistance / spline.Length();
    if (!isSmoothed || stepCount < 1 || tf < window / 2 || tf > 1 - window / 2) {
        const Spline::Frame frame = spline.At(tf);
        Point = frame.position;
        Up = frame.up;
        return;
    }
    Point = Up = Vector3(0);
    for (int i = 0; i < stepCount; ++i) {
        // With 100 steps, tf 0.5 is sampled from 0.475 to 0.5245.
        const float step = window * static_cast<float>(i) / static_cast<float>(stepCount);
        const Spline::Frame frame = spline.At(Clamp01(tf - window / 2 + step));
        Point += frame.position / static_cast<float>(stepCount);
        Up += frame.up / static_cast<float>(stepCount);
    }
}

}  // namespace torvex::game
