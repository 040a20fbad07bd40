// Everything that changes the looks of a car, in fourteen tables. Whoever draws, lists or sells looks reads here.
#pragma once

#include "game/data/looks/customisation_records.h"

namespace torvex::game {

using CarCaliperColoursTable = SheetTable<CarCaliperColourRecord>;
using CarDecalsTable = SheetTable<CarDecalRecord>;
using CarPaintsTable = SheetTable<CarPaintRecord>;
using CarTyresTable = SheetTable<CarTyreRecord>;
using CarWheelColoursTable = SheetTable<CarWheelColourRecord>;
using CarWheelsTable = SheetTable<CarWheelRecord>;
using ColoursTable = SheetTable<ColourRecord>;
using CustomisationSetsTable = SheetTable<CustomisationSetRecord>;
using DecalsTable = SheetTable<DecalRecord>;
using PaintColoursTable = SheetTable<PaintColourRecord>;
using PaintFinishesTable = SheetTable<PaintFinishRecord>;
using PaintsTable = SheetTable<PaintRecord>;
using TyreModelsTable = SheetTable<TyreModelRecord>;
using WheelModelsTable = SheetTable<WheelModelRecord>;

struct CarCustomisationDatabaseAsset : Record {
    REGISTERED(CarCustomisationDatabaseAsset)
public:
    CarCustomisationDatabaseAsset();  // with empty tables

    // ---- items
    Shared<CarCaliperColoursTable> m_car_caliper_colours_table;
    Shared<CarDecalsTable> m_car_decals_table;
    Shared<CarPaintsTable> m_car_paints_table;
    Shared<CarWheelColoursTable> m_car_wheel_colours_table;
    Shared<CarTyresTable> m_car_tyres_table;
    Shared<CarWheelsTable> m_car_wheels_table;
    // ---- what they are made of
    Shared<CustomisationSetsTable> m_customisation_sets_table;
    Shared<ColoursTable> m_colours_table;
    Shared<DecalsTable> m_decals_table;
    Shared<PaintColoursTable> m_paint_colours_table;
    Shared<PaintFinishesTable> m_paint_finishes_table;
    Shared<PaintsTable> m_paints_table;
    Shared<TyreModelsTable> m_tyre_models_table;
    Shared<WheelModelsTable> m_wheel_models_table;
};

class CarCustomisationDatabase : public Record {
public:
    static constexpr const char* ResourceName = "CarCustomisationDatabase";

    explicit CarCustomisationDatabase(const Shared<CarCustomisationDatabaseAsset>& asset)
        : m_database_asset(asset) {}
    // The built-in one; empty tables, with a line in the log, when it can't be read.
    static Shared<CarCustomisationDatabase> Load();

    const auto& CustomisationSetsTable() const { return *m_database_asset->m_customisation_sets_table; }
    const auto& CarCaliperColoursTable() const { return *m_database_asset->m_car_caliper_colours_table; }
    const auto& CarDecalsTable() const { return *m_database_asset->m_car_decals_table; }
    const auto& CarPaintsTable() const { return *m_database_asset->m_car_paints_table; }
    const auto& CarWheelColoursTable() const { return *m_database_asset->m_car_wheel_colours_table; }
    const auto& CarTyresTable() const { return *m_database_asset->m_car_tyres_table; }
    const auto& CarWheelsTable() const { return *m_database_asset->m_car_wheels_table; }
    const auto& ColoursTable() const { return *m_database_asset->m_colours_table; }
    const auto& DecalsTable() const { return *m_database_asset->m_decals_table; }
    const auto& PaintColoursTable() const { return *m_database_asset->m_paint_colours_table; }
    const auto& PaintFinishesTable() const { return *m_database_asset->m_paint_finishes_table; }
    const auto& PaintsTable() const { return *m_database_asset->m_paints_table; }
    const auto& TyreModelsTable() const { return *m_database_asset->m_tyre_models_table; }
    const auto& WheelModelsTable() const { return *m_database_asset->m_wheel_models_table; }

    // Puts records in the place of the keys that name them. Once, before anybody reads the tables.
    void FixupTables();
    bool TablesFixedUp() const { return m_tables_fixed_up; }

private:
    Shared<CarCustomisationDatabaseAsset> m_database_asset;
    bool m_tables_fixed_up = false;
};

struct CarCustomisationRecordUtils {
    // The first one that comes with the car; none without any.
    template <class Item>
    static Shared<Item> FactoryRecord(const std::vector<Shared<Item>>& records) {
        const auto found = std::find_if(records.begin(), records.end(),
                                        [](const auto& record) { return record->Factory(); });
        return found == records.end() ? nullptr : *found;
    }

    // In the order of the keys; those that name nothing are passed over.
    template <class Item>
    static std::vector<Shared<Item>> RecordsFromKeys(const List<std::string>& keys,
                                                     const SheetTable<Item>& table) {
        std::vector<Shared<Item>> records;
        for (const std::string& key : keys) {
            const Shared<Item> record = table.GetRecord(key);
            if (record && std::find(records.begin(), records.end(), record) == records.end())
                records.push_back(record);
        }
        return records;
    }
};

}  // namespace torvex::game
