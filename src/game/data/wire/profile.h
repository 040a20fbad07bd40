// The player's profile and what all answers of the game carry. Member names are the keys.
#pragma once

#include "platform/data/responses.h"

namespace torvex::game {

// Bits of the profile's flags; the backend sets them.
enum class TorvexRacingUserAppProfileFlags : int32_t {
    None = 0,
    Banned = 1,
    FinishedFTUE = 2,
    Bot = 4,
    VIP1 = 8,
    VIP2 = 16,
    VIP3 = 32,
    FacebookLikeClaimed = 64,
    VIP4 = 128,
    Spender = 256,
    Cheater = 512,
    LimitDataUse = 1024,
    Staff = 2048,
    Influencer = 4096,
    HideSocialName = 1 << 20,
    UpgradedFuel = 1 << 30,
};

struct TorvexRacingUserAppProfile : UserAppProfile {
    REGISTERED(TorvexRacingUserAppProfile)
public:
    int32_t hardCurrency1 = 0;  // gold
    int32_t hardCurrency2 = 0;  // cash
    int32_t hardCurrency3 = 0;  // resource keys
    int32_t softCurrency1 = 0;  // fusion keys
    int32_t xp = 0, level = 0;
    int32_t bronzeKeys = 0, silverKeys = 0, goldKeys = 0;
    int32_t trophies = 0;
    int32_t customisationCredits = 0;

    int32_t gold() const { return hardCurrency1; }
    int32_t cash() const { return hardCurrency2; }
    int32_t resourceKeys() const { return hardCurrency3; }
    int32_t fusionKeys() const { return softCurrency1; }
    bool hasFlagSet(int32_t mask) const { return (mask & ~flags) == 0; }
};

// Which tables the backend works with, so that the game can fetch newer ones.
struct DatabaseContentVersion : Record {
    REGISTERED(DatabaseContentVersion)
public:
    std::optional<std::string> versionNumber{""}, globalHash{""}, lootCratesHash{""}, carHash{""};
    bool killDynamicAssets = false;  // drop all downloaded tables
};

struct GoalProgress : Record {
    REGISTERED(GoalProgress)
public:
    int32_t goalIndex = 0, type = 0;
    float progression = 0;
    bool isComplete = false;
};

// What a request changed in the season pass.
struct BattlePassData : Record {
    REGISTERED(BattlePassData)
public:
    int32_t battlePassLevelUps = 0;
    List<Shared<GoalProgress>> battlePassDailyGoalProgress, battlePassWeeklyGoalProgress;
    bool needToRefresh = false;  // the rest doesn't count: fetch the whole pass
    int32_t upgradeToNextLevelCost = 0;
};

template <class P>
struct BattlePassBaseResponse : Vantor::ServerResponses::BaseResponse<P> {
    REGISTERED_TEMPLATE(BattlePassBaseResponse, Vantor::ServerResponses::BaseResponse<P>,
                        KEYS("battlePassData", battlePassData))
    Shared<BattlePassData> battlePassData;
};

// Base of the game's own answers.
struct BaseResponse : BattlePassBaseResponse<TorvexRacingUserAppProfile> {
    REGISTERED(BaseResponse)
public:
    Shared<DatabaseContentVersion> currentContentVersion;
};

}  // namespace torvex::game
