/*
 * Keeps the looks and the options of the player's cars, building them when first asked for. They
 * lie in two lists where the same index means the same car, so whatever adds or removes an entry
 * must do it in both. Lookups go through FindOrBuild, which searches by the owned car's id and
 * otherwise builds the pair.
 */
#include "game/customisation/car_customisations.h"
#include "core/events/game_event_codes.h"

namespace torvex::game {

CarCustomisations::CarCustomisations(Shared<CarCustomisationDatabase> database)
    : m_database(std::move(database)) {
    SubscribeTo(GameEventCode::Save_Reset, [this] { OnSaveReset(); });
    SubscribeTo(GameEventCode::UserCar_CarRemoved, [this](const Value& payload) { OnCarRemoved(payload); });
}

void CarCustomisations::Init(const List<Shared<UserCar>>& userCars) {
    // Works once until Reset clears the flag. Cars beyond kMostHeroCars aren't left out; they are
    // built on their first request.
    if (std::exchange(m_initialised, true)) return;
    for (int i = 0; i < std::min(userCars.Count(), kMostHeroCars); ++i) FindOrBuild(userCars[i]);
}

Shared<CarCustomisation> CarCustomisations::GetCustomisation(const Shared<UserCar>& car) {
    const auto index = FindOrBuild(car);
    return index ? m_carCustomisations[*index] : nullptr;
}

Shared<CarCustomisationOptions> CarCustomisations::GetAvailableOptions(const Shared<UserCar>& car) {
    const auto index = FindOrBuild(car);
    return index ? m_availableOptions[*index] : nullptr;
}

// The index holds until a car is removed or the lists are reset, so use it at once and don't store
// it. A null car or an unknown model gives none.
std::optional<size_t> CarCustomisations::FindOrBuild(const Shared<UserCar>& car) {
    if (!car) return std::nullopt;
    for (size_t i = 0; i < m_carCustomisations.size(); ++i)
        if (m_carCustomisations[i]->UserCarID() == car->userCarId) return i;
    return InitFromUserCar(*car);
}

std::optional<size_t> CarCustomisations::InitFromUserCar(UserCar& car) {
    const Shared<CarData> model = CarDatabase::GetByGUID(car.carId);
    // Nothing is stored for such a car, so each request tries again and logs again.
    if (!model) {
        Debug::LogError(Topic::Cars,
                        "The player's car {0} is a {1}, which the catalogue doesn't know. It gets no look.",
                        car.userCarId.ToString(), car.carId.ToString());
        return std::nullopt;
    }
    const auto options = Make<CarCustomisationOptions>(car.userCarId, *model, *m_database);
    // The list of owned items is passed by address and so is never null here, which means that the
    // car's file is checked against it.
    const auto look = CarCustomisation::Create(car.userCarId, model, *m_database, *options,
                                               &car.getCustomisations(*m_database));
    // Both are added only after both have been built, which keeps the indices matched.
    m_availableOptions.push_back(options);
    m_carCustomisations.push_back(look);
    return m_carCustomisations.size() - 1;
}

void CarCustomisations::Reset(bool deleteSaveData) {
    // Has to run before the lists are cleared, since the looks hold the save data that knows which
    // files to delete.
    for (const Shared<CarCustomisation>& look : m_carCustomisations)
        if (deleteSaveData && look->SaveData()) look->SaveData()->Delete();
    m_carCustomisations.clear();
    m_availableOptions.clear();
    m_initialised = false;
}

void CarCustomisations::OnCarRemoved(const Value& payload) {
    const auto car = payload.If<Shared<UserCar>>();
    if (!car || !*car) return;
    const auto isOfIt = [id = (*car)->userCarId](const auto& entry) { return entry->UserCarID() == id; };
    // The same test on both lists drops the same places, so later cars move down together.
    std::erase_if(m_carCustomisations, isOfIt);
    std::erase_if(m_availableOptions, isOfIt);
    // Done whether or not a look was built, as the car may have a file from before.
    CarCustomisationSaveData::Delete((*car)->userCarId);
}

}  // namespace torvex::game
