// The local store's own endpoints, and the crediting of what it sold.
#pragma once

#include "game/data/api/offers.h"
#include "game/data/wire/season_pass.h"
#include "platform/data/store_records.h"

namespace torvex::game {

// Money and keys arrive with the profile.
struct StoreCreditResponse : BaseResponse {
    REGISTERED(StoreCreditResponse)
public:
    List<Shared<UserCar>> userCars;
    Shared<Fuel> fuel;
    Shared<UserTier> userTier;
    Shared<BattlePassPlayerData> battlePassPlayerData;
    Shared<ClaimOfferResponse> claimOfferResponse;
    // A bought smash run can start at once.
    std::optional<Guid> raceToken;
    Shared<SmashEventPlayerData> smashPlayerData;
};

namespace Api {
inline const Endpoint<StoreProductsRequest, StoreProductsResponse> StoreProducts{Method::Post,
                                                                                 StorePaths::kProducts};
inline const Endpoint<StoreBuyRequest, StorePurchase> StoreBuy{Method::Post, StorePaths::kBuy};
inline const Endpoint<StoreOpenRequest, StoreOpenResponse> StoreOpen{Method::Post, StorePaths::kOpen};
inline const Endpoint<StoreConfirmRequest, StoreConfirmResponse> StoreConfirm{Method::Post,
                                                                              StorePaths::kConfirm};
inline const Endpoint<StoreCreditRequest, StoreCreditResponse> StoreCredit{Method::Post,
                                                                           "api/game/store/credit"};
}  // namespace Api

}  // namespace torvex::game
