#include "game/cars/car_racing_spline_generator.h"

#include "core/motion.h"

namespace torvex::game {
namespace {

using Generator = CarRacingSplineGenerator;

Vector3 Sideways(const Vector3& tangent) { return {tangent.z, 0, -tangent.x}; }

struct Place {
    int segment;
    float share;  // of the way from the left to the right bound
};

// Metres to the right of the road's middle.
float CalculateSplineOffsetFromPosition(const Spline::Frame& middle, const Vector3& position) {
    const Vector3 away = (position - middle.position) * Vector3(1, 0, 1);
    return std::copysign(Length(away), Dot(away, Sideways(middle.tangent)));
}

// Where a car stands on the road; the middle where the bounds leave no room.
Place CalculateSplineOffsetPercentForPosition(const Spline& road, const Vector3& position) {
    const float tf = road.Nearest(position);
    if (tf < 0) return {0, 0.5f};
    const float offset = CalculateSplineOffsetFromPosition(road.At(tf), position);
    const Vector3 bounds = road.Value(Generator::kBoundsValue, tf);
    return {road.SegmentOf(tf), bounds.y > bounds.x ? Fraction(offset, bounds.x, bounds.y) : 0.5f};
}

// The share at the next control point: a little to either side, but away from an edge.
float CalculateSegmentRacingSplineOffset(float last, float driftMin, float driftMax) {
    Random& random = Random::Game();
    const float drift = random.Range(driftMin, driftMax);
    const bool isAtLeftEdge = last <= Generator::EdgeAvoidanceThreshold;
    const bool isAtRightEdge = last >= 1 - Generator::EdgeAvoidanceThreshold;
    const bool goesRight = isAtLeftEdge || (!isAtRightEdge && random.Index(2) == 1);
    return last + (goesRight ? drift : -drift);
}

// A car keeps to the half of the road that it starts on, and wanders within it.
std::vector<float> BuildRacingSplineOffsets(const Place& start, int segments, float driftMin,
                                            float driftMax) {
    const bool isLeft = start.share < 0.5f;
    const float from = isLeft ? Generator::LeftOfSplineOffsetMin : Generator::RightOfSplineOffsetMin;
    const float to = isLeft ? Generator::LeftOfSplineOffsetMax : Generator::RightOfSplineOffsetMax;
    const auto next = [&](float last) {
        return std::clamp(CalculateSegmentRacingSplineOffset(last, driftMin, driftMax), from, to);
    };

    std::vector<float> shares(static_cast<size_t>(segments));
    const auto first = static_cast<size_t>(start.segment);
    shares[first] = start.share;
    for (size_t i = first; i-- > 0;) shares[i] = next(shares[i + 1]);
    for (size_t i = first + 1; i < shares.size(); ++i) shares[i] = next(shares[i - 1]);
    return shares;
}

// From a share of the road to metres right of its middle.
float GetRacingSplineSegmentOffset(const Spline& road, float tf, float share) {
    const Vector3 bounds = road.Value(Generator::kBoundsValue, tf);
    return Lerp(bounds.x, bounds.y, share);
}

}  // namespace

std::vector<Ref<SplinePath>> CarRacingSplineGenerator::GenerateRacingSplines(
    int carIndex, const std::vector<Ref<SplinePath>>& splines, const Vector3& startPosition, float driftMin,
    float driftMax, bool useFastestLine) {
    std::vector<Ref<SplinePath>> lines;
    Vector3 position = startPosition;
    for (const Ref<SplinePath>& spline : splines) {
        const Spline& road = spline->InWorld();
        if (road.Segments() == 0) continue;
        const Place start = CalculateSplineOffsetPercentForPosition(road, position);
        std::vector<float> shares(static_cast<size_t>(road.Segments()), 0.5f);
        if (useFastestLine)
            shares[0] = start.share;
        else
            shares = BuildRacingSplineOffsets(start, road.Segments(), driftMin, driftMax);

        std::vector<SplinePoint> points;
        const size_t ends = road.IsClosed() ? 0 : 1;
        for (size_t i = 0; i < shares.size() + ends; ++i) {
            const float tf = static_cast<float>(i) / static_cast<float>(road.Segments());
            const Spline::Frame frame = road.At(tf);
            const float offset =
                GetRacingSplineSegmentOffset(road, tf, shares[std::min(i, shares.size() - 1)]);
            points.push_back({frame.position + Sideways(frame.tangent) * offset, frame.up});
        }
        const Ref<Node> node = Node::Make(Format("RacingSpline_{0}_{1}", carIndex, lines.size()));
        lines.push_back(node->Add<SplinePath>());
        lines.back()->Set(Spline(std::move(points), road.IsClosed()));
        position = road.At(1).position;
    }
    return lines;
}

}  // namespace torvex::game
