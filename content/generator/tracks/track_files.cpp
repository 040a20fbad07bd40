#include "generator/tracks/track_files.h"

#include "generator/node_text.h"
#include "generator/tracks/ground.h"
#include "generator/tracks/inspection.h"
#include "generator/tracks/look.h"
#include "generator/tracks/map.h"
#include "generator/tracks/props.h"

namespace torvex::generator {
namespace {

constexpr float kPointEvery = 12;  // metres between control points of the course
constexpr int kCars = 9;  // beside the player

std::string Number(int number) { return std::to_string(number); }

Vector3 Turn(const Section& s) { return ToEuler(LookRotation(s.ahead, s.up)); }

// A stretch of road that turns one way.
struct Bend {
    float from, to;      // metres
    float tightest = 0;  // 1 / radius, positive to the right
};

// Sharp ones slow every car. Easy ones, which nobody but the fastest notices, keep clear of them.
std::vector<Bend> FindBends(const RoadLine& road, bool isEasy) {
    constexpr float kSharp = 1 / 160.0f, kEasy = 1 / 450.0f;
    constexpr float kApart = 24;  // metres
    const auto isNearSharp = [&](const Section& s) {
        for (float off = -kApart; off <= kApart; off += RoadLine::kStep)
            if (std::fabs(road.At(s.distance + off).bend) >= kSharp) return true;
        return false;
    };
    std::vector<Bend> bends;
    bool isBending = false;
    for (const Section& s : road.Sections()) {
        const bool goesOn = isBending && s.bend * bends.back().tightest > 0;
        if (std::fabs(s.bend) < (isEasy ? kEasy : kSharp) || (isEasy && isNearSharp(s))) {
            isBending = false;
            continue;
        }
        if (!goesOn) bends.push_back({s.distance, s.distance, s.bend});
        isBending = true;
        Bend& bend = bends.back();
        bend.to = s.distance;
        if (std::fabs(s.bend) > std::fabs(bend.tightest)) bend.tightest = s.bend;
    }
    std::erase_if(bends, [](const Bend& bend) { return bend.to - bend.from < 12; });
    return bends;
}

// Miles per hour at which a car holds the middle of a bend.
float SpeedIn(const Bend& bend) { return 9.3f / std::sqrt(std::fabs(bend.tightest)); }

class TrackWriter {
public:
    TrackWriter(Output& output, const Place& place, const Layout& layout)
        : m_output(output), m_place(place), m_layout(layout), m_road(layout), m_land(place, layout, m_road) {
        m_top.name = layout.name;
    }

    void Write() {
        WriteCourse();
        WriteStart();
        WriteFinish();
        WriteZones();
        WriteVolumes();
        WriteRacingLine();
        Scenery scenery;
        Scatter(scenery, m_place, m_layout, m_road, m_land);
        Dress(scenery, m_place, m_layout, m_road, m_land);
        const Room room = ClearTheWay(scenery, m_layout, m_road, m_land);
        InspectScenery(scenery, m_place, m_layout, m_road, m_land);
        WriteGround(room);
        PlaceProps(m_top, m_place, m_layout, m_road, room);
        if (!m_layout.smash.empty()) PlaceObstacles(m_top, m_layout, m_road);
        WriteLook(m_output, m_top, m_place, m_layout, m_road, m_land, scenery);
        WriteMap(m_output, m_layout, m_road);
        if (m_layout.moment) m_top.Add({"Moment"}).position = m_road.At(*m_layout.moment).at;
        if (m_layout.opensWithMoment) WriteOpening();
        if (m_layout.isClosed) m_top.Add({"CircuitStart"}).like = "CircuitStart";
        std::string data =
            "TrackData: {m_spline: Course, m_finishLine: FinishLine, m_finishLineCollider: FinishLine, "
            "m_raceStartData: Start, m_trackDriftZones: Zones, m_trackBrakingZones: Zones, "
            "m_trackThrottleZones: Zones, m_trackSpeedLimitZones: Zones, m_trackBoostVolumes: [" +
            m_boosts + "], m_trackCheckpointVolumes: [" + m_checkpoints +
            "], m_applyCarSpecificSpeedLimit: true, m_defaultLapCount: " + Number(m_layout.laps) +
            ", m_racingLine: RacingLine, m_raceFurniture: [Furniture/Race], m_dayFurniture: [Furniture/Day], "
            "m_nightFurniture: [Furniture/Night], m_startLineFurniture: [Furniture/Start], "
            "m_finishLineFurniture: [Furniture/Finish]" +
            (m_layout.opensWithMoment ? ", m_establishingShot: Opening" : "") +
            (m_layout.isClosed ? ", m_startCam: CircuitStart/StartCam" : "") +
            (m_layout.smash.empty()
                 ? ""
                 : ", m_raceSmashObstacleSpawner: Smash, m_smashFurniture: [Furniture/Smash]") +
            (m_place.hasHalloween ? ", m_halloweenTrackDressing: Furniture/Halloween" : "") +
            (m_layout.needsHeadlights ? ", m_carHeadlightsOn: true}" : "}");
        m_top.components.push_back(std::move(data));
        m_output.Write("templates/" + m_layout.name + ".yaml", m_top.ToYaml());
    }

private:
    // The course has its control points at even distances, so that a fraction of the way is a fraction of its points.
    std::string TF(float distance) const {
        const float tf = Clamp01(distance / m_road.Length());
        return std::to_string(tf);
    }

    // Where the lines of computer drivers may lie. They steer for a point ahead and so cut every bend: their lines keep
    // away from its inside, and from its outside where a drift carries them there.
    Vector2 Bounds(const Section& s) const {
        constexpr float kCut = 110, kDriftRoom = 2;  // metres times the radius; metres
        float right = 0, left = 0, drift = 0;
        for (float ahead = -10; ahead <= 25; ahead += 5) {
            const float bend = m_road.At(s.distance + ahead).bend;
            right = std::max(right, bend), left = std::max(left, -bend);
        }
        for (const Layout::Stretch& zone : m_layout.drifts)
            if (s.distance > zone.from - 20 && s.distance < zone.to + 50) drift = kDriftRoom;
        const float room = s.half - 1.4f;  // a car's half width from the edge
        Vector2 bounds(-room + std::max(left * kCut, drift), room - std::max(right * kCut, drift));
        if (bounds.y < bounds.x + 1) bounds = Vector2((bounds.x + bounds.y) / 2) + Vector2(-0.5f, 0.5f);
        return glm::clamp(bounds, -room, room);
    }

    void WriteCourse() {
        const int segments = int(std::round(m_road.Length() / kPointEvery));
        std::string points;
        for (int i = 0; i < segments + (m_road.IsClosed() ? 0 : 1); ++i) {
            const Section s = m_road.Between(m_road.Length() * float(i) / float(segments));
            points += (i ? ",\n    " : "") + std::string("{position: ") + ToText(s.at) +
                      ", up: " + ToText(s.up) + ", values: [" + ToText(Vector3(kReset, kMostRunOff, s.half * 2)) +
                      ", " + ToText(Vector3(kMostRunOff, kReset, 0)) + ", " + ToText(Vector3(Bounds(s), 0)) +
                      "]}";
        }
        m_top.Add({"Course"}).components = {
            "SplinePath:\n  m_spline: {m_isClosed: " + std::string(m_road.IsClosed() ? "true" : "false") +
            ", m_points: [\n    " + points + "]}"};
    }

    // Two columns, the front car at the start; everybody has half a length of clear road ahead.
    void WriteStart() {
        NodeText& grid = m_top.Add({"Start"});
        std::string places;
        for (int i = 0; i < kCars; ++i) {
            const Section s = m_road.Between(m_layout.start - float(i) * 6);
            NodeText& place = grid.Add({"Place" + Number(i + 1)});
            place.position = s.Point(i % 2 ? 2.4f : -2.4f, 0.05f);
            place.rotation = Turn(s);
            place.components = {"RaceStartPosition"};
            places += (i ? ", " : "") + place.name;
        }
        // Behind the grid's places come those of rivals who join on the way, so late that the player passes them first.
        constexpr float kNear = 100;     // metres that the player still has to go to them
        constexpr float kBeside = 1.8f;  // metres from the road's edge
        for (size_t i = 0; i < m_layout.waits.size(); ++i) {
            const Section s = m_road.Between(m_layout.waits[i]);
            NodeText& place = grid.Add({"Place" + Number(kCars + int(i) + 1)});
            place.position = s.Point(s.half + kBeside, 0.05f);
            place.rotation = Turn(s);
            place.components = {"RaceStartPosition: {m_activate_on_player_distance_on_spline: " +
                                ToText(s.distance - kNear) + "}"};
            places += ", " + place.name;
        }
        grid.components = {"RaceStartData: {m_positions: [" + places + "]}"};
    }

    // The race's first shot, along the road at the track's moment.
    void WriteOpening() {
        const Section& s = m_road.At(*m_layout.moment);
        NodeText& shot = m_top.Add({"Opening"});
        shot.position = s.at;
        shot.rotation = Turn(s);
        shot.isActive = false;
        shot.components = {"Animator: {m_controller: RaceShotOpening}"};
        shot.Add({"Camera"}).components = {"VirtualCamera: {m_priority: 10, m_follow: .., m_lookAt: ..}"};
    }

    // A trigger across the road and everything beside it.
    NodeText Gate(const std::string& name, float at, float deep) const {
        const Section s = m_road.Between(at);
        NodeText gate{name};
        gate.position = s.at;
        gate.rotation = Turn(s);
        const float left = s.half + OwnLand(m_land, s, 0), right = s.half + OwnLand(m_land, s, 1);
        gate.components = {
            "BoxCollider: {m_isTrigger: true, m_centre: " + ToText(Vector3((right - left) / 2, 2.5f, 0)) +
            ", m_size: " + ToText(Vector3(left + right, 6, deep)) + "}"};
        return gate;
    }

    void WriteFinish() {
        const float at = m_layout.isClosed ? m_layout.start + 30 : m_layout.finish;
        NodeText gate = Gate("FinishLine", at, 4);
        gate.layer = "FinishLine";
        gate.tag = "Finish";
        // Chequers on the road, three rows of half a metre.
        const Section s = m_road.Between(at);
        const int columns = int(s.half * 4);
        const float wide = s.half * 2 / float(columns);
        Mesh mesh;
        for (int i = 0; i < columns; ++i)
            for (int j = 0; j < 3; ++j) {
                const float x = float(i) * wide - s.half, z = float(j) * 0.5f;
                const uint32_t first = uint32_t(mesh.vertices.size());
                for (const Vector2 q :
                     {Vector2(0, 0), Vector2(wide, 0), Vector2(wide, 0.5f), Vector2(0, 0.5f)})
                    mesh.Add({{x + q.x, 0.012f, z + q.y},
                              kUp,
                              {x + q.x, z + q.y},
                              Vector4(Vector3((i + j) % 2 ? 0.7f : 0.02f), 1)});
                mesh.AddQuad("plain", first, first + 1, first + 2, first + 3);
            }
        const std::string name = m_layout.name + "_FinishLine";
        m_output.WriteMesh(name, mesh.ToMeshData());
        gate.components.push_back("MeshRenderer: {m_mesh: " + name + ", m_castsShadows: false}");
        m_top.Add(gate);
    }

    bool IsDrift(float at) const {
        return std::any_of(m_layout.drifts.begin(), m_layout.drifts.end(), [&](const Layout::Stretch& drift) {
            return at > drift.from && at < drift.to + 3;
        });
    }

    // Where cars are to be no faster than that, in miles per hour.
    struct Brake {
        float at, speed;
    };

    // A car brakes for one place at a time. It must get past each slowly enough for the next one.
    static void BrakeInTime(std::vector<Brake>& brakes) {
        constexpr float kSlowing = 90;  // squares of miles per hour that a car loses in a metre
        std::ranges::sort(brakes, {}, &Brake::at);
        for (size_t i = brakes.size(); i-- > 1;) {
            const Brake& next = brakes[i];
            float& speed = brakes[i - 1].speed;
            speed = std::min(
                speed, std::sqrt(next.speed * next.speed + kSlowing * (next.at - brakes[i - 1].at)));
        }
    }

    void WriteZones() {
        constexpr float kFastest = 210;
        constexpr float kHairpin = 1 / 40.0f;
        std::string braking, limits, drifts, throttles;
        std::vector<Brake> brakes;
        const auto add = [](std::string& list, const std::string& zone) { list += "\n    - {" + zone + "}"; };
        std::vector<Bend> bends = FindBends(m_road, false);
        const std::vector<Bend> easy = FindBends(m_road, true);
        bends.insert(bends.end(), easy.begin(), easy.end());
        for (const Bend& bend : bends) {
            const float pace = m_place.roads.at(m_layout.SurfaceAt((bend.from + bend.to) / 2)).pace;
            const float speed = SpeedIn(bend) * pace, length = bend.to - bend.from;
            if (speed > kFastest) continue;
            // The exit lies inside the bend: only there the road 30 m back shows where its inside is.
            const float exit = bend.from + std::min(25.0f, length / 2);
            brakes.push_back({exit, speed});
            const bool isHairpin = std::fabs(bend.tightest) > kHairpin;
            // A sliding car is pushed on, whatever the throttle; the strongest ones would run wide.
            for (float at = exit + 20; at < bend.to; at += 20)
                if (const float held = speed * (!IsDrift(at) ? 1.22f : isHairpin ? 0.97f : 1.05f); held < kFastest)
                    brakes.push_back({at, held});
            // Hold the speed through the first two thirds, then let the car pull out of the bend.
            add(limits, "m_startTF: " + TF(exit) + ", m_centerTF: " + TF(bend.from + 0.65f * length) +
                            ", m_endTF: " + TF(bend.to) + ", m_startSpeedLimit: " + ToText(speed * 1.05f) +
                            ", m_centerSpeedLimit: " + ToText(speed * 1.05f) +
                            ", m_exitSpeedLimit: " + ToText(speed * 1.4f));
        }
        // In hairpins a strong car spins its wheels and runs wide, most of all on the outside.
        for (const Bend& bend : bends) {
            if (std::fabs(bend.tightest) < kHairpin) continue;
            const char* outside = bend.tightest > 0 ? "m_leftThrottle" : "m_rightThrottle";
            const std::string half = ToText(m_road.At(bend.from).half);
            add(throttles, "m_startTF: " + TF(bend.from) + ", m_centerTF: " + TF((bend.from + bend.to) / 2) +
                               ", m_endTF: " + TF(bend.to) + ", m_centerThrottle: 0.75, m_leftWidth: " + half +
                               ", m_rightWidth: " + half + ", " + outside + ": 0.7");
        }
        BrakeInTime(brakes);
        for (const auto& [at, speed] : brakes) {
            const std::string half = ToText(m_road.At(at).half);
            add(braking, "m_exitSplineTF: " + TF(at) + ", m_exitInnerSpeed: " + Number(int(speed * 1.1f)) +
                             ", m_exitCentreSpeed: " + Number(int(speed)) + ", m_exitInsideWidth: " + half +
                             ", m_exitOutsideWidth: " + half);
        }
        for (const Layout::Stretch& drift : m_layout.drifts)
            add(drifts, "m_startTF: " + TF(drift.from) + ", m_indentTF: " + TF(drift.from + 12) +
                            ", m_minEntrySpeed: 45, m_maxEntrySpeed: 90, m_endTF: " + TF(drift.to));
        const auto part = [](const std::string& name, const std::string& zones) {
            return name + ":\n  m_zones:" + (zones.empty() ? " []" : zones);
        };
        m_top.Add({"Zones"}).components = {part("TrackBrakingZones", braking),
                                           part("TrackSpeedLimitZones", limits),
                                           part("TrackDriftZones", drifts),
                                           part("TrackThrottleZones", throttles)};
    }

    // A boost gains most on the way out of a slow bend, with a free road ahead. The drawing says about where.
    float BestBoostNear(float wished) const {
        constexpr float kNear = 350, kEnough = 250;  // metres
        const std::vector<Bend> bends = FindBends(m_road, false);
        const float from = m_layout.start + 100, to = m_layout.isClosed ? m_road.Length() : m_layout.finish;
        float best = wished, most = 0;
        for (size_t i = 0; i < bends.size(); ++i) {
            const float free = (i + 1 < bends.size() ? bends[i + 1].from : to) - bends[i].to;
            const float gain = std::min(free, kEnough) / std::pow(SpeedIn(bends[i]), 2.0f);
            if (bends[i].to < from || std::fabs(bends[i].to - wished) > kNear || gain <= most) continue;
            most = gain;
            best = bends[i].to;
        }
        return best;
    }

    void WriteVolumes() {
        const auto add = [&](std::string& list, const std::string& name, float at, float deep,
                             const char* part) {
            NodeText volume = Gate(name, at, deep);
            volume.layer = "RaceVolume";
            volume.components.push_back(part);
            m_top.Add(volume);
            list += (list.empty() ? "" : ", ") + name;
        };
        std::vector<float> boosts;
        for (const float wished : m_layout.boosts)
            boosts.push_back(m_layout.lessons.empty() ? BestBoostNear(wished) : wished);
        std::ranges::sort(boosts);
        boosts.erase(std::unique(boosts.begin(), boosts.end()), boosts.end());
        for (size_t i = 0; i < boosts.size(); ++i)
            add(m_boosts, "Boost" + Number(int(i) + 1), boosts[i], 6, "RaceBoostVolume");
        for (size_t i = 0; i < m_layout.lessons.size(); ++i) {
            NodeText volume = Gate("Lesson" + Number(int(i) + 1), m_layout.lessons[i], 6);
            volume.layer = "RaceVolume";
            volume.tag = "FTUETrigger";
            m_top.Add(volume);
        }
        constexpr int kCheckpoints = 4;
        const float from = m_layout.isClosed ? m_layout.start + 30 : m_layout.start;
        const float to = m_layout.isClosed ? from + m_road.Length() : m_layout.finish;
        for (int i = 1; i < kCheckpoints; ++i)
            add(m_checkpoints, "Checkpoint" + Number(i),
                std::fmod(Lerp(from, to, float(i) / kCheckpoints), m_road.Length()), 6,
                "RaceCheckpointVolume");
    }

    // Squares on the road for the shader's arrows: green where the foot stays down, amber with a bar behind them in bends
    // that need the brake, orange with two in drifts.
    void WriteRacingLine() {
        constexpr float kEvery = 7, kWide = 0.5f, kLong = 0.95f, kBarLong = 0.26f, kBarEvery = 0.5f;
        Mesh mesh;
        // `from` and `to` are metres ahead; `shape` is where on the arrow its rear left and front right corners lie.
        const auto add = [&](float at, float from, float to, const std::array<Vector2, 2>& shape,
                             const Vector3& colour) {
            const uint32_t first = uint32_t(mesh.vertices.size());
            for (const auto& [x, y] : {std::pair(0, 0), std::pair(0, 1), std::pair(1, 1), std::pair(1, 0)}) {
                const Section s = m_road.Between(at + (y ? to : from));
                mesh.Add({s.Point(s.line + (x ? kWide : -kWide), s.water + 0.05f), s.up,
                          Vector2(shape[size_t(x)].x, shape[size_t(y)].y),
                          Vector4(colour, 1)});
            }
            mesh.AddQuad("racing_line", first, first + 1, first + 2, first + 3);
        };
        const float end = m_layout.isClosed ? m_road.Length() - 2 : m_layout.finish - 10;
        for (float at = m_layout.isClosed ? 2 : m_layout.start + 25; at < end; at += kEvery) {
            const bool isDrift = IsDrift(at) || IsDrift(at + 20),
                       isBraking = std::fabs(m_road.At(at + 20).bend) > 1 / 90.0f;
            const Vector3 colour = isDrift     ? Vector3(0.95f, 0.2f, 0.03f)
                                   : isBraking ? Vector3(0.9f, 0.55f, 0.03f)
                                               : Vector3(0.42f, 0.68f, 0.1f);
            add(at, -kLong, kLong, {Vector2(-kWide, -kLong), Vector2(kWide, kLong)}, colour);
            for (int bar = 0; bar < (isDrift ? 2 : isBraking ? 1 : 0); ++bar) {
                const float front = -kLong - kBarEvery * float(bar);
                add(at, front - kBarLong, front, {Vector2(0, 0.05f), Vector2(0, 0.9f)}, colour);  // the arrow's middle, drawn wide
            }
        }
        const std::string name = m_layout.name + "_RacingLine";
        m_output.WriteMesh(name, mesh.ToMeshData());
        NodeText& line = m_top.Add({"RacingLine"});
        line.components = {"TrackRacingLine"};
        line.Add({"TrackRacingLine"}).components = {"MeshRenderer: {m_mesh: " + name +
                                                    ", m_castsShadows: false}"};
    }

    void WriteGround(const Room& room) {
        NodeText& ground = m_top.Add({"Ground"});
        for (const auto& [floor, mesh] : LayGround(m_place, m_layout, m_road, m_land, room)) {
            const std::string name = m_layout.name + "_" + floor;
            const std::string layer = floor == kSandyRoad || floor == kWetRoad       ? "Road"
                                      : floor == kSandyVerge || floor == kPavedVerge ? "RoadRunOff"
                                                                                     : floor;
            m_output.WriteMesh(name, mesh.ToMeshData());
            // A wall holds cars back, which slide along each other as if oiled.
            const char* friction = layer == "WallCollision" ? ", m_friction: 3" : "";
            ground.Add({floor, layer}).components = {"MeshCollider: {m_mesh: " + name + friction + "}"};
        }
    }

    Output& m_output;
    const Place& m_place;
    const Layout& m_layout;
    RoadLine m_road;
    Land m_land;
    NodeText m_top;
    std::string m_boosts, m_checkpoints;
};

}  // namespace

void WriteTrack(Output& output, const Place& place, const Layout& layout) {
    TrackWriter(output, place, layout).Write();
}

}  // namespace torvex::generator
