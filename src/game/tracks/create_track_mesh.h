// A plain road along a spline: the road itself, a run-off strip on either side, and beyond it the ground from which
// cars are put back. For tracks that are still being shaped; finished ones bring their ground.
#pragma once

#include "engine/object/spline_path.h"
#include "engine/render/mesh.h"

namespace torvex::game {

class CreateTrackMesh : public Component {
    REGISTERED(CreateTrackMesh)
public:
    static constexpr const char* GeneratedTrackMeshTag = "GeneratedTrackMesh";

    // Metres across, from left to right.
    struct TrackWidths {
        float ResetLeft, RunOffLeft, Road, RunOffRight, ResetRight;
        static TrackWidths Lerp(const TrackWidths& a, const TrackWidths& b, float t);
    };

    Asset<Material> RoadMaterial, RunOffMaterial, ResetMaterial;
    float RoadWidth = 20, RunOffWidth = 5, ResetWidth = 20;  // where the control points don't say otherwise
    float SegmentLength = 1;                                 // metres between two cross-sections
    bool ApplyMovingAverage = false;                         // smooths how the road turns and leans
    int32_t MovingAverageWindowSize = 16;                    // cross-sections
    Ref<SplinePath> Spline;                                  // else the first one below this node

    void OnCreate() override;
    void CreateMeshes();
    void DestroyMeshes();
    bool HasMeshes() const;

    // A control point's values: left reset, left run-off and road; right run-off and reset. 0 takes the usual width.
    TrackWidths GetTrackWidths(int segment) const;
    TrackWidths GetTrackWidths(float distance) const;

private:
    void AddMesh(const char* name, const char* layer, MeshData data, const Asset<Material>& material);
};

}  // namespace torvex::game
