// Which local notifications the player wants. Each preference is 1 or 0, and absent until he has chosen.
#pragma once

#include <array>

namespace torvex::game {

class NotificationsManager {
public:
    static constexpr const char* kLocalNotificationsEnabledKey = "LocalNotificationsEnabled";
    static constexpr std::array kCategoryKeys{
        "LocalCarNotificationsEnabled",       "LocalEventNotificationsEnabled",
        "LocalFuelNotificationsEnabled",      "LocalOfferNotificationsEnabled",
        "LocalRaceNotificationsEnabled",      "LocalClubNotificationsEnabled",
        "LocalTorvexPassNotificationsEnabled"};

    static bool AllPlayerPrefsCategoriesSetUp();
    static void SetCategoriesPlayerPrefs(bool isEnabled);
    static void RequestNotificationsAuthorization();
};

}  // namespace torvex::game
