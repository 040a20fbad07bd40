// One request while it runs: who asks, what he owns, and the only ways to change it. Handlers open no
// transaction, read no clock, draw no random number of their own and write no balance.
#pragma once

#include "backend/player.h"
#include "backend/tables.h"
#include "core/json.h"

namespace torvex::backend {

// A rule says no. Nothing of the request is kept; the player sees the message.
struct Refusal {
    int status;
    std::string message;
};
[[noreturn]] void Refuse(int status, std::string message);

class Call {
public:
    Call(Store& store, const Tables& tables, const std::string& signingKey, DateTime now)
        : store(store), m_tables(tables), m_signingKey(signingKey), m_now(now) {}

    Store& store;
    Player player;

    DateTime Now() const { return m_now; }
    const Tables& GetTables() const { return m_tables; }
    const std::string& SigningKey() const { return m_signingKey; }  // of tokens
    // 409 with the message unless it holds.
    void Require(bool holds, const std::string& message) const {
        if (!holds) Refuse(409, message);
    }

    // Balance and ledger change together; too little money is a refusal.
    void Pay(Currency currency, int64_t amount, const char* reason);
    void Give(Currency currency, int64_t amount, const char* reason);
    // The pips that are due; time left over counts towards the next one.
    void SettleFuel();
    void SpendFuel(int64_t pips);
    Shared<game::Fuel> FuelRecord(int32_t adjust = 0) const;

    // Records that belong to the player, by kind ("car", "tier", "story") and id.
    template <class T>
    Shared<T> Item(const char* kind, const std::string& id) {
        const std::string text = ItemText(kind, id);
        return text.empty() ? nullptr : ParseJson<T>(text);
    }
    template <class T>
    List<Shared<T>> Items(const char* kind) {
        const auto items = List<Shared<T>>::New();
        EachItem(kind, [&](const std::string& text) { items.Add(ParseJson<T>(text)); });
        return items;
    }
    void SaveItem(const char* kind, const std::string& id, const Record& item);
    void RemoveItem(const char* kind, const std::string& id);

private:
    std::string ItemText(const char* kind, const std::string& id);  // empty when there is none
    void EachItem(const char* kind, const std::function<void(const std::string&)>& visit);
    void Change(Currency currency, int64_t change, const char* reason);

    const Tables& m_tables;
    const std::string& m_signingKey;
    DateTime m_now;
};

}  // namespace torvex::backend
