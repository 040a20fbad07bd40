// The backend has newer data than this game: they are loaded next.
#pragma once

#include "engine/uikit/screens/popup_base.h"

namespace torvex::game {

struct DataUpdateRequiredPopupData : VantorPopupData {
    REGISTERED(DataUpdateRequiredPopupData)
public:
    DataUpdateRequiredPopupData() = default;
    // Passes None for both texts, so the caller gives only what is to happen on confirming.
    explicit DataUpdateRequiredPopupData(std::function<void()> confirmCallback)
        : VantorPopupData(LocalisationKeys::None, LocalisationKeys::None),
          m_confirmCallback(std::move(confirmCallback)) {}

    // May be empty. It runs at most once for each data, before the base's Confirm.
    std::function<void()> m_confirmCallback;
};

class DataUpdateRequiredPopup : public VantorPopupBase<DataUpdateRequiredPopupData> {
    REGISTERED(DataUpdateRequiredPopup)
public:
    using Data = DataUpdateRequiredPopupData;
    void Confirm(const Ref<Node>& source) override;
};

}  // namespace torvex::game
