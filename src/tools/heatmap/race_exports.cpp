/*
 * Turns a log of race events into CSV files of positions, driven and crashed. Write goes through
 * the log once and gathers finished CSV lines under the race's name, in one map for drives and one
 * for wall collisions. Files are written after the whole log is read, so several events of one
 * race end up in the same file. The helpers read payload fields as text, and a field that is
 * missing becomes an empty one.
 */
#include "tools/heatmap/race_exports.h"

#include "core/files.h"
#include "core/json.h"
#include "core/letter_case.h"
#include "core/text.h"
#include "engine/store/data_folder.h"

namespace torvex::game {
namespace {

constexpr std::string_view kService = "Amplitude";  // every service is told of an event; this one whole

// A missing key and a value that isn't a string both give empty text, so callers test just for
// empty.
std::string TextOf(const JsonObject& object, const std::string& key) {
    const Value* const value = object.Find(key);
    return value ? value->If<std::string>().value_or("") : "";
}

// A line for the race, in quotes since it is full of commas.
std::string RaceLine(const JsonObject& payload) {
    const std::string coords = TextOf(payload, "Coords");
    if (coords.empty()) return "";
    return Format("\"{0};{1};{2}\",1\n", coords, TextOf(payload, "PosTime"), TextOf(payload, "Speeds"));
}

// A line for each collision.
std::string CollisionLines(const JsonObject& payload) {
    std::string lines;
    // Collisions are numbered from 0 and the first gap ends them: with 0_PosTime, 1_PosTime and
    // 3_PosTime there are two lines.
    for (int i = 0; payload.Contains(Format("{0}_PosTime", i)); ++i)
        lines +=
            Format("{0};{1};{2},1\n", TextOf(payload, Format("{0}_XPosCoords", i)),
                   TextOf(payload, Format("{0}_ZPosCoords", i)), TextOf(payload, Format("{0}_PosTime", i)));
    return lines;
}

}  // namespace

std::string RaceExports::Folder() { return DataFolder() + "/heatmaps"; }

int RaceExports::Write(const std::string& eventLog, const std::string& folder) {
    std::map<std::string, std::string> races, collisions;  // lines by the race's scene and track
    for (const std::string& line : SplitLines(ReadFile(eventLog).value_or(""))) {
        // A quick test that spares most parsing. The word may stand elsewhere in the line, so the
        // provider field is compared again below.
        if (line.find(kService) == line.npos) continue;
        try {
            const auto event = ParseAnyJson(line).As<JsonObject>();
            const auto payload = event.Find("payload")->As<JsonObject>();
            const std::string race = TextOf(payload, "RaceName");
            if (TextOf(event, "provider") != kService || race.empty()) continue;
            const bool isWall = ToLower(TextOf(event, "name")).find("wallcollision") != std::string::npos;
            if (isWall)
                collisions[race] += CollisionLines(payload);
            else
                races[race] += RaceLine(payload);
        } catch (const Error& error) {
            LogError(Format("{0}: a line is no event ({1}); it is left out", eventLog, error.what()));
        }
    }

    int written = 0;
    const auto write = [&](const auto& linesByRace, const std::string& kind, const std::string& columns) {
        for (const auto& [race, lines] : linesByRace) {
            if (lines.empty()) continue;
            // Quotes inside a quoted CSV field are doubled, so a race called Bay gives "RaceName
            // is ""Bay""".
            const std::string header =
                Format("\"{0}\"\n\"RaceName is \"\"{1}\"\"\"\n\"From {2}\"\n\n\"{3}\",Events\n", kind, race,
                       eventLog, columns);
            // The kind is part of the name, which keeps a race's two files apart. A file that
            // can't be replaced isn't counted.
            written += ReplaceFile(Format("{0}/{1} {2}.csv", folder, race, kind), header + lines) ? 1 : 0;
        }
    };
    write(races, "Race.Complete", "X;Z;Time;Speed");
    write(collisions, "Wall.Collisions", "X;Z;Time");
    return written;
}

}  // namespace torvex::game
