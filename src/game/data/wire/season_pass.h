// The season pass: its goals, levels and rewards, and how far the player is. Member names are the keys.
#pragma once

#include "game/data/wire/profile.h"

namespace torvex::game {

struct Restriction : Record {
    REGISTERED(Restriction)
public:
    int32_t type = 0;
    std::optional<std::string> value;
};

struct Goal : Record {
    REGISTERED(Goal)
public:
    int32_t goalIndex = 0, type = 0;
    int32_t targetAmount = 0, pointsWorth = 0;
    std::optional<std::string> goalString;  // for the player
    List<Shared<Restriction>> restrictions;
    int32_t minTier = 0;
};

struct Reward : Record {
    REGISTERED(Reward)
public:
    int32_t rewardType = 0;  // a RewardType
    std::optional<std::string> rewardId;
    int32_t rewardAmount = 0;
    bool isBigPrize = false;
};

struct PassLevel : Record {
    REGISTERED(PassLevel)
public:
    List<Shared<Reward>> amateurRewards, proRewards;  // for all, and for who bought the pass
    int32_t points = 0;                               // from the season's start
    int32_t costToSkip = 0;
};

struct BattlePassDTO : Record {
    REGISTERED(BattlePassDTO)
public:
    Guid id;
    int32_t version = 0;  // the season's number
    DateTime startDate, endDate;
    std::optional<std::string> name;
    int32_t numberOfDailyGoals = 0;
    List<Shared<Goal>> dailyGoals;
    int32_t numberOfWeeklyGoals = 0;
    List<Shared<Goal>> weeklyGoals;
    List<Shared<PassLevel>> levels;
    int32_t levelsUnlockedWithVeteranPass = 0, maxLevelVeteranPassCanBeClaimed = 0;
    std::optional<std::string> swapGoalCostCurrencyType;  // "hardCurrency1" for gold
    int32_t swapGoalCostAmount = 0;
    std::optional<std::string> swapWeeklyGoalCostCurrencyType;
    int32_t swapWeeklyGoalCostAmount = 0;
};

struct TXBattlePass : BattlePassDTO {
    REGISTERED(TXBattlePass)
public:
    NESTED_ENUM(BattlePassIconImageType, int32_t, Null, Car, Boss, Cash, Gold, BronzeKeys, SilverKeys,
                GoldKeys, XP, Manufacturer, Tier, ResourceKeys, FusionKeys, CustomisationCredits,
                EventBackground, EventMiddleground, OfferBackground, OfferForeground, Resources, LootCrate,
                CarClass)
    BattlePassIconImageType iconImageType = BattlePassIconImageType::Null;
    std::optional<std::string> iconImage;
    List<std::string> weeklyBackgrounds;
};

struct BattlePassPlayerData : Record {
    REGISTERED(BattlePassPlayerData)
public:
    std::optional<std::string> vantorId, passId;
    int32_t currentPoints = 0, day = 0;
    bool isPro = false, isVeteran = false;
    List<int32_t> prizeLevelsClaimed;
    List<Shared<GoalProgress>> dailyGoalProgress, weeklyGoalProgress;
    int32_t upgradeToNextLevelCost = 0;  // 0: by the missing points
};

// A season that is over. What the player has reached in it can still be collected.
struct EndedBattlePass : Record {
    REGISTERED(EndedBattlePass)
public:
    Guid id;
    int32_t level = 0;
    List<int32_t> prizesLeft;  // by their numbers, see SeasonPassPrizes
};

}  // namespace torvex::game
