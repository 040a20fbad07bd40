// One reward as cards, prize strips and popups show it, and the lists of them that the backend's records give.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

struct LiveEventRaceReward;
struct LiveEventReward;
struct Prizes;
struct Refunds;

struct RewardItemData : Record {
    using Items = List<Shared<RewardItemData>>;

    // Money, experience, keys, credits or club points.
    RewardItemData(RewardType type, int32_t value) : m_type(type), m_value0(value) {}
    RewardItemData(RewardType type, int32_t valueMin, int32_t valueMax)
        : m_type(type), m_value0(valueMin), m_value1(valueMax), m_isRange(true) {}
    // A resource, an augment, a car or an owned customisation.
    RewardItemData(RewardType type, const Guid& id, int32_t value = 1, int32_t refund = 0)
        : m_type(type), m_id(id), m_value0(value), m_refund(refund) {}
    RewardItemData(RewardType type, Manufacturer manufacturer, int32_t value)
        : m_type(type), m_manufacturer(manufacturer), m_value0(value) {}
    RewardItemData(RewardType type, std::string stringId, int32_t value)
        : m_type(type), m_stringId(std::move(stringId)), m_value0(value) {}
    // A resource or an augment that is known by its category.
    static Shared<RewardItemData> OfCategory(RewardType type, bool isRandomItem, int32_t category,
                                             int32_t value);

    // Amounts first, then fusion credits, customisations, resources, augments and cars; of the last three the best
    // comes last. A car's id is that of the owned car, so announce the prizes before showing them.
    static Items GetRewardsDataList(const Shared<Prizes>& prize, const Shared<Refunds>& refunds);
    static Items GetRewardsDataList(const List<Shared<Prizes>>& prizes, const Shared<Refunds>& refunds);

    // None for an unknown kind or an id that names nothing. A car's id is that of the model.
    static Shared<RewardItemData> GetDataFromLiveReward(const LiveEventReward& reward);
    // Resources and augments also get their category.
    static Shared<RewardItemData> GetDetailedDataFromLiveReward(const LiveEventReward& reward,
                                                                bool isRandomResource);
    // None unless the reward's crate is certain, and so is a resource's category in it.
    static Shared<RewardItemData> GetGuaranteedResourceFromLiveEventRaceRewardLootCrate(
        const LiveEventRaceReward& reward, bool isRandomResource);

    static bool HasCar(const Items& items);

    std::string ValueString() const;  // "12,500", or "1,000-2,000"
    void ResetValue() { m_value0 = m_value1 = 0; }

    RewardType m_type;
    Guid m_id;                                         // not valid for an amount
    std::string m_stringId;                            // a customisation's key
    Manufacturer m_manufacturer = Manufacturer::None;  // of fusion credits and augments
    bool m_isRandomItem = false;                       // stands for any item of its category
    int32_t m_category = 0;                            // from 1; 0 when unknown
    int32_t m_value0 = 0, m_value1 = 0;                // the amount, or the ends of a range
    bool m_isRange = false;
    int32_t m_refund = 0;  // units of a resource that were over the player's limit
};

}  // namespace torvex::game
