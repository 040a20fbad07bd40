// What a car may wear, and what it wears.
#pragma once

#include "game/data/cars/car_data.h"
#include "game/data/looks/customisation_database.h"

namespace torvex::game {

class CarCustomisationSaveData;

// A set's records of one table, by their kind of paint; each kind in the order of the table.
template <class Item>
class CarCustomisationPaintCategoryRecords {
public:
    CarCustomisationPaintCategoryRecords() = default;
    CarCustomisationPaintCategoryRecords(const SheetTable<Item>& table, const std::string& set) {
        for (const PaintCategory category : kPaintCategories)
            m_records[static_cast<size_t>(category)] =
                table.SelectByCustomisationSetAndPaintCategory(set, category);
    }

    const std::vector<Shared<Item>>& Records(PaintCategory category) const {
        return m_records.at(static_cast<size_t>(category));
    }
    Shared<Item> FactoryRecord() const {
        for (const auto& records : m_records)
            if (const Shared<Item> record = CarCustomisationRecordUtils::FactoryRecord(records))
                return record;
        return nullptr;
    }
    void RemoveAllExcludeFromStoreRecords() {
        for (auto& records : m_records)
            std::erase_if(records, [](const auto& record) { return record->ExcludeFromStore(); });
    }

private:
    std::array<std::vector<Shared<Item>>, std::size(kPaintCategories)> m_records;
};

// All that fits one owned car. The shop trims a Clone().
struct CarCustomisationOptions : Record {
    CarCustomisationOptions() = default;
    CarCustomisationOptions(const Guid& userCarID, const CarData& car,
                            const CarCustomisationDatabase& database);
    static Shared<CustomisationSetRecord> GetCustomisationSet(const CarData& car,
                                                              const CarCustomisationDatabase& database);

    const Guid& UserCarID() const { return m_user_car_ID; }
    const Guid& CarDataID() const { return m_car_data_ID; }
    void RemoveAllExcludeFromStoreRecords();

    Guid m_user_car_ID, m_car_data_ID;
    Shared<CustomisationSetRecord> m_customisation_set;  // none for a model without one
    CarCustomisationPaintCategoryRecords<CarCaliperColourRecord> m_caliper_colours;
    std::vector<Shared<CarDecalRecord>> m_decals;
    CarCustomisationPaintCategoryRecords<CarPaintRecord> m_body_paints;
    CarCustomisationPaintCategoryRecords<CarWheelColourRecord> m_wheel_colours;
};

// One choice of each kind; none leaves the car's base look there.
struct CarCustomisationRecords : Record {
    CarCustomisationRecords() = default;
    explicit CarCustomisationRecords(const CarCustomisationOptions& options);  // the factory's
    CarCustomisationRecords(const CarCustomisationDatabase& database,
                            const CarCustomisationSaveData& saveData);
    CarCustomisationRecords(const CarCustomisationDatabase& database, std::string_view caliperColour,
                            std::string_view decal, std::string_view bodyPaint, std::string_view wheelColour,
                            bool noDecal);

    bool operator==(const CarCustomisationRecords& other) const;
    size_t GetHashCode() const;
    bool HasChangesApplied() const { return *this != CarCustomisationRecords(); }
    bool AreFactoryRecords() const;  // whether or not the decal was taken off

    Shared<CarCaliperColourRecord> m_caliper_colour;
    Shared<CarDecalRecord> m_decal;
    Shared<CarPaintRecord> m_body_paint;
    Shared<CarWheelColourRecord> m_wheel_colour;
    bool m_no_decal = false;  // not even the one that it left the factory with
};

}  // namespace torvex::game
