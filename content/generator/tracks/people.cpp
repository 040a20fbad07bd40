/*
 * Builds spectators and marshals as small meshes, coloured by vertex, from swept limbs, eggs and
 * flat shapes. A Person is drawn from the dice first, then its body is built at a common size with
 * the feet at height 0, and Sized scales, lowers and turns the result as the last step. Far
 * figures are a few flat quads. Person is drawn before isFar is looked at, so dice in the same
 * state give the same colours and size near and far.
 */
#include "generator/tracks/people.h"

#include "generator/forms/shapes.h"
#include "generator/tracks/things.h"

namespace torvex::generator {
namespace {

constexpr const char* kSlot = "cloth";
constexpr float kHip = 0.92f, kShoulder = 1.43f, kHead = 1.635f;  // metres above the ground

// Few wear a team's colours.
const Vector3 kShirts[] = {{0.72f, 0.70f, 0.66f},  {0.72f, 0.70f, 0.66f}, {0.02f, 0.035f, 0.09f},
                           {0.03f, 0.03f, 0.035f}, {0.25f, 0.38f, 0.55f}, {0.22f, 0.23f, 0.24f},
                           {0.12f, 0.16f, 0.07f},  {0.55f, 0.42f, 0.26f}, {0.50f, 0.05f, 0.04f},
                           {0.62f, 0.30f, 0.26f}};
const Vector3 kTrousers[] = {
    {0.03f, 0.06f, 0.14f}, {0.08f, 0.14f, 0.25f}, {0.02f, 0.02f, 0.025f}, {0.36f, 0.28f, 0.17f}};
const Vector3 kHairs[] = {
    {0.015f, 0.012f, 0.01f}, {0.06f, 0.03f, 0.015f}, {0.13f, 0.06f, 0.02f}, {0.42f, 0.28f, 0.1f}};

// Elbow and hand of a right arm, from its shoulder.
struct Arm {
    Vector3 elbow, hand;
};
// Offsets in metres, with -z in front. A clapping right hand ends at x = 0.18 - 0.14 = 0.04, and
// the mirrored left one at -0.04, so that they nearly meet before the chest.
const Arm kHanging{{0.06f, -0.28f, 0.02f}, {0.06f, -0.56f, -0.07f}},
    kOnHip{{0.17f, -0.25f, 0.06f}, {-0.01f, -0.45f, -0.03f}},
    kClapping{{0.07f, -0.25f, -0.1f}, {-0.14f, -0.08f, -0.3f}},
    kCheering{{0.17f, 0.21f, -0.06f}, {0.2f, 0.5f, -0.1f}},
    kWaving{{0.24f, 0.02f, -0.1f}, {0.27f, 0.32f, -0.14f}};
const std::array<Arm, 2> kPoses[] = {{kHanging, kHanging},   {kOnHip, kOnHip},      {kClapping, kClapping},
                                     {kCheering, kCheering}, {kHanging, kCheering}, {kWaving, kOnHip},
                                     {kHanging, kWaving}};

// The count comes from the array itself, so a table can grow without other changes. An entry that
// is listed twice, such as the first shirt, has two chances.
template <class T, size_t count>
const T& OneOf(const T (&choices)[count], Dice& dice) {
    return choices[dice.Index(count)];
}

struct Person {
    // The power pulls skin towards the first, lighter tone: a throw of 0.5 becomes 0.29. A quarter
    // of the shirts are bright, the others come from the table.
    explicit Person(Dice& dice)
        : skin(
              Lerp(Vector3(0.62f, 0.38f, 0.26f), Vector3(0.16f, 0.08f, 0.045f), std::pow(dice.Unit(), 1.8f))),
          shirt(dice.Unit() < 0.25f ? Bright(dice) * 0.8f : OneOf(kShirts, dice)),
          trousers(OneOf(kTrousers, dice)),
          hair(OneOf(kHairs, dice)),
          arms(OneOf(kPoses, dice)),
          size(dice.Range(0.93f, 1.07f)) {}

    // Members are initialised in this order and each throws the dice, so moving one changes
    // everybody who is generated.
    Vector3 skin, shirt, trousers, hair;
    std::array<Arm, 2> arms;  // left and right
    float size;
};

Vector3 ShoulderOf(float side) { return {side * 0.18f, kShoulder - 0.04f, 0}; }

// The direction given to Sweep lies near z and slightly askew, away from the line of limbs that
// run mostly up and down. Shoes, which run along z, are swept with kUp instead.
void Limb(Mesh& mesh, const std::vector<SweepPoint>& path, int sides, const Vector3& colour) {
    Sweep(mesh, kSlot, path, {0.1f, 0.05f, 1}, sides, 0, false, Vector4(colour, 1));
}

// Hair lies on the crown and down the back.
void AddHead(Mesh& mesh, const Person& person, int rings, int segments) {
    const size_t first = mesh.vertices.size();
    Egg(mesh, kSlot, {0, kHead, -0.01f}, {0.095f, 0.125f, 0.108f}, rings, segments, Vector4(person.skin, 1));
    // The face looks along -z, so a normal straight back gives 0.8 and one straight up gives 1:
    // both are hair. One to the side gives 0 and stays skin. Starting at first leaves the rest of
    // the body as it is.
    for (Vertex& vertex : std::span(mesh.vertices).subspan(first))
        if (vertex.normal.y + vertex.normal.z * 0.8f > 0.12f) vertex.colour = Vector4(person.hair, 1);
}

// A flat, convex shape that looks along -z, or both ways; the points are its right half from the bottom up.
void AddShape(Mesh& mesh, const std::vector<Vector2>& half, const Vector3& colour, bool hasBack) {
    // The face towards -z has to come first, because a shape without a back stops after it. The
    // two faces lie 8 mm apart so that they don't flicker through each other, and their normals
    // lean outwards to shade the flat shape as if it were round.
    for (const float face : {-1.0f, 1.0f}) {
        const auto first = uint32_t(mesh.vertices.size());
        for (const Vector2& p : half)
            for (const float side : {-1.0f, 1.0f})
                mesh.Add({{p.x * side, p.y, face * 0.004f},
                          glm::normalize(Vector3(side * 0.6f, 0.3f, face)),
                          {},
                          Vector4(colour, 1)});
        for (uint32_t i = first; i + 2 < mesh.vertices.size(); i += 2)
            mesh.AddQuad(kSlot, i, i + 1, i + 3, i + 2);
        if (!hasBack) return;
    }
}

// There is no separate hair at this distance, so the head is one quad of skin with 30% of the
// hair's colour mixed in.
void AddFlatBust(Mesh& mesh, const Person& person, bool hasBack) {
    AddShape(mesh, {{0.23f, kHip}, {0.19f, kShoulder + 0.05f}}, person.shirt, hasBack);
    AddShape(mesh, {{0.07f, kHead - 0.13f}, {0.1f, kHead + 0.11f}}, Lerp(person.skin, person.hair, 0.3f),
             hasBack);
}

Mesh Sized(const Mesh& mesh, const Person& person, float lowered, float turn) {
    Mesh sized;
    sized.Append(mesh, Placed(-kUp * lowered, turn, 0, 0, Vector3(person.size)));
    return sized;
}

Mesh Upright(const Person& person, Dice& dice, bool isFar) {
    Mesh mesh;
    // Three shapes with two faces each: six quads and no arms. The return comes before the throws
    // below, so the dice end in another state than after a near figure.
    if (isFar) {
        AddShape(mesh, {{0.12f, 0}, {0.17f, kHip}}, person.trousers, true);
        AddFlatBust(mesh, person, true);
        return Sized(mesh, person, 0, 0);
    }

    const bool hasShorts = dice.Unit() < 0.35f, hasSleeves = dice.Unit() < 0.3f, hasCap = dice.Unit() < 0.3f;
    const Vector3 shoes(dice.Unit() < 0.5f ? 0.6f : 0.03f);
    for (const float side : {-1.0f, 1.0f}) {
        // Each foot stands up to 8 cm ahead or behind. The knee follows half of that and stays 2
        // cm further forward: a foot at 0.08 has its knee at 0.02.
        const float step = dice.Range(-0.08f, 0.08f);
        const Vector3 knee(side * 0.1f, 0.5f, step * 0.5f - 0.02f), foot(side * 0.125f, 0.04f, step);
        // The thigh reaches 2 cm below the knee, so that no gap opens where the shin begins. With
        // shorts the shin is thinner than the end of the thigh, which leaves a hem.
        Limb(mesh,
             {{{side * 0.08f, kHip + 0.04f, 0}, Vector2(0.105f)}, {knee - kUp * 0.02f, Vector2(0.075f)}}, 5,
             person.trousers);
        Limb(mesh, {{knee, Vector2(hasShorts ? 0.06f : 0.075f)}, {foot, Vector2(0.048f)}}, 5,
             hasShorts ? person.skin : person.trousers);
        Sweep(mesh, kSlot,
              {{foot + kForward * 0.06f, {0.065f, 0.07f}},
               {foot - Vector3(-side * 0.04f, 0.02f, 0.17f), {0.05f, 0.02f}}},
              kUp, 4, 0, false, Vector4(shoes, 1));

        const Arm& arm = person.arms[side > 0];
        // The poses describe a right arm; multiplying x by the side mirrors them for the left.
        const Vector3 shoulder = ShoulderOf(side), elbow = shoulder + arm.elbow * Vector3(side, 1, 1),
                      hand = shoulder + arm.hand * Vector3(side, 1, 1);
        // The sleeve runs 6% past the elbow to close the bend, and the forearm stops at 85%
        // because the egg of the hand covers the rest.
        Limb(mesh,
             {{shoulder - kRight * (side * 0.02f), Vector2(0.062f)},
              {Lerp(shoulder, elbow, 1.06f), Vector2(0.048f)}},
             5, person.shirt);
        Limb(mesh, {{elbow, Vector2(0.048f)}, {Lerp(elbow, hand, 0.85f), Vector2(0.036f)}}, 4,
             hasSleeves ? person.shirt : person.skin);
        Egg(mesh, kSlot, hand, {0.04f, 0.065f, 0.04f}, 2, 4, Vector4(person.skin, 1));
    }
    // From 0.90 m, below the tops of the thighs at 0.96, over a narrower waist to the shoulders
    // and the neck.
    Sweep(mesh, kSlot,
          {{kUp * (kHip - 0.02f), {0.19f, 0.125f}},
           {kUp * 1.13f, {0.165f, 0.115f}},
           {kUp * (kShoulder - 0.02f), {0.21f, 0.12f}},
           {kUp * (kShoulder + 0.06f), {0.06f, 0.055f}}},
          kForward, 8, 0.15f, false, Vector4(person.shirt, 1));
    Limb(mesh, {{kUp * kShoulder, Vector2(0.052f)}, {kUp * kHead, Vector2(0.048f)}}, 4, person.skin * 0.8f);
    AddHead(mesh, person, 5, 6);
    // The cap reaches to z = -0.205 while the head ends at -0.118; what sticks out is its peak.
    if (hasCap)
        Egg(mesh, kSlot, {0, kHead + 0.075f, -0.035f}, {0.11f, 0.07f, 0.17f}, 2, 6, Vector4(Bright(dice), 1));
    return Sized(mesh, person, 0, 0);
}

// Cloth that hangs from a slanting pole and blows to the side in waves.
void AddFlag(Mesh& mesh, const Vector3& hand, const Vector3& colour) {
    // Strips along the cloth: five columns of two vertices for each face.
    constexpr int kWaves = 4;
    constexpr float kLong = 0.85f, kHigh = 0.62f;
    const Vector3 tip = hand + Vector3(0.2f, 1.0f, -0.3f), way = glm::normalize(tip - hand);
    Limb(mesh, {{hand - way * 0.2f, Vector2(0.016f)}, {tip, Vector2(0.012f)}}, 3, Vector3(0.5f));
    for (const float face : {-1.0f, 1.0f}) {
        const auto first = uint32_t(mesh.vertices.size());
        for (int k = 0; k <= kWaves; ++k) {
            // Both the wave and the droop grow from 0 at the pole, so the cloth stays attached to
            // it. The free end hangs 22 cm lower.
            const float out = float(k) / kWaves, wave = std::sin(out * 7) * 0.09f * out;
            const Vector3 off(kLong * out, -0.22f * out * out, wave);
            const Vector3 normal = glm::normalize(Vector3(-std::cos(out * 7) * 0.6f, 0.15f, 1)) * face;
            for (const float down : {0.0f, kHigh})
                mesh.Add({tip - way * down + off, normal, {}, Vector4(colour, 1)});
        }
        for (uint32_t i = first; i + 3 < mesh.vertices.size(); i += 2)
            mesh.AddQuad(kSlot, i, i + 1, i + 3, i + 2);
    }
}

}  // namespace

Mesh Standing(Dice& dice, bool isFar) {
    const Person person(dice);
    return Upright(person, dice, isFar);
}

Mesh Marshal(Dice& dice, bool isFar) {
    Person person(dice);
    // The whole person is drawn first and then dressed over; only skin, hair and size remain from
    // the dice.
    person.shirt = person.trousers = {0.80f, 0.16f, 0.015f};
    person.arms = {kHanging, kWaving};
    Mesh mesh = Upright(person, dice, isFar);
    // The body is already scaled, so the hand's place has to be scaled as well, or the pole would
    // miss it. A far marshal has no arms but still gets the flag.
    AddFlag(mesh, (ShoulderOf(1) + kWaving.hand) * person.size, {0.85f, 0.62f, 0.02f});
    return mesh;
}

Mesh InTheStand(Dice& dice, bool isFar) {
    const Person person(dice);
    const float turn = dice.Range(-0.6f, 0.6f);
    Mesh mesh;
    // A flat bust is turned a full radian to the side that the dice chose, and has no back.
    if (isFar) {
        AddFlatBust(mesh, person, false);
        return Sized(mesh, person, kHip - 0.15f, std::copysign(1.0f, turn));  // up the road or down
    }
    Limb(mesh,
         {{kUp * (kHip - 0.2f), {0.21f, 0.17f}},
          {kUp * (kShoulder - 0.03f), {0.25f, 0.14f}},
          {kUp * (kShoulder + 0.09f), Vector2(0.05f)}},
         5, person.shirt);
    AddHead(mesh, person, 3, 5);
    // Only raised hands, those of cheering and waving arms, show above the row in front. The arm
    // is one straight limb without an elbow.
    for (const float side : {-1.0f, 1.0f})
        if (const Vector3& hand = person.arms[side > 0].hand; hand.y > 0)
            Limb(mesh,
                 {{ShoulderOf(side), Vector2(0.06f)},
                  {ShoulderOf(side) + hand * Vector3(side, 1, 1), Vector2(0.04f)}},
                 3, person.skin);
    return Sized(mesh, person, kHip - 0.15f, turn);
}

}  // namespace torvex::generator
