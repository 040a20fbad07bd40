/*
 * Computes a car's stats and shows each as layered bars: as it is now, with augments, after a
 * previewed upgrade and fully upgraded. The layers come from one formula, StatValue, fed with a
 * Tuning that gains one thing after another, so the difference between two neighbouring layers is
 * the gain printed beside them. CarStatBarsElement merely hands its calls on to the single bars.
 * An update without a car changes nothing; emptying the bars takes Clear.
 */
#include "ui/cars/car_stat_bars.h"

#include "game/base/game.h"
#include "game/cars/car_attributes.h"
#include "game/data/cars/car_rules.h"
#include "game/data/wire/economy.h"
#include "game/garage/user_augments_manager.h"
#include "game/garage/user_car_manager.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// How far each part is upgraded, from 0 to 1, and what the augments add.
struct Tuning {
    // Starts at 0 for each part, so a default Tuning describes a car without upgrades or augments.
    std::array<float, CarRules::kNumCarUpgradeTypes> parts{};
    float torqueBonus = 0, boostDurationBonus = 0;

    float& operator[](CarUpgradeType part) { return parts[static_cast<size_t>(part)]; }
};

// The ones are written out by hand: with a seventh type of upgrade, the missing entry would
// silently be 0. The bonuses stay 0, so the potential leaves augments out.
constexpr Tuning kFullyUpgraded{.parts = {1, 1, 1, 1, 1, 1}};

// The tuning comes by value because its index operator is not const.
float RawStat(CarStatType stat, const CarData& car, Tuning tuning) {
    using enum CarUpgradeType;
    const auto friction = [&](eFloorMaterial floor) {
        return CarAttributes::CalculateTerrainModifierForwardFriction(nullptr, &car, tuning[Tyres], floor);
    };
    switch (stat) {
        case CarStatType::Torque:
            return CarAttributes::CalculateMotorTorque(nullptr, &car, tuning[Intake], tuning[Engine],
                                                       tuning[Exhaust], tuning[Gearbox], tuning.torqueBonus);
        case CarStatType::Boost:
            return CarAttributes::CalculateBoostDuration(nullptr, &car, tuning[Boost],
                                                         tuning.boostDurationBonus);
        case CarStatType::Handling:
            return CarAttributes::CalculateDriftAssistSpeed(nullptr, &car, tuning[Tyres]);
        case CarStatType::OffRoad:
            // The plain mean of three floors: frictions of 0.9, 0.6 and 0.3 give 0.6.
            return (friction(eFloorMaterial::Mud) + friction(eFloorMaterial::Beach) +
                    friction(eFloorMaterial::Water)) /
                   3;
    }
    return 0;
}

float StatValue(CarStatType stat, const CarData& car, const Tuning& tuning) {
    return RawStat(stat, car, tuning) * Game::GlobalCarParams()->GetStatTierModifier(stat, car.Tier);
}

void AddAugmentBonuses(const UserCar& userCar, Tuning& tuning) {
    // Bonuses of several augments add up, and an id without an entry is passed over. Only Torque
    // and Boost use them, so the other two stats gain nothing here.
    for (const auto& fitted : Game::UserAugmentsManager()->GetAllEquippedAugments(userCar.userCarGUID()))
        if (const auto augment = CarUpgradesDatabase::GetAugment(fitted->augmentId)) {
            tuning.torqueBonus += augment->torque;
            tuning.boostDurationBonus += augment->boostduration;
        }
}

}  // namespace

DESCRIBE(CarStatBarElement, Component) {
    FIELDS(m_stat, m_base_bar, m_augments_bar, m_upgrade_bar, m_potential_bar, m_base_value_text,
           m_augments_value_text, m_upgrade_value_text);
}
DESCRIBE(CarStatBarsElement, Component) { FIELDS(m_bars); }

void CarStatBarElement::UpdateBars(const Shared<UserCar>& userCar, std::optional<CarUpgradeType> preview) {
    const Shared<CarData> car = userCar ? CarDatabase::GetByGUID(userCar->carGUID()) : nullptr;
    // For a car that is missing or unknown to the database, the bars keep what they last showed.
    if (!car) return;

    Tuning tuning;
    for (const CarUpgradeType part : CarRules::kCarUpgradeTypes)
        tuning[part] = UserCarManager::GetUserCarUpgradePercent(userCar, part);
    // Has to be computed before the bonuses enter the tuning, or the gain from augments would come
    // out as 0.
    Layers layers{.current = StatValue(m_stat, *car, tuning),
                  .potential = StatValue(m_stat, *car, kFullyUpgraded)};
    AddAugmentBonuses(*userCar, tuning);
    layers.withAugments = StatValue(m_stat, *car, tuning);
    if (preview) {
        // Replaces the one part and keeps the augments, so the step from withAugments to upgraded
        // is the gain of that upgrade alone.
        tuning[*preview] = UserCarManager::GetUserCarUpgradePercentForNextUpgrade(userCar, *preview);
        layers.upgraded = StatValue(m_stat, *car, tuning);
    }
    Show(layers);
}

void CarStatBarElement::UpdateBars(const Shared<CarData>& car) {
    // The empty Tuning gives the values of the car without upgrades. Layers for augments and
    // preview are not filled in.
    if (car)
        Show({.current = StatValue(m_stat, *car, {}), .potential = StatValue(m_stat, *car, kFullyUpgraded)});
}

void CarStatBarElement::Clear() {
    Show({});
    // Show has just written a formatted 0 into this text, so it is emptied afterwards.
    SetText(m_base_value_text, "");
}

void CarStatBarElement::Show(const Layers& layers) {
    UpdateBar(m_base_bar, layers.current);
    UpdateBar(m_augments_bar, layers.withAugments);
    UpdateBar(m_upgrade_bar, layers.upgraded);
    UpdateBar(m_potential_bar, layers.potential);
    SetText(m_base_value_text, FormatValue(layers.current));
    // A layer left at 0 gives a negative difference, which hides its text: 0 - 300 is no gain.
    ShowGain(m_augments_value_text, layers.withAugments - layers.current);
    ShowGain(m_upgrade_value_text, layers.upgraded - layers.withAugments);
}

void CarStatBarElement::UpdateBar(const Ref<Rectangle>& bar, float value) const {
    // The share of the stat's maximum: 450 of 600 gives 0.75, and 700 of 600 is held at 1 so that
    // the bar stays in its frame.
    if (bar) bar->anchor.z = std::clamp(value / Game::GlobalCarParams()->GetStatMax(m_stat), 0.0f, 1.0f);
    SetActive(bar, value > 0);
}

void CarStatBarElement::ShowGain(const Ref<Label>& label, float gain) const {
    SetActive(label, gain > 0);
    if (gain > 0) SetText(label, "+" + FormatValue(gain));
}

std::string CarStatBarElement::FormatValue(float value) const {
    // Torque and Handling are rounded to whole numbers, 312.6 to 313. The others keep up to two
    // decimals without trailing zeros: 2.346 becomes 2.35, and 2.5 stays 2.5.
    const bool isWhole = m_stat == CarStatType::Torque || m_stat == CarStatType::Handling;
    return isWhole ? FormatAmount(std::llrint(value)) : FormatNumber("{0:0.##}", value);
}

void CarStatBarsElement::UpdateBars(const Shared<UserCar>& userCar, std::optional<CarUpgradeType> preview) {
    // The same car and preview go to each bar, which picks its own stat through m_stat.
    for (const Ref<CarStatBarElement>& bar : m_bars) bar->UpdateBars(userCar, preview);
}

void CarStatBarsElement::UpdateBars(const Shared<CarData>& car) {
    for (const Ref<CarStatBarElement>& bar : m_bars) bar->UpdateBars(car);
}

void CarStatBarsElement::Clear() {
    for (const Ref<CarStatBarElement>& bar : m_bars) bar->Clear();
}

}  // namespace torvex::game
