#include "ui/upgrade/purchases.h"

#include "engine/uikit/screens/navigation.h"
#include "game/base/game.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/shortfall_data.h"

namespace torvex::game {

bool HasEnoughOrOfferMore(Currency::Type currency, int32_t price) {
    const int32_t missing = price - Game::UserProfileManager()->Balance(currency);
    if (missing <= 0) return true;
    const auto shortfall = Make<MiniShopPopupData>();
    shortfall->m_currency = NameOf(currency);
    shortfall->m_missingAmount = missing;
    Navigation::OpenPopup(PopupNames::MiniShopPopup, shortfall);
    return false;
}

}  // namespace torvex::game
