/*
 * Turns the description of an island into three meshes, a template of markers and a set of
 * borders. WriteIsland reads the strips first, because their points decide where the Terrain stays
 * level, and then has a Furnisher put landmarks and woods on that ground. The Furnisher keeps a
 * list of taken circles, so what is placed first gets the room, and it darkens the terrain's light
 * around what it places. That is why the land mesh is made only after the last tree. Markers and
 * borders just read the finished heights.
 */
#include "generator/maps/island.h"

#include "core/spline.h"
#include "generator/forms/noise.h"
#include "generator/forms/shapes.h"
#include "generator/maps/terrain.h"
#include "generator/node_text.h"
#include "generator/tracks/things.h"

namespace torvex::generator {
namespace {

// A road, a runway, a river.
struct Strip {
    std::string tier;  // "Road 1": whose players drive there; empty for none
    bool isClosed;
    std::vector<Vector2> points;  // every metre or two
    float half;
    Vector3 colour, edge;
    bool isDashed;  // along its middle
    bool flows;     // down to the sea
};

// Samples the spline by distance travelled, so that the points lie evenly. AddRibbon, the dashes
// and AddRoads all count in points and rely on that spacing.
Strip ReadStrip(const Description& from, const Description& looks) {
    std::vector<SplinePoint> stops;
    for (const Description stop : from["through"]) stops.push_back({{SpotOf(stop).x, 0, SpotOf(stop).y}});
    const Spline line(stops, from.Flag("closed"));
    const Description look = looks[from.Text("look", "road")];
    Strip strip{from.Text("tier", ""), line.IsClosed(),           {},
                look["half"].Number(), MapColour(look["colour"]), MapColour(look["edge"]),
                look.Flag("dashed"),   look.Flag("flows")};
    // Rounded down, so the gaps come out near 1.5 m or a little over: 100 m give 66 steps, 67
    // points and gaps of about 1.515 m.
    const int steps = int(line.Length() / 1.5f);
    for (int step = 0; step <= steps; ++step) {
        const Vector3 at = line.At(line.TF(line.Length() * 0.9999f * float(step) / float(steps))).position;
        strip.points.push_back({at.x, at.z});
    }
    return strip;
}

// Seen from above only. What lies on a straight line is left out.
void AddRibbon(Mesh& mesh, std::span<const Vector3> line, float half, const Vector3& colour) {
    constexpr float kSlack = 0.03f;  // metres
    std::vector<std::vector<Vector3>> edges;
    size_t last = 0;
    for (size_t i = 0; i < line.size(); ++i) {
        const bool isEnd = i == 0 || i + 1 == line.size();
        // The weight of the last kept point if the line ran straight from there to the next point.
        // With last = 0 and i = 3 it is 1/4: a quarter of point 0 and three quarters of point 4.
        const float share = isEnd ? 0 : 1 / float(i + 1 - last);
        // The distance is taken in space, so a hump in the ground keeps its points as a bend does.
        // The twelfth point after the last kept one stays in any case.
        if (!isEnd && i - last < 12 &&
            glm::distance(line[i], glm::mix(line[i + 1], line[last], share)) < kSlack)
            continue;
        const Vector3 along = line[std::min(i + 1, line.size() - 1)] - line[i == 0 ? 0 : i - 1];
        // A cross product with up is horizontal, so a ribbon is level from side to side even where
        // the ground slopes across it.
        const Vector3 aside = Normalised(Cross(kUp, along)) * half;
        edges.push_back({line[i] - aside, line[i] + aside});
        last = i;
    }
    Loft(mesh, "plain", edges, false, false, Vector4(colour, 1));
}

// Where strips cross, the surfaces lie over all edges.
void AddStrip(Mesh& mesh, const Strip& strip, const Terrain& terrain) {
    std::vector<Vector3> edge, surface, dashes;
    for (const Vector2& point : strip.points) {
        const float ground = terrain.Height(point);
        // A river follows the ground but ends 0.2 above the sea, while a road never sinks below
        // 2.7, even where its ground dips under the plain.
        const float height =
            strip.flows ? std::max(ground, 0.0f) + 0.2f : std::max(ground, Terrain::kPlain) + 0.3f;
        const Vector3 at(point.x, height, point.y);
        edge.push_back(at);
        // Wider strips lie higher, so two surfaces of different width don't share a plane where
        // they cross: half 3 is lifted by 0.14, half 1 by 0.10.
        surface.push_back(at + kUp * (0.08f + 0.02f * strip.half));
        dashes.push_back(surface.back() + kUp * 0.04f);
    }
    AddRibbon(mesh, edge, strip.half + 0.35f, strip.edge);
    AddRibbon(mesh, surface, strip.half, strip.colour);
    // Each dash spans two neighbouring points, with three steps left bare after it: points 1 to 2,
    // 5 to 6 and so on. The bound keeps dashes off the strip's last point.
    for (size_t i = 1; strip.isDashed && i + 2 < dashes.size(); i += 4)
        AddRibbon(mesh, std::span(dashes).subspan(i, 2), 0.13f, strip.edge);
}

// The water is an egg flattened to 0.1 m, and the dam is a wall lofted along part of its shore.
// Terrain::Shape leaves out the bank on that same side, so the two have to be changed together.
void AddReservoir(Mesh& mesh, const Terrain::Reservoir& lake) {
    const Vector3 middle(lake.at.x, lake.level, lake.at.y);
    Egg(mesh, "plain", middle, {lake.radius, 0.1f, lake.radius}, 4, 28, {0.03f, 0.3f, 0.42f, 1});
    std::vector<std::vector<Vector3>> wall;
    // The wall covers 58 degrees to either side of the near direction, which is negative z. The
    // bank in Terrain::Shape is back to nearly full height at that angle, so the wall's ends run
    // into it.
    for (float degrees = -58; degrees <= 58; degrees += 4) {
        const Vector3 out(std::sin(Radians(degrees)), 0, -std::cos(Radians(degrees)));
        const auto at = [&](float beyond, float above) {
            return middle + out * (lake.radius + beyond) + kUp * above;
        };
        // From the water outwards: the inner face, a crown 2 m wide at 0.9 above the water, then
        // the slope. The last point works out at height 1 whatever the level is, which is below
        // the plain's 2.4 and so buries the foot there.
        wall.push_back({at(-1.2f, -1), at(-1.2f, 0.9f), at(0.8f, 0.9f), at(1, 0), at(4.5f, 1 - lake.level)});
    }
    Loft(mesh, "plain", wall, false, false, {0.72f, 0.7f, 0.64f, 1});
}

// ---------------------------------------------------------------- what stands on the land

class Furnisher {
public:
    // Keeps a reference to the terrain, which must outlive it, and writes shadows into it with
    // every thing placed.
    Furnisher(Terrain& terrain, std::string content) : m_terrain(terrain), m_content(std::move(content)) {}

    // Throws dice for a spot until enough things stand or 40 tries per thing are used up, so a
    // crowded place may end up with fewer than its count. The dice are shared by all lists, so a
    // change to one thing also moves those placed after it.
    void AddLandmarks(const Description& list, const std::string& place) {
        for (const Description thing : list) {
            const int count = int(thing.Number("count", 1));
            const float spread = thing.Number("spread", 0), size = thing["size"].Number();
            const Vector2 middle = SpotOf(thing["at"]);
            const float turn = Radians(thing.Number("turn", 0));
            const bool floats = thing.Flag("floats");
            const float above = thing.Number("above", 0);
            const std::string kind = thing["kind"].Text();
            const Place& kits = PlaceNamed(thing.Text("place", place));
            for (int made = 0, tries = 0; made < count && tries < count * 40; ++tries) {
                const Vector2 p = middle + spread * Vector2(m_dice.Range(-1, 1), m_dice.Range(-0.7f, 0.7f));
                // A single thing stands where it was put, without asking for room. In a group the
                // radius asked for is half of the largest size that can follow, 1.1 * size.
                if (count > 1 && !HasRoom(p, size * 0.55f, floats)) continue;
                const float own = count > 1 ? m_dice.Range(0.8f, 1.1f) : 1;
                // Over water the height counts from the sea's surface and not from its floor.
                const float height = std::max(m_terrain.Height(p), 0.0f) + above;
                Put(BuildThing(kind, kits, m_dice.Next()), {p.x, height, p.y}, size * own,
                    turn + (count > 1 ? m_dice.Range(-0.25f, 0.25f) : 0));
                ++made;
            }
        }
    }

    // Here the count is of tries and not of trees: each one that falls on a clearing, high ground
    // or a taken spot is lost. Trees aren't entered as taken, so they may grow into each other.
    void AddWood(const Description& wood, const Terrain::Region& region) {
        const Vector3 colour = MapColour(wood["colour"]);
        const bool isPointed = wood.Flag("pointed"), isSlim = wood.Flag("slim");
        const float clearings = wood.Number("clearings", 0), large = wood.Number("size", 1);
        for (int i = 0; i < int(wood["tries"].Number()); ++i) {
            const Vector2 p = region.at + region.half * Vector2(m_dice.Range(-1, 1), m_dice.Range(-1, 1));
            const float size = large * m_dice.Range(0.75f, 1.25f);
            const Vector4 tint(colour * Vector3(m_dice.Range(0.7f, 1.6f), m_dice.Range(0.8f, 1.25f), 1), 1);
            // A larger value for clearings rejects more of the noise and thins the wood in
            // patches, not evenly.
            if (Cloudy(p * 0.06f + 9.0f, 2) < clearings || m_terrain.Height(p) > 15 ||
                !HasRoom(p, size, false))
                continue;
            const Vector3 at = m_terrain.On(p);
            m_terrain.AddShadow(p, size * 0.8f, size * 2);
            if (!isPointed) {
                const Vector3 half = isSlim ? Vector3(0.5f, 2.1f, 0.5f) : Vector3(1.15f, 1.25f, 1.15f);
                // The middle sits at 0.8 of the half height, so the lowest part is sunk into the
                // ground and no gap shows on a slope. A slim tree of size 1 goes 0.42 m deep.
                Egg(mesh, "plain", at + kUp * (half.y * 0.8f * size), half * size, 4, 6, tint);
                continue;
            }
            // Two cones, one on the other: the lower narrows from 1.2 to 0.5, the upper starts
            // wider again at 0.85 and ends in a tip at 3.4. The quarter turn stands the fir
            // upright.
            Mesh fir;
            for (const std::vector<ProfilePoint>& tier :
                 {std::vector<ProfilePoint>{{0, 1.2f}, {1.5f, 0.5f}}, {{1.5f, 0.85f}, {3.4f, 0}}})
                Turn(fir, "plain", tier, 6, 0, 2 * kPi, Vector3(tint));
            mesh.Append(fir, Placed(at, 0, 0, kPi / 2, Vector3(size)));
        }
    }

    // Only what is placed after this call keeps away from the circle.
    void KeepClear(const Vector2& p, float radius) { m_taken.push_back({p, radius}); }

    Mesh mesh;

private:
    const Place& PlaceNamed(const std::string& name) {
        // A place is read from its files once, at its first use. References to it stay valid while
        // others are added, because a std::map doesn't move its entries.
        const auto [found, isNew] = m_places.try_emplace(name);
        if (isNew) {
            found->second = ReadPlace(m_content + "/places/" + name + ".yaml");
            ReadKit(Description::FromFile(m_content + "/kits/Map.yaml"), found->second);
        }
        return found->second;
    }

    bool HasRoom(const Vector2& p, float radius, bool floats) const {
        // What floats needs water at least 1.5 m deep. All else needs ground above the beach and
        // no steeper than about 37 degrees, where the normal's y is 0.8.
        if (floats ? m_terrain.Height(p) > -1.5f : m_terrain.Height(p) < 2.1f || m_terrain.Normal(p).y < 0.8f)
            return false;
        return std::ranges::none_of(m_taken,
                                    [&](const Vector3& other) {
                                        // Only 0.8 of its own radius counts, so neighbours may
                                        // overlap a little: with radius 5 beside a circle of 4, a
                                        // distance of 8 is enough.
                                        return glm::distance(p, Vector2(other)) < other.z + radius * 0.8f;
                                    }) &&
               m_terrain.ToLevelSpot(p) > radius + 1.6f;
    }

    // In its coarsest look, though houses keep their eaves, and so that its longest side has that size.
    void Put(const Model& model, const Vector3& at, float size, float yaw) {
        // Counts from the end of the list, so a house needs at least two shapes and any other
        // model at least one.
        const Mesh& shape = model.shapes[model.shapes.size() - (model.name == "house" ? 2 : 1)].mesh;
        Vector3 low, high;
        shape.Bounds(low, high);
        // Height counts from the model's own zero, not from its lowest point, so foundations below
        // it don't shrink the thing. A model 10 wide, 8 high and 6 deep gets scale 0.5 for size 5.
        const float scale = size / std::max({high.x - low.x, high.y, high.z - low.z});
        // Centres the model over its spot but leaves y alone, so that its zero still meets the
        // ground. This shift is the rightmost factor below and so comes before scaling and
        // turning.
        const Vector3 middle = (low + high) * Vector3(0.5f, 0, 0.5f);
        mesh.Append(shape, Placed(at, yaw, 0, 0, Vector3(scale)) * Placed(-middle));
        // The circle goes by the longer horizontal side and ignores the yaw. The model of 10 by 6
        // at scale 0.5 takes a radius of 2.5 and casts a shadow of radius 2.
        m_taken.push_back({at.x, at.z, 0.5f * scale * std::max(high.x - low.x, high.z - low.z)});
        m_terrain.AddShadow({at.x, at.z}, m_taken.back().z * 0.8f, high.y * scale);
    }

    Terrain& m_terrain;
    std::string m_content;
    std::map<std::string, Place> m_places;
    std::vector<Vector3> m_taken;  // middle and radius
    Dice m_dice{5};
};

// ---------------------------------------------------------------- markers

std::string AddMarker(NodeText& markers, const std::string& name, const Vector3& at,
                      const std::string& component) {
    NodeText& marker = markers.Add({});
    marker.name = name;
    marker.position = at;
    marker.components = {component};
    // Handed back so that the caller can write it into the component text that refers to this
    // marker.
    return name;
}

// Gives its entry in the list of all markers.
std::string AddMarkersOfTier(NodeText& markers, const Description& group, const Terrain& terrain) {
    const std::string carClass = group["class"].Text(), tier = group.Text("tier", "0");
    const std::string owner = "m_carClass: " + carClass + ", m_tier: " + tier;
    std::string names;
    const auto addRaces = [&](const Description& races, const std::string& whose) {
        for (const std::string& key : races.Names()) {
            // The key is a kind, or a kind and a slot: "Sprint/North" gives the kind Sprint and
            // the slot North, and the marker is named after the slot. A bare "Sprint" gives the
            // slot None and lends its own name.
            const size_t slash = key.find('/');
            const std::string kind = key.substr(0, slash),
                              slot = slash == std::string::npos ? "None" : key.substr(slash + 1);
            names += (names.empty() ? "" : ", ") +
                     AddMarker(markers, carClass + tier + (slot == "None" ? kind : slot),
                               terrain.On(SpotOf(races[key])),
                               "WorldMapRaceEventLocator: {" + whose + ", m_raceEventType: " + kind +
                                   ", m_mapSlotIndex: " + slot + "}");
        }
    };
    // The text of "follows" is itself the name of a field, which is set to true on each race of
    // this group but not on its events.
    addRaces(group["races"], owner + (group.Has("follows") ? ", " + group["follows"].Text() + ": true" : ""));
    if (group.Has("events"))
        addRaces(group["events"],
                 "m_carClass: " + carClass + ", m_useSelectedCarTier: true, m_townTier: " + tier);
    const std::string locked =
        !group.Has("locked")
            ? ""
            : ", m_tierLockedLocator: " + AddMarker(markers, carClass + tier + "Locked",
                                                    terrain.On(SpotOf(group["locked"])),
                                                    "WorldMapTierLockedLocator: {" + owner + "}");
    return "{" + owner + ", m_locators: [" + names + "]" + locked + "}";
}

// The roads on which other players are seen, with the component that sends them there.
std::string AddRoads(NodeText& markers, const std::vector<Strip>& strips, const Terrain& terrain) {
    // With points some 1.5 m apart this makes a node about every 9 m. The strip's last point is
    // included only if its index is a multiple of six.
    constexpr size_t kStep = 6;  // points of a strip
    std::map<std::string, std::string> roads;
    for (const Strip& strip : strips) {
        if (strip.tier.empty()) continue;
        std::string points, &names = roads[strip.tier];
        for (size_t i = 0; i < strip.points.size(); i += kStep)
            points += (i == 0 ? "" : ", ") + ("{position: " + ToText(terrain.On(strip.points[i])) + "}");
        // The number of markers so far makes the name unique, since each way adds one more. The
        // numbers therefore run on from the markers made before.
        const std::string name = "Way" + std::to_string(markers.children.size());
        // The marker stays at the origin because the points of its spline are already places on
        // the map.
        names += (names.empty() ? "" : ", ") +
                 AddMarker(markers, name, Vector3(0),
                           std::string("SplinePath: {m_spline: {m_isClosed: ") +
                               (strip.isClosed ? "true" : "false") + ", m_points: [" + points + "]}}");
    }
    std::string tiers;
    for (const auto& [tier, names] : roads) {
        // "Road 1" becomes class Road and tier 1. The space is required: without it both parts
        // would be the whole text, as npos + 1 is 0.
        const size_t space = tier.find(' ');
        tiers += (tiers.empty() ? "" : ", ") + ("{m_carClass: " + tier.substr(0, space) + ", m_tier: " +
                                                tier.substr(space + 1) + ", m_splines: [" + names + "]}");
    }
    return "WorldMapSocialNodeCollection: {m_socialNodeSplines: [" + tiers + "]}";
}

NodeText MarkersOf(const std::string& name, const Description& from, const std::vector<Strip>& strips,
                   const Terrain& terrain) {
    NodeText markers;
    markers.name = name;
    std::string tiers;
    for (const Description group : from["markers"])
        tiers += (tiers.empty() ? "" : ", ") + AddMarkersOfTier(markers, group, terrain);
    AddMarker(markers, "Airport", terrain.On(SpotOf(from["airport"])), "WorldMapAirportLocator");
    // The tiers and the airport were added above because this text refers to them by name.
    // AddRoads adds its ways to the same node while the list is being built.
    markers.components = {"WorldMapLocators: {m_airportLocator: Airport, m_locatorsPerTier: [" + tiers + "]}",
                          AddRoads(markers, strips, terrain)};
    return markers;
}

// A dashed line on the ground, at a distance round all the spots.
Mesh BorderRound(const std::vector<Vector2>& spots, const Terrain& terrain) {
    constexpr float kBeyond = 15, kHalf = 0.5f, kStep = 1, kAbove = 0.35f;
    constexpr int kDash = 5, kGap = 3;  // steps
    std::vector<Vector2> line;
    // For each direction the farthest spot is taken and moved 15 m outwards, which gives a rounded
    // outline that bulges everywhere and leaves inner spots out. There must be at least one spot
    // to choose from.
    for (float degrees = 0; degrees <= 360; degrees += 2) {
        const Vector2 out(std::cos(Radians(degrees)), std::sin(Radians(degrees)));
        const Vector2 outermost =
            *std::ranges::max_element(spots, {}, [&](const Vector2& spot) { return glm::dot(spot, out); });
        const Vector2 next = outermost + out * kBeyond;
        const Vector2 from = line.empty() ? next : line.back();
        // Less than a metre gives no steps, and the next direction then measures from the same
        // point. Round a single spot 2 degrees are only 0.52 m, so a point is added every 4
        // degrees.
        const int steps = int(glm::distance(from, next) / kStep);
        for (int step = 1; step <= steps; ++step)
            line.push_back(glm::mix(from, next, float(step) / float(steps)));
        if (line.empty()) line.push_back(next);
    }

    Mesh mesh;
    for (size_t i = 0; i + 1 < line.size(); ++i) {
        // Of every eight steps the first five are drawn and the last three left out.
        if (i % (kDash + kGap) >= kDash) continue;
        // Neighbouring points are at least about a metre apart, so this never normalises a zero
        // vector.
        const Vector2 along = glm::normalize(line[i + 1] - line[i]), aside(-along.y * kHalf, along.x * kHalf);
        const uint32_t first = uint32_t(mesh.vertices.size());
        for (const Vector2& corner :
             {line[i] - aside, line[i] + aside, line[i + 1] + aside, line[i + 1] - aside})
            mesh.Add({{corner.x, std::max(terrain.Height(corner), 0.0f) + kAbove, corner.y}, kUp});
        mesh.AddQuad("map_border", first, first + 1, first + 2, first + 3);
    }
    return mesh;
}

void WriteBorders(Output& output, const std::string& name, const Description& from, const Terrain& terrain) {
    NodeText borders;
    borders.name = name + "_Borders";
    for (const Description group : from["markers"]) {
        // Events don't widen the border. A group needs a race or a locked spot here, as
        // BorderRound can't work on an empty list.
        std::vector<Vector2> spots;
        for (const std::string& race : group["races"].Names()) spots.push_back(SpotOf(group["races"][race]));
        if (group.Has("locked")) spots.push_back(SpotOf(group["locked"]));
        const std::string owner = group["class"].Text() + group.Text("tier", "0");
        // Class and tier together name the mesh, so no two groups may share both.
        const std::string mesh = name + "_Border" + owner;
        output.WriteMesh(mesh, BorderRound(spots, terrain).ToMeshData());
        borders.Add({owner}).components = {"MeshRenderer: {m_mesh: " + mesh + ", m_castsShadows: false}"};
    }
    output.Write("templates/" + borders.name + ".yaml", borders.ToYaml());
}

Terrain::Plan PlanOf(const Description& from, const std::vector<Strip>& strips) {
    Terrain::Plan plan;
    // Regions are added in the order of Names(), and WriteIsland relies on it when it pairs names
    // with plan.regions by index.
    for (const std::string& name : from["regions"].Names()) {
        const Description region = from["regions"][name], ground = region["ground"];
        plan.regions.push_back({SpotOf(region["at"]), SpotOf(region["half"]), MapColour(ground.Item(0)),
                                MapColour(ground.Item(1)), MapColour(ground.Item(2)),
                                region.Number("hills", 0), region.Number("fields", 0), region.Flag("mesas")});
    }
    for (const Description lake : from["reservoirs"])
        plan.reservoirs.push_back({SpotOf(lake["at"]), lake["radius"].Number(), lake["level"].Number()});
    for (const Description peak : from["peaks"])
        plan.peaks.push_back({SpotOf(peak["at"]), peak["radius"].Number(), peak["height"].Number()});
    for (const Strip& strip : strips) {
        // Terrain::Shape raises land within about 8 m of a level spot, so the last six points,
        // some 9 m, are held back to leave the shore where it is. A strip that flows must
        // therefore have at least six points.
        const int mouth = strip.flows ? 6 : 0;  // the land would grow along with it
        plan.level.insert(plan.level.end(), strip.points.begin(), strip.points.end() - mouth);
    }
    // Races and events count as level spots too, which keeps hills, landmarks and trees away from
    // their markers.
    for (const Description group : from["markers"])
        for (const char* races : {"races", "events"})
            if (group.Has(races))
                for (const std::string& race : group[races].Names())
                    plan.level.push_back(SpotOf(group[races][race]));
    return plan;
}

}  // namespace

void WriteIsland(Output& output, const std::string& name, const Description& from,
                 const std::string& content) {
    std::vector<Strip> strips;
    for (const Description strip : from["strips"]) strips.push_back(ReadStrip(strip, from["looks"]));
    // The terrain gets its own copy, as the reservoirs and regions of this plan are still needed
    // below.
    const Terrain::Plan plan = PlanOf(from, strips);
    Terrain terrain(plan);

    Furnisher things(terrain, content);
    for (const Terrain::Reservoir& lake : plan.reservoirs) {
        AddReservoir(things.mesh, lake);
        things.KeepClear(lake.at, lake.radius + 4);
    }
    const std::vector<std::string> regions = from["regions"].Names();
    for (const std::string& region : regions)
        things.AddLandmarks(from["regions"][region]["things"], from["regions"][region]["place"].Text());
    // Comes after the landmarks, so only the woods heed these circles. They cover the width of the
    // strip, and also the river mouths that the plan leaves out.
    for (const Strip& strip : strips)
        for (const Vector2& point : strip.points) things.KeepClear(point, strip.half + 0.5f);
    for (size_t i = 0; i < regions.size(); ++i)
        things.AddWood(from["regions"][regions[i]]["wood"], plan.regions[i]);

    Mesh land, sea;
    // Bakes the shadows into the colours of the land, so nothing may be placed after this. The
    // strips are added on top afterwards and stay unshaded.
    terrain.AddMeshes(land, sea);
    for (const Strip& strip : strips) AddStrip(land, strip, terrain);

    output.WriteMesh(name + "_Land", land.ToMeshData());
    output.WriteMesh(name + "_Things", things.mesh.ToMeshData());
    output.WriteMesh(name + "_Sea", sea.ToMeshData());
    output.Write("templates/" + name + "_Markers.yaml",
                 MarkersOf(name + "_Markers", from, strips, terrain).ToYaml());
    WriteBorders(output, name, from, terrain);
}

}  // namespace torvex::generator
