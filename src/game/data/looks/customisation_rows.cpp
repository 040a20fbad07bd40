/*
 * Ties the columns of the car customisation sheets to the members that hold them, and fills the
 * set's name into cells written for all sets. Each description pairs a column's name with a
 * member, so a new column needs both a member in its struct and a pair here. InSet is separate
 * from the descriptions: it works on the text of a single cell and keeps no state.
 */
#include "game/data/looks/customisation_rows.h"

namespace torvex::game {

std::string InSet(std::string cell, const std::string& set) {
    // The search goes on behind the name just put in, so a name that itself holds a * is not
    // filled in again and the loop ends. With the set "neon" the cell "*_rim_*" becomes
    // "neon_rim_neon". A cell without * comes back unchanged, and an empty set just takes the *
    // out.
    for (size_t at = cell.find('*'); at != cell.npos; at = cell.find('*', at + set.size()))
        cell.replace(at, 1, set);
    return cell;
}

DESCRIBE_VALUE(CustomisationItemData) {
    KEYS("key", key, "set", set, "cashcost", cashcost, "goldcost", goldcost, "fusionpoints", fusionpoints,
         "customisationcreditscost", customisationcreditscost, "factory", factory, "starthreshold",
         starthreshold, "purchasable", purchasable, "visibleinstore", visibleinstore,
         "unpurchasableshopitemavailability", unpurchasableshopitemavailability, "cashsalevalue",
         cashsalevalue);
}
// The second argument names the base struct, so the columns that all items share are listed once,
// with CustomisationItemData, and not repeated here.
DESCRIBE(CarCaliperColoursData, CustomisationItemData) {
    KEYS("colour", colour, "calipertextcolour", calipertextcolour, "paintcategory", paintcategory, "approved",
         approved);
}
DESCRIBE(CarDecalsData, CustomisationItemData) {
    KEYS("decal", decal, "colour", colour, "channel", channel, "approved", approved);
}
DESCRIBE(CarPaintsData, CustomisationItemData) {
    KEYS("paint", paint, "paintcategory", paintcategory, "approved", approved);
}
DESCRIBE(CarTyresData, CustomisationItemData) { KEYS("tyre", tyre); }
DESCRIBE(CarWheelColoursData, CustomisationItemData) {
    KEYS("colour", colour, "paintcategory", paintcategory, "approved", approved);
}
DESCRIBE(CarWheelsData, CustomisationItemData) { KEYS("wheelmodel", wheelmodel); }

DESCRIBE_VALUE(ColoursData) {
    KEYS("key", key, "diffuse", diffuse, "specular", specular, "roughness", roughness, "previewcolour",
         previewcolour);
}
DESCRIBE_VALUE(CustomisationSetsData) { KEYS("set", set, "guid", guid); }
DESCRIBE_VALUE(DecalsData) { KEYS("key", key, "decal", decal, "thumbnail", thumbnail); }
DESCRIBE_VALUE(PaintColoursData) {
    KEYS("key", key, "diffusecolourf0", diffusecolourf0, "diffusecolourf90", diffusecolourf90,
         "diffusefresnelpower", diffusefresnelpower, "speccolourf0", speccolourf0, "speccolourf90",
         speccolourf90, "specfresnelpower", specfresnelpower, "flakenoisescale", flakenoisescale,
         "normalmapscale", normalmapscale, "clearcoatspeccolour", clearcoatspeccolour, "previewcolour",
         previewcolour);
}
DESCRIBE_VALUE(PaintFinishesData) {
    KEYS("key", key, "materialtype", materialtype, "paintroughness", paintroughness, "clearcoatroughness",
         clearcoatroughness, "clearcoatreflectionroughness", clearcoatreflectionroughness);
}
DESCRIBE_VALUE(PaintsData) { KEYS("key", key, "colour", colour, "finish", finish); }
DESCRIBE_VALUE(PartModelData) { KEYS("key", key, "model", model, "thumbnail", thumbnail); }

}  // namespace torvex::game
