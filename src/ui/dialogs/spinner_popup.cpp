/*
 * Fills a wheel with the payload's values and, when the player accepts, closes and passes the
 * chosen index to the payload's callback.
 */
#include "ui/dialogs/spinner_popup.h"

#include "ui/kit/screen_sample.h"

namespace torvex::game {

DESCRIBE(SpinnerPopup, VantorScreenBase) {
    FIELDS(m_scrollRect);
    OPERATIONS(SetValue);
}

void SpinnerPopup::RefreshContent(const Value& payload) {
    VantorPopupBase::RefreshContent(payload);
    if (m_popupData && m_scrollRect)
        m_scrollRect->Init(m_popupData->DropdownValues, m_popupData->SelectedIndex);
}

void SpinnerPopup::SetValue() {
    // This second owner keeps the data and its callback alive through Close, whatever becomes of
    // m_popupData.
    const Shared<SpinnerPopupData> data = m_popupData;
    Close();
    if (data && data->ValueSetCallback && m_scrollRect) data->ValueSetCallback(m_scrollRect->SelectedIndex());
}

namespace {

Value Years() {
    const Shared<SpinnerPopupData> data = Make<SpinnerPopupData>();
    data->DropdownValues = List<SpinnerItemData>::New();
    for (int year = 1960; year < 2020; ++year)
        data->DropdownValues.Add({std::to_string(year), nullptr, "", Colour::kWhite});
    // The values run from 1960 to 2019, so index 30 starts the wheel at 1990.
    data->SelectedIndex = 30;
    return data;
}

const ScreenSample kSample({.name = PopupNames::SpinnerPopup, .data = Years});

}  // namespace

}  // namespace torvex::game
