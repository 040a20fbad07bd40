#include "generator/cars/car_files.h"

#include "generator/cars/paint.h"
#include "generator/node_text.h"

namespace torvex::generator {
namespace {

constexpr float kClearance = 0.4f;   // metres below the hull
constexpr float kSuspension = 0.2f;  // metres of travel; a wheel rests in the middle
constexpr const char* kWheelNames[] = {"FrontLeft", "FrontRight", "RearLeft", "RearRight"};

// Upright sides and corners cut in plan: cars slide past each other and along walls instead of climbing or hooking.
MeshData Hull(const CarSet& car) {
    const auto out = [](const CarSet::Axle& axle) { return axle.hub.x + axle.width / 2; };
    const float half = std::max(out(car.axles[0]), out(car.axles[1])) + 0.03f, cut = 0.35f,
                top = car.high.y - 0.1f;
    const Vector2 plan[] = {{half, car.low.z + cut},  {half, car.high.z - cut},  {half - cut, car.high.z},
                            {cut - half, car.high.z}, {-half, car.high.z - cut}, {-half, car.low.z + cut},
                            {cut - half, car.low.z},  {half - cut, car.low.z}};
    constexpr uint32_t n = std::size(plan);
    Mesh mesh;
    for (const float y : {kClearance, top})
        for (const Vector2& p : plan)
            mesh.Add({{p.x, y, p.y}, glm::normalize(Vector3(p.x, y > 1 ? 1 : -1, p.y))});
    for (uint32_t k = 0; k < n; ++k) mesh.AddQuad("hull", k, (k + 1) % n, n + (k + 1) % n, n + k);
    for (uint32_t k = 1; k + 1 < n; ++k) {
        mesh.AddTriangle("hull", 0, k, k + 1);
        mesh.AddTriangle("hull", n, n + k, n + k + 1);
    }
    return mesh.ToMeshData();
}

// Draws a mesh of the car; slots that it has colours of its own for get them.
std::string Show(const std::string& name, const Mesh& mesh,
                 const std::map<std::string, std::string>& materials) {
    std::string own;
    for (const auto& [slot, material] : materials) {
        const auto isOf = [&](const auto& part) {
            return part.first.substr(0, part.first.find('/')) == slot;
        };
        if (std::any_of(mesh.slots.begin(), mesh.slots.end(), isOf))
            own += (own.empty() ? "" : ", ") + slot + ": " + material;
    }
    return "MeshRenderer: {m_mesh: " + name + (own.empty() ? "" : ", m_materials: {" + own + "}") + "}";
}

// What is seen of a car at one detail level.
NodeText Look(const std::string& name, const CarSet& car, const std::map<std::string, std::string>& materials,
              int level) {
    const CarModel& model = car.levels[level];
    const std::string end = "_LOD" + std::to_string(level);
    NodeText top{name + end};
    top.Add({"Body"}).parts = {Show(name + "_Body" + end, model.body, materials)};
    for (int i = 0; i < 4; ++i) {
        const bool isRight = i % 2, isFront = i < 2;
        const CarSet::Axle& axle = car.axles[isFront ? 0 : 1];
        NodeText wheel{kWheelNames[i]};
        wheel.position = {isRight ? axle.hub.x : -axle.hub.x, axle.hub.y, axle.hub.z};
        if (!isRight) wheel.rotation.y = 180;
        wheel.parts = {Show(name + (isFront ? "_FrontWheel" : "_RearWheel") + end,
                            isFront ? model.frontWheel : model.rearWheel, materials)};
        top.Add(wheel);
        if (level == 2) continue;
        wheel.name += "Caliper";
        wheel.parts = {Show(name + (isFront ? "_FrontCaliper" : "_RearCaliper") + end,
                            isFront ? model.frontCaliper : model.rearCaliper, materials)};
        top.Add(wheel);
    }
    return top;
}

// The body that drives, the look of the player's level, and the places where lights, flames and cameras hang.
NodeText Template(const std::string& name, const CarSet& car, NodeText look) {
    NodeText top{name, "CarBody"};
    top.parts = {
        "Rigidbody: {m_mass: 1400, m_angularDrag: 2, m_centreOfMass: [0, 0.8, 0], m_inertiaSize: [2, 1.2, "
        "4.2]}",
        "CarPhysics: {RigidBody: ., BodyCollider: Hull, WheelColliders: [FrontLeftCollider, "
        "FrontRightCollider, "
        "RearLeftCollider, RearRightCollider]}"};
    top.Add({"Hull"}).parts = {"MeshCollider: {m_mesh: " + name + "_Hull}"};
    for (int i = 0; i < 4; ++i) {
        const CarSet::Axle& axle = car.axles[i < 2 ? 0 : 1];
        NodeText& wheel = top.Add({std::string(kWheelNames[i]) + "Collider", "CarWheel"});
        wheel.position = {i % 2 ? axle.hub.x : -axle.hub.x, axle.radius + kSuspension / 2, axle.hub.z};
        wheel.parts = {"WheelCollider: {radius: " + ToText(axle.radius) +
                       ", suspensionDistance: " + ToText(kSuspension) + "}"};
    }
    look.name = "VisualBody";
    top.Add(look);
    NodeText& places = top.Add({"Places"});
    for (const auto& [place, at] : car.places) {
        std::string title = place;
        title[0] = char(std::toupper(title[0]));
        const auto isTaken = [&](const NodeText& node) { return node.name == title; };
        for (int i = 2; std::any_of(places.children.begin(), places.children.end(), isTaken); ++i)
            title = title.substr(0, title.find_first_of("23456789")) + std::to_string(i);
        places.Add({title}).position = at;
    }
    return top;
}

}  // namespace

void WriteCar(Output& output, const std::string& name, const Description& description) {
    const CarSet car = BuildCar(description);
    const auto materials = WritePaint(output, name, description);
    description.RefuseUnread();
    for (int level = 0; level < 3; ++level) {
        const CarModel& model = car.levels[level];
        const std::pair<const char*, const Mesh*> meshes[] = {{"Body", &model.body},
                                                              {"FrontWheel", &model.frontWheel},
                                                              {"RearWheel", &model.rearWheel},
                                                              {"FrontCaliper", &model.frontCaliper},
                                                              {"RearCaliper", &model.rearCaliper}};
        const std::string end = "_LOD" + std::to_string(level);
        for (const auto& [part, mesh] : meshes)
            if (mesh->Triangles() > 0) output.WriteMesh(name + "_" + part + end, mesh->ToMeshData());
        output.Write("templates/" + name + end + ".yaml", Look(name, car, materials, level).ToYaml());
    }
    output.WriteMesh(name + "_Hull", Hull(car));
    output.Write("templates/" + name + ".yaml", Template(name, car, Look(name, car, materials, 0)).ToYaml());
    output.Say("    " + std::to_string(car.levels[0].Triangles()) + ", " +
               std::to_string(car.levels[1].Triangles()) + " and " +
               std::to_string(car.levels[2].Triangles()) + " triangles; " + ToText(car.high.z - car.low.z) +
               " m long");
}

}  // namespace torvex::generator
