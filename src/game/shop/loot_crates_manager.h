// The five crates that the shop opens for keys, and the way of a crate's prizes into the game.
#pragma once

#include "game/base/request.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/reward_item_data.h"

namespace torvex::game {

struct LootCratePrizes;

class LootCratesManager : public Component {
    REGISTERED(LootCratesManager)
public:
    static Currency::Type KeyOf(LootType type);  // None for a crate that no key opens
    static int32_t KeysOwned(LootType type);

    std::vector<Shared<LootCrateData>> ShopCrates() const;  // without those that the table lacks
    bool CouldPurchaseVisibleLootCrate() const;
    // The help desk's article about such crates; empty when it has none.
    std::string GetLootCrateHelpshiftQuestion(LootType type) const;

    // The prizes come with LootCrates_ReceivedLootCratePrizes, as [Prizes, Refunds].
    void BuyLootCrate(const Guid& crateId, const std::string& currencyType);
    // False for an unknown or empty crate, of which nobody hears.
    static bool ReceiveLootCrate(const Shared<LootCratePrizes>& opened, const Shared<Refunds>& refunds,
                                 bool isFromAdvert);
    // The cards to show. Cars among them are queued for their delivery.
    static RewardItemData::Items PrepareReveal(const Shared<Prizes>& prizes, const Shared<Refunds>& refunds);

private:
    Guid m_bronzeCrateGUID, m_silverCrateGUID, m_goldCrateGUID, m_resourceCrateGUID, m_fusionCrateGUID;
    OrderedMap<LootType, std::string> m_helpshiftLootArray;
    RequestHandle m_purchase;
};

}  // namespace torvex::game
