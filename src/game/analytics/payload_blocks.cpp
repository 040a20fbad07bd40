/*
 * Turns the state of the player, cars, device and race into the texts of analytics payloads. Small
 * value functions cover missing objects by returning None or Zero, and the block functions write
 * groups of keys into a payload that the caller owns. Larger blocks are put together from smaller
 * ones: the login block adds the saved totals and the club, the memory block adds the device and
 * the current race. Much of it can run before a game exists, because the accessors near the top
 * and the Profile function ask Game::Exists first. ReportShown stands apart: it sends an event and
 * records it, so that it goes out once.
 */
#include "game/analytics/payload_blocks.h"

#include "core/enum_utils.h"
#include "core/list.h"
#include "core/time_text.h"
#include "engine/app/graphics_driver.h"
#include "game/base/game.h"
#include "game/cameras/chase_cam.h"
#include "game/cars/tilt_controls.h"
#include "game/clubs/club_manager.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/races/race_database.h"
#include "game/data/wire/prizes.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_augments_manager.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/race/race_controller.h"
#include "game/scenery/device_quality.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/store/iap_manager.h"

namespace torvex::game::analytics {
namespace {

using Flags = TorvexRacingUserAppProfileFlags;
constexpr const char *None = Analytics::None, *Zero = Analytics::Zero;

// Without a profile no flag counts as set, so the login block's yes-or-no keys fall back to No.
bool HasFlag(Flags flag) { return Profile() && Profile()->hasFlagSet(static_cast<int32_t>(flag)); }
// Gives a null list without a game, which spares the callers a test of Game::Exists.
List<Shared<UserCar>> UserCars() { return Game::Exists() ? Game::UserCarManager()->UserCars() : nullptr; }
Shared<UserCar> SelectedUserCar() {
    return Game::Exists() ? Game::UserCarManager()->SelectedUserCar() : nullptr;
}
// Used by both the login block and the device block, so the key "Device" has the same text in
// either.
std::string DeviceName() {
    return Format("{0} ({1})", Device::Facts().model, VantorCore::VendorIdentifier());
}

// A missing or unreadable date gives Zero, which can't be told apart from a date less than a day
// ago.
std::string DaysSince(const std::optional<std::string>& date) {
    const std::optional<DateTime> parsed = DateTime::ParseIso(OrEmpty(date));
    return parsed ? Text(TotalDaysSince(*parsed, Game::ServerUtcDateTime())) : Zero;
}

// Writes the full set of keys even without saved data, then with Zero throughout. The spelling
// varies between "Day" and "Days", as in Sessions7Days and Sessions30Day, so copy a key exactly
// when you look for it.
void AddSaveDataPayload(Payload& payload) {
    const Shared<AnalyticsSaveData>& saved = Analytics::AnalyticsSaveData;
    payload["RacesCompleted7Days"] = saved ? Text(saved->RacesCompletedPastDays(7)) : Zero;
    payload["RacesCompleted30Days"] = saved ? Text(saved->RacesCompletedPastDays(30)) : Zero;
    payload["RacesCompletedLifetime"] = saved ? Text(saved->RacesCompletedLifetime) : Zero;
    payload["Spender"] = saved ? Text(saved->Spender) : Zero;
    // Money is written with two decimals, while races and sessions are plain counts.
    payload["Spend7Day"] = saved ? FormatFloat(2, saved->SpendPastDays(7)) : Zero;
    payload["Spend30Day"] = saved ? FormatFloat(2, saved->SpendPastDays(30)) : Zero;
    payload["SpendLifetime"] = saved ? FormatFloat(2, saved->SpendLifetimeFloat) : Zero;
    payload["Sessions7Days"] = saved ? Text(saved->SessionsPastDays(7)) : Zero;
    payload["Sessions30Day"] = saved ? Text(saved->SessionsPastDays(30)) : Zero;
    payload["SessionsLifetime"] = saved ? Text(saved->SessionsLifetime) : Zero;
}

// Writes prizes under one prefix, numbered from 1.
struct PrizeList {
    // A reference, so the list must not outlive the payload. Two lists may share one payload as
    // long as their prefixes differ.
    Payload& payload;
    std::string prefix;
    // Carries on across all kinds of prizes, so the numbers run through without gaps or repeats
    // within a prefix.
    int count = 0;

    void AddPrizeItemPayload(const std::string& id, const char* type, const std::string& name,
                             const std::string& amount) {
        // Counts up before the keys are built: with the prefix "Prize" the first item gets
        // Prize1ID, Prize1Type, Prize1Name and Prize1Amount.
        ++count;
        payload[Format("{0}{1}ID", prefix, count)] = id;
        payload[Format("{0}{1}Type", prefix, count)] = type;
        payload[Format("{0}{1}Name", prefix, count)] = name;
        payload[Format("{0}{1}Amount", prefix, count)] = amount;
    }
};

// The table rows of the entries that have one, ordered by a number of the row.
template <class Entry, class FindRow, class Key>
auto SortedRows(const List<Shared<Entry>>& entries, FindRow findRow, Key key) {
    // The call inside decltype is not run; it only supplies the row type that findRow returns.
    std::vector<decltype(findRow(Entry()))> rows;
    // Null entries and entries without a table row are dropped, so callers can dereference each
    // row they get back.
    for (const Shared<Entry>& entry : entries)
        if (const auto row = entry ? findRow(*entry) : nullptr) rows.push_back(row);
    // A stable sort leaves rows with equal keys in the order of the source list, so the same
    // prizes get the same numbers again.
    std::ranges::stable_sort(rows, {}, [&](const auto& row) { return (*row).*key; });
    return rows;
}

}  // namespace

// ---------------------------------------------------------------- values

std::string FormatFloat(int decimalPlaces, float value) {
    // The inner call builds the pattern and the outer one uses it. Doubled braces come out as
    // single ones, so 2 decimal places make "{0:F2}", and 3.14159 becomes "3.14".
    return Format(Format("{{0:F{0}}}", decimalPlaces), value);
}
// Reports None for an invalid id, so that an unset Guid doesn't show up as if it were a real one.
std::string GUIDToString(const Guid& id) { return id.IsValid() ? id.ToString() : None; }

// Counts whole days and drops the rest: 36 hours are 1.5 days and give 1. A date ahead of the
// server's clock would be negative and is raised to 0.
int TotalDaysSince(DateTime date, DateTime serverDate) {
    const auto days = static_cast<float>((serverDate - date).TotalSeconds() / SingleDay.TotalSeconds());
    return std::max(static_cast<int>(days), 0);
}

// Returns the product's reference price as the store data words it. An id without a product gives
// Zero.
std::string IAPCost(const std::string& productId) {
    const Shared<IAPManager::IAP> product = IAPManager::GetIAP(productId);
    return product ? product->m_sReferencePrice : Zero;
}

// Rounds down and doesn't cut towards zero, so 90 seconds give "1" and -30 seconds give "-1". A
// time that has just run out is therefore not reported as 0.
std::string Minutes(Duration time) {
    return Text(static_cast<int64_t>(std::floor(time.TotalSeconds() / 60)));
}

// Goes through entries only, so keys that the payload alone has are left as they are.
void SetAll(Payload& payload, const Payload& entries) {
    for (const auto& [key, value] : entries) payload.Set(key, value);
}

// From here on the car functions accept a null car, giving None for names and Zero for numbers.
// Blocks can thus pass on the result of a lookup without testing it.
std::string CarDataID(const CarModel& car) { return car ? GUIDToString(car->Guid) : None; }
std::string CarDataModel(const CarModel& car) { return car ? car->ModelName : None; }
std::string CarDataManufacturer(const CarModel& car) { return car ? NameOf(car->Manufacturer) : None; }
std::string CarDataTier(const CarModel& car) { return car ? TierDatabase::GetString(car->Tier) : None; }
std::string CarDataClass(const CarModel& car) { return car ? NameOf(car->CarClass) : None; }
std::string CarDataStars(const CarModel& car) { return car ? Text(car->Stars) : Zero; }
// A negative cost is reported as 0, and the gold cost below is treated the same way.
std::string CarDataCashCost(const CarModel& car) { return car ? Text(std::max(car->Cost, 0)) : Zero; }
std::string CarDataGoldCost(const CarModel& car) { return car ? Text(std::max(car->GoldCost, 0)) : Zero; }
std::string CarDataIAPCost(const CarModel& car) { return car ? IAPCost(car->IAPid) : Zero; }
// Exclusive means that the car can't be bought but is shown in crates. The event version differs
// only in the second flag, so one car can be Yes in both. A null car gives No.
std::string CarDataCrateExclusive(const CarModel& car) {
    return YesNo(car && !car->Purchasable && car->ShowAvailableInCrates);
}
std::string CarDataEventExclusive(const CarModel& car) {
    return YesNo(car && !car->Purchasable && car->ShowAvailableInEvents);
}
// The number comes from the car's delivery settings, as does the skip time below.
std::string CarDataSkipFusionGoldCost(const CarModel& car) {
    return car ? Text(car->SkipDeliveryTimeGoldCost) : Zero;
}
std::string CarDataFusionSkipTime(const CarModel& car) { return car ? Text(car->DeliveryTime) : Zero; }

// ---------------------------------------------------------------- the player and the race

Shared<TorvexRacingUserAppProfile> Profile() {
    // Null without a game. A profile in hand therefore also proves that the game existed when it
    // was asked for, which AddInstallAndLoginPayload relies on.
    return Game::Exists() ? Game::UserProfileManager()->UserProfile() : nullptr;
}
CarModel SelectedCarData() {
    return Game::Exists() ? Game::UserCarManager()->SelectedUserCarData() : nullptr;
}

// The position in the table is the band index, so the order of the names matters. Seven names
// cover the bands 0 to 6; band 7 or above is reported as None.
std::string TrophiesRank(int trophies) {
    constexpr const char* kTrophyBandNames[] = {"Novice",   "Racer",     "Challenger", "Contender",
                                                "Champion", "Pro-Racer", "Legend"};
    const int band = Game::PVGEventManager()->CalculateTrophyBandIndex(trophies);
    return band < std::ssize(kTrophyBandNames) ? kTrophyBandNames[band] : None;
}

// Returns a number and not a text, so the value without a game is a plain 0.
int FusionCredits(Manufacturer maker) {
    return Game::Exists() ? Game::UserProfileManager()->GetFusionCreditsForManufacturer(maker) : 0;
}
std::string CurrentFuel() { return Game::Exists() ? Text(Game::FuelManager()->FuelRemaining()) : Zero; }
// Also the fallback of CurrentMaxTier for players who haven't reached the laps campaign.
std::string CurrentCampaignTier() {
    return Game::Exists() ? Text(Game::UserTierManager()->CurrentCampaignTier()) : Zero;
}

// Reports the campaign tier until the laps campaign is in play, and from then on the position in
// that campaign.
std::string CurrentMaxTier() {
    constexpr CarClass kLaps = CarClass::TracksAndLaps;
    constexpr int kFirstNamedLapsTier = 6;
    if (!Game::Exists()) return Zero;
    const Ref<UserTierManager> tiers = Game::UserTierManager();
    // All three are needed: the laps campaign unlocked, its car class unlocked and a car of that
    // class owned. If one is lacking, the ordinary campaign tier is the answer.
    if (!tiers->IsTracksAndLapsCampaignUnlocked() || !tiers->IsCarClassUnlocked(kLaps) ||
        !Game::UserCarManager()->GetUserCarInCarClass(kLaps))
        return CurrentCampaignTier();

    const int tier = tiers->GetFirstActiveTier(kLaps, RaceEventType::Boss, MapSlotIndex::None);
    // Laps tiers below 6 share one label: tier 5 gives "T&L", while tier 6 gives its name from the
    // tier table.
    return tier >= kFirstNamedLapsTier ? TierDatabase::GetString(tier) : "T&L";
}

std::string ControlType() { return TiltControls::TiltControlsEnabled ? "TiltControls" : "ButtonControls"; }
// Sensitivity applies to tilting only, so with buttons it is Zero whatever the stored setting is.
std::string ControlSensitivity() {
    return TiltControls::TiltControlsEnabled ? Text(TiltControls::TurnSensitivity()) : Zero;
}
// The view is kept as a number in the preferences. If it was never stored, 0 is used and the
// enumerator with that value is named.
std::string RaceCameraView() {
    return NameOf(static_cast<ChaseCam::RaceCameraView>(VantorPlayerPrefs::GetInt("RaceCameraView", 0)));
}

// Takes the race from the pending payload. Tier and class come from that payload itself, so they
// can be known while the id and name are still None.
void AddRaceIdentityPayload(Payload& payload) {
    const Shared<RaceEventPayload>& pending = RaceController::RaceEventPayload();
    const Shared<RaceEventData> race = pending ? pending->RaceEvent() : nullptr;
    payload["RaceID"] = race ? race->ID.ToString() : None;
    // Scene and prefab are joined by a hyphen: "City" and "Night" give "City-Night". Without a
    // prefab the hyphen is left out too, giving "City".
    payload["RaceName"] =
        race ? race->TrackScene + (race->TrackPrefab.empty() ? "" : "-" + race->TrackPrefab) : None;
    payload["RaceTier"] = pending ? Text(pending->Tier()) : None;
    payload["RaceCarClass"] = pending ? NameOf(pending->CarClass()) : None;
}

// ---------------------------------------------------------------- blocks

void AddDefaultPayload(Payload& payload) {
    // Without a profile a freshly made one stands in, so the balance keys are still written, with
    // the values that a new profile starts with.
    const auto profile = Profile() ? Profile() : Make<TorvexRacingUserAppProfile>();
    payload["CurrentFuel"] = CurrentFuel();
    payload["FuelMax"] = Game::Exists() ? Text(Game::FuelManager()->MaxFuel()) : Zero;
    payload["CashBalance"] = Text(profile->cash());
    payload["GoldBalance"] = Text(profile->gold());
    payload["BronzeKeysBalance"] = Text(profile->bronzeKeys);
    payload["SilverKeysBalance"] = Text(profile->silverKeys);
    payload["GoldKeysBalance"] = Text(profile->goldKeys);
    payload["ResourceKeysBalance"] = Text(profile->resourceKeys());
    payload["FusionKeysBalance"] = Text(profile->fusionKeys());
    payload["CustomisationCreditsBalance"] = Text(profile->customisationCredits);
    payload["Trophies"] = Text(profile->trophies);
}

// Writes nothing at all without a profile, unlike the default block, which falls back on a new
// one.
void AddInstallAndLoginPayload(Payload& payload) {
    const auto profile = Profile();
    if (!profile) return;
    payload["InstallDate"] = profile->registrationDate;
    payload["DaysSinceInstall"] = DaysSince(profile->registrationDate);
    payload["DaysSinceLastSession"] = DaysSince(profile->previousLoginDate);

    // Needs no test of Game::Exists, since Profile() is null without a game and the function has
    // then already returned.
    const Ref<UserTierManager> tiers = Game::UserTierManager();
    // Road and laps count defeated bosses with one call, while OffRoad and Italy use the ladder
    // variant. Keep the two apart when you add a class.
    payload["BossesDefeated"] = Text(tiers->GetCarClassBossesDefeated(CarClass::Road));
    payload["BossesDefeatedOffroad"] = Text(tiers->GetCarClassBossesLadderDefeated(CarClass::OffRoad));
    payload["BossesDefeatedItaly"] = Text(tiers->GetCarClassBossesLadderDefeated(CarClass::Italy));
    payload["BossesDefeatedTracksAndLap"] = Text(tiers->GetCarClassBossesDefeated(CarClass::TracksAndLaps));
    payload["CurrentMaxTier"] = CurrentMaxTier();
    payload["CampaignCompleted"] = tiers->IsCampaignCompleted() ? Analytics::One : Zero;
    payload["OwnedCars"] = Text(UserCars().Count());
    payload["PlayerLevel"] = Text(profile->level);
    AddSaveDataPayload(payload);

    // A copy of its own, as the next line changes it: "en_GB" is reported as "en-GB".
    std::string language = Languages::Current();
    std::ranges::replace(language, '_', '-');
    payload["Language"] = language;
    payload["Device"] = DeviceName();
    payload["ConnectionType"] = NameOf(VantorCore::GetConnectionType());
    // The order decides when several flags are set: a profile that is both staff and influencer is
    // reported as "Staff".
    payload["PlayerType"] = HasFlag(Flags::Staff)        ? "Staff"
                            : HasFlag(Flags::Influencer) ? "Influencer"
                                                         : "Standard";
    payload["PlayerSocialName"] = profile->socialName;
    payload["PlayerSocialNameHidden"] = YesNo(HasFlag(Flags::HideSocialName));
    payload["LDU"] = YesNo(HasFlag(Flags::LimitDataUse));
    // The key for the club's id is passed in by the caller, while the other club keys are fixed.
    AddClubPayload(payload, "Club.Id");
}

// The key "Manufacturer" means the maker of the device here, but the maker of the car in
// AddCarDataPayload. In a payload that got both blocks, the later one would win.
void AddSystemSpecsPayload(Payload& payload) {
    const DeviceFacts& device = Device::Facts();
    payload["Manufacturer"] = device.manufacturer;
    payload["Device"] = DeviceName();
    payload["DeviceType"] = "Desktop";
    payload["OS"] = Format("{0} ({1})", device.operatingSystem, VantorCore::OperatingSystemVersion());
    payload["CPU"] = Format("{0} (x{1})", device.processor, device.processors);
    payload["GPU"] =
        Format("{0} ({1}) Vendor: {2}", device.graphicsChip, Graphics().version, Graphics().vendor);
    payload["SysMem"] = Format("{0} MB", DeviceQuality::GetSystemMemorySize());
    payload["GPUMem"] = "0 MB";  // the driver doesn't tell
    payload["DeviceQuality"] = NameOf(DeviceQuality::GetQuality());
    payload["DevicePowerIndex"] = Text(DeviceQuality::DevicePowerIndex());
    payload["SupportsGyroscope"] = YesNo(Gyroscope::IsSupported);
    payload["ValidGyroscopeAttitude"] = YesNo(TiltControls::DeviceHasWorkingGyro());
}

// A snapshot for low memory: the device, the process size given by the caller in megabytes, the
// open screens and the race. It calls the device block first and adds its own keys to it.
void AddMemoryPressurePayload(Payload& payload, float processMegabytes) {
    AddSystemSpecsPayload(payload);
    payload["ProcessMemMB"] = FormatFloat(2, processMegabytes);
    payload["SessionTime"] = Text(static_cast<float>(Clock::RealTime()));
    payload["ActiveScene"] = OrNone(Scenes::Current());

    // describeScreens is a hook that may be unset. An empty OpenScreens then takes its place, and
    // OrNone turns its empty names into None.
    const auto screens = Analytics::describeScreens ? Analytics::describeScreens() : Analytics::OpenScreens();
    payload["PreviousScreen"] = OrNone(screens.previous);
    payload["CurrentScreen"] = OrNone(screens.current);
    payload["CurrentPopup"] = OrNone(screens.popup);
    // The two splash keys are present only while a splash screen is loading.
    if (screens.isSplashLoading) {
        payload["SplashScreenSceneToFollow"] = OrNone(screens.splashScene);
        payload["SplashScreenScreenToFollow"] = OrNone(screens.splashScreen);
    }

    payload["Racing"] = YesNo(RaceController::Exists());
    // Outside a race the race keys are absent, and "Racing" tells which case applies.
    if (RaceController::Exists()) AddRaceIdentityPayload(payload);
    payload["NumRacesThisSession"] = Text(RaceController::NumRacesThisSession);
    payload["NumPvGRacesThisSession"] = Text(RaceController::NumPvGRacesThisSession);
    payload["NumRaceRestartsThisSession"] = Text(RaceController::NumRaceRestartsThisSession);
}

// Shortcut for the car that is selected now. Without one, the overload below gets null and writes
// nothing.
void AddCarDataPayload(Payload& payload) { AddCarDataPayload(payload, SelectedUserCar()); }

// Writes the car's table data and the owner's upgrades and augments. Without a user car, or if its
// id isn't in the database, the payload stays unchanged, so readers can't count on the car keys.
void AddCarDataPayload(Payload& payload, const Shared<UserCar>& userCar) {
    // The user car is tested before its id is read; the null test after it covers both a missing
    // car and a failed lookup.
    const CarModel car = userCar ? CarDatabase::GetByGUID(userCar->carId) : nullptr;
    if (!car) return;
    payload["UserCarID"] = userCar->userCarId.ToString();
    payload["CarID"] = CarDataID(car);
    payload["Model"] = CarDataModel(car);
    payload["Manufacturer"] = CarDataManufacturer(car);
    payload["CarPP"] = SelectedUserCar() ? Text(Game::UserCarManager()->CalculateSelectedUserCarPP()) : Zero;
    payload["CarTier"] = CarDataTier(car);
    payload["CarClass"] = CarDataClass(car);
    payload["CarStars"] = CarDataStars(car);
    payload["Upgrades"] = CarDataUtils::ComposeUpgradeString(userCar);
    payload["TotalUpgrades"] = Text(CarDataUtils::GetCurrentTotalUpgradeLevels(userCar));
    payload["Augments"] = Text(Game::UserAugmentsManager()->GetNumEquippedAugments(userCar->userCarId));
    payload["AugmentsList"] = CarDataUtils::ComposeAugmentsString(userCar);
}

// Writes CarSlot1 to CarSlot5 whatever the number of cars. With two cars, slots 3 to 5 are None; a
// sixth car is not reported.
void AddCarSlotsPayload(Payload& payload) {
    constexpr int kSlots = 5;
    const List<Shared<UserCar>> cars = UserCars();
    // The loop counts from 0 to index the list, and the key adds 1. The comparison with Count()
    // keeps the index within the list.
    for (int slot = 0; slot < kSlots; ++slot)
        payload[Format("CarSlot{0}", slot + 1)] =
            CarDataModel(slot < cars.Count() ? CarDatabase::GetByGUID(cars[slot]->carId) : nullptr);
}

void AddFusionCreditsPayload(Payload& payload) {
    // Walks the enum's own members, so a new manufacturer gets its key without a change here. The
    // enumerator None is no maker and is skipped.
    for (const auto& [name, number] : DescribeEnum(Manufacturer()).Members())
        if (const auto maker = static_cast<Manufacturer>(number); maker != Manufacturer::None)
            payload["FusionCredits" + name] = Text(FusionCredits(maker));
}

// Lists what was won, in a fixed order: amounts, fusion credits, customisations, resources,
// augments, cars. The numbering runs on from one kind to the next, so a new kind put in between
// shifts the numbers after it. Refunds may be null; null prizes add nothing.
void AddPrizeItemsPayload(Payload& payload, const Shared<Prizes>& prizes, const Shared<Refunds>& refunds,
                          const std::string& prefix) {
    if (!prizes) return;
    // Two counters over one payload: refunded items get numbers of their own under "Refund" and
    // leave no gap in the main list.
    PrizeList list{payload, prefix}, refunded{payload, "Refund"};
    const std::pair<const char*, int32_t> amounts[] = {{"XP", prizes->xp},
                                                       {"Cash", prizes->cash},
                                                       {"Gold", prizes->gold},
                                                       {"BronzeKeys", prizes->bronzeKeys},
                                                       {"SilverKeys", prizes->silverKeys},
                                                       {"GoldKeys", prizes->goldKeys},
                                                       {"ResourceKeys", prizes->resourceKeys},
                                                       {"FusionKeys", prizes->fusionKeys},
                                                       {"CustomisationCredits", prizes->customisationCredits},
                                                       {"ClubPoints", prizes->clubPoints}};
    // Amounts of 0 or less take no number. With xp 0, cash 500 and gold 10, cash becomes item 1
    // and gold item 2.
    for (const auto& [type, amount] : amounts)
        if (amount > 0) list.AddPrizeItemPayload(None, type, type, Text(amount));

    // One of the two arrays is used, never both, so the same credits aren't listed twice.
    for (const auto& credits : prizes->UsesManufacturerFusionCreditsArray()
                                   ? prizes->manufacturerFusionCredits
                                   : prizes->fusionCredits)
        if (credits)
            list.AddPrizeItemPayload(None, "FusionCredits", NameOf(credits->manufacturerId),
                                     Text(credits->amount));

    // A customisation has no amount of its own and is reported as One. Its customisationId serves
    // as the name.
    for (const auto& item : prizes->unequippedCustomisations)
        if (item)
            list.AddPrizeItemPayload(GUIDToString(item->id), "Customization", OrEmpty(item->customisationId),
                                     Analytics::One);

    const auto findResource = [](const UserResource& owned) {
        return CarUpgradesDatabase::GetResource(owned.resourceId);
    };
    // Sorted by category first, then sent to one of the lists. If the second of three is refunded,
    // the first and third get consecutive numbers and the second becomes Refund1, given that it is
    // the first refund.
    for (const auto& resource : SortedRows(prizes->userResources, findResource, &UpgradeItemData::category))
        (refunds && refunds->userResources.Contains(resource->id) ? refunded : list)
            .AddPrizeItemPayload(GUIDToString(resource->id), "Resource", resource->displayname,
                                 Analytics::One);

    const auto findAugment = [](const UserAugment& owned) {
        return CarUpgradesDatabase::GetAugment(owned.augmentId);
    };
    // Refunds aren't looked at for augments, so these go to the main list.
    for (const auto& augment : SortedRows(prizes->userAugments, findAugment, &UpgradeItemData::category))
        list.AddPrizeItemPayload(GUIDToString(augment->id), "Augment", augment->displayname, Analytics::One);

    // A car's amount is its tier.
    const auto findCar = [](const UserCar& owned) { return CarDatabase::GetByGUID(owned.carId); };
    // Cars come in ascending order of tier, and those of one tier keep the order in which they
    // were listed.
    for (const CarModel& car : SortedRows(prizes->userCars, findCar, &CarData::Tier))
        list.AddPrizeItemPayload(CarDataID(car), "Car", car->ModelName, CarDataTier(car));
}

// Writes its five keys in any case, with None for a player without a club or before the game
// exists.
void AddClubPayload(Payload& payload, const char* idKey) {
    const Ref<TXClubManager> clubs = Game::Exists() ? Game::ClubManager() : nullptr;
    // Membership is asked before the club is fetched. Member data and season hang on the club in
    // turn, so each step below needs only its own null test.
    const Shared<TXUserClub> club = clubs && clubs->IsUserInClub() ? clubs->UserClub() : nullptr;
    const auto self = club ? clubs->UserClubMemberData() : nullptr;
    const auto season = club ? clubs->SeasonLeaderboard() : nullptr;
    // A position is reported only during an active season and from rank 1 up; a rank of 0 counts
    // as having none and gives None.
    const bool hasRank = season && season->SeasonActive() && season->UserClubRank() > 0;
    payload[idKey] = club ? club->Club->clubId.ToString() : None;
    payload["Club.Name"] = club ? club->Club->name.value_or(None) : None;
    payload["Club.Player.Points"] = self ? Text(self->clubPoints) : None;
    payload["Club.Total.Points"] = club ? Text(club->TotalClubPoints) : None;
    payload["Club.Leaderboard.Position"] = hasRank ? Text(season->UserClubRank()) : None;
}

// ---------------------------------------------------------------- seen once

void ReportShown(AnalyticsSaveData::Registers AnalyticsSaveData::*shownEvents, const Guid& eventId,
                 const char* eventName, const std::function<void(Payload&)>& fill) {
    // The member pointer picks the list within the saved data, so ladders and smash runs share
    // this code but keep separate records.
    const Shared<AnalyticsSaveData>& saved = Analytics::AnalyticsSaveData;
    // Without saved data nothing is sent, as there would be no record to stop the event from being
    // sent again. An id already on the list ends here as well.
    if (!Analytics::Exists() || !saved || saved->HasRegisteredShown((*saved).*shownEvents, eventId)) return;
    // Reported first and recorded after, so an exception out of the report leaves the event
    // unrecorded and it can be sent another time.
    Analytics::Report(eventName, fill);
    saved->RegisterShown((*saved).*shownEvents, eventId);
}

}  // namespace torvex::game::analytics
