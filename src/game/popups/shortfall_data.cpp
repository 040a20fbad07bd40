#include "game/popups/shortfall_data.h"

namespace torvex::game {

DESCRIBE(OutOfFuelPopupData, VantorPopupData) {}
DESCRIBE(LiveEventPurchaseTicketsPopupData, VantorPopupData) {}
DESCRIBE(MiniShopPopupData, VantorPopupData) {}

}  // namespace torvex::game
