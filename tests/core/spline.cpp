/*
 * Checks splines against shapes whose answers are known: a circle, a straight line and a single
 * point. Positions go back and forth between a distance and a TF from 0 to 1, and At gives the
 * frame there. A closed spline wraps around, an open one stops at its ends.
 */
#include "core/spline.h"

#include "core/yaml.h"

namespace torvex {
namespace {

Spline Circle(float radius, int points) {
    std::vector<SplinePoint> all;
    for (int i = 0; i < points; ++i) {
        // The angle stops one step short of a full turn, since the closed spline joins the last
        // point to the first.
        const float angle = 2 * kPi * static_cast<float>(i) / static_cast<float>(points);
        // The index goes along as a value, so interpolation between points can be checked.
        all.push_back(
            {radius * Vector3(std::sin(angle), 0, std::cos(angle)), kUp, {{static_cast<float>(i), 0, 0}}});
    }
    return Spline(std::move(all), true);
}

TEST(Splines, FollowTheirPoints) {
    const Spline circle = Circle(50, 24);
    EXPECT_NEAR(circle.Length(), 2 * kPi * 50, 0.3);
    for (float distance = 0; distance < circle.Length(); distance += 7) {
        SCOPED_TRACE(distance);
        const float tf = circle.TF(distance);
        EXPECT_NEAR(circle.Distance(tf), distance, 0.01);
        const Spline::Frame frame = circle.At(tf);
        EXPECT_NEAR(Length(frame.position), 50, 0.05);
        EXPECT_NEAR(Dot(frame.right, Normalised(frame.position)), -1,
                    0.001);  // it turns right around the centre
        // Places are compared rather than TFs, because 0 and 1 are the same spot on a closed
        // spline.
        const auto distanceTo = [&](float found) {
            return Length(circle.At(found).position - frame.position);
        };
        EXPECT_LT(distanceTo(circle.Nearest(frame.position * 1.1f)), 0.05);
        EXPECT_LT(distanceTo(circle.Nearest(frame.position * 0.9f, circle.SegmentOf(tf))), 0.05);
    }
    EXPECT_NEAR(circle.TF(circle.Length() + 20), circle.TF(20), 1e-5);
    EXPECT_NEAR(circle.TF(-10), circle.TF(circle.Length() - 10), 1e-5);
    // A quarter of the way from point 2 to point 3 gives 2.25. The points carry one value, so
    // index 1 yields zero.
    EXPECT_NEAR(circle.Value(0, 2.25f / 24).x, 2.25, 1e-4);
    EXPECT_EQ(circle.Value(1, 0.5f), Vector3(0));
}

TEST(Splines, EndWhereTheirPointsEnd) {
    const Spline line({{{0, 0, 0}}, {{0, 0, 10}}, {{0, 0, 40}}}, false);  // unevenly spaced
    EXPECT_NEAR(line.Length(), 40, 0.01);
    EXPECT_EQ(line.TF(50), 1);
    EXPECT_EQ(line.Nearest({3, 0, -5}), 0);
    EXPECT_EQ(line.Nearest({3, 0, 90}), 1);
    EXPECT_NEAR(line.Distance(line.Nearest({3, 0, 25})), 25, 0.1);

    // One point makes no segment: Nearest says -1, and the tangent falls back to forward.
    const Spline none({{{1, 2, 3}}}, true);
    EXPECT_EQ(none.Nearest({0, 0, 0}), -1);
    EXPECT_EQ(none.TF(5), 0);
    EXPECT_EQ(none.At(0.5f).tangent, kForward);
}

TEST(Splines, StandInFiles) {
    // The temporary circle lives until the end of this statement, long enough for WriteYaml to
    // read through the pointer.
    const std::string text = WriteYaml(Spline::StaticType(), &static_cast<const Spline&>(Circle(20, 8)));
    Spline read;
    YamlReader reader([](int line, const std::string& what) { ADD_FAILURE() << line << ": " << what; });
    reader.ReadMembers(ParseYaml(text, "Spline.yaml"), Spline::StaticType(), &read);
    // Prepare has to follow the reading, before the spline is asked for its length.
    read.Prepare();
    EXPECT_TRUE(read.IsClosed());
    EXPECT_NEAR(read.Length(), Circle(20, 8).Length(), 1e-3);
}

}  // namespace
}  // namespace torvex
