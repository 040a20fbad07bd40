// What cars run into, hit by a body of a car's weight.
#include "caught_log.h"
#include "engine/app/app.h"
#include "game/data/events/smash_event.h"
#include "game/driving/cars.h"
#include "game/tracks/checkpoint_flag_controller.h"
#include "game/tracks/collision_layers.h"
#include "game/tracks/prop_controller.h"
#include "game/tracks/smash_obstacles.h"
#include "generator/sheets/sheet.h"

namespace torvex::game {
namespace {

// Builds a node from YAML as the content files do, so that a test can describe its objects in
// place. Without a parent the node stands by itself in the scene.
Ref<Node> Make(const std::string& text, const Ref<Node>& parent = nullptr) {
    return Instantiate(*Template::FromYaml(ParseYaml(text, "Test"), "Test", LogContentError), parent);
}

class Props : public testing::Test {
protected:
    void SetUp() override { NewRace(TestTrack(Straight(60)), 1); }
    void TearDown() override { EndScene(); }

    // kSecond / 2 frames make a second. The cast drops a part of a frame, so a run may be slightly
    // shorter than asked for.
    static void Run(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * kSecond / 2); ++i) App::RunFrame();
    }
    // Something as heavy as a car drives along z over the origin of the props.
    Ref<Rigidbody> Drive(float speed, float aside = 0) {
        // The car of the drive before has to go first, or two of them would be on the track and
        // could hit the same prop.
        if (m_car) DestroyNow(m_car->GetNode());
        // Without gravity the body keeps its height and rolls on nothing, so a loss of speed or a
        // change of height comes from what it hits.
        m_car =
            Make(
                "node: Car\nlayer: CarBody\ncomponents:\n  - Rigidbody: {m_mass: 1200, m_useGravity: false}\n"
                "  - BoxCollider: {m_size: [1.8, 1, 4]}")
                ->Find<Rigidbody>();
        m_car->GetNode()->SetPosition({aside, 0.8f, 24});
        m_car->SetVelocity({0, 0, speed});
        return m_car;
    }
    // Hangs the prop below a node of its own at z 30, six metres ahead of where Drive puts the
    // car, whose front is then four metres away.
    static Ref<Node> Put(const std::string& name) {
        const Ref<Node> place = Node::Make("Place");
        place->SetPosition({0, 0.05f, 30});
        return Instantiate(name, place);
    }
    Ref<Rigidbody> m_car;
};

// One fence goes through all four cases, with a reset after each. The second soft hit shows that a
// fence that was broken is whole again, and the second hard one that it can still break.
TEST_F(Props, AFenceBreaksOnlyWhenHitHardAndStandsAgain) {
    const Ref<PropController> fence = Put("RoadFence")->Find<PropController>();
    const Ref<Node> master = fence->FindNode("Master"), plank = fence->FindNode("Debris/Top1");
    // The place is taken after the fence has stood for a moment in the running physics, because
    // later checks want it back there to the millimetre.
    Run(0.2f);
    const Vector3 place = master->Position();
    struct Case {
        const char* name;
        float speed;
        bool breaks;
    };
    for (const Case& c : {Case{"softly", 2.5f, false},
                          {"hard", 20, true},
                          {"softly again", 2.5f, false},
                          {"hard again", 30, true}}) {
        SCOPED_TRACE(c.name);
        const Ref<Rigidbody> car = Drive(c.speed);
        // The centre of the car needs 6 / speed seconds to reach the fence, and 0.4 s are left for
        // the effect. At 20 m/s that is 0.7 s and 14 m, at 2.5 m/s 2.8 s and 7 m.
        Run(6 / c.speed + 0.4f);
        EXPECT_EQ(fence->IsBroken(), c.breaks);
        EXPECT_EQ(plank->IsActive(), c.breaks);
        EXPECT_EQ(fence->IsMasterColliderEnabled(), !c.breaks);
        // A broken fence is judged by its plank and a whole one by its master. Either must have
        // moved, so even a soft hit pushes the fence.
        EXPECT_GT(glm::distance(c.breaks ? plank->Position() : master->Position(), place), 0.3f);
        EXPECT_GT(car->Velocity().z, c.speed * 0.9f) << "it is no wall";
        // After the soft drive the car is at about z 31 and still covers the fence at z 30. It has
        // to go before the reset, or it would push the fence again at once.
        DestroyNow(car->GetNode());
        fence->ResetProp();
        EXPECT_LT(glm::distance(master->Position(), place), 0.001f);
        Run(1);
        EXPECT_FALSE(fence->IsBroken() || plank->IsActive());
        EXPECT_LT(glm::distance(master->Position(), place), 0.001f) << "it neither falls nor drifts";
    }
}

TEST_F(Props, NothingBesideTheRoadIsAWall) {
    for (const char* name : {"RoadFence", "WaterDrum", "TyreBundle", "Pumpkin"}) {
        SCOPED_TRACE(name);
        const Ref<PropController> prop = Put(name)->Find<PropController>();
        const Ref<Node> master = prop->FindNode("Master");
        Run(0.2f);
        const Vector3 place = master->Position();
        const Ref<Rigidbody> car = Drive(20);
        Run(1);
        // The car may lose at most a tenth of its 20 m/s, whether the prop breaks or is thrown
        // aside.
        EXPECT_GT(car->Velocity().z, 18);
        EXPECT_LT(std::fabs(car->GetNode()->Position().y - 0.8f), 0.2f) << "it doesn't climb on it";
        EXPECT_TRUE(prop->IsBroken() || glm::distance(master->Position(), place) > 3);
        // All props are put in the same place, so this one and the car must be gone before the
        // next one comes.
        DestroyNow(car->GetNode());
        DestroyNow(prop->GetNode());
    }
}

TEST_F(Props, AConeFliesOffAheadOfTheCar) {
    const Ref<PhysicalProp> cone = Put("RoadCone")->Find<PhysicalProp>();
    const Ref<Node> node = cone->GetNode();
    // The second round hits the cone after ResetPos, which shows that a cone put back can fly
    // again.
    for (int round = 0; round < 2; ++round) {
        Drive(20);
        float highest = 0;
        for (int i = 0; i < kSecond / 2; ++i) {
            App::RunFrame();
            // The cone rises and falls within the second, so its highest point has to be gathered
            // frame by frame; the end of the run would miss it.
            highest = std::max(highest, node->Position().y);
        }
        EXPECT_GT(highest, 0.4f);
        // The cone stood at z 30, so it has to travel more than 8 m in that second.
        EXPECT_GT(node->Position().z, 38);
        cone->ResetPos();
        EXPECT_LT(glm::distance(node->Position(), Vector3(0, 0.05f, 30)), 0.001f);
    }
}

// A race that starts again runs as it did, and props push cars.
TEST_F(Props, TheSameKnockThrowsThemTheSameWay) {
    for (const auto& [prop, piece] : {std::pair{"RoadFence", "Debris/Top1"}, {"TyreBundle", "Master"}}) {
        SCOPED_TRACE(prop);
        const Ref<PropController> hit = Put(prop)->Find<PropController>();
        const Ref<Node> thrown = hit->FindNode(piece);
        std::vector<Vector3> places;
        for (int round = 0; round < 3; ++round) {
            // The places are compared for exact equality, so the physics begins anew in each
            // round; anything kept from the last one could change the final digits. The first
            // round meets a prop just made and the others one that was reset, and both must behave
            // alike.
            Physics::Restart();
            hit->ResetProp();
            Run(0.2f);
            Drive(20);
            Run(1);
            places.push_back(thrown->Position());
        }
        EXPECT_EQ(places[1], places[0]);
        EXPECT_EQ(places[2], places[0]);
        DestroyNow(hit->GetNode());
    }
}

TEST_F(Props, AFlagSwingsWhereACarPasses) {
    const Ref<Node> flag = Put("GateFlag"), end = flag->FindNode("Joint5");
    const float hanging = end->Position().y;
    // Answers how far the end of the flag rises above its hanging height, at most, in the second
    // after a car sets off. aside shifts the car across the road.
    const auto lifted = [&](float aside) {
        Drive(25, aside);
        float most = 0;
        for (int i = 0; i < kSecond / 2; ++i) {
            App::RunFrame();
            most = std::max(most, end->Position().y - hanging);
        }
        return most;
    };
    const float below = lifted(0);
    Run(8);
    EXPECT_LT(std::fabs(end->Position().y - hanging), 0.1f) << "it comes back";
    // The car is 1.8 m wide, so at 3.4 m its near side passes 2.5 m from the middle. The flag must
    // still stir, but less than half as much as above a car right below it.
    const float beside = lifted(3.4f);
    EXPECT_GT(below, 1);
    EXPECT_GT(beside, 0.02f);
    EXPECT_LT(beside, below / 2);
}

// ---------------------------------------------------------------- things to smash

// "10@20 1@30": values and places in the order of their numbers.
std::string Placed(const RaceSmashObstacleSpawner& spawner) {
    // The x alone tells the place, since MakeSpawner puts place n at x = 10 n. "10@50" is thus an
    // obstacle worth 10 points at place 5.
    std::string text;
    for (const Ref<RaceSmashObstacle>& one : spawner.SpawnedSmashObstacles())
        text += Format("{0}@{1:F0} ", one->PointsValue(), one->GetNode()->Position().x);
    return text;
}

// Two trunks worth 10 points, one gift box worth 4, and barrels worth 1 for the places left over.
// A barrel has no hidden form of its own, so it looks the same before and after it was hit.
constexpr const char* kKinds =
    "m_highValueObstacles: [{ObstaclePrefab: SmashGoldTrunk, ObstacleHiddenPrefab: SmashGoldTrunkHidden, "
    "Amount: 2}, "
    "{ObstaclePrefab: SmashGiftBox, ObstacleHiddenPrefab: SmashGiftBoxHidden, Amount: 1}], "
    "m_defaultObstaclePrefab: SmashBarrel, m_defaultObstacleHiddenPrefab: SmashBarrel";

// Writes the YAML of a spawner with its lines and places, then instantiates it. Doubled braces in
// the formats come out as single ones.
template <class T>
Ref<T> MakeSpawner(int lines, int places) {
    std::string text, all;
    for (int i = 0; i < lines; ++i) {
        std::string own;
        text += Format("  - node: Line{0}\n    children:\n", i);
        for (int k = 0; k < places; ++k) {
            text += Format("      - {{node: P{0}, position: [{1}, 0, 0]}}\n", k, (i * places + k) * 10);
            own += Format("{0}P{1}", k ? ", " : "", k);
            all += Format("{0}Line{1}/P{2}", all.empty() ? "" : ", ", i, k);
        }
        text += Format(
            "    components: [{{RaceSmashLineObstacleLocation: {{m_obstacleLocations: [{0}]}}}}]\n", own);
    }
    std::string field = "m_spawnLocations: [" + all + "]";
    // The line spawner is given the lines and finds their places through the component on each.
    // Other spawners get the list of all places directly.
    if constexpr (std::is_same_v<T, RaceSmashObstacleLineSpawner>) {
        field = "m_lineSpawnLocations: [";
        for (int i = 0; i < lines; ++i) field += Format("{0}Line{1}", i ? ", " : "", i);
        field += "]";
    }
    return Make(Format("node: Smash\ncomponents:\n  - {0}: {{{1}, {2}}}\nchildren:\n{3}",
                       T::StaticType().name, kKinds, field, text))
        ->template Find<T>();
}

// The backend keeps numbers of obstacles, so these orders hold for ever.
TEST_F(Props, ASeedAlwaysGivesTheSameObstacles) {
    // Every call makes a new spawner, so no order depends on what was spawned before it.
    const auto place = [](const auto& make, int32_t seed) {
        const auto spawner = make();
        spawner->SpawnProps(seed, {});
        return Placed(*spawner);
    };
    // The map spawner spreads the kinds over all six places: 10, 10, 4 and three barrels. The line
    // spawner does so for each line anew, hence 10, 10, 4, 1 twice, first at x 0 to 30 and then at
    // 40 to 70.
    const auto map = [] { return MakeSpawner<RaceSmashObstacleMapSpawner>(1, 6); };
    const auto lines = [] { return MakeSpawner<RaceSmashObstacleLineSpawner>(2, 4); };
    EXPECT_EQ(place(map, 7), "10@50 10@0 4@40 1@20 1@10 1@30 ");
    EXPECT_EQ(place(map, -8), "10@50 10@20 4@30 1@0 1@10 1@40 ");
    EXPECT_EQ(place(lines, 7), "10@0 10@30 4@10 1@20 10@60 10@40 4@50 1@70 ");
    EXPECT_EQ(place(lines, -8), "10@20 10@0 4@10 1@30 10@70 10@60 4@50 1@40 ");
}

TEST_F(Props, WhatWasHitBeforeShowsWhatItIsAndCarriesALight) {
    const auto spawner = MakeSpawner<RaceSmashObstacleLineSpawner>(2, 4);
    // With eight obstacles the numbers run from 0 to 7, so -3 and 99 must be passed over without
    // harm. Numbers 1 and 4 are left, and these show their open form and get a light below their
    // pillar.
    spawner->SpawnProps(7, {-3, 1, 4, 99});
    const auto& all = spawner->SpawnedSmashObstacles();
    ASSERT_EQ(all.size(), 8u);
    std::string names, lit;
    for (const Ref<RaceSmashObstacle>& one : all) {
        names += one->GetNode()->Name() + " ";
        lit += one->FindNode("Pillar")->ChildCount() ? "1" : "0";
    }
    EXPECT_EQ(names,
              "SmashGoldTrunkHidden SmashGoldTrunk SmashGiftBoxHidden SmashBarrel "
              "SmashGoldTrunk SmashGoldTrunkHidden SmashGiftBoxHidden SmashBarrel ");
    EXPECT_EQ(lit, "01001000");

    const Ref<Node> light = all[1]->FindNode("Pillar")->Child(0);
    all[1]->SetSmashed(true);
    EXPECT_FALSE(light->IsActive());
    all[1]->Reset();
    EXPECT_TRUE(light->IsActive() && !all[1]->Smashed());
}

TEST_F(Props, SmashedObstaclesAreReportedByValue) {
    const auto spawner = MakeSpawner<RaceSmashObstacleMapSpawner>(1, 6);
    std::vector<int32_t> low, high;
    spawner->GetSplitValueSmashedObstacleIndexes(low, high);
    EXPECT_TRUE(low.empty() && high.empty());
    spawner->SpawnProps(1, {});
    // Smashed in a jumbled order on purpose, as the answers have to be sorted. The values by
    // number are 10, 10, 4, 1, 1, 1, so number 1 alone has the top value; the 4 of number 2 counts
    // as low.
    for (const size_t number : {5, 2, 1, 4}) spawner->SpawnedSmashObstacles()[number]->SetSmashed(true);
    spawner->GetSplitValueSmashedObstacleIndexes(low, high);
    EXPECT_EQ(low, (std::vector{2, 4, 5}));
    EXPECT_EQ(high, std::vector{1});
    EXPECT_EQ(spawner->GetTopPointValue(), 10);
    EXPECT_EQ(spawner->GetObstaclePointValues(), (std::vector{1, 4, 10}));
    EXPECT_EQ(spawner->GetSmashedObstacleByValue(), (std::map<int32_t, int>{{1, 2}, {4, 1}, {10, 1}}));
    // A spawner without any kinds has no top value and answers -1.
    EXPECT_EQ(Make("node: None\ncomponents: [RaceSmashObstacleMapSpawner]")
                  ->Find<RaceSmashObstacleSpawner>()
                  ->GetTopPointValue(),
              -1);
}

// Each kind needs both of its forms, or later obstacles change their numbers.
TEST_F(Props, EachSmashTrackCanFillAllItsPlaces) {
    const generator::Sheet events(TORVEX_SOURCE "/content/tables", "SmashEvents");
    for (size_t row = 0; row < events.Rows(); ++row) {
        const std::string layout = events.Cell(row, "raceTrack");
        SCOPED_TRACE(layout);
        // Ends the scene that SetUp or the row before has left, so that each track stands alone.
        EndScene();
        const CaughtLog log;
        const Ref<TrackData> track = InstantiateAs<TrackData>(layout);
        const Ref<RaceSmashObstacleSpawner>& spawner = track->TrackSmashObstacleSpawner();
        ASSERT_TRUE(spawner && spawner->GetFirstObstacleTransform());
        const auto places = spawner->GetNode()->Children();
        size_t count = 0;
        // Counted before anything is spawned, so that the number comes from the track's own layout
        // and no obstacle can slip into it.
        for (const Ref<Node>& line : places) count += static_cast<size_t>(line->ChildCount());
        const Stopwatch watch;
        spawner->SpawnProps(3, {});
        if (std::getenv("TORVEX_BENCH"))
            std::printf("  %zu obstacles on %s: %.1f ms\n", count, layout.c_str(), watch.Seconds() * 1e3);
        EXPECT_EQ(spawner->SpawnedSmashObstacles().size(), count);
        EXPECT_EQ(events.Cell(row, "boxes"), std::to_string(count)) << "the backend accepts no others";
        DestroyNow(spawner->GetNode());
        EXPECT_EQ(CaughtLog::errors, 0) << testing::PrintToString(CaughtLog::lines);
    }
}

}  // namespace
}  // namespace torvex::game
