#include "generator/tracks/ground.h"

#include "generator/forms/parallel.h"

namespace torvex::generator {
namespace {

constexpr float kLeastRunOff = 7;   // metres of open land; more of it on the outside of bends and along straights
constexpr float kWallHeight = 3;    // taller than what is seen, so that nobody flies over a parapet
constexpr float kWallDepth = 1.5f;  // a fast car must not end up on the other side

// Beside one section of road, on one side.
struct Border {
    float out = kLeastRunOff;  // metres from the road's edge to where cars have to stay
    bool isWall = false;
    const Place::Side* side = nullptr;
};

class GroundLayer {
public:
    GroundLayer(const Place& place, const Layout& layout, const RoadLine& road, const Land& land,
                const Room& room)
        : m_place(place), m_layout(layout), m_road(road), m_land(land), m_room(room) {}

    std::map<std::string, Mesh> Lay() {
        FindBorders();
        LayRoad();
        for (int side = 0; side < 2; ++side) {
            LayRunOff(side);
            LayReset(side);
            BuildWall(side);
        }
        if (!m_road.IsClosed()) {
            CloseEnd(0);
            CloseEnd(int(m_road.Sections().size()) - 3);
        }
        return std::move(m_layers);
    }

private:
    int Last() const { return int(m_road.Sections().size()) - (m_road.IsClosed() ? 0 : 1); }
    Border& At(int side, int section) { return m_borders[side][size_t(m_road.Number(section))]; }
    const Border& At(int side, int section) const { return m_borders[side][size_t(m_road.Number(section))]; }

    Vector3 Spot(int side, int section, float out) const {
        const Section& s = m_road[section];
        Vector3 p = s.Point((side ? 1.0f : -1.0f) * (s.half + out), -0.03f);
        if (out > m_place.verge && s.drop < 0.5f) p.y = m_land.Height({p.x, p.z});
        return p;
    }

    void FindBorders() {
        const int n = int(m_road.Sections().size());
        for (int side = 0; side < 2; ++side) {
            m_borders[side].resize(size_t(n));
            InParallel(n, [&](int first, int last) {
                for (int i = first; i < last; ++i) {
                    Border& border = At(side, i) = BorderOf(side, i);
                    const Clearance &here = m_room[size_t(i)][size_t(side)],
                                    &next = m_room[size_t(m_road.Number(i + 1))][size_t(side)];
                    const float open = std::max(std::min(here.grown, next.grown), kLeastRunOff);
                    if (open < border.out) border = {open, false, border.side};
                    float room = std::min(here.built, next.built);
                    const Edge* edge = EdgeAt(m_place, m_layout, m_road[i], side);
                    if (IsWatched(m_layout, m_road[i]) && !(edge && edge->IsFarOff()))
                        room = std::min(room, m_place.edges.at("barrier").holds);
                    if (room < border.out) border = {std::max(room, 0.2f), true, border.side};
                }
            });
            // A wall never steps in front of a car that slides along it: it closes in by 1 m in 8, far out in 4.
            for (int round = 0; round < 2; ++round)
                for (int k = 0; k < 2 * n; ++k) {
                    const int i = round ? 2 * n - 1 - k : k, from = round ? i + 1 : i - 1;
                    if (!m_road.IsClosed() && (i >= n || from < 0 || from >= n)) continue;
                    const Border& before = At(side, from);
                    const float most =
                        before.out + RoadLine::kStep / (before.out < kLeastRunOff ? 8.0f : 4.0f);
                    if (!before.isWall || At(side, i).out <= most) continue;
                    At(side, i).out = most;
                    At(side, i).isWall = true;
                }
        }
    }

    // Who gets wide finds room to come back. Inside a bend, and towards another part of the road, there is less of it:
    // nobody shall cut the corner.
    float RunOffOf(int side, int section) const {
        constexpr int kNear = 12;  // sections
        constexpr float kBent = 1 / 300.0f, kApart = 4;
        for (int i = section - kNear; i <= section + kNear; ++i)
            if (m_road[i].bend * (side ? 1.0f : -1.0f) > kBent) return kLeastRunOff;
        const float own = OwnLand(m_land, m_road[section], side);
        return own < kMostRunOff ? std::max(own - kApart, kLeastRunOff) : kMostRunOff;
    }

    // At what is seen there, or where the land gets too steep to drive on.
    Border BorderOf(int side, int section) const {
        const Section& s = m_road[section];
        Border border{RunOffOf(side, section)};
        border.side = &m_place.sides.at(m_layout.LandAt(s.distance).side[side]);
        if (const Edge* edge = EdgeAt(m_place, m_layout, s, side); edge && edge->holds > 0)
            return {edge->holds, true, border.side};
        float before = Spot(side, section, m_place.verge).y;
        for (float out = m_place.verge + 1; out <= border.out; out += 1) {
            const float here = Spot(side, section, out).y;
            if (std::fabs(here - before - s.right.y * (side ? 1.0f : -1.0f)) > 0.5f)
                return {out - 1, true, border.side};
            before = here;
        }
        return border;
    }

    // A strip between two rows of points that keep the same places across.
    void AddStrip(Mesh& mesh, const std::vector<Vector3>& from, const std::vector<Vector3>& to,
                  const Vector3& normal) {
        const uint32_t base = uint32_t(mesh.vertices.size()), across = uint32_t(from.size());
        for (const Vector3& p : from) mesh.Add({p, normal});
        for (const Vector3& p : to) mesh.Add({p, normal});
        for (uint32_t k = 0; k + 1 < across; ++k)
            mesh.AddQuad("ground", base + k, base + k + 1, base + across + k + 1, base + across + k);
    }

    void LayRoad() {
        for (int i = 0; i < Last(); ++i)
            for (const float side : {-1.0f, 1.0f}) {
                const auto row = [&](const Section& s) {
                    return std::vector{s.at, s.Point(side * s.half / 2), s.Point(side * s.half)};
                };
                AddStrip(m_layers[FloorOf(m_road[i], side)], row(m_road[i]), row(m_road[i + 1]),
                         m_road[i].up);
            }
    }

    // A ford is deeper on the side of the racing line. What holds like a road may throw up sand or water.
    std::string FloorOf(const Section& s, float side) const {
        if (s.water > 0)
            return s.water > RoadLine::kFordDepth * 0.8f && s.line * side > 0.3f ? "DeepWater" : "Water";
        const Place::Road& road = m_place.roads.at(m_layout.SurfaceAt(s.distance));
        if (road.floor != "Road") return road.floor;
        if (road.surface == "earth") return kSandyRoad;
        return road.surface == "asphalt" && road.wet > 0 ? kWetRoad : "Road";
    }

    // Paving and snow have neither leaves nor sand for the wheels.
    std::string FloorOfVerge(int side, int section) const {
        const Section& s = m_road[section];
        const Place::Side& land = *At(side, section).side;
        if (s.water > 0) return "WaterRunOff";
        if (land.ground != "RoadRunOff") return land.ground;

        const Edge* edge = EdgeAt(m_place, m_layout, s, side);
        const bool isPaved = edge && !edge->bands.empty() && edge->bands[0].profile[0].x < 0.5f;
        if (isPaved || s.at.y > m_place.snow) return kPavedVerge;

        const std::string& cover = (land.paved > 0 ? m_place.bare : m_place.grown).surface;
        if (cover == "grass") return "RoadRunOff";
        return cover == "sand" || cover == "earth" ? kSandyVerge : kPavedVerge;
    }

    void LayRunOff(int side) {
        const auto row = [&](int i) {
            const float out = At(side, i).out;
            std::vector<Vector3> points{m_road[i].Point((side ? 1.0f : -1.0f) * m_road[i].half)};
            for (const float share : {0.2f, 0.35f, 0.5f, 0.75f, 1.0f}) points.push_back(Spot(side, i, out * share));
            return points;
        };
        for (int i = 0; i < Last(); ++i)
            AddStrip(m_layers[FloorOfVerge(side, i)], row(i), row(i + 1), m_road[i].up);
    }

    void LayReset(int side) {
        const auto row = [&](int i) {
            const Border& border = At(side, i);
            std::vector<Vector3> points;
            for (const float more : {0.0f, 3.0f, 9.0f, kReset})
                points.push_back(Spot(side, i, border.out + (border.isWall ? kWallDepth : 0) + more));
            return points;
        };
        // Where the road comes back near itself, its own run-off is the ground.
        const auto isFree = [&](const std::vector<Vector3>& points) {
            return std::all_of(points.begin(), points.end(), [&](const Vector3& p) {
                return m_land.At({p.x, p.z}).away > kLeastRunOff / 2;
            });
        };
        for (int i = 0; i < Last(); ++i)
            if (const auto from = row(i), to = row(i + 1);
                m_road[i].drop < 0.5f && isFree(from) && isFree(to))
                AddStrip(m_layers["Reset"], from, to, kUp);
    }

    // How far a wall leans inwards, in metres for each metre of height: where the ground rises towards it, a car leans
    // away from it, and an upright wall would push it over.
    float LeanOfWall(int side, int section) const {
        constexpr int kEvenedOver = 3;  // sections to either side
        constexpr float kBefore = 2, kMostLean = 0.35f;
        float rise = 0;
        for (int i = section - kEvenedOver; i <= section + kEvenedOver; ++i) {
            const int near = m_road.IsClosed() ? i : std::clamp(i, 0, Last());
            const float out = At(side, near).out;
            rise += (Spot(side, near, out).y - Spot(side, near, out - kBefore).y) / kBefore;
        }
        return std::clamp(rise / (2 * kEvenedOver + 1), 0.0f, kMostLean);
    }

    // One section of a wall, and how much further out it stands than where cars have to stay.
    struct Post {
        int section;
        float aside = 0;
    };

    void BuildWall(int side) {
        const auto hasWall = [&](int i) {
            return (m_road.IsClosed() || (i >= 0 && i < Last())) && At(side, i).isWall &&
                   At(side, i + 1).isWall;
        };
        for (int i = 0; i < Last(); ++i) {
            if (!hasWall(i)) continue;
            AddWall(side, {i}, {i + 1});
            if (!hasWall(i - 1)) TurnWallAside(side, i, -1);
            if (!hasWall(i + 1)) TurnWallAside(side, i + 1, 1);
        }
    }

    // Whoever drives beside the run-off slides along a wall that begins there, instead of hitting its end.
    void TurnWallAside(int side, int end, int way) {
        constexpr int kLength = 16;  // sections
        Post post{end};
        for (int k = 1; k <= kLength; ++k) {
            const Post next{end + way * k, RoadLine::kStep / 4 * float(k)};
            if (!m_road.IsClosed() && (next.section < 0 || next.section > Last())) break;
            const float out = At(side, next.section).out + next.aside + kWallDepth;
            const Vector3 spot = Spot(side, next.section, out);
            if (m_land.At({spot.x, spot.z}).away < out - 1) break;  // another part of the road is near
            AddWall(side, way < 0 ? next : post, way < 0 ? post : next);
            post = next;
        }
        // Nobody gets in between its faces.
        AddStrip(m_layers["WallCollision"], {OnWall(side, post, 0, -1.5f), OnWall(side, post, 0, kWallHeight)},
                 {OnWall(side, post, kWallDepth, -1.5f), OnWall(side, post, kWallDepth, kWallHeight)},
                 m_road[post.section].ahead * float(way));
    }

    Vector3 OnWall(int side, const Post& post, float out, float high) const {
        const Section& s = m_road[post.section];
        const float away =
            s.half + At(side, post.section).out + post.aside + out - LeanOfWall(side, post.section) * high;
        return s.at + s.right * ((side ? 1.0f : -1.0f) * away) + kUp * high;
    }

    void AddWall(int side, const Post& from, const Post& to) {
        const Vector3 inner = m_road[from.section].right * (side ? -1.0f : 1.0f);
        const auto strip = [&](Vector2 a, Vector2 b, const Vector3& normal) {
            AddStrip(m_layers["WallCollision"], {OnWall(side, from, a.x, a.y), OnWall(side, from, b.x, b.y)},
                     {OnWall(side, to, a.x, a.y), OnWall(side, to, b.x, b.y)}, normal);
        };
        strip({0, -1.5f}, {0, kWallHeight}, inner);
        strip({0, kWallHeight}, {kWallDepth, kWallHeight}, kUp);
        strip({kWallDepth, kWallHeight}, {kWallDepth, -1.5f}, -inner);
    }

    // An open road ends at a wall across it.
    void CloseEnd(int section) {
        const Section& s = m_road[section];
        const float wide = s.half + kMostRunOff;
        const Vector3 normal = section < 10 ? s.ahead : -s.ahead;
        AddStrip(m_layers["WallCollision"], {s.Point(-wide, -1.5f), s.Point(wide, -1.5f)},
                 {s.Point(-wide, kWallHeight), s.Point(wide, kWallHeight)}, normal);
    }

    const Place& m_place;
    const Layout& m_layout;
    const RoadLine& m_road;
    const Land& m_land;
    const Room& m_room;
    std::vector<Border> m_borders[2];
    std::map<std::string, Mesh> m_layers;
};

}  // namespace

float OwnLand(const Land& land, const Section& s, int side) {
    for (float out = 1; out <= kMostRunOff; out += 1) {
        const Vector3 spot = s.Point((side ? 1.0f : -1.0f) * (s.half + out));
        if (land.At({spot.x, spot.z}).away < out - 1) return out - 1;
    }
    return kMostRunOff;
}

std::map<std::string, Mesh> LayGround(const Place& place, const Layout& layout, const RoadLine& road,
                                      const Land& land, const Room& room) {
    return GroundLayer(place, layout, road, land, room).Lay();
}

}  // namespace torvex::generator
