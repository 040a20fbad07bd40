/*
 * Gates the rating prompt on a stored count and on the player's road tier, then opens the store
 * page or, without one, a help entry; the yes is saved before anything is shown, so asking the
 * question already uses up a view.
 */
#include "game/main/rate_the_app.h"

#include "engine/resource/string_list_asset.h"
#include "game/base/game.h"
#include "game/player/user_tier_manager.h"
#include "platform/device/vantor_core.h"
#include "platform/services/support.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

bool RateTheApp::ShouldAskForAppRating() {
    constexpr const char* kCountKey = "RateTheAppCount";
    const int count = VantorPlayerPrefs::GetInt(kCountKey, 0);
    if (count >= MaxViews || !Game::UserTierManager()) return false;
    const Shared<UserTier> tier = Game::UserTierManager()->GetUserTier(CarClass::Road, 1);
    // Two boss wins still give no and three give yes. A no leaves the stored count alone, so a
    // later call can still succeed.
    if (!tier || tier->bossRacesWon <= 2) return false;

    VantorPlayerPrefs::SetInt(kCountKey, count + 1);
    return true;
}

void RateTheApp::DoAskForAppRating() {
    const std::string page = AppStoreURL();
    if (!page.empty()) return VantorCore::ShowWebPage(page);
    // A build that no store sells thanks the player all the same.
    if (VantorSupport::Exists()) VantorSupport::Get()->ShowFAQQuestion("rate");
}

std::string RateTheApp::AppStoreURL() {
    const Shared<StringListAsset> pages = Resources::Load<StringListAsset>("AppStore");
    return pages && !pages->Strings.empty() ? pages->Strings[0] : "";
}

}  // namespace torvex::game
