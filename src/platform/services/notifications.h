// Local notifications by name, and the way to push messages. A name that is added again replaces its notification.
//
//     VantorNotifications::Get()->AddLocalNotification("LN_FuelRefill", "Torvex Racing", text, Duration::FromSeconds(60));
#pragma once

#include "platform/services/push_messaging.h"

namespace torvex::game {

class INotificationsStrategy;

class VantorNotifications : public VantorSingleton<VantorNotifications> {
    REGISTERED(VantorNotifications)
public:
    static constexpr const char *k_defaultNotificationChannelName = "Vantor Notification Channel",
                                *k_defaultNotificationChannelId = "0000";
    enum class Priority : int32_t { None = 0, Low = 2, Default = 3, High = 4 };
    using ExtraData = OrderedMap<std::string, std::string>;

    // A notification described as data.
    struct VantorHashEntryDef {
        std::string Key, Value;
    };
    struct VantorDefinition {
        std::string m_notificationName, m_title, m_body;
        std::string m_androidChannelId = k_defaultNotificationChannelId;
        int32_t m_fireSecondsFromNow = 300;
        int32_t m_badgeNumber = 1;
        std::vector<VantorHashEntryDef> m_parameters;  // no key twice

        Duration TriggerTime() const { return Duration(m_fireSecondsFromNow * Duration::kTicksPerSecond); }
    };

    // Gets the extra data of each notification that becomes due while the game runs.
    static inline std::function<void(const ExtraData&)> NotificationReceived;

    VantorNotifications();
    ~VantorNotifications() override;
    void Initialize();  // before all others

    void RequestAuthorization();  // starts the push messages, too, once the player has agreed
    void InitializeFirebase();
    bool IsDeviceNotificationsEnabled() const;  // in the device's settings

    void CreateChannel(const std::string& channelName, const std::string& description, Priority importance,
                       const std::string& channelID);
    void AddLocalNotification(const VantorDefinition& definition);
    void AddLocalNotification(const std::string& notificationName, const std::string& title,
                              const std::string& body, Duration timeSpan,
                              const std::string& androidChannelId = k_defaultNotificationChannelId,
                              const ExtraData& extraData = {}, int32_t badgeNumber = 0);
    void AddLocalNotification(const std::string& notificationName, const std::string& title,
                              const std::string& body, int64_t fireIn,  // seconds
                              const std::string& androidChannelId = k_defaultNotificationChannelId,
                              const ExtraData& extraData = {}, int32_t badgeNumber = 0);

    void RemoveLocalDeliveredNotification(const std::string& notificationName);
    void RemoveLocalScheduledNotification(const std::string& notificationName);
    void RemoveAllLocalDeliveredNotifications();
    void RemoveAllLocalScheduledNotifications();
    void RemoveAllLocalNotifications();

    // Every name that was ever added, with its id.
    std::map<std::string, std::string> GetNotifications() const;
    std::map<std::string, int32_t> GetAndroidNotifications() const;
    std::optional<std::map<std::string, std::string>> GetIosNotifications() const;  // none on other devices

private:
    std::unique_ptr<INotificationsStrategy> m_notificationStrategy;
};

}  // namespace torvex::game
