#include "generator/cars/car_files.h"

#include "generator/cars/paint.h"
#include "generator/node_text.h"

namespace torvex::generator {
namespace {

constexpr float kClearance = 0.4f;  // metres below the hull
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

// Metres from the eye to a car, up to which it shows a level.
constexpr float kUntil[] = {12, 28, 900};

using Materials = std::map<std::string, std::string>;

// Materials for those slots of a mesh that have colours of the car's own.
std::string Own(const Mesh& mesh, const Materials& materials) {
    std::string own;
    for (const auto& [slot, material] : materials) {
        const auto isOf = [&](const auto& part) {
            return part.first.substr(0, part.first.find('/')) == slot;
        };
        if (std::any_of(mesh.slots.begin(), mesh.slots.end(), isOf))
            own += (own.empty() ? "" : ", ") + slot + ": " + material;
    }
    return "{" + own + "}";
}

class CarWriter {
public:
    CarWriter(Output& output, const CatalogueCar& model, const CarSet& car, std::vector<Look> looks)
        : m_output(output), m_model(model), m_car(car), m_looks(std::move(looks)) {}

    void Write() {
        m_output.WriteMesh(m_model.name + "_Hull", Hull(m_car));
        for (int level = 0; level < 3; ++level) {
            WriteMeshes(level);
            NodeText top{m_model.name + End(level)};
            top.Add(Body(level));
            for (int wheel = 0; wheel < 4; ++wheel) top.Add(Wheel(wheel, {level}));
            m_output.Write("templates/" + top.name + ".yaml", top.ToYaml());
        }
        m_output.Write("templates/" + m_model.name + ".yaml", Car().ToYaml());
        for (const Look& look : m_looks) WriteLook(look);
    }

private:
    static std::string End(int level) { return "_LOD" + std::to_string(level); }

    void WriteMeshes(int level) {
        const CarModel& car = m_car.levels[level];
        const std::pair<const char*, const Mesh*> meshes[] = {{"Body", &car.body},
                                                              {"FrontWheel", &car.frontWheel},
                                                              {"RearWheel", &car.rearWheel},
                                                              {"FrontCaliper", &car.frontCaliper},
                                                              {"RearCaliper", &car.rearCaliper}};
        for (const auto& [part, mesh] : meshes)
            if (mesh->Triangles() > 0)
                m_output.WriteMesh(m_model.name + "_" + part + End(level), mesh->ToMeshData());
    }

    NodeText Shown(const std::string& node, const std::string& part, const Mesh& mesh, int level) const {
        NodeText shown{node};
        shown.parts = {"MeshRenderer: {m_mesh: " + m_model.name + "_" + part + End(level) +
                       ", m_materials: " + Own(mesh, m_looks[0].materials) + "}"};
        shown.isActive = level == 0;
        return shown;
    }

    NodeText Body(int level) const {
        return Shown("LOD" + std::to_string(level), "Body", m_car.levels[level].body, level);
    }

    // A wheel turns about its x axis, which points out of the car; its caliper doesn't turn with it.
    NodeText Wheel(int wheel, std::initializer_list<int> levels) const {
        const bool isRight = wheel % 2, isFront = wheel < 2;
        const CarSet::Axle& axle = m_car.axles[isFront ? 0 : 1];
        NodeText hub{kWheelNames[wheel]}, caliper{"Caliper"};
        hub.position = {isRight ? axle.hub.x : -axle.hub.x, axle.hub.y, axle.hub.z};
        if (!isRight) hub.rotation.y = 180;
        for (const int level : levels) {
            const CarModel& car = m_car.levels[level];
            const std::string title = "LOD" + std::to_string(level), end = isFront ? "Front" : "Rear";
            hub.Add(Shown(title, end + "Wheel", isFront ? car.frontWheel : car.rearWheel, level));
            if (level < 2)
                caliper.Add(
                    Shown(title, end + "Caliper", isFront ? car.frontCaliper : car.rearCaliper, level));
        }
        if (!caliper.children.empty()) hub.Add(caliper);
        return hub;
    }

    // The body that drives, what is seen of it, and the places where lights, flames and cameras hang.
    NodeText Car() const {
        NodeText top{m_model.name};
        top.like = m_model.carClass + "Car";
        top.changes.push_back({"Hull/MeshCollider.m_mesh", m_model.name + "_Hull"});
        NodeText body{"VisualBody"}, wheels{"VisualWheels"}, places{"Places"};
        for (int wheel = 0; wheel < 4; ++wheel) {
            const CarSet::Axle& axle = m_car.axles[wheel < 2 ? 0 : 1];
            const std::string name = std::string("Wheels/") + kWheelNames[wheel];
            top.changes.push_back(
                {name + ".position", ToText(Vector3(wheel % 2 ? axle.hub.x : -axle.hub.x, 0, axle.hub.z))});
            top.changes.push_back({name + "/WheelCollider.radius", ToText(axle.radius)});
            wheels.Add(Wheel(wheel, {0, 1, 2}));
        }
        std::string levels;
        for (int level = 0; level < 3; ++level) {
            const std::string title = "LOD" + std::to_string(level);
            body.Add(Body(level));
            std::string nodes = "VisualBody/" + title;
            for (const char* wheel : kWheelNames) {
                nodes += std::string(", VisualWheels/") + wheel + "/" + title;
                if (level < 2) nodes += std::string(", VisualWheels/") + wheel + "/Caliper/" + title;
            }
            levels += "\n    - {m_until: " + ToText(kUntil[level]) + ", m_nodes: [" + nodes + "]}";
        }
        top.parts = {"DetailLevels:\n  m_levels:" + levels};

        for (const auto& [place, at] : m_car.places) {
            std::string title = place;
            title[0] = char(std::toupper(title[0]));
            const auto isTaken = [&](const NodeText& node) { return node.name == title; };
            for (int i = 2; std::any_of(places.children.begin(), places.children.end(), isTaken); ++i)
                title = title.substr(0, title.find_first_of("23456789")) + std::to_string(i);
            places.Add({title}).position = at;
        }
        body.Add(places);
        top.Add(body);
        top.Add(wheels);
        return top;
    }

    // The same car in other colours.
    void WriteLook(const Look& look) {
        NodeText top{look.name};
        top.like = m_model.name;
        for (int level = 0; level < 3 && look.materials != m_looks[0].materials; ++level)
            top.changes.push_back({"VisualBody/LOD" + std::to_string(level) + "/MeshRenderer.m_materials",
                                   Own(m_car.levels[level].body, look.materials)});
        m_output.Write("templates/" + look.name + ".yaml", top.ToYaml());
    }

    Output& m_output;
    const CatalogueCar& m_model;
    const CarSet& m_car;
    std::vector<Look> m_looks;  // the factory's first
};

}  // namespace

void WriteCar(Output& output, const CatalogueCar& model, const Description& drawing) {
    const CarSet car = BuildCar(drawing);
    std::vector<Look> looks = WriteLooks(output, model, drawing);
    drawing.RefuseUnread();
    CarWriter(output, model, car, std::move(looks)).Write();
    output.Say("    " + std::to_string(car.levels[0].Triangles()) + ", " +
               std::to_string(car.levels[1].Triangles()) + " and " +
               std::to_string(car.levels[2].Triangles()) + " triangles; " + ToText(car.high.z - car.low.z) +
               " m long");
}

}  // namespace torvex::generator
