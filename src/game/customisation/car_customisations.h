// The looks of all of the player's cars. Each is read from its file when it is first asked for.
#pragma once

#include "core/events/event_subscriber_disposable.h"
#include "game/customisation/car_customisation.h"

namespace torvex::game {

class CarCustomisations : public EventSubscriberDisposable {
public:
    static constexpr int kMostHeroCars = 5;  // that stand in the hub

    explicit CarCustomisations(Shared<CarCustomisationDatabase> database);

    // Reads those of the first cars; once, until the next reset.
    void Init(const List<Shared<UserCar>>& userCars);
    // None for no car, and for one whose model the catalogue doesn't know.
    Shared<CarCustomisation> GetCustomisation(const Shared<UserCar>& car);
    Shared<CarCustomisationOptions> GetAvailableOptions(const Shared<UserCar>& car);
    int Count() const { return static_cast<int>(m_carCustomisations.size()); }
    void Reset(bool deleteSaveData);

private:
    std::optional<size_t> FindOrBuild(const Shared<UserCar>& car);
    std::optional<size_t> InitFromUserCar(UserCar& car);
    void OnSaveReset() { Reset(true); }
    void OnCarRemoved(const Value& payload);

    Shared<CarCustomisationDatabase> m_database;
    std::vector<Shared<CarCustomisation>> m_carCustomisations;
    std::vector<Shared<CarCustomisationOptions>> m_availableOptions;  // in the same order
    bool m_initialised = false;
};

}  // namespace torvex::game
