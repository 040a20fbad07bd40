// Augments, upgrade resources, the resource shop and loot crates.
#pragma once

#include "game/data/api/garage.h"

namespace torvex::game {

// EquipAugment and SwapAugment both send this; the path tells whether the augment is fitted or
// exchanged.
struct EquipAugmentRequest {
    REGISTERED_VALUE(EquipAugmentRequest)
    Guid userCarId, userAugmentId;
    // An unset slot means slot 0, not "no slot", so the caller has to set it for any other.
    int32_t slot = 0;
    bool haveGoalsProgressed = false;
};

// Needs no slot, because the car and the augment together say what to take off.
struct UnequipAugmentRequest {
    REGISTERED_VALUE(UnequipAugmentRequest)
    Guid userCarId, userAugmentId;
    bool haveGoalsProgressed = false;
};

struct SellAugmentsRequest {
    REGISTERED_VALUE(SellAugmentsRequest)
    std::vector<Guid> userAugmentIds;
    bool haveGoalsProgressed = false;
};

struct BuyResourceRequest {
    REGISTERED_VALUE(BuyResourceRequest)
    Guid resourceId;
    int32_t amount = 0;
    bool haveGoalsProgressed = false;
};

// The two lists run in parallel and must be equally long, which the types can't enforce. With ids
// {A, B} and amounts {5, 2} it asks for 5 of A and 2 of B.
struct BuyResourcesRequest {
    REGISTERED_VALUE(BuyResourcesRequest)
    std::vector<Guid> resourceIds;
    std::vector<int32_t> amounts;  // one for each id
    bool haveGoalsProgressed = false;
};

// resourceId and resourceNumber name the same resource in two ways, so take both from the same
// entry. Unlike BuyResourceRequest, it also states the price.
struct ResourceShopBuyRequest {
    REGISTERED_VALUE(ResourceShopBuyRequest)
    Guid resourceId;
    int32_t price = 0;           // as the screen showed it
    int32_t resourceNumber = 0;  // the resource's index in its table
    int32_t amount = 0;
    bool haveGoalsProgressed = false;
};

struct BuyLootCrateRequest {
    REGISTERED_VALUE(BuyLootCrateRequest)
    Guid lootCrateId;
    // Starts empty, with no currency as a default, so the caller must fill it in.
    std::string currencyType;
    bool haveGoalsProgressed = false;
};

// augmentId names a kind of augment, while userAugmentId in the other requests names one that the
// player owns. The owned one comes back in UpdateAugmentResponse.
struct AddAugmentRequest {
    REGISTERED_VALUE(AddAugmentRequest)
    Guid augmentId;
};

// Has no amount, unlike BuyResourceRequest, so the caller reads the outcome from the returned
// resource.
struct AddResourceRequest {
    REGISTERED_VALUE(AddResourceRequest)
    Guid resourceId;
};

// Names the resource by its number alone; left unset, that is the resource at index 0.
struct ResourceShopResetRequest {
    REGISTERED_VALUE(ResourceShopResetRequest)
    int32_t resourceNumber = 0;
};

// Equipping, unequipping and the debug gift of an augment share this answer, so a handler
// shouldn't assume that the augment is fitted to a car.
struct UpdateAugmentResponse : BaseResponse {
    REGISTERED(UpdateAugmentResponse)
public:
    Shared<UserAugment> userAugment;
};

struct UpdateAugmentsResponse : BaseResponse {
    REGISTERED(UpdateAugmentsResponse)
public:
    List<Shared<UserAugment>> userAugments;
};

// Has the same member as UpdateAugmentResponse but is a type of its own, so a handler of the one
// doesn't accept the other.
struct SwapAugmentResponse : BaseResponse {
    REGISTERED(SwapAugmentResponse)
public:
    Shared<UserAugment> userAugment;
};

struct UpdateResourceResponse : BaseResponse {
    REGISTERED(UpdateResourceResponse)
public:
    Shared<UserResource> userResource;
};

struct UpdateResourcesResponse : BaseResponse {
    REGISTERED(UpdateResourcesResponse)
public:
    List<Shared<UserResource>> userResources;
};

struct ResourceShopGetResponse : BaseResponse {
    REGISTERED(ResourceShopGetResponse)
public:
    Shared<ResourceShopData> resourceShopData;
};

// Brings both sides of the purchase, the shop and the player's resource, so that neither needs a
// second request.
struct ResourceShopBuyResponse : BaseResponse {
    REGISTERED(ResourceShopBuyResponse)
public:
    Shared<ResourceShopData> resourceShopData;
    Shared<UserResource> userResource;
};

struct ResourceShopResetPurchasesResponse : BaseResponse {
    REGISTERED(ResourceShopResetPurchasesResponse)
public:
    Shared<ResourceShopData> resourceShopData;
};

struct LootCrateResponse : BaseResponse {
    REGISTERED(LootCrateResponse)
public:
    Shared<LootCratePrizes> lootCratePrizes;
    // A Shared holds nothing until it is filled, so test it before use.
    Shared<Refunds> refunds;
};

namespace Api {

// EncodeRequest copies the path as it is written, so "api/garage/" and "api/game/" can't be
// swapped for the sake of uniformity.
inline const Endpoint<EquipAugmentRequest, UpdateAugmentResponse> EquipAugment{Method::Post,
                                                                               "api/garage/equipaugment"};
inline const Endpoint<EquipAugmentRequest, SwapAugmentResponse> SwapAugment{Method::Post,
                                                                            "api/game/swapaugment"};
inline const Endpoint<UnequipAugmentRequest, UpdateAugmentResponse> UnequipAugment{Method::Post,
                                                                                   "api/game/unequipaugment"};
// The request comes from garage.h, since the car is all it has to name; the answer lists several
// augments instead of one.
inline const Endpoint<UserCarTransactionRequest, UpdateAugmentsResponse> UnequipAllAugments{
    Method::Post, "api/game/unequipaugment/all"};
inline const Endpoint<SellAugmentsRequest, BaseResponse> SellAugments{Method::Post,
                                                                      "api/game/garage/sellaugments"};
inline const Endpoint<BuyResourceRequest, UpdateResourceResponse> BuyResource{Method::Post,
                                                                              "api/game/garage/buyresource"};
inline const Endpoint<BuyResourcesRequest, UpdateResourcesResponse> BuyResources{
    Method::Post, "api/game/garage/buyresources"};
// NoRequest has no fields, so there is nothing to fill in: the path stays "api/game/resourceshop"
// and the payload ends up null.
inline const Endpoint<NoRequest, ResourceShopGetResponse> GetResourceShop{Method::Get,
                                                                          "api/game/resourceshop"};
// Has the same path as GetResourceShop and differs by its method, so a lookup in All() needs both
// method and path.
inline const Endpoint<ResourceShopBuyRequest, ResourceShopBuyResponse> BuyFromResourceShop{
    Method::Post, "api/game/resourceshop"};
inline const Endpoint<BuyLootCrateRequest, LootCrateResponse> BuyLootCrate{Method::Post,
                                                                           "api/game/buylootcrate"};

inline const Endpoint<AddAugmentRequest, UpdateAugmentResponse> DebugAddAugment{
    Method::Post, "debug/api/garage/addaugment"};
inline const Endpoint<AddResourceRequest, UpdateResourceResponse> DebugAddResource{
    Method::Post, "debug/api/garage/addresource"};
// The answer holds the shop's data, as the other shop endpoints' answers do, so the screen can be
// redrawn from it.
inline const Endpoint<ResourceShopResetRequest, ResourceShopResetPurchasesResponse> DebugResetResourceShop{
    Method::Post, "debug/api/game/resourceshop/reset"};

}  // namespace Api
}  // namespace torvex::game
