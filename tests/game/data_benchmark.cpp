#include <cstdio>
#include <cstdlib>

#include "core/json.h"
#include "engine/app/clock.h"
#include "game/data/looks/customisation_database.h"
#include "game/data/wire/sync_response.h"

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
        for (size_t j = 0; j < 75; ++j)
            car->customisationsDecal.Add(database->CarDecalsTable().Records()[j]->Key());
        sync.userCars.Add(car);
    }
    const std::string text = ToJson(sync);
    const Stopwatch watch;
    for (int i = 0; i < 20; ++i) ParseJson<SyncResponse>(text);
    std::printf("read %.2f MB of a sync answer with 300 cars %8.2f ms   (aim: under 20 ms)\n",
                static_cast<double>(text.size()) / 1e6, watch.Seconds() / 20 * 1e3);
}

}  // namespace
}  // namespace torvex::game
