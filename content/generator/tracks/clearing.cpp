/*
 * Keeps scenery off the road and finds how much room is left beside it. ClearTheWay first drops
 * things that reach into the road, or refuses them, while the set pieces that stay narrow the
 * room. Then it drops what stands in or before buildings and stands, and EndOpenLand narrows the
 * room by what is left. That order matters: something that is dropped later must not leave an edge
 * behind. Room has an entry for each section, with a side for aside > 0 and one for the other.
 */
#include <set>

#include "core/error.h"
#include "generator/tracks/ground.h"
#include "generator/tracks/plants.h"

namespace torvex::generator {
namespace {

constexpr float kVerge = 2.5f;                                // metres from the road's edge
constexpr float kLow = 0.3f, kCarHigh = 2.2f, kClearHigh = 4;  // metres above the road

Vector2 Flat(const Vector3& p) { return {p.x, p.z}; }

// Of the finest look of a model.
struct Extent {
    Vector3 low, high;
    float RadiusAt(const Matrix4& place) const {
        // The greater of the two level scales, so the circle also covers a thing that is stretched
        // one way.
        const float scale = std::max(Length(Vector3(place[0])), Length(Vector3(place[2])));
        // The further side counts on each axis: from -2 to 3 gives 3. The circle holds whichever
        // way the thing is turned.
        return glm::length(Flat(glm::max(-low, high))) * scale;
    }
};

// Points along all edges of a mesh, no further apart than a section is long.
void ForEachPoint(const Mesh& mesh, const Matrix4& place, const std::function<void(const Vector3&)>& visit) {
    for (const auto& [slot, corners] : mesh.slots)
        for (size_t i = 0; i < corners.size() && slot != "halo"; ++i) {  // cars drive through light
            const auto corner = [&](size_t k) {
                return Vector3(place * Vector4(mesh.vertices[corners[k]].position, 1));
            };
            // Corners come in threes, and the third joins back to the first: 5 goes to 3.
            const Vector3 a = corner(i), b = corner(i % 3 == 2 ? i - 2 : i + 1);
            // An edge of 4 m gets 3 points, 1.33 m apart. Its end is left out because the next
            // edge starts there.
            const int steps = 1 + int(glm::distance(a, b) / 1.5f);
            for (int k = 0; k < steps; ++k) visit(torvex::Lerp(a, b, float(k) / float(steps)));
        }
}

// The section whose clear space a thing reaches into; none when it keeps out. A set piece narrows the room, but one of
// many that are strewn about doesn't lie on the verge.
const Section* Intrusion(const Instance& thing, const Model& model, float radius, const RoadLine& road,
                         Room& room) {
    std::vector<const Section*> near;
    const Vector2 at = Flat(Vector3(thing.place[3]));
    for (size_t i = 0; i < road.Sections().size(); ++i) {
        const Section& s = road.Sections()[i];
        // A rough test with a circle, to spare most sections the points of the mesh. Set pieces
        // look further, as they narrow the room even when they are off the road.
        const float gap = glm::distance(Flat(s.at), at) - radius - s.half - (thing.piece ? kMostRunOff + 1 : 0.5f);
        if (gap < 0) near.push_back(&s);
        // With a gap of 50 m, the sections of the next 46 m are passed over.
        i += size_t(std::max(gap - 4, 0.0f) /
                    (RoadLine::kStep * 1.2f));  // the road can't come nearer any faster
    }
    if (near.empty()) return nullptr;

    // One of many has to leave the verge free as well; anything else just the road itself.
    const float clear = thing.piece && thing.piece->count > 1 ? kVerge : 0;
    // Collected first and applied at the end, since a thing that goes must not narrow anything.
    std::vector<std::pair<float*, float>> narrowed;
    const Section* found = nullptr;
    // The index is 1 for a house and 0 for other models, so a house needs a second shape.
    ForEachPoint(model.shapes[model.name == "house"].mesh, thing.place, [&](const Vector3& p) {
        for (const Section* s : near) {
            const Vector3 d = p - s->at;
            // A little more than half a step each way, so that neighbours overlap and no point
            // falls between them in a bend.
            if (std::fabs(Dot(d, s->ahead)) > RoadLine::kStep * 0.7f) continue;
            // Negative on the road, positive beyond its edge.
            const float aside = Dot(d, s->right), high = Dot(d, s->up), out = std::fabs(aside) - s->half;
            if (high < kLow || high > kClearHigh) continue;
            if (out < clear) found = s;
            // Between 2.2 and 4 m a thing can still be in the way, but it doesn't narrow the room
            // for cars.
            if (thing.piece && high < kCarHigh)
                narrowed.emplace_back(&room[size_t(s - road.Sections().data())][aside > 0].built, out);
        }
    });
    if (!found)
        for (const auto& [free, out] : narrowed) *free = std::min(*free, out);
    return found;
}

// Nobody drives through houses, trunks or rocks. What stands right beside a road has an edge before it.
void EndOpenLand(const Scenery& scenery, const std::vector<Extent>& extents, const RoadLine& road,
                 const Land& land, Room& room) {
    // Plants that give way to a car.
    static const std::set<std::string> kSoft{"tuft", "blossom", "bush", "agave"};
    constexpr float kTrunk = 1;
    for (const Instance& thing : scenery.things) {
        const std::string& name = scenery.models[size_t(thing.model)].name;
        const bool isGrown = thing.isScattered && IsPlant(name);
        // Goes on with hard plants, other strewn things and houses. Set pieces have narrowed the
        // room in Intrusion already.
        if (isGrown ? kSoft.contains(name) : !thing.isScattered && name != "house") continue;
        const auto stand = [&](const Vector3& p) {
            const Land::Spot spot = land.At(Flat(Vector3(thing.place * Vector4(p, 1))));
            if (spot.away < kVerge) return;
            // The neighbours get the same limit, so that the edge begins before the thing and ends
            // behind it. The number can be one before the first section here, hence road.Number.
            for (int i = spot.section - 1; i <= spot.section + 1; ++i) {
                Clearance& free = room[size_t(road.Number(i))][spot.aside > 0];
                float& away = isGrown ? free.grown : free.built;
                // A metre is kept for the trunk: a tree 6 m away leaves 5.
                away = std::min(away, spot.away - (isGrown ? kTrunk : 0));
            }
        };
        // A plant counts as the one point where it is rooted, however wide its crown.
        if (isGrown) {
            stand(Vector3(0));
            continue;
        }
        const Extent& extent = extents[size_t(thing.model)];
        const Vector3 size = extent.high - extent.low;
        // Walks round the outline at half a section's length, so that a long wall reaches the
        // sections between its corners too.
        for (float x = 0; x <= size.x; x += RoadLine::kStep / 2)
            for (const float z : {extent.low.z, extent.high.z}) stand({extent.low.x + x, 0, z});
        for (float z = 0; z <= size.z; z += RoadLine::kStep / 2)
            for (const float x : {extent.low.x, extent.high.x}) stand({x, 0, extent.low.z + z});
    }
}

}  // namespace

Room ClearTheWay(Scenery& scenery, const Layout& layout, const RoadLine& road, const Land& land) {
    std::vector<Extent> extents(scenery.models.size());
    for (size_t i = 0; i < extents.size(); ++i)
        scenery.models[i].shapes[0].mesh.Bounds(extents[i].low, extents[i].high);

    Room room(road.Sections().size());
    // The test does more than choose: it also narrows the room, so it must run once for each
    // thing.
    std::erase_if(scenery.things, [&](const Instance& thing) {
        const size_t model = size_t(thing.model);
        const Section* s =
            Intrusion(thing, scenery.models[model], extents[model].RadiusAt(thing.place), road, room);
        // A single piece was placed on purpose, so the layout's line is named instead of dropping
        // it in silence. Strewn things and those of a larger count just vanish.
        if (s && thing.piece && thing.piece->count == 1)
            throw ContentError(layout.name + ".yaml:" + std::to_string(thing.piece->line) + ": this " +
                               thing.piece->kind + " stands on the road at " +
                               std::to_string(int(s->distance)) + " m");
        return s != nullptr;
    });

    struct Plot {
        // Things are tested in the building's own axes, so a turned building needs no other sums.
        Matrix4 fromWorld;
        Extent extent;
        float before;    // metres before its front that stay free
        bool spansRoad;  // houses lean against it
        bool isWatched;  // a stand or a hoarding: only what grows there hides it
    };
    // Complete before anything is erased. Plots hold copies, because erasing moves the things
    // about.
    std::vector<Plot> plots;
    for (const Instance& thing : scenery.things) {
        const std::string& name = scenery.models[size_t(thing.model)].name;
        const bool isStand = name == "stand", isWatched = isStand || name == "hoarding";
        const bool isBuilding = thing.piece && !IsPlant(thing.piece->kind) && thing.piece->plays.empty() &&
                                thing.piece->count == 1;
        if (isWatched || isBuilding)
            plots.push_back({glm::inverse(thing.place), extents[size_t(thing.model)], isStand ? 9.0f : 2.0f,
                             thing.piece && thing.piece->aside == 0, !isBuilding});
    }
    std::erase_if(scenery.things, [&](const Instance& thing) {
        const std::string& name = scenery.models[size_t(thing.model)].name;
        const bool grows = IsPlant(name) || thing.isScattered;
        // Set pieces stay, whatever they stand next to.
        if (thing.piece || !(grows || name == "house" || name == "stand")) return false;
        return std::any_of(plots.begin(), plots.end(), [&](const Plot& plot) {
            // A house beside a hoarding stays, for example, while a bush there goes.
            if ((plot.spansRoad && name == "house") || (plot.isWatched && !grows)) return false;
            const Vector3 p(plot.fromWorld * thing.place[3]), &low = plot.extent.low,
                                                              &high = plot.extent.high;
            // Only the spot where the thing stands is tested, not its size. The front is towards
            // low z; what lies more than 8 m below the building doesn't bother it.
            return p.x > low.x - 2 && p.x < high.x + 2 && p.z > low.z - plot.before && p.z < high.z + 2 &&
                   p.y > low.y - 8;
        });
    });
    EndOpenLand(scenery, extents, road, land, room);
    return room;
}

}  // namespace torvex::generator
