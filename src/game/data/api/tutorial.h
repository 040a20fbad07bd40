// The tutorial's steps and its free gifts. A gift also advances its story.
#pragma once

#include "game/data/api/garage.h"

namespace torvex::game {

// Defines the calls that move a player through the tutorial: starting and completing steps,
// claiming free gifts, and buying a car while completing a tier. Step requests name a story and a
// step, while gift requests carry at most the car or item concerned. The answers build on each
// other: FTUEProgressResponse holds the progress of one story, FTUECarResponse adds a car, and the
// gift types derive from one of these two. The developer calls at the end reuse the step types or
// complete everything at once.
struct FTUEStepRequest {
    REGISTERED_VALUE(FTUEStepRequest)
    FTUEStory ftueStory = FTUEStory::None;
    FTUEStep ftueStep = FTUEStep::None;
};

struct ClaimFreeCustomisationRequest {
    REGISTERED_VALUE(ClaimFreeCustomisationRequest)
    Guid userCarId;
    std::string customisationId;  // item key
};

// Puts the purchase and the completion of the tier into one request, so the two don't depend on a
// second call getting through.
struct BuyCarAndCompleteTierRequest {
    REGISTERED_VALUE(BuyCarAndCompleteTierRequest)
    Guid carId;
    std::string currencyType;  // as in BuyCarRequest
    // Starts at 0, which can't be told from a 0 that was meant, so the caller should always set
    // it.
    int32_t ftueCompleteTierIndex = 0;
};

struct FTUEProgressResponse : BaseResponse {
    REGISTERED(FTUEProgressResponse)
public:
    Shared<FTUEProgress> ftueProgress;  // of the story that the request was about
};

// Derives from BaseResponse and not from FTUEProgressResponse, whose ftueProgress is a single
// object; here the same name stands for a list.
struct CompleteFTUEProgressResponse : BaseResponse {
    REGISTERED(CompleteFTUEProgressResponse)
public:
    List<Shared<FTUEProgress>> ftueProgress;  // of all stories
};

// A car that the tutorial gave or changed.
struct FTUECarResponse : FTUEProgressResponse {
    REGISTERED(FTUECarResponse)
public:
    Shared<UserCar> userCar;
};

// Adds nothing to FTUECarResponse, and neither do the four types after it. A member that just one
// gift needs can go into that gift's type without touching the others.
struct ClaimFreeStarterCarResponse : FTUECarResponse {
    REGISTERED(ClaimFreeStarterCarResponse)
};

struct ClaimFreeCarUpgradeResponse : FTUECarResponse {
    REGISTERED(ClaimFreeCarUpgradeResponse)
};

struct ClaimFreeCarCustomisationResponse : FTUECarResponse {
    REGISTERED(ClaimFreeCarCustomisationResponse)
};

struct ClaimFreeOffRoadCarResponse : FTUECarResponse {
    REGISTERED(ClaimFreeOffRoadCarResponse)
};

struct BuyCarAndCompleteTierFTUEResponse : FTUECarResponse {
    REGISTERED(BuyCarAndCompleteTierFTUEResponse)
};

// Derives from the progress response directly, since a gift of fuel has no car to return.
struct ClaimFreeFuelResponse : FTUEProgressResponse {
    REGISTERED(ClaimFreeFuelResponse)
public:
    Shared<Fuel> fuel;
};

namespace Api {

// Shares both its types with CompleteFTUEStep. The compiler can't catch a mix-up of the two; the
// path alone tells them apart.
inline const Endpoint<FTUEStepRequest, FTUEProgressResponse> StartFTUEStep{Method::Post,
                                                                           "api/progress/startftuestep"};
inline const Endpoint<FTUEStepRequest, FTUEProgressResponse> CompleteFTUEStep{
    Method::Post, "api/progress/completeftuestep"};
inline const Endpoint<CarModelRequest, ClaimFreeStarterCarResponse> ClaimFreeStarterCar{
    Method::Post, "api/game/ftue/claimstartercar"};
// The _v2 is part of the path. ClaimFreeFuel has it in its path as well, though not in its name.
inline const Endpoint<UserCarRequest, ClaimFreeCarUpgradeResponse> ClaimFreeCarUpgradeV2{
    Method::Post, "api/game/ftue/claimfreecarupgrade_v2"};
inline const Endpoint<ClaimFreeCustomisationRequest, ClaimFreeCarCustomisationResponse>
    ClaimFreeCarCustomisation{Method::Post, "api/game/ftue/claimfreecarcustomisation"};
inline const Endpoint<NoRequest, ClaimFreeFuelResponse> ClaimFreeFuel{Method::Post,
                                                                      "api/game/ftue/claimfreefuel_v2"};
inline const Endpoint<BuyCarAndCompleteTierRequest, BuyCarAndCompleteTierFTUEResponse>
    BuyCarAndCompleteTierFTUE{Method::Post, "api/game/garage/buycarandcompletetierftue"};

// This and the next constant use the paths of StartFTUEStep and CompleteFTUEStep with debug/ in
// front, and the same types.
inline const Endpoint<FTUEStepRequest, FTUEProgressResponse> DebugStartFTUEStep{
    Method::Post, "debug/api/progress/startftuestep"};
inline const Endpoint<FTUEStepRequest, FTUEProgressResponse> DebugCompleteFTUEStep{
    Method::Post, "debug/api/progress/completeftuestep"};
inline const Endpoint<NoRequest, CompleteFTUEProgressResponse> DebugCompleteAllFTUESteps{
    Method::Post, "debug/api/progress/completeftue"};

}  // namespace Api
}  // namespace torvex::game
