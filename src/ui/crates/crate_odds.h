// What a crate can give, roll by roll, with the chance of each prize.
#pragma once

#include "game/data/crates/loot_crate.h"
#include "game/data/reward_item_data.h"

namespace torvex::game {

struct LootCrateInfoData {
    enum class BracketTypeData : uint8_t {
        Opening,
        Middle,
        Closing
    };  // a roll's header, a prize, its last one

    int32_t Roll = 0, NumRolls = 0;  // from 1
    BracketTypeData BracketType = BracketTypeData::Middle;
    Shared<game::RewardItemData> RewardItemData;  // none in a header
    float RewardItemDropChance = 0;               // percent
    bool IsPityCar = false;                       // the car that an offer guarantees sooner or later
};

inline constexpr size_t kLootCrateInfoDataGroupLength = 5;
using LootCrateInfoDataGroup = std::array<std::optional<LootCrateInfoData>, kLootCrateInfoDataGroupLength>;

// The summary: one entry for a range of amounts, a rarity of parts or a maker's credits.
std::vector<LootCrateInfoData> ListOdds(const Shared<LootCrateData>& crate, const Guid& pityCar);
// Every prize by itself, in grid rows. Each roll starts a row with its header.
std::vector<LootCrateInfoDataGroup> ListContents(const Shared<LootCrateData>& crate, const Guid& pityCar,
                                                 bool expandAugmentsAndResources,
                                                 bool addSeparatorBetweenRolls);

std::string FormatChance(float percent);  // "12.5%", "10%"

}  // namespace torvex::game
