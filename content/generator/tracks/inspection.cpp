#include "generator/tracks/inspection.h"

#include "core/error.h"
#include "generator/tracks/plants.h"
#include "generator/tracks/road.h"

namespace torvex::generator {

void InspectScenery(const Scenery& scenery, const Place& place, const Layout& layout, const RoadLine& road,
                    const Land& land) {
    constexpr float kHangs = 0.7f;  // metres above the land; less is hidden by grass and slopes
    std::string faults;
    for (const Instance& thing : scenery.things) {
        const std::string& name = scenery.models[size_t(thing.model)].name;
        const bool isPerson = name == "person" || name == "marshal";
        if (thing.piece || !(isPerson || IsPlant(name) || name == "stand" || name == "hoarding")) continue;
        const Vector3 foot(thing.place[3]);
        const Land::Spot spot = land.At({foot.x, foot.z});
        const Section& s = road[spot.section];
        const Edge* edge = EdgeAt(place, layout, s, spot.aside > 0);
        const std::string where = name + " at " + std::to_string(std::lround(s.distance)) + " m";
        if (isPerson && edge && spot.away < edge->holds) faults += "; before the barrier: " + where;
        if (s.drop == 0 && foot.y - spot.height > kHangs) faults += "; in the air: " + where;
    }
    if (!faults.empty()) throw ContentError(layout.name + faults);
}

}  // namespace torvex::generator
