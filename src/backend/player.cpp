/*
 * Moves a player between his database row and memory, and builds the profile that the game sees.
 * Amounts, progress and state have columns of their own, while the rest is JSON in the column
 * data. Load marks a player whose JSON can't be read, and Save refuses to write him, so the stored
 * text survives until a copy replaces it.
 */
#include "backend/player.h"

#include "core/crypto.h"
#include "core/json.h"

namespace torvex::backend {
namespace {

std::optional<std::string> Iso(const std::optional<DateTime>& date) {
    return date ? std::optional(date->ToIso()) : std::nullopt;
}

std::optional<int64_t> Ticks(const std::optional<DateTime>& date) {
    return date ? std::optional(date->Ticks()) : std::nullopt;
}

bool HidesAccount(const Player& player) {
    return (player.flags & static_cast<int64_t>(game::TorvexRacingUserAppProfileFlags::HideSocialName)) != 0;
}

}  // namespace

// These names are the keys of the JSON in the column data. The pipeline writes restoredFrom there
// directly with SQL, so that key must stay the same in both places.
DESCRIBE(PlayerData, Record) {
    MEMBER_KEYS(socialName, accountName, region, language, registered, lastLogin, previousLogin, lastSeen,
                restoredFrom, hasClaimedFreeUpgrade);
}

std::optional<Player> Player::Load(Store& store, const Guid& id) {
    Player player;
    const bool isReady = store.One(
        "SELECT state, gold, cash, resourceKeys, fusionKeys, bronzeKeys, silverKeys, goldKeys, "
        "customisationCredits, xp, "
        "level, trophies, flags, fuel, fuelSince, seed, data FROM player WHERE id = ?",
        [&](const Row& row) {
            player.id = id;
            player.state = static_cast<PlayerState>(row.Number(0));
            // Columns 1 to 8 fill money in the order of the SELECT. Save writes the same order and
            // Profile reads by Currency, so all three must change together.
            for (int i = 0; i < 8; ++i) player.money[static_cast<size_t>(i)] = row.Number(1 + i);
            player.xp = row.Number(9);
            player.level = row.Number(10);
            player.trophies = row.Number(11);
            player.flags = row.Number(12);
            player.fuel = row.Number(13);
            if (!row.IsNull(14)) player.fuelSince = DateTime(row.Number(14), DateTime::Kind::Utc);
            player.seed = row.Text(15);
            player.data = TryParseJson<PlayerData>(row.Text(16));
        },
        id);
    // Gives the caller data that is never null. Only a player in normal play becomes Unreadable; a
    // banned or deleted one keeps his state and is refused for that. Without a row this runs too,
    // but nothing is returned.
    if (!player.data) {
        player.data = Make<PlayerData>();
        if (player.state == PlayerState::Plays) player.state = PlayerState::Unreadable;
    }
    return isReady ? std::optional(player) : std::nullopt;
}

// Writes a row of plain starting values, then lets Save fill in the real ones. The seed is set
// only here, as Save leaves it alone.
void Player::Insert(Store& store) const {
    store.Do(
        "INSERT INTO player (id, gold, cash, resourceKeys, fusionKeys, bronzeKeys, silverKeys, goldKeys, "
        "customisationCredits, xp, level, trophies, flags, fuel, seed, data) VALUES (?, 0, 0, 0, 0, 0, 0, 0, "
        "0, 0, 1, 0, 0, "
        "0, ?, '{}')",
        id, Blob{seed});
    Save(store);
}

void Player::Save(Store& store) const {
    // Load has put empty data in place of the unreadable text, and writing that would destroy what
    // a later program might still read.
    if (state == PlayerState::Unreadable) throw JsonError("his own row");
    store.Do(
        "UPDATE player SET state = ?, gold = ?, cash = ?, resourceKeys = ?, fusionKeys = ?, bronzeKeys = ?, "
        "silverKeys = ?, "
        "goldKeys = ?, customisationCredits = ?, xp = ?, level = ?, trophies = ?, flags = ?, fuel = ?, "
        "fuelSince = ?, data = ? "
        "WHERE id = ?",
        static_cast<int>(state), money[0], money[1], money[2], money[3], money[4], money[5], money[6],
        money[7], xp, level, trophies, flags, fuel, Ticks(fuelSince), ToJson(*data), id);
}

const std::string& Player::Name() const {
    // The condition is the whole "or": the social name is used when the account is hidden or has
    // no name, else the account name.
    return HidesAccount(*this) || data->accountName.empty() ? data->socialName : data->accountName;
}

std::string Player::SocialId(Store& store) const {
    std::string socialId;
    if (!HidesAccount(*this))
        store.One(
            "SELECT socialId FROM link WHERE player = ? AND type = 'facebook'",
            [&](const Row& row) { socialId = ToHex(HmacSha256(seed, row.Text(0))); }, id);
    return socialId;
}

Shared<game::TorvexRacingUserAppProfile> Player::Profile() const {
    // Amounts are 64-bit in the row but 32-bit in the profile, so larger ones don't fit.
    const auto count = [this](Currency currency) {
        return static_cast<int32_t>(money[static_cast<size_t>(currency)]);
    };
    const auto profile = Make<game::TorvexRacingUserAppProfile>();
    profile->vantorId = id;
    profile->appId = "torvexracing";
    profile->flags = static_cast<int32_t>(flags);
    profile->socialName = Name();
    profile->region = data->region;
    profile->registrationDate = Iso(data->registered);
    profile->lastLoginDate = Iso(data->lastLogin);
    profile->previousLoginDate = Iso(data->previousLogin);
    profile->hardCurrency1 = count(Currency::Gold);
    profile->hardCurrency2 = count(Currency::Cash);
    // The profile's names differ from the columns here: resource keys go out as hardCurrency3 and
    // fusion keys as softCurrency1.
    profile->hardCurrency3 = count(Currency::ResourceKeys);
    profile->softCurrency1 = count(Currency::FusionKeys);
    profile->bronzeKeys = count(Currency::BronzeKeys);
    profile->silverKeys = count(Currency::SilverKeys);
    profile->goldKeys = count(Currency::GoldKeys);
    profile->customisationCredits = count(Currency::CustomisationCredits);
    profile->xp = static_cast<int32_t>(xp);
    profile->level = static_cast<int32_t>(level);
    profile->trophies = static_cast<int32_t>(trophies);
    return profile;
}

}  // namespace torvex::backend
