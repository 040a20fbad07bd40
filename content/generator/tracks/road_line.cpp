/*
 * Turns a layout, given as corners or as legs, into a row of road sections with place, width,
 * direction, lean, racing line, water and drop. A trace first gives closely spaced points in plan,
 * with half the width in z, and heights tied to point indexes. LayOut spaces sections along them,
 * Raise gives them height, and Shape derives directions and distances from the finished positions,
 * so the order of the passes matters. They share m_sections and reach neighbours through Number,
 * which wraps on a closed road and clamps on an open one. Course, CoverBy, At and Between then
 * read the result.
 */
#include "generator/tracks/road_line.h"

namespace torvex::generator {
namespace {

// Means over a window, run several times: corners of the drawing turn into easy curves.
template <class Get, class Set>
void Soften(std::vector<Section>& list, float window, int rounds, bool isClosed, Get get, Set set) {
    // The window is in metres and reach is half of it in sections, at least one, so even a tiny
    // window still blends direct neighbours.
    const int n = int(list.size()), reach = std::max(1, int(window / RoadLine::kStep / 2));
    using Value = decltype(get(list[0]));
    std::vector<Value> old(size_t(n), Value(0));
    const auto at = [&](int i) -> const Value& { return old[size_t((i + n) % n)]; };
    for (int round = 0; round < rounds; ++round) {
        // Each round copies the old values first; otherwise the means would mix in sections
        // already softened in the same round.
        for (int i = 0; i < n; ++i) old[size_t(i)] = get(list[size_t(i)]);
        for (int i = 0; i < n; ++i) {
            // On an open road the window shrinks evenly on both sides near the ends, so the first
            // and last sections have a reach of 0 and keep their values.
            const int r = isClosed ? reach : std::min({reach, i, n - 1 - i});
            Value sum = old[size_t(i)];
            for (int k = 1; k <= r; ++k) sum += at(i + k) + at(i - k);
            set(list[size_t(i)], sum * (1.0f / float(2 * r + 1)));
        }
    }
}

// The line field carries the bank for a while and then the racing line; this pair serves to soften
// both.
float GetLine(const Section& s) { return s.line; }
void SetLine(Section& s, float line) { s.line = line; }

// Height of a triangle at a place, seen from above; none beside it.
std::optional<float> HeightAt(const std::array<Vector3, 3>& triangle, const Vector3& p) {
    const Vector3 a = triangle[0], b = triangle[1] - a, c = triangle[2] - a, to = p - a;
    // Solves for p as a + v * b + w * c in plan. The area is signed, and dividing by it cancels
    // the sign, so the triangle's corners may run either way round.
    const float area = b.x * c.z - b.z * c.x;
    const float v = (to.x * c.z - to.z * c.x) / area, w = (b.x * to.z - b.z * to.x) / area;
    if (!(v >= 0 && w >= 0 && v + w <= 1)) return {};  // also without an area
    return a.y + v * b.y + w * c.y;
}

}  // namespace

// Raise overwrites every height, so fords are dipped after it. Shape needs final heights for its
// slopes and distances, and SpanBridges needs the distances that Shape sets.
RoadLine::RoadLine(const Layout& layout) : m_isClosed(layout.isClosed) {
    LayOut(layout.legs.empty() ? Trace(layout.road) : Trace(layout.legs, layout.height));
    Raise(layout.jumps);
    ForEachLeg(layout, [&](const Layout::Leg& leg, int from, int to) {
        if (leg.isFord) DipIntoFord(from, to);
    });
    Shape(layout);
    SpanBridges(layout.bridges);
}

// Walks along the drawing and cuts each corner with an arc.
RoadLine::Path RoadLine::Trace(const std::vector<Layout::Corner>& corners) const {
    const int n = int(corners.size());
    const auto corner = [&](int i) -> const Layout::Corner& { return corners[size_t((i + n) % n)]; };
    std::vector<Vector3> path;
    std::vector<std::pair<size_t, float>> heights;
    // Adds points from a towards b but leaves out b itself, since whatever follows begins there. A
    // second copy would make a gap of no length.
    const auto run = [&](Vector2 a, Vector2 b, float wa, float wb) {
        const int steps = std::max(1, int(glm::distance(a, b)));
        for (int k = 0; k < steps; ++k)
            path.push_back({glm::mix(a, b, float(k) / float(steps)), Lerp(wa, wb, float(k) / float(steps))});
    };

    Vector2 from = corner(0).at;
    float width = corner(0).width / 2;
    if (!m_isClosed) heights.push_back({0, corner(0).height});
    // A closed road begins where its first corner ends, and ends there too.
    for (int i = m_isClosed ? 0 : 1; i < (m_isClosed ? n + 1 : n - 1); ++i) {
        const Layout::Corner& here = corner(i);
        const Vector2 a = corner(i - 1).at, p = here.at, b = corner(i + 1).at;
        const Vector2 in = glm::normalize(p - a), out = glm::normalize(b - p);
        const float turn = std::acos(std::clamp(glm::dot(in, out), -1.0f, 1.0f));
        // 1 for a bend towards +x when heading along +y, otherwise -1. It puts the centre on the
        // inner side and sets which way the arc is swept.
        const float side = in.x * out.y - in.y * out.x < 0 ? 1.0f : -1.0f;
        const float slope = std::max(std::tan(turn / 2), 1e-4f);
        // An arc of a given radius touches both straights radius * tan(turn / 2) before the
        // corner. Half the distance to each neighbour is the limit, so two arcs never overlap: a
        // right angle with radius 30 and a neighbour 40 away is cut at 20, and its radius becomes
        // 20.
        const float cut = std::min({here.radius * slope, glm::distance(a, p) / 2, glm::distance(b, p) / 2});
        const float radius = cut / slope;
        const Vector2 start = p - in * cut, centre = start + Vector2(in.y, -in.x) * (side * radius);
        if (!m_isClosed || i > 0) {
            run(from, start, width, here.width / 2);
            // Set before the arc's points are added, so the index counts ahead to its middle. A
            // right angle with radius 20 is 31.4 long and gets 31 points; the mark lies 15 points
            // in.
            heights.push_back({path.size() + size_t(turn * radius / 2), here.height});
            const int steps = std::max(1, int(turn * radius));
            for (int k = 0; k < steps; ++k) {
                const float angle = turn * float(k) / float(steps) * side;
                const float c = std::cos(angle), s = std::sin(angle);
                const Vector2 arm = start - centre;
                path.push_back(
                    {centre + Vector2(arm.x * c + arm.y * s, arm.y * c - arm.x * s), here.width / 2});
            }
        } else {
            // The first corner's height also holds at the seam. Its arc is drawn last, when i
            // reaches n, and marks the same height again, so both ends of the loop meet level.
            heights.push_back({0, here.height});
        }
        from = p + out * cut;
        width = here.width / 2;
    }
    if (!m_isClosed) {
        const Layout::Corner& last = corners.back();
        run(from, last.at, width, last.width / 2);
        path.push_back({last.at, last.width / 2});
        // One past the last point, which LayOut reads as the full length of the road.
        heights.push_back({path.size(), last.height});
    }
    return {path, heights};
}

// Steers along the legs from the origin, heading for +y in plan; a positive turn, in radians,
// leads towards +x. Legs without a height leave no mark, so the slope runs evenly through them to
// the next mark.
RoadLine::Path RoadLine::Trace(const std::vector<Layout::Leg>& legs, float height) const {
    Path path{{}, {{0, height}}};
    Vector2 at(0);
    float heading = 0;
    for (const Layout::Leg& leg : legs) {
        const float steps = std::ceil(leg.length);
        for (float k = 0; k < steps; ++k) {
            path.points.push_back({at, leg.width / 2});
            // The heading at the middle of the step, not at its start, so that the chords follow
            // the arc evenly and the leg turns by its full angle.
            const float way = heading + leg.turn * (k + 0.5f) / steps;
            at += Vector2(std::sin(way), std::cos(way)) * (leg.length / steps);
        }
        heading += leg.turn;
        // The last leg always leaves a mark. A closed road returns to its starting height whatever
        // the leg says, and an open one without a height stays at that of the last mark.
        const bool isLast = &leg == &legs.back();
        if (isLast && m_isClosed)
            path.heights.push_back({path.points.size(), height});
        else if (leg.height || isLast)
            path.heights.push_back({path.points.size(), leg.height.value_or(path.heights.back().second)});
    }
    return path;
}

// Sets the sections at even distances.
void RoadLine::LayOut(const Path& traced) {
    const auto& [path, heights] = traced;
    std::vector<float> far(path.size(), 0);
    const auto gap = [&](size_t a, size_t b) { return glm::distance(Vector2(path[a]), Vector2(path[b])); };
    for (size_t i = 1; i < path.size(); ++i) far[i] = far[i - 1] + gap(i, i - 1);
    // A closed road also counts the gap from the last point back to the first; the wrapped index
    // below fills it with sections.
    const float whole = far.back() + (m_isClosed ? gap(path.size() - 1, 0) : 0);
    const int count = int(whole / kStep);
    for (size_t i = 0, k = 0; i < size_t(count); ++i) {
        // Dividing the whole length by a whole number of sections leaves no short remainder at the
        // seam. The spacing comes out at kStep or slightly more.
        const float d = whole * float(i) / float(count);
        while (k + 1 < path.size() && far[k + 1] < d) ++k;
        const size_t next = (k + 1) % path.size();
        const Vector3 p =
            torvex::Lerp(path[k], path[next], Clamp01((d - far[k]) / std::max(gap(k, next), 1e-4f)));
        Section section;
        section.at = {p.x, 0, p.y};
        section.half = p.z;
        m_sections.push_back(section);
    }
    for (const auto& [index, height] : heights)
        m_marks.push_back({index < far.size() ? far[index] : whole, height});
}

void RoadLine::Raise(const std::vector<Layout::Jump>& jumps) {
    for (size_t i = 0, k = 0; i < m_sections.size(); ++i) {
        // Shape hasn't measured the sections yet, so their nominal spacing stands in for the
        // distance. Between two marks the height runs straight, and the softening below rounds off
        // the kinks.
        const float d = float(i) * kStep;
        while (k + 2 < m_marks.size() && m_marks[k + 1].distance < d) ++k;
        const Mark &a = m_marks[k], &b = m_marks[k + 1];
        m_sections[i].at.y =
            Lerp(a.height, b.height, Clamp01((d - a.distance) / std::max(b.distance - a.distance, 1.0f)));
    }
    Soften(
        m_sections, 14, 2, m_isClosed, [](const Section& s) { return Vector2(s.at.x, s.at.z); },
        [](Section& s, Vector2 v) { s.at.x = v.x, s.at.z = v.y; });
    Soften(
        m_sections, 56, 3, m_isClosed, [](const Section& s) { return s.at.y; },
        [](Section& s, float v) { s.at.y = v; });
    Soften(
        m_sections, 30, 2, m_isClosed, [](const Section& s) { return s.half; },
        [](Section& s, float v) { s.half = v; });
    // Up to the lip in an easy curve; behind it the road falls away.
    for (const Layout::Jump& jump : jumps)
        for (size_t i = 0; i < m_sections.size(); ++i) {
            // From -1 at the foot of the ramp to 0 at the lip. With a ramp of 20 and a height of
            // 1, a section 10 before the lip has t = -0.5 and rises by 0.25. Jumps come after the
            // softening, which would otherwise flatten the lip.
            const float t = (float(i) * kStep - jump.lip) / jump.ramp;
            if (t > -1 && t <= 0) m_sections[i].at.y += jump.height * (t + 1) * (t + 1);
            constexpr float kFall = 13;  // metres: steeper than any car falls
            const float after = t * jump.ramp / kFall;
            if (t > 0 && after < 1) m_sections[i].at.y += jump.height * (1 - after) * (1 - after);
        }
}

void RoadLine::ForEachLeg(const Layout& layout,
                          const std::function<void(const Layout::Leg&, int, int)>& visit) const {
    // Shares out the sections by length, as softening has changed the road's true length. Legs of
    // 100 and 300 on 200 sections get 0 to 50 and 50 to 200; the end is exclusive. A road drawn by
    // corners has no legs, and nothing is visited.
    float whole = 0, at = 0;
    for (const Layout::Leg& leg : layout.legs) whole += leg.length;
    const auto section = [&] { return int(at / whole * float(m_sections.size())); };
    for (const Layout::Leg& leg : layout.legs) {
        const int from = section();
        at += leg.length;
        visit(leg, from, section());
    }
}

// The middle of the leg is level and lies under water.
void RoadLine::DipIntoFord(int from, int to) {
    constexpr float kDip = 0.6f;  // metres
    // The level is read before the loop lowers the middle section itself. Distances here count
    // sections, not metres.
    const float middle = float(from + to) / 2, half = float(to - from) / 2, level = (*this)[int(middle)].at.y;
    // 25 sections beyond each end is just where the blend towards the level has faded out, so no
    // step is left in the road.
    for (int i = from - 25; i < to + 25; ++i) {
        Section& s = m_sections[size_t(Number(i))];
        const float off = std::fabs(float(i) - middle),
                    dip = kDip * Smoothstep(half * 1.3f, half * 0.1f, off);
        s.at.y = Lerp(s.at.y, level, Smoothstep(half + 25, half * 0.5f, off)) - dip;
        // Where the road is levelled, the depth shrinks by as much as the bed rises, which keeps
        // the surface flat. At the full dip it is kFordDepth.
        s.water = std::max(s.water, dip - kDip + kFordDepth);
    }
}

void RoadLine::Shape(const Layout& layout) {
    const int n = int(m_sections.size());
    const auto near = [&](int i) -> Section& { return m_sections[size_t(Number(i))]; };
    m_length = 0;
    for (int i = 0; i < n; ++i) {
        near(i).distance = m_length;
        // Measured in space, slopes included. On a closed road the last gap leads back to the
        // first section; on an open one the last section is its own neighbour and adds nothing.
        m_length += glm::distance(near(i).at, near(i + 1).at);
        near(i).ahead = glm::normalize(near(i + 1).at - near(i - 1).at);
    }
    for (int i = 0; i < n; ++i) {
        const Vector3 a = near(i - 4).ahead, b = near(i + 4).ahead;
        // Radians turned per metre over eight steps, positive towards +x: a radius of 50 gives
        // about 0.02. It needs the directions on both sides, hence a loop of its own.
        near(i).bend = std::asin(std::clamp(a.z * b.x - a.x * b.z, -1.0f, 1.0f)) / (8 * kStep);
    }
    Soften(
        m_sections, 30, 2, m_isClosed, [](const Section& s) { return s.bend; },
        [](Section& s, float v) { s.bend = v; });
    // A banked bend leans in gradually. The racing line isn't known yet, and lends its place.
    ForEachLeg(layout, [&](const Layout::Leg& leg, int from, int to) {
        for (int i = from; i < to && leg.bank; ++i) near(i).line = std::copysign(*leg.bank, leg.turn);
    });
    Soften(m_sections, 60, 2, m_isClosed, GetLine, SetLine);
    for (Section& s : m_sections) {
        // Camber grows with the bend and is full from a radius of 60 downwards; at 120 it is half.
        // Here line still holds the bank in degrees, so it must be read before the racing line
        // replaces it. The minus sign lowers the inner edge.
        const float lean = -Radians(std::clamp(s.bend * 60, -1.0f, 1.0f) * layout.camber + s.line);
        const Vector3 flat = glm::normalize(Cross(kUp, s.ahead)), high = Cross(s.ahead, flat);
        s.right = flat * std::cos(lean) + high * std::sin(lean);
        s.up = Cross(s.ahead, s.right);
        s.line = std::clamp(s.bend * 90, -1.0f, 1.0f) * (s.half - 1.8f);
    }
    // Before and after a bend the racing line swings wide; the difference of two means does that.
    std::vector<Section> wide = m_sections;
    // The copy is softened far more widely, so it feels a bend earlier. Ahead of one, with a
    // narrow mean of 0 and a wide mean of 2, the line below becomes -1.8, on the outer side; with
    // both at 3 it is 1.8, on the inner.
    Soften(wide, 130, 2, m_isClosed, GetLine, SetLine);
    Soften(m_sections, 36, 2, m_isClosed, GetLine, SetLine);
    for (size_t i = 0; i < m_sections.size(); ++i) {
        Section& s = m_sections[i];
        // Stays 1.4 metres inside both edges, which needs a half width of at least 1.4 for the
        // limits to be in order.
        s.line = std::clamp(s.line * 1.5f - wide[i].line * 0.9f, 1.4f - s.half, s.half - 1.4f);
    }
}

void RoadLine::SpanBridges(const std::vector<Layout::Bridge>& bridges) {
    constexpr float kAbutment = 14;  // metres over which the ground falls away at each end
    for (const Layout::Bridge& bridge : bridges)
        for (Section& s : m_sections) {
            // Distance to the nearer end, negative off the bridge. With a depth of 8, a section 7
            // metres in drops by 4. Bridges shorter than 28 metres don't reach their full depth.
            const float inside = std::min(s.distance - bridge.from, bridge.to - s.distance);
            if (inside > 0) s.drop = bridge.depth * Smoothstep(0, kAbutment, inside);
        }
}

int RoadLine::Number(int section) const {
    const int n = int(m_sections.size());
    // The remainder of a negative number is negative in C++, hence the added n: with 100 sections,
    // -1 becomes 99.
    return m_isClosed ? ((section % n) + n) % n : std::clamp(section, 0, n - 1);
}

// Picks the sections needed to draw a stretch, both ends included. It moves on while the next span
// would still be straight, so bends get many sections and straights few, at most kMost apart.
std::vector<int> RoadLine::Course(int from, int to) const {
    constexpr float kOff = 0.04f;  // metres that a section may lie off the straight between its neighbours
    constexpr int kMost = 10;
    const auto isStraight = [&](int a, int b) {
        for (int i = a + 1; i < b; ++i) {
            const float t = float(i - a) / float(b - a);
            for (const float side : {-1.0f, 1.0f}) {
                // Both edges are tested, not the middle, because a change of width or lean can
                // bend an edge while the middle runs straight.
                const auto edge = [&](int k) { return (*this)[k].Point(side * (*this)[k].half); };
                if (glm::distance(edge(i), torvex::Lerp(edge(a), edge(b), t)) > kOff) return false;
            }
        }
        return true;
    };
    std::vector<int> course{from};
    for (int next = from + 1; next <= to; ++next)
        if (next == to || next - course.back() >= kMost || !isStraight(course.back(), next + 1))
            course.push_back(next);
    return course;
}

// Finds where a triangle stands highest above the road or its water, ignoring what hangs kOverhead
// or more above it. Seven points across the width are tried at each section near enough.
RoadLine::Cover RoadLine::CoverBy(const std::array<Vector3, 3>& triangle) const {
    constexpr float kOverhead = 4;
    const auto flatDistance = [](const Vector3& a, const Vector3& b) {
        return glm::distance(Vector2(a.x, a.z), Vector2(b.x, b.z));
    };
    const Vector3 middle = (triangle[0] + triangle[1] + triangle[2]) / 3.0f;
    float radius = 0;
    for (const Vector3& corner : triangle) radius = std::max(radius, flatDistance(corner, middle));
    Cover cover;
    for (size_t i = 0; i < m_sections.size(); ++i) {
        const Section& s = m_sections[i];
        const float gap = flatDistance(s.at, middle) - radius - s.half;
        for (float aside = -0.9f; aside < 1 && gap < 0; aside += 0.3f) {
            const Vector3 p = s.Point(aside * s.half);
            // Beside the triangle the road's own height is used, which leaves zero before the
            // water is taken off.
            const float high = HeightAt(triangle, p).value_or(p.y) - p.y - s.water;
            if (high > cover.high && high < kOverhead) cover = {s.distance, high};
        }
        // The 1.2 allows for sections more than kStep apart: a gap of 12 steps skips ten sections,
        // besides the loop's own step.
        i += size_t(std::max(gap, 0.0f) / (kStep * 1.2f));  // the road can't come nearer any faster
    }
    return cover;
}

const Section& RoadLine::At(float distance) const {
    // Rounding down rather than towards zero puts a distance just behind the start at section -1,
    // not 0.
    return (*this)[int(std::floor(distance / m_length * float(m_sections.size())))];
}

Section RoadLine::Between(float distance) const {
    const Section& from = At(distance);
    // The index comes from the address, so At must return a reference into m_sections, not a copy.
    const Section& to = (*this)[int(&from - m_sections.data()) + 1];
    // Without a gap there is no direction to blend along, and the first section is used as it is.
    const float gap = glm::distance(from.at, to.at), t = gap > 0 ? (distance - from.distance) / gap : 0;
    // Whatever isn't blended below, such as bend, water and drop, keeps the value of the section
    // behind.
    Section s = from;
    s.at = torvex::Lerp(from.at, to.at, t);
    s.ahead = glm::normalize(torvex::Lerp(from.ahead, to.ahead, t));
    s.right = glm::normalize(torvex::Lerp(from.right, to.right, t));
    s.up = Cross(s.ahead, s.right);
    s.half = Lerp(from.half, to.half, t);
    s.line = Lerp(from.line, to.line, t);
    s.distance = distance;
    return s;
}

}  // namespace torvex::generator
