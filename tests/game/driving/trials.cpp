// How cars drive: figures that the tuning stands on, and whole races.
#include <LinearMath/btAlignedAllocator.h>

#include <cstdlib>
#include <cstring>

#include "allocations.h"
#include "engine/app/app.h"
#include "game/driving/driver.h"

namespace torvex::game {
namespace {

using ePlayerType = CarController::ePlayerType;
using eRaceState = CarController::eRaceState;
using eDriftingState = CarController::eDriftingState;

class Driving : public testing::Test {
protected:
    // Runs also when a failed ASSERT has ended the test early, so the next one finds no cars left
    // over.
    void TearDown() override { EndScene(); }

    // One car alone on a track, ready to go.
    static Ref<TestPlayer> Solo(const TestTrack& track, const Shared<CarData>& data, float upgrades, int laps,
                                bool isLocal = false) {
        // The steps build on each other: the car needs the race, the player needs the car, and
        // StartRace must find both. The player comes back without a thumb and at full throttle, so
        // a test sets up its steering before it runs the next frame.
        NewRace(track, laps);
        const Ref<CarController> car =
            AddCar(data, upgrades, track.PoseAt(20, 0), isLocal ? ePlayerType::Local : ePlayerType::AI);
        const Ref<TestPlayer> player = car->GetNode()->Add<TestPlayer>();
        // The loops here count a frame as two fixed steps, so this is one second for the car to
        // settle on its wheels.
        for (int i = 0; i < kSecond / 2; ++i) App::RunFrame();
        StartRace();
        return player;
    }
};

// ---------------------------------------------------------------- one car

struct Figures {
    const char* model;
    // The index is at the same time the upgrade share that the test passes to Solo, 0 or 1.
    float to100[2];  // seconds from 0 to 100 km/h, stock and full
    float lap;       // seconds, by thumb
};
// Field draws its cars from this table as well, so adding, removing or reordering entries changes
// the races that belong to a seed.
const Figures kFigures[] = {
    {"Halden_Coupe_1_Star", {6.78f, 4.82f}, 55.73f},
    {"Makoto_Tsubaki_1_Star", {5.50f, 3.98f}, 53.73f},
    {"Stahlberg_Amboss_2_Star", {4.22f, 3.18f}, 50.97f},
    {"Nishino_Kirisame_2_Star", {3.60f, 2.74f}, 48.81f},
    {"Corwin_Stormcrow_3_Star", {3.10f, 2.38f}, 47.35f},
    {"Ridgeway_Packmule_1_Star", {6.74f, 4.80f}, 56.24f},
    {"Crestline_Trail_1_Star", {5.22f, 3.80f}, 52.91f},
    {"Kalder_Caribou_2_Star", {4.32f, 3.24f}, 51.15f},
    {"Prairie_Dustbowl_2_Star", {3.50f, 2.68f}, 49.05f},
    {"Nishino_Ridgeback_Concept_3_Star", {2.94f, 2.26f}, 47.03f},
    {"Wisp_Sandhopper_1_Star", {6.12f, 4.38f}, 55.21f},
    {"Tarn_Dunlin_1_Star", {4.64f, 3.44f}, 52.11f},
    {"KDX_Sandfly_2_Star", {3.14f, 2.40f}, 47.73f},
    {"Carrick_Breaker_3_Star", {2.78f, 2.14f}, 46.53f},
    {"Pip_City_1_Star", {6.52f, 4.64f}, 56.20f},
    {"Pip_City_S_1_Star", {5.00f, 3.66f}, 53.39f},
    {"Pip_Saltimbanco_2_Star", {4.12f, 3.12f}, 50.81f},
    {"Cobham_Trackday_2_Star", {4.28f, 3.22f}, 50.23f},
    {"Carrick_Catapult_2_Star", {3.40f, 2.60f}, 48.27f},
    {"KDX_Scalpel_3_Star", {3.04f, 2.34f}, 47.09f},
    {"Stahlberg_Langstrecke_3_Star", {2.84f, 2.18f}, 46.27f},
};

TEST_F(Driving, CarsAccelerateToTheirTopSpeed) {
    const TestTrack track(Straight(6000));
    for (const Figures& figures : kFigures) {
        SCOPED_TRACE(figures.model);
        const Shared<CarData> data = CarDatabase::GetByModel(figures.model);
        for (const size_t upgraded : {0u, 1u}) {
            // With 99 laps the race isn't over when the car crosses the finish line, and it can go
            // on accelerating.
            const Ref<TestPlayer> player = Solo(track, data, static_cast<float>(upgraded), 99, true);
            int steps = 0, to100 = 0;
            player->watch = [&] {
                ++steps;
                // Notes the first step at 100 km/h or more, with 3.6 to turn m/s into km/h. A car
                // that doesn't get there leaves 0, which fails the comparison below.
                if (to100 == 0 && player->Controller->SpeedMS * 3.6f >= 100) to100 = steps;
            };
            while (steps < 60 * kSecond) App::RunFrame();
            // The tolerance grows with the figure: for 6.78 s the time may lie between 6.44 and
            // 7.12 s.
            EXPECT_NEAR(static_cast<float>(to100) / kSecond, figures.to100[upgraded],
                        0.05f * figures.to100[upgraded]);
            // After a minute the speed has to be between 0.98 and 1.04 of the intended one.
            EXPECT_NEAR(player->Controller->SpeedMPH / data->IntendedTopSpeedMPH, 1.01f, 0.03f);
        }
    }
}

TEST_F(Driving, RoadCarsGetQuickerTierByTier) {
    // One row per tier, with the means of stock and of fully upgraded cars.
    constexpr float kMeanTo100[][2] = {
        {5.63f, 4}, {4.61f, 3.37f}, {3.82f, 2.86f}, {3.23f, 2.43f}, {2.74f, 2.08f}};
    const TestTrack track(Straight(600));
    for (int tier = 1; tier <= 5; ++tier)
        for (const int upgraded : {0, 1}) {
            // Sums the steps below 100 km/h over the road cars of the tier; dividing by cars *
            // kSecond turns the sum into mean seconds. Two cars with 280 and 284 steps make 5.64
            // s.
            int steps = 0, cars = 0;
            for (const Shared<CarData>& data : CarDatabase::GetAllByTier(tier)) {
                if (data->CarClass != CarClass::Road) continue;
                const Ref<TestPlayer> player = Solo(track, data, static_cast<float>(upgraded), 99, true);
                const auto isSlow = [&] { return player->Controller->SpeedMS * 3.6f < 100; };
                // Counts in the fixed step rather than in the loop below, which sees the car just
                // once per frame.
                player->watch = [&] { steps += isSlow(); };
                // Gives up on a car after 500 frames, so one that stays slow raises the mean
                // instead of hanging the test.
                for (int i = 0; i < 10 * kSecond && isSlow(); ++i) App::RunFrame();
                ++cars;
            }
            const float wanted = kMeanTo100[tier - 1][upgraded];
            EXPECT_NEAR(static_cast<float>(steps) / static_cast<float>(cars * kSecond), wanted,
                        0.05f * wanted)
                << tier;
        }
}

// What a driver does in the drift zones.
struct Slides {
    int count = 0, heldSteps = 0;
    float toSlide = 0, held = 0, toStraight = 0;  // sums: seconds, degrees, seconds
    bool wasDrifting = false, isSliding = false;

    // Has to be called once per fixed step. Suppose the slip is 4, 12 and 18 degrees while
    // drifting, then 8 and 2 after it: that counts one slide, held for two steps with a sum of 30,
    // and straight again at the 2.
    void Watch(const CarController& car) {
        const float slip = Degrees(car.SideSlipAbs);
        const bool isDrifting = car.DriftingState == eDriftingState::Drifting;
        // A new drift may begin before the car has straightened from the last one. The reset lets
        // it count as a slide of its own, and the unfinished one adds nothing to toStraight.
        if (isDrifting && !wasDrifting) isSliding = false;
        // Entering the state isn't enough: a slide begins with the first slip above 10 degrees,
        // and isSliding keeps it from being counted again.
        if (isDrifting && !isSliding && slip > 10) {
            isSliding = true;
            toSlide += car.DriftingStateTime;
            ++count;
        }
        if (isDrifting && isSliding) {
            held += slip;
            ++heldSteps;
        }
        // The limit of 3 degrees, well below the 10 at which a slide begins, makes sure that the
        // car is really straight.
        if (!isDrifting && isSliding && slip < 3) {
            isSliding = false;
            toStraight += car.DriftingStateTime;
        }
        wasDrifting = isDrifting;
    }
};

TEST_F(Driving, AThumbLapsACircuit) {
    const TestTrack track(TestCircuit());
    for (const Figures& figures : kFigures) {
        SCOPED_TRACE(figures.model);
        const Ref<TestPlayer> player = Solo(track, CarDatabase::GetByModel(figures.model), 0.5f, 2, true);
        const Ref<CarController> car = player->Controller;
        Slides slides;
        // Solo starts the car without a thumb. From here on the thumb steers, at its default
        // settings.
        player->thumb.emplace();
        player->boosts = true;
        player->watch = [&] { slides.Watch(*car); };
        // Ends after 200 simulated seconds at the latest, while two laps at the slowest figure
        // take less than two minutes. A car that isn't through by then is caught by the lap count
        // below.
        for (int i = 0; i < 200 * kSecond / 2 && !car->Finished; ++i) App::RunFrame();
        ASSERT_EQ(car->LapTime.size(), 2u);
        // Takes the better lap, as the first one includes the start from standstill.
        EXPECT_NEAR(std::min(car->LapTime[0], car->LapTime[1]), figures.lap, 0.05f * figures.lap);
        EXPECT_EQ(player->wallTouches + player->restarts, 0);
        // Three drift bends on each of two laps. Getting past this line with six slides also means
        // that the divisions below have something to divide by.
        EXPECT_GE(slides.count, 6);
        EXPECT_NEAR(slides.toSlide / static_cast<float>(slides.count), 0.42f, 0.15f);
        EXPECT_NEAR(slides.held / static_cast<float>(slides.heldSteps), 16, 3);
        // Without this check a car that stays sideways would pass the next line with a mean of 0.
        EXPECT_GT(slides.toStraight, 0) << "never straight again";
        EXPECT_LT(slides.toStraight / static_cast<float>(slides.count), 0.41f);
    }
}

// Checks two things on the way round: that the car has slowed down by the end of a braking zone,
// and that it keeps to the limit in the bend itself.
TEST_F(Driving, TheTrackSlowsACarForItsBends) {
    const TestTrack track(TestCircuit());
    for (const char* model : {"Halden_Coupe_1_Star", "Corwin_Stormcrow_3_Star"}) {
        SCOPED_TRACE(model);
        const Ref<TestPlayer> player = Solo(track, CarDatabase::GetByModel(model), 0.5f, 2, true);
        const CarController& car = *player->Controller;
        const auto& limits = RaceController::Get()->TrackSpeedLimitZones->Zones();
        float target = 0;  // of the bend that it brakes for
        int bends = 0;
        player->thumb.emplace();
        player->watch = [&] {
            if (car.BrakingZone >= 0) {
                // If the car enters the zone already slow enough, there is nothing to brake for,
                // and 0 leaves this bend out of the count.
                target = car.BrakingZoneEntrySpeedMPH > car.BrakingZoneTargetSpeedMPH
                             ? car.BrakingZoneTargetSpeedMPH
                             : 0;
            } else if (target > 0) {
                // The first step after the zone. The exchange clears the target, so a bend is
                // checked and counted once, with 5 % to spare.
                EXPECT_LT(car.SpeedMPH, 1.05f * std::exchange(target, 0));
                ++bends;
            }
            // Once the limit has taken hold.
            for (const auto& zone : limits)
                if (const float tf = car.SplineTracker->TotalFragment();
                    tf > (zone.m_startTF + zone.m_centerTF) / 2 && tf < zone.m_centerTF) {
                    // Looks at the second half of the way from a zone's start to its centre: for
                    // 0.20 and 0.24 that is from 0.22 to 0.24.
                    EXPECT_LT(car.SpeedMPH, 1.05f * zone.CenterSpeedLimit());
                }
        };
        for (int i = 0; i < 200 * kSecond / 2 && !car.Finished; ++i) App::RunFrame();
        EXPECT_GE(bends, 6);
    }
}

TEST_F(Driving, ThePlayersDriftWaitsForHisThumb) {
    Plan plan = Straight(600);
    // Still 600 m in total, but from 100 m onwards one long drift zone without any bend, so the
    // slide can't come from the road.
    plan.sections = {{100}, {500, 0, 0, true}};
    const TestTrack track(plan);
    const Ref<TestPlayer> player = Solo(track, CarDatabase::GetByModel("Halden_Coupe_1_Star"), 0, 1, true);
    const CarController& car = *player->Controller;
    // Nine seconds of full throttle straight ahead take the car into the zone. The trigger must
    // have fired there without the drift having begun.
    for (int i = 0; i < 9 * kSecond / 2; ++i) App::RunFrame();
    ASSERT_TRUE(car.DriftTriggered);
    EXPECT_NE(car.DriftingState, eDriftingState::Drifting);
    player->Hold(1);
    for (int i = 0; i < kSecond / 2; ++i) App::RunFrame();
    EXPECT_EQ(car.DriftingState, eDriftingState::Drifting);
    // Anything from 8 to 32 degrees will do: what matters is that the car slides and doesn't spin.
    EXPECT_NEAR(Degrees(car.SideSlipAbs), 20, 12);
}

TEST_F(Driving, ALapWithOneDriftHasItEachTime) {
    Plan plan = TestCircuit();
    // Leaves the hairpin, section 5, as the lap's one drift zone. Three laps must then give
    // exactly three slides, no more and no fewer.
    plan.sections.at(11).isDrift = plan.sections.at(15).isDrift = false;
    const Ref<TestPlayer> player =
        Solo(TestTrack(plan), CarDatabase::GetByModel("Halden_Coupe_1_Star"), 0.5f, 3, true);
    const CarController& car = *player->Controller;
    Slides slides;
    player->thumb.emplace();
    player->watch = [&] { slides.Watch(car); };
    for (int i = 0; i < 300 * kSecond / 2 && !car.Finished; ++i) App::RunFrame();
    EXPECT_EQ(slides.count, 3);
}

// Also at half throttle, as in a smash run, and with the thumb down.
TEST_F(Driving, ACarThatStopsInAHairpinPullsAway) {
    const char* layout = "Tier1_3_CrossTown";
    // This first race serves just to count the zones. The check after it matters because with none
    // the loop wouldn't run and the test would pass without testing.
    const size_t hairpins = NewRace(layout, 1)->TrackThrottleZones->Zones().size();
    EXPECT_GT(hairpins, 0u);
    // Two runs per hairpin, one to each side: i = 3 is zone 1 with the thumb on the positive side.
    for (size_t i = 0; i < 2 * hairpins; ++i) {
        const Ref<RaceController> race = NewRace(layout, 1);
        race->PlayerThrottle = 0.5f;
        const auto& hairpin = race->TrackThrottleZones->Zones().at(i / 2);
        const Spline::Frame spot = race->Spline->InWorld().At(hairpin.m_centerTF);
        // Starts from standstill in the middle of the hairpin, facing along the road.
        const Ref<CarController> car = AddCar(CarDatabase::GetByModel("Bellecourt_Galopin_1_Star"), 0.5f,
                                              {spot.position, spot.Rotation()}, ePlayerType::Local);
        const Ref<TestPlayer> player = car->GetNode()->Add<TestPlayer>();
        player->Hold(i % 2 ? 1.0f : -1.0f);
        for (int step = 0; step < kSecond / 2; ++step) App::RunFrame();
        StartRace();
        // 37 frames, about a second and a half. A car that can't get away in that time would show
        // up as put back.
        for (int step = 0; step < 3 * kSecond / 4; ++step) App::RunFrame();
        EXPECT_EQ(player->restarts, 0) << "hairpin " << i / 2;
    }
}

TEST_F(Driving, MudSlowsACarAndBetterTyresHelp) {
    const auto metresIn10Seconds = [](const char* surface, float tyres) {
        Plan plan = Straight(600);
        plan.sections[0].surface = surface;
        const TestTrack track(plan);
        const Ref<CarController> car =
            Solo(track, CarDatabase::GetByModel("Halden_Coupe_1_Star"), 0, 1, true)->Controller;
        CarUpgrades upgrades;
        upgrades.TiresUpgradePercent = tyres;
        // Changes the tyres alone, and does so after the start but before the next frame, so the
        // whole distance is driven on them.
        car->UpdateCarUpgradeSettings(upgrades);
        for (int i = 0; i < 10 * kSecond / 2; ++i) App::RunFrame();
        return car->SplineTracker->CurrentSplineDistance();
    };
    const float road = metresIn10Seconds("Road", 0), mud = metresIn10Seconds("Mud", 0);
    // Mud has to cost at least 3 % of the distance. The start at 20 m is contained in both
    // figures.
    EXPECT_LT(mud, 0.97f * road);
    // Compares gains, not distances: better tyres must add more metres on mud than on the road.
    EXPECT_GT(metresIn10Seconds("Mud", 1) - mud, metresIn10Seconds("Road", 1) - road);
}

TEST_F(Driving, ACarInTroubleIsPutBackOnTheRoad) {
    const Quaternion onRoof = glm::angleAxis(kPi, kForward), backwards = glm::angleAxis(kPi, kUp);
    // The move and the turn are in the car's own axes, from its place 20 m along the track.
    struct Case {
        const char* name;
        Vector3 moved;
        Quaternion turned;
        float throttle;
    };
    // The 212 m aim at the strip behind the wall: Straight's road is 200 m wide to each side, the
    // run-off ends at 204 m and the reset strip at 219 m. The car that faces backwards begins 100
    // m further on, so that it has road to drive back along.
    const Case cases[] = {
        {"on its roof", {0, 2, 0}, onRoof, 1},
        {"on its left side", {0, 1.5f, 0}, glm::angleAxis(kPi / 2, kForward), 1},
        {"beside the road", {212, 0, 0}, {1, 0, 0, 0}, 1},
        {"fallen off it", {0, -30, 0}, {1, 0, 0, 0}, 1},
        {"driving backwards", {0, 0, 100}, backwards, 1},
        {"stuck", {0, 0, 0}, {1, 0, 0, 0}, 0},
    };
    const TestTrack track(Straight(1000));
    const Shared<CarData> data = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<TestPlayer> player = Solo(track, data, 0, 1, true);
        const Ref<Node> car = player->GetNode();
        player->throttle = c.throttle;
        // The stuck car gets no throttle and full brake, the others the opposite.
        player->brake = 1 - c.throttle;
        car->SetWorldPose({car->Position() + car->Rotation() * c.moved, car->Rotation() * c.turned});
        // The car has just jumped, so its place on the course must be found anew before the next
        // frame judges it.
        player->Controller->SplineTracker->Reset(false);
        // Stops at the first restart, so the checks below see the car as it was put back, before
        // it has driven on.
        for (int i = 0; i < 10 * kSecond / 2 && player->restarts == 0; ++i) App::RunFrame();
        ASSERT_EQ(player->restarts, 1);
        const CarSplineTracker& course = *player->Controller->SplineTracker;
        EXPECT_GT(player->Controller->FlashTimer, 0);
        EXPECT_LT(glm::distance(car->Position(), course.CurrentSplinePosition()), 1);
        EXPECT_NEAR(car->Position().y, course.CurrentSplinePosition().y, 0.1f);
        // A dot product of 0.99 allows about 8 degrees off the course; the same goes for the tilt
        // below.
        EXPECT_GT(Dot(car->Forward(), course.CurrentSplineTangent()), 0.99f);
        EXPECT_GT(car->Up().y, 0.99f);
    }
}

TEST_F(Driving, APushFromTheSideTurnsNoCarOver) {
    const TestTrack track(Straight(1000));
    const Ref<TestPlayer> player = Solo(track, CarDatabase::GetByModel("Orrery_Syzygy_3_Star"), 0, 1, true);
    const Node& car = *player->GetNode();
    for (int i = 0; i < 2 * kSecond / 2; ++i) App::RunFrame();
    Rigidbody& body = *player->Controller->Rigidbody;
    // A small hop takes the load off the wheels, and 7 rad/s about the car's long axis would roll
    // it over more than once a second if nothing stopped it.
    body.SetVelocity(body.Velocity() + kUp * 2.0f);
    body.SetAngularVelocity(car.Forward() * 7.0f);
    float upright = 1;
    for (int i = 0; i < 3 * kSecond / 2; ++i) {
        App::RunFrame();
        // Keeps the worst moment, as a car that rolled right round would look upright again at the
        // end. The 0.8 below is a tilt of about 37 degrees.
        upright = std::min(upright, car.Up().y);
    }
    EXPECT_GT(upright, 0.8f);
    EXPECT_EQ(player->restarts, 0);
}

TEST_F(Driving, ACarWaitsUntilItsSpotIsFree) {
    const TestTrack track(Straight(1000));
    const Shared<CarData> data = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    const Ref<TestPlayer> player = Solo(track, data, 0, 1, true);
    // Stands 3 m ahead and 3 m to the side of the spot. It has no driver and is added after
    // StartRace, so it isn't told that the race has begun.
    const Ref<CarController> other = AddCar(data, 0, track.PoseAt(23, 3), ePlayerType::AI);
    App::RunFrame();
    player->Controller->RestartCarOnTrack(0);
    for (int i = 0; i < kSecond; ++i) App::RunFrame();
    // After two seconds it still waits. Once the other car has been moved to 80 m, half a second
    // must be enough.
    EXPECT_EQ(player->Controller->RaceState, eRaceState::RestartingPosition);
    other->GetNode()->SetWorldPose(track.PoseAt(80, 0));
    for (int i = 0; i < kSecond / 4; ++i) App::RunFrame();
    EXPECT_EQ(player->Controller->RaceState, eRaceState::Racing);
}

// ---------------------------------------------------------------- eight cars

struct RaceResult {
    uint64_t hash = 14695981039346656037u;  // of all places in all frames
    int flips = 0, sunk = 0, wild = 0, restarts = 0, carTouches = 0, wallTouches = 0;
    bool isFinished = false;
    float seconds = 0;
    std::vector<float> laps;
};

// Cars of one tier on the grid; which ones and how far upgraded follows from the seed.
std::vector<Ref<TestDriver>> Field(const TestTrack& track, uint32_t seed, int cars = 8) {
    // The draws come in a fixed order, first the upgrades and then one model per car. Another draw
    // in between would change the race of a given seed.
    Random random(seed);
    std::vector<Shared<CarData>> models;
    for (const Figures& figures : kFigures)
        if (const auto car = CarDatabase::GetByModel(figures.model);
            car->Tier == 1 + static_cast<int>(seed % 5))
            models.push_back(car);
    const float upgrades = random.Range(0, 1);
    RaceController::Get()->RaceEvent->OpponentSeed = static_cast<int32_t>(seed);
    std::vector<Ref<TestDriver>> drivers;
    for (int i = 0; i < cars; ++i) {
        // Rows of one, 11 m apart and alternately 2 m left and right. Of eight cars the first
        // stands at 88 m and the last at 11 m; with ten the first is at 110 m, still before the
        // finish line at 120 m.
        const Pose start = track.PoseAt(11.0f * static_cast<float>(cars - i), i % 2 ? 2.0f : -2.0f);
        const auto& model = models[static_cast<size_t>(random.Index(static_cast<int>(models.size())))];
        const Ref<CarController> car = AddCar(model, upgrades, start, ePlayerType::AI);
        // The car at the front is added first, so it becomes the race's PlayerCar, though a
        // computer drives it too.
        drivers.push_back(AddDriver(car));
    }
    return drivers;
}

RaceResult RunRace(const TestTrack& track, uint32_t seed, int cars = 8) {
    const Ref<RaceController> race = NewRace(track, 2);
    const std::vector<Ref<TestDriver>> drivers = Field(track, seed, cars);
    RaceResult result;
    std::vector<bool> wasOver(drivers.size());
    for (int frame = 0; frame < 300 * kSecond / 2 && !result.isFinished; ++frame) {
        // Starts inside the loop and not before it, so the second in which the cars settle is
        // checked and hashed as well.
        if (frame == kSecond / 2) StartRace();
        App::RunFrame();
        // Assumed true until one of the cars turns out not to have finished.
        result.isFinished = true;
        for (size_t i = 0; i < drivers.size(); ++i) {
            const CarController& car = *drivers[i]->Controller;
            const Vector3 place = car.GetNode()->Position();
            std::array<unsigned char, sizeof place> bytes;
            std::memcpy(bytes.data(), &place, bytes.size());
            // Works on the raw bytes, so the smallest difference in a coordinate changes the
            // result. The order of cars and frames counts too.
            for (const unsigned char byte : bytes) result.hash = (result.hash ^ byte) * 1099511628211u;
            const bool isOver = car.GetNode()->Up().y < 0.3f;
            // A tilt beyond about 73 degrees counts when it begins, not for each frame that it
            // lasts.
            result.flips += isOver && !wasOver[i];
            wasOver[i] = isOver;
            // Written as a negation so that a place that is not a number counts as sunk; a plain
            // less-than would let it through. The same goes for the speeds below.
            result.sunk += !(place.y > car.SplineTracker->CurrentSplinePosition().y - 0.5f);
            result.wild += !(Length(car.Rigidbody->Velocity()) < 135) ||
                           !(Length(car.Rigidbody->AngularVelocity()) < 15);
            result.isFinished &= car.Finished;
        }
    }
    // Simulated time since StartRace, so the settling second isn't part of it.
    result.seconds = static_cast<float>(Clock::Time() - race->RaceStartTime);
    for (const Ref<TestDriver>& driver : drivers) {
        const std::vector<float>& laps = driver->Controller->LapTime;
        result.restarts += driver->restarts;
        result.carTouches += driver->carTouches;
        result.wallTouches += driver->wallTouches;
        // The laps of all cars go into one list, without a note of whose they are.
        result.laps.insert(result.laps.end(), laps.begin(), laps.end());
    }
    return result;
}

// Further seeds: TORVEX_RACES=1000 ./test Driving.Races
TEST_F(Driving, RacesEndWell) {
    const TestTrack road(TestCircuit()), mud(TestCircuit("Mud"));
    const char* wanted = std::getenv("TORVEX_RACES");
    // Eight races, unless the environment asks for another number.
    const uint32_t races = wanted ? static_cast<uint32_t>(std::atoi(wanted)) : 8;
    std::vector<float> laps;
    int carTouches = 0, wallTouches = 0, restarts = 0;
    uint64_t hash = 0;
    for (uint32_t seed = 1; seed <= races; ++seed) {
        SCOPED_TRACE(seed);
        // One race in four is on mud: seeds 4 and 8 of the usual eight.
        const RaceResult result = RunRace(seed % 4 ? road : mud, seed);
        EXPECT_TRUE(result.isFinished);
        EXPECT_EQ(result.flips + result.sunk + result.wild, 0)
            << result.flips << " flips, " << result.sunk << " steps below the road, " << result.wild
            << " steps too fast";
        restarts += result.restarts;
        // Multiplying before adding makes the sum depend on the order of the races, so a single
        // number can stand for all of them.
        hash = hash * 31 + result.hash;
        laps.insert(laps.end(), result.laps.begin(), result.laps.end());
        carTouches += result.carTouches;
        wallTouches += result.wallTouches;
    }
    // Puts the quickest lap first and the slowest last for the report. The limit on restarts is a
    // whole number: eight races of eight cars make 128 laps and allow none, a thousand make 16000
    // and allow 32.
    std::sort(laps.begin(), laps.end());
    // A car that was knocked head-on into a wall is put back by its own rules; it hardly ever comes to that.
    EXPECT_LE(restarts, static_cast<int>(laps.size() / 500));
    // Touches between cars are halved, since both drivers count the same one.
    if (wanted)
        std::printf(
            "%u races, %zu laps of %.1f to %.1f s; a race: %.1f touches between cars, %.1f with walls; %d "
            "restarts; all places %016llx\n",
            races, laps.size(), laps.front(), laps.back(),
            static_cast<float>(carTouches) / static_cast<float>(races) / 2,
            static_cast<float>(wallTouches) / static_cast<float>(races), restarts,
            static_cast<unsigned long long>(hash));
}

TEST_F(Driving, TheSameSeedGivesTheSameRace) {
    const TestTrack track(TestCircuit());
    // Another race runs between the two with the same seed, so anything it left behind for the
    // next would show as a different hash.
    const RaceResult first = RunRace(track, 3), other = RunRace(track, 4), again = RunRace(track, 3);
    EXPECT_EQ(first.hash, again.hash);
    EXPECT_NE(first.hash, other.hash);
}

// Where the time of a fixed step goes.
struct StepTimes {
    // Count is not a part but the number of them, and sizes the array.
    enum Part { Game, Wheels, Bodies, Count };
    std::array<double, Count> seconds{};
    int allocations = 0;

    StepTimes() {
        const auto begin = [this] {
            m_watch.Restart();
            m_allocationsBefore = Allocations();
        };
        // Books the time since the last mark to one part and sets a new mark, so the parts follow
        // each other without gaps. Allocations are taken once per step, at the end of the last
        // part.
        const auto end = [this](Part part) {
            seconds[part] += m_watch.Seconds();
            m_watch.Restart();
            if (part == Bodies) allocations += Allocations() - m_allocationsBefore;
        };
        App::On(FrameStep::BeforeFixed, 10000, begin);
        // The numbers order the callbacks within the physics step: what ran before it belongs to
        // the game, what runs up to 5 to the wheels, and the rest to the bodies.
        App::On(FrameStep::Physics, -10000, [end] { end(Game); });
        App::On(FrameStep::Physics, 5, [end] { end(Wheels); });
        App::On(FrameStep::Physics, 10000, [end] { end(Bodies); });
    }
    // The callbacks hold on to this object and stay registered, so there is one for the whole run.
    // A second one would time everything twice, and a local one would be gone while they still use
    // it.
    static StepTimes& Get() {
        static StepTimes times;
        return times;
    }
    double All() const { return seconds[Game] + seconds[Wheels] + seconds[Bodies]; }

private:
    Stopwatch m_watch;
    int m_allocationsBefore = 0;
};

TEST_F(Driving, AStepAllocatesNothing) {
    // Sends Bullet's own allocations through the counter. It is in place before the race is built,
    // so the bodies of this test come from it.
    btAlignedAllocSetCustom(CountedAllocate, std::free);
    const TestTrack track(TestCircuit());
    NewRace(track, 2);
    const auto drivers = Field(track, 5);
    StepTimes& times = StepTimes::Get();
    for (int frame = 0; frame < 90 * kSecond / 2; ++frame) {
        if (frame == kSecond / 2) StartRace();
        // The first 30 seconds don't count, which leaves room for containers to grow to their
        // final size. The remaining 60 seconds must do without a single allocation.
        if (frame == 30 * kSecond / 2) times.allocations = 0;
        App::RunFrame();
    }
    EXPECT_EQ(times.allocations, 0);
    // Clears the scene while the counting allocator is still set, so that Bullet's blocks go back
    // through the std::free that belongs to it. TearDown would come too late for that.
    EndScene();
    btAlignedAllocSetCustom(nullptr, nullptr);
}

TEST_F(Driving, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const TestTrack track(TestCircuit());
    StepTimes& times = StepTimes::Get();
    // The instance is shared with AStepAllocatesNothing, whose times would otherwise be mixed in.
    times.seconds = {};
    const Stopwatch watch;
    float simulated = 0;
    // Ten races of ten cars. The watch also runs while tracks and cars are built, so the rate
    // printed below includes that work: 1000 simulated seconds in 5 real ones would show as 200.
    for (uint32_t seed = 1; seed <= 10; ++seed) simulated += RunRace(track, seed, 10).seconds;
    std::printf(
        "10 cars: %.0f simulated seconds in a real one; wheels %.0f %%, collision %.0f %%, game code %.0f "
        "%%\n",
        simulated / watch.Seconds(), 100 * times.seconds[StepTimes::Wheels] / times.All(),
        100 * times.seconds[StepTimes::Bodies] / times.All(),
        100 * times.seconds[StepTimes::Game] / times.All());
}

}  // namespace
}  // namespace torvex::game
