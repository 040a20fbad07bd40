// How cars drive on the engine's bodies and wheels: figures that the game's tuning stands on, and whole races.
#include <LinearMath/btAlignedAllocator.h>

#include <cstdlib>
#include <cstring>

#include "allocations.h"
#include "engine/app/app.h"
#include "engine/driving/driver.h"
#include "engine/object/life.h"

namespace torvex::driving {

// Steps a car that nobody else drives.
class Wheel : public Component {
    REGISTERED(Wheel)
public:
    // Needs one call per fixed step, because the thumb divides by the step time and counts steps.
    // The held flag is set before the forces, so that both go by the steering of this step.
    // Without a thumb the steering stays as set, 0 by default.
    void OnFixedUpdate() override {
        if (thumb) steering = thumb->Steer(*car);
        car->isSteeringHeld = steering != 0;
        car->UpdateWheelForces(steering, throttle, brake);
        if (watch) watch();
    }
    Ref<Car> car;
    float steering = 0, throttle = 1, brake = 0;
    std::optional<Thumb> thumb;
    std::function<void()> watch;
};
DESCRIBE(Wheel, Component) { ORDER(-1); }

namespace {

// A frame runs two of them, so loops that count frames take kSecond / 2 for a second.
constexpr int kSecond = 50;  // fixed steps

class Driving : public testing::Test {
protected:
    void TearDown() override { EndScene(); }
    static void EndScene() {
        Life::DestroyChildren(Life::SceneRoot());
        Life::EndFrame();
    }

    // One car alone on a track, ready to go.
    static Ref<Wheel> Solo(const Track& track, const Model& model, float upgrades, bool isLocal = false) {
        // The callbacks of the last car may refer to locals of a loop pass that is over, so that
        // car has to go before another frame runs.
        EndScene();
        track.Build();
        const Ref<Car> car = Car::Make(track, model, upgrades, track.PoseAt(20, 0), isLocal);
        const Ref<Wheel> wheel = car->GetNode()->Add<Wheel>();
        wheel->car = car;
        wheel->throttle = 0;
        // One second without throttle lets the car settle on its wheels. Callers set watch
        // afterwards, so their step counts begin with the throttle.
        for (int i = 0; i < kSecond / 2; ++i) App::RunFrame();
        car->StartRace();
        wheel->throttle = 1;
        return wheel;
    }
};

// ---------------------------------------------------------------- one car

struct Figures {
    CarClass carClass;
    int tier;
    // Indexed by upgraded, 0 or 1, which is also the car's upgrade progress.
    float to100[2];  // seconds from 0 to 100 km/h, stock and full
    float lap;       // seconds, by thumb
};
const Figures kFigures[] = {
    {CarClass::Road, 1, {6.78f, 4.82f}, 55.73f},
    {CarClass::Road, 2, {5.50f, 3.98f}, 53.73f},
    {CarClass::Road, 3, {4.22f, 3.18f}, 50.97f},
    {CarClass::Road, 4, {3.60f, 2.74f}, 48.81f},
    {CarClass::Road, 5, {3.10f, 2.38f}, 47.35f},
    {CarClass::OffRoad, 1, {6.74f, 4.80f}, 56.24f},
    {CarClass::OffRoad, 2, {5.22f, 3.80f}, 52.91f},
    {CarClass::OffRoad, 3, {4.32f, 3.24f}, 51.15f},
    {CarClass::OffRoad, 4, {3.50f, 2.68f}, 49.05f},
    {CarClass::OffRoad, 5, {2.94f, 2.26f}, 47.03f},
    {CarClass::Buggy, 1, {6.12f, 4.38f}, 55.21f},
    {CarClass::Buggy, 2, {4.64f, 3.44f}, 52.11f},
    {CarClass::Buggy, 4, {3.14f, 2.40f}, 47.73f},
    {CarClass::Buggy, 5, {2.78f, 2.14f}, 46.53f},
    {CarClass::Italy, 1, {6.52f, 4.64f}, 56.20f},
    {CarClass::Italy, 2, {5.00f, 3.66f}, 53.39f},
    {CarClass::Italy, 3, {4.12f, 3.12f}, 50.81f},
    {CarClass::TracksAndLaps, 3, {4.28f, 3.22f}, 50.23f},
    {CarClass::TracksAndLaps, 4, {3.40f, 2.60f}, 48.27f},
    {CarClass::TracksAndLaps, 5, {3.04f, 2.34f}, 47.09f},
    {CarClass::TracksAndLaps, 6, {2.84f, 2.18f}, 46.27f},
};

const Model& ModelOf(const Figures& figures) {
    // Each row of kFigures needs a model of its class and tier, as the search result is
    // dereferenced directly.
    return *std::find_if(Models().begin(), Models().end(), [&](const Model& model) {
        return model.carClass == figures.carClass && model.tier == figures.tier;
    });
}

TEST_F(Driving, CarsAccelerateToTheirTopSpeed) {
    const Track track(Straight(6000));
    for (const Figures& figures : kFigures) {
        const Model& model = ModelOf(figures);
        SCOPED_TRACE(model.name);
        for (const size_t upgraded : {0u, 1u}) {
            const Ref<Wheel> wheel = Solo(track, model, static_cast<float>(upgraded));
            int steps = 0, to100 = 0;
            wheel->watch = [&] {
                ++steps;
                // Keeps the first step at 100 km/h or more. Step 339 gives 339 / 50 = 6.78 s; a
                // car that never gets there leaves 0, which fails below.
                if (to100 == 0 && wheel->car->speed * 3.6f >= 100) to100 = steps;
            };
            while (steps < 60 * kSecond) App::RunFrame();
            EXPECT_NEAR(static_cast<float>(to100) / kSecond, figures.to100[upgraded],
                        0.05f * figures.to100[upgraded]);
            // The ratio may lie between 0.98 and 1.04: a model with 100 mph must reach 98 to 104.
            EXPECT_NEAR(wheel->car->Mph() / model.topSpeedMph, 1.01f, 0.03f);
        }
    }
}

// What a driver does in the drift zones.
struct Slides {
    int count = 0, heldSteps = 0;
    float toSlide = 0, held = 0, toStraight = 0;  // sums: seconds, degrees, seconds
    bool wasDrifting = false, isSliding = false;

    // Follows one slide at a time. It begins when the slip passes 10 degrees in a drift; from then
    // on each drifting step adds its slip, even below 10. After the drift it ends once the slip is
    // under 3. If 10 degrees are passed 0.4 s into the drift, toSlide grows by 0.4 and count by 1.
    void Watch(const Car& car) {
        const float slip = Degrees(std::abs(car.sideSlip));
        // A new drift may begin before the last slide has straightened. Without this it would pass
        // as the old slide, and its own onset would not count.
        if (car.isDrifting && !wasDrifting) isSliding = false;
        if (car.isDrifting && !isSliding && slip > 10) {
            isSliding = true;
            toSlide += car.driftTime;
            ++count;
        }
        if (car.isDrifting && isSliding) {
            held += slip;
            ++heldSteps;
        }
        if (!car.isDrifting && isSliding && slip < 3) {
            isSliding = false;
            toStraight += car.driftTime;
        }
        wasDrifting = car.isDrifting;
    }
};

TEST_F(Driving, AThumbLapsACircuit) {
    const Track track(TestCircuit());
    for (const Figures& figures : kFigures) {
        SCOPED_TRACE(ModelOf(figures).name);
        const Ref<Wheel> wheel = Solo(track, ModelOf(figures), 0.5f, true);
        const Ref<Car> car = wheel->car;
        Slides slides;
        wheel->thumb.emplace();
        wheel->watch = [&] { slides.Watch(*car); };
        car->onVolume = [&](const std::string& volume) {
            if (volume == "Boost 0") car->Boost();
        };
        while (car->raceState != RaceState::Finishing && car->raceTime < 200) App::RunFrame();
        // The next line reads both laps, so the test must stop if one is missing. A stuck car ends
        // up here too, since the loop gives up after 200 s of race time.
        ASSERT_EQ(car->lapTimes.size(), 2u);
        EXPECT_NEAR(std::min(car->lapTimes[0], car->lapTimes[1]), figures.lap, 0.05f * figures.lap);
        EXPECT_EQ(car->wallTouches + car->restarts, 0);
        EXPECT_GE(slides.count, 6);
        EXPECT_NEAR(slides.toSlide / static_cast<float>(slides.count), 0.42f, 0.1f);
        EXPECT_NEAR(slides.held / static_cast<float>(slides.heldSteps), 16, 3);
        EXPECT_NEAR(slides.toStraight / static_cast<float>(slides.count), 0.25f, 0.15f);
    }
}

// ---------------------------------------------------------------- eight cars

struct RaceResult {
    uint64_t hash = 14695981039346656037u;  // of all places in all frames
    int flips = 0, sunk = 0, wild = 0, restarts = 0, carTouches = 0, wallTouches = 0;
    bool isFinished = false;
    float seconds = 0;
    std::vector<float> laps;
};

// Eight cars of one tier on the grid; which ones and how far upgraded follows from the seed.
std::vector<Ref<Car>> Field(const Track& track, uint32_t seed) {
    Dice dice(seed);
    std::vector<const Model*> models;
    // Tiers 1 to 5 in turn: seed 4 gives tier 5, seed 5 gives tier 1. Each of them needs a model,
    // as Index takes a remainder by their number.
    for (const Model& model : Models())
        if (model.tier == 1 + static_cast<int>(seed % 5)) models.push_back(&model);
    const float upgrades = dice.Range(0, 1);
    std::vector<Ref<Car>> cars;
    for (uint32_t i = 0; i < 8; ++i) {
        // Car 0 stands in front at 88 m and car 7 last at 11 m, even ones at -2 m across the road,
        // odd ones at 2 m.
        const Pose start = track.PoseAt(11.0f * static_cast<float>(8 - i), i % 2 ? 2.0f : -2.0f);
        cars.push_back(Car::Make(track, *models[dice.Index(models.size())], upgrades, start, false));
        // Drive lays the line through the car's place, so the car must already stand on the grid.
        cars.back()->GetNode()->Add<ComputerDriver>()->Drive(cars.back(), i, seed);
    }
    return cars;
}

RaceResult Race(const Track& track, uint32_t seed) {
    Life::DestroyChildren(Life::SceneRoot());
    Life::EndFrame();
    track.Build();
    const std::vector<Ref<Car>> cars = Field(track, seed);
    RaceResult result;
    std::vector<bool> wasOver(cars.size());
    for (int frame = 0; frame < 300 * kSecond / 2 && !result.isFinished; ++frame) {
        // A second to settle before the start. Until then no car is Finishing, so the loop goes
        // on.
        if (frame == kSecond / 2)
            for (const Ref<Car>& car : cars) car->StartRace();
        App::RunFrame();
        result.isFinished = true;
        for (size_t i = 0; i < cars.size(); ++i) {
            const Car& car = *cars[i];
            const Vector3 place = car.GetNode()->Position();
            std::array<unsigned char, sizeof place> bytes;
            std::memcpy(bytes.data(), &place, bytes.size());
            // 64-bit FNV-1a over the raw bytes: a difference in the last bit of one coordinate in
            // one frame changes the hash.
            for (const unsigned char byte : bytes) result.hash = (result.hash ^ byte) * 1099511628211u;
            const bool isOver = car.GetNode()->Up().y < 0.3f;
            // Counts the moment of tipping past about 73 degrees, not the frames spent lying
            // there.
            result.flips += isOver && !wasOver[i];
            wasOver[i] = isOver;
            // A negated comparison, so that a place that is not a number counts too; the speeds
            // below work the same way. Both count once per car and frame.
            result.sunk += !(place.y > car.Way().Frame().position.y - 0.5f);
            result.wild +=
                !(Length(car.Body().Velocity()) < 135) || !(Length(car.Body().AngularVelocity()) < 15);
            result.isFinished &= car.raceState == RaceState::Finishing;
        }
    }
    result.seconds = cars[0]->raceTime;
    for (const Ref<Car>& car : cars) {
        result.restarts += car->restarts;
        result.carTouches += car->carTouches;
        result.wallTouches += car->wallTouches;
        result.laps.insert(result.laps.end(), car->lapTimes.begin(), car->lapTimes.end());
    }
    return result;
}

// Further seeds: TORVEX_RACES=1000 ./test Driving.Races
TEST_F(Driving, RacesEndWell) {
    const Track road(TestCircuit()), mud(TestCircuit("Mud"));
    const char* wanted = std::getenv("TORVEX_RACES");
    const uint32_t races = wanted ? static_cast<uint32_t>(std::atoi(wanted)) : 8;
    std::vector<float> laps;
    int carTouches = 0, wallTouches = 0, restarts = 0;
    uint64_t hash = 0;
    for (uint32_t seed = 1; seed <= races; ++seed) {
        SCOPED_TRACE(seed);
        const RaceResult result = Race(seed % 4 ? road : mud, seed);
        EXPECT_TRUE(result.isFinished);
        EXPECT_EQ(result.flips + result.sunk + result.wild, 0)
            << result.flips << " flips, " << result.sunk << " steps below the road, " << result.wild
            << " steps too fast";
        // Judged over all races together: eight races have 8 * 8 * 2 = 128 laps, and 128 / 500 is
        // 0 in integers, so a single restart fails. 1000 races allow 32.
        restarts += result.restarts;
        hash = hash * 31 + result.hash;
        laps.insert(laps.end(), result.laps.begin(), result.laps.end());
        carTouches += result.carTouches;
        wallTouches += result.wallTouches;
    }
    std::sort(laps.begin(), laps.end());
    // A car that was knocked head-on into a wall is put back by its own rules; it hardly ever comes to that.
    EXPECT_LE(restarts, static_cast<int>(laps.size() / 500));
    // Touches between cars are halved, as each of the two cars counts the same one.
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
    const Track track(TestCircuit());
    // Another race lies between the two equal ones, so state that it left behind would show in the
    // hash.
    const RaceResult first = Race(track, 3), other = Race(track, 4), again = Race(track, 3);
    EXPECT_EQ(first.hash, again.hash);
    EXPECT_NE(first.hash, other.hash);
}

// Where the time of a fixed step goes.
struct StepTimes {
    enum Part { Game, Wheels, Bodies, Count };
    std::array<double, Count> seconds{};
    int allocations = 0;

    // Each end adds the time since the last mark and restarts the watch, so the three parts adjoin
    // without a gap. Allocations are taken over the whole step and added at its last mark.
    StepTimes() {
        const auto begin = [this] {
            m_watch.Restart();
            m_allocationsBefore = Allocations();
        };
        const auto end = [this](Part part) {
            seconds[part] += m_watch.Seconds();
            m_watch.Restart();
            if (part == Bodies) allocations += Allocations() - m_allocationsBefore;
        };
        App::On(FrameStep::BeforeFixed, 10000, begin);
        App::On(FrameStep::Physics, -10000, [end] { end(Game); });
        App::On(FrameStep::Physics, 5, [end] { end(Wheels); });
        App::On(FrameStep::Physics, 10000, [end] { end(Bodies); });
    }
    // The handlers keep a pointer to the object, so it must stay in place and alive. One static
    // object also means that they are registered only once.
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
    // Bullet takes its memory through hooks of its own, which have to be replaced for its
    // allocations to count.
    btAlignedAllocSetCustom(CountedAllocate, std::free);
    const Track track(TestCircuit());
    track.Build();
    const auto cars = Field(track, 5);
    StepTimes& times = StepTimes::Get();
    for (int frame = 0; frame < 90 * kSecond / 2; ++frame) {
        if (frame == kSecond / 2)
            for (const Ref<Car>& car : cars) car->StartRace();
        // The first 30 s let the lists grow; the reset also drops what earlier tests counted.
        // Frames 750 to 2249 remain, which are 3000 steps.
        if (frame == 30 * kSecond / 2) times.allocations = 0;
        App::RunFrame();
    }
    EXPECT_LT(times.allocations,
              16);  // in 3000 steps: the solver's lists grow when more cars than ever before touch
    // The scene goes while the replaced hooks are still set; null then brings back Bullet's own.
    EndScene();
    btAlignedAllocSetCustom(nullptr, nullptr);
}

TEST_F(Driving, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const Track track(TestCircuit());
    StepTimes& times = StepTimes::Get();
    // The object is shared with the tests before this one, whose steps were timed as well.
    times.seconds = {};
    const Stopwatch watch;
    float simulated = 0;
    // Adds the race time of the first car, while the watch also runs during track building and the
    // wait on the grid.
    for (uint32_t seed = 1; seed <= 10; ++seed) simulated += Race(track, seed).seconds;
    std::printf(
        "8 cars: %.0f simulated seconds in a real one; wheels %.0f %%, collision %.0f %%, game code %.0f "
        "%%\n",
        simulated / watch.Seconds(), 100 * times.seconds[StepTimes::Wheels] / times.All(),
        100 * times.seconds[StepTimes::Bodies] / times.All(),
        100 * times.seconds[StepTimes::Game] / times.All());
}

}  // namespace
}  // namespace torvex::driving
