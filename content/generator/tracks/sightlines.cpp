/*
 * Works out which pieces of scenery can show above the land from points along the road. The
 * constructor turns the ground's triangles into a grid of heights, and Add boils each piece down
 * to its highest point in each 12 metre square; both must be finished before Views, which reads
 * them from several threads. Views sets pairs of eyes along the road, SeenFrom tests the squares
 * against an eye's horizon, and the sets of neighbouring eyes are joined into one view.
 */
#include "generator/tracks/sightlines.h"

#include "generator/forms/parallel.h"

namespace torvex::generator {
namespace {

constexpr float kGrid = 4, kSquare = 12;  // metres: between points of the land, and wide
constexpr float kAround = 300;            // metres round the road that belong to its stretches
constexpr float kNone = -1e9f;            // no land
constexpr int kDirections = 512;
constexpr float kMargin = 0.5f;  // metres by which a thing must lie behind a hill

// Distances at which the land is looked at, from an eye to the end of the grid.
struct Rings {
    std::vector<float> away;
    std::vector<size_t> inside;  // how many lie nearer than each whole metre

    // Rings lie 4 metres apart until 2.5 percent of the distance is more, from 160 metres on. The
    // last entry of the table counts them all, so Inside may clamp to it.
    Rings() {
        for (float next = 6; next < 3000; next += std::max(kGrid, next * 0.025f)) away.push_back(next);
        for (size_t metres = 0, count = 0; count < away.size(); ++metres) {
            while (count < away.size() && away[count] < float(metres)) ++count;
            inside.push_back(count);
        }
    }
    // The table answers for the whole metre below, and the loop adds rings within the rest. With
    // rings at 6, 10 and 14 metres, 10.5 starts from one ring and ends at 2.
    size_t Inside(float distance) const {
        size_t count = distance < 0 ? 0 : inside[std::min(size_t(distance), inside.size() - 1)];
        while (count < away.size() && away[count] < distance) ++count;
        return count;
    }
};

}  // namespace

Sightlines::Sightlines(const RoadLine& road, const Stretches& land) : m_road(road) {
    Vector2 low(1e9f), high(-1e9f);
    for (const Section& s : road.Sections()) {
        low = glm::min(low, {s.at.x, s.at.z});
        high = glm::max(high, {s.at.x, s.at.z});
    }
    m_corner = low - kAround;
    m_width = int((high.x - low.x + 2 * kAround) / kGrid) + 1;
    m_depth = int((high.y - low.y + 2 * kAround) / kGrid) + 1;
    m_land.assign(size_t(m_width) * size_t(m_depth), kNone);
    for (const auto& [stretch, mesh] : land) {
        for (const auto& [slot, corners] : mesh.slots)
            if (slot.starts_with("ground"))
                for (size_t i = 0; i + 2 < corners.size(); i += 3)
                    Lay(mesh.vertices[corners[i]].position, mesh.vertices[corners[i + 1]].position,
                        mesh.vertices[corners[i + 2]].position);
    }

    // The crest of a hill may lie between two points, and a gap in it, too.
    const std::vector<float> heights = m_land;
    // Reads from the copy, as heights lowered in place would spread further than one point. A
    // point next to a gap becomes kNone and hides nothing.
    for (int z = 0; z < m_depth; ++z)
        for (int x = 0; x < m_width; ++x)
            for (int k = 0; k < 9; ++k) {
                const int nextX = std::clamp(x + k % 3 - 1, 0, m_width - 1),
                          nextZ = std::clamp(z + k / 3 - 1, 0, m_depth - 1);
                LandAt(x, z) = std::min(LandAt(x, z), heights[size_t(nextZ * m_width + nextX)]);
            }
}

// Sets the grid points under a triangle by barycentric weights, u for b and v for c. The area
// keeps its sign, so both windings work. A triangle that stands upright has no area on the map and
// must leave before the division. Where triangles overlap, the last one laid counts.
void Sightlines::Lay(const Vector3& a, const Vector3& b, const Vector3& c) {
    const auto onGrid = [&](const Vector3& p) { return (Vector2(p.x, p.z) - m_corner) / kGrid; };
    const Vector2 from = onGrid(a), ab = onGrid(b) - from, ac = onGrid(c) - from;
    const float area = ab.x * ac.y - ab.y * ac.x;
    if (std::fabs(area) < 1e-6f) return;
    const Vector2 low = glm::max(from + glm::min(glm::min(ab, ac), 0.0f), 0.0f),
                  high = glm::min(from + glm::max(glm::max(ab, ac), 0.0f), Vector2(m_width - 1, m_depth - 1));
    for (int z = int(std::ceil(low.y)); z <= int(std::floor(high.y)); ++z)
        for (int x = int(std::ceil(low.x)); x <= int(std::floor(high.x)); ++x) {
            const Vector2 d = Vector2(x, z) - from;
            const float u = (d.x * ac.y - d.y * ac.x) / area, v = (d.y * ab.x - d.x * ab.y) / area;
            if (u >= 0 && v >= 0 && u + v <= 1) LandAt(x, z) = a.y + (b.y - a.y) * u + (c.y - a.y) * v;
        }
}

float Sightlines::LandAt(const Vector2& p) const {
    // Adding a half makes the cut to int pick the nearest point. The bounds are tested before that
    // cut, as -0.5 would become 0 and pass for the first column.
    const Vector2 at = (p - m_corner) / kGrid + 0.5f;
    const bool isInside = at.x >= 0 && at.y >= 0 && at.x < float(m_width) && at.y < float(m_depth);
    return isInside ? m_land[size_t(int(at.y) * m_width + int(at.x))] : kNone;
}

void Sightlines::Raise(int piece, const Vector3& point) {
    const std::pair square(int(std::floor(point.x / kSquare)), int(std::floor(point.z / kSquare)));
    const auto [found, isNew] = m_tops[piece].try_emplace(square, point.y);
    if (!isNew) found->second = std::max(found->second, point.y);
}

// Halves the longest edge until it is shorter than 8.4 metres and then enters the corners, so that
// a wide roof also counts in squares between its own corners. An edge of 20 metres is cut to 10
// and then to 5.
void Sightlines::Add(int piece, const Mesh& mesh) {
    const std::function<void(const Vector3&, const Vector3&, const Vector3&)> add =
        [&](const Vector3& a, const Vector3& b, const Vector3& c) {
            const float ab = glm::distance(a, b), bc = glm::distance(b, c), ca = glm::distance(c, a);
            const float longest = std::max({ab, bc, ca});
            if (longest < kSquare * 0.7f) {
                for (const Vector3& corner : {a, b, c}) Raise(piece, corner);
            } else if (longest == ab) {
                add(a, (a + b) * 0.5f, c), add((a + b) * 0.5f, b, c);
            } else if (longest == bc) {
                add(b, (b + c) * 0.5f, a), add((b + c) * 0.5f, c, a);
            } else {
                add(c, (c + a) * 0.5f, b), add((c + a) * 0.5f, a, b);
            }
        };
    for (const auto& [slot, corners] : mesh.slots)
        for (size_t i = 0; i + 2 < corners.size(); i += 3)
            add(mesh.vertices[corners[i]].position, mesh.vertices[corners[i + 1]].position,
                mesh.vertices[corners[i + 2]].position);
}

void Sightlines::Add(int piece, const Vector3& low, const Vector3& high) {
    for (float x = low.x; x < high.x + kSquare; x += kSquare)
        for (float z = low.z; z < high.z + kSquare; z += kSquare)
            Raise(piece, {std::min(x, high.x), high.y, std::min(z, high.z)});
}

// A horizon for each distance and direction: the steepest slope up to there. Whatever showed a piece to the last eye
// is looked at first.
std::set<int> Sightlines::SeenFrom(const Vector3& eye, const Pieces& pieces,
                                   std::vector<size_t>& shown) const {
    static const Rings rings;
    static const std::vector<Vector2> ways = [] {
        std::vector<Vector2> made;
        for (int k = 0; k < kDirections; ++k) {
            const float angle = 2 * kPi * float(k) / kDirections;
            made.push_back({std::cos(angle), std::sin(angle)});
        }
        return made;
    }();
    std::vector<float> horizon(kDirections * rings.away.size());
    for (size_t ring = 0; ring < rings.away.size(); ++ring) {
        float* const slopes = &horizon[ring * kDirections];
        const float* const before = ring > 0 ? slopes - kDirections : nullptr;
        for (size_t k = 0; k < kDirections; ++k) {
            const float land = LandAt(Vector2(eye.x, eye.z) + ways[k] * rings.away[ring]);
            // Where there is no land, -1e9 gives a slope far below any real one. Each ring carries
            // on the steepest slope of the ring before it.
            slopes[k] = std::max(before ? before[k] : kNone, (land - eye.y) / rings.away[ring]);
        }
    }

    constexpr float kHalf = kSquare * 0.71f;
    const auto isHidden = [&](const Square& square) {
        const Vector2 d = square.middle - Vector2(eye.x, eye.z);
        const float away = glm::length(d), near = away - kHalf, rise = square.top + kMargin - eye.y;
        const size_t inside = rings.Inside(near);
        // No ring lies before the square, so nothing can hide it. Leaving here also keeps near
        // above 6 metres for the divisions below.
        if (inside == 0) return false;
        const float* const slopes = &horizon[(inside - 1) * kDirections];
        // The slope that is hardest to hide: over the near side for a top above the eye, over the
        // far side for one below. At 100 metres a rise of 10 gives 10 / 91.48 = 0.109, and a rise
        // of -10 gives -10 / 108.52 = -0.092.
        const float slope = rise / (rise > 0 ? near : away + kHalf);
        constexpr float kPerRadian = kDirections / (2 * kPi);
        const float turn = std::atan2(d.y, d.x) * kPerRadian, wide = kHalf / near * kPerRadian;
        // One direction with a lower horizon is enough to show the square. The four full turns
        // added keep the index from being negative when the remainder is taken.
        for (int k = int(std::floor(turn - wide)); k <= int(std::ceil(turn + wide)); ++k)
            if (slopes[size_t(k + 4 * kDirections) % kDirections] < slope) return false;
        return true;
    };
    std::set<int> seen;
    for (size_t i = 0; i < pieces.size(); ++i) {
        const auto& [piece, squares] = pieces[i];
        if (isHidden(squares[shown[i]])) {
            const auto found = std::ranges::find_if_not(squares, isHidden);
            if (found == squares.end()) continue;
            shown[i] = size_t(found - squares.begin());
        }
        seen.insert(piece);
    }
    return seen;
}

// Who looks from high up sees all that is seen from below, and more.
std::vector<Sightlines::View> Sightlines::Views() const {
    constexpr float kEvery = 12, kAside = 9;
    constexpr int kViewEvery = 2, kReach = 2;  // in those steps
    Pieces pieces;
    for (const auto& [piece, tops] : m_tops) {
        std::vector<Square>& squares = pieces.emplace_back(piece, std::vector<Square>()).second;
        for (const auto& [square, top] : tops)
            squares.push_back({(Vector2(square.first, square.second) + 0.5f) * kSquare, top});
    }
    const int count = int(m_road.Length() / kEvery) + 1;
    std::vector<std::set<int>> seen(size_t(count) * 2);
    InParallel(count * 2, [&](int first, int last) {
        // Each block of eyes has its own memory of the squares that showed, and writes just its
        // own entries of seen, so the threads change nothing in common.
        std::vector<size_t> shown(pieces.size());
        for (int i = first; i < last; ++i) {
            const Section& s = m_road.At(float(i / 2) * kEvery);
            const Vector3 right = glm::normalize(Vector3(s.right.x, 0, s.right.z));
            seen[size_t(i)] =
                SeenFrom(s.at + right * (i % 2 ? kAside : -kAside) + kUp * (kHeight + 1), pieces, shown);
        }
    });
    std::vector<View> views;
    for (int i = 0; i < count; i += kViewEvery) {
        View& view = views.emplace_back(View{m_road.At(float(i) * kEvery).at, {}});
        // Joins ten eyes, left and right at five steps, which reaches 24 metres each way. At the
        // ends of an open road the same eye may be joined more than once, which changes nothing in
        // a set.
        for (int k = (i - kReach) * 2; k < (i + kReach + 1) * 2; ++k) {
            const int at =
                m_road.IsClosed() ? (k + count * 2) % (count * 2) : std::clamp(k, 0, count * 2 - 1);
            view.seen.insert(seen[size_t(at)].begin(), seen[size_t(at)].end());
        }
    }
    return views;
}

}  // namespace torvex::generator
