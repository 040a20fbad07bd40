/*
 * Describes one upgradable part of an owned car: its next stage, whether it can start, how far the
 * fitting is and which augment slots it has. Of looks up the model and the tier table and copies
 * the part's level and completion time; the other methods work from that copy, and ask the
 * managers for balances, resources, augments and time. Make a new one after an upgrade, as the
 * copied level and time don't follow the car.
 */
#include "game/garage/part_upgrade.h"

#include "game/base/game.h"
#include "game/data/levels.h"
#include "game/data/wire/economy.h"
#include "game/garage/user_augments_manager.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_profile_manager.h"

namespace torvex::game {

std::optional<PartUpgrade> PartUpgrade::Of(const Shared<UserCar>& userCar, CarUpgradeType type) {
    PartUpgrade part;
    part.car = userCar ? CarDatabase::GetByGUID(userCar->carId) : nullptr;
    part.m_tier = part.car ? CarUpgradesDatabase::GetUpgradesData(part.car->Tier) : nullptr;
    // No part is made without its tables, so the other methods use the model and the tier without
    // checking them.
    if (!part.m_tier) return std::nullopt;

    const UserCar::UpgradeTypeData state = userCar->getUpgradeTypeData(type);
    part.userCar = userCar;
    part.type = type;
    part.level = state.level();
    part.numLevels = part.m_tier->NumLevels(part.car->Stars);
    part.m_completionTime = state.completionTime;
    return part;
}

std::optional<PartUpgrade> PartUpgrade::OfSelectedCar(CarUpgradeType type) {
    return Of(Game::UserCarManager()->SelectedUserCar(), type);
}

Shared<UpgradeStage> PartUpgrade::NextStage() const {
    // With 6 levels, level 4 gives stage 5 and level 5 gives null.
    return level + 1 < numLevels ? m_tier->GetUpgradeStage(type, level + 1) : nullptr;
}

std::vector<ResourceNeed> PartUpgrade::Needs() const {
    return Game::UserResourcesManager()->GetUpgradeNeeds(*car, type, level + 1);
}

int32_t GoldForMissing(const std::vector<ResourceNeed>& needs) {
    int32_t gold = 0;
    for (const ResourceNeed& need : needs) gold += need.GoldForMissing();
    return gold;
}

// ---------------------------------------------------------------- starting

bool PartUpgrade::IsTutorialUpgradePending() {
    return !Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::ClaimFreeUpgrade);
}

// The first obstacle found is the answer, so missing resources hide missing cash. Outside the
// tutorial, a next stage must exist, as its price is read without a check.
PartUpgrade::StartCheck PartUpgrade::CheckStart() const {
    constexpr int32_t kFirstRareCategory = 4;
    if (IsTutorialUpgradePending()) return StartCheck::Free;
    if (userCar->isWaitingForFusionTimer(Game::ServerUtcDateTime())) return StartCheck::Fusing;

    const std::vector<ResourceNeed> needs = Needs();
    if (std::ranges::any_of(needs, &ResourceNeed::Missing)) return StartCheck::ResourcesShort;
    if (Game::UserProfileManager()->Balance(Currency::Type::Cash) < NextStage()->StartUpgradeCash)
        return StartCheck::CashShort;
    const auto isRare = [](const ResourceNeed& need) {
        return need.resource->category >= kFirstRareCategory;
    };
    // Asked last, so rare resources are reported only when nothing else stands in the way.
    return std::ranges::any_of(needs, isRare) ? StartCheck::UsesRareResources : StartCheck::Ready;
}

// ---------------------------------------------------------------- installing

Duration PartUpgrade::TimeLeft() const {
    // Never negative, even if the time has passed but the upgrade hasn't been finished yet.
    return m_completionTime ? std::max(*m_completionTime - Game::ServerUtcDateTime(), Duration())
                            : Duration();
}

float PartUpgrade::InstalledShare() const {
    // The delivery time is turned from minutes into seconds: 10 gives 600, and with 150 left the
    // share is 0.75. Without a next stage or a delivery time, it is 1.
    const double seconds = NextStage() ? NextStage()->DeliveryTime * 60.0 : 0;
    return seconds > 0 ? Clamp01(static_cast<float>(1 - TimeLeft().TotalSeconds() / seconds)) : 1;
}

int32_t PartUpgrade::SkipPrice(CostToSkipGenerator& prices) const {
    // A valid generator prices the time left; otherwise the stage's own price applies, but at
    // least 1 gold.
    if (prices.IsValid()) return prices.GetNextCost(static_cast<float>(TimeLeft().TotalSeconds()));
    return std::max(NextStage()->SkipUpgradeGold, 1);
}

// ---------------------------------------------------------------- augments

std::vector<PartUpgrade::Slot> PartUpgrade::Slots() const {
    const auto fitted = Game::UserAugmentsManager()->GetEquippedAugments(userCar->userCarId, type);
    std::vector<Slot> slots;
    for (const int32_t opening : m_tier->GetSlotLevels(type, car->Stars)) {
        // Slots are numbered from 0 in the order of their opening levels, and an augment belongs
        // to the slot with its number.
        const auto number = static_cast<int32_t>(slots.size());
        const auto augment =
            std::ranges::find_if(fitted, [&](const auto& one) { return one->slot == number; });
        // With openings at 2 and 4 and the part at level 3, the flag is false for slot 0 and true
        // for slot 1.
        slots.push_back({number, opening, level < opening, m_tier->GetUpgradeStage(type, opening)->SlotRarity,
                         augment != fitted.end() ? *augment : nullptr});
    }
    return slots;
}

bool PartUpgrade::HasAugmentFor(const Slot& slot) const {
    return Game::UserAugmentsManager()->ExistValidAugment(type, car->Manufacturer, slot.rarities);
}

}  // namespace torvex::game
