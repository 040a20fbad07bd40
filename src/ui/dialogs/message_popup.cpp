#include "ui/dialogs/message_popup.h"

#include "ui/kit/screen_sample.h"

namespace torvex::game {

DESCRIBE(MessagePopup, VantorScreenBase) { FIELDS(m_titleText, m_bodyText, m_confirmButtonLabel); }

void MessagePopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;  // another language: the message has come as a text
    VantorPopupBase::RefreshContent(payload);
    if (m_popupData) SetText(m_confirmButtonLabel, m_popupData->m_confirmButtonTitle);
}

void MessagePopup::Close() {
    const Shared<Data> data = std::exchange(m_popupData, nullptr);
    VantorPopupBase::Close();
    if (data && data->m_closeCallback) data->m_closeCallback();
}

namespace {

const ScreenSample kMessageSample({.name = PopupNames::MessagePopup, .data = [] {
                                       return Make<MessagePopupData>(
                                           Localise(LocalisationKeys::INSUFFICIENT_RESOURCES_MESSAGE),
                                           LocalisationKeys::BUTTON_OK, nullptr);
                                   }});

}  // namespace

}  // namespace torvex::game
