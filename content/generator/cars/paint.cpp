#include "generator/cars/paint.h"

#include "core/error.h"
#include "generator/node_text.h"
#include "generator/pictures/picture.h"

namespace torvex::generator {
namespace {

// The kinds of paint that a player can choose from.
struct PaintKind {
    const char* name;
    float metallic, roughness, flakes, coat, coatRoughness, edgePower;
};
constexpr PaintKind kPaintKinds[] = {
    {"solid", 0, 0.55f, 0, 1, 0.02f, 2.5f},          {"pearl", 0.40f, 0.40f, 0.5f, 1, 0.02f, 1.5f},
    {"matt", 0.25f, 0.52f, 0, 0.12f, 0.5f, 3},       {"metallic", 0.60f, 0.38f, 1, 1, 0.02f, 2.5f},
    {"special", 0.75f, 0.36f, 0.6f, 1, 0.02f, 1.1f}, {"foil", 1, 0.16f, 0, 0.3f, 0.08f, 3},
    {"carbon", 0.10f, 0.45f, 0, 1, 0.02f, 3}};

const PaintKind& FindKind(const Description& paint) {
    const std::string name = paint.Text("kind", "metallic");
    for (const PaintKind& kind : kPaintKinds)
        if (name == kind.name) return kind;
    paint["kind"].Refuse("no paint is called " + name);
}

struct Paint {
    Vector3 colour, edge;  // seen from the front, and at a flat angle
    struct Second {
        Vector3 colour{0.8f};
        float above = 9, rise = 0;  // metres over the ground, and how much more with each metre to the front
        bool isOn = false;
    } second;
    struct Stripe {
        Vector3 colour{0.85f};
        float half = 0.25f, gap = 0, from = 0.3f;  // metres from the middle, and over the ground
        bool isOn = false;
    } stripe;
    std::optional<Vector3> decals[3];  // one for each mask of the sheet
    std::string sheet;
};

std::string PaintText(const Description& paint, const Paint& look) {
    const PaintKind& kind = FindKind(paint);
    std::string text = "material: paint\nvalues:\n";
    const auto set = [&](const std::string& value, const std::string& to) {
        text += "  " + value + ": " + to + "\n";
    };
    set("colour", ToText(look.colour));
    set("edgeColour", ToText(look.edge));
    set("edgePower", ToText(kind.edgePower));
    set("metallic", ToText(paint.Number("metallic", kind.metallic)));
    set("roughness", ToText(paint.Number("roughness", kind.roughness)));
    set("flakes", ToText(paint.Number("flakes", kind.flakes)));
    set("coat", ToText(kind.coat));
    set("coatRoughness", ToText(kind.coatRoughness));
    set("weave", kind.name == std::string("carbon") ? "1" : "0");
    set("secondColour", ToText(look.second.colour));
    set("second", ToText(Vector4(look.second.above, look.second.rise, 0, look.second.isOn ? 1 : 0)));
    set("stripeColour", ToText(look.stripe.colour));
    set("stripe",
        ToText(Vector4(look.stripe.half, look.stripe.gap, look.stripe.from, look.stripe.isOn ? 1 : 0)));
    const char* channels[] = {"decalRed", "decalGreen", "decalBlue"};
    for (int i = 0; i < 3; ++i)
        set(channels[i], ToText(Vector4(look.decals[i].value_or(Vector3(0.8f)), look.decals[i] ? 1 : 0)));
    if (!look.sheet.empty()) set("decal", look.sheet);
    return text;
}

std::string SolidText(const Vector3& colour, float metallic, float roughness) {
    return "material: solid\nvalues: {colour: " + ToText(colour) + ", metallic: " + ToText(metallic) +
           ", roughness: " + ToText(roughness) + "}\n";
}

// ---------------------------------------------------------------- rivals

struct Livery {
    const char *body, *accent;
};
constexpr Livery kLiveries[] = {
    {"C92A1E", "F4F1E8"}, {"1D4E9E", "F2C430"}, {"F1EEE4", "D0301F"}, {"1B6A45", "EFE3C2"},
    {"F0BB18", "1B1C1F"}, {"E4641A", "A4D3E6"}, {"1A1B1E", "F08A1D"}, {"0F7E7C", "F6F4EC"},
    {"5C2E90", "BBDB3C"}, {"64AEDB", "14264F"}, {"DD4A7F", "F7F3EE"}, {"B4BAC1", "C9281F"},
    {"93BE38", "3C2166"}, {"6C1322", "DDA740"}, {"EADDBF", "1E6B4A"}, {"16264D", "F0592B"}};
constexpr int kRivals = 3;

uint32_t SeedOf(const std::string& name) {
    uint32_t seed = 5381;
    for (const char c : name) seed = seed * 33 + uint8_t(c);
    return seed;
}

// A race number in a disc on the doors, and one of four ways to lay the second colour.
Paint PaintRival(Output& output, const CatalogueCar& model, const Description& car, int rival) {
    constexpr int kCount = int(std::size(kLiveries));
    const uint32_t seed = SeedOf(model.name);
    int chosen = int(seed % kCount) + rival * 5;
    // Nobody races in the colour that the model is sold in.
    while (glm::distance(LightFromHex(kLiveries[chosen % kCount].body), model.colour) < 0.18f) ++chosen;
    const Livery& livery = kLiveries[chosen % kCount];
    Paint look;
    look.colour = LightFromHex(livery.body);
    look.edge = look.colour * 0.55f;
    const Vector3 accent = LightFromHex(livery.accent);

    // The number lies on the middle of the door; a car without doors has it between its wheels.
    Vector2 at(0.05f, 0.55f);
    float disc = 0.19f;
    if (const Description door = car["drawn"]["doors"]) {
        const Outline shape = door.Shape("shape");
        const float top = std::min(shape.High().y, car["body"].Number("belt", 0.9f)) - 0.03f;
        at = {(shape.Low().x + shape.High().x) / 2, (shape.Low().y + top) / 2 + 0.02f};
        disc = std::clamp((top - shape.Low().y) * 0.4f, 0.14f, 0.24f);
    }
    const std::string number = std::to_string(2 + (seed / 7 + uint32_t(rival) * 31) % 97);
    const auto place = [](const Vector2& p) { return "[" + ToText(p.x) + ", " + ToText(p.y) + "]"; };
    std::string shapes;
    const int pattern = int(seed / 16 + uint32_t(rival)) % 4;
    if (pattern == 0) look.stripe = {accent, 0.27f, 0.07f, 0.3f, true};
    if (pattern == 1) look.stripe = {accent, 0.16f, 0, 0.3f, true};
    if (pattern == 2) {  // a band that rises from the front wheel to the tail
        shapes += "- {area: side, mask: 0, shape: [[1.7, 0.34], [-2.6, 0.72], [-2.6, 0.95], [1.7, 0.44]]}\n";
        look.decals[0] = accent;
    }
    if (pattern == 3) look.second = {accent, at.y - disc * 0.55f, 0.03f, true};
    if (pattern == 3) std::swap(look.colour, look.second.colour);
    shapes += "- {area: side, kind: disc, mask: 1, at: " + place(at) + ", size: " + ToText(disc) + "}\n";
    shapes += "- {area: side, kind: text, mask: 2, at: " + place(at) + ", size: " + ToText(disc * 1.05f) +
              ", stroke: 0.2, text: \"" + number + "\"}\n";
    look.decals[1] = Vector3(0.82f);
    look.decals[2] = Vector3(0.02f);
    look.sheet = model.name + "_Decals" + std::to_string(rival + 1);
    output.Write("textures/" + look.sheet + ".png",
                 DecalSheet(Description::FromText(shapes, "a livery"), 512).ToPng());
    return look;
}

Paint PaintFactory(Output& output, const CatalogueCar& model, const Description& paint) {
    const Description second = paint["second"], stripe = paint["stripe"], decal = paint["decal"];
    Paint look;
    look.colour = model.colour;
    look.edge = paint.Triple("edge", look.colour * 0.55f);
    if (second)
        look.second = {second.Triple("colour", look.second.colour), second.Number("above", 9),
                       second.Number("rise", 0), true};
    if (stripe)
        look.stripe = {stripe.Triple("colour", look.stripe.colour), stripe.Number("half", 0.25f),
                       stripe.Number("gap", 0), stripe.Number("from", 0.3f), true};
    if (!decal) return look;
    const char* channels[] = {"red", "green", "blue"};
    for (int i = 0; i < 3; ++i)
        if (decal.Has(channels[i])) look.decals[i] = decal[channels[i]].Triple();
    look.sheet = model.name + "_Decals";
    output.Write("textures/" + look.sheet + ".png", DecalSheet(decal["shapes"], 1024).ToPng());
    return look;
}

}  // namespace

Vector3 LightFromHex(const std::string& hex) {
    if (hex.size() != 6 || hex.find_first_not_of("0123456789abcdefABCDEF") != std::string::npos)
        throw ContentError("\"" + hex + "\" is no colour; six digits such as E8A33D are expected");
    const auto channel = [&](size_t i) {
        return std::pow(float(std::stoi(hex.substr(i * 2, 2), nullptr, 16)) / 255, 2.2f);
    };
    return {channel(0), channel(1), channel(2)};
}

std::vector<Look> WriteLooks(Output& output, const CatalogueCar& model, const Description& car) {
    std::vector<Look> looks{{model.name + "__Factory", {}}};
    const auto write = [&](Look& look, const std::string& slot, const std::string& text,
                           const std::string& end = "") {
        std::string title = slot;
        title[0] = char(std::toupper(title[0]));
        look.materials[slot] = model.name + "_" + title + end;
        output.Write("materials/" + look.materials[slot] + ".yaml", text);
    };
    const auto solid = [&](const std::string& slot, const Vector3& colour, float metallic, float roughness) {
        write(looks[0], slot, SolidText(colour, metallic, roughness));
    };
    const Description paint = car["paint"], plate = car["plate"];
    const Vector3 rim = paint.Triple("rim", Vector3(0.42f));
    const float metal = paint.Number("rimMetallic", 1), rough = paint.Number("rimRoughness", 0.22f);
    solid("spoke", rim, metal, rough);
    solid("rim", paint.Triple("lip", rim * 1.3f), metal, rough * 0.6f);
    solid("barrel", rim * 0.4f, 1, 0.4f);
    solid("caliper", paint.Triple("caliper", {0.6f, 0.02f, 0.01f}), 0, 0.3f);
    solid("seat", paint.Triple("seat", Vector3(0.03f)), 0, 0.55f);
    if (paint.Has("cage")) solid("cage", paint.Triple("cage", {}), 0, 0.35f);
    if (paint.Has("spring")) solid("spring", paint.Triple("spring", {}), 0, 0.35f);
    write(looks[0], "glass",
          "material: glass\nvalues: {colour: [0.004, 0.004, 0.004], opacity: " +
              ToText(paint.Number("tint", 0.7f)) + "}\n");
    write(looks[0], "plate",
          "material: print\nvalues: {picture: " + model.name + "_Plate, roughness: 0.35}\n");
    output.Write("textures/" + model.name + "_Plate.png",
                 NumberPlate(plate.Text("text", model.maker.substr(0, 2) + " " + model.year),
                             plate.Triple("ground", Vector3(0.93f)), plate.Triple("ink", Vector3(0.05f)))
                     .ToPng());

    const auto lay = [&](Look& look, const Paint& colours, const std::string& end) {
        write(look, "paint", PaintText(paint, colours), end);
        Paint mirrors;
        mirrors.colour = end.empty() ? paint.Triple("mirrors", colours.colour) : colours.colour;
        mirrors.edge = mirrors.colour * 0.6f;
        write(look, "paint2", PaintText(paint, mirrors), end);
    };
    for (int i = 0; i < kRivals; ++i) {
        Look rival{model.name + "__Rival" + std::to_string(i + 1), looks[0].materials};
        lay(rival, PaintRival(output, model, car, i), std::to_string(i + 1));
        looks.push_back(std::move(rival));
    }
    lay(looks[0], PaintFactory(output, model, paint), "");
    return looks;
}

}  // namespace torvex::generator
