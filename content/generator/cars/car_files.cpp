/*
 * Turns the drawing of a car into mesh files and YAML templates. WriteCar builds the geometry and
 * the looks, then hands both to a CarWriter. Its Add steps write meshes and gather three shared
 * things: a tree of body nodes, a tree of wheel nodes and the text of the CarVisuals fields. Only
 * when these are complete do the last two steps put them into the templates, so a new Add step has
 * to run before those.
 */
#include "generator/cars/car_files.h"

#include "generator/cars/car_meshes.h"
#include "generator/cars/paint.h"
#include "generator/forms/shapes.h"
#include "generator/node_text.h"

namespace torvex::generator {
namespace {

constexpr float kClearance = 0.4f;  // metres below the hull
constexpr const char* kWheelNames[] = {"FrontLeft", "FrontRight", "RearLeft", "RearRight"};

// Upright sides and corners cut in plan: cars slide past each other and along walls instead of climbing or hooking.
MeshData Hull(const CarSet& car) {
    const auto [half, rear, front, top] = car.hull;
    constexpr float cut = 0.35f;
    // Eight corners in order round the car. With half = 0.9 the rear right corner becomes (0.9,
    // rear + 0.35) and (0.55, rear). Half must stay above the cut, or the points at each end would
    // change sides.
    const Vector2 plan[] = {{half, rear + cut},  {half, front - cut},  {half - cut, front},
                            {cut - half, front}, {-half, front - cut}, {-half, rear + cut},
                            {cut - half, rear},  {half - cut, rear}};
    constexpr uint32_t n = std::size(plan);
    Mesh mesh;
    for (const float y : {kClearance, top})
        for (const Vector2& p : plan)
            mesh.Add({{p.x, y, p.y}, glm::normalize(Vector3(p.x, y > 1 ? 1 : -1, p.y))});
    // Corners 0 to 7 form the lower ring and 8 to 15 the upper one; k + n is the corner straight
    // above k, and the modulo closes the ring.
    for (uint32_t k = 0; k < n; ++k) mesh.AddQuad("hull", k, (k + 1) % n, n + (k + 1) % n, n + k);
    // The outline is convex, so a fan from its first corner covers it: k runs from 1 to 6, six
    // triangles for each of the two caps.
    for (uint32_t k = 1; k + 1 < n; ++k) {
        mesh.AddTriangle("hull", 0, k, k + 1);
        mesh.AddTriangle("hull", n, n + k, n + k + 1);
    }
    return mesh.ToMeshData();
}

constexpr float kDrivenRadius =
    0.3f;  // metres; a racing car's root is on the ground when its wheels are this large

using Names = std::vector<std::string>;

// Joins the items unquoted, so they may be YAML mappings themselves, such as {Mesh: name}. No
// names give "[]".
std::string ListOf(const Names& names) {
    std::string list;
    for (const std::string& name : names) list += (list.empty() ? "" : ", ") + name;
    return "[" + list + "]";
}

std::string LevelName(int level) { return "LOD" + std::to_string(level); }

// Writes a model's meshes, and the two kinds of template that show them: the car that drives, and one that only stands.
class CarWriter {
public:
    // Output, model and car are kept as references and must outlive the writer; the looks are
    // moved in and belong to it.
    CarWriter(Output& output, const CatalogueCar& model, const CarSet& car, Looks looks)
        : m_output(output), m_model(model), m_car(car), m_looks(std::move(looks)) {}

    void Write() {
        for (int level = 0; level < 3; ++level) AddPanels(level);
        AddDistantLook();
        AddDriver();
        AddWheels();
        AddSuspension();
        AddPlaces();
        AddProxies();
        WriteDrivenCar();
        WriteDisplayCars();
    }

private:
    // Only appends, so each field should be set once. The line break and two spaces place it under
    // CarVisuals, level with the VisualBodyTransform that Shown writes first.
    void Set(const std::string& field, const std::string& value) {
        m_visuals += "\n  " + field + ": " + value;
    }

    // Puts the model's name in front, so that two models don't write to one name, and returns the
    // full name, by which the templates refer to the mesh.
    std::string WriteMesh(const std::string& part, const MeshData& mesh) {
        m_output.WriteMesh(m_model.name + "_" + part, mesh);
        return m_model.name + "_" + part;
    }

    // With the model's own materials where the mesh has their slots.
    std::string Renderer(const std::string& name, const MeshData& mesh) const {
        // Slots for which the looks have no material are left out of the map; when that goes for
        // all of them it is written as {}.
        std::string own;
        for (const MeshData::Part& part : mesh.parts)
            if (m_looks.materials.contains(part.slot))
                own += (own.empty() ? "" : ", ") + part.slot + ": " + m_looks.materials.at(part.slot);
        return "MeshRenderer: {m_mesh: " + name + ", m_materials: {" + own + "}}";
    }

    // Each panel of a level becomes a mesh file, a child node and an entry in two lists. A panel P
    // of level 1 is written as the model's name + "_P_LOD1" and found at VisualBody/LOD1/P. The
    // paths are plain text, so renaming a node means changing them as well.
    void AddPanels(int level) {
        NodeText& parent = m_body.Add({LevelName(level)});
        // The levels lie in the same place, so only the finest starts out visible.
        parent.isActive = level == 0;
        const std::string path = "VisualBody/" + parent.name;
        std::string lists = "Parent: " + path;
        Names meshes;
        for (const auto& [list, panel] : Panels(m_car.levels[level].body, level)) {
            const MeshData mesh = panel.ToMeshData();
            const std::string name = WriteMesh(list + "_" + parent.name, mesh);
            parent.Add({list}).components = {Renderer(name, mesh)};
            meshes.push_back("{MeshFilter: " + path + "/" + list + ", MeshName: " + name + "}");
            lists += ", " + list + ": [" + path + "/" + list + "]";
            if (level == 0 && panel.slots.contains("spare_wheel")) Set("m_customiseSpareTyre", "true");
        }
        Set("Lod" + std::to_string(level) + "MeshVariants",
            "{" + lists + ", MeshInfos: " + ListOf(meshes) + "}");
    }

    // DistantCar is told which slots have a material of the model's own, the same ones that
    // Renderer looks up afterwards. The node starts inactive, like the coarser levels.
    void AddDistantLook() {
        std::set<std::string> own;
        for (const auto& [slot, material] : m_looks.materials) own.insert(slot);
        const MeshData mesh = DistantCar(m_car, own).ToMeshData();
        NodeText& look = m_body.Add({"Distant"});
        look.isActive = false;
        look.components = {Renderer(WriteMesh("Distant", mesh), mesh)};
        Set("DistantLook", "VisualBody/Distant");
    }

    void AddDriver() {
        const MeshData mesh = Driver(m_car.levels[0].body).ToMeshData();
        // A car without a visible driver gets neither a mesh file nor a node.
        if (mesh.parts.empty()) return;
        m_body.Add({"Driver"}).components = {Renderer(WriteMesh("Driver", mesh), mesh),
                                             "MeshLod: {m_cullDistance: 32}", "DriverController"};
    }

    // A wheel turns about its x axis, which points out of the car.
    void AddWheels() {
        constexpr const char* kParts[] = {"", "Spokes", "SpokesBlurred",
                                          "Caliper"};  // the first is the wheel itself
        // Left and right wheels share their meshes, so 2 axles, 3 levels and 4 parts make 24
        // files, not 48.
        Names meshes[2][std::size(kParts)];            // by axle and part; one a level
        for (int rear = 0; rear < 2; ++rear)
            for (int level = 0; level < 3; ++level) {
                const CarModel& car = m_car.levels[level];
                const WheelMeshes cut = rear ? CutWheel(car.rearWheel, car.rearCaliper)
                                             : CutWheel(car.frontWheel, car.frontCaliper);
                // Same order as kParts, since the index picks both the mesh and its name.
                const MeshData* const parts[] = {&cut.wheel, &cut.spokes, &cut.blurredSpokes, &cut.caliper};
                for (size_t i = 0; i < std::size(kParts); ++i)
                    meshes[rear][i].push_back(WriteMesh(
                        std::string(rear ? "Rear" : "Front") + "Wheel" + kParts[i] + "_" + LevelName(level),
                        *parts[i]));
            }

        Names paths;
        std::string levels;
        // Wheels count as in kWheelNames: wheel / 2 is the axle, 0 for the front, and wheel % 2 is
        // 1 on the right. The other methods rely on this too.
        for (int wheel = 0; wheel < 4; ++wheel) {
            NodeText& hub = m_wheels.Add({kWheelNames[wheel]});
            hub.position = HubOf(wheel);
            // The meshes are made for the right side, where x points out of the car; half a turn
            // makes it point out on the left as well.
            if (wheel % 2 == 0) hub.rotation.y = 180;
            paths.push_back("VisualWheels/" + hub.name);
            for (size_t i = 0; i < std::size(kParts); ++i) {
                // The nodes show the finest mesh, own[0], while the infos list all three by level.
                // The wheel itself sits on the hub and the other parts on children, so its path
                // takes no slash: VisualWheels/FrontLeft, but VisualWheels/FrontLeft/Caliper.
                const Names& own = meshes[wheel / 2][i];
                (i == 0 ? hub : hub.Add({kParts[i]})).components = {"MeshRenderer: {m_mesh: " + own[0] + "}"};
                Names infos;
                for (const std::string& mesh : own) infos.push_back("{Mesh: " + mesh + "}");
                levels += "\n    - {MeshFilter: " + paths.back() + (i == 0 ? "" : "/") + kParts[i] +
                          ", LodMeshInfos: " + ListOf(infos) + "}";
            }
        }
        Set("WheelMeshes", ListOf(paths));
        Set("WheelLodInfos", levels);
        Set("WheelBackfaceBlockerPrefab", "WheelBackfaceBlocker");
    }

    // An axle stores its right hub. For (0.8, 0.34, 1.3) the left wheel gets (-0.8, 0.34, 1.3).
    Vector3 HubOf(int wheel) const { return m_car.axles[wheel / 2].hub * Vector3(wheel % 2 ? 1 : -1, 1, 1); }

    // Only where it can be seen: beside open wheels, and below cars that stand high.
    void AddSuspension() {
        const bool isHigh = m_model.carClass == "OffRoad" || m_model.carClass == "Buggy";
        NodeText suspension{"Suspension"};
        for (int wheel = 0; wheel < 4; ++wheel) {
            const CarSet::Axle& axle = m_car.axles[wheel / 2];
            const Vector3 hub = HubOf(wheel), inwards(wheel % 2 ? -1 : 1, 0, 0);
            // An arm starts at hub + offset, looks back along -offset and is built as long as the
            // offset, so that it ends at the hub. Its target path climbs three nodes, over
            // Suspension and VisualBody to the top of the car; nesting the arms deeper would break
            // it.
            const auto add = [&](const std::string& name, const Vector3& offset,
                                 Mesh (*build)(float length)) {
                NodeText& arm = suspension.Add({kWheelNames[wheel] + name});
                arm.position = hub + offset;
                arm.rotation = ToEuler(LookRotation(-offset));
                const MeshData mesh = build(Length(offset)).ToMeshData();
                arm.components = {Renderer(WriteMesh(arm.name, mesh), mesh), "MeshLod: {m_cullDistance: 25}",
                                  std::string("CarSuspensionController: {m_target: ../../../VisualWheels/") +
                                      kWheelNames[wheel] + ", m_scaleZ: true, m_prioritise: true}"};
            };
            // With a hub 0.8 from the middle the shaft's inner end lies 0.6 further in, 0.2 from
            // the middle, and 0.04 above the hub.
            if (isHigh || axle.isOpen) add("Shaft", inwards * (axle.hub.x * 0.75f) + kUp * 0.04f, DriveShaft);
            if (isHigh) add("Damper", inwards * (axle.width / 2 + 0.24f) + kUp * 0.34f, Damper);
            if (wheel / 2 == 0 && !m_car.fender.vertices.empty()) AddSteeredFender(suspension, wheel, hub);
        }
        // Built apart from the body, so that a car without arms or fenders gets no empty node and
        // no SuspensionMesh field.
        if (suspension.children.empty()) return;
        m_body.Add(suspension);
        Set("SuspensionMesh", "VisualBody/Suspension");
    }

    // A caliper turns with its wheel's steering only, so the fender rides along with it. It keeps the car's own space,
    // where its decals lie.
    void AddSteeredFender(NodeText& suspension, int wheel, const Vector3& hub) {
        Mesh right, side;
        // Keeps only what stands before a slash in a slot's name; without one, substr takes the
        // whole name.
        for (const auto& [slot, corners] : m_car.fender.slots)
            right.slots[slot.substr(0, slot.find('/'))] = corners;
        right.vertices = m_car.fender.vertices;
        // The hub given is already that of this wheel, so a left one is flipped back to the right.
        // The fender is placed there and then mirrored as a whole: x = -0.8 becomes 0.8 and, after
        // mirroring, -0.8 again.
        const Matrix4 place = Placed(hub * Vector3(wheel % 2 ? 1 : -1, 1, 1));
        side.Append(right, wheel % 2 ? place : glm::scale(Matrix4(1), Vector3(-1, 1, 1)) * place);
        const MeshData mesh = side.ToMeshData();
        NodeText& fender = suspension.Add({kWheelNames[wheel] + std::string("Fender")});
        // The target is the node that AddWheels makes from the name "Caliper" in kParts; the two
        // have to stay alike.
        fender.components = {Renderer(WriteMesh(fender.name, mesh), mesh),
                             std::string("CarSuspensionController: {m_target: ../../../VisualWheels/") +
                                 kWheelNames[wheel] + "/Caliper, m_type: Track, m_prioritise: true}"};
    }

    // Where flames and cameras hang, and the halos of the lamps. Those tell brakes from headlamps by their z.
    void AddPlaces() {
        NodeText places{"Places"}, glows{"Glows"};
        glows.rotation.y = 180;
        Names exhausts;
        for (const auto& [place, at] : m_car.places) {
            if (place == "headlight" || place == "brakelight") {
                // The parent's half turn negates x and z. A lamp at (0.7, 0.6, 2) with side -1 is
                // stored as (-0.7, 0.6, -2) and so appears at its own place on the right. The
                // other side is its mirror image.
                for (const float side : {-1.0f, 1.0f}) {
                    const std::string like = place == "headlight" ? "HeadLightGlow" : "BrakeLightGlow";
                    NodeText& glow = glows.Add({like + (side < 0 ? "Right" : "Left")});
                    glow.like = like;
                    glow.position = at * Vector3(side, 1, -1);
                }
                continue;
            }
            // The capital matters for cameras: cameraLocationGrill becomes CameraLocationGrill,
            // which is the node's name and the field's at once.
            NodeText& node = places.Add({char(std::toupper(place[0])) + place.substr(1)});
            node.position = at;
            if (place.starts_with("cameraLocation")) Set(node.name, "VisualBody/Places/" + node.name);
            if (place != "exhaust") continue;
            // Several exhausts share one place name, so they are numbered from 1. This comes
            // before the path is stored, which has to contain the number.
            node.name += std::to_string(exhausts.size() + 1);
            node.rotation.y = 180;
            node.components = {"ExhaustFlameController"};
            exhausts.push_back("VisualBody/Places/" + node.name);
        }
        m_body.Add(places);
        m_body.Add(glows);
        Set("ExhaustPoints", ListOf(exhausts));
        Set("CameraLocationContainer", "VisualBody/Places");
        if (m_car.high.y > 1.6f) Set("UseHighStartCameras", "true");
    }

    // The middle level without what lies inside, in one slot.
    void AddProxies() {
        // Works on a copy, so erasing slots leaves the level's own mesh whole.
        Mesh skin = m_car.levels[1].body;
        for (const char* inner : {"seat", "lamp", "eye", "plate"}) skin.slots.erase(inner);
        for (const float side : {-1.0f, 1.0f})
            skin.Append(m_car.fender, Placed(m_car.axles[0].hub * Vector3(side, 1, 1)));
        Set("m_depthProxyMeshBody", WriteMesh("ProxyBody", skin.ToMeshData()));
        // Must equal the name that AddWheels builds for the rear wheel at level 1; nothing new is
        // written here.
        Set("m_depthProxyMeshWheel", m_model.name + "_RearWheel_LOD1");
    }

    // Puts in the trees and fields as they are now, so whatever is added later would be missing.
    // The height moves body and wheels together, which keeps the wheels in their arches.
    NodeText Shown(const std::string& name, float height) const {
        NodeText top{name};
        top.components = {"CarVisuals:\n  VisualBodyTransform: VisualBody" + m_visuals};
        top.Add(m_body).position.y = height;
        top.Add(m_wheels).position.y = height;
        return top;
    }

    void WriteDrivenCar() {
        // Brings the rear hubs to 0.3 above the root whatever their size: wheels of radius 0.34
        // lower the looks by 0.04.
        NodeText top = Shown(m_model.name, kDrivenRadius - m_car.axles[1].radius);
        top.like = m_model.carClass + "Car";
        top.changes.push_back({"Hull/MeshCollider.m_mesh", WriteMesh("Hull", Hull(m_car))});
        for (int wheel = 0; wheel < 4; ++wheel) {
            const std::string name = std::string("Wheels/") + kWheelNames[wheel];
            // The wheels named here belong to the template that this one is like, not to
            // VisualWheels. They take x and z from the hub, and their height is set to 0.
            top.changes.push_back({name + ".position", ToText(HubOf(wheel) * Vector3(1, 0, 1))});
            top.changes.push_back({name + "/WheelCollider.radius", ToText(m_car.axles[wheel / 2].radius)});
        }
        WriteTemplate(top);
    }

    // "_LOD0" stands on the ground in the factory's colours; the other levels and the variants are like it.
    void WriteDisplayCars() {
        NodeText finest = Shown(m_model.name + "_" + LevelName(0), 0);
        finest.layer = "CarBody";
        // The first variant gives the colours, so the looks must have at least one.
        finest.components.push_back("DisplayCar: {m_variant: " + m_looks.variants.front() + "}");
        WriteTemplate(finest);
        // Such a template holds just its name, the finest one it is like and a single changed
        // field, so the finest has to carry everything they share.
        const auto writeLike = [&](const std::string& name, const std::string& field,
                                   const std::string& value) {
            NodeText other{name};
            other.like = finest.name;
            other.changes = {{"DisplayCar." + field, value}};
            WriteTemplate(other);
        };
        for (const int level : {1, 2})
            writeLike(m_model.name + "_" + LevelName(level), "m_lod", std::to_string(level));
        // The first variant gets a template as well, though the finest already shows it, so each
        // variant can be found by its own name.
        for (const std::string& variant : m_looks.variants) writeLike(variant, "m_variant", variant);
    }

    void WriteTemplate(const NodeText& top) {
        m_output.Write("templates/" + top.name + ".yaml", top.ToYaml());
    }

    Output& m_output;
    const CatalogueCar& m_model;
    const CarSet& m_car;
    const Looks m_looks;
    NodeText m_body{"VisualBody"}, m_wheels{"VisualWheels"};
    std::string m_visuals;  // fields of the CarVisuals
};

}  // namespace

// These meshes bear no model's name and depend on no drawing. WriteCar doesn't call this, so the
// caller has to.
void WriteSharedCarParts(Output& output) {
    output.WriteMesh("Square", Square());
    output.WriteMesh("WheelBack", WheelBack());
    WriteShopDecals(output);
}

void WriteCar(Output& output, const CatalogueCar& model, const Description& drawing) {
    const CarSet car = BuildCar(drawing, model.maker);
    Looks looks = WriteLooks(output, model, drawing, car);
    // Has to follow BuildCar and WriteLooks, which read the drawing; before them, entries still to
    // be read would count as unread.
    drawing.RefuseUnread();
    CarWriter(output, model, car, std::move(looks)).Write();
    output.Say("    " + std::to_string(car.levels[0].Triangles()) + ", " +
               std::to_string(car.levels[1].Triangles()) + " and " +
               std::to_string(car.levels[2].Triangles()) + " triangles; " + ToText(car.high.z - car.low.z) +
               " m long");
}

}  // namespace torvex::generator
