/*
 * Changes what one player owns: money, cars and other things, and fuel. Balances, experience and
 * fuel are fields of the player in memory, while things are JSON rows in the store, and a changed
 * one has to be saved again. Crates and new levels are rolled into a Drawn, which GiveDrawn turns
 * into stored items, balances and the record that tells the game about them. Fuel has no running
 * timer: SettleFuel works it out from the time that has passed.
 */
#include "backend/call.h"

#include <cstring>

#include "backend/player_club.h"
#include "backend/rules/looks.h"
#include "backend/rules/races.h"
#include "core/crypto.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/wire/offers.h"
#include "game/data/wire/prizes.h"

namespace torvex::backend {

// Never returns, so code after a call to it may rely on the condition that was checked.
void Refuse(int status, std::string message) { throw Refusal{status, std::move(message), false}; }

// Never gives back null, which is why GiveCar can dereference the result at once.
Shared<game::CarData> CarModel(const Guid& carId) {
    const Shared<game::CarData> model = game::CarDatabase::GetByGUID(carId);
    if (!model) Refuse(404, "There is no such car");
    return model;
}

// ---------------------------------------------------------------- money

constexpr int64_t kMostMoney = std::numeric_limits<int32_t>::max();

// Checks no limits itself; Pay and Give do that first. The balance is a reference into the player,
// so the ledger gets the value after the change: paying 300 of 1000 cash writes -300 and 700, and
// counts as 300 spent towards the goals.
void Call::Change(Currency currency, int64_t change, const char* reason) {
    int64_t& balance = player.Of(currency);
    balance += change;
    store.Do("INSERT INTO ledger (player, time, reason, currency, change, balance) VALUES (?, ?, ?, ?, ?, ?)",
             player.id, m_now.Ticks(), reason, NameOf(currency), change, balance);
    if (currency == Currency::Cash)
        Happened(change > 0 ? game::GoalTypeEnum::Earn : game::GoalTypeEnum::Spend,
                 static_cast<double>(std::abs(change)));
}

void Call::Pay(Currency currency, int64_t amount, const char* reason) {
    // A negative price would add money further down, so it is an error of the program and not a
    // refusal. A price of 0 passes and leaves no line in the ledger.
    if (amount < 0) throw RangeError("a price below 0");
    Require(player.Of(currency) >= amount, "Not enough " + NameOf(currency));
    if (amount > 0) Change(currency, -amount, reason);
}

// A balance stops at the largest number that the game can read.
void Call::Give(Currency currency, int64_t amount, const char* reason) {
    if (amount < 0) throw RangeError("a gift below 0");
    // With 2147483600 held, a gift of 100 shrinks to 47. The inner maximum keeps a balance that is
    // already above the limit from being lowered.
    amount = std::min(amount, std::max<int64_t>(kMostMoney - player.Of(currency), 0));
    if (amount > 0) Change(currency, amount, reason);
}

void Call::GivePrizes(const game::Prizes& prizes, const char* reason) {
    Give(Currency::Gold, prizes.gold, reason);
    Give(Currency::Cash, prizes.cash, reason);
    Give(Currency::ResourceKeys, prizes.resourceKeys, reason);
    Give(Currency::FusionKeys, prizes.fusionKeys, reason);
    Give(Currency::BronzeKeys, prizes.bronzeKeys, reason);
    Give(Currency::SilverKeys, prizes.silverKeys, reason);
    Give(Currency::GoldKeys, prizes.goldKeys, reason);
    Give(Currency::CustomisationCredits, prizes.customisationCredits, reason);
    // Experience has no line in the ledger, and the level stays as it is until GiveLevels runs.
    player.xp = std::min(player.xp + prizes.xp, kMostMoney);
}

Shared<game::UserCar> Call::GiveCar(const Guid& carId, game::CarReceivedSource source) {
    const auto car = Make<game::UserCar>();
    car->userCarId = Guid::Random();
    car->carId = carId;
    car->source = source;
    WearFactoryLooks(*car, *CarModel(carId), m_tables);
    // The new car goes behind the highest slot in use, and gaps aren't filled: after slots 0, 1
    // and 4 it gets 5. This comes before the save, so that the slot is stored with the car.
    for (const auto& owned : Items<game::UserCar>())
        car->garageSlot = std::max(car->garageSlot, owned->garageSlot + 1);
    SaveItem(car->userCarId, *car);
    Happened(game::GoalTypeEnum::AttainCar);
    return car;
}

// ---------------------------------------------------------------- things

struct DrawCount : Record {
    // Stored as an item for each purpose, so that the numbering of draws goes on from one call to
    // the next.
    REGISTERED(DrawCount)
public:
    int64_t count = 0;
};

DESCRIBE(DrawCount, Record) { MEMBER_KEYS(count); }

// The dice follow from the player's seed, the purpose and the number of the draw: "crate 0", then
// "crate 1". The raised count is saved at once, so that the next draw for the same purpose gets
// other dice.
torvex::Random Call::Random(const std::string& purpose) {
    const auto draws = ItemOrNew<DrawCount>(purpose);
    const std::string bytes = HmacSha256(player.seed, purpose + " " + std::to_string(draws->count++));
    SaveItem(purpose, *draws);
    uint64_t seed = 0;
    std::memcpy(&seed, bytes.data(), sizeof seed);
    return torvex::Random(seed);
}

// Hands out everything in the Drawn and returns a record of it. The refunds are made only when
// something doesn't fit, and add up if the caller passes the same ones again.
Shared<game::Prizes> Call::GiveDrawn(const Drawn& drawn, game::CarReceivedSource source, const char* reason,
                                     Shared<game::Refunds>& refunds) {
    using game::RewardType;
    const auto prizes = Make<game::Prizes>();
    const auto amount = [&](RewardType kind) {
        const auto found = drawn.amounts.find(kind);
        return found == drawn.amounts.end() ? 0 : static_cast<int32_t>(found->second);
    };
    prizes->gold = amount(RewardType::Gold);
    prizes->cash = amount(RewardType::Cash);
    prizes->xp = amount(RewardType::XP);
    prizes->bronzeKeys = amount(RewardType::BronzeKeys);
    prizes->silverKeys = amount(RewardType::SilverKeys);
    prizes->goldKeys = amount(RewardType::GoldKeys);
    prizes->resourceKeys = amount(RewardType::ResourceKeys);
    prizes->fusionKeys = amount(RewardType::FusionKeys);
    prizes->customisationCredits = amount(RewardType::CustomisationCredits);
    const int32_t clubPoints = amount(RewardType::ClubPoints);
    prizes->clubPoints = EarnClubPoints(*this, clubPoints);
    // Points that the club didn't count are paid in cash. If 30 of 50 count and a point is worth
    // 10, that gives 200. This cash isn't part of the prizes' own cash; cashForClubPoints keeps
    // the sum.
    if (const int32_t uncounted = clubPoints - prizes->clubPoints; uncounted > 0) {
        const int64_t cash = uncounted * m_tables.Number("Clubs", "cashPerPoint");
        cashForClubPoints += static_cast<int32_t>(cash);
        Give(Currency::Cash, cash, "club points");
    }
    GivePrizes(*prizes, reason);

    const auto add = [](auto& list, const auto& item) {
        // A list is made with its first entry, so kinds that weren't drawn have none.
        if (!list.Exists()) list = std::decay_t<decltype(list)>::New();
        list.Add(item);
    };
    for (const Guid& car : drawn.cars) add(prizes->userCars, GiveCar(car, source));
    for (const Guid& id : drawn.augments) {
        const auto augment = Make<game::UserAugment>();
        augment->userAugmentId = Guid::Random();
        augment->augmentId = id;
        SaveItem(augment->userAugmentId, *augment);
        add(prizes->userAugments, augment);
    }
    for (const std::string& key : drawn.customisations) {
        const auto look = Make<game::UnequippedCustomisation>();
        look->id = Guid::Random();
        look->customisationId = key;
        SaveItem(look->id, *look);
        add(prizes->unequippedCustomisations, look);
    }
    for (const auto& [maker, credits] : drawn.fusionCredits) {
        const auto held = ItemOrNew<game::ManufacturerFusionCredits>(maker);
        held->manufacturerId = maker;
        held->amount += credits;
        SaveItem(maker, *held);
        // The stored record holds the total, but the prizes have to show only what was added now,
        // hence a copy.
        const auto given = held.Clone();
        given->amount = credits;
        add(prizes->fusionCredits, given);
    }
    for (const auto& [id, given] : drawn.resources) {
        const auto held = ItemOrNew<game::UserResource>(id);
        held->resourceId = id;
        const auto row = game::CarUpgradesDatabase::GetResource(id);
        if (!row) throw ContentError("there is no resource " + id.ToString());
        // If 100 is the most, 90 are held and 25 are given, then 10 are kept and the other 15 are
        // paid for at the resource's cash value.
        const int32_t room = std::max(row->maxamount - held->amount, 0), kept = std::min(given, room);
        held->amount += kept;
        // The added amount is meant for the answer only: it is stored as 0 and filled in after the
        // save.
        held->addedAmount = 0;
        SaveItem(id, *held);
        held->addedAmount = kept;
        add(prizes->userResources, held);
        if (kept == given) continue;
        if (!refunds) refunds = Make<game::Refunds>();
        if (!refunds->userResources.Exists()) refunds->userResources = Dictionary<Guid, int32_t>::New();
        const int32_t cash = (given - kept) * row->cashvalue;
        // Counts cash for each resource, not pieces.
        refunds->userResources[id] += cash;
        Give(Currency::Cash, cash, "refund");
    }
    return prizes;
}

Shared<game::LootCratePrizes> Call::OpenCrate(const Guid& crateId, Shared<game::Refunds>& refunds,
                                              Drawn extras) {
    const Shared<game::LootCrateData> crate = game::LootCratesDatabase::GetLootCrateByGUID(crateId);
    if (!crate) throw ContentError("there is no crate " + crateId.ToString());
    torvex::Random dice = Random("crate");
    // The caller's extras and the contents of the crate are given as one, so they share one record
    // of prizes.
    extras.Add(RollCrate(crate, dice));
    Happened(game::GoalTypeEnum::OpenCrates);

    const auto opened = Make<game::LootCratePrizes>();
    opened->id = crateId;
    opened->prizes = GiveDrawn(extras, game::CarReceivedSource::LootCrate, "crate", refunds);
    return opened;
}

// Gives the prizes of all levels gained at once, and how many levels there were. Without a new
// level the prizes are null and the count is 0.
std::pair<Shared<game::Prizes>, int32_t> Call::GiveLevels(Shared<game::Refunds>& refunds) {
    const auto levels = RaiseLevel(player.level, player.xp);
    if (levels.empty()) return {};
    Drawn drawn;
    for (const Shared<game::LevelData>& level : levels) {
        drawn.Add(*level);
        const auto crate = game::LootCratesDatabase::GetLootCrateByGUID(level->m_lootCrateId);
        // A level without a known crate still gives its own prizes.
        if (!crate) continue;
        torvex::Random dice = Random("crate");
        drawn.Add(RollCrate(crate, dice));
    }
    return {GiveDrawn(drawn, game::CarReceivedSource::LevelUp, "level", refunds),
            static_cast<int32_t>(levels.size())};
}

// ---------------------------------------------------------------- fuel

int32_t Call::MaxFuel() const {
    const bool isUpgraded =
        player.flags & static_cast<int64_t>(game::TorvexRacingUserAppProfileFlags::UpgradedFuel);
    return static_cast<int32_t>(m_tables.Number("Fuel", isUpgraded ? "maxUpgraded" : "max"));
}

// Adds the pips that have grown since fuelSince, which is empty while the tank is full. Fuel above
// the maximum is left as it is.
void Call::SettleFuel() {
    const int64_t max = MaxFuel();
    const int64_t perPip = m_tables.Number("Fuel", "fuelRegenTime", 1) * 10'000;  // ticks
    if (player.fuel >= max) {
        player.fuelSince.reset();
        return;
    }
    // The count starts now if it wasn't running, or if its start lies in the future because the
    // clock was set back.
    if (!player.fuelSince || *player.fuelSince > m_now) player.fuelSince = m_now;
    // Only whole pips count, and the start moves by just those. If a pip takes 100 ticks and 250
    // have passed, 2 pips are added and the start moves by 200, so the other 50 aren't lost.
    const int64_t pips = (m_now - *player.fuelSince).Ticks() / perPip;
    player.fuel = std::min(player.fuel + pips, max);
    if (player.fuel == max)
        player.fuelSince.reset();
    else
        player.fuelSince = *player.fuelSince + Duration(pips * perPip);
}

void Call::SpendFuel(int64_t pips) {
    Require(player.fuel >= pips, "Not enough fuel");
    player.fuel -= pips;
    // Spending from a full tank starts the clock here.
    SettleFuel();
}

Shared<game::Fuel> Call::AddFuel(int64_t pips) {
    SettleFuel();
    // Settled first, so that grown fuel takes its room before the gift does. With 8 of 10 pips, a
    // gift of 5 adds 2, and the record reports those 2.
    const int64_t added = std::clamp<int64_t>(MaxFuel() - player.fuel, 0, pips);
    player.fuel += added;
    SettleFuel();
    return FuelRecord(static_cast<int32_t>(added));
}

// Doesn't settle the fuel itself, so it shows the state of the last SettleFuel.
Shared<game::Fuel> Call::FuelRecord(int32_t adjust) const {
    const auto fuel = Make<game::Fuel>();
    fuel->remaining = static_cast<int32_t>(player.fuel);
    fuel->max = MaxFuel();
    fuel->timer = player.fuelSince;
    fuel->fuelAdjust = adjust;
    return fuel;
}

// ---------------------------------------------------------------- items

ItemId TierId(game::CarClass carClass, int32_t tier) { return NameOf(carClass) + " " + std::to_string(tier); }

// Upgrades that are due are completed in the returned object only; a caller who wants to keep that
// has to save the car.
Shared<game::UserCar> Call::OwnedCar(const Guid& userCarId) {
    const auto car = Item<game::UserCar>(userCarId);
    Require(car != nullptr, "This car isn't yours");
    car->checkCompletionTimes(m_now + Duration(1));  // an upgrade that ends just now has ended
    return car;
}

namespace {

// Under which id it has to be stored; empty for the others.
std::string IdIn(const Record& item) {
    if (const auto* car = dynamic_cast<const game::UserCar*>(&item)) return car->userCarId.ToString();
    if (const auto* tier = dynamic_cast<const game::UserTier*>(&item))
        return TierId(tier->carClass, tier->tierIndex).text;
    if (const auto* receipt = dynamic_cast<const game::OfferReceipt*>(&item))
        return (receipt->offer ? receipt->offer->id : Guid()).ToString();
    return "";
}

Shared<Record> ParseItem(game::TypeGetter type, const Guid& player, const char* kind, const Row& idAndData) {
    try {
        Shared<Record> item = game::ParseRecord(type, idAndData.Text(1));
        if (const std::string id = IdIn(*item); !id.empty() && id != idAndData.Text(0))
            throw JsonError("it says that it is " + id);  // a wrong byte in a key hides its value, too
        return item;
    } catch (const JsonError& error) {
        // Adds the player, kind and id, so that whoever catches it knows which row is broken. The
        // mismatch thrown above takes this way, too.
        throw UnreadableRecord(error.what(), player, kind, idAndData.Text(0));
    }
}

}  // namespace

// Null when there is no such row. Each call parses a new object, so changes to one don't show in
// another until it is saved and loaded again.
Shared<Record> Call::LoadItem(const char* kind, const ItemId& id, game::TypeGetter type) {
    Shared<Record> item;
    store.One(
        "SELECT id, data FROM item WHERE player = ? AND kind = ? AND id = ?",
        [&](const Row& row) { item = ParseItem(type, player.id, kind, row); }, player.id, kind, id.text);
    return item;
}

// One unreadable row makes the whole call throw; it isn't left out silently.
std::vector<Shared<Record>> Call::LoadItems(const char* kind, game::TypeGetter type) {
    std::vector<Shared<Record>> items;
    store.Each(
        "SELECT id, data FROM item WHERE player = ? AND kind = ? ORDER BY id",
        [&](const Row& row) { items.push_back(ParseItem(type, player.id, kind, row)); }, player.id, kind);
    return items;
}

// Makes the row or replaces its whole data, so callers needn't know whether the item is new.
void Call::StoreItem(const char* kind, const ItemId& id, const Record& item) {
    store.Do(
        "INSERT INTO item (player, kind, id, data) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET data = "
        "excluded.data",
        player.id, kind, id.text, ToJson(item));
}

void Call::DeleteItem(const char* kind, const ItemId& id) {
    store.Do("DELETE FROM item WHERE player = ? AND kind = ? AND id = ?", player.id, kind, id.text);
}

}  // namespace torvex::backend
