// What a car may wear, and what it wears.
#pragma once

#include "core/random.h"
#include "game/data/cars/car_data.h"
#include "game/data/looks/customisation_database.h"

namespace torvex::game {

class CarCustomisationSaveData;

// A set's records of one table, by their kind of paint; each kind in the order of the table.
template <class Item>
class CarCustomisationPaintCategoryRecords {
public:
    using Records = std::vector<Shared<Item>>;

    CarCustomisationPaintCategoryRecords() = default;
    CarCustomisationPaintCategoryRecords(const SheetTable<Item>& table, const std::string& set) {
        for (const PaintCategory category : kPaintCategories)
            m_all_records[static_cast<size_t>(category)] =
                table.SelectByCustomisationSetAndPaintCategory(set, category);
    }

    const Records& RecordsForPaintCategory(PaintCategory category) const {
        static const Records none;
        const auto place = static_cast<size_t>(category);
        return place < m_all_records.size() ? m_all_records[place] : none;
    }
    Records AllRecords() const {
        Records all;
        for (const Records& records : m_all_records) all.insert(all.end(), records.begin(), records.end());
        return all;
    }
    size_t NumRecords() const { return AllRecords().size(); }
    Shared<Item> FactoryRecord() const { return CarCustomisationRecordUtils::FactoryRecord(AllRecords()); }
    // All kinds are equally likely, so it is none when it draws one without records.
    Shared<Item> RandomRecord() const {
        const auto drawn =
            static_cast<size_t>(Random::Effects().Index(static_cast<int>(m_all_records.size())));
        const Records& records = m_all_records[drawn];
        return records.empty()
                   ? nullptr
                   : records[static_cast<size_t>(Random::Effects().Index(static_cast<int>(records.size())))];
    }
    // A loose copy of something that the car lacks, in a kind that leaves a choice.
    bool HasUnequippedRecords(const Records& owned) const {
        return std::ranges::any_of(
            m_all_records, [&](const Records& records) { return HasUnequippedRecord(records, owned); });
    }
    static bool HasUnequippedRecord(const Records& records, const Records& owned) {
        return records.size() > 1 && g_hasUnequippedCustomisation &&
               std::ranges::any_of(records, [&](const Shared<Item>& record) {
                   return g_hasUnequippedCustomisation(record->Key()) && !std::ranges::count(owned, record);
               });
    }
    void RemoveAllExcludeFromStoreRecords() {
        for (Records& records : m_all_records)
            std::erase_if(records, [](const auto& record) { return record->ExcludeFromStore(); });
    }

private:
    std::array<Records, std::size(kPaintCategories)> m_all_records;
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
    bool AreFactoryRecords() const;  // not when the decal was taken off

    Shared<CarCaliperColourRecord> m_caliper_colour;
    Shared<CarDecalRecord> m_decal;
    Shared<CarPaintRecord> m_body_paint;
    Shared<CarWheelColourRecord> m_wheel_colour;
    bool m_no_decal = false;  // not even the one that it left the factory with
};

}  // namespace torvex::game
