// What a race pays. The game shows it; the backend grants it.
#pragma once

#include "game/data/crates/loot_crate.h"

namespace torvex::game {

struct RaceEventReward : Record {
    REGISTERED(RaceEventReward)
public:
    // A thing beside money. Its kind says which members name it.
    struct AdditionalRewardItem {
        REGISTERED_VALUE(AdditionalRewardItem)
        RewardType m_additionalRewardType = RewardType::None;
        Manufacturer m_additionalRewardManufacturer = Manufacturer::None;  // of fusion credits
        Guid m_additionalRewardId;                                         // of a resource, car or augment
        std::string m_additionalRewardStringId;                            // of a customisation
        int32_t m_additionalRewardAmount = 0;
    };
    // One of several resources or crates; chance in percent.
    struct BonusRewardsItem {
        REGISTERED_VALUE(BonusRewardsItem)
        float m_chance = 0;
        Guid m_id;
        int32_t m_amount = 0;
    };
    struct BonusRewards : Record {
        REGISTERED(BonusRewards)
    public:
        std::vector<float> m_nResourcesChance;  // of each draw, from 0 to 1
        float m_lootCrateChance = 0;            // percent
        std::vector<BonusRewardsItem> m_possibleResources, m_possibleLootCrates;
    };
    // How likely a resource is, and how much of it there is. The least amount is 0 unless it is certain.
    struct ResourceRewardStats {
        Guid resourceID;
        float chance = 0;  // from 0 to 1
        int32_t minQuantity = 0, maxQuantity = 0;
    };

    Guid m_id;
    std::string m_name;
    int32_t m_cashPerOvertake = 0;
    int32_t m_goldForWin = 0, m_cashForWin = 0, m_xpForWin = 0, m_clubPointsForWin = 0;
    int32_t m_goldForFail = 0, m_cashForFail = 0, m_xpForFail = 0, m_clubPointsForFail = 0;
    CarClass m_unlockCarClass = CarClass::None;
    int32_t m_unlockTier = 0;  // 0 for none
    float m_overtakesPointsCashValue = 0, m_overtakesPointsXPValue = 0, m_driftingPointsCashValue = 0,
          m_driftingPointsXPValue = 0, m_draftingPointsCashValue = 0, m_draftingPointsXPValue = 0,
          m_airTimePointsCashValue = 0, m_airTimePointsXPValue = 0;
    int32_t m_maxPointsCashReward = 0, m_maxPointsXPReward = 0;
    std::vector<AdditionalRewardItem> m_additionalRewardArray;  // panels show the first
    Shared<BonusRewards> m_bonusRewards;

    Shared<RaceEventReward> Clone() const;  // shares nothing with this one
    void ReplaceRewardItem(const AdditionalRewardItem& item) { m_additionalRewardArray = {item}; }
    void AddRewardItem(const AdditionalRewardItem& item) { m_additionalRewardArray.push_back(item); }

    // Of one resource; of any when the id isn't valid.
    ResourceRewardStats GetResourceRewardStats(const Guid& targetResourceID) const;
    ResourceRewardStats GetResourceDropStats() const { return GetResourceRewardStats({}); }
    float GetResourceRewardDropChance(const Guid& id) const { return GetResourceRewardStats(id).chance; }
};

}  // namespace torvex::game
