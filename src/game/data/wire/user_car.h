// One car that the player owns. Member names are the keys.
#pragma once

#include "game/data/looks/customisation_database.h"
#include "game/data/wire/values.h"

namespace torvex::game {

struct UserCar : Record {
    REGISTERED(UserCar)
public:
    // One upgrade of the car. The level on the wire already counts one that is under way.
    struct UpgradeTypeData {
        int32_t m_level = 0;
        std::optional<DateTime> completionTime;
        int32_t level() const { return completionTime ? m_level - 1 : m_level; }
        bool isWaitingForUpgrade() const { return completionTime.has_value(); }
    };

    // What the car owns of each kind of look.
    struct Customisations {
        std::vector<Shared<CarTyreRecord>> tyres;
        std::vector<Shared<CarWheelRecord>> wheels;
        std::vector<Shared<CarWheelColourRecord>> wheelColours;
        std::vector<Shared<CarCaliperColourRecord>> caliperColours;
        std::vector<Shared<CarDecalRecord>> decals;
        std::vector<Shared<CarPaintRecord>> bodyPaints;

        template <class Item>
        bool OwnsRecord(const Shared<Item>& record) const {
            return std::apply([&](const auto&... sets) { return (Holds(sets, record) || ...); },
                              std::tie(tyres, wheels, wheelColours, caliperColours, decals, bodyPaints));
        }
        int32_t CalculateTotalSaleValue() const;
        int32_t CalculateTotalFusionPointsValue() const;

    private:
        template <class A, class B>
        static bool Holds(const std::vector<Shared<A>>& set, const Shared<B>& record) {
            if constexpr (std::is_same_v<A, B>) return std::find(set.begin(), set.end(), record) != set.end();
            return false;
        }
        int32_t Sum(int32_t (CustomisationItemRecord::*value)() const) const;
    };

    Guid userCarId;  // of this very car
    Guid carId;      // of its model in the catalogue
    int32_t garageSlot = 0;
    List<std::string> customisationsTyre, customisationsWheel, customisationsWheelColour,
        customisationsWindowColour, customisationsCaliperColour, customisationsDecal, customisationsPaintBody,
        customisationsRideHeight;

    int32_t upgradeEngineLevel = 0, upgradeExhaustLevel = 0, upgradeTyresLevel = 0, upgradeBoostLevel = 0,
            upgradeIntakeLevel = 0, upgradeGearboxLevel = 0;
    std::optional<DateTime> upgradeEngineCompletionTime, upgradeExhaustCompletionTime,
        upgradeTyresCompletionTime, upgradeBoostCompletionTime, upgradeIntakeCompletionTime,
        upgradeGearboxCompletionTime;

    bool fusionLocked = false;  // the player wants to keep it
    std::optional<DateTime> fusionCompletionTime;
    CarReceivedSource source = CarReceivedSource::Unknown;

    int32_t UserCar::*LevelOf(CarUpgradeType type) const;
    std::optional<DateTime> UserCar::*CompletionTimeOf(CarUpgradeType type) const;

    // Made from the members above at the first call and kept from then on.
    Guid userCarGUID() const { return Kept(m_userCarGUID, userCarId); }
    Guid carGUID() const { return Kept(m_carGUID, carId); }  // a fusion changes it
    UpgradeTypeData& getUpgradeTypeData(CarUpgradeType type);
    void setUpgradeTypeData(CarUpgradeType type, UpgradeTypeData data);
    std::array<uint8_t, 6> getAllUpgradeLevels();
    int32_t getUpgradeTotal();  // the six levels together; an upgrade under way doesn't count yet
    const Customisations& getCustomisations(const CarCustomisationDatabase& database);
    void checkCompletionTimes(DateTime now);  // forgets those that have passed
    bool anyUpgradeTimerActive() const;
    std::string getFormattedTimeSpanToAllUpgradesCompletion(
        DateTime now) const;  // empty when nothing is under way
    bool isWaitingForFusionTimer(DateTime now) const;
    std::string getFormattedTimeSpanToFusionCompletion(DateTime now) const;
    void setFusionResponse(Guid newCarId, std::optional<DateTime> newFusionCompletionTime);

private:
    std::array<std::optional<UpgradeTypeData>, 6> m_typeData;
    std::optional<Customisations> m_customisations;
    mutable std::optional<Guid> m_userCarGUID, m_carGUID;
};

// A look that the player owns and no car wears.
struct UnequippedCustomisation : Record {
    REGISTERED(UnequippedCustomisation)
public:
    Guid id;
    std::optional<std::string> customisationId;  // the key of its record

    Guid customisationGUID() const { return Kept(m_customisationGUID, id); }

private:
    mutable std::optional<Guid> m_customisationGUID;
};

}  // namespace torvex::game
