/*
 * Turns a Place into the material files of its ground, roads, water and leaves, and then holds the
 * size of the textures against a limit. MaterialText gathers the text of one material through
 * chained calls, and WritePlace names and writes each file.
 */
#include "generator/tracks/place_files.h"

#include "core/error.h"
#include "generator/node_text.h"
#include "generator/pictures/surfaces.h"

namespace torvex::generator {
namespace {

// As a float, so that a layer's number fits into a vector among a material's values.
float Layer(const std::string& surface) { return float(SurfaceNumber(surface)); }

class MaterialText {
public:
    explicit MaterialText(const std::string& shader) : m_text("material: " + shader + "\nvalues:\n") {}
    template <class T>
    MaterialText& Set(const std::string& name, const T& value) {
        m_text += "  " + name + ": " + ToText(value) + "\n";
        return *this;
    }
    // The picture has the same name as the value that it is set for.
    MaterialText& SetPicture(const std::string& name) {
        m_text += "  " + name + ": " + name + "\n";
        return *this;
    }
    const std::string& Text() const { return m_text; }

private:
    std::string m_text;
};

}  // namespace

void WritePlace(Output& output, const std::string& name, const Place& place) {
    // For a place called "coast" the ground goes to materials/coast_Ground.yaml.
    const auto write = [&](const std::string& what, const MaterialText& text) {
        output.Write("materials/" + name + "_" + what + ".yaml", text.Text());
    };
    const Place::Cover &grown = place.grown, &bare = place.bare, &shore = place.beach, &rock = place.rock;
    // Layers and scales have to keep one order: grown, bare, shore, rock. A scale is the inverse
    // of the size, so a cover of 5 m gives 0.2. Without water the wet level is the default of
    // -999, far below the land.
    write("Ground", MaterialText("land")
                        .SetPicture("surfaces")
                        .Set("layers", Vector4(Layer(grown.surface), Layer(bare.surface),
                                               Layer(shore.surface), Layer(rock.surface)))
                        .Set("scales", 1.0f / Vector4(grown.size, bare.size, shore.size, rock.size))
                        .Set("grownLow", grown.low)
                        .Set("grownHigh", grown.high)
                        .Set("bareLow", bare.low)
                        .Set("bareHigh", bare.high)
                        .Set("shoreLow", shore.low)
                        .Set("shoreHigh", shore.high)
                        .Set("rockLow", rock.low)
                        .Set("rockHigh", rock.high)
                        .Set("patches", Layer("waves"))
                        .Set("wetLevel", place.water));
    // The key becomes part of the file's name, so the usual road is "Road_road". Size and scale
    // are inverse here too.
    for (const auto& [kind, road] : place.roads)
        write("Road_" + kind,
              MaterialText("road")
                  .SetPicture("surfaces")
                  .Set("layers", Vector4(Layer(road.surface), Layer("waves"), Layer("planks"), Layer("rock")))
                  .Set("low", road.low)
                  .Set("high", road.high)
                  .Set("edgeLine", road.edgeLine)
                  .Set("middleLine", road.middleLine)
                  .Set("scale", 1 / road.size)
                  .Set("lines", road.lines)
                  .Set("wet", road.wet));
    // Written for a place without water as well.
    write("Water", MaterialText("water")
                       .SetPicture("surfaces")
                       .Set("layer", Layer("waves"))
                       .Set("shallow", place.sea.shallow)
                       .Set("deep", place.sea.deep)
                       .Set("foam", place.sea.foam));
    write("Leaf", MaterialText("leaf").SetPicture("leaves").Set("blossom", place.blossom));

    constexpr float kMostMegabytes = 24;
    // The sum takes nothing from the place: it counts surfaces and leaves as a whole, in millions
    // of bytes.
    const float megabytes = float(BytesOfSurfacesAndLeaves()) / 1e6f;
    // Rounded to a tenth for the message alone, 23.46 to 23.5; the limit is compared with the
    // unrounded number.
    const std::string said =
        ToText(std::round(megabytes * 10) / 10) + " MB of textures, of " + ToText(kMostMegabytes);
    // Exactly 24 still passes. The materials have already been handed to the output when this
    // throws.
    if (megabytes > kMostMegabytes) throw ContentError(name + " has " + said);
    output.Say("    " + said);
}

}  // namespace torvex::generator
