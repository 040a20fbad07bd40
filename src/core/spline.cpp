/*
 * Lays a smooth curve through points and answers by tf, the share of segments passed from 0 to 1,
 * or by distance. Prepare has Connect make a cubic for each segment, then samples it and sums the
 * lengths. The lookups read these tables without renewing them, so Prepare must run again after
 * the points change. Distance and TF convert between the two measures, and Nearest finds the tf
 * closest to a position.
 */
#include "core/spline.h"

namespace torvex {

DESCRIBE_VALUE(SplinePoint) { FIELDS(position, up, values); }
DESCRIBE_VALUE(Spline) { FIELDS(m_isClosed, m_points); }

Spline::Spline(std::vector<SplinePoint> points, bool isClosed)
    : m_isClosed(isClosed), m_points(std::move(points)) {
    Prepare();
}

void Spline::Prepare() {
    m_cubics.clear();
    m_segments.clear();
    m_distances.clear();
    if (m_points.size() < 2) return;

    // A closed spline has one more segment, from the last point to the first: 4 points give 4
    // segments, or 3 when open.
    m_segments.resize(m_points.size() - (m_isClosed ? 0 : 1));
    // Entry s is the length before segment s, and the last entry is the whole length, so there is
    // one entry more than segments.
    m_distances.push_back(0);
    for (int segment = 0; segment < Segments(); ++segment) {
        const Cubic& cubic = m_cubics.emplace_back(Connect(segment));
        auto& samples = m_segments[static_cast<size_t>(segment)];
        float distance = 0;
        for (size_t k = 0; k < samples.size(); ++k) {
            const Vector3 position = cubic.At(static_cast<float>(k) / kSamples);
            // Lengths are sums of straight steps between samples and start again at 0 in each
            // segment.
            if (k > 0) distance += glm::distance(position, samples[k - 1].position);
            samples[k] = {position, distance};
        }
        m_distances.push_back(m_distances.back() + distance);
    }
}

// The points may stand unevenly: the gaps on both sides weigh the tangents.
Spline::Cubic Spline::Connect(int segment) const {
    const int count = static_cast<int>(m_points.size());
    // Adding count keeps the index of a closed spline from being negative: with 4 points, -1
    // becomes 3. An open one repeats its end point, which makes the first leave simply to - from.
    const auto place = [&](int index) -> const Vector3& {
        return m_isClosed ? Point(index + count).position : Point(std::clamp(index, 0, count - 1)).position;
    };
    const Vector3 &before = place(segment - 1), &from = place(segment);
    const Vector3 &to = place(segment + 1), &after = place(segment + 2);
    const float gap = glm::distance(from, to);
    // With a gap of 1 before and 3 here, leave is 3/4 of to - before; even gaps give half. The
    // lower limit prevents a division by zero when points coincide.
    const Vector3 leave = (to - before) * (gap / std::max(gap + glm::distance(before, from), 1e-4f));
    const Vector3 arrive = (after - from) * (gap / std::max(gap + glm::distance(to, after), 1e-4f));
    // Chosen so that from, leave, turn and bend add up to the point to, where t is 1.
    const Vector3 bend = leave + arrive - (to - from) * 2.0f;
    const Vector3 turn = (to - from) * 3.0f - leave * 2.0f - arrive;
    return {from, leave, turn, bend};
}

// With 4 segments, tf 0.6 gives 2.4 and so segment 2. Tf 1 would give 4, one too many, and is held
// at 3, where callers get t = 1.
int Spline::SegmentOf(float tf) const {
    return std::clamp(static_cast<int>(tf * static_cast<float>(Segments())), 0, std::max(Segments() - 1, 0));
}

Spline::Frame Spline::At(float tf) const {
    Frame frame;
    if (m_segments.empty()) return frame;
    const int segment = SegmentOf(tf);
    const float t = Clamp01(tf * static_cast<float>(Segments()) - static_cast<float>(segment));
    const Cubic& cubic = m_cubics[static_cast<size_t>(segment)];
    frame.position = cubic.At(t);
    frame.tangent = Normalised(cubic.Along(t));
    // The blended up needn't be square to the tangent; it only fixes the side, and the true up is
    // then derived from right and tangent.
    frame.right = Normalised(Cross(Lerp(Point(segment).up, Point(segment + 1).up, t), frame.tangent));
    frame.up = Cross(frame.tangent, frame.right);
    return frame;
}

Vector3 Spline::Value(size_t index, float tf) const {
    if (m_segments.empty()) return Vector3(0);
    const int segment = SegmentOf(tf);
    const float t = Clamp01(tf * static_cast<float>(Segments()) - static_cast<float>(segment));
    const auto at = [&](int point) {
        const auto& values = Point(point).values;
        // Points may hold different numbers of values; a missing one counts as zero, so the blend
        // fades towards it.
        return index < values.size() ? values[index] : Vector3(0);
    };
    return Lerp(at(segment), at(segment + 1), t);
}

float Spline::Distance(float tf) const {
    if (m_segments.empty()) return 0;
    const int segment = SegmentOf(tf);
    const float place = Clamp01(tf * static_cast<float>(Segments()) - static_cast<float>(segment)) * kSamples;
    // At the end of a segment place equals kSamples; the limit keeps sample[1] within the segment,
    // with a fraction of 1.
    const int k = std::min(static_cast<int>(place), kSamples - 1);
    const Sample* sample = &m_segments[static_cast<size_t>(segment)][static_cast<size_t>(k)];
    return m_distances[static_cast<size_t>(segment)] +
           Lerp(sample[0].distance, sample[1].distance, place - static_cast<float>(k));
}

float Spline::TF(float distance) const {
    if (m_segments.empty()) return 0;
    // Wraps both ways: on a length of 100, -10 becomes 90 and 250 becomes 50.
    if (m_isClosed) distance -= Length() * std::floor(distance / Length());
    distance = std::clamp(distance, 0.0f, Length());
    // The first and last entries are left out, so even the full length finds a segment: with 0,
    // 10, 30 a distance of 30 gives segment 1 and a rest of 20.
    const auto next = std::upper_bound(m_distances.begin() + 1, m_distances.end() - 1, distance);
    const auto segment = next - m_distances.begin() - 1;
    const auto& samples = m_segments[static_cast<size_t>(segment)];
    const float rest = distance - *(next - 1);
    size_t k = 0;
    while (k < kSamples - 1 && samples[k + 1].distance < rest) ++k;
    const float t = static_cast<float>(k) + Fraction(rest, samples[k].distance, samples[k + 1].distance);
    return (static_cast<float>(segment) + t / kSamples) / static_cast<float>(Segments());
}

std::pair<size_t, float> Spline::NearestSample(const Vector3& position, int segment) const {
    const auto& samples = m_segments[static_cast<size_t>(segment)];
    std::pair<size_t, float> nearest{0, std::numeric_limits<float>::max()};
    for (size_t k = 0; k < samples.size(); ++k) {
        const Vector3 gap = position - samples[k].position;
        if (const float distance = Dot(gap, gap); distance < nearest.second) nearest = {k, distance};
    }
    return nearest;
}

// Samples tell where the nearest place lies; only there it is worth to look closely.
float Spline::Search(const Vector3& position, int first, int count) const {
    // Adding Segments() lets first be -1, which means the last segment of a closed spline.
    const auto segmentAt = [&](int i) { return (first + i + Segments()) % Segments(); };
    thread_local std::vector<std::pair<size_t, float>> samples;  // a step of a race allocates nothing
    samples.clear();
    float nearestSample = std::numeric_limits<float>::max();
    for (int i = 0; i < count; ++i) {
        samples.push_back(NearestSample(position, segmentAt(i)));
        nearestSample = std::min(nearestSample, samples.back().second);
    }

    // The -1 remains when there is no segment to search.
    float nearest = std::numeric_limits<float>::max(), tf = -1;
    for (int i = 0; i < count; ++i) {
        const auto [k, distance] = samples[static_cast<size_t>(i)];
        // Distances are squared. The small margin keeps segments that tie, such as neighbours
        // whose shared point is the nearest sample.
        if (distance > nearestSample * 1.0001f) continue;
        const int segment = segmentAt(i);
        const Cubic& cubic = m_cubics[static_cast<size_t>(segment)];
        float t = static_cast<float>(k) / kSamples;
        for (int round = 0; round < 3; ++round) {
            const Vector3 gap = position - cubic.At(t), along = cubic.Along(t);
            // Each round moves t by the gap's share along the curve, until the gap stands square
            // to it or an end is reached.
            t = Clamp01(t + Dot(gap, along) / std::max(Dot(along, along), 1e-6f));
        }
        const Vector3 gap = position - cubic.At(t);
        if (Dot(gap, gap) >= nearest) continue;
        nearest = Dot(gap, gap);
        tf = (static_cast<float>(segment) + t) / static_cast<float>(Segments());
    }
    return tf;
}

float Spline::Nearest(const Vector3& position) const { return Search(position, 0, Segments()); }

float Spline::Nearest(const Vector3& position, int segment) const {
    // Looks from one segment before the given one to two after it; the limit of Segments() stops a
    // short loop from being searched twice.
    if (m_isClosed) return Search(position, segment - 1, std::min(4, Segments()));
    const int first = std::max(segment - 1, 0), end = std::min(segment + 3, Segments());
    return Search(position, first, end - first);
}

}  // namespace torvex
