// Crates for keys, and what watched adverts pay.
#include "backend/adverts.h"
#include "backend/routes.h"
#include "game/data/api/inventory.h"
#include "game/data/api/offers.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {
namespace {

using namespace game;

// The same for every player, while the cash for an advert depends on the tier.
constexpr int32_t kGoldPerAdvert = 3;

backend::Currency KeysFor(LootType type) {
    using enum backend::Currency;
    switch (type) {
        case LootType::Gold: return GoldKeys;
        case LootType::Silver: return SilverKeys;
        case LootType::Bronze: return BronzeKeys;
        case LootType::Resource: return ResourceKeys;
        case LootType::Fusion: return FusionKeys;
        // Refuse doesn't return, so no value is needed here. As the key is chosen while the
        // payment is being prepared, such a crate is never paid for or opened.
        default: Refuse(409, "No key opens this crate");
    }
}

Shared<LootCrateResponse> BuyLootCrate(Call& call, const BuyLootCrateRequest& request) {
    const Shared<LootCrateData> crate = LootCratesDatabase::GetLootCrateByGUID(request.lootCrateId);
    if (!crate) Refuse(404, "There is no such crate");
    // The request only says "keys". Which kind is taken follows from the type of the crate.
    if (request.currencyType != "keys") Refuse(400, "Crates are opened with keys");
    // A price of zero counts as not for sale, so this route never opens a crate for nothing.
    call.Require(crate->m_purchasable && crate->m_keyPrice > 0, "This crate isn't for sale");
    call.Pay(KeysFor(crate->m_type), crate->m_keyPrice, "crate");

    const auto response = Make<LootCrateResponse>();
    // OpenCrate gives the prizes back and writes the refunds straight into the response.
    response->lootCratePrizes = call.OpenCrate(crate->m_ID, response->refunds);
    return response;
}

// ---------------------------------------------------------------- adverts

Shared<AdFuelResponse> FuelForAd(Call& call, const AdRewardRequest&) {
    const auto response = Make<AdFuelResponse>();
    // The advert is counted before the fuel is added, so an advert that WatchAd refuses pays
    // nothing.
    response->rewardedAd = WatchAd(call, "Fuel");
    response->fuel = call.AddFuel(kFuelPerAdvert);
    return response;
}

Shared<AdGoldResponse> GoldForAd(Call& call, const AdRewardRequest&) {
    const auto response = Make<AdGoldResponse>();
    response->rewardedAd = WatchAd(call, "Gold");
    // The amount in the answer is also the one handed to Give, so the two can't differ.
    response->gold = kGoldPerAdvert;
    call.Give(backend::Currency::Gold, response->gold, "advert");
    return response;
}

// Each advert of a period pays the next amount of the player's tier; the one after the last brings the crate.
Shared<AdCashResponse> CashForAd(Call& call, const AdRewardRequest&) {
    const auto response = Make<AdCashResponse>();
    const RewardedAd& ad = *(response->rewardedAd = WatchAd(call, "Cash"));
    // The tier is the number of the player's road tiers: three UserTier items of the Road class
    // make it 3. Other classes don't count.
    const auto tier = static_cast<int32_t>(std::ranges::count(
        call.Items<UserTier>(), CarClass::Road, [](const Shared<UserTier>& one) { return one->carClass; }));
    const Shared<LadderRewardedAdGameConfig> ladder = CashLadderOf(*ad.config, tier);
    call.Require(ladder != nullptr, "There are no adverts for your tier");

    // The count already includes the advert just watched, hence the minus one. With three amounts,
    // counts 1 to 3 pay entries 0 to 2; a count of 4 gives step 3, which is past the list and
    // opens the crate.
    const int step = ad.playerdata->numAdsWatched - 1;
    if (step < ladder->rewardAmount.Count()) {
        response->cash = response->rewardAmount = ladder->rewardAmount[step];
        call.Give(backend::Currency::Cash, response->cash, "advert");
    } else {
        response->lootCratePrizes = call.OpenCrate(ladder->lootCrateId, response->refunds);
    }
    return response;
}

// ---------------------------------------------------------------- for developers

template <class Change>
Shared<AdResponse> ChangeProgress(Call& call, const AdTypeRequest& request, Change change) {
    for (const std::string type : {"Fuel", "Gold", "Cash", "PVGRematch", "PVGTicket", "Rematch"}) {
        // Only the name from the list is put in lower case, not the request. So "pvgticket"
        // matches "PVGTicket", while a request that says "PVGTicket" does not.
        if (!std::ranges::equal(type, request.adType, {}, [](char c) { return std::tolower(c); })) continue;
        const auto response = Make<AdResponse>();
        RewardedAd& ad = *(response->rewardedAd = Make<RewardedAd>());
        ad.config = AdConfigOf(call, type);
        // The response and the change share one progress object, so the answer shows what is saved
        // below. It is saved under the spelling of the list, not that of the request.
        change(*(ad.playerdata = AdProgressOf(call, type)));
        call.SaveItem(type, *ad.playerdata);
        return response;
    }
    Refuse(400, "The request has a wrong adType");
}

Shared<AdResponse> DebugRemoveAdCooldown(Call& call, const AdTypeRequest& request) {
    // The count stays, so the next cash advert goes on with the next amount.
    return ChangeProgress(call, request, [](AdProgress& progress) { progress.lastAdWatched.reset(); });
}

Shared<AdResponse> DebugResetAdCapPeriod(Call& call, const AdTypeRequest& request) {
    return ChangeProgress(call, request, [](AdProgress& progress) {
        // Here the count goes too, so cash adverts begin again at the first amount.
        progress.firstAdWatchedInPeriod = progress.lastAdWatched = std::nullopt;
        progress.numAdsWatched = 0;
    });
}

}  // namespace

void AddCrateAndAdvertRoutes(Routes& routes) {
    routes.Add(Api::BuyLootCrate, &BuyLootCrate);
    routes.Add(Api::FuelForAd, &FuelForAd);
    routes.Add(Api::GoldForAd, &GoldForAd);
    routes.Add(Api::CashForAd, &CashForAd);
    routes.Add(Api::DebugRemoveAdCooldown, &DebugRemoveAdCooldown);
    routes.Add(Api::DebugResetAdCapPeriod, &DebugResetAdCapPeriod);
}

}  // namespace torvex::backend
