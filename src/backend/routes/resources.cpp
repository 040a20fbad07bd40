// Upgrade resources: bought for gold at any time, or cheaper from the shop's one offer.
#include "backend/economy.h"
#include "backend/routes.h"
#include "core/time_text.h"
#include "game/data/api/inventory.h"
#include "game/data/cars/car_rules.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {

using namespace game;

namespace {

// The key of the one saved shop offer. BuyFromResourceShop and DebugResetResourceShop write it,
// and RunningOffers reads it.
constexpr const char* kState = "state";

Shared<UpgradeResourcesData> ResourceRow(const Guid& resourceId) {
    const Shared<UpgradeResourcesData> resource = CarUpgradesDatabase::GetResource(resourceId);
    if (!resource) Refuse(404, "There is no such resource");
    return resource;
}

// Shared by BuyResource and BuyResources, which let only amounts of 1 or more through. A negative
// one would turn the price round and take resources away in ChangeResource.
Shared<UserResource> BuyForGold(Call& call, const Guid& resourceId, int32_t amount) {
    const Shared<UpgradeResourcesData> resource = ResourceRow(resourceId);
    call.Require(resource->purchasable, "This resource is not for sale");
    // Widened before the multiplication: 50,000 pieces at 50,000 gold make 2,500,000,000, more
    // than an int32_t holds. Currency is qualified because game has one too.
    call.Pay(backend::Currency::Gold, int64_t{amount} * resource->goldprice, "resource");
    return ChangeResource(call, resourceId, amount);
}

Shared<UpdateResourceResponse> BuyResource(Call& call, const BuyResourceRequest& request) {
    if (request.amount < 1) Refuse(400, "The amount must be at least 1");
    const auto response = Make<UpdateResourceResponse>();
    response->userResource = BuyForGold(call, request.resourceId, request.amount);
    return response;
}

// An upgrade's list also names the resources of which nothing is missing.
Shared<UpdateResourcesResponse> BuyResources(Call& call, const BuyResourcesRequest& request) {
    // The loop below uses one index for both lists, so their lengths must agree.
    if (request.resourceIds.size() != request.amounts.size()) Refuse(400, "Each resource needs one amount");
    const auto response = Make<UpdateResourcesResponse>();
    response->userResources = List<Shared<UserResource>>::New();
    for (size_t i = 0; i < request.amounts.size(); ++i) {
        if (request.amounts[i] < 0) Refuse(400, "An amount is below 0");
        // An amount of 0 is skipped and not refused: {3, 0, 2} buys two resources and puts two
        // records into the answer.
        if (request.amounts[i] > 0)
            response->userResources.Add(BuyForGold(call, request.resourceIds[i], request.amounts[i]));
    }
    return response;
}

Shared<UpdateResourceResponse> DebugAddResource(Call& call, const AddResourceRequest& request) {
    const auto held = call.Item<UserResource>(request.resourceId);
    // A full holding asks for a change of 0, which ChangeResource accepts and answers with the
    // record as it is. Asking for 1 would be refused.
    const bool isFull = held && held->amount >= ResourceRow(request.resourceId)->maxamount;
    const auto response = Make<UpdateResourceResponse>();
    response->userResource = ChangeResource(call, request.resourceId, isFull ? 0 : 1);
    return response;
}

// ---------------------------------------------------------------- the shop

struct ResourceOfferRow {
    // One row of the table ResourceShop. The hours of a tier's first row set the length of a turn
    // for all its rows.
    REGISTERED_VALUE(ResourceOfferRow)
    int32_t roadtier = 0, grade = 0, price = 0, amountAvailable = 0, hours = 0;
    std::string currencyType;
};
DESCRIBE_VALUE(ResourceOfferRow) {
    MEMBER_KEYS(roadtier, grade, price, amountAvailable, hours, currencyType);
}

}  // namespace

// A tier's rows take turns, and each round of them is for the next part. So the offer follows from the clock alone. Each
// day begins one further on: who plays at the same hour every day sees all of them.
Shared<ResourceShopData> ScheduledResourceOffer(const Call& call, int32_t roadTier) {
    // erase_if keeps the order of the rows, and that order is the order of their turns.
    std::vector<ResourceOfferRow> rows = call.GetTables().Rows<ResourceOfferRow>("ResourceShop");
    std::erase_if(rows, [&](const ResourceOfferRow& row) { return row.roadtier != roadTier; });
    // Without this check, no rows or hours of 0 would lead to a division by zero below.
    if (rows.empty() || rows.front().hours < 1)
        throw ContentError(Format("ResourceShop has no offer for road tier {0}", roadTier));

    const int64_t ticksPerTurn = rows.front().hours * Duration::FromSeconds(3600).Ticks();
    const auto turn = static_cast<size_t>(call.Now().Ticks() / ticksPerTurn);
    // Turns are counted from tick 0 of the clock, and each full day adds one more step. With 8
    // hours and 3 rows, turns 0 to 6 take steps 0, 1, 2, 4, 5, 6, 8, so three days begin with rows
    // 0, 1 and 2.
    const size_t day = turn * static_cast<size_t>(rows.front().hours) / 24, step = turn + day;
    const ResourceOfferRow& row = rows[step % rows.size()];
    // Read from left to right: first the number of full rounds, then its place among the types.
    // Step 7 of 3 rows is row 1 in round 2.
    const CarUpgradeType type =
        CarRules::kCarUpgradeTypes[step / rows.size() % CarRules::kNumCarUpgradeTypes];

    const auto offer = Make<ResourceShopData>();
    offer->resourceId = CarUpgradesDatabase::GetResources(type, row.grade, CarClass::None,
                                                          Manufacturer::None)[Manufacturer::None]
                            .First()
                            ->id;
    offer->currencyType = row.currencyType;
    offer->price = row.price;
    offer->amountAvailable = row.amountAvailable;
    // The end of this turn is the start of the next: with 8 hours, turn 3 ends at hour 32.
    // RunningOffers lets a saved offer go at that moment.
    offer->dateNextAvailable = DateTime(static_cast<int64_t>(turn + 1) * ticksPerTurn, DateTime::Kind::Utc);
    return offer;
}

namespace {

// The offer that the player has bought from stays until it ends. Before that, the offer of each open road tier counts,
// the highest first: a tier that opens must not spoil the offer on the screen.
std::vector<Shared<ResourceShopData>> RunningOffers(Call& call) {
    // The saved offer carries amountPurchased, so what was bought keeps counting until the offer
    // ends. At dateNextAvailable itself it no longer counts.
    const auto begun = call.Item<ResourceShopData>(kState);
    if (begun && call.Now() < begun->dateNextAvailable) return {begun};

    std::vector<Shared<ResourceShopData>> offers;
    // Inserting at the front turns the order of the items round, so the highest tier comes first
    // as long as Items lists the tiers upwards. Without a road tier the list stays empty.
    for (const Shared<UserTier>& tier : call.Items<UserTier>())
        if (tier->carClass == CarClass::Road)
            offers.insert(offers.begin(), ScheduledResourceOffer(call, tier->tierIndex));
    return offers;
}

// Looking doesn't save anything. The offer is held only by a purchase or the reset.
Shared<ResourceShopGetResponse> GetResourceShop(Call& call) {
    const auto response = Make<ResourceShopGetResponse>();
    response->resourceShopData = ResourceOfferOf(call);
    return response;
}

Shared<ResourceShopBuyResponse> BuyFromResourceShop(Call& call, const ResourceShopBuyRequest& request) {
    if (request.amount < 1) Refuse(400, "The amount must be at least 1");
    const std::vector<Shared<ResourceShopData>> offers = RunningOffers(call);
    // The price must match as well, so the player pays what his screen showed or nothing.
    const auto found = std::ranges::find_if(offers, [&](const Shared<ResourceShopData>& offer) {
        return offer->resourceId == request.resourceId && offer->price == request.price;
    });
    call.Require(found != offers.end(), "This offer has ended");
    ResourceShopData& offer = **found;
    // With 10 available and 7 bought, 3 more pass and 4 don't.
    call.Require(request.amount <= offer.amountAvailable - offer.amountPurchased, "This offer is sold out");

    const auto currency = CurrencyOfKey(game::Currency::GetCurrencyServerName(OrEmpty(offer.currencyType)));
    call.Pay(currency.value(), int64_t{request.amount} * offer.price, "resource shop");
    offer.amountPurchased += request.amount;
    // From here on RunningOffers returns this offer alone until it ends, even if a higher tier
    // opens.
    call.SaveItem(kState, offer);

    const auto response = Make<ResourceShopBuyResponse>();
    response->resourceShopData = *found;
    response->userResource = ChangeResource(call, offer.resourceId, request.amount);
    return response;
}

// Saves the current offer with nothing bought, which also holds it as a purchase would.
Shared<ResourceShopResetPurchasesResponse> DebugResetResourceShop(Call& call,
                                                                  const ResourceShopResetRequest&) {
    const auto response = Make<ResourceShopResetPurchasesResponse>();
    response->resourceShopData = ResourceOfferOf(call);
    response->resourceShopData->amountPurchased = 0;
    call.SaveItem(kState, *response->resourceShopData);
    return response;
}

}  // namespace

// The one place here where a holding changes. A negative change takes, a positive one gives, and 0
// returns what is held.
Shared<UserResource> ChangeResource(Call& call, const Guid& resourceId, int64_t change) {
    const Shared<UpgradeResourcesData> row = ResourceRow(resourceId);
    const auto held = call.ItemOrNew<UserResource>(resourceId);
    const int64_t total = held->amount + change;
    call.Require(total >= 0, "Not enough resources: " + row->displayname);
    // The maximum binds only when something is added. Someone with 120 of at most 100 can still
    // spend 10, but can't gain 1.
    call.Require(change <= 0 || total <= row->maxamount, "You can't hold that many");

    held->resourceId = resourceId;
    held->amount = static_cast<int32_t>(total);
    // A holding of 0 is removed, so a saved record has an amount of at least 1.
    if (total > 0)
        call.SaveItem(resourceId, *held);
    else
        call.RemoveItem<UserResource>(resourceId);
    // Only what came in: a change of -5 or 0 leaves 0 here.
    held->addedAmount = static_cast<int32_t>(std::max<int64_t>(change, 0));
    return held;
}

// The offer held by a purchase, or else that of the highest road tier; null when no road tier is
// open.
Shared<ResourceShopData> ResourceOfferOf(Call& call) {
    const std::vector<Shared<ResourceShopData>> offers = RunningOffers(call);
    return offers.empty() ? nullptr : offers.front();
}

void AddResourceRoutes(Routes& routes) {
    routes.Add(Api::BuyResource, &BuyResource);
    routes.Add(Api::BuyResources, &BuyResources);
    routes.Add(Api::GetResourceShop, &GetResourceShop);
    routes.Add(Api::BuyFromResourceShop, &BuyFromResourceShop);
    routes.Add(Api::DebugAddResource, &DebugAddResource);
    routes.Add(Api::DebugResetResourceShop, &DebugResetResourceShop);
}

}  // namespace torvex::backend
