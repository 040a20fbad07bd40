/*
 * Turns rows of the sheets into records, and lists the names under which the fields of the records
 * are described. The constructors copy plain values, parse colours from their sheet form and
 * translate the material type, so later readers needn't know the sheets. Keys that name other
 * records are copied as text; the handles beside them are not described here and stay empty until
 * Fixup fills them.
 */
#include "game/data/looks/customisation_records.h"

namespace torvex::game {

// ---------------------------------------------------------------- what items are made of

DESCRIBE(ColourRecord, Record) {
    KEYS("m_key", m_key, "m_colour_properties", m_colour_properties, "m_preview_colour", m_preview_colour);
}
// The braces fill ColorProperties by position: name, diffuse, specular, roughness. Two colours
// stand side by side, so a swap would still compile. The key serves as the name too.
ColourRecord::ColourRecord(const ColoursData& row)
    : m_key(row.key),
      m_colour_properties{row.key, SheetColourField::Parse(row.diffuse),
                          SheetColourField::Parse(row.specular), row.roughness},
      m_preview_colour(SheetColourField::Parse(row.previewcolour)) {}

DESCRIBE(CustomisationSetRecord, Record) {
    KEYS("m_customisation_set", m_customisation_set, "m_guid", m_guid, "m_guid_as_string", m_guid_as_string);
}
DESCRIBE(DecalRecord, Record) { KEYS("m_key", m_key, "m_decal", m_decal, "m_thumbnail", m_thumbnail); }

DESCRIBE(PaintColourRecord, Record) {
    KEYS("m_key", m_key, "m_paint_colour_properties", m_paint_colour_properties, "m_preview_colour",
         m_preview_colour);
}
// Ten values by position, in the order of PaintColorProperties. A member added or moved there has
// to be added or moved here, as neighbours of the same type would trade places without an error.
PaintColourRecord::PaintColourRecord(const PaintColoursData& row)
    : m_key(row.key),
      m_paint_colour_properties{row.key,
                                SheetColourField::Parse(row.diffusecolourf0),
                                SheetColourField::Parse(row.diffusecolourf90),
                                row.diffusefresnelpower,
                                SheetColourField::Parse(row.speccolourf0),
                                SheetColourField::Parse(row.speccolourf90),
                                row.specfresnelpower,
                                row.flakenoisescale,
                                row.normalmapscale,
                                SheetColourField::Parse(row.clearcoatspeccolour)},
      m_preview_colour(SheetColourField::Parse(row.previewcolour)) {}

DESCRIBE(PaintFinishRecord, Record) {
    KEYS("m_key", m_key, "m_paint_material_properties", m_paint_material_properties);
}
// Three roughness values follow one another: paint, clear coat, clear coat reflection. Their order
// is all that tells them apart.
PaintFinishRecord::PaintFinishRecord(const PaintFinishesData& row)
    : m_key(row.key),
      m_paint_material_properties{row.key, MaterialTypeToBodyMaterialConversion::Convert(row.materialtype),
                                  row.paintroughness, row.clearcoatroughness,
                                  row.clearcoatreflectionroughness} {}

CarPaintLibrary::eBodyMaterial MaterialTypeToBodyMaterialConversion::Convert(MaterialType type) {
    using Body = CarPaintLibrary::eBodyMaterial;
    // There is no default label, so a compiler can warn when MaterialType gains a value without a
    // case. A number outside the enum drops through to GLOSS, though a default-made
    // PaintMaterialProperties is METALLIC.
    switch (type) {
        case MaterialType::Metallic: return Body::METALLIC;
        case MaterialType::Gloss: return Body::GLOSS;
        case MaterialType::CarbonFibre: return Body::CARBON_FIBRE;
    }
    return Body::GLOSS;  // a number that the sheet made up
}

DESCRIBE(PaintRecord, Record) {
    KEYS("m_key", m_key, "m_paint_colour_key", m_paint_colour_key, "m_paint_finish_key", m_paint_finish_key);
}
DESCRIBE(PartModelRecord, Record) { KEYS("m_key", m_key, "m_model", m_model, "m_thumbnail", m_thumbnail); }
// Empty because tyre models add no fields to those of PartModelRecord.
DESCRIBE(TyreModelRecord, PartModelRecord) {}
DESCRIBE(WheelModelRecord, PartModelRecord) {}

// ---------------------------------------------------------------- items

DESCRIBE(CustomisationItemRecord, Record) {
    KEYS("m_key", m_key, "m_customisation_set", m_customisation_set, "m_factory", m_factory, "m_purchasable",
         m_purchasable, "m_visibleInStore", m_visibleInStore, "m_availability", m_availability, "m_cash_cost",
         m_cash_cost, "m_gold_cost", m_gold_cost, "m_customisation_credits_cost",
         m_customisation_credits_cost, "m_star_threshold", m_star_threshold, "m_cash_sale_value",
         m_cash_sale_value, "m_fusion_points", m_fusion_points);
}
// Costs and worth are taken as the sheet has them; nothing is clamped or checked against the
// flags.
CustomisationItemRecord::CustomisationItemRecord(const CustomisationItemData& row)
    : m_key(row.key),
      m_customisation_set(row.set),
      m_factory(row.factory),
      m_purchasable(row.purchasable),
      m_visibleInStore(row.visibleinstore),
      m_availability(row.unpurchasableshopitemavailability),
      m_cash_cost(row.cashcost),
      m_gold_cost(row.goldcost),
      m_customisation_credits_cost(row.customisationcreditscost),
      m_star_threshold(row.starthreshold),
      m_cash_sale_value(row.cashsalevalue),
      m_fusion_points(row.fusionpoints) {}

// Empty until someone assigns it; Equipable tests for that before the call, since calling an empty
// std::function throws.
HasUnequippedCustomisation g_hasUnequippedCustomisation;

DESCRIBE(ChosenItemRecord, CustomisationItemRecord) { KEYS("m_approved", m_approved); }
// The handles m_colour and m_text_colour are left out, as they follow from the keys.
DESCRIBE(CarCaliperColourRecord, ChosenItemRecord) {
    KEYS("m_colour_key", m_colour_key, "m_text_colour_key", m_text_colour_key, "m_paint_category",
         m_paint_category);
}
DESCRIBE(CarDecalRecord, ChosenItemRecord) {
    KEYS("m_decal_key", m_decal_key, "m_colour_key", m_colour_key, "m_channel", m_channel);
}
// Compares the whole text, case included: "GREEN" gives Green, but "green" gives All.
CarDecalRecord::DecalColourChannel CarDecalRecord::ParseDecalColourChannel(std::string_view text) {
    if (text == "RED") return DecalColourChannel::Red;
    if (text == "GREEN") return DecalColourChannel::Green;
    if (text == "BLUE") return DecalColourChannel::Blue;
    if (text == "ALPHA") return DecalColourChannel::Alpha;
    return DecalColourChannel::All;
}
DESCRIBE(CarPaintRecord, ChosenItemRecord) {
    KEYS("m_paint_key", m_paint_key, "m_paint_category", m_paint_category);
}
DESCRIBE(CarWheelColourRecord, ChosenItemRecord) {
    KEYS("m_colour_key", m_colour_key, "m_paint_category", m_paint_category);
}
// Tyres and wheels extend the item record directly, so they have no m_approved to describe.
DESCRIBE(CarTyreRecord, CustomisationItemRecord) { KEYS("m_tyre_key", m_tyre_key); }
DESCRIBE(CarWheelRecord, CustomisationItemRecord) { KEYS("m_wheel_key", m_wheel_key); }

}  // namespace torvex::game
