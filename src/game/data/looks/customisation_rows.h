// The sheets of what a car can wear, one struct a sheet. Members are the columns.
#pragma once

#include "game/data/looks/sheet_table.h"

namespace torvex::game {

// A row whose set is * stands for one row in each set, with the set's name for the * in its cells.
inline constexpr const char* kEverySet = "*";
// The cell is taken by value, so the caller's text keeps its * and can be filled in again for the
// next set.
std::string InSet(std::string cell, const std::string& set);

// What the six sheets of items have in common.
struct CustomisationItemData {
    REGISTERED_VALUE(CustomisationItemData)
    std::string key, set;
    // SheetRecord::GetCost reads a cost of 0 as no price in that currency. It asks for cash, gold
    // and customisation credits; fusion points are not among its prices.
    int32_t cashcost = 0, goldcost = 0, fusionpoints = 0, customisationcreditscost = 0;
    bool factory = false;
    int32_t starthreshold = 0;
    // Both start on the side that keeps an item out: SheetRecord::ExcludeFromStore wants it
    // visible, and either purchasable or with an availability other than None.
    bool purchasable = false, visibleinstore = false;
    UnpurchasableShopItemAvailability unpurchasableshopitemavailability =
        UnpurchasableShopItemAvailability::None;
    int32_t cashsalevalue = 0;
};
struct CarCaliperColoursData : CustomisationItemData {
    REGISTERED_VALUE(CarCaliperColoursData)
    std::string colour, calipertextcolour;
    // None is -1 and is not in kPaintCategories, so a SheetTable ordered by set and paint category
    // takes no record that answers None.
    PaintCategory paintcategory = PaintCategory::None;
    bool approved = false;
};
struct CarDecalsData : CustomisationItemData {
    REGISTERED_VALUE(CarDecalsData)
    std::string decal, colour, channel;
    bool approved = false;
};
struct CarPaintsData : CustomisationItemData {
    REGISTERED_VALUE(CarPaintsData)
    std::string paint;
    PaintCategory paintcategory = PaintCategory::None;
    bool approved = false;
};
struct CarTyresData : CustomisationItemData {
    REGISTERED_VALUE(CarTyresData)
    std::string tyre;
};
struct CarWheelColoursData : CustomisationItemData {
    REGISTERED_VALUE(CarWheelColoursData)
    std::string colour;
    PaintCategory paintcategory = PaintCategory::None;
    bool approved = false;
};
struct CarWheelsData : CustomisationItemData {
    REGISTERED_VALUE(CarWheelsData)
    std::string wheelmodel;
};

// Colours are written as SheetColourField reads them.
struct ColoursData {
    REGISTERED_VALUE(ColoursData)
    std::string key, diffuse, specular;
    float roughness = 0;
    std::string previewcolour;
};
struct CustomisationSetsData {
    REGISTERED_VALUE(CustomisationSetsData)
    std::string set;
    Guid guid;
};
struct DecalsData {
    REGISTERED_VALUE(DecalsData)
    std::string key, decal, thumbnail;
};
// The colours stay text here. SheetColourField::Parse turns any text that isn't eight characters
// long, an empty one included, into opaque white rather than black.
struct PaintColoursData {
    REGISTERED_VALUE(PaintColoursData)
    std::string key, diffusecolourf0, diffusecolourf90;
    float diffusefresnelpower = 0;
    std::string speccolourf0, speccolourf90;
    float specfresnelpower = 0, flakenoisescale = 0, normalmapscale = 0;
    std::string clearcoatspeccolour, previewcolour;
};
struct PaintFinishesData {
    REGISTERED_VALUE(PaintFinishesData)
    std::string key;
    // Set explicitly because Gloss is not the enumerator with the value 0; a zeroed member would
    // mean Metallic.
    MaterialType materialtype = MaterialType::Gloss;
    float paintroughness = 0, clearcoatroughness = 0, clearcoatreflectionroughness = 0;
};
struct PaintsData {
    REGISTERED_VALUE(PaintsData)
    std::string key, colour, finish;
};
// One struct serves two sheets. The names below are aliases of the same type, so overloads and
// template specialisations can't tell tyre models from wheel models.
struct PartModelData {
    REGISTERED_VALUE(PartModelData)
    std::string key, model, thumbnail;
};
using TyreModelsData = PartModelData;
using WheelModelsData = PartModelData;

}  // namespace torvex::game
