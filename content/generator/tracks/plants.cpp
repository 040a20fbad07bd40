/*
 * Grows trees, bushes, grass and rocks as meshes, one for each look from near to far. GrowPlant
 * finds the row of a kind in kKinds and calls its grower once per look, with dice that start again
 * from the same seed. A grower therefore has to draw what shapes the whole plant before it draws
 * anything whose count depends on the detail. Growers make wood with Trunk and leaves with Crown
 * or Card, and append to the mesh they are given. Steps that rework fresh vertices note the vertex
 * count first, so that they touch nothing older.
 */
#include "generator/tracks/plants.h"

#include "core/error.h"
#include "generator/forms/noise.h"
#include "generator/forms/shapes.h"

namespace torvex::generator {
namespace {

// An ellipsoid of foliage: `radius` holds one half-axis per direction, so a blob can be wide and
// low.
struct Blob {
    Vector3 centre, radius;
};

// A leaf card; `heart` is the middle of the crown it belongs to.
void Card(Mesh& mesh, Leaf leaf, const Vector3& centre, const Vector3& across, const Vector3& up,
          const Vector3& heart, const Vector4& colour, float softness = 0.85f) {
    // `across` and `up` reach from the middle of the card to its edges, so it measures twice their
    // length. They must not be zero or parallel, or there is no normal to normalize.
    Vector3 flat = glm::normalize(glm::cross(across, up));
    uint32_t id[4];
    for (int k = 0; k < 4; ++k) {
        // The corners go round the card as (0,0), (1,0), (1,1), (0,1) in u and v; the two
        // triangles below rely on that order.
        float u = k == 1 || k == 2 ? 1.0f : 0.0f, v = k >= 2 ? 1.0f : 0.0f;
        Vector3 p = centre + across * (u * 2.0f - 1.0f) + up * (v * 2.0f - 1.0f);
        // The tiny push upwards keeps a corner that lies exactly on the heart from normalizing a
        // zero vector.
        Vector3 outward = glm::normalize(p - heart + Vector3(0, 1e-3f, 0));
        // The card's own normal is first turned to the side that looks away from the heart, then
        // bent outwards. A softness of 0 would keep it flat; 1 leaves only the direction from the
        // heart.
        Vector3 normal =
            glm::normalize(Lerp(glm::dot(flat, outward) < 0.0f ? -flat : flat, outward, softness));
        // The leaf's number, doubled, is the whole part of u, and the inset keeps both edges of
        // the card off the next whole number: kNeedles is 2, so its cards run from 4.001 to 4.999.
        id[k] = mesh.Add({p, normal, {u * 0.998f + 0.001f + 2.0f * float(leaf), v}, colour});
    }
    auto& list = mesh.slots["leaf"];
    list.insert(list.end(), {id[0], id[1], id[2], id[0], id[2], id[3]});
}

// Cards spread over the skin of some blobs; the lower and inner ones are darker.
void Crown(Mesh& mesh, Dice& dice, Leaf leaf, const std::vector<Blob>& blobs, int cards, float size,
           const Vector3& tint, float flat = 0.35f) {
    // The mean of the blobs' centres serves for x and z only; the height is replaced below. If
    // cards are asked for, there must be at least one blob, since the loop takes a remainder by
    // their count.
    Vector3 heart(0.0f);
    float low = 1e9f, high = -1e9f;
    for (const Blob& b : blobs)
        heart += b.centre / float(blobs.size()), low = std::min(low, b.centre.y - b.radius.y),
                                                 high = std::max(high, b.centre.y + b.radius.y);
    // A heart only a quarter of the way up tilts the normals towards the sky.
    heart.y = Lerp(low, high, 0.25f);
    for (int i = 0; i < cards; ++i) {
        // The cards are dealt to the blobs in turn, so their shares differ by one card at the
        // most.
        const Blob& b = blobs[size_t(i) % blobs.size()];
        // Equal bands of height on a sphere have equal area, so an even draw of `rise` spreads the
        // cards evenly; `ring` is the radius left at that height. Starting at -0.75 instead of -1
        // leaves the underside open. `deep` is how far out the card lies, as a share of the blob's
        // radius.
        float turn = dice.Range(0, 2 * kPi), rise = dice.Range(-0.75f, 1.0f),
              ring = std::sqrt(std::max(1.0f - rise * rise, 0.0f)), deep = dice.Range(0.62f, 1.0f);
        Vector3 way(ring * std::cos(turn), rise, ring * std::sin(turn)),
            at = b.centre + way * b.radius * deep;
        Vector3 side = glm::normalize(
            glm::cross(way, Vector3(dice.Range(-1, 1), dice.Range(-0.3f, 1.0f), dice.Range(-1, 1))));
        // With `flat` at 0 the card faces straight out of its blob; towards 1 it lies more and
        // more level, which gives the pine its layered look.
        Vector3 up = glm::normalize(glm::cross(side, Lerp(way, Vector3(0, 1, 0), flat)));
        float s = size * dice.Range(0.75f, 1.25f), shade = Clamp01((at.y - low) / (high - low));
        // Height and depth darken together: a card at the very bottom and at the least depth gets
        // 0.35 * 0.55 = 0.19, one on the skin at the top gets 1. The fourth part of the colour
        // then runs from about 0.43 to 1.
        float light = (0.35f + 0.65f * shade) * (0.55f + 0.45f * (deep - 0.62f) / 0.38f);
        // The normals start half-way between the crown's heart and the blob's own centre, so
        // single blobs still show as bulges while the crown shades as a whole.
        Card(mesh, leaf, at, side * s, up * s, Lerp(heart, b.centre, 0.5f),
             Vector4(tint * dice.Range(0.85f, 1.15f) * (0.8f + 0.3f * shade), 0.3f + 0.7f * light));
    }
}

// Zero sides is a valid wish and draws nothing; Cypress uses it for its two farthest looks.
void Trunk(Mesh& mesh, const std::vector<SweepPoint>& path, int sides, const Vector3& colour) {
    if (sides == 0) return;
    uint32_t first = uint32_t(mesh.vertices.size());
    Sweep(mesh, "bark", path, {0.3f, 0.2f, 1}, sides, 0.0f, false, Vector4(colour, 1.0f));
    for (size_t i = first; i < mesh.vertices.size(); ++i) {  // bark runs along the trunk, in metres
        Vertex& v = mesh.vertices[i];
        // The height serves as v, so this suits paths that climb. Thick trunks repeat the bark
        // more often across: a half-width of 0.34 gives round(1.36) = 1, and from 0.375 on it is
        // 2.
        v.uv = {v.uv.y * 1.3f * std::max(1.0f, std::round(path[0].half.x * 4.0f)), v.position.y};
    }
}

// What is left of a tree on the horizon: a closed crown of two cards that cross each other, and a trunk.
void WholeTree(Mesh& mesh, const Vector3& crown, const Vector2& half, const Vector3& tint) {
    const auto first = mesh.vertices.size();
    // The trunk is a single card set diagonally, so that it shows from the front as well as from
    // the side. For a crown at height 10 its middle is at 4.6 and its half-height 5.4, which takes
    // it from 0.8 below the ground up to the crown's centre.
    Card(mesh, kBroad, {crown.x * 0.4f, crown.y * 0.5f - 0.4f, 0}, {0.24f, 0, 0.24f},
         {crown.x * 0.5f, crown.y * 0.5f + 0.4f, 0}, {0, 0, -9}, {0.16f, 0.10f, 0.06f, 0.6f});
    for (Vertex& v : std::span(mesh.vertices).subspan(first))
        v.uv = Vector2(0.5f) + (v.uv - Vector2(0.5f)) * 0.1f;  // leaves are dense in the middle of the card
    // The hearts of these cards lie below their centres, so both are lit mainly from above and the
    // cross is less plain to see.
    for (const Vector3& across : {Vector3(half.x, 0, 0), Vector3(0, 0, half.x)})
        Card(mesh, kBroad, crown, across, {0, half.y, 0}, crown - Vector3(0, half.y * 0.7f, 0),
             Vector4(tint, 0.8f));
}

// For the finest look, one for some way off, a plain one, and what is left of it on the horizon.
template <class T>
T For(int detail, T fine, T far, T plain, T distant = {}) {
    // A caller that leaves out the last value gets zero there, which means no cards or sides for
    // that look.
    return detail == 0 ? fine : detail == 1 ? far : detail == 2 ? plain : distant;
}

using Grow = void (*)(Mesh&, Dice&, const Vector3& tint, int detail);

void Pine(Mesh& mesh, Dice& dice, const Vector3& tint, int detail) {  // tall, leaning, with a flat umbrella
    // Height and lean are drawn before the horizon look returns, so its cards stand as tall and
    // lean as far as the full tree.
    float high = dice.Range(8.0f, 12.0f), lean = dice.Range(0.5f, 2.0f);
    if (detail == 3) return WholeTree(mesh, {lean, high, 0}, {4.9f, 1.9f}, tint);
    Vector3 top(lean, high, dice.Range(-0.8f, 0.8f));
    Trunk(mesh,
          {{{0, -0.8f, 0}, {0.34f, 0.34f}},
           {{lean * 0.25f, high * 0.4f, 0}, {0.25f, 0.25f}},
           {top * Vector3(0.8f, 0.86f, 0.6f), {0.17f, 0.17f}}},
          For(detail, 6, 4, 3), {0.30f, 0.19f, 0.12f});
    std::vector<Blob> blobs;
    for (int i = 0; i < 5; ++i) {
        // 1.2566 is a fifth of a full turn, so the blobs go once round the top, each shifted by
        // its own draw. The first stays near the middle and closes the gap there.
        float a = i * 1.2566f + dice.Unit(), r = i ? dice.Range(1.5f, 2.7f) : 0.2f;
        Vector3 at = top + Vector3(std::cos(a) * r, dice.Range(-0.7f, 0.5f), std::sin(a) * r);
        blobs.push_back({at, {dice.Range(1.5f, 2.1f), dice.Range(0.65f, 0.95f), dice.Range(1.5f, 2.1f)}});
        // The limbs draw nothing from the dice, so leaving them out further away does not move the
        // blobs that follow.
        if (detail == 0)
            Trunk(mesh,
                  {{top * Vector3(0.72f, 0.76f, 0.55f), {0.12f, 0.12f}},
                   {at - Vector3(0, 0.3f, 0), {0.04f, 0.04f}}},
                  3, {0.27f, 0.17f, 0.11f});
    }
    // Fewer cards are made larger to keep the crown closed. Area goes with the square of the size:
    // 90 cards of 1.0 count as 90, 24 of 1.75 as about 74, 7 of 2.8 as about 55.
    Crown(mesh, dice, kNeedles, blobs, For(detail, 90, 24, 7), For(detail, 1.0f, 1.75f, 2.8f), tint, 0.6f);
}

// Built like the pine, but with rounder blobs: one on the axis at 0.88 of the height, and five
// around it lower down, a sixth of a turn apart before the shift. The trunk ends at 0.7 of the
// height, hidden among them.
void BroadTree(Mesh& mesh, Dice& dice, const Vector3& tint, int detail) {
    float high = dice.Range(5.0f, 7.5f);
    if (detail == 3) return WholeTree(mesh, {0.1f, high * 0.68f, 0}, {3.7f, high * 0.42f + 0.8f}, tint);
    Trunk(mesh,
          {{{0, -0.8f, 0}, {0.32f, 0.32f}},
           {{0.15f, high * 0.3f, 0.1f}, {0.22f, 0.22f}},
           {{0.1f, high * 0.7f, 0}, {0.10f, 0.10f}}},
          For(detail, 6, 4, 3), {0.24f, 0.18f, 0.13f});
    std::vector<Blob> blobs;
    for (int i = 0; i < 6; ++i) {
        float a = i * 1.047f + dice.Unit(), r = i ? dice.Range(1.0f, 1.9f) : 0.0f;
        blobs.push_back({{std::cos(a) * r, high * (i ? dice.Range(0.5f, 0.8f) : 0.88f), std::sin(a) * r},
                         Vector3(dice.Range(1.2f, 1.7f), dice.Range(1.0f, 1.5f), dice.Range(1.2f, 1.7f))});
    }
    Crown(mesh, dice, kBroad, blobs, For(detail, 100, 26, 8), For(detail, 0.88f, 1.6f, 2.5f), tint);
}

void Cypress(Mesh& mesh, Dice& dice, const Vector3& tint, int detail) {
    float high = dice.Range(7.5f, 11.0f), wide = dice.Range(0.75f, 1.0f);
    Trunk(mesh, {{{0, -0.6f, 0}, {0.2f, 0.2f}}, {{0, 1.2f, 0}, {0.15f, 0.15f}}}, For(detail, 5, 3, 0, 0),
          {0.25f, 0.18f, 0.13f});
    // Cypress has no blobs; its cards stand in rings round the axis. The four looks take 20 * 5 =
    // 100, 8 * 3 = 24, 4 * 2 = 8 and 2 * 1 = 2 cards.
    const int rows = For(detail, 20, 8, 4, 2), around = For(detail, 5, 3, 2, 1);
    for (int r = 0; r < rows; ++r)
        for (int k = 0; k < around; ++k) {
            // `t` climbs from 0 to 1 with up to half a row of scatter. The sine makes the tree
            // widest at t = 0.44 and narrow at both ends, and its argument stays inside half a
            // turn, so the root never sees a negative number. Odd rows are turned by half a gap to
            // cover the seams of the row below.
            float t = (r + 0.5f * dice.Unit()) / rows,
                  ring = wide * std::sqrt(std::sin(kPi * (0.12f + 0.86f * t))) * 0.72f,
                  a = 2 * kPi * (k + dice.Unit() * 0.6f + 0.5f * (r & 1)) / around;
            Vector3 way(std::cos(a), 0.25f, std::sin(a)),
                at(way.x * ring, 0.5f + t * high * 0.95f, way.z * ring),
                side = glm::normalize(glm::cross(Vector3(0, 1, 0), way));
            float s = For(detail, 0.55f, 1.0f, 1.5f, 2.4f) * (1.15f - 0.6f * t);
            // The heart lies on the axis, 0.6 below the card, so the light falls as on a column
            // that looks slightly upwards.
            Card(mesh, kNeedles, at, side * s, Vector3(0, s * 1.35f, 0) + way * 0.12f, {0, at.y - 0.6f, 0},
                 Vector4(tint * dice.Range(0.8f, 1.15f), 0.55f + 0.45f * t));
        }
}

void Palm(Mesh& mesh, Dice& dice, const Vector3& tint, int detail) {
    float high = dice.Range(6.5f, 10.0f), lean = dice.Range(0.4f, 2.2f);
    std::vector<SweepPoint> path;
    for (int i = 0; i <= 5; ++i) {
        // The trunk bends with the square of the height, so it leaves the ground upright. The foot
        // is thicker (0.33) and goes 0.6 into the ground; the last point swells again to 0.21
        // where the fronds sit.
        float t = i / 5.0f, w = 0.25f - 0.09f * t + (i == 0 ? 0.08f : 0.0f) + (i == 5 ? 0.05f : 0.0f);
        path.push_back({{lean * t * t, high * t - (i ? 0.0f : 0.6f), 0}, {w, w}});
    }
    Trunk(mesh, path, For(detail, 6, 4, 3, 3), {0.36f, 0.27f, 0.19f});
    Vector3 top = path.back().at;
    const int fronds = For(detail, 19, 9, 6, 4), parts = For(detail, 4, 2, 1, 1);
    for (int f = 0; f < fronds; ++f) {
        // 2.39996 is the golden angle: fronds set that far apart do not line up, however many
        // there are. The first stand up steeply and the later ones hang lower; those past four
        // fifths of the count are tinted brown as dying leaves.
        float a = f * 2.39996f + dice.Range(-0.2f, 0.2f),
              rise = Lerp(1.15f, -0.55f, float(f) / fronds) + dice.Range(-0.1f, 0.1f),
              length = dice.Range(3.0f, 3.8f), wide = For(detail, 0.62f, 0.85f, 1.1f, 1.5f);
        Vector3 out(std::cos(a), 0, std::sin(a)), side(-std::sin(a), 0, std::cos(a)), at = top;
        uint32_t base = uint32_t(mesh.vertices.size());
        for (int p = 0; p <= parts; ++p) {
            // The droop grows with the square of the way along the frond: 0.375 radians at the
            // middle, 1.5 at the tip.
            float t = float(p) / parts, angle = rise - t * t * 1.5f;
            Vector3 way = out * std::cos(angle) + Vector3(0, std::sin(angle), 0),
                    up = glm::normalize(glm::cross(way, side));
            // The cross product may point either way, so it is turned to the upper side before the
            // valley and the normals are made from it.
            if (up.y < 0) up = -up;
            // The first row stays on the trunk's end; every later one moves on by one part along
            // its own direction, so the rib bends.
            if (p) at += way * (length / parts);
            for (int k = -1; k <= 1; ++k)  // a shallow valley along the rib
                mesh.Add({at + side * (wide * k) - up * (k ? 0.22f * (0.4f + t) : 0.0f),
                          glm::normalize(up + side * (0.45f * k) + out * 0.2f),
                          {(k + 1) * 0.499f + 0.001f + 2.0f * float(kFrond), t},
                          Vector4(tint * dice.Range(0.92f, 1.08f) *
                                      (f > fronds * 4 / 5 ? Vector3(1.5f, 1.15f, 0.8f) : Vector3(1)),
                                  0.55f + 0.45f * t)});
        }
        auto& list = mesh.slots["leaf"];
        for (int p = 0; p < parts; ++p)
            for (int k = 0; k < 2; ++k) {
                // Each row has three vertices, left, rib and right, so q + 3 is the same place one
                // row further out.
                uint32_t q = base + uint32_t(p * 3 + k);
                list.insert(list.end(), {q, q + 1, q + 4, q, q + 4, q + 3});
            }
    }
}

void Fir(Mesh& mesh, Dice& dice, const Vector3& tint, int detail) {
    float high = dice.Range(9.0f, 14.0f);
    if (detail > 0) {  // single branches vanish some way off; a solid heart stays
        // The heart is turned as a body in a mesh of its own and set upright by the quarter turn
        // in Placed when it is appended.
        Mesh heart;
        const float wide = high * (detail == 1 ? 0.11f : 0.19f);
        std::vector<ProfilePoint> tiers{{0.6f, wide, false, 0.6f}, {high, 0}};
        // A waist lets the bare heart taper like a fir. In a tree of height 10 a straight cone
        // would still have 0.53 of its width at half height; here it has 0.42.
        if (detail == 2) tiers.insert(tiers.begin() + 1, {high * 0.5f, wide * 0.42f});
        Turn(heart, "plain", tiers, detail == 3 ? 4 : 5, 0, 2 * kPi, tint * 0.85f);
        mesh.Append(heart, Placed(Vector3(0), 0, 0, kPi * 0.5f));
        if (detail > 1) return;
    }
    Trunk(mesh, {{{0, -0.8f, 0}, {0.27f, 0.27f}}, {{0, high * 0.9f, 0}, {0.04f, 0.04f}}}, detail ? 3 : 6,
          {0.20f, 0.14f, 0.10f});
    const int rows = detail ? 7 : 13;
    for (int r = 0; r < rows; ++r) {
        float t = float(r) / rows, length = Lerp(2.6f, 0.45f, std::pow(t, 0.9f)) * (detail ? 1.15f : 1.0f);
        // Near by, the branches in a ring go from 7 in the lowest third to 6 and then 5 towards
        // the top.
        int around = detail ? 4 : 7 - int(t * 3.0f);
        for (int k = 0; k < around; ++k) {
            // Low branches hang by about half a radian and the top ones rise by about a third; a
            // positive drop points down. Odd rings are turned by half a gap.
            float a = 2 * kPi * (k + 0.5f * (r & 1) + dice.Range(-0.15f, 0.15f)) / around,
                  drop = Lerp(0.50f, -0.35f, t) + dice.Range(-0.1f, 0.1f);
            Vector3 out(std::cos(a), 0, std::sin(a)),
                way = out * std::cos(drop) - Vector3(0, std::sin(drop), 0), side(-out.z, 0, out.x);
            float l = length * dice.Range(0.85f, 1.12f);
            Vector3 root(0, 1.1f + t * (high - 1.4f), 0);
            // The centre lies half a length out and the card reaches half a length either way, so
            // its inner edge meets the trunk's axis and v runs from there to the tip.
            Card(mesh, kFir, root + way * (l * 0.5f), side * (l * 0.46f), way * (l * 0.5f),
                 root - Vector3(0, 1.5f, 0), Vector4(tint * dice.Range(0.85f, 1.15f), 0.4f + 0.6f * t),
                 0.75f);
        }
    }
    // Two crossed cards from 0.7 below the top to 0.9 above it make the leader that the rings of
    // branches leave out.
    Card(mesh, kFir, {0, high + 0.1f, 0}, {0.5f, 0, 0}, {0, 0.8f, 0}, {0, high - 1, 0}, Vector4(tint, 1));
    Card(mesh, kFir, {0, high + 0.1f, 0}, {0, 0, 0.5f}, {0, 0.8f, 0}, {0, high - 1, 0}, Vector4(tint, 1));
}

// The leaf is a template argument so that each sort of bush is a plain function that fits Grow and
// can stand in kKinds.
template <Leaf leaf>
void Bush(Mesh& mesh, Dice& dice, const Vector3& tint, int detail) {
    std::vector<Blob> blobs;
    for (int i = 0; i < 3; ++i)
        blobs.push_back({{dice.Range(-0.7f, 0.7f), dice.Range(0.35f, 0.7f), dice.Range(-0.7f, 0.7f)},
                         Vector3(dice.Range(0.6f, 0.9f), dice.Range(0.45f, 0.75f), dice.Range(0.6f, 0.9f))});
    Crown(mesh, dice, leaf, blobs, For(detail, 24, 7, 2, 0), For(detail, 0.6f, 0.95f, 1.4f, 1.0f), tint);
}

void Tuft(Mesh& mesh, Dice& dice, const Vector3& tint, int detail) {
    // Steps of about 60 degrees spread three cards evenly, since a card covers both its direction
    // and the opposite one. Each sinks a little into the ground: at s = 0.4 it reaches from -0.02
    // to 0.7.
    for (int k = 0; k < For(detail, 3, 2, 1, 0); ++k) {
        float a = k * 1.05f + dice.Unit() * 0.5f, s = dice.Range(0.35f, 0.5f);
        Vector3 across(std::cos(a) * s, 0, std::sin(a) * s);
        uint32_t first = uint32_t(mesh.vertices.size());
        Card(mesh, kTuft, {dice.Range(-0.2f, 0.2f), s * 0.85f, dice.Range(-0.2f, 0.2f)}, across,
             {0, s * 0.9f, 0}, {0, -9, 0}, Vector4(tint * dice.Range(0.85f, 1.15f), 0.9f), 1.0f);
        for (size_t i = first; i < mesh.vertices.size(); ++i)
            mesh.vertices[i].normal = {0, 1, 0};  // lit like the ground it stands on
    }
}

void Cactus(Mesh& mesh, Dice& dice, const Vector3& tint, int detail) {
    auto arm = [&](std::vector<SweepPoint> path) {
        uint32_t first = uint32_t(mesh.vertices.size());
        const int sides = For(detail, 16, 6, 4, 3);
        Sweep(mesh, "cloth", path, {0.2f, 0.1f, 1}, sides, 0.0f, true, Vector4(tint, 1));
        for (size_t i = first; i < mesh.vertices.size(); ++i) {  // ribs: every second line lies in the shade
            Vertex& v = mesh.vertices[i];
            // Counting from the arm's own first vertex keeps ribs and grooves the same whatever
            // the mesh already holds. A groove is darkened and also drawn in by 0.035 against its
            // normal.
            if (detail == 0 && (i - first) % 2)
                v.colour = Vector4(tint * 0.45f, 0.6f), v.position -= v.normal * 0.035f;
        }
    };
    float high = dice.Range(3.2f, 5.5f), r = 0.27f;
    arm({{{0, -0.4f, 0}, {r, r}},
         {{0, high * 0.5f, 0}, {r * 1.12f, r * 1.12f}},
         {{0, high - 0.3f, 0}, {r, r}},
         {{0, high - 0.06f, 0}, {r * 0.65f, r * 0.65f}},
         {{0, high, 0}, {0.03f, 0.03f}}});
    for (int k = 0; k < 2; ++k) {
        // Side arms leave the stem at 0.3 to 0.55 of its height and begin inside it, 0.15 from the
        // axis where the stem's radius is at least 0.27, so the joint needs no closing.
        float a = dice.Range(0, 2 * kPi), at = dice.Range(0.3f, 0.55f) * high,
              top = at + dice.Range(0.9f, 1.7f), q = 0.17f;
        Vector3 out(std::cos(a), 0, std::sin(a));
        arm({{out * 0.15f + Vector3(0, at, 0), {q, q}},
             {out * 0.6f + Vector3(0, at + 0.02f, 0), {q, q}},
             {out * 0.82f + Vector3(0, at + 0.3f, 0), {q, q}},
             {out * 0.85f + Vector3(0, top, 0), {q * 0.95f, q * 0.95f}},
             {out * 0.85f + Vector3(0, top + 0.16f, 0), {0.03f, 0.03f}}});
    }
}

void Agave(Mesh& mesh, Dice& dice, const Vector3& tint, int detail) {
    const int blades = For(detail, 17, 8, 5, 0);
    for (int i = 0; i < blades; ++i) {
        // The first blades lie almost flat and the later ones stand steeply, set apart by the same
        // golden angle as the palm's fronds.
        float a = i * 2.39996f, rise = Lerp(0.25f, 1.25f, float(i) / blades), l = dice.Range(0.75f, 1.1f),
              w = 0.10f;
        Vector3 out(std::cos(a), 0, std::sin(a)), side(-out.z, 0, out.x),
            way = out * std::cos(rise) + Vector3(0, std::sin(rise), 0),
            up = glm::normalize(glm::cross(side, way));
        if (up.y < 0) up = -up;
        Vector3 mid = way * (l * 0.5f), tip = way * l + Vector3(0, -0.08f, 0);
        uint32_t r0 = mesh.Add({-side * w * 0.7f, up, {0, 0}, Vector4(tint * 0.6f, 0.5f)}),
                 r1 = mesh.Add({side * w * 0.7f, up, {0.2f, 0}, Vector4(tint * 0.6f, 0.5f)});
        // The normals of the middle pair lean apart, so a blade of one quad and one triangle
        // shades as if it were curved.
        uint32_t m0 = mesh.Add(
                     {mid - side * w, glm::normalize(up - side * 0.5f), {0, 0.5f}, Vector4(tint, 0.9f)}),
                 m1 = mesh.Add(
                     {mid + side * w, glm::normalize(up + side * 0.5f), {0.2f, 0.5f}, Vector4(tint, 0.9f)});
        uint32_t t = mesh.Add({tip, up, {0.1f, 1}, Vector4(tint * 1.2f, 1)});
        mesh.AddQuad("cloth", r0, r1, m1, m0);
        mesh.AddTriangle("cloth", m0, m1, t);
    }
}

void Boulder(Mesh& mesh, Dice& dice, const Vector3& tint, int detail) {
    // The ball is only a draft: its vertices are moved here, and its triangles are copied to the
    // real mesh with corners of their own.
    Mesh ball;
    const int rings = For(detail, 7, 4, 3, 2), around = For(detail, 11, 7, 4, 3);
    Egg(ball, "stone", Vector3(0), Vector3(1), rings, around, Vector4(tint, 1));
    // No draw here depends on the detail, so each look is cut from the same noise and the same
    // planes. The shift picks another part of the noise for each seed.
    Vector3 shift(dice.Range(0, 90), dice.Range(0, 90), dice.Range(0, 90)),
        stretch(dice.Range(0.9f, 1.5f), dice.Range(0.65f, 1.1f), dice.Range(0.9f, 1.3f));
    std::vector<Vector3> planes;  // broken faces
    for (int i = 0; i < 9; ++i)
        planes.push_back(glm::normalize(Vector3(dice.Range(-1, 1), dice.Range(-0.5f, 1), dice.Range(-1, 1))));
    for (Vertex& v : ball.vertices) {
        Vector3 d = v.position;
        float r = 1.0f + 0.35f * Noise(d * 1.3f + shift);
        // Each plane stands 0.8 from the centre and cuts off what sticks out beyond it. Straight
        // along its direction the radius is held to 0.8; at 60 degrees the limit is already 1.6.
        // The floor of 0.01 keeps planes on the far side from dividing by zero or turning the
        // radius negative.
        for (const Vector3& p : planes) r = std::min(r, 0.80f / std::max(glm::dot(d, p), 0.01f));
        v.position = d * r * stretch + Noise(d * 4.0f + shift) * 0.05f;
        v.position.y -= 0.15f;
        // Top and bottom take their picture from above, the flanks from the side, which avoids
        // long smears on steep parts. The choice uses the direction before the reshaping.
        v.uv = std::fabs(d.y) > 0.75f ? Vector2(v.position.x, v.position.z)
                                      : Vector2(v.position.x + v.position.z, v.position.y);
    }
    // Flat faces with hard edges: every triangle gets its own corners.
    for (const auto& [slot, indices] : ball.slots)
        for (size_t i = 0; i + 2 < indices.size(); i += 3) {
            Vertex c[3] = {ball.vertices[indices[i]], ball.vertices[indices[i + 1]],
                           ball.vertices[indices[i + 2]]};
            Vector3 face = glm::cross(c[1].position - c[0].position, c[2].position - c[0].position);
            // Collapsed triangles have no direction to normalize, so they are dropped.
            if (glm::length(face) < 1e-7f) continue;
            face = glm::normalize(face);
            // The sum of the corners points from the origin, which lies within the rock, to the
            // face, so it tells which way is out.
            if (glm::dot(face, c[0].position + c[1].position + c[2].position) < 0.0f) face = -face;
            uint32_t id[3];
            for (int k = 0; k < 3; ++k) {
                c[k].normal = glm::normalize(Lerp(face, glm::normalize(c[k].position), 0.25f));
                c[k].colour.w = 0.55f + 0.45f * Clamp01(c[k].position.y + 0.5f);
                id[k] = mesh.Add(c[k]);
            }
            mesh.AddTriangle(slot, id[0], id[1], id[2]);
        }
}

// One row of the table: the name used in a place's rules, the grower, its own tint, and how far
// off each look serves.
struct Kind {
    const char* name;
    Grow grow;
    Vector3 tint;
    float until[4];  // 0: not seen like that
};
// Values left out of the last column are zero, so a tuft has two looks and a bush three. The
// distances rise along a row, and a zero may only stand after the last look in use, because
// GrowPlant stops at the first one.
const Kind kKinds[] = {{"pine", Pine, {0.17f, 0.24f, 0.07f}, {55, 180, 480, 2500}},
                       {"tree", BroadTree, {0.19f, 0.28f, 0.065f}, {50, 170, 480, 2500}},
                       {"cypress", Cypress, {0.10f, 0.17f, 0.06f}, {50, 170, 480, 2500}},
                       {"palm", Palm, {0.24f, 0.34f, 0.09f}, {55, 180, 480, 2500}},
                       {"fir", Fir, {0.09f, 0.17f, 0.085f}, {50, 170, 480, 2500}},
                       {"bush", Bush<kBroad>, {0.21f, 0.27f, 0.09f}, {30, 120, 500}},
                       {"blossom", Bush<kBlossom>, {0.16f, 0.25f, 0.06f}, {35, 130, 400}},
                       {"tuft", Tuft, {0.33f, 0.36f, 0.12f}, {15, 60}},
                       {"cactus", Cactus, {0.15f, 0.24f, 0.11f}, {50, 180, 500}},
                       {"agave", Agave, {0.22f, 0.32f, 0.23f}, {20, 60, 160}},
                       {"boulder", Boulder, {0.60f, 0.52f, 0.42f}, {40, 140, 500}}};

}  // namespace

// Asks the same table as GrowPlant, so a kind accepted here is one that can be grown.
bool IsPlant(const std::string& kind) {
    return std::any_of(std::begin(kKinds), std::end(kKinds),
                       [&](const Kind& one) { return kind == one.name; });
}

// The first row with the right name wins. An unknown kind is an error in the content and throws,
// so no empty model is returned.
Model GrowPlant(const Place::Plants& rule, uint32_t seed) {
    for (const Kind& kind : kKinds) {
        if (rule.kind != kind.name) continue;
        Model model{rule.kind, {}};
        for (int detail = 0; detail < 4 && kind.until[detail] > 0; ++detail) {
            Dice dice(seed);  // the same shape each time, with fewer parts
            model.shapes.push_back({{}, kind.until[detail]});
            // The shape is grown in place, right after it was added. A tint in the rule replaces
            // the one in the table for every look.
            kind.grow(model.shapes.back().mesh, dice, rule.tint.value_or(kind.tint), detail);
        }
        return model;
    }
    throw ContentError("no plant is called " + rule.kind);
}

}  // namespace torvex::generator
