// What the response to a finished race brings, whatever its kind.
#pragma once

#include "core/events/event_payload.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/race_rewards.h"

namespace torvex::game {

// Only plain races open tiers, and only ladders have rungs.
struct EndRaceContent : RaceRewards {
    template <class Response>
    EndRaceContent(const Response& response) : RaceRewards(response) {
        if constexpr (requires { response.lootCratePrizes.begin(); })
            lootCratePrizes.assign(response.lootCratePrizes.begin(), response.lootCratePrizes.end());
        else
            lootCratePrizes = {response.lootCratePrizes};
        if constexpr (requires { response.unlockedTiers; }) {
            userTier = response.userTier;
            unlockedTiers = response.unlockedTiers;
        }
        if constexpr (requires { response.rungLootCratePrizes; })
            if (response.rungLootCratePrizes) rungLootCratePrizes = response.rungLootCratePrizes->prizes;
    }

    std::vector<Shared<LootCratePrizes>> lootCratePrizes;
    Shared<UserTier> userTier;
    List<Shared<UserTier>> unlockedTiers;
    Shared<Prizes> rungLootCratePrizes;
};

// What was won beside the breakdown: the payload of RaceEnd_ReceivedRacePrizes.
struct RacePrizes {
    List<Shared<Prizes>> prizes;  // of the race, then of each crate
    Shared<Refunds> refunds;
    List<Guid> lootCrateIds;
    int32_t cashForClubPoints = 0;
    static constexpr std::tuple kItems{&RacePrizes::prizes, &RacePrizes::refunds, &RacePrizes::lootCrateIds,
                                       &RacePrizes::cashForClubPoints};
};
// The payload of RaceEnd_ReceivedLevelUpPrizes.
struct RaceLevelUpPrizes {
    Shared<Prizes> prizes;
    Shared<Refunds> refunds;
    static constexpr std::tuple kItems{&RaceLevelUpPrizes::prizes, &RaceLevelUpPrizes::refunds};
};

}  // namespace torvex::game
