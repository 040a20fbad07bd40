/*
 * Times the reading of a large sync answer and the search for races by id. The figures are printed
 * and not checked, so a slow machine fails nothing, and both tests are skipped unless TORVEX_BENCH
 * is set.
 */
#include <cstdio>
#include <cstdlib>

#include "core/json.h"
#include "engine/app/clock.h"
#include "game/data/looks/customisation_database.h"
#include "game/data/races/race_database.h"
#include "game/data/wire/sync_response.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {
namespace {

TEST(DataBenchmark, ALargeSync) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    SyncResponse sync;
    sync.userCars = List<Shared<UserCar>>::New();
    const auto database = CarCustomisationDatabase::Load();
    for (int i = 0; i < 300; ++i) {
        const auto car = Make<UserCar>();
        car->userCarId = Guid::Random();
        car->customisationsDecal = List<std::string>::New();
        // Needs at least 90 records in the decals table; 300 cars with 90 keys each make 27,000
        // strings to parse.
        for (size_t j = 0; j < 90; ++j)
            car->customisationsDecal.Add(database->CarDecalsTable().Records()[j]->Key());
        sync.userCars.Add(car);
    }
    const std::string text = ToJson(sync);
    const Stopwatch watch;
    for (int i = 0; i < 20; ++i) ParseJson<SyncResponse>(text);
    std::printf("read %.2f MB of a sync answer with 300 cars %8.2f ms   (aim: under 20 ms)\n",
                static_cast<double>(text.size()) / 1e6, watch.Seconds() / 20 * 1e3);
}

TEST(DataBenchmark, RacesByTheirIds) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    // Drops the loaded races, so that All() below has to load them and the first stopwatch
    // measures that.
    RaceEventsDatabase::Forget();
    const Stopwatch loading;
    const auto races = RaceEventsDatabase::All();
    const double loaded = loading.Seconds();

    size_t found = 0;
    const Stopwatch watch;
    for (int i = 0; i < 1000; ++i)
        for (const auto& race : races) found += RaceEventsDatabase::GetRaceEventByGUID(race->ID) == race;
    // When each search succeeds, found is the number of searches, so it serves as the divisor, and
    // using it keeps the loop from being optimised away.
    std::printf("load %zu races %8.2f ms, find one by its id %8.1f ns\n", races.size(), loaded * 1e3,
                watch.Seconds() / static_cast<double>(found) * 1e9);
}

}  // namespace
}  // namespace torvex::game
