// Events of crates, cars, offers, fuel, adverts, the season pass and clubs.
#include "core/time_text.h"
#include "game/analytics/analytics_save_data.h"
#include "game/analytics/payload_blocks.h"
#include "game/base/game.h"
#include "game/base/live_event_analytics.h"
#include "game/data/cars/car_rules.h"
#include "game/data/cars/upgrade_items.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/wire/clubs.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/offers.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/season_pass.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {

using namespace analytics;

namespace {

// Returns the car that was fused; none when the catalogue lacks it.
CarModel AddFusionPayload(Payload& payload, const Guid& userCarId, const CarModel& fusedCar) {
    // The caller passes the car that came out of the fusion, and its FusePreviousCarId leads back
    // to the one that went in. Apart from CarIDTo, the car details below describe that earlier
    // car. When either is missing, previous is null and the keys are still written.
    const CarModel previous = fusedCar ? CarDatabase::GetByGUID(fusedCar->FusePreviousCarId) : nullptr;
    const int stars = previous ? previous->Stars : 0;
    payload["UserCarID"] = userCarId.ToString();
    payload["CarIDFrom"] = CarDataID(previous);
    payload["CarIDTo"] = CarDataID(fusedCar);
    payload["Model"] = CarDataModel(previous);
    payload["Manufacturer"] = CarDataManufacturer(previous);
    payload["Tier"] = CarDataTier(previous);
    // A step from the earlier car's stars to one more: 3 stars give "3-4", and no earlier car
    // gives "0-1".
    payload["Stars"] = Format("{0}-{1}", stars, stars + 1);
    return previous;
}

// The shared start of the Car events. Each caller runs it first and then adds the keys of its own
// event, so a key added here appears in all of them.
void AddCarEventPayload(Payload& payload, const Guid& userCarId, const CarModel& car) {
    AddDefaultPayload(payload);
    AddCarSlotsPayload(payload);
    payload["UserCarID"] = userCarId.ToString();
    payload["CarID"] = CarDataID(car);
    payload["Model"] = CarDataModel(car);
    payload["CarClass"] = CarDataClass(car);
    payload["Manufacturer"] = CarDataManufacturer(car);
    payload["Tier"] = CarDataTier(car);
    payload["Stars"] = CarDataStars(car);
}

// Used for both opening and buying an offer. Without an offer the ID and name become None, the
// views 0 and the amount remaining an empty text, so the same keys are present either way.
void AddOfferPayload(Payload& payload, const Shared<Offer>& offer, const Shared<OfferReceipt>& receipt) {
    const Shared<AnalyticsSaveData>& saved = Analytics::AnalyticsSaveData;
    payload["OfferID"] = offer ? offer->id.ToString() : Analytics::None;
    payload["OfferName"] = offer ? offer->name : Analytics::None;
    // Offer::Open counts the view before it reports, so the number includes the view being
    // reported: the first opening gives 1. Without a save record it is 0.
    payload["TimesSeen"] = Text(saved && offer ? saved->NumOfferViews(offer->id) : 0);
    payload["TimeRemaining"] = Analytics::Offer::TimeRemaining(offer, receipt);
    // No receipt means nothing has been claimed yet. With 5 claims allowed and 2 on the receipt
    // the text is "3", and without a receipt it is "5".
    payload["AmountRemaining"] =
        offer ? Text(offer->maxClaims - (receipt ? receipt->numTimesClaimed : 0)) : "";
}

void AddWeeklyChallengePayload(Payload& payload, const TXBattlePass& pass,
                               const List<Shared<GoalProgress>>& progress, const Goal& goal) {
    // Goals are matched by goalIndex, but the week below comes from the entry's position in the
    // list. The progress list therefore has to be in week order. Null entries are passed over but
    // still take up a position.
    const auto entry = std::ranges::find_if(progress, [&](const Shared<GoalProgress>& other) {
        return other && other->goalIndex == goal.goalIndex;
    });
    // A goal with no progress entry leaves both weekly keys out of the event.
    if (entry == progress.end()) return;

    const int perWeek = pass.numberOfWeeklyGoals;
    // With 5 goals a week, the entry at position 7 is in week 7 / 5 = 1, counted from zero, and is
    // reported as week 2. The check for zero avoids a division by zero; the week is then 0 and the
    // loop below has nothing to count.
    const int week = perWeek > 0 ? static_cast<int>(entry - progress.begin()) / perWeek : 0;
    int completed = 0;
    // Counts the finished goals of that one week, positions 5 to 9 in the example. The upper bound
    // is cut to the list's length, so a last week with fewer entries doesn't read past the end.
    for (int i = week * perWeek; i < std::min((week + 1) * perWeek, progress.Count()); ++i)
        completed += progress[i] && progress[i]->isComplete;
    payload["ChallengeWeek"] = Text(week + 1);
    payload["ChallengeWeeklyCompleted"] = Text(completed);
}

void ReportClub(const char* eventName, const Shared<TXClub>& club,
                const std::function<void(Payload&)>& fill = {}) {
    // The lambda holds references to the arguments, so it can be used only while this call lasts.
    // Without a club the event goes on with no club ID or name, and fill still runs, after the
    // common keys, so it must cope with a null club itself.
    Analytics::Report(eventName, [&](Payload& payload) {
        AddDefaultPayload(payload);
        if (club) SetAll(payload, {{"Club.ID", club->clubId.ToString()}, {"Club.Name", club->name}});
        if (fill) fill(payload);
    });
}

// Apart from ReportClub because only some of the club events carry the number of members.
void AddClubMembers(Payload& payload, const Shared<TXClub>& club) {
    if (club) payload["Club.Members"] = Text(club->numMembers);
}

// For events whose entries are plain values known beforehand. The caller builds the entries before
// Report is entered, so whatever they read must already be there at the call.
void ReportWithBalances(const char* eventName, const Payload& entries) {
    Analytics::Report(eventName, [&](Payload& payload) {
        AddDefaultPayload(payload);
        SetAll(payload, entries);
    });
}

}  // namespace

// ---------------------------------------------------------------- crates, gifts and augments

void Analytics::CrateContentsViewed(const Shared<LootCrateData>& crate) {
    if (!crate) return;
    Report("CrateContentsViewed", [&](Payload& payload) {
        payload["CrateID"] = crate->m_ID.ToString();
        payload["CrateName"] = crate->m_displayName;
        AddDefaultPayload(payload);
    });
}

void Analytics::CrateOpened(const Guid& crateId, const std::string& crateName, const Shared<Prizes>& prizes,
                            const Shared<Refunds>& refunds, CrateOpenedSource source,
                            const Payload& supplemental) {
    Report("CrateOpened", [&](Payload& payload) {
        // The catalogue is asked only for the tier. The ID and name come from the caller, so a
        // crate the catalogue doesn't find is still reported, with None as its tier.
        const Shared<LootCrateData> crate = LootCratesDatabase::GetLootCrateByGUID(crateId);
        payload["CrateID"] = crateId.ToString();
        payload["CrateName"] = crateName;
        payload["CrateTier"] = crate ? Text(crate->m_tier) : None;
        payload["Source"] = NameOf(source);
        SetAll(payload, supplemental);
        AddDefaultPayload(payload);
        AddPrizeItemsPayload(payload, prizes, refunds, "Item");
    });
}

void Analytics::DailyReward(int dayCollected, const Shared<Prizes>& prizes, const Shared<Refunds>& refunds) {
    Report("DailyReward", [&](Payload& payload) {
        payload["DayCollected"] = Text(dayCollected);
        AddDefaultPayload(payload);
        AddPrizeItemsPayload(payload, prizes, refunds, "Reward");
        AddInstallAndLoginPayload(payload);
    });
}

void Analytics::AugmentUnlock(const UserAugment& userAugment, const UpgradeAugmentsData& augment) {
    // The context source and category below are read through Get() while the entries are being
    // built, before Report is entered, so the instance has to be checked here.
    if (!Exists()) return;
    ReportWithBalances("Augment.Unlock", {{"UserAugmentID", userAugment.userAugmentId.ToString()},
                                          {"AugmentName", augment.displayname},
                                          {"AugmentTier", Text(augment.category)},
                                          {"AugmentCarManufacturer", NameOf(augment.manufacturer)},
                                          {"Source", NameOf(Get()->ContextSource())},
                                          {"Category", NameOf(Get()->ContextCategory())},
                                          {"AugmentType", NameOf(augment.carupgradetype)},
                                          {"AugmentSellValue", Text(augment.cashsellprice)}});
}

void Analytics::AugmentSold(const UpgradeAugmentsData& augment, int quantity) {
    ReportWithBalances("Car.AugmentSold",
                       {{"AugmentName", augment.displayname},
                        {"AugmentType", NameOf(augment.carupgradetype)},
                        {"AugmentManufacturer", NameOf(augment.manufacturer)},
                        {"AugmentRarity", Text(augment.category)},
                        {"AugmentQuantity", Text(quantity)},
                        {"CurrencyAmount", Text(int64_t{augment.cashsellprice} * quantity)},
                        {"CurrencyType", "Cash"}});
}

// ---------------------------------------------------------------- fusion

void Analytics::StartFusion(const Guid& userCarId, const Shared<CarData>& fusedCar,
                            const std::vector<Shared<UserCar>>& carsUsed) {
    Report("Fuse.Start", [&](Payload& payload) {
        const CarModel previous = AddFusionPayload(payload, userCarId, fusedCar);
        // The cost belongs to the car that went in, not to the result, and is 0 when that car
        // isn't known.
        const int cost = previous ? previous->FusionCreditsRequiredToFuse : 0;
        std::string models;
        // Lists the names of the cars used up, with their stars, separated by commas. Cars that
        // the catalogue lacks are left out of the names but are still part of FuseCarsUsed, so the
        // two can differ. The entries of carsUsed must not be null.
        for (size_t i = 0; i < carsUsed.size(); ++i)
            if (const CarModel used = CarDatabase::GetByGUID(carsUsed[i]->carId))
                models += used->DisplayNameWithStars() + (i + 1 < carsUsed.size() ? ", " : "");
        payload["FuseCreditCost"] = Text(cost);
        // Adds the cost back to the present balance, which gives the credits held before paying,
        // provided they have been taken by the time of this call. With 80 left after a cost of 20
        // it reports 100. Credits belong to a manufacturer, so without the earlier car there is no
        // balance to look up and 0 is sent.
        payload["FuseCreditsBal"] = Text(previous ? cost + FusionCredits(previous->Manufacturer) : 0);
        payload["FuseCarsUsed"] = Text(carsUsed.size());
        payload["FuseCarsModelsUsed"] = models;
        AddDefaultPayload(payload);
        AddFusionCreditsPayload(payload);
    });
}

void Analytics::SkipFusion(const Guid& userCarId, const Shared<CarData>& fusedCar,
                           const std::string& timeRemaining) {
    Report("Fuse.Skip", [&](Payload& payload) {
        // The skip cost and the fusion time below are those of the car that went in, which is why
        // the returned car is used and not fusedCar. The remaining time is the caller's own text,
        // passed on unchanged.
        const CarModel previous = AddFusionPayload(payload, userCarId, fusedCar);
        payload["GoldCost"] = CarDataSkipFusionGoldCost(previous);
        payload["FuseTime"] = CarDataFusionSkipTime(previous);
        payload["TimeRemaining"] = timeRemaining;
        AddDefaultPayload(payload);
    });
}

void Analytics::CompleteFusion(const Guid& userCarId, const Shared<CarData>& fusedCar) {
    Report("Fuse.Complete", [&](Payload& payload) {
        const CarModel previous = AddFusionPayload(payload, userCarId, fusedCar);
        payload["GoldCost"] = CarDataSkipFusionGoldCost(previous);
    });
}

// ---------------------------------------------------------------- cars

void Analytics::Car::Unlock(const Guid& userCarId, const Model& car, CarReceivedSource userCarSource) {
    Report("Car.Unlock", [&](Payload& payload) {
        AddCarEventPayload(payload, userCarId, car);
        payload["CashCost"] = CarDataCashCost(car);
        payload["GoldCost"] = CarDataGoldCost(car);
        // The only field read straight from the car here, so it needs its own null check; the rest
        // goes through the CarData helpers.
        payload["IAPId"] = car ? car->IAPid : None;
        payload["IAPCost"] = CarDataIAPCost(car);
        payload["CrateExclusiveCar"] = CarDataCrateExclusive(car);
        payload["EventExclusiveCar"] = CarDataEventExclusive(car);
        payload["Source"] = NameOf(userCarSource);
    });
}

void Analytics::Car::Upgrade(const Guid& userCarId, const Model& car, CarUpgradeType upgradeType,
                             int upgradeLevel, int upgradeCashCost, const std::vector<Guid>& resourcesIDs,
                             const std::vector<std::string>& resourcesNames,
                             const std::vector<int32_t>& resourcesAmounts) {
    Report("Car.Upgrade", [&](Payload& payload) {
        AddCarEventPayload(payload, userCarId, car);
        payload["Type"] = NameOf(upgradeType);
        payload["UpgradeLevel"] = Text(upgradeLevel);
        payload["CashCost"] = Text(upgradeCashCost);
        for (size_t i = 0;
             i < std::min({resourcesIDs.size(), resourcesNames.size(), resourcesAmounts.size()}); ++i) {
            payload[Format("Resource{0}ID", i + 1)] = GUIDToString(resourcesIDs[i]);
            payload[Format("Resource{0}Name", i + 1)] = OrNone(resourcesNames[i]);
            payload[Format("Resource{0}Amount", i + 1)] = Text(resourcesAmounts[i]);
        }
        AddInstallAndLoginPayload(payload);
    });
}

void Analytics::Car::UpgradeSkip(const Guid& userCarId, const Model& car, CarUpgradeType upgradeType,
                                 int upgradeLevel, int skipCost) {
    Report("Car.UpgradeSkip", [&](Payload& payload) {
        AddCarEventPayload(payload, userCarId, car);
        payload["Type"] = NameOf(upgradeType);
        payload["UpgradeLevel"] = Text(upgradeLevel);
        payload["SkipCost"] = Text(skipCost);
    });
}

void Analytics::Car::Customise(const Guid& userCarId, const Model& car, const std::string& customisationKey,
                               const std::string& customisationName, int cashCost, int goldCost,
                               int customisationCreditCost) {
    Report("Car.Customise", [&](Payload& payload) {
        AddCarEventPayload(payload, userCarId, car);
        payload["ItemID"] = customisationKey;
        payload["ItemName"] = customisationName;
        payload["CashCost"] = Text(cashCost);
        payload["GoldCost"] = Text(goldCost);
        payload["CustomisationCreditCost"] = Text(customisationCreditCost);
    });
}

void Analytics::Car::Sold(const Shared<UserCar>& userCar, const Model& car) {
    Report("Car.Sold", [&](Payload& payload) {
        // userCar is read for its ID and again for the upgrades, so the caller must pass one.
        AddCarEventPayload(payload, userCar->userCarId, car);
        payload["Upgrades"] = CarRules::ComposeUpgradeString(userCar);
    });
}

// ---------------------------------------------------------------- offers

void Analytics::Offer::Open(const Shared<game::Offer>& offer, const Shared<OfferReceipt>& receipt,
                            Location location) {
    // Has to come before the report, because AddOfferPayload reads the number of views back for
    // TimesSeen. When there is no save record or no offer, nothing is counted and the event is
    // still reported.
    if (AnalyticsSaveData && offer) AnalyticsSaveData->AddOfferView(offer->id);
    Report("Offer.Open", [&](Payload& payload) {
        AddOfferPayload(payload, offer, receipt);
        payload["Category"] = NameOf(location);
        AddDefaultPayload(payload);
    });
}

void Analytics::Offer::Purchased(const Shared<game::Offer>& offer, const Shared<OfferReceipt>& receipt,
                                 Location location) {
    // Raises the lifetime number of purchases and saves it before the event is put together. The
    // costs below are read straight from the offer, so unlike Open this needs one that isn't null.
    if (AnalyticsSaveData) AnalyticsSaveData->AddOfferPurchase();
    Report("Offer.Purchased", [&](Payload& payload) {
        AddOfferPayload(payload, offer, receipt);
        payload["GoldCost"] = Text(offer->hardCurrency1Cost);
        payload["CashCost"] = Text(offer->hardCurrency2Cost);
        payload["BronzeKeyCost"] = Text(offer->bronzeKeyCost);
        payload["SilverKeyCost"] = Text(offer->silverKeyCost);
        payload["GoldKeyCost"] = Text(offer->goldKeyCost);
        payload["ResourceKeyCost"] = Text(offer->resourceKeyCost);
        payload["FusionKeyCost"] = Text(offer->fusionKeyCost);
        payload["IAPCost"] = IAPCost(OrEmpty(offer->iap));
        payload["Category"] = NameOf(location);
        AddDefaultPayload(payload);
    });
}

// Picks the clock by the type of offer and returns an empty text when none applies. SetDates
// offers run to their own expiry date and need no receipt. The others start when they are
// triggered for the player, so without a receipt and its date there is nothing to measure.
std::string Analytics::Offer::TimeRemaining(const Shared<game::Offer>& offer,
                                            const Shared<OfferReceipt>& receipt) {
    if (!offer) return "";
    const DateTime now = Game::ServerUtcDateTime();
    if (offer->type == OfferType::SetDates) return ToLongString(offer->expiryDate - now);
    if (!receipt || !receipt->triggeredDate) return "";

    // The duration is in minutes and is turned into seconds here. An offer triggered at 10:00 with
    // a duration of 90 ends 5,400 seconds later, at 11:30.
    const DateTime end = receipt->triggeredDate->AddSeconds(offer->duration * 60.0);
    if (offer->type == OfferType::PersonalizedSetDates) return ToLongString(end - now);
    if (offer->type != OfferType::Lockbox) return "";
    // A lockbox has two phases. Until the end of its own window it reports the time left in that
    // window: at 11:00 in the example, half an hour.
    if (end > now) return ToLongString(end - now);
    // Once the window is over, a lockbox for which HasCost(true) holds goes on counting down to
    // the offer's general expiry date. Any other reports an empty text.
    return offer->HasCost(true) ? ToLongString(offer->expiryDate - now) : "";
}

// ---------------------------------------------------------------- fuel and adverts

void Analytics::FuelOut::Empty() {
    Report("FuelOut.Empty", [](Payload& payload) {
        AddDefaultPayload(payload);
        AddInstallAndLoginPayload(payload);
    });
}

void Analytics::FuelOut::Error(int fuel, int cost) {
    ReportWithBalances("FuelOut.Error", {{"Fuel", Text(fuel)}, {"Cost", Text(cost)}});
}

void Analytics::Ads::AdError(const std::string& showAdResult, int errorCode,
                             const std::string& errorMessage) {
    ReportWithBalances("Ad.Error", {{"ShowAdResult", showAdResult},
                                    {"ErrorCode", Text(errorCode)},
                                    {"ErrorMessage", OrNone(errorMessage)}});
}

void Analytics::Ads::AdStarted() { ReportWithBalances("Ad.Started", {}); }

void Analytics::Ads::AdWatched(const std::string& rewardType, const std::string& adRewardAmount,
                               const std::string& adPlacement) {
    ReportWithBalances("Ad.Watched", {{"Reward", rewardType},
                                      {"AdRewardAmount", adRewardAmount},
                                      {"AdPlacement", adPlacement},
                                      {"CurrentTier", CurrentCampaignTier()}});
}

void Analytics::Ads::AdRevenuePaid(double revenue, const std::string& networkName,
                                   const std::string& placement, const std::string& countryCode) {
    ReportWithBalances("Ad.Revenue", {{"Revenue", Text(revenue)},
                                      {"Network", networkName},
                                      {"AdPlacement", placement},
                                      {"CountryCode", countryCode}});
}

void Analytics::Ads::TargetedAdsAccepted(const std::string& dateTime) {
    // Sent through Send with the caller's time as its one entry. Unlike the other advert events it
    // doesn't go through ReportWithBalances, which would add the default payload.
    Send("Ad.AcceptedTargetedAds", {{"AcceptedDateTime", dateTime}});
}
void Analytics::Ads::TargetedAdsDeclined(const std::string& dateTime) {
    Send("Ad.DeclinedTargetedAds", {{"DeclinedDateTime", dateTime}});
}

// ---------------------------------------------------------------- the season pass

void Analytics::TorvexPass::Purchased(const Pass& pass, const PlayerData& playerData,
                                      BattlePassType battlePassType) {
    // Without the pass or the player's data no event is reported at all.
    if (!pass || !playerData) return;
    Report("Battle.Pass.Purchased", [&](Payload& payload) {
        payload["SeasonID"] = pass->id.ToString();
        payload["BattlePassType"] = NameOf(battlePassType);
        // Read from shared state and not from an argument, so the source has to be set before the
        // purchase is reported.
        payload["Source"] = NameOf(m_purchaseSource);
        const Shared<game::PassLevel> last = pass->levels.IsEmpty() ? nullptr : pass->levels.Last();
        // Leaves only the lambda. The season, type and source are already in the payload, and just
        // the top prize is missing.
        if (!last || last->proRewards.IsEmpty()) return;

        // The top prize is taken to be the last pro reward of the last level, so the order of
        // levels and rewards matters.
        const game::Reward& top = *last->proRewards.Last();
        // AddTopPrizePayload is given a live event reward, so the pass reward is copied into one.
        // The cast keeps the number as it is, which means both reward types must number their
        // kinds alike.
        const auto prize = Make<LiveEventReward>();
        prize->rewardType = static_cast<RewardType>(top.rewardType);
        prize->rewardId = top.rewardId;
        prize->rewardAmount = top.rewardAmount;
        LiveEvent::AddTopPrizePayload(payload, prize, "TorvexPass", true);
    });
}

void Analytics::TorvexPass::Reward(const Pass& pass, const PlayerData& playerData,
                                   const std::vector<int32_t>& prizeIndexArray, const Shared<Prizes>& prizes,
                                   const Shared<Refunds>& refunds, bool claimedAllPrizes) {
    if (!pass || !playerData) return;
    Report("Battle.Pass.Reward", [&](Payload& payload) {
        payload["SeasonID"] = pass->id.ToString();
        payload["BattlePassType"] = playerData->isPro ? "Pro" : "Free";
        payload["TorvexPassTotalPoints"] = Text(playerData->currentPoints);
        // Only the last index decides the level, so when several prizes are claimed at once the
        // order of the array matters. An empty array leaves out both the level and the flag.
        if (!prizeIndexArray.empty()) {
            const int index = prizeIndexArray.back(),
                      levels = pass->levels.Count();  // pro prizes follow the free ones
            // Indexes below the number of levels are free prizes, and those from there on are pro
            // prizes for the same levels. With 50 levels, index 9 is the free prize of level 10
            // and index 59 gives 59 - 50 + 1, also level 10.
            payload["TorvexPassLevel"] = Text((index < levels ? index : index - levels) + 1);
            payload["WithPreviousProRewards"] = YesNo(claimedAllPrizes);
        }
        AddPrizeItemsPayload(payload, prizes, refunds, "Item");
    });
}

void Analytics::TorvexPass::ChallengeComplete(const Pass& pass, const PlayerData& playerData, int level,
                                              const Goal& goal, bool isWeekly) {
    if (!pass || !playerData) return;
    Report("Battle.Pass.Challenge.Complete", [&](Payload& payload) {
        payload["SeasonID"] = pass->id.ToString();
        payload["TorvexPassTotalPoints"] = Text(playerData->currentPoints);
        payload["TorvexPassLevel"] = Text(level);
        payload["ChallengeMode"] = Text(goal.type);
        payload["ChallengeName"] = goal.goalString;
        payload["TorvexPassPointsEarned"] = Text(goal.pointsWorth);
        payload["ChallengeType"] = isWeekly ? "Weekly" : "Daily";
        // Daily goals have no week, so only weekly ones get the week and the number finished in
        // it. The goal is looked up in the player's weekly progress.
        if (isWeekly) AddWeeklyChallengePayload(payload, *pass, playerData->weeklyGoalProgress, goal);
    });
}

// ---------------------------------------------------------------- clubs

void Analytics::Clubs::Join(const Club& club) { ReportClub("Clubs.Join", club); }
void Analytics::Clubs::Share(const Club& club) { ReportClub("Clubs.ID.Share", club); }

void Analytics::Clubs::Created(const Club& club, int goldCost) {
    ReportClub("Clubs.Created", club, [&](Payload& payload) { payload["GoldCost"] = Text(goldCost); });
}

// Covers leaving freely and being removed, told apart only by the reason at the end. The points
// and position come from the caller, while the number of members is read from the club.
void Analytics::Clubs::Leave(bool kicked, const Club& club, int64_t clubPoints, int64_t userPoints,
                             int leaderboardPos) {
    ReportClub("Clubs.Member.Leave", club, [&](Payload& payload) {
        AddClubMembers(payload, club);
        payload["Club.Total.Points"] = Text(clubPoints);
        payload["Club.Player.Points"] = Text(userPoints);
        payload["Club.Leaderboard.Position"] = Text(leaderboardPos);
        payload["Player.Leave.Reason"] = kicked ? "Removed" : "Left";
    });
}

// Names the removed member by ID and points under keys of its own, where Leave uses the
// Club.Player keys and a reason.
void Analytics::Clubs::Kicked(const Club& club, const Guid& memberID, int64_t memberPoints) {
    ReportClub("Clubs.Member.Kicked", club, [&](Payload& payload) {
        AddClubMembers(payload, club);
        payload["Club.Kicked.ID"] = memberID.ToString();
        payload["Club.Kicked.Points"] = Text(memberPoints);
    });
}

void Analytics::Clubs::ClubPointsReceived(const Club& club, int64_t pointsReceived,
                                          const Shared<ClubSeason>& season) {
    ReportClub("Clubs.Points.Received", club, [&](Payload& payload) {
        payload["Points.Received"] = Text(pointsReceived);
        // Crossed, and the readers of the data expect it so.
        payload["Points.Source"] = NameOf(Get()->ContextCategory());
        payload["Points.Category"] = NameOf(Get()->ContextSource());
        // The season is optional: without one the points are still reported, only without its ID
        // and name.
        if (season)
            SetAll(payload, {{"Club.Season.ID", season->id.ToString()}, {"Club.Season.Name", season->name}});
    });
}

void Analytics::Clubs::SeasonRewards(const Club& club, int clubPoints, int clubPos, int64_t playerPoints,
                                     int64_t playerPos, const Guid& seasonId,
                                     const Shared<ClubSeason>& season, int rewardTierIndex,
                                     const Shared<Prizes>& seasonPrizes,
                                     const Shared<Refunds>& seasonRefunds) {
    ReportClub("Clubs.Season.Rewards", club, [&](Payload& payload) {
        payload["Club.Total.Points"] = Text(clubPoints);
        payload["Club.Leaderboard.Position"] = Text(clubPos);
        payload["Club.Player.Points"] = Text(playerPoints);
        payload["Club.Player.Season.Position"] = Text(playerPos);
        AddClubMembers(payload, club);
        // The ID is an argument of its own, so it is reported even when the season's details are
        // not at hand. The name needs the season itself.
        payload["Club.Season.ID"] = seasonId.ToString();
        if (season) payload["Club.Season.Name"] = season->name;
        // The index counts from zero and the reported tier from one, so index 0 becomes "Tier1". A
        // negative index stands for no tier, and then the key is left out, as it is without a
        // season.
        if (season && rewardTierIndex >= 0)
            payload["Club.Season.Prize.Tier"] = Format("Tier{0}", rewardTierIndex + 1);
        AddPrizeItemsPayload(payload, seasonPrizes, seasonRefunds, "Item");
    });
}

}  // namespace torvex::game
