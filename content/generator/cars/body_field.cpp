/*
 * Evaluates the car's form as one signed value, negative inside and positive outside. Lower body
 * and cabin are each an intersection of bounds joined with SmoothMax; SmoothMin melts the two
 * together, volumes are added or carved, and nose, tail and floor trim the result. One template
 * serves plain floats, Dual numbers that carry the slope along, and callers that want the single
 * bounds.
 */
#include "generator/cars/body_field.h"

namespace torvex::generator {

template <class T>
struct BodyField::Parts {
    T side, top, nose, tail, floor, roof, screen, back, glassSide, body, cabin;
};

namespace {
// Scales a gap measured along one axis to about the distance square to the sloping line: a slope
// of 0.75 gives 1 / 1.25 = 0.8.
float Unit(float slope) { return 1.0f / std::sqrt(1.0f + slope * slope); }
template <class T>
T Square(const T& v) {
    return v * v;
}
}  // namespace

template <class T>
T BodyField::Evaluate(const T& px, const T& y, const T& z, Parts<T>* parts) const {
    const BodyShape& s = m_s;
    // A rounded absolute value keeps the middle of bonnet and roof smooth.
    T x = Root(Square(px) + T(1e-4f));
    T width = s.width(z), shoulder = s.shoulder(z), floor = s.floor(z);
    T across = x / width;
    T round = Root(Square(px) + T(0.0025f)) / width;  // nose and tail have no crease in their middle
    T height = (y - floor) / (shoulder - floor);

    T out = width - s.section(height);
    for (const SideLine& line : s.lines) {
        // The plain value only decides whether to skip; the product below takes the strength as T,
        // so that its fading along z reaches the slope too.
        float strength = line.strength(ValueOf(z));
        if (strength == 0.0f) continue;
        out = out + line.profile(y - line.path(z)) * line.strength(z);
    }
    for (const auto* arch : {&s.front, &s.rear}) {
        T dz = z - T(arch->z), dy = y - T(arch->y);
        float d2 = ValueOf(dz) * ValueOf(dz) + ValueOf(dy) * ValueOf(dy), end = arch->radius + arch->reach;
        // The flare is whole up to the radius and gone at radius + reach. With 0.38 and 0.2, a
        // spot 0.48 from the middle has rim 0.5 and keeps (1 - 0.25) squared, 0.5625 of it. Past
        // the end that square would grow again, hence the cut.
        if (d2 > end * end || arch->flare == 0.0f) continue;
        T rim = (Root(Square(dz) + Square(dy) + T(1e-6f)) - T(arch->radius)) * T(1.0f / arch->reach);
        T fade = ValueOf(rim) <= 0.0f ? T(1.0f) : Square(T(1.0f) - Square(rim));
        // The flare belongs to the upper half of the arch.
        T low = (dy + T(0.22f)) * T(1.0f / 0.30f);
        if (ValueOf(low) <= 0.0f) continue;
        if (ValueOf(low) < 1.0f) fade = fade * Square(low) * (T(3.0f) - low * T(2.0f));
        out = out + fade * T(arch->flare);
    }
    T side = (x - out) * T(Unit(s.width.Slope(ValueOf(z))));

    T hood = s.hood(z);
    T rise = s.crown(across);
    T top = (y - hood - (shoulder - hood) * rise) * T(Unit(s.hood.Slope(ValueOf(z))));
    T nose = (z - s.nose(y) + s.noseSweep(round)) * T(Unit(s.nose.Slope(ValueOf(y))));
    T tail = (s.tail(y) + s.tailSweep(round) - z) * T(Unit(s.tail.Slope(ValueOf(y))));
    T below = floor - y;

    T body = SmoothMax(side, top, s.shoulderBlend(ValueOf(z)));

    T all = body;
    // Without a cabin these stay at 1, so EdgesAt reports every spot as outside it.
    T roof(1.0f), screen(1.0f), back(1.0f), glassSide(1.0f), cabin(1.0f);
    if (s.cabin) {
        T bow = Square(x * T(1.0f / 0.7f));
        float slope = s.screen.Slope(ValueOf(y));
        screen = (z - s.screen(y) + bow * T(s.screenBow)) * T(Unit(slope));
        back = (s.back(y) + bow * T(s.backBow) - z) * T(Unit(s.back.Slope(ValueOf(y))));
        roof = (y - s.roof(z) + bow * T(s.roofCrown)) * T(Unit(s.roof.Slope(ValueOf(z))));
        T rise2 = y - T(s.belt);
        glassSide = (x - s.cabinWidth(z) + rise2 * T(s.lean) + Square(rise2) * T(s.barrel)) * T(Unit(s.lean));
        cabin = SmoothMax(roof, screen, s.headerBlend);
        cabin = SmoothMax(cabin, back, s.backBlend);
        cabin = SmoothMax(cabin, glassSide, s.railBlend);
        // It ends inside the lower body. Leaning on downwards, it would come out through the doors.
        cabin = SmoothMax(cabin, T(s.belt - 0.2f) - y, 0.05f);
        all = SmoothMin(body, cabin, s.baseBlend);
    }
    for (const Volume& v : s.volumes) {
        T ax = (x - T(v.centre.x)) * T(1.0f / v.radius.x), ay = (y - T(v.centre.y)) * T(1.0f / v.radius.y),
          az = (z - T(v.centre.z)) * T(1.0f / v.radius.z);
        T far = Square(ax) + Square(ay) + Square(az);
        if (ValueOf(far) > 9.0f) continue;
        T steep = Root(Square(ax * T(1.0f / v.radius.x)) + Square(ay * T(1.0f / v.radius.y)) +
                       Square(az * T(1.0f / v.radius.z)) + T(1e-6f));
        T length = Root(far + T(1e-6f));
        // About the distance to the egg's skin. For a ball of radius 0.3 and a point 0.45 from its
        // centre, length is 1.5 and steep is 5, which gives 1.5 * 0.5 / 5 = 0.15.
        T egg = length * (length - T(1.0f)) / steep;
        all = v.carve ? SmoothMax(all, T(-egg), v.blend) : SmoothMin(all, egg, v.blend);
    }
    all = SmoothMax(all, nose, s.noseBlend);
    all = SmoothMax(all, tail, s.tailBlend);
    all = SmoothMax(all, below, s.floorBlend);
    // Body and cabin are handed out as they were before volumes and end bounds. The order must
    // match the fields of Parts: all have one type, so a swap would still compile.
    if (parts) *parts = {side, top, nose, tail, below, roof, screen, back, glassSide, body, cabin};
    return all;
}

float BodyField::At(const Vector3& p) const { return Evaluate<float>(p.x, p.y, p.z, nullptr); }

Dual BodyField::Slope(const Vector3& p) const {
    return Evaluate<Dual>({p.x, {1, 0, 0}}, {p.y, {0, 1, 0}}, {p.z, {0, 0, 1}}, nullptr);
}

BodyField::Edges BodyField::EdgesAt(const Vector3& p) const {
    Parts<float> q;
    Evaluate<float>(p.x, p.y, p.z, &q);
    return {q.side, q.top, q.nose, q.tail, q.floor, q.roof, q.screen, q.back, q.glassSide, q.body, q.cabin};
}

}  // namespace torvex::generator
