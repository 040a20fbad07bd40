// Who races, in which car, and from where on the grid.
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_ai.h"
#include "game/cars/car_inputs_local.h"
#include "game/main/game.h"
#include "game/player/user_car_manager.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

constexpr float kPlayerStartDistance = 5;  // metres along the course

// On the course, facing along it; the offset is positive to the right.
CarController::CarTransformSettings CreateCarTransformSettings(const SplinePath& course, float distance,
                                                               float offset) {
    const Spline& spline = course.InWorld();
    const Spline::Frame frame = spline.At(spline.TF(distance));
    return {nullptr, frame.position + frame.right * offset, frame.Rotation()};
}

CarUpgrades UpgradesOf(const Shared<UserCar>& car) {
    const auto percent = [&](CarUpgradeType type) {
        return Game::UserCarManager()->GetUserCarUpgradePercent(car, type);
    };
    CarUpgrades upgrades;
    upgrades.IntakeUpgradePercent = percent(CarUpgradeType::Intake);
    upgrades.EngineUpgradePercent = percent(CarUpgradeType::Engine);
    upgrades.ExhaustUpgradePercent = percent(CarUpgradeType::Exhaust);
    upgrades.BoostUpgradePercent = percent(CarUpgradeType::Boost);
    upgrades.GearboxUpgradePercent = percent(CarUpgradeType::Gearbox);
    upgrades.TiresUpgradePercent = percent(CarUpgradeType::Tyres);
    return upgrades;
}

// The first races are to be won: there opponents boost early and have nothing left for the end.
bool ForcesFirstBoostVolume(const Shared<RaceEventPayload>& payload) {
    constexpr RaceEventType kKinds[] = {RaceEventType::Boss,         RaceEventType::Ladder,
                                        RaceEventType::EasyMoney,    RaceEventType::Daily,
                                        RaceEventType::DoublePayout, RaceEventType::BossLadder,
                                        RaceEventType::DailyClass};
    return payload &&
           std::find(std::begin(kKinds), std::end(kKinds), payload->RaceEventType()) != std::end(kKinds);
}

}  // namespace

// ---------------------------------------------------------------- which cars

void RaceController::GatherCarData() {
    if (!RaceEvent->PlayerCarVariant.empty()) {  // the race lends one
        PlayerCarVariant = RaceEvent->PlayerCarVariant;
        PlayerCarData = CarDatabase::GetByGUID(RaceEvent->PlayerCarVariantDataGuid);
    } else {
        PlayerCarData = Game::Exists() && !IsPlayingFromScene ? Game::UserCarManager()->SelectedUserCarData()
                                                              : CarDatabase::Get(0);
        PlayerCarVariant = PlayerCarData ? PlayerCarData->BaseVariantName : "";
    }
    GatherOpponentCarData();
}

void RaceController::GatherOpponentCarData() {
    const auto count = static_cast<size_t>(std::max(RaceEvent->NumOpponentCarVariantsInUse, 0));
    const std::vector<std::string>&variants = RaceEvent->OpponentCarVariants,
          &models = RaceEvent->OpponentCarModels;
    Opponents.clear();
    for (size_t i = 0; i < variants.size() && Opponents.size() < count; ++i) {
        if (variants[i].empty() || i >= models.size()) continue;
        if (const Shared<CarData> data = CarDatabase::GetByModel(models[i]))
            Opponents.push_back({data, variants[i], static_cast<int>(i)});
    }
}

// ---------------------------------------------------------------- onto the grid

void RaceController::CreateCars() {
    const Shared<game::RaceEventPayload>& payload = RaceEventPayload();
    CarController::Setup setup;
    setup.CarData = PlayerCarData;
    setup.CarVariant = PlayerCarVariant;
    if (!RaceEvent->PlayerCarVariant.empty())
        setup.Upgrades = CarUpgrades::All(RaceEvent->PlayerUpgradePercent);
    else if (Game::Exists())
        setup.Upgrades = UpgradesOf(Game::UserCarManager()->SelectedUserCar());
    if (PlayerSuperBoostModeActive()) setup.Upgrades.BoostUpgradePercent = 1;
    setup.RaceEvent = RaceEvent;
    setup.Splines = {Spline};
    setup.Transform = CreateCarTransformSettings(*Spline, kPlayerStartDistance, 0);
    setup.CarHeadlightsOnInRace = CarHeadlightsOn;
    setup.EnableCarSpecificSpeedLimit = ApplyCarSpecificSpeedLimit;
    setup.EnableFinishingSkidz = EnableFinishingSkidz;
    PlayerCar = CarController::Create(setup);
    if (!PlayerCar) return;

    for (size_t i = 0; i < Opponents.size(); ++i)
        if (const Ref<CarController> car = CreateAICar(Opponents[i], static_cast<int>(i)))
            OpponentCars.push_back(car);

    if (!IsPlayerAway() && !(IsPlayingFromScene && DefaultPlayerToAI)) {
        PlayerCar->GetNode()->Add<CarInputsLocal>();
        return;
    }
    CarInputsAI::Setup driver;
    driver.CarIndex = static_cast<int>(Opponents.size());
    driver.MainSplines = {Spline};
    driver.PlayerCar = PlayerCar;
    driver.ForceFirstBoostVolume = ForcesFirstBoostVolume(payload);
    PlayerCar->GetNode()->Add<CarInputsAI>()->Init(driver);
}

// The first opponent is the strongest; the upgrades fall evenly to the last one.
Ref<CarController> RaceController::CreateAICar(const Opponent& opponent, int index) {
    const auto variant = static_cast<size_t>(opponent.VariantIndex);
    CarInputsAI::Setup driver;
    driver.CarIndex = index;
    driver.PlayerCar = PlayerCar;
    driver.ForceFirstBoostVolume = ForcesFirstBoostVolume(RaceEventPayload());
    if (variant < RaceEvent->OpponentCarParams.size())
        driver.ParamsName = RaceEvent->OpponentCarParams[variant];

    const int count = RaceEvent->NumOpponentCarVariantsInUse;
    const float share =
        count < 2 ? 1 : Clamp01(1 - static_cast<float>(index) / static_cast<float>(count - 1));
    CarController::Setup setup;
    setup.PlayerType = CarController::ePlayerType::AI;
    setup.CarData = opponent.Data;
    setup.CarVariant = opponent.Variant;
    setup.Upgrades =
        CarUpgrades::All(Lerp(RaceEvent->OpponentUpgradeMin, RaceEvent->OpponentUpgradeMax, share));
    setup.RaceEvent = RaceEvent;
    setup.CarHeadlightsOnInRace = CarHeadlightsOn;
    setup.EnableCarSpecificSpeedLimit = ApplyCarSpecificSpeedLimit;
    setup.EnableFinishingSkidz = EnableFinishingSkidz;

    const std::vector<int32_t>& slots = RaceEvent->OpponentGridSlotsInUse;
    const auto slot = static_cast<size_t>(index);
    const size_t place = slot < slots.size() ? static_cast<size_t>(slots[slot] - 1) : variant;
    if (RaceStartData && place < RaceStartData->RaceStartPositions().size()) {
        const RaceStartPosition& start = *RaceStartData->RaceStartPositions()[place];
        setup.Transform = {nullptr, start.Position(), start.Rotation()};
        driver.ActivateCollider = start.ActivateOnCollider();
        driver.ActivateAtPlayerDistanceOnSpline = start.ActivateOnPlayerDistanceOnSpline();
        if (start.InitialSpline()) setup.Splines.push_back(start.InitialSpline());
    } else {
        Debug::LogWarning("{0} has no place {1} on its grid; the cars line up along the road.",
                          RaceEvent->TrackPrefab, place + 1);
        setup.Transform = CreateCarTransformSettings(
            *Spline,
            RaceEvent->OpponentGridSpacing * static_cast<float>(count - index) + kPlayerStartDistance,
            RaceEvent->OpponentGridWidth * (static_cast<float>(index % 2) - 0.5f));
    }
    setup.Splines.push_back(Spline);
    driver.MainSplines = setup.Splines;

    const Ref<CarController> car = CarController::Create(setup);
    if (car) car->GetNode()->Add<CarInputsAI>()->Init(driver);
    return car;
}

}  // namespace torvex::game
