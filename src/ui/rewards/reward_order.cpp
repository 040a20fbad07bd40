/*
 * Ranks rewards by a fixed table per kind of event and sorts a list by it. SortByWorth asks
 * PriorityOf for the table once, then compares rewards by the position of their type in it.
 * Amounts decide only between rewards with the same position.
 */
#include "ui/rewards/reward_order.h"

#include <span>

namespace torvex::game {
namespace {

using enum RewardType;

constexpr RewardType kLadderRewardPriority[] = {
    Car,        Customisation,        GoldKeys, ClubPoints, SilverKeys, FusionCredits, ResourceKeys,
    BronzeKeys, CustomisationCredits, Augment,  Resource,   Gold,       FusionKeys,    Cash,
    XP};
constexpr RewardType kMilestoneRewardPriority[] = {
    Car,        Customisation,        FusionCredits, Augment,      Resource, ClubPoints, GoldKeys, SilverKeys,
    BronzeKeys, CustomisationCredits, FusionKeys,    ResourceKeys, Gold,     Cash,       XP};
constexpr RewardType kPvgRewardPriority[] = {
    Car,        Customisation, GoldKeys,     Gold,       ClubPoints,
    SilverKeys, FusionCredits, ResourceKeys, BronzeKeys, CustomisationCredits,
    Augment,    Resource,      FusionKeys,   Cash,       XP};

std::span<const RewardType> PriorityOf(LiveEventType event) {
    switch (event) {
        case LiveEventType::Ladder: return kLadderRewardPriority;
        case LiveEventType::Milestone: return kMilestoneRewardPriority;
        default: return kPvgRewardPriority;
    }
}

}  // namespace

void SortByWorth(const RewardItemData::Items& rewards, LiveEventType event) {
    const std::span<const RewardType> order = PriorityOf(event);
    // Equal ids count as equal whatever their amounts, so this is no consistent order.
    Sort(rewards, [&](const Shared<RewardItemData>& a, const Shared<RewardItemData>& b) {
        if (!a || !b || (a->m_id.IsValid() && a->m_id == b->m_id)) return false;
        // A type missing from the table is found at its end, so it comes after the listed ones.
        // For a Ladder, GoldKeys sit at 2 and Cash at 13, so one key goes before 5,000 cash, while
        // 500 cash goes before 200.
        const auto placeOfA = std::ranges::find(order, a->m_type),
                   placeOfB = std::ranges::find(order, b->m_type);
        return placeOfA == placeOfB ? a->m_value0 > b->m_value0 : placeOfA < placeOfB;
    });
}

}  // namespace torvex::game
