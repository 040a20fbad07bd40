// Draws what crates and races give, by the tables that the game shows the odds from.
#pragma once

#include "core/random.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/events/live_event.h"
#include "game/data/levels.h"
#include "game/data/races/race_event_reward.h"

namespace torvex::backend {

// Things to be given; the player's records come into being when he gets them.
struct Drawn {
    std::map<game::RewardType, int64_t> amounts;  // of money, experience and keys
    std::vector<Guid> cars, augments;
    std::map<Guid, int32_t> resources;
    std::vector<std::string> customisations;
    std::map<game::Manufacturer, int32_t> fusionCredits;

    void Add(const game::RaceEventReward::AdditionalRewardItem& item);
    void Add(const game::LevelData& level);         // all but its crate
    void Add(const game::LiveEventReward& reward);  // throws ContentError for an id that names nothing
    void Add(const Drawn& more);
};

Drawn RollCrate(const Shared<game::LootCrateData>& crate, Random& dice);

// Resources of a won race, and the crate that it may bring; none for most races.
Drawn DrawResources(const game::RaceEventReward::BonusRewards& bonus, Random& dice);
Shared<game::LootCrateData> DrawCrate(const game::RaceEventReward::BonusRewards& bonus, Random& dice);

}  // namespace torvex::backend
