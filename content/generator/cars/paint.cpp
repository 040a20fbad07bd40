/*
 * Turns the paint entry of a car's drawing into the colours the game loads: variants as JSON,
 * decal sheets and the number plate as pictures, materials as YAML. WriteLooks starts each variant
 * from FactoryColours, lets PaintFactory or PaintRival lay decals over it, and then writes it.
 * Decals made here are put together as text in the drawing's own notation, so that they go through
 * the same DecalSheet as shapes drawn by hand. Red, green and blue of a sheet are masks that the
 * variant's tints colour. Colours are kept as light until FromLight takes their root.
 */
#include "generator/cars/paint.h"

#include "core/error.h"
#include "core/json.h"
#include "generator/node_text.h"
#include "generator/pictures/picture.h"

namespace torvex::generator {
namespace {

using game::CarPaintLibrary;
using game::CarVariant;

// The shaders of cars square their colours.
Colour FromLight(const Vector3& light, float alpha = 1) {
    // A light of 0.25 is stored as 0.5, which the shader squares back. The clamp comes first, as
    // the root of a negative number is NaN; callers may also pass values above 1, such as a lip at
    // 1.3 times the rim.
    const Vector3 root = glm::sqrt(glm::clamp(light, 0.0f, 1.0f));
    return {root.x, root.y, root.z, alpha};
}

CarPaintLibrary::ColorProperties Tint(const Vector3& colour, float metallic = 0, float roughness = 0.4f) {
    const Vector3 specular = Lerp(Vector3(0.04f), colour, metallic);
    return {"Factory", FromLight(colour * Lerp(1, 0.25f, metallic)), FromLight(specular), roughness};
}

// ---------------------------------------------------------------- paint

struct PaintKind {
    const char* name;
    // The metallic number is the part of the colour that moves from diffuse to specular. Flakes
    // and coat run from 0 to 1 in the table and are scaled by 0.3 and 0.05 in Paint.
    float metallic, roughness, flakes, coat, coatRoughness, edgePower;
};
constexpr PaintKind kPaintKinds[] = {{"solid", 0, 0.55f, 0, 1, 0.02f, 2.5f},
                                     {"pearl", 0.40f, 0.40f, 0.5f, 1, 0.02f, 1.5f},
                                     {"matt", 0.25f, 0.52f, 0, 0.6f, 0.5f, 3},
                                     {"metallic", 0.60f, 0.38f, 1, 1, 0.02f, 2.5f},
                                     {"special", 0.75f, 0.36f, 0.6f, 1, 0.02f, 1.1f},
                                     {"foil", 1, 0.16f, 0, 0.3f, 0.08f, 3},
                                     {"carbon", 0, 0.4f, 0, 1, 0.02f, 3}};

// The loop copies the table's entry, so a drawing's own numbers change this car alone. The coat
// and the edge come from the table. Refuse must not return, as no value follows it.
PaintKind KindOf(const Description& paint) {
    const std::string name = paint.Text("kind", "metallic");
    for (PaintKind kind : kPaintKinds) {
        if (name != kind.name) continue;
        kind.metallic = paint.Number("metallic", kind.metallic);
        kind.roughness = paint.Number("roughness", kind.roughness);
        kind.flakes = paint.Number("flakes", kind.flakes);
        return kind;
    }
    paint["kind"].Refuse("no paint is called " + name);
}

CarPaintLibrary::PaintMaterialProperties Finish(const PaintKind& kind) {
    using Body = CarPaintLibrary::eBodyMaterial;
    // Carbon is asked for first, because a drawing may give it a metallic number. The second test
    // goes by the final number: "solid" with metallic 0.1 counts as metallic paint.
    const Body body = kind.name == std::string("carbon") ? Body::CARBON_FIBRE
                      : kind.metallic > 0                ? Body::METALLIC
                                                         : Body::GLOSS;
    return {"Factory", body, kind.roughness, kind.coatRoughness * 1.5f, kind.coatRoughness};
}

// Seen from the front, and at a flat angle. The diffuse part is told larger by what the flakes will take from it.
CarPaintLibrary::PaintColorProperties Paint(const PaintKind& kind, const Vector3& colour,
                                            const Vector3& edge) {
    const float coat = 0.05f * kind.coat;
    const auto diffuse = [&](const Vector3& light) {
        // What coat and flakes reflect is missing from the diffuse light, so that is divided by
        // the rest. Grey 0.5 with metallic 0.6 and a full coat leaves 1 - 0.05 - 0.3 = 0.65, and
        // 0.5 * 0.4 / 0.65 gives 0.31. The least divisor of 0.05 covers bright metal, where the
        // rest may reach 0 or less.
        const float left = 1 - coat - kind.metallic * std::max({light.x, light.y, light.z});
        return FromLight(light * (1 - kind.metallic) / std::max(left, 0.05f));
    };
    return {"Factory",
            diffuse(colour),
            diffuse(edge),
            kind.edgePower,
            FromLight(colour * kind.metallic),
            FromLight(edge * kind.metallic),
            kind.edgePower,
            220,
            0.3f * kind.flakes,
            FromLight(Vector3(coat))};
}

// ---------------------------------------------------------------- shapes on the decal sheet; metres

std::string Patch(const char* area, int mask, const std::vector<Vector2>& corners) {
    std::string shape;
    for (const Vector2& corner : corners) shape += (shape.empty() ? "" : ", ") + ToText(corner);
    return std::string("- {area: ") + area + ", mask: " + std::to_string(mask) + ", shape: [" + shape +
           "]}\n";
}
std::string Rectangle(const char* area, int mask, const Vector2& low, const Vector2& high) {
    return Patch(area, mask, {low, {high.x, low.y}, high, {low.x, high.y}});
}
std::string Disc(const char* area, int mask, const Vector2& at, float radius, float ring = 0) {
    return std::string("- {area: ") + area + ", kind: disc, mask: " + std::to_string(mask) +
           ", at: " + ToText(at) + ", size: " + ToText(radius) + ", ring: " + ToText(ring) + "}\n";
}
std::string Number(int mask, const Vector2& at, float height, const std::string& digits) {
    return "- {area: side, kind: text, mask: " + std::to_string(mask) + ", at: " + ToText(at) +
           ", size: " + ToText(height) + ", text: \"" + digits + "\"}\n";
}

// Over nose, bonnet, roof and tail, from a height up; a pair when there is a gap.
std::string Stripes(float half, float gap, float from) {
    std::string shapes;
    // With half 0.27 and gap 0.07 the bands run from 0.07 to 0.27 and from -0.27 to -0.07. Without
    // a gap the first covers the full width, and the second lies within it.
    for (const Vector2 across : {Vector2(gap > 0 ? gap : -half, half), Vector2(-half, -gap)}) {
        shapes += Rectangle("top", 0, {across.x, -3}, {across.y, 3});
        for (const char* end : {"front", "rear"})
            shapes += Rectangle(end, 0, {across.x, from}, {across.y, 3});
    }
    return shapes;
}

// What reaches an end of the car at its sides goes on round the corner, at the same height.
std::string RoundCorners(const Description& shapes, const CarSet& car) {
    // Cuts side outlines with an upright line shortly before the end and lays a rectangle between
    // the lowest and highest crossing over the end. RisingBand cut at -2.1 is met at 0.68 and
    // 0.89, so the rear gets a band between those heights. Discs and texts are passed over.
    constexpr float kCorner = 0.15f;  // metres before the end
    std::string ends;
    for (const Description& s : shapes) {
        if (s.Text("area", "side") != "side" || s.Text("kind", "outline") != "outline") continue;
        const std::vector<Vector2> points = s.Shape("shape").Points();
        for (const auto& [end, along] :
             {std::pair("front", car.high.z - kCorner), std::pair("rear", car.low.z + kCorner)}) {
            // They start the wrong way round, so that without a crossing low stays above high and
            // no rectangle is added.
            float low = 9, high = -9;
            for (size_t i = 0; i < points.size(); ++i) {
                const Vector2 a = points[i], b = points[(i + 1) % points.size()];
                // An edge counts if its ends lie on different sides of the line. That leaves out
                // upright edges, for which the division below would be by zero. A corner right on
                // the line counts as lying in front of it.
                if ((a.x < along) == (b.x < along)) continue;
                const float y = a.y + (b.y - a.y) * (along - a.x) / (b.x - a.x);
                low = std::min(low, y), high = std::max(high, y);
            }
            if (low < high) ends += Rectangle(end, int(s.Number("mask", 0)), {-1.2f, low}, {1.2f, high});
        }
    }
    return ends;
}

// From the front wheel up to the tail.
std::string RisingBand() {
    return Patch("side", 0, {{1.7f, 0.34f}, {-2.6f, 0.72f}, {-2.6f, 0.95f}, {1.7f, 0.44f}});
}

std::string Chequers(const char* area, const Vector2& low, int columns, int rows, float side) {
    std::string shapes;
    // Odd columns start one row later, so squares meet at their corners alone: of three rows,
    // column 0 fills 0 and 2, column 1 fills row 1.
    for (int column = 0; column < columns; ++column)
        for (int row = column % 2; row < rows; row += 2) {
            const Vector2 corner = low + Vector2(column, row) * side;
            shapes += Rectangle(area, 0, corner, corner + side);
        }
    return shapes;
}

Picture Sheet(const std::string& shapes, int pixels, float lift = 0) {
    if (shapes.empty()) return Picture(pixels, pixels);
    return DecalSheet(Description::FromText(shapes, "a decal"), pixels, lift);
}

// Between sill and windows, where a number has most room; a car without doors has it between its wheels.
struct Door {
    float along = 0.05f, low = 0, top = 0;

    // Takes the floor and the shoulder where no doors are drawn. Else the door's outline sets the
    // middle and the lower end, and the belt cuts its top: an outline up to 1.2 m with a belt at
    // 0.9 m ends at 0.87 m.
    explicit Door(const Description& car) {
        const Description body = car["body"], door = car["drawn"]["doors"];
        if (!door) {
            low = body.Drawn("floor", 0.15f)(along);
            top = body.Drawn("shoulder", 0.85f)(along) - 0.04f;
            return;
        }
        const Outline shape = door.Shape("shape");
        along = (shape.Low().x + shape.High().x) / 2;
        low = shape.Low().y;
        top = std::min(shape.High().y, body.Number("belt", 0.9f)) - 0.03f;
    }
    Vector2 Middle() const { return {along, (low + top) / 2 + 0.02f}; }
};

constexpr Vector2 kShopDoor(0.05f, 0.55f);  // the middle of the doors that the shop's decals are drawn for

// Metres by which the decal sheet lies higher than on others. A car that stands high would have its sill there.
float DecalLift(const Description& car) {
    // Zero for a floor up to 0.4 m; above that, a door whose middle lies at 0.95 m gives 0.4. The
    // car's sheets and its paint material have to get the same lift, or shapes would land at the
    // wrong height.
    return car["body"].Drawn("floor", 0.15f)(0) > 0.4f ? Door(car).Middle().y - kShopDoor.y : 0;
}

// The red mask on a faint car, from above and from its right. All white: the shop tints it with the decal's colour.
Picture Thumbnail(const Picture& sheet) {
    constexpr int kPixels = 256, kSamples = 3;
    constexpr float kMetres = 4.7f, kPlanAt = 1.3f, kGroundAt = 4.25f;  // from the top of the picture
    constexpr float kBody = 0.3f, kGlass = 0.12f, kTyre = 0.5f;
    // Along the car, and to its right or upwards; the third number rounds a corner.
    const Outline plan(
        {{{-2.1f, -0.84f}, 0.4f}, {{2.1f, -0.84f}, 0.6f}, {{2.1f, 0.84f}, 0.6f}, {{-2.1f, 0.84f}, 0.4f}});
    const Outline windscreen(
        {{{0.3f, -0.55f}, 0.08f}, {{0.85f, -0.68f}, 0.2f}, {{0.85f, 0.68f}, 0.2f}, {{0.3f, 0.55f}, 0.08f}});
    const Outline backlight({{{-1.4f, -0.6f}, 0.15f},
                             {{-0.95f, -0.52f}, 0.08f},
                             {{-0.95f, 0.52f}, 0.08f},
                             {{-1.4f, 0.6f}, 0.15f}});
    const Outline side({{{-2.1f, 0.22f}, 0.1f},
                        {{2.1f, 0.2f}, 0.1f},
                        {{2.1f, 0.68f}, 0.25f},
                        {{0.9f, 0.9f}, 0.1f},
                        {{0.25f, 1.33f}, 0.35f},
                        {{-0.9f, 1.33f}, 0.5f},
                        {{-1.55f, 0.96f}, 0.1f},
                        {{-2.1f, 0.92f}, 0.15f}});
    const Outline windows(
        {{{-1.2f, 0.95f}, 0.02f}, {{0.65f, 0.92f}, 0.02f}, {{0.17f, 1.23f}, 0.15f}, {{-0.78f, 1.23f}, 0.2f}});

    // The sheet is 6.144 m wide with the car's middle at half of that: in 1024 pixels, 0 m along
    // falls on column 512. The row is cut to a whole number before it is multiplied, or its
    // fraction would shift the column. Callers stay within the outlines of the car, which lie
    // inside the sheet, so no bounds are checked.
    const auto inkAt = [&](float along, float row) {  // the row of the sheet, in metres
        const float scale = float(sheet.width) / 6.144f;
        const size_t pixel = size_t(row * scale) * size_t(sheet.width) + size_t((3.072f + along) * scale);
        return Lerp(kBody, 1, float(sheet.rgba[pixel * 4]) / 255);
    };
    // The order decides: the view from above first, then the wheels, then the side. Wheels come
    // before the side because their clear ring, from 0.33 to 0.39 m round the hub, has to cut into
    // it. The absolute value lets one hub stand for both wheels.
    const auto coverAt = [&](float along, float down) -> float {
        if (const Vector2 p(along, down - kPlanAt); plan.Distance(p) < 0)
            return windscreen.Distance(p) < 0 || backlight.Distance(p) < 0 ? kGlass
                                                                           : inkAt(along, 3.51f + p.y);
        const Vector2 p(along, kGroundAt - down);
        const float fromHub = glm::distance(Vector2(std::fabs(along), p.y), Vector2(1.3f, 0.33f));
        if (fromHub < 0.39f) return fromHub > 0.33f ? 0 : fromHub > 0.19f ? kTyre : kGlass;
        return side.Distance(p) >= 0 ? 0 : windows.Distance(p) < 0 ? kGlass : inkAt(along, 2.52f - p.y);
    };

    Picture picture(kPixels, kPixels, Vector4(1, 1, 1, 0));
    for (int pixel = 0; pixel < kPixels * kPixels; ++pixel) {
        float cover = 0;
        for (int i = 0; i < kSamples * kSamples; ++i) {
            const Vector2 inside = (Vector2(i % kSamples, i / kSamples) + 0.5f) / float(kSamples);
            const Vector2 at = (Vector2(pixel % kPixels, pixel / kPixels) + inside) * (kMetres / kPixels);
            cover += coverAt(at.x - kMetres / 2, at.y) / (kSamples * kSamples);
        }
        picture.rgba[size_t(pixel) * 4 + 3] = uint8_t(Clamp01(cover) * 255 + 0.5f);
    }
    return picture;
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

// Multiplies by 33 for each letter and may wrap round, which is well defined for unsigned numbers.
// The same name gives the same seed on any platform, which std::hash doesn't promise, so a car
// keeps its rivals. The cast makes letters beyond ASCII independent of the sign of char.
uint32_t SeedOf(const std::string& name) {
    uint32_t seed = 5381;
    for (const char c : name) seed = seed * 33 + uint8_t(c);
    return seed;
}

// A race number in a disc on the doors, and one of four ways to lay the second colour.
void PaintRival(Output& output, const CatalogueCar& model, const Description& car, const CarSet& set,
                int rival, CarVariant& variant) {
    constexpr int kCount = int(std::size(kLiveries));
    const uint32_t seed = SeedOf(model.name);
    // Rivals start five liveries apart: with seed % 16 = 14 they begin at 14, 19 and 24, which
    // wrap to 14, 3 and 8. A colour too near to the model's own sends a rival on to the next
    // entry. Another order or length of the table gives the cars other liveries.
    int chosen = int(seed % kCount) + rival * 5;
    // Nobody races in the colour that the model is sold in.
    while (glm::distance(LightFromHex(kLiveries[chosen % kCount].body), model.colour) < 0.18f) ++chosen;
    const Livery& livery = kLiveries[chosen % kCount];
    const Vector3 body = LightFromHex(livery.body);

    const Door door(car);
    const Vector2 at = door.Middle();
    const float disc = std::clamp((door.top - door.low) * 0.4f, 0.12f, 0.24f);
    // Numbers run from 2 to 98. Steps of 31 under a modulus of 97 give the three rivals different
    // ones.
    const std::string number = std::to_string(2 + (seed / 7 + uint32_t(rival) * 31) % 97);
    const float skirt = at.y - disc * 0.55f;
    const std::string patterns[] = {Stripes(0.27f, 0.07f, 0.3f), Stripes(0.16f, 0, 0.3f), RisingBand(),
                                    Rectangle("side", 0, {-3, 0}, {3, skirt})};
    // The seed is divided by 16 first, so that the pattern doesn't hang on the same remainder as
    // the livery. Consecutive rivals get different patterns.
    const std::string pattern = patterns[(seed / 16 + uint32_t(rival)) % 4];
    // Pattern, disc and digits use masks 0, 1 and 2, which the tints below colour with the accent,
    // near white and near black. Stripes already cover the ends, so RoundCorners adds something to
    // the two side patterns alone.
    const std::string shapes = pattern + RoundCorners(Description::FromText(pattern, "a decal"), set) +
                               Disc("side", 1, at, disc) + Number(2, at, disc * 0.98f, number);

    variant.DefaultColorProperties = Paint(KindOf(car["paint"]), body, body * 0.55f);
    variant.WingMirrorPropertyOverrides.CustomColors = false;
    variant.DecalAlbedo = model.name + "_Decals" + std::to_string(rival + 1);
    variant.DecalOpacities = {1, 1, 1, 0};
    variant.DecalQuadTint1 = Tint(LightFromHex(livery.accent));
    variant.DecalQuadTint2 = Tint(Vector3(0.82f));
    variant.DecalQuadTint3 = Tint(Vector3(0.02f));
    output.Write("textures/" + variant.DecalAlbedo + ".png", Sheet(shapes, 512, DecalLift(car)).ToPng());
}

// Red, green and blue of the sheet are the drawing's three masks; alpha holds its stripes.
void PaintFactory(Output& output, const CatalogueCar& model, const Description& drawing, const CarSet& car,
                  CarVariant& variant) {
    constexpr int kPixels = 1024;
    const Description stripe = drawing["paint"]["stripe"], decal = drawing["paint"]["decal"];
    if (!stripe && !decal) return;
    const float lift = DecalLift(drawing);
    Picture sheet = DecalSheet(decal["shapes"], kPixels, lift);
    // Stripes are drawn into the red of a sheet of their own and moved to alpha below, the fourth
    // mask.
    const Picture stripes = stripe ? Sheet(Stripes(stripe.Number("half", 0.25f), stripe.Number("gap", 0),
                                                   stripe.Number("from", 0.3f)),
                                           kPixels, lift)
                                   : Picture(kPixels, kPixels);
    const Picture ends = Sheet(RoundCorners(decal["shapes"], car), kPixels, lift);
    for (size_t i = 0; i < sheet.rgba.size(); i += 4) {
        for (size_t mask = i; mask < i + 3; ++mask)
            sheet.rgba[mask] = std::max(sheet.rgba[mask], ends.rgba[mask]);
        sheet.rgba[i + 3] = stripes.rgba[i];
    }

    variant.DecalAlbedo = model.name + "_Decals";
    // A mask whose colour the drawing doesn't name gets opacity 0, so it doesn't matter that its
    // tint is empty.
    variant.DecalOpacities = Vector4(decal.Has("red"), decal.Has("green"), decal.Has("blue"), 1);
    variant.DecalQuadTint1 = Tint(decal.Triple("red", {}));
    variant.DecalQuadTint2 = Tint(decal.Triple("green", {}));
    variant.DecalQuadTint3 = Tint(decal.Triple("blue", {}));
    variant.DecalQuadTint4 = Tint(stripe.Triple("colour", Vector3(0.85f)));
    output.Write("textures/" + variant.DecalAlbedo + ".png", sheet.ToPng());
}

// ---------------------------------------------------------------- materials

std::map<std::string, std::string> WriteMaterials(Output& output, const CatalogueCar& model,
                                                  const Description& car) {
    std::map<std::string, std::string> materials;
    const auto write = [&](const std::string& slot, const char* shader, const std::string& values) {
        materials[slot] = model.name + "_" + char(std::toupper(slot[0])) + slot.substr(1);
        output.Write("materials/" + materials[slot] + ".yaml",
                     std::string("material: ") + shader + "\nvalues: {" + values + "}\n");
    };
    // The four numbers of "second" are the height above which the second colour is wanted, its
    // rise, the decal lift and a switch. Without a second colour the height is 9 m, above any car,
    // and the switch is 0.
    const Description paint = car["paint"], plate = car["plate"], second = paint["second"];
    // A roof in a second colour belongs to the body, and stays under any paint.
    write("paint", "car_paint",
          "secondColour: " + ToText(second.Triple("colour", Vector3(0.8f))) + ", second: " +
              ToText(Vector4(second.Number("above", 9), second.Number("rise", 0), DecalLift(car),
                             second ? 1 : 0)));
    write("seat", "car_detail",
          "colour: " + ToText(paint.Triple("seat", Vector3(0.03f))) + ", roughness: 0.55");
    for (const char* slot : {"cage", "spring"})
        if (paint.Has(slot))
            write(slot, "car_detail", "colour: " + ToText(paint.Triple(slot, {})) + ", roughness: 0.35");
    write("plate", "car_detail",
          "BADGE: true, colour: [1, 1, 1], albedo: " + model.name + "_Plate, roughness: 0.35");
    // The file name has to match the albedo named above. Without a text of its own the plate shows
    // the maker's first two letters, a space and the year.
    output.Write("textures/" + model.name + "_Plate.png",
                 NumberPlate(plate.Text("text", model.maker.substr(0, 2) + " " + model.year),
                             plate.Triple("ground", Vector3(0.93f)), plate.Triple("ink", Vector3(0.05f)))
                     .ToPng());
    return materials;
}

// To the digit where the car's template has its wheels.
Vector3 WheelOffsets(const CarSet::Axle& axle) {
    // Goes through text and back, so that the numbers are rounded just as ToText rounds them; the
    // height is left at 0.
    return {std::stof(ToText(axle.hub.x)), 0, std::stof(ToText(axle.hub.z))};
}

}  // namespace

Vector3 LightFromHex(const std::string& hex) {
    // Checked before std::stoi, which would accept signs and spaces or throw an error of its own.
    // The digits 80 give 128 / 255 to the power of 2.2, about 0.22.
    if (hex.size() != 6 || hex.find_first_not_of("0123456789abcdefABCDEF") != std::string::npos)
        throw ContentError("\"" + hex + "\" is no colour; six digits such as E8A33D are expected");
    const auto channel = [&](size_t i) {
        return std::pow(float(std::stoi(hex.substr(i * 2, 2), nullptr, 16)) / 255, 2.2f);
    };
    return {channel(0), channel(1), channel(2)};
}

// The common start for the factory's car and its rivals. Entries missing from the drawing fall
// back on the body's colour or a fixed value: the edge on 0.55 of the colour, the mirrors on the
// colour itself, and these are then flagged as not custom.
CarVariant FactoryColours(const Vector3& colour, const Description& paint) {
    CarVariant variant;
    const PaintKind kind = KindOf(paint);
    variant.DefaultMaterialProperties = Finish(kind);
    variant.DefaultColorProperties = Paint(kind, colour, paint.Triple("edge", colour * 0.55f));
    const Vector3 mirrors = paint.Triple("mirrors", colour);
    variant.WingMirrorColorProperties = Paint(kind, mirrors, mirrors * 0.6f);
    variant.WingMirrorPropertyOverrides = {.CustomColors = paint.Has("mirrors"), .NoDecals = true};
    variant.DecalQuadTint = true;

    variant.WindowBaseColors = {"Factory", FromLight(Vector3(0.004f), paint.Number("tint", 0.7f)),
                                FromLight(Vector3(0.06f)), 0.04f};

    const Vector3 rim = paint.Triple("rim", Vector3(0.42f));
    const float metal = paint.Number("rimMetallic", 1), rough = paint.Number("rimRoughness", 0.22f);
    variant.FrontWheelTripleColors = true;
    variant.FrontWheelColors1 = Tint(rim, metal, rough);
    variant.FrontWheelColors2 = Tint(paint.Triple("lip", rim * 1.3f), metal, rough * 0.6f);
    variant.FrontWheelColors3 = Tint(rim * 0.4f, 1, 0.4f);
    variant.BrakeCaliperQuadTint1 = Tint(paint.Triple("caliper", {0.6f, 0.02f, 0.01f}), 0, 0.3f);
    variant.BrakeCaliperQuadTint2 = Tint(Vector3(0.85f));
    return variant;
}

Looks WriteLooks(Output& output, const CatalogueCar& model, const Description& drawing, const CarSet& car) {
    Looks looks{{}, WriteMaterials(output, model, drawing)};
    // The -1 stands for the factory, and starting there puts it at the head of the variants. The
    // JSON is written after the painting, because that fills in the decals.
    for (int rival = -1; rival < kRivals; ++rival) {
        CarVariant variant = FactoryColours(model.colour, drawing["paint"]);
        variant.PrefabName = model.name;
        variant.Name = model.name + (rival < 0 ? "__Factory" : "__Rival" + std::to_string(rival + 1));
        variant.FrontWheelOffsets = WheelOffsets(car.axles[0]);
        variant.RearWheelOffsets = WheelOffsets(car.axles[1]);
        if (rival < 0)
            PaintFactory(output, model, drawing, car, variant);
        else
            PaintRival(output, model, drawing, car, rival, variant);
        output.Write("data/" + variant.Name + ".json", ToJson(variant));
        looks.variants.push_back(variant.Name);
    }
    return looks;
}

void WriteShopDecals(Output& output) {
    // Drawn in mask 0 throughout, as the loop below copies the red of the sheet into its alpha. No
    // car is known here, so no lift is given.
    const std::pair<const char*, std::string> decals[] = {
        {"stripe", Stripes(0.17f, 0, 0.3f)},
        {"twin_stripe", Stripes(0.28f, 0.06f, 0.3f)},
        {"roundel", Disc("side", 0, kShopDoor, 0.17f) + Disc("side", 0, kShopDoor, 0.225f, 0.025f) +
                        Disc("top", 0, {0, 1.3f}, 0.24f) + Disc("top", 0, {0, 1.3f}, 0.31f, 0.035f)},
        {"flank",
         RisingBand() + Patch("side", 0, {{1.7f, 0.28f}, {-2.6f, 0.62f}, {-2.6f, 0.67f}, {1.7f, 0.305f}})},
        {"chequers",
         Chequers("side", {-2.6f, 0.42f}, 58, 3, 0.09f) + Chequers("top", {0.2f, -3}, 3, 66, 0.09f)},
        {"tablecloth", Chequers("top", {-0.96f, -2.88f}, 12, 36, 0.16f)},
        {"eleven", Disc("side", 0, kShopDoor, 0.23f, 0.03f) + Number(0, kShopDoor, 0.22f, "11") +
                       Stripes(0.05f, 0, 0.3f)}};
    for (const auto& [name, shapes] : decals) {
        // Without a tint the picture shows as it is: red where the mask is, clear around that.
        Picture sheet = Sheet(shapes, 1024);
        for (size_t i = 0; i < sheet.rgba.size(); i += 4) sheet.rgba[i + 3] = sheet.rgba[i];
        output.Write(std::string("textures/decal_") + name + ".png", sheet.ToPng());
        output.Write(std::string("textures/decal_") + name + "_thumb.png", Thumbnail(sheet).ToPng());
    }
}

}  // namespace torvex::generator
