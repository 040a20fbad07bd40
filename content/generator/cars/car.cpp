#include "generator/cars/car.h"

#include <chrono>

#include "generator/cars/inspection.h"
#include "generator/cars/parts.h"
#include "generator/cars/wheel.h"
#include "generator/forms/shapes.h"

namespace torvex::generator {

size_t CarModel::Triangles() const {
    return body.Triangles() + 2 * (frontWheel.Triangles() + rearWheel.Triangles() + frontCaliper.Triangles() +
                                   rearCaliper.Triangles());
}

namespace {

// Over the bonnet, before the grille and behind the tail.
void FindCameraPlaces(CarSet& set) {
    constexpr float kAbove = 0.24f, kBefore = 0.1f;  // metres from the skin
    const Mesh& body = set.levels[0].body;
    Vector3 low, high;
    body.Bounds(low, high);
    const float bonnet = set.axles[0].hub.z - 0.1f;
    // A flat one may have no vertex so near; then only the car's floor is found.
    float top = 0;
    for (float reach = 0.15f; top < 1.5f * set.axles[0].hub.y && reach < 1; reach *= 2)
        for (const Vertex& v : body.vertices)
            if (std::abs(v.position.x) < 0.4f && std::abs(v.position.z - bonnet) < reach)
                top = std::max(top, v.position.y);
    set.places.push_back({"cameraLocationBonnet", {0, top + kAbove, bonnet}});
    set.places.push_back({"cameraLocationGrill", {0, 0.55f, high.z + kBefore}});
    set.places.push_back({"cameraLocationLookBackClose", {0, 1, low.z - kBefore}});
}

// Whether a point of the front or the rear belongs to a lamp in the skin, not to one on the roof or on a bar.
bool IsInDrawnLamp(const Description& car, const Vector3& at) {
    for (const std::string& name : car["drawn"].Names()) {
        const Description d = car["drawn"][name];
        const bool isLamp = d.Text("kind", "panel") == "lamp" && d.Text("back", "") != "indicator";
        if ((isLamp || d.Has("eyes")) && d.Text("view", "side") == (at.z > 0 ? "front" : "rear") &&
            d.Shape("shape").Distance({at.x, at.y}) < 0.02f)
            return true;
    }
    return false;
}

void FindPlaces(CarSet& set, const Body& form, const Description& car) {
    const Mesh& body = set.levels[0].body;
    // The middle of the lamps on the right side. Those that are put on count only where the skin has none.
    for (const auto& [lamp, lens] : {std::pair("headlight", "eye"), std::pair("brakelight", "tail")}) {
        Vector3 sum[2]{};
        float count[2]{};
        for (const auto& [slot, corners] : body.slots)
            if (slot == lamp || slot == lens ||
                (slot == "lampglass" && !body.slots.contains(lamp) && !body.slots.contains(lens)))
                for (uint32_t i : corners)
                    if (const Vector3& at = body.vertices[i].position;
                        at.x > 0 && (at.z > 0) == (lamp[0] == 'h')) {
                        const bool isDrawn = IsInDrawnLamp(car, at);
                        sum[isDrawn] += at, ++count[isDrawn];
                    }
        const bool hasDrawn = count[true] > 0;
        if (count[hasDrawn] > 0) set.places.push_back({lamp, sum[hasDrawn] / count[hasDrawn]});
    }
    for (const Description& e : car["exhausts"]) {
        const Vector3 at = ExhaustAt(form, e);
        set.places.push_back({"exhaust", at});
        if (at.x != 0) set.places.push_back({"exhaust", at * Vector3(-1, 1, 1)});
    }
    if (car.Has("cockpit")) {
        Vector3 seat = car["cockpit"].Triple("seat", {0.36f, 0.32f, -0.15f});
        set.places.push_back({"eye", seat + Vector3(-2.0f * seat.x, 0.62f, -0.12f)});
    }
    FindCameraPlaces(set);
}

// A model may be longer, wider or taller than the one that it is like. Wheels stay round.
void Stretch(CarSet& set, const Vector3& size) {
    for (Mesh* body : {&set.levels[0].body, &set.levels[1].body, &set.levels[2].body, &set.distantBody})
        for (Vertex& v : body->vertices) {
            v.position *= size;
            v.normal = glm::normalize(v.normal / size);
        }
    for (CarSet::Axle& axle : set.axles) axle.hub *= Vector3(size.x, 1, size.z);
    for (auto& [name, place] : set.places) place *= size;
}

// A drawing may settle what drives. Else it follows the body.
void SettleWhatDrives(CarSet& set, const Description& drives) {
    const auto out = [](const CarSet::Axle& axle) { return axle.hub.x + axle.width / 2; };
    set.hull = {std::max(out(set.axles[0]), out(set.axles[1])) + 0.03f, set.low.z, set.high.z,
                set.high.y - 0.1f};
    if (!drives) return;
    for (int rear = 0; rear < 2; ++rear) set.axles[rear].hub.x = drives["hubs"].Number(size_t(rear));
    const Description hull = drives["hull"];
    set.hull = {hull.Number(0), hull.Number(1), hull.Number(2), hull.Number(3)};
}

}  // namespace

CarSet BuildCar(const Description& car, const std::string& maker) {
    auto start = std::chrono::steady_clock::now();
    CarSet set;
    Body body(car);
    const BodyShape& shape = body.Field().Shape();
    const Description& wheels = car["wheels"];
    const auto assemble = [](Mesh half, const Mesh& parts, const Mesh& middle) {
        Mesh whole;
        half.Append(parts);
        whole.Append(half);
        whole.AppendMirrored(half);
        whole.Append(middle);
        return whole;
    };
    Mesh parts, middle;
    for (int detail = 0; detail < 3; ++detail) {
        CarModel& model = set.levels[detail];
        for (int rear = 0; rear < 2; ++rear) {
            const Description& w = wheels[rear ? "rear" : "front"];
            const auto& arch = rear ? shape.rear : shape.front;
            float radius = w.Number("radius", 0.34f);
            WheelSize size{radius, w.Number("width", 0.25f), w.Number("rim", radius * 0.74f)};
            (rear ? model.rearWheel : model.frontWheel) = BuildWheel(size, wheels["style"], detail);
            (rear ? model.rearCaliper : model.frontCaliper) = BuildCaliper(size, wheels["style"], detail);
            // The tyre stands just inside the lip of the arch.
            float lip = 9.0f;
            for (float a : {0.35f, 0.8f, 1.57f, 2.34f, 2.79f})
                lip = std::min(lip, body.SideAt(arch.y + std::sin(a) * (arch.radius + 0.01f),
                                                arch.z + std::cos(a) * (arch.radius + 0.01f)));
            if (w.Has("track"))
                lip =
                    w.Number("track", 1.5f) * 0.5f + size.width * 0.5f;  // open wheels stand beside the body
            Vector3 hub(lip - size.width * 0.5f - w.Number("inset", 0.012f), radius, arch.z);
            set.axles[rear] = {hub, size.radius, size.width, w.Has("track")};
        }
        // The skin gets what the parts leave of the budget.
        parts = middle = {};
        AddHalfParts(parts, body, car, detail);
        AddMiddleParts(middle, body, car, maker, detail);
        size_t taken = model.Triangles() + parts.Triangles() * 2 + middle.Triangles(),
               least = kTriangles[detail] / 4;
        model.body = assemble(body.Half((std::max(kTriangles[detail], taken + least) - taken) / 2, detail),
                              parts, middle);
    }
    constexpr size_t kDistantSkin = 500;  // triangles
    set.distantBody = assemble(body.Half(kDistantSkin / 2, 2), parts, middle);
    set.fender = BuildSteeredFender(car);
    set.plates = {car["plate"].Has("front"), car["plate"].Has("rear")};
    FindPlaces(set, body, car);
    Stretch(set, car.Triple("size", Vector3(1)));
    set.levels[0].body.Bounds(set.low, set.high);
    SettleWhatDrives(set, car["drives"]);
    set.milliseconds =
        std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    if (const std::string fault = Inspect(set, car.Has("open")); !fault.empty()) car.Refuse(fault);
    return set;
}

}  // namespace torvex::generator
