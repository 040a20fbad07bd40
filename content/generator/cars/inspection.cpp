/*
 * Measures a finished car and answers with the first complaint it meets, or with an empty text.
 * Counts and sizes come first; then the finest body is drawn from four directions onto a coarse
 * grid, as a small depth buffer that remembers slots instead of colours. A View is filled in its
 * constructor and then tells two things: how much of the silhouette shows its inside, and how
 * large an area a slot covers. It points into the mesh, which therefore has to outlive it.
 */
#include "generator/cars/inspection.h"

#include "generator/node_text.h"

namespace torvex::generator {
namespace {

// What an eye sees of a car from far away along an axis, on a grid of spots: the nearest slot at each, and whether it
// is the back of a triangle. Glass has none.
class View {
public:
    // The axis is the direction of sight, and a way of +1 puts the eye at its high end. A spot
    // stands for one cell of the box's face: 4.75 by 1.9 m over 95 by 95 steps gives 0.05 * 0.02 =
    // 0.001 square metres.
    View(const Mesh& mesh, int axis, float way, const Vector3& low, const Vector3& high)
        : m_spot((high[(axis + 1) % 3] - low[(axis + 1) % 3]) * (high[(axis + 2) % 3] - low[(axis + 2) % 3]) /
                 float((kSpots - 1) * (kSpots - 1))) {
        const int u = (axis + 1) % 3, v = (axis + 2) % 3;
        const auto flat = [&](const Vector3& p) {
            return Vector2(Fraction(p[u], low[u], high[u]), Fraction(p[v], low[v], high[v])) *
                   float(kSpots - 1);
        };
        const auto area = [](Vector2 a, Vector2 b, Vector2 c) {
            return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        };
        for (const auto& [slot, corners] : mesh.slots)
            for (size_t i = 0; i < corners.size(); i += 3) {
                const Vector3 &p = mesh.vertices[corners[i]].position,
                              &q = mesh.vertices[corners[i + 1]].position,
                              &r = mesh.vertices[corners[i + 2]].position;
                const Vector2 a = flat(p), b = flat(q), c = flat(r), from = glm::min(a, glm::min(b, c)),
                              to = glm::max(a, glm::max(b, c));
                const float whole = area(a, b, c);
                // Whole numbers inside the triangle's bounds are the spots it may cover; a small
                // one may lie between them and leave nothing. A triangle seen edge-on has no area
                // and is skipped, since the shares below divide by it.
                for (int x = int(std::ceil(from.x)); float(x) <= to.x && whole != 0; ++x)
                    for (int y = int(std::ceil(from.y)); float(y) <= to.y; ++y) {
                        const Vector2 at(x, y);
                        const Vector3 share = Vector3(area(at, b, c), area(a, at, c), area(a, b, at)) / whole;
                        // Dividing by the signed area makes the three shares positive inside for
                        // either winding. A spot on an edge has a share of 0 and counts for both
                        // neighbours, so no seam stays empty.
                        if (std::min({share.x, share.y, share.z}) < 0) continue;
                        // With u and v in cyclic order a positive area faces the high end of the
                        // axis, so its sign times way tells front from back. Glass still takes the
                        // spot and hides what lies behind it.
                        const Hit hit{Dot(share, Vector3(p[axis], q[axis], r[axis])) * way,
                                      whole * way < 0 && slot != "glass", &slot};
                        const auto [known, isNew] = m_seen.try_emplace({x, y}, hit);
                        if (known->second.near < hit.near) known->second = hit;
                    }
            }
    }

    float ShareOfBacks() const {
        const auto backs = std::ranges::count_if(m_seen, [](const auto& spot) { return spot.second.isBack; });
        return float(backs) / float(std::max<size_t>(m_seen.size(), 1));
    }
    float SquareMetresOf(const std::string& slot) const {
        const auto own =
            std::ranges::count_if(m_seen, [&](const auto& spot) { return *spot.second.slot == slot; });
        return float(own) * m_spot;
    }

private:
    static constexpr int kSpots = 96;
    struct Hit {
        float near;
        bool isBack;
        const std::string* slot;
    };
    float m_spot;  // square metres
    std::map<std::pair<int, int>, Hit> m_seen;
};

}  // namespace

std::string Inspect(const CarSet& car, bool isOpen) {
    for (int level = 0; level < 3; ++level) {
        if (const size_t triangles = car.levels[level].Triangles(); triangles > kTriangles[level])
            return "level " + std::to_string(level) + " has " + std::to_string(triangles) +
                   " triangles, expected at most " + std::to_string(kTriangles[level]);
        if (car.levels[level].frontCaliper.Triangles() == 0 || car.levels[level].rearCaliper.Triangles() == 0)
            return "level " + std::to_string(level) + " has no brake calipers to paint";
    }

    constexpr float kWidest = 2.25f;
    if (const float width = car.high.x - car.low.x; width > kWidest)
        return "the body is " + ToText(width) + " m wide, expected at most " + ToText(kWidest);

    // The box is expected to reach 0.1 m above the hull's top: for a body 1.3 m high, a hull top
    // from 0.9 to 1.5 m passes.
    constexpr float kOff = 0.3f;  // metres: a wing or a roof rack bumps into nothing
    if (std::abs(car.hull.rear - car.low.z) > kOff || std::abs(car.hull.front - car.high.z) > kOff ||
        std::abs(car.hull.top + 0.1f - car.high.y) > kOff)
        return "the hull under \"drives\" belongs to another body; \"drives: none\" makes one that fits";

    constexpr float kReach = 0.35f;  // metres: cameras hang a little outside
    for (const auto& [name, at] : car.places)
        if (glm::clamp(at, car.low - kReach, car.high + kReach) != at)
            return name + " lies at " + ToText(at) + ", outside the car";

    // Slots such as "paint/doors" count too. Skin and parts share the triangles allowed above, so
    // many parts leave few for the skin.
    size_t paint = 0;
    for (const auto& [slot, corners] : car.levels[0].body.slots)
        if (slot.starts_with("paint")) paint += corners.size() / 3;
    constexpr size_t kLeastPaint = 2500;
    if (paint < kLeastPaint)
        return "only " + std::to_string(paint) + " triangles are left for the paint, expected " +
               std::to_string(kLeastPaint) + "; the parts take too many";

    const float most = isOpen ? 0.25f : 0.08f;  // mudguards and the frame of a screen have only one side
    for (const auto& [name, axis, way] :
         {std::tuple("side", 0, 1.0f), {"top", 1, 1.0f}, {"front", 2, 1.0f}, {"rear", 2, -1.0f}}) {
        const View view(car.levels[0].body, axis, way, car.low, car.high);
        if (const float share = view.ShareOfBacks(); share > most)
            return std::to_string(std::lround(share * 100)) + " % of the view from the " + name +
                   " is the inside of the body";
        // A plate of the default width of 0.46 m has about 0.046 square metres, so two fifths of
        // it have to show.
        constexpr float kLeak = 0.004f, kPlate = 0.018f, kMirror = 0.002f;  // square metres
        if (!isOpen && view.SquareMetresOf("seat") > kLeak)
            return std::string("seat, floor or dashboard come out of the body, seen from the ") + name;
        if (axis != 2) continue;
        const bool isRear = way < 0;
        if ((isRear ? car.plates.rear : car.plates.front) && view.SquareMetresOf("plate") < kPlate)
            return std::string("the number plate at the ") + name + " is hidden";
        if (isRear && car.levels[0].body.slots.contains("mirror") && view.SquareMetresOf("mirror") < kMirror)
            return "the mirrors can't be seen from behind; they are inside the doors' width";
    }
    return "";
}

}  // namespace torvex::generator
