/*
 * Builds the reward items that the interface shows, from two kinds of source. GetRewardsDataList
 * turns prizes that were already granted into a list in a fixed order, using the Ranked helper and
 * the rank functions to sort resources, augments and cars. The other builders describe what a live
 * event or its crate can give, and return null when the reward can't be described.
 * GetDetailedDataFromLiveReward starts from the item of GetDataFromLiveReward and adds what the
 * upgrade tables know, so a change to the plain version reaches the detailed one too.
 */
#include "game/data/reward_item_data.h"

#include "core/debug.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/events/live_event.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {
namespace {

// Without the gaps, by rising rank. What its table lacks has rank -1.
template <class T, class Rank>
std::vector<Shared<T>> Ranked(const List<Shared<T>>& entries, Rank rank) {
    // A multimap keeps entries of equal rank, in the order in which they were inserted. With ranks
    // 3, 1, 3 the second entry comes first, then the two others in their old order. Entries of
    // rank -1 lead the list.
    std::multimap<int32_t, Shared<T>> byRank;
    for (const Shared<T>& entry : entries)
        if (entry) byRank.emplace(rank(*entry), entry);
    std::vector<Shared<T>> ranked;
    for (const auto& [place, entry] : byRank) ranked.push_back(entry);
    return ranked;
}

int32_t ResourceRank(const UserResource& resource) {
    const auto row = CarUpgradesDatabase::GetResource(resource.resourceId);
    return row ? row->category : -1;
}
int32_t AugmentRank(const UserAugment& augment) {
    const auto row = CarUpgradesDatabase::GetAugment(augment.augmentId);
    return row ? row->category : -1;
}
int32_t CarRank(const UserCar& car) {
    const auto model = CarDatabase::GetByGUID(car.carId);
    return model ? model->Tier : -1;
}

}  // namespace

Shared<RewardItemData> RewardItemData::OfCategory(RewardType type, bool isRandomItem, int32_t category,
                                                  int32_t value) {
    // The id stays invalid, because the item stands for a category and not for a certain part.
    const auto item = Make<RewardItemData>(type, value);
    item->m_isRandomItem = isRandomItem;
    item->m_category = category;
    return item;
}

bool RewardItemData::HasCar(const Items& items) {
    return std::ranges::any_of(items, [](const Shared<RewardItemData>& item) {
        // A car without a valid id doesn't count, nor does an empty entry of the list.
        return item && item->m_type == RewardType::Car && item->m_id.IsValid();
    });
}

std::string RewardItemData::ValueString() const {
    return m_isRange ? Format("{0:#,##0}-{1:#,##0}", m_value0, m_value1) : Format("{0:#,##0}", m_value0);
}

// ---------------------------------------------------------------- what was granted

RewardItemData::Items RewardItemData::GetRewardsDataList(const Shared<Prizes>& prize,
                                                         const Shared<Refunds>& refunds) {
    using enum RewardType;
    // A missing prize gives an empty list and not null, so the overload for several prizes can
    // loop over the result without a test.
    const auto items = Items::New();
    if (!prize) return items;

    const std::pair<RewardType, int32_t> amounts[] = {{XP, prize->xp},
                                                      {Cash, prize->cash},
                                                      {Gold, prize->gold},
                                                      {BronzeKeys, prize->bronzeKeys},
                                                      {SilverKeys, prize->silverKeys},
                                                      {GoldKeys, prize->goldKeys},
                                                      {ResourceKeys, prize->resourceKeys},
                                                      {FusionKeys, prize->fusionKeys},
                                                      {CustomisationCredits, prize->customisationCredits},
                                                      {ClubPoints, prize->clubPoints}};
    // Zero and negative amounts get no item. The order of the table above is the order in which
    // the items appear.
    for (const auto& [type, amount] : amounts)
        if (amount > 0) items.Add(Make<RewardItemData>(type, amount));

    // The credits come from one of the two lists, never from both, so they can't be listed twice.
    for (const auto& credits : prize->UsesManufacturerFusionCreditsArray() ? prize->manufacturerFusionCredits
                                                                           : prize->fusionCredits)
        if (credits) items.Add(Make<RewardItemData>(FusionCredits, credits->manufacturerId, credits->amount));
    for (const auto& look : prize->unequippedCustomisations)
        if (look) items.Add(Make<RewardItemData>(Customisation, look->id));

    for (const auto& resource : Ranked(prize->userResources, ResourceRank)) {
        // Resources of which nothing was added are dropped here, even when a refund exists for
        // them.
        if (resource->addedAmount < 1) continue;
        // Refunds are keyed by the resource's id. Without a record of refunds, or without an entry
        // for this resource, the item's refund is 0.
        const int32_t* refund = refunds ? refunds->userResources.Find(resource->resourceId) : nullptr;
        items.Add(Make<RewardItemData>(Resource, resource->resourceId, resource->addedAmount,
                                       refund ? *refund : 0));
    }
    for (const auto& augment : Ranked(prize->userAugments, AugmentRank))
        items.Add(Make<RewardItemData>(Augment, augment->augmentId));
    // The rank is found through carId, the model, but the item carries userCarId, the player's own
    // car.
    for (const auto& car : Ranked(prize->userCars, CarRank))
        items.Add(Make<RewardItemData>(Car, car->userCarId));
    return items;
}

RewardItemData::Items RewardItemData::GetRewardsDataList(const List<Shared<Prizes>>& prizes,
                                                         const Shared<Refunds>& refunds) {
    const auto items = Items::New();
    // The lists are joined in the order of the prizes and nothing is merged: cash in two prizes
    // gives two cash items.
    for (const Shared<Prizes>& prize : prizes)
        for (const auto& item : GetRewardsDataList(prize, refunds)) items.Add(item);
    return items;
}

// ---------------------------------------------------------------- what can be won

Shared<RewardItemData> RewardItemData::GetDataFromLiveReward(const LiveEventReward& reward) {
    using enum RewardType;
    const RewardType type = reward.rewardType;
    // A missing id is treated like an empty one from here on.
    const std::string id = reward.rewardId.value_or("");
    switch (type) {
        case Cash:
        case Gold:
        case XP:
        case GoldKeys:
        case SilverKeys:
        case BronzeKeys:
        case ClubPoints:
        case ResourceKeys:
        case FusionKeys:
        case CustomisationCredits: return Make<RewardItemData>(type, reward.rewardAmount);
        case Customisation: return Make<RewardItemData>(type, id, reward.rewardAmount);
        case FusionCredits: {
            const auto maker = TryParse<Manufacturer>(id);
            // An id that names no manufacturer gives null without a log entry, unlike a malformed
            // GUID below.
            return maker ? Make<RewardItemData>(type, *maker, reward.rewardAmount) : nullptr;
        }
        case Resource:
        case Car:
        case Augment:
            // An empty id isn't an error at this point: it gives an item with a default GUID.
            // GetDetailedDataFromLiveReward later refuses such an item for resources and augments.
            if (const auto guid = id.empty() ? Guid() : Guid::Parse(id))
                return Make<RewardItemData>(type, *guid, reward.rewardAmount);
            Debug::LogError("A reward of the kind {0} has the id \"{1}\", which is no GUID. It is left out.",
                            type, id);
            return nullptr;
        case None: break;
    }
    return nullptr;
}

Shared<RewardItemData> RewardItemData::GetDetailedDataFromLiveReward(const LiveEventReward& reward,
                                                                     bool isRandomResource) {
    const Shared<RewardItemData> item = GetDataFromLiveReward(reward);
    const bool isAugment = reward.rewardType == RewardType::Augment;
    // Other kinds have no row in the upgrade tables, so their item goes back as it is, and so does
    // a null.
    if (!item || (!isAugment && reward.rewardType != RewardType::Resource)) return item;
    if (!item->m_id.IsValid()) return nullptr;

    // Both lookups are held through the type UpgradeItemData, so the category is read the same way
    // below whichever table the row came from.
    Shared<UpgradeItemData> row;
    if (isAugment)
        row = CarUpgradesDatabase::GetAugment(item->m_id);
    else
        row = CarUpgradesDatabase::GetResource(item->m_id);
    if (!row) {
        Debug::LogError("RewardItemData:GetDetailedDataFromLiveReward - unable to get {0} for {1}",
                        isAugment ? "UpgradeAugmentsData" : "UpgradeResourcesData", item->m_id);
        return nullptr;
    }
    // An augment is marked as random whatever the caller passes; isRandomResource matters only for
    // resources.
    item->m_isRandomItem = isAugment || isRandomResource;
    item->m_category = row->category;
    if (isAugment) item->m_manufacturer = row->manufacturer;
    return item;
}

Shared<RewardItemData> RewardItemData::GetGuaranteedResourceFromLiveEventRaceRewardLootCrate(
    const LiveEventRaceReward& reward, bool isRandomResource) {
    // The crate itself has to be certain before its contents are looked at, so a chance of 99
    // already gives null.
    if (!reward.HasLootCrate() || reward.lootCrateWinProbability != 100) return nullptr;
    const Shared<LootCrateData> crate = LootCratesDatabase::GetLootCrateByGUID(*reward.lootCrateId);
    if (!crate) return nullptr;

    for (const RollsData& roll : crate->m_rolls) {
        // Only a roll that gives a resource with a chance of 100 is examined. For the others
        // chances stays null, which also keeps the loop below from starting.
        const ResourceRollData* chances =
            roll.resource == 100 ? LootCrateDataUtils::GetResourceRollDataForRoll(crate, roll.roll) : nullptr;
        for (int32_t i = 0; chances && i < std::ssize(chances->categories); ++i) {
            // The first category with a chance of 100 decides, and later rolls are no longer read.
            // Categories that merely share the chance, such as 50 and 50, are passed over.
            if (chances->categories[static_cast<size_t>(i)] < 100) continue;
            const auto& parts = crate->Resources(i);
            // The array counts from 0 and categories from 1, so index 2 becomes category 3. The
            // amount is that of the category's first part, or 1 if the crate lists none.
            return OfCategory(RewardType::Resource, isRandomResource, i + 1,
                              parts.empty() ? 1 : parts.front().quantity);
        }
    }
    return nullptr;
}

}  // namespace torvex::game
