// Picks one of many values on a wheel. A SpinnerButton opens it.
#pragma once

#include "engine/uikit/lists/spinner_scroll_rect.h"

namespace torvex::game {

class SpinnerPopup : public VantorPopupBase<SpinnerPopupData> {
    REGISTERED(SpinnerPopup)
public:
    void RefreshContent(const Value& payload) override;
    void SetValue();  // accepts the value in the band

private:
    Ref<SpinnerDropdownScrollRect> m_scrollRect;
};

}  // namespace torvex::game
