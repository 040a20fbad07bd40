/*
 * Shows a picture on a blurred popup and, once dismissed, closes, tells the opener and passes a
 * yes on to the rating request.
 */
#include "ui/dialogs/rate_the_app_popup.h"

#include "game/main/rate_the_app.h"
#include "ui/kit/elements.h"

namespace torvex::game {

DESCRIBE(RateTheAppPopupData, VantorPopupData) {}
DESCRIBE(RateTheAppPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_fixerImage, m_fixerImageName);
    OPERATIONS(OnRateTheAppPopupDismissed);
}

void RateTheAppPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    if (m_fixerImage) m_fixerImage->Show(m_fixerImageName);
}

void RateTheAppPopup::OnRateTheAppPopupDismissed(bool rateTheApp) {
    // Taken out before Close, so that the callback outlives the popup's data and can't run twice.
    const Shared<Data> data = std::exchange(m_popupData, nullptr);
    Close();
    if (data && data->m_closeCallback) data->m_closeCallback();
    if (rateTheApp) RateTheApp::DoAskForAppRating();
}

}  // namespace torvex::game
