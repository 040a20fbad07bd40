/*
 * Turns the sheets of sounds and the built-in effects into jobs that write sound files. SoundJobs
 * only lists the jobs; the work happens when one is run with its Output. Each job fills a Shelf
 * that adds up the bytes, and closes it at the end against a budget. The engines' job also writes
 * the ambience templates, which refer by name to the Grid sounds it makes and to the crowd from
 * the effects.
 */
#include "generator/sounds/sound_files.h"

#include "core/error.h"
#include "core/format.h"
#include "generator/node_text.h"
#include "generator/sounds/effects.h"
#include "generator/sounds/engines.h"
#include "generator/sounds/voices.h"

namespace torvex::generator {
namespace {

// Megabytes. Together they are the 25 that all sounds may take.
constexpr float kEngineBudget = 8.8f, kInterfaceBudget = 4.8f, kEffectBudget = 3.4f, kMenuMusicBudget = 1.8f,
                kRaceMusicBudget = 1.5f;

// Writes the sounds of one job, and tells how much of its budget they take.
class Shelf {
public:
    explicit Shelf(Output& output) : m_output(output) {}

    // Counts the bytes as they are written to the file, so a packed piece of music counts with its
    // packed size.
    void Put(const std::string& file, const std::string& bytes) {
        m_output.Write("sounds/" + file, bytes);
        m_megabytes += float(bytes.size()) / 1e6f;
    }
    void Put(const std::string& name, const Wave& wave, float loudness) {
        Put(name + ".wav", wave.ToWav(loudness));
    }
    // Has to come after the last Put, as nothing else checks the sum. The files are written by
    // then, so going over the budget fails the job but doesn't hold them back.
    void Close(float budget) const {
        const std::string line = Format("  {0:F1} MB of sound, of {1:F1} allowed", m_megabytes, budget);
        if (m_megabytes > budget) throw ContentError(line);
        m_output.Say(line);
    }

private:
    Output& m_output;
    float m_megabytes = 0;
};

// The crowd, and drivers with one or two kinds of engine; no two of them blip alike.
void WriteAmbience(Output& output, const std::vector<std::string>& kinds, bool isMultiple) {
    NodeText ambience;
    // Kinds holds one or two names. For A and B with many cars this gives SFXRaceAAndBMultiple,
    // for A alone with two cars SFXRaceATwo.
    ambience.name = "SFXRace" + kinds.front() + (kinds.size() > 1 ? "And" + kinds.back() : "") +
                    (isMultiple ? "Multiple" : "Two");
    ambience.components = {"AudioBlend: {m_event: Race_Excitement, m_easeDuration: 2}"};
    const auto addLayer = [&](const std::string& sound, float volume, float pitch, float start) {
        NodeText& layer = ambience.Add({});
        layer.name = sound;
        layer.components = {"AudioLayer: {m_sound: " + sound + ", m_volume: " + ToText(volume) +
                            ", m_pitch: " + ToText(pitch) + ", m_start: " + ToText(start) + "}"};
    };
    addLayer("Race_Excitement", isMultiple ? 1 : 0.7f, 1, 0);
    constexpr float kPitches[] = {1, 0.93f, 1.08f, 0.86f};
    // Two kinds take turns over the cars: A, B, A, B. Each further car is quieter, at 0.9, 0.75,
    // 0.6 and 0.45, has its own pitch and starts 0.27 seconds later, so the same recording isn't
    // heard as one.
    for (size_t i = 0; i < (isMultiple ? 4u : 2u); ++i)
        addLayer("Grid_" + kinds[i % kinds.size()], 0.9f - 0.15f * float(i), kPitches[i], 0.27f * float(i));
    output.Write("templates/audio/" + ambience.name + ".yaml", ambience.ToYaml());
}

void WriteEngines(Output& output, const Description& sheet) {
    Shelf shelf(output);
    std::vector<std::string> names = sheet.Names();
    // The order also decides which name comes first in a pair, and so the template's name.
    std::sort(names.begin(), names.end());  // as the game orders them
    for (const std::string& name : names) {
        const Engine engine = Engine::Read(sheet[name]);
        // File names hold only the whole part of the revs, so two entries of one engine must
        // differ there.
        for (const float revs : engine.revs)
            for (const bool isPulling : {false, true})
                shelf.Put(Format("Engine_{0}_{1}_{2}", name, int(revs), isPulling ? "Pull" : "Coast"),
                          RunEngine(engine, revs, isPulling), isPulling ? 0.20f : 0.13f);
        shelf.Put("Grid_" + name, BlipThrottle(engine), 0.13f);
        for (const bool isMultiple : {false, true}) {
            WriteAmbience(output, {name}, isMultiple);
            // Only later names are paired, so A with B is written but not B with A. Three engines
            // give three single templates and three pairs, each for two cars and for many.
            for (const std::string& other : names)
                if (other > name) WriteAmbience(output, {name, other}, isMultiple);
        }
    }
    shelf.Close(kEngineBudget);
}

void WriteInterface(Output& output, const Description& sheet) {
    Shelf shelf(output);
    for (const std::string& name : sheet.Names()) {
        const Wave motif = PlayMotif(sheet[name]);
        // A motif is a loop exactly when its name ends in Loop. A sheet that breaks this in either
        // direction is refused.
        if (motif.isLoop != name.ends_with("Loop"))
            sheet[name].Refuse("only a loop has a length, at its end");
        // A name without an underscore gets the prefix, so Click becomes UI_Click, while a name
        // such as Music_Win keeps its own.
        const bool isOfScreen = name.find('_') == name.npos;
        shelf.Put(isOfScreen ? "UI_" + name : name, motif, name.starts_with("Music_") ? 0.36f : 0.18f);
    }
    shelf.Close(kInterfaceBudget);
}

}  // namespace

std::vector<Job> SoundJobs(const std::string& folder) {
    std::vector<Job> jobs;
    const auto add = [&](const std::string& name, const std::string& file, auto make) {
        // The job runs after this function has returned, so it holds copies of the file name and
        // of make. RefuseUnread comes last, because before make has run nothing in the sheet has
        // been read.
        jobs.push_back({name, {file}, [=](Output& output) {
                            const Description sheet = Description::FromFile(file);
                            make(output, sheet);
                            sheet.RefuseUnread();
                        }});
    };
    add("Engine", folder + "/Engines.yaml", WriteEngines);
    add("UI", folder + "/Interface.yaml", WriteInterface);
    // Each piece is a job of its own with its own shelf, and the string is copied into the job
    // because it is gone after this round.
    for (const std::string piece :
         {"Music_BGM", "Music_RaceCoast", "Music_RaceDesert", "Music_RaceMountain", "Music_RaceTown"})
        add(piece, folder + "/" + piece + ".yaml", [=](Output& output, const Description& sheet) {
            Shelf shelf(output);
            shelf.Put(piece + ".ogg",
                      PlayPiece(sheet).ToOgg(piece == "Music_BGM" ? 0.2f : 0.18f, PartsOf(sheet)));
            // The race budget holds for each of the four race pieces: 8.8 + 4.8 + 3.4 + 1.8 + 4 *
            // 1.5 comes to 24.8 megabytes.
            shelf.Close(piece == "Music_BGM" ? kMenuMusicBudget : kRaceMusicBudget);
        });
    // The effects have no sheet, so the list of files that this job reads is empty.
    jobs.push_back({"Effects", {}, [](Output& output) {
                        Shelf shelf(output);
                        for (const Effect& effect : Effects())
                            shelf.Put(effect.name, effect.make(), effect.loudness);
                        shelf.Close(kEffectBudget);
                    }});
    return jobs;
}

}  // namespace torvex::generator
