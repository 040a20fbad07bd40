/*
 * Prepares car paints for the shaders, puts library entries in order and exports them as sheets.
 * For the shaders, colours are made linear first and the diffuse part is then dimmed by what the
 * surface reflects. Each CompareTo hands its fields, the most important first, to an Order, which
 * settles on the first difference. The Save methods each build the text of one list and pass it to
 * Export, which names and writes the file; an empty list leaves no file.
 */
#include "game/data/looks/car_paint_library.h"

#include "core/debug.h"
#include "core/files.h"

namespace torvex::game {
namespace {

using Library = CarPaintLibrary;

// Compares field after field and keeps the first difference.
class Order {
public:
    // Negative when theirs is the smaller. The CompareTo methods pass the other entry as theirs,
    // so for names "B" against "A" the result is -1, and sorting by a negative result puts the
    // larger first. Once the sign is set, later fields no longer change it. Values of which
    // neither is less, as with a NaN, count as equal.
    template <class T>
    Order& Then(const T& theirs, const T& ours) {
        if (m_sign == 0) m_sign = theirs < ours ? -1 : ours < theirs;
        return *this;
    }
    // Colours closer than 0.00001, measured across all four channels, count as equal and leave the
    // decision to the next field. The limit is on the squared distance: a gap of 0.000005 in one
    // channel gives 2.5e-11, which is below 1e-10. Beyond that, red decides first, then green,
    // blue and alpha.
    Order& Then(const Colour& theirs, const Colour& ours) {
        const Vector4 gap(theirs.r - ours.r, theirs.g - ours.g, theirs.b - ours.b, theirs.a - ours.a);
        if (glm::dot(gap, gap) < 1e-10f) return *this;
        return Then(theirs.r, ours.r).Then(theirs.g, ours.g).Then(theirs.b, ours.b).Then(theirs.a, ours.a);
    }
    // Lets a chain of Then calls be returned directly as the int of a CompareTo.
    operator int() const { return m_sign; }

private:
    int m_sign = 0;
};

// The name carries the time to the minute, so 14:05 ends in _1405, and two exports of one kind
// within the same minute go to the same path. The log names the file only if writing it succeeded.
void Export(const std::string& dataFolder, const char* prefix, DateTime now, const std::string& text) {
    const std::string path =
        Format("{0}/Cars/CarPaintExport/{1}{2:yyyyMMdd_HHmm}.csv", dataFolder, prefix, now);
    if (ReplaceFile(path, text)) Debug::Log("File saved as '{0}'", path);
}

}  // namespace

DESCRIBE(CarPaintLibrary, Record) {
    KEYS("DecalFinishes", DecalFinishes, "Finishes", Finishes, "ColorGroups", ColorGroups, "Colors", Colors);
}
DESCRIBE_VALUE(CarPaintLibrary::DecalMaterialProperties) {
    KEYS("Name", Name, "Roughness", Roughness, "Metalness", Metalness);
}
DESCRIBE_VALUE(CarPaintLibrary::PaintColorPropertiesGroup) { KEYS("GroupName", GroupName, "Colors", Colors); }
DESCRIBE_VALUE(CarPaintLibrary::ColorProperties) {
    KEYS("Name", Name, "DiffuseColor", DiffuseColor, "SpecColor", SpecColor, "Roughness", Roughness);
}
DESCRIBE_VALUE(CarPaintLibrary::PaintColorProperties) {
    KEYS("Name", Name, "PaintDiffuseColorF0", PaintDiffuseColorF0, "PaintDiffuseColorF90",
         PaintDiffuseColorF90, "PaintDiffuseFresnelPower", PaintDiffuseFresnelPower, "PaintSpecColorF0",
         PaintSpecColorF0, "PaintSpecColorF90", PaintSpecColorF90, "PaintSpecFresnelPower",
         PaintSpecFresnelPower, "FlakeNoiseScale", FlakeNoiseScale, "NormalMapScale", NormalMapScale,
         "ClearCoatSpecColor", ClearCoatSpecColor);
}
DESCRIBE_VALUE(CarPaintLibrary::PaintMaterialProperties) {
    KEYS("Name", Name, "BodyMaterial", BodyMaterial, "PaintRoughness", PaintRoughness, "ClearCoatRoughness",
         ClearCoatRoughness, "ClearCoatReflectionRoughness", ClearCoatReflectionRoughness);
}

// ---------------------------------------------------------------- for the shaders

Vector4 ShaderColours::EnergyConserve(const Vector4& diffuse, const Vector4& specular) {
    // What the strongest specular channel leaves over, so that reflected and diffuse light
    // together don't exceed the light that comes in. A specular of (0.2, 0.5, 0.1) leaves 0.5, and
    // a diffuse 0.8 becomes 0.4. One common factor for all channels keeps the hue, and the max
    // stops a specular above 1 from making the colour negative.
    const float left = std::max(0.0f, 1 - std::max({specular.x, specular.y, specular.z}));
    return Vector4(Vector3(diffuse) * left, diffuse.w);
}

Library::PaintColorProperties::ShaderColourVectors Library::PaintColorProperties::GetShaderColourVectors(
    eBodyMaterial material) const {
    // All sums below need linear values, so the conversion comes first.
    const Vector4 facing = ShaderColours::ToLinear(PaintSpecColorF0),
                  along = ShaderColours::ToLinear(PaintSpecColorF90),
                  coat = ShaderColours::ToLinear(ClearCoatSpecColor);
    // The clear coat takes its share from every material, the flakes only from a metallic one. The
    // F0 diffuse colour is paired with the F0 specular and F90 with F90; mixing them would dim one
    // end by the reflection of the other.
    const auto conserved = [&](const Colour& diffuse, const Vector4& flakes) {
        return ShaderColours::EnergyConserve(ShaderColours::ToLinear(diffuse),
                                             material == eBodyMaterial::METALLIC ? flakes + coat : coat);
    };
    // The specular colours go out undimmed. The braces fill the result by position, so this order
    // has to match its fields.
    return {conserved(PaintDiffuseColorF0, facing), conserved(PaintDiffuseColorF90, along), facing, along,
            coat};
}

// ---------------------------------------------------------------- order

int Library::DecalMaterialProperties::CompareTo(const DecalMaterialProperties& other) const {
    return Order().Then(other.Name, Name).Then(other.Roughness, Roughness).Then(other.Metalness, Metalness);
}
int Library::ColorProperties::CompareTo(const ColorProperties& other) const {
    return Order()
        .Then(other.Name, Name)
        .Then(other.DiffuseColor, DiffuseColor)
        .Then(other.SpecColor, SpecColor)
        .Then(other.Roughness, Roughness);
}
int Library::PaintMaterialProperties::CompareTo(const PaintMaterialProperties& other) const {
    return Order()
        .Then(other.Name, Name)
        .Then(other.BodyMaterial, BodyMaterial)
        .Then(other.PaintRoughness, PaintRoughness)
        .Then(other.ClearCoatRoughness, ClearCoatRoughness)
        .Then(other.ClearCoatReflectionRoughness, ClearCoatReflectionRoughness);
}
// A field without a Then here is invisible to the comparison: two paints that differ only in it
// would give 0. The fields' order is their weight, so a roughly equal F0 colour passes the
// decision on to F90.
int Library::PaintColorProperties::CompareTo(const PaintColorProperties& other) const {
    return Order()
        .Then(other.Name, Name)
        .Then(other.PaintDiffuseColorF0, PaintDiffuseColorF0)
        .Then(other.PaintDiffuseColorF90, PaintDiffuseColorF90)
        .Then(other.PaintDiffuseFresnelPower, PaintDiffuseFresnelPower)
        .Then(other.PaintSpecColorF0, PaintSpecColorF0)
        .Then(other.PaintSpecColorF90, PaintSpecColorF90)
        .Then(other.PaintSpecFresnelPower, PaintSpecFresnelPower)
        .Then(other.FlakeNoiseScale, FlakeNoiseScale)
        .Then(other.NormalMapScale, NormalMapScale)
        .Then(other.ClearCoatSpecColor, ClearCoatSpecColor);
}

// ---------------------------------------------------------------- sheets

void Library::SaveFinishesToCSV(const std::string& dataFolder, DateTime now) const {
    // The columns have to stay in step with the placeholders in the row format below; nothing else
    // ties them together.
    std::string text =
        "Name,Body Material,Paint Roughness,Clear Coat Roughness,Clear Coat Reflection Roughness\n";
    for (const PaintMaterialProperties& finish : Finishes)
        text += Format("{0},{1},{2},{3},{4}\n", finish.Name, NameOf(finish.BodyMaterial),
                       finish.PaintRoughness, finish.ClearCoatRoughness, finish.ClearCoatReflectionRoughness);
    if (!Finishes.empty()) Export(dataFolder, "CarPaintFinishes_", now, text);
}

void Library::SaveColorsToCSV(const std::string& dataFolder, DateTime now) const {
    std::string text = "Name,Diffuse Color,Spec Color,Roughness\n";
    // Colours are written as they are stored, in hex, not in the linear form that the shaders get.
    for (const ColorProperties& colour : Colors)
        text += Format("{0},{1},{2},{3}\n", colour.Name, colour.DiffuseColor.ToHexWithoutHash(),
                       colour.SpecColor.ToHexWithoutHash(), colour.Roughness);
    if (!Colors.empty()) Export(dataFolder, "CarPaintLibraryColors_", now, text);
}

void Library::SaveColorGroupsToCSV(const std::string& dataFolder, DateTime now) const {
    std::string text =
        "GroupName,Name,PaintDiffuseColorF0,PaintDiffuseColorF90,PaintDiffuseFresnelPower,PaintSpecColorF0,"
        "PaintSpecColorF90,PaintSpecFresnelPower,FlakeNoiseScale,NormalMapScale,ClearCoatSpecColor\n";
    // One row for each paint, with the name of its group repeated. A group without paints leaves
    // no row, so groups that are all empty still give a file with just the heading.
    for (const PaintColorPropertiesGroup& group : ColorGroups)
        for (const PaintColorProperties& paint : group.Colors)
            text += Format(
                "{0},{1},{2},{3},{4},{5},{6},{7},{8},{9},{10}\n", group.GroupName, paint.Name,
                paint.PaintDiffuseColorF0.ToHexWithoutHash(), paint.PaintDiffuseColorF90.ToHexWithoutHash(),
                paint.PaintDiffuseFresnelPower, paint.PaintSpecColorF0.ToHexWithoutHash(),
                paint.PaintSpecColorF90.ToHexWithoutHash(), paint.PaintSpecFresnelPower,
                paint.FlakeNoiseScale, paint.NormalMapScale, paint.ClearCoatSpecColor.ToHexWithoutHash());
    if (!ColorGroups.empty()) Export(dataFolder, "CarPaintLibraryColorGroups_", now, text);
}

}  // namespace torvex::game
