/*
 * Flattens the rewards an event can pay into one list, in which a new item is added onto the first
 * listed one that the settings call alike. An Aggregate method has its arguments validated by
 * Checked, walks the rewards of its kind of event and hands them to AddToAggregateList. That asks
 * RewardAggregatorSettings::Equals, which picks a comparator by reward type. The caller's list is
 * the sole output and is changed in place, so several events can be gathered by passing the same
 * list again. A missing argument or an event of the wrong kind is logged and leaves the list as it
 * was.
 */
#include "game/live_events/reward_aggregator.h"

#include "core/debug.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"

namespace torvex::game {

// ---------------------------------------------------------------- which rewards are alike

bool RewardItemDataIdEquality::Equals(const Shared<RewardItemData>& a,
                                      const Shared<RewardItemData>& b) const {
    // The qualified call skips virtual dispatch; a plain Equals would call this override again
    // without end. It goes first because it also rejects null items, before their fields are read.
    return RewardItemDataTypeEquality::Equals(a, b) && a->m_id == b->m_id && a->m_stringId == b->m_stringId;
}
bool RewardItemDataManufacturerEquality::Equals(const Shared<RewardItemData>& a,
                                                const Shared<RewardItemData>& b) const {
    // The ids play no part here, so two rewards of one type and manufacturer are alike even when
    // m_id differs.
    return RewardItemDataTypeEquality::Equals(a, b) && a->m_manufacturer == b->m_manufacturer;
}
bool RewardItemDataCategoryEquality::Equals(const Shared<RewardItemData>& a,
                                            const Shared<RewardItemData>& b) const {
    return RewardItemDataTypeEquality::Equals(a, b) && a->m_category == b->m_category;
}
bool RewardItemDataEqualityComparators::Equals(const Shared<RewardItemData>& a,
                                               const Shared<RewardItemData>& b) const {
    // A null comparator counts as agreement. With an empty list all_of is true, so two existing
    // items are then alike whatever their types.
    return a && b && std::ranges::all_of(m_comparators, [&](const RewardComparator& comparator) {
               return !comparator || comparator->Equals(a, b);
           });
}

// A null default is replaced by type equality here, which lets Equals call m_defaultComparator
// without a check.
RewardAggregatorSettings::RewardAggregatorSettings(bool useRandomResources,
                                                   RewardComparator defaultComparator)
    : UseRandomResources(useRandomResources),
      m_defaultComparator(defaultComparator ? std::move(defaultComparator)
                                            : std::make_shared<RewardItemDataTypeEquality>()) {}

RewardAggregatorSettings& RewardAggregatorSettings::RegisterEqualityComparator(RewardType type,
                                                                               RewardComparator comparator) {
    // Registering a type again replaces its comparator. Equals calls the stored pointer directly,
    // so it has to be non-null.
    m_comparators[type] = std::move(comparator);
    return *this;
}

RewardAggregatorSettings& RewardAggregatorSettings::RegisterEqualityComparator(
    const RewardComparator& comparator, std::initializer_list<RewardType> types) {
    for (const RewardType type : types) m_comparators[type] = comparator;
    return *this;
}

RewardAggregatorSettings& RewardAggregatorSettings::IgnoreRewardForAggregation(RewardType type) {
    m_ignoreAggregationTypes.insert(type);
    return *this;
}

bool RewardAggregatorSettings::Equals(const Shared<RewardItemData>& a,
                                      const Shared<RewardItemData>& b) const {
    if (!a || !b) return false;
    // Either item being of an ignored type is enough, and this comes before the lookup, so
    // ignoring a type beats a comparator registered for it.
    if (m_ignoreAggregationTypes.contains(a->m_type) || m_ignoreAggregationTypes.contains(b->m_type))
        return false;
    // Only the type of a is looked up. That makes no difference while the comparators refuse mixed
    // types, but one that accepted them would make the answer depend on the order of the
    // arguments.
    const auto comparator = m_comparators.find(a->m_type);
    return (comparator == m_comparators.end() ? m_defaultComparator : comparator->second)->Equals(a, b);
}

const RewardAggregatorSettings& RewardAggregator::DefaultAggregatorSettings() {
    // Built once, on the first call, and shared by reference from then on.
    static const RewardAggregatorSettings settings = [] {
        using enum RewardType;
        RewardAggregatorSettings made(false);
        // Two augments with the same ids become one row, while a different m_stringId keeps them
        // as two. Types not named in this function fall back to type equality.
        made.RegisterEqualityComparator(std::make_shared<RewardItemDataIdEquality>(),
                                        {Augment, Customisation, Resource});
        made.RegisterEqualityComparator(FusionCredits,
                                        std::make_shared<RewardItemDataManufacturerEquality>());
        // The chained call yields a reference, so made is copied out here. The const member of the
        // settings rules out assignment, not copying.
        return made.IgnoreRewardForAggregation(Car);
    }();
    return settings;
}

// ---------------------------------------------------------------- the list

void RewardAggregator::AddToAggregateList(const Shared<RewardItemData>& item, const Items& rewards,
                                          const Settings& settings) {
    // An empty list passes; only a missing one is an error. When both arguments are missing, the
    // message names rewardItemData.
    if (!item || !rewards.Exists())
        return Debug::LogError("RewardAggregator:AddToAggregateList - argument `{0}` is null",
                               item ? "rewards" : "rewardItemData");
    for (const Shared<RewardItemData>& listed : rewards)
        if (settings.Equals(listed, item)) {
            // Only m_value0 is summed; the other fields stay those of the item listed first. With
            // 50 listed, an alike item of 30 leaves one row of 80. The sum is written into the
            // shared object, so other holders of it see the change too.
            listed->m_value0 += item->m_value0;
            return;
        }
    // The pointer itself goes into the list, not a copy, so a later match raises m_value0 of this
    // very item.
    rewards.Add(item);
}

void RewardAggregator::AddToAggregateList(const Shared<LiveEventRaceReward>& reward, const Items& rewards,
                                          const Settings& settings) {
    // Skipped without an error, unlike a null item above, so callers can pass on a reward without
    // checking it.
    if (!reward) return;
    // One reward can give two rows: the reward itself, then the resource from its crate. Either
    // may be null, and is filtered out here because the other overload would log it as an error.
    for (const Shared<RewardItemData>& item :
         {RewardItemData::GetDetailedDataFromLiveReward(*reward, settings.UseRandomResources),
          RewardItemData::GetGuaranteedResourceFromLiveEventRaceRewardLootCrate(*reward,
                                                                                settings.UseRandomResources)})
        if (item) AddToAggregateList(item, rewards, settings);
}

namespace {

// As that kind of event; none, with an error, when something is missing or wrong.
template <class Event>
Shared<Event> Checked(const char* aggregator, const char* expected, const Shared<EventBase>& event,
                      const RewardItemData::Items& list) {
    // Tested before the cast, since the error for a wrong kind of event reads event->id. A null
    // result means that the error is already logged, so callers just return.
    if (!event || !list.Exists()) {
        Debug::LogError("{0}:AreArgumentsValid - argument `{1}` is null", aggregator,
                        event ? "aggregatedList" : "eventBase");
        return nullptr;
    }
    const Shared<Event> found = event.As<Event>();
    if (!found)
        Debug::LogError("{0}:Aggregate - argument 'eventBase' is not a {1}.\n EventId: {2}", aggregator,
                        expected, event->id);
    return found;
}

void LogMissing(const char* aggregator, const char* what, const Guid& eventId) {
    Debug::LogError("{0}:Aggregate - {1} is null.\n EventId: {2}", aggregator, what, eventId);
}

}  // namespace

void PVELadderRewardAggregator::Aggregate(const Shared<EventBase>& event, const Items& aggregatedList,
                                          const Settings& settings) const {
    constexpr const char* kName = "PVELadderRewardAggregator";
    const auto ladder = Checked<LadderEvent>(kName, "LadderEvent", event, aggregatedList);
    if (!ladder) return;
    // Missing rewards are an error, whereas an existing empty list simply adds nothing.
    if (!ladder->rewards.Exists()) return LogMissing(kName, "LadderEvent.rewards", ladder->id);
    for (const auto& reward : ladder->rewards) AddToAggregateList(reward, aggregatedList, settings);
}

// ---------------------------------------------------------------- ghost events

void PVGEventRewardAggregator::Aggregate(const Shared<EventBase>& event, const Items& aggregatedList,
                                         const Settings& settings) const {
    constexpr const char* kName = "PVGEventRewardAggregator";
    const auto pvg = Checked<PvGEvent>(kName, "PvGEvent", event, aggregatedList);
    if (!pvg) return;
    // Here an empty list is an error as well, because group 0 has to exist as the fallback below.
    if (pvg->rewardTrophyGroups.IsEmpty()) return LogMissing(kName, "PVGEvent.rewardTrophyGroups", pvg->id);

    const int32_t band =
        Game::PVGEventManager()->CalculateTrophyBandIndex(Game::UserProfileManager()->Trophies());
    // A band past the last group falls back to the first: with three groups, band 2 reads group 2
    // and band 3 reads group 0.
    const auto& group = pvg->rewardTrophyGroups[band < pvg->rewardTrophyGroups.Count() ? band : 0];
    if (!group) return;
    // Relies on the tiers being ordered best first. The default tier counts only when the group
    // has no others.
    const Shared<LiveEventRewardTier> best =
        group->tiers.IsEmpty() ? group->defaultTier : group->tiers.First();
    if (!best) return;
    for (const auto& reward : best->rewards) AddToAggregateList(reward, aggregatedList, settings);
}

void PVGEventRewardAggregator::AggregateAllBands(const Shared<EventBase>& event, const Items& aggregatedList,
                                                 const Settings& settings) const {
    constexpr const char* kName = "PVGEventRewardAggregator";
    const auto pvg = Checked<PvGEvent>(kName, "PvGEvent", event, aggregatedList);
    if (!pvg) return;
    if (!pvg->rewardTrophyGroups.Exists()) return LogMissing(kName, "PVGEvent.rewardTrophyGroups", pvg->id);
    const auto addTier = [&](const Shared<LiveEventRewardTier>& tier) {
        if (!tier) return;
        for (const auto& reward : tier->rewards) AddToAggregateList(reward, aggregatedList, settings);
    };
    // Every tier of every group is added, the default one too, so the sums cover all outcomes and
    // not what one player can win. Alike credits of 100 in three tiers show as 300.
    for (const auto& group : pvg->rewardTrophyGroups) {
        if (!group) continue;
        std::ranges::for_each(group->tiers, addTier);
        addTier(group->defaultTier);
    }
}

// ---------------------------------------------------------------- milestones

void MilestoneEventRewardAggregator::Aggregate(const Shared<EventBase>& event, const Items& aggregatedList,
                                               const Settings& settings) const {
    constexpr const char* kName = "MilestoneEventRewardAggregator";
    const auto milestone = Checked<MilestoneEvent>(kName, "MilestoneEvent", event, aggregatedList);
    if (!milestone) return;
    if (!milestone->stages.Exists()) return LogMissing(kName, "MilestoneEvent.stages", milestone->id);
    for (const Shared<MilestoneStage>& stage : milestone->stages) {
        // Called before the null check because it does its own; the check below is for
        // stage->levels.
        AddStageRewards(stage, aggregatedList, settings);
        if (!stage) continue;
        for (const Shared<MilestoneLevel>& level : stage->levels)
            AddToAggregateList(MilestoneLevel::ToLiveEventRaceReward(level), aggregatedList, settings);
    }
}

void MilestoneEventRewardAggregator::AggregatePlayerMilestoneRewards(
    const Shared<MilestoneEventPlayerData>& playerData, const Shared<MilestoneEvent>& event,
    const Items& aggregatedList, const Settings& settings) const {
    constexpr const char* kName = "MilestoneEventRewardAggregator";
    if (!playerData)
        return Debug::LogError("{0}:AggregatePlayerMilestoneRewards - argument 'playerData' is null", kName);
    const auto milestone = Checked<MilestoneEvent>(kName, "MilestoneEvent", event, aggregatedList);
    if (!milestone) return;
    // currentStage is used as the number of completed stages. A value of 2 takes indexes 0 and 1,
    // and one beyond the end, such as 7 of 5, is cut to 5 so that the loop stays inside the list.
    const int32_t completed = std::min(playerData->currentStage, milestone->stages.Count());
    // No completed stage is an ordinary state, so it goes to the plain log and not to the errors.
    if (completed < 1)
        return Debug::Log(
            "{0}:AggregatePlayerMilestoneRewards - player has not yet completed any stages for Milestone "
            "Event Id: {1}",
            kName, milestone->id);
    // Only the stages' own rewards are counted here; Aggregate adds those of the levels as well.
    for (int32_t i = 0; i < completed; ++i) AddStageRewards(milestone->stages[i], aggregatedList, settings);
}

void MilestoneEventRewardAggregator::AddStageRewards(const Shared<MilestoneStage>& stage,
                                                     const Items& aggregatedList,
                                                     const Settings& settings) const {
    if (!stage) return;
    // A null reward, or one that converts to nothing, is dropped before AddToAggregateList could
    // log it. Crate resources are not added on this path, which uses only the detailed conversion.
    for (const Shared<LiveEventReward>& reward : stage->rewards)
        if (const auto item =
                reward ? RewardItemData::GetDetailedDataFromLiveReward(*reward, settings.UseRandomResources)
                       : nullptr)
            AddToAggregateList(item, aggregatedList, settings);
}

}  // namespace torvex::game
