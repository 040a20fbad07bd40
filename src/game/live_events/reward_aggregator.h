// One list of all that an event can pay, with like rewards added up. The settings say which are alike.
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "game/data/events/live_event.h"
#include "game/data/reward_item_data.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

// ---------------------------------------------------------------- which rewards are alike

struct IRewardItemDataEqualityComparator {
    virtual ~IRewardItemDataEqualityComparator() = default;
    // One comparator can serve several reward types and is held as a pointer to const, so the
    // answer should depend on the two items alone. The implementations below all answer false when
    // either item is null.
    virtual bool Equals(const Shared<RewardItemData>& a, const Shared<RewardItemData>& b) const = 0;
};
using RewardComparator = std::shared_ptr<const IRewardItemDataEqualityComparator>;

// The root of the narrower comparators, which call it first and then compare one thing more. Two
// nulls are not alike.
struct RewardItemDataTypeEquality : IRewardItemDataEqualityComparator {
    bool Equals(const Shared<RewardItemData>& a, const Shared<RewardItemData>& b) const override {
        return a && b && a->m_type == b->m_type;
    }
};
// Both m_id and m_stringId have to match; a difference in one keeps the rewards apart.
struct RewardItemDataIdEquality : RewardItemDataTypeEquality {
    bool Equals(const Shared<RewardItemData>& a, const Shared<RewardItemData>& b) const override;
};
struct RewardItemDataManufacturerEquality : RewardItemDataTypeEquality {
    bool Equals(const Shared<RewardItemData>& a, const Shared<RewardItemData>& b) const override;
};
// Coarser than the ids: two items of one type and category are alike although their ids differ.
struct RewardItemDataCategoryEquality : RewardItemDataTypeEquality {
    bool Equals(const Shared<RewardItemData>& a, const Shared<RewardItemData>& b) const override;
};
// Alike for all of them.
class RewardItemDataEqualityComparators : public IRewardItemDataEqualityComparator {
public:
    explicit RewardItemDataEqualityComparators(std::vector<RewardComparator> comparators)
        : m_comparators(std::move(comparators)) {}
    bool Equals(const Shared<RewardItemData>& a, const Shared<RewardItemData>& b) const override;

private:
    // Asked in order until one refuses. An entry may itself be such a group.
    std::vector<RewardComparator> m_comparators;
};

// Filled by chained calls and then passed around as const. The order of precedence is fixed:
// ignored types first, then the comparator registered for the type, then the default one.
class RewardAggregatorSettings {
public:
    // Without a comparator, rewards of one type are alike.
    explicit RewardAggregatorSettings(bool useRandomResources, RewardComparator defaultComparator = nullptr);

    RewardAggregatorSettings& RegisterEqualityComparator(RewardType type, RewardComparator comparator);
    RewardAggregatorSettings& RegisterEqualityComparator(const RewardComparator& comparator,
                                                         std::initializer_list<RewardType> types);
    // Takes precedence over a comparator for the same type, whichever of the two was set first.
    RewardAggregatorSettings& IgnoreRewardForAggregation(RewardType type);  // each stays on its own

    // Not a true equality: an item of an ignored type is not even alike to itself, which is how
    // each such item gets its own row.
    bool Equals(const Shared<RewardItemData>& a, const Shared<RewardItemData>& b) const;

    // Handed to the conversions that make list items out of rewards, so it acts before anything is
    // compared. It is fixed at construction, and being const it keeps settings from being assigned
    // to one another, though they can be copied.
    const bool UseRandomResources;  // shows a resource as any of its category

private:
    // Holds only the exceptions; a type without an entry uses m_defaultComparator.
    std::unordered_map<RewardType, RewardComparator> m_comparators;
    std::unordered_set<RewardType> m_ignoreAggregationTypes;
    // Never null once constructed.
    RewardComparator m_defaultComparator;
};

// ---------------------------------------------------------------- the list

struct IEventRewardAggregator {
    virtual ~IEventRewardAggregator() = default;
    // What the list holds already takes part.
    virtual void Aggregate(const Shared<EventBase>& event, const RewardItemData::Items& aggregatedList,
                           const RewardAggregatorSettings& settings) const = 0;
};

// Holds the merging that the event kinds share, and leaves Aggregate abstract. The helpers are
// static: all state lives in the caller's list and the settings, so one aggregator can be used for
// many events.
class RewardAggregator : public IEventRewardAggregator {
public:
    static const RewardAggregatorSettings& DefaultAggregatorSettings();

protected:
    using Items = RewardItemData::Items;
    using Settings = RewardAggregatorSettings;

    // Either raises m_value0 of a listed item or appends this one, so item may be changed by later
    // calls.
    static void AddToAggregateList(const Shared<RewardItemData>& item, const Items& rewards,
                                   const Settings& settings);
    // With the resource that its crate is certain to hold.
    static void AddToAggregateList(const Shared<LiveEventRaceReward>& reward, const Items& rewards,
                                   const Settings& settings);
};

// Accepts ladder events alone; any other kind is logged and adds nothing.
class PVELadderRewardAggregator : public RewardAggregator {
public:
    void Aggregate(const Shared<EventBase>& event, const Items& aggregatedList,
                   const Settings& settings) const override;
};

class PVGEventRewardAggregator : public RewardAggregator {
public:
    // What the player's trophy band can win, at best.
    void Aggregate(const Shared<EventBase>& event, const Items& aggregatedList,
                   const Settings& settings) const override;
    // Not part of the interface, so it needs the concrete type. It ignores the player's trophies
    // and accepts an event whose list of groups is empty.
    void AggregateAllBands(const Shared<EventBase>& event, const Items& aggregatedList,
                           const Settings& settings) const;
};

class MilestoneEventRewardAggregator : public RewardAggregator {
public:
    // Covers all stages and their levels, however far the player has come.
    void Aggregate(const Shared<EventBase>& event, const Items& aggregatedList,
                   const Settings& settings) const override;
    // Of the stages that the player has completed.
    void AggregatePlayerMilestoneRewards(const Shared<MilestoneEventPlayerData>& playerData,
                                         const Shared<MilestoneEvent>& event, const Items& aggregatedList,
                                         const Settings& settings) const;
    // A null stage adds nothing, so callers need not check.
    void AddStageRewards(const Shared<MilestoneStage>& stage, const Items& aggregatedList,
                         const Settings& settings) const;
};

}  // namespace torvex::game
