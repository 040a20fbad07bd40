// The catalogue: what every car model is, costs and can do. Read-only but for the dates of its sales.
#pragma once

#include "game/data/asset_location.h"
#include "game/data/cars/car_variant.h"
#include "game/data/enums.h"

namespace torvex::game {

// clang-format off
ENUM(eFloorMaterial, int32_t, Road, DeepWater, Mud, DeepMud, Beach, BeachRunOff, Water, WaterRunOff, Grass, Reset, Count, None)
ENUM(EngineSound, int32_t, Buggy, EightCylinder, Electric, FourCylinder, SixCylinder, Supercar)
// clang-format on

struct CarData : Record {
    REGISTERED(CarData)
public:
    // How a floor lets the car roll: a factor without upgrades, and one with all tyre upgrades.
    struct TerrainModifier {
        REGISTERED_VALUE(TerrainModifier)
        TerrainModifier() = default;
        TerrainModifier(eFloorMaterial type, float base, float upgraded)
            : m_type(type), m_baseForwardFriction(base), m_upgradedForwardFriction(upgraded) {}

        eFloorMaterial Type() const { return m_type; }
        float BaseForwardFriction() const { return m_baseForwardFriction; }
        float UpgradedForwardFriction() const { return m_upgradedForwardFriction; }

    private:
        eFloorMaterial m_type = eFloorMaterial::None;
        float m_baseForwardFriction = 1, m_upgradedForwardFriction = 1;
    };

    torvex::Guid Guid;
    std::string DisplayName, ModelName;
    std::string FamilyName;  // shared by a group of cars; events admit families
    std::string PrefabName;  // of its template
    std::string ImageName;
    game::Manufacturer Manufacturer = game::Manufacturer::None;
    EngineSound Engine = EngineSound::Buggy;
    bool EnabledInGame = false, ApprovedForGame = false;
    int32_t BasePP = 0;  // performance points before upgrades
    int32_t Stars = 0;
    float ClubPointsMultiplier = 0;
    int32_t Tier = 0;
    game::CarClass CarClass = game::CarClass::None, CarClassSecondary = game::CarClass::None;
    int32_t Cost = 0, GoldCost = 0;  // cash and gold
    std::string IAPid, SaleIAPid;
    std::string SaleStartDate, SaleEndDate, PurchasableDate;  // ISO; set from the live data
    int32_t SaleCost = 0;
    bool Purchasable = false, VisibleInStore = false;
    int32_t StoreSortOrder = 0;
    bool Sellable = false, Fusable = false;
    UnpurchasableShopItemAvailability Availability = UnpurchasableShopItemAvailability::None;
    bool ShowAvailableInCrates = false, ShowAvailableInEvents = false;

    // Without and with all upgrades.
    float BaseTorque = 0, UpgradedTorque = 0;
    float BaseDriftAssistSpeed = 0, UpgradedDriftAssistSpeed = 0;
    float BaseBoostDuration = 0, UpgradedBoostDuration = 0;  // seconds
    float BaseBoostForce = 0, UpgradedBoostForce = 0;
    float BaseDrag = 0, UpgradedDrag = 0;

    int32_t FusionCreditsRequiredToFuse = 0, FusionPointsRequiredToFuse = 0;
    int32_t DeliveryTime = 0;  // minutes
    int32_t SkipDeliveryTimeGoldCost = 0;
    torvex::Guid FuseNextCarId, FusePreviousCarId;  // not valid at the ends of a chain
    int32_t FusionPointsValue = 0;
    int32_t IntakeLevel = 0, ExhaustLevel = 0, EngineLevel = 0, BoostLevel = 0, GearboxLevel = 0,
            TyresLevel = 0;
    torvex::Guid m_customisation_set;
    std::string BaseVariantName;  // of the looks it leaves the factory with
    std::vector<TerrainModifier> TerrainModifiers;
    float UpgradeLeadingCoefficient = 0, UpgradeCoefficient = 0,
          UpgradeConstant = 0;  // of the performance points' curve
    float IntendedTopSpeedMPH = 0;
    bool ExcludeInResolver = false;

    std::string ShortName() const;  // without the maker, where the display name begins with it
    std::string DisplayNameWithStars() const { return DisplayName + " " + std::to_string(Stars) + "*"; }
    bool ContainsCarClass(game::CarClass wanted) const {
        return CarClass == wanted || CarClassSecondary == wanted;
    }
    Shared<CarVariant> BaseVariant() const { return CarVariant::Load(BaseVariantName); }
    // Factors of a floor; a floor without an entry rolls freely.
    const TerrainModifier* ModifierOf(eFloorMaterial floor) const;
};

struct CarDatabaseAsset : Record {
    REGISTERED(CarDatabaseAsset)
public:
    List<Shared<CarData>> AllCars = List<Shared<CarData>>::New();

    void ProcessCars();  // after AllCars changed
    List<Shared<CarData>> GetAllByTier(int32_t tier) const;
    List<Shared<CarData>> GetAllByCarClass(CarClass carClass) const;

private:
    std::map<int32_t, List<Shared<CarData>>> DataPerTier;
    std::map<CarClass, List<Shared<CarData>>> DataPerCarClass;
};

// The catalogue in use. It loads on first use; a newer one may replace it while the game runs, and who holds a car
// of the old one keeps it. Look-ups of one car give none, with a line in the log, when nothing fits.
class CarDatabase {
public:
    static constexpr const char* ResourceName = "CarDatabase";
    using Cars = List<Shared<CarData>>;

    static void LoadDatabaseAsset();
    static void Forget();  // the next use loads it again
    static void SetDatabaseAsset(const Shared<CarDatabaseAsset>& asset);
    static const Shared<CarDatabaseAsset>& Asset();
    static game::AssetLocation AssetLocation();

    static int Count() { return All().Count(); }
    static const Cars& All();
    static Shared<CarData> Get(int index) { return All()[index]; }
    static Shared<CarData> GetByGUID(const Guid& id);
    static int GetIndexByGUID(const Guid& id);  // -1 when there is none
    static Shared<CarData> GetByModel(const std::string& modelName);
    static Shared<CarData> GetByPrefabName(const std::string& prefabName, bool logError = true);
    static Shared<CarData> GetByImageName(const std::string& imageName);
    static Shared<CarData> GetByDisplayName(const std::string& displayName);
    static Shared<CarData> GetByDisplayNameWithStarts(const std::string& displayName);
    static Shared<CarData> GetByCustomisationSet(const Guid& customisationSet);
    static Shared<CarData> GetByIAPId(const std::string& id);  // at either price
    static Shared<CarData> GetByVariant(const Shared<CarVariant>& variant);  // else by the variant's template
    static Cars GetByFamilyName(const std::string& familyName);
    static bool DoesGUIDExist(const Guid& id) { return GetByGUID(id) != nullptr; }
    static bool DoesModelExist(const std::string& modelName) { return GetByModel(modelName) != nullptr; }
    static bool DoesImageExist(const std::string& imageName) { return GetByImageName(imageName) != nullptr; }

    static Cars GetAllByTier(int32_t tier) { return Asset() ? Asset()->GetAllByTier(tier) : Cars::New(); }
    static Cars GetAllByCarClass(CarClass carClass) {
        return Asset() ? Asset()->GetAllByCarClass(carClass) : Cars::New();
    }
    static Cars GetAllByTierAndManufacturer(int32_t tier, Manufacturer maker);
    static Cars GetAllByTierRangeAndManufacturer(int32_t lowestTier, int32_t highestTier, Manufacturer maker);
    static Cars GetAllByManufacturer(Manufacturer maker);
    static std::vector<std::string> ModelNames();
    static std::vector<std::string> PrefabNames();
    static std::vector<std::string> DisplayNames(bool includeStarRating);

    static int GetNumByManufacturerApprovedForGame(Manufacturer maker);
    static int GetNumByCarClassVisible(CarClass carClass);
    static int GetNumOfVisibleCarClasses();
    static int32_t GetCheapestCarCost();
    static void ClearAllPurchasableDates();
    static void ClearAllSaleDates();
};

}  // namespace torvex::game
