// The paint shop: the selected car wears every choice at once, and only a purchase keeps it.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "game/customisation/car_customisation.h"
#include "ui/customisation/panels.h"

namespace torvex {
class VantorAnimatedValueText;
class VantorButton;
}  // namespace torvex

namespace torvex::game {

class CustomisationShoppingCart;

class CustomisationScreen : public VantorScreenBase {
    REGISTERED(CustomisationScreen)
public:
    void OnCreate() override;
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnBackButton() override;

    const CustomisationPreview& Preview() const { return m_preview; }
    const std::vector<Ref<CustomisationScreenPaintPanel>>& Panels() const { return m_panels; }
    void OnCustomisationButton(const Ref<CustomisationScreenPaintPanel>& panel);  // shows that one alone
    void CustomisationSelected(const CustomisationOption& option);
    void OnRemoveRecord(CustomisationRecordType area);
    void OnResetButton();
    void OnBuyButton();

private:
    void LoadSelectedCar();
    void Wear(const CarCustomisationRecords& look);
    void ShowPreview();
    void UpdateBuyButton();
    void UpdateItemSourceText();
    void OnCarCustomisationsChanged(const Value& payload);
    void OnUserCustomisationCreditsChanged(const Value& payload);

    Ref<Rectangle> m_camera_area;  // drags here orbit the car
    std::vector<Ref<CustomisationScreenPaintPanel>> m_panels;
    Ref<CustomisationShoppingCart> m_shoppingCart;
    Ref<VantorButton> m_reset_button, m_buy_button;
    Ref<Label> m_buy_button_description_text;
    OrderedMap<Currency::Type, Ref<Amount>> m_totals;
    Ref<Label> m_item_source_text;
    Ref<Node> m_item_source_text_parent;
    Ref<VantorAnimatedValueText> m_customisationCreditsBalance;

    Shared<CarCustomisation> m_car_customisation;  // the live look; none while closed, or without a car
    CustomisationPreview m_preview;
};

}  // namespace torvex::game
