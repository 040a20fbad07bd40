#include "tools/lap_times.h"

#include <cstdio>

#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "game/data/races/race_database.h"
#include "tools/solo_race.h"

namespace torvex::game {

namespace {

constexpr float kStartLine = 30;   // metres along the course
constexpr double kPatience = 400;  // seconds for a lap

std::map<std::string, std::set<CarClass>> ClassesByTrack(const std::string& only) {
    std::map<std::string, std::set<CarClass>> classes;
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::RaceEvents())
        if (race->TrackPrefab.find(only) != std::string::npos)
            classes[race->TrackPrefab].insert(race->CarClass);
    return classes;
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
    Start(DriveAll(Arguments::Text("into", "content/tables") + "/LapTimes.csv"));
}

Routine LapTimes::DriveAll(std::string file) {
    std::string table = "trackprefab,modelname,stock,half,full\n";
    for (const auto& [track, classes] : ClassesByTrack(Arguments::Text("only"))) {
        m_entries = EntriesOf(classes);
        for (size_t i = 0; i < kUpgrades.size(); ++i) co_await Drive(track, i);
        for (const auto& [model, seconds] : m_entries)
            table += Format("{0},{1},{2:F2},{3:F2},{4:F2}\n", track, model->ModelName, seconds[0], seconds[1],
                            seconds[2]);
        std::puts(Format("{0}: {1} cars", track, m_entries.size()).c_str());
        std::fflush(stdout);
    }
    App::Quit(ReplaceFile(file, table) ? 0 : 1);
}

Routine LapTimes::Drive(std::string trackName, size_t upgrades) {
    const SoloRace::Stage stage(trackName);
    const Ref<SoloRace>& race = stage.race;
    std::vector<Ref<CarController>> cars;
    for (const Entry& entry : m_entries)
        cars.push_back(race->LineUp(entry.model, CarUpgrades::All(kUpgrades[upgrades]), kStartLine));
    co_await NextFrame();
    for (const Ref<CarController>& car : cars) car->RaceStarted();
    race->RaceStartTime = Clock::Time();

    size_t arrived = 0;
    while (arrived < cars.size() && Clock::Time() - race->RaceStartTime < kPatience) {
        co_await NextFrame();
        race->FinishingRecords.clear();  // nobody compares them
        for (size_t i = 0; i < cars.size(); ++i) {
            if (!cars[i] || !cars[i]->Finished) continue;
            m_entries[i].seconds[upgrades] = cars[i]->FinishTime;
            DestroyNow(std::exchange(cars[i], nullptr)->GetNode());
            ++arrived;
        }
    }
    for (const Ref<CarController>& car : cars)
        if (car) DestroyNow(car->GetNode());
}

}  // namespace torvex::game
