// Races on the game's own tracks. Without TORVEX_LAYOUTS, which holds a part of their names, only the first one of
// each scene is driven: ./test --layouts drives all.
#include <gtest/gtest.h>

#include <cstdio>
#include <set>

#include "backend/rules/race_limits.h"
#include "caught_log.h"
#include "engine/app/app.h"
#include "engine/object/lifecycle.h"
#include "game/base/game.h"
#include "game/driving/driver.h"

namespace torvex::game {

// A race of the tables, filled up to ten cars. The player has the car of his first opponent.
class FullGrid : public RaceController {
    REGISTERED(FullGrid)
public:
    // Has to be set before the controller sets up its event, which is a clone of this one, so the
    // race in the tables stays as it was.
    Shared<RaceEventData> wanted;
    Shared<CarData> lent;  // fully upgraded, in place of that car

    void SetupRaceEvent() override {
        RaceEvent = wanted.Clone();
        RaceEventData& event = *RaceEvent;
        // Each list is cloned before it grows, so the added names stay in this race. A list needs
        // at least one name to start from. With a, b, c the loop takes index 1, 2, 2, 3, 3, 4 and
        // gives a b c b c c b b c. Models and variants are filled by the same rule, so lists of
        // equal length stay paired.
        for (List<std::string>* names : {&event.OpponentCarModels, &event.OpponentCarVariants}) {
            *names = names->Clone();
            while (names->Count() < 9) names->Add((*names)[names->Count() / 2]);
        }
        if (lent) event.PlayerCarVariant = lent->BaseVariantName;
        if (lent) event.PlayerUpgradePercent = 1;
        // Nine opponents and the player make the ten cars. This number, the slots below and the
        // nine names of each list have to agree.
        event.NumOpponentCarVariantsInUse = 9;
        event.OpponentGridSlotsInUse = {1, 2, 3, 4, 5, 6, 7, 8, 9};
    }
    // The base class goes first, so that the car chosen here is the one that stays. RaceEvent must
    // be set up by then, as its first opponent gives the model when no car is lent.
    void GatherCarData() override {
        RaceController::GatherCarData();
        PlayerCarData = lent ? lent : CarDatabase::GetByModel(RaceEvent->OpponentCarModels[0]);
        PlayerCarVariant = PlayerCarData->BaseVariantName;
    }
    // Does nothing, so the end of a race changes no scene from here and the tests can still read
    // the records, laps and cars.
    void PerformRaceEndedSceneChange() override {}
};
DESCRIBE(FullGrid, RaceController) {}

namespace {

using eRaceState = CarController::eRaceState;

// Each layout with the races that are run on it.
std::map<std::string, std::vector<Shared<RaceEventData>>> Chosen() {
    // Null when the variable is not set; then a layout is taken only if it is the first of its
    // list. Otherwise each layout with the word anywhere in its name is taken.
    const char* word = std::getenv("TORVEX_LAYOUTS");
    // A set, so a layout that stands in several lists is run once and the sizes can be compared
    // below.
    std::set<std::string> names;
    for (const std::string& list : Resources::Names("data")) {
        if (!list.ends_with("_TrackList") || list.starts_with("StraightRoadTest")) continue;  // developers'
        const std::vector<std::string> layouts = Resources::Load<TrackList>(list)->TrackPrefabNames();
        for (const std::string& layout : layouts)
            if (word ? layout.find(word) != layout.npos : layout == layouts[0]) names.insert(layout);
    }
    std::map<std::string, std::vector<Shared<RaceEventData>>> races;
    // Races keep the order of the database within their layout, so races[0] in the tests is the
    // first one listed for it.
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::RaceEvents())
        if (names.contains(race->TrackPrefab)) races[race->TrackPrefab].push_back(race);
    // The keys of races all come from names, so a smaller size means that a chosen layout has no
    // race.
    EXPECT_EQ(races.size(), names.size());
    // A word that fits no layout leaves both sides of the check above at 0, and the tests would
    // pass without driving anything.
    EXPECT_FALSE(races.empty());
    return races;
}

class Layouts : public testing::Test {
protected:
    void SetUp() override { Game::Create(); }  // it knows how each class of cars is driven
    // The tests also call this between layouts, so it has to work more than once in a test.
    // Resources are unloaded last, when the objects and the payload that could still use them have
    // been let go.
    void TearDown() override {
        Lifecycle::DestroyChildren(Lifecycle::PersistentRoot());
        EndScene();
        RaceController::SetRaceEventPayload(nullptr);
        Resources::UnloadUnused();
    }
};

TEST_F(Layouts, TenCarsFinish) {
    for (const auto& [layout, races] : Chosen()) {
        SCOPED_TRACE(layout);
        TearDown();
        const CaughtLog log;
        const Ref<TrackData> track = InstantiateAs<TrackData>(layout);
        const Ref<FullGrid> race = Node::Make("Race")->Add<FullGrid>();
        race->wanted = races[0];
        race->SetTrack(*track);
        App::RunFrame();
        std::vector<Ref<CarController>> cars = race->OpponentCars;
        cars.push_back(race->PlayerCar);
        std::vector<int> restarts(cars.size());
        std::vector<bool> isBack(cars.size());
        std::string where;
        // The limit on frames ends the loop when a car gets stuck; the race then fails at the
        // count of ten records instead of running on.
        for (int i = 0; i < 400 * kSecond / 2 && race->FinishingRecords.size() < 10; ++i) {
            App::RunFrame();
            for (size_t car = 0; car < cars.size(); ++car) {
                const bool wasBack = isBack[car];
                isBack[car] = cars[car]->RaceState == eRaceState::RestartingPosition;
                // Counts the frame in which a car starts to be put back, not the ones it stays in
                // that state. The states no, yes, yes, no, yes make two restarts.
                if (!isBack[car] || wasBack) continue;
                ++restarts[car];
                where += Format(" {0:F0}", cars[car]->SplineTracker->CurrentSplineDistance());
            }
        }
        EXPECT_EQ(race->FinishingRecords.size(), 10u);
        // The limit holds for each car by itself, while the metres told are those of all cars
        // together.
        EXPECT_LE(*std::max_element(restarts.begin(), restarts.end()), 3) << "at metre" << where;
        // A race with a lap count below 1 is expected to be driven as one lap.
        EXPECT_EQ(race->PlayerCar->LapTime.size(), static_cast<size_t>(std::max(races[0]->LapCount, 1)));
        EXPECT_EQ(CaughtLog::errors, 0) << testing::PrintToString(CaughtLog::lines);
        // The checks above do not stop the test, so the records may still be empty here, and
        // front() and back() need at least one.
        if (std::getenv("TORVEX_LAYOUTS") && !race->FinishingRecords.empty())
            std::puts(Format("{0}: {1:F0} to {2:F0} s{3}", layout, race->FinishingRecords.front().Time,
                             race->FinishingRecords.back().Time,
                             where.empty() ? "" : ", restarts at metre" + where)
                          .c_str());
    }
}

TEST_F(Layouts, TheBackendBelievesTheFastestCar) {
    const backend::Tables tables(TORVEX_SOURCE "/content/tables");
    // The projection compares the cars by their intended top speed; of equal ones the first is
    // taken.
    const Shared<CarData> fastest = *std::ranges::max_element(
        CarDatabase::All(), {}, [](const auto& car) { return car->IntendedTopSpeedMPH; });
    auto layouts = Chosen();
    // Chosen() sorts by name, so without the variable the first layout in that order is the one
    // that stays.
    if (!std::getenv("TORVEX_LAYOUTS")) layouts.erase(std::next(layouts.begin()), layouts.end());
    for (const auto& [layout, races] : layouts) {
        SCOPED_TRACE(layout);
        TearDown();
        const Ref<TrackData> track = InstantiateAs<TrackData>(layout);
        const Ref<FullGrid> race = Node::Make("Race")->Add<FullGrid>();
        race->wanted = races[0];
        race->lent = fastest;
        race->SetTrack(*track);
        // Only the player's result is judged, so the loop ends once he has a place, whatever the
        // others still have to drive.
        for (int i = 0; i < 400 * kSecond / 2 && race->RacePlayerFinishPosition < 1; ++i) App::RunFrame();

        RaceResult result;
        RaceController::FillRaceResult(*race, result);
        backend::RaceLimits limits(tables, layout, races[0]->LapCount, 9);
        // The 1 matches the full upgrades that FullGrid gives to a lent car, and the 9 above its
        // opponents. With other numbers the limits would be those of another race.
        limits.SetCar(*fastest, 1);
        const auto why = WhyImpossible(result, limits, result.finishTime);
        EXPECT_FALSE(why) << why->detail;
    }
}

// One lap alone. Answers what went wrong, and where.
std::string FaultsOfALap(const std::string& layout, const Shared<CarData>& model, float upgrades) {
    const Spline& course = NewRace(layout, 1)->Spline->InWorld();
    const Spline::Frame start = course.At(course.TF(30));
    const Ref<CarController> car =
        AddCar(model, upgrades, {start.position, start.Rotation()}, CarController::ePlayerType::AI);
    const Ref<TestDriver> driver = AddDriver(car);
    App::RunFrame();
    StartRace();

    std::string faults;
    float next = 0;  // one fault is told once
    for (int i = 0; i < 300 * kSecond / 2 && !car->Finished; ++i) {
        // Both counters are read before the frame, so a rise afterwards belongs to this frame.
        const int touches = driver->wallTouches, restarts = driver->restarts;
        App::RunFrame();
        const Vector3 position = car->GetNode()->Position();
        const float at = car->SplineTracker->CurrentSplineDistance();
        const Spline::Frame frame = course.At(course.TF(at));
        const auto& points = course.Points();
        // Takes the width from the point at the same share of the course. With 100 points on 2000
        // m, metre 500 gives point 25; metre 2000 would give 100 and is held at 99, the last one.
        const float width =
            points[std::min(size_t(at / course.Length() * float(points.size())), points.size() - 1)]
                .values[0]
                .z;
        // One fault is told for a frame, the first that fits in this order. Off the road is
        // measured sideways from the middle: with a width of 10 the car may be 5.8 from it.
        const char* fault = driver->restarts > restarts     ? "put back"
                            : driver->wallTouches > touches ? "a wall"
                            : std::fabs(Dot(position - frame.position, frame.right)) > width / 2 + 0.8f
                                ? "off the road"
                                : nullptr;
        if (!fault || at < next) continue;
        faults += Format("{0} at {1:F0} m and {2:F0} mph; ", fault, at, car->SpeedMPH);
        // A fault at metre 120 silences all others before metre 160, also when the car is put back
        // behind that spot.
        next = at + 40;
    }
    // The caller wants an empty text, so a lap that runs out of frames fails even if nothing else
    // went wrong.
    return car->Finished ? faults : faults + "never finished";
}

// Of the cars of all classes that race there: the slowest as it is sold, the fastest with all upgrades.
TEST_F(Layouts, SlowestAndFastestCarKeepToTheRoad) {
    for (const auto& [layout, races] : Chosen()) {
        Shared<CarData> slowest, fastest;
        for (const Shared<CarData>& car : CarDatabase::All()) {
            // A car counts if its class is that of the first or of the last race on this layout.
            if (car->CarClass != races[0]->CarClass && car->CarClass != races.back()->CarClass) continue;
            // Slow and fast go by BasePP, not by a speed. Of equal cars the first one found stays.
            if (!slowest || car->BasePP < slowest->BasePP) slowest = car;
            if (!fastest || car->BasePP > fastest->BasePP) fastest = car;
        }
        EXPECT_EQ(FaultsOfALap(layout, slowest, 0), "") << slowest->ModelName << " on " << layout;
        EXPECT_EQ(FaultsOfALap(layout, fastest, 1), "") << fastest->ModelName << " on " << layout;
        TearDown();
    }
}

}  // namespace
}  // namespace torvex::game
