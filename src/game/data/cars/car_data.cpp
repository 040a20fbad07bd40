/*
 * Holds the car catalogue in use and answers look-ups in it. The asset, a flag that it was loaded
 * and the place it came from are kept in file-level variables; the first use loads them, and
 * SetDatabaseAsset puts another asset in their place. Either way ProcessCars then builds the lists
 * per tier and per class that GetAllByTier and GetAllByCarClass read. Searches for a single car
 * walk AllCars from front to back, so the first match wins.
 */
#include "game/data/cars/car_data.h"

#include "core/text.h"
#include "game/data/data_source.h"

namespace torvex::game {
namespace {

// Can be null even after loading, if no asset was found. All() and the tier and class queries then
// give empty lists, so callers needn't check.
Shared<CarDatabaseAsset> g_asset;
AssetLocation g_location = AssetLocation::Local;
// Kept apart from g_asset so that a load without a result isn't repeated at each look-up: true
// with a null asset means that it was tried.
bool g_isLoaded = false;

// Builds a new list, but the cars in it are the catalogue's own shared objects. Changing a car
// found this way changes it for everyone.
template <class Match>
CarDatabase::Cars Select(const CarDatabase::Cars& cars, Match match) {
    const auto found = CarDatabase::Cars::New();
    for (const Shared<CarData>& car : cars)
        if (match(*car)) found.Add(car);
    return found;
}

// Says nothing when there is no match. Callers that want a line in the log use FindBy or write it
// themselves.
template <class Match>
Shared<CarData> Find(Match match) {
    for (const Shared<CarData>& car : CarDatabase::All())
        if (match(*car)) return car;
    return nullptr;
}

// The parameters what and name serve the message alone; match decides what is found.
template <class Match>
Shared<CarData> FindBy(const char* what, const std::string& name, Match match) {
    const Shared<CarData> car = Find(match);
    if (!car) Debug::LogError(Topic::Cars, "Can't find data for car with {0} {1}", what, Quote(name));
    return car;
}

}  // namespace

DESCRIBE_VALUE(CarData::TerrainModifier) {
    KEYS("m_type", m_type, "m_baseForwardFriction", m_baseForwardFriction, "m_upgradedForwardFriction",
         m_upgradedForwardFriction);
}
// Pairs each key with its member by hand, over five KEYS calls. A new member of CarData needs an
// entry here too, while renaming a member can leave its key string as it is.
DESCRIBE(CarData, Record) {
    KEYS("Guid", Guid, "DisplayName", DisplayName, "ModelName", ModelName, "FamilyName", FamilyName,
         "PrefabName", PrefabName, "ImageName", ImageName, "Manufacturer", Manufacturer, "Engine", Engine,
         "EnabledInGame", EnabledInGame, "ApprovedForGame", ApprovedForGame, "BasePP", BasePP, "Stars", Stars,
         "ClubPointsMultiplier", ClubPointsMultiplier, "Tier", Tier, "CarClass", CarClass,
         "CarClassSecondary", CarClassSecondary, "Cost", Cost, "GoldCost", GoldCost);
    KEYS("IAPid", IAPid, "SaleIAPid", SaleIAPid, "SaleStartDate", SaleStartDate, "SaleEndDate", SaleEndDate,
         "SaleCost", SaleCost, "PurchasableDate", PurchasableDate, "Purchasable", Purchasable,
         "VisibleInStore", VisibleInStore, "StoreSortOrder", StoreSortOrder, "Sellable", Sellable, "Fusable",
         Fusable, "Availability", Availability, "ShowAvailableInCrates", ShowAvailableInCrates,
         "ShowAvailableInEvents", ShowAvailableInEvents);
    KEYS("BaseTorque", BaseTorque, "UpgradedTorque", UpgradedTorque, "BaseDriftAssistSpeed",
         BaseDriftAssistSpeed, "UpgradedDriftAssistSpeed", UpgradedDriftAssistSpeed, "BaseBoostDuration",
         BaseBoostDuration, "UpgradedBoostDuration", UpgradedBoostDuration, "BaseBoostForce", BaseBoostForce,
         "UpgradedBoostForce", UpgradedBoostForce, "BaseDrag", BaseDrag, "UpgradedDrag", UpgradedDrag);
    KEYS("FusionCreditsRequiredToFuse", FusionCreditsRequiredToFuse, "FusionPointsRequiredToFuse",
         FusionPointsRequiredToFuse, "DeliveryTime", DeliveryTime, "SkipDeliveryTimeGoldCost",
         SkipDeliveryTimeGoldCost, "FuseNextCarId", FuseNextCarId, "FusePreviousCarId", FusePreviousCarId,
         "FusionPointsValue", FusionPointsValue, "IntakeLevel", IntakeLevel, "ExhaustLevel", ExhaustLevel,
         "EngineLevel", EngineLevel, "BoostLevel", BoostLevel, "GearboxLevel", GearboxLevel, "TyresLevel",
         TyresLevel);
    KEYS("m_customisation_set", m_customisation_set, "BaseVariantName", BaseVariantName, "TerrainModifiers",
         TerrainModifiers, "UpgradeLeadingCoefficient", UpgradeLeadingCoefficient, "UpgradeCoefficient",
         UpgradeCoefficient, "UpgradeConstant", UpgradeConstant, "IntendedTopSpeedMPH", IntendedTopSpeedMPH,
         "ExcludeInResolver", ExcludeInResolver);
}
// Names AllCars alone. The lists per tier and per class are derived from it, and ProcessCars has
// to rebuild them after a load.
DESCRIBE(CarDatabaseAsset, Record) { KEYS("AllCars", AllCars); }

std::string CarData::ShortName() const {
    // The space is part of the prefix, so that a longer word isn't cut in the middle. With the
    // maker "Acme", "Acme Comet" becomes "Comet", but "Acmeon Comet" stays whole.
    const std::string maker = torvex::NameOf(Manufacturer) + " ";
    return DisplayName.starts_with(maker) ? DisplayName.substr(maker.size()) : DisplayName;
}

// The pointer leads into TerrainModifiers, so it is good only while the car lives and that vector
// is unchanged. Null means that the floor has no entry.
const CarData::TerrainModifier* CarData::ModifierOf(eFloorMaterial floor) const {
    for (const TerrainModifier& modifier : TerrainModifiers)
        if (modifier.Type() == floor) return &modifier;
    return nullptr;
}

// ---------------------------------------------------------------- the asset

void CarDatabaseAsset::ProcessCars() {
    // Without clearing first, a second run on the same asset would add its cars to the lists
    // again.
    DataPerTier.clear();
    DataPerCarClass.clear();
    const auto add = [](auto& lists, auto key, const Shared<CarData>& car) {
        auto& list = lists[key];
        // Indexing the map creates an entry for a new key, but that entry has no list behind it
        // until one is made here.
        if (!list.Exists()) list = List<Shared<CarData>>::New();
        list.Add(car);
    };
    for (const Shared<CarData>& car : AllCars) {
        add(DataPerTier, car->Tier, car);
        add(DataPerCarClass, car->CarClass, car);
        // Each car is filed under both its classes, so 10 cars make 20 entries over all lists. A
        // car that has no second class is filed under CarClass::None as well.
        add(DataPerCarClass, car->CarClassSecondary, car);
    }
}

List<Shared<CarData>> CarDatabaseAsset::GetAllByTier(int32_t tier) const {
    // Uses find because indexing would insert an entry, which a const method can't do. An unknown
    // tier gives a new empty list rather than an error.
    const auto found = DataPerTier.find(tier);
    return found == DataPerTier.end() ? List<Shared<CarData>>::New() : found->second;
}
List<Shared<CarData>> CarDatabaseAsset::GetAllByCarClass(CarClass carClass) const {
    const auto found = DataPerCarClass.find(carClass);
    return found == DataPerCarClass.end() ? List<Shared<CarData>>::New() : found->second;
}

// ---------------------------------------------------------------- loading

void CarDatabase::Forget() {
    g_isLoaded = false;
    g_asset = nullptr;
}

void CarDatabase::LoadDatabaseAsset() {
    // Set before the load, so that a load without a result counts as done and a look-up made
    // during it doesn't start another.
    g_isLoaded = true;
    g_asset =
        DatabaseAssetUtility::TryLoadDatabaseAsset<CarDatabaseAsset>(ResourceName, Topic::Cars, g_location);
    if (g_asset) g_asset->ProcessCars();
}

// Sets the flag as well, or the next look-up would load over the asset given here. A null asset is
// accepted and leaves the catalogue empty until another one is set or Forget() is called.
void CarDatabase::SetDatabaseAsset(const Shared<CarDatabaseAsset>& asset) {
    g_isLoaded = true;
    g_asset = asset;
    // Needs the namespace in front, because inside CarDatabase the bare name means the member
    // function AssetLocation().
    g_location = game::AssetLocation::Override;
    if (!asset) return;
    asset->ProcessCars();
    Debug::Log(Topic::Cars, "Replaced CarDatabase asset \"{0}\"", ResourceName);
}

const Shared<CarDatabaseAsset>& CarDatabase::Asset() {
    if (!g_isLoaded) LoadDatabaseAsset();
    return g_asset;
}

// Loads first if need be, since the location is settled by the load.
AssetLocation CarDatabase::AssetLocation() {
    if (!g_isLoaded) LoadDatabaseAsset();
    return g_location;
}

const CarDatabase::Cars& CarDatabase::All() {
    // Static because a reference to it is returned. The reference to AllCars, in turn, belongs to
    // the current asset and shouldn't be kept across Forget() or SetDatabaseAsset().
    static const Cars none = Cars::New();
    return Asset() ? Asset()->AllCars : none;
}

// ---------------------------------------------------------------- look-ups

Shared<CarData> CarDatabase::GetByGUID(const torvex::Guid& id) {
    const Shared<CarData> car = Find([&](const CarData& one) { return one.Guid == id; });
    if (!car) Debug::LogError(Topic::Cars, "Can't find data for car with GUID {0}", id);
    return car;
}
// The index is the position in AllCars and fits Get(). It may mean another car once the catalogue
// has been replaced.
int CarDatabase::GetIndexByGUID(const torvex::Guid& id) {
    for (int i = 0; i < Count(); ++i)
        if (All()[i]->Guid == id) return i;
    Debug::LogError(Topic::Cars, "Can't find index for car with GUID {0}", id);
    return -1;
}
Shared<CarData> CarDatabase::GetByModel(const std::string& name) {
    return FindBy("model name", name, [&](const CarData& car) { return car.ModelName == name; });
}
// With logError false a miss stays out of the log, for callers that merely want to know whether
// there is such a car.
Shared<CarData> CarDatabase::GetByPrefabName(const std::string& name, bool logError) {
    const auto matches = [&](const CarData& car) { return car.PrefabName == name; };
    return logError ? FindBy("prefab name", name, matches) : Find(matches);
}
Shared<CarData> CarDatabase::GetByImageName(const std::string& name) {
    return FindBy("image name", name, [&](const CarData& car) { return car.ImageName == name; });
}
Shared<CarData> CarDatabase::GetByDisplayName(const std::string& name) {
    return FindBy("display name", name, [&](const CarData& car) { return car.DisplayName == name; });
}
Shared<CarData> CarDatabase::GetByDisplayNameWithStarts(const std::string& name) {
    return FindBy("display name (with stars)", name,
                  [&](const CarData& car) { return car.DisplayNameWithStars() == name; });
}
Shared<CarData> CarDatabase::GetByCustomisationSet(const torvex::Guid& set) {
    const Shared<CarData> car = Find([&](const CarData& one) { return one.m_customisation_set == set; });
    if (!car) Debug::LogError(Topic::Cars, "Can't find data for car with customisation set {0}", set);
    return car;
}
Shared<CarData> CarDatabase::GetByIAPId(const std::string& id) {
    // Stops at an empty id, which would otherwise match the first car that has either of its two
    // ids empty. A miss isn't logged.
    return id.empty() ? nullptr
                      : Find([&](const CarData& car) { return car.IAPid == id || car.SaleIAPid == id; });
}

Shared<CarData> CarDatabase::GetByVariant(const Shared<CarVariant>& variant) {
    if (!variant) return nullptr;
    const Shared<CarData> car =
        Find([&](const CarData& one) { return one.BaseVariantName == variant->Name; });
    // The search by variant name misses silently, so an error is logged only if the prefab name
    // finds nothing either.
    return car ? car : GetByPrefabName(variant->PrefabName);
}

CarDatabase::Cars CarDatabase::GetByFamilyName(const std::string& name) {
    const Cars cars = Select(All(), [&](const CarData& car) { return car.FamilyName == name; });
    if (cars.IsEmpty())
        Debug::LogError(Topic::Cars, "Can't find data for car with family name {0}", Quote(name));
    return cars;
}
CarDatabase::Cars CarDatabase::GetAllByTierAndManufacturer(int32_t tier, Manufacturer maker) {
    return Select(GetAllByTier(tier), [&](const CarData& car) { return car.Manufacturer == maker; });
}
CarDatabase::Cars CarDatabase::GetAllByTierRangeAndManufacturer(int32_t lowest, int32_t highest,
                                                                Manufacturer maker) {
    const auto cars = Cars::New();
    // Both ends count: 2 to 4 covers tiers 2, 3 and 4. The result is ordered by tier, and it is
    // empty if lowest is above highest.
    for (int32_t tier = lowest; tier <= highest; ++tier)
        for (const Shared<CarData>& car : GetAllByTierAndManufacturer(tier, maker)) cars.Add(car);
    return cars;
}
CarDatabase::Cars CarDatabase::GetAllByManufacturer(Manufacturer maker) {
    return Select(All(), [&](const CarData& car) { return car.Manufacturer == maker; });
}

// Takes in every car in catalogue order, so entry i belongs to Get(i). PrefabNames and
// DisplayNames keep the same order.
std::vector<std::string> CarDatabase::ModelNames() {
    std::vector<std::string> names;
    for (const Shared<CarData>& car : All()) names.push_back(car->ModelName);
    return names;
}
std::vector<std::string> CarDatabase::PrefabNames() {
    std::vector<std::string> names;
    for (const Shared<CarData>& car : All()) names.push_back(car->PrefabName);
    return names;
}
std::vector<std::string> CarDatabase::DisplayNames(bool includeStarRating) {
    std::vector<std::string> names;
    for (const Shared<CarData>& car : All())
        names.push_back(includeStarRating ? car->DisplayNameWithStars() : car->DisplayName);
    return names;
}

int CarDatabase::GetNumByManufacturerApprovedForGame(Manufacturer maker) {
    return Select(All(), [&](const CarData& car) { return car.Manufacturer == maker && car.ApprovedForGame; })
        .Count();
}
// Looks at the main class alone, whereas GetAllByCarClass also finds cars by their second one.
int CarDatabase::GetNumByCarClassVisible(game::CarClass carClass) {
    return Select(All(), [&](const CarData& car) { return car.CarClass == carClass && car.VisibleInStore; })
        .Count();
}
int CarDatabase::GetNumOfVisibleCarClasses() {
    int count = 0;
    // Leaves out the enumerator with value 0. Each other class takes a full pass over the
    // catalogue, so 8 classes and 100 cars mean 800 checks.
    for (const auto& [name, value] : DescribeEnum(game::CarClass{}).Members())
        if (value != 0 && GetNumByCarClassVisible(static_cast<game::CarClass>(value)) > 0) ++count;
    return count;
}
int32_t CarDatabase::GetCheapestCarCost() {
    // Remains the result if no car qualifies, so callers must be ready for the largest int32_t.
    // Cars with a Cost of 0 are skipped, or they would win: costs of 0, 5000 and 3000 give 3000.
    int32_t cheapest = std::numeric_limits<int32_t>::max();
    for (const Shared<CarData>& car : All())
        if (car->Cost > 0 && car->EnabledInGame && car->Purchasable) cheapest = std::min(cheapest, car->Cost);
    return cheapest;
}

// Empties the dates in the shared cars themselves, so anyone who holds one of them sees the
// change.
void CarDatabase::ClearAllPurchasableDates() {
    for (const Shared<CarData>& car : All()) car->PurchasableDate.clear();
}
// Clears the two dates but leaves SaleCost and SaleIAPid, so GetByIAPId still finds a car by its
// sale id.
void CarDatabase::ClearAllSaleDates() {
    for (const Shared<CarData>& car : All()) {
        car->SaleStartDate.clear();
        car->SaleEndDate.clear();
    }
}

}  // namespace torvex::game
