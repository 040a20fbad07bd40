#include "generator/cars/paint.h"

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

std::string PaintText(const Description& paint, const std::string& name, const Vector3& colour,
                      const Vector3& edge) {
    const Description second = paint["second"], stripe = paint["stripe"], decal = paint["decal"];
    const PaintKind& kind = FindKind(paint);
    std::string text = "material: paint\nvalues:\n";
    const auto set = [&](const std::string& value, const std::string& to) {
        text += "  " + value + ": " + to + "\n";
    };
    set("colour", ToText(colour));
    set("edgeColour", ToText(edge));
    set("edgePower", ToText(kind.edgePower));
    set("metallic", ToText(paint.Number("metallic", kind.metallic)));
    set("roughness", ToText(paint.Number("roughness", kind.roughness)));
    set("flakes", ToText(paint.Number("flakes", kind.flakes)));
    set("coat", ToText(kind.coat));
    set("coatRoughness", ToText(kind.coatRoughness));
    set("weave", kind.name == std::string("carbon") ? "1" : "0");
    set("secondColour", ToText(second.Triple("colour", Vector3(0.8f))));
    set("second", ToText(Vector4(second.Number("above", 9), second.Number("rise", 0), 0, second ? 1 : 0)));
    set("stripeColour", ToText(stripe.Triple("colour", Vector3(0.85f))));
    set("stripe", ToText(Vector4(stripe.Number("half", 0.25f), stripe.Number("gap", 0),
                                 stripe.Number("from", 0.3f), stripe ? 1 : 0)));
    for (const char* channel : {"Red", "Green", "Blue"}) {
        std::string key = channel;
        key[0] = char(std::tolower(key[0]));
        set(std::string("decal") + channel,
            ToText(Vector4(decal.Triple(key, Vector3(0.8f)), decal.Has(key) ? 1 : 0)));
    }
    if (decal) set("decal", name + "_Decals");
    return text;
}

std::string SolidText(const Vector3& colour, float metallic, float roughness) {
    return "material: solid\nvalues: {colour: " + ToText(colour) + ", metallic: " + ToText(metallic) +
           ", roughness: " + ToText(roughness) + "}\n";
}

}  // namespace

std::map<std::string, std::string> WritePaint(Output& output, const std::string& name,
                                              const Description& car) {
    std::map<std::string, std::string> materials;
    const auto write = [&](const std::string& slot, const std::string& text) {
        std::string title = slot;
        title[0] = char(std::toupper(title[0]));
        materials[slot] = name + "_" + title;
        output.Write("materials/" + materials[slot] + ".yaml", text);
    };
    const Description paint = car["paint"], plate = car["plate"];
    const Vector3 colour = paint.Triple("colour", {0.5f, 0.02f, 0.02f}),
                  second = paint.Triple("mirrors", colour);
    write("paint", PaintText(paint, name, colour, paint.Triple("edge", colour * 0.55f)));
    write("paint2", PaintText(paint, name, second, second * 0.6f));
    if (const Description decal = paint["decal"])
        output.Write("textures/" + name + "_Decals.png", DecalSheet(decal["shapes"]).ToPng());

    const Vector3 rim = paint.Triple("rim", Vector3(0.42f));
    const float metal = paint.Number("rimMetallic", 1), rough = paint.Number("rimRoughness", 0.22f);
    write("spoke", SolidText(rim, metal, rough));
    write("rim", SolidText(paint.Triple("lip", rim * 1.3f), metal, rough * 0.6f));
    write("barrel", SolidText(rim * 0.4f, 1, 0.4f));
    write("caliper", SolidText(paint.Triple("caliper", {0.6f, 0.02f, 0.01f}), 0, 0.3f));
    write("seat", SolidText(paint.Triple("seat", Vector3(0.03f)), 0, 0.55f));
    write("glass", "material: glass\nvalues: {colour: [0.004, 0.004, 0.004], opacity: " +
                       ToText(paint.Number("tint", 0.7f)) + "}\n");
    if (paint.Has("cage")) write("cage", SolidText(paint.Triple("cage", {}), 0, 0.35f));
    if (paint.Has("spring")) write("spring", SolidText(paint.Triple("spring", {}), 0, 0.35f));

    write("plate", "material: print\nvalues: {picture: " + name + "_Plate, roughness: 0.35}\n");
    output.Write("textures/" + name + "_Plate.png",
                 NumberPlate(plate.Text("text", "TORVEX"), plate.Triple("ground", Vector3(0.93f)),
                             plate.Triple("ink", Vector3(0.05f)))
                     .ToPng());
    return materials;
}

}  // namespace torvex::generator
