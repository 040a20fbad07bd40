/*
 * Builds three meshes along a spline: road, run-off and reset ground. CreateMeshes walks the
 * spline in equal steps, asks GetTrackWidths how wide the bands are there, and adds a
 * cross-section to each mesh, which strips of triangles join to the next. AddMesh then makes each
 * mesh a tagged child with a collider and a renderer. HasMeshes and DestroyMeshes find the
 * children by that tag.
 */
#include "game/tracks/create_track_mesh.h"

#include "core/random.h"
#include "engine/object/layers.h"
#include "engine/physics/collider.h"

namespace torvex::game {
namespace {

// Corners of one of the three meshes: how far right of the spline, the texture's u, and the red mask.
struct Corner {
    float offset, u, red;
};

Vector3 GetPos(const Vector3& position, const Vector3& right, float rightOffset, const Vector3& up,
               float upOffset) {
    return position + right * rightOffset + up * upOffset;
}

// How often a material repeats its picture; the mesh stretches it back.
Vector2 TextureScaleOf(const Asset<Material>& material) {
    const Vector4 scale =
        material && material->Has("_Albedo1_ST") ? material->GetVector("_Albedo1_ST") : Vector4(1);
    // Callers divide by these, so a zero becomes 1. A missing material or property counts as 1 as
    // well.
    return {scale.x != 0 ? scale.x : 1, scale.y != 0 ? scale.y : 1};
}

void AddCrossSection(MeshData& mesh, const Spline::Frame& frame, const Vector3& right,
                     std::initializer_list<Corner> corners, float v) {
    for (const Corner& corner : corners) {
        // Drawn anew for green and blue at each corner, so these two channels vary slightly over
        // the mesh and differ from build to build.
        const auto shade = [] { return Random::Effects().Range(0.4f, 0.6f); };
        mesh.vertices.push_back({GetPos(frame.position, right, corner.offset, frame.up, 0),
                                 frame.up,
                                 {corner.u, v},
                                 {corner.red, shade(), shade(), 1}});
    }
}

// Joins two neighbouring corners of a cross-section with those of the next.
void AddStrip(MeshData& mesh, uint32_t left, uint32_t cornersInSection) {
    // Both triangles must keep the same winding, or one would face the other way. For left 0 and
    // two corners in a section the indices are 2, 3, 0 and 1, 0, 3.
    const uint32_t right = left + 1, nextLeft = left + cornersInSection, nextRight = nextLeft + 1;
    for (const uint32_t corner : {nextLeft, nextRight, left, right, left, nextRight})
        mesh.parts[0].indices.push_back(corner);
}

// The mean of the last directions.
class Smoother {
public:
    explicit Smoother(int window) : m_window(static_cast<size_t>(std::max(window, 1))) {}
    Vector3 Add(const Vector3& direction) {
        m_last.push_back(direction);
        // The window trails behind, so a smoothed direction lags in bends, and the first few are
        // means of fewer directions.
        if (m_last.size() > m_window) m_last.erase(m_last.begin());
        Vector3 sum(0);
        for (const Vector3& one : m_last) sum += one;
        return Normalised(sum);
    }

private:
    size_t m_window;
    std::vector<Vector3> m_last;
};

}  // namespace

DESCRIBE(CreateTrackMesh, Component) {
    FIELDS(RoadMaterial, RunOffMaterial, ResetMaterial, RoadWidth, RunOffWidth, ResetWidth, SegmentLength,
           ApplyMovingAverage, MovingAverageWindowSize, Spline);
}

CreateTrackMesh::TrackWidths CreateTrackMesh::TrackWidths::Lerp(const TrackWidths& a, const TrackWidths& b,
                                                                float t) {
    // The prefix is needed because the member Lerp hides the free function of that name.
    const auto blend = [t = Clamp01(t)](float from, float to) { return torvex::Lerp(from, to, t); };
    return {blend(a.ResetLeft, b.ResetLeft), blend(a.RunOffLeft, b.RunOffLeft), blend(a.Road, b.Road),
            blend(a.RunOffRight, b.RunOffRight), blend(a.ResetRight, b.ResetRight)};
}

void CreateTrackMesh::OnCreate() {
    if (!HasMeshes()) CreateMeshes();
}

bool CreateTrackMesh::HasMeshes() const {
    const auto children = GetNode()->Children();
    return std::any_of(children.begin(), children.end(),
                       [](const Ref<Node>& child) { return child->Tag() == GeneratedTrackMeshTag; });
}

void CreateTrackMesh::DestroyMeshes() {
    for (const Ref<Node>& child : GetNode()->Children())
        if (child->Tag() == GeneratedTrackMeshTag) DestroyNow(child);
}

CreateTrackMesh::TrackWidths CreateTrackMesh::GetTrackWidths(int segment) const {
    TrackWidths widths{ResetWidth, RunOffWidth, RoadWidth, RunOffWidth, ResetWidth};
    const auto& points = Spline->InWorld().Points();
    // The remainder lets the segment after the last wrap round to the first point, as
    // GetTrackWidths(float) asks for segment + 1. There must be at least one point.
    const auto& values = points[static_cast<size_t>(segment) % points.size()].values;
    if (values.size() < 2) return widths;
    const auto take = [](float& width, float value) {
        if (value != 0) width = value;
    };
    take(widths.ResetLeft, values[0].x);
    take(widths.RunOffLeft, values[0].y);
    take(widths.Road, values[0].z);
    take(widths.RunOffRight, values[1].x);
    take(widths.ResetRight, values[1].y);
    return widths;
}

CreateTrackMesh::TrackWidths CreateTrackMesh::GetTrackWidths(float distance) const {
    const torvex::Spline& spline = Spline->InWorld();
    const float tf = spline.TF(distance);
    const int segment = spline.SegmentOf(tf);
    // The share of the way through the segment: with 8 segments and a tf of 0.3 it is 2.4 - 2, so
    // 0.4 of the way from point 2 to point 3.
    const float within = tf * static_cast<float>(spline.Segments()) - static_cast<float>(segment);
    return TrackWidths::Lerp(GetTrackWidths(segment), GetTrackWidths(segment + 1), within);
}

void CreateTrackMesh::CreateMeshes() {
    // Meshes from an earlier call are not removed here, so call DestroyMeshes first when
    // rebuilding.
    if (!Spline) Spline = FindInChildren<SplinePath>(Inactive::Too);
    if (!Spline) return Debug::LogError(this, "CreateMesh needs a spline!");
    const torvex::Spline& spline = Spline->InWorld();
    // Rounded down, and the step is stretched to fit: 100.7 m at a SegmentLength of 1 gives 100
    // steps of 1.007 m. The lower limits prevent a division by zero and leave at least one step.
    const auto count =
        static_cast<uint32_t>(std::max(spline.Length() / std::max(SegmentLength, 0.01f), 1.0f));
    const float step = spline.Length() / static_cast<float>(count);

    MeshData road, runOff, reset;
    road.vertices.reserve(2 * (count + 1));
    runOff.vertices.reserve(4 * (count + 1));
    reset.vertices.reserve(4 * (count + 1));
    road.parts = {{"road", {}}};
    runOff.parts = {{"runoff", {}}};
    reset.parts = {{"reset", {}}};
    const Vector2 roadScale = TextureScaleOf(RoadMaterial), runOffScale = TextureScaleOf(RunOffMaterial),
                  resetScale = TextureScaleOf(ResetMaterial);
    // The reset ground carries on at the run-off's outer u of 0.5 and grows by 0.5 per run-off
    // width. With the default widths that is 20 / 5 / 2 + 0.5 = 2.5 at the outer edge, before the
    // material's scale.
    const float resetInnerU = 0.5f / resetScale.x,
                resetU = (ResetWidth / RunOffWidth / 2 + 0.5f) / resetScale.x;
    Smoother ahead(MovingAverageWindowSize), up(MovingAverageWindowSize);
    for (uint32_t i = 0; i <= count; ++i) {
        const float distance = step * static_cast<float>(i);
        // The steps may not add up to the exact length, so the end of an open spline is taken at 1
        // directly.
        torvex::Spline::Frame frame = spline.At(i == count && !spline.IsClosed() ? 1 : spline.TF(distance));
        if (ApplyMovingAverage) {
            frame.tangent = ahead.Add(frame.tangent);
            frame.up = up.Add(frame.up);
        }
        const Vector3 right = Cross(frame.up, frame.tangent);
        const TrackWidths w = GetTrackWidths(distance);
        // Distances from the spline, negated below for the left side. The default widths give 10
        // for the edge, 15 for the run-off's end and 35 for the reset ground's.
        const float edge = w.Road / 2, left = edge + w.RunOffLeft, rightEnd = edge + w.RunOffRight;
        const float roadRed = Random::Effects().Range(0.0f, 0.5f);
        const float v = distance / RunOffWidth / 2;
        AddCrossSection(road, frame, right, {{-edge, 0, roadRed}, {edge, 1, roadRed}},
                        distance / RoadWidth / roadScale.y);
        AddCrossSection(runOff, frame, right,
                        {{-left, 0.5f, 1}, {-edge, 0, 0}, {edge, 0, 0}, {rightEnd, 0.5f, 1}},
                        v / runOffScale.y);
        AddCrossSection(reset, frame, right,
                        {{-left - w.ResetLeft, resetU, 4},
                         {-left, resetInnerU, 0},
                         {rightEnd, resetInnerU, 0},
                         {rightEnd + w.ResetRight, resetU, 4}},
                        v / resetScale.y);
        if (i == count) break;
        AddStrip(road, 2 * i, 2);
        // Strips join corners 0 and 1, and 2 and 3. The gap between 1 and 2 stays open, since the
        // road, or the road with its run-off, lies there.
        for (MeshData* mesh : {&runOff, &reset}) {
            AddStrip(*mesh, 4 * i, 4);
            AddStrip(*mesh, 4 * i + 2, 4);
        }
    }
    AddMesh("Road", "Road", std::move(road), RoadMaterial);
    AddMesh("RunOff", "RoadRunOff", std::move(runOff), RunOffMaterial);
    AddMesh("Reset", "Reset", std::move(reset), ResetMaterial);
}

void CreateTrackMesh::AddMesh(const char* name, const char* layer, MeshData data,
                              const Asset<Material>& material) {
    const Ref<Node> node = Node::Make(name, GetNode());
    node->SetTag(GeneratedTrackMeshTag);
    // The layer must exist, as the result is dereferenced unchecked.
    node->SetLayer(*Layers::Find(layer));
    const auto file = Make<MeshFile>();
    // The collider's file gets a copy, which has to be made before the data is moved into the
    // renderer's mesh.
    file->data = data;
    node->Add<MeshCollider>()->SetMesh(Asset<MeshFile>(file));
    const Ref<MeshRenderer> renderer = node->Add<MeshRenderer>();
    renderer->SetMesh(Make<Mesh>(std::move(data)));
    renderer->SetMaterial(0, material ? material.Get() : Resources::Load<Material>("plain"));
}

}  // namespace torvex::game
