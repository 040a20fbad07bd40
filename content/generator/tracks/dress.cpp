/*
 * Places what stands beside, on or over a road, from houses and lamps to gantries and crowds.
 * Dress makes a Dresser and runs DressAll once; its passes pick sections of the road, work out a
 * matrix there and hand it to Put with a model's index. The results are appended to the Scenery,
 * where things point to models by index, so models may only be added at the end while this runs.
 * Side 1 lies along a section's right vector, side 0 against it.
 */
#include "core/error.h"
#include "generator/forms/shapes.h"
#include "generator/tracks/houses.h"
#include "generator/tracks/road.h"
#include "generator/tracks/things.h"

namespace torvex::generator {
namespace {

float Yaw(const Vector3& way) { return std::atan2(way.x, way.z); }

// Each thing draws from a seed made of where it stands, so that one more of them changes nothing elsewhere.
Dice DiceAt(float distance, int side, int what) {
    // The distance counts in quarter metres, so 10.1 and 10.2 both become 40 and share their
    // draws. The last number tells the passes apart: a new pass needs one of its own, or it
    // repeats the draws of another at the same spot.
    return Dice(uint32_t(int64_t(distance * 4) * 131071 + side * 8191 + int64_t(what) * 524287 + 4711));
}

class Dresser {
public:
    Dresser(Scenery& scenery, const Place& place, const Layout& layout, const RoadLine& road,
            const Land& land)
        : m_scenery(scenery), m_place(place), m_layout(layout), m_road(road), m_land(land) {}

    void DressAll() {
        for (int side = 0; side < 2; ++side) {
            LineWithHouses(side);
            LineWithThings(side);
            LineWithPosts(side);
            MarkFords(side);
        }
        MarkBends();
        const float start = m_layout.start, finish = m_layout.isClosed ? start + 30 : m_layout.finish;
        if (!m_layout.isClosed) LineGate(start + 12);
        LineGate(finish);
        if (!m_layout.isClosed) CloseEnds();
        // On a circuit one takes the place of the other.
        RaiseGantry("start", m_layout.isClosed ? finish : start + 12, m_layout.isClosed ? "Start" : "");
        RaiseGantry("finish", finish, m_layout.isClosed ? "Finish" : "");
        const float end = m_layout.isClosed ? start + m_road.Length() : finish;
        if (!m_layout.smash.empty())
            for (const float share : {0.04f, 0.3f, 0.55f, 0.8f})
                RaiseGantry("smashgate", Lerp(start, end, share), "Smash");
        if (m_place.hasHalloween) DressForHalloween(start, finish);
        // On a circuit, where the finish is 30 m after the start, these lie 40 and 20 m before the
        // start and 36 and 45 m after it.
        for (const float at : {start - 20, start + 45, finish - 70, finish + 6}) GatherCrowd(at);
        for (const float at : m_layout.crowds) GatherCrowd(at);
        for (const Layout::Piece& piece : m_layout.pieces) Set(piece);
    }

private:
    // One of a few shapes of a kind; all are built the first time it is asked for.
    int Shape(const std::string& kind, int shapes, Dice& dice) {
        // The index is noted before anything is built, so the models of a kind must follow each
        // other without a gap: with 40 models there, four lamps become 40 to 43, and a draw of 2
        // answers 42. The number of shapes counts only the first time; later calls draw from what
        // was built then.
        const auto [found, isNew] = m_kinds.try_emplace(kind, int(m_scenery.models.size()), shapes);
        const auto [first, count] = found->second;
        for (int i = 0; isNew && i < count; ++i)
            m_scenery.models.push_back(BuildThing(kind, m_place, uint32_t(i) * 31 + 7));
        return first + dice.Index(count);
    }
    void Put(int model, const Matrix4& at, float distance, const std::string& furniture = "") {
        m_scenery.things.push_back({model, StretchOf(distance), at, Vector3(1), furniture});
    }
    const Place::Side& SideAt(float distance, int side) const {
        return m_place.sides.at(m_layout.LandAt(distance).side[side]);
    }
    // Beside the road, standing on the land and facing the road (or along it with a turn).
    Matrix4 Beside(const Section& s, int side, float out, float turn = 0) const {
        // In the thing's own space z then points away from the road: a house's middle is looked
        // for at z 5, the bulb of a lamp that reaches over the road at z -1.78.
        Vector3 p = s.Point((side ? 1.0f : -1.0f) * (s.half + out));
        p.y = m_land.Height({p.x, p.z});
        return Placed(p, Yaw(s.ahead) + (side ? 0.5f : -0.5f) * kPi + turn);
    }

    void LineWithHouses(int side) {
        constexpr int kHouses = 7;  // of each style
        struct House {
            int model;
            float width;
        };
        std::map<std::string, std::vector<House>> known;
        for (float at = 6; at < m_road.Length() - 6;) {
            const Place::Side& land = SideAt(at, side);
            if (land.houses.empty()) {
                at += 10;
                continue;
            }
            std::vector<House>& houses = known[land.houses];
            for (uint32_t k = 0; houses.size() < kHouses; ++k) {
                float width;
                m_scenery.models.push_back(BuildHouse(m_place.houses.at(land.houses), k * 13 + 5, width));
                houses.push_back({int(m_scenery.models.size()) - 1, width});
            }
            Dice dice = DiceAt(at, side, 1);
            const House& house = houses[size_t(dice.Index(kHouses))];
            const Section& s = m_road.At(at + house.width / 2);
            const float back = land.back + dice.Range(0, land.uneven);
            Matrix4 where = Beside(s, side, back);
            const Vector3 middle(where * Vector4(0, 0, 5, 1));
            // The spot is 5 m behind the front, so it should lie back + 5 from the road. With a
            // back of 4, finding 6.5 m or less instead of 9 means that another part of the road is
            // near, and the house is left out.
            if (m_land.At({middle.x, middle.z}).away > back + 2.5f) {
                where[3].y = std::max(where[3].y, s.at.y - 0.2f);
                Put(house.model, where, s.distance);
            }
            // On the inside of a bend the backs of the houses would meet.
            const float squeeze = 1 + (side ? -1.0f : 1.0f) * s.bend * (s.half + back);
            // Turns what a house takes up at its front into metres of road. With a bend of 0.02,
            // half 4 and back 6, squeeze is 0.8 on the inside, and a house of 10 m takes 12.5 m of
            // road. The limits keep the factor between 0.8 and 2.5, and the last 0.1 m moves on
            // even if width and gap are nothing.
            at += (house.width + land.gap * dice.Range(0.5f, 1.5f)) *
                      std::max(1 / std::max(squeeze, 0.4f), 0.8f) +
                  0.1f;
        }
    }

    void LineWithThings(int side) {
        std::map<std::pair<std::string, float>, float> next;  // by kind and row
        for (const Section& s : m_road.Sections())
            for (const Place::Side::Row& row : SideAt(s.distance, side).rows) {
                // A row starts no earlier than 10 m along the road. Where drop rules a place out,
                // next stays as it is, so the row goes on at the first section that will do. Sides
                // with the same kind and distance share the entry, so the spacing runs on from one
                // to the other.
                if (s.distance < next.try_emplace({row.kind, row.out}, 10.0f).first->second || s.drop > 0.5f)
                    continue;
                // The row's distance from the road goes into the seed, or all rows at a section
                // would draw alike.
                Dice dice = DiceAt(s.distance + row.out, side, 2);
                next[{row.kind, row.out}] = s.distance + row.every * dice.Range(0.85f, 1.15f);
                const Matrix4 foot = Beside(s, side, row.out, dice.Range(-1, 1) * row.turn);
                Put(Shape(row.kind, 4, dice), foot, s.distance);
                if (row.kind == "lamp") Light(s, side, foot * Vector4(0, 6.25f, -1.78f, 1));
                if (row.kind == "lantern") Light(s, side, foot * Vector4(0, 3.65f, 0, 1));
            }
    }

    // Where light lies on the road.
    static Matrix4 OnRoad(const Section& s, float aside) {
        return {Vector4(s.right, 0), Vector4(s.up, 0), Vector4(s.ahead, 0), Vector4(s.Point(aside, 0.16f), 1)};
    }

    // What a lamp gives at night.
    void Light(const Section& s, int side, const Vector3& bulb) {
        Dice dice(1);
        const Matrix4 onRoad = OnRoad(s, (side ? 0.45f : -0.45f) * s.half);
        Put(Shape("pool", 1, dice), onRoad, s.distance, "Night");
        Put(Shape("shine", 1, dice), Placed(bulb, Yaw(s.ahead)), s.distance, "Night");
        // The light itself hangs 5 m straight above the pool, not at the bulb.
        m_scenery.streetLamps.push_back(Vector3(onRoad[3]) + kUp * 5.0f);
    }

    // From one post to the next. In a bend, only the middle of what hangs there meets both.
    static Matrix4 Between(const Matrix4& from, const Matrix4& to, float middle) {
        // The first column reaches from post to post, so a model that is 1 long in x spans the gap
        // whatever its length. Moving the origin back by out * middle makes the points (0, 0,
        // middle) and (1, 0, middle) fall exactly on the two posts' own points at that depth.
        const Vector4 out = (from[2] + to[2]) * 0.5f, foot = from[3] + from[2] * middle;
        return Matrix4(to[3] + to[2] * middle - foot, from[1], out, foot - out * middle);
    }

    void LineWithPosts(int side) {
        float last = -1e9f;
        std::optional<Matrix4> before;
        const Edge* lined = nullptr;  // what the last post belongs to
        for (float at = 1; at < m_road.Length() - 1; at += 0.5f) {
            const Edge* edge = EdgeAt(m_place, m_layout, m_road.At(at), side);
            if (!edge || edge->post.empty() || at - last < edge->every) continue;
            // Has to be asked before lined and last change. With a post every 30 m, a gap of 45 m
            // or more, or a change of edge, hangs no wire.
            const bool isNext = edge == lined && at - last < edge->every * 1.5f;
            lined = edge;
            const Section s = m_road.Between(last = at);
            Dice dice = DiceAt(at, side, 8);
            const Matrix4 post =
                Placed(s.Point(side ? s.half : -s.half), Yaw(s.ahead) + (side ? 0.5f : -0.5f) * kPi);
            // A pole that would stand on another part of the road is left out, and its wires with it.
            const Vector3 pole(post * Vector4(0, 0, edge->spanOut, 1));
            if (!edge->span.empty() && m_land.At({pole.x, pole.z}).away < 1.5f) {
                before.reset();
                continue;
            }
            Put(Shape(edge->post, 4, dice), post, at);
            if (!edge->span.empty() && isNext && before)
                Put(Shape(edge->span, 1, dice), Between(*before, post, edge->spanOut), at);
            before = post;
            // Only in the pass for side 0, since the light hangs over the middle and a second pass
            // would double it.
            if (edge->isTunnel && side == 0) {
                Put(Shape("pool", 1, dice), OnRoad(s, 0), at);
                m_scenery.tunnelLamps.push_back(s.Point(0, 4.5f));
            }
        }
    }

    // Poles along both edges of the road, where it lies under water.
    void MarkFords(int side) {
        constexpr float kEvery = 5;
        float next = 0;
        for (const Section& s : m_road.Sections()) {
            if (s.water <= 0 || s.distance < next) continue;
            // No draw goes into the spacing, so both sides get their poles at the same sections,
            // in pairs.
            next = s.distance + kEvery;
            Dice dice = DiceAt(s.distance, side, 12);
            Put(Shape("fordpole", 1, dice),
                Placed(s.Point((side ? 1.0f : -1.0f) * (s.half + 0.9f)), Yaw(s.ahead)), s.distance);
        }
    }

    // Arrow boards on the outside of sharp bends, turned towards the cars that arrive. A marshal stands where such a
    // bend begins; at night a floodlight does.
    void MarkBends() {
        float next = -1e9f;
        for (const Section& s : m_road.Sections()) {
            if (std::fabs(s.bend) < 1 / 95.0f || s.distance < next) continue;
            const Edge* edge = EdgeAt(m_place, m_layout, s, s.bend < 0);
            // The last board left next 11 m beyond itself, so a new bend begins more than 51 m
            // after it. The start value of next lets the first board count as one too.
            if (s.distance > next + 40 && s.drop == 0 && !(edge && edge->isTunnel)) {
                Dice dice = DiceAt(s.distance, 0, 9);
                const Matrix4 post =
                    Beside(m_road.At(s.distance + 4), s.bend < 0,
                           std::max(3.3f, BehindBarrier(m_road.At(s.distance + 4), s.bend < 0)));
                Put(Shape("marshal", 1, dice), post, s.distance, "Day");
                Put(Shape("floodlight", 1, dice), post, s.distance, "Night");
                for (const float on : {4.0f, 18.0f})
                    Light(m_road.At(s.distance + on), s.bend < 0, post * Vector4(0, 7.5f, -0.3f, 1));
            }
            next = s.distance + 11;
            const float outside = s.bend > 0 ? -1.0f : 1.0f;
            Vector3 p = s.Point(outside * (s.half + (edge && edge->isTunnel ? 1.5f : 2.7f)));
            p.y = std::max(m_land.Height({p.x, p.z}), p.y - 0.3f);
            Dice dice = DiceAt(s.distance, 0, 3);
            // The board is turned to the road 22 m before it. The inner matrix mirrors it in x
            // where the bend is negative, so one model serves both directions.
            Put(Shape("chevron", 1, dice),
                Placed(p, Yaw(p - m_road.At(s.distance - 22).at)) *
                    Placed(Vector3(0), 0, 0, 0, {-outside, 1, 1}),
                s.distance);
        }
    }

    void RaiseGantry(const std::string& kind, float at, const std::string& furniture) {
        const Section& s = m_road.At(at);
        Dice dice = DiceAt(at, 0, 4);
        // Only the width is stretched: half 4.8 gives 1, half 6.4 gives 1.2.
        Put(Shape(kind, 1, dice), Placed(s.at, Yaw(s.ahead), 0, 0, {(s.half + 3.2f) / 8, 1, 1}), at,
            furniture);
    }

    // Lit pumpkins and spooks along the road, and lights over it.
    void DressForHalloween(float start, float finish) {
        constexpr float kEvery = 19, kLights = 150;
        for (float at = start - 30; at < finish + 40; at += kEvery)
            for (int side = 0; side < 2; ++side) {
                const Section& s = m_road.At(at + float(side) * kEvery / 2);
                if (s.drop > 0.5f || s.water > 0) continue;
                Dice dice = DiceAt(s.distance, side, 11);
                const char* kind = dice.Index(5) == 0 ? "spook" : "jackolanterns";
                const Matrix4 foot = Beside(s, side, 3.1f, dice.Range(-0.3f, 0.3f));
                if (m_land.Normal({foot[3].x, foot[3].z}).y < 0.9f) continue;
                Put(Shape(kind, 3, dice), foot, s.distance, "Halloween");
                Put(Shape("pool", 1, dice), OnRoad(s, (side ? 0.9f : -0.9f) * s.half), s.distance, "Halloween");
            }
        // With a start at 100 and a finish at 600 the garlands hang at 170, 320 and 470.
        for (float at = start + 70; at < finish - 60; at += kLights) {
            RaiseGantry("garland", at, "Halloween");
            m_scenery.garlands.push_back(m_road.At(at).Point(0, 5));
        }
    }

    // Where people can stand: behind what holds the cars, and behind the hoardings there.
    float BehindBarrier(const Section& s, int side) const {
        // Without an edge or hoardings this answers 0.4, so callers set a least distance of their
        // own. With an edge that ends at 0.8 and hoardings at 2.6 it is 2.9 + 0.4 = 3.3. Boards
        // from LineGate are no rows and don't count.
        const Edge* edge = EdgeAt(m_place, m_layout, s, side);
        float behind = edge ? edge->Behind() : 0;
        for (const Place::Side::Row& row : SideAt(s.distance, side).rows)
            if (row.kind == "hoarding") behind = std::max(behind, row.out + 0.3f);
        return behind + 0.4f;
    }

    // Hoardings and flags on both sides of a gantry. They hang before the barrier, where everybody can read them.
    void LineGate(float at) {
        for (int side = 0; side < 2; ++side)
            for (int k = 0; k < 21; ++k) {
                const Section& here = m_road.At(at - 36 + float(k) * 4.2f);
                // Leaves the gantry itself free: k 8 and 9 fall out, at 33.6 and 37.8.
                if (std::fabs(float(k) * 4.2f - 36) < 4 || here.distance < 1) continue;
                Dice own = DiceAt(here.distance, side, 5);
                const Edge* edge = EdgeAt(m_place, m_layout, here, side);
                const float front = edge && edge->holds > 0 ? edge->holds + 0.02f : 2.3f;
                Put(Shape("hoarding", 8, own), Beside(here, side, front), here.distance);
                if (k % 3 == 0)
                    Put(Shape("flag", 5, own), Beside(here, side, std::max(3.4f, BehindBarrier(here, side))),
                        here.distance);
            }
    }

    // A road that is no circuit ends at hoardings and flags, far enough off to leave the cameras room.
    void CloseEnds() {
        for (const float way : {-1.0f, 1.0f}) {
            const Section& s = way < 0 ? m_road.Sections().front() : m_road.Sections().back();
            Dice dice = DiceAt(s.distance, 0, 10);
            const auto row = [&](const char* kind, int shapes, float wide, float beyond) {
                // Enough to cover the road and 2 m on either side: with half 4 and boards of 4.1 m
                // it takes 3, at -4.1, 0 and 4.1.
                const int count = int(std::ceil((s.half + 2) * 2 / wide));
                for (int k = 0; k < count; ++k) {
                    Vector3 p = s.Point((float(k) - float(count - 1) / 2) * wide) + s.ahead * (way * beyond);
                    p.y = m_land.Height({p.x, p.z});
                    Put(Shape(kind, shapes, dice), Placed(p, Yaw(s.ahead * way)), s.distance);
                }
            };
            row("hoarding", 8, 4.1f, 6);
            row("flag", 5, 3.2f, 7.2f);
        }
    }

    void GatherCrowd(float at) {
        for (int side = 0; side < 2; ++side) {
            const Section& s = m_road.At(at);
            Dice dice = DiceAt(at, side, 6);
            const Matrix4 stand = Beside(s, side, std::max(7.5f, BehindBarrier(s, side) + 3));
            const Vector3 back(stand * Vector4(0, 0, 6, 1));
            // Looks 6 m behind the front, as a stand on land that rises or falls by 2.5 m or more
            // there would be buried or hang in the air.
            const bool isLevel = std::fabs(m_land.Height({back.x, back.z}) - stand[3].y) < 2.5f;
            if (isLevel && std::fabs(s.bend) < 0.004f && SideAt(at, side).houses.empty())
                Put(Shape("stand", 2, dice), stand, at);
            for (int k = 0; k < 20; ++k) {
                const Section& here = m_road.At(at + dice.Range(-24, 24));
                const float behind = std::max(3.0f, BehindBarrier(here, side));
                const float out = behind + dice.Range(0, 2.2f), turn = dice.Range(-0.5f, 0.5f);
                const Matrix4 feet = Beside(here, side, out, turn);
                // Drawn before the height is tested, so that leaving one out doesn't change who
                // comes after.
                const int person = Shape("person", 24, dice);
                if (std::fabs(feet[3].y - here.at.y) < 2) Put(person, feet, here.distance);
            }
        }
    }

    void Set(const Layout::Piece& piece) {
        // Effects need no model, so their kind isn't checked. Any other kind the place doesn't
        // know stops the work with the layout's file and line, before Shape is asked for it.
        if (piece.effect.empty() && !IsThing(piece.kind, m_place))
            throw ContentError(m_layout.name + ".yaml:" + std::to_string(piece.line) + ": " + m_layout.place +
                               " has no " + piece.kind);
        const Section& s = m_road.At(piece.at);
        const Vector3 middle = s.Point(piece.aside);
        for (int i = 0; i < piece.count; ++i) {
            // The copy's number takes the place of the side in the seed. Copy 0 stands exactly
            // where the layout says; the others are scattered around it by up to spread on both
            // axes.
            Dice dice = DiceAt(piece.at, i, 7);
            Vector3 p = middle;
            if (i > 0) p += Vector3(dice.Range(-1, 1), 0, dice.Range(-1, 1)) * piece.spread;
            const bool isOnRoad = std::fabs(piece.aside) < s.half && i == 0;
            // A given height wins. Only copy 0 can take the road's height; scattered ones take the
            // land's, even where they end up on the road.
            p.y = piece.height ? *piece.height : isOnRoad ? s.at.y : m_land.Height({p.x, p.z});
            const float turn = Yaw(s.ahead) + Radians(piece.turn) + (i > 0 ? dice.Range(-1, 1) : 0);
            if (!piece.effect.empty()) {
                m_scenery.effects.push_back({piece.effect, p, turn});
                continue;
            }
            Put(Shape(piece.kind, 4, dice), Placed(p, turn, 0, 0, Vector3(piece.size)), piece.at);
            // Has to follow Put at once, as it marks the last thing added. The address points to
            // the layout's own piece, which must stay where it is as long as the scenery uses it.
            m_scenery.things.back().piece = &piece;
        }
    }

    Scenery& m_scenery;
    const Place& m_place;
    const Layout& m_layout;
    const RoadLine& m_road;
    const Land& m_land;
    std::map<std::string, std::pair<int, int>> m_kinds;  // first model of each, and how many
};

}  // namespace

void Dress(Scenery& scenery, const Place& place, const Layout& layout, const RoadLine& road,
           const Land& land) {
    Dresser(scenery, place, layout, road, land).DressAll();
}

}  // namespace torvex::generator
