/*
 * Furnishes the inside of a car to fit whatever body was drawn. The body's field is negative
 * inside and grows towards the skin, so parts are tried at a wished place and moved in or down
 * until the field shows enough room. AddCockpit makes the pieces of one half, from the middle
 * outwards, and AddSteeringWheel adds what exists once: wheel, dials and driver, at the seat's
 * mirrored place. Both read the same "cockpit" description with the same default seat, which keeps
 * driver and seat together. At detail 2 neither adds anything.
 */
#include "generator/cars/cockpit.h"

#include "generator/forms/shapes.h"

namespace torvex::generator {
namespace {

// Three cushions: the base, the back and the headrest, all placed relative to the seat's origin
// and scaled with it.
void AddSeat(Mesh& mesh, const Vector3& at, float scale, int detail) {
    const int steps = detail == 0 ? 4 : 2, sides = detail == 0 ? 8 : 5;
    auto cushion = [&](const Vector3& from, const Vector3& to, float w0, float w1, float thick) {
        std::vector<std::vector<Vector3>> rings;
        // The direction of travel decides where the hollow side points. The base runs from front
        // to rear, so this "up" is the sky; the back runs upwards, so it is the front. Swapping
        // the two ends would turn a cushion over.
        Vector3 way = glm::normalize(to - from), side(1, 0, 0), up = glm::cross(side, way);
        for (int i = 0; i <= steps; ++i) {
            // The first and last ring shrink to 0.72, which rounds the ends off.
            float t = float(i) / float(steps), end = i == 0 || i == steps ? 0.72f : 1.0f,
                  w = Lerp(w0, w1, t) * end;
            std::vector<Vector3> ring;
            for (int k = 0; k < sides; ++k) {
                float a = 2 * kPi * (float(k) + 0.5f) / float(sides);
                // The lift grows with the distance from the middle and forms the raised sides: at
                // a half width of 0.24 the outermost points of eight lie 0.24 m out and rise by 6
                // cm.
                float x = std::cos(a) * w * 1.08f, y = std::sin(a) * thick * end + std::fabs(x) * 0.25f;
                ring.push_back(Lerp(from, to, t) + side * x + up * y);
            }
            rings.push_back(ring);
        }
        Loft(mesh, "seat", rings, true, true);
    };
    cushion(at + Vector3(0, 0.02f, 0.30f) * scale, at + Vector3(0, -0.02f, -0.18f) * scale, 0.24f * scale,
            0.23f * scale, 0.07f * scale);
    cushion(at + Vector3(0, 0.02f, -0.20f) * scale, at + Vector3(0, 0.58f, -0.40f) * scale, 0.23f * scale,
            0.20f * scale, 0.07f * scale);
    cushion(at + Vector3(0, 0.60f, -0.41f) * scale, at + Vector3(0, 0.78f, -0.45f) * scale, 0.11f * scale,
            0.09f * scale, 0.05f * scale);
}

// It keeps clear of the skin and the wheels.
void AddFloor(Mesh& mesh, const Body& body, float height, float rear, float front) {
    const BodyShape& s = body.Field().Shape();
    std::vector<std::vector<Vector3>> rings;
    for (int i = 0; i <= 8; ++i) {
        const float z = Lerp(rear, front, float(i) / 8.0f);
        // Half the floor's width. Within 10 cm of a wheel arch it shrinks to leave 38 cm for the
        // wheel.
        float wide = 0.66f;
        for (const auto* arch : {&s.front, &s.rear})
            if (std::fabs(z - arch->z) < arch->radius + 0.1f) wide = std::min(wide, s.width(arch->z) - 0.38f);
        // At least 4 cm above the underside, then drawn in by 2 cm at a time until it lies 3 cm
        // inside the skin. A section that reaches the middle without finding room is left out.
        Vector3 edge(wide, std::max(height, s.floor(z) + 0.04f), z);
        while (edge.x > 0.0f && body.Field().At(edge) > -0.03f) edge.x -= 0.02f;
        if (edge.x > 0.0f) rings.push_back({{0, edge.y, z}, edge});
    }
    if (rings.size() > 1) Loft(mesh, "seat", rings, false, false);
}

// In helmet and overall, hands on the wheel. Under a low roof he sits deeper.
void AddDriver(Mesh& whole, const Body& body, const Description& car, const Vector3& seat, int detail) {
    constexpr float kHelmet = 0.125f;
    Vector3 head = seat + Vector3(0, 0.72f, -0.22f) * car["cockpit"].Number("scale", 1.0f);
    // Lowered by 2 cm at a time until the helmet's radius and 2 cm more fit under the roof, but no
    // further than about 35 cm above the seat. An open car has no roof to ask, and its field would
    // pull the head down into the body.
    while (!car.Has("open") && head.y > seat.y + 0.35f && body.Field().At(head) > -kHelmet - 0.02f)
        head.y -= 0.02f;
    const int sides = detail == 0 ? 12 : 6;
    Egg(whole, "helmet/driver", head, {kHelmet * 0.95f, kHelmet, kHelmet * 1.1f}, sides * 2 / 3, sides);
    // The visor is a second egg that shows only in front: it reaches 0.042 + 0.106 = 0.148 m
    // forward against the helmet's 0.1375, but 0.111 m sideways against 0.119.
    Egg(whole, "cladding/driver", head + Vector3(0, 0.008f, 0.042f), {0.111f, 0.046f, 0.106f}, sides / 2,
        sides);
    // Hung from the head rather than the seat, so that a lowered head brings chest and shoulders
    // down with it.
    const Vector3 chest = head - Vector3(0, 0.2f, 0);
    Sweep(whole, "cladding/driver",
          {{seat + Vector3(0, 0.05f, -0.06f), {0.16f, 0.11f}},
           {chest, {0.2f, 0.1f}},
           {head - Vector3(0, 0.1f, 0), {0.07f, 0.06f}}},
          {0, 0, 1}, sides / 2 + 1, 0.3f, false);
    // Shoulder, elbow, hand. Only the shoulder follows the chest; the hands are fixed to the seat
    // and must match the place and radius of the ring in AddSteeringWheel.
    for (const float side : {-1.0f, 1.0f})
        Sweep(whole, "cladding/driver",
              {{chest + Vector3(side * 0.18f, -0.02f, 0), Vector2(0.055f)},
               {seat + Vector3(side * 0.22f, 0.3f, 0.1f), Vector2(0.045f)},
               {seat + Vector3(side * 0.17f, 0.42f, 0.41f), Vector2(0.035f)}},
              {0, 1, 0}, sides / 2, 0, false);
}

// Two dials under a hood.
void AddInstruments(Mesh& whole, const Body& body, const Description& cockpit, float x) {
    Vector3 at(x, cockpit.Number("dashHeight", 0.80f) + 0.01f, cockpit.Number("dash", 0.75f) - 0.17f);
    // Tests a point above and ahead of the middle, where a sloping windscreen would cut the hood
    // first. After 30 cm it stops wherever it is.
    for (int k = 0; k < 30 && body.Field().At(at + Vector3(0, 0.05f, 0.05f)) > -0.03f; ++k) at.y -= 0.01f;
    Box(whole, "plastic", at, {0.17f, 0.045f, 0.07f}, 0.03f);
    for (const float side : {-0.07f, 0.07f}) {
        Mesh dial;
        Turn(dial, "chrome", {{0, 0.042f, true}, {0.006f, 0.040f, true}, {0.002f, 0.034f}}, 12);
        Turn(dial, "badge", {{0.002f, 0.034f}, {0.002f, 0}}, 12);
        // Turn spins about x, so a quarter turn makes the dials face the driver. The extra
        // millimetre beyond the hood's 0.07 keeps them in front of its surface.
        whole.Append(dial, Placed(at + Vector3(side, 0, -0.071f), kPi * 0.5f));
    }
}

// The lining of a door: soft in the middle, hard above and below.
void AddDoorTrim(Mesh& half, const Body& body, float rear, float front, float floor) {
    constexpr float kThick = 0.055f, kSoftFrom = 0.4f, kSoftTo = 0.85f;  // metres; shares of the height
    std::vector<std::vector<Vector3>> low, soft, high;
    for (int i = 0; i <= 5; ++i) {
        const float z = Lerp(rear, front, float(i) / 5.0f);
        // Ends 3 cm below the shoulder or the belt, whichever is lower, to stay under the window.
        const float top = std::min(body.Field().Shape().shoulder(z), body.Field().Shape().belt) - 0.03f;
        const auto at = [&](float share) {
            const float y = Lerp(floor, top, share);
            return Vector3(body.SideAt(y, z) - kThick, y, z);
        };
        low.push_back({at(0), at(kSoftFrom)});
        // Set 1.5 cm further into the cabin than its neighbours. With a floor at 0.2 and a top at
        // 0.8, this band runs from 0.44 to 0.71.
        soft.push_back({at(kSoftFrom) - kRight * 0.015f, at(kSoftTo) - kRight * 0.015f});
        // The third point goes back outwards by 4.3 cm and forms a ledge that ends 1.2 cm short of
        // the skin.
        high.push_back({at(kSoftTo), at(1), at(1) + kRight * (kThick - 0.012f)});
    }
    Loft(half, "plastic", low, false, false, Vector4(1), -kRight);
    Loft(half, "seat", soft, false, false, Vector4(1), -kRight);
    Loft(half, "plastic", high, false, false, Vector4(1), kUp - kRight);
}

// Where the fairings behind the heads of an open car were cut off.
void AddHeadrestWalls(Mesh& half, const Body& body) {
    const BodyShape& s = body.Field().Shape();
    constexpr float kInside = 0.008f;
    for (const Volume& v : s.volumes) {
        // 5 cm behind the back of the cabin at the volume's height. Volumes that carve, or whose
        // centre lies ahead of this cut, leave no wall to close.
        const float z = s.back(v.centre.y) - 0.05f;
        if (v.carve || v.centre.z > z) continue;
        std::vector<std::vector<Vector3>> rings;
        for (float y = s.shoulder(z) - 0.05f; y < v.centre.y + v.radius.y + 0.1f; y += 0.03f) {
            const auto edge = [&](float way) {
                // Walks from the volume's middle to one side by 1 cm until it meets the skin or
                // has gone 1.4 radii. Clamping at zero then keeps the wall within this half.
                float x = v.centre.x;
                while (body.Field().At({x, y, z}) < -kInside && std::fabs(x - v.centre.x) < v.radius.x * 1.4f)
                    x += way * 0.01f;
                return Vector3(std::max(x, 0.0f), y, z);
            };
            if (body.Field().At({v.centre.x, y, z}) < -kInside) rings.push_back({edge(-1), edge(1)});
        }
        if (rings.size() > 1) Loft(half, "seat", rings, false, false, Vector4(1), kForward);
    }
}

// Below the rear window, as far as the body reaches.
void AddRearShelf(Mesh& half, const Body& body, float front) {
    const BodyShape& s = body.Field().Shape();
    std::vector<std::vector<Vector3>> rings;
    for (int i = 0; i <= 4; ++i) {
        // Five rows, 18 cm apart, so at most 72 cm deep.
        const float z = front - 0.18f * float(i), y = std::min(s.belt, s.shoulder(z)) - 0.06f;
        float wide = 0.62f;
        while (wide > 0.1f && body.Field().At({wide, y, z}) > -0.04f) wide -= 0.03f;
        // A row needs room in the middle as well as at its edge; where the tail drops away, rows
        // are skipped and the shelf ends sooner.
        if (wide > 0.1f && body.Field().At({0, y, z}) < -0.04f) rings.push_back({{0, y, z}, {wide, y, z}});
    }
    if (rings.size() > 1) Loft(half, "plastic", rings, false, false);
}

}  // namespace

void AddCockpit(Mesh& half, const Body& body, const Description& car, int detail) {
    const Description& c = car["cockpit"];
    if (detail == 2 || !c) return;
    const Vector3 seat = c.Triple("seat", {0.36f, 0.32f, -0.15f});
    const float scale = c.Number("scale", 1.0f);
    AddSeat(half, seat, scale, detail);
    const float gap = c.Number("rearGap", 0.80f);
    const BodyShape& shape = body.Field().Shape();
    if (c.Flag("rear")) {
        Vector3 rear = seat + Vector3(-0.04f, c.Number("rearLift", 0.0f), -gap);
        const float size = scale * c.Number("rearScale", 0.85f);
        rear.y =
            std::max(rear.y, shape.floor(rear.z - 0.25f) + 0.12f);  // over the axle and between the wheels
        // The headrest sits 0.45 of the size behind the seat's origin. If that reaches the rear
        // arch, the seat moves inwards by the wheel's 38 cm and its own half width of 0.27.
        if (rear.z - 0.45f * size < shape.rear.z + shape.rear.radius)
            rear.x = std::min(rear.x, shape.width(shape.rear.z) - 0.38f - 0.27f * size);
        AddSeat(half, rear, size, detail);
    }

    const float z = c.Number("dash", 0.75f), y = c.Number("dashHeight", 0.80f),
                wide = body.SideAt(y, z) - 0.10f;
    const auto isInside = [&](const Vector3& p) { return body.Field().At(p) < -0.03f; };
    std::vector<std::vector<Vector3>> top, face;
    for (int i = 0; i <= 3; ++i) {
        const float x = wide * float(i) / 3.0f;
        std::array<Vector3, 5> p = {{{x, y - 0.34f, z - 0.10f},
                                     {x, y - 0.16f, z - 0.22f},
                                     {x, y - 0.05f, z - 0.23f},
                                     {x, y, z - 0.14f},
                                     {x, y - 0.02f, z + 0.25f}}};
        // Points sink one by one, so the dashboard bends to a low bonnet instead of piercing it.
        for (Vector3& at : p)
            for (int k = 0; k < 30 && !isInside(at); ++k) at.y -= 0.01f;
        // Both surfaces use p[1], after it has sunk, and so meet without a gap.
        face.push_back({p[0], p[1]});
        top.push_back({p[1], p[2], p[3], p[4]});
    }
    Loft(half, "seat", face, false, false, Vector4(1), -kForward);
    Loft(half, "plastic", top, false, false);

    const float floor = c.Number("floor", 0.18f) + 0.02f, rear = seat.z - (c.Flag("rear") ? 1.2f : 0.5f);
    AddFloor(half, body, floor, rear, z - 0.1f);
    Box(half, "plastic", {0.05f, seat.y + 0.02f, seat.z + 0.2f}, {0.07f, 0.12f, 0.55f}, 0.03f);
    if (car.Has("open")) return AddHeadrestWalls(half, body);
    if (detail > 0 || !shape.cabin) return;
    // Without a drawn door these values stay crossed, and the length check below then skips the
    // trim.
    float back = 9, ahead = -9;
    for (const char* door : {"doors", "doors2"})
        if (const Description drawn = car["drawn"][door]) {
            // The drawing is a side view, so its x is the car's z.
            const Outline shape = drawn.Shape("shape");
            back = std::min(back, shape.Low().x), ahead = std::max(ahead, shape.High().x);
        }
    back = std::max(back, shape.rear.z + shape.rear.radius) + 0.04f;
    // The lining stops at whichever comes first: the end of the doors, the dashboard or the front
    // arch.
    ahead = std::min({ahead, z - 0.14f, shape.front.z - shape.front.radius}) - 0.04f;
    if (ahead > back + 0.3f) AddDoorTrim(half, body, back, ahead, floor + 0.03f);
    if (car["windows"].Has("rear"))
        AddRearShelf(half, body, seat.z - (c.Flag("rear") ? gap + 0.42f : 0.5f) * scale);
}

void AddSteeringWheel(Mesh& whole, const Body& body, const Description& car, int detail) {
    const Description& c = car["cockpit"];
    if (detail == 2 || !c) return;
    // AddCockpit keeps the seat at positive x; turning the sign puts the driver on the left.
    const Vector3 seat = c.Triple("seat", {0.36f, 0.32f, -0.15f}) * Vector3(-1, 1, 1);
    Mesh ring;
    std::vector<SweepPoint> path;
    const int parts = detail == 0 ? 16 : 10;
    // The last point repeats the first and closes the ring, since the sweep is an open path.
    for (int i = 0; i <= parts; ++i) {
        const float a = 2 * kPi * float(i) / float(parts);
        path.push_back({{std::cos(a) * 0.175f, std::sin(a) * 0.175f, 0}, {0.014f, 0.014f}});
    }
    Sweep(ring, "seat", path, {0, 0, 1}, detail == 0 ? 6 : 3, 0, false);
    Box(ring, "seat", {0, -0.01f, 0.01f}, {0.15f, 0.018f, 0.01f}, 0.005f);
    whole.Append(ring, Placed(seat + Vector3(0, 0.40f, 0.42f), 0, Radians(-22)));
    if (detail == 0) AddInstruments(whole, body, c, seat.x);
    AddDriver(whole, body, car, seat, detail);
}

}  // namespace torvex::generator
