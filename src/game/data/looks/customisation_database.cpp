/*
 * Builds the database of car looks and links its records to each other. Load wraps the asset that
 * was read, or a fresh one, but leaves the links unset, so FixupTables has to follow before a
 * linked record is asked for. That pass hands the database to the records of seven tables, whose
 * Fixup methods look up their keys and keep shared handles to what they find.
 */
#include "game/data/looks/customisation_database.h"

#include "game/data/data_source.h"

namespace torvex::game {

DESCRIBE(CarCustomisationDatabaseAsset, Record) {
    // The names are text apart from the members, so renaming a member doesn't rename its key.
    KEYS("m_car_caliper_colours_table", m_car_caliper_colours_table, "m_car_decals_table", m_car_decals_table,
         "m_car_paints_table", m_car_paints_table, "m_car_wheel_colours_table", m_car_wheel_colours_table,
         "m_car_tyres_table", m_car_tyres_table, "m_car_wheels_table", m_car_wheels_table,
         "m_customisation_sets_table", m_customisation_sets_table);
    KEYS("m_colours_table", m_colours_table, "m_decals_table", m_decals_table, "m_paint_colours_table",
         m_paint_colours_table, "m_paint_finishes_table", m_paint_finishes_table, "m_paints_table",
         m_paints_table, "m_tyre_models_table", m_tyre_models_table, "m_wheel_models_table",
         m_wheel_models_table);
}

// The accessors of the database dereference these pointers unchecked, so each table has to exist
// even when it holds nothing.
CarCustomisationDatabaseAsset::CarCustomisationDatabaseAsset()
    : m_car_caliper_colours_table(Make<CarCaliperColoursTable>()),
      m_car_decals_table(Make<CarDecalsTable>()),
      m_car_paints_table(Make<CarPaintsTable>()),
      m_car_wheel_colours_table(Make<CarWheelColoursTable>()),
      m_car_tyres_table(Make<CarTyresTable>()),
      m_car_wheels_table(Make<CarWheelsTable>()),
      m_customisation_sets_table(Make<CustomisationSetsTable>()),
      m_colours_table(Make<ColoursTable>()),
      m_decals_table(Make<DecalsTable>()),
      m_paint_colours_table(Make<PaintColoursTable>()),
      m_paint_finishes_table(Make<PaintFinishesTable>()),
      m_paints_table(Make<PaintsTable>()),
      m_tyre_models_table(Make<TyreModelsTable>()),
      m_wheel_models_table(Make<WheelModelsTable>()) {}

Shared<CarCustomisationDatabase> CarCustomisationDatabase::Load() {
    const auto asset =
        DatabaseAssetUtility::TryLoadDatabaseAsset<CarCustomisationDatabaseAsset>(ResourceName, Topic::Cars);
    // Without the fallback the accessors would follow a null asset after a failed load.
    return Make<CarCustomisationDatabase>(asset ? asset : Make<CarCustomisationDatabaseAsset>());
}

void CarCustomisationDatabase::FixupTables() {
    // Generic, since the tables hold different record types and the Fixup that fits has to be
    // picked for each.
    const auto fixup = [this](const auto& table) {
        for (const auto& record : table.Records()) record->Fixup(*this);
    };
    fixup(CarCaliperColoursTable());
    fixup(CarDecalsTable());
    // Car paints may go before paints: they take a handle to the paint record, and see its colour
    // and finish once those are set below.
    fixup(CarPaintsTable());
    fixup(CarWheelColoursTable());
    fixup(CarTyresTable());
    fixup(CarWheelsTable());
    fixup(PaintsTable());
    // Tells that the pass has run, not that every key named a record.
    m_tables_fixed_up = true;
}

void PaintRecord::Fixup(const CarCustomisationDatabase& database) {
    m_paint_colour = database.PaintColoursTable().GetRecord(m_paint_colour_key);
    m_paint_finish = database.PaintFinishesTable().GetRecord(m_paint_finish_key);
}
// Both keys go to the one table of colours, so caliper and letters can share a record.
void CarCaliperColourRecord::Fixup(const CarCustomisationDatabase& database) {
    m_colour = database.ColoursTable().GetRecord(m_colour_key);
    m_text_colour = database.ColoursTable().GetRecord(m_text_colour_key);
}
void CarDecalRecord::Fixup(const CarCustomisationDatabase& database) {
    m_decal = database.DecalsTable().GetRecord(m_decal_key);
    m_colour = database.ColoursTable().GetRecord(m_colour_key);
}
void CarPaintRecord::Fixup(const CarCustomisationDatabase& database) {
    m_paint_record = database.PaintsTable().GetRecord(m_paint_key);
}
void CarWheelColourRecord::Fixup(const CarCustomisationDatabase& database) {
    m_colour = database.ColoursTable().GetRecord(m_colour_key);
}
void CarTyreRecord::Fixup(const CarCustomisationDatabase& database) {
    m_tyre = database.TyreModelsTable().GetRecord(m_tyre_key);
}
void CarWheelRecord::Fixup(const CarCustomisationDatabase& database) {
    m_wheel = database.WheelModelsTable().GetRecord(m_wheel_key);
}

}  // namespace torvex::game
