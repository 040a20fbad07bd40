/*
 * Builds the models of what stands beside or over a road, each from a name and a seed. BuildThing
 * looks for the name among the place's own models, its houses and the plants, and last in the
 * table kKinds, whose functions put meshes together from bars, poles, turned shapes and loose
 * quads. A kind with a coarse look for far away is built twice from the same seed, so whatever
 * both looks share must be drawn from the dice in the same order. Heights count from the origin,
 * and many things reach below it to meet falling land.
 */
#include "generator/tracks/things.h"

#include "core/error.h"
#include "generator/forms/lettering.h"
#include "generator/forms/noise.h"
#include "generator/forms/shapes.h"
#include "generator/tracks/houses.h"
#include "generator/tracks/people.h"
#include "generator/tracks/plants.h"

namespace torvex::generator {
namespace {

// Bright picks from these by index, so a colour more or less can change what a given seed draws.
const Vector3 kBrights[] = {{0.80f, 0.06f, 0.03f}, {0.02f, 0.20f, 0.55f}, {0.90f, 0.55f, 0.02f},
                            {0.03f, 0.42f, 0.30f}, {0.75f, 0.72f, 0.66f}, {0.50f, 0.04f, 0.22f}};
const Vector3 kDark(0.025f), kWhite(0.78f);

// Just the near look of a hoarding draws one of these; the far look shows a block in its place.
const char* const kMakers[] = {"HALDEN", "PAVONE", "MAKOTO", "KALDER", "MERROW", "CORWIN", "VARGA", "TORVEX"};

// Sets the fourth part of the colour to 1; Halo and Beam go down to 0 there to let their light
// fade.
void Bar(Mesh& m, const char* slot, const Vector3& at, const Vector3& half, const Vector3& colour,
         float bevel = 0.0f) {
    Box(m, slot, at, half, bevel, Vector4(colour, 1));
}
void Pole(Mesh& m, const char* slot, const Vector3& a, const Vector3& b, float thick, float thin,
          const Vector3& colour, int sides = 6) {
    Sweep(m, slot, {{a, Vector2(thick)}, {b, Vector2(thin)}}, {0.1f, 0.1f, 1}, sides, 0.0f, true,
          Vector4(colour, 1));
}

// A flat patch that looks both ways.
void Card(Mesh& m, const Vector3& at, const Vector2& half, const Vector3& colour) {
    // Two quads 8 millimetres apart, each with its own normal, so that either side is shaded for
    // the way it faces.
    for (const float face : {-1.0f, 1.0f}) {
        const uint32_t i = uint32_t(m.vertices.size());
        for (const Vector2 p : {Vector2(-1, -1), Vector2(1, -1), Vector2(1, 1), Vector2(-1, 1)})
            m.Add({at + Vector3(p * half, face * 0.004f), {0, 0, face}, {}, Vector4(colour, 1)});
        m.AddQuad("cloth", i, i + 1, i + 2, i + 3);
    }
}

using Build = void (*)(Mesh&, Dice&, const Vector3& tint, bool isFar);

void Lamp(Mesh& m, Dice&, const Vector3& tint, bool) {
    Pole(m, "steel", {0, -0.3f, 0}, {0, 5.6f, 0}, 0.09f, 0.05f, tint);
    // The arm starts 10 centimetres inside the pole and bends out towards -z. The head, from -1.4
    // to -2.1, encloses its end at -1.5.
    Sweep(m, "steel",
          {{{0, 5.5f, 0}, Vector2(0.045f)},
           {{0, 6.2f, -0.5f}, Vector2(0.04f)},
           {{0, 6.35f, -1.5f}, Vector2(0.035f)}},
          {1, 0, 0}, 5, 0, true, Vector4(tint, 1));
    Bar(m, "steel", {0, 6.34f, -1.75f}, {0.13f, 0.06f, 0.35f}, tint, 0.03f);
    // The underside at 6.25 hangs 3 centimetres below that of the head at 6.28; level with it or
    // higher, the light would vanish inside the steel.
    Bar(m, "glow", {0, 6.27f, -1.78f}, {0.09f, 0.02f, 0.28f}, {1.0f, 0.72f, 0.38f});
}

void Lantern(Mesh& m, Dice&, const Vector3& tint, bool) {
    Pole(m, "steel", {0, -0.3f, 0}, {0, 3.4f, 0}, 0.07f, 0.04f, tint);
    // The foot reaches from 10 centimetres below the origin to half a metre above it.
    Bar(m, "steel", {0, 0.2f, 0}, {0.13f, 0.3f, 0.13f}, tint, 0.03f);
    Bar(m, "glow", {0, 3.65f, 0}, {0.14f, 0.2f, 0.14f}, {1.0f, 0.68f, 0.32f});
    Bar(m, "steel", {0, 3.92f, 0}, {0.2f, 0.05f, 0.2f}, tint, 0.04f);
}

void Chevron(Mesh& m, Dice&, const Vector3& tint,
             bool) {  // points towards +x; a mirrored one points the other way
    // The posts run from 1.4 metres above the origin to 9 metres below it, so that they still meet
    // the ground where the land drops away beside the road.
    for (float x : {-0.5f, 0.5f}) Bar(m, "steel", {x, -3.8f, 0.06f}, {0.04f, 5.2f, 0.04f}, Vector3(0.45f));
    Bar(m, "plain", {0, 1.45f, 0}, {0.85f, 0.5f, 0.03f}, tint);
    // Two arrowheads, each of an upper and a lower arm that meet at height 1.45. The second starts
    // at x 0.17 and its tip reaches 0.83, just inside the edge of the board at 0.85.
    for (int k = 0; k < 2; ++k)
        for (float s : {-1.0f, 1.0f}) {
            float x = -0.55f + 0.72f * k;
            uint32_t i = uint32_t(m.vertices.size());
            for (Vector2 p : {Vector2(x, s * 0.46f), Vector2(x + 0.32f, s * 0.46f), Vector2(x + 0.66f, 0.0f),
                              Vector2(x + 0.34f, 0.0f)})
                m.Add({{p.x, 1.45f + p.y, -0.04f}, {0, 0, -1}, p, Vector4(kWhite, 1)});
            m.AddQuad("plain", i, i + 1, i + 2, i + 3);
        }
}

void Hoarding(Mesh& m, Dice& dice, const Vector3&,
              bool isFar) {  // a panel with one maker's colours: bars, a disc or a slash
    // The mark is dark on a light ground and white on others. The ground {0.90, 0.55, 0.02} weighs
    // 0.33 * 1.47 = 0.49, above 0.4, and takes a dark mark; {0.80, 0.06, 0.03} weighs 0.29 and
    // takes a white one.
    Vector3 ground = Bright(dice), mark = glm::dot(ground, Vector3(0.33f)) > 0.4f ? kDark : kWhite;
    int kind = dice.Index(3);
    Bar(m, "plain", {0, 0.55f, 0}, {2.0f, 0.55f, 0.05f}, ground);
    // The struts lean backwards and end 2.5 metres below the origin, for land that falls away
    // behind the panel.
    for (float x : {-1.7f, 1.7f})
        if (!isFar) Pole(m, "steel", {x, 0.9f, 0.06f}, {x, -2.5f, 0.9f}, 0.03f, 0.03f, Vector3(0.4f), 4);
    // Fans out from the first point, so the outline must be convex. It lies 1.5 centimetres before
    // the panel, whose front is at -0.05.
    auto shape = [&](std::initializer_list<Vector2> points, const Vector3& colour) {
        uint32_t i = uint32_t(m.vertices.size()), n = 0;
        for (Vector2 p : points) m.Add({{p.x, p.y, -0.065f}, {0, 0, -1}, p, Vector4(colour, 1)}), ++n;
        for (uint32_t k = 1; k + 1 < n; ++k) m.AddTriangle("plain", i, i + k, i + k + 1);
    };
    if (kind == 0)
        for (int k = 0; k < 2; ++k)
            shape({{-1.8f + k * 0.45f, 0.2f},
                   {-1.55f + k * 0.45f, 0.2f},
                   {-1.25f + k * 0.45f, 0.9f},
                   {-1.5f + k * 0.45f, 0.9f}},
                  mark);
    if (kind == 1)
        shape({{-1.5f, 0.55f},
               {-1.35f, 0.25f},
               {-1.1f, 0.18f},
               {-0.85f, 0.25f},
               {-0.7f, 0.55f},
               {-0.85f, 0.85f},
               {-1.1f, 0.92f},
               {-1.35f, 0.85f}},
              mark);
    if (kind == 2) shape({{-1.6f, 0.15f}, {-0.7f, 0.15f}, {-1.15f, 0.95f}}, mark);
    // A plain block stands in for the name. The maker is drawn after everything else, so leaving
    // before it keeps ground, mark and kind the same in both looks.
    if (isFar) return shape({{-0.1f, 0.4f}, {1.3f, 0.4f}, {1.3f, 0.7f}, {-0.1f, 0.7f}}, mark);
    m.Append(Lettering(kMakers[dice.Index(std::size(kMakers))], 0.39f, mark),
             Placed({0.68f, 0.55f, -0.065f}));
}

void Flag(Mesh& m, Dice& dice, const Vector3&, bool isFar) {
    Vector3 colour = Bright(dice), stripe = dice.Unit() < 0.5f ? kWhite : kDark;
    const int steps = isFar ? 2 : 6;
    Pole(m, "steel", {0, -0.2f, 0}, {0, 4.6f, 0}, 0.035f, 0.02f, Vector3(0.7f), 4);
    for (int face = -1; face <= 1; face += 2) {
        uint32_t i = uint32_t(m.vertices.size());
        // The stripe must hold a row of points in both looks. Six steps put t at 0.5 and 0.67
        // between its limits, and two steps still put the middle row at 0.5.
        for (int k = 0; k <= steps; ++k) {
            // The sine runs from 0.15 to 0.95 of a half turn and so stays above 0 for the root.
            // The cloth is 0.64 metres wide at the bottom, 0.95 at its widest near t 0.44 and 0.38
            // at the top. The bow moves just the outer edge, as the inner one stays at the pole.
            float t = float(k) / float(steps), w = 0.95f * std::sqrt(std::sin(kPi * (0.15f + 0.8f * t))),
                  bow = 0.18f * std::sin(t * 5.0f);
            for (int e = 0; e < 2; ++e)
                m.Add({{0.03f + e * w, 0.9f + 3.6f * t, bow * e + face * 0.004f},
                       {0, 0, float(face)},
                       {float(e), t},
                       Vector4(t > 0.45f && t < 0.7f ? stripe : colour, 1)});
        }
        // Each row holds an inner and an outer point, so the next row is two further on. The last
        // two corners are swapped to go round the quad instead of crossing it.
        for (uint32_t k = 0; k < uint32_t(steps); ++k)
            m.AddQuad("cloth", i + k * 2, i + k * 2 + 1, i + k * 2 + 3, i + k * 2 + 2);
    }
}

// Replaces the whole mesh where most builders add to it, which works because BuildThing hands each
// look an empty one. MarshalWithFlag does the same.
void Person(Mesh& m, Dice& dice, const Vector3&, bool isFar) { m = Standing(dice, isFar); }
void MarshalWithFlag(Mesh& m, Dice& dice, const Vector3&, bool isFar) { m = Marshal(dice, isFar); }

// The word is a template argument so that both gantries still fit the plain function pointer
// Build, which has no room for one more parameter.
template <bool isFinish>
void Gantry(Mesh& m, Dice&, const Vector3& tint, bool isFar) {  // spans 15 metres; x is across the road
    for (float s : {-1.0f, 1.0f}) {
        // The feet stand from x 7.8 to 9.4 on each side, which leaves 15.6 metres between them,
        // and go down to about 3 metres below the origin. The legs start inside them.
        Bar(m, "concrete", {s * 8.6f, -1.2f, 0}, {0.8f, 1.85f, 0.8f}, Vector3(0.6f), 0.05f);
        for (float x : {-0.3f, 0.3f})
            for (float z : {-0.3f, 0.3f})
                Bar(m, "steel", {s * 8.6f + x, 3.2f, z}, {0.05f, 2.8f, 0.05f}, Vector3(0.55f));
        for (int k = 0; k < 7 && !isFar; ++k)
            Pole(m, "steel", {s * 8.6f - 0.3f, 0.8f + k * 0.75f, -0.3f},
                 {s * 8.6f + 0.3f, 1.5f + k * 0.75f, -0.3f}, 0.03f, 0.03f, Vector3(0.55f), 4);
    }
    for (float y : {5.3f, 6.9f}) Bar(m, "steel", {0, y, 0}, {9.0f, 0.07f, 0.34f}, Vector3(0.55f));
    Bar(m, "plain", {0, 6.1f, 0}, {8.9f, 0.72f, 0.28f}, tint);
    for (int i = 0; i < 36; ++i)  // a chequered band on each end, in the middle a word
        for (int j = 0; j < 3; ++j) {
            // Columns 9 to 26 stay free, 18 * 0.48 = 8.64 metres for the word. The three rows
            // cover 5.38 to 6.82, just the height of the board behind them.
            if ((i >= 9 && i < 27) || isFar) continue;
            for (const float face : {-1.0f, 1.0f})
                Card(m, {(i - 17.5f) * 0.48f, 5.62f + j * 0.48f, face * 0.3f}, {0.24f, 0.24f},
                     (i + j) % 2 ? kWhite : kDark);
        }
    m.Append(Lettering(isFinish ? "FINISH" : "START", 0.95f, kWhite), Placed({0, 6.1f, -0.31f}));
    // Half a turn makes this word read the right way round for those who come from the other side.
    m.Append(Lettering("TORVEX", 0.95f, kWhite), Placed({0, 6.1f, 0.31f}, kPi));
}

void Stand(Mesh& m, Dice& dice, const Vector3& tint, bool isFar) {  // five rows of people under a sail
    constexpr float kFoot = -4;  // where the land falls away, it stands on a wall
    for (int row = 0; row < 5; ++row) {
        const float top = 0.6f + row * 0.56f;
        // Each row is a block from the foot up to its own step: the first has its top at 0.6, so
        // its middle is at -1.7 and its half height 2.3. Rows are 0.95 apart and 0.96 deep, so no
        // gap opens between them.
        Bar(m, "concrete", {0, (top + kFoot) / 2, 1.0f + row * 0.95f}, {9.0f, (top - kFoot) / 2, 0.48f},
            Vector3(0.55f));
        for (int k = 0; k < 24; ++k) {
            // About one seat in five or six stays empty.
            if (dice.Unit() < 0.18f) continue;
            Vector3 at((k - 11.5f) * 0.74f + dice.Range(-0.1f, 0.1f), 0.6f + row * 0.56f, 0.8f + row * 0.95f);
            // Each person gets dice of their own from a single draw. However many numbers the near
            // or the far figure uses, the seats after it stay the same.
            Dice own(dice.Next());
            m.Append(InTheStand(own, isFar), Placed(at));
        }
    }
    Bar(m, "plain", {0, 0.55f, 0.4f}, {9.2f, 0.55f, 0.05f}, tint);
    for (float x : {-8.8f, 0.0f, 8.8f})
        Pole(m, "steel", {x, kFoot, 6.2f}, {x, 6.4f, 5.6f}, 0.1f, 0.07f, Vector3(0.6f));
    // Twelve strips of 1.6 metres, from -9.6 to 9.6, with an upper and a darker lower face 4
    // centimetres apart.
    for (int k = 0; k < 12; ++k)
        for (int face = -1; face <= 1; face += 2) {
            float a = -9.6f + 1.6f * k, b = a + 1.6f;
            uint32_t i = uint32_t(m.vertices.size());
            for (Vector3 p : {Vector3(a, 5.1f, -0.6f), Vector3(b, 5.1f, -0.6f), Vector3(b, 6.5f, 6.6f),
                              Vector3(a, 6.5f, 6.6f)})
                m.Add({p + Vector3(0, face * 0.02f, 0),
                       {0, float(face), -0.2f * face},
                       {},
                       Vector4((k % 2 ? kWhite : tint) * (face < 0 ? 0.55f : 1), 1)});
            m.AddQuad("cloth", i, i + 1, i + 2, i + 3);
            // Replaces the normals given just above for the vertices of this strip, so the
            // underside takes light as the top does and just its darker colour tells them apart.
            for (Vertex& corner : std::span(m.vertices).subspan(i))
                corner.normal = kUp;  // the sun shines through
        }
}

void Tyres(Mesh& m, Dice&, const Vector3&, bool isFar) {
    for (int k = 0; k < 4; ++k)
        for (int j = 0; j < 3; ++j) {
            // The colours run light, red, red, light, so rows set end to end go on in pairs. They
            // show on the middle layer alone; the tyres above and below are dark.
            Vector3 colour = (k + 1) % 4 < 2 ? Vector3(0.7f, 0.7f, 0.68f) : Vector3(0.6f, 0.04f, 0.03f);
            // The far look is a plain drum with one width and seven sides, where the near one
            // bulges from 0.30 to 0.35 and back.
            if (isFar) {
                Sweep(m, "cloth",
                      {{{k * 0.7f - 1.05f, j * 0.3f, 0}, Vector2(0.34f)},
                       {{k * 0.7f - 1.05f, j * 0.3f + 0.29f, 0}, Vector2(0.34f)}},
                      {0, 0, 1}, 7, 0, j == 2, Vector4(j == 1 ? colour : kDark, 1));
                continue;
            }
            Sweep(m, "cloth",
                  {{{k * 0.7f - 1.05f, j * 0.3f, 0}, Vector2(0.30f)},
                   {{k * 0.7f - 1.05f, j * 0.3f + 0.08f, 0}, Vector2(0.35f)},
                   {{k * 0.7f - 1.05f, j * 0.3f + 0.21f, 0}, Vector2(0.35f)},
                   {{k * 0.7f - 1.05f, j * 0.3f + 0.29f, 0}, Vector2(0.30f)}},
                  {0, 0, 1}, 9, 0, true, Vector4(j == 1 ? colour : kDark, 1));
        }
}

void Parasol(Mesh& m, Dice& dice, const Vector3&, bool) {
    Vector3 colour = Bright(dice);
    Pole(m, "wood", {0, -0.1f, 0}, {0, 2.4f, 0}, 0.03f, 0.025f, {0.6f, 0.45f, 0.3f}, 4);
    // Each of the eight segments has three vertices of its own, since neighbours differ in colour
    // and in normal and cannot share a corner.
    for (int k = 0; k < 8; ++k) {
        float a = k * kPi / 4, b = a + kPi / 4;
        Vector3 p(std::cos(a) * 1.5f, 1.95f, std::sin(a) * 1.5f),
            q(std::cos(b) * 1.5f, 1.95f, std::sin(b) * 1.5f), n = glm::normalize(p + q + Vector3(0, 4, 0));
        uint32_t i = m.Add({{0, 2.5f, 0}, n, {}, Vector4(k % 2 ? kWhite : colour, 1)});
        m.Add({p, n, {}, Vector4(k % 2 ? kWhite : colour, 1)}),
            m.Add({q, n, {}, Vector4(k % 2 ? kWhite : colour, 1)});
        m.AddTriangle("cloth", i, i + 1, i + 2);
    }
    Bar(m, "cloth", {1.1f, 0.12f, 0.3f}, {0.35f, 0.06f, 0.95f}, Bright(dice), 0.03f);
}

void Boat(Mesh& m, Dice& dice, const Vector3&, bool) {
    // The second draw happens for just some boats, which does no harm as nothing is drawn after
    // it.
    Vector3 sail = dice.Unit() < 0.7f ? kWhite : Bright(dice);
    // The hull lies along z and narrows to 0.06 at its bow, at +z.
    std::vector<SweepPoint> hull = {{{0, 0.1f, -3.6f}, {0.7f, 0.5f}},
                                    {{0, 0.1f, -1.0f}, {1.15f, 0.62f}},
                                    {{0, 0.18f, 1.8f}, {0.9f, 0.6f}},
                                    {{0, 0.4f, 4.0f}, {0.06f, 0.4f}}};
    Sweep(m, "plain", hull, {0, 1, 0}, 8, 0.4f, true, Vector4(kWhite, 1));
    Pole(m, "steel", {0, 0.4f, 0.4f}, {0, 9.5f, 0.2f}, 0.06f, 0.03f, Vector3(0.7f), 4);
    for (int face = -1; face <= 1; face += 2) {
        // Both sails of a face share its first two points, the foot and the head at the mast. The
        // third point lies aft at z -3.4 and the fourth forward at 3.7, both set off to +x as if
        // filled by wind.
        uint32_t i = m.Add({{0.02f * face, 1.3f, 0.25f}, {float(face), 0, 0}, {}, Vector4(sail, 1)});
        m.Add({{0.02f * face, 9.2f, 0.2f}, {float(face), 0, 0}, {}, Vector4(sail, 1)}),
            m.Add({{0.5f + 0.02f * face, 1.4f, -3.4f}, {float(face), 0, 0}, {}, Vector4(sail, 1)}),
            m.Add({{0.3f + 0.02f * face, 1.1f, 3.7f}, {float(face), 0, 0}, {}, Vector4(sail, 1)});
        m.AddTriangle("cloth", i, i + 1, i + 2);
        m.AddTriangle("cloth", i, i + 1, i + 3);
    }
}

void Lighthouse(Mesh& m, Dice&, const Vector3& tint, bool) {
    Mesh tower;  // turned about x, then stood up
    // Pairs of a place along x and a radius. The first lies 6 metres below the ground, so the
    // tower has a foot on a slope as well.
    const float profile[][2] = {{-6, 4.6f},  {0, 4.2f},   {1, 3.4f}, {6, 3.0f},
                                {11, 2.65f}, {16, 2.35f}, {21, 2.1f}};
    // The 7 is the number of points in the profile and must change with it. The bands take turns
    // in colour and begin with white for the one below ground.
    for (int k = 0; k + 1 < 7; ++k)
        Turn(tower, "plaster", {{profile[k][0], profile[k][1]}, {profile[k + 1][0], profile[k + 1][1]}}, 24,
             0, 2 * kPi, k % 2 ? tint : kWhite);
    Turn(tower, "plain", {{21, 2.1f}, {21, 3.0f, true}, {21.4f, 3.0f, true}, {21.4f, 1.5f}}, 24, 0, 2 * kPi,
         Vector3(0.5f));
    Turn(tower, "window", {{21.4f, 1.5f}, {23.8f, 1.5f}}, 12, 0, 2 * kPi, Vector3(0.08f, 0.1f, 0.11f));
    Turn(tower, "glow", {{21.8f, 0.0f}, {21.8f, 0.8f, true}, {23.2f, 0.8f, true}, {23.2f, 0.0f}}, 8, 0,
         2 * kPi, Vector3(1.0f, 0.85f, 0.55f));
    Turn(tower, "plain", {{23.8f, 1.9f}, {24.2f, 1.8f}, {25.6f, 0.25f}, {26.8f, 0.0f}}, 16, 0, 2 * kPi, tint);
    // Turns x upwards, so that places along x become heights, up to 26.8 metres. MapMetres follows
    // when the tower stands in its final position.
    m.Append(tower, Placed(Vector3(0), 0, 0, kPi * 0.5f));
    MapMetres(m, 0);
}

// Market: a table of fruit crates under an awning.
void Stall(Mesh& m, Dice& dice, const Vector3&, bool isFar) {
    Vector3 colour = Bright(dice);
    // The back posts are higher, as the awning climbs from 2.3 at z -0.5 to 2.95 at z 2. At the
    // back posts it is at 2.3 + 0.65 * 2.3 / 2.5 = 2.90, which is their height.
    for (float x : {-1.6f, 1.6f})
        for (float z : {0.0f, 1.8f})
            Pole(m, "wood", {x, 0, z}, {x, z > 0 ? 2.9f : 2.35f, z}, 0.035f, 0.035f, {0.45f, 0.32f, 0.2f}, 4);
    Bar(m, "wood", {0, 0.45f, 0.6f}, {1.55f, 0.42f, 0.5f}, {0.42f, 0.28f, 0.16f});
    for (int k = 0; k < 4; ++k) {
        Vector3 fruit[] = {
            {0.85f, 0.35f, 0.02f}, {0.65f, 0.03f, 0.02f}, {0.25f, 0.42f, 0.05f}, {0.85f, 0.68f, 0.08f}};
        Bar(m, "wood", {-1.15f + k * 0.77f, 0.97f, 0.5f}, {0.34f, 0.11f, 0.42f}, {0.5f, 0.36f, 0.2f});
        // Two rows of three in each crate. A crate mixes its own fruit with the next in the list,
        // and the remainder brings the last crate back to the first. The far look draws nothing
        // here, and nothing after this needs the dice.
        for (int f = 0; f < 6 && !isFar; ++f)
            Egg(m, "plain", {-1.33f + k * 0.77f + (f % 3) * 0.18f, 1.1f, 0.36f + (f / 3) * 0.25f},
                Vector3(0.1f), 3, 5, Vector4(fruit[(k + dice.Index(2)) % 4], 1));
    }
    for (int k = 0; k < 6; ++k) {
        float a = -1.8f + k * 0.6f;
        uint32_t i = uint32_t(m.vertices.size());
        for (Vector3 p : {Vector3(a, 2.3f, -0.5f), Vector3(a + 0.6f, 2.3f, -0.5f),
                          Vector3(a + 0.6f, 2.95f, 2.0f), Vector3(a, 2.95f, 2.0f)})
            m.Add({p, {0, 0.96f, -0.25f}, {}, Vector4(k % 2 ? kWhite : colour, 1)});
        m.AddQuad("cloth", i, i + 1, i + 2, i + 3);
    }
}

// A square tower with a bell and a clock on each side.
void Tower(Mesh& m, Dice&, const Vector3& tint, bool) {
    // The shaft runs from 3 metres below the origin up to 19. Each part above starts at or a
    // little below the top of the one it stands on, so that no gap shows.
    Bar(m, "masonry", {0, 8, 0}, {2.6f, 11, 2.6f}, tint);
    Bar(m, "concrete", {0, 19.2f, 0}, {2.95f, 0.25f, 2.95f}, tint * 1.1f);
    Bar(m, "plaster", {0, 21.8f, 0}, {2.3f, 2.4f, 2.3f}, tint);
    Bar(m, "concrete", {0, 24.4f, 0}, {2.75f, 0.2f, 2.75f}, tint * 1.1f);
    for (int side = 0; side < 4; ++side) {
        // The parts are given for the side at +z and turned by quarters. Each lies a few
        // centimetres before the one behind: the wall at 2.6, the face of the clock at 2.66, its
        // hands at 2.71.
        const Matrix4 turned = Placed(Vector3(0), float(side) * kPi / 2);
        BoxAt(m, "plain", turned * Placed({0, 21.8f, 2.28f}), {0.75f, 1.5f, 0.06f}, 0,
              Vector4(0.02f, 0.02f, 0.025f, 1));
        BoxAt(m, "plain", turned * Placed({0, 16.4f, 2.6f}), {1.25f, 1.25f, 0.06f}, 0, Vector4(kWhite, 1));
        BoxAt(m, "plain", turned * Placed({0, 16.75f, 2.68f}), {0.06f, 0.5f, 0.03f}, 0, Vector4(kDark, 1));
        BoxAt(m, "plain", turned * Placed({0.35f, 16.4f, 2.68f}), {0.42f, 0.06f, 0.03f}, 0,
              Vector4(kDark, 1));
    }
    MapMetres(m, 0);
    Mesh roof;
    // Four sides make a pyramid. With 3.9 metres to its corners, its sides lie 3.9 * 0.707 = 2.76
    // from the middle, level with the slab's 2.75. The eighth of a turn below brings them in line
    // with the walls.
    Turn(roof, "tiles", {{24.5f, 3.9f}, {31, 0.02f}}, 4, 0, 2 * kPi, {0.50f, 0.20f, 0.10f});
    const size_t first = m.vertices.size();
    m.Append(roof, Placed(Vector3(0), kPi / 4) * Placed(Vector3(0), 0, 0, kPi * 0.5f));
    // Starts at the roof's first vertex, as the walls have been mapped already.
    MapMetres(m, first);
}

// A pillar of rock that the sea has left standing.
void Stack(Mesh& m, Dice& dice, const Vector3& tint, bool) {
    constexpr int kRings = 11, kAround = 16;
    // Moves the noise to a place of its own, so that each seed gives another rock.
    const float own = dice.Range(0, 90), lean = dice.Range(-0.12f, 0.12f), high = dice.Range(0.7f, 1.3f);
    std::vector<std::vector<Vector3>> rings;
    for (int k = 0; k < kRings; ++k) {
        const float t = float(k) / (kRings - 1), y = Lerp(-6.0f, 30.0f, t) * high;
        // Every third ring stands out by 9 percent as a ledge, and the top ring alone is drawn in.
        // There both apply: 6 * 1.09 * 0.7 = 4.58 metres.
        const float body = Lerp(10.5f, 6.0f, t) * (k % 3 == 1 ? 1.09f : 1.0f) * (t > 0.95f ? 0.7f : 1.0f);
        std::vector<Vector3> ring;
        for (int i = 0; i < kAround; ++i) {
            const float a = float(i) / kAround * 2 * kPi;
            const Vector3 way(std::cos(a), 0, std::sin(a));
            // The noise is read along a circle, so it meets itself again after a full turn and
            // leaves no seam between the last point and the first.
            const float rough = 1 + 0.34f * Noise(way * 1.1f + Vector3(own, t * 1.6f, 0)) +
                                0.16f * Noise(way * 2.9f + Vector3(own, t * 6, 9));
            ring.push_back(way * (body * rough) + Vector3(lean * y, y, 0));
        }
        rings.push_back(ring);
    }
    Loft(m, "stone", rings, true, true, Vector4(tint, 1));
    for (Vertex& v : m.vertices) v.uv = {v.position.x + v.position.z, v.position.y};  // its beds lie level
}

void Balloon(Mesh& m, Dice& dice, const Vector3&, bool isFar) {
    const Vector3 one = Bright(dice), two = dice.Unit() < 0.6f ? kWhite : Bright(dice);
    const int gores = isFar ? 8 : 16;
    Mesh envelope;
    // Each gore is turned by itself to have one colour. Their number must stay even, or two of the
    // same colour would meet where the circle closes.
    for (int k = 0; k < gores; ++k)
        Turn(envelope, "cloth",
             {{4.5f, 0.9f},
              {7, 3.0f},
              {10, 5.6f},
              {13.5f, 7.4f},
              {17, 7.7f},
              {20, 6.4f},
              {22, 4.0f},
              {23, 0.05f}},
             2, float(k) / float(gores) * 2 * kPi, float(k + 1) / float(gores) * 2 * kPi, k % 2 ? one : two);
    m.Append(envelope, Placed(Vector3(0), 0, 0, kPi * 0.5f));
    Bar(m, "wood", {0, 0.55f, 0}, {0.75f, 0.55f, 0.6f}, {0.40f, 0.25f, 0.12f}, 0.05f);
    for (const float x : {-1.0f, 1.0f})
        for (const float z : {-1.0f, 1.0f})
            Pole(m, "steel", {x * 0.7f, 1, z * 0.55f}, {x * 0.8f, 4.6f, z * 0.6f}, 0.03f, 0.03f, kDark, 3);
}

// A line of pennants over the road.
void Bunting(Mesh& m, Dice& dice, const Vector3&, bool) {
    constexpr float kReach = 9, kHigh = 6.6f;
    constexpr int kPennants = 26;
    // A parabola: 6.6 metres at both poles and 5.5 in the middle. With pennants 0.75 long, the
    // lowest tips hang at about 4.75 metres.
    const auto rope = [](float t) {
        return Vector3((t * 2 - 1) * kReach, kHigh - 1.1f * (1 - (t * 2 - 1) * (t * 2 - 1)), 0);
    };
    for (const float x : {-kReach, kReach})
        Pole(m, "steel", {x, -1, 0}, {x, kHigh, 0}, 0.07f, 0.05f, Vector3(0.6f));
    for (int k = 0; k < kPennants; ++k) {
        const Vector3 a = rope(float(k) / kPennants), b = rope(float(k + 1) / kPennants),
                      colour = Bright(dice);
        Pole(m, "steel", a, b, 0.015f, 0.015f, kWhite, 3);
        for (const float face : {-1.0f, 1.0f}) {
            const uint32_t i = m.Add({a, {0, 0, face}, {}, Vector4(colour, 1)});
            m.Add({b, {0, 0, face}, {}, Vector4(colour, 1)});
            m.Add({(a + b) * 0.5f - Vector3(0, 0.75f, 0), {0, 0, face}, {}, Vector4(colour, 1)});
            m.AddTriangle("cloth", i, i + 1, i + 2);
        }
    }
}

// A market roof over the road: striped canvas on timber.
void Market(Mesh& m, Dice& dice, const Vector3&, bool) {
    constexpr float kReach = 8.9f, kHalf = 4.2f, kEave = 4.7f, kRidge = 6.7f;
    const Vector3 colour = Bright(dice), timber(0.34f, 0.22f, 0.12f);
    for (const float z : {-kHalf, 0.0f, kHalf}) {
        for (const float x : {-kReach, kReach}) Bar(m, "wood", {x, 2, z}, {0.12f, 2.9f, 0.12f}, timber);
        Bar(m, "wood", {0, kEave, z}, {kReach, 0.13f, 0.1f}, timber);
        // A short post holds up the ridge, from 4.7 in the middle of the beam to 6.7.
        Bar(m, "wood", {0, (kEave + kRidge) / 2, z}, {0.09f, (kRidge - kEave) / 2, 0.09f}, timber);
        Bar(m, "glow", {kReach * 0.4f, kEave - 0.45f, z}, {0.13f, 0.16f, 0.13f}, {1.0f, 0.72f, 0.38f});
        Bar(m, "glow", {-kReach * 0.4f, kEave - 0.45f, z}, {0.13f, 0.16f, 0.13f}, {1.0f, 0.72f, 0.38f});
    }
    constexpr int kStripes = 10;
    for (int k = 0; k < kStripes; ++k)
        for (const float side : {-1.0f, 1.0f})
            for (const float face : {-1.0f, 1.0f}) {
                // The canvas reaches 0.4 metres past the outer frames, so the ten strips share 9.2
                // metres and are 0.92 wide each.
                const float a = Lerp(-kHalf - 0.4f, kHalf + 0.4f, float(k) / kStripes),
                            b = Lerp(-kHalf - 0.4f, kHalf + 0.4f, float(k + 1) / kStripes),
                            x = side * (kReach + 0.7f);
                // The roof falls 2.1 metres over 9.6, a slope of 0.22. The underside takes the
                // normal reversed, and as the points move along it, the two faces lie 2
                // centimetres apart.
                const Vector3 normal = glm::normalize(Vector3(side * 0.22f, 1, 0)) * face;
                const uint32_t i = uint32_t(m.vertices.size());
                for (const Vector3 p : {Vector3(0, kRidge, a), Vector3(0, kRidge, b),
                                        Vector3(x, kEave - 0.1f, b), Vector3(x, kEave - 0.1f, a)})
                    m.Add({p + normal * 0.01f,
                           normal,
                           {},
                           Vector4(k % 2 ? kWhite : colour, face < 0 ? 0.6f : 1.0f)});
                m.AddQuad("cloth", i, i + 1, i + 2, i + 3);
            }
}

// Garages of a circuit, one beside the other, with a terrace for guests on top. The doors look along -z.
void Pits(Mesh& m, Dice& dice, const Vector3& tint, bool isFar) {
    constexpr int kDoors = 10;
    // Ten doors of 5 metres make 50, so the building reaches 25 to each side and the doors have
    // their middles from -22.5 to 22.5.
    constexpr float kDoor = 5, kHalf = kDoors * kDoor / 2;
    Bar(m, "plaster", {0, 2.2f, 4.5f}, {kHalf, 2.2f, 4.4f}, kWhite);
    Bar(m, "concrete", {0, 4.55f, 3.8f}, {kHalf + 0.4f, 0.18f, 5.4f}, Vector3(0.6f));
    Bar(m, "plain", {0, 4.6f, -1.65f}, {kHalf + 0.4f, 0.42f, 0.05f}, tint);
    Bar(m, "window", {0, 6.1f, 5.6f}, {kHalf - 4, 1.35f, 2.6f}, {0.03f, 0.04f, 0.05f});
    Bar(m, "plain", {0, 7.7f, 5.0f}, {kHalf - 2.5f, 0.16f, 4.2f}, kWhite);
    for (int k = 0; k < kDoors; ++k) {
        const float x = (float(k) + 0.5f) * kDoor - kHalf;
        // This and the colour of a closed door are drawn before the far look skips the details, so
        // the same doors stand open from near and far.
        const bool isOpen = dice.Unit() < 0.6f;
        Bar(m, "plain", {x, 1.75f, 0.06f}, {2.05f, 1.75f, 0.06f}, isOpen ? kDark : Bright(dice) * 0.8f);
        if (isFar) continue;
        Bar(m, "plain", {x, 3.85f, 0.05f}, {0.5f, 0.28f, 0.08f}, tint);
        if (isOpen) Bar(m, "glow", {x, 3.3f, -0.02f}, {1.6f, 0.05f, 0.03f}, {0.9f, 0.95f, 1.0f});
        Pole(m, "steel", {x, 4.7f, -1.5f}, {x, 5.7f, -1.5f}, 0.03f, 0.03f, Vector3(0.7f), 4);
    }
    Bar(m, "steel", {0, 5.7f, -1.5f}, {kHalf, 0.03f, 0.03f}, Vector3(0.7f));
}

// A white stone with a red band, where no railing stands.
void Marker(Mesh& m, Dice&, const Vector3&, bool) {
    Bar(m, "plain", {0, 0.35f, 0}, {0.11f, 0.55f, 0.08f}, kWhite, 0.02f);
    // The band is 5 millimetres larger than the stone on each side, so that it shows on the
    // surface.
    Bar(m, "plain", {0, 0.68f, 0}, {0.115f, 0.09f, 0.085f}, {0.68f, 0.05f, 0.03f});
}

// A windmill of white stone with four sails.
void Windmill(Mesh& m, Dice&, const Vector3& tint, bool) {
    Mesh tower;
    Turn(tower, "plaster", {{-3, 3.9f}, {0, 3.6f}, {9.5f, 2.7f}}, 18, 0, 2 * kPi, kWhite);
    Turn(tower, "wood", {{9.5f, 3.2f}, {9.9f, 3.1f}, {12.6f, 0.05f}}, 14, 0, 2 * kPi, tint);
    m.Append(tower, Placed(Vector3(0), 0, 0, kPi * 0.5f));
    // Comes before the axle and the sails are added, so it covers just the tower and its cap.
    MapMetres(m, 0);
    // The sails turn in front of the cap, which is 3.1 metres wide from its middle at this height;
    // the hub at 3.6 leaves them half a metre.
    const Vector3 hub(0, 9.9f, -3.6f);
    Pole(m, "wood", hub + Vector3(0, 0, 3), hub, 0.25f, 0.2f, {0.3f, 0.2f, 0.12f});
    for (int k = 0; k < 4; ++k) {
        // Quarter turns with half a radian added, so that the sails stand aslant and not as an
        // upright cross.
        const Matrix4 arm =
            Placed(hub) * glm::rotate(Matrix4(1), float(k) * kPi / 2 + 0.5f, Vector3(0, 0, 1));
        BoxAt(m, "wood", arm * Placed({0, 3.6f, 0}), {0.08f, 3.7f, 0.06f}, 0, Vector4(0.3f, 0.2f, 0.12f, 1));
        // The cloth lies to one side of its arm, from 0.06 to 1.18, and its inner edge is covered
        // by the arm, which is 0.08 wide from the middle.
        BoxAt(m, "cloth", arm * Placed({0.62f, 4.3f, 0.02f}), {0.56f, 2.8f, 0.015f}, 0, Vector4(kWhite, 1));
    }
}

// Light that fades from the origin to an ellipse around it.
void Halo(Mesh& m, const Vector3& one, const Vector3& two, const Vector3& colour) {
    constexpr uint32_t kAround = 10;
    const Vector3 normal = glm::normalize(Cross(one, two));
    // The normal comes from the order of the two half axes; swapping them turns it round.
    const uint32_t middle = m.Add({Vector3(0), normal, {}, Vector4(colour, 1)});
    for (uint32_t k = 0; k < kAround; ++k) {
        const float angle = 2 * kPi * float(k) / kAround;
        m.Add({one * std::cos(angle) + two * std::sin(angle), normal, {}, Vector4(colour, 0)});
    }
    // The remainder ties the last point of the rim to the first and closes the fan.
    for (uint32_t k = 0; k < kAround; ++k)
        m.AddTriangle("halo", middle, middle + 1 + k, middle + 1 + (k + 1) % kAround);
}

// The patch lies flat through the origin, 22 metres long and 15 wide, whereas Shine makes an
// upright disc of 3 metres.
void Pool(Mesh& m, Dice&, const Vector3& tint, bool) { Halo(m, kForward * 11.0f, kRight * 7.5f, tint); }
void Shine(Mesh& m, Dice&, const Vector3& tint, bool) { Halo(m, kRight * 1.5f, kUp * 1.5f, tint); }

// Of a lighthouse, to both sides.
void Beam(Mesh& m, Dice&, const Vector3& tint, bool) {
    // Eight long triangles, four to each side, share their middle line and spread upwards,
    // downwards and sideways, so the beam has breadth from above and from the side. It sinks 6
    // metres over its 90 and fades both outwards and along its length.
    for (const float way : {-1.0f, 1.0f})
        for (const Vector3& across : {kUp, kRight, -kUp, -kRight}) {
            const Vector3 normal = Cross(across, kForward), end = kForward * (way * 90) - kUp * 6.0f;
            const uint32_t first = m.Add({Vector3(0), normal, {}, Vector4(tint, 1)});
            m.Add({end, normal, {}, Vector4(tint, 0.15f)});
            m.Add({end + across * 7.0f, normal, {}, Vector4(tint, 0)});
            m.AddTriangle("halo", first, first + 1, first + 2);
        }
}

// The tint is a default that a place can replace by name. Kinds whose tint is left empty have
// builders that ignore it, so a place's colour changes nothing for them.
struct Kind {
    const char* name;
    Build build;
    Vector3 tint;
    float fine, far;  // metres from the eye up to which each look is seen
};
// Kinds with equal distances get a single look, and their builders ignore isFar. A builder that
// tells the looks apart needs a far distance beyond the fine one, or its coarse look is never
// built.
const Kind kKinds[] = {{"lamp", Lamp, Vector3(0.32f), 260, 260},
                       {"lantern", Lantern, Vector3(0.035f), 200, 200},
                       {"chevron", Chevron, {0.70f, 0.03f, 0.02f}, 260, 260},
                       {"hoarding", Hoarding, {}, 55, 260},
                       {"flag", Flag, {}, 50, 300},
                       {"person", Person, {}, 35, 160},
                       {"marshal", MarshalWithFlag, {}, 60, 300},
                       {"start", Gantry<false>, {0.72f, 0.05f, 0.03f}, 160, 900},
                       {"finish", Gantry<true>, {0.72f, 0.05f, 0.03f}, 160, 900},
                       {"stand", Stand, {0.03f, 0.16f, 0.42f}, 50, 500},
                       {"tyres", Tyres, {}, 55, 200},
                       {"parasol", Parasol, {}, 260, 260},
                       {"boat", Boat, {}, 1500, 1500},
                       {"lighthouse", Lighthouse, {0.68f, 0.05f, 0.035f}, 5000, 5000},
                       {"stall", Stall, {}, 55, 200},
                       {"tower", Tower, {0.74f, 0.62f, 0.46f}, 2500, 2500},
                       {"stack", Stack, {0.62f, 0.53f, 0.41f}, 2500, 2500},
                       {"balloon", Balloon, {}, 300, 2500},
                       {"bunting", Bunting, {}, 300, 300},
                       {"market", Market, {}, 500, 500},
                       {"pits", Pits, {0.03f, 0.16f, 0.42f}, 200, 900},
                       {"pool", Pool, {0.26f, 0.16f, 0.06f}, 2500, 2500},
                       {"shine", Shine, {1.0f, 0.75f, 0.4f}, 2500, 2500},
                       {"beam", Beam, {0.75f, 0.62f, 0.36f}, 5000, 5000},
                       {"marker", Marker, {}, 220, 220},
                       {"windmill", Windmill, {0.30f, 0.17f, 0.09f}, 2500, 2500}};

}  // namespace

Vector3 Bright(Dice& dice) { return kBrights[dice.Index(std::size(kBrights))]; }

// Asks the same four sources as BuildThing, so a name accepted here is one that it finds. A new
// source has to be added to both.
bool IsThing(const std::string& name, const Place& place) {
    return place.things.contains(name) || place.houses.contains(name) || IsPlant(name) ||
           std::any_of(std::begin(kKinds), std::end(kKinds),
                       [&](const Kind& kind) { return name == kind.name; });
}

Model BuildThing(const std::string& name, const Place& place, uint32_t seed) {
    // The place's own models come first and can replace a built-in kind of the same name. Seeds in
    // a row go through the list in turn: with three models, 16, 17 and 18 give numbers 1, 2 and 0.
    // The list must not be empty, as its size divides the seed.
    if (const auto own = place.things.find(name); own != place.things.end())
        return own->second[seed % own->second.size()];
    if (float width; place.houses.contains(name)) return BuildHouse(place.houses.at(name), seed, width);
    if (IsPlant(name)) return GrowPlant({.kind = name}, seed);
    for (const Kind& kind : kKinds) {
        if (name != kind.name) continue;
        const auto own = place.thingColours.find(name);
        const Vector3 tint = own == place.thingColours.end() ? kind.tint : own->second;
        Model model{name, {}};
        for (const bool isFar : {false, true}) {
            if (isFar && kind.far <= kind.fine) break;
            // The dice start again from the same seed for the far look, so that colours and poses
            // agree with the near one.
            Dice dice(seed);
            // The near look is added first, so the shapes are ordered by distance.
            model.shapes.push_back({{}, isFar ? kind.far : kind.fine});
            kind.build(model.shapes.back().mesh, dice, tint, isFar);
        }
        return model;
    }
    // Reached when none of the sources has the name; IsThing tells beforehand without throwing.
    throw ContentError("nothing to put beside a road is called " + name);
}

}  // namespace torvex::generator
