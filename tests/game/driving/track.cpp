/*
 * Turns a Plan into a drivable track. The constructor first solves the lengths of the free
 * straights of a closed plan and then lays a spline through control points along the sections.
 * Build writes course, zones, finish line and boost volumes as YAML, instantiates that, and adds
 * the ground and wall meshes, which it samples from the same spline. Sections are laid out flat
 * from the origin with heading 0; heights come in separately from the distance travelled.
 */
#include "game/driving/track.h"

#include "engine/object/layers.h"
#include "engine/physics/physics.h"

namespace torvex::game {
namespace {

constexpr float kPointSpacing = 12;  // metres between control points
constexpr float kMeshSpacing = 2;    // metres between cross-sections
constexpr float kWallHeight = 3;
constexpr float kLip = 0.3f;  // where a jump's ramp ends, as a fraction of its length

// Heading 0 looks along +z and a growing heading turns towards +x, which is to the right.
Vector3 Direction(float heading) { return {std::sin(heading), 0, std::cos(heading)}; }

// The way from a section's start to a place in it, for a start heading of 0.
Vector3 Way(const Section& section, float distance) {
    // A straight needs its own case, since its radius would be a division by zero. For a left bend
    // radius and angle are both negative, so x goes negative while z still grows. A right bend of
    // 90 degrees with a radius of 100 ends at (100, 0, 100).
    if (section.turn == 0) return {0, 0, distance};
    const float radius = section.length / Radians(section.turn), angle = distance / radius;
    return {radius * (1 - std::cos(angle)), 0, radius * std::sin(angle)};
}

// Lays z along the heading and x to the right of it; y is dropped, which suits the flat ways it is
// used for.
Vector3 Turned(const Vector3& v, float heading) {
    return Direction(heading) * v.z + Direction(heading + kPi / 2) * v.x;
}

// The mesh must already have a part, which meshOf sees to. Both triangles wind the same way: with
// a left of b, the cross product of their edges points up.
void AddStrip(MeshData& mesh, const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d) {
    const auto first =
        static_cast<uint32_t>(mesh.vertices.size());  // a, b across; c, d the same one step ahead
    for (const Vector3& corner : {a, b, c, d}) mesh.vertices.push_back({corner});
    for (const uint32_t index : {0u, 2u, 1u, 1u, 2u, 3u}) mesh.parts.front().indices.push_back(first + index);
}

std::string Numbers(const Vector3& v) {
    return "[" + std::to_string(v.x) + ", " + std::to_string(v.y) + ", " + std::to_string(v.z) + "]";
}

}  // namespace

TestTrack::TestTrack(const Plan& plan) : m_plan(plan) {
    // Has to happen before the centre line is made, which reads the solved lengths. They go into
    // the track's own copy of the plan, so the caller's plan keeps its old ones and GetPlan
    // returns the new.
    if (plan.isClosed) CloseCircuit();
    m_spline = Spline(CentreLine(), plan.isClosed);
}

// Two straights stretch until the last section ends where the first one starts.
void TestTrack::CloseCircuit() {
    // The fixed sections leave a gap between end and start. The two free straights have known
    // directions, so their lengths follow from two linear equations: first * axis[0] + second *
    // axis[1] = gap.
    auto& sections = m_plan.sections;
    Vector3 gap{0}, axis[2] = {gap, gap};
    float heading = 0;
    for (int i = 0; i < static_cast<int>(sections.size()); ++i) {
        const Section& section = sections[static_cast<size_t>(i)];
        bool isFree = false;
        for (size_t k = 0; k < 2; ++k) {
            // A free straight gives its direction instead of a way, so the length written in the
            // plan is ignored.
            if (i != m_plan.freeStraights[k]) continue;
            axis[k] = Direction(heading);
            isFree = true;
        }
        if (!isFree) gap -= Turned(Way(section, section.length), heading);
        heading += Radians(section.turn);
    }
    // The sine of the angle between the two straights. Near 0 they are parallel and can't close a
    // gap sideways; below 0.1, or some 6 degrees, the plan is refused, which also keeps the
    // divisions below away from zero.
    const float area = axis[0].x * axis[1].z - axis[0].z * axis[1].x;
    // The turns must add up to whole circles. Those of TestCircuit make 80 - 50 + 150 + 40 - 80 +
    // 40 + 130 - 90 + 140 = 360 degrees.
    if (std::abs(std::remainder(heading, 2 * kPi)) > 0.001f || std::abs(area) < 0.1f)
        throw Error("The track's bends don't add up to a circuit.");
    const float first = (gap.x * axis[1].z - gap.z * axis[1].x) / area;
    const float second = (axis[0].x * gap.z - axis[0].z * gap.x) / area;
    // Also catches negative solutions, for which a straight would have to run backwards.
    if (first < 20 || second < 20) throw Error("The track's free straights would be too short.");
    sections[static_cast<size_t>(m_plan.freeStraights[0])].length = first;
    sections[static_cast<size_t>(m_plan.freeStraights[1])].length = second;
}

float TestTrack::Height(float distance) const {
    float height = -m_plan.slope * distance;
    // Hills that overlap add up. A round one 180 m long and 5 m high is at 2.5 m after 45 m and at
    // its full height after 90 m.
    for (const Hill& hill : m_plan.hills) {
        const float t = (distance - hill.start) / hill.length;
        if (t <= 0 || t >= 1) continue;
        // Rises in a straight line to the lip and falls in another to the end. A jump of 60 m and
        // 2.2 m is 1.1 m high after 9 m, 2.2 m after 18 m, and back at 1.1 m after 39 m.
        const float ramp = t < kLip ? t / kLip : 1 - (t - kLip) / (1 - kLip);
        height += hill.height * (hill.isJump ? ramp : (1 - std::cos(t * 2 * kPi)) / 2);
    }
    return height;
}

std::vector<SplinePoint> TestTrack::CentreLine() const {
    std::vector<float> corners;  // of the jumps: two control points side by side keep a lip sharp
    // A jump from 950 m with a length of 60 m gives corners at 950, 968, 969.2 and 1010 m.
    for (const Hill& hill : m_plan.hills)
        if (hill.isJump)
            for (const float t : {0.0f, kLip, kLip + 0.02f, 1.0f})
                corners.push_back(hill.start + hill.length * t);
    const auto isCorner = [&](float distance) {
        return std::find(corners.begin(), corners.end(), distance) != corners.end();
    };

    // Keeps 1.5 m from either edge of the road: 5.5 m to each side for a width of 14 m.
    const float bound = m_plan.roadWidth / 2 - 1.5f;
    std::vector<SplinePoint> points;
    Vector3 start{0};
    float heading = 0, travelled = 0;
    for (const Section& section : m_plan.sections) {
        std::vector<float> stops;
        // Rounding makes the points of a section evenly spaced, near to the wanted distance: 370 m
        // give 31 gaps of 11.9 m. A short section still gets the point at its start. Its end is
        // left out, as it is the start of the next one.
        const int count = std::max(1, static_cast<int>(std::round(section.length / kPointSpacing)));
        for (int i = 0; i < count; ++i)
            stops.push_back(section.length * static_cast<float>(i) / static_cast<float>(count));
        for (const float corner : corners) {
            // A corner exactly on a border belongs to the later section, so it isn't added twice.
            if (corner < travelled || corner >= travelled + section.length) continue;
            // Regular points less than 6 m from a corner would blunt it and go. The section's
            // start stays, and so do other corners: 968 survives when 969.2 is added.
            std::erase_if(stops, [&](float stop) {
                return stop > 0 && std::abs(travelled + stop - corner) < kPointSpacing / 2 &&
                       !isCorner(travelled + stop);
            });
            stops.push_back(corner - travelled);
        }
        // The corners were appended at the end, but the spline needs its points in order of
        // travel.
        std::sort(stops.begin(), stops.end());
        for (const float stop : stops) {
            Vector3 place = start + Turned(Way(section, stop), heading);
            place.y = Height(travelled + stop);
            points.push_back({place, kUp, {{}, {}, {-bound, bound, 0}}});
        }
        start += Turned(Way(section, section.length), heading);
        heading += Radians(section.turn);
        travelled += section.length;
    }
    // An open track needs a point at its very end; a closed one runs back to its first point.
    if (!m_plan.isClosed)
        points.push_back({start + Vector3(0, Height(travelled), 0), kUp, {{}, {}, {-bound, bound, 0}}});
    return points;
}

// The doubled braces are Format's way to write a single one. The finish line and the boost volumes
// are children of the track like Course and Zones.
std::string TestTrack::Text() const {
    std::string points, braking, limits, drifts, boosts, volumes;
    for (const SplinePoint& point : m_spline.Points())
        points += Format("        - {{position: {0}, values: [[0, 0, 0], [0, 0, 0], {1}]}}\n",
                         Numbers(point.position), Numbers(point.values[2]));
    float start = 0;
    for (const Section& section : m_plan.sections) {
        const float end = start + section.length;
        // Zones are stored as fractions of the spline, while the plan counts in metres.
        const auto tf = [&](float distance) { return std::to_string(m_spline.TF(distance)); };
        // The exit is at most half-way through the bend, so it comes before the limit's centre at
        // 0.65 of it. A bend of 50 mph is limited to 52.5 up to there and to 70 at its end.
        if (section.speed > 0) {
            // The exit lies inside the bend: only there the road 30 m back shows where its inside is.
            const float exit = start + std::min(25.0f, section.length / 2);
            braking += Format(
                "        - {{m_exitSplineTF: {0}, m_exitInnerSpeed: {1}, m_exitCentreSpeed: {2}, "
                "m_exitOuterSpeed: {3}, m_exitInsideWidth: {4}, m_exitOutsideWidth: {4}}}\n",
                tf(exit), ToInt32(section.speed * 1.1f), ToInt32(section.speed),
                ToInt32(section.speed * 0.95f), m_plan.roadWidth / 2);
            // Hold the speed through the first two thirds, then let the car pull out of the bend.
            limits += Format(
                "        - {{m_startTF: {0}, m_centerTF: {1}, m_endTF: {2}, m_startSpeedLimit: {3}, "
                "m_centerSpeedLimit: {3}, m_exitSpeedLimit: {4}}}\n",
                tf(exit), tf(start + 0.65f * section.length), tf(end), section.speed * 1.05f,
                section.speed * 1.4f);
        }
        // Covers the whole section and doesn't depend on a speed, so a straight can be a drift
        // zone too.
        if (section.isDrift)
            drifts += Format("        - {{m_startTF: {0}, m_endTF: {1}}}\n", tf(start), tf(end));
        start = end;
    }
    const auto gate = [&](const std::string& name, float distance, const char* layer,
                          const char* components) {
        const Pose pose = PoseAt(distance, 0);
        // Wide enough that no car passes beside it: the box spans the road and both run-offs, 14 +
        // 2 * 4 = 22 m by default. It is 4 m high and centred 2 m up, so it stands on the road.
        const float width = m_plan.roadWidth + 2 * m_plan.runOffWidth;
        const Vector3 turn = ToEuler(pose.rotation);
        return Format(
            "- {{node: {0}, tag: {0}, layer: {1}, position: {2}, rotation: {3}, components: [{{BoxCollider: "
            "{{m_isTrigger: true, m_size: [{4}, 4, 4]}}}}{5}]}}\n",
            name, layer, Numbers(pose.Point({0, 2, 0})), Numbers(turn), width, components);
    };
    for (size_t i = 0; i < m_plan.boostVolumes.size(); ++i) {
        const std::string name = "Boost" + std::to_string(i);
        // The track refers to the volumes by node name, so this list and the nodes must use the
        // same names.
        boosts += (i ? ", " : "") + name;
        volumes += gate(name, m_plan.boostVolumes[i], "RaceVolume", ", RaceBoostVolume");
    }
    // An empty list is written out as [], as the bare key would be a null in YAML.
    const auto list = [](const std::string& items) { return items.empty() ? " []\n" : "\n" + items; };
    return "node: Track\ncomponents:\n"
           "- TrackData: {m_spline: Course, m_finishLineCollider: Finish, m_trackDriftZones: Zones, "
           "m_trackBrakingZones: Zones, m_trackSpeedLimitZones: Zones, m_applyCarSpecificSpeedLimit: true, "
           "m_trackBoostVolumes: [" +
           boosts +
           "]}\nchildren:\n- node: Course\n  components:\n  - SplinePath:\n      m_spline:\n        "
           "m_isClosed: " +
           (m_plan.isClosed ? "true" : "false") + "\n        m_points:\n" + points +
           "- node: Zones\n  components:\n  - TrackBrakingZones:\n      m_zones:" + list(braking) +
           "  - TrackSpeedLimitZones:\n      m_zones:" + list(limits) +
           "  - TrackDriftZones:\n      m_zones:" + list(drifts) +
           gate("Finish", m_plan.finishLine, "FinishLine", "") + volumes;
}

Pose TestTrack::PoseAt(float distance, float offset) const {
    const Spline::Frame frame = m_spline.At(m_spline.TF(distance));
    return {frame.position + frame.right * offset, frame.Rotation()};
}

// Leaves the TestTrack unchanged, so one of them can serve for many races.
Ref<TrackData> TestTrack::Build() const {
    const Ref<Node> track =
        Instantiate(*Template::FromYaml(ParseYaml(Text(), "Track"), "Track", LogContentError));
    BuildGround(track);
    return track->Find<TrackData>();
}

void TestTrack::BuildGround(const Ref<Node>& track) const {
    std::map<std::string, MeshData> meshes;  // by layer
    const auto meshOf = [&](const char* layer) -> MeshData& {
        MeshData& mesh = meshes[layer];
        // AddStrip writes into the first part, so a new mesh gets one straight away.
        if (mesh.parts.empty()) mesh.parts.push_back({layer, {}});
        return mesh;
    };

    // Distances from the centre line: 7, 11 and 26 m with the plan's defaults.
    const float road = m_plan.roadWidth / 2, edge = road + m_plan.runOffWidth,
                outside = edge + m_plan.resetWidth;
    // Cut to a whole number, so the steps are a little longer than kMeshSpacing and the last one
    // ends exactly at the spline's end.
    const int count = static_cast<int>(m_spline.Length() / kMeshSpacing);
    const auto frameOf = [&](int i) {
        return m_spline.At(
            m_spline.TF(m_spline.Length() * static_cast<float>(i) / static_cast<float>(count)));
    };
    size_t section = 0;
    float sectionEnd = m_plan.sections[0].length;
    for (int i = 0; i < count; ++i) {
        const Spline::Frame from = frameOf(i), to = frameOf(i + 1);
        const auto place = [](const Spline::Frame& frame, float offset, float up = 0) {
            return frame.position + frame.right * offset + Vector3(0, up, 0);
        };
        // Moves on to the section in which this strip begins, over several at once if they are
        // very short. The second condition holds on to the last section when the spline is longer
        // than the sections' sum.
        while (m_spline.Length() * static_cast<float>(i) / static_cast<float>(count) > sectionEnd &&
               section + 1 < m_plan.sections.size())
            sectionEnd += m_plan.sections[++section].length;
        // The run-off gets the same surface as the road.
        AddStrip(meshOf(m_plan.sections[section].surface), place(from, -edge), place(from, edge),
                 place(to, -edge), place(to, edge));
        for (const float side : {-1.0f, 1.0f}) {
            AddStrip(meshOf("Reset"), place(from, edge * side), place(from, outside * side),
                     place(to, edge * side), place(to, outside * side));
            // The walls reach 1 m below the ground, so no gap is left at their foot.
            AddStrip(meshOf("WallCollision"), place(from, edge * side, -1),
                     place(from, edge * side, kWallHeight), place(to, edge * side, -1),
                     place(to, edge * side, kWallHeight));
        }
    }
    for (const auto& [layer, data] : meshes) {
        const Ref<Node> node = Node::Make(layer, track);
        // The layer must be known under this name, and so must a section's surface, since it is
        // used as one.
        node->SetLayer(*Layers::Find(layer));
        const auto file = Make<MeshFile>();
        file->data = data;
        node->Add<MeshCollider>()->SetMesh(Asset<MeshFile>(file));
    }
}

// A fast bend, a crest, a hairpin to drift through, a jump, a chicane and two long drifts.
Plan TestCircuit(const char* surface) {
    // The length of the arc: 90 m of radius and 80 degrees give 125.7 m. It has to be positive for
    // left bends too.
    const auto bend = [](float radius, float turn, float mph, bool isDrift = false) {
        return Section{radius * Radians(std::abs(turn)), turn, mph, isDrift};
    };
    Plan plan;
    plan.sections = {{370},
                     bend(90, 80, 95),
                     {190},
                     bend(70, -50, 85),
                     {40},
                     bend(32, 150, 50, true),
                     {280},
                     bend(55, 40, 66),
                     bend(55, -80, 66),
                     bend(55, 40, 66),
                     {60},
                     bend(60, 130, 70, true),
                     {50},
                     bend(55, -90, 66),
                     {60},
                     bend(60, 140, 70, true)};
    for (Section& section : plan.sections) section.surface = surface;
    // These are indices into the list above, the sections of 280 and 60 m, whose lengths get
    // replaced. A section inserted before them shifts them, and also the drift bends that
    // ALapWithOneDriftHasItEachTime picks by index.
    plan.freeStraights = {6, 14};
    // The crest from 500 to 680 m fits into the straight from 496 to 686 m. The jump is on the
    // first free straight, which begins at about 871 m.
    plan.hills = {{500, 180, 5}, {950, 60, 2.2f, true}};
    plan.boostVolumes = {200, 520};
    return plan;
}

Plan Straight(float length, float slope) {
    Plan plan;
    plan.sections = {{length}};
    plan.isClosed = false;
    plan.slope = slope;
    plan.roadWidth = 400;
    return plan;
}

}  // namespace torvex::game
