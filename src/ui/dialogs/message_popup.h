// One message, with one button or with calls to action.
#pragma once

#include "engine/uikit/widgets/vantor_button.h"
#include "game/popups/message_popup_data.h"

namespace torvex::game {

class Portrait;

// Which buttons show is decided anew by each message, so one popup can show several in turn.
class MessagePopup : public VantorPopupBase<MessagePopupData> {
    REGISTERED(MessagePopup)
public:
    using Data = MessagePopupData;

    void RefreshContent(const Value& payload) override;
    // Also runs the message's callback, if it has one.
    void Close() override;

    void OnGoToShopPressed();
    void OnSearchOnMapPressed();
    void OnFindAnEventPressed();

private:
    Ref<Portrait> m_characterImage;
    Ref<Label> m_confirmButtonText;
    // Just one of these two shows: confirm without calls to action, close with them.
    Ref<VantorButton> m_confirmButton, m_closeButton;
    Ref<VantorButton> m_goToShopActionButton, m_searchOnMapButton, m_findAnEventButton;
};

}  // namespace torvex::game
