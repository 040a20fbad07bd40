// The player's name and fuel, and the developers' ways to change money, fuel and tiers.
#include "game/data/api/account.h"
#include "backend/economy.h"
#include "backend/routes.h"
#include "game/data/races/race_database.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {

// Translates the game's currency into the backend's. An unknown key gives no value, not an error,
// so that DebugChangeValue can go on to try its other stats.
std::optional<Currency> CurrencyOfKey(const std::string& key) {
    using Type = game::Currency::Type;
    switch (game::Currency::TryGetCurrencyBasedOnServerName(key)) {
        case Type::Cash: return Currency::Cash;
        case Type::Gold: return Currency::Gold;
        case Type::CustomisationCredits: return Currency::CustomisationCredits;
        case Type::GoldKey: return Currency::GoldKeys;
        case Type::SilverKey: return Currency::SilverKeys;
        case Type::BronzeKey: return Currency::BronzeKeys;
        case Type::ResourceKey: return Currency::ResourceKeys;
        case Type::FusionKey: return Currency::FusionKeys;
        case Type::None: break;
    }
    return std::nullopt;
}

namespace {

using namespace game;
using Flag = TorvexRacingUserAppProfileFlags;

void SetFlag(Player& player, Flag flag, bool isSet) {
    const auto bit = static_cast<int64_t>(flag);
    // Clearing masks out this one bit, so the player's other flags stay as they are.
    player.flags = isSet ? player.flags | bit : player.flags & ~bit;
}

Shared<SocialNameUpdatedResponse> ToggleSocialName(Call& call, const ToggleSocialNameRequest& request) {
    SetFlag(call.player, Flag::HideSocialName, request.hide);
    return Make<SocialNameUpdatedResponse>();
}

// ---------------------------------------------------------------- fuel

template <class Response>
Shared<Response> FillTank(Call& call, const FuelRequest&) {
    const auto response = Make<Response>();
    // The fuel is added before the payment because the price depends on how much went in: a
    // fuelAdjust of 4 at a CostPerFuel of 2 costs 8 gold.
    response->fuel = call.AddFuel();
    call.Pay(backend::Currency::Gold,
             response->fuel->fuelAdjust * call.GetTables().Number("Fuel", "CostPerFuel"), "fuel");
    return response;
}

Shared<SetFuelResponse> DebugSetFuel(Call& call, const SetFuelRequest& request) {
    call.Require(request.fuel >= 0 && request.fuel <= call.MaxFuel(), "That doesn't fit the tank");
    // Taken before the fuel is overwritten, and negative when the tank is lowered: going from 7 to
    // 3 reports -4.
    const auto added = static_cast<int32_t>(request.fuel - call.player.fuel);
    call.player.fuel = request.fuel;
    call.SettleFuel();
    const auto response = Make<SetFuelResponse>();
    response->fuel = call.FuelRecord(added);
    return response;
}

Shared<SetFuelResponse> DebugIncreaseFuelTank(Call& call) {
    // Set before AddFuel, so that the filling already sees the upgraded tank. Unlike FillTank,
    // this takes no payment.
    SetFlag(call.player, Flag::UpgradedFuel, true);
    const auto response = Make<SetFuelResponse>();
    response->fuel = call.AddFuel();
    return response;
}

// ---------------------------------------------------------------- money

int32_t Changed(Call& call, int64_t value, int32_t delta, int32_t min = 0,
                int32_t max = std::numeric_limits<int32_t>::max()) {
    // The sum is made in 64 bits, so it can't wrap before it is compared: 2,147,483,000 + 1,000 is
    // seen as too large and refused. Past this check the value fits the cast. The new value is
    // returned, and storing it is left to the caller.
    call.Require(value + delta >= min && value + delta <= max, "The result is out of range");
    return static_cast<int32_t>(value + delta);
}

Shared<BaseResponse> DebugChangeValue(Call& call, const ChangeValueRequest& request) {
    Player& player = call.player;
    if (const auto currency = CurrencyOfKey(request.stat)) {
        // Called for its range check alone, and the result is dropped, since Pay and Give move the
        // money themselves. A delta that would take the balance below zero is refused here.
        Changed(call, player.Of(*currency), request.delta);
        // Pay takes a positive amount. The delta is widened before its sign is turned, because the
        // negative of the lowest 32-bit number doesn't fit into 32 bits.
        if (request.delta < 0)
            call.Pay(*currency, -int64_t{request.delta}, "developer");
        else
            call.Give(*currency, request.delta, "developer");
    } else if (request.stat == "xp") {
        player.xp = Changed(call, player.xp, request.delta);
    } else if (request.stat == "level") {
        // Levels start at 1, so the lower bound differs from the default of 0. The xp is left
        // alone here, just as the branch above leaves the level alone.
        player.level = Changed(call, player.level, request.delta, 1, Levelling::GetMaxLevel());
    } else if (request.stat == "trophies") {
        player.trophies = Changed(call, player.trophies, request.delta);
    } else {
        Refuse(400, "There is no such stat");
    }
    return Make<BaseResponse>();
}

Shared<AdjustFusionCreditsResponse> DebugAdjustFusionCredits(Call& call,
                                                             const AdjustFusionCreditsRequest& request) {
    // The maker is the key under which the credits are stored, so None must not get that far.
    if (request.manufacturerId == Manufacturer::None) Refuse(404, "There is no such maker");
    const auto credits = call.ItemOrNew<ManufacturerFusionCredits>(request.manufacturerId);
    // The record may be a new one that doesn't know its maker yet; for an existing one this
    // changes nothing.
    credits->manufacturerId = request.manufacturerId;
    credits->amount = Changed(call, credits->amount, request.delta);
    call.SaveItem(request.manufacturerId, *credits);

    const auto response = Make<AdjustFusionCreditsResponse>();
    response->fusionCredits = credits;
    return response;
}

// ---------------------------------------------------------------- tiers

Shared<UserTier> UnlockedTier(Call& call, CarClass carClass, int32_t tier) {
    // A tier counts as open when the player has a record for it, and DebugUnlockTier is what
    // creates one here. The handlers that call this can therefore use the result without a null
    // check.
    const auto progress = call.Item<UserTier>(TierId(carClass, tier));
    call.Require(progress != nullptr, "This tier is not open yet");
    return progress;
}

Shared<UpdateTierResponse> SaveTier(Call& call, const Shared<UserTier>& tier) {
    // The key is made from the record's own class and index, so both must be set before this is
    // called.
    call.SaveItem(TierId(tier->carClass, tier->tierIndex), *tier);
    const auto response = Make<UpdateTierResponse>();
    response->userTier = tier;
    return response;
}

Shared<UpdateTierResponse> DebugUnlockTier(Call& call, const UnlockTierRequest& request) {
    // Checked against the game's tiers first, or a record could be stored for a tier that doesn't
    // exist.
    if (!TierDatabase::Get(request.carClass, request.tier)) Refuse(404, "There is no such tier");
    // A tier that is open already keeps its record, and with it its counters and dates.
    const auto tier = call.ItemOrNew<UserTier>(TierId(request.carClass, request.tier));
    tier->carClass = request.carClass;
    tier->tierIndex = request.tier;
    return SaveTier(call, tier);
}

Shared<UpdateTierResponse> DebugSetTierCounters(Call& call, const SetTierCountersRequest& request) {
    const auto tier = UnlockedTier(call, request.carClass, request.tier);
    const RaceEventType type = request.raceEventType;
    // Both sums are checked before either is stored, so a refused one leaves the pair as it was.
    // With 3 races won, a change of -4 would give -1 and is refused.
    const int32_t won = Changed(call, tier->getNumRacesWon(type), request.racesWonDelta);
    const int32_t attempted = Changed(call, tier->getNumRacesAttempted(type), request.racesAttemptedDelta);
    // SetCounters answers false for a type of race that has no counters, and the tier isn't saved
    // then.
    call.Require(tier->SetCounters(type, won, attempted), "Such races aren't counted");
    return SaveTier(call, tier);
}

Shared<UpdateTierResponse> DebugSetTierDates(Call& call, const SetTierDatesRequest& request) {
    const auto tier = UnlockedTier(call, request.carClass, request.tier);
    call.Require(tier->SetDates(request.raceEventType, request.lastWon, request.lastAttempt),
                 "Such races aren't counted");
    return SaveTier(call, tier);
}

Shared<UpdateTierResponse> DebugSetTierFlags(Call& call, const SetTierFlagsRequest& request) {
    const auto tier = UnlockedTier(call, request.carClass, request.tier);
    // All three flags are overwritten with what the request holds, so one that is false there is
    // cleared.
    tier->wonSuperBoostBossEvent = request.wonSuperBoostBossEvent;
    tier->attemptedSuperBoostBossEvent = request.attemptedSuperBoostBossEvent;
    tier->purchasedSuperBoost = request.purchasedSuperBoost;
    return SaveTier(call, tier);
}

}  // namespace

void AddAccountRoutes(Routes& routes) {
    routes.Add(Api::ToggleSocialName, &ToggleSocialName);
    // Both endpoints run the same code and differ in the type of their response.
    routes.Add(Api::TopUpFuel, &FillTank<TopupFuelResponse>);
    routes.Add(Api::RefillFuel, &FillTank<RefillFuelResponse>);

    routes.Add(Api::DebugSetFuel, &DebugSetFuel);
    routes.Add(Api::DebugIncreaseFuelTank, &DebugIncreaseFuelTank);
    routes.Add(Api::DebugChangeValue, &DebugChangeValue);
    routes.Add(Api::DebugAdjustFusionCredits, &DebugAdjustFusionCredits);
    routes.Add(Api::DebugUnlockTier, &DebugUnlockTier);
    routes.Add(Api::DebugSetTierCounters, &DebugSetTierCounters);
    routes.Add(Api::DebugSetTierDates, &DebugSetTierDates);
    routes.Add(Api::DebugSetTierFlags, &DebugSetTierFlags);
}

}  // namespace torvex::backend
