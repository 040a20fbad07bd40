// One part of an owned car as it stands now: its stage, what the next one takes, and its augment slots.
#pragma once

#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/wire/user_car.h"
#include "game/garage/user_resources_manager.h"

namespace torvex::game {

class CostToSkipGenerator;

// A snapshot: take a new one after the car has changed.
class PartUpgrade {
public:
    // None without a car, or when the tables lack its model or its tier.
    static std::optional<PartUpgrade> Of(const Shared<UserCar>& userCar, CarUpgradeType type);
    static std::optional<PartUpgrade> OfSelectedCar(CarUpgradeType type);

    Shared<UserCar> userCar;
    Shared<CarData> car;
    CarUpgradeType type = CarUpgradeType::Intake;
    int32_t level = 0;      // in use, from 0; one that is being installed doesn't count yet
    int32_t numLevels = 0;  // that the car's stars allow

    bool IsAtMaximum() const { return !NextStage(); }
    Shared<UpgradeStage> NextStage() const;  // to buy, or being installed; none at the maximum
    std::vector<ResourceNeed> Needs() const;

    // ---- starting. The first that applies, in this order.
    enum class StartCheck : uint8_t { Free, Fusing, ResourcesShort, CashShort, UsesRareResources, Ready };
    StartCheck CheckStart() const;
    static bool IsTutorialUpgradePending();

    // ---- installing
    bool IsInstalling() const { return m_completionTime.has_value(); }
    Duration TimeLeft() const;  // never below zero
    float InstalledShare() const;
    int32_t SkipPrice(CostToSkipGenerator& prices) const;  // gold

    // ---- augments
    struct Slot {
        int32_t number = 0;
        int32_t level = 0;  // that opens it
        bool isLocked = false;
        std::vector<int32_t> rarities;  // empty for all
        Shared<UserAugment> augment;    // none while it is empty
    };
    std::vector<Slot> Slots() const;
    bool HasAugmentFor(const Slot& slot) const;  // in the inventory, or on another car

private:
    Shared<TierUpgradesData> m_tier;
    std::optional<DateTime> m_completionTime;
};

int32_t GoldForMissing(const std::vector<ResourceNeed>& needs);

}  // namespace torvex::game
