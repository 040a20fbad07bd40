/*
 * Runs a test race as the payload in g_payload describes it and writes the results back there.
 * SetupRaceEvent picks the race and keeps the opponents' looks, GatherCarData decides from both
 * which cars take part, and CreateCars builds them with their drivers, so the three must run in
 * this order. While the race runs, time, speed and place are sampled by distance covered. At the
 * finish the payload gets the results, and the samples become a CSV file if a path is set.
 */
#include "tools/test_races/test_race_controller.h"

#include "core/files.h"
#include "engine/object/scene.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/screens/names.h"
#include "game/base/game.h"
#include "game/cars/car_inputs_local.h"
#include "game/customisation/car_customisation.h"
#include "game/data/cars/car_rules.h"
#include "game/live_events/smash_event_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/grid.h"
#include "game/race/player_upgrades.h"

namespace torvex::game {
namespace {

// A car as it leaves the factory, with all that a player could change; none before the game has booted.
Shared<CarVariant> DefaultLookOf(const Shared<CarData>& car) {
    if (!Game::Exists() || !Game::CarCustomisationDatabase()) return nullptr;
    const CarCustomisationOptions options({}, *car, *Game::CarCustomisationDatabase());
    return CarCustomisation::Create({}, car, Make<CarCustomisationRecords>(options))->Variant();
}

Shared<CarVariant> WithFactoryWheels(const Shared<CarVariant>& look, const CarData& car) {
    const Shared<CarVariant> factory = car.BaseVariant();
    // Without a look to change or a factory look to copy from, the look goes back as it came.
    if (!look || !factory) return look;
    // The look is shared with the payload, so the wheels are changed on a copy.
    const Shared<CarVariant> changed = look.Clone();
    changed->SeparateWheelColors = factory->SeparateWheelColors;
    changed->FrontWheelTripleColors = factory->FrontWheelTripleColors;
    changed->FrontWheelColors1 = factory->FrontWheelColors1;
    return changed;
}

}  // namespace

DESCRIBE(TestRaceController, TestRaceControllerBase) {}

bool TestRaceController::PlayerSuperBoostModeActive() const {
    return g_payload && g_payload->PlayerSuperBoostModeActive;
}
bool TestRaceController::IsAttemptingSuperBoostBossRace() const {
    return g_payload && g_payload->RaceEventData && g_payload->IsSuperBoostEvent;
}

// ---------------------------------------------------------------- the race

void TestRaceController::SetupRaceEvent() {
    if (!g_payload) return;
    const auto ofTables = [](const char* name) { return RaceEventsDatabase::GetRaceEventByName(name); };
    // The first that applies wins: a chosen race event, then a smash race, one versus one, a full
    // race, and last the empty race. A payload with both OneVersusOne and FullRace set therefore
    // gets the one-versus-one race.
    SetupTestRace(g_payload->RaceEventData ? g_payload->RaceEventData
                  : g_payload->SmashRace
                      ? SmashEventManager::GetTestSmashEvent(DefaultSmashSeed, DefaultSmashTimeout)
                  : g_payload->OneVersusOne ? ofTables(kOneVersusOneRaceName)
                  : g_payload->FullRace     ? ofTables(kFullRaceName)
                                            : ofTables(kEmptyRaceName));
    // Follows SetupTestRace because it writes the chosen opponents over those of the race.
    if (RaceEvent) SetupTestRaceOpponents(*RaceEvent, g_payload->RaceOpponents);
    RaceWaitingForIntro = g_payload->SeeRaceStartCameras;
    // Assigned as a whole, so what isn't named goes back to its default and nothing stays from an
    // earlier race.
    Test = {.Kind = g_payload->SmashRace ? RaceEventType::Smash : RaceEventType::None,
            .ComputerMayDrivePlayer = true,
            .IsGhostTest = g_payload->GhostMode,
            .TakesSeasonalTrack = true,
            .ShowsStartFilm = g_payload->SeeRaceStartCameras,
            .SimulatesGhostOffset = g_payload->SimulateStartlineGhostOffset};
}

void TestRaceController::SetupTestRaceOpponents(
    RaceEventData& race, const List<Shared<game::TestRacePayload::OpponentData>>& opponents) {
    // A missing list leaves the race its own opponents; one that exists but is empty takes them
    // all away.
    if (!opponents.Exists()) return;
    const auto models = List<std::string>::New(), looks = List<std::string>::New();
    const auto slots = List<int32_t>::New();
    m_opponentLooks.clear();
    // Models, looks and m_opponentLooks get an entry for each place in the list, even an empty
    // one, so that an index means the same in all three. Grid slots are added just for opponents
    // that are there: for a car, a gap and a car, there are three models but two slots, and two
    // variants in use.
    for (const auto& opponent : opponents) {
        const Shared<CarData> car = opponent ? opponent->CarData : nullptr;
        Shared<CarVariant> look = opponent ? opponent->CarVariant : nullptr;
        models.Add(car ? car->ModelName : "");
        looks.Add(look ? look->Name : "");
        if (opponent) slots.Add(opponent->GridSlot);
        if (car && look) {
            // The standard look is replaced by one with all the parts a player could change.
            // Before the game has booted there is none to be had, and the look stays as chosen.
            // Factory wheels come after this, so they apply to whichever look was settled on.
            const Shared<CarVariant> standard =
                look->Name == car->BaseVariantName ? DefaultLookOf(car) : nullptr;
            if (standard) look = standard;
            if (g_payload && g_payload->ForceFactoryWheelColor) look = WithFactoryWheels(look, *car);
        }
        m_opponentLooks.push_back(look);
    }
    race.OpponentCarModels = models;
    race.OpponentCarVariants = looks;
    race.OpponentGridSlotsInUse = slots;
    race.NumOpponentCarVariantsInUse = slots.Count();
}

// ---------------------------------------------------------------- the cars

void TestRaceController::GatherCarData() {
    // The look in the payload comes first, then the car that the race lends, then the car in the
    // payload, then the default of the controller. The set-up screen loads the look of a lent car
    // into the payload, so such a race usually ends up in the first case.
    if (g_payload->CarVariant) {
        m_playerLook = g_payload->CarVariant;
        PlayerCarData = g_payload->CarData();
    } else if (!RaceEvent->PlayerCarVariant.empty()) {
        PlayerCarVariant = RaceEvent->PlayerCarVariant;
        PlayerCarData = CarDatabase::GetByVariant(CarVariant::Load(PlayerCarVariant));
    } else if (g_payload->CarData()) {
        PlayerCarData = g_payload->CarData();
        PlayerCarVariant = PlayerCarData->BaseVariantName;
        // May be null before the game has booted; the car then has just the variant's name to go
        // by.
        m_playerLook = DefaultLookOf(PlayerCarData);
    } else if (!DefaultCarVariant.empty()) {
        PlayerCarVariant = DefaultCarVariant;
        PlayerCarData = CarDatabase::GetByVariant(CarVariant::Load(PlayerCarVariant));
    } else {
        Debug::LogError("Unable to determine the player car variant.");
    }
    OpponentCarData.clear();
    // The opponents are already cleared here, and CreateCars stops on the same condition, so
    // without a player's car no car is made.
    if (!PlayerCarData) return;

    // Ghost mode comes before a full race: it puts one car on the track or, without a ghost car,
    // none.
    if (g_payload->OneVersusOne)
        GatherOneOpponent();
    else if (g_payload->GhostMode && g_payload->GhostCarData())
        OpponentCarData = {{g_payload->GhostCarData(), g_payload->GhostCarData()->BaseVariantName}};
    else if (!g_payload->GhostMode && g_payload->FullRace)
        GatherOpponentCarData();
    // VariantIndex is the opponent's place in m_opponentLooks. A negative one becomes a huge
    // size_t and fails the check like any other that is out of range, leaving the opponent without
    // a look of its own.
    for (Opponent& opponent : OpponentCarData)
        if (const auto place = static_cast<size_t>(opponent.VariantIndex);
            !g_payload->GhostMode && place < m_opponentLooks.size())
            opponent.Look = m_opponentLooks[place];
}

// The first that was chosen, else any car of the player's tier.
void TestRaceController::GatherOneOpponent() {
    GatherOpponentCarData();
    // Just the first is kept; the fallback below is for a race that yields nobody.
    if (OpponentCarData.size() > 1) OpponentCarData.resize(1);
    if (!OpponentCarData.empty()) return;
    const CarDatabase::Cars cars = CarDatabase::GetAllByTier(PlayerCarData->Tier);
    if (cars.IsEmpty()) return;
    const Shared<CarData> car = cars[Random::Game().Index(cars.Count())];
    // The index is one past the last look, so GatherCarData finds no chosen look for this car:
    // with three looks it is 3, and 3 < 3 fails.
    OpponentCarData.push_back({car, car->BaseVariantName, static_cast<int>(m_opponentLooks.size())});
}

void TestRaceController::CreateCars(int playerLod, int rivalLod, int opponentLod) {
    if (!PlayerCarData) return;
    CreatePlayer(playerLod);
    // The opponents need the finished player's car, from which they take upgrades and their
    // drivers' set-up.
    if (!PlayerCar || OpponentCarData.empty()) return;

    // The cases stand in the same order as in GatherCarData, so the list is read by the branch
    // that it was filled for.
    if (g_payload->OneVersusOne)
        CreateOneOpponent(opponentLod);
    else if (g_payload->GhostMode)
        CreateGhostOpponent(opponentLod);
    else
        CreateOpponentCars(rivalLod, opponentLod, g_payload->AIParamsName, g_payload->MatchPlayerUpgrades);
}

void TestRaceController::CreatePlayer(int lod) {
    CarController::Setup setup = SetupOfCar(PlayerCarData, lod);
    if (g_payload->PlayerControlled) setup.PlayerType = ePlayerType::Local;
    setup.CarVariant = PlayerCarVariant;
    setup.Variant = m_playerLook;
    setup.Upgrades = ChooseUpgrades();
    // In ghost mode the player's car records its run, while CreateGhostOpponent makes the other
    // car the ghost.
    if (g_payload->GhostMode)
        setup.GhostConfig = GhostConfig{GhostConfig::GhostMode::RecordGhostData, nullptr};
    PlayerCar = CarController::Create(setup);
    if (!PlayerCar) return;

    // If the player is away, the computer takes the wheel even though the payload says that the
    // player drives.
    if (g_payload->PlayerControlled && !IsPlayerAway()) {
        PlayerInputsLocal = PlayerCar->GetNode()->Add<CarInputsLocal>();
        return;
    }
    CarInputsAI::Setup driver = SetupOfDriver(PlayerCar);
    driver.ParamsName = g_payload->AIParamsName;
    driver.ForceFastestRacingLine = g_payload->UseFastestRacingLine;
    AddDriver(PlayerCar, driver);
    PlayerInputsAI = PlayerCar->Find<CarInputsAI>();
}

CarUpgrades TestRaceController::ChooseUpgrades() const {
    // A race that brings its own car also sets its upgrades, all by the same share. Otherwise the
    // levels from the payload count if they were set up, and the defaults if not.
    if (!RaceEvent->PlayerCarVariant.empty()) return CarUpgrades::All(RaceEvent->PlayerUpgradePercent);
    if (g_payload->CarDebugUpgradeLevels.IsSetup()) return UpgradesOf(g_payload->CarDebugUpgradeLevels);
    return UpgradesOf(CreateDebugDefaultCarUpgradeLevels(PlayerCarData));
}

CarDebugUpgradeLevels TestRaceController::CreateDebugDefaultCarUpgradeLevels(
    const Shared<CarData>& car) const {
    CarDebugUpgradeLevels levels;
    levels.Setup(car, CarUpgradesDatabase::GetUpgradesData(PlayerCarData->Tier));
    if (!levels.TierUpgrades()) return levels;
    // The stars of a car limit its levels, so a default of 5 on a car that allows 3 becomes 3.
    const int32_t most = levels.TierUpgrades()->NumLevels(car->Stars);
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes)
        levels.SetUpgradeLevel(type, std::min(DefaultCarUpgrade.GetUpgradeLevel(type), most));
    return levels;
}

void TestRaceController::CreateOneOpponent(int lod) {
    const Opponent& opponent = OpponentCarData.front();
    CarController::Setup setup = SetupOfCar(opponent.Data, lod);
    setup.CarVariant = opponent.Variant;
    setup.Variant = opponent.Look;
    // The opponent starts one grid spacing further along the spline than kPlayerStartDistance and
    // half the grid's width across, so that the two cars don't stand in one place.
    setup.Transform = CreateCarTransformSettings(
        *Spline, kPlayerStartDistance + RaceEvent->OpponentGridSpacing, RaceEvent->OpponentGridWidth * 0.5f);
    setup.Upgrades = CarUpgrades::All(1);
    if (g_payload->MatchPlayerUpgrades) {
        setup.Upgrades = PlayerCar->Upgrades();
        // Matching covers the player's upgrades but not these two bonuses from augments. They are
        // cleared on the opponent's copy, so the player's car keeps them.
        setup.Upgrades.TorqueAugmentsBonus = setup.Upgrades.BoostDurationAugmentsBonus = 0;
    }
    const Ref<CarController> car = CarController::Create(setup);
    if (!car) return;
    CarInputsAI::Setup driver = SetupOfDriver(PlayerCar);
    driver.ParamsName = g_payload->AIParamsName;
    // The racing line is asked of the opponent when the player drives. Otherwise the switch is
    // meant for the computer at the wheel of the player's car, and CreatePlayer has passed it on
    // there.
    driver.ForceFastestRacingLine = g_payload->PlayerControlled && g_payload->UseFastestRacingLine;
    AddDriver(car, driver);
    OpponentCars = {car};
}

// It needs no room: nobody touches it.
void TestRaceController::CreateGhostOpponent(int lod) {
    CarController::Setup setup = SetupOfCar(g_payload->GhostCarData(), lod);
    setup.GhostConfig = GhostConfig{GhostConfig::GhostMode::AIAsGhost, nullptr};
    const CarDebugUpgradeLevels& levels = g_payload->CarDebugGhostUpgradeLevels;
    // The ghost gets levels of its own if matching is off and they were set up; in all other cases
    // it drives with the player's upgrades.
    const bool hasOwn = !g_payload->GhostModeMatchUpgrades && levels.IsSetup();
    setup.Upgrades = hasOwn ? UpgradesOf(levels) : PlayerCar->Upgrades();
    const Ref<CarController> car = CarController::Create(setup);
    if (!car) return;
    CarInputsAI::Setup driver = SetupOfDriver(PlayerCar);
    driver.ParamsName = g_payload->AIParamsName;
    driver.ForceFastestRacingLine = g_payload->UseFastestRacingLine;
    AddDriver(car, driver);
    OpponentCars = {car};
}

// ---------------------------------------------------------------- from the start to the results

int TestRaceController::GetRaceCountdownTime() const {
    // A computer needs no time to get ready, so its countdown is 1.
    return g_payload && g_payload->PlayerControlled ? RaceCountdownTime : 1;
}
bool TestRaceController::IsRaceRestarting() const {
    return g_payload && g_payload->PlayerControlled && RaceRestarting;
}
bool TestRaceController::HUDAlwaysOff() const {
    // The payload can keep the display off, but it can't force it on against RaceController.
    return !g_payload || !g_payload->ShowHUD || RaceController::HUDAlwaysOff();
}

void TestRaceController::RaceStarted() {
    TestRaceControllerBase::RaceStarted();
    g_payload->RaceStarted();
    // Cleared on each start, so that a second race doesn't add to the curve of the first.
    for (auto* samples : {&TestRaceSpeedCurveTimes, &TestRaceSpeedCurveSpeeds, &TestRaceSpeedCurveXPositions,
                          &TestRaceSpeedCurveZPositions})
        samples->clear();
    // The curve begins at time 0, and this also sets the distance counter back. The speed just
    // taken is then overwritten with 0, so the curve starts from a standstill whatever the car
    // reports.
    TakeSample(0);
    TestRaceSpeedCurveSpeeds.back() = 0;
}

void TestRaceController::RaceTick(float raceTime, float distance) {
    // Sampling goes by distance, not time. The counter returns to zero after a sample, so what
    // went beyond the interval isn't carried over: with an interval of 10 and steps of 4, the
    // samples come at 12 and 24.
    TestRaceCurrentInterval += distance;
    if (TestRaceCurrentInterval >= kTestRaceSpeedCurveInterval) TakeSample(raceTime);
}

void TestRaceController::Measure() {
    NoteAcceleration(*PlayerCar, g_payload->LastTimeToSixty, g_payload->LastTimeToHundred);
}

// The four lists must grow together, because SpeedLog goes by the number of times and reads the
// other three at the same index.
void TestRaceController::TakeSample(float raceTime) {
    const Vector3 position = PlayerCar->GetNode()->Position();
    TestRaceSpeedCurveTimes.push_back(raceTime);
    TestRaceSpeedCurveSpeeds.push_back(PlayerCar->SpeedMPH);
    TestRaceSpeedCurveXPositions.push_back(position.x);
    TestRaceSpeedCurveZPositions.push_back(position.z);
    TestRaceCurrentInterval = 0;
}

void TestRaceController::RaceFinished(int playerPosition, int rivalPosition, float totalDistance) {
    TestRaceControllerBase::RaceFinished(playerPosition, rivalPosition, totalDistance);
    // The payload keeps these after the race, and the set-up screen reads its last results from
    // there.
    g_payload->LastTime = RaceDuration;
    g_payload->LastDistance = totalDistance;
    g_payload->LastTopSpeed = RaceTopSpeedMPH;
    Debug::Log("Test race total distance: {0:F2}m", totalDistance);
    // Without a path the results stay in the payload and no file is written. A path is taken from
    // the data folder on.
    if (g_payload->SavePath.empty()) return;
    const std::string path = DataFolder() + "/" + g_payload->SavePath;
    if (ReplaceFile(path, SpeedLog())) Debug::Log("Test race CSV saved to: {0}", path);
}

std::string TestRaceController::SpeedLog() const {
    // One row for each sample, under these headings; the first row begins with 0,0 for the time
    // and speed at the start.
    std::string log = "Time,Speed,PosX,PosZ\n";
    for (size_t i = 0; i < TestRaceSpeedCurveTimes.size(); ++i)
        log += Format("{0},{1},{2},{3}\n", TestRaceSpeedCurveTimes[i], TestRaceSpeedCurveSpeeds[i],
                      TestRaceSpeedCurveXPositions[i], TestRaceSpeedCurveZPositions[i]);
    return log;
}

void TestRaceController::PerformRaceEndedSceneChange() {
    // The end screen is for those who asked to see the finish; without a payload the race goes
    // straight to the exit.
    if (g_payload && g_payload->SeeRaceFinish)
        EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::TestRaceEndScreen);
    else
        PerformRaceExitSceneChange();
}

void TestRaceController::Leave() {
    // With no payload the race counts as started from the tests. The way back there also needs the
    // TestRace scene to exist; otherwise it leads to the hub.
    const bool cameFromTests = !(g_payload && g_payload->FromFrontend);
    if (cameFromTests && Scenes::Exists("TestRace"))
        LeaveTo<SplashScreenData::SceneToSwitchTo::TestRace>();
    else
        SplashScreenData::GoToHub();
}

}  // namespace torvex::game
