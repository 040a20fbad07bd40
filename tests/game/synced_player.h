// A new player in a game that has booted against a backend of its own.
#pragma once

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/data/api/account.h"
#include "game/data/api/inventory.h"
#include "game/data/api/sync.h"
#include "game/garage/user_augments_manager.h"
#include "game/garage/user_car_manager.h"
#include "game/garage/user_resources_manager.h"
#include "game/player/user_profile_manager.h"
#include "platform/scripted_server.h"

namespace torvex::game {

// The names of the game's events that are routed while it lives.
class EventLog {
public:
    // The callback holds this object's address, so the log must stay where it was built for as
    // long as it listens.
    explicit EventLog(std::string prefix = "User")
        : m_subscription(
              EventRouter::Global().Subscribe<GameEventCode>([this, prefix](const EventCode& code) {
                  const std::string name = NameOf(*code.If<GameEventCode>());
                  // With the prefix "User", a name like "User_Changed" is kept as "Changed". A
                  // name with no underscore is kept whole, because npos + 1 wraps round to 0.
                  if (name.starts_with(prefix))
                      m_names += (m_names.empty() ? "" : " ") + name.substr(name.find('_') + 1);
              })) {}
    // Taking also empties the log, so the next call tells just what was routed since this one.
    std::string Take() { return std::exchange(m_names, ""); }  // without what stands before their underscores

private:
    // Declared before the subscription and so destroyed after it: no event can reach a string that
    // is already gone.
    std::string m_names;
    RouterSubscription m_subscription;
};

// Tests derive from this to act on a booted game and its backend. The gifts below go through debug
// requests and wait for them, so a test can read the managers right after a call. MakeCar and
// ManyCars build records in memory instead, and Receive routes such records as an event.
class SyncedPlayer : public ScriptedServer {
protected:
    void SetUp() override { Boot(); }

    void Boot() {
        Game::StartBoot(BootModeType::DoServerLogin);
        // A failed assertion leaves just this function. After SetUp the test's body is then
        // skipped, but after Restart the test runs on.
        ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    }
    // What a test reads after this has come through a new login, not from the memory of the game
    // that ended.
    void Restart() {
        EndGame();
        Boot();
    }
    // Requests go one after the other, so all earlier ones have ended with this one.
    void Settle() { Await(Request(Api::TimeSync, kQuiet)); }
    // This waits for the end of the request, not for its success; a test that cares about the
    // outcome has to check it.
    void Await(const RequestHandle& request) {
        EXPECT_TRUE(RunUntil([&] { return !request.IsWaiting(); }));
    }
    void Later(double seconds) {
        Request(Api::DebugMoveClock, {seconds}, kQuiet);
        Settle();
        App::RunFrame();
    }

    static UserCarManager& Garage() { return *Game::UserCarManager(); }
    static UserAugmentsManager& Augments() { return *Game::UserAugmentsManager(); }
    static UserResourcesManager& Resources() { return *Game::UserResourcesManager(); }
    static int32_t Cash() { return Game::UserProfileManager()->Balance(Currency::Type::Cash); }
    static int32_t Gold() { return Game::UserProfileManager()->Balance(Currency::Type::Gold); }

    // ---- gifts from the backend
    void GiveMoney(int32_t cash, int32_t gold) {
        // Cash is hardCurrency2 and gold is hardCurrency1, not the other way round. This first
        // request isn't awaited, as the second one ends after it.
        Request(Api::DebugChangeValue, {"hardCurrency2", cash}, kQuiet);
        Await(Request(Api::DebugChangeValue, {"hardCurrency1", gold}, kQuiet));
    }
    // The new car's id is known once the purchase has been answered, and it is read from the last
    // car in the garage.
    Guid GiveCar(const std::string& model) {
        Garage().DebugNetworkBuyCar(CarDatabase::GetByModel(model)->Guid);
        Settle();
        return Garage().UserCars().Last()->userCarId;
    }
    void GiveLevels(const Guid& car, CarUpgradeType type, int levels) {
        for (int i = 0; i < levels; ++i) {
            Garage().DebugNetworkUpgradeCar(car, type);
            Settle();
            // An upgrade that started no timer is already done, so there is no time to skip.
            // Otherwise the wait must be skipped before the next level is asked for.
            if (!Garage().GetUserCar(car)->anyUpgradeTimerActive()) continue;
            Garage().DebugNetworkSkipUpgradeTime(car, type);
            Settle();
        }
    }
    // Takes the first augment of that type and category under Manufacturer::None. What comes back
    // is the database's record, not the player's own copy.
    Shared<UpgradeAugmentsData> GiveAugment(CarUpgradeType type, int32_t category) {
        const auto kind = CarUpgradesDatabase::GetAugments(type, category)[Manufacturer::None].First();
        Augments().DebugNetworkAddAugment(kind->id);
        Settle();
        return kind;
    }

    // ---- records that the backend never hears of
    static Shared<UserCar> MakeCar(const std::string& model, int32_t slot = 0) {
        const auto car = Make<UserCar>();
        car->userCarId = Guid::Random();
        // Without a model the car gets a random id, which stands for a car that the database
        // doesn't know.
        car->carId = model.empty() ? Guid::Random() : CarDatabase::GetByModel(model)->Guid;
        car->garageSlot = slot;
        return car;
    }
    static UserCarManager::Cars ManyCars(int count) {
        const auto cars = UserCarManager::Cars::New();
        for (int i = 0; i < count; ++i) {
            // Steps of 37 mix the models: with 100 of them the indices run 0, 37, 74, 11. As 37 is
            // prime, none repeats before all have had their turn, unless the count is a multiple
            // of 37.
            cars.Add(MakeCar(CarDatabase::Get(i * 37 % CarDatabase::Count())->ModelName, i));
            cars.Last()->upgradeEngineLevel = i % 4;
        }
        return cars;
    }
    static void Receive(const UserCarManager::Cars& cars) {
        EventRouter::Route(GameEventCode::Network_ReceivedUserCars, cars);
    }
};

// Milliseconds for one run.
inline double Measure(const std::function<void()>& run, int times = 20) {
    // The watch runs from its construction, and the result is the mean: 20 runs in 0.5 s give 25
    // ms. The number of runs must be above zero.
    const Stopwatch watch;
    for (int i = 0; i < times; ++i) run();
    return watch.Seconds() / times * 1e3;
}

}  // namespace torvex::game
