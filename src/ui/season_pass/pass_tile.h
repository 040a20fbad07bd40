// One of the paid passes among the offers of shop, hub and map.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"

namespace torvex::game {

class OfferTorvexPassButton : public Component {
    REGISTERED(OfferTorvexPassButton)
public:
    NESTED_ENUM(PassType, int32_t, None = -1, Pro, Veteran, VeteranUpgrade)

    void Refresh();
    void SetCostText();  // again when the store becomes available
    void OnButtonPressed();

private:
    const char* ProductId() const;  // none for no pass

    PassType m_passType = PassType::None;
    Ref<Label> m_costText, m_veteranPassDescText;
    Ref<Image> m_buttonTXBackground;
    std::string m_buttonTXBackgroundImageName;
};

}  // namespace torvex::game
