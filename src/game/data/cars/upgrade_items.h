// Augments, which go into the slots that upgrades open, and resources, which upgrades use up.
// Member names are the columns of their sheets.
#pragma once

#include "game/data/enums.h"

namespace torvex {

enum class LocalisationKeys : int32_t;

}

namespace torvex::game {

struct UpgradeItemData : Record {
    REGISTERED(UpgradeItemData)
public:
    Guid id;
    std::string localiseddisplaynamekey, displayname, imagename;
    CarUpgradeType carupgradetype = CarUpgradeType::Intake;
    int32_t category = 0;                            // the grade, from 1 (common) to 5 (legendary)
    Manufacturer manufacturer = Manufacturer::None;  // None for any maker
    bool purchasable = false, visibleinstore = false;
    UnpurchasableShopItemAvailability unpurchasableshopitemavailability =
        UnpurchasableShopItemAvailability::None;

    LocalisationKeys DisplayNameLocalisationKey() const;  // None for an unknown key; not in the backend
};

struct UpgradeAugmentsData : UpgradeItemData {
    REGISTERED(UpgradeAugmentsData)
public:
    int32_t cashinstallprice = 0, golduninstallprice = 0, cashsellprice = 0;
    // What it adds while it is fitted.
    int32_t pp = 0, fusionpoints = 0;
    float torque = 0;         // a fraction of the base torque
    float boostduration = 0;  // seconds
};

struct UpgradeResourcesData : UpgradeItemData {
    REGISTERED(UpgradeResourcesData)
public:
    CarClass carclass = CarClass::None;
    int32_t goldprice = 0, cashvalue = 0;  // of one unit
    int32_t maxamount = 0;                 // that a player can hold
};

// Both tables are grouped by part and then by maker, in the order of their sheets.
using AugmentsList = List<Shared<UpgradeAugmentsData>>;
using ManufacturerAugmentsListDictionary = Dictionary<Manufacturer, AugmentsList>;
using AugmentsDictionary = OrderedMap<CarUpgradeType, ManufacturerAugmentsListDictionary>;

using ResourcesList = List<Shared<UpgradeResourcesData>>;
using ManufacturerResourcesListDictionary = Dictionary<Manufacturer, ResourcesList>;
using ResourcesDictionary = OrderedMap<CarUpgradeType, ManufacturerResourcesListDictionary>;

}  // namespace torvex::game
