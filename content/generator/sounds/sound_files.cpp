#include "generator/sounds/sound_files.h"

#include "generator/sounds/effects.h"
#include "generator/sounds/engines.h"
#include "generator/sounds/voices.h"

namespace torvex::generator {
namespace {

void Write(Output& output, const std::string& name, const Wave& wave, float loudness) {
    output.Write("sounds/" + name + ".wav", wave.ToWav(loudness));
}

void WriteEngine(Output& output, const std::string& name, const Engine& engine) {
    for (const float revs : engine.revs)
        for (const bool isPulling : {false, true})
            Write(output, name + "_" + std::to_string(int(revs)) + (isPulling ? "_Pull" : "_Coast"),
                  RunEngine(engine, revs, isPulling), isPulling ? 0.20f : 0.13f);
}

}  // namespace

std::vector<Job> SoundJobs(const std::string& folder) {
    std::vector<Job> jobs;
    const auto add = [&](const std::string& name, const std::string& file, auto make) {
        jobs.push_back({name, {file}, [=](Output& output) {
                            const Description sheet = Description::FromFile(file);
                            make(output, sheet);
                            sheet.RefuseUnread();
                        }});
    };
    add("Engine", folder + "/Engines.yaml", [](Output& output, const Description& sheet) {
        for (const std::string& name : sheet.Names())
            WriteEngine(output, "Engine_" + name, Engine::Read(sheet[name]));
    });
    add("UI", folder + "/Interface.yaml", [](Output& output, const Description& sheet) {
        for (const std::string& name : sheet.Names()) {
            Wave motif = PlayMotif(sheet[name]);
            motif.isLoop = name.ends_with("Loop");
            const bool isOfScreen = name.find('_') == name.npos;
            Write(output, isOfScreen ? "UI_" + name : name, motif, 0.16f);
        }
    });
    for (const char* piece : {"BGM", "Race"})
        add("Music_" + std::string(piece), folder + "/Music_" + piece + ".yaml",
            [=](Output& output, const Description& sheet) {
                Write(output, "Music_" + std::string(piece), PlayPiece(sheet), 0.15f);
            });
    jobs.push_back({"Effects", {}, [](Output& output) {
                        for (const Effect& effect : Effects())
                            Write(output, effect.name, effect.make(), effect.loudness);
                    }});
    return jobs;
}

}  // namespace torvex::generator
