// What a track tells its cars, and the plain road for tracks that are still being shaped.
#include <gtest/gtest.h>

#include "engine/object/lifecycle.h"
#include "engine/physics/collider.h"
#include "game/tracks/create_track_mesh.h"
#include "game/tracks/track_racing_line.h"
#include "game/tracks/track_scene_names.h"
#include "game/tracks/track_zones.h"

namespace torvex::game {
namespace {

// The road test builds nodes, and they must not be left in the scene for the next test. The other
// tests work on splines and plain values.
class Tracks : public testing::Test {
protected:
    void TearDown() override {
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        Lifecycle::EndFrame();
    }
};

// Around a quarter of a circle of 100 m, to the left or to the right, after 200 m straight on.
Spline Bend(float side) {
    std::vector<SplinePoint> points;
    // The straight stops at 180 m, because the arc's first point, at angle 0, is the one at 200 m.
    // Starting both there would double the point.
    for (int i = 0; i < 10; ++i) points.push_back({{0, 0, static_cast<float>(i) * 20}});
    for (int i = 0; i <= 8; ++i) {
        // Eight steps of 11.25 degrees lead to 90, where the road is 100 m to the side and 300 m
        // ahead. The side's sign mirrors x alone, so both bends have the same length.
        const float angle = kPi / 2 * static_cast<float>(i) / 8;
        points.push_back({{side * 100 * (1 - std::cos(angle)), 0, 200 + 100 * std::sin(angle)}});
    }
    return Spline(std::move(points), false);
}

TEST_F(Tracks, TheInsideOfABendIsFaster) {
    for (const float side : {-1.0f, 1.0f}) {
        SCOPED_TRACE(side);
        const Spline spline = Bend(side);
        TrackBrakingZones::ZoneData zone;
        // 290 m lies 90 m into the arc, so the exit is well inside the bend, where the curve has a
        // clear inner side.
        zone.m_exitSplineTF = spline.TF(290);
        zone.m_exitInnerSpeed = 60;
        zone.m_exitCentreSpeed = 50;
        zone.m_exitOuterSpeed = 40;
        zone.m_exitInsideWidth = zone.m_exitOutsideWidth = 6;
        // This works out the direction to the apex from the spline at the exit, so the exit has to
        // be set before.
        zone.Setup(spline);
        const Spline::Frame exit = spline.At(zone.m_exitSplineTF);
        struct Case {
            const char* name;
            float inwards, speed;
        };
        // The middle itself is a step: whoever cuts the bend gains.
        for (const Case& c : {Case{"far outside", -20, 40}, Case{"outer edge", -6, 40},
                              Case{"just outside the middle", -0.1f, 45}, Case{"just inside it", 0.1f, 55},
                              Case{"inner edge", 6, 60}, Case{"far inside", 20, 60}}) {
            SCOPED_TRACE(c.name);
            // Multiplying by the side makes a positive offset point to the inside in both bends.
            // From the middle to either edge the speed runs from the mean to the edge's own: (50 +
            // 40) / 2 = 45 just outside and (50 + 60) / 2 = 55 just inside. Beyond the edges, 6 m
            // out, it stays at 40 or 60.
            EXPECT_NEAR(zone.CalculateBrakingZoneTargetSpeed(exit.position + exit.right * side * c.inwards),
                        c.speed, 0.5f);
        }
        // Setup isn't run again, so the speed is read when the target is worked out. The place
        // below is the outer edge, which gave 40 before.
        zone.m_exitOuterSpeed = 0;  // as in the middle
        EXPECT_GE(zone.CalculateBrakingZoneTargetSpeed(exit.position - exit.right * side * 6.0f), 50);
    }
}

// Without a curve there is no inside, so the apex direction is zero. Being 5 m off the middle then
// changes nothing, and the centre speed holds exactly.
TEST_F(Tracks, OnAStraightEveryPlaceIsTheMiddle) {
    TrackBrakingZones::ZoneData zone;
    zone.m_exitSplineTF = 0.3f;
    zone.m_exitInnerSpeed = 60;
    zone.m_exitCentreSpeed = 50;
    zone.Setup(Spline({{{0, 0, 0}}, {{0, 0, 100}}, {{0, 0, 200}}}, false));
    EXPECT_EQ(zone.m_exitApexDirection, Vector3(0));
    EXPECT_EQ(zone.CalculateBrakingZoneTargetSpeed({5, 0, 60}), 50);
}

TEST_F(Tracks, ARoadIsLaidAlongASpline) {
    const Ref<Node> node = Node::Make("Track");
    const Ref<SplinePath> path = Node::Make("Course", node)->Add<SplinePath>();
    SplinePoint narrow{{0, 0, 100}};
    // The third number is the road's width at this point. The first point sets no values and gets
    // the default width.
    narrow.values = {{0, 0, 12}, {0, 0, 0}};
    path->Set(Spline({{{0, 0, 0}}, narrow}, false));
    const Ref<CreateTrackMesh> mesh = node->Add<CreateTrackMesh>();

    struct Case {
        const char* name;
        size_t vertices, indices;
    };
    // 100 m of road in steps of 1 m make 101 cross-sections of 2 vertices, so 202, and 100 quads
    // of 6 indices, so 600. The run-off and the reset area have a strip on each side and hence
    // twice as many.
    for (const Case& c : {Case{"Road", 202, 600}, Case{"RunOff", 404, 1200}, Case{"Reset", 404, 1200}}) {
        SCOPED_TRACE(c.name);
        const Ref<Node> part = node->FindNode(c.name);
        ASSERT_TRUE(part);
        const MeshData& data = part->Find<MeshCollider>()->Mesh()->data;
        EXPECT_EQ(data.vertices.size(), c.vertices);
        EXPECT_EQ(data.parts[0].indices.size(), c.indices);
        // Positions are looked up through the indices, since the order of a triangle's corners
        // decides which way it faces.
        const auto at = [&](size_t i) { return data.vertices[data.parts[0].indices[i]].position; };
        EXPECT_GT(Cross(at(1) - at(0), at(2) - at(0)).y, 0);  // it looks up
    }
    // A float is a distance in metres and an integer is the index of a point, so the literal's
    // type matters here. Halfway, the width is (20 + 12) / 2 = 16, while point 1 has its own 12.
    EXPECT_NEAR(mesh->GetTrackWidths(50.0f).Road, 16, 0.1f);
    EXPECT_EQ(mesh->GetTrackWidths(1).Road, 12);
    EXPECT_EQ(mesh->GetTrackWidths(1).ResetLeft, 20);
    mesh->DestroyMeshes();
    EXPECT_FALSE(mesh->HasMeshes());
}

TEST_F(Tracks, ARacingLineCutsTheBend) {
    const Spline spline = Bend(1);
    const float tf = spline.TF(280);
    // The two differ just in the flag. Without it the point lies exactly on the spline; with it
    // the point moves more than 1 m to the right, which is the inside of this bend.
    const TrackRacingLine::MeshSegmentData plain(spline, tf, false, 100, 50),
        smooth(spline, tf, true, 100, 50);
    EXPECT_EQ(plain.Point, spline.At(tf).position);
    EXPECT_GT(Dot(smooth.Point - plain.Point, spline.At(tf).right), 1);
}

TEST_F(Tracks, OldSceneNamesGetTheirTimeOfDay) {
    EXPECT_EQ(TrackSceneNames::CheckForLegacySceneName("BeachCoast"), "BeachCoast_Day");
    // A name that already has its time of day must come back as it is, without a second ending.
    EXPECT_EQ(TrackSceneNames::CheckForLegacySceneName("BeachCoast_Night"), "BeachCoast_Night");
    EXPECT_FALSE(TrackSceneNames::TrackPrefabNames("BeachCoast_Day").empty());
    // An unknown scene gives an empty list and not an error.
    EXPECT_TRUE(TrackSceneNames::TrackPrefabNames("Nowhere").empty());
}

}  // namespace
}  // namespace torvex::game
