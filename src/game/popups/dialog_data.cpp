/*
 * Describes the question popups' data to the object system, each type with VantorPopupData as its
 * base.
 */
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"

namespace torvex::game {

DESCRIBE(MessagePopupData, VantorPopupData) {}
DESCRIBE(ConfirmationPopupData, VantorPopupData) {}
DESCRIBE(ConfirmCarFusionSkipPopupData, VantorPopupData) {}

}  // namespace torvex::game
