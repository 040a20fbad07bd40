// Two cars of the inventory change places: what the player confirms or cancels.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/vantor_button.h"

namespace torvex::game {

struct InventoryCarReorderData : Record {
    REGISTERED(InventoryCarReorderData)
public:
    std::function<void()> m_confirmCallback, m_cancelCallback;
};

// Takes the place of the screen's buttons during a swap.
class InventoryCarReorderOverlay : public VantorScreenBase {
    REGISTERED(InventoryCarReorderOverlay)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void Confirm(const Ref<Node>& source) override;
    void Cancel(const Ref<Node>& source) override;

private:
    Ref<VantorButton> m_confirmButton, m_cancelButton;
    Shared<InventoryCarReorderData> m_payloadData;
};

}  // namespace torvex::game
