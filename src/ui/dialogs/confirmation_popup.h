// Asks before something that costs, or that can't be taken back.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/popups/confirmation_popup_data.h"

namespace torvex::game {

class Portrait;

// Each of the three answers has its own callback in the data, and a missing one just closes the
// popup.
class ConfirmationPopup : public BlurredPopupBase<ConfirmationPopupData> {
    REGISTERED(ConfirmationPopup)
public:
    using Data = ConfirmationPopupData;

    void RefreshContent(const Value& payload) override;
    void Confirm(const Ref<Node>& source) override;
    void Cancel(const Ref<Node>& source) override;
    // Runs the close callback, not the cancel one, so callers who treat both alike must set both.
    void Close() override;

private:
    // Takes a pointer to the member that holds the callback, so one body serves all three answers.
    void CloseAfter(Data::Callback Data::*callback);

    Ref<Portrait> m_characterImage;
    Ref<Node> m_carImageContainer;
    Ref<Image> m_carImage;
    Ref<VantorButton> m_confirmButton, m_cancelButton, m_closeButton;
    Ref<VantorText> m_confirmButtonLabel, m_cancelButtonLabel;
};

}  // namespace torvex::game
