/*
 * Answers queries about upgrade stages, augments and resources from one asset, held in g_tables.
 * The first query loads that asset through Loaded(), unless SetDatabaseAsset has put one in
 * before; later queries share it until it is replaced or forgotten. Stages are read straight from
 * the asset's lists, with tiers and stars counted from 1 but levels from 0. Augments and resources
 * go through an ItemTable each, which files the same rows by part and maker and again by id. A
 * lookup of a single item that finds nothing gives null.
 */
#include "game/data/cars/car_upgrades.h"

#include "game/data/data_source.h"

namespace torvex::game {
namespace {

// The augments or the resources, by part and maker.
template <class Row>
class ItemTable {
public:
    using Rows = List<Shared<Row>>;
    using ByMaker = Dictionary<Manufacturer, Rows>;

    // A new dictionary entry holds no list or dictionary yet, so one is made when the first row
    // for that part or maker arrives. Both variables are references, which puts the new object
    // into the table itself. Rows keep their order within a list.
    explicit ItemTable(const Rows& rows) {
        for (const Shared<Row>& row : rows) {
            ByMaker& makers = byType[row->carupgradetype];
            if (!makers.Exists()) makers = ByMaker::New();
            Rows& list = makers[row->manufacturer];
            if (!list.Exists()) list = Rows::New();
            list.Add(row);
        }
        // An id may occur in several rows, so it leads to a list of them. Its order comes from
        // walking byType, not from the asset, and decides which row Find returns first.
        for (const auto& [type, makers] : byType)
            for (const auto& [maker, list] : makers)
                for (const Shared<Row>& row : list) m_byId[row->id].push_back(row);
    }

    // A filter that is left out matches everything. One that is given has to match exactly: a row
    // for Manufacturer::None isn't found under another maker.
    Shared<Row> Find(const Guid& id, std::optional<CarUpgradeType> type = {},
                     std::optional<Manufacturer> maker = {}) const {
        const auto found = m_byId.find(id);
        if (found == m_byId.end()) return nullptr;
        for (const Shared<Row>& row : found->second)
            if ((!type || row->carupgradetype == type) && (!maker || row->manufacturer == maker)) return row;
        return nullptr;
    }

    // The result shares the table's own dictionary, so a change to it would show in later queries.
    // Select makes new lists instead.
    ByMaker OfType(CarUpgradeType type) const {
        const ByMaker* makers = byType.Find(type);
        return makers ? *makers : nullptr;
    }

    // New lists of the wanted rows of these makers, or of all makers when none is named.
    ByMaker Select(CarUpgradeType type, const List<Manufacturer>& makers,
                   const std::function<bool(const Row&)>& isWanted) const {
        const ByMaker all = OfType(type);
        if (!all.Exists()) return nullptr;

        const auto selection = ByMaker::New();
        // Copying a list copies a handle, so rows added to wanted appear in the selection too. The
        // entry is made before filtering: a maker whose rows all fail keeps an empty list, while a
        // named maker without rows gets no entry.
        const auto add = [&](Manufacturer maker, const Rows& rows) {
            const Rows wanted = selection[maker] = Rows::New();
            for (const Shared<Row>& row : rows)
                if (isWanted(*row)) wanted.Add(row);
        };
        if (makers.IsEmpty())
            for (const auto& [maker, rows] : all) add(maker, rows);
        for (const Manufacturer maker : makers)
            if (const Rows* rows = all.Find(maker)) add(maker, *rows);
        return selection;
    }

    OrderedMap<CarUpgradeType, ByMaker> byType;

private:
    std::unordered_map<Guid, std::vector<Shared<Row>>> m_byId;
};

// Needs an asset that isn't null, which SetDatabaseAsset sees to. The asset is kept beside the
// tables because stages, and resources by display name, are read from it directly.
struct Tables {
    explicit Tables(const Shared<CarUpgradesDatabaseAsset>& from)
        : asset(from), augments(from->Augments), resources(from->Resources) {}

    Shared<CarUpgradesDatabaseAsset> asset;
    ItemTable<UpgradeAugmentsData> augments;
    ItemTable<UpgradeResourcesData> resources;
};

std::optional<Tables> g_tables;

// SetDatabaseAsset fills g_tables even when loading gives null, so the dereference holds. A failed
// load therefore leaves an empty database and isn't tried again until Forget.
const Tables& Loaded() {
    if (!g_tables)
        CarUpgradesDatabase::SetDatabaseAsset(
            DatabaseAssetUtility::TryLoadDatabaseAsset<CarUpgradesDatabaseAsset>(
                CarUpgradesDatabaseAsset::ResourceName));
    return *g_tables;
}

template <class T>
Shared<T> ItemOrNone(const List<Shared<T>>& list, int32_t index) {
    return index >= 0 && index < list.Count() ? list[index] : nullptr;
}

}  // namespace

DESCRIBE(UpgradeItemData, Record) {
    KEYS("id", id, "localiseddisplaynamekey", localiseddisplaynamekey, "displayname", displayname,
         "imagename", imagename, "carupgradetype", carupgradetype, "category", category, "manufacturer",
         manufacturer, "purchasable", purchasable, "visibleinstore", visibleinstore,
         "unpurchasableshopitemavailability", unpurchasableshopitemavailability);
}
DESCRIBE(UpgradeAugmentsData, UpgradeItemData) {
    KEYS("cashinstallprice", cashinstallprice, "golduninstallprice", golduninstallprice, "cashsellprice",
         cashsellprice, "pp", pp, "fusionpoints", fusionpoints, "torque", torque, "boostduration",
         boostduration);
}
DESCRIBE(UpgradeResourcesData, UpgradeItemData) {
    KEYS("carclass", carclass, "goldprice", goldprice, "cashvalue", cashvalue, "maxamount", maxamount);
}
DESCRIBE(UpgradeStage, Record) {
    KEYS("MinStars", MinStars, "StartUpgradeCash", StartUpgradeCash, "DeliveryTime", DeliveryTime,
         "SkipUpgradeGold", SkipUpgradeGold, "SellCash", SellCash, "FusionPoints", FusionPoints, "Slot", Slot,
         "MinSlotStars", MinSlotStars, "SlotRarity", SlotRarity);
}
DESCRIBE(TierUpgradesData, Record) {
    KEYS("MaxLevel", MaxLevel, "Intake", Intake, "Exhaust", Exhaust, "Engine", Engine, "Boost", Boost,
         "Gearbox", Gearbox, "Tyres", Tyres);
}
DESCRIBE(StageResources, Record) {
    KEYS("Stage", Stage, "ResourcesIDs", ResourcesIDs, "ResourcesNames", ResourcesNames, "ResourcesAmounts",
         ResourcesAmounts);
}
DESCRIBE(CarResourcesData, Record) {
    KEYS("CarPrefabName", CarPrefabName, "IntakeResources", IntakeResources, "ExhaustResources",
         ExhaustResources, "EngineResources", EngineResources, "BoostResources", BoostResources,
         "GearboxResources", GearboxResources, "TyresResources", TyresResources);
}
DESCRIBE(TierResourcesData, Record) { KEYS("CarResourcesData", CarResourcesData); }
DESCRIBE(CarUpgradesDatabaseAsset, Record) {
    KEYS("TiersUpgradesData", TiersUpgradesData, "TiersResourcesData", TiersResourcesData, "Augments",
         Augments, "Resources", Resources);
}

// ---------------------------------------------------------------- stages

TierUpgradesData::Stages TierUpgradesData::GetUpgradeStages(CarUpgradeType type) const {
    switch (type) {
        case CarUpgradeType::Intake: return Intake;
        case CarUpgradeType::Exhaust: return Exhaust;
        case CarUpgradeType::Engine: return Engine;
        case CarUpgradeType::Boost: return Boost;
        case CarUpgradeType::Gearbox: return Gearbox;
        case CarUpgradeType::Tyres: return Tyres;
    }
    // Reached only by a value outside the six parts. A new part needs a case here and in
    // CarResourcesData::GetStageResources.
    return nullptr;
}

Shared<UpgradeStage> TierUpgradesData::GetUpgradeStage(CarUpgradeType type, int32_t level) const {
    return ItemOrNone(GetUpgradeStages(type), level);
}

// Counts the stock level too, so the highest level is one less. For 3 stars it reads MaxLevel[2].
// For 0 stars the index -1 turns into a huge unsigned number, so a single comparison covers both
// ends.
int32_t TierUpgradesData::NumLevels(int32_t stars) const {
    const auto index = static_cast<size_t>(stars - 1);
    return index < MaxLevel.size() ? MaxLevel[index] : 0;
}

float TierUpgradesData::GetUpgradePercent(int32_t level, int32_t stars) const {
    // With 5 levels the highest is 4, and level 2 gives 0.5. A lone stock level would divide by 0,
    // so it gives 0 instead.
    const int32_t highest = NumLevels(stars) - 1;
    return highest > 0 ? Clamp01(static_cast<float>(level) / static_cast<float>(highest)) : 0;
}

std::vector<int32_t> TierUpgradesData::GetSlotLevels(CarUpgradeType type, int32_t stars) const {
    std::vector<int32_t> levels;
    for (int32_t level = 0; level < NumLevels(stars); ++level)
        if (const auto stage = GetUpgradeStage(type, level); stage && stage->HasSlotFor(stars))
            levels.push_back(level);
    return levels;
}

CarResourcesData::Stages CarResourcesData::GetStageResources(CarUpgradeType type) const {
    switch (type) {
        case CarUpgradeType::Intake: return IntakeResources;
        case CarUpgradeType::Exhaust: return ExhaustResources;
        case CarUpgradeType::Engine: return EngineResources;
        case CarUpgradeType::Boost: return BoostResources;
        case CarUpgradeType::Gearbox: return GearboxResources;
        case CarUpgradeType::Tyres: return TyresResources;
    }
    return nullptr;
}

// ---------------------------------------------------------------- the database

void CarUpgradesDatabase::SetDatabaseAsset(const Shared<CarUpgradesDatabaseAsset>& asset) {
    // An empty asset stands in for null, so that queries find nothing. The old tables are
    // destroyed here, and with them whatever the references from Augments() and Resources() point
    // to.
    g_tables.emplace(asset ? asset : Make<CarUpgradesDatabaseAsset>());
}

void CarUpgradesDatabase::Forget() { g_tables.reset(); }

Shared<TierUpgradesData> CarUpgradesDatabase::GetUpgradesData(int32_t tier) {
    // Tier 1 is at index 0. Tier 0 or one past the end gives null, which CarRules takes as a tier
    // without upgrades.
    return ItemOrNone(Loaded().asset->TiersUpgradesData, tier - 1);
}

CarResourcesData::Stages CarUpgradesDatabase::GetResourcesData(int32_t tier, const std::string& carPrefabName,
                                                               CarUpgradeType type) {
    // An unknown tier and an unknown car both end in the error below. A known car returns at once,
    // even when it has no list for the part.
    if (const auto cars = ItemOrNone(Loaded().asset->TiersResourcesData, tier - 1))
        for (const Shared<CarResourcesData>& car : cars->CarResourcesData)
            if (car->CarPrefabName == carPrefabName) return car->GetStageResources(type);
    Debug::LogError("No resources setup for {0} ({1}) - {2}", carPrefabName, tier, type);
    return nullptr;
}

Shared<StageResources> CarUpgradesDatabase::GetStageResources(int32_t tier, const std::string& carPrefabName,
                                                              CarUpgradeType type, int32_t level) {
    const auto needs = ItemOrNone(GetResourcesData(tier, carPrefabName, type), level);
    // An entry that names no resources counts as none, so callers get null for both.
    return needs && !needs->ResourcesIDs.empty() ? needs : nullptr;
}

// ---------------------------------------------------------------- augments

const AugmentsDictionary& CarUpgradesDatabase::Augments() { return Loaded().augments.byType; }

Shared<UpgradeAugmentsData> CarUpgradesDatabase::GetAugment(const Guid& id) {
    return Loaded().augments.Find(id);
}

Shared<UpgradeAugmentsData> CarUpgradesDatabase::GetAugment(const Guid& id, CarUpgradeType type) {
    return Loaded().augments.Find(id, type);
}

Shared<UpgradeAugmentsData> CarUpgradesDatabase::GetAugment(const Guid& id, CarUpgradeType type,
                                                            Manufacturer maker) {
    return Loaded().augments.Find(id, type, maker);
}

AugmentsList CarUpgradesDatabase::GetAugments(CarUpgradeType type, Manufacturer maker) {
    // The pointer outlives the temporary handle from OfType, because the table keeps the
    // dictionary alive.
    const AugmentsList* augments = Loaded().augments.OfType(type).Find(maker);
    return augments ? *augments : nullptr;
}

ManufacturerAugmentsListDictionary CarUpgradesDatabase::GetAugments(CarUpgradeType type, int32_t category) {
    return GetAugments(type, category < 1 ? List<int32_t>() : List<int32_t>{category});
}

ManufacturerAugmentsListDictionary CarUpgradesDatabase::GetAugments(CarUpgradeType type, Manufacturer maker,
                                                                    int32_t category) {
    // Without this check a maker that has no augments for the part would get an empty dictionary
    // from Select instead of null.
    if (!GetAugments(type, maker).Exists()) return nullptr;
    return GetAugments(type, List<Manufacturer>{maker},
                       category < 1 ? List<int32_t>() : List<int32_t>{category});
}

ManufacturerAugmentsListDictionary CarUpgradesDatabase::GetAugments(CarUpgradeType type,
                                                                    const List<int32_t>& tiers) {
    return GetAugments(type, List<Manufacturer>(), tiers);
}

ManufacturerAugmentsListDictionary CarUpgradesDatabase::GetAugments(CarUpgradeType type,
                                                                    const List<Manufacturer>& makers,
                                                                    const List<int32_t>& tiers) {
    // With no filter the table's own dictionary is returned, otherwise one with new lists. The
    // tiers are compared with the augment's category.
    if (makers.IsEmpty() && tiers.IsEmpty()) return Loaded().augments.OfType(type);
    return Loaded().augments.Select(type, makers, [&](const UpgradeAugmentsData& augment) {
        return tiers.IsEmpty() || tiers.Contains(augment.category);
    });
}

// ---------------------------------------------------------------- resources

const ResourcesDictionary& CarUpgradesDatabase::Resources() { return Loaded().resources.byType; }

Shared<UpgradeResourcesData> CarUpgradesDatabase::GetResource(const Guid& id) {
    // An invalid id returns before Loaded(), so it doesn't cause the asset to load.
    return id.IsValid() ? Loaded().resources.Find(id) : nullptr;
}

Shared<UpgradeResourcesData> CarUpgradesDatabase::GetResource(const Guid& id, CarUpgradeType type) {
    return Loaded().resources.Find(id, type);
}

Shared<UpgradeResourcesData> CarUpgradesDatabase::GetResource(const Guid& id, CarUpgradeType type,
                                                              Manufacturer maker) {
    return Loaded().resources.Find(id, type, maker);
}

Shared<UpgradeResourcesData> CarUpgradesDatabase::GetResource(const std::string& displayName) {
    for (const Shared<UpgradeResourcesData>& resource : Loaded().asset->Resources)
        if (resource->displayname == displayName) return resource;
    return nullptr;
}

ManufacturerResourcesListDictionary CarUpgradesDatabase::GetResources(CarUpgradeType type, int32_t category,
                                                                      CarClass carClass, Manufacturer maker) {
    // Below 1, the category asks for all rows of the part, whatever the class and maker. Otherwise
    // Manufacturer::None selects all makers, unlike in GetAugments, where it picks the list filed
    // under None.
    if (category < 1) return Loaded().resources.OfType(type);
    const auto makers = maker == Manufacturer::None ? List<Manufacturer>() : List<Manufacturer>{maker};
    return Loaded().resources.Select(type, makers, [&](const UpgradeResourcesData& resource) {
        return resource.category == category && (carClass == CarClass::None || resource.carclass == carClass);
    });
}

}  // namespace torvex::game
