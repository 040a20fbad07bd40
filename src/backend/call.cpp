#include "backend/call.h"

#include "backend/rules/looks.h"
#include "core/files.h"

namespace torvex::backend {

void Refuse(int status, std::string message) { throw Refusal{status, std::move(message), false}; }

// ---------------------------------------------------------------- tables

Tables::Tables(std::string folder) : m_folder(std::move(folder)) {
    for (const char* sheet : {"NewPlayer", "Fuel"})
        for (const KeyValueRow& row : ReadCsv<KeyValueRow>(Text(sheet), sheet))
            m_values[sheet][row.key] = row.value;
}

std::string Tables::Text(const std::string& sheet) const {
    auto text = ReadFile(m_folder + "/" + sheet + ".csv");
    if (!text) throw ContentError("the sheet " + sheet + " is missing in " + m_folder);
    return *std::move(text);
}

int64_t Tables::Number(const std::string& sheet, const std::string& key) const {
    const auto values = m_values.find(sheet);
    const auto value =
        values == m_values.end() ? TextMap<std::string>::const_iterator() : values->second.find(key);
    if (values == m_values.end() || value == values->second.end())
        throw ContentError(sheet + " has no row " + key);
    return std::stoll(value->second);
}

// ---------------------------------------------------------------- money

void Call::Change(Currency currency, int64_t change, const char* reason) {
    int64_t& balance = player.Of(currency);
    balance += change;
    store.Do("INSERT INTO ledger (player, time, reason, currency, change, balance) VALUES (?, ?, ?, ?, ?, ?)",
             player.id, m_now.Ticks(), reason, NameOf(currency), change, balance);
}

void Call::Pay(Currency currency, int64_t amount, const char* reason) {
    if (amount < 0) throw RangeError("a price below 0");
    Require(player.Of(currency) >= amount, "Not enough " + NameOf(currency));
    if (amount > 0) Change(currency, -amount, reason);
}

void Call::Give(Currency currency, int64_t amount, const char* reason) {
    if (amount < 0) throw RangeError("a gift below 0");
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
    player.xp += prizes.xp;
}

Shared<game::UserCar> Call::GiveCar(const Guid& carId, game::CarReceivedSource source) {
    const auto car = Make<game::UserCar>();
    car->userCarId = Guid::Random();
    car->carId = carId;
    car->source = source;
    WearFactoryLooks(*car, m_tables);
    EachItem("car", [&](const std::string&) { ++car->garageSlot; });
    SaveItem("car", car->userCarId.ToString(), *car);
    return car;
}

// ---------------------------------------------------------------- fuel

void Call::SettleFuel() {
    const int64_t max = m_tables.Number("Fuel", "max");
    const int64_t perPip = m_tables.Number("Fuel", "fuelRegenTime") * 10'000;  // ticks
    if (player.fuel >= max) {
        player.fuelSince.reset();
        return;
    }
    if (!player.fuelSince || *player.fuelSince > m_now) player.fuelSince = m_now;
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
    SettleFuel();
}

Shared<game::Fuel> Call::FuelRecord(int32_t adjust) const {
    const auto fuel = Make<game::Fuel>();
    fuel->remaining = static_cast<int32_t>(player.fuel);
    fuel->max = static_cast<int32_t>(m_tables.Number("Fuel", "max"));
    fuel->timer = player.fuelSince;
    fuel->fuelAdjust = adjust;
    return fuel;
}

// ---------------------------------------------------------------- items

std::string Call::ItemText(const char* kind, const std::string& id) {
    std::string text;
    store.One(
        "SELECT data FROM item WHERE player = ? AND kind = ? AND id = ?",
        [&](const Row& row) { text = row.Text(0); }, player.id, kind, id);
    return text;
}

void Call::EachItem(const char* kind, const std::function<void(const std::string&)>& visit) {
    std::vector<std::string> texts;  // a visitor may read other items
    store.Each(
        "SELECT data FROM item WHERE player = ? AND kind = ? ORDER BY id",
        [&](const Row& row) { texts.push_back(row.Text(0)); }, player.id, kind);
    for (const std::string& text : texts) visit(text);
}

void Call::SaveItem(const char* kind, const std::string& id, const Record& item) {
    store.Do(
        "INSERT INTO item (player, kind, id, data) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET data = "
        "excluded.data",
        player.id, kind, id, ToJson(item));
}

void Call::RemoveItem(const char* kind, const std::string& id) {
    store.Do("DELETE FROM item WHERE player = ? AND kind = ? AND id = ?", player.id, kind, id);
}

}  // namespace torvex::backend
