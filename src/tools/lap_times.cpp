#include "tools/lap_times.h"

#include <cstdio>

#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/object/lifecycle.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_ai.h"
#include "game/main/database_asset_manager.h"
#include "game/main/game.h"
#include "game/physics/collision_layers.h"
#include "game/race/test_race_controller.h"
#include "game/tracks/track_data.h"

namespace torvex::game {

// Holds the track; the cars are lined up and started from outside.
class SoloRace : public RaceController {
    REGISTERED(SoloRace)
public:
    void OnStart() override {}
};
DESCRIBE(SoloRace, RaceController) {}

namespace {

constexpr float kStart = 30;       // metres along the course
constexpr double kPatience = 400;  // seconds for a lap

std::map<std::string, std::set<CarClass>> ClassesByTrack(const std::string& only) {
    std::map<std::string, std::set<CarClass>> classes;
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::RaceEvents())
        if (race->TrackPrefab.find(only) != std::string::npos)
            classes[race->TrackPrefab].insert(race->CarClass);
    return classes;
}

// All cars stand in one place and drive the same line: they don't meet each other.
Ref<CarController> LineUp(const RaceController& race, const Shared<CarData>& model, float upgrades) {
    const Spline& course = race.Spline->InWorld();
    const Spline::Frame start = course.At(course.TF(kStart));
    CarController::Setup setup;
    setup.PlayerType = ePlayerType::AI;
    setup.CarData = model;
    setup.CarVariant = model->BaseVariantName;
    setup.Lod = 2;
    setup.Upgrades = CarUpgrades::All(upgrades);
    setup.RaceEvent = race.RaceEvent;
    setup.Splines = {race.Spline};
    setup.Transform = {nullptr, start.position, start.Rotation()};
    setup.EnableCarSpecificSpeedLimit = race.ApplyCarSpecificSpeedLimit;
    const Ref<CarController> car = CarController::Create(setup);
    car->Physics->SetBodyCollisionLayer(CollisionLayers::kAIGhost);

    CarInputsAI::Setup driver;
    driver.MainSplines = {race.Spline};
    driver.PlayerCar = car;
    driver.ForceFastestRacingLine = driver.ForceFirstBoostVolume = true;
    car->GetNode()->Add<CarInputsAI>()->Init(driver);
    return car;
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
    Game::Create();
    DatabaseAssetManager::Initialise();
    const auto test = Make<TestRacePayload>();
    test->GhostMode = true;
    TestRaceController::SetTestRacePayload(test);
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
    const Ref<TrackData> track = InstantiateAs<TrackData>(trackName);
    const Ref<RaceController> race = Node::Make("Race")->Add<SoloRace>();
    race->SetTrack(*track);
    race->RaceEvent = Make<RaceEventData>();
    race->RaceEvent->LapCount = 1;
    std::vector<Ref<CarController>> cars;
    for (const Entry& entry : m_entries) cars.push_back(LineUp(*race, entry.model, kUpgrades[upgrades]));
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
    DestroyNow(race->GetNode());
    DestroyNow(track->GetNode());
}

}  // namespace torvex::game
