#include "generator/cars/inspection.h"

#include "generator/node_text.h"

namespace torvex::generator {
namespace {

// Of all that an eye sees from far away along an axis, the share that is the back of a triangle. Glass has none.
float ShareOfBacks(const Mesh& mesh, int axis, float way, const Vector3& low, const Vector3& high) {
    constexpr int kSpots = 48;
    const int u = (axis + 1) % 3, v = (axis + 2) % 3;
    const auto flat = [&](const Vector3& p) {
        return Vector2(Fraction(p[u], low[u], high[u]), Fraction(p[v], low[v], high[v])) * float(kSpots - 1);
    };
    const auto area = [](Vector2 a, Vector2 b, Vector2 c) {
        return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    };
    std::map<std::pair<int, int>, std::pair<float, bool>> seen;  // how near, and whether it is a back
    for (const auto& [slot, corners] : mesh.slots)
        for (size_t i = 0; i < corners.size(); i += 3) {
            const Vector3 &p = mesh.vertices[corners[i]].position,
                          &q = mesh.vertices[corners[i + 1]].position,
                          &r = mesh.vertices[corners[i + 2]].position;
            const Vector2 a = flat(p), b = flat(q), c = flat(r), from = glm::min(a, glm::min(b, c)),
                          to = glm::max(a, glm::max(b, c));
            const float whole = area(a, b, c);
            for (int x = int(std::ceil(from.x)); float(x) <= to.x && whole != 0; ++x)
                for (int y = int(std::ceil(from.y)); float(y) <= to.y; ++y) {
                    const Vector2 at(x, y);
                    const Vector3 share = Vector3(area(at, b, c), area(a, at, c), area(a, b, at)) / whole;
                    if (std::min({share.x, share.y, share.z}) < 0) continue;
                    const std::pair hit(Dot(share, Vector3(p[axis], q[axis], r[axis])) * way,
                                        whole * way < 0 && slot != "glass");
                    const auto [known, isNew] = seen.try_emplace({x, y}, hit);
                    known->second = std::max(known->second, hit);
                }
        }
    const auto backs =
        std::count_if(seen.begin(), seen.end(), [](const auto& spot) { return spot.second.second; });
    return float(backs) / float(std::max<size_t>(seen.size(), 1));
}

}  // namespace

std::string Inspect(const CarSet& car, bool isOpen) {
    for (int level = 0; level < 3; ++level)
        if (const size_t triangles = car.levels[level].Triangles(); triangles > kTriangles[level])
            return "level " + std::to_string(level) + " has " + std::to_string(triangles) +
                   " triangles, expected at most " + std::to_string(kTriangles[level]);

    constexpr float kWidest = 2.25f;
    if (const float width = car.high.x - car.low.x; width > kWidest)
        return "the body is " + ToText(width) + " m wide, expected at most " + ToText(kWidest);

    constexpr float kOff = 0.3f;  // metres: a wing or a roof rack bumps into nothing
    if (std::abs(car.hull.rear - car.low.z) > kOff || std::abs(car.hull.front - car.high.z) > kOff ||
        std::abs(car.hull.top + 0.1f - car.high.y) > kOff)
        return "the hull under \"drives\" belongs to another body; \"drives: none\" makes one that fits";

    constexpr float kReach = 0.35f;  // metres: cameras hang a little outside
    for (const auto& [name, at] : car.places)
        if (glm::clamp(at, car.low - kReach, car.high + kReach) != at)
            return name + " lies at " + ToText(at) + ", outside the car";

    const float most = isOpen ? 0.25f : 0.08f;  // mudguards and the frame of a screen have only one side
    for (const auto& [view, axis, way] :
         {std::tuple("side", 0, 1.0f), {"top", 1, 1.0f}, {"front", 2, 1.0f}, {"rear", 2, -1.0f}})
        if (const float share = ShareOfBacks(car.levels[0].body, axis, way, car.low, car.high); share > most)
            return std::to_string(std::lround(share * 100)) + " % of the view from the " + view +
                   " is the inside of the body";
    return "";
}

}  // namespace torvex::generator
