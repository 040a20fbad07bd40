/*
 * Chooses the group of slots that shows an offer's images and switches the other groups off.
 * OfferItem calls LayoutOfferItem at the end of its refresh, and each place picks by its own rule:
 * the shop by number and primary entries, the popup by number and drop rates, the car screen by a
 * combined match or one entry. The chosen OfferBundleLayoutElement then prefers an arrangement
 * made for that exact run of types to its default slots. OfferCarLayout stands apart and fills its
 * widgets from the car database.
 */
#include "ui/offers/offer_layouts.h"

#include "game/data/cars/car_data.h"
#include "game/garage/car_data_utils.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE_VALUE(OfferBundleLayoutElement::SlotImageType) { FIELDS(CombinedType, ItemSlot); }
DESCRIBE_VALUE(OfferBundleLayoutElement::CombinedLayout) { FIELDS(Slots, Container); }
DESCRIBE(OfferBundleLayoutElement, Component) {
    FIELDS(m_defaultItemsContainer, m_defaultItems, m_combinedLayouts);
}
DESCRIBE(OfferItemLayout, Component) {}
DESCRIBE(OfferItemLayoutShop, OfferItemLayout) {
    FIELDS(m_singleSlotLayout, m_twoSmallSlotLayout, m_oneBigOneSmallSlotLayout, m_threeSmallSlotLayout,
           m_oneBigTwoSmallSlotLayout, m_twoBigOneSmallSlotLayout);
}
DESCRIBE(OfferItemLayoutPopup, OfferItemLayout) { FIELDS(m_slotLayoutArray, m_offerSlotLayoutWithDropRates); }
DESCRIBE(OfferItemLayoutCarScreen, OfferItemLayout) { FIELDS(m_slotLayout); }
DESCRIBE(OfferCarLayout, Component) { FIELDS(m_carImage, m_manufacturerImage, m_tierImage, m_nameText); }

int OfferBundleLayoutElement::GetCombinedLayoutIndex(const Offer& offer, const OfferImages& entries) const {
    // The offer has to ask for a combined layout. Types must then match slot by slot, in number
    // and order, and the first arrangement that fits is taken.
    if (!offer.combinedImageLayout || entries.IsEmpty()) return -1;
    const auto fits = [&](const CombinedLayout& layout) {
        return std::ranges::equal(layout.Slots, entries, {}, &SlotImageType::CombinedType,
                                  [](const auto& entry) { return entry->type; });
    };
    const auto found = std::ranges::find_if(m_combinedLayouts, fits);
    return found == m_combinedLayouts.end() ? -1 : static_cast<int>(found - m_combinedLayouts.begin());
}

void OfferBundleLayoutElement::RefreshData(const Shared<Offer>& offer, const OfferImages& entries) {
    const auto fill = [&](const Ref<OfferSlotLayout>& slot, int index) {
        // Slots beyond the last entry are hidden, as are those whose entry is null. With two
        // entries and three default slots, the third goes dark.
        const bool isUsed = index < entries.Count() && entries[index];
        SetActive(slot, isUsed);
        if (slot && isUsed) slot->RefreshData(offer, entries[index]);
    };
    const int combined = GetCombinedLayoutIndex(*offer, entries);
    // Either the default container or one combined container is active. The default slots are not
    // refilled when a combined layout is used, as their container is off.
    SetActive(m_defaultItemsContainer, combined == -1);
    if (combined == -1)
        for (size_t i = 0; i < m_defaultItems.size(); ++i) fill(m_defaultItems[i], static_cast<int>(i));

    for (int i = 0; i < std::ssize(m_combinedLayouts); ++i) {
        const CombinedLayout& layout = m_combinedLayouts[static_cast<size_t>(i)];
        SetActive(layout.Container, i == combined);
        // The containers that do not fit still have to be switched off above, since the element
        // may have shown another offer before.
        if (i != combined) continue;
        for (size_t slot = 0; slot < layout.Slots.size(); ++slot)
            fill(layout.Slots[slot].ItemSlot, static_cast<int>(slot));
    }
}

// ---------------------------------------------------------------- the places

// By fixed exchanges, so that equal ones may trade places: [A, B, P] becomes [P, B, A].
OfferImages OfferItemLayoutShop::SortPrimaryItems(const OfferImages& entries) {
    // Works on a copy, as the list belongs to the offer and other places read it in its own order.
    const OfferImages sorted = entries.Clone();
    // With two primary entries, [A, P, Q] becomes [P, A, Q] by the first pair and [P, Q, A] by the
    // last. The check on second lets a list of two through and leaves a fourth entry where it is.
    for (const auto& [first, second] : {std::pair(0, 1), {0, 2}, {1, 2}})
        if (second < sorted.Count() && !sorted[first]->isPrimary && sorted[second]->isPrimary)
            std::swap(sorted[first], sorted[second]);
    return sorted;
}

void OfferItemLayoutShop::LayoutOfferItem(const Shared<Offer>& offer) {
    // A missing list leaves the tile as it is, while an empty one goes on and hides all the
    // arrangements.
    if (!offer || !offer->foregroundImage.Exists()) return;
    OfferImages entries = offer->foregroundImage;
    const int count = entries.Count();
    const auto primary = std::ranges::count_if(entries, [](const auto& entry) { return entry->isPrimary; });
    if (count > 1 && primary > 0) entries = SortPrimaryItems(entries);

    // The conditions exclude each other, so one arrangement at most is shown. Two entries that are
    // both primary still use one big and one small slot, and three primary ones use two big and
    // one small. Four or more entries fit none.
    const std::pair<Ref<OfferBundleLayoutElement>, bool> arrangements[] = {
        {m_singleSlotLayout, count == 1},
        {m_twoSmallSlotLayout, count == 2 && primary == 0},
        {m_oneBigOneSmallSlotLayout, count == 2 && primary >= 1},
        {m_threeSmallSlotLayout, count == 3 && primary == 0},
        {m_oneBigTwoSmallSlotLayout, count == 3 && primary == 1},
        {m_twoBigOneSmallSlotLayout, count == 3 && primary >= 2}};
    for (const auto& [arrangement, fits] : arrangements) {
        SetActive(arrangement, fits);
        if (arrangement && fits) arrangement->RefreshData(offer, entries);
    }
}

void OfferItemLayoutPopup::LayoutOfferItem(const Shared<Offer>& offer) {
    if (!offer) return;
    const OfferImages& entries = offer->foregroundImage;
    // The slot with odds holds a single entry, so an offer of several things goes to the ordinary
    // arrangements even if its drop rates are set up.
    const bool showsDropRates =
        entries.Count() == 1 && m_offerSlotLayoutWithDropRates && offer->IsSetupCorrectlyToShowDropRates();
    SetActive(m_offerSlotLayoutWithDropRates, showsDropRates);
    if (showsDropRates) m_offerSlotLayoutWithDropRates->RefreshData(offer, entries.First());

    // The index is one less than the number of entries, capped by what exists: with three
    // arrangements, 2 entries give index 1 and 5 give index 2. No entries, or the slot with odds,
    // give -1, which hides them all.
    const int shown =
        showsDropRates ? -1 : std::min(entries.Count(), static_cast<int>(m_slotLayoutArray.size())) - 1;
    for (int i = 0; i < std::ssize(m_slotLayoutArray); ++i) {
        const Ref<OfferBundleLayoutElement>& arrangement = m_slotLayoutArray[static_cast<size_t>(i)];
        SetActive(arrangement, i == shown);
        if (arrangement && i == shown) arrangement->RefreshData(offer, entries);
    }
}

void OfferItemLayoutCarScreen::LayoutOfferItem(const Shared<Offer>& offer) {
    if (!offer || offer->foregroundImage.IsEmpty() || !m_slotLayout) return;
    const OfferImages& entries = offer->foregroundImage;
    // A combined arrangement needs all the entries, so it is tried before they are cut down to
    // one.
    if (m_slotLayout->ContainsCombinedLayout(*offer, entries))
        return m_slotLayout->RefreshData(offer, entries);
    // The first primary entry stands for the whole offer, or simply the first entry if none is
    // primary.
    const auto primary = std::ranges::find_if(entries, [](const auto& entry) { return entry->isPrimary; });
    m_slotLayout->RefreshData(offer, {primary == entries.end() ? entries.First() : *primary});
}

void OfferCarLayout::RefreshData(const Shared<Offer>& offer) {
    // Leaving early keeps what the widgets show, so whoever reuses this for another kind of offer
    // has to hide it. The same goes for a model that the database does not know.
    if (!offer || offer->foregroundImage.Count() != 1) return;
    const Shared<OfferImageMetadata>& entry = offer->foregroundImage.First();
    const Shared<CarData> car = entry && entry->type == OfferForegroundImageType::Car
                                    ? CarDatabase::GetByModel(entry->value.value_or(""))
                                    : nullptr;
    if (!car) return;
    LoadPicture(m_carImage, car->ImageName + "_Panel", ScreenImageFlags::Car);
    LoadPicture(m_manufacturerImage, CarDataUtils::GetManufacturerImageName(*car, true),
                ScreenImageFlags::Car);
    SetText(m_nameText, car->DisplayName);
    SetVisible(m_tierImage, true);
    SetSprite(m_tierImage, SpritesPalette::GetTierLetterSprite(car->Tier));
}

}  // namespace torvex::game
