/*
 * Describes the offer and fusion popups' data, both based on VantorPopupData.
 */
#include "game/popups/hub_popup_data.h"

namespace torvex::game {

DESCRIBE(OfferPopupData, VantorPopupData) {}
DESCRIBE(FusionCompletePopupData, VantorPopupData) {}

}  // namespace torvex::game
