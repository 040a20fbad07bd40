// The player's cars: buying, selling, ordering, upgrading, fusing and customising them.
#pragma once

#include "game/data/api/endpoint.h"

namespace torvex::game {

// Names a car model, where UserCarRequest names a car that the player owns. DebugBuyCar sends it
// without any currency, yet gets the same BuyCarResponse as a purchase.
struct CarModelRequest {
    REGISTERED_VALUE(CarModelRequest)
    Guid carId;
};

// ClaimFreeCarUpgrade and several debug endpoints share this request, so a key added here would
// travel with all of them.
struct UserCarRequest {
    REGISTERED_VALUE(UserCarRequest)
    Guid userCarId;
};

// Sells the car, or pays for something done to it.
struct UserCarTransactionRequest {
    REGISTERED_VALUE(UserCarTransactionRequest)
    Guid userCarId;
    // Starts as false here and in the other requests, so the caller has to set it when goals have
    // progressed.
    bool haveGoalsProgressed = false;
};

struct BuyCarRequest {
    REGISTERED_VALUE(BuyCarRequest)
    Guid carId;
    std::string currencyType;  // its key in the profile: "hardCurrency1" is gold, "hardCurrency2" cash
    bool haveGoalsProgressed = false;
};

// The order of the two ids matters, because the answer lists the updated cars in the same order.
struct ChangeGarageSlotRequest {
    REGISTERED_VALUE(ChangeGarageSlotRequest)
    Guid userCarId1, userCarId2;
};

struct ChangeFusionLockRequest {
    REGISTERED_VALUE(ChangeFusionLockRequest)
    Guid userCarId;
    // Carries the wanted state, not a toggle: true asks for a locked car whatever the state was
    // before.
    bool locked = false;
};

// Besides UpgradeCar, the endpoints that skip the waiting time and DebugDegradeCar take this too.
// The path alone says what is to happen to the named part.
struct UpgradeCarRequest {
    REGISTERED_VALUE(UpgradeCarRequest)
    Guid userCarId;
    // An unset type still names a real part, Intake, so a caller that forgets this line gets no
    // error from the encoding.
    CarUpgradeType upgradeType = CarUpgradeType::Intake;
    bool haveGoalsProgressed = false;
};

struct FuseCarRequest {
    REGISTERED_VALUE(FuseCarRequest)
    Guid userCarId;
    std::vector<Guid> feederCarIds;  // owned cars that the fusion uses up
    bool haveGoalsProgressed = false;
};

// Covers a whole visit to the customisation screens in one request: what is bought goes by item
// key, what is owned already by Guid.
struct BuyCustomisationsRequest {
    REGISTERED_VALUE(BuyCustomisationsRequest)
    Guid userCarId;
    // The list that holds a key decides how that item is paid for, which is why there is no
    // currencyType. A key in customisationsForGold is bought with gold.
    std::vector<std::string> customisationsForCash, customisationsForGold,
        customisationsForCustomisationCredits;     // item keys
    std::vector<Guid> unequippedCustomisationIds;  // owned items, fitted for free
    bool haveGoalsProgressed = false;
};

// The one id in these requests that is text and not a Guid, since it names a kind of item and not
// an owned one.
struct AddCustomisationRequest {
    REGISTERED_VALUE(AddCustomisationRequest)
    std::string customisationId;  // item key
};

struct BuyCarResponse : BaseResponse {
    REGISTERED(BuyCarResponse)
public:
    Shared<UserCar> userCar;
};

// Brings no car back, only the augments that the sale has left without one.
struct SellCarResponse : BaseResponse {
    REGISTERED(SellCarResponse)
public:
    List<Shared<UserAugment>> unequippedUserAugments;
};

struct ChangeGarageSlotResponse : BaseResponse {
    REGISTERED(ChangeGarageSlotResponse)
public:
    List<Shared<UserCar>> updatedUserCars;  // the car of userCarId1, then that of userCarId2
};

// Paid, free, skipped and debug upgrades all answer with this, so one handler can apply the new
// state of the car and the resources.
struct UpgradeCarResponse : BaseResponse {
    REGISTERED(UpgradeCarResponse)
public:
    Shared<UserCar> userCar;
    List<Shared<UserResource>> updatedUserResources;
};

struct FuseCarResponse : BaseResponse {
    REGISTERED(FuseCarResponse)
public:
    Shared<UserCar> userCar;
    List<Shared<UserAugment>> unequippedUserAugments;  // taken off the feeder cars
    Shared<ManufacturerFusionCredits> fusionCredits;   // what is left
};

// DebugReduceFusionTime answers with this as well, so its arrival doesn't prove that the fusion is
// over.
struct SkipFusionTimeResponse : BaseResponse {
    REGISTERED(SkipFusionTimeResponse)
public:
    Shared<UserCar> userCar;
};

struct ChangeCarFusionLockResponse : BaseResponse {
    REGISTERED(ChangeCarFusionLockResponse)
public:
    Shared<UserCar> userCar;
};

// Unlike UpgradeCarResponse it has no list of resources, so a handler for upgrades can't take it.
struct DegradeCarResponse : BaseResponse {
    REGISTERED(DegradeCarResponse)
public:
    Shared<UserCar> userCar;
};

struct BuyCustomisationsResponse : BaseResponse {
    REGISTERED(BuyCustomisationsResponse)
public:
    Shared<UserCar> userCar;
};

struct AddUnequippedCustomisationResponse : BaseResponse {
    REGISTERED(AddUnequippedCustomisationResponse)
public:
    Shared<UnequippedCustomisation> unequippedCustomisation;
};

struct AssignUnequippedCustomisationResponse : BaseResponse {
    REGISTERED(AssignUnequippedCustomisationResponse)
public:
    Shared<UserCar> userCar;
};

namespace Api {

// Being inline, each endpoint is a single object however many source files include this header, so
// it registers once in All(). None here passes kIsKept, so the game doesn't keep these requests
// until they are answered.
inline const Endpoint<BuyCarRequest, BuyCarResponse> BuyCar{Method::Post, "api/game/garage/buycar"};
inline const Endpoint<UserCarTransactionRequest, SellCarResponse> SellCar{Method::Post,
                                                                          "api/game/garage/sellcarv2"};
inline const Endpoint<ChangeGarageSlotRequest, ChangeGarageSlotResponse> ChangeGarageSlot{
    Method::Post, "api/garage/changegarageslot"};
inline const Endpoint<ChangeFusionLockRequest, ChangeCarFusionLockResponse> ChangeFusionLock{
    Method::Post, "api/garage/changefusionlock"};
inline const Endpoint<UpgradeCarRequest, UpgradeCarResponse> UpgradeCar{Method::Post,
                                                                        "api/game/garage/upgradecar"};
// Sends the upgradeType again, so the request says which part's waiting time is to be skipped.
inline const Endpoint<UpgradeCarRequest, UpgradeCarResponse> SkipUpgradeTime{
    Method::Post, "api/game/garage/skipupgradetime"};
// Has no upgradeType to send, so the caller can't choose the part here and has to read the result
// from the returned car.
inline const Endpoint<UserCarRequest, UpgradeCarResponse> ClaimFreeCarUpgrade{
    Method::Post, "api/game/ftue/claimfreecarupgrade"};
inline const Endpoint<FuseCarRequest, FuseCarResponse> FuseCar{Method::Post, "api/game/garage/fusecarv3"};
inline const Endpoint<UserCarTransactionRequest, SkipFusionTimeResponse> SkipFusionTime{
    Method::Post, "api/game/garage/skipfusiontime"};
inline const Endpoint<BuyCustomisationsRequest, BuyCustomisationsResponse> BuyCustomisations{
    Method::Post, "api/game/garage/buycustomisations"};

// The debug endpoints register in All() like the others. Their paths begin with "debug/", which
// keeps this one apart from BuyCar, whose path is "api/game/garage/buycar".
inline const Endpoint<CarModelRequest, BuyCarResponse> DebugBuyCar{Method::Post,
                                                                   "debug/api/game/garage/buycar"};
inline const Endpoint<UpgradeCarRequest, UpgradeCarResponse> DebugUpgradeCar{Method::Post,
                                                                             "debug/api/garage/upgradecar"};
inline const Endpoint<UpgradeCarRequest, UpgradeCarResponse> DebugSkipUpgradeTime{
    Method::Post, "debug/api/garage/skipupgradetime"};
inline const Endpoint<UserCarRequest, UpgradeCarResponse> DebugUpgradeCarToMax{
    Method::Post, "debug/api/garage/fullupgradecar"};
inline const Endpoint<UpgradeCarRequest, DegradeCarResponse> DebugDegradeCar{Method::Post,
                                                                             "debug/api/garage/degradecar"};
// Sends no feeder cars, though it shares FuseCarResponse with the real fusion.
inline const Endpoint<UserCarRequest, FuseCarResponse> DebugFuseCar{Method::Post,
                                                                    "debug/api/game/garage/fusecar"};
inline const Endpoint<UserCarRequest, SkipFusionTimeResponse> DebugSkipFusionTime{
    Method::Post, "debug/api/garage/skipfusiontime"};
// Has the same types as DebugSkipFusionTime, so the compiler won't notice if the two are mixed up;
// only the path differs.
inline const Endpoint<UserCarRequest, SkipFusionTimeResponse> DebugReduceFusionTime{
    Method::Post, "debug/api/garage/reducefusiontime"};
inline const Endpoint<AddCustomisationRequest, AddUnequippedCustomisationResponse>
    DebugAddUnequippedCustomisation{Method::Post, "debug/api/garage/addunequippedcustomisation"};

}  // namespace Api
}  // namespace torvex::game
