// What a race is shown to pay before it is driven.
#pragma once

#include "game/data/races/car_ladder.h"
#include "game/data/reward_item_data.h"
#include "game/player/race_event_payload.h"

namespace torvex::game {

// Which additional rewards may take the place of the money on a prize card.
ENUM(ShowBonusOption, int32_t, None, OnlyCar, OnlyCustomisation, OnlyGoldOrKeysOrCar, All)

// The first additional reward if the option takes it; else certain resources, gold, cash or club points; else none.
Shared<RewardItemData> GetRewardItemData(const Shared<RaceEventReward>& reward, ShowBonusOption option);

// One race of a series.
struct RaceEventPrizeData {
    Shared<RaceEventReward> RaceEventReward;  // none when the table lacks it
    std::string RaceName;
    int32_t RaceNumber = 0;
    bool RaceSelected = false, RaceCompleted = false;
};

struct RacePrizeList {
    std::vector<RaceEventPrizeData> prizes;
    ShowBonusOption showBonusRewards = ShowBonusOption::None;
    int32_t snapTo = 0;  // the number of the race to scroll to; -1 for none
    bool hideLastReward = false;

    // The least and the most cash in it; the largest number and 0 without any.
    std::pair<int32_t, int32_t> GetCashPrizeRange() const;
};

// All races of a ladder, all bosses of a tier, or the one race. None while its tier is locked.
std::optional<RacePrizeList> PrizeListOf(const RaceEventPayload& payload);
// For the popups in which the player browses: all races of a ladder's or boss's tier, whether it is open or not, and
// all of one round of a boss ladder.
RacePrizeList PrizeListOfTier(const RaceEventPayload& payload);
RacePrizeList PrizeListOfRound(const CarLadderRound& round, CarClass carClass);

// The same race of an easy-money event as easy, medium and hard; the given payload is one of them. An event with easy
// races only has none for the other two.
std::array<Shared<RaceEventPayload>, 3> BuildRaceEventPayloadsForDifficulties(
    const Shared<RaceEventPayload>& payload);

}  // namespace torvex::game
