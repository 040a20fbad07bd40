/*
 * Turns land, road and scenery into the nodes and meshes by which a track is seen.
 * LookWriter::Write leads the work: land and things are sorted by stretch, the things of a stretch
 * are drawn once for every ring of distance, and DrawThings and DrawLand note what they drew in
 * m_pieces. FindReach then measures the fullest view over those pieces, and ChooseByDistance sets
 * the distances at which the rings change. Models are shared through the Library, whose mesh is
 * written after the last of them was asked for. Sightlines know the children of Look by number, so
 * the order in which these are added counts.
 */
#include "generator/tracks/look.h"

#include "core/error.h"
#include "core/mesh_group.h"
#include "generator/forms/noise.h"
#include "generator/tracks/far_look.h"
#include "generator/tracks/inspection.h"
#include "generator/tracks/plants.h"
#include "generator/tracks/road.h"
#include "generator/tracks/sightlines.h"
#include "generator/tracks/views.h"

namespace torvex::generator {
namespace {

constexpr size_t kMostTriangles = 150000;         // in the view from behind a car
constexpr float kLowest = 0.5f, kHighest = 1.4f;  // how far details reach at these levels of quality

// What stands beside a stretch of road is drawn in one of five ways, by its distance from the eye in metres.
struct Ring {
    const char* name;
    float from, until;
    int oneIn;       // of the plants; those that stay are larger for it
    float thin = 0;  // metres: what is thinner is left out, as it would hardly fill a pixel
    bool isOfOneColour = false;
};
// Each ring begins where the one before it ends. Near has to stay first: DrawStretch shows only
// the first at the start, and DrawThings falls back on it for things without rings.
constexpr Ring kRings[] = {{"Near", -1e9f, 55, 1},
                           {"Mid", 55, 200, 1},
                           {"Far", 200, 520, 1, 0.2f},
                           {"Distant", 520, 1100, 2, 0.5f, true},
                           {"Remote", 1100, 9000, 6, 1.1f, true}};

constexpr int kSlopesTogether = 4;  // stretches

std::string Number(size_t number) { return std::to_string(number); }

void AddLamps(NodeText& parent, const std::string& kind, const std::vector<Vector3>& places) {
    for (const Vector3& place : places) {
        // Counts on from the children that the parent already has, so names differ: after three
        // effects the first lamp is TunnelLight3.
        NodeText& lamp = parent.Add({kind + Number(parent.children.size())});
        lamp.position = place;
        lamp.like = kind;
    }
}

// The models that a track uses, each stored once for each of its looks.
class Library {
public:
    struct Entry {
        MeshGroup::Model model;
        size_t triangles;
        Vector3 low, high;
    };
    const Entry& Find(const Mesh& shape, const Ring& ring) {
        // The key leaves out isOfOneColour, which works because no two of kRings share a thin
        // value but differ in colour. Near and Mid, both with 0, share one entry. The address
        // stands for the shape, so the shapes must stay where they are as long as the library is
        // in use.
        const auto [found, isNew] = m_entries.try_emplace({&shape, ring.thin});
        if (isNew) {
            Mesh seen = ring.thin > 0 ? WithoutDetails(shape, ring.thin) : shape;
            if (ring.isOfOneColour) seen = InOneColour(seen);
            MeshData data = seen.ToMeshData();
            Weld(data);
            const auto [low, high] = data.Bounds();
            found->second = {MeshGroup::Shelve(m_models, data), data.Triangles(), low, high};
        }
        return found->second;
    }
    const MeshData& Models() const { return m_models; }

private:
    std::map<std::pair<const Mesh*, float>, Entry> m_entries;  // by shape and by what is left out
    MeshData m_models;
};

class LookWriter {
public:
    LookWriter(Output& output, const Place& place, const Layout& layout, const RoadLine& road,
               const Land& land, const Scenery& scenery)
        : m_output(output),
          m_place(place),
          m_layout(layout),
          m_road(road),
          m_land(land),
          m_scenery(scenery) {}

    void Write(NodeText& track) {
        Stretches land = m_land.Draw();
        InspectLand(land, m_layout, m_road);
        Sightlines sightlines(m_road, land);
        DrawRoad(land, m_place, m_layout, m_road);
        DrawEdges(land, m_place, m_layout, m_road, m_land);
        std::map<int, std::vector<Standing>> things;
        std::map<std::string, std::vector<Standing>> furniture;
        NodeText alive{"Alive"};
        for (const Instance& thing : m_scenery.things) {
            // What an animator moves can't be part of a mesh that a whole stretch shares. It gets
            // a node of its own, has no rings to choose from and is not told to the sight lines.
            if (thing.piece && !thing.piece->plays.empty()) {
                alive.Add(DrawMoving(thing, "Moving" + Number(alive.children.size())));
                continue;
            }
            const Standing standing{&thing, m_land.At({thing.place[3].x, thing.place[3].z}).away};
            (thing.furniture.empty() ? things[thing.stretch] : furniture[thing.furniture])
                .push_back(standing);
        }

        for (const Scenery::Effect& effect : m_scenery.effects)
            alive.Add(PlaceEffect(effect, "Effect" + Number(alive.children.size())));
        AddLamps(alive, "TunnelLight", m_scenery.tunnelLamps);
        track.Add(std::move(alive));

        NodeText look{"Look"};
        std::vector<size_t> stretches;
        // Has to be the first child: OcclusionSets writes a + for number 0 without asking the
        // sight lines.
        look.Add(DrawLand("Horizon", land[kFar], {}));
        const auto addLand = [&](const std::string& name, const Mesh& mesh, const Piece& piece) {
            if (mesh.vertices.empty()) return;
            // The number is read before the node is added, so it is the one that the node will
            // get. An empty mesh returns earlier and uses up no number.
            sightlines.Add(int(look.children.size()), mesh);
            look.Add(DrawLand(name, mesh, piece)).position = piece.middle;
        };
        std::map<int, Mesh> slopes;  // of some stretches together, as each has few triangles
        for (const auto& [stretch, ground] : land) {
            if (stretch == kFar) continue;
            addLand("Land" + Number(size_t(stretch)), Part(ground, false), PieceOf(stretch));
            // Stretches 4 to 7 all go to Slope1, by whole division. Part leaves the slopes out of
            // the mesh above and keeps only them here.
            slopes[stretch / kSlopesTogether].Append(Part(ground, true));
            // Told under the number of the Stretch node that is added just below, so nothing may
            // be added to look in between.
            for (const Standing& one : things[stretch])
                AddTo(sightlines, int(look.children.size()), *one.thing);
            stretches.push_back(look.children.size());
            look.Add(DrawStretch(stretch, things[stretch]));
        }
        for (const auto& [number, mesh] : slopes)
            addLand("Slope" + Number(size_t(number)), mesh, PieceOf(number * kSlopesTogether));
        // Added to the track rather than to look, so it has no letter in the occlusion sets. It
        // has to come before FindReach, which counts its pieces.
        track.Add(DrawFurniture(furniture));
        const float reach = FindReach();
        for (const size_t stretch : stretches) ChooseByDistance(look.children[stretch], reach);
        look.components = {OcclusionSets(sightlines, look.children.size())};
        track.Add(std::move(look));
        m_output.WriteMesh(m_layout.name + "_Models", m_library.Models());

        m_output.Say("    " + Number(size_t(m_road.Length())) + " m, " + Number(m_scenery.things.size()) +
                     " things; fullest view " +
                     Number(FullestView(m_road, m_pieces, kLowest * reach).triangles) + " to " +
                     Number(FullestView(m_road, m_pieces, kHighest * reach).triangles) + " triangles, of " +
                     Number(kMostTriangles) +
                     (reach < 1 ? "; details reach " + Number(size_t(std::lround(reach * 100))) + " %" : ""));
    }

private:
    struct Standing {
        const Instance* thing;
        float away;  // from the road. The eye stays on it, so what stands far from it is never seen close.
    };

    Piece PieceOf(int stretch) const {
        // The last stretch ends with the road: with 1000 m, stretch 16 goes from 960 to 1000 m and
        // has its middle at 980.
        const float from = float(stretch) * kStretch, to = std::min(from + kStretch, m_road.Length());
        return {.middle = m_road.At((from + to) / 2).at, .radius = kStretch / 2 + 4};
    }

    // Either what lies beside the road or the slopes further off. Hills hide more of the first.
    static Mesh Part(const Mesh& ground, bool isSlope) {
        Mesh part;
        // From a corner's number in the ground to its number in the part. Corners 7, 9, 7 become
        // 0, 1, 0: a shared vertex is copied once, even between slots, and unused ones are left
        // behind.
        std::map<uint32_t, uint32_t> moved;
        for (const auto& [slot, corners] : ground.slots) {
            if (slot.ends_with(kSlope) != isSlope) continue;
            for (const uint32_t corner : corners) {
                const auto [found, isNew] = moved.try_emplace(corner, uint32_t(part.vertices.size()));
                if (isNew) part.vertices.push_back(ground.vertices[corner]);
                part.slots[slot].push_back(found->second);
            }
        }
        return part;
    }

    NodeText DrawStretch(int stretch, const std::vector<Standing>& things) {
        const std::string number = std::to_string(stretch);
        NodeText node{"Stretch" + number};
        Piece piece = PieceOf(stretch);
        node.position = piece.middle;
        for (const Ring& ring : kRings) {
            piece.from = ring.from;
            piece.until = ring.until;
            // The five rings must be the first children, in the order of kRings, because
            // ChooseByDistance finds them by number. The roof comes after them and so belongs to
            // no level.
            NodeText& look = node.Add(DrawThings(ring.name + number, things, piece, ring));
            look.isActive = &ring == kRings;
        }
        if (Mesh roof = DrawRoof(m_place, m_layout, m_road, stretch); !roof.vertices.empty()) {
            const std::string name = m_layout.name + "_Roof" + number;
            for (Vertex& v : roof.vertices) v.position -= piece.middle;
            m_output.WriteMesh(name, roof.ToMeshData());
            node.Add({"Roof" + number}).components = {
                "MeshRenderer: {m_mesh: " + name +
                ", m_isShadowOnly: true, m_materials: {roof: ShadowProxyMatCar}}"};
        }
        return node;
    }

    NodeText DrawMoving(Instance thing, const std::string& name) {
        NodeText node{name};
        node.position = Vector3(thing.place[3]);
        // The inner node has the animator and a mesh around its own origin, the outer one holds
        // the place. So what the animator does to the inner node is relative to where the thing
        // stands.
        node.Add(DrawThings(name, {{&thing, 0}}, {.middle = node.position}))
            .components.push_back("Animator: {m_controller: " + thing.piece->plays + "}");
        return node;
    }

    void AddTo(Sightlines& sightlines, int piece, const Instance& thing) {
        // At least the factor by which DrawThings enlarges thinned plants, else the sight lines
        // would take those for smaller than they are drawn.
        constexpr float kLarger = 1.2f;  // far plants
        Vector3 low(1e9f), high(-1e9f);
        for (const Model::Shape& shape : m_scenery.models[size_t(thing.model)].shapes) {
            const auto [found, isNew] = m_bounds.try_emplace(&shape.mesh);
            auto& [meshLow, meshHigh] = found->second;
            if (isNew) shape.mesh.Bounds(meshLow, meshHigh);
            for (int k = 0; k < 8 && !shape.mesh.vertices.empty(); ++k) {
                // The three bits of k choose low or high on each axis: 5 is high x, low y, high z.
                // All eight corners are needed, since a turned box can reach further than its two
                // extremes show.
                const Vector3 corner =
                    glm::mix(meshLow, meshHigh, Vector3(k & 1, k >> 1 & 1, k >> 2)) * kLarger;
                const Vector3 point(thing.place * Vector4(corner, 1));
                low = glm::min(low, point), high = glm::max(high, point);
            }
        }
        if (low.x <= high.x) sightlines.Add(piece, low, high);
    }

    static std::string OcclusionSets(const Sightlines& sightlines, size_t children) {
        std::string views;
        for (const auto& [at, seen] : sightlines.Views()) {
            std::string letters = "+";  // the horizon
            // With four children and only number 2 in sight the letters are +-+-.
            for (int child = 1; child < int(children); ++child) letters += seen.contains(child) ? '+' : '-';
            views += (views.empty() ? "{m_position: " : ", {m_position: ") + ToText(at) + ", m_children: \"" +
                     letters + "\"}";
        }
        return "OcclusionSets: {m_radius: " + ToText(Sightlines::kRadius) +
               ", m_height: " + ToText(Sightlines::kHeight) + ", m_views: [" + views + "]}";
    }

    // It only runs while the eye is near.
    static NodeText PlaceEffect(const Scenery::Effect& effect, const std::string& name) {
        NodeText node{name};
        node.position = effect.at;
        node.rotation.y = Degrees(effect.yaw);
        node.components = {"DetailLevels: {m_radius: 120, m_levels: [{m_maxDistance: 100, m_nodes: [" +
                           effect.name + "]}]}"};
        NodeText& particles = node.Add({effect.name});
        particles.like = effect.name;
        particles.isActive = false;
        return node;
    }

    // An hour and a weather of the layout's own.
    void AddLight(NodeText& set, const std::string& environment) const {
        if (!environment.empty())
            set.components.push_back("TrackLight: {m_environment: " + environment +
                                     (m_layout.weather.empty() ? "" : ", m_weather: " + m_layout.weather) +
                                     "}");
    }

    // A scene without day and night shows what stands there by day.
    NodeText DrawFurniture(std::map<std::string, std::vector<Standing>>& sets) {
        NodeText furniture{"Furniture"};
        for (const std::string name : {"Day", "Night", "Start", "Finish"}) {
            NodeText set = DrawThings(name, sets[name], {});
            if (name == "Day" || name == "Start")
                m_pieces.pop_back();  // never seen with the next, which has more
            set.isActive = name == "Start";
            if (name == "Day") {
                AddLight(set, m_layout.dayLight);
                furniture.Add(set).name = "Race";
            }
            if (name == "Night") {
                AddLight(set, m_layout.nightLight);
                AddLamps(set, "StreetLight", m_scenery.streetLamps);
            }
            furniture.Add(set);
        }
        for (const std::string name : {"Smash", "Halloween"}) {
            if (!sets.contains(name)) continue;
            NodeText& set = furniture.Add(DrawThings(name, sets[name], {}));
            m_pieces.pop_back();  // they take the place of others
            set.isActive = false;
            if (name == "Smash") AddLight(set, m_layout.dayLight);
            if (name == "Halloween") AddLamps(set, "PumpkinLight", m_scenery.garlands);
        }
        return furniture;
    }

    // Meshes are kept relative to the middle of their piece. Land shades itself by its form.
    NodeText DrawLand(const std::string& name, Mesh mesh, Piece piece) {
        // Measured before the vertices are shifted: pieces keep their corners in the track's
        // coordinates, while the mesh is written around its middle.
        mesh.Bounds(piece.low, piece.high);
        piece.triangles = mesh.Triangles();
        m_pieces.push_back(piece);
        for (Vertex& v : mesh.vertices) v.position -= piece.middle;
        MeshData data = mesh.ToMeshData();
        Weld(data);
        m_output.WriteMesh(m_layout.name + "_" + name, data);

        const std::string& place = m_layout.place;
        std::string materials = "ground: " + place + "_Ground, water: " + place + "_Water";
        // The capital R comes from the text and the rest from the slot: road_mud would take the
        // material ending in _Road_mud.
        for (const auto& [slot, corners] : mesh.slots)
            if (slot.starts_with("road_")) materials += ", " + slot + ": " + place + "_R" + slot.substr(1);
        return Shown(name, materials, false);
    }

    NodeText DrawThings(const std::string& name, const std::vector<Standing>& things, Piece piece,
                        const Ring& ring = kRings[0]) {
        MeshGroup group{m_layout.name + "_Models", {}};
        piece.low = Vector3(1e9f), piece.high = Vector3(-1e9f);
        for (const auto& [thing, away] : things) {
            const Model& model = m_scenery.models[size_t(thing->model)];
            // The model is chosen for the nearest the eye can come: the start of the ring or the
            // thing's way from the road, whichever is more. At 80 m from the road, Near takes the
            // shape for 80 m and Far the one for 200 m. Without a shape nothing is drawn.
            const Mesh* shape = model.At(std::max(away, piece.from));
            if (!shape || shape->vertices.empty()) continue;
            const bool isThinned = ring.oneIn > 1 && !thing->piece && IsPlant(model.name);
            // The hash depends only on the place in whole metres, so the choice is the same each
            // time. One in 6 keeps hashes up to 1/6, which also pass for one in 2: a plant that
            // Remote keeps is kept by Distant too.
            if (isThinned && Hash(int(thing->place[3].x), int(thing->place[3].z)) * float(ring.oneIn) > 1)
                continue;
            const Library::Entry& entry = m_library.Find(*shape, ring);
            group.copies.push_back({entry.model, glm::mat4x3(thing->place), thing->tint});
            group.copies.back().place[3] -= piece.middle;
            // The fourth column is the place; the axes are enlarged without it, so a plant grows
            // about its own origin and stays where it stood.
            for (int axis = 0; axis < 3 && isThinned; ++axis) group.copies.back().place[axis] *= 1.2f;
            piece.triangles += entry.triangles;
            for (int k = 0; k < 8; ++k) {
                const Vector3 corner(
                    thing->place *
                    Vector4(glm::mix(entry.low, entry.high, Vector3(k & 1, k >> 1 & 1, k >> 2)), 1));
                piece.low = glm::min(piece.low, corner), piece.high = glm::max(piece.high, corner);
            }
        }
        // Noted even when empty, as DrawFurniture takes back the last piece without asking. The
        // empty node returned below matters too: it keeps the place of its ring among the
        // children.
        m_pieces.push_back(piece);
        if (group.copies.empty()) return {name};
        m_output.Write("meshes/" + m_layout.name + "_" + name + ".mesh", group.ToBytes());
        return Shown(name, "leaf: " + m_layout.place + "_Leaf", piece.until < 100);  // shadows end there
    }

    NodeText Shown(const std::string& name, const std::string& materials, bool castsShadows) const {
        NodeText node{name};
        node.components = {"MeshRenderer: {m_mesh: " + m_layout.name + "_" + name +
                           (castsShadows ? "" : ", m_castsShadows: false") + ", m_materials: {" + materials +
                           "}}"};
        return node;
    }

    // The share of their usual distances at which details keep every view within the budget.
    float FindReach() const {
        Sight sight;
        // Starts with the full distances and gives up 5 % at a time. Tested at the highest
        // quality, where details reach furthest: 80 % means 1.4 × 0.8 = 1.12 times the usual ones.
        // If half is still too much, the track is refused.
        for (int percent = 100; percent >= 50; percent -= 5) {
            sight = FullestView(m_road, m_pieces, kHighest * float(percent) / 100);
            if (sight.triangles <= kMostTriangles) return float(percent) / 100;
        }
        throw ContentError(m_layout.name + ": the view at " + Number(size_t(sight.at)) + " m holds " +
                           Number(sight.triangles) + " triangles, expected at most " +
                           Number(kMostTriangles));
    }

    static void ChooseByDistance(NodeText& stretch, float reach) {
        std::string levels;
        // Only the end of each ring is written, as the next begins there. A reach of 0.8 lets Near
        // end at 44 m.
        for (size_t i = 0; i < std::size(kRings); ++i)
            levels += (i ? ", {m_maxDistance: " : "{m_maxDistance: ") + ToText(kRings[i].until * reach) +
                      ", m_nodes: [" + stretch.children[i].name + "]}";
        stretch.components = {"DetailLevels: {m_radius: " + ToText(kStretch / 2 + 4) + ", m_levels: [" +
                              levels + "]}"};
    }

    Output& m_output;
    const Place& m_place;
    const Layout& m_layout;
    const RoadLine& m_road;
    const Land& m_land;
    const Scenery& m_scenery;
    Library m_library;
    std::map<const Mesh*, std::pair<Vector3, Vector3>> m_bounds;  // low and high corners of models
    std::vector<Piece> m_pieces;                                  // all that is drawn
};

}  // namespace

void WriteLook(Output& output, NodeText& track, const Place& place, const Layout& layout,
               const RoadLine& road, const Land& land, const Scenery& scenery) {
    // A new writer for each track, since m_pieces and m_library go on filling and would mix the
    // tracks.
    LookWriter(output, place, layout, road, land, scenery).Write(track);
}

}  // namespace torvex::generator
