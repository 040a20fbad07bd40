/*
 * Sets up a race of one lap in which cars drive by themselves, for measuring or recording. After
 * Prepare a Stage makes the track and the race; then LineUp places each car with its driver, and
 * StartCars lets them go together. The Stage owns both track and race, so it must outlive their
 * use.
 */
#include "tools/solo_race.h"

#include "engine/object/lifecycle.h"
#include "game/base/database_asset_manager.h"
#include "game/base/game.h"
#include "game/cars/car_inputs_ai.h"
#include "game/race/grid.h"
#include "game/tracks/collision_layers.h"
#include "game/tracks/track_data.h"
#include "tools/thumb_inputs.h"

namespace torvex::game {

DESCRIBE(SoloRace, RaceController) {}

void SoloRace::Prepare() {
    Game::Create();
    DatabaseAssetManager::Initialise();
}

SoloRace::Stage::Stage(const std::string& trackPrefab)
    : track(InstantiateAs<TrackData>(trackPrefab)), race(Node::Make("Race")->Add<SoloRace>()) {
    race->Test.IsGhostTest = true;
    race->SetTrack(*track);
    race->RaceEvent = Make<RaceEventData>();
    race->RaceEvent->LapCount = 1;
}

SoloRace::Stage::~Stage() {
    // The race goes first, since it was given the track.
    DestroyNow(race->GetNode());
    DestroyNow(track->GetNode());
}

Ref<CarController> SoloRace::LineUp(const Shared<CarData>& model, const CarUpgrades& upgrades, float distance,
                                    const std::optional<game::GhostConfig>& ghost) const {
    CarController::Setup setup;
    // The ghost configuration decides who drives: with one the car is a local player's, steered by
    // ThumbInputs, and without one the AI takes it.
    setup.PlayerType = ghost ? ePlayerType::Local : ePlayerType::AI;
    setup.CarData = model;
    setup.CarVariant = model->BaseVariantName;
    setup.Lod = 2;
    setup.GhostConfig = ghost;
    setup.Upgrades = upgrades;
    setup.RaceEvent = RaceEvent;
    setup.Splines = {Spline};
    setup.Transform = CreateCarTransformSettings(*Spline, distance, 0);
    setup.EnableCarSpecificSpeedLimit = ApplyCarSpecificSpeedLimit;
    const Ref<CarController> car = CarController::Create(setup);
    // Set for recorded and AI cars alike, so that cars lined up together don't disturb each
    // other's drive.
    car->Physics->SetBodyCollisionLayer(CollisionLayers::kAIGhost);
    if (ghost) {
        car->GetNode()->Add<ThumbInputs>();
        return car;
    }

    CarInputsAI::Setup driver;
    driver.MainSplines = {Spline};
    driver.PlayerCar = car;
    driver.ForceFastestRacingLine = driver.ForceFirstBoostVolume = true;
    car->GetNode()->Add<CarInputsAI>()->Init(driver);
    return car;
}

Routine SoloRace::StartCars(std::vector<Ref<CarController>> cars) {
    constexpr double kSettling = 1.5;  // seconds
    co_await Seconds(kSettling);
    for (const Ref<CarController>& car : cars) car->RaceStarted();
    // Taken after the settling, so those 1.5 s don't count towards the race.
    RaceStartTime = Clock::Time();
}

}  // namespace torvex::game
