// One request while it runs: who asks, what that player owns, and the only ways to change it. Handlers open no
// transaction, read no clock, draw no random number of their own and write no balance.
#pragma once

#include "backend/clubs.h"
#include "backend/items.h"
#include "backend/player.h"
#include "backend/published_tables.h"
#include "backend/request_body.h"
#include "backend/rules/prizes.h"
#include "backend/settings.h"
#include "backend/tables.h"
#include "backend/token.h"
#include "game/data/cars/car_data.h"
#include "game/data/goal_type.h"
#include "game/data/wire/forward.h"

namespace torvex::backend {

struct Season;

// A rule says no, and the player sees the message. Nothing of the request is kept, but for the end of a race that
// can't have happened: its token stays closed.
struct Refusal {
    int status;
    std::string message;
    bool keepsChanges = false;
};
[[noreturn]] void Refuse(int status, std::string message);

// One of the player's own records. What others have stored is left out where it can't be read.
struct UnreadableRecord : JsonError {
    UnreadableRecord(const std::string& fault, const Guid& player, std::string kind = "", std::string id = "")
        : JsonError(fault), player(player), kind(std::move(kind)), id(std::move(id)) {}

    Guid player;
    std::string kind, id;  // of an item; empty for his own row and a race under way
};

// The catalogue's entry; 404 when there is none.
Shared<game::CarData> CarModel(const Guid& carId);

class Call {
public:
    Call(Store& store, const Tables& tables, const PublishedTables& published, const Keys& keys, Clubs& clubs,
         DateTime now)
        : store(store), clubs(clubs), m_tables(tables), m_published(published), m_keys(keys), m_now(now) {}

    Store& store;
    Clubs& clubs;
    Player player;
    Shared<Token> token;                // none on an open route
    const HttpRequest* http = nullptr;  // for its headers and the peer's address
    RequestBody body;
    std::optional<DateTime> regionEnds;  // when the service ends in the player's region

    DateTime Now() const { return m_now; }
    const Tables& GetTables() const { return m_tables; }
    const PublishedTables& GetPublishedTables() const { return m_published; }
    const Keys& GetKeys() const { return m_keys; }
    // 409 with the message unless it holds.
    void Require(bool holds, const std::string& message) const {
        if (!holds) Refuse(409, message);
    }

    // Balance and ledger change together; too little money is a refusal.
    void Pay(Currency currency, int64_t amount, const char* reason);
    void Give(Currency currency, int64_t amount, const char* reason);
    [[noreturn]] void RefuseAndKeep(int status, const std::string& message) const {
        throw Refusal{status, message, true};
    }
    // Goals of the season pass may count it. Money, cars and log-ins report themselves.
    void Happened(game::GoalTypeEnum what, double amount = 1);
    std::shared_ptr<Season> season;  // use SeasonOf

    // Pays out what the record promises, and puts what the player then owns into it.
    void GivePrizes(const game::Prizes& prizes, const char* reason);
    Shared<game::UserCar> GiveCar(const Guid& carId, game::CarReceivedSource source);
    // Makes what was drawn the player's. What he can't hold any more goes to the refunds and is worth money.
    Shared<game::Prizes> GiveDrawn(const Drawn& drawn, game::CarReceivedSource source, const char* reason,
                                   Shared<game::Refunds>& refunds);
    int32_t cashForClubPoints = 0;  // what GiveDrawn has paid instead of points that no club could count
    // Rolls a crate and gives its prizes, together with whatever else comes with it.
    Shared<game::LootCratePrizes> OpenCrate(const Guid& crateId, Shared<game::Refunds>& refunds,
                                            Drawn extras = {});
    // Raises the level as far as the experience reaches, and gives what those levels give. Tells how many there were;
    // no prizes without a new one.
    std::pair<Shared<game::Prizes>, int32_t> GiveLevels(Shared<game::Refunds>& refunds);
    // Numbers for one draw. They follow from the player's seed, the purpose and how often it was asked for, so a request
    // that is repeated, or taken back, draws the same again.
    torvex::Random Random(const std::string& purpose);
    int32_t MaxFuel() const;
    // The pips that are due; time left over counts towards the next one.
    void SettleFuel();
    void SpendFuel(int64_t pips);
    // As much of it as fits the tank; all that fits by default.
    Shared<game::Fuel> AddFuel(int64_t pips = std::numeric_limits<int64_t>::max());
    Shared<game::Fuel> FuelRecord(int32_t adjust = 0) const;

    // For fast runs without a player: moves the server's clock on by the time that the game simulated.
    std::function<void(double seconds)> moveClock;
    // What the next requests of a path get, whatever they ask; 200 for the truth again.
    std::function<void(const std::string& path, int status, const std::string& message, double delay)>
        forceAnswer;

    // The player's stored records; items.h lists the kinds. Item gives none for an unknown id.
    template <class T>
    Shared<T> Item(const ItemId& id) {
        return Shared<T>(static_cast<T*>(LoadItem(ItemKind<T>::kName, id, &T::StaticType).Get()));
    }
    template <class T>
    Shared<T> ItemOrNew(const ItemId& id) {
        const Shared<T> item = Item<T>(id);
        return item ? item : Make<T>();
    }
    template <class T>
    List<Shared<T>> Items() {
        const auto items = List<Shared<T>>::New();
        for (const Shared<Record>& item : LoadItems(ItemKind<T>::kName, &T::StaticType))
            items.Add(Shared<T>(static_cast<T*>(item.Get())));
        return items;
    }
    template <class T>
    void SaveItem(const ItemId& id, const T& item) {
        StoreItem(ItemKind<T>::kName, id, item);
    }
    template <class T>
    void RemoveItem(const ItemId& id) {
        DeleteItem(ItemKind<T>::kName, id);
    }
    Shared<game::UserCar> OwnedCar(
        const Guid& userCarId);  // 409 when it isn't this player's; ends due upgrades

private:
    Shared<Record> LoadItem(const char* kind, const ItemId& id, game::TypeGetter type);
    std::vector<Shared<Record>> LoadItems(const char* kind, game::TypeGetter type);
    void StoreItem(const char* kind, const ItemId& id, const Record& item);
    void DeleteItem(const char* kind, const ItemId& id);
    void Change(Currency currency, int64_t change, const char* reason);

    const Tables& m_tables;
    const PublishedTables& m_published;
    const Keys& m_keys;
    DateTime m_now;
};

}  // namespace torvex::backend
