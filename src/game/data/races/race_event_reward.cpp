/*
 * Works out how likely a race's bonus rewards are to give a resource, and how much of it. Two
 * sources are reckoned apart, the crates and the race's own list, and GetResourceRewardStats joins
 * them. Chances are multiplied as misses where several tries can succeed, and added where one
 * outcome is picked by weight. Most inputs are in percent and are divided by 100 on the way, but
 * the chances of the draws are already from 0 to 1.
 */
#include "game/data/races/race_event_reward.h"

namespace torvex::game {
namespace {

using Stats = RaceEventReward::ResourceRewardStats;
using Bonus = RaceEventReward::BonusRewards;

// A least amount of 0 means that none is set yet, so the first amount is taken as it is. Amounts
// 5, 3 and 8 in turn give 3 to 8.
void Widen(Stats& stats, int32_t least, int32_t most) {
    if (stats.minQuantity == 0 || least < stats.minQuantity) stats.minQuantity = least;
    stats.maxQuantity = std::max(stats.maxQuantity, most);
}

// Resources that are drawn from the race's own list.
Stats GetChanceResourceDropChance(const Bonus& bonus, const Guid& target) {
    Stats stats;
    if (bonus.m_nResourcesChance.empty()) return stats;
    float misses = 1;  // one draw
    for (const auto& resource : bonus.m_possibleResources) {
        // Resources that can't drop, or that weren't asked for, are left out before Widen so that
        // they don't stretch the range. A target that isn't valid lets all the others through.
        if (resource.m_chance <= 0 || (target.IsValid() && resource.m_id != target)) continue;
        Widen(stats, resource.m_amount, resource.m_amount);
        // This gathers the chance that one draw gives nothing wanted. Chances of 20 and 50 percent
        // leave 0.8 * 0.5 = 0.4, so a draw hits with 0.6.
        misses *= 1 - resource.m_chance / 100;
    }
    float missesAll = 1;
    // A draw may itself not take place, so its hit chance is scaled first. With 0.6 from above and
    // draws of 1 and 0.5, the misses are 0.4 * 0.7 = 0.28 and the chance is 0.72.
    for (const float draw : bonus.m_nResourcesChance)
        if (draw > 0) missesAll *= 1 - (1 - misses) * draw;
    stats.chance = 1 - missesAll;
    return stats;
}

// A resource of one rarity in a crate; weight: of that rarity, from 0 to 1.
Stats GetLootCrateResourceStats(const LootCrateData& crate, int rarity, float weight, const Guid& target) {
    Stats stats;
    for (const ResourceChanceData& resource : crate.Resources(rarity)) {
        if (resource.chance <= 0 || (target.IsValid() && resource.resourceid != target)) continue;
        Widen(stats, resource.quantity, resource.quantity);
        // Added, not multiplied as misses: the roll picks one resource of the rarity. With a
        // weight of 0.25, resources of 40 and 20 percent give 0.1 + 0.05 = 0.15.
        stats.chance += resource.chance / 100 * weight;
    }
    return stats;
}

// The crate must not be null, as it is read directly; the caller tests it.
Stats OfRoll(const Shared<LootCrateData>& crate, const RollsData& roll, const Guid& target) {
    Stats stats;
    // Whether the roll can give resources counts here, not how often.
    const ResourceRollData* weights =
        roll.resource >= 1 ? LootCrateDataUtils::GetResourceRollDataForRoll(crate, roll.roll) : nullptr;
    if (!weights) return stats;
    // The place in the list of weights is the rarity's number, so the order of the categories
    // matters.
    for (size_t i = 0; i < weights->categories.size(); ++i) {
        const float weight = weights->categories[i] / 100;
        if (weight <= 0) continue;
        const Stats rarity = GetLootCrateResourceStats(*crate, static_cast<int>(i), weight, target);
        // A rarity without the resource has a least amount of 0, which would pull the roll's own
        // least amount down if it reached Widen.
        if (rarity.chance <= 0) continue;
        stats.chance += rarity.chance;
        Widen(stats, rarity.minQuantity, rarity.maxQuantity);
    }
    return stats;
}

Stats GetLootCrateResourceStats(const Bonus& bonus, const Guid& target) {
    Stats stats;
    if (bonus.m_lootCrateChance <= 0) return stats;
    for (const auto& candidate : bonus.m_possibleLootCrates) {
        const Shared<LootCrateData> crate = LootCratesDatabase::GetLootCrateByGUID(candidate.m_id);
        // Crates that are unknown or can't give resources are skipped. Their share of the chance
        // isn't spread over the others.
        if (!crate || crate->m_rolls.empty() || crate->m_resourceRolls.empty()) continue;
        float misses = 1;
        for (const RollsData& roll : crate->m_rolls) {
            const Stats ofRoll = OfRoll(crate, roll, target);
            // The rolls of a crate add up: 2 to 5 from one and 1 to 3 from another make 3 to 8.
            stats.minQuantity += ofRoll.minQuantity;
            stats.maxQuantity += ofRoll.maxQuantity;
            misses *= 1 - ofRoll.chance;
        }
        // One hit among the rolls is enough, and the crate counts by its share. Misses of 0.4 and
        // a share of 50 percent add 0.6 * 0.5 = 0.3.
        stats.chance += (1 - misses) * candidate.m_chance / 100;
    }
    // The shares hold once a crate is given at all, so that chance comes last: 0.3 with 50 percent
    // becomes 0.15.
    stats.chance *= bonus.m_lootCrateChance / 100;
    return stats;
}

}  // namespace

DESCRIBE_VALUE(RaceEventReward::AdditionalRewardItem) {
    KEYS("m_additionalRewardType", m_additionalRewardType, "m_additionalRewardManufacturer",
         m_additionalRewardManufacturer, "m_additionalRewardId", m_additionalRewardId,
         "m_additionalRewardStringId", m_additionalRewardStringId, "m_additionalRewardAmount",
         m_additionalRewardAmount);
}
DESCRIBE_VALUE(RaceEventReward::BonusRewardsItem) {
    KEYS("m_chance", m_chance, "m_id", m_id, "m_amount", m_amount);
}
DESCRIBE(RaceEventReward::BonusRewards, Record) {
    KEYS("m_nResourcesChance", m_nResourcesChance, "m_lootCrateChance", m_lootCrateChance,
         "m_possibleResources", m_possibleResources, "m_possibleLootCrates", m_possibleLootCrates);
}
DESCRIBE(RaceEventReward, Record) {
    KEYS("m_id", m_id, "m_name", m_name, "m_cashPerOvertake", m_cashPerOvertake, "m_goldForWin", m_goldForWin,
         "m_cashForWin", m_cashForWin, "m_xpForWin", m_xpForWin, "m_clubPointsForWin", m_clubPointsForWin,
         "m_goldForFail", m_goldForFail, "m_cashForFail", m_cashForFail, "m_xpForFail", m_xpForFail,
         "m_clubPointsForFail", m_clubPointsForFail, "m_unlockCarClass", m_unlockCarClass, "m_unlockTier",
         m_unlockTier);
    KEYS("m_overtakesPointsCashValue", m_overtakesPointsCashValue, "m_overtakesPointsXPValue",
         m_overtakesPointsXPValue, "m_driftingPointsCashValue", m_driftingPointsCashValue,
         "m_driftingPointsXPValue", m_driftingPointsXPValue, "m_draftingPointsCashValue",
         m_draftingPointsCashValue, "m_draftingPointsXPValue", m_draftingPointsXPValue,
         "m_airTimePointsCashValue", m_airTimePointsCashValue, "m_airTimePointsXPValue",
         m_airTimePointsXPValue, "m_maxPointsCashReward", m_maxPointsCashReward, "m_maxPointsXPReward",
         m_maxPointsXPReward, "m_additionalRewardArray", m_additionalRewardArray, "m_bonusRewards",
         m_bonusRewards);
}

Shared<RaceEventReward> RaceEventReward::Clone() const {
    const auto copy = Make<RaceEventReward>(*this);
    // Copying the reward copies just the handle to its bonus rewards. Without this line, a change
    // to the copy's bonus would show in the original.
    copy->m_bonusRewards = m_bonusRewards.Clone();
    return copy;
}

Stats RaceEventReward::GetResourceRewardStats(const Guid& target) const {
    Stats stats;
    if (!m_bonusRewards) return stats;
    const Stats crates = GetLootCrateResourceStats(*m_bonusRewards, target),
                direct = GetChanceResourceDropChance(*m_bonusRewards, target);
    // Either source is enough, so the misses are multiplied: 0.15 from crates and 0.72 from the
    // list give 1 - 0.85 * 0.28 = 0.762.
    stats.chance = 1 - (1 - crates.chance) * (1 - direct.chance);
    if (crates.chance > 0) Widen(stats, crates.minQuantity, crates.maxQuantity);
    if (direct.chance > 0) Widen(stats, direct.minQuantity, direct.maxQuantity);
    // This must follow both calls of Widen, which would take a 0 as not yet set. The small margin
    // allows for rounding, so a chance within a millionth of 1 counts as certain and keeps its
    // least amount; 0.762 doesn't, and its least amount becomes 0.
    if (std::abs(stats.chance - 1) >= 1e-6f) stats.minQuantity = 0;
    return stats;
}

}  // namespace torvex::game
