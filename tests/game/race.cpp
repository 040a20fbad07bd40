// Races from the grid to the finish, as the game runs them; the backend has no part in it.
#include <cstdio>

#include "backend/rules/races.h"
#include "caught_log.h"
#include "core/letter_case.h"
#include "engine/app/app.h"
#include "engine/object/lifecycle.h"
#include "game/base/game.h"
#include "game/data/races/boss_database.h"
#include "game/data/wire/economy.h"
#include "game/driving/driver.h"
#include "game/ghosts.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/opponent_names.h"
#include "game/race/player_upgrades.h"
#include "game/race/race_event.h"
#include "game/tracks/collision_layers.h"
#include "game/tracks/prop_controller.h"
#include "game/tracks/smash_obstacles.h"
#include "generator/sheets/sheet.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

// Nothing comes after it. The player has his first car, and may drive himself.
class LastRace : public RaceController {
    REGISTERED(LastRace)
public:
    // When set, a TestPlayer with this thumb drives the player's car instead of the AI. It is
    // static because the cars are made later, in the first frame, so tests set it before they run
    // one.
    static inline std::optional<Thumb> thumb;
    static inline bool boosts = false;

    // Set it between Start and the first frame, since the race is set up in that frame.
    Shared<RaceEventData> wanted;  // instead of the payload's

    void SetupRaceEvent() override {
        if (wanted)
            RaceEvent = wanted;
        else
            RaceController::SetupRaceEvent();
    }
    // An event that names a car for the player, such as a tutorial, keeps it. All others get the
    // same car here, so that results don't depend on a saved player.
    void GatherCarData() override {
        RaceController::GatherCarData();
        if (!RaceEvent->PlayerCarVariant.empty()) return;
        PlayerCarData = CarDatabase::GetByModel("Halden_Coupe_1_Star");
        PlayerCarVariant = PlayerCarData->BaseVariantName;
    }
    void CreateCars(int playerLod, int rivalLod, int opponentLod) override {
        // The base class has to make the cars first. The AI's input is then destroyed at once,
        // before the new player is added, so that two drivers don't steer one car.
        RaceController::CreateCars(playerLod, rivalLod, opponentLod);
        if (!thumb) return;
        DestroyNow(PlayerCar->Find<CarInputsAI>());
        const Ref<TestPlayer> player = PlayerCar->GetNode()->Add<TestPlayer>();
        player->thumb = thumb;
        player->boosts = boosts;
    }
    void PerformRaceEndedSceneChange() override {}
    void PerformRaceExitSceneChange() override { hasLeft = true; }
    void RaceTick(float raceTime, float) override {
        // The y of the up vector is 1 for a car on its wheels, 0 on its side and -1 on its roof.
        mostTilted = std::min(mostTilted, PlayerCar->GetNode()->Up().y);
        const int place = GetPlayerRacePosition();
        // The length of the string says how many places were noted: the first comes at 4 s, the
        // second at 8 s. This counts on places of a single digit.
        if (raceTime >= 4 * static_cast<float>(places.size() + 1)) places += std::to_string(place);
        overtakes += place < m_place;
        // m_place is 0 until the first tick, which therefore counts neither as an overtake nor as
        // a loss. Later a tick adds at most one, even if the place changes by several.
        lostPlaces += place > m_place && m_place > 0;
        m_place = place;
    }
    std::string places;  // of the player, every 4 seconds
    int overtakes = 0, lostPlaces = 0;
    bool hasLeft = false;
    float mostTilted = 1;  // how far up the roof of the player's car has looked at least

private:
    int m_place = 0;
};
DESCRIBE(LastRace, RaceController) {}

// Three boxes: two ahead of the player, in a row across the road, and one that he never meets.
class TestBoxes : public RaceSmashObstacleSpawner {
    REGISTERED(TestBoxes)
public:
    // The seed plays no part, and the hit numbers are just noted: all three boxes are made in any
    // case, numbered 0 to 2 in the order of the list. The race must have its spline already.
    void SpawnProps(int32_t, const std::vector<int32_t>& alreadyHit) override {
        m_alreadySmashedObstacleIndexes = alreadyHit;
        const Spline& course = RaceController::Get()->Spline->InWorld();
        // Points, metres along the course and height. The box worth 20 hangs 50 m up, and having
        // no Rigidbody it stays there.
        for (const auto& [points, metres, height] :
             {std::tuple{10, 30.f, 0.6f}, {20, 45.f, 50.f}, {50, 60.f, 0.6f}}) {
            // At wants the spline's own parameter, so TF converts the metres to it first.
            const Spline::Frame place = course.At(course.TF(metres));
            const Ref<Node> stand = Node::Make("Stand", GetNode());
            stand->SetWorldPose({place.position + kUp * height, place.Rotation()});
            const std::string text = Format(
                "node: Box\nlayer: Prop\ncomponents:\n  - BoxCollider: {{m_size: [8, 1, 0.3]}}\n{0}"
                "  - PhysicalProp\n  - RaceSmashObstacle: {{m_pointsValue: {1}}}\n",
                height < 1 ? "  - Rigidbody\n" : "", points);
            m_spawnedObstacleList.push_back(
                Instantiate(*Template::FromYaml(ParseYaml(text, "Box"), "Box", LogContentError), stand)
                    ->Find<RaceSmashObstacle>());
        }
    }
    Ref<Node> GetFirstObstacleTransform() const override { return nullptr; }
};
DESCRIBE(TestBoxes, RaceSmashObstacleSpawner) {}

// Shows the rules of a race that nobody drives.
class TestRules : public StagedRace {
    REGISTERED(TestRules)
public:
    using RaceController::IsWon;
};
DESCRIBE(TestRules, StagedRace) {}

namespace {

using eRaceState = CarController::eRaceState;

class Races : public testing::Test {
protected:
    // The payload and the thumb are static and outlive the scene, so they would reach into the
    // next test.
    void TearDown() override {
        EndScene();
        RaceController::SetRaceEventPayload(nullptr);
        LastRace::thumb.reset();
    }
    // Sets up the named race but runs no frame, so a test can still change the event or add a
    // spawner. The payload comes first, because the prefab of the track is read from it. Ending
    // the old scene lets one test start several races.
    static Ref<LastRace> Start(const std::string& name) {
        EndScene();
        RaceController::SetRaceEventPayload(RaceEventPayload::ForRace(name));
        const Ref<TrackData> track =
            InstantiateAs<TrackData>(RaceController::RaceEventPayload()->RaceEvent()->TrackPrefab);
        const Ref<LastRace> race = Node::Make("Race")->Add<LastRace>();
        race->SetTrack(*track);
        return race;
    }
    static bool HaveAllFinished(const RaceController& race) {
        return race.FinishingRecords.size() == static_cast<size_t>(race.RaceNumOpponents()) + 1;
    }
    // Answers how often each car was put back on the road, opponents first.
    static std::vector<int> RunToTheEnd(const RaceController& race) {
        // The first frame creates the cars, so the list can be gathered only after it. The player
        // goes last, which lets callers find his count with back().
        App::RunFrame();
        std::vector<Ref<CarController>> cars = race.OpponentCars;
        cars.push_back(race.PlayerCar);
        std::vector<int> restarts(cars.size());
        std::vector<bool> isBack(cars.size());
        // This allows 200 seconds of race. A car that gets stuck ends the loop there instead of
        // hanging the test.
        for (int i = 0; i < 200 * kSecond / 2 && !HaveAllFinished(race); ++i) {
            App::RunFrame();
            for (size_t car = 0; car < cars.size(); ++car) {
                const bool wasBack = isBack[car];
                isBack[car] = cars[car]->RaceState == eRaceState::RestartingPosition;
                // Only the change into the state counts, as a car stays in it for many frames.
                restarts[car] += isBack[car] && !wasBack;
            }
        }
        return restarts;
    }
    // The order and times of the finish.
    static std::string ResultOf(const RaceController& race) {
        std::string text;
        // Names and times to four decimals: two races with the same order still differ if any car
        // was a little faster.
        for (const RaceController::FinishingRecord& record : race.FinishingRecords)
            text += Format("{0} {1:F4}\n", record.CarController->GetNode()->Name(), record.Time);
        return text;
    }
    static std::string Run(const std::string& name) {
        const Ref<LastRace> race = Start(name);
        RunToTheEnd(*race);
        return ResultOf(*race);
    }
};

TEST_F(Races, EverybodyFinishesAndTheSameRaceEndsTheSame) {
    const std::string first = Run("Road D Easy Money Easy 1");
    EXPECT_EQ(std::count(first.begin(), first.end(), '\n'), 8) << first;
    EXPECT_EQ(Run("Road D Easy Money Easy 1"), first);
    // Another race must give another result, or the equality above would prove little.
    EXPECT_NE(Run("Road D Easy Money Easy 2"), first);
}

// A new race and one that starts again. Opponents touch each other and break fences, so the least thing that is left
// over would change their times.
TEST_F(Races, BeginAnewAtAnyMoment) {
    const Ref<LastRace> race = Start("Road D Easy Money Easy 1");
    RunToTheEnd(*race);
    const std::string first = ResultOf(*race);
    race->Restart();
    App::RunFrame();
    // Taken after a restart and one frame, which is the same moment at which the loop below
    // counts. More objects there would mean that a restart leaves something behind, and fewer that
    // it loses something.
    const int objects = Lifecycle::ObjectCount();
    // In the countdown, in the race and after the finish.
    for (const int frames :
         {10, 60, 200, 30, 500, 1700, 5, 5, 5, 5, 900, 130, 140, 150, 160, 170, 180, 190, 1600, 20}) {
        for (int i = 0; i < frames; ++i) App::RunFrame();
        race->Restart();
        App::RunFrame();
        EXPECT_EQ(Lifecycle::ObjectCount(), objects);
    }
    // One restart before the loop and twenty in it.
    EXPECT_EQ(race->Restarts, 21);
    RunToTheEnd(*race);
    // This also needs the finishing records to be emptied by each restart, or RunToTheEnd would
    // stop too early.
    EXPECT_EQ(ResultOf(*race), first);
}

TEST_F(Races, TimeRunsOutForACarThatIsBeingPutBack) {
    const Ref<LastRace> race = Start("Road D Easy Money Easy 1");
    // Start needed the payload to find the track; from here on the event in wanted takes its
    // place.
    RaceController::SetRaceEventPayload(nullptr);
    race->wanted = SmashEventManager::GetTestSmashEvent(1, 2);
    race->SmashObstacleSpawner = Node::Make("Boxes")->Add<TestBoxes>();
    App::RunFrame();
    CarController& car = *race->PlayerCar;
    while (car.RaceState == CarController::eRaceState::Intro) App::RunFrame();
    car.RaceState = CarController::eRaceState::RestartingPosition;  // as while its spot is taken
    // 2 * kSecond frames are four seconds, twice as long as the round of two seconds. The clock
    // must run out although the car isn't racing.
    for (int i = 0; i < 2 * kSecond; ++i) App::RunFrame();
    EXPECT_TRUE(car.TimedOut);
}

TEST_F(Races, WithoutAnyCarIsLeftAtOnce) {
    const CaughtLog log;
    const Ref<LastRace> race = Start("Road D Easy Money Easy 1");
    // A copy, as the event itself belongs to the tables that later tests read.
    race->wanted = Make<RaceEventData>(*RaceController::RaceEventPayload()->RaceEvent());
    race->wanted->PlayerCarVariant = "Lost";  // the tables have neither this car nor the opponents'
    race->wanted->NumOpponentCarVariantsInUse = 0;
    App::RunFrame();
    EXPECT_TRUE(race->hasLeft);
    EXPECT_FALSE(race->PlayerCar);
}

TEST_F(Races, ACarThatHasDrivenAllLapsIsComplete) {
    const auto& all = RaceEventsDatabase::RaceEvents();
    // Takes the first event with more than one lap, whatever its name, since a single lap couldn't
    // show a share of the race.
    const Ref<LastRace> race =
        Start((*std::ranges::find_if(all, [](const auto& one) { return one->LapCount > 1; }))->Name);
    App::RunFrame();
    while (race->PlayerCar->CurrentLap < 1) App::RunFrame();
    // Treats the present positions as those at the end, so that the share can be read in mid-race.
    // After one lap of two it should be about 0.5.
    race->m_raceEndPositionData = race->m_racePositionData;
    EXPECT_NEAR(race->GetCarRacePercentComplete(race->PlayerCar), 1.0f / race->TotalLapCount(), 0.05f);

    RunToTheEnd(*race);
    EXPECT_EQ(race->GetCarRacePercentComplete(race->PlayerCar), 1);
    for (const Ref<CarController>& car : race->OpponentCars)
        EXPECT_GT(race->GetCarRacePercentComplete(car), 0.6f);
}

TEST_F(Races, WhatIsSmashedCountsOnceAndComesBackForARestart) {
    constexpr int32_t kSeed = 77;
    VantorPlayerPrefs::Create();
    // A best score kept from an earlier run could hide that this race sets none.
    VantorPlayerPrefs::DeleteKey("TestSmashBestScore");
    // Box 1, the one out of reach, counts as hit in an earlier run. It must give no points now,
    // yet still be in the list at the end.
    SmashEventManager::RegisterHitObstacles({1}, {}, kSeed);
    const Ref<LastRace> race = Start("Road D Easy Money Easy 1");
    RaceController::SetRaceEventPayload(nullptr);
    race->wanted = SmashEventManager::GetTestSmashEvent(kSeed, 6);
    // The two boxes in the way give 10 + 50 = 60 points, just enough to win.
    race->wanted->WinCondition->Param = 60;
    race->SmashObstacleSpawner = Node::Make("Boxes")->Add<TestBoxes>();
    // A loose prop that is no smash obstacle; a smash run is expected to switch it off.
    const Ref<Node> cone = Node::Make("Cone")->Add<PhysicalProp>()->GetNode();
    App::RunFrame();
    EXPECT_FALSE(cone->IsActive());
    const Ref<Node> box = race->SmashObstacleSpawner->SpawnedSmashObstacles().front()->GetNode();
    const Vector3 place = box->Position();

    RunToTheEnd(*race);
    App::RunFrame();
    EXPECT_EQ(race->GetPlayerSmashPoints(), 60);
    EXPECT_TRUE(race->RaceTimedOut && race->RaceWon);
    EXPECT_EQ(SmashEventManager::GetAlreadyHitObstacles(kSeed), (std::vector{0, 1, 2}));
    // Hits are kept by seed, so an event with another seed starts with none.
    EXPECT_TRUE(SmashEventManager::GetAlreadyHitObstacles(kSeed + 1).empty());
    EXPECT_EQ(SmashEventManager::GetEventBestScore(), 60);
    EXPECT_GT(glm::distance(box->Position(), place), 5);

    // No frame runs after this, so the points, the smashed marks and the place of the box must be
    // put right by Restart itself.
    race->Restart();
    EXPECT_EQ(race->GetPlayerSmashPoints(), 0);
    EXPECT_TRUE(race->SmashObstacleSpawner->GetSmashedObstacleIndexes().empty());
    EXPECT_LT(glm::distance(box->Position(), place), 0.1f);
}

// Who only follows the road wins the first crate or comes close; the others ask for aim. Without TORVEX_BENCH only
// the first event is driven.
TEST_F(Races, ASmashRunIsWorthDriving) {
    Game::Create();  // it slows the player down, so that he can aim
    const generator::Sheet events(TORVEX_SOURCE "/content/tables", "SmashEvents");
    for (size_t row = 0; row < (std::getenv("TORVEX_BENCH") ? events.Rows() : 1); ++row) {
        SCOPED_TRACE(events.Cell(row, "name"));
        EndScene();
        RaceController::SetRaceEventPayload(nullptr);
        LastRace::thumb.emplace(0.3f, 12);
        // These events come from a table and have no payload, so the race is put together here by
        // hand instead of through Start.
        const Ref<TrackData> track = InstantiateAs<TrackData>(events.Cell(row, "raceTrack"));
        const Ref<LastRace> race = Node::Make("Race")->Add<LastRace>();
        race->SetTrack(*track);
        race->wanted = SmashEventManager::GetTestSmashEvent(std::stoi(events.Cell(row, "seed")),
                                                            std::stoi(events.Cell(row, "roundDuration")));
        const Shared<CarData> car = CarDatabase::GetByModel(events.Cell(row, "carmodel"));
        race->wanted->PlayerCarVariant = car->BaseVariantName;
        race->wanted->PlayerCarVariantDataGuid = car->Guid;
        race->wanted->PlayerUpgradePercent = std::stof(events.Cell(row, "carUpgrade"));
        RunToTheEnd(*race);
        const auto crates = events.Cell(row, "prizePoints");
        // The cell lists the points of the crates with semicolons between them. stoi stops at the
        // first one, so "100;200;300" gives 100 for bronze, and the text after the last one gives
        // 300 for gold.
        const int bronze = std::stoi(crates), gold = std::stoi(crates.substr(crates.rfind(';') + 1));
        std::printf("%s: %d points in %.0f m\n", events.Cell(row, "name").c_str(),
                    race->GetPlayerSmashPoints(),
                    double(race->PlayerCar->SplineTracker->CurrentSplineDistance()));
        // Whole numbers: with bronze at 100 the bound is 66, so 67 points pass. The upper bound
        // keeps gold out of reach for a driver who doesn't aim.
        EXPECT_GT(race->GetPlayerSmashPoints(), bronze * 2 / 3);
        EXPECT_LT(race->GetPlayerSmashPoints(), gold);
    }
    EndScene();
    // Clears what lives beyond a scene, such as the game created above, so that later races aren't
    // slowed down by it. The scene is ended first, while all that it may use still exists.
    Lifecycle::DestroyChildren(Lifecycle::PersistentRoot());
}

TEST_F(Races, AGhostGoesThroughThePlayerAndNeverBrakesForHim) {
    const Ref<LastRace> race = Start("Road D Easy Money Easy 1");
    const Shared<RaceEventPayload> plain = RaceController::RaceEventPayload();
    // Cloned, because the number of opponents is changed next and the event in the tables must
    // keep its own.
    race->wanted = plain->RaceEvent().Clone();
    race->wanted->NumOpponentCarVariantsInUse = 1;
    const auto duel =
        Make<RaceEventPayload>(CarClass::Road, 1, RaceEventType::PvG, MapSlotIndex::PvG1, Guid(),
                               plain->TierEvent(), 0, RaceEventOpenContext::WorldMap, false);
    duel->PVGRaceOpponents = {GhostOf("17", "Ada")};
    // In this mode the AI drives the ghost, so no recording is needed and the pointer stays null.
    duel->PVGRaceOpponents[0]->m_ghostConfig = GhostConfig{GhostConfig::GhostMode::AIAsGhost, nullptr};
    // Replaces the payload of Start before the first frame, in which the race reads it and makes
    // the cars.
    RaceController::SetRaceEventPayload(duel);
    App::RunFrame();
    const Ref<CarController> ghost = race->OpponentCars.at(0);
    ASSERT_TRUE(ghost->IsReplayingFakeAIGhost);
    EXPECT_TRUE(race->PlayerCar->Audio && !ghost->Audio);

    float braked = 0;
    // As long as RunToTheEnd allows at most, but written out here because the brake has to be
    // looked at in every frame.
    for (int i = 0; i < 100 * kSecond && !HaveAllFinished(*race); ++i) {
        App::RunFrame();
        braked += ghost->AiBrakePercent;
    }
    EXPECT_TRUE(ghost->Finished && ghost->BoostActivatedAmount > 0);
    // The sum is exactly 0 only if the ghost didn't touch the brake in any frame.
    EXPECT_EQ(braked, 0);
    EXPECT_EQ(race->NumOpponentCollisions, 0);
}

bool g_isRead = false;
// Stands in for the popups: it shows nothing and holds up the race frame by frame until the test
// sets g_isRead.
Routine ShowBootPopups(std::string) {
    while (!g_isRead) co_await NextFrame();
}

TEST_F(Races, WaitForWhatTheBootHasToSay) {
    g_isRead = false;
    // The hook is static, so the usual one is kept here and put back at the end; otherwise later
    // races would wait for this test's flag.
    const auto usual = std::exchange(RaceController::showBootPopups, ShowBootPopups);
    const Ref<LastRace> race = Start("Road D Boss 5");
    // Twenty seconds, in which the race must not leave its intro by itself.
    for (int i = 0; i < 10 * kSecond; ++i) App::RunFrame();
    EXPECT_EQ(race->PlayerCar->RaceState, eRaceState::Intro);
    g_isRead = true;
    RunToTheEnd(*race);
    EXPECT_TRUE(race->PlayerCar->Finished);
    RaceController::showBootPopups = usual;
}

TEST(RaceRules, ARaceCanBeAFile) {
    const Shared<RaceEvent> sprint = RaceEvent::Load("TestSprint");
    ASSERT_TRUE(sprint);
    EXPECT_EQ(sprint->TrackScene, "BeachCoast_Day");
    EXPECT_EQ(sprint->NumOpponents, 9);
    const CaughtLog log;
    EXPECT_FALSE(RaceEvent::Load("Nowhere") || RaceEvent::Load("GlobalCarParams"));
    // The || tries the second name only after the first has failed, so two errors show that both
    // were tried and each was reported once.
    EXPECT_EQ(log.errors, 2);
}

TEST_F(Races, TutorialsLendACarAndAreWon) {
    const Ref<LastRace> race = Start("Road D Tutorial");
    RunToTheEnd(*race);
    // LastRace leaves a car alone that the event names, so this is the car the tutorial lends.
    EXPECT_EQ(race->PlayerCar->CarData->ModelName, "Dravik_Vuk_3_Star");
    EXPECT_TRUE(race->RaceWon);
    EXPECT_FALSE(RaceController::NetworkRaceRetry(race->RaceEvent));
}

// ---------------------------------------------------------------- rules

TEST(RaceRules, HowARaceIsWon) {
    using Type = RaceEventWinConditionType;
    // param is the last place that wins, or the amount to be reached. A rival of -1 means that
    // there is none; with one, just the order of the two matters, so place 5 beats a rival on
    // place 6 although param is 3.
    struct Case {
        const char* name;
        Type type;
        int param, place, rival;
        float dared;
        bool isWon;
    };
    const Case cases[] = {
        {"third of three", Type::Position, 3, 3, -1, 0, true},
        {"fourth of three", Type::Position, 3, 4, -1, 0, false},
        {"before the rival, whatever the place", Type::Position, 3, 5, 6, 0, true},
        {"behind the rival", Type::Position, 3, 2, 1, 0, false},
        {"just slid enough", Type::DriftingDistance, 500, 8, -1, 500, true},
        {"not quite", Type::DriftingDistance, 500, 1, -1, 499.9f, false},
        {"drafted enough", Type::DraftingDistance, 100, 8, -1, 100, true},
        {"flew enough", Type::AirTime, 3, 8, -1, 3, true},
        {"landed early", Type::AirTime, 3, 1, -1, 2.9f, false},
        {"smashed enough", Type::SmashPoints, 140, 8, -1, 140, true},
        {"one box short", Type::SmashPoints, 140, 1, -1, 139, false},
    };
    const TestTrack track(Straight(300));
    const Ref<TestRules> race = Node::Make("Race")->Add<TestRules>();
    race->SetTrack(*track.Build());
    race->RaceEvent = Make<RaceEventData>();
    race->PlayerCar = AddCar(CarDatabase::Get(0), 0, track.PoseAt(10, 0), ePlayerType::Local);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        race->RaceEvent->WinCondition = Make<RaceEventWinCondition>(c.type, c.param);
        // One number serves all three measures, and the type of the condition decides which is
        // read. Reaching the amount exactly is enough: 500 of 500 wins, 499.9 doesn't.
        race->DriftingDistance = race->DraftingDistance = race->AirTime = c.dared;
        race->PlayerCar->SmashPointsTracking->CurrentPoints = static_cast<int>(c.dared);
        EXPECT_EQ(race->IsWon(c.place, c.rival), c.isWon);
        if (c.type == Type::SmashPoints) continue;  // smash runs have stages
        race->RacePlayerFinishPosition = c.place;
        race->RaceRivalFinishPosition = c.rival;
        RaceResult told;
        // The backend judges by the result that the game sends it, so both the filling of that
        // result and the rule on the other side are checked here.
        RaceController::FillRaceResult(*race, told);
        EXPECT_EQ(backend::IsWon(c.type, c.param, told), c.isWon) << "by what the backend is told";
    }
    EndScene();
}

// Else the game and the backend could differ on who has won.
TEST(RaceRules, BossesAreBeatenByPlaceAndSomeOtherRacesAskForMore) {
    std::set<RaceEventWinConditionType> asked;
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::RaceEvents()) {
        const RaceEventWinConditionType type = race->WinCondition->Type;
        asked.insert(type);
        // Other races are free to ask for something else, which the count of types below makes
        // sure of.
        if (race->BossIndex > 0) EXPECT_EQ(type, RaceEventWinConditionType::Position) << race->Name;
    }
    EXPECT_GE(asked.size(), 4u) << "places, drifts, slipstreams and flights";
}

TEST(RaceRules, WhoIsAhead) {
    struct Case {
        const char* name;
        float metres;  // on the grid
        int lap;
        float finishTime, penetration;
    };
    // In the order that they should have.
    const Case cases[] = {
        {"first over the line", 10, 3, 60, 0.2f},
        {"at the same time, but further over it", 20, 3, 61, 0.9f},
        {"just over it", 30, 3, 61, 0.1f},
        {"a lap ahead", 40, 2, 0, 0},
        {"further on", 60, 1, 0, 0},
        {"behind", 50, 1, 0, 0},
    };
    const TestTrack track(Straight(500));
    NewRace(track, 3);
    const Ref<TestRules> race = Node::Make("Rules")->Add<TestRules>();
    race->Spline = First<SplinePath>();
    const Shared<CarData> car = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    std::vector<Ref<CarController>> expected;
    for (const Case& c : cases) {
        const auto one = AddCar(car, 0, track.PoseAt(c.metres, 0), CarController::ePlayerType::AI);
        one->CurrentLap = c.lap;
        one->FinishTime = c.finishTime;
        one->FinishPenetration = c.penetration;
        expected.push_back(one);
    }
    // Shuffled, and with the player second, so that the order in the list can't pass for the right
    // answer.
    race->OpponentCars = {expected[5], expected[2], expected[0], expected[4], expected[3]};
    race->PlayerCar = expected[1];
    race->StartRacePositionData();
    for (size_t i = 0; i < expected.size(); ++i) {
        SCOPED_TRACE(cases[i].name);
        EXPECT_EQ(race->GetCarRacePosition(expected[i]), static_cast<int>(i) + 1);
    }
    EndScene();
}

TEST(RaceRules, AugmentsCountInSlotsThatTheStarsOpen) {
    TierUpgradesData tier;
    tier.MaxLevel = {2, 4, 4};
    // Three stages have slots, and they ask for 1, 3 and 2 stars: out of order on purpose.
    for (const int32_t slotStars : {-1, 1, 3, 2}) {  // of each stage; the first has no slot
        const auto stage = Make<UpgradeStage>();
        stage->Slot = slotStars > 0;
        stage->MinSlotStars = slotStars;
        tier.Engine.Add(stage);
    }
    const auto table = Make<CarUpgradesDatabaseAsset>();
    const auto fitted = List<Shared<UserAugment>>::New();
    // Powers of two, so that each sum tells which augments were counted. Only the first one
    // lengthens the boost, hence the same 0.5 for any number of stars.
    for (const float torque : {1.0f, 2.0f, 4.0f}) {
        const auto kind = Make<UpgradeAugmentsData>();
        const auto augment = Make<UserAugment>();
        // The shared id links the player's augment to its kind in the table, where the bonuses
        // are.
        augment->augmentId = kind->id = Guid::Random();
        augment->slot = fitted.Count();
        kind->torque = torque;
        kind->boostduration = fitted.IsEmpty() ? 0.5f : 0;
        table->Augments.Add(kind);
        fitted.Add(augment);
    }
    CarUpgradesDatabase::SetDatabaseAsset(table);
    // With 2 stars two stages are open, those that ask for 1 and 2, and the first two augments
    // count: 1 + 2 = 3. It isn't 1 + 4 = 5, as it would be if the third augment belonged to the
    // stage that asks for 2.
    for (const auto& [stars, torque] : {std::pair{1, 1}, {2, 3}, {3, 7}}) {
        CarUpgrades upgrades;
        std::vector<Guid> ids;
        AddAugments(tier, stars, CarUpgradeType::Engine, fitted, upgrades, ids);
        EXPECT_EQ(upgrades.TorqueAugmentsBonus, torque) << stars;
        EXPECT_EQ(upgrades.BoostDurationAugmentsBonus, 0.5f);
        EXPECT_EQ(std::ssize(ids), stars);
    }
    // The table was set for the whole program, so it is dropped again for the tests that follow.
    CarUpgradesDatabase::Forget();
}

TEST(RaceRules, WhoIsToBeBeaten) {
    const auto of = [](RaceEventType kind) {
        return Make<RaceEventPayload>(CarClass::Road, 1, kind, MapSlotIndex::None, Guid(), Make<TierEvent>(),
                                      0, RaceEventOpenContext::WorldMap, false);
    };
    const Shared<RaceEventPayload> duel = of(RaceEventType::PvG), milestone = of(RaceEventType::Milestone);
    // A duel without opponents still has a name to show, and a race of another kind has an empty
    // id instead of an error.
    EXPECT_EQ(duel->GetOpponentName(), "Unknown");
    EXPECT_EQ(milestone->GetSocialId(), "");
    duel->PVGRaceOpponents = {GhostOf("17", "Ada"), GhostOf("18", "Bo")};
    EXPECT_EQ(RaceEventPayload::Copy(duel)->GetOpponentName(), "Ada");
    EXPECT_EQ(duel->GetSocialId(), "17");
    const std::string boss = RaceEventPayload::ForRace("Road D Boss 1")->GetOpponentName();
    EXPECT_EQ(boss, BossDatabase::Get(CarClass::Road, 1, 1)->ShortName);
    // Just the article as a word of its own is lowered within a sentence; a name that begins with
    // the same letters stays as it is.
    EXPECT_EQ(InSentence("The Mayor"), "the Mayor");
    EXPECT_EQ(InSentence("Theo"), "Theo");
    // Letters beyond ASCII have capitals too, while digits and the multiplication sign stay as
    // they are.
    EXPECT_EQ(ToUpper("Zoë Ünal, Łódź, çağ, ёж 3×4"), "ZOË ÜNAL, ŁÓDŹ, ÇAĞ, ЁЖ 3×4");
}

TEST(RaceRules, OnlyTheFirstMomentsOfAJumpPay) {
    const TestTrack track(Straight(500));
    const Ref<RaceController> race = NewRace(track, 1);
    Pose start = track.PoseAt(20, 0);
    start.position.y += 1;
    race->PlayerCar =
        AddCar(CarDatabase::GetByModel("Halden_Coupe_1_Star"), 0, start, CarController::ePlayerType::Local);
    CarController& car = *race->PlayerCar;
    StartRace();
    // Lifts the car so high that it is still falling after the two seconds below; the check of its
    // wheels makes sure of it.
    car.GetNode()->SetPosition(car.GetNode()->Position() + Vector3(0, 45, 0));
    for (int i = 0; i < 2 * kSecond / 2; ++i) App::RunFrame();
    ASSERT_EQ(car.NumWheelsOnGround, 0u);
    using Action = CarSkillActionTracking::TrackedAction;
    // The car was in the air for two seconds, but only about 1.5 of them count.
    EXPECT_NEAR(car.SkillActionTracking->TrackerTotalActionTime(Action::Jumping), 1.5f, 0.05f);
    EXPECT_GT(car.SkillActionTracking->ScoreStreak(), 400);
    EXPECT_EQ(car.SkillActionTracking->TotalScore(), 0);
    // Until now the points were a streak and not in the total. The end of the race banks them,
    // though the car hasn't landed.
    car.RaceFinished();
    EXPECT_GT(car.SkillActionTracking->TotalScore(), 400);
    EXPECT_EQ(car.SkillActionTracking->TrackerTotalScore(Action::Drifting), 0);
    EndScene();
}

// For one second nothing, then 100 points a second; each further second makes all of them worth more.
TEST(RaceRules, ADriftPaysFromItsSecondSecond) {
    const TestTrack track(Straight(200));
    const Ref<RaceController> race = NewRace(track, 1);
    race->PlayerCar = AddCar(CarDatabase::GetByModel("Halden_Coupe_1_Star"), 0, track.PoseAt(20, 0),
                             CarController::ePlayerType::Local);
    CarController& car = *race->PlayerCar;
    // No frame runs in this test, so the physics can't change the wheels or the slip that are set
    // by hand.
    car.NumWheelsOnGround = CarWheel::Count;
    CarSkillActionTracking points(&car);
    const auto slide = [&](float seconds, bool isSliding) {
        car.SideSlipAbs = isSliding ? 1 : 0;
        // Rounded, because a product such as 0.95 * 60 may come out just below 57 and a plain cast
        // would lose a step.
        for (int i = 0; i < static_cast<int>(std::lround(seconds * 60)); ++i)
            points.UpdateTrackers(1 / 60.0f);
    };
    slide(0.95f, true);
    EXPECT_EQ(points.ScoreStreak(), 0);
    slide(2.1f, true);  // 3.05 s in all
    // 3.05 s less the first one are 2.05 s at 100 points each, so 205. With the multiplier of 3
    // this becomes the 615 that are banked below.
    EXPECT_NEAR(points.ScoreStreak(), 205, 3);
    EXPECT_EQ(points.CurrentMultiplier(), 3);
    // After 0.9 s without sliding the drift may still go on, so nothing is banked; the next 0.2 s
    // pass the full second.
    slide(0.9f, false);
    EXPECT_EQ(points.TotalScore(), 0);
    slide(0.2f, false);
    EXPECT_NEAR(points.TotalScore(), 615, 9) << "banked a second after its end";
    EXPECT_EQ(points.CurrentMultiplier(), 1);
    EndScene();
}

// ---------------------------------------------------------------- how it feels to be new

struct Skill {
    const char* name;
    // Seconds until the thumb reacts, and how many degrees per second the car may be off its
    // course before the driver does something about it.
    float reactionTime, tolerance;
    bool boosts;
};
constexpr Skill kSkills[] = {
    {"first time", 0.45f, 20, false}, {"moderate", 0.3f, 12, true}, {"good", 0.16f, 8, true}};

// Nine of ten: a driver who never dodges may get stuck behind others.
TEST_F(Races, NewPlayersWinTheirFirstOnes) {
    int won = 0;
    std::string places;
    for (const char* name : {"Road D Tutorial", "Road D Easy Money Easy 1", "Road D Easy Money Easy 2",
                             "Road D Easy Money Easy 3", "Road D Ladder 1"})
        for (const float reactionTime : {0.3f, 0.35f}) {
            LastRace::thumb.emplace(reactionTime, kSkills[1].tolerance);
            LastRace::boosts = true;
            const Ref<LastRace> race = Start(name);
            RunToTheEnd(*race);
            won += race->RaceWon;
            places += Format("{0}: {1}\n", name, race->RacePlayerFinishPosition);
            EXPECT_GT(race->TotalTorvexPoints, 0);
        }
    EXPECT_GE(won, 9) << places;
}

// It runs into every wall of the track.
TEST_F(Races, ACarThatNobodySteersStaysOnItsWheels) {
    for (const char* name :
         {"Road D Easy Money Easy 1", "Road D Easy Money Easy 2", "Road D Easy Money Medium 2"}) {
        SCOPED_TRACE(name);
        // So large that no error reaches it, which means that the driver never steers.
        constexpr float kNever = 1000;  // degrees per second off its course
        LastRace::thumb.emplace(0.3f, kNever);
        const Ref<LastRace> race = Start(name);
        race->wanted = RaceController::RaceEventPayload()->RaceEvent().Clone();
        // Without opponents only the track itself can tip the car over.
        race->wanted->NumOpponentCarVariantsInUse = 0;
        RunToTheEnd(*race);
        // An up vector with a y of 0.3 is a lean of about 73 degrees, so the car must not come
        // near lying on its side.
        EXPECT_GT(race->mostTilted, 0.3f);
    }
}

// Places, times and the way through the field (every four seconds) of players who steer by thumb.
TEST_F(Races, BenchmarkOfNewPlayers) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    for (const char* name :
         {"Road D Tutorial", "Road D Easy Money Easy 1", "Road D Easy Money Easy 2",
          "Road D Easy Money Easy 3", "Road D Ladder 1", "Road D Ladder 2", "Road D Boss 1"}) {
        const Shared<RaceEventData> event = RaceEventsDatabase::GetRaceEventByName(name);
        // The event is shared with the tables and its seed is changed in place below, so the usual
        // one is kept to be put back after the last skill.
        const int32_t usualSeed = event->OpponentSeed;
        std::printf("%s, for place %d\n", name, event->WinCondition->Param);
        for (const Skill& skill : kSkills) {
            std::printf("  %-10s", skill.name);
            for (const int32_t seed : {usualSeed, 1, 2}) {
                // Set before Start, as the opponents are made from the event when the race begins.
                event->OpponentSeed = seed;
                LastRace::thumb.emplace(skill.reactionTime, skill.tolerance);
                LastRace::boosts = skill.boosts;
                const Ref<LastRace> race = Start(name);
                const std::vector<int> restarts = RunToTheEnd(*race);
                // Prints the result and place, a "!" for each time the player was put back on the
                // road, his time, and in brackets those of the first and the last to finish.
                std::printf("  %s %d%s %.1f (%.1f-%.1f) %s", race->RaceWon ? "won " : "lost",
                            race->RacePlayerFinishPosition, std::string(size_t(restarts.back()), '!').c_str(),
                            double(race->PlayerCar->FinishTime), double(race->FinishingRecords.front().Time),
                            double(race->FinishingRecords.back().Time), race->places.c_str());
            }
            std::printf("\n");
        }
        event->OpponentSeed = usualSeed;
    }
}

}  // namespace
}  // namespace torvex::game
