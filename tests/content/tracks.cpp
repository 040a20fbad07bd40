// The game's tracks, as the build has made them.
#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "core/error.h"
#include "core/files.h"
#include "core/list.h"
#include "core/mesh_group.h"
#include "generator/forms/shapes.h"
#include "generator/sheets/sheet.h"
#include "generator/tracks/far_look.h"
#include "generator/tracks/inspection.h"
#include "generator/tracks/scenery.h"
#include "generator/tracks/sightlines.h"
#include "generator/tracks/things.h"
#include "generator/tracks/track_files.h"

namespace torvex::generator {
namespace {

const std::string kContent = TORVEX_SOURCE "/content/", kMeshes = TORVEX_BUILD "/content/meshes/";

Layout ReadLayout(const std::string& name) {
    return Layout::Read(Description::FromFile(kContent + "tracks/" + name + ".yaml"), name);
}

// Keeps the order of the Tracks table: element n belongs to row n, which lets a test walk both
// side by side.
std::vector<Layout> AllLayouts() {
    const Sheet table(kContent + "tables", "Tracks");
    std::vector<Layout> layouts;
    for (size_t row = 0; row < table.Rows(); ++row)
        layouts.push_back(ReadLayout(table.Cell(row, "trackprefab")));
    return layouts;
}

TEST(MadeTracks, AreAsTheTableSays) {
    const Sheet table(kContent + "tables", "Tracks");
    const std::vector<Layout> layouts = AllLayouts();
    for (size_t row = 0; row < table.Rows(); ++row) {
        const Layout& layout = layouts[row];
        SCOPED_TRACE(layout.name);
        const float length = layout.isClosed ? RoadLine(layout).Length() : layout.finish - layout.start;
        EXPECT_NEAR(length, std::stof(table.Cell(row, "lengthmetres")), 15);
        EXPECT_EQ(layout.isClosed, table.Cell(row, "closedloop") == "TRUE");
        EXPECT_EQ(layout.laps, std::stoi(table.Cell(row, "laps")));
        EXPECT_FALSE(layout.boosts.empty());
    }
}

TEST(MadeTracks, HaveTheBendsForEveryDriftThatALadderAsksFor) {
    const Sheet rungs(kContent + "tables", "LadderRungs");
    for (size_t row = 0; row < rungs.Rows(); ++row) {
        if (rungs.Cell(row, "winConditionType") != "DriftingDistance") continue;
        const Layout layout = ReadLayout(rungs.Cell(row, "raceTrack"));
        float lap = 0;
        for (const Layout::Stretch& drift : layout.drifts) lap += drift.to - drift.from;
        // The ladder may ask for at most 70 percent of the drift stretches in all laps: with 100 m
        // of them to a lap and 3 laps, 210 m.
        EXPECT_LE(std::stof(rungs.Cell(row, "winConditionRequirement")),
                  0.7f * lap * std::stof(rungs.Cell(row, "lapCount")))
            << rungs.Cell(row, "event") << ", rung " << rungs.Cell(row, "rung");
    }
}

// Height of the ground at a place, from triangles seen from above; none in a gap. A bridge above or a road below is
// not this ground.
std::optional<float> HeightAt(const MeshData& mesh, const Vector3& p) {
    for (const MeshData::Part& part : mesh.parts)
        for (size_t i = 0; i < part.indices.size(); i += 3) {
            const Vector3& a = mesh.vertices[part.indices[i]].position;
            const Vector3 b = mesh.vertices[part.indices[i + 1]].position - a;
            const Vector3 c = mesh.vertices[part.indices[i + 2]].position - a;
            const float area = b.x * c.z - b.z * c.x, x = p.x - a.x, z = p.z - a.z;
            // v and w say how far p lies along the edges b and c, seen from above. With b = (2, 0)
            // and c = (0, 2) in x and z and p at (1, 0.5), area is 4, v is 0.5 and w is 0.25.
            // Their sum is under 1, so p is inside, and its height is a.y + 0.5 b.y + 0.25 c.y. An
            // upright triangle has area 0, and the infinite or undefined results fail the
            // condition below.
            const float v = (x * c.z - z * c.x) / area, w = (b.x * z - b.z * x) / area;
            // The small margin lets a point on a shared edge count as inside. The 4 m are measured
            // from the triangle's first corner, not from its height at p.
            if (v >= -1e-4f && w >= -1e-4f && v + w <= 1 + 1e-4f && std::fabs(a.y - p.y) < 4)
                return a.y + v * b.y + w * c.y;
        }
    return {};
}

// A wheel finds every gap: between road and run-off, and between one piece of ground and the next.
TEST(MadeTracks, RoadAndRunOffHaveNoGaps) {
    for (const Layout& layout : AllLayouts()) {
        SCOPED_TRACE(layout.name);
        MeshData ground;
        for (const char* floor : {"Road", "RoadBeach", "RoadWater", "Mud", "DeepMud", "Beach", "Water",
                                  "DeepWater", "RoadRunOff", "RoadRunOffBeach", "RoadRunOffRoad",
                                  "MudRunOff", "BeachRunOff", "WaterRunOff"})
            if (const auto bytes = ReadFile(kMeshes + layout.name + "_" + floor + ".mesh"))
                MeshGroup::Shelve(ground, MeshData::FromBytes(*bytes));
        const RoadLine road(layout);
        Dice dice(7);
        for (int i = 0; i < 200; ++i) {
            const Section s = road.Between(dice.Range(1, road.Length() - 3));
            // Reaches up to 0.6 m past the road's edge on both sides, so the seam to the run-off
            // is tried as well.
            const Vector3 p = s.Point(dice.Range(-1, 1) * (s.half + 0.6f));
            const auto height = HeightAt(ground, p);
            // Has to be an ASSERT: the next line reads the height, which an empty optional doesn't
            // have.
            ASSERT_TRUE(height) << "a gap at " << s.distance << " m";
            EXPECT_NEAR(*height, p.y, 0.12f) << "a step at " << s.distance << " m";
        }
    }
}

// Who drives beside the run-off slides along a wall that begins there. It only ends near another part of the road.
TEST(MadeTracks, NobodyHitsTheEndOfAWall) {
    constexpr float kClear = 4;  // metres between a wall's end and the run-off
    for (const Layout& layout : AllLayouts()) {
        const auto read = [&](const std::string& layer) {
            const auto bytes = ReadFile(kMeshes + layout.name + "_" + layer + ".mesh");
            return bytes ? MeshData::FromBytes(*bytes) : MeshData();
        };
        MeshData runOff;
        for (const char* verge : {"RoadRunOff", "RoadRunOffBeach", "RoadRunOffRoad", "MudRunOff",
                                  "BeachRunOff", "WaterRunOff"})
            MeshGroup::Shelve(runOff, read(verge));
        const RoadLine road(layout);
        std::set<std::string> ends;  // in metres along the road
        for (const Vertex& v : read("WallCollision").vertices) {
            if (std::fabs(v.normal.y) > 0.5f) continue;
            const auto distanceTo = [&](const Section& s) { return glm::distance(s.at, v.position); };
            const Section& near = *std::ranges::min_element(road.Sections(), {}, distanceTo);
            // An open road has to stop somewhere, so walls across its first and last 20 m are no
            // fault.
            const bool isEndOfRoad =
                !road.IsClosed() && (near.distance < 20 || near.distance > road.Length() - 20);
            // Keeps faces turned along the road, within about 14 degrees, which is what a wall's
            // end shows to a driver. The long sides look across the road and give a value near 0.
            if (isEndOfRoad || std::fabs(Dot(v.normal, near.ahead)) < 0.97f) continue;
            // Another part of the road means sections 80 m or more away along it. If one lies
            // within 50 m of the corner, the wall may end there. On a closed road the shorter way
            // round counts: with a length of 1000 m, 990 and 10 are 20 m apart, not 980.
            const bool isAlone = std::ranges::all_of(road.Sections(), [&](const Section& s) {
                const float apart = std::fabs(s.distance - near.distance);
                return std::min(apart, road.IsClosed() ? road.Length() - apart : apart) < 80 || distanceTo(s) > 50;
            });
            const float side = Dot(v.position - near.at, near.right) > 0 ? 1.0f : -1.0f;
            // Steps 4 m from the wall towards the road, whichever side the wall is on. Run-off at
            // that place means that a car driving on it can meet the wall's end head-on.
            if (isAlone && HeightAt(runOff, v.position - near.right * (side * kClear)))
                ends.insert(std::to_string(int(near.distance)));
        }
        EXPECT_TRUE(ends.empty()) << layout.name << ": " << Join(ends, " ");
    }
}

// Also in scenes without day and night, which show a set of their own, and in smash races.
TEST(MadeTracks, EveryDaytimeRaceHasTheLightOfItsLayout) {
    for (const Layout& layout : AllLayouts()) {
        if (layout.dayLight.empty()) continue;
        const std::string track =
            ReadFile(TORVEX_BUILD "/content/templates/" + layout.name + ".yaml").value_or("");
        const std::string light = "TrackLight: {m_environment: " + layout.dayLight;
        int sets = 0;
        for (size_t at = track.find(light); at != track.npos; at = track.find(light, at + 1)) ++sets;
        // Two sets are expected anyway, one more for a smash race, and one more if the night has
        // the same light, because the search finds that too. A smash race with one light for day
        // and night has 4.
        EXPECT_EQ(sets, 2 + !layout.smash.empty() + (layout.nightLight == layout.dayLight)) << layout.name;
    }
}

TEST(Sightlines, EndAtARidgeAcrossTheRoad) {
    Layout layout;
    layout.legs = {{.length = 1000}};
    const RoadLine road(layout);
    Stretches land;
    Mesh& ground = land[0];
    // Each p is a distance along the road and a height. The land lies 1 m under the road and rises
    // to a ridge of 40 m at 450, between 400 and 500.
    for (const Vector2 p : {Vector2(-100, -1), {400, -1}, {450, 40}, {500, -1}, {1100, -1}})
        for (const float x : {-400.0f, 400.0f}) ground.Add({{x, p.y, p.x}, kUp});
    // The vertices come in pairs, one pair for each p. This order walks round the quad; with the
    // last two swapped its sides would cross.
    for (uint32_t i = 0; i < 8; i += 2) ground.AddQuad("ground", i, i + 1, i + 3, i + 2);

    Sightlines sightlines(road, land);
    enum { Before, Behind, Tower };
    sightlines.Add(Before, {-5, 0, 200}, {5, 6, 210});
    sightlines.Add(Behind, {-5, 0, 800}, {5, 6, 810});
    // Seen from the start of the road, the line to the tower's top is about 67 m high at the
    // ridge, 120 * 450 / 800, and clears its 40 m. The line to the top of Behind is about 3 m high
    // there and ends at the slope.
    sightlines.Add(Tower, {-5, 0, 800}, {5, 120, 810});
    const std::vector<Sightlines::View> views = sightlines.Views();
    EXPECT_EQ(views.front().seen, (std::set<int>{Before, Tower}));
    EXPECT_EQ(views.back().seen, (std::set<int>{Behind, Tower}));
}

// Land, edges and things, each stretch against the road that it belongs to.
TEST(MadeTracks, NothingReachesIntoTheRoadsClearSpace) {
    for (const Layout& layout : AllLayouts()) {
        const RoadLine road(layout);
        const MeshData models =
            MeshData::FromBytes(ReadFile(kMeshes + layout.name + "_Models.mesh").value_or(""));
        std::string faults;
        // The stretch at the end of the road isn't looked at: the loop stops when no full stretch
        // is left before the end.
        for (float from = 0; from < road.Length() - kStretch; from += kStretch) {
            const auto file = [&](const char* kind) {
                return ReadFile(kMeshes + layout.name + "_" + kind + std::to_string(StretchOf(from)) +
                                ".mesh");
            };
            MeshData mesh = MeshData::FromBytes(file("Land").value_or(""));
            if (const auto things = file("Near"))
                MeshGroup::Shelve(mesh, MeshGroup::FromBytes(*things)->Merge(models));
            const Vector3 middle = road.At(from + kStretch / 2).at;
            const auto intrudes = [&](const Vertex& v) {
                // Positions in these meshes count from the middle of the stretch, which is added
                // again below. Vertices more than 45 m from it are passed over.
                if (Dot(v.position, v.position) > 45 * 45) return false;
                for (float at = from; at < from + kStretch; at += RoadLine::kStep) {
                    const Section& s = road.At(at);
                    const Vector3 d = v.position + middle - s.at;
                    // The clear space is a box around the section: 1 m ahead and behind, 0.2 m
                    // short of the road's edge on both sides, and from 0.35 to 3.9 m above it. A
                    // kerb of 0.3 m and a bridge at 4 m both pass.
                    if (std::fabs(Dot(d, s.ahead)) < 1 && std::fabs(Dot(d, s.right)) < s.half - 0.2f &&
                        Dot(d, s.up) > 0.35f && Dot(d, s.up) < 3.9f)
                        return true;
                }
                return false;
            };
            if (std::any_of(mesh.vertices.begin(), mesh.vertices.end(), intrudes))
                faults += " " + std::to_string(int(from));
        }
        EXPECT_EQ(faults, "") << "metres along " << layout.name;
    }
}

TEST(MadeTracks, ALandmarkOnTheRoadStopsTheBuild) {
    Layout layout = ReadLayout("TracksAndLaps_9_3");
    layout.pieces.push_back({.kind = "thimble", .at = 200, .aside = 9, .line = 44});
    Output output(testing::TempDir() + "landmark");
    try {
        WriteTrack(output, ReadPlace(kContent + "places/" + layout.place + ".yaml"), layout);
        ADD_FAILURE() << "it was built";
    } catch (const ContentError& error) {
        EXPECT_TRUE(std::string(error.what())
                        .starts_with("TracksAndLaps_9_3.yaml:44: this thimble stands on the road at"))
            << error.what();
    }
    std::filesystem::remove_all(testing::TempDir() + "landmark");
}

// Builds road and land from the layout it is given, so a test can change the layout between two
// calls. An empty text means that the inspection found no fault.
std::string FaultOf(const Scenery& scenery, const Place& place, const Layout& layout) {
    const RoadLine road(layout);
    try {
        InspectScenery(scenery, place, layout, road, Land(place, layout, road));
    } catch (const ContentError& error) {
        return error.what();
    }
    return "";
}

TEST(MadeTracks, PeopleBeforeTheBarrierAndWhatHangsInTheAirStopTheBuild) {
    const Layout layout = ReadLayout("TracksAndLaps_9_3");  // tyres stand 5 m from its road
    const Place place = ReadPlace(kContent + "places/" + layout.place + ".yaml");
    const RoadLine road(layout);
    const Land land(place, layout, road);
    const Section& s = road.At(200);
    struct Case {
        const char* kind;
        float out, high;  // metres from the road's edge, and above the land
        const char* fault;
    };
    // The tyres stand 5 m out, so a person at 3 m is in front of them and one at 7 m is behind.
    const Case cases[] = {{"person", 3, 0, "TracksAndLaps_9_3; before the barrier: person at 200 m"},
                          {"person", 7, 0, ""},
                          {"tree", 20, 3, "TracksAndLaps_9_3; in the air: tree at 200 m"},
                          {"tree", 20, 0, ""},
                          {"flag", 20, 3, "TracksAndLaps_9_3; in the air: flag at 200 m"}};
    for (const Case& c : cases) {
        Vector3 foot = s.Point(-s.half - c.out);
        foot.y = land.Height({foot.x, foot.z}) + c.high;
        const Scenery scenery{.models = {{c.kind, {}}}, .things = {{0, 0, glm::translate(Matrix4(1), foot)}}};
        EXPECT_EQ(FaultOf(scenery, place, layout), c.fault) << c.kind << " " << c.out << " m out";
    }
}

TEST(MadeTracks, PlantsInStandsWiresWithoutAPoleAndArrowsUnderWaterStopTheBuild) {
    Layout layout = ReadLayout("Tier2_1_AroundTown");
    const Place place = ReadPlace(kContent + "places/" + layout.place + ".yaml");
    const RoadLine road(layout);
    const Land land(place, layout, road);
    const auto at = [&](float distance, float aside) {
        Vector3 foot = road.At(distance).Point(aside);
        foot.y = land.Height({foot.x, foot.z});
        return glm::translate(Matrix4(1), foot);
    };
    Scenery scenery{.models = {BuildThing("stand", place, 1), {"cactus", {}}, {"telegraphwires", {}}},
                    .things = {{0, 0, at(100, 30)}, {1, 0, at(100, 30) * glm::translate(Matrix4(1), {2, 0, 3})}}};
    EXPECT_EQ(FaultOf(scenery, place, layout), "Tier2_1_AroundTown; in a stand: cactus at 0 m");
    scenery.things = {{2, 1, at(100, 30)}};
    EXPECT_TRUE(FaultOf(scenery, place, layout)
                    .starts_with("Tier2_1_AroundTown; without a pole: telegraphwires at 60 m"));
    scenery.things.clear();
    EXPECT_EQ(FaultOf(scenery, place, layout), "");
    // The lake reaches 20 m both ways from 300 m, so the road is under water from about 280 m on,
    // hence a distance that begins with 2.
    layout.lakes.push_back({.at = 300, .aside = 0, .half = Vector2(20), .below = -1});
    EXPECT_TRUE(FaultOf(scenery, place, layout).starts_with("Tier2_1_AroundTown; under water: the racing line at 2"));
}

TEST(MadeTracks, WaterAndLandOverTheRoadStopTheBuild) {
    Layout layout{.name = "Straight"};
    layout.legs = {{.length = 400}};
    const RoadLine road(layout);
    struct Case {
        const char* name;
        float high;  // above the road
        const char* fault;
    };
    // A fault needs something between the road and the top of its clear space: -0.3 m is under the
    // surface, 6 m is high over it, 1.2 m is in between. The triangle begins at 180 m, where the
    // fault is expected.
    const Case cases[] = {{"below the road", -0.3f, ""},
                          {"a lake", 1.2f, "Straight; water over the road at 180 m"},
                          {"rock over a tunnel", 6, ""}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Stretches land;
        Mesh& water = land[3];  // its corners lie beside the road
        for (const Vector2 p : {Vector2(-200, 180), {200, 180}, {0, 220}})
            water.Add({{p.x, c.high, p.y}, kUp});
        water.AddTriangle("water", 0, 1, 2);
        std::string fault;
        try {
            InspectLand(land, layout, road);
        } catch (const ContentError& error) {
            fault = error.what();
        }
        EXPECT_EQ(fault, c.fault);
    }
}

// A wall with a chimney and a wire, 10 m wide.
TEST(FarLook, LeavesOutWhatIsTooThinButNeverTheWholeThing) {
    Mesh house, pole;
    Box(house, "tiles", {0, 3, 0}, {5, 3, 0.5f}, 0, Vector4(1));
    Box(house, "glow", {2, 6.4f, 0}, {0.3f, 0.4f, 0.3f}, 0, Vector4(1));
    Box(house, "steel", {0, 5, 0.6f}, {5, 0.02f, 0.02f}, 0, Vector4(1));
    Box(pole, "steel", {0, 4, 0}, {0.1f, 4, 0.1f}, 0, Vector4(1));
    constexpr size_t kBox = 10;  // triangles that don't look down
    struct Case {
        const char* name;
        const Mesh& mesh;
        float thin;
        size_t triangles;
    };
    // At 0.2 the wire, 0.04 m thick, goes, and wall and chimney leave 20 triangles. At 1 the
    // chimney, 0.6 m wide, goes as well, leaving 10. The pole is thinner than 1, too, but nothing
    // would be left without it, so it stays.
    for (const Case& c :
         {Case{"the wire goes", house, 0.2f, 2 * kBox}, Case{"the chimney, too", house, 1, kBox},
          Case{"nothing else is left", pole, 1, kBox}}) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(WithoutDetails(c.mesh, c.thin).Triangles(), c.triangles);
    }
    const Mesh plain = InOneColour(house);
    ASSERT_EQ(plain.slots.size(), 2u) << "lamps shine on";
    const Vector4 roof = plain.vertices[plain.slots.at("distant").back()].colour;
    // Wall and wire share this slot: 12 triangles of 3 indices make 36 for each, so here the
    // undersides are still there. The glowing chimney keeps a slot of its own.
    EXPECT_EQ(plain.slots.at("distant").size(), 2 * 36u);
    EXPECT_EQ(roof.w, 1);
}

TEST(MeshGroups, CopiesStandWhereTheyArePutAndMirroredOnesStillFaceOutwards) {
    const MeshData leaf{{{{0, 0, 0}}, {{0, 0, 1}}, {{1, 0, 0}}}, {{"leaf", {0, 1, 2}}}};
    MeshData library;
    MeshGroup::Shelve(library, leaf);
    // This model lies behind the first leaf in the library, which is why merging with the bare
    // leaf fails at the end: that has just 3 vertices.
    const MeshGroup::Model second = MeshGroup::Shelve(library, leaf);
    glm::mat4x3 mirrored(1);
    // x is flipped, doubled and moved by 10, so the corner at x = 1 lands at 10 - 2 = 8.
    mirrored[0].x = -2, mirrored[3] = {10, 0, 0};
    const std::string bytes = MeshGroup{"Models", {{second}, {second, mirrored, {0.5f, 1, 2}}}}.ToBytes();

    const MeshData mesh = MeshGroup::FromBytes(bytes)->Merge(library);
    ASSERT_EQ(mesh.parts.size(), 1u);
    ASSERT_EQ(mesh.Triangles(), 2u);
    EXPECT_EQ(mesh.vertices[5].position, Vector3(8, 0, 0));
    EXPECT_EQ(mesh.vertices[5].colour, Vector4(0.5f, 1, 1, 1));
    for (const size_t first : {0, 3}) {
        const auto corner = [&](size_t k) {
            return mesh.vertices[mesh.parts[0].indices[first + k]].position;
        };
        // Flipping x reverses the way round a triangle: with its corners in the old order the
        // mirrored copy would give -2 here and face down. Merge has to reorder them.
        EXPECT_GT(Cross(corner(1) - corner(0), corner(2) - corner(0)).y, 0);
    }
    // Bytes of another kind give an empty result; a group that is cut short, or that reaches
    // beyond its library, throws.
    EXPECT_FALSE(MeshGroup::FromBytes(leaf.ToBytes()));
    EXPECT_THROW(MeshGroup::FromBytes(bytes.substr(0, bytes.size() - 1)), ContentError);
    EXPECT_THROW(MeshGroup::FromBytes(bytes)->Merge(leaf), ContentError);
}

}  // namespace
}  // namespace torvex::generator
