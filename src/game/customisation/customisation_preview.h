// A look that the player tries on, beside the one that his car keeps: what differs, what can be worn, what it costs.
#pragma once

#include "game/customisation/car_customisation_records.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {

ENUM(CustomisationRecordType, int32_t, BodyPaint, Decal, CaliperColour, WheelColour)
inline constexpr CustomisationRecordType kCustomisationAreas[] = {
    CustomisationRecordType::BodyPaint, CustomisationRecordType::Decal,
    CustomisationRecordType::CaliperColour, CustomisationRecordType::WheelColour};

// Nobody pays for what a car left the factory with, nor twice.
template <class Item>
bool CanPurchaseRecord(const Shared<Item>& record, const std::vector<Shared<Item>>& purchased) {
    return record && !record->Factory() && !std::ranges::count(purchased, record);
}

// One choice for one area of a certain car.
struct CustomisationOption {
    static constexpr const char* c_no_decal_key = "no_decal_key";

    bool IsClear() const { return !record; }
    std::string Key() const { return record ? record->Key() : c_no_decal_key; }
    int32_t Price(Currency::Type& currency) const;  // 0 unless it is chargeable

    CustomisationRecordType area = CustomisationRecordType::Decal;
    Shared<SheetRecord> record;  // none for "no decal"
    Colour colour = Colour::kWhite;
    std::string colourKey;  // of the paint or colour that names it
    PaintCategory finish = PaintCategory::Solid;
    std::string thumbnail;  // of a decal
    bool isOwned = false;
    bool isUnequipped = false;  // the player holds a loose copy
    bool isEquipable = true;
    bool isChargeable = false;  // for sale, and the player has none
};

// A row of an area's list: a finish's heading, or an option.
struct CustomisationRow {
    PaintCategory heading = PaintCategory::None;
    std::optional<CustomisationOption> option;
};

struct CustomisationPreview {
    using Area = CustomisationRecordType;

    // Each finish that has options under its heading. Decals have no headings, and end with "no decal".
    std::vector<CustomisationRow> Rows(Area area) const;
    bool HasChoice(Area area) const;             // more than one record
    bool HasUnequippedOptions(Area area) const;  // a loose copy of something that the car lacks

    void Choose(const CustomisationOption& option);
    void Revert(Area area);
    std::optional<CustomisationOption> Previewed(Area area) const;  // none without a record

    bool HasChanges() const { return previewed != applied; }
    bool HasPendingChange() const;                  // something to buy or to equip
    std::vector<CustomisationOption> Cart() const;  // the changes that can be worn
    int32_t Total(Currency::Type currency) const;
    bool HasCosts() const;
    // Where to get the previewed items that the store doesn't sell; None without any.
    UnpurchasableShopItemAvailability ItemSource() const;
    CarCustomisationRecords Equipable() const;  // the previewed look without those items

    CarCustomisationRecords applied, previewed;
    CarCustomisationOptions options;  // without those that the store hides
    UserCar::Customisations owned;

private:
    std::optional<CustomisationOption> Changed(Area area) const;  // previewed, and not the applied record
};

// Brings the shown entries up to date. They stay in the order in which their areas entered the cart.
void MergeCart(std::vector<CustomisationOption>& shown, const std::vector<CustomisationOption>& entries);

}  // namespace torvex::game
