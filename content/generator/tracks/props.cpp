/*
 * Sets out the loose things of a track as nodes: props beside the bends, a flag over the road, and
 * the places for obstacles in smash races. PropLine walks along the road and proposes spots in
 * metres from its beginning; Put turns away those that do not fit, so the walk itself need not
 * care about gates, tunnels or water. PlaceObstacles works apart from it and ties its places
 * together by name in the text of a component.
 */
#include "generator/tracks/props.h"

#include "generator/tracks/road.h"
#include "generator/tracks/things.h"

namespace torvex::generator {
namespace {

std::string Number(size_t number) { return std::to_string(number); }

// A yaw of 0 looks along the road, a quarter turn looks to its right; the section's own up tilts
// the thing with the road.
Vector3 Turned(const Section& s, float yaw) {
    return ToEuler(LookRotation(s.ahead * std::cos(yaw) + s.right * std::sin(yaw), s.up));
}

// Between the road's edge and what holds cars back there, or the land alone.
class PropLine {
public:
    // Only references are kept, so all arguments must outlive the object. The node "Props" is
    // added even if nothing is placed in it.
    PropLine(NodeText& track, const Place& place, const Layout& layout, const RoadLine& road,
             const Room& room)
        : m_props(track.Add({"Props"})), m_place(place), m_layout(layout), m_road(road), m_room(room) {}

    void Place() {
        const std::vector<Section>& sections = m_road.Sections();
        float free = 0;  // the last bend's props end there
        for (size_t i = 0; i < sections.size(); ++i) {
            const Section& s = sections[i];
            // kSharp is a curvature: only bends with a radius of 95 metres or less get props.
            if (std::fabs(s.bend) < kSharp || s.distance < free) continue;
            // A positive bend turns right, and side 1 is the right one, so this doubles as the
            // number of the inner side.
            const int inside = s.bend > 0;
            float end = s.distance;
            // The bend goes on while the next section turns the same way, which a positive product
            // tells, and is still sharp.
            while (end + RoadLine::kStep < m_road.Length() &&
                   m_road.At(end + RoadLine::kStep).bend * s.bend > 0 &&
                   std::fabs(m_road.At(end + RoadLine::kStep).bend) > kSharp)
                end += RoadLine::kStep;
            Put("RoadSign", s.distance - 28, !inside, 0.85f, 0);
            Put("WaterDrum", s.distance - 10, !inside, 0.8f, 0);
            const float middle = (s.distance + end) / 2;
            for (const float along : {-5.0f, 0.0f, 5.0f}) Put("RoadCone", middle + along, inside, 0.55f, 0);
            for (const float along : {4.0f, 6.8f, 9.6f})
                Put("RoadFence", end + along, !inside, 0.95f, 0.5f * kPi);
            if (m_layout.isClosed)
                for (const float along : {13.0f, 14.2f}) Put("TyreBundle", end + along, !inside, 0.9f, 0);
            // Another bend that begins within 40 metres gets nothing, or its sign would stand
            // among the fences of this one.
            free = end + 40;
        }
        // Groups of four, on alternating sides: 90 / 110 rounds down to 0, 200 / 110 to 1, and 310
        // / 110 to 2, which is the first side again.
        if (m_place.hasPumpkins)
            for (float at = 90; at < m_road.Length() - 40; at += 110)
                for (int k = 0; k < 4; ++k)
                    Put("Pumpkin", at + float(k) * 1.3f, int(at / 110) % 2, 0.7f, float(k));
        HangFlag();
    }

private:
    static constexpr float kSharp = 1 / 95.0f, kNearGate = 45;

    // Puts one prop `out` metres beyond the road's edge, or silently none if the spot does not
    // suit. The yaw is mirrored on the left, so callers need not tell the sides apart.
    void Put(const char* kind, float at, int side, float out, float yaw) {
        const float start = m_layout.start, finish = m_layout.isClosed ? start + 30 : m_layout.finish;
        // This comes before any look at the road, so bends near its ends may propose spots that
        // lie beyond them.
        if (at < 4 || at > m_road.Length() - 4 || std::fabs(at - start) < kNearGate ||
            std::fabs(at - finish) < kNearGate)
            return;
        const Section s = m_road.Between(at);
        const Edge* edge = EdgeAt(m_place, m_layout, s, side);
        // What holds cars back must leave 0.4 metres behind the prop's middle: a fence at 0.95
        // needs an edge that holds at 1.35 or more.
        const bool isNarrow = edge && (edge->isTunnel || edge->carries || edge->holds < out + 0.4f);
        // The room is kept per section, and the index comes from the address of the section. That
        // works only as long as At returns a reference into Sections().
        if (isNarrow || s.drop > 0.5f || s.water > 0 ||
            m_room[size_t(&m_road.At(at) - m_road.Sections().data())][size_t(side)].built < out + 1)
            return;
        // The count before adding becomes part of the name, which keeps names apart, as nodes are
        // only ever added.
        NodeText& prop = m_props.Add({kind + Number(m_props.children.size())});
        prop.like = kind;
        prop.position = s.Point((side ? 1.0f : -1.0f) * (s.half + out), Step(edge, out));
        prop.rotation = Turned(s, side ? yaw : -yaw);
        // Whoever comes round once more finds it as new.
        const bool isBreakable = prop.like == "RoadFence" || prop.like == "WaterDrum";
        if (m_layout.isClosed && isBreakable) prop.changes = {{"PropController.m_autoResetProp", "true"}};
    }

    // How high a pavement lies there.
    static float Step(const Edge* edge, float out) {
        // Takes the highest start of a piece of profile that spans `out`. Points at 0.2 or higher
        // are walls, not pavement, and do not count; without an edge the result is 0.
        float height = 0;
        for (const Edge::Band& band : edge ? edge->bands : std::vector<Edge::Band>())
            for (size_t i = 0; i + 1 < band.profile.size(); ++i)
                if (band.profile[i].x <= out && out <= band.profile[i + 1].x && band.profile[i].y < 0.2f)
                    height = std::max(height, band.profile[i].y);
        return height;
    }

    // Over the road, half-way through the race, where nothing else hangs.
    void HangFlag() {
        const float from = m_layout.start, to = m_layout.isClosed ? from + m_road.Length() : m_layout.finish;
        // Looks every 10 metres from 45 to 75 percent of the race and takes the first fit. On a
        // circuit of 1000 metres that starts at 20, it searches from 470 to 770. If nothing fits,
        // there is no flag.
        for (float at = Lerp(from, to, 0.45f); at < Lerp(from, to, 0.75f); at += 10) {
            // On a circuit the race runs past the end of the road, so the distance is wrapped.
            const Section s = m_road.Between(std::fmod(at, m_road.Length()));
            const Edge *left = EdgeAt(m_place, m_layout, s, 0), *right = EdgeAt(m_place, m_layout, s, 1);
            if (std::fabs(s.bend) > 0.002f || (left && left->isTunnel) || (right && right->isTunnel) ||
                s.drop > 0.5f)
                continue;
            NodeText& flag = m_props.Add({"GateFlag"});
            flag.like = "GateFlag";
            flag.position = s.at;
            flag.rotation = Turned(s, 0);
            return;
        }
    }

    NodeText& m_props;
    // The method Place hides the type of that name inside the class; `struct` reaches the type.
    const struct Place& m_place;
    const Layout& m_layout;
    const RoadLine& m_road;
    const Room& m_room;
};

}  // namespace

// Reads the kit into a place that is otherwise empty, just to get its things. Each thing needs at
// least one model with one shape, of which only the first is written.
void WritePropMeshes(Output& output, const Description& kit) {
    Place place;
    ReadKit(kit, place);
    for (const auto& [name, models] : place.things)
        output.WriteMesh("Prop" + name, models[0].shapes[0].mesh.ToMeshData());
}

void PlaceProps(NodeText& track, const Place& place, const Layout& layout, const RoadLine& road,
                const Room& room) {
    PropLine(track, place, layout, road, room).Place();
}

// A line of places across the road every few car lengths. On a circuit, all places are dealt at once.
void PlaceObstacles(NodeText& track, const Layout& layout, const RoadLine& road) {
    constexpr float kEvery = 34, kClear = 90,
                    kAcross = 4;  // metres behind the start; places
    NodeText& smash = track.Add({"Smash"});
    // A circuit is filled for one lap, from 90 metres behind the start to the start again; other
    // roads stop 30 metres before the finish.
    const float from = layout.start + kClear,
                to = layout.isClosed ? layout.start + road.Length() : layout.finish - 30;
    std::string lines, all;
    for (float at = from; at < to; at += kEvery) {
        NodeText& line = smash.Add({"Line" + Number(smash.children.size())});
        // The seed comes from the distance, so a line keeps its scatter when others are added
        // after it.
        Dice dice(uint32_t(at * 8));
        std::string places;
        for (int k = 0; k < kAcross; ++k) {
            const Section s = road.Between(std::fmod(at + dice.Range(-8, 8), road.Length()));
            // The four places share the width less one metre at each edge: with a half-width of 5
            // they lie at -4, -1.33, 1.33 and 4 before the scatter.
            const float aside = (float(k) / (kAcross - 1) * 2 - 1) * (s.half - 1) + dice.Range(-0.4f, 0.4f);
            NodeText& place = line.Add({"Place" + Number(size_t(k))});
            place.position =
                s.Point(aside, 0.06f);  // clear of the road, or the physics would settle it each step
            place.rotation = Turned(s, dice.Range(-0.5f, 0.5f));
            places += (k ? ", " : "") + place.name;
            all += (all.empty() ? "" : ", ") + line.name + "/" + place.name;
            if (layout.isClosed) place.components = {"PrefabInstance"};
        }
        if (!layout.isClosed)
            line.components = {"RaceSmashLineObstacleLocation: {m_obstacleLocations: [" + places + "]}"};
        lines += (lines.empty() ? "" : ", ") + line.name;
    }
    // All lines of a circuit are dealt together, so the amount grows with them: a lap of 1000
    // metres has 27 lines with 108 places, and an Amount of 27 for each special kind.
    const size_t each = layout.isClosed ? smash.children.size() : 1;
    const auto kind = [&](const std::string& name) {
        return "{ObstaclePrefab: Smash" + name + ", ObstacleHiddenPrefab: Smash" + name +
               "Hidden, Amount: " + Number(each) + "}";
    };
    // Both beginnings open a component and a list, which the shared text after them closes; the
    // component's name and the list inside must change together.
    smash.components = {(layout.isClosed ? "RaceSmashObstacleMapSpawner: {m_spawnLocations: [" + all
                                         : "RaceSmashObstacleLineSpawner: {m_lineSpawnLocations: [" + lines) +
                        "], m_highValueObstacles: [" + kind("GoldTrunk") + ", " + kind("GiftBox") +
                        "], m_defaultObstaclePrefab: Smash" + layout.smash +
                        ", m_defaultObstacleHiddenPrefab: Smash" + layout.smash + "}"};
}

}  // namespace torvex::generator
