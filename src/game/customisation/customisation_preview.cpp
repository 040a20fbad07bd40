/*
 * Compares the look being tried on with the applied one, area by area, and derives from it the
 * option rows, the cart, the prices and the look that can really be worn. WithArea turns an area
 * into member pointers, so that one generic lambda serves paints, decals, calipers and wheels, and
 * Describe turns a record into an option with its flags. Choose and Revert write only to
 * previewed; the queries recompute their answers from applied, previewed, options and owned at
 * each call, so nothing has to be refreshed after a change.
 */
#include "game/customisation/customisation_preview.h"

namespace torvex::game {
namespace {

using Area = CustomisationRecordType;
using Look = CarCustomisationRecords;
using Options = CarCustomisationOptions;
using Owned = UserCar::Customisations;

// Calls visit with the area's members in a look, in the options and in what a car owns.
template <class Visit>
auto WithArea(Area area, const Visit& visit) {
    // The cases pass pointers of different types, so visit must be generic and return one and the
    // same type for all four, or the auto return type can't be deduced. BodyPaint has no case of
    // its own and takes the default.
    switch (area) {
        case Area::Decal: return visit(&Look::m_decal, &Options::m_decals, &Owned::decals);
        case Area::CaliperColour:
            return visit(&Look::m_caliper_colour, &Options::m_caliper_colours, &Owned::caliperColours);
        case Area::WheelColour:
            return visit(&Look::m_wheel_colour, &Options::m_wheel_colours, &Owned::wheelColours);
        default: return visit(&Look::m_body_paint, &Options::m_body_paints, &Owned::bodyPaints);
    }
}

// The factory's stripes are part of each model, so its picture stands for them.
std::string FactoryPictureOf(const std::string& set) {
    const Shared<CarData> car = CarDatabase::GetByPrefabName(set);
    return car ? car->ImageName + "_Thumb" : "";
}

// The item must not be null, since its key is read at once; Previewed tests for that before it
// calls.
template <class Item>
CustomisationOption Describe(Area area, const Shared<Item>& item, const std::vector<Shared<Item>>& owned) {
    CustomisationOption option{area, item};
    option.isOwned = std::find(owned.begin(), owned.end(), item) != owned.end();
    // The hook may be unset. Then no item counts as a loose copy.
    option.isUnequipped = g_hasUnequippedCustomisation && g_hasUnequippedCustomisation(item->Key());
    option.isEquipable = item->Equipable(owned);
    // A loose copy can be put on without paying: a purchasable paint that the car lacks is
    // chargeable, but with a loose copy it isn't, and Price gives 0.
    option.isChargeable = item->Purchasable() && CanPurchaseRecord(item, owned) && !option.isUnequipped;

    // A body paint reaches its colour through its paint record, the other items hold theirs
    // directly. The test must be constexpr, because only the branch that fits Item has to compile.
    if constexpr (std::is_same_v<Item, CarPaintRecord>) {
        option.finish = item->PaintCategory();
        if (item->PaintRecord() && item->PaintRecord()->PaintColour()) {
            option.colour = item->PaintRecord()->PaintColour()->PreviewColour().WithAlpha(1);
            option.colourKey = item->PaintRecord()->Key();
        }
    } else if (item->Colour()) {
        option.colour = item->Colour()->PreviewColour().WithAlpha(1);
        option.colourKey = item->Colour()->Key();
    }
    // This comes after the colour is set, so that white replaces the colour of a factory decal.
    if constexpr (std::is_same_v<Item, CarDecalRecord>) {
        if (item->Factory()) {
            option.thumbnail = FactoryPictureOf(item->CustomisationSet());
            option.colour = Colour::kWhite;
        } else if (item->Decal()) {
            option.thumbnail = item->Decal()->Thumbnail();
        }
    }
    return option;
}

template <class Item>
std::vector<CustomisationRow> RowsOf(Area area, const CarCustomisationPaintCategoryRecords<Item>& items,
                                     const std::vector<Shared<Item>>& owned) {
    std::vector<CustomisationRow> rows;
    for (const PaintCategory finish : kPaintCategories) {
        // A finish without items gets no heading. Two solid paints and nothing else make three
        // rows: one heading and two options.
        if (!items.RecordsForPaintCategory(finish).empty()) rows.push_back({finish});
        for (const Shared<Item>& item : items.RecordsForPaintCategory(finish))
            rows.push_back({.option = Describe(area, item, owned)});
    }
    return rows;
}

std::vector<CustomisationRow> RowsOf(Area area, const std::vector<Shared<CarDecalRecord>>& decals,
                                     const std::vector<Shared<CarDecalRecord>>& owned) {
    std::vector<CustomisationRow> rows;
    for (const Shared<CarDecalRecord>& decal : decals)
        rows.push_back({.option = Describe(area, decal, owned)});
    // A default option has the area Decal and no record, which is what IsClear looks for. Even an
    // empty list of decals therefore gives one row.
    rows.push_back({.option = CustomisationOption{}});
    return rows;
}

void CopyArea(Area area, const Look& from, Look& to) {
    WithArea(area, [&](auto slot, auto, auto) { to.*slot = from.*slot; });
    // The flag has to travel with the record, or a reverted decal would still count as removed.
    if (area == Area::Decal) to.m_no_decal = from.m_no_decal;
}

}  // namespace

int32_t CustomisationOption::Price(Currency::Type& currency) const {
    // Set first, so that the caller gets None along with a price of 0.
    currency = Currency::Type::None;
    return isChargeable ? record->GetCost(currency) : 0;
}

// ---------------------------------------------------------------- what there is to choose

std::vector<CustomisationRow> CustomisationPreview::Rows(Area area) const {
    // The type of the options member picks the overload of RowsOf: a plain vector is the decals,
    // records sorted by finish are the rest.
    return WithArea(area,
                    [&](auto, auto items, auto held) { return RowsOf(area, options.*items, owned.*held); });
}

bool CustomisationPreview::HasChoice(Area area) const {
    // Headings and "no decal" don't count. One heading with one paint is two rows but no choice.
    const auto isRecord = [](const CustomisationRow& row) { return row.option && !row.option->IsClear(); };
    return std::ranges::count_if(Rows(area), isRecord) > 1;
}

bool CustomisationPreview::HasUnequippedOptions(Area area) const {
    return WithArea(area, [&]<class Item>(Shared<Item> Look::*, auto items, auto held) {
        if constexpr (std::is_same_v<Item, CarDecalRecord>)
            return CarCustomisationPaintCategoryRecords<Item>::HasUnequippedRecord(options.*items,
                                                                                   owned.*held);
        else
            return (options.*items).HasUnequippedRecords(owned.*held);
    });
}

// ---------------------------------------------------------------- choosing

void CustomisationPreview::Choose(const CustomisationOption& option) {
    WithArea(option.area, [&]<class Item>(Shared<Item> Look::*slot, auto, auto) {
        // The cast isn't checked, so the option's area must match the type of its record.
        previewed.*slot = option.record ? Shared<Item>(static_cast<Item*>(option.record.Get())) : nullptr;
    });
    // Choosing a real decal takes back an earlier "no decal"; other areas leave the flag alone.
    if (option.area == Area::Decal) previewed.m_no_decal = option.IsClear();
}

void CustomisationPreview::Revert(Area area) { CopyArea(area, applied, previewed); }

std::optional<CustomisationOption> CustomisationPreview::Previewed(Area area) const {
    return WithArea(area, [&](auto slot, auto, auto held) -> std::optional<CustomisationOption> {
        if (!(previewed.*slot)) return std::nullopt;
        return Describe(area, previewed.*slot, owned.*held);
    });
}

std::optional<CustomisationOption> CustomisationPreview::Changed(Area area) const {
    const bool isSame =
        WithArea(area, [&](auto slot, auto, auto) { return previewed.*slot == applied.*slot; });
    // Nothing comes back for an unchanged area, but also for one whose record was cleared. Cart
    // tells the two apart for decals.
    return isSame ? std::nullopt : Previewed(area);
}

// ---------------------------------------------------------------- buying

bool CustomisationPreview::HasPendingChange() const {
    // "No decal" is asked for separately, because Cart has no entry for it when the applied look
    // has no decal record either.
    return HasChanges() && (previewed.m_no_decal || !Cart().empty());
}

std::vector<CustomisationOption> CustomisationPreview::Cart() const {
    std::vector<CustomisationOption> entries;
    for (const Area area : kCustomisationAreas) {
        if (const auto option = Changed(area); option && option->isEquipable)
            entries.push_back(*option);
        else if (area == Area::Decal && previewed.m_no_decal && previewed.m_decal != applied.m_decal)
            entries.emplace_back();
    }
    return entries;
}

int32_t CustomisationPreview::Total(Currency::Type currency) const {
    int32_t total = 0;
    for (const Area area : kCustomisationAreas) {
        const std::optional<CustomisationOption> option = Previewed(area);
        // Goes through all previewed items, not only the changed ones; those that the car owns
        // aren't chargeable and add nothing.
        if (!option || !option->isChargeable) continue;
        // Any currency other than cash and gold is counted as customisation credits.
        total += currency == Currency::Type::Cash   ? option->record->CashCost()
                 : currency == Currency::Type::Gold ? option->record->GoldCost()
                                                    : option->record->CustomisationCreditsCost();
    }
    return total;
}

bool CustomisationPreview::HasCosts() const {
    using Type = Currency::Type;
    // Adding different currencies gives no meaningful amount; it only shows whether one of them is
    // above 0.
    return Total(Type::Cash) + Total(Type::Gold) + Total(Type::CustomisationCredits) > 0;
}

UnpurchasableShopItemAvailability CustomisationPreview::ItemSource() const {
    using Source = UnpurchasableShopItemAvailability;
    std::optional<Source> source;
    for (const Area area : kCustomisationAreas)
        if (const auto option = Changed(area); option && !option->isEquipable) {
            const Source own = option->record->Availability();
            // The first item sets the source, a different one turns it into Both, and Both then
            // stays whatever follows.
            source = source.value_or(own) == own ? own : Source::Both;
        }
    return source.value_or(Source::None);
}

CarCustomisationRecords CustomisationPreview::Equipable() const {
    Look look = previewed;
    // Changed looks at previewed, not at the copy, so areas put back here don't affect later ones.
    // A removed decal has no record and stays removed.
    for (const Area area : kCustomisationAreas)
        if (const auto option = Changed(area); option && !option->isEquipable) CopyArea(area, applied, look);
    return look;
}

void MergeCart(std::vector<CustomisationOption>& shown, const std::vector<CustomisationOption>& entries) {
    // Areas that left the cart go first. With WheelColour shown and BodyPaint and WheelColour in
    // entries, the wheels keep their first place and the paint is added behind them.
    std::erase_if(shown, [&](const CustomisationOption& old) {
        return std::ranges::find(entries, old.area, &CustomisationOption::area) == entries.end();
    });
    for (const CustomisationOption& entry : entries) {
        const auto place = std::ranges::find(shown, entry.area, &CustomisationOption::area);
        if (place == shown.end())
            shown.push_back(entry);
        else
            *place = entry;
    }
}

}  // namespace torvex::game
