// The wire keys of the requests and responses about what the player owns.
#include "game/data/api/account.h"
#include "game/data/api/garage.h"
#include "game/data/api/inventory.h"
#include "game/data/api/login.h"
#include "game/data/api/offers.h"
#include "game/data/api/seasons.h"
#include "game/data/api/sync.h"
#include "game/data/api/tutorial.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/user_car.h"
#include "game/data/wire/user_tier.h"

namespace torvex::game {

// ---------------------------------------------------------------- sync

DESCRIBE_VALUE(MoveClockRequest) { MEMBER_KEYS(seconds); }
// The member's own name serves as the key, so renaming a member in its header also changes what
// goes over the wire.
DESCRIBE_VALUE(SamplePlayerRequest) { MEMBER_KEYS(name); }
DESCRIBE_VALUE(ForceResponseRequest) { MEMBER_KEYS(path, status, message, delay); }

// ---------------------------------------------------------------- account

DESCRIBE(GameLoginResponse, LoginResponse<TorvexRacingUserAppProfile>) {
    // These two come on top of what LoginResponse describes for this game's profile type.
    MEMBER_KEYS(raceEndKey, raceEndVector);
}
DESCRIBE_VALUE(ToggleSocialNameRequest) { MEMBER_KEYS(hide); }
DESCRIBE_VALUE(FuelRequest) { MEMBER_KEYS(haveGoalsProgressed); }
DESCRIBE_VALUE(DailyGiftRequest) { MEMBER_KEYS(getDailyGiftConfig, haveGoalsProgressed); }
DESCRIBE_VALUE(ChangeValueRequest) { MEMBER_KEYS(stat, delta); }
DESCRIBE_VALUE(AdjustFusionCreditsRequest) { MEMBER_KEYS(manufacturerId, delta); }
DESCRIBE_VALUE(SetFuelRequest) { MEMBER_KEYS(fuel); }
DESCRIBE_VALUE(UnlockTierRequest) { MEMBER_KEYS(carClass, tier); }
// carClass, tier and raceEventType pick the record, as in SetTierDatesRequest below. The two
// counts go out as deltas, not as totals.
DESCRIBE_VALUE(SetTierCountersRequest) {
    MEMBER_KEYS(carClass, tier, raceEventType, racesWonDelta, racesAttemptedDelta);
}
DESCRIBE_VALUE(SetTierDatesRequest) { MEMBER_KEYS(carClass, tier, raceEventType, lastWon, lastAttempt); }
DESCRIBE_VALUE(SetTierFlagsRequest) {
    MEMBER_KEYS(carClass, tier, wonSuperBoostBossEvent, attemptedSuperBoostBossEvent, purchasedSuperBoost);
}
// An empty body means the reply has no keys beyond those of its base.
DESCRIBE(SocialNameUpdatedResponse, BaseResponse) {}
// The three fuel replies share a key but not a base of their own, so a key added to one is not
// read in the other two.
DESCRIBE(RefillFuelResponse, BaseResponse) { MEMBER_KEYS(fuel); }
DESCRIBE(TopupFuelResponse, BaseResponse) { MEMBER_KEYS(fuel); }
DESCRIBE(SetFuelResponse, BaseResponse) { MEMBER_KEYS(fuel); }
DESCRIBE(DailyGiftResponse, BaseResponse) { MEMBER_KEYS(dailyGift, prizes, refunds, dailyGiftConfig); }
DESCRIBE(DailyGiftStateResponse, BaseResponse) { MEMBER_KEYS(dailyGift); }
DESCRIBE(AdjustFusionCreditsResponse, BaseResponse) { MEMBER_KEYS(fusionCredits); }
DESCRIBE(UpdateTierResponse, BaseResponse) { MEMBER_KEYS(userTier); }

// ---------------------------------------------------------------- garage

DESCRIBE_VALUE(CarModelRequest) { MEMBER_KEYS(carId); }
DESCRIBE_VALUE(UserCarRequest) { MEMBER_KEYS(userCarId); }
DESCRIBE_VALUE(UserCarTransactionRequest) { MEMBER_KEYS(userCarId, haveGoalsProgressed); }
DESCRIBE_VALUE(BuyCarRequest) { MEMBER_KEYS(carId, currencyType, haveGoalsProgressed); }
// The swap names two cars, not slot numbers, and the reply lists the changed cars under
// updatedUserCars.
DESCRIBE_VALUE(ChangeGarageSlotRequest) { MEMBER_KEYS(userCarId1, userCarId2); }
DESCRIBE_VALUE(ChangeFusionLockRequest) { MEMBER_KEYS(userCarId, locked); }
DESCRIBE_VALUE(UpgradeCarRequest) { MEMBER_KEYS(userCarId, upgradeType, haveGoalsProgressed); }
DESCRIBE_VALUE(FuseCarRequest) { MEMBER_KEYS(userCarId, feederCarIds, haveGoalsProgressed); }
DESCRIBE_VALUE(BuyCustomisationsRequest) {
    // Which list an item is in tells how it is paid for, so there is no currencyType here as there
    // is in BuyCarRequest. Putting an item in another list changes the currency, not the item.
    MEMBER_KEYS(userCarId, customisationsForCash, customisationsForGold,
                customisationsForCustomisationCredits, unequippedCustomisationIds, haveGoalsProgressed);
}
DESCRIBE_VALUE(AddCustomisationRequest) { MEMBER_KEYS(customisationId); }
DESCRIBE(BuyCarResponse, BaseResponse) { MEMBER_KEYS(userCar); }
// No userCar comes back here; what the reply reports is the augments that the sale left
// unequipped.
DESCRIBE(SellCarResponse, BaseResponse) { MEMBER_KEYS(unequippedUserAugments); }
DESCRIBE(ChangeGarageSlotResponse, BaseResponse) { MEMBER_KEYS(updatedUserCars); }
DESCRIBE(UpgradeCarResponse, BaseResponse) { MEMBER_KEYS(userCar, updatedUserResources); }
// Besides the car, a fusion reports unequipped augments, under the same key as a sale does, and
// fusion credits. Whoever handles the reply has three parts of the player's data to update.
DESCRIBE(FuseCarResponse, BaseResponse) { MEMBER_KEYS(userCar, unequippedUserAugments, fusionCredits); }
DESCRIBE(SkipFusionTimeResponse, BaseResponse) { MEMBER_KEYS(userCar); }
DESCRIBE(ChangeCarFusionLockResponse, BaseResponse) { MEMBER_KEYS(userCar); }
DESCRIBE(DegradeCarResponse, BaseResponse) { MEMBER_KEYS(userCar); }
DESCRIBE(BuyCustomisationsResponse, BaseResponse) { MEMBER_KEYS(userCar); }
DESCRIBE(AddUnequippedCustomisationResponse, BaseResponse) { MEMBER_KEYS(unequippedCustomisation); }
DESCRIBE(AssignUnequippedCustomisationResponse, BaseResponse) { MEMBER_KEYS(userCar); }

// ---------------------------------------------------------------- inventory

DESCRIBE_VALUE(EquipAugmentRequest) { MEMBER_KEYS(userCarId, userAugmentId, slot, haveGoalsProgressed); }
DESCRIBE_VALUE(UnequipAugmentRequest) { MEMBER_KEYS(userCarId, userAugmentId, haveGoalsProgressed); }
DESCRIBE_VALUE(SellAugmentsRequest) { MEMBER_KEYS(userAugmentIds, haveGoalsProgressed); }
DESCRIBE_VALUE(BuyResourceRequest) { MEMBER_KEYS(resourceId, amount, haveGoalsProgressed); }
DESCRIBE_VALUE(BuyResourcesRequest) { MEMBER_KEYS(resourceIds, amounts, haveGoalsProgressed); }
DESCRIBE_VALUE(ResourceShopBuyRequest) {
    // The request states a price as well as an amount, unlike BuyResourceRequest, which sends no
    // price.
    MEMBER_KEYS(resourceId, price, resourceNumber, amount, haveGoalsProgressed);
}
DESCRIBE_VALUE(BuyLootCrateRequest) { MEMBER_KEYS(lootCrateId, currencyType, haveGoalsProgressed); }
DESCRIBE_VALUE(AddAugmentRequest) { MEMBER_KEYS(augmentId); }
DESCRIBE_VALUE(AddResourceRequest) { MEMBER_KEYS(resourceId); }
DESCRIBE_VALUE(ResourceShopResetRequest) { MEMBER_KEYS(resourceNumber); }
DESCRIBE(UpdateAugmentResponse, BaseResponse) { MEMBER_KEYS(userAugment); }
DESCRIBE(UpdateAugmentsResponse, BaseResponse) { MEMBER_KEYS(userAugments); }
DESCRIBE(SwapAugmentResponse, BaseResponse) { MEMBER_KEYS(userAugment); }
DESCRIBE(UpdateResourceResponse, BaseResponse) { MEMBER_KEYS(userResource); }
DESCRIBE(UpdateResourcesResponse, BaseResponse) { MEMBER_KEYS(userResources); }
DESCRIBE(ResourceShopGetResponse, BaseResponse) { MEMBER_KEYS(resourceShopData); }
DESCRIBE(ResourceShopBuyResponse, BaseResponse) { MEMBER_KEYS(resourceShopData, userResource); }
DESCRIBE(ResourceShopResetPurchasesResponse, BaseResponse) { MEMBER_KEYS(resourceShopData); }
DESCRIBE(LootCrateResponse, BaseResponse) { MEMBER_KEYS(lootCratePrizes, refunds); }

// ---------------------------------------------------------------- tutorial

DESCRIBE_VALUE(FTUEStepRequest) {
    MEMBER_KEYS(ftueStory, ftueStep);
    // Story and step go out by name, not as numbers, so renaming one of their values changes the
    // wire just as renaming a key does.
    SENT_BY_NAME(ftueStory);
    SENT_BY_NAME(ftueStep);
}
DESCRIBE_VALUE(ClaimFreeCustomisationRequest) { MEMBER_KEYS(userCarId, customisationId); }
DESCRIBE_VALUE(BuyCarAndCompleteTierRequest) { MEMBER_KEYS(carId, currencyType, ftueCompleteTierIndex); }
// Base of the tutorial replies that also bring a car or fuel. A key added here is read in all of
// those, but not in CompleteFTUEProgressResponse, which derives from BaseResponse and lists
// ftueProgress itself.
DESCRIBE(FTUEProgressResponse, BaseResponse) { MEMBER_KEYS(ftueProgress); }
DESCRIBE(CompleteFTUEProgressResponse, BaseResponse) { MEMBER_KEYS(ftueProgress); }
// Adds the car to the tutorial progress. The five empty descriptions below inherit both keys, so
// each of those replies can update the progress and the garage together.
DESCRIBE(FTUECarResponse, FTUEProgressResponse) { MEMBER_KEYS(userCar); }
DESCRIBE(ClaimFreeStarterCarResponse, FTUECarResponse) {}
DESCRIBE(ClaimFreeCarUpgradeResponse, FTUECarResponse) {}
DESCRIBE(ClaimFreeCarCustomisationResponse, FTUECarResponse) {}
DESCRIBE(ClaimFreeOffRoadCarResponse, FTUECarResponse) {}
DESCRIBE(BuyCarAndCompleteTierFTUEResponse, FTUECarResponse) {}
// Derives from the progress reply directly, since it brings fuel and no car.
DESCRIBE(ClaimFreeFuelResponse, FTUEProgressResponse) { MEMBER_KEYS(fuel); }

// ---------------------------------------------------------------- offers

DESCRIBE_VALUE(TriggerOfferRequest) { MEMBER_KEYS(offerId); }
DESCRIBE_VALUE(ClaimOfferRequest) {
    // currencyType, eventId and eventType are optional members, so a claim can be made with none
    // of them set; offerId and haveGoalsProgressed have no such empty state.
    MEMBER_KEYS(currencyType, offerId, eventId, eventType, haveGoalsProgressed);
    SENT_BY_NAME(eventType);
}
// Fuel, gold and cash adverts all send this one request, so a key added here goes out with all
// three.
DESCRIBE_VALUE(AdRewardRequest) { MEMBER_KEYS(haveGoalsProgressed); }
// Here the advert type is a key in the body, for the two debug endpoints. The reward endpoints
// name theirs in RewardedAdType instead, for example "fuel".
DESCRIBE_VALUE(AdTypeRequest) { MEMBER_KEYS(adType); }
DESCRIBE(ActiveOffersResponse, BaseResponse) { MEMBER_KEYS(offers); }
// The plural key holds a list. The replies to triggering and claiming use offerReceipt, without
// the s, for a single receipt.
DESCRIBE(OfferReceiptsResponse, BaseResponse) { MEMBER_KEYS(offerReceipts); }
DESCRIBE(TriggerOfferResponse, BaseResponse) { MEMBER_KEYS(offerReceipt); }
DESCRIBE(ClaimOfferResponse, BaseResponse) {
    // A prize whose key is dropped from this list stays null or empty, and the choice of what to
    // show then falls through: without lootCratePrizes to fusionCredits, and without those to
    // gainedPrizes. levelUpPrizes stands outside that choice.
    MEMBER_KEYS(lootCratePrizes, refunds, offerReceipt, userCar, fusionCredits, eventLinkedOfferHistory,
                unlockedTiers, gainedPrizes, levelUpPrizes, clubPlayerData);
}
// A whole Fuel object comes back here, while AdGoldResponse has a plain number that is 0 when the
// key is absent.
DESCRIBE(AdFuelResponse, AdResponse) { MEMBER_KEYS(fuel); }
DESCRIBE(AdGoldResponse, AdResponse) { MEMBER_KEYS(gold); }
DESCRIBE(AdLadderResponse, AdResponse) { MEMBER_KEYS(rewardAmount, lootCratePrizes, refunds); }
// The crate, the refunds and rewardAmount are read through AdLadderResponse, so the reply to a
// cash advert has four keys beyond those of AdResponse.
DESCRIBE(AdCashResponse, AdLadderResponse) { MEMBER_KEYS(cash); }

// ---------------------------------------------------------------- seasons

DESCRIBE_VALUE(BattlePassClaimPrizesRequest) {
    MEMBER_KEYS(battlePassId, levelsToClaim, haveGoalsProgressed);
}
DESCRIBE_VALUE(BattlePassClaimAllPrizesRequest) { MEMBER_KEYS(battlePassId, haveGoalsProgressed); }
// This claim reply has a base of its own, whereas the other replies of this section go back to
// PlainResponse.
DESCRIBE(TXBattlePassClaimPrizesResponse, TXBattlePassClaimBase) {
    MEMBER_KEYS(battlePassPrizes, levels, levelUpPrizes, refunds, clubPlayerData, clubPointsSubbedOut);
}
// The pass itself and the player's progress in it are separate keys. Several replies below bring
// just the progress.
DESCRIBE(GetBattlePassDataResponse, PlainResponse) { MEMBER_KEYS(battlePass, battlePassPlayerData); }
DESCRIBE_VALUE(BuyBattlePassLevelsRequest) {
    MEMBER_KEYS(noOfLevels, battlePassId, price, haveGoalsProgressed);
}
// Four debug replies below derive from this one, so a key added here is read in them as well.
DESCRIBE(BuyBattlePassLevelsResponse, PlainResponse) { MEMBER_KEYS(battlePassPlayerData); }
DESCRIBE_VALUE(BattlePassSwapGoalsRequest) {
    // oldGoalIndex has to be read together with isWeeklyGoal, because daily and weekly goals are
    // told apart by that flag.
    MEMBER_KEYS(oldGoalIndex, currencyType, price, haveGoalsProgressed, isWeeklyGoal);
}
DESCRIBE(BattlePassSwapGoalsResponse, PlainResponse) { MEMBER_KEYS(newGoal, battlePassData); }
// The key is isVeteranPass although the type speaks of Pro. Renaming the member to match would
// change the wire.
DESCRIBE_VALUE(SetPassIsProRequest) { MEMBER_KEYS(battlePassId, isVeteranPass); }
DESCRIBE_VALUE(ResetPassProgressRequest) { MEMBER_KEYS(battlePassId); }
DESCRIBE_VALUE(AddPassPointsRequest) { MEMBER_KEYS(battlePassId, pointsToAdd); }
DESCRIBE_VALUE(SetPassGoalPointsRequest) {
    MEMBER_KEYS(battlePassId, goalIndex, newGoalPoints, isWeeklyGoal);
}
DESCRIBE_VALUE(ResetPassGoalsRequest) { MEMBER_KEYS(battlePassId, refreshDailyGoals, refreshWeeklyGoals); }
DESCRIBE_VALUE(DebugSwapGoalRequest) { MEMBER_KEYS(oldGoalIndex, isWeeklyGoal, newGoalIndex); }
DESCRIBE(BattlePassDebugSwapGoalResponse, PlainResponse) {
    // A debug swap answers with newGoalPassData and newGoalPlayerData, where the ordinary swap has
    // newGoal and battlePassData, so a handler for one can't read the other.
    MEMBER_KEYS(newGoalPassData, newGoalPlayerData, battlePassLevelUps);
}
DESCRIBE(BattlePassResetGoalProgressResponse, GetBattlePassDataResponse) {}
DESCRIBE(BattlePassSetIsProResponse, BuyBattlePassLevelsResponse) {}
DESCRIBE(AddBattlePassPointsResponse, BuyBattlePassLevelsResponse) {}
DESCRIBE(ResetBattlePassProgressResponse, BuyBattlePassLevelsResponse) {}
// The one reply among those derived from BuyBattlePassLevelsResponse that adds a key, for the
// levels gained by setting the points.
DESCRIBE(BattlePassSetGoalPointsResponse, BuyBattlePassLevelsResponse) { MEMBER_KEYS(battlePassLevelUps); }

}  // namespace torvex::game
