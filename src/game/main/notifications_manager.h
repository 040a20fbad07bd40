// Reminds the player while the game is in the background: the tank is full, a car is ready, an event ends. All
// reminders are worked out when the game goes there, and taken back when it returns.
#pragma once

#include <array>

#include "core/date.h"
#include "engine/uikit/localisation/keys.h"
#include "game/data/enums.h"
#include "platform/service.h"

namespace torvex::game {

class IRaceEventManager;
struct TierEvent;
struct UserTier;

class NotificationsManager : public VantorSingleton<NotificationsManager> {
    REGISTERED(NotificationsManager)
public:
    // What the player wants. Each preference is 1 or 0, and absent until he has chosen.
    static constexpr const char* kLocalNotificationsEnabledKey = "LocalNotificationsEnabled";
    static constexpr const char *kLocalCarNotificationsEnabledKey = "LocalCarNotificationsEnabled",
                                *kLocalEventNotificationsEnabledKey = "LocalEventNotificationsEnabled",
                                *kLocalFuelNotificationsEnabledKey = "LocalFuelNotificationsEnabled",
                                *kLocalOfferNotificationsEnabledKey = "LocalOfferNotificationsEnabled",
                                *kLocalRaceNotificationsEnabledKey = "LocalRaceNotificationsEnabled",
                                *kLocalClubNotificationsEnabledKey = "LocalClubNotificationsEnabled",
                                *kLocalTorvexPassNotificationsEnabledKey =
                                    "LocalTorvexPassNotificationsEnabled";
    static constexpr std::array kCategoryKeys{
        kLocalCarNotificationsEnabledKey,       kLocalEventNotificationsEnabledKey,
        kLocalFuelNotificationsEnabledKey,      kLocalOfferNotificationsEnabledKey,
        kLocalRaceNotificationsEnabledKey,      kLocalClubNotificationsEnabledKey,
        kLocalTorvexPassNotificationsEnabledKey};

    static bool AllPlayerPrefsCategoriesSetUp();
    static void SetCategoriesPlayerPrefs(int32_t value);
    static void RequestNotificationsAuthorization();

    void OnAppPause(bool isPausing) override;
    void OnUpdate() override;
    static void AddLocalNotification(const std::string& notificationName, const std::string& body,
                                     int32_t remaining);  // seconds

    // A reminder that may be told together with others of its kind.
    struct NotificationData {
        std::string Name, Message;
        int32_t Time = 0;  // seconds from now
    };
    // Those that are due within an hour of the first one become one, under its name, when the last one is due.
    void MergeAndScheduleLocalNotifications(std::vector<NotificationData> notifications,
                                            const std::string& mergedText) const;

    void OnDeveloperPage() override;

private:
    void Schedule();
    void ScheduleFuel() const;
    void ScheduleBuyCar() const;
    void ScheduleCarAvailable() const;
    void ScheduleUpgrade() const;
    void ScheduleFusionComplete() const;
    void ScheduleResourceShop() const;
    void ScheduleBoss() const;
    void ScheduleBossLadder() const;
    void ScheduleDailyRace(RaceEventType kind, const std::string& name, LocalisationKeys text) const;
    void ScheduleDailyClassRace() const;
    void ScheduleOffers() const;
    void ScheduleEvents() const;
    void ScheduleClubSeason() const;
    void ScheduleTorvexPass() const;

    // All in seconds.
    int32_t m_upgradeReminderTimeSecs = 3'600;
    int32_t m_buyCarReminderTimeSecs = 7'200;
    int32_t m_bossUndefeatedReminderTimeSecs = 10'800;
    int32_t m_inactivityReminderTimeSecs = 172'800;
    int32_t m_offerExpiredReminderTimeSecs = 14'400;          // before it
    int32_t m_eventRegistrationEndReminderTimeSecs = 86'400;  // before it
    int32_t m_eventEndReminderTimeSecs = 86'400;              // before it
    int32_t m_clubSeasonStartedReminderTimeSecs = 7'200;
    int32_t m_clubSeasonEndingReminderTimeSecs = 86'400;  // before it
    int32_t m_torvexPassStartedReminderTimeSecs = 7'200;
    int32_t m_torvexPassEndingReminderTimeSecs = 259'200;  // before it
    int32_t m_aggregateNotificationsSecs = 3'600;

    bool m_isFocused = true;
    bool m_testPending = false;  // a developer wants one at the next pause
};

}  // namespace torvex::game
