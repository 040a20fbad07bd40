// The changes that a purchase would keep, one entry for each area.
#pragma once

#include "ui/customisation/option_list.h"

namespace torvex::game {

// The panels' tabs use these captions too, so an area has the same name there and in the cart.
LocalisationKeys CaptionOf(CustomisationRecordType area);

class CustomisationShoppingCartElement : public Component {
    REGISTERED(CustomisationShoppingCartElement)
public:
    void RefreshData(const CustomisationOption& entry, std::function<void()> removeCallback);
    void OnRemoveButton();

private:
    Ref<CustomisationSwatch> m_swatch;
    Ref<Label> m_description;
    Ref<Amount> m_price;
    // Bound to the area of the entry shown, and replaced whenever the element is filled again.
    std::function<void()> m_removeCallback;
};

class CustomisationShoppingCart : public Component {
    REGISTERED(CustomisationShoppingCart)
public:
    void RefreshData(const std::vector<CustomisationOption>& entries,
                     const std::function<void(CustomisationRecordType)>& removeCallback);

private:
    std::vector<Ref<CustomisationShoppingCartElement>> m_elements;
    Ref<Node> m_emptyCartText;
    // Kept between refreshes: new entries are merged into it, and the rows are drawn from it.
    std::vector<CustomisationOption> m_shoppingCartData;
};

}  // namespace torvex::game
