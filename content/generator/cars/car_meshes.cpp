/*
 * Cuts a finished car mesh into the pieces that are drawn apart, and builds a few small round or
 * flat parts from numbers alone. Slot names steer the cutting: the text before the first slash is
 * the material, a "/driver" ending marks the man at the wheel, and a "spoke/" beginning marks what
 * turns into a blur. Cut triangles pass through Copy, which renumbers their vertices and may write
 * masks into their colours. DistantCar builds on the output of Panels, so it meets the renamed
 * slots and the lamp masks already in place. CutWheel separates the spokes first and then derives
 * the blurred disc from them.
 */
#include "generator/cars/car_meshes.h"

#include "core/error.h"
#include "generator/forms/shapes.h"

namespace torvex::generator {
namespace {

// Without a slash, find gives npos and substr returns the whole name, so "tyre" stays "tyre" while
// "spoke/a" becomes "spoke".
std::string MaterialOf(const std::string& slot) { return slot.substr(0, slot.find('/')); }

// Triangles with vertices of their own; with masks, those take the place of red, green and blue.
void Copy(const Mesh& from, const std::vector<uint32_t>& corners, Mesh& to, const std::string& slot,
          const std::optional<Vector3>& masks = std::nullopt) {
    // Old vertex number to new one, for this call alone: corners that share a vertex here go on
    // sharing it, but a second call on the same slot of the target adds vertices of its own.
    std::map<uint32_t, uint32_t> moved;
    for (const uint32_t corner : corners) {
        // The size is read before the push, so it is the number the new vertex will get: corner 7,
        // copied first into a mesh of 10 vertices, becomes 10, and later uses of 7 find that 10
        // again.
        const auto [place, isNew] = moved.try_emplace(corner, uint32_t(to.vertices.size()));
        if (isNew) to.vertices.push_back(from.vertices[corner]);
        // Only a vertex just added is recoloured, and its alpha is kept.
        if (isNew && masks) to.vertices.back().colour = Vector4(*masks, to.vertices.back().colour.w);
        to.slots[slot].push_back(place->second);
    }
}

// Which of a wheel's three tints a material is; the others are bare steel.
std::optional<Vector3> WheelTintOf(const std::string& material) {
    if (material == "spoke") return Vector3(1, 0, 0);
    if (material == "rim") return Vector3(0, 1, 0);
    if (material == "barrel") return Vector3(0, 0, 1);
    return std::nullopt;
}

// The whole slot name is searched and the first word found wins, so the order of the list counts:
// "paint2/door" goes to the mirrors, and a name with both "roof" and "spoiler" goes to the roofs.
std::string PanelOf(const std::string& slot) {
    constexpr std::pair<const char*, const char*> kWords[] = {{"paint2", "WingMirrors"},
                                                              {"mirror", "WingMirrors"},
                                                              {"door", "Doors"},
                                                              {"skirt", "Skirts"},
                                                              {"boot", "Boots"},
                                                              {"bonnet", "Bonnets"},
                                                              {"roof", "Roofs"},
                                                              {"spoiler", "Spoilers"},
                                                              {"frontbumper", "FrontBumpers"},
                                                              {"rearbumper", "RearBumpers"},
                                                              {"frontwing", "FrontWings"},
                                                              {"rearwing", "RearWings"}};
    for (const auto& [word, panel] : kWords)
        if (slot.find(word) != slot.npos) return panel;
    return "Bases";
}

// Puts in empty parts until the list matches the given slots place by place. The slots must be
// named in the order the mesh yields its own. With {"tyre", "wheel"} and a mesh that has only
// "wheel", the first step inserts an empty "tyre" ahead of it and the second finds "wheel" in
// place.
MeshData WithSlots(const Mesh& mesh, const std::vector<std::string>& slots) {
    MeshData data = mesh.ToMeshData();
    for (size_t i = 0; i < slots.size(); ++i)
        if (i == data.parts.size() || data.parts[i].slot != slots[i])
            data.parts.insert(data.parts.begin() + long(i), {slots[i], {}});
    return data;
}

// Spokes as the eye sees them turn: rings that lie as deep as they do, with the share of the gaps as u.
Mesh Blur(const Mesh& spokes, int segments) {
    constexpr int kRings = 4;
    const auto radiusOf = [](const Vector3& p) { return std::hypot(p.y, p.z); };
    Mesh disc;
    if (spokes.vertices.empty()) return disc;
    // Start values that the first fitting vertex replaces. The wheel turns about x, so the radius
    // is measured in y and z, and x tells how far out a spot stands.
    float inner = 9, outer = 0, face = 0, hub = -9, lip = -9;
    for (const Vertex& v : spokes.vertices)
        inner = std::min(inner, radiusOf(v.position)), outer = std::max(outer, radiusOf(v.position));
    // A second pass, since the shares need the final inner and outer radius. The inmost quarter of
    // the spokes gives the depth at the hub, the outermost quarter that at the lip.
    for (const Vertex& v : spokes.vertices) {
        const float out = Fraction(radiusOf(v.position), inner, outer);
        if (out < 0.25f) hub = std::max(hub, v.position.x);
        if (out > 0.75f) lip = std::max(lip, v.position.x);
    }
    const std::vector<uint32_t>& corners = spokes.slots.at("wheel");
    for (size_t i = 0; i < corners.size(); i += 3) {
        const Vector3 &a = spokes.vertices[corners[i]].position,
                      &b = spokes.vertices[corners[i + 1]].position;
        // Half the x of the cross product is the triangle's area as seen along the axle. Those
        // that face inwards come out negative and count as nothing, so front and back do not
        // cancel out.
        face += std::max(Cross(b - a, spokes.vertices[corners[i + 2]].position - a).x, 0.0f) / 2;
    }
    for (int ring = 0; ring < kRings; ++ring) {
        const float t = float(ring) / (kRings - 1), radius = Lerp(inner, outer, t);
        // The same metal is spread over a longer way the farther out it is.
        const float covered = Clamp01(0.35f + 1.3f * face / (outer - inner) / (2 * kPi * radius));
        for (int i = 0; i < segments; ++i) {
            const float angle = 2 * kPi * float(i) / float(segments);
            const Vector3 out(0, std::sin(angle), std::cos(angle));
            // Squaring t keeps the inner rings near the depth of the hub and lets the last ones
            // swing out to the lip. Red alone is the spokes' mask, so the disc takes the same tint
            // as they do.
            disc.Add({out * radius + kRight * Lerp(hub, lip, t * t),
                      glm::normalize(kRight + out * Lerp(0.25f, -0.45f, t)),
                      {1 - covered, 0},
                      {1, 0, 0, 1}});
        }
    }
    // The remainder joins the last segment to the first: with 32 segments, vertex 31 of a ring is
    // followed by its vertex 0.
    for (uint32_t ring = 0, n = uint32_t(segments); ring + 1 < kRings; ++ring)
        for (uint32_t i = 0; i < n; ++i)
            disc.AddQuad("wheel", ring * n + i, ring * n + (i + 1) % n, (ring + 1) * n + (i + 1) % n,
                         (ring + 1) * n + i);
    return disc;
}

void Rod(Mesh& mesh, const std::string& slot, float from, float to, float radius) {
    Sweep(mesh, slot, {{kForward * from, Vector2(radius)}, {kForward * to, Vector2(radius)}}, kUp, 6);
}

}  // namespace

// The branches are tried in order, and the renaming is what keeps the number of materials low.
// Paint alone is spread over panels; whatever else is kept goes to "Bases".
std::map<std::string, Mesh> Panels(const Mesh& body, int level) {
    // For lamps: how much the switches light them, how much they always shine, and how bright they are when dark.
    const std::map<std::string, std::pair<const char*, Vector3>> lamps = {
        {"headlight", {"headlight", {1, 1, 1}}},
        {"eye", {"headlight", {1, 0.012f, 0.36f}}},
        {"brakelight", {"brakelight", {1, 1, 1}}},
        {"tail", {"brakelight", {0.2f, 0.15f, 0.4f}}}};
    // Far levels do with fewer materials: a darker shade of another one looks the same there.
    const std::map<std::string, std::pair<const char*, float>> shades = {
        {"under", {"plastic", 0.57f}}, {"well", {"plastic", 0.7f}}, {"lamp", {"satin", 0.22f}}};
    std::map<std::string, Mesh> panels;
    for (const auto& [slot, corners] : body.slots) {
        const std::string material = MaterialOf(slot);
        if (material.find("wheel") != material.npos)
            throw ContentError("the body has a slot \"" + slot +
                               "\"; the game takes what is called wheel for no part of a body");
        // Driver collects these slots.
        if (slot.ends_with("/driver")) continue;
        if (material.starts_with("paint")) {
            const std::string panel = PanelOf(slot);
            // "paint2" ends in the same slot as "paint", so the panel is all that still tells them
            // apart; that is why it keeps its own at far levels too.
            Copy(body, corners, panels[level == 0 || material == "paint2" ? panel : "Bases"], "paint");
        } else if (const auto lamp = lamps.find(material); lamp != lamps.end()) {
            Copy(body, corners, panels["Bases"], lamp->second.first, lamp->second.second);
        } else if (const auto shade = shades.find(material); level > 0 && shade != shades.end()) {
            // Three equal masks work as a grey: from level 1 on, "under" is plastic at 0.57. At
            // level 0 it falls through to the last branch and keeps its name.
            Copy(body, corners, panels["Bases"], shade->second.first, Vector3(shade->second.second));
        } else if (const auto tint = WheelTintOf(material)) {
            Copy(body, corners, panels["Bases"], "spare_wheel", tint);
        } else {
            Copy(body, corners, panels["Bases"],
                 material == "tyre"      ? "rubber"
                 : material == "caliper" ? "spring"
                                         : material);
        }
    }
    // Asking the map for a panel creates it even if no corner is copied, so empty ones are dropped
    // here.
    std::erase_if(panels, [](const auto& panel) { return panel.second.Triangles() == 0; });
    return panels;
}

Mesh DistantCar(const CarSet& car, const std::set<std::string>& ownMaterials) {
    // The glass of headlamps is the brightest of all materials: with little of it, it serves for everything pale.
    const std::map<std::string, float> pale = {
        {"plate", 0.8f}, {"chrome", 0.7f}, {"satin", 0.45f}, {"lampglass", 0.5f}, {"spare_wheel", 0.4f}};
    // Pale slots are sorted out before this set is asked, so a model's own "chrome" is still
    // merged. Copying without masks lets the lamp masks from Panels through.
    const std::set<std::string> kept = {"paint", "glass", "headlight", "brakelight"};
    Mesh whole;
    for (const auto& [name, panel] : Panels(car.distantBody, 2))
        for (const auto& [slot, corners] : panel.slots)
            if (const auto shine = pale.find(slot); shine != pale.end())
                Copy(panel, corners, whole, "headlight", Vector3(0, 0, shine->second));
            else
                Copy(panel, corners, whole,
                     kept.contains(slot) || (ownMaterials.contains(slot) && slot != "seat") ? slot
                                                                                            : "plastic");

    // Wheels 0 and 1 sit on the first axle, 2 and 3 on the second; odd ones are on the right.
    for (int wheel = 0; wheel < 4; ++wheel) {
        constexpr int kSides = 9;
        const CarSet::Axle& axle = car.axles[wheel / 2];
        const float half = axle.width / 2, rim = axle.radius * 0.72f;
        Mesh round;
        Turn(round, "plastic", {{-half, axle.radius * 0.8f}, {half, axle.radius, true}, {half, rim, true}},
             kSides);
        // A shallow cone that sinks from the rim towards the hub. Its masks leave it unlit by
        // switches, with a paleness of 0.3.
        Turn(round, "headlight", {{half, rim, true}, {half * 0.7f, 0}}, kSides, 0, 2 * kPi, {0, 0, 0.3f});
        const bool isRight = wheel % 2 == 1;
        // The wheel is built with its outer face towards +x, so the left one is turned half round
        // as well as moved across.
        whole.Append(round, Placed(axle.hub * Vector3(isRight ? 1 : -1, 1, 1), isRight ? 0 : kPi));
    }
    return whole;
}

Mesh Driver(const Mesh& body) {
    Mesh driver;
    for (const auto& [slot, corners] : body.slots)
        if (slot.ends_with("/driver")) Copy(body, corners, driver, slot);
    return driver;
}

// What is not tyre shares one slot and differs only by its masks, with zero for bare steel. A slot
// must begin with "spoke/" to leave the wheel; plain "spoke" gets the tint but stays.
WheelMeshes CutWheel(const Mesh& whole, const Mesh& caliper) {
    Mesh wheel, spokes;
    for (const auto& [slot, corners] : whole.slots) {
        const std::string material = MaterialOf(slot);
        if (material == "tyre")
            Copy(whole, corners, wheel, "tyre");
        else
            Copy(whole, corners, slot.starts_with("spoke/") ? spokes : wheel, "wheel",
                 WheelTintOf(material).value_or(Vector3(0)));
    }
    const int segments = whole.Triangles() > 1500 ? 32 : 14;
    return {WithSlots(wheel, {"tyre", "wheel"}), WithSlots(spokes, {"wheel"}),
            WithSlots(Blur(spokes, segments), {"wheel"}), WithSlots(caliper, {"caliper"})};
}

Mesh DriveShaft(float length) {
    Mesh shaft;
    Rod(shaft, "satin", 0, length, 0.02f);
    return shaft;
}

// A coil round a rod. It ends where it meets the inner side of the wheel.
Mesh Damper(float length) {
    // 42 steps at 7 a turn make six turns, wound over the first 0.6 of the length while the rod
    // runs on to 0.8.
    constexpr int kSteps = 42, kStepsATurn = 7;
    Mesh damper;
    Rod(damper, "satin", 0, length * 0.8f, 0.016f);
    std::vector<SweepPoint> coil;
    for (int i = 0; i <= kSteps; ++i) {
        const float angle = 2 * kPi * float(i) / kStepsATurn;
        coil.push_back(
            {{0.042f * std::cos(angle), 0.042f * std::sin(angle), length * 0.6f * float(i) / kSteps},
             Vector2(0.009f)});
    }
    Sweep(damper, "spring", coil, kForward, 4);
    return damper;
}

// Corners run from 0 to 1 and serve as texture coordinates unchanged; less a half, they centre the
// square on the origin.
MeshData Square() {
    MeshData square;
    for (const Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)})
        square.vertices.push_back({Vector3(corner - 0.5f, 0), -kForward, corner});
    square.parts.push_back({"square", {0, 1, 2, 0, 2, 3}});
    return square;
}

MeshData WheelBack() {
    constexpr uint32_t kSegments = 16;
    Mesh disc;
    for (uint32_t i = 0; i < kSegments; ++i) {
        const float angle = 2 * kPi * float(i) / kSegments;
        disc.Add({Vector3(0, std::sin(angle), std::cos(angle)) * 0.5f, -kRight});
    }
    // A fan from vertex 0: 16 vertices give 14 triangles, with none needed in the centre.
    for (uint32_t i = 1; i + 1 < kSegments; ++i) disc.AddTriangle("back", 0, i, i + 1);
    return disc.ToMeshData();
}

}  // namespace torvex::generator
