// The player's account: name, money, fuel, tiers and the daily gift.
#pragma once

#include "game/data/api/endpoint.h"

namespace torvex::game {

// The wanted state is sent as a value, although the endpoint is called a toggle.
struct ToggleSocialNameRequest {
    REGISTERED_VALUE(ToggleSocialNameRequest)
    bool hide = false;
};

// Shared by RefillFuel and TopUpFuel; only the endpoint tells the two apart.
struct FuelRequest {
    REGISTERED_VALUE(FuelRequest)
    bool haveGoalsProgressed = false;
};

struct DailyGiftRequest {
    // getDailyGiftConfig decides whether the response brings dailyGiftConfig. Left at false,
    // callers must expect that pointer to be empty.
    REGISTERED_VALUE(DailyGiftRequest)
    bool getDailyGiftConfig = false;
    bool haveGoalsProgressed = false;
};

struct ChangeValueRequest {
    REGISTERED_VALUE(ChangeValueRequest)
    std::string stat;  // a key of the profile, such as "hardCurrency1" or "xp"
    // A change, not a new total, and signed, so it can also be negative.
    int32_t delta = 0;
};

struct AdjustFusionCreditsRequest {
    REGISTERED_VALUE(AdjustFusionCreditsRequest)
    Manufacturer manufacturerId = Manufacturer::None;
    int32_t delta = 0;
};

// Holds an amount of fuel, not a delta as in the two requests above.
struct SetFuelRequest {
    REGISTERED_VALUE(SetFuelRequest)
    int32_t fuel = 0;
};

// A tier number means something only together with its class, so both must be set; the class
// starts as None.
struct UnlockTierRequest {
    REGISTERED_VALUE(UnlockTierRequest)
    CarClass carClass = CarClass::None;
    int32_t tier = 0;
};

// Class, tier and event type together say which counters are meant. The deltas start at 0, so a
// caller who only adds an attempt sets racesAttemptedDelta to 1 and leaves the other.
struct SetTierCountersRequest {
    REGISTERED_VALUE(SetTierCountersRequest)
    CarClass carClass = CarClass::None;
    int32_t tier = 0;
    RaceEventType raceEventType = RaceEventType::None;
    int32_t racesWonDelta = 0, racesAttemptedDelta = 0;
};

struct SetTierDatesRequest {
    REGISTERED_VALUE(SetTierDatesRequest)
    CarClass carClass = CarClass::None;
    int32_t tier = 0;
    RaceEventType raceEventType = RaceEventType::None;
    // Each date can be left out by itself, which a plain DateTime couldn't express.
    std::optional<DateTime> lastWon, lastAttempt;
};

struct SetTierFlagsRequest {
    REGISTERED_VALUE(SetTierFlagsRequest)
    CarClass carClass = CarClass::None;
    int32_t tier = 0;
    // Plain booleans can't say "not mentioned": a flag that the caller doesn't set is false, so
    // set each one that should be true.
    bool wonSuperBoostBossEvent = false, attemptedSuperBoostBossEvent = false, purchasedSuperBoost = false;
};

// The new setting is in the flags of the envelope's profile.
struct SocialNameUpdatedResponse : BaseResponse {
    REGISTERED(SocialNameUpdatedResponse)
};

// Has the same content as the top-up's response, but a type of its own, as each endpoint names the
// type that it returns.
struct RefillFuelResponse : BaseResponse {
    REGISTERED(RefillFuelResponse)
public:
    Shared<Fuel> fuel;
};

struct TopupFuelResponse : BaseResponse {
    REGISTERED(TopupFuelResponse)
public:
    Shared<Fuel> fuel;
};

// Also the response of DebugIncreaseFuelTank, which sends no amount.
struct SetFuelResponse : BaseResponse {
    REGISTERED(SetFuelResponse)
public:
    Shared<Fuel> fuel;
};

struct DailyGiftResponse : BaseResponse {
    REGISTERED(DailyGiftResponse)
public:
    Shared<DailyReward> dailyGift;
    Shared<Prizes> prizes;
    Shared<Refunds> refunds;
    Shared<DailyRewardConfig> dailyGiftConfig;  // only when asked for
};

// Carries the state of the gift alone, without prizes or refunds, since unlocking isn't claiming.
struct DailyGiftStateResponse : BaseResponse {
    REGISTERED(DailyGiftStateResponse)
public:
    Shared<DailyReward> dailyGift;
};

struct AdjustFusionCreditsResponse : BaseResponse {
    REGISTERED(AdjustFusionCreditsResponse)
public:
    Shared<ManufacturerFusionCredits> fusionCredits;
};

// One type for all four debug calls on tiers, so their results can be handled in one place.
struct UpdateTierResponse : BaseResponse {
    REGISTERED(UpdateTierResponse)
public:
    Shared<UserTier> userTier;
};

namespace Api {

// The template arguments tie a request to its response at compile time. The constants are inline,
// so that many sources can include them without defining them twice.
inline const Endpoint<ToggleSocialNameRequest, SocialNameUpdatedResponse> ToggleSocialName{
    Method::Post, "api/game/socialname/toggle"};
inline const Endpoint<FuelRequest, RefillFuelResponse> RefillFuel{Method::Post, "api/game/refillfuel"};
inline const Endpoint<FuelRequest, TopupFuelResponse> TopUpFuel{Method::Post, "api/game/topupfuel"};
inline const Endpoint<DailyGiftRequest, DailyGiftResponse> ClaimDailyGift{Method::Post, "api/game/dailygift"};

// Returns a bare BaseResponse, with no field for the changed value. From here on the paths begin
// with "debug/api/" instead of "api/game/".
inline const Endpoint<ChangeValueRequest, BaseResponse> DebugChangeValue{Method::Post,
                                                                         "debug/api/user/forceupgrade"};
inline const Endpoint<AdjustFusionCreditsRequest, AdjustFusionCreditsResponse> DebugAdjustFusionCredits{
    Method::Post, "debug/api/garage/adjustfusioncredits"};
inline const Endpoint<SetFuelRequest, SetFuelResponse> DebugSetFuel{Method::Post,
                                                                    "debug/api/progress/fuel/set"};
inline const Endpoint<NoRequest, SetFuelResponse> DebugIncreaseFuelTank{Method::Post,
                                                                        "debug/api/game/fuel/increase"};
inline const Endpoint<NoRequest, DailyGiftStateResponse> DebugUnlockDailyGift{
    Method::Post, "debug/api/user/unlockdailygift"};
inline const Endpoint<UnlockTierRequest, UpdateTierResponse> DebugUnlockTier{
    Method::Post, "debug/api/game/usertier/unlock"};
inline const Endpoint<SetTierCountersRequest, UpdateTierResponse> DebugSetTierCounters{
    Method::Post, "debug/api/progress/usertier/setcounters"};
inline const Endpoint<SetTierDatesRequest, UpdateTierResponse> DebugSetTierDates{
    Method::Post, "debug/api/progress/usertier/setdates"};
inline const Endpoint<SetTierFlagsRequest, UpdateTierResponse> DebugSetTierFlags{
    Method::Post, "debug/api/progress/usertier/setflags"};

}  // namespace Api
}  // namespace torvex::game
