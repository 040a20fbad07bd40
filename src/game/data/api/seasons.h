// The season pass.
#pragma once

#include "game/data/api/endpoint.h"
#include "game/data/wire/season_pass.h"

namespace torvex::game {

// Pairs request and response structs with typed endpoint constants for the battle pass: claiming
// prizes, reading the pass, buying levels and swapping goals, followed by developer calls under
// debug/ paths. A caller fills a request struct, and the second template argument of its endpoint
// names the type of the answer. The two claim calls share one response, built on a template over
// the Vantor base; the other responses go back to PlainResponse, several by way of another
// response. The structs hold data and do no checking of their own.
struct BattlePassClaimPrizesRequest {
    REGISTERED_VALUE(BattlePassClaimPrizesRequest)
    Guid battlePassId;
    // One request can claim several levels. BattlePassClaimAllPrizesRequest has no such list and
    // leaves the choice of levels to the receiver.
    std::vector<int32_t> levelsToClaim;
    bool haveGoalsProgressed = false;
};

struct BattlePassClaimAllPrizesRequest {
    REGISTERED_VALUE(BattlePassClaimAllPrizesRequest)
    Guid battlePassId;
    bool haveGoalsProgressed = false;
};

// Not built on the game's envelope: it has no content version, and battlePassData is the player's whole state.
template <class PlayerData, class Profile>
struct BattlePassClaimPrizesResponse : Vantor::ServerResponses::BaseResponse<Profile> {
    // The keys are named inside the class here, where a type such as StoreCreditResponse does it
    // in a DESCRIBE block of a .cpp file. A member added to this template needs its name in this
    // list as well.
    REGISTERED_TEMPLATE(BattlePassClaimPrizesResponse, Vantor::ServerResponses::BaseResponse<Profile>,
                        MEMBER_KEYS(battlePassData, needToRefreshBattlePassData, battlePassLevelUps))
    Shared<PlayerData> battlePassData;
    bool needToRefreshBattlePassData = false;
    int32_t battlePassLevelUps = 0;
};
using TXBattlePassClaimBase = BattlePassClaimPrizesResponse<BattlePassPlayerData, TorvexRacingUserAppProfile>;

// Adds what was won to the player's pass state, which it inherits through TXBattlePassClaimBase.
// Both claim endpoints answer with it, so one handler can serve both.
struct TXBattlePassClaimPrizesResponse : TXBattlePassClaimBase {
    REGISTERED(TXBattlePassClaimPrizesResponse)
public:
    Shared<Prizes> battlePassPrizes;
    // Not to be confused with the inherited battlePassLevelUps, which counts levels of the pass.
    int32_t levels = 0;  // gained by the player
    Shared<Prizes> levelUpPrizes;
    Shared<Refunds> refunds;
    Shared<ClubPlayerDataObject> clubPlayerData;
    int32_t clubPointsSubbedOut = 0;
};

// BattlePassResetGoalProgressResponse derives from this, so a member added here also becomes part
// of the answer to DebugResetPassGoals.
struct GetBattlePassDataResponse : PlainResponse {
    REGISTERED(GetBattlePassDataResponse)
public:
    Shared<TXBattlePass> battlePass;
    Shared<BattlePassPlayerData> battlePassPlayerData;
};

struct BuyBattlePassLevelsRequest {
    REGISTERED_VALUE(BuyBattlePassLevelsRequest)
    int32_t noOfLevels = 0;
    Guid battlePassId;
    int32_t price = 0;  // as it was shown
    bool haveGoalsProgressed = false;
};

// Also the base of four developer responses further down, which return the player's pass state in
// the same member. A change here reaches them too.
struct BuyBattlePassLevelsResponse : PlainResponse {
    REGISTERED(BuyBattlePassLevelsResponse)
public:
    Shared<BattlePassPlayerData> battlePassPlayerData;
};

// Carries no battlePassId, unlike the claim and level requests. The goal is given by its index
// together with isWeeklyGoal, so both have to be set to match.
struct BattlePassSwapGoalsRequest {
    REGISTERED_VALUE(BattlePassSwapGoalsRequest)
    int32_t oldGoalIndex = 0;
    std::string currencyType;  // "hardCurrency1" for gold
    int32_t price = 0;
    bool haveGoalsProgressed = false;
    bool isWeeklyGoal = false;
};

struct BattlePassSwapGoalsResponse : PlainResponse {
    REGISTERED(BattlePassSwapGoalsResponse)
public:
    Shared<Goal> newGoal;
    Shared<BattlePassData> battlePassData;  // with the new goal's entry
};

// ---- for developers

struct SetPassIsProRequest {
    REGISTERED_VALUE(SetPassIsProRequest)
    Guid battlePassId;
    // The type, the endpoint and its path say IsPro, but the flag itself goes by this name.
    bool isVeteranPass = false;
};

struct ResetPassProgressRequest {
    REGISTERED_VALUE(ResetPassProgressRequest)
    Guid battlePassId;
};

struct AddPassPointsRequest {
    REGISTERED_VALUE(AddPassPointsRequest)
    Guid battlePassId;
    // An amount on top of what is there, whereas newGoalPoints in SetPassGoalPointsRequest is the
    // new value itself.
    int32_t pointsToAdd = 0;
};

struct SetPassGoalPointsRequest {
    REGISTERED_VALUE(SetPassGoalPointsRequest)
    Guid battlePassId;
    int32_t goalIndex = 0, newGoalPoints = 0;
    bool isWeeklyGoal = false;
};

struct ResetPassGoalsRequest {
    REGISTERED_VALUE(ResetPassGoalsRequest)
    Guid battlePassId;
    // Both start as false, so a caller that sets neither asks for no refresh at all.
    bool refreshDailyGoals = false, refreshWeeklyGoals = false;
};

struct DebugSwapGoalRequest {
    REGISTERED_VALUE(DebugSwapGoalRequest)
    int32_t oldGoalIndex = 0;
    bool isWeeklyGoal = false;
    // Optional rather than a plain number because 0 is a usable index: unset and 0 are two
    // different requests.
    std::optional<int32_t> newGoalIndex;  // without one, any other goal
};

// Unlike the answer to SwapGoals, it brings the progress entry of the new goal by itself instead
// of the whole battlePassData.
struct BattlePassDebugSwapGoalResponse : PlainResponse {
    REGISTERED(BattlePassDebugSwapGoalResponse)
public:
    Shared<Goal> newGoalPassData;
    Shared<GoalProgress> newGoalPlayerData;
    int32_t battlePassLevelUps = 0;
};

// Adds no members; the contents come from the base, and the type gives the answer a registered
// name of its own. The same goes for the next three types.
struct BattlePassResetGoalProgressResponse : GetBattlePassDataResponse {
    REGISTERED(BattlePassResetGoalProgressResponse)
};

struct BattlePassSetIsProResponse : BuyBattlePassLevelsResponse {
    REGISTERED(BattlePassSetIsProResponse)
};

struct AddBattlePassPointsResponse : BuyBattlePassLevelsResponse {
    REGISTERED(AddBattlePassPointsResponse)
};

struct ResetBattlePassProgressResponse : BuyBattlePassLevelsResponse {
    REGISTERED(ResetBattlePassProgressResponse)
};

struct BattlePassSetGoalPointsResponse : BuyBattlePassLevelsResponse {
    REGISTERED(BattlePassSetGoalPointsResponse)
public:
    // Of the four responses built on BuyBattlePassLevelsResponse, this is the one that also
    // reports level-ups.
    int32_t battlePassLevelUps = 0;
};

namespace Api {

// Being inline, the constant can sit in a header that many .cpp files include and still be a
// single object in the program.
inline const Endpoint<BattlePassClaimPrizesRequest, TXBattlePassClaimPrizesResponse> BattlePassClaimPrizes{
    Method::Post, "api/game/battlepass/claimprizes"};
inline const Endpoint<BattlePassClaimAllPrizesRequest, TXBattlePassClaimPrizesResponse>
    BattlePassClaimAllPrizes{Method::Post, "api/game/battlepass/claimallprizes"};
// The one Get among these endpoints. It takes no parameters, so it can't ask for a particular
// pass.
inline const Endpoint<NoRequest, GetBattlePassDataResponse> GetSeasonPass{Method::Get,
                                                                          "api/game/gettorvexpassdata"};
inline const Endpoint<BuyBattlePassLevelsRequest, BuyBattlePassLevelsResponse> BuyPassLevels{
    Method::Post, "api/game/battlepass/levels"};
inline const Endpoint<BattlePassSwapGoalsRequest, BattlePassSwapGoalsResponse> SwapGoals{
    Method::Post, "api/game/battlepass/swapgoals"};

inline const Endpoint<SetPassIsProRequest, BattlePassSetIsProResponse> DebugSetPassIsPro{
    Method::Post, "debug/api/progress/battlepass/setispro"};
inline const Endpoint<ResetPassProgressRequest, ResetBattlePassProgressResponse> DebugResetPassProgress{
    Method::Post, "debug/api/progress/battlepass/resetpassprogress"};
inline const Endpoint<AddPassPointsRequest, AddBattlePassPointsResponse> DebugAddPassPoints{
    Method::Post, "debug/api/progress/battlepass/addpoints"};
inline const Endpoint<SetPassGoalPointsRequest, BattlePassSetGoalPointsResponse> DebugSetPassGoalPoints{
    Method::Post, "debug/api/progress/battlepass/setgoalpoints"};
// This path and the next lie under debug/api/game, while those of the four developer calls before
// them lie under debug/api/progress.
inline const Endpoint<ResetPassGoalsRequest, BattlePassResetGoalProgressResponse> DebugResetPassGoals{
    Method::Post, "debug/api/game/battlepass/resetgoalprogress"};
inline const Endpoint<DebugSwapGoalRequest, BattlePassDebugSwapGoalResponse> DebugSwapGoal{
    Method::Post, "debug/api/game/battlepass/swapgoals"};

}  // namespace Api
}  // namespace torvex::game
