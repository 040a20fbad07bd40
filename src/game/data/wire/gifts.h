// The daily gift and the shop of resources. Member names are the keys.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

struct DailyRewardPrize : Record {
    REGISTERED(DailyRewardPrize)
public:
    RewardType type = RewardType::Cash;
    std::optional<std::string> id;  // an id, a maker's name or a customisation's key, by the type
    int32_t value = 0;
    bool isBigPrize = false;

    Guid prizeGUID() const;  // not valid for prizes that are named otherwise
    Manufacturer prizeManufacturer() const;

private:
    mutable std::optional<Manufacturer> m_manufacturer;
};

struct DailyReward : Record {
    REGISTERED(DailyReward)
public:
    Guid userId;
    std::optional<DateTime> dateNextGiftAvailable;
    std::optional<DateTime> dateNextConsecutiveGiftAvailable;  // this one counts
    int32_t totalGiftsClaimed = 0;                             // his place in the calendar
    int32_t consecutiveGiftsClaimed = 0, maxConsecutiveGiftsClaimed = 0;
    Shared<DailyRewardPrize> nextConsecutiveGift;
    Shared<DailyRewardPrize> nextGift;
};

// The calendar of gifts.
struct DailyRewardConfig : Record {
    REGISTERED(DailyRewardConfig)
public:
    int32_t waitTime = 0;
    List<Shared<DailyRewardPrize>> consecutiveDays;
    int32_t maxConsecutiveDays = 0;
    int32_t configStartDay = 0;  // so many gifts were claimed when it began

    Shared<DailyRewardPrize> GetCurrentPrize(int32_t totalGiftsClaimed) const;  // none behind its end

    // The prize that the screens feature: the next big one of the running week, else the next gift.
    struct PrizeFocus {
        Shared<DailyRewardPrize> prize;  // none behind the end of the calendar
        int32_t numDaysAway = -1;
        bool isNextPrize() const { return numDaysAway == 0; }
    };
    PrizeFocus GetNextPrizeFocus(int32_t totalRewardsClaimed) const;
};

struct ResourceShopData : Record {
    REGISTERED(ResourceShopData)
public:
    Guid resourceId;
    std::optional<std::string> currencyType;  // "Cash" or "Gold"
    int32_t price = 0;
    int32_t amountPurchased = 0, amountAvailable = 0;
    DateTime dateNextAvailable;  // when something else is on sale
};

}  // namespace torvex::game
