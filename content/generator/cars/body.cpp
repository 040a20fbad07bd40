/*
 * Turns a car's description into the mesh of one half of its body. The constructor reads the shape
 * into a distance field, meshes the half from x = 0 outwards and then relabels regions of that
 * skin by a chain of cuts, each triangle's label being an index into m_panels. The cuts build on
 * one another: later ones pick their triangles by the labels that earlier ones left. Half then
 * merges panels, thins the skin towards a budget and lets Build turn the labelled skin into
 * surfaces, shut lines, lips, openings and baked shade. Merging and thinning change the shared
 * skin and panels for good, so the finest level has to be asked for first.
 */
#include "generator/cars/body.h"

#include <unordered_map>

namespace torvex::generator {
namespace {
// The number holds only because the constructor adds the paint as panel 0 and CutArches adds the
// Gone panel right after it. Another AddPanel before that one would shift it.
constexpr uint8_t kGone = 1;            // label of everything that is cut away
constexpr float kCockpitEdge = 0.010f;  // height of the cockpit's edge above the lower body
constexpr float kSeam = 0.007f;         // metres beside a shut line that the paint's shader draws it in

// A rear bumper of sheet metal: one without a bar of its own. It ends below the lamps, and above or below the plate.
std::optional<float> BumperEdge(const Description& car) {
    const Description& drawn = car["body"]["bumper"];
    if (drawn) return drawn.Number();
    for (const Description& rail : car["rails"])
        if (rail.Text("view", "front") == "rear") return std::nullopt;
    if (!car["plate"].Has("rear") || car.Flag("openWheels")) return std::nullopt;
    // Higher than a lamp can hang: without rear lamps the edge comes out at 8.97, and CutTail
    // lowers it to the wheel arch.
    float lamps = 9;
    for (const std::string& name : car["drawn"].Names()) {
        const Description d = car["drawn"][name];
        if (d.Text("view", "side") == "rear" && d.Text("kind", "panel") == "lamp")
            lamps = std::min(lamps, d.Shape("shape").Low().y);
    }
    const float plate = car["plate"]["rear"].Number();
    constexpr float kHalfPlate = 0.08f, kBelowLamps = 0.03f;
    // With the plate at 0.5 and the lowest lamp at 0.7, 0.58 is below 0.67 and the edge runs above
    // the plate at 0.67. With the lamp at 0.6 the plate does not fit below 0.57, so the edge runs
    // under it at 0.42.
    return plate + kHalfPlate < lamps - kBelowLamps ? lamps - kBelowLamps : plate - kHalfPlate;
}

// Whether the drawing says itself what is at the tail's lower edge.
bool HasValance(const Description& car) {
    constexpr float kLow = 0.3f;
    for (const std::string& name : car["drawn"].Names()) {
        const Description d = car["drawn"][name];
        // Lamps do not count. One other rear drawing that reaches below 0.3 is enough to keep
        // CutTail from adding its plastic strip.
        if (d.Text("view", "side") == "rear" && d.Text("kind", "panel") != "lamp" &&
            d.Shape("shape").Low().y < kLow)
            return true;
    }
    return false;
}
}  // namespace

// Holds for a front lamp with exactly one eye, in a nearly round outline that the eye mostly
// fills. An outline of 0.20 by 0.16 has halves of 0.10 and 0.08; 0.08 exceeds 0.07, so it passes
// once the eye's third number is above 0.036.
bool IsBowl(const Description& drawn) {
    if (drawn.Text("kind", "panel") != "lamp" || drawn.Text("view", "side") != "front" ||
        drawn["eyes"].Size() != 1)
        return false;
    const Outline shape = drawn.Shape("shape");
    const Vector2 half = (shape.High() - shape.Low()) * 0.5f;
    const float narrow = std::min(half.x, half.y);
    return narrow > 0.7f * std::max(half.x, half.y) && drawn["eyes"].Item(0).Number(2) > 0.45f * narrow;
}

// A bowl is half as deep as other openings: the default of 0.04 becomes 0.02. CutDrawn sets the
// back plate of the opening at this depth.
float DepthOf(const Description& drawn) {
    return drawn.Number("depth", 0.04f) * (IsBowl(drawn) ? 0.5f : 1.0f);
}

BodyShape ReadBodyShape(const Description& car) {
    BodyShape s;
    const Description& b = car["body"];
    s.hood = b.Drawn("hood", 0.8f);
    s.shoulder = b.Drawn("shoulder", 0.85f);
    s.width = b.Drawn("width", 0.9f);
    s.floor = b.Drawn("floor", 0.15f);
    s.section = b.Drawn("section", 0.0f);
    s.crown = b.Drawn("crown", 0.0f);
    s.nose = b.Drawn("nose", 2.1f);
    s.noseSweep = b.Drawn("noseSweep", 0.0f);
    s.tail = b.Drawn("tail", -2.1f);
    s.tailSweep = b.Drawn("tailSweep", 0.0f);
    s.shoulderBlend = b.Drawn("shoulderBlend", 0.12f);
    // Where the description is silent, the defaults of BodyShape itself stay in force, here and
    // for the other values that name their own field as fallback.
    s.noseBlend = b.Number("noseBlend", s.noseBlend);
    s.tailBlend = b.Number("tailBlend", s.tailBlend);
    s.floorBlend = b.Number("floorBlend", s.floorBlend);
    // Only a roof that is given makes a cabin. The roof line below gets its default either way, so
    // code that needs a cabin must ask this flag and not the line.
    s.cabin = b.Has("roof");
    s.roof = b.Drawn("roof", 1.2f);
    s.screen = b.Drawn("screen", 1.0f);
    s.back = b.Drawn("back", -1.0f);
    s.cabinWidth = b.Drawn("cabinWidth", 0.7f);
    s.screenBow = b.Number("screenBow", s.screenBow);
    s.backBow = b.Number("backBow", s.backBow);
    s.roofCrown = b.Number("roofCrown", s.roofCrown);
    s.lean = b.Number("lean", s.lean);
    s.barrel = b.Number("barrel", s.barrel);
    s.headerBlend = b.Number("headerBlend", s.headerBlend);
    s.backBlend = b.Number("backBlend", s.backBlend);
    s.railBlend = b.Number("railBlend", s.railBlend);
    s.baseBlend = b.Number("baseBlend", s.baseBlend);
    s.belt = b.Number("belt", s.belt);
    // The axles stand half a wheelbase before and behind z = 0, with z pointing forward: 2.6 puts
    // them at 1.3 and -1.3.
    float base = car.Number("wheelbase", 2.6f);
    const Description& wheels = car["wheels"];
    auto arch = [&](const char* key, float z) {
        const Description& w = wheels[key];
        float radius = w.Number("radius", 0.34f);
        // The opening is larger than the wheel by the gap, and lift raises its centre without
        // changing its size. The defaults give a centre at 0.34 and a radius of 0.375.
        return BodyShape::Arch{z, radius + w.Number("lift", 0.0f), radius + w.Number("gap", 0.035f),
                               w.Number("flare", 0.02f), w.Number("reach", 0.2f)};
    };
    s.front = arch("front", base * 0.5f);
    s.rear = arch("rear", -base * 0.5f);
    for (const Description& l : b["lines"])
        s.lines.push_back({l.Drawn("path", 0), l.Drawn("profile", 0).Held(), l.Drawn("strength", 1).Held()});
    for (const Description& v : b["volumes"])
        s.volumes.push_back({v.Triple("at", Vector3(0)), v.Triple("size", Vector3(0.3f)),
                             v.Number("blend", 0.1f), v.Flag("carve")});
    return s;
}

// The index returned is the label that Cut writes on triangles. Labels are bytes and Build counts
// through the panels with one, so their number must stay below 256.
uint8_t Body::AddPanel(const Panel& p) {
    m_panels.push_back(p);
    return uint8_t(m_panels.size() - 1);
}

Body::Body(const Description& car) : m_field(ReadBodyShape(car)), m_open(car.Has("open")) {
    const BodyShape& s = m_field.Shape();
    // The largest height and half width bound the box that is meshed further down. Whatever rises
    // above them by more than the box's margin would be cut off.
    float top = 0.0f, wide = 0.0f;
    for (const auto& p : s.width.Points()) wide = std::max(wide, p.value);
    for (const Line* l : {&s.hood, &s.shoulder, &s.roof})
        for (const auto& p : l->Points()) top = std::max(top, p.value);
    // A carved volume takes material away, so it cannot raise the top.
    for (const Volume& v : s.volumes)
        if (!v.carve) top = std::max(top, v.centre.y + v.radius.y);
    // The search starts from the first point rather than from zero, so both lines need at least
    // one point.
    float front = s.nose.Points()[0].value, rear = s.tail.Points()[0].value;
    for (const auto& p : s.nose.Points()) front = std::max(front, p.value);
    for (const auto& p : s.tail.Points()) rear = std::min(rear, p.value);
    for (const auto& [key, arch] : {std::pair("front", s.front), std::pair("rear", s.rear)}) {
        const Description wheel = car["wheels"][key];
        // The wheel's inner face: a track of 1.5 and a width of 0.25 give 0.625. A missing track
        // gives a negative value, which passes the test against the body's width.
        const float inner = wheel.Number("track", 0) / 2 - wheel.Number("width", 0.25f) / 2;
        // An arch has the body on both its sides; a wheel without one is held by arms.
        constexpr float kArm = 0.8f;
        // Probes the side a little above the wheel's centre, close to the front or rear end of the
        // arch. With a radius of 0.375 that is 0.131 up and 0.356 along.
        const auto isInBody = [&](float way) {
            return SideAt(arch.y + arch.radius * 0.35f, arch.z + way * arch.radius * 0.95f) > 0.3f;
        };
        // Open wheels may stand up to 0.8 beyond the nose or the tail. Other wheels need body on
        // both sides of the arch, and their inner face must not lie outside the widest point.
        const bool isBeyond = car.Flag("openWheels") ? arch.z > front + kArm || arch.z < rear - kArm
                                                     : !isInBody(1) || !isInBody(-1) || inner > wide;
        if (isBeyond)
            (wheel ? wheel : car).Refuse(std::string("the ") + key + " wheels lie outside the body");
    }
    // The box begins at x = 0, so the skin ends in an open edge on the middle plane; Build knows
    // that edge by x <= 0. The margins keep the surface away from the other faces of the box.
    m_skin = MeshHalf(m_field, {0.0f, 0.05f, rear - 0.1f}, {wide + 0.12f, top + 0.1f, front + 0.1f}, 0.026f);
    // This has to be the first panel: the cuts for the underside and the windows look for bare
    // paint as label 0.
    AddPanel({"paint/body"});
    FollowCreases();
    // The order from here matters. The roof cut takes glass and trim along with the paint, so it
    // follows the windows; drawings cut only paint and thus spare the glass; the plate's recess
    // comes last, as it may go through panels of several kinds.
    CutArches(car);
    CutWindows(car);
    CutRoof(car);
    CutDrawn(car);
    CutTail(car);
    // What is cut away must not cost triangles.
    size_t kept = 0;
    // Triangles are moved forward in place. kept never runs ahead of t, so nothing is overwritten
    // before it is read. Positions keep their numbers, and those no longer used simply stay.
    for (size_t t = 0; t < m_skin.Triangles(); ++t) {
        if (m_panels[m_skin.labels[t]].kind == Kind::Gone) continue;
        for (int i = 0; i < 3; ++i) m_skin.corners[kept * 3 + i] = m_skin.corners[t * 3 + i];
        m_skin.labels[kept++] = m_skin.labels[t];
    }
    m_skin.corners.resize(kept * 3);
    m_skin.labels.resize(kept);
    // Nobody looks at the underside for long.
    m_skin.care.assign(m_skin.positions.size(), 0.002f);
    // One triangle outside the underside is enough to give a vertex full care, so the border of
    // the underside counts as much as the visible skin.
    for (size_t i = 0; i < m_skin.corners.size(); ++i)
        if (m_panels[m_skin.labels[i / 3]].slot != "under") m_skin.care[m_skin.corners[i]] = 1.0f;
}

// Marches from a point outside the body and returns where the surface is met, or the end point if
// nothing is met within the length or 200 steps. The two points must differ, since the way is
// divided by its length. A start inside the body is returned unchanged.
Vector3 Body::Hit(const Vector3& from, const Vector3& to) const {
    Vector3 way = to - from;
    float length = glm::length(way), at = 0.0f, before = 0.0f;
    way /= length;
    for (int i = 0; i < 200 && at < length; ++i) {
        float f = m_field.At(from + way * at);
        if (f < 0.0005f) {
            // Where nose and tail sweep back, the field promises more room than there is.
            for (int k = 0; k < 12 && f < 0.0f; ++k) {
                // The surface lies between before, which is outside, and at, which is inside.
                // Twelve halvings shrink a step of 0.05 to about 0.012 millimetres. f stays as it
                // was, so a march that stopped just outside skips this altogether.
                const float middle = (before + at) * 0.5f;
                (m_field.At(from + way * middle) < 0.0f ? at : before) = middle;
            }
            return from + way * at;
        }
        before = at;
        // The step is kept below what the field promises. Its lower limit stops the march from
        // creeping near the skin, its upper one from leaping through thin parts: a room of 0.02
        // gives 0.014, one of 0.1 is held to 0.05.
        at += std::clamp(f * 0.7f, 0.0005f, 0.05f);
    }
    return to;
}

// Gives the body's outline at height y as 49 points, from the middle of the nose or tail round the
// corner to the flank. The rays start on a quarter circle of 2.2 metres and all aim at one point
// on the middle plane, 0.03 beyond the arch.
std::vector<Vector3> Body::Around(bool rear, float y) const {
    const BodyShape::Arch& arch = rear ? m_field.Shape().rear : m_field.Shape().front;
    float way = rear ? -1.0f : 1.0f, from = arch.z + way * (arch.radius + 0.03f);
    std::vector<Vector3> points;
    const int steps = 48;
    for (int i = 0; i <= steps; ++i) {
        float a = kPi * 0.5f * float(i) / steps;
        points.push_back(
            Hit(Vector3(0, y, from) + Vector3(std::sin(a), 0, way * std::cos(a)) * 2.2f, {0, y, from}));
    }
    // The end of the outline has to lie exactly on the middle plane, without rounding errors, to
    // close there.
    points[0].x = 0.0f;
    return points;
}

// Where a tight edge bends within a triangle, light breaks into teeth. So triangles end along its crest and its flanks.
void Body::FollowCreases() {
    // Wider roundings than this are left alone. No panel is added in this step, so that kGone
    // still gets its number afterwards.
    constexpr float kTight = 0.07f;  // metres of rounding
    const BodyShape& s = m_field.Shape();
    using Edges = BodyField::Edges;
    const auto follow = [&](float from, float to, const auto& blendAt, float (*gap)(const Edges&)) {
        // The gap between two faces is zero on the crest, and the shares move the cut half a
        // rounding to each side. A blend of 0.06 gives cuts where the gap is 0.03, 0 and -0.03.
        for (const float share : {-0.5f, 0.0f, 0.5f})
            Cut(
                m_skin, m_field,
                [&](const Vector3& p) { return gap(m_field.EdgesAt(p)) + share * blendAt(p.z); },
                [&](uint8_t, const Vector3& c, const Vector3&) { return blendAt(c.z) < kTight; }, kNoLabel,
                {{-1, 0.4f, from}, {9, 9, to}});
    };
    // The tail's edge is followed only behind the rear axle and the nose's only before the front
    // one; the shoulder runs the whole length, with a rounding that may change along z.
    follow(
        -9, s.rear.z, [&](float) { return s.tailBlend; }, [](const Edges& e) { return e.tail - e.body; });
    follow(
        s.front.z, 9, [&](float) { return s.noseBlend; }, [](const Edges& e) { return e.nose - e.body; });
    follow(
        -9, 9, [&](float z) { return s.shoulderBlend(z); }, [](const Edges& e) { return e.side - e.top; });
}

void Body::CutArches(const Description& car) {
    const BodyShape& s = m_field.Shape();
    AddPanel({"", Kind::Gone});
    uint8_t under = AddPanel({"under"});
    for (const auto* arch : {&s.front, &s.rear}) {
        // Both panels are added before this, so their labels exist on a car with open wheels, too.
        if (car.Flag("openWheels")) break;  // the wheels stand beside the body
        // Only the outer 0.36 of the body is opened for a wheel. At a half width of 0.9 everything
        // inside x = 0.54 stays.
        float inner = s.width(arch->z) - 0.36f;
        Cut(
            m_skin, m_field,
            [=](const Vector3& p) { return std::max(arch->Away(p.z, p.y) - arch->radius, inner - p.x); },
            [=](uint8_t, const Vector3& c, const Vector3&) {
                // A coarse choice of triangles; the function above draws the exact edge. The extra
                // 0.1 lets triangles in that straddle it, which would otherwise stay whole and
                // leave a ragged arch.
                return std::fabs(c.z - arch->z) < arch->radius + 0.1f &&
                       c.y < arch->y + arch->radius + 0.1f && c.x > inner - 0.1f;
            },
            kGone);
    }
    // The underside begins in the middle of the rounding at the sill.
    Cut(
        m_skin, m_field,
        [this](const Vector3& p) {
            auto b = m_field.EdgesAt(p);
            // Negative where the floor's distance exceeds that of side, nose and tail by more than
            // 0.01, which is where the floor forms the surface.
            return std::max({b.side, b.nose, b.tail}) - b.floor + 0.01f;
        },
        [&](uint8_t label, const Vector3& c, const Vector3& n) {
            // Label 0 alone is taken, so that what the arches cut away does not come back as
            // underside.
            return label == 0 && n.y < 0.1f && c.y < s.floor(c.z) + 0.12f;
        },
        under);
}

// Estimates how far p lies beyond the line on the skin where the normal's share along view falls
// to least; negative means it still faces enough. The shortfall is divided by how fast that share
// changes along the skin. With least 0.45, a share of 0.65 and a turn of 2 per metre, the result
// is -0.1. Cuts can thus use it like a distance.
float Body::Beyond(const Vector3& p, const Vector3& view, float least) const {
    constexpr float kStep = 0.01f, kLeastTurn = 0.5f;  // metres; a metre
    const auto normalAt = [&](const Vector3& at) {
        return glm::normalize(m_field.Slope(at).d + Vector3(0, 1e-9f, 0));
    };
    const Vector3 normal = normalAt(p);
    const float facing = glm::dot(normal, view);
    // The direction along the skin that leads towards view. The small addition keeps normalize
    // from a zero vector where the normal points straight along view.
    const Vector3 way = glm::normalize(view - normal * facing + Vector3(1e-6f, 0, 0));
    const float turn = (glm::dot(normalAt(p + way * kStep), view) - facing) / kStep;
    // On flat or hollow skin the turn is near zero or negative. The limit keeps the sign right and
    // the result finite: a share 0.2 above least gives at most 0.4 of depth.
    return (least - facing) / std::max(turn, kLeastTurn);
}

void Body::CutWindows(const Description& car) {
    if (!m_field.Shape().cabin || !car.Has("windows")) return;
    const Description& w = car["windows"];
    const BodyShape& s = m_field.Shape();
    float rail = w.Number("rail", 0.05f), pillar = w.Number("pillar", 0.05f), belt = w.Number("belt", 0.03f),
          round = w.Number("corner", 0.05f);
    Line back = w.Drawn("back", -0.8f);
    // Each window is cut twice, first as trim and then, a little smaller, as glass that may
    // replace only trim. The ring left between the two cuts is the frame, so the order cannot be
    // swapped.
    uint8_t trim = AddPanel({w.Flag("chrome") ? "chrome" : "trim"}), glass = AddPanel({"glass", Kind::Glass}),
            post = AddPanel({"trim"});
    auto sideWindow = [&](float extra) {
        return [=, this](const Vector3& p) {
            auto b = m_field.EdgesAt(p);
            // The window is what lies inside all its limits, with rounded corners where they meet.
            // extra shrinks it on every side: a rail of 0.05 and a frame of 0.014 keep the glass
            // 0.064 below the roof.
            float d = SmoothMax(b.roof + rail + extra, b.screen + pillar + extra, round);
            d = SmoothMax(d, belt + extra - b.body, round * 0.5f);
            d = SmoothMax(d, back(p.y) + extra - p.z, round);
            // Beyond needs several slopes of the field, so it is asked only inside the outline. It
            // ends the window where the normal's x falls to 0.45, before the skin turns towards
            // front, rear or roof.
            return d > 0.0f ? d : SmoothMax(d, Beyond(p, {1, 0, 0}, 0.45f) + extra, 0.01f);
        };
    };
    auto sideways = [&](uint8_t label, const Vector3& c, const Vector3& n) {
        return label != 1 && n.x > 0.1f && c.y > s.belt - 0.25f && c.x > 0.25f;
    };
    Cut(
        m_skin, m_field, sideWindow(0.0f),
        [=](uint8_t l, const Vector3& c, const Vector3& n) { return l == 0 && sideways(l, c, n); }, trim);
    Cut(
        m_skin, m_field, sideWindow(w.Number("frame", 0.014f)),
        [=](uint8_t l, const Vector3& c, const Vector3& n) { return l == trim && sideways(l, c, n); }, glass);
    for (const Description& at : w["posts"]) {
        // A post is given by its z at a height of 1.0, its lean in z per metre of height and half
        // its width. With z -0.1 and lean 0.2 its middle is at -0.06 at a height of 1.2.
        float z = at.Number(0), lean = at.Number(1), half = at.Number(2, 0.025f);
        Cut(
            m_skin, m_field,
            [=](const Vector3& p) { return std::fabs(p.z - z - lean * (p.y - 1.0f)) - half; },
            [=](uint8_t l, const Vector3& c, const Vector3& n) { return l == glass && sideways(l, c, n); },
            post);
    }
    // Wind screen: between the cowl and the front edge of the roof.
    float header = w.Number("header", 0.05f), cowl = w.Number("cowl", 0.03f);
    auto screen = [&](float extra) {
        return [=, this](const Vector3& p) {
            auto b = m_field.EdgesAt(p);
            float d = SmoothMax(b.glassSide + pillar + extra, b.roof + header + extra, round);
            d = SmoothMax(d, cowl + extra - b.body, round);
            // Ends the screen where it hardly looks forward any more. The next limit applies to
            // the glass alone, so round the corners of a bent screen the trim grows wider.
            if (d <= 0.0f) d = SmoothMax(d, Beyond(p, {0, 0, 1}, 0.12f) + extra, 0.01f);
            // Round a strongly bent screen the glass ends before it looks sideways.
            return d > 0.0f || extra == 0.0f ? d : SmoothMax(d, -Beyond(p, {1, 0, 0}, 0.75f), 0.01f);
        };
    };
    auto forward = [&](const Vector3& c, const Vector3& n) {
        return n.z > -0.1f && c.y > s.belt - 0.2f && c.z > s.back(c.y);  // not what stands behind the seats
    };
    Cut(
        m_skin, m_field, screen(0.0f),
        [=](uint8_t l, const Vector3& c, const Vector3& n) { return l == 0 && forward(c, n); }, trim);
    Cut(
        m_skin, m_field, screen(0.02f),
        [=](uint8_t l, const Vector3& c, const Vector3& n) { return l == trim && forward(c, n); }, glass);
    if (w.Has("rear")) {
        const Description& r = w["rear"];
        // A header that is not given becomes -9, which pushes the roof's limit so far off that it
        // has no effect, and from alone sets the upper edge.
        float from = r.Number("from", -0.9f), to = r.Number("to", -1.6f), inset = r.Number("inset", 0.08f),
              below = r.Number("header", -9);  // the roof's edge, where the window is upright
        auto rearGlass = [&](float extra) {
            return [=, this](const Vector3& p) {
                auto b = m_field.EdgesAt(p);
                float d = SmoothMax(b.glassSide + inset + extra, p.z - from + extra, round);
                d = SmoothMax(d, to + extra - p.z, round);
                d = SmoothMax(d, b.roof + below + extra, round);
                d = SmoothMax(d, cowl + extra - b.body, round);
                // A limit below zero lets the glass follow a tail that leans slightly past the
                // upright.
                if (d <= 0.0f) d = SmoothMax(d, Beyond(p, {0, 1, 0}, -0.15f) + extra, 0.01f);
                return d > 0.0f ? d : SmoothMax(d, extra - Beyond(p, {1, 0, 0}, 0.7f), 0.01f);
            };
        };
        auto rearward = [&](const Vector3& c, const Vector3& n) {
            return n.x < 0.9f && n.y > -0.3f && c.z < from + 0.05f && c.y > s.belt - 0.25f;
        };
        Cut(
            m_skin, m_field, rearGlass(0.0f),
            [=](uint8_t l, const Vector3& c, const Vector3& n) { return l == 0 && rearward(c, n); }, trim);
        Cut(
            m_skin, m_field, rearGlass(0.02f),
            [=](uint8_t l, const Vector3& c, const Vector3& n) { return l == trim && rearward(c, n); },
            glass);
    }
}

// An open car keeps the frame of its screen; the rest of the cabin goes.
void Body::CutRoof(const Description& car) {
    if (!car.Has("open")) return;
    float frame = car["open"].Number("frame", 0.055f);
    // On the screen's face its distance is about zero. A frame of 0.055 therefore spares the face
    // and what lies that far behind it, while -0.005 moves the cut in front of the face.
    if (frame == 0.0f) frame = -0.005f;  // without one the screen's own face goes, too
    // Any label is accepted here, so glass and trim above the body vanish along with the paint.
    Cut(
        m_skin, m_field,
        [=, this](const Vector3& p) {
            // Three conditions hold together: above the lower body by kCockpitEdge, behind the
            // screen's frame, and before the cabin's back. The rim left by the first is what
            // IsCockpitEdge looks for later.
            auto b = m_field.EdgesAt(p);
            // Behind the seats a fairing may stand.
            return std::max(
                {kCockpitEdge - b.body, b.screen + frame, m_field.Shape().back(p.y) - 0.04f - p.z});
        },
        [&](uint8_t, const Vector3& c, const Vector3&) { return c.y > m_field.Shape().belt - 0.3f; }, kGone);
}

void Body::CutDrawn(const Description& car) {
    for (const std::string& name : car["drawn"].Names()) {
        const Description d = car["drawn"][name];
        Outline shape = d.Shape("shape");
        std::string view = d.Text("view", "side"), kind = d.Text("kind", "panel");
        // What is drawn on the front or the rear stays in front of or behind the axles.
        float start = view == "front"  ? m_field.Shape().front.z - 0.05f
                      : view == "rear" ? 0.2f - m_field.Shape().rear.z
                                       : -9.0f;
        // from and to count along the direction the drawing looks out to, so at the rear they
        // measure -z. A rear axle at z = -1.3 gives a start of 1.5, which leaves only the skin
        // behind z = -1.5.
        float from = d.Number("from", start), to = d.Number("to", 9.0f), depth = DepthOf(d);
        // The axis points into the body: the projection runs along it, and Build sinks the back
        // plate of an opening the same way.
        Vector3 axis = view == "side"    ? Vector3(-1, 0, 0)
                       : view == "front" ? Vector3(0, 0, -1)
                       : view == "rear"  ? Vector3(0, 0, 1)
                                         : Vector3(0, -1, 0);
        // Build repeats this mapping for the texture coordinates of back plates. Both have to
        // change together, or what is laid on the plate no longer fits the outline.
        auto flat = [=](const Vector3& p) {
            return view == "side" ? Vector2(p.z, p.y) : view == "top" ? Vector2(p.x, p.z) : Vector2(p.x, p.y);
        };
        float facing = d.Number("facing", view == "side" ? 0.35f : 0.12f);
        // Only panels that existed before this drawing may be cut by it. Its own new paint is
        // thereby left out of the choice.
        uint8_t last = uint8_t(m_panels.size());
        auto allowed = [=, this](uint8_t l, const Vector3& c, const Vector3& n) {
            float along = glm::dot(c, -axis);
            // The test on the normal is 0.3 looser than the limit in draw, so triangles across
            // that limit still reach the exact cut. As only paint qualifies, earlier lamps and
            // trim are kept, while an earlier door can still be cut into.
            return l < last && m_panels[l].kind == Kind::Skin && m_panels[l].slot.rfind("paint", 0) == 0 &&
                   -glm::dot(n, axis) > facing - 0.3f && along > from && along < to;
        };
        Reach reach;  // the drawing's own bounds, with room for the triangles on its edge
        int across = view == "side" ? 2 : 0, up = view == "top" ? 2 : 1;
        reach.low[across] = shape.Low().x - 0.05f, reach.high[across] = shape.High().x + 0.05f;
        reach.low[up] = shape.Low().y - 0.05f, reach.high[up] = shape.High().y + 0.05f;
        // A positive inset draws the same outline smaller, which is how frames and strips are
        // nested within one shape.
        auto draw = [=, this](float inset) {
            return [=, this](const Vector3& p) {
                const float d = shape.Distance(flat(p)) + inset;
                return d > 0.0f ? d : std::max(d, Beyond(p, -axis, facing) + inset);
            };
        };
        if (kind == "panel") {
            // A door's shut line ends at its window; above, the frame hides it.
            const float belt = car["windows"].Number("belt", 0.03f);
            const auto below = [=, this, panel = draw(0)](const Vector3& p) {
                const float far = panel(p);
                return far > 0 || view != "side" || !m_field.Shape().cabin
                           ? far
                           : std::max(far, m_field.EdgesAt(p).body - belt);
            };
            // The prefix marks the panel as paint: later drawings may cut it, Build gives it shut
            // lines, and Simplify can join it to the rest of the body.
            Cut(m_skin, m_field, below, allowed, AddPanel({"paint/" + d.Text("panel", name)}), reach);
        } else if (kind == "trim") {
            Cut(m_skin, m_field, draw(0), allowed, AddPanel({d.Text("slot", "trim")}), reach);
        } else {
            // With a frame the full outline first becomes the rim, and the opening is then cut out
            // of the rim. Since the rim is no paint, allowed would refuse it, hence the narrower
            // choice.
            float frame = d.Number("frame", 0.0f);
            Allowed narrowed = allowed;
            if (frame > 0.0f) {
                uint8_t rim = AddPanel({d.Text("frameSlot", "chrome")});
                Cut(m_skin, m_field, draw(0), allowed, rim, reach);
                narrowed = [=](uint8_t l, const Vector3&, const Vector3&) { return l == rim; };
            }
            uint8_t opening =
                AddPanel({kind, kind == "lamp" ? Kind::Lamp : Kind::Recess, depth, axis,
                          d.Text("back", IsBowl(d) ? "chrome" : kind), IsBowl(d) ? "chrome" : "plastic"});
            Cut(m_skin, m_field, draw(frame), narrowed, opening, reach);
            for (const Description& g : d["strips"]) {
                // A light that runs along the outline, on the side that faces a direction.
                float inset = g.Number("inset", 0.014f), width = g.Number("width", 0.010f),
                      angle = Radians(g.Number("towards", 90)), share = g.Number("share", 0.5f);
                Vector2 way(std::cos(angle), std::sin(angle)), middle = (shape.Low() + shape.High()) * 0.5f,
                                                               half = (shape.High() - shape.Low()) * 0.5f;
                // The strip takes the given share of the outline's extent towards the direction.
                // For half a height of 0.1 and a share of 0.25 upwards the border lies 0.05 above
                // the middle, leaving the top quarter.
                float edge = glm::dot(glm::abs(way), half) * (1.0f - 2.0f * share);
                Panel lit = m_panels[opening];
                lit.back = g.Text("slot", "headlight");
                // share1 looks like the opening but has its own label, so the strip can be cut on
                // this side only. Next, what lies inside the inset is lit, and what lies inside
                // inset plus width goes back to the opening.
                uint8_t share1 = AddPanel(m_panels[opening]), strip = AddPanel(lit);
                auto within = [&](uint8_t of) {
                    return [=](uint8_t l, const Vector3&, const Vector3&) { return l == of; };
                };
                Cut(
                    m_skin, m_field, [=](const Vector3& p) { return edge - glm::dot(flat(p) - middle, way); },
                    within(opening), share1, reach);
                Cut(m_skin, m_field, draw(frame + inset), within(share1), strip, reach);
                constexpr float kCrumb = 0.02f;  // half of what is too narrow to be left dark in the middle
                // A narrow shape stays lit right across. With the default inset and width and no
                // frame, its Depth has to exceed 0.044 for a dark middle.
                if (shape.Depth() > frame + inset + width + kCrumb)
                    Cut(m_skin, m_field, draw(frame + inset + width), within(strip), opening, reach);
            }
        }
    }
}

// The bumper's shut line runs round the corners to the wheels. The plate lies in a recess.
void Body::CutTail(const Description& car) {
    const BodyShape& s = m_field.Shape();
    const auto isPaint = [this](uint8_t label) {
        return m_panels[label].kind == Kind::Skin && m_panels[label].slot.rfind("paint", 0) == 0;
    };
    if (const std::optional<float> edge = BumperEdge(car)) {
        // The line must meet the wheel arch to end there. A centre at 0.34 and a radius of 0.375
        // hold it to about 0.659, also when no lamp has set a limit.
        const float high = std::min(*edge, s.rear.y + s.rear.radius * 0.85f);
        // The new panel has the same slot as the body but another label. The change of label alone
        // makes Build draw a shut line here.
        Cut(
            m_skin, m_field, [=](const Vector3& p) { return p.y - high; },
            [=](uint8_t l, const Vector3& c, const Vector3&) { return isPaint(l) && c.z < s.rear.z; },
            AddPanel({"paint/body"}));
    }
    if (!HasValance(car) && BumperEdge(car)) {
        const float y = s.floor(s.rear.z - s.rear.radius - 0.25f) + 0.075f, wide = s.width(s.rear.z) - 0.16f;
        // The lower corners lie at -1, under the ground, so the plastic runs out over the body's
        // lower edge and only its upper corners are seen.
        const Outline shape({{{-wide - 0.1f, -1}, 0},
                             {{wide + 0.1f, -1}, 0},
                             {{wide - 0.06f, y + 0.05f}, 0.05f},
                             {{0.06f - wide, y + 0.05f}, 0.05f}});
        Cut(
            m_skin, m_field,
            [=](const Vector3& p) {
                return shape.Distance({p.x, p.y});
            },
            [=](uint8_t l, const Vector3& c, const Vector3& n) {
                return isPaint(l) && c.z < s.rear.z - s.rear.radius && n.z < -0.1f;
            },
            AddPanel({"plastic"}));
    }
    const Description& plate = car["plate"];
    if (!plate.Has("rear") || plate.Flag("flat")) return;
    for (const Description& rail : car["rails"])
        if (rail.Text("view", "front") == "rear") return;  // it is bolted to the bar
    // Half the size of the recess, with some room round the plate: a width of 0.46 gives 0.265 to
    // each side and about 0.079 up and down.
    const float wide = plate.Number("width", 0.46f) * 0.5f + 0.035f,
                tall = plate.Number("width", 0.46f) * 0.11f + 0.028f, y = plate["rear"].Number();
    const Outline shape({{{-wide, y + tall}, 0.02f},
                         {{wide, y + tall}, 0.02f},
                         {{wide - 0.02f, y - tall}, 0.02f},
                         {{0.02f - wide, y - tall}, 0.02f}});
    Cut(
        m_skin, m_field,
        [=](const Vector3& p) {
            return shape.Distance({p.x, p.y});
        },
        [=, this](uint8_t l, const Vector3& c, const Vector3& n) {
            // Skin of any slot may be cut, so the recess also goes through the bumper's paint or
            // the plastic strip. The normal has to point well backwards.
            return m_panels[l].kind == Kind::Skin && n.z < -0.4f && c.z < s.rear.z &&
                   std::fabs(c.y - y) < tall + 0.05f && c.x < wide + 0.05f;
        },
        AddPanel({"recess", Kind::Recess, kPlateRecess, {0, 0, 1}, "plastic"}));
}

// The rim that CutRoof left carries no mark of its own, so it is found again by its place, within
// 6 millimetres of kCockpitEdge. If the cut moves, this test has to move with it.
bool Body::IsCockpitEdge(const Vector3& p) const {
    auto b = m_field.EdgesAt(p);
    return std::fabs(b.body - kCockpitEdge) < 0.006f && p.y > m_field.Shape().belt - 0.3f && b.screen < 0.0f;
}

// A padded top and a wall down to the floor.
void Body::AddCockpitWall(Mesh& mesh, const Vector3& a, const Vector3& b, const Vector3& fromA,
                          const Vector3& fromB) const {
    auto drop = [&](const Vector3& p, const Vector3& side, float in, float y) {
        // Build passes directions that lead from the rim into the panel, so going against them
        // leads into the cockpit. Only their level part counts, and the limit at zero keeps the
        // wall from crossing the middle plane.
        Vector3 flat = glm::normalize(Vector3(side.x, 0, side.z) + Vector3(1e-6f, 0, 0));
        return Vector3(std::max(p.x - flat.x * in, 0.0f), y, p.z - flat.z * in);
    };
    // Four rows run along the edge: the rim, a crest 4 millimetres higher, the inner edge of the
    // pad, and the foot near the floor but never below 0.2.
    Vector3 p[4][2];
    for (int i = 0; i < 2; ++i) {
        const Vector3 &v = i ? b : a, &side = i ? fromB : fromA;
        p[0][i] = v;
        p[1][i] = drop(v, side, 0.015f, v.y + 0.004f);
        p[2][i] = drop(v, side, 0.05f, v.y - 0.012f);
        p[3][i] = drop(v, side, 0.07f, std::max(m_field.Shape().floor(v.z) + 0.06f, 0.2f));
    }
    for (int k = 0; k < 3; ++k) {
        Vector3 up(0, 1, 0), in = -glm::normalize(Vector3(fromA.x, 0, fromA.z) + Vector3(1e-6f, 0, 0));
        // The pad's normals lean over towards the wall, but the wall starts afresh with its own.
        // Vertices are not shared between rows, which keeps that edge sharp.
        Vector3 n0 = k == 0 ? up : k == 1 ? up : in, n1 = k == 0 ? up : k == 1 ? glm::normalize(up + in) : in;
        uint32_t q = mesh.Add({p[k][0], n0}), r = mesh.Add({p[k][1], n0}),
                 t = mesh.Add({p[k + 1][1], n1, {}, {1, 1, 1, k == 2 ? 0.2f : 1.0f}}),
                 u = mesh.Add({p[k + 1][0], n1, {}, {1, 1, 1, k == 2 ? 0.2f : 1.0f}});
        mesh.AddQuad("seat", q, r, t, u);
    }
}

// The frame of a screen without a roof is seen from behind, too.
void Body::AddInnerSide(Mesh& mesh, const std::string& slot, const std::vector<uint32_t>& faces,
                        const std::vector<Rim>& rims) const {
    constexpr float kThick = 0.012f;
    const auto isAbove = [&](uint32_t v) { return m_skin.positions[v].y > m_field.Shape().belt - 0.02f; };
    std::unordered_map<uint32_t, uint32_t> inner;
    // Each skin vertex gets one inner copy, made on first use, so neighbouring triangles stay
    // joined and shade smoothly.
    const auto onInside = [&](uint32_t v) {
        const auto [it, isNew] = inner.try_emplace(v, 0);
        const Vector3 n = m_skin.normals[v];
        if (isNew) it->second = mesh.Add({m_skin.positions[v] - n * kThick, -n});
        return it->second;
    };
    for (size_t i = 0; i < faces.size(); i += 3) {
        const uint32_t a = faces[i], b = faces[i + 1], c = faces[i + 2];
        if (isAbove(a) && isAbove(b) && isAbove(c))
            mesh.AddTriangle(slot, onInside(a), onInside(c), onInside(b));
    }
    for (const Rim& r : rims) {
        if (!r.open || !isAbove(r.a) || !isAbove(r.b)) continue;
        const Vector3 a = m_skin.positions[r.a], b = m_skin.positions[r.b],
                      thick = -m_skin.normals[r.a] * kThick;
        // Points along the skin away from the panel. The quad closes the gap between the outer and
        // the inner side wherever nothing adjoins.
        const Vector3 out = glm::normalize(glm::cross(b - a, m_skin.normals[r.a]) + Vector3(0, 1e-9f, 0));
        const uint32_t first = mesh.Add({a, out});
        mesh.Add({b, out});
        mesh.Add({b + thick, out});
        mesh.Add({a + thick, out});
        mesh.AddQuad(slot, first, first + 1, first + 2, first + 3);
    }
}

// Panels that are no longer told apart become one, so that their borders can go.
void Body::Simplify(int detail) {
    if (detail == 0) return;
    std::vector<uint8_t> now(m_panels.size());
    std::unordered_map<std::string, uint8_t> first;
    for (size_t i = 0; i < m_panels.size(); ++i) {
        Panel& p = m_panels[i];
        // At the coarsest level an opening becomes plain skin in the colour of its back plate.
        // This precedes the next tests, so a lit back keeps its slot while a chrome one turns into
        // plastic.
        if (detail == 2 && (p.kind == Kind::Lamp || p.kind == Kind::Recess)) p = {p.back, Kind::Skin};
        if (p.kind == Kind::Skin && p.slot.rfind("paint/", 0) == 0) p.slot = "paint/body";
        if (p.kind == Kind::Skin && detail == 2 && p.slot.rfind("paint", 0) != 0 && p.slot != "headlight" &&
            p.slot != "brakelight" && p.slot != "tail")
            p.slot = "plastic";
        // Skins of one slot all take the label of the first of them. Glass and openings that
        // remain keep their own, even where their slots are equal.
        now[i] = p.kind == Kind::Skin ? first.try_emplace(p.slot, uint8_t(i)).first->second : uint8_t(i);
    }
    for (uint8_t& label : m_skin.labels) label = now[label];
}

Mesh Body::Half(size_t triangles, int detail) {
    Simplify(detail);
    // Gaps and the walls of openings come on top of the skin; how many they are shows only afterwards.
    size_t wanted = triangles * (detail == 0 ? 7 : 8) / 10;
    for (int round = 0;; ++round) {
        // The skin is thinned further in every round and never restored, so each round goes on
        // from the last one.
        ThinOut(m_skin, wanted);
        Mesh mesh = Build(detail);
        if (mesh.Triangles() <= triangles || round == 9) return mesh;
        // For a budget of 1000 a finest mesh starts at 700. If that builds to 1200, the request
        // falls by 180 plus 20, to 500. After ten rounds the mesh is returned even if it is still
        // too large.
        wanted = std::min(wanted, m_skin.Triangles()) -
                 std::min(wanted - 50, (mesh.Triangles() - triangles) * 9 / 10 + 20);
    }
}

Mesh Body::Build(int detail) {
    Skin& skin = m_skin;
    bool seams = detail == 0;

    // Neighbours run along their common edge in opposite directions, so looking up the reversed
    // edge finds the triangle on the other side. No entry means that nothing adjoins there.
    std::unordered_map<uint64_t, uint8_t> edges;  // directed edge -> label of its triangle
    auto key = [](uint32_t a, uint32_t b) { return (uint64_t(a) << 32) | b; };
    for (size_t t = 0; t < skin.Triangles(); ++t)
        for (int i = 0; i < 3; ++i)
            edges[key(skin.corners[t * 3 + i], skin.corners[t * 3 + (i + 1) % 3])] = skin.labels[t];

    const auto isPaint = [](const Panel& p) { return p.kind == Kind::Skin && p.slot.rfind("paint", 0) == 0; };
    Mesh mesh;
    // Every panel gets vertices of its own, so that positions, normals and colours can differ on
    // the two sides of a border.
    for (uint8_t label = 0; label < m_panels.size(); ++label) {
        const Panel& panel = m_panels[label];
        std::vector<uint32_t> index(skin.positions.size(), UINT32_MAX);
        std::vector<Rim> rims;
        // Along the skin, from the rim into the panel; from its shut lines only, where it has other rims, too.
        std::unordered_map<uint32_t, Vector3> inward, fromSeam;
        std::unordered_set<uint32_t> besidePaint;
        std::vector<uint32_t> faces;
        for (size_t t = 0; t < skin.Triangles(); ++t) {
            if (skin.labels[t] != label) continue;
            for (int i = 0; i < 3; ++i) {
                uint32_t a = skin.corners[t * 3 + i], b = skin.corners[t * 3 + (i + 1) % 3];
                if (index[a] == UINT32_MAX) index[a] = mesh.Add({skin.positions[a], skin.normals[a]});
                faces.push_back(a);
                auto twin = edges.find(key(b, a));
                // The middle plane is no rim: a lip or wall there would stand inside the car where
                // the halves meet.
                bool middle = skin.positions[a].x <= 0.0f && skin.positions[b].x <= 0.0f;
                // Borders between two lamp panels are passed over as well. An opening and its
                // strips thus form one pocket, with walls round the outside only.
                if (middle || (twin != edges.end() &&
                               (twin->second == label ||
                                (panel.kind == Kind::Lamp && m_panels[twin->second].kind == Kind::Lamp))))
                    continue;
                rims.push_back({a, b, twin == edges.end()});
                // Lies in the skin at right angles to the edge, pointing into the panel. It is not
                // normalised yet, so longer edges weigh more in a vertex's sum.
                Vector3 side =
                    glm::cross(skin.normals[a] + skin.normals[b], skin.positions[b] - skin.positions[a]);
                for (uint32_t v : {a, b}) {
                    inward[v] += side;
                    if (twin != edges.end()) fromSeam[v] += side;
                    if (twin != edges.end() && isPaint(m_panels[twin->second])) besidePaint.insert(v);
                }
            }
        }
        auto emit = [&](const std::string& slot, const std::vector<uint32_t>& map) {
            for (size_t i = 0; i < faces.size(); i += 3)
                mesh.AddTriangle(slot, map[faces[i]], map[faces[i + 1]], map[faces[i + 2]]);
        };
        for (auto* ways : {&inward, &fromSeam})
            for (auto& [v, side] : *ways) {
                // Vertices on the middle plane may only move within it, or a gap would open
                // between the halves.
                if (skin.positions[v].x <= 0.0f) side.x = 0.0f;
                side = glm::length(side) > 1e-9f ? glm::normalize(side) : Vector3(0.0f);
            }
        // A Gone panel falls through to the openings below, but it has no faces left since the
        // constructor and so adds nothing.
        if (panel.kind == Kind::Skin || panel.kind == Kind::Glass) {
            emit(panel.slot, index);
            if (m_open && panel.kind == Kind::Skin && !isPaint(panel))
                AddInnerSide(mesh, panel.slot, faces, rims);
            if (!seams || !isPaint(panel)) continue;
            // A shut line lies flush in the skin: a strip along the rim, which the shader darkens. An edge in the open
            // has a lip instead.
            for (const auto& [v, side] : fromSeam) mesh.vertices[index[v]].position += side * kSeam;
            // Vertices are kept by their skin index, so the quads along one line share them and
            // stay closed at the corners.
            std::unordered_map<uint32_t, uint32_t> seam, lip;
            constexpr float kUnder = 0.0006f, kFaint = 0.45f;  // frames and lamps fit closer than panels
            const auto onSeam = [&](uint32_t v) {
                const auto [it, isNew] = seam.try_emplace(v, 0);
                // It reaches a little under the other panel, whose edge would else let light through.
                const float red = besidePaint.contains(v) ? 0 : kFaint;
                if (isNew)
                    it->second = mesh.Add(
                        {skin.positions[v] - fromSeam[v] * kUnder, skin.normals[v], {}, {red, 0, 0, 1}});
                return it->second;
            };
            // The lip drops 9 millimetres below the skin and faces outwards, which gives an open
            // edge some thickness. Its colour is zero throughout, so the baked shade cannot change
            // it.
            const auto onLip = [&](uint32_t v) {
                const auto [it, isNew] = lip.try_emplace(v, 0);
                const Vector3 side = inward[v], n = skin.normals[v];
                if (isNew)
                    it->second = mesh.Add({skin.positions[v] - n * 0.009f - side * 0.002f,
                                           glm::normalize(-side + n * 0.2f),
                                           {},
                                           {0, 0, 0, 0}});
                return it->second;
            };
            // The rim is taken from b to a, since these quads lie on the far side of the edge and
            // would otherwise face the wrong way. A cut edge of the cockpit gets its wall in place
            // of a lip.
            for (const Rim& r : rims) {
                if (!r.open)
                    mesh.AddQuad(panel.slot, index[r.b], index[r.a], onSeam(r.a), onSeam(r.b));
                else if (m_open && IsCockpitEdge(skin.positions[r.a]) && IsCockpitEdge(skin.positions[r.b]))
                    AddCockpitWall(mesh, skin.positions[r.a], skin.positions[r.b], inward[r.a], inward[r.b]);
                else
                    mesh.AddQuad(panel.slot, index[r.b], index[r.a], onLip(r.a), onLip(r.b));
            }
            continue;
        }
        // Openings: walls from the rim down to a back plate of the same shape.
        if (panel.kind == Kind::Lamp) emit("lampglass", index);
        // Back plate, foot and top of the wall use separate vertices, because they share places
        // but need different normals and shades.
        std::vector<uint32_t> deep(skin.positions.size(), UINT32_MAX),
            wall(skin.positions.size(), UINT32_MAX), lip(skin.positions.size(), UINT32_MAX);
        for (uint32_t v : faces) {
            if (deep[v] != UINT32_MAX) continue;
            const Vector3& p = skin.positions[v];
            Vector2 flat = panel.axis.x != 0.0f   ? Vector2(p.z, p.y)
                           : panel.axis.y != 0.0f ? Vector2(p.x, p.z)
                                                  : Vector2(p.x, p.y);
            deep[v] = mesh.Add({p + panel.axis * panel.depth, skin.normals[v], flat, {1, 1, 1, 0.6f}});
        }
        emit(panel.back, deep);
        for (const Rim& r : rims) {
            for (uint32_t v : {r.a, r.b}) {
                if (lip[v] != UINT32_MAX) continue;
                // The wall's normals point into the opening, and its shade falls from 0.7 at the
                // rim to 0.25 at the foot.
                lip[v] = mesh.Add({skin.positions[v], inward[v], {}, {1, 1, 1, 0.7f}});
                wall[v] =
                    mesh.Add({skin.positions[v] + panel.axis * panel.depth, inward[v], {}, {1, 1, 1, 0.25f}});
            }
            mesh.AddQuad(panel.wall, lip[r.a], lip[r.b], wall[r.b], wall[r.a]);
        }
    }
    // Baked shade: how much room the form leaves in front of each point, and how near the ground is.
    const auto roomAt = [this](const Vector3& p) {
        if (!m_open) return m_field.At(p);
        const auto e = m_field.EdgesAt(p);  // the cabin is air
        return std::max({e.body, e.nose, e.tail});
    };
    // Each vertex is read and written by one range only, and the field is merely read, so the
    // ranges need no lock.
    InParallel(int(mesh.vertices.size()), [&](int first, int last) {
        for (int i = first; i < last; ++i) {
            Vertex& v = mesh.vertices[i];
            float shade = 0.0f, weight = 0.0f;
            for (float reach : {0.05f, 0.12f, 0.25f, 0.5f}) {
                Vector3 p = v.position + v.normal * reach;
                // A ratio of 1 or more means free space at that distance, and near reaches weigh
                // more. At a reach of 0.5 a room of 0.2 gives 0.4, which adds 0.5 times 0.6, or
                // 0.3, to the shade.
                float room = std::min(roomAt(p), std::max(p.y, 0.0f) * 1.2f) / reach, w = 1.0f - reach;
                shade += w * Clamp01(1.0f - room);
                weight += w;
            }
            // Multiplying keeps the darkness already given to walls and back plates. Full shade
            // still leaves 5 percent.
            v.colour.w *= 1.0f - 0.95f * shade / weight;
        }
    });
    return mesh;
}

}  // namespace torvex::generator
