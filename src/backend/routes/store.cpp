// A stand-in for an app store, which takes no money, and the crediting of its receipts.
// A purchase goes from sold to credited to confirmed. What may not be bought is refused at the sale.
#include "game/data/api/store.h"

#include "backend/offers.h"
#include "backend/routes.h"
#include "backend/rules/live_data.h"
#include "backend/season.h"
#include "backend/smash_entries.h"
#include "core/crypto.h"
#include "core/number_text.h"
#include "core/text.h"
#include "game/data/wire/user_car.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {
namespace {

using namespace game;
using backend::Currency;

// In seconds. OpenPurchases turns a deferred purchase into a sold one after this time.
constexpr double kSecondsUntilPaidLater = 120;
// Cast to the type of the player's flags, so it can be tested and set there directly.
constexpr int64_t kUpgradedFuel = static_cast<int64_t>(TorvexRacingUserAppProfileFlags::UpgradedFuel);

// The products of the season pass.
struct TorvexPass {
    // These ids must match those in the StoreProducts table. The code tells the three passes apart
    // by them, as all share the item "TorvexPass".
    static constexpr std::string_view kPro = "torvex_racing_torvex_pass_pro";
    static constexpr std::string_view kVeteran = "torvex_racing_torvex_pass_veteran";
    static constexpr std::string_view kVeteranUpgrade = "torvex_racing_torvex_pass_veteran_upgrade";
};

// A row of StoreRegions.csv. The first one serves all other countries.
struct RegionRow {
    REGISTERED_VALUE(RegionRow)
    std::string countries, currency;
    double rate = 1;      // to a US dollar
    std::string pattern;  // around the whole units {0} and the cents {1}
};
// The members listed here are the ones read from the table, so a new column needs a member above
// and its name here.
DESCRIBE_VALUE(RegionRow) { MEMBER_KEYS(countries, currency, rate, pattern); }

const std::vector<StoreProductRow>& Catalogue(const Call& call) {
    return call.GetTables().Rows<StoreProductRow>("StoreProducts");
}

// Returns a reference into the table's rows, not a copy.
const StoreProductRow& ProductOf(const Call& call, const std::string& id) {
    const auto product = std::ranges::find(Catalogue(call), id, &StoreProductRow::id);
    if (product == Catalogue(call).end()) Refuse(404, "There is no such product");
    return *product;
}

Shared<CarData> CarOf(const StoreProductRow& product) {
    // A car can have a second product id for its sale, SaleIAPid. RequireSale tells the two apart
    // afterwards.
    const Shared<CarData> car = CarDatabase::GetByIAPId(product.id);
    if (!car) Refuse(404, "There is no such car");
    return car;
}

// ---------------------------------------------------------------- goods

bool IsOwned(Call& call, const StoreProductRow& product) {
    if (product.item == "Fuel") return call.player.flags & kUpgradedFuel;
    if (product.item == "SuperBoost") {
        // A tier that isn't open yet has no record and counts as not owned. RequireForSale then
        // refuses it for its own reason.
        const auto tier = call.Item<UserTier>(TierId(CarClass::Road, product.tier));
        return tier && tier->purchasedSuperBoost;
    }
    if (product.item == "TorvexPass") {
        const BattlePassPlayerData& pass = *SeasonOf(call).progress;
        // Whoever has the pro pass already owns both full passes, but can still buy the upgrade
        // until the pass is a veteran one.
        return product.id == TorvexPass::kVeteranUpgrade ? pass.isVeteran : pass.isPro;
    }
    // Currencies, smash entries and offers are never owned, so they can be bought again as far as
    // the other checks allow.
    if (product.item != "Car") return false;
    // Compares families instead of single cars: owning one model of a family blocks the products
    // of its other models.
    return std::ranges::any_of(call.Items<UserCar>(),
                               [family = CarOf(product)->FamilyName](const auto& owned) {
                                   const Shared<CarData> model = CarDatabase::GetByGUID(owned->carId);
                                   return model && model->FamilyName == family;
                               });
}

// Cheaper products are sold as long as their sale runs.
void RequireSale(const Call& call, const StoreProductRow& product) {
    const Tables& tables = call.GetTables();
    const DateTime now = call.Now();
    // Only gold products whose id ends in "_offer" depend on the gold sale. Ordinary packs pass.
    if (product.item == "Gold" && product.id.ends_with("_offer"))
        call.Require(IsGoldOnSale(tables, now), "This sale is over");
    if (product.item != "Car") return;
    const Shared<CarData> car = CarOf(product);
    call.Require(CanBuyCarYet(tables, car->Guid, now), "This car is not for sale yet");
    // The car's normal product passes on the first half. The sale product needs a running sale.
    call.Require(product.id != car->SaleIAPid || IsCarOnSale(tables, car->Guid, now), "This sale is over");
}

void RequireForSale(Call& call, const StoreProductRow& product) {
    // Customer leaves an empty player when the device is unknown or its player can't be loaded.
    // This refuses the sale before the checks below read that player's data.
    call.Require(call.player.id.IsValid(), "Nobody is playing on this device");
    RequireSale(call, product);
    call.Require(!IsOwned(call, product), "You have this already");
    if (product.item == "Offer")
        call.Require(bool(OfferOfProduct(call, product.id, false)), "This offer is over");
    // The boost is stored in the tier's record, so there must be one to put it in.
    if (product.item == "SuperBoost")
        call.Require(bool(call.Item<UserTier>(TierId(CarClass::Road, product.tier))),
                     "This tier isn't open yet");
    if (product.id == TorvexPass::kVeteranUpgrade)
        call.Require(SeasonOf(call).progress->isPro, "This needs the pro pass");
    // Holds for both ways to the veteran pass. With a limit of 40 in the table, level 40 can still
    // buy and level 41 can't.
    if (product.id == TorvexPass::kVeteran || product.id == TorvexPass::kVeteranUpgrade)
        call.Require(LevelsOf(call.GetTables()).LevelAt(SeasonOf(call).progress->currentPoints) <=
                         call.GetTables().Number("SeasonPass", "maxLevelVeteranPassCanBeClaimed"),
                     "You have come too far for this pass");
    if (product.item == "SmashEntry") {
        // Refuses by itself when no event of this tier runs, so event is never null below.
        const Shared<SmashEvent> event = FindSmashEvent(call, product.tier);
        const auto entry = call.Item<SmashEventPlayerData>(event->id);
        // The player must have entered the event and used up the free run. A missing entry is
        // refused with the same words.
        call.Require(entry && !entry->hasFreeRun, "Your first run is free");
        call.Require(entry->prizesWon.Count() < event->prizes.Count(), "You have won all there is");
        // GivePaidRun would refuse a second waiting run too, but only after the sale; asking here
        // keeps it from being sold.
        call.Require(!entry->hasPaidRun, kRunWaits);
    }
}

// Doesn't repeat the checks of RequireForSale, as the credit may come long after the sale. Only
// what the goods themselves need is asked again. The filled fields of the response show later what
// was bought, and BringUpToDate relies on them.
Shared<StoreCreditResponse> GiveGoods(Call& call, const StoreProductRow& product) {
    static const TextMap<Currency> kCurrencies{{"Cash", Currency::Cash},
                                               {"Gold", Currency::Gold},
                                               {"GoldKey", Currency::GoldKeys},
                                               {"SilverKey", Currency::SilverKeys},
                                               {"BronzeKey", Currency::BronzeKeys},
                                               {"ResourceKey", Currency::ResourceKeys},
                                               {"FusionKey", Currency::FusionKeys}};
    const auto response = Make<StoreCreditResponse>();
    // Products whose item is a currency all take this way. A new one needs only a line in the map
    // above.
    if (const auto currency = kCurrencies.find(product.item); currency != kCurrencies.end()) {
        call.Require(product.quantity > 0, "There is nothing in this pack");
        call.Give(currency->second, product.quantity, "store");
    } else if (product.item == "Car") {
        response->userCars = {call.GiveCar(CarOf(product)->Guid, CarReceivedSource::IAP)};
    } else if (product.item == "Fuel") {
        call.player.flags |= kUpgradedFuel;
        response->fuel = call.AddFuel();
    } else if (product.item == "SuperBoost") {
        const ItemId id = TierId(CarClass::Road, product.tier);
        response->userTier = call.Item<UserTier>(id);
        // The tier was there at the sale, but the record is about to be written to, so it is asked
        // for again.
        call.Require(bool(response->userTier), "This tier isn't open yet");
        response->userTier->purchasedSuperBoost = true;
        call.SaveItem(id, *response->userTier);
    } else if (product.item == "TorvexPass") {
        // True for the veteran pass and for the upgrade, false for the plain pro pass.
        UnlockPass(call, product.id != TorvexPass::kPro);
        response->battlePassPlayerData = SeasonOf(call).progress;
    } else if (product.item == "SmashEntry") {
        // Not FindSmashEvent: the event may have ended between sale and credit, and the run
        // belongs to the one the player had entered.
        const Shared<SmashEvent> event = SmashEventOfPurchase(call, product.tier);
        response->smashPlayerData = GivePaidRun(call, *event);
        response->raceToken = OpenSmashRace(call, event->id);
    } else if (product.item == "Offer") {
        const Shared<OfferReceipt> receipt = OfferOfProduct(call, product.id, true);
        // A sheet that can't be read throws, and the purchase waits; a refusal gives the money back.
        if (!receipt)
            for (const char* sheet : {"Offers", "OfferImages", "OfferDrops"}) call.GetTables().Cells(sheet);
        // Reached with no receipt only if the three sheets could be read, so the offer is really
        // gone and not just unreadable.
        call.Require(bool(receipt), "This offer is over");
        response->claimOfferResponse = GiveOffer(call, receipt);
    } else {
        Refuse(409, "This can't be credited");
    }
    // Each branch that gives something ends here, while the refusing ones never do, so only a
    // credited purchase sets the flag.
    call.player.flags |= static_cast<int64_t>(TorvexRacingUserAppProfileFlags::Spender);
    return response;
}

// A repeat may come much later; old copies would turn the player's state back.
void BringUpToDate(Call& call, StoreCreditResponse& response) {
    response.claimOfferResponse = nullptr;  // what it gave has come with the sync
    // Only fields that the first answer had are filled anew, so a repeat never shows goods of
    // another kind.
    if (response.fuel) response.fuel = call.FuelRecord();
    if (response.battlePassPlayerData) response.battlePassPlayerData = SeasonOf(call).progress;
    if (response.userTier)
        response.userTier = call.Item<UserTier>(TierId(CarClass::Road, response.userTier->tierIndex));
    if (response.smashPlayerData)
        response.smashPlayerData = call.Item<SmashEventPlayerData>(response.smashPlayerData->eventId);
    // The token is worth something only while the paid run waits. Once EndRace has used the run
    // up, the old token belongs to a closed race and is left out.
    response.raceToken = response.smashPlayerData && response.smashPlayerData->hasPaidRun
                             ? FindSmashRace(call, response.smashPlayerData->eventId)
                             : std::nullopt;
    // A car the player no longer has comes back as null, and the next line takes it out of the
    // list.
    for (Shared<UserCar>& car : response.userCars) car = call.Item<UserCar>(car->userCarId);
    if (response.userCars.Exists()) std::erase(response.userCars.All(), nullptr);
}

// ---------------------------------------------------------------- receipts

std::string PurchaseData(const std::string& transactionId, const std::string& productId) {
    // Credit builds this text again and compares it letter by letter, so sale and credit must both
    // use this function. A change to its form makes receipts already handed out invalid.
    return ToJson(JsonObject{{"orderId", transactionId}, {"productId", productId}});
}

std::string Signature(const Call& call, const std::string& purchaseData) {
    // Only the server has the key, so only it can make a valid signature. The word in front keeps
    // receipts apart from other texts signed with the same key.
    return ToBase64(HmacSha256(call.GetKeys().server, "receipt " + purchaseData));
}

Shared<StorePurchase> Receipt(const Call& call, std::string transactionId, std::string productId,
                              PurchaseState state) {
    const auto purchase = Make<StorePurchase>();
    purchase->transactionId = std::move(transactionId);
    purchase->productId = std::move(productId);
    purchase->state = state;
    // Without data and signature a deferred purchase can't be credited. The device gets a full
    // receipt when it asks again after the wait.
    if (state == PurchaseState::Deferred) return purchase;
    purchase->purchaseData = PurchaseData(purchase->transactionId, purchase->productId);
    purchase->signature = Signature(call, purchase->purchaseData);
    return purchase;
}

void SetState(Call& call, const std::string& transactionId, PurchaseState state) {
    call.store.Do("UPDATE purchase SET state = ? WHERE id = ?", static_cast<int>(state), transactionId);
}

// ---------------------------------------------------------------- the store

// Returns the device's key; its player is only read.
std::string Customer(Call& call, const std::string& deviceId) {
    if (deviceId.size() < 16 || deviceId.size() > 128) Refuse(400, "This is no device");
    // The device is known in the tables by this hash only. It is what the other functions here
    // call the device.
    const std::string device = ToHex(Sha256(deviceId));
    std::optional<Guid> player;
    call.store.One(
        "SELECT player FROM device WHERE hash = ?", [&](const Row& row) { player = row.Id(0); },
        Blob{device});
    // A device without a player gets an empty one instead of a refusal, so it can still see the
    // products and prices.
    if (player) call.player = Player::Load(call.store, *player).value_or(Player());
    return device;
}

List<Shared<StorePurchase>> OpenPurchases(Call& call, const std::string& device) {
    // A time in the future is set back to now. Otherwise a deferred purchase would wait until the
    // clock had caught up, and then another 120 seconds.
    call.store.Do(
        "UPDATE purchase SET time = ? WHERE device = ? AND state < ? AND time > ?",  // a wrong clock
        call.Now().Ticks(), Blob{device}, static_cast<int>(PurchaseState::Confirmed), call.Now().Ticks());
    // No timer runs for this: the step is made whenever the open purchases are asked for. Ordered
    // at 10:00:00, a purchase counts as sold for a request at 10:02:00 or later.
    call.store.Do("UPDATE purchase SET state = ? WHERE device = ? AND state = ? AND time <= ?",
                  static_cast<int>(PurchaseState::Sold), Blob{device},
                  static_cast<int>(PurchaseState::Deferred),
                  call.Now().AddSeconds(-kSecondsUntilPaidLater).Ticks());
    const auto purchases = List<Shared<StorePurchase>>::New();
    const auto add = [&](const Row& row) {
        // The signature isn't stored but worked out again. The same id and product always give the
        // same one, so a receipt handed over twice is identical.
        purchases.Add(Receipt(call, row.Text(0), row.Text(1), static_cast<PurchaseState>(row.Number(2))));
    };
    // Counts on each open state having a lower number than Confirmed. A new state must be placed
    // with that in mind.
    call.store.Each("SELECT id, product, state FROM purchase WHERE device = ? AND state < ? ORDER BY time",
                    add, Blob{device}, static_cast<int>(PurchaseState::Confirmed));
    return purchases;
}

Shared<StoreProductsResponse> ListProducts(Call& call, const StoreProductsRequest& request) {
    // The key isn't needed here, but the call sets the player that IsOwned asks about below.
    Customer(call, request.deviceId);
    const auto& regions = call.GetTables().Rows<RegionRow>("StoreRegions");
    const auto found = std::ranges::find_if(regions, [&](const RegionRow& region) {
        // Compares whole codes between the spaces, so a part of a code never matches.
        return std::ranges::count(Split(region.countries, ' '), request.country) > 0;
    });
    const RegionRow& region = found == regions.end() ? regions.front() : *found;

    const auto response = Make<StoreProductsResponse>();
    for (const StoreProductRow& product : Catalogue(call)) {
        const auto price = TryParseNumber<double>(product.price);
        // A car product without its car has to be left out here: IsOwned would refuse it through
        // CarOf, and the player would get no list at all.
        if (!price || (product.item == "Car" && !CarDatabase::GetByIAPId(product.id))) continue;
        // Prices end in 99 everywhere, but for what is free.
        const int cents = std::max(static_cast<int>(std::ceil(*price * region.rate)) * 100 - 1, 0);
        // A price of 4.99 at a rate of 0.9 is 4.491, rounded up to 5, then 500 - 1 = 499 cents,
        // shown as 4 and 99. A price of 0 gives -1, raised to 0, and shows as 0 and 00.
        response->products.push_back({product.id, request.language == "de" ? product.de : product.en,
                                      Format(region.pattern, cents / 100, Format("{0:D2}", cents % 100)),
                                      region.currency, cents / 100.0,
                                      !product.consumable && IsOwned(call, product)});
    }
    return response;
}

// While a purchase of the product is open, that one is handed over again and nothing new is sold.
Shared<StorePurchase> Buy(Call& call, const StoreBuyRequest& request) {
    // Comes first because it also sets the player, whom RequireForSale checks further down.
    const std::string device = Customer(call, request.deviceId);
    const StoreProductRow& product = ProductOf(call, request.productId);
    const PurchaseState state =
        request.payLater.value_or(false) ? PurchaseState::Deferred : PurchaseState::Sold;
    for (const Shared<StorePurchase>& open : OpenPurchases(call, device)) {
        if (open->productId != product.id) continue;
        // The goods were given already, so this purchase is closed and the loop goes on. If no
        // other is open, a new one can be sold.
        if (open->state == PurchaseState::Credited) {  // only its confirmation was lost
            SetState(call, open->transactionId, PurchaseState::Confirmed);
            continue;
        }
        // Already paid for but not yet credited: the same receipt goes out again, so the player
        // doesn't pay twice.
        if (open->state != PurchaseState::Deferred) return open;
        // A deferred purchase takes the way of paying now chosen. Without payLater it is sold at
        // once; with it, it stays deferred and keeps its first time, so the wait doesn't start
        // over.
        SetState(call, open->transactionId, state);
        return Receipt(call, open->transactionId, product.id, state);
    }

    // Asked only for a new sale. A purchase still open is handed over above even if its offer has
    // ended since.
    RequireForSale(call, product);
    const std::string transactionId = Guid::Random().ToString();
    // The buyer is kept from the start, while the player and answer columns stay unset until
    // Credit fills them.
    call.store.Do("INSERT INTO purchase (id, device, buyer, product, state, time) VALUES (?, ?, ?, ?, ?, ?)",
                  transactionId, Blob{device}, call.player.id, product.id, static_cast<int>(state),
                  call.Now().Ticks());
    return Receipt(call, transactionId, product.id, state);
}

Shared<StoreOpenResponse> ListOpen(Call& call, const StoreOpenRequest& request) {
    const auto response = Make<StoreOpenResponse>();
    response->purchases = OpenPurchases(call, Customer(call, request.deviceId));
    return response;
}

Shared<StoreConfirmResponse> Confirm(Call& call, const StoreConfirmRequest& request) {
    // Searches only this device's open purchases, so an id from another device changes nothing.
    // One confirmed after its credit is finished; one confirmed before it becomes refunded, and
    // Credit then turns it down.
    for (const Shared<StorePurchase>& open : OpenPurchases(call, Customer(call, request.deviceId)))
        if (open->transactionId == request.transactionId)
            SetState(
                call, open->transactionId,
                open->state == PurchaseState::Credited ? PurchaseState::Confirmed : PurchaseState::Refunded);
    // The answer is the same whether or not a purchase was found, so a device that lost it can
    // simply confirm again.
    return Make<StoreConfirmResponse>();
}

// ---------------------------------------------------------------- the game's side

Shared<StoreCreditResponse> Credit(Call& call, const StoreCreditRequest& request) {
    // The data must fit the ids in the request and carry this server's signature. The signatures
    // are compared in constant time, so the time taken doesn't tell how many characters were
    // right.
    if (request.purchaseData != PurchaseData(request.transactionId, request.productId) ||
        !IsEqualInConstantTime(request.signature, Signature(call, request.purchaseData)))
        Refuse(400, "This receipt is not valid");

    // Stays like this if no row is found, so an unknown purchase ends at "This purchase is closed"
    // below.
    PurchaseState state = PurchaseState::Refunded;
    Guid creditedTo;
    std::string stored;
    bool isBuyer = false;  // the player, or another one on the device with which it was bought
    const auto read = [&](const Row& row) {
        // The numbers follow the order of the columns in the query below; both have to change
        // together.
        state = static_cast<PurchaseState>(row.Number(0));
        creditedTo = row.Id(1);
        stored = row.Text(2);
        isBuyer = row.Id(3) == call.player.id || row.Text(4) == call.token->deviceId;
    };
    call.store.One("SELECT state, player, answer, buyer, device FROM purchase WHERE id = ?", read,
                   request.transactionId);
    // A repeat by the same player, after a lost answer for example. It comes before the check of
    // the state, since the purchase is credited by now, or even confirmed, and nothing is given a
    // second time.
    if (creditedTo == call.player.id) {
        const auto known = TryParseJson<StoreCreditResponse>(stored);
        // If the stored answer can't be read, an empty one goes out. The goods were given with the
        // first credit and aren't lost by this.
        const auto response = known ? known : Make<StoreCreditResponse>();
        BringUpToDate(call, *response);
        return response;
    }

    call.Require(state == PurchaseState::Sold, "This purchase is closed");
    call.Require(isBuyer, "This purchase is somebody else's");
    const auto response = GiveGoods(call, ProductOf(call, request.productId));
    // Closes the purchase to further credits and keeps the answer for repeats. Setting the player
    // is what makes the branch above recognise one.
    call.store.Do("UPDATE purchase SET state = ?, player = ?, answer = ? WHERE id = ?",
                  static_cast<int>(PurchaseState::Credited), call.player.id, ToJson(*response),
                  request.transactionId);
    return response;
}

}  // namespace

void AddStoreRoutes(Routes& routes) {
    // The addresses of all four routes are taken before the loop uses them, so the references from
    // Add must stay valid while more routes are added.
    for (Route* route : {&routes.Add(Api::StoreProducts, &ListProducts), &routes.Add(Api::StoreBuy, &Buy),
                         &routes.Add(Api::StoreOpen, &ListOpen), &routes.Add(Api::StoreConfirm, &Confirm)}) {
        // These four know the caller by the device id in the request, through Customer, and so
        // work before anybody has signed in.
        route->access = Access::Open;
        route->effect = Effect::Reads;  // they change purchases, but never the player
    }
    // Keeps the default access and effect, unlike the four above, because it changes the player.
    routes.Add(Api::StoreCredit, &Credit);
}

}  // namespace torvex::backend
