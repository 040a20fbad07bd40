/*
 * Checks a finished track and throws a ContentError that lists every fault found, so that one
 * build shows them all. InspectLand tests each triangle of the land against the road.
 * InspectScenery hands over to an Inspector, whose searches run one after another and add to one
 * text; if that stays empty, the scenery passes. Nothing that is inspected gets changed.
 */
#include "generator/tracks/inspection.h"

#include <numeric>
#include <set>

#include "core/error.h"
#include "generator/tracks/plants.h"
#include "generator/tracks/road.h"

namespace torvex::generator {
namespace {

constexpr float kHangs = 0.8f;  // metres above the land; less is hidden by grass and slopes

bool IsPerson(const std::string& name) { return name == "person" || name == "marshal"; }

// What a model stands on: the outermost of its lowest points. Nothing for light, and for what stands on something else
// or hangs over the road.
std::vector<Vector3> FeetOf(const Model& model) {
    // Points up to kFlat above the lowest one count as feet, so a base that is a little uneven
    // keeps its outer corners. A model whose lowest point is at kOverhead or higher has no feet.
    constexpr float kFlat = 0.25f, kOverhead = 0.8f;
    std::vector<Vector3> points;
    // Plants, people and models without a shape are judged by their origin alone.
    if (model.shapes.empty() || IsPlant(model.name) || IsPerson(model.name)) return {Vector3(0)};
    const Mesh& mesh = model.shapes[0].mesh;
    for (const auto& [slot, corners] : mesh.slots)
        for (size_t i = 0; i < corners.size() && slot != "halo"; ++i)
            points.push_back(mesh.vertices[corners[i]].position);
    // Starting at kOverhead makes one test serve both cases. With a lowest point of -1, what lies
    // up to -0.75 is kept; with 0.9, low stays at 0.8 and everything is erased.
    float low = kOverhead;
    for (const Vector3& p : points) low = std::min(low, p.y);
    std::erase_if(points, [&](const Vector3& p) { return p.y > low + kFlat || low == kOverhead; });
    if (points.empty()) return {};

    std::vector<Vector3> feet;
    // The farthest point along each diagonal gives up to four corners. A narrow foot may give the
    // same point more than once, which does no harm.
    for (const Vector3 way : {Vector3(1, 0, 1), Vector3(1, 0, -1), Vector3(-1, 0, -1), Vector3(-1, 0, 1)})
        feet.push_back(*std::max_element(
            points.begin(), points.end(),
            [&](const Vector3& a, const Vector3& b) { return Dot(a, way) < Dot(b, way); }));
    return feet;
}

// Keeps references only, so what it is given must outlive it. The faults pile up in m_faults, so
// an Inspector is good for one call of FindFaults.
class Inspector {
public:
    Inspector(const Scenery& scenery, const Place& place, const Layout& layout, const RoadLine& road,
              const Land& land)
        : m_scenery(scenery), m_place(place), m_layout(layout), m_road(road), m_land(land) {}

    std::string FindFaults() {
        FindWhatHangs();
        FindPeopleOnTheTrack();
        FindPlantsInStands();
        FindLooseWires();
        FindDrownedArrows();
        return m_faults;
    }

private:
    const std::string& NameOf(const Instance& thing) const {
        return m_scenery.models[size_t(thing.model)].name;
    }
    // Each fault starts with its own separator, so the text can follow the layout's name directly,
    // as in "Name; in the air: lamp at 120 m".
    void Report(const char* fault, const std::string& what, float at) {
        m_faults += std::string("; ") + fault + ": " + what + " at " + std::to_string(std::lround(at)) + " m";
    }

    // What a layout lifts into the air is meant to be there, and so is all on a bridge.
    void FindWhatHangs() {
        // Feet are found once per model, in the order of the models, so that thing.model finds
        // them for each copy.
        std::vector<std::vector<Vector3>> feet;
        for (const Model& model : m_scenery.models) feet.push_back(FeetOf(model));
        for (const Instance& thing : m_scenery.things) {
            if (thing.piece && thing.piece->height) continue;
            for (const Vector3& foot : feet[size_t(thing.model)]) {
                const Vector3 p(thing.place * Vector4(foot, 1));
                const Land::Spot spot = m_land.At({p.x, p.z});
                const Section& s = m_road[spot.section];
                if (s.drop > 0 || p.y - spot.height < kHangs) continue;
                Report("in the air", NameOf(thing), s.distance);
                // One hanging foot is enough; the others would only repeat the report.
                break;
            }
        }
    }

    void FindPeopleOnTheTrack() {
        for (const Instance& thing : m_scenery.things) {
            // Only people without a piece of the layout are checked; those with one are left where
            // the layout puts them.
            if (thing.piece || !IsPerson(NameOf(thing))) continue;
            const Land::Spot spot = m_land.At({thing.place[3].x, thing.place[3].z});
            const Section& s = m_road[spot.section];
            // The sign of aside tells which side of the road the person is on. Without an edge
            // there is no barrier to stand behind, and nothing is reported.
            const Edge* edge = EdgeAt(m_place, m_layout, s, spot.aside > 0);
            if (edge && spot.away < edge->holds) Report("before the barrier", NameOf(thing), s.distance);
        }
    }

    void FindPlantsInStands() {
        for (const Instance& stand : m_scenery.things) {
            if (NameOf(stand) != "stand") continue;
            Vector3 low, high;
            m_scenery.models[size_t(stand.model)].shapes[0].mesh.Bounds(low, high);
            // Bounds are in the stand's own axes, so the plant is brought there too; a box along
            // the world's axes would not fit a turned stand.
            const Matrix4 fromWorld = glm::inverse(stand.place);
            for (const Instance& thing : m_scenery.things) {
                if (!IsPlant(NameOf(thing))) continue;
                const Vector3 p(fromWorld * thing.place[3]);
                // Height is left out, so a plant below or above the seats counts as well. Only its
                // origin is tested, not its crown.
                if (p.x > low.x && p.x < high.x && p.z > low.z && p.z < high.z)
                    Report("in a stand", NameOf(thing), float(stand.stretch) * kStretch);
            }
        }
    }

    // Both ends of what hangs between posts have one.
    void FindLooseWires() {
        for (const auto& [name, edge] : m_place.edges) {
            if (edge.span.empty()) continue;
            // A span is a model one unit long in x, stretched by its place, so its ends lie at x =
            // 0 and x = 1. The same offset along z gives the point on a post where a span should
            // end.
            const Vector4 top(0, 0, edge.spanOut, 1);
            std::vector<Vector3> posts;
            for (const Instance& thing : m_scenery.things)
                if (NameOf(thing) == edge.post) posts.emplace_back(thing.place * top);
            for (const Instance& thing : m_scenery.things) {
                if (NameOf(thing) != edge.span) continue;
                // Each end is tested alone, so a span with no post at either end is reported
                // twice.
                for (const Vector4& end : {top, top + Vector4(1, 0, 0, 0)})
                    if (std::none_of(posts.begin(), posts.end(), [&](const Vector3& post) {
                            return glm::distance(post, Vector3(thing.place * end)) < 0.5f;
                        }))
                        Report("without a pole", edge.span, float(thing.stretch) * kStretch);
            }
        }
    }

    void FindDrownedArrows() {
        constexpr float kEvery = 7;
        for (float at = 0; at < m_road.Length(); at += kEvery) {
            const Section& s = m_road.At(at);
            // Water that belongs to the section is allowed, with 4 cm to spare: a road at 10 m
            // with 0.3 m of water is reported above 10.34 m.
            if (m_land.WaterOver({s.at.x, s.at.z}) > s.at.y + s.water + 0.04f)
                Report("under water", "the racing line", s.distance);
        }
    }

    const Scenery& m_scenery;
    const Place& m_place;
    const Layout& m_layout;
    const RoadLine& m_road;
    const Land& m_land;
    std::string m_faults;
};

}  // namespace

void InspectLand(const Stretches& land, const Layout& layout, const RoadLine& road) {
    constexpr float kWetRim = 0.12f;  // metres: a ford may run out over its shores
    // A set, because many triangles can cover the road at the same metre, and each place should be
    // named once. It sorts as text, so 1000 m comes before 200 m.
    std::set<std::string> faults;
    for (const auto& [stretch, mesh] : land)
        for (const auto& [slot, corners] : mesh.slots)
            for (size_t i = 0; i < corners.size(); i += 3) {
                const auto corner = [&](size_t k) { return mesh.vertices[corners[i + k]].position; };
                const RoadLine::Cover cover = road.CoverBy({corner(0), corner(1), corner(2)});
                if (cover.high > kWetRim)
                    faults.insert("; " + slot + " over the road at " +
                                  std::to_string(std::lround(cover.distance)) + " m");
            }
    if (!faults.empty())
        throw ContentError(layout.name + std::accumulate(faults.begin(), faults.end(), std::string()));
}

void InspectScenery(const Scenery& scenery, const Place& place, const Layout& layout, const RoadLine& road,
                    const Land& land) {
    const std::string faults = Inspector(scenery, place, layout, road, land).FindFaults();
    if (!faults.empty()) throw ContentError(layout.name + faults);
}

}  // namespace torvex::generator
