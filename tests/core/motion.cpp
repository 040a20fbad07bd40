/*
 * Checks the arithmetic behind movement: easing curves and the animation that plays them, a moving
 * average, angles and distances on a closed lap, line segments and the seeded shuffle. Animate and
 * FloatAverager keep state between calls, so their expected values depend on the order of the
 * calls. The other helpers are checked by single results.
 */
#include "core/motion.h"

#include "core/easing.h"
#include "engine/engine.h"

namespace torvex {
namespace {

TEST(Motion, CurvesGoThroughTheirPoints) {
    using E = EasingFunctions;
    struct Case {
        const char* name;
        float (*curve)(float);
        float start, middle, end;
    };
    // The exponential curves miss their ends slightly: EaseIn is 2^(10(t - 1)), which gives 1/1024
    // at 0 and 2^-5 = 0.03125 in the middle. BellCurve is the one that returns to 0.
    const Case cases[] = {
        {"Linear", &E::Linear, 0, 0.5f, 1},
        {"EaseIn", &E::EaseIn, 0, 0.25f, 1},
        {"EaseOut", &E::EaseOut, 0, 0.75f, 1},
        {"EaseInOut", &E::EaseInOut, 0, 0.5f, 1},
        {"SineEaseIn", &E::SineEaseIn, 0, 0.292893f, 1},
        {"SineEaseOut", &E::SineEaseOut, 0, 0.707107f, 1},
        {"SineEaseInOut", &E::SineEaseInOut, 0, 0.5f, 1},
        {"CubicEaseIn", &E::CubicEaseIn, 0, 0.125f, 1},
        {"CubicEaseOut", &E::CubicEaseOut, 0, 0.875f, 1},
        {"CubicEaseInOut", &E::CubicEaseInOut, 0, 0.5f, 1},
        {"ExpoEaseIn", &E::ExpoEaseIn, 1 / 1024.0f, 0.03125f, 1},
        {"ExpoEaseOut", &E::ExpoEaseOut, 0, 0.96875f, 1 - 1 / 1024.0f},
        {"ExpoEaseInOut", &E::ExpoEaseInOut, 1 / 2048.0f, 0.5f, 1 - 1 / 2048.0f},
        {"BellCurve", &E::BellCurve, 0, 1, 0},
        {"CameraCubicEaseIn", &E::CameraCubicEaseIn, 0, 0.35625f, 1},
        {"CameraCubicEaseOut", &E::CameraCubicEaseOut, 0, 0.6484375f, 1},
        {"CameraCubicEaseInOut", &E::CameraCubicEaseInOut, 0, 0.5f, 1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The tolerance covers table values rounded to six places, such as 1 - cos(45°) =
        // 0.292893.
        EXPECT_NEAR(c.curve(0), c.start, 2e-6f);
        EXPECT_NEAR(c.curve(0.5f), c.middle, 2e-6f);
        EXPECT_NEAR(c.curve(1), c.end, 2e-6f);
    }

    // The first call sets the start, so with a length of 2 the time 11 is halfway and EaseIn gives
    // 0.25. The end value comes once, then nothing. A length of 0 still gives 0 and 1 before it
    // ends, even at the same time.
    Animate bar(2, &E::EaseIn), atOnce(0, &E::Linear);
    const std::vector<std::optional<float>> expected{0.0f, 0.25f, 1.0f, std::nullopt, std::nullopt};
    // Calls in a braced list run from left to right, which these need as each one changes the
    // animation.
    EXPECT_EQ((std::vector{bar.Next(10), bar.Next(11), bar.Next(12), bar.Next(12), bar.Next(13)}), expected);
    EXPECT_EQ((std::vector{atOnce.Next(1), atOnce.Next(1), atOnce.Next(1)}),
              (std::vector<std::optional<float>>{0.0f, 1.0f, std::nullopt}));
}

TEST(Motion, AveragesCoverSixSamples) {
    struct Case {
        bool needsAll;
        std::vector<float> values;  // after each sample
        int first;                  // the sample that gives the first one
    };
    // One sample gives no average yet. The seventh pushes out the first: (2 + ... + 7) / 6 = 4.5.
    // With all samples required the value stays 0 until the sixth.
    const Case cases[] = {{false, {0, 1.5f, 2, 2.5f, 3, 3.5f, 4.5f}, 2},
                          {true, {0, 0, 0, 0, 0, 3.5f, 4.5f}, 6}};
    for (const Case& c : cases) {
        FloatAverager average;
        average.RequiresNumSamples(c.needsAll);
        for (int i = 1; i <= 7; ++i) {
            average.AddSample(static_cast<float>(i));
            EXPECT_FLOAT_EQ(average.Value(), c.values[static_cast<size_t>(i - 1)]) << i;
            // FirstValue holds just for the sample that made an average possible, not for later
            // ones.
            EXPECT_EQ(average.FirstValue(), i == c.first) << i;
        }
        average.Reset();
        EXPECT_EQ(average.Value(), 0);
    }
}

TEST(Motion, LinesAnglesAndLaps) {
    EXPECT_EQ(Utils::ClampAngle(540), 180);
    EXPECT_EQ(Utils::ClampAngle(-190), 170);
    // The first angle is moved by full turns until it is at most 180 from the second.
    EXPECT_EQ(MathUtils::EnsureAngleWithin180Degrees(-170, 170), 190);
    EXPECT_EQ(MathUtils::EnsureAngleWithin180Degrees(350, 10), -10);
    // On a lap of 100, 5 is 90 from 95 but 105 is only 10 away. At 45 both choices are 50 away,
    // and the distance stays.
    EXPECT_EQ(MathUtils::NormaliseSplineDistance(5, 95, 100), 105);
    EXPECT_EQ(MathUtils::NormaliseSplineDistance(45, 95, 100), 45);
    EXPECT_EQ(MathUtils::NextPowerOf2(5) * 100 + MathUtils::NextPowerOf2(8) * 10 + MathUtils::NextPowerOf2(0),
              880);

    const Vector3 start(0), end(0, 0, 4);
    EXPECT_EQ(LineUtils::NormalisedDistanceAlongLineSegment(start, end, {3, 0, 2}), 0.5f);
    EXPECT_EQ(LineUtils::NormalisedDistanceAlongLineSegment(start, end, {3, 0, 9}), 1);
    // A segment without length gives 0 instead of a division by zero.
    EXPECT_EQ(LineUtils::NormalisedDistanceAlongLineSegment(start, start, {3, 0, 9}), 0);
    EXPECT_EQ(LineUtils::NearestPointOnLineSegment(start, end, {3, 0, -1}), start);
    struct Case {
        Vector2 a, b, c, d;
        bool meet;
    };
    // A shared end counts as meeting, overlap along the same line doesn't. In the last case the
    // lines would cross at (1.5, 1.5), beyond the end of the first segment.
    const Case cases[] = {
        {{0, 0}, {2, 2}, {0, 2}, {2, 0}, true},
        {{0, 0}, {1, 1}, {1, 1}, {2, 0}, true},
        {{0, 0}, {2, 0}, {1, 0}, {3, 0}, false},
        {{0, 0}, {1, 1}, {3, 0}, {0, 3}, false},
    };
    for (const Case& c : cases) EXPECT_EQ(LineUtils::DoLineSegmentsIntersect(c.a, c.b, c.c, c.d), c.meet);
}

TEST(Motion, ASeededShuffleLeavesOtherNumbersAlone) {
    std::vector<int> cards{1, 2, 3, 4, 5, 6, 7, 8}, same = cards;
    // The shuffle must draw from its own seed, or it would shift the numbers the game gets next.
    const uint64_t state = Random::Game().Save();
    Utils::ShuffleFast(cards, 7);
    Utils::ShuffleFast(same, 7);
    EXPECT_EQ(cards, same);
    EXPECT_EQ(cards, (std::vector{1, 7, 6, 2, 8, 4, 3, 5}));  // the order of this seed, for ever
    EXPECT_EQ(Random::Game().Save(), state);
}

}  // namespace
}  // namespace torvex
