/*
 * Makes, for each scene file and each of three levels, a small YAML list of shader names, chosen
 * by whether the scene's text names the race camera template. One job covers all the scenes, so a
 * change to any scene file runs it for every one.
 */
#include "generator/warmup_lists.h"

#include <filesystem>

#include "core/files.h"

namespace torvex::generator {
namespace {

constexpr int kLevels = 3, kLevelWithoutShadows = 2;

void WriteLists(Output& output, const std::string& sceneFile) {
    const bool isRace = ReadFile(sceneFile).value_or("").find("template: RaceCameras") != std::string::npos;
    for (int level = 0; level < kLevels; ++level) {
        std::string shaders = "car_paint, car_detail, car_detail_blended, light_glow, carshadow";
        shaders += isRace ? ", ghost, racing_line, lens_dust"
                          : ", room, showfloor, solid, halo, matter, mapwater, map_border, hole";  // of all places
        // Levels 0 and 1 get the shadow proxy, level 2 doesn't.
        if (level < kLevelWithoutShadows) shaders += ", shadow_proxy";
        output.Write("data/ShaderVariants_" + std::filesystem::path(sceneFile).stem().string() + "_Lod" +
                         std::to_string(level) + ".yaml",
                     "StringListAsset: {Strings: [" + shaders + "]}\n");
    }
}

}  // namespace

Job WarmupListsJob(const std::vector<std::string>& sceneFiles) {
    // Captures by value, since the job may run after the caller's list is gone.
    return {"WarmupLists", sceneFiles, [=](Output& output) {
                for (const std::string& file : sceneFiles) WriteLists(output, file);
            }};
}

}  // namespace torvex::generator
