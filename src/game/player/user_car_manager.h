// The cars that the player owns, as the backend last told of them, and the one that he drives.
#pragma once

#include "engine/engine.h"
#include "game/data/cars/car_data.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {

// An augment in a slot of a car's part, and what it adds.
struct FittedAugment {
    Guid id;
    int32_t slot = 0;
    float torque = 0, boostduration = 0;  // fraction of the base torque; seconds
};

class UserCarManager : public EventSubscriber {
    REGISTERED(UserCarManager)
public:
    void OnCreate() override;

    // By their slots in the garage; none before the first answer.
    const List<Shared<UserCar>>& UserCars() const { return m_userCars; }
    int NumUserCars() const { return m_userCars.Count(); }

    Shared<UserCar> SelectedUserCar() const;  // none while he owns no car
    Shared<CarData> SelectedUserCarData() const;
    void SetSelectedUserCar(int index);
    int SelectedUserCarIndex() const { return m_selectedUserCarIndex; }

    Shared<UserCar> GetUserCar(const Guid& userCarId) const;
    bool HasUnequippedCustomisationById(const std::string& key) const;  // a look that no car wears
    void ClearUnequippedCustomisations() { m_unequippedCustomisations = nullptr; }
    Shared<UserCar> GetUserCarInCarClass(CarClass carClass) const;  // the first one
    // How far one of its parts is upgraded, 0 to 1; an upgrade under way doesn't count yet.
    float GetUserCarUpgradePercent(const Shared<UserCar>& car, CarUpgradeType type) const;
    // Installed by whoever keeps the player's augments.
    static inline std::vector<FittedAugment> (*fittedAugments)(const UserCar& car,
                                                               CarUpgradeType type) = nullptr;

protected:
    void Subscribe() override;

private:
    void OnReceivedUserCars(const Value& payload);
    void OnReceivedUserCar(const Value& payload);

    List<Shared<UserCar>> m_userCars;
    List<Shared<UnequippedCustomisation>> m_unequippedCustomisations;
    int m_selectedUserCarIndex = 0;
};

}  // namespace torvex::game
