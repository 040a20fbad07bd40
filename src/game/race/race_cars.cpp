// Who races, in which car, and from where on the grid.
#include "core/enum_utils.h"
#include "game/base/game.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_ai.h"
#include "game/cars/car_inputs_local.h"
#include "game/customisation/car_customisations.h"
#include "game/garage/user_augments_manager.h"
#include "game/garage/user_car_manager.h"
#include "game/race/grid.h"
#include "game/race/player_upgrades.h"
#include "game/race/race_controller.h"
#include "game/race/race_difficulty.h"

namespace torvex::game {
namespace {

// As the player has dressed the car that he drives; none when the race has given him another.
Shared<CarVariant> OwnLookOf(const CarData& model) {
    const Ref<UserCarManager> garage = Game::Exists() ? Game::UserCarManager() : nullptr;
    const auto look =
        garage ? Game::CarCustomisations().GetCustomisation(garage->SelectedUserCar()) : nullptr;
    // The look belongs to the selected car, so it is used only for a model with the same prefab.
    // With null the car keeps the variant that is named in its setup.
    return look && look->CarData()->PrefabName == model.PrefabName ? look->Variant() : nullptr;
}

// Easy and medium races of the map are to be won: there opponents boost early and have nothing left for the end.
bool ForcesFirstBoostVolume(const Shared<RaceEventPayload>& payload) {
    if (!payload) return false;
    const RaceEventType kind = payload->RaceEventType();
    const bool isOfTheMap = kind != RaceEventType::None && kind != RaceEventType::FTUE &&
                            !RaceEventTypeExtensions::IsLiveEvent(kind);
    // The kind is tested first, so the difficulty is not worked out for live events, the tutorial
    // or a race of no kind.
    return isOfTheMap && GetRaceEventDifficultyIndex(*payload) <= kMediumDifficulty;
}

// How the opponents of live events drive.
constexpr const char *kAICarParamsBossName = "AICarParamsBoss",
                     *kAICarParamsTracksAndLapsName = "AICarParamsT&L",
                     *kAICarParamsTracksAndLapsBossName = "AICarParamsT&LBoss";

// Opponents of live ladders and of ghost races have drivers of their own; empty for all others.
std::string LiveEventParamsName(const RaceEventPayload& payload, bool isRival) {
    const RaceEventType kind = payload.RaceEventType();
    if (!RaceEventTypeExtensions::IsLiveLadderEvent(kind) && !RaceEventTypeExtensions::IsPvGEvent(kind))
        return "";
    // An empty name isn't an error. In a road ladder the rival gets AICarParamsBoss and the others
    // get nothing here, so CreateOpponentCars passes on its own override, and if that is empty
    // too, CreateAICar takes the name from the race event.
    if (payload.CarClass() != CarClass::TracksAndLaps) return isRival ? kAICarParamsBossName : "";
    return isRival ? kAICarParamsTracksAndLapsBossName : kAICarParamsTracksAndLapsName;
}

// How the opponent of a ghost race is driven; none in other races.
std::optional<GhostConfig> GhostConfigOf(const RaceEventPayload& payload, int index) {
    if (RaceEventTypeExtensions::IsMilestoneEvent(payload.RaceEventType()))
        return payload.Ghost() ? payload.Ghost()->m_ghostConfig : std::nullopt;
    if (!RaceEventTypeExtensions::IsPvGEvent(payload.RaceEventType())) return std::nullopt;
    // The index is the opponent's place in OpponentCarData, so the list of ghosts has to be in the
    // same order as the cars gathered there. Milestones above have a single ghost and ignore the
    // index.
    if (static_cast<size_t>(index) < payload.PVGRaceOpponents.size())
        return payload.PVGRaceOpponents[static_cast<size_t>(index)]->m_ghostConfig;
    Debug::LogError("Unable to get a valid PvG GhostConfig from the RaceEventPayload for opponent: {0}",
                    index);
    return std::nullopt;
}

// Computers make no mistakes. They take as long as a person with that share of the upgrades, give or take 8 percent by
// the track, when their own car is as much weaker than it comes.
float InPlaceOfPerson(float upgrades) {
    constexpr float kAsItComes = -0.32f, kWithEverything = -0.18f;
    // The result is negative for all shares from 0 to 1: none gives -0.32, half gives -0.25 and
    // all give -0.18. CreateAICar passes it on as the upgrade percentage, so whatever uses that
    // must accept values below zero.
    return Lerp(kAsItComes, kWithEverything, upgrades);
}

// Besides its result it fills the race's PlayerCarUpgrades, PlayerCarAugments and
// PlayerCarDebugUpgradeLevels, clearing the last two first so that nothing stays from an earlier
// call. PlayerCarData must be set, which CreateCars makes sure of before it calls.
CarUpgrades ChoosePlayerUpgrades(RaceController& race) {
    race.PlayerCarUpgrades = CarUpgradesDatabase::GetUpgradesData(race.PlayerCarData->Tier);
    race.PlayerCarAugments.clear();
    race.PlayerCarDebugUpgradeLevels.reset();
    if (race.IsPlayingFromScene) {
        race.PlayerCarDebugUpgradeLevels =
            CreatePlayerCarDebugUpgradeLevels(race.PlayerCarData, race.PlayerCarUpgrades);
        return UpgradesOf(*race.PlayerCarDebugUpgradeLevels);
    }
    // A lent car has one percentage for all its parts. Returning here keeps the player's own
    // upgrades and augments out of it and leaves PlayerCarAugments empty.
    if (!race.RaceEvent->PlayerCarVariant.empty())
        return CarUpgrades::All(race.RaceEvent->PlayerUpgradePercent);

    const Shared<UserCar> car = Game::Exists() ? Game::UserCarManager()->SelectedUserCar() : nullptr;
    CarUpgrades upgrades = UpgradesBy([&](CarUpgradeType type) {
        return car ? Game::UserCarManager()->GetUserCarUpgradePercent(car, type) : 0;
    });
    if (car && race.PlayerCarUpgrades)
        for (const CarUpgradeType type : EnumUtils::GetValues<CarUpgradeType>())
            AddAugments(*race.PlayerCarUpgrades, race.PlayerCarData->Stars, type,
                        Game::UserAugmentsManager()->GetEquippedAugments(car->userCarId, type), upgrades,
                        race.PlayerCarAugments);
    // Comes after the garage's percentages because it replaces the one for boost, whatever its
    // level. Lent cars and those played from the scene have returned above, so it doesn't touch
    // them.
    if (race.PlayerSuperBoostModeActive()) upgrades.BoostUpgradePercent = 1;
    return upgrades;
}

void CreatePlayerInputs(RaceController& race) {
    // CreateCars has set the type before the car was made. Local inputs are only for a person who
    // is there; a computer's car and an absent player's both get a driver below.
    const bool isComputers = race.PlayerCar->PlayerType == ePlayerType::AI;
    if (!isComputers && !RaceController::IsPlayerAway()) {
        race.PlayerInputsLocal = race.PlayerCar->GetNode()->Add<CarInputsLocal>();
        return;
    }

    CarInputsAI::Setup driver;
    driver.MainSplines = {race.Spline};
    driver.PlayerCar = race.PlayerCar;
    if (isComputers) {
        driver.ForceFastestRacingLine = true;
        if (!race.RaceEvent->OpponentCarParams.IsEmpty())
            driver.ParamsName = race.RaceEvent->OpponentCarParams.First();
    } else {  // he stands in for the player, and drives like one more opponent
        driver.CarIndex = static_cast<int>(race.OpponentCarData.size());
        driver.ForceFirstBoostVolume = ForcesFirstBoostVolume(RaceController::RaceEventPayload());
    }
    race.PlayerInputsAI = race.PlayerCar->GetNode()->Add<CarInputsAI>();
    race.PlayerInputsAI->Init(driver);
}

// None, with a warning, where the track's grid has no place for him.
Ref<RaceStartPosition> FindStartPosition(const RaceController& race, const RaceController::Opponent& opponent,
                                         int index) {
    const std::span<const int32_t> slots(race.RaceEvent->OpponentGridSlotsInUse);
    const bool hasSlot = static_cast<size_t>(index) < slots.size();
    // Slots count from 1. An opponent without a slot of its own takes one by its place in the
    // event's list, not among the cars gathered: VariantIndex 2 gives slot 3, which is element 2
    // of the start positions.
    const int32_t slot = hasSlot ? slots[static_cast<size_t>(index)] : opponent.VariantIndex + 1;
    if (!race.RaceStartData)
        Debug::LogWarning("Using legacy grid spacing as there are no race start positions defined.");
    else if (slot <= static_cast<int32_t>(race.RaceStartData->RaceStartPositions().size()))
        return slot > 0 ? race.RaceStartData->RaceStartPositions()[static_cast<size_t>(slot - 1)] : nullptr;
    else if (hasSlot)
        Debug::LogWarning("Using legacy grid spacing as opponent grid slot {0} is out of range.", slot);
    else
        Debug::LogWarning("Using legacy grid spacing as there are more opponents than race start positions.");
    return nullptr;
}

}  // namespace

// ---------------------------------------------------------------- which cars

void RaceController::GatherCarData() {
    if (IsPlayingFromScene && !DefaultCarVariant.empty()) {
        PlayerCarVariant = DefaultCarVariant;
        PlayerCarData = CarDatabase::GetByVariant(CarVariant::Load(PlayerCarVariant));
    } else if (!IsPlayingFromScene &&
               !RaceEvent->PlayerCarVariant.empty()) {  // the race lends one, as it leaves the factory
        PlayerCarData = CarDatabase::GetByGUID(RaceEvent->PlayerCarVariantDataGuid);
        PlayerCarVariant = PlayerCarData ? PlayerCarData->BaseVariantName : "";
    } else {
        // The first car of the database stands in when there is no garage to ask, or when the
        // scene is played directly without a default variant. PlayerCarData can still be null
        // after this, and then CreateCars makes no cars at all.
        PlayerCarData = Game::Exists() && !IsPlayingFromScene ? Game::UserCarManager()->SelectedUserCarData()
                                                              : CarDatabase::Get(0);
        PlayerCarVariant = PlayerCarData ? PlayerCarData->BaseVariantName : "";
    }
    GatherOpponentCarData();
}

void RaceController::GatherOpponentCarData() {
    // A negative number would turn into a huge one as size_t and let all variants through, so it
    // is raised to 0 first.
    const auto count = static_cast<size_t>(std::max(RaceEvent->NumOpponentCarVariantsInUse, 0));
    const std::span<const std::string> variants(RaceEvent->OpponentCarVariants),
        models(RaceEvent->OpponentCarModels);
    OpponentCarData.clear();
    // The count limits the cars that are kept, not the entries that are read. With a count of 2
    // and the variants "a", "", "b", "c" it keeps "a" and "b", with VariantIndex 0 and 2. That
    // index still finds the driver's parameters and the start position in the event's own lists.
    for (size_t i = 0; i < variants.size() && OpponentCarData.size() < count; ++i) {
        if (variants[i].empty()) continue;
        const bool hasModel = i < models.size() && !models[i].empty();
        // A model at the same place in the list goes before the variant for finding the data, but
        // the car is still created with the variant's name.
        const Shared<CarData> data = hasModel ? CarDatabase::GetByModel(models[i])
                                              : CarDatabase::GetByVariant(CarVariant::Load(variants[i]));
        if (data) OpponentCarData.push_back({data, variants[i], static_cast<int>(i)});
    }
}

// The rival is the weakest opponent that has to be beaten for the position, as they are ordered
// from strong to weak. With five opponents, Param 1 gives 0 and Param 3 gives 2. Param 6 gives -1,
// which matches no opponent, and so does a win condition of another type.
int RaceController::RivalIndex() const {
    const Shared<RaceEventWinCondition> condition = RaceWinCondition();
    const bool isForPosition = condition && condition->Type == RaceEventWinConditionType::Position;
    return isForPosition && condition->Param <= static_cast<int>(OpponentCarData.size())
               ? condition->Param - 1
               : -1;
}

// ---------------------------------------------------------------- onto the grid

void RaceController::CreateCars(int playerLod, int rivalLod, int opponentLod) {
    if (!PlayerCarData) return;
    const Shared<game::RaceEventPayload>& payload = RaceEventPayload();
    CarController::Setup setup = SetupForCarOf(*this);
    if (IsPlayingFromScene && DefaultPlayerToAI) setup.PlayerType = ePlayerType::AI;
    setup.CarData = PlayerCarData;
    setup.CarVariant = PlayerCarVariant;
    setup.Lod = playerLod;
    // Only a car of the player's own gets his look, so the condition mirrors the one in
    // GatherCarData for lent cars.
    if (!IsPlayingFromScene && RaceEvent->PlayerCarVariant.empty()) setup.Variant = OwnLookOf(*PlayerCarData);
    setup.Upgrades = ChoosePlayerUpgrades(*this);
    if (payload && RaceEventTypeExtensions::ShouldRecordRace(payload->RaceEventType()))
        setup.GhostConfig = GhostConfig{GhostConfig::GhostMode::RecordGhostData, nullptr};
    setup.Splines = {Spline};
    setup.Transform = CreateCarTransformSettings(*Spline, kPlayerStartDistance, 0);
    PlayerCar = CarController::Create(setup);
    // The inputs are added to this car's node, so nothing further can be set up without it,
    // opponents included.
    if (!PlayerCar) return;

    CreatePlayerInputs(*this);
    // Opponents come after the player's car because their drivers are given PlayerCar, and their
    // upgrades may be copied from it.
    CreateOpponentCars(rivalLod, opponentLod, "", false);
}

void RaceController::CreateOpponentCars(int rivalLod, int opponentLod, const std::string& paramsOverride,
                                        bool matchPlayerUpgrades) {
    Debug::Log(Topic::Cars, "AI upgrade system [{0} -> {1}]", RaceEvent->OpponentUpgradeMin,
               RaceEvent->OpponentUpgradeMax);
    const Shared<game::RaceEventPayload>& payload = RaceEventPayload();
    for (int i = 0; i < static_cast<int>(OpponentCarData.size()); ++i) {
        const bool isRival = payload && i == RivalIndex();
        const std::string live = payload ? LiveEventParamsName(*payload, isRival) : "";
        // The parameters for live events win over the caller's override. A car that couldn't be
        // made is left out, so a place in OpponentCars need not be the same as in OpponentCarData.
        const Ref<CarController> car =
            CreateAICar(OpponentCarData[static_cast<size_t>(i)], i, isRival ? rivalLod : opponentLod,
                        live.empty() ? paramsOverride : live, matchPlayerUpgrades);
        if (car) OpponentCars.push_back(car);
    }
}

// The first opponent is the strongest; the upgrades fall evenly to the last one.
Ref<CarController> RaceController::CreateAICar(const Opponent& opponent, int index, int lod,
                                               const std::string& paramsOverride, bool matchPlayerUpgrades) {
    const Shared<game::RaceEventPayload>& payload = RaceEventPayload();
    const auto variant = static_cast<size_t>(opponent.VariantIndex);
    CarInputsAI::Setup driver;
    driver.CarIndex = index;
    driver.ForceFirstBoostVolume = ForcesFirstBoostVolume(payload);
    driver.ParamsName = paramsOverride;
    if (paramsOverride.empty() && variant < size_t(RaceEvent->OpponentCarParams.Count()))
        driver.ParamsName = RaceEvent->OpponentCarParams[variant];

    const int count = RaceEvent->NumOpponentCarVariantsInUse;
    // With five opponents the shares are 1, 0.75, 0.5, 0.25 and 0, so upgrades from 0.2 to 0.6
    // give the second one 0.5. A single opponent gets the maximum, which also avoids dividing by
    // zero. The clamp holds the share at 0 if the index goes past the count.
    const float share =
        count < 2 ? 1 : Clamp01(1 - static_cast<float>(index) / static_cast<float>(count - 1));
    const std::optional<GhostConfig> ghostConfig = payload ? GhostConfigOf(*payload, index) : std::nullopt;
    float percent = Lerp(RaceEvent->OpponentUpgradeMin, RaceEvent->OpponentUpgradeMax, share);
    // Only a ghost that is driven as a computer is converted. Opponents without a ghost keep the
    // percentage of the event.
    if (ghostConfig && ghostConfig->ReplayAsAI()) percent = InPlaceOfPerson(percent);
    if (!matchPlayerUpgrades) Debug::Log(Topic::Cars, "{0}: AI upgrade percent = {1}", index, percent);

    CarController::Setup setup = SetupForCarOf(*this);
    setup.PlayerType = ePlayerType::AI;
    setup.Lod = lod;
    setup.TierData = payload ? TierDatabase::Get(payload->CarClass(), payload->Tier())
                             : TierDatabase::Get(CarClass::Road, 1);
    setup.GhostConfig = ghostConfig;
    if (const auto ghost = payload ? payload->Ghost() : nullptr) setup.Variant = ghost->m_carVariant;
    setup.CarData = opponent.Data;
    setup.CarVariant = opponent.Variant;
    // Set after the ghost's variant, so a look given with the opponent wins over it.
    if (opponent.Look) setup.Variant = opponent.Look;
    // Matching reads the upgrades from PlayerCar, which must therefore exist already; the
    // percentage worked out above is not used then.
    setup.Upgrades = matchPlayerUpgrades ? PlayerCar->Upgrades() : CarUpgrades::All(percent);

    if (payload && RaceEventTypeExtensions::IsSingleOpponentRace(payload->RaceEventType())) {
        setup.Transform =
            CreateCarTransformSettings(*Spline, kPlayerStartDistance, 0);  // a ghost needs no room
    } else if (const Ref<RaceStartPosition> start = FindStartPosition(*this, opponent, index)) {
        setup.Transform = {nullptr, start->Position(), start->Rotation()};
        driver.ActivateCollider = start->ActivateOnCollider();
        driver.ActivateAtPlayerDistanceOnSpline = start->ActivateOnPlayerDistanceOnSpline();
        // Goes in before the main course, so the car has its initial spline first and the course
        // second. The driver gets the same list in the same order.
        if (start->InitialSpline()) setup.Splines.push_back(start->InitialSpline());
    } else {
        // With four opponents and a spacing of 8 the first stands at 37 metres and the last at 13,
        // still one spacing ahead of the player at 5. Even indexes stand left and odd ones right,
        // each half the grid's width from the middle.
        setup.Transform = CreateCarTransformSettings(
            *Spline,
            RaceEvent->OpponentGridSpacing * static_cast<float>(count - index) + kPlayerStartDistance,
            RaceEvent->OpponentGridWidth * (static_cast<float>(index % 2) - 0.5f));
    }
    setup.Splines.push_back(Spline);
    driver.MainSplines = setup.Splines;

    const Ref<CarController> car = CarController::Create(setup);
    driver.PlayerCar = PlayerCar ? PlayerCar : car;  // a developer's race may make the player's car like this
    // Whether a real ghost is replayed is known only once the car is made. Such a car takes its
    // inputs from the recording, and the driver prepared above is dropped.
    if (car && car->IsReplayingRealGhost)
        car->GetNode()->Add<CarInputsGhost>();
    else if (car)
        car->GetNode()->Add<CarInputsAI>()->Init(driver);
    return car;
}

}  // namespace torvex::game
