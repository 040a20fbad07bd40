#include "ui/dialogs/confirmation_popup.h"

#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(ConfirmationPopupData, VantorPopupData) {}
DESCRIBE(ConfirmationPopup, VantorScreenBase) {
    FIELDS(m_titleText, m_bodyText, m_cancelButton, m_closeButton, m_confirmButtonLabel, m_cancelButtonLabel);
}

void ConfirmationPopup::RefreshContent(const Value& payload) {
    VantorPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    const bool canCancel = m_popupData->m_cancelButtonLabel != LocalisationKeys::None;
    if (m_confirmButtonLabel) m_confirmButtonLabel->SetLocalisationKey(m_popupData->m_confirmButtonLabel);
    if (m_cancelButtonLabel && canCancel)
        m_cancelButtonLabel->SetLocalisationKey(m_popupData->m_cancelButtonLabel);
    SetActive(m_cancelButton, canCancel);
    SetActive(m_closeButton, m_popupData->m_showCloseButton);
}

// One callback runs, before the popup begins to leave.
void ConfirmationPopup::CloseAfter(std::function<void()> ConfirmationPopupData::*callback) {
    const Shared<Data> data = m_popupData;
    if (data && (*data).*callback) ((*data).*callback)();
    VantorPopupBase::Close();
}

void ConfirmationPopup::Confirm(const Ref<Node>&) { CloseAfter(&Data::m_confirmCallback); }
void ConfirmationPopup::Cancel(const Ref<Node>&) { CloseAfter(&Data::m_cancelCallback); }
void ConfirmationPopup::Close() { CloseAfter(&Data::m_closeCallback); }

namespace {

const ScreenSample kConfirmationSample({.name = PopupNames::ConfirmationPopup, .data = [] {
                                            return Make<ConfirmationPopupData>(
                                                LocalisationKeys::CONFIRM_PURCHASE_TITLE,
                                                LocalisationKeys::CONFIRM_PURCHASE_MESSAGE);
                                        }});

}  // namespace

}  // namespace torvex::game
