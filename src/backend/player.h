// The row of one player: what rules compare and count. All else that he owns lies in items.
#pragma once

#include "backend/store.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/profile.h"

namespace torvex::backend {

ENUM(Currency, int32_t, Gold, Cash, ResourceKeys, FusionKeys, BronzeKeys, SilverKeys, GoldKeys,
     CustomisationCredits)

enum class PlayerState : int32_t { Plays, Banned, Deleted, Unreadable };  // the last one is never stored

// The fields that no query filters or adds up, stored as one JSON column.
struct PlayerData : Record {
    REGISTERED(PlayerData)
public:
    std::string socialName;   // what the backend calls him
    std::string accountName;  // his name at the service that he linked last
    std::string region;
    std::string language;  // "DE"; the game's at the last log-in
    std::optional<DateTime> registered, lastLogin, previousLogin;
    std::optional<DateTime> lastSeen;  // his last change of anything, by the server's clock
    std::optional<DateTime>
        restoredFrom;  // of the copy with which he goes on, after the database was damaged
    bool hasClaimedFreeUpgrade = false;
};

struct Player {
    Guid id;
    PlayerState state = PlayerState::Plays;
    std::array<int64_t, 8> money{};  // by Currency
    int64_t xp = 0, level = 1, trophies = 0, flags = 0;
    int64_t fuel = 0;
    std::optional<DateTime> fuelSince;  // when the running pip began; none while full
    std::string seed;                   // 16 random bytes for his draws; never sent
    Shared<PlayerData> data = Make<PlayerData>();

    int64_t& Of(Currency currency) { return money[static_cast<size_t>(currency)]; }

    static std::optional<Player> Load(Store& store, const Guid& id);
    void Insert(Store& store) const;
    void Save(Store& store) const;

    // As others read it. The name of his account only shows while he doesn't hide it.
    const std::string& Name() const;
    // Finds his photo. Made from the id of his account at the social network, which signs him in and so is told to nobody.
    // Empty without one, or while he hides it.
    std::string SocialId(Store& store) const;
    Shared<game::TorvexRacingUserAppProfile> Profile() const;
};

}  // namespace torvex::backend
