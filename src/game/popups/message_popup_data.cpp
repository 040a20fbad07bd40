/*
 * Describes MessagePopupData with VantorPopupData as its base, listing no fields.
 */
#include "game/popups/message_popup_data.h"

namespace torvex::game {

DESCRIBE(MessagePopupData, VantorPopupData) {}

}  // namespace torvex::game
