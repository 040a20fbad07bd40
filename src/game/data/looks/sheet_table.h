// A table made from a sheet of the design: its records in their order, found by key, chosen by set and by kind of
// paint. The content program makes it; the game reads it and changes nothing.
#pragma once

#include "core/debug.h"
#include "game/data/enums.h"

namespace torvex::game {

ENUM(PaintCategory, int32_t, None = -1, Solid, Pearlescent, Matt, Metallic, Special, Foil, Carbon)
inline constexpr PaintCategory kPaintCategories[] = {
    PaintCategory::Solid,   PaintCategory::Pearlescent, PaintCategory::Matt,  PaintCategory::Metallic,
    PaintCategory::Special, PaintCategory::Foil,        PaintCategory::Carbon};
ENUM(MaterialType, int32_t, Metallic, Gloss, CarbonFibre)
ENUM(RideHeightCategory, int32_t, Low, Standard, High)

// Colours are eight hexadecimal digits: red, green, blue, alpha.
struct SheetColourField {
    // Opaque white unless there are eight characters; one that is no digit counts as 0.
    static Colour Parse(std::string_view text);
    static float ParseHexByte(std::string_view text, size_t at);  // from 0 to 1
    static int ParseHexChar(char c);
};

// What can be asked of every record; most kinds answer only some of it.
class SheetRecord : public Record {
public:
    virtual const std::string& Key() const = 0;  // of this record alone in its table
    virtual const std::string& CustomisationSet() const;
    virtual game::PaintCategory PaintCategory() const { return game::PaintCategory::None; }
    virtual bool Factory() const { return false; }
    virtual bool Approved() const { return false; }
    virtual bool Purchasable() const { return false; }
    virtual bool VisibleInStore() const { return false; }
    virtual UnpurchasableShopItemAvailability Availability() const {
        return UnpurchasableShopItemAvailability::None;
    }
    virtual int32_t CashCost() const { return 0; }
    virtual int32_t GoldCost() const { return 0; }
    virtual int32_t CustomisationCreditsCost() const { return 0; }

    int32_t GetCost(Currency::Type& currency) const;  // in the first currency that it has a price in
    bool ExcludeFromStore() const;
};

// Places of records by the hash of their keys.
using IntShortDictionary = std::unordered_map<uint32_t, uint16_t>;

class SheetTableBase : public Record {
public:
    enum class SortType { BySpreadsheet, BySetAndSpreadsheet, BySetAndPaintCategoryAndSpreadsheet };
    static constexpr size_t kMostRecords = 65'536;  // as many places as the index can name
    static uint32_t HashOf(std::string_view key);

protected:
    IntShortDictionary m_record_lookup;
};

template <class Item>
class SheetTable : public SheetTableBase {
    REGISTERED_TEMPLATE(SheetTable, Record, KEYS("m_records", m_records))
    using Records_t = std::vector<Shared<Item>>;

    SheetTable() = default;
    // Takes what is in a set, and in a category, when the order asks for them.
    SheetTable(const Records_t& inSheetOrder, SortType order) {
        switch (order) {
            case SortType::BySpreadsheet: m_records = inSheetOrder; break;
            case SortType::BySetAndSpreadsheet:
                for (const std::string& set : SetsOf(inSheetOrder))
                    Append(inSheetOrder, [&](const Item& item) { return item.CustomisationSet() == set; });
                break;
            case SortType::BySetAndPaintCategoryAndSpreadsheet:
                for (const std::string& set : SetsOf(inSheetOrder))
                    for (const PaintCategory category : kPaintCategories)
                        Append(inSheetOrder, [&](const Item& item) {
                            return item.CustomisationSet() == set && item.PaintCategory() == category;
                        });
        }
        MakeLookup();
    }
    void AfterReading() override { MakeLookup(); }

    const Records_t& Records() const { return m_records; }

    Shared<Item> GetRecord(std::string_view key) const {
        const auto found = key.empty() ? m_record_lookup.end() : m_record_lookup.find(HashOf(key));
        if (found == m_record_lookup.end()) return nullptr;
        const Shared<Item>& record = m_records[found->second];
        return record->Key() == key ? record : nullptr;
    }
    Records_t SelectByCustomisationSet(const std::string& set) const {
        return Select(set, [](const Item&) { return true; });
    }
    Records_t SelectByCustomisationSetAndPaintCategory(const std::string& set, PaintCategory category) const {
        return Select(set, [&](const Item& item) { return item.PaintCategory() == category; });
    }

private:
    static std::vector<std::string> SetsOf(const Records_t& records) {
        std::vector<std::string> sets;
        for (const Shared<Item>& item : records) {
            const std::string& set = item->CustomisationSet();
            if (!set.empty() && std::find(sets.begin(), sets.end(), set) == sets.end()) sets.push_back(set);
        }
        return sets;
    }
    template <class Fits>
    void Append(const Records_t& from, Fits fits) {
        for (const Shared<Item>& item : from)
            if (fits(*item)) m_records.push_back(item);
    }
    // The records of a set stand together.
    template <class Fits>
    Records_t Select(const std::string& set, Fits fits) const {
        Records_t chosen;
        if (set.empty()) return chosen;
        const auto isInSet = [&](const Shared<Item>& item) { return item->CustomisationSet() == set; };
        auto item = std::find_if(m_records.begin(), m_records.end(), isInSet);
        for (; item != m_records.end() && isInSet(*item); ++item)
            if (fits(**item)) chosen.push_back(*item);
        return chosen;
    }
    // The first record with a key stays, later ones go.
    void MakeLookup() {
        m_record_lookup.clear();
        uint16_t place = 0;
        std::erase_if(m_records, [&](const Shared<Item>& item) {
            const bool isNew = m_record_lookup.try_emplace(HashOf(item->Key()), place).second;
            if (isNew)
                ++place;
            else
                Debug::LogError("Duplicate record entry found in SheetTable '{0}'", item->Key());
            return !isNew;
        });
    }

    Records_t m_records;
};

}  // namespace torvex::game
