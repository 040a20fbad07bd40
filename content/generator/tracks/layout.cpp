/*
 * Turns the description of a track into a Layout and refuses one that can't be driven.
 * Layout::Read fills the fields from top to bottom, with small readers for corners, rivers,
 * stretches and pieces. The checks that need the shape of the road come last, as RoadLine is built
 * from the layout that has been read. LandAt and SurfaceAt later look up the lists by distance and
 * rely on the order in which Read stored them.
 */
#include "generator/tracks/layout.h"

#include "generator/tracks/road_line.h"

namespace torvex::generator {
namespace {

// [from, to, …], in metres along the road.
Layout::Stretch ReadStretch(const Description& from, const char* what) {
    const Layout::Stretch stretch{from.Number(0), from.Number(1)};
    if (stretch.to <= stretch.from) from.Refuse(std::string("this ") + what + " ends before it starts");
    return stretch;
}

Layout::River ReadRiver(const Description& from) {
    Layout::River river;
    river.width = from.Number("width", river.width);
    for (const Description& p : from["course"]) river.course.push_back({p.Number(0), p.Number(1)});
    if (river.course.size() < 2) from.Refuse("a river needs at least two points");
    return river;
}

void ReadCorners(const Description& from, Layout& layout) {
    for (const Description& p : from["road"]) {
        layout.road.push_back({{p.Number(0), p.Number(1)}, p.Number(2), p.Number(3, 60), p.Number(4, 11)});
        if (layout.road.back().width < 6) p.Refuse("a road is at least 6 m wide: two cars and a gap");
    }
    if (layout.road.size() < 3) from.Refuse("a road needs at least three points");
    // A missing finish becomes 0. On an open road with the usual start of 60 m, Read then refuses
    // it, as 0 isn't beyond 160.
    layout.finish = from.Number("finish", 0);
}

// One part of the road may pass over another on a bridge; at one height they keep apart.
void RefuseCrossings(const Description& from, const RoadLine& road) {
    constexpr float kApart = 4, kHeadroom = 6.5f, kNeighbours = 45;  // metres
    const std::vector<Section>& sections = road.Sections();
    for (size_t i = 0; i < sections.size(); i += 2)
        for (size_t k = i; k < sections.size(); k += 2) {
            const Section &a = sections[i], &b = sections[k];
            const float along = b.distance - a.distance;
            // On a circuit the way back over the start counts too. With a lap of 1000 m, sections
            // at 10 and 980 m are 970 m apart one way but 30 m the other, so they are neighbours
            // and may touch. A section compared with itself is skipped here as well.
            if (along < kNeighbours || (road.IsClosed() && road.Length() - along < kNeighbours)) continue;
            const Vector3 d = b.at - a.at;
            // Distance on the map only, compared as a square. Two halves of 5.5 m need more than
            // 15 m between the middles, so more than 225 here.
            if (d.x * d.x + d.z * d.z > std::pow(a.half + b.half + kApart, 2.0f)) continue;
            // Height isn't enough by itself: the upper of the two must also have a drop. d points
            // from a to b, so b is the upper one when d.y is positive.
            if (std::fabs(d.y) >= kHeadroom && (d.y > 0 ? b : a).drop > 0) continue;
            from.Refuse("the road meets itself at " + std::to_string(int(a.distance)) + " and " +
                        std::to_string(int(b.distance)) + " m, and no bridge leads over it");
        }
}

}  // namespace

Layout::Piece ReadPiece(const Description& from) {
    Layout::Piece piece;
    piece.kind = from.Text("kind", "");
    piece.effect = from.Text("effect", "");
    piece.plays = from.Text("plays", "");
    piece.at = from.Number("at", 0);
    piece.aside = from.Number("aside", 0);
    piece.turn = from.Number("turn", 0);
    piece.size = from.Number("size", 1);
    piece.count = int(from.Number("count", 1));
    piece.spread = from.Number("spread", piece.spread);
    // Stays empty without the key, so that a height of 0 can be told from none.
    if (const Description height = from["height"]) piece.height = height.Number();
    piece.line = from.LineNumber();
    return piece;
}

float Layout::River::DistanceTo(const Vector2& p) const {
    float nearest = 1e9f;
    for (size_t i = 0; i + 1 < course.size(); ++i) {
        const Vector2 a = course[i], along = course[i + 1] - a;
        // Clamped, so that beyond either end the end itself is nearest: from (0, 0) to (10, 0), a
        // point at (15, 0) gives t = 1 and 5 m. The lower limit avoids a division by zero when two
        // points of the course coincide.
        const float t = Clamp01(glm::dot(p - a, along) / std::max(glm::dot(along, along), 1e-4f));
        nearest = std::min(nearest, glm::distance(p, a + along * t));
    }
    return nearest;
}

// The last stretch that begins at or before the distance wins, which needs the rising order that
// Read enforces. Ahead of the first one, the first still holds. The list must not be empty.
const Layout::Land& Layout::LandAt(float distance) const {
    const Land* found = &land[0];
    for (const Land& stretch : land)
        if (stretch.from <= distance) found = &stretch;
    return *found;
}

std::string Layout::SurfaceAt(float distance) const {
    std::string name = "road";
    for (const Surface& surface : surfaces)
        if (surface.from <= distance) name = surface.name;
    return name;
}

Layout Layout::Read(const Description& from, const std::string& name) {
    Layout layout;
    layout.name = name;
    layout.place = from.Text("place", "");
    layout.isClosed = from.Flag("closed");
    layout.camber = from.Number("camber", layout.camber);
    layout.laps = int(from.Number("laps", 1));

    layout.start = from.Number("start", layout.isClosed ? 110 : layout.start);
    layout.dayLight = from["light"].Text("day", "");
    layout.nightLight = from["light"].Text("night", "");
    layout.weather = from["light"].Text("weather", "");
    layout.needsHeadlights = from.Flag("headlights");
    layout.smash = from.Text("smash", "");
    if (const Description moment = from["moment"]) layout.moment = moment.Number();
    layout.opensWithMoment = from.Flag("opening");
    from.Has("course") ? ReadCourse(from, layout) : ReadCorners(from, layout);

    for (const Description& p : from["land"]) {
        if (!layout.land.empty() && p.Number(0) <= layout.land.back().from)
            p.Refuse("this land begins before the one above it");
        layout.land.push_back({p.Number(0), {p.Item(1).Text(), p.Item(2).Text()}});
    }
    if (layout.land.empty()) from.Refuse("a track needs land on both sides");

    for (const Description& p : from["jumps"])
        layout.jumps.push_back({p.Number(0), p.Number(1), p.Number(2)});
    for (const Description& p : from["bridges"]) {
        const Stretch stretch = ReadStretch(p, "bridge");
        layout.bridges.push_back({stretch.from, stretch.to, p.Number(2)});
    }
    for (const Description& p : from["rivers"]) layout.rivers.push_back(ReadRiver(p));
    for (const Description& p : from["surfaces"]) layout.surfaces.push_back({p.Number(0), p.Item(1).Text()});
    for (const Description& p : from["crowds"]) layout.crowds.push_back(p.Number());
    for (const Description& p : from["drifts"]) layout.drifts.push_back(ReadStretch(p, "drift"));
    for (const Description& p : from["boosts"]) layout.boosts.push_back(p.Number());
    for (const Description& p : from["lessons"]) layout.lessons.push_back(p.Number());
    for (const Description& p : from["pieces"]) layout.pieces.push_back(ReadPiece(p));

    if (!layout.isClosed && layout.finish <= layout.start + 100)
        from.Refuse("the finish lies at " + std::to_string(int(layout.finish)) +
                    " m, expected at least 100 m after the start");
    const RoadLine road(layout);
    RefuseCrossings(from[layout.legs.empty() ? "road" : "course"], road);
    if (!layout.isClosed && layout.finish + 40 > road.Length())
        from.Refuse("the road ends at " + std::to_string(int(road.Length())) +
                    " m, expected 40 m after the finish");
    // The usual start of 110 m asks for a lap of at least 840 m, as 110 + 30 is a sixth of that.
    if (layout.isClosed && layout.start + 30 > road.Length() / 6)
        from.Refuse("the finish line of a circuit lies in the first sixth of its lap");
    return layout;
}

}  // namespace torvex::generator
