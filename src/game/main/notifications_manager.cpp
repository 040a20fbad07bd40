#include "game/main/notifications_manager.h"

#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/notifications.h"

namespace torvex::game {

bool NotificationsManager::AllPlayerPrefsCategoriesSetUp() {
    return std::ranges::all_of(kCategoryKeys, [](const char* key) { return VantorPlayerPrefs::HasKey(key); });
}

void NotificationsManager::SetCategoriesPlayerPrefs(bool isEnabled) {
    for (const char* key : kCategoryKeys) VantorPlayerPrefs::SetInt(key, isEnabled ? 1 : 0);
}

void NotificationsManager::RequestNotificationsAuthorization() {
    VantorNotifications::AuthorizationRequested();
}

}  // namespace torvex::game
