#include "tools/race_trials.h"

#include <cstdio>

#include "core/files.h"
#include "core/list.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/object/lifecycle.h"
#include "game/cars/car_controller.h"
#include "game/cars/global_car_params.h"
#include "game/data/races/event_difficulties.h"
#include "game/main/database_asset_manager.h"
#include "game/main/game.h"
#include "game/physics/collision_layers.h"
#include "game/tracks/track_data.h"

namespace torvex::game {

// A race of the map in a lent car. It ends without a result.
class TrialRace : public RaceController {
    REGISTERED(TrialRace)
public:
    Shared<CarData> lent;
    float upgrades = 0;

    void SetupRaceEvent() override {
        RaceController::SetupRaceEvent();
        WillBroadcastAnalytics = false;
        RaceEvent = RaceEvent.Clone();
        RaceEvent->PlayerCarVariant = lent->BaseVariantName;
        RaceEvent->PlayerCarVariantDataGuid = lent->Guid;
        RaceEvent->PlayerUpgradePercent = upgrades;
    }
    void PerformRaceEndedSceneChange() override {}
};
DESCRIBE(TrialRace, RaceController) {}

namespace {

constexpr double kPatience = 400;  // seconds for a race
// The computer's driver makes no mistakes; the scripted player needs that much longer.
constexpr float kPersonsTime = 1.02f;

// The middle one, by PP, of those that the shop sells for the tier; of all cars of the tier where it sells none.
Shared<CarData> TypicalCar(CarClass carClass, int32_t tier) {
    std::vector<Shared<CarData>> sold, all;
    for (const Shared<CarData>& car : CarDatabase::GetAllByTier(tier)) {
        if (!car->ContainsCarClass(carClass)) continue;
        all.push_back(car);
        if (car->Purchasable) sold.push_back(car);
    }
    std::vector<Shared<CarData>>& cars = sold.empty() ? all : sold;
    std::ranges::stable_sort(cars, {}, [](const Shared<CarData>& car) { return car->BasePP; });
    return cars.empty() ? nullptr : cars[cars.size() / 2];
}

int32_t DifficultyOf(const RaceEventData& race, const Shared<CarData>& car, float upgrades) {
    const EventDifficultiesAsset& table = *EventDifficultiesAsset::Get();
    const CarTrackData* curve = table.CarTrackDataForCarData(*car, race.TrackPrefab);
    return curve ? table.CalculateRaceEventDifficultyIndex(
                       race,
                       CarRules::CalculatePPForTrack(car, *curve, upgrades * CarRules::kNumCarUpgradeTypes),
                       true)
                 : kEasyDifficulty;
}

float Median(std::vector<float> values) {
    std::ranges::sort(values);
    return values.empty() ? 0 : values[values.size() / 2];
}

}  // namespace

DESCRIBE(RaceTrials, Component) {}

void RaceTrials::OnStart() {
    GetNode()->KeepAcrossScenes();
    Game::Create();
    DatabaseAssetManager::Initialise();
    m_trials = Plan(Arguments::Text("only"));
    Start(DriveAll(Arguments::Text("into", "content/tables") + "/RaceTrials.csv"));
}

std::vector<RaceTrials::Trial> RaceTrials::Plan(const std::string& only) {
    constexpr int kSteps = 40;
    std::vector<Trial> trials;
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::RaceEvents()) {
        const Shared<CarData> car = race->PlayerCarVariant.empty()
                                        ? TypicalCar(race->CarClass, race->Tier)
                                        : CarDatabase::GetByGUID(race->PlayerCarVariantDataGuid);
        if (!car || race->OpponentCarModels.IsEmpty() || race->Name.find(only) == std::string::npos) continue;

        std::vector<float> medium;
        for (int step = 0; step <= kSteps; ++step)
            if (const float upgrades = float(step) / kSteps;
                DifficultyOf(*race, car, upgrades) == kMediumDifficulty)
                medium.push_back(upgrades);
        const float otherwise = DifficultyOf(*race, car, 0) < kMediumDifficulty ? 0 : 1;
        trials.push_back({race, car, medium.empty() ? otherwise : Median(medium), !medium.empty()});
    }
    return trials;
}

Routine RaceTrials::DriveAll(std::string file) {
    std::string table = "raceeventid,racename,trackprefab,modelname,upgrades,playerseconds,rivalseconds\n";
    for (size_t i = 0; i < m_trials.size(); ++i) {
        co_await Drive(i);
        const Trial& trial = m_trials[i];
        table += Format("{0},{1},{2},{3},{4:F3},{5:F2},{6:F2}\n", trial.race->ID, trial.race->Name,
                        trial.race->TrackPrefab, trial.car->ModelName, trial.upgrades, trial.playerSeconds,
                        trial.rivalSeconds);
    }
    Report();
    App::Quit(ReplaceFile(file, table) ? 0 : 1);
}

Routine RaceTrials::Drive(size_t index) {
    const Shared<RaceEventData> event = m_trials[index].race;
    RaceController::SetRaceEventPayload(RaceEventPayload::ForRace(event->Name));
    const Ref<TrackData> track = InstantiateAs<TrackData>(event->TrackPrefab);
    const Ref<TrialRace> race = Node::Make("Race")->Add<TrialRace>();
    race->lent = m_trials[index].car;
    race->upgrades = m_trials[index].upgrades;
    race->SetTrack(*track);

    // To win, the player must beat the opponent who comes in at the place that the race asks for.
    const auto condition = event->WinCondition;
    const bool isForPlace = condition && condition->Type == RaceEventWinConditionType::Position;
    const size_t place = isForPlace ? static_cast<size_t>(std::max(condition->Param, 1)) : 1;
    const double start = Clock::Time();
    std::vector<float> rivals;
    co_await Until([race] { return bool(race->PlayerCar); });
    // He drives through the others: a computer driver who is knocked off the road says nothing about the race.
    race->PlayerCar->Physics->SetBodyCollisionLayer(CollisionLayers::kAIGhost);
    while (Clock::Time() - start < kPatience) {
        co_await NextFrame();
        rivals.clear();
        for (const Ref<CarController>& car : race->OpponentCars)
            if (car && car->FinishTime > 0) rivals.push_back(car->FinishTime);
        const size_t wanted = std::min(place, race->OpponentCars.size());
        if (race->PlayerCar && race->PlayerCar->FinishTime > 0 && rivals.size() >= wanted) {
            std::ranges::sort(rivals);
            m_trials[index].playerSeconds = race->PlayerCar->FinishTime * kPersonsTime;
            m_trials[index].rivalSeconds = wanted > 0 ? rivals[wanted - 1] : 0;
            break;
        }
    }
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    RaceController::SetRaceEventPayload(nullptr);
}

void RaceTrials::Report() const {
    std::vector<float> gaps;
    for (const Trial& trial : m_trials)
        if (trial.isMedium && trial.playerSeconds > 0 && trial.rivalSeconds > 0)
            gaps.push_back(trial.rivalSeconds - trial.playerSeconds);
    const auto within = [&](float seconds) {
        return std::ranges::count_if(gaps, [=](float gap) { return std::abs(gap) <= seconds; });
    };
    std::puts(
        Format(
            "{0} of {1} races can be medium; there the player is {2:F2} s ahead (median). Within 1 s: {3}, "
            "2 s: {4}, 4 s: {5}",
            gaps.size(), m_trials.size(), Median(gaps), within(1), within(2), within(4))
            .c_str());
}

}  // namespace torvex::game
