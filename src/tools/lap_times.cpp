/*
 * Measures lap times by driving cars over tracks and writes them into a CSV table. OnStart
 * prepares the race and starts DriveAll, which reads the old table, works out the cars for a track
 * and calls Drive once for each upgrade level. Drive leaves its times in m_entries, and DriveAll
 * turns them into rows before it goes on to the next track. The file is replaced once, at the end,
 * and then the program quits.
 */
#include "tools/lap_times.h"

#include <cstdio>

#include "core/csv.h"
#include "core/files.h"
#include "core/list.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "game/data/races/race_database.h"
#include "game/tracks/track_scene_names.h"
#include "tools/quit_on_error.h"
#include "tools/solo_race.h"

namespace torvex::game {

namespace {

constexpr float kStartLine = 30;   // metres along the course
constexpr double kPatience = 400;  // seconds for a lap

constexpr const char* kHeading = "trackprefab,modelname,stock,half,full\n";

// The classes that race in a track's scene, so that a new track is driven before a race uses it. Tracks of the table
// first, in its order.
OrderedMap<std::string, std::set<CarClass>> ClassesByTrack(const Csv& table) {
    OrderedMap<std::string, std::set<CarClass>> classes;
    // Naming the key is enough to add the track with an empty set, which fixes its place in the
    // order. If no race adds a class, the track gets no cars and so no rows in the new table.
    for (const std::vector<std::string>& row : table.rows) classes[row.at(0)];
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::RaceEvents())
        for (const std::string& track : TrackSceneNames::TrackPrefabNames(race->TrackScene))
            classes[track].insert(race->CarClass);
    return classes;
}

// Whole rows, by track and model.
using Rows = std::map<std::pair<std::string, std::string>, std::string>;

// If a track and model come twice, the later row wins.
Rows RowsOf(const Csv& table) {
    Rows rows;
    for (const std::vector<std::string>& row : table.rows)
        rows[{row.at(0), row.at(1)}] = Join(row, ",") + "\n";
    return rows;
}

}  // namespace

DESCRIBE(LapTimes, Component) {}

std::vector<LapTimes::Entry> LapTimes::EntriesOf(const std::set<CarClass>& classes) {
    std::vector<Entry> entries;
    for (const Shared<CarData>& model : CarDatabase::All())
        if (std::ranges::any_of(classes, [&](CarClass one) { return model->ContainsCarClass(one); }))
            entries.push_back({model});
    return entries;
}

void LapTimes::OnStart() {
    SoloRace::Prepare();
    Start(QuitOnError(DriveAll(Arguments::Text("into", "content/tables") + "/LapTimes.csv")));
}

Routine LapTimes::DriveAll(std::string file) {
    const std::string only = Arguments::Text("only");
    // Without a file the heading alone is parsed, so the run starts with no old times.
    const Csv before = ParseCsv(ReadFile(file).value_or(kHeading), file);
    Rows rows = RowsOf(before);
    std::string table = kHeading;
    size_t driven = 0;
    for (const auto& [track, classes] : ClassesByTrack(before)) {
        const std::vector<Entry> all = EntriesOf(classes);
        m_entries = all;
        // A track whose name matches keeps all its cars; on another track just the cars whose own
        // name matches stay.
        if (track.find(only) == only.npos)
            std::erase_if(m_entries,
                          [&](const Entry& entry) { return entry.model->ModelName.find(only) == only.npos; });
        if (!m_entries.empty()) {
            for (size_t i = 0; i < kUpgrades.size(); ++i) co_await Drive(track, i);
            std::puts(Format("{0}: {1} cars", track, m_entries.size()).c_str());
            std::fflush(stdout);
        }
        driven += m_entries.size();
        for (const auto& [model, seconds] : m_entries)
            rows[{track, model->ModelName}] = Format("{0},{1},{2:F2},{3:F2},{4:F2}\n", track,
                                                     model->ModelName, seconds[0], seconds[1], seconds[2]);
        // This goes over all the cars, not just those driven, so the others keep their old rows. A
        // car with neither a new nor an old row adds empty text.
        for (const Entry& entry : all) table += rows[{track, entry.model->ModelName}];
    }
    // Thrown before the file is replaced, so a mistyped name leaves the table as it was.
    if (driven == 0) throw ContentError("no track or car is called like " + only);
    App::Quit(ReplaceFile(file, table) ? 0 : 1);
}

// Cars and m_entries share their indexes, so m_entries must not change while this runs.
Routine LapTimes::Drive(std::string trackName, size_t upgrades) {
    const SoloRace::Stage stage(trackName);
    const Ref<SoloRace>& race = stage.race;
    co_await Seconds(0.1);  // then the road bears
    std::vector<Ref<CarController>> cars;
    for (const Entry& entry : m_entries)
        cars.push_back(race->LineUp(entry.model, CarUpgrades::All(kUpgrades[upgrades]), kStartLine));
    co_await race->StartCars(cars);

    size_t arrived = 0;
    while (arrived < cars.size() && Clock::Time() - race->RaceStartTime < kPatience) {
        co_await NextFrame();
        race->FinishingRecords.clear();  // nobody compares them
        for (size_t i = 0; i < cars.size(); ++i) {
            if (!cars[i] || !cars[i]->Finished) continue;
            m_entries[i].seconds[upgrades] = cars[i]->FinishTime;
            // The slot is emptied but stays in the list: the indexes still match, and the car is
            // neither counted again nor destroyed a second time below.
            DestroyNow(std::exchange(cars[i], nullptr)->GetNode());
            ++arrived;
        }
    }
    // Cars still here ran out of time; their seconds stay 0.
    for (const Ref<CarController>& car : cars)
        if (car) DestroyNow(car->GetNode());
}

}  // namespace torvex::game
