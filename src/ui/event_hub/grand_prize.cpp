/*
 * Chooses the most valuable rewards of a list and shows them as cards, at most one for each reward
 * type. The three Refresh overloads form a funnel: an event is turned into rewards by its
 * manager's aggregator, race rewards are converted one by one, and both end in the overload that
 * takes finished items. That one calls BestOf for the choice, then fills the rows and switches the
 * "more" label. RewardSettings is public and static so that other panels can gather rewards by the
 * same rules.
 */
#include "ui/event_hub/grand_prize.h"

#include "game/live_events/live_events_manager.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/reward_item.h"
#include "ui/rewards/reward_order.h"

namespace torvex::game {
namespace {

constexpr const char* kCardTemplate = "EventHubPrize";

using enum RewardType;

}  // namespace

DESCRIBE(EventHubPrize, Component) { FIELDS(m_rewardItem); }
DESCRIBE(EventHubGrandPrize, Component) { FIELDS(m_prizeAmount, m_contentContainer, m_plusMoreLabel); }

const RewardAggregatorSettings& EventHubGrandPrize::RewardSettings() {
    // Built once, on the first call, and shared from then on, so the returned reference stays
    // valid and callers cannot change it.
    static const RewardAggregatorSettings settings = [] {
        RewardAggregatorSettings made(true);
        // What makes two rewards equal depends on the type: the id for these three, the
        // manufacturer for fusion credits, the category for resources.
        made.RegisterEqualityComparator(std::make_shared<RewardItemDataIdEquality>(),
                                        {Augment, Car, Customisation});
        made.RegisterEqualityComparator(FusionCredits,
                                        std::make_shared<RewardItemDataManufacturerEquality>());
        // The lambda returns by value, so settings does not refer to the local object.
        return made.RegisterEqualityComparator(Resource, std::make_shared<RewardItemDataCategoryEquality>());
    }();
    return settings;
}

void EventHubPrize::Refresh(const Shared<RewardItemData>& reward) {
    if (m_rewardItem) m_rewardItem->RefreshData(reward);
}

EventHubGrandPrize::Choice EventHubGrandPrize::BestOf(const RewardItemData::Items& rewardList,
                                                      LiveEventType liveEventType, int prizeAmount) {
    Choice choice;
    if (rewardList.IsEmpty()) return choice;
    // The races of a milestone event list its gold last. Here it would be left out.
    const bool isMilestone = liveEventType == LiveEventType::Milestone;
    // Reorders the caller's list in place. The car test and the loop below both rely on the best
    // reward being first.
    SortByWorth(rewardList, isMilestone ? LiveEventType::PvG : liveEventType);
    const bool isCar = rewardList.First() && rewardList.First()->m_type == Car;
    // A car in first place limits the choice to one card. Otherwise the limit is the smaller of
    // the list's length and prizeAmount.
    const int most = isCar ? 1 : std::min(rewardList.Count(), prizeAmount);
    for (const Shared<RewardItemData>& reward : rewardList) {
        // At least one card is allowed even if prizeAmount is 0 or less.
        if (std::ssize(choice.cards) >= std::max(most, 1)) break;
        // Null rewards and types that already have a card are passed over. Sorted as Resource,
        // Resource, Augment, Customisation with a prizeAmount of 3, the cards are Resource,
        // Augment, Customisation.
        if (reward && std::ranges::none_of(choice.cards,
                                           [&](const auto& card) { return card->m_type == reward->m_type; }))
            choice.cards.push_back(reward);
    }
    // Compares the list's length with the limit, not with the cards: four rewards against a limit
    // of 3 give true, as do a car and one other reward.
    choice.hasMore = rewardList.Count() > most;
    return choice;
}

void EventHubGrandPrize::Refresh(const Shared<EventBase>& event) {
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(event);
    // Without an aggregator the cards shown before stay.
    if (!manager || !manager->RewardAggregator()) return;
    const auto rewards = RewardItemData::Items::New();
    manager->RewardAggregator()->Aggregate(event, rewards, RewardSettings());
    Refresh(rewards, event->eventType);
}

// A resource that is certain to be in a reward's crate counts as one more.
void EventHubGrandPrize::Refresh(const List<Shared<LiveEventRaceReward>>& liveEventRewardList,
                                 LiveEventType liveEventType) {
    // Only a missing list stops here; an existing but empty one goes on and ends in no cards.
    if (!liveEventRewardList.Exists()) return;
    const auto rewards = RewardItemData::Items::New();
    for (const Shared<LiveEventRaceReward>& reward : liveEventRewardList) {
        const auto item = reward ? RewardItemData::GetDataFromLiveReward(*reward) : nullptr;
        if (!item) continue;
        rewards.Add(item);
        // The second entry never makes a second card, as its type is taken, but it lengthens the
        // list: three rewards and one such crate count as 4, which exceeds a limit of 3 and shows
        // the "more" label.
        if (RewardItemData::GetGuaranteedResourceFromLiveEventRaceRewardLootCrate(*reward, true))
            rewards.Add(item);
    }
    Refresh(rewards, liveEventType);
}

void EventHubGrandPrize::Refresh(const RewardItemData::Items& rewardList, LiveEventType liveEventType) {
    if (!rewardList.Exists()) return;
    const Choice choice = BestOf(rewardList, liveEventType, m_prizeAmount);
    FillRows<EventHubPrize>(m_contentContainer, kCardTemplate, choice.cards,
                            [](EventHubPrize& card, const auto& reward) { card.Refresh(reward); });
    SetActive(m_plusMoreLabel, choice.hasMore);
}

}  // namespace torvex::game
