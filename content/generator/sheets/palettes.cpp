/*
 * Two jobs turn objects from JSON files into flat YAML, one for colours and one for sprite names.
 * The files are read when a job runs, not when the list is built.
 */
#include "generator/sheets/palettes.h"

#include "core/files.h"
#include "core/json.h"

namespace torvex::generator {
namespace {

// A file that can't be read goes to the parser as empty text.
JsonObject Member(const std::string& file, const char* name) {
    return ParseAnyJson(ReadFile(file).value_or("")).As<JsonObject>()[name].As<JsonObject>();
}

// "icons/icon_cash.svg" is the sprite icon_cash.
std::string SpriteOf(const std::string& drawing) {
    // With no slash, rfind gives npos and adding 1 wraps to 0, so the name starts at the first
    // letter. In "icons/icon_cash.svg" begin is 6 and the dot is at 15, which leaves 9 letters.
    const size_t begin = drawing.rfind('/') + 1;
    return drawing.substr(begin, drawing.rfind('.') - begin);
}

}  // namespace

std::vector<Job> PaletteJobs(const std::string& ui) {
    const std::string colours = ui + "/tokens.json", sprites = ui + "/sprites.json";
    // Both lambdas copy the paths, because the jobs outlive the locals of this call.
    return {{"Palette",
             {colours},
             [=](Output& output) {
                 std::string text = "Palette:\n  m_colours:\n";
                 // The quotes keep a value such as #ffffff a string; bare, YAML would take it for
                 // a comment.
                 for (const auto& [key, colour] : Member(colours, "palette"))
                     text += "    " + key + ": \"" + colour.As<std::string>() + "\"\n";
                 output.Write("data/Palette.yaml", text);
             }},
            {"SpritesPalette", {sprites}, [=](Output& output) {
                 std::string text = "SpritesPalette:\n  m_sprites:\n";
                 for (const auto& [key, drawing] : Member(sprites, "spriteKeys"))
                     text += "    " + key + ": " + SpriteOf(drawing.As<std::string>()) + "\n";
                 output.Write("data/SpritesPalette.yaml", text);
             }}};
}

}  // namespace torvex::generator
