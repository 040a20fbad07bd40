/*
 * Keeps the player's cars in order of garage slot, and the selected one as a position in that
 * list. Backend messages fill the list, whole or one car at a time, and events announce the change
 * once it is stored. The selected position is mirrored in the player prefs and read back with each
 * full list. Looks that no car wears are gathered apart, and other code can ask about them through
 * a hook set in OnCreate.
 */
#include "game/player/user_car_manager.h"

#include "core/sort.h"
#include "game/data/cars/car_upgrades.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

// The stored number is a position in the sorted list, not a car's id.
constexpr const char* kSelectedUserCarIndex = "SelectedUserCarIndex";

}  // namespace

DESCRIBE(UserCarManager, EventSubscriber) {}

void UserCarManager::OnCreate() {
    EventSubscriber::OnCreate();
    g_hasUnequippedCustomisation = [garage = Ref(this)](const std::string& key) {
        return garage && garage->HasUnequippedCustomisationById(key);
    };
}

void UserCarManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_ReceivedUserCars, &UserCarManager::OnReceivedUserCars);
    SubscribeTo(GameEventCode::Network_ReceivedUserCar, &UserCarManager::OnReceivedUserCar);
    // Looks add up over messages and are told apart by their own id: a repeated id is skipped,
    // while two ids with the same customisationId are both kept.
    SubscribeTo(GameEventCode::Network_ReceivedUnequippedCustomisations, [this](const Value& payload) {
        if (!m_unequippedCustomisations.Exists())
            m_unequippedCustomisations = decltype(m_unequippedCustomisations)::New();
        for (const auto& look : payload.As<List<Shared<UnequippedCustomisation>>>())
            if (look && std::ranges::none_of(m_unequippedCustomisations,
                                             [&](const auto& held) { return held->id == look->id; }))
                m_unequippedCustomisations.Add(look);
    });
}

void UserCarManager::OnReceivedUserCars(const Value& payload) {
    m_userCars = payload.As<List<Shared<UserCar>>>();
    Sort(m_userCars, [](const auto& a, const auto& b) { return a->garageSlot - b->garageSlot; });
    // With 3 cars, a stored 5 becomes 2 and is written back. An empty garage gives 0, for which
    // SelectedUserCar finds no car.
    const int last = std::max(NumUserCars() - 1, 0);
    m_selectedUserCarIndex = VantorPlayerPrefs::GetInt(kSelectedUserCarIndex);
    if (m_selectedUserCarIndex < 0 || m_selectedUserCarIndex > last) {
        m_selectedUserCarIndex = last;
        VantorPlayerPrefs::SetInt(kSelectedUserCarIndex, last);
    }
    EventRouter::Route(GameEventCode::UserCar_CarsChanged, m_userCars);
}

void UserCarManager::OnReceivedUserCar(const Value& payload) {
    const auto car = payload.As<Shared<UserCar>>();
    if (!m_userCars.Exists()) m_userCars = List<Shared<UserCar>>::New();
    auto& cars = m_userCars.All();
    // Stops at the first car with a higher slot, so a car for slot 3 goes between 2 and 4. This
    // needs a list that is already sorted, and keeps it so.
    const auto next = std::find_if(cars.begin(), cars.end(), [&](const Shared<UserCar>& other) {
        return other->garageSlot > car->garageSlot;
    });
    cars.insert(next, car);
    EventRouter::Route(GameEventCode::UserCar_CarAdded, car);
}

bool UserCarManager::HasUnequippedCustomisationById(const std::string& key) const {
    return std::any_of(m_unequippedCustomisations.begin(), m_unequippedCustomisations.end(),
                       [&](const auto& look) { return look && look->customisationId == key; });
}

void UserCarManager::SetSelectedUserCar(int index) {
    if (index < 0 || index >= NumUserCars()) return;
    m_selectedUserCarIndex = index;
    VantorPlayerPrefs::SetInt(kSelectedUserCarIndex, index);
    EventRouter::Route(GameEventCode::UserCar_SelectedCarChanged, SelectedUserCar());
}

Shared<UserCar> UserCarManager::SelectedUserCar() const {
    // The upper bound covers an empty garage; neither writer of the index lets it fall below 0.
    return m_selectedUserCarIndex < NumUserCars() ? m_userCars[m_selectedUserCarIndex] : nullptr;
}

Shared<CarData> UserCarManager::SelectedUserCarData() const {
    const Shared<UserCar> car = SelectedUserCar();
    return car ? CarDatabase::GetByGUID(car->carId) : nullptr;
}

Shared<UserCar> UserCarManager::GetUserCar(const Guid& userCarId) const {
    for (const Shared<UserCar>& car : m_userCars)
        if (car->userCarId == userCarId) return car;
    return nullptr;
}

Shared<UserCar> UserCarManager::GetUserCarInCarClass(CarClass carClass) const {
    for (const Shared<UserCar>& car : m_userCars) {
        const Shared<CarData> data = CarDatabase::GetByGUID(car->carId);
        if (data && data->ContainsCarClass(carClass)) return car;
    }
    return nullptr;
}

float UserCarManager::GetUserCarUpgradePercent(const Shared<UserCar>& car, CarUpgradeType type) const {
    const Shared<CarData> data = car ? CarDatabase::GetByGUID(car->carId) : nullptr;
    const Shared<TierUpgradesData> upgrades =
        data ? CarUpgradesDatabase::GetUpgradesData(data->Tier) : nullptr;
    // Upgrades are found only through the car and its data, so both exist here. If one of the
    // three is missing, the answer is 0.
    return upgrades ? upgrades->GetUpgradePercent(car->getUpgradeTypeData(type).level(), data->Stars) : 0;
}

}  // namespace torvex::game
