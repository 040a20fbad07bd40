#include "game/popups/shortfall_data.h"

namespace torvex::game {

DESCRIBE(OutOfFuelPopupData, VantorPopupData) {}
DESCRIBE(LiveEventPurchaseTicketsPopupData, VantorPopupData) {}
DESCRIBE(MiniShopPopupData, VantorPopupData) {}

void MiniShopPopupData::Show(Currency::Type currency, int32_t missingAmount) {
    const auto data = Make<MiniShopPopupData>();
    data->m_currency = NameOf(currency);
    data->m_missingAmount = missingAmount;
    Navigation::OpenPopup(PopupNames::MiniShopPopup, data);
}

}  // namespace torvex::game
