/*
 * Asks a question and runs the callback that belongs to the answer. RefreshContent fills the popup
 * from m_popupData and hides whatever the data leaves out. Confirm, Cancel and Close all end in
 * CloseAfter, which takes the data away, so that one question gets at most one answer.
 */
#include "ui/dialogs/confirmation_popup.h"

#include "ui/kit/elements.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(ConfirmationPopup, VantorScreenBase) {
    FIELDS(m_titleText, m_bodyText, m_blurredImage, m_characterImage, m_carImageContainer, m_carImage,
           m_confirmButton, m_cancelButton, m_closeButton, m_confirmButtonLabel, m_cancelButtonLabel);
}

void ConfirmationPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;  // news for all screens must not cost it its callbacks
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData) return;

    const Data& data = *m_popupData;
    // A cancel label of None means a question without a cancel button.
    const bool canCancel = data.m_cancelButtonLabel != LocalisationKeys::None;
    if (m_confirmButtonLabel) m_confirmButtonLabel->SetLocalisationKey(data.m_confirmButtonLabel);
    if (m_cancelButtonLabel && canCancel) m_cancelButtonLabel->SetLocalisationKey(data.m_cancelButtonLabel);
    SetActive(m_cancelButton, canCancel);
    SetActive(m_closeButton, data.m_showCloseButton);
    if (m_characterImage) m_characterImage->Show(data.m_characterImagePath);
    // The container goes by the path alone, so an empty path hides it together with its picture.
    SetActive(m_carImageContainer, !data.m_carImagePath.empty());
    LoadPicture(m_carImage, data.m_carImagePath);
}

// The callback runs before the popup begins to leave. It may close all popups, or ask the next question in this one.
void ConfirmationPopup::CloseAfter(Data::Callback Data::*callback) {
    // Taken out before the call. If the callback closes all popups and so comes back here, there
    // is no data left and no callback runs twice. The local Shared also keeps the callback alive
    // while it runs.
    const Shared<Data> data = std::exchange(m_popupData, nullptr);
    if (data && (*data).*callback) ((*data).*callback)();
    // Data that is here again came from RefreshContent during the callback: a next question, so
    // the popup stays open. The qualified call goes past this class's own Close.
    if (!m_popupData) BlurredPopupBase::Close();
}

void ConfirmationPopup::Confirm(const Ref<Node>&) { CloseAfter(&Data::m_confirmCallback); }
void ConfirmationPopup::Cancel(const Ref<Node>&) { CloseAfter(&Data::m_cancelCallback); }
void ConfirmationPopup::Close() { CloseAfter(&Data::m_closeCallback); }

namespace {

Value QuestionWithCar() {
    const auto data = Make<ConfirmationPopupData>();
    data->m_confirmButtonLabel = LocalisationKeys::BUTTON_BUY;
    data->m_carImagePath = "Auric_Solidus_Panel";
    return data;
}

// Shows the other layout: a portrait and a close button, with no car path given.
Value QuestionWithCharacter() {
    const auto data = Make<ConfirmationPopupData>(LocalisationKeys::GO_TO_UPGRADES_TITLE,
                                                  LocalisationKeys::GO_TO_UPGRADES_MESSAGE);
    data->m_confirmButtonLabel = LocalisationKeys::BUTTON_UPGRADE;
    data->m_characterImagePath = "Fixer_01_Panel";
    data->m_showCloseButton = true;
    return data;
}

const ScreenSample kCarSample({.name = PopupNames::ConfirmationPopup, .data = QuestionWithCar});
const ScreenSample kCharacterSample({.name = PopupNames::ConfirmationPopup,
                                     .variant = "character",
                                     .data = QuestionWithCharacter});

}  // namespace

}  // namespace torvex::game
