// A layout that is written as it is driven: "300 m straight on, then 90 degrees left". content/tracks/README.md lists
// the keys of a leg.
#include "generator/tracks/road_line.h"

namespace torvex::generator {
namespace {

constexpr float kRunOut = 90;    // metres of road behind the finish
constexpr float kFordWide = 25;  // metres of water to each side of the road's middle

Layout::Leg ReadLeg(const Description& from, float width) {
    Layout::Leg leg;
    // Right is positive: 90 degrees left become -1.57.
    leg.turn = Radians(from.Number("right", 0) - from.Number("left", 0));
    // A bend is as long as its arc: 90 degrees with a radius of 50 make 78.5 m. Without a radius
    // the length is 0 and the leg is refused below.
    leg.length = leg.turn == 0 ? from.Number("go", 0) : std::fabs(leg.turn) * from.Number("radius", 0);
    if (leg.length < 4)
        from.Refuse("a leg goes straight on, or left or right with a radius, for 4 m or more");
    leg.width = from.Number("width", width);
    if (leg.width < 6) from.Refuse("a road is at least 6 m wide: two cars and a gap");
    if (const Description height = from["height"]) leg.height = height.Number();
    if (const Description bank = from["bank"]) leg.bank = bank.Number();
    leg.isFord = from.Flag("ford");
    return leg;
}

// The least change of all straights, each in proportion to its length, that meets the length and closes a circuit.
void Fit(const Description& from, Layout& layout, float length) {
    // x is the length, y and z are the way on the map. On an open road the last two stay 0, since
    // it may end anywhere.
    const auto effect = [&](float heading) {  // of one metre more: on the length, and on where the road ends
        return layout.isClosed ? Vector3(1, std::sin(heading), std::cos(heading)) : Vector3(1, 0, 0);
    };
    // What the straights still have to add: the whole length at first, and no way at all on the
    // map, because a circuit ends where it began.
    Vector3 missing(length, 0, 0);
    // The small diagonal keeps the matrix invertible when a direction has no straights, as on an
    // open road.
    glm::mat3 weights(1e-3f);
    float heading = 0;
    for (const Layout::Leg& leg : layout.legs) {
        // The chord of a bend points along the heading in its middle.
        const Vector3 way = effect(heading + leg.turn / 2);
        // The straight line from end to end: 70.7 m for the 78.5 m of arc above. The sign of the
        // turn cancels out.
        const float chord = leg.turn == 0 ? leg.length : 2 * leg.length / leg.turn * std::sin(leg.turn / 2);
        missing -= way * Vector3(leg.length, chord, chord);
        // Bends keep their form, so just the straights count as something that can give. Longer
        // ones take more of the change.
        if (leg.turn == 0) weights += glm::outerProduct(way, way) * leg.length;
        heading += leg.turn;
    }
    // The remainder lets 360 degrees pass either way, and 0 too. Without full turns, shifting the
    // straights couldn't make the ends meet smoothly.
    if (layout.isClosed && std::fabs(std::remainder(heading, 2 * kPi)) > 1e-3f)
        from.Refuse("this circuit turns by " + std::to_string(std::lround(Degrees(heading))) +
                    " degrees, expected 360, or 0 for an eight");

    // On an open road with straights of 300 and 700 m that lacks 100 m, the change is 0.1 along x:
    // they become 330 and 770.
    const Vector3 change = glm::inverse(weights) * missing;
    heading = 0;
    for (size_t i = 0; i < layout.legs.size(); heading += layout.legs[i++].turn) {
        if (layout.legs[i].turn != 0) continue;
        const float factor = 1 + Dot(change, effect(heading));
        // Beyond these limits the layout would no longer look as written, so its author has to
        // change it.
        if (factor < 0.4f || factor > 2)
            from.Item(i).Refuse("this straight would have to be " +
                                std::to_string(int(layout.legs[i].length * factor)) + " m long");
        layout.legs[i].length *= factor;
    }
}

// "at" is a share of the leg here. Several in a "row" stand at even distances along it.
void ReadPieces(const Description& from, Layout& layout, const Layout::Stretch& leg, const RoadLine& road) {
    for (const Description& one : from) {
        Layout::Piece piece = ReadPiece(one);
        const int row = int(one.Number("row", 1));
        for (int i = 0; i < row; ++i) {
            // A row of 4 on a leg of 100 m stands at 12.5, 37.5, 62.5 and 87.5; a single one
            // without "at" stands in the middle.
            piece.at = leg.from + (leg.to - leg.from) * one.Number("at", (float(i) + 0.5f) / float(row));
            // Measured from the road at this very place, so a row follows a slope.
            if (const Description above = one["above"])
                piece.height = road.At(piece.at).at.y + above.Number();
            layout.pieces.push_back(piece);
        }
    }
}

void ReadBeside(const Description& from, Layout& layout, const Layout::Leg& leg,
                const Layout::Stretch& along) {
    const float length = along.to - along.from, middle = along.from + length / 2;
    if (const Description land = from["land"])
        layout.land.push_back({along.from, {land.Item(0).Text(), land.Item(1).Text()}});
    if (const Description surface = from["surface"]) layout.surfaces.push_back({along.from, surface.Text()});
    if (const Description depth = from["bridge"]) {
        // Legs with a bridge that follow each other share one, with the depth of the first.
        // Comparing for equality works because the end of a leg and the start of the next come
        // from the same sum.
        const bool goesOn = !layout.bridges.empty() && layout.bridges.back().to == along.from;
        if (!goesOn) layout.bridges.push_back({along.from, 0, depth.Number()});
        layout.bridges.back().to = along.to;
    }
    // A ford is a lake on the middle of the road; its depth has the opposite sign of a lake's
    // "below".
    if (leg.isFord) layout.lakes.push_back({middle, 0, {length * 0.3f, kFordWide}, -RoadLine::kFordDepth});
    if (const Description lake = from["lake"])
        layout.lakes.push_back({middle,
                                lake.Number("aside", 100),
                                {lake.Number("along", 100), lake.Number("across", 100)},
                                lake.Number("below", 3)});
    if (from.Flag("drift")) {
        // A long one in several: computer drivers look to the end of each.
        const int parts = int(std::ceil(std::fabs(leg.turn) / Radians(125)));
        // A bend of 180 degrees gives 2 parts of 90. Each ends 2 m early, so that they don't
        // touch. A straight has no parts and so no drift.
        for (int i = 0; i < parts; ++i)
            layout.drifts.push_back({along.from + length * float(i) / float(parts),
                                     along.from + length * float(i + 1) / float(parts) - 2});
    }
    // 15 m into the leg, and on an open road no sooner than 100 m after the start.
    if (from.Flag("boost"))
        layout.boosts.push_back(std::max(along.from + 15, layout.isClosed ? 0 : layout.start + 100));
    if (from.Flag("crowd")) layout.crowds.push_back(middle);
    if (from.Flag("moment")) layout.moment = along.from;
    if (from.Flag("waits")) layout.waits.push_back(middle);
}

}  // namespace

void ReadCourse(const Description& from, Layout& layout) {
    const Description course = from["course"];
    layout.height = from.Number("height", 0);
    // A leg without a width takes that of the leg before it; the first has 11 m.
    for (const Description& leg : course)
        layout.legs.push_back(ReadLeg(leg, layout.legs.empty() ? 11 : layout.legs.back().width));
    if (!from.Has("length")) from.Refuse("a course needs the length of its race");
    const float length = from["length"].Number();
    layout.finish = layout.start + length;
    // The legs of a circuit make up one lap. An open road also needs what lies before the start
    // and behind the finish: a start at 50 and 1000 m of race make 1140.
    Fit(course, layout, layout.isClosed ? length : layout.finish + kRunOut);

    // The road's form first: climbs make it longer than it is on the map.
    float onMap = 0;
    for (size_t i = 0; i < layout.legs.size(); onMap += layout.legs[i++].length)
        if (const Description height = course.Item(i)["jump"]) {
            const int times = int(course.Item(i).Number("times", 1));
            // The ramp is 20 times as long as the jump is high, but at most 0.4 of the jump's
            // share of the leg.
            const float each = layout.legs[i].length / float(times),
                        ramp = std::min(height.Number() * 20, each * 0.4f);
            // Each share starts with a short run of up to 20 m, then the ramp: a jump of 1 m on a
            // share of 200 m is placed at 40.
            for (int k = 0; k < times; ++k)
                layout.jumps.push_back(
                    {onMap + each * float(k) + ramp + std::min(each * 0.1f, 20.0f), ramp, height.Number()});
        }
    // Needs the fitted legs and the jumps, and what follows needs its distances, so it stands
    // between the two.
    const RoadLine road(layout);
    const float whole = onMap;
    // From metres on the map to metres driven, by the share of the sections passed. The end of the
    // map gives the full length.
    const auto distance = [&](float at) {
        const size_t section = size_t(at / whole * float(road.Sections().size()));
        return section < road.Sections().size() ? road.Sections()[section].distance : road.Length();
    };
    onMap = 0;
    // Starts again from zero with the same sums as above, now that the road can tell its
    // distances.
    for (size_t i = 0; i < layout.legs.size(); onMap += layout.legs[i++].length) {
        const Layout::Stretch along{distance(onMap), distance(onMap + layout.legs[i].length)};
        ReadBeside(course.Item(i), layout, layout.legs[i], along);
        ReadPieces(course.Item(i)["pieces"], layout, along, road);
    }
}

}  // namespace torvex::generator
