// One message and one button.
#pragma once

#include "game/popups/message_popup_data.h"

namespace torvex::game {

class MessagePopup : public VantorPopupBase<MessagePopupData> {
    REGISTERED(MessagePopup)
public:
    using Data = MessagePopupData;

    void RefreshContent(const Value& payload) override;
    void Close() override;

private:
    Ref<Label> m_confirmButtonLabel;
};

}  // namespace torvex::game
