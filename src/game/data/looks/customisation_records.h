// What a car can wear: the records that the tables of the customisation database hold. Each is made from a row of its
// sheet. Records name others by key; Fixup puts the record beside the key.
#pragma once

#include "game/data/looks/car_paint_library.h"
#include "game/data/looks/customisation_rows.h"

namespace torvex::game {

// Declared and not included: customisation_database.h includes this header, and Fixup needs just a
// reference.
class CarCustomisationDatabase;

// ================================================================ what items are made of

struct ColourRecord : SheetRecord {
    REGISTERED(ColourRecord)
public:
    ColourRecord() = default;
    explicit ColourRecord(const ColoursData& row);
    const std::string& Key() const override { return m_key; }
    const CarPaintLibrary::ColorProperties& ColorProperties() const { return m_colour_properties; }
    Colour PreviewColour() const { return m_preview_colour; }

private:
    std::string m_key;
    // Its Name is the record's key when made from a row, and "None" when default-made.
    CarPaintLibrary::ColorProperties m_colour_properties;
    Colour m_preview_colour;
};

// The key is the id's text, by which cars name their sets.
struct CustomisationSetRecord : SheetRecord {
    REGISTERED(CustomisationSetRecord)
public:
    CustomisationSetRecord() = default;
    // Works out the text once, here, because Key returns a reference and needs a string that lives
    // as long as the record.
    explicit CustomisationSetRecord(const CustomisationSetsData& row)
        : m_customisation_set(row.set), m_guid(row.guid), m_guid_as_string(row.guid.ToString()) {}
    const std::string& Key() const override { return m_guid_as_string; }
    const std::string& CustomisationSet() const override { return m_customisation_set; }
    // Written torvex::Guid because the method of the same name hides the type inside the class.
    torvex::Guid Guid() const { return m_guid; }

private:
    std::string m_customisation_set;
    torvex::Guid m_guid;
    std::string m_guid_as_string;
};

// A picture without a colour of its own; CarDecalRecord pairs it with a colour and a channel, so
// one picture can serve many looks.
struct DecalRecord : SheetRecord {
    REGISTERED(DecalRecord)
public:
    DecalRecord() = default;
    explicit DecalRecord(const DecalsData& row)
        : m_key(row.key), m_decal(row.decal), m_thumbnail(row.thumbnail) {}
    const std::string& Key() const override { return m_key; }
    const std::string& Decal() const { return m_decal; }  // the picture's name
    const std::string& Thumbnail() const { return m_thumbnail; }

private:
    std::string m_key, m_decal, m_thumbnail;
};

// The colour half of a paint. PaintFinishRecord is the other half, and PaintRecord joins the two
// by key, so that one colour can come in several finishes.
struct PaintColourRecord : SheetRecord {
    REGISTERED(PaintColourRecord)
public:
    PaintColourRecord() = default;
    explicit PaintColourRecord(const PaintColoursData& row);
    const std::string& Key() const override { return m_key; }
    const CarPaintLibrary::PaintColorProperties& PaintColourProperties() const {
        return m_paint_colour_properties;
    }
    Colour PreviewColour() const { return m_preview_colour; }

private:
    std::string m_key;
    CarPaintLibrary::PaintColorProperties m_paint_colour_properties;
    Colour m_preview_colour;
};

// Keeps the sheet's material type apart from the library's, so that renumbering one of them
// doesn't change the meaning of the other.
struct MaterialTypeToBodyMaterialConversion {
    static CarPaintLibrary::eBodyMaterial Convert(MaterialType type);
};

struct PaintFinishRecord : SheetRecord {
    REGISTERED(PaintFinishRecord)
public:
    PaintFinishRecord() = default;
    explicit PaintFinishRecord(const PaintFinishesData& row);
    const std::string& Key() const override { return m_key; }
    const CarPaintLibrary::PaintMaterialProperties& PaintMaterialProperties() const {
        return m_paint_material_properties;
    }

private:
    std::string m_key;
    // When made from a row, the material has been through Convert, so it is one of the three body
    // materials even if the row's number was not.
    CarPaintLibrary::PaintMaterialProperties m_paint_material_properties;
};

// A pair of keys with a place for the records they name. Making one from a row touches no other
// table, so the sheets can be read in any order.
struct PaintRecord : SheetRecord {
    REGISTERED(PaintRecord)
public:
    PaintRecord() = default;
    explicit PaintRecord(const PaintsData& row)
        : m_key(row.key), m_paint_colour_key(row.colour), m_paint_finish_key(row.finish) {}
    const std::string& Key() const override { return m_key; }
    const std::string& PaintColourKey() const { return m_paint_colour_key; }
    const std::string& PaintFinishKey() const { return m_paint_finish_key; }
    // Empty before Fixup, and after it when the key named nothing; test it before following it.
    const Shared<PaintColourRecord>& PaintColour() const { return m_paint_colour; }
    const Shared<PaintFinishRecord>& PaintFinish() const { return m_paint_finish; }
    // Reads the tables of paint colours and paint finishes, so both must be filled first. Running
    // it again repeats the lookups and overwrites the handles.
    void Fixup(const CarCustomisationDatabase& database);

private:
    // The keys stay after Fixup, so one can still tell what an empty handle was meant to name.
    std::string m_key, m_paint_colour_key, m_paint_finish_key;
    Shared<PaintColourRecord> m_paint_colour;
    Shared<PaintFinishRecord> m_paint_finish;
};

// A part that is drawn by a model of its own.
class PartModelRecord : public SheetRecord {
    REGISTERED(PartModelRecord)
public:
    const std::string& Key() const override { return m_key; }
    const std::string& Model() const { return m_model; }
    const std::string& Thumbnail() const { return m_thumbnail; }

protected:
    // Protected, so that a part is made as a tyre or a wheel model and not as a bare part.
    PartModelRecord() = default;
    explicit PartModelRecord(const PartModelData& row)
        : m_key(row.key), m_model(row.model), m_thumbnail(row.thumbnail) {}

private:
    std::string m_key, m_model, m_thumbnail;
};
// Adds no fields; the type alone gives tyres a table apart from wheels, so equal keys in the two
// sheets don't clash.
struct TyreModelRecord : PartModelRecord {
    REGISTERED(TyreModelRecord)
public:
    TyreModelRecord() = default;
    explicit TyreModelRecord(const TyreModelsData& row) : PartModelRecord(row) {}
};
struct WheelModelRecord : PartModelRecord {
    REGISTERED(WheelModelRecord)
public:
    WheelModelRecord() = default;
    explicit WheelModelRecord(const WheelModelsData& row) : PartModelRecord(row) {}
};

// ================================================================ items

// What all items have: a price, a set of cars that can wear it, and a worth for the car that does.
class CustomisationItemRecord : public SheetRecord {
    REGISTERED(CustomisationItemRecord)
public:
    const std::string& Key() const override { return m_key; }
    const std::string& CustomisationSet() const override { return m_customisation_set; }
    // FactoryRecord takes the first record with this set, so among several marked ones the order
    // in the list decides.
    bool Factory() const override { return m_factory; }
    bool Purchasable() const override { return m_purchasable; }
    bool VisibleInStore() const override { return m_visibleInStore; }
    UnpurchasableShopItemAvailability Availability() const override { return m_availability; }
    int32_t CashCost() const override { return m_cash_cost; }
    int32_t GoldCost() const override { return m_gold_cost; }
    int32_t CustomisationCreditsCost() const override { return m_customisation_credits_cost; }
    int32_t StarThreshold() const { return m_star_threshold; }
    int32_t CashSaleValue() const { return m_cash_sale_value; }
    int32_t FusionPoints() const { return m_fusion_points; }

protected:
    CustomisationItemRecord() = default;
    explicit CustomisationItemRecord(const CustomisationItemData& row);

private:
    std::string m_key, m_customisation_set;
    // The defaults describe an item that doesn't come with the car, can't be bought or seen in the
    // store, and costs nothing.
    bool m_factory = false, m_purchasable = false, m_visibleInStore = false;
    UnpurchasableShopItemAvailability m_availability = UnpurchasableShopItemAvailability::None;
    int32_t m_cash_cost = 0, m_gold_cost = 0, m_customisation_credits_cost = 0;
    int32_t m_star_threshold = 0, m_cash_sale_value = 0, m_fusion_points = 0;
};

// Asks whether the player holds a look of that key that no car wears; set by who keeps them. While nobody does, only
// what can be bought fits.
using HasUnequippedCustomisation = std::function<bool(const std::string& key)>;
// One function for the whole program, defined in customisation_records.cpp. It takes a key and not
// a record, so whoever answers needs no handle to the tables.
extern HasUnequippedCustomisation g_hasUnequippedCustomisation;

// Items that the player chooses; tyres and wheels come with the car.
class ChosenItemRecord : public CustomisationItemRecord {
    REGISTERED(ChosenItemRecord)
public:
    // Equipable doesn't look at this; a caller that cares has to ask for it too.
    bool Approved() const override { return m_approved; }
    // owned: by the car that is to wear it.
    template <class Item>
    bool Equipable(const std::vector<Shared<Item>>& owned) const {
        // Compares addresses, not keys: a second record with an equal key, say from another load
        // of the database, doesn't count as this one.
        const auto isThis = [this](const Shared<Item>& item) { return item.Get() == this; };
        // Purchasable items pass at once. For others the hook must be set before ownership counts
        // at all: with no hook, an item in owned still gives false. With a hook, being in owned is
        // enough, and the hook is asked just for items that aren't there.
        return Purchasable() ||
               (g_hasUnequippedCustomisation &&
                (std::any_of(owned.begin(), owned.end(), isThis) || g_hasUnequippedCustomisation(Key())));
    }

protected:
    ChosenItemRecord() = default;
    // The flag comes apart from the row, as each derived constructor reads it from its own row
    // type.
    ChosenItemRecord(const CustomisationItemData& row, bool isApproved)
        : CustomisationItemRecord(row), m_approved(isApproved) {}

private:
    bool m_approved = false;
};

struct CarCaliperColourRecord : ChosenItemRecord {
    REGISTERED(CarCaliperColourRecord)
public:
    CarCaliperColourRecord() = default;
    explicit CarCaliperColourRecord(const CarCaliperColoursData& row)
        : ChosenItemRecord(row, row.approved),
          m_colour_key(row.colour),
          m_text_colour_key(row.calipertextcolour),
          m_paint_category(row.paintcategory) {}
    game::PaintCategory PaintCategory() const override { return m_paint_category; }
    const Shared<ColourRecord>& Colour() const { return m_colour; }
    const Shared<ColourRecord>& TextColour() const { return m_text_colour; }  // of the letters on it
    void Fixup(const CarCustomisationDatabase& database);

private:
    std::string m_colour_key, m_text_colour_key;
    game::PaintCategory m_paint_category = game::PaintCategory::None;
    Shared<ColourRecord> m_colour, m_text_colour;
};

struct CarDecalRecord : ChosenItemRecord {
    REGISTERED(CarDecalRecord)
public:
    // Which part of the decal's picture takes the colour.
    NESTED_ENUM(DecalColourChannel, int32_t, Red, Green, Blue, Alpha, All)

    CarDecalRecord() = default;
    explicit CarDecalRecord(const CarDecalsData& row)
        : ChosenItemRecord(row, row.approved),
          m_decal_key(row.decal),
          m_colour_key(row.colour),
          m_channel(ParseDecalColourChannel(row.channel)) {}
    const Shared<DecalRecord>& Decal() const { return m_decal; }
    const Shared<ColourRecord>& Colour() const { return m_colour; }
    DecalColourChannel Channel() const { return m_channel; }
    void Fixup(const CarCustomisationDatabase& database);

    static DecalColourChannel ParseDecalColourChannel(std::string_view text);  // "RED"; All for anything else

private:
    std::string m_decal_key, m_colour_key;
    // The same value that unknown text parses to, so a default-made decal and one with an
    // unreadable channel give the same answer.
    DecalColourChannel m_channel = DecalColourChannel::All;
    Shared<DecalRecord> m_decal;
    Shared<ColourRecord> m_colour;
};

// Two steps from its colours: this names a PaintRecord, which names a colour and a finish. Many
// cars can share a paint while keeping their own price and set.
struct CarPaintRecord : ChosenItemRecord {
    REGISTERED(CarPaintRecord)
public:
    CarPaintRecord() = default;
    explicit CarPaintRecord(const CarPaintsData& row)
        : ChosenItemRecord(row, row.approved), m_paint_key(row.paint), m_paint_category(row.paintcategory) {}
    game::PaintCategory PaintCategory() const override { return m_paint_category; }
    const std::string& PaintKey() const { return m_paint_key; }
    // Filled by Fixup with the shared record and not a copy, so the colour and finish linked into
    // it later show here too.
    const Shared<game::PaintRecord>& PaintRecord() const { return m_paint_record; }
    void Fixup(const CarCustomisationDatabase& database);

private:
    std::string m_paint_key;
    game::PaintCategory m_paint_category = game::PaintCategory::None;
    Shared<game::PaintRecord> m_paint_record;
};

// The colour of a wheel, apart from its model, which CarWheelRecord names; either can change
// without the other.
struct CarWheelColourRecord : ChosenItemRecord {
    REGISTERED(CarWheelColourRecord)
public:
    CarWheelColourRecord() = default;
    explicit CarWheelColourRecord(const CarWheelColoursData& row)
        : ChosenItemRecord(row, row.approved),
          m_colour_key(row.colour),
          m_paint_category(row.paintcategory) {}
    game::PaintCategory PaintCategory() const override { return m_paint_category; }
    const Shared<ColourRecord>& Colour() const { return m_colour; }
    void Fixup(const CarCustomisationDatabase& database);

private:
    std::string m_colour_key;
    game::PaintCategory m_paint_category = game::PaintCategory::None;
    Shared<ColourRecord> m_colour;
};

// Not a chosen item, so it has neither an approval flag of its own nor Equipable.
struct CarTyreRecord : CustomisationItemRecord {
    REGISTERED(CarTyreRecord)
public:
    CarTyreRecord() = default;
    explicit CarTyreRecord(const CarTyresData& row) : CustomisationItemRecord(row), m_tyre_key(row.tyre) {}
    const Shared<TyreModelRecord>& Tyre() const { return m_tyre; }
    void Fixup(const CarCustomisationDatabase& database);

private:
    std::string m_tyre_key;
    Shared<TyreModelRecord> m_tyre;
};

struct CarWheelRecord : CustomisationItemRecord {
    REGISTERED(CarWheelRecord)
public:
    CarWheelRecord() = default;
    explicit CarWheelRecord(const CarWheelsData& row)
        : CustomisationItemRecord(row), m_wheel_key(row.wheelmodel) {}
    // Empty until Fixup, like the handles of the other records, so the model's name and thumbnail
    // can't be reached before that.
    const Shared<WheelModelRecord>& Wheel() const { return m_wheel; }
    void Fixup(const CarCustomisationDatabase& database);

private:
    std::string m_wheel_key;
    Shared<WheelModelRecord> m_wheel;
};

}  // namespace torvex::game
