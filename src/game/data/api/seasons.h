// Prize claims of the season pass and of club seasons.
#pragma once

#include "game/data/api/endpoint.h"
#include "game/data/wire/season_pass.h"

namespace torvex::game {

struct BattlePassClaimPrizesRequest {
    REGISTERED_VALUE(BattlePassClaimPrizesRequest)
    Guid battlePassId;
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
    REGISTERED_TEMPLATE(BattlePassClaimPrizesResponse, Vantor::ServerResponses::BaseResponse<Profile>,
                        MEMBER_KEYS(battlePassData, needToRefreshBattlePassData, battlePassLevelUps))
    Shared<PlayerData> battlePassData;
    bool needToRefreshBattlePassData = false;
    int32_t battlePassLevelUps = 0;
};
using TXBattlePassClaimBase = BattlePassClaimPrizesResponse<BattlePassPlayerData, TorvexRacingUserAppProfile>;

struct TXBattlePassClaimPrizesResponse : TXBattlePassClaimBase {
    REGISTERED(TXBattlePassClaimPrizesResponse)
public:
    Shared<Prizes> battlePassPrizes;
    int32_t levels = 0;  // gained by the player
    Shared<Prizes> levelUpPrizes;
    Shared<Refunds> refunds;
    Shared<ClubPlayerDataObject> clubPlayerData;
    int32_t clubPointsSubbedOut = 0;
};

// The clubs have a larger record of this name, which is the one that their claim is read into.
struct ClubSeasonClaimRewardsResponse : BaseResponse {
    REGISTERED(ClubSeasonClaimRewardsResponse)
public:
    int32_t finalScore = 0;
    int32_t finalPosition = 0;  // from 0
    int32_t levels = 0;
    Shared<Prizes> levelUpRewards, eventRewards;
    Shared<Refunds> refunds;
};

namespace Api {

inline const Endpoint<BattlePassClaimPrizesRequest, TXBattlePassClaimPrizesResponse> BattlePassClaimPrizes{
    Method::Post, "api/game/battlepass/claimprizes"};
inline const Endpoint<BattlePassClaimAllPrizesRequest, TXBattlePassClaimPrizesResponse>
    BattlePassClaimAllPrizes{Method::Post, "api/game/battlepass/claimallprizes"};

}  // namespace Api
}  // namespace torvex::game
