/*
 * Describes a car the player owns and answers questions about its upgrades, customisations and
 * timers. The keyed fields hold what arrived; upgrade data and customisation records are built
 * from them on first use and then kept. These kept values are copies, so a later change to a keyed
 * field doesn't reach them, nor the other way round. The timer methods work on the keyed fields
 * directly and take the current time from the caller.
 */
#include "game/data/wire/user_car.h"

#include "core/time_text.h"

namespace torvex::game {
namespace {

// The loops over upgrades go through this list. A new type needs an entry here, a case in LevelOf
// and in CompletionTimeOf, and room in the arrays indexed by type.
constexpr CarUpgradeType kAllUpgrades[] = {CarUpgradeType::Intake,  CarUpgradeType::Exhaust,
                                           CarUpgradeType::Engine,  CarUpgradeType::Boost,
                                           CarUpgradeType::Gearbox, CarUpgradeType::Tyres};

}  // namespace

DESCRIBE(UserCar, Record) {
    KEYS("userCarId", userCarId, "carId", carId, "garageSlot", garageSlot, "customisationsTyre",
         customisationsTyre, "customisationsWheel", customisationsWheel, "customisationsWheelColour",
         customisationsWheelColour, "customisationsWindowColour", customisationsWindowColour,
         "customisationsCaliperColour", customisationsCaliperColour, "customisationsDecal",
         customisationsDecal, "customisationsPaintBody", customisationsPaintBody, "customisationsRideHeight",
         customisationsRideHeight);
    KEYS("upgradeEngineLevel", upgradeEngineLevel, "upgradeEngineCompletionTime", upgradeEngineCompletionTime,
         "upgradeExhaustLevel", upgradeExhaustLevel, "upgradeExhaustCompletionTime",
         upgradeExhaustCompletionTime, "upgradeTyresLevel", upgradeTyresLevel, "upgradeTyresCompletionTime",
         upgradeTyresCompletionTime, "upgradeBoostLevel", upgradeBoostLevel, "upgradeBoostCompletionTime",
         upgradeBoostCompletionTime, "upgradeIntakeLevel", upgradeIntakeLevel, "upgradeIntakeCompletionTime",
         upgradeIntakeCompletionTime, "upgradeGearboxLevel", upgradeGearboxLevel,
         "upgradeGearboxCompletionTime", upgradeGearboxCompletionTime);
    KEYS("fusionLocked", fusionLocked, "fusionCompletionTime", fusionCompletionTime, "source", source);
}
DESCRIBE(UnequippedCustomisation, Record) { KEYS("id", id, "customisationId", customisationId); }

// Returns a pointer to the member, not its value, so one switch serves every use of the field; the
// caller applies it with this->*. A number outside the six types ends in the RangeError.
int32_t UserCar::*UserCar::LevelOf(CarUpgradeType type) const {
    switch (type) {
        case CarUpgradeType::Intake: return &UserCar::upgradeIntakeLevel;
        case CarUpgradeType::Exhaust: return &UserCar::upgradeExhaustLevel;
        case CarUpgradeType::Engine: return &UserCar::upgradeEngineLevel;
        case CarUpgradeType::Boost: return &UserCar::upgradeBoostLevel;
        case CarUpgradeType::Gearbox: return &UserCar::upgradeGearboxLevel;
        case CarUpgradeType::Tyres: return &UserCar::upgradeTyresLevel;
    }
    throw RangeError("there is no upgrade " + NameOf(type));
}

// Works like LevelOf. Through the returned pointer checkCompletionTimes can also clear the field,
// though this method is const.
std::optional<DateTime> UserCar::*UserCar::CompletionTimeOf(CarUpgradeType type) const {
    switch (type) {
        case CarUpgradeType::Intake: return &UserCar::upgradeIntakeCompletionTime;
        case CarUpgradeType::Exhaust: return &UserCar::upgradeExhaustCompletionTime;
        case CarUpgradeType::Engine: return &UserCar::upgradeEngineCompletionTime;
        case CarUpgradeType::Boost: return &UserCar::upgradeBoostCompletionTime;
        case CarUpgradeType::Gearbox: return &UserCar::upgradeGearboxCompletionTime;
        case CarUpgradeType::Tyres: return &UserCar::upgradeTyresCompletionTime;
    }
    throw RangeError("there is no upgrade " + NameOf(type));
}

// Builds the entry on the first call for a type and returns a reference to it, so what the caller
// changes there stays for later calls.
UserCar::UpgradeTypeData& UserCar::getUpgradeTypeData(CarUpgradeType type) {
    auto& data = m_typeData.at(static_cast<size_t>(type));
    constexpr int32_t kHighestLevel = 100;  // far beyond all tables; a level chooses a row of them
    // A level of 250 becomes 100 and one of -3 becomes 0, which also lets it fit the single byte
    // in getAllUpgradeLevels.
    if (!data)
        data = UpgradeTypeData{std::clamp(this->*LevelOf(type), 0, kHighestLevel),
                               this->*CompletionTimeOf(type)};
    return *data;
}

// Replaces the kept entry as given, without clamping, and leaves the keyed level and completion
// time alone.
void UserCar::setUpgradeTypeData(CarUpgradeType type, UpgradeTypeData data) {
    m_typeData.at(static_cast<size_t>(type)) = std::move(data);
}

// Indexed by the type's numeric value, not by its position in kAllUpgrades. The array starts
// uninitialised, so the list must cover all six slots.
std::array<uint8_t, 6> UserCar::getAllUpgradeLevels() {
    std::array<uint8_t, 6> levels;
    for (const CarUpgradeType type : kAllUpgrades)
        levels[static_cast<size_t>(type)] = static_cast<uint8_t>(getUpgradeTypeData(type).level());
    return levels;
}

// Sums in 32 bits because six levels of 100 make 600, more than a byte holds.
int32_t UserCar::getUpgradeTotal() {
    int32_t total = 0;
    for (const uint8_t level : getAllUpgradeLevels()) total += level;
    return total;
}

// The database counts just on the first call; later calls return the kept records whatever is
// passed. Window colour and ride height are not looked up.
const UserCar::Customisations& UserCar::getCustomisations(const CarCustomisationDatabase& database) {
    const auto find = [](const List<std::string>& keys, const auto& table) {
        return CarCustomisationRecordUtils::RecordsFromKeys(keys, table);
    };
    if (!m_customisations)
        m_customisations =
            Customisations{find(customisationsTyre, database.CarTyresTable()),
                           find(customisationsWheel, database.CarWheelsTable()),
                           find(customisationsWheelColour, database.CarWheelColoursTable()),
                           find(customisationsCaliperColour, database.CarCaliperColoursTable()),
                           find(customisationsDecal, database.CarDecalsTable()),
                           find(customisationsPaintBody, database.CarPaintsTable())};
    return *m_customisations;
}

// The sets may hold different record types, hence the generic lambda, which is applied to each set
// in turn. Items worth 100, 250 and 50 give 400; a car without customisations gives 0.
int32_t UserCar::Customisations::Sum(int32_t (CustomisationItemRecord::*value)() const) const {
    int32_t sum = 0;
    const auto add = [&](const auto& set) {
        for (const auto& record : set) sum += (record.Get()->*value)();
    };
    std::apply([&](const auto&... sets) { (add(sets), ...); },
               std::tie(tyres, wheels, wheelColours, caliperColours, decals, bodyPaints));
    return sum;
}
int32_t UserCar::Customisations::CalculateTotalSaleValue() const {
    return Sum(&CustomisationItemRecord::CashSaleValue);
}
int32_t UserCar::Customisations::CalculateTotalFusionPointsValue() const {
    return Sum(&CustomisationItemRecord::FusionPoints);
}

// A timer that ends exactly now is kept until a later call.
void UserCar::checkCompletionTimes(DateTime now) {
    for (const CarUpgradeType type : kAllUpgrades)
        if (auto& time = this->*CompletionTimeOf(type); time && *time < now) time.reset();
}

// Checks just whether a time is set, so call checkCompletionTimes first if timers that have run
// out shouldn't count.
bool UserCar::anyUpgradeTimerActive() const {
    return std::any_of(std::begin(kAllUpgrades), std::end(kAllUpgrades),
                       [this](CarUpgradeType type) { return (this->*CompletionTimeOf(type)).has_value(); });
}

std::string UserCar::getFormattedTimeSpanToAllUpgradesCompletion(DateTime now) const {
    // Starting from now keeps past timers out: at 12:00, with timers for 11:50, 12:05 and 12:20,
    // the text covers 20 minutes. With none ahead it is empty.
    DateTime latest = now;
    for (const CarUpgradeType type : kAllUpgrades)
        if (const auto& time = this->*CompletionTimeOf(type); time && *time > latest) latest = *time;
    return latest > now ? ToLongString(latest - now) : "";
}
// The final instant still counts as waiting, in line with the strict comparison in
// checkCompletionTimes.
bool UserCar::isWaitingForFusionTimer(DateTime now) const {
    return fusionCompletionTime && *fusionCompletionTime >= now;
}
std::string UserCar::getFormattedTimeSpanToFusionCompletion(DateTime now) const {
    return isWaitingForFusionTimer(now) ? ToLongString(*fusionCompletionTime - now) : "";
}

// Keeps m_carGUID and carId equal, while userCarId stays the same. Passing no time clears the
// fusion timer.
void UserCar::setFusionResponse(Guid newCarId, std::optional<DateTime> newFusionCompletionTime) {
    m_carGUID = carId = newCarId;
    fusionCompletionTime = newFusionCompletionTime;
}

}  // namespace torvex::game
