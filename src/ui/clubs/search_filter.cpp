/*
 * Lets the player set minimum values for the club search. The popup edits a filter through two
 * number fields, whose callbacks write each accepted value into it. Apply sends the filter out as
 * an event and reset sends an event without one; both then close the popup.
 */
#include "ui/clubs/search_filter.h"

#include <charconv>

#include "ui/kit/screen_sample.h"

namespace torvex::game {

DESCRIBE(ClubSearchFilterData, Record) {}
DESCRIBE(ClubSearchFilterPopupData, VantorPopupData) {}
DESCRIBE(ClubSearchFilterElement, Component) {
    FIELDS(m_valueInputField);
    OPERATIONS(OnInputFieldChanged);
}
DESCRIBE(ClubSearchFilterPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_clubPointsFilter, m_clubTrophyFilter);
    OPERATIONS(OnResetClicked, OnApplyClicked);
}

void ClubSearchFilterElement::Show(int32_t value, std::function<void(int32_t)> onChanged) {
    m_intCallback = std::move(onChanged);
    m_valueInputField->SetText(std::to_string(value));
}

// An empty field counts as 0. Otherwise the whole text has to be a number that fits: "12" is
// passed on, while "12a" or an overflowing number leaves the last value in place.
void ClubSearchFilterElement::OnInputFieldChanged(const std::string& text) {
    int32_t value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    const bool isNumber = result.ec == std::errc() && result.ptr == text.data() + text.size();
    if (m_intCallback && (text.empty() || isNumber)) m_intCallback(value);
}

void ClubSearchFilterPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;  // it isn't being opened
    BlurredPopupBase::RefreshContent(payload);
    // Works on a copy, so closing the popup without applying leaves the current filter as it was.
    m_filterData =
        m_popupData && m_popupData->CurrentFilter ? m_popupData->CurrentFilter.Clone() : Make<ClubSearchFilterData>();
    m_clubPointsFilter->Show(m_filterData->MinClubPoints,
                             [this](int32_t value) { m_filterData->MinClubPoints = value; });
    m_clubTrophyFilter->Show(m_filterData->MinTrophyAvg,
                             [this](int32_t value) { m_filterData->MinTrophyAvg = value; });
}

void ClubSearchFilterPopup::OnResetClicked() {
    EventRouter::Route(GameUIEventCode::ClubSearchFilterReset);
    Close();
}

void ClubSearchFilterPopup::OnApplyClicked() {
    EventRouter::Route(GameUIEventCode::ClubSearchFilterApplied, m_filterData);
    Close();
}

namespace {

const ScreenSample kFilter({.name = PopupNames::ClubSearchFilterPopup,
                            .data = [] { return Make<ClubSearchFilterPopupData>(); }});

}  // namespace

}  // namespace torvex::game
