/*
 * Reads a place's own things and road edges from a description and enters them in the Place. A
 * thing is a list of parts: AddBody makes one body around its origin, AddPart colours, moves,
 * repeats and mirrors it, and ReadThing gathers the parts into a near and, if wanted, a far shape.
 * Things are read before edges, since edges name things as their posts and spans. Bad input is
 * refused where it is read, and whatever stays unread is refused at the end.
 */
#include "generator/tracks/kit.h"

#include <charconv>

#include "generator/forms/lettering.h"
#include "generator/forms/shapes.h"
#include "generator/tracks/houses.h"
#include "generator/tracks/things.h"

namespace torvex::generator {
namespace {

// "c8402a" as light, a colour of the place's own, or one of the strong colours for "any".
Vector3 ReadColour(const Description& from, const Place& place, Dice& dice) {
    // A part without a colour is light grey.
    if (!from) return Vector3(0.75f);
    const std::string text = from.Text();
    if (text == "any") return Bright(dice);
    if (text == "rock") return place.rock.high;
    // The place's own names are looked up before digits are read, so a name that happens to be six
    // hex digits wins.
    if (const auto own = place.thingColours.find(text); own != place.thingColours.end()) return own->second;
    uint32_t number = 0;
    // Both tests are needed: the length rules out short and long texts, and the end pointer shows
    // that all six characters were digits.
    if (text.size() != 6 || std::from_chars(text.data(), text.data() + 6, number, 16).ptr != text.data() + 6)
        from.Refuse("\"" + text + "\" is no colour; six digits such as c8402a are expected, or any");
    // Each pair of digits is a share of 255, raised to 2.2 to turn it into light: c8402a is 200,
    // 64, 42 and becomes about 0.59, 0.05, 0.02.
    return glm::pow(Vector3(number >> 16, number >> 8 & 255, number & 255) / 255.0f, Vector3(2.2f));
}

// Cuts the face into a fan from its first corner, four corners giving (0, 1, 2) and (0, 2, 3), so
// the face must be convex. The normal may have any length but zero.
void AddFace(Mesh& mesh, const std::string& slot, const std::vector<Vector3>& corners, const Vector3& normal,
             const Vector4& colour) {
    const auto first = uint32_t(mesh.vertices.size());
    for (const Vector3& p : corners) mesh.Add({p, glm::normalize(normal), {}, colour});
    for (uint32_t k = 1; k + 1 < corners.size(); ++k) mesh.AddTriangle(slot, first, first + k, first + k + 1);
}

// A gable: it stands on y = 0, and its ridge runs along z.
void AddRoof(Mesh& mesh, const std::string& slot, const Vector3& half, const Vector4& colour) {
    const auto [x, y, z] = std::tuple(half.x, half.y, half.z);
    for (const float s : {-1.0f, 1.0f}) {
        // Swapping height and half width gives the normal of the slope: x = 4 and y = 3 lead to
        // (0.6, 0.8). Here y is the whole height of the ridge, not half of it.
        AddFace(mesh, slot, {{s * x, 0, -z}, {s * x, 0, z}, {0, y, z}, {0, y, -z}}, {s * y, x, 0}, colour);
        AddFace(mesh, slot, {{-x, 0, s * z}, {x, 0, s * z}, {0, y, s * z}}, {0, 0, s}, colour);
    }
    AddFace(mesh, slot, {{-x, 0, -z}, {x, 0, -z}, {x, 0, z}, {-x, 0, z}}, -kUp, colour);
}

// A wall of a whole height that stands on y = 0, with a way through: half its width, where its arch springs, its rise.
void AddArch(Mesh& mesh, const std::string& slot, const Vector3& half, const Vector3& way,
             const Vector4& colour) {
    constexpr int kStones = 12;
    // This is half the width of a pier: with a half width of 5 and a way of 3 it is 1, and the
    // pier covers 3 to 5. The piers also go 2 m below the ground.
    const float pier = (half.x - way.x) / 2, top = half.y, z = half.z;
    for (const float s : {-1.0f, 1.0f})
        Box(mesh, slot, {s * (way.x + pier), top / 2 - 1, 0}, {pier, top / 2 + 1, z}, 0, colour);
    // Half an ellipse, from the right springing over the crown to the left one. The crown, way.y +
    // way.z, must stay below the top of the wall.
    const auto point = [&](int k) {
        const float angle = kPi * float(k) / kStones;
        return Vector2(std::cos(angle) * way.x, way.y + std::sin(angle) * way.z);
    };
    for (int k = 0; k < kStones; ++k) {
        const Vector2 a = point(k), b = point(k + 1);
        for (const float s : {-z, z})
            AddFace(mesh, slot, {{a, s}, {b, s}, {b.x, top, s}, {a.x, top, s}}, {0, 0, s}, colour);
        // The inside of the arch: its normal points into the opening, and its colour is darker
        // than the wall's.
        AddFace(mesh, slot, {{a, -z}, {b, -z}, {b, z}, {a, z}}, {a.y - b.y, b.x - a.x, 0},
                colour * Vector4(0.7f, 0.7f, 0.7f, 0.7f));
    }
    AddFace(mesh, slot, {{-way.x, top, -z}, {way.x, top, -z}, {way.x, top, z}, {-way.x, top, z}}, kUp,
            colour);
}

void AddTurned(Mesh& mesh, const std::string& slot, const Description& part, const Vector3& colour,
               int sides) {
    std::vector<ProfilePoint> profile;
    const bool isSharp = !part.Flag("smooth");
    for (const Description& p : part["profile"]) profile.push_back({p.Number(0), p.Number(1), isSharp});
    if (profile.size() < 2) part.Refuse("a turned part needs a profile of two points or more");
    Mesh lying;
    // A share of 0.5 turns the profile only half way round.
    Turn(lying, slot, profile, sides, 0, 2 * kPi * part.Number("share", 1), colour);
    mesh.Append(lying, Placed(Vector3(0), 0, 0, kPi / 2));
}

// One body around its own origin. Answers where that goes.
Vector3 AddBody(Mesh& mesh, const Description& part, const Place& place, const Vector3& tint, Dice& dice,
                bool isFar) {
    // The kinds are tried in this order and the first key found decides. A box, ball, roof, arch
    // or turned part carries its place in that key itself; words and things take theirs from "at".
    const std::string slot = part.Text("slot", "plain");
    const Vector4 colour(tint, 1);
    const Vector3 half = part.Triple("half", Vector3(1));
    const auto sides = [&](float usual) { return int(part.Number("sides", usual)); };
    if (const Description at = part["box"])
        return Box(mesh, slot, Vector3(0), half, part.Number("bevel", 0), colour), at.Triple();
    if (const Description at = part["ball"])
        return Egg(mesh, slot, Vector3(0), half, sides(8) / 2 + 1, sides(8), colour), at.Triple();
    if (const Description at = part["roof"]) return AddRoof(mesh, slot, half, colour), at.Triple();
    if (const Description at = part["arch"])
        return AddArch(mesh, slot, half, part["way"].Triple(), colour), at.Triple();
    if (const Description at = part["turned"])
        return AddTurned(mesh, slot, part, tint, sides(14)), at.Triple();
    if (const Description points = part["pole"]) {
        // Two points are also what the blend below needs, as it divides by their number less one.
        if (points.Size() < 2) points.Refuse("a pole needs two points");
        const float thick = part.Number("thick", 0.06f), thin = part.Number("thin", thick);
        std::vector<SweepPoint> path;
        // The size of the path before each point is added serves as its index: three points get
        // shares 0, 0.5 and 1 between thick and thin.
        for (const Description& p : points)
            path.push_back(
                {p.Triple(), Vector2(Lerp(thick, thin, float(path.size()) / float(points.Size() - 1)))});
        Sweep(mesh, slot, path, {0.13f, 0.11f, 1}, sides(4), 0, thick > 0.15f, colour);
        // A pole's points already say where it is, so nothing is left to add.
        return Vector3(0);
    }
    if (const Description words = part["words"]) {
        mesh.Append(Lettering(words.Text(), part.Number("high", 1), tint, slot));
    } else if (const Description name = part["thing"]) {
        if (!IsThing(name.Text(), place)) name.Refuse("nothing above is called " + name.Text());
        const Model model = BuildThing(name.Text(), place, dice.Next());
        // For a thing, half is a scale, with 1 as its own size. The far shape is taken only if the
        // thing has a second one.
        mesh.Append(model.shapes[isFar && model.shapes.size() > 1].mesh, Placed(Vector3(0), 0, 0, 0, half));
    } else {
        part.Refuse("a part is a box, ball, roof, arch, turned, pole, words or thing");
    }
    return part.Triple("at", Vector3(0));
}

// Makes count times around copies. With a repeat of 2 and around of 3, copy 4 is moved by one step
// and turned by 120 degrees. The colour is read anew for each copy, so "any" can give each its
// own.
void AddPart(Mesh& mesh, const Description& part, const Place& place, Dice& dice, bool isFar) {
    const Description repeat = part["repeat"], other = part["other"];
    const int count = repeat ? int(repeat.Number(0)) : 1, around = int(part.Number("around", 1));
    const Vector3 step = repeat ? Vector3(repeat.Number(1), repeat.Number(2), repeat.Number(3)) : Vector3(0);
    const Vector3 turn = part.Triple("turn", Vector3(0)) * Radians(1),
                  strew = part.Triple("strew", Vector3(0));
    const bool isMirrored = part.Flag("mirror"), isLeftOut = part.Flag("near") && isFar;
    for (int i = 0; i < count * around; ++i) {
        Mesh body, placed;
        const Vector3 tint = ReadColour(other && i % 2 ? other : part["colour"], place, dice);
        Vector3 at = AddBody(body, part, place, tint, dice, isFar) + step * float(i / around);
        for (int axis = 0; axis < 3; ++axis) at[axis] += strew[axis] * dice.Range(-1, 1);
        const float spin = strew == Vector3(0) ? 0 : dice.Range(-0.6f, 0.6f);
        // The copy is put in its place first and then turned about the thing's origin, which
        // spreads the copies in a ring.
        placed.Append(body, Placed(Vector3(0), 2 * kPi * float(i % around) / float(around)) *
                                Placed(at, turn.x + spin, turn.y, turn.z));
        // Done after placing, so uv follows the final size and turn. A thing used as a part keeps
        // the uv it came with.
        if (!part.Has("thing")) MapMetres(placed, 0);
        // A part left out from afar is still made up to here, so that it draws as much from the
        // dice. Skipping it earlier would change the colours and places of all parts after it.
        if (isLeftOut) continue;
        mesh.Append(placed);
        if (isMirrored) mesh.AppendMirrored(placed);
    }
}

std::vector<Model> ReadThing(const Description& from, const std::string& name, const Place& place) {
    // Without "near" both distances are equal, and the thing has one shape for its whole range.
    const float seen = from.Number("seen", 2500), near = from.Number("near", seen);
    std::vector<Model> kinds;
    for (uint32_t kind = 0; kind < uint32_t(from.Number("kinds", 1)); ++kind) {
        Model& model = kinds.emplace_back(Model{name, {{{}, near}}});
        if (near < seen) model.shapes.push_back({{}, seen});
        for (Model::Shape& shape : model.shapes) {
            // Both shapes of a kind start from the same seed, 7 for the first kind and 38 for the
            // second, so they match.
            Dice dice(kind * 31 + 7);
            for (const Description& part : from["parts"])
                AddPart(shape.mesh, part, place, dice, &shape != &model.shapes[0]);
        }
    }
    if (kinds.empty() || kinds[0].shapes[0].mesh.vertices.empty()) from.Refuse(name + " has no parts");
    return kinds;
}

Edge ReadEdge(const Description& from, const Place& place) {
    Edge edge;
    // A fixed seed gives an edge the same colours in each build, even where they are "any".
    Dice dice(1);
    for (const Description& one : from["bands"]) {
        Edge::Band& band = edge.bands.emplace_back();
        band.slot = one.Text("slot", "plain");
        band.colour = Vector4(ReadColour(one["colour"], place, dice), one.Number("light", 1));
        band.rough = one.Number("rough", 0);
        for (const Description& p : one["profile"]) band.profile.push_back({p.Number(0), p.Number(1)});
        if (band.profile.size() < 2) one.Refuse("a band needs a profile of two points or more");
    }
    edge.holds = from.Number("holds", 0);
    if (const Description posts = from["posts"]) {
        edge.post = posts.Item(0).Text();
        edge.every = posts.Number(1);
        if (!IsThing(edge.post, place)) posts.Refuse("nothing is called " + edge.post);
        if (edge.every < 1) posts.Refuse("posts stand at least 1 m apart");
    }
    if (const Description span = from["span"]) {
        edge.span = span.Item(0).Text();
        edge.spanOut = span.Number(1);
        if (!IsThing(edge.span, place)) span.Refuse("nothing is called " + edge.span);
    }
    edge.light = from.Number("light", 1);
    edge.carries = from.Flag("carries");
    edge.tapers = from.Flag("tapers");
    edge.isTunnel = from.Flag("tunnel");
    if (edge.isTunnel &&
        (edge.bands.size() < 2 || edge.bands[0].profile.size() != edge.bands[1].profile.size()))
        from.Refuse("the inside and the outside of a tunnel need as many points");
    return edge;
}

}  // namespace

// How far out the barrier reaches at body height: the largest x of points between 0.3 and 1.8 m
// up, and at least holds. With holds = 1 and points (1.4, 1.0) and (2, 2.5), the answer is 1.4, as
// the second is too high to count.
float Edge::Behind() const {
    constexpr float kKnee = 0.3f, kHead = 1.8f;
    if (holds == 0) return 0;  // rock: there is room before it
    float behind = holds;
    for (const Band& band : bands)
        for (const Vector2& p : band.profile)
            if (p.y > kKnee && p.y < kHead) behind = std::max(behind, p.x);
    return behind;
}

void ReadKit(const Description& from, Place& place) {
    const Description things = from["things"], edges = from["edges"];
    for (const std::string& name : things.Names()) {
        std::vector<Model> kinds = ReadThing(things[name], name, place);
        // Entered as soon as it is read, so that things read later can use it as a part.
        place.things[name] = std::move(kinds);
    }
    for (const std::string& name : edges.Names()) place.edges[name] = ReadEdge(edges[name], place);
    // Must stay last, as anything not read by then is refused.
    from.RefuseUnread();
}

}  // namespace torvex::generator
