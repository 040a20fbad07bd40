/*
 * Draws the cart from the options the screen hands over. The cart merges them into the entries it
 * keeps and fills one element from each; an element's remove button calls back with the area of
 * its entry.
 */
#include "ui/customisation/shopping_cart.h"

#include "engine/uikit/localisation/texts.h"
#include "ui/kit/elements.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(CustomisationShoppingCartElement, Component) {
    FIELDS(m_swatch, m_description, m_price);
    OPERATIONS(OnRemoveButton);
}
DESCRIBE(CustomisationShoppingCart, Component) { FIELDS(m_elements, m_emptyCartText); }

LocalisationKeys CaptionOf(CustomisationRecordType area) {
    using enum LocalisationKeys;
    // The area's numeric value is the index, so the captions must stand in the order of the enum.
    // A new area needs its caption here, or the lookup runs past the end.
    constexpr LocalisationKeys kCaptions[] = {CAR_CUSTOMISATION_AREA_BODY, CAR_CUSTOMISATION_AREA_DECAL,
                                              CAR_CUSTOMISATION_AREA_CALIPER_COLOUR,
                                              CAR_CUSTOMISATION_AREA_WHEEL_COLOUR};
    return kCaptions[static_cast<size_t>(area)];
}

void CustomisationShoppingCart::RefreshData(
    const std::vector<CustomisationOption>& entries,
    const std::function<void(CustomisationRecordType)>& removeCallback) {
    // The rows are drawn from the kept data, not from the new entries, so the merge has to come
    // first.
    MergeCart(m_shoppingCartData, entries);
    SetActive(m_emptyCartText, entries.empty());
    FillRows(m_elements, m_shoppingCartData,
             [&](CustomisationShoppingCartElement& element, const CustomisationOption& entry) {
                 // The bound callback holds copies of the function and the area, so the element
                 // can still call it after RefreshData has returned.
                 element.RefreshData(entry, std::bind_front(removeCallback, entry.area));
             });
}

void CustomisationShoppingCartElement::RefreshData(const CustomisationOption& entry,
                                                   std::function<void()> removeCallback) {
    m_removeCallback = std::move(removeCallback);
    m_swatch->Show(entry);
    SetText(m_description, Localise(CaptionOf(entry.area)));
    ShowPrice(m_price, entry);
}

// It runs a copy, because the removal gives this element another entry.
void CustomisationShoppingCartElement::OnRemoveButton() {
    // An element that has not been filled has no callback, and its button does nothing.
    if (const std::function<void()> remove = m_removeCallback) remove();
}

}  // namespace torvex::game
