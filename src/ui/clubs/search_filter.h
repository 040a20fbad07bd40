// What a club must have to be found.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/wrappers.h"

namespace torvex::game {

struct ClubSearchFilterData : Record {
    REGISTERED(ClubSearchFilterData)
public:
    int32_t MinClubPoints = 0;
    int32_t MinTrophyAvg = 0;
};

struct ClubSearchFilterPopupData : VantorPopupData {
    REGISTERED(ClubSearchFilterPopupData)
public:
    explicit ClubSearchFilterPopupData(Shared<ClubSearchFilterData> filter = nullptr)
        : CurrentFilter(std::move(filter)) {}

    Shared<ClubSearchFilterData> CurrentFilter;  // the opener's; edited in place
};

// One number of the filter.
class ClubSearchFilterElement : public Component {
    REGISTERED(ClubSearchFilterElement)
public:
    void Show(int32_t value, std::function<void(int32_t)> onChanged);
    void OnInputFieldChanged(const std::string& text);  // an empty one counts as 0

private:
    Ref<InputField> m_valueInputField;
    std::function<void(int32_t)> m_intCallback;
};

// Routes ClubSearchFilterApplied with the filter, or ClubSearchFilterReset.
class ClubSearchFilterPopup : public BlurredPopupBase<ClubSearchFilterPopupData> {
    REGISTERED(ClubSearchFilterPopup)
public:
    using Data = ClubSearchFilterPopupData;

    void RefreshContent(const Value& payload) override;
    void OnResetClicked();
    void OnApplyClicked();

private:
    Ref<ClubSearchFilterElement> m_clubPointsFilter, m_clubTrophyFilter;
    Shared<ClubSearchFilterData> m_filterData;
};

}  // namespace torvex::game
