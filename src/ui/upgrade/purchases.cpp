/*
 * Compares the player's balance with a price and offers the difference for sale when it falls
 * short.
 */
#include "ui/upgrade/purchases.h"

#include "game/base/game.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/shortfall_data.h"

namespace torvex::game {

bool HasEnoughOrOfferMore(Currency::Type currency, int32_t price) {
    // A price of 50 with 30 in hand leaves 20 to offer; an exact balance is enough.
    const int32_t missing = price - Game::UserProfileManager()->Balance(currency);
    if (missing <= 0) return true;
    MiniShopPopupData::Show(currency, missing);
    return false;
}

}  // namespace torvex::game
