// Asks before something that costs, or that can't be taken back.
//
//     EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{PopupNames::ConfirmationPopup, data});
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "engine/uikit/widgets/vantor_button.h"

namespace torvex::game {

struct ConfirmationPopupData : VantorPopupData {
    REGISTERED(ConfirmationPopupData)
public:
    using VantorPopupData::VantorPopupData;

    LocalisationKeys m_confirmButtonLabel = LocalisationKeys::BUTTON_OK;
    LocalisationKeys m_cancelButtonLabel = LocalisationKeys::BUTTON_CANCEL;  // None for no such button
    bool m_showCloseButton = false;
    std::function<void()> m_confirmCallback, m_cancelCallback;
    std::function<void()> m_closeCallback;  // when he answers neither yes nor no
};

class ConfirmationPopup : public VantorPopupBase<ConfirmationPopupData> {
    REGISTERED(ConfirmationPopup)
public:
    using Data = ConfirmationPopupData;

    void RefreshContent(const Value& payload) override;
    void Confirm(const Ref<Node>& source) override;
    void Cancel(const Ref<Node>& source) override;
    void Close() override;

private:
    void CloseAfter(std::function<void()> ConfirmationPopupData::*callback);

    Ref<VantorButton> m_cancelButton, m_closeButton;
    Ref<VantorText> m_confirmButtonLabel, m_cancelButtonLabel;
};

}  // namespace torvex::game
