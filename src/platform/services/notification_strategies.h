// What stands behind VantorNotifications: the device's notifications, or a log for runs that a developer starts.
#pragma once

#include "platform/device/notification_center.h"
#include "platform/services/notifications.h"

namespace torvex::game {

// Sets one common face for posting, listing and removing notifications, with one class behind it
// for the device and one that only logs. VantorNotifications owns a single strategy, calls Init on
// it, hands it the push handler and then forwards its own methods to it. Notifications are
// addressed by name. The device class keeps the ids that belong to the names, the notification
// centre and the numbers of its listeners, and gives the listeners back when it is destroyed. The
// logging class keeps no such state.
class INotificationsStrategy {
public:
    using ExtraData = VantorNotifications::ExtraData;
    // VantorNotifications deletes the strategy through a pointer to this base. Without the virtual
    // destructor, the device class would not get to unsubscribe its listeners.
    virtual ~INotificationsStrategy() = default;

    // Comes before the other calls. The push handler is handed over only after this returns, so an
    // implementation can't count on having it here.
    virtual void Init() = 0;
    // Ends by telling whether notifications may be posted.
    virtual Routine RequestAuthorization(std::function<void(bool isAllowed)> completion) = 0;
    // After a request for permission, the facade comes here only once the player has agreed and
    // the dependency check has called back.
    virtual void InitializeFirebase() = 0;
    virtual std::map<std::string, int32_t> ReturnAndroidNotificationList() = 0;
    // Has a body, unlike its neighbours, because neither class below overrides it. Nullopt says
    // that there is no such list on this device, which differs from a list that is empty.
    virtual std::optional<std::map<std::string, std::string>> ReturnIosNotificationList() {
        return std::nullopt;
    }
    virtual void CreateChannel(const std::string& channelName, const std::string& description,
                               int32_t importance, const std::string& customID) = 0;
    // The definition carries its delay in whole seconds, which TriggerTime() turns into a
    // Duration; the overload below is given the Duration itself. A class that overrides only one
    // of the two hides the other from calls through its own type.
    virtual void AddLocalNotification(const VantorNotifications::VantorDefinition& definition) = 0;
    virtual void AddLocalNotification(const std::string& notificationName, const std::string& title,
                                      const std::string& body, Duration timeSpan,
                                      const std::string& androidChannelId, const ExtraData& extraData,
                                      int32_t badgeNumber) = 0;
    virtual void RemoveLocalDeliveredNotification(const std::string& notificationName) = 0;
    virtual void RemoveLocalScheduledNotification(const std::string& notificationName) = 0;
    virtual void RemoveAllLocalDeliveredNotifications() = 0;
    virtual void RemoveAllLocalScheduledNotifications() = 0;
    virtual void RemoveAllLocalNotifications() = 0;
    virtual void SetPushNotificationHandler(const Ref<PushNotificationHandler>& handler) = 0;
    virtual bool ReturnDeviceNotificationSettings() = 0;
};

// Keeps the id of every name in the preferences, so that a name replaces its notification also after a restart.
class AndroidNotificationStrategy : public INotificationsStrategy {
public:
    static constexpr const char *m_sAndroidNumLiveNotifsKey = "NumLiveNotifications",
                                *m_androidNotificationNameBaseKey = "LiveNotificationName",
                                *m_androidLiveNotifIDBaseKey = "LiveNotificationID";

    // Also runs for an object whose Init was never called, so unsubscribing has to work when
    // nothing was subscribed and the three listener numbers are still 0.
    ~AndroidNotificationStrategy() override { UnsubscribeFromListeners(); }

    void Init() override;
    Routine RequestAuthorization(std::function<void(bool isAllowed)> completion) override;
    void InitializeFirebase() override;
    std::map<std::string, int32_t> ReturnAndroidNotificationList() override;
    void CreateChannel(const std::string& channelName, const std::string& description, int32_t importance,
                       const std::string& customID) override;
    void AddLocalNotification(const VantorNotifications::VantorDefinition& definition) override;
    void AddLocalNotification(const std::string& notificationName, const std::string& title,
                              const std::string& body, Duration timeSpan, const std::string& androidChannelId,
                              const ExtraData& extraData, int32_t badgeNumber) override;
    void RemoveLocalDeliveredNotification(const std::string& notificationName) override;
    void RemoveLocalScheduledNotification(const std::string& notificationName) override;
    void RemoveAllLocalDeliveredNotifications() override;
    void RemoveAllLocalScheduledNotifications() override;
    void RemoveAllLocalNotifications() override;
    void SetPushNotificationHandler(const Ref<PushNotificationHandler>& handler) override;
    bool ReturnDeviceNotificationSettings() override;

    // "smallIcon=small_icon,largeIcon=large_icon"; nothing is escaped.
    static std::string DictToString(const ExtraData& data);
    // None when a piece has no "=" or a key comes twice. What follows a second "=" is dropped.
    static std::optional<ExtraData> StringToDict(const std::string& text);

private:
    // There is room for one number per listener. Subscribing again without unsubscribing first
    // would lose the earlier numbers, and with them the means to end those subscriptions.
    void SubscribeToListeners();
    void UnsubscribeFromListeners();
    void GetNotificationsFromSave();
    // Being static, it can't reach m_notifications or the push handler. What it needs must come
    // with the received notification or from static state such as
    // VantorNotifications::NotificationReceived.
    static void ProcessReceivedNotifications(const DeviceNotification& received);

    // Holds one id per name. Once an id is overwritten here, the map can no longer lead from the
    // name to the earlier notification.
    std::map<std::string, int32_t> m_notifications;  // ids by name
    Ref<PushNotificationHandler> m_pushNotificationHandler;
    Ref<NotificationCenter> m_center;
    uint64_t m_received = 0, m_token = 0, m_message = 0;  // listeners; 0 for none
};

// Only writes to the log. Permission is given at once.
class EditorNotificationStrategy : public INotificationsStrategy {
public:
    // The reference is good only while the strategy lives, so copy the token to keep it. The
    // method isn't part of the interface and needs a pointer to this class.
    const std::string& PushNotificationToken() const { return m_pushNotificationToken; }

    void Init() override;
    Routine RequestAuthorization(std::function<void(bool isAllowed)> completion) override;
    void InitializeFirebase() override {}
    std::map<std::string, int32_t> ReturnAndroidNotificationList() override;
    void CreateChannel(const std::string& channelName, const std::string& description, int32_t importance,
                       const std::string& customID) override;
    void AddLocalNotification(const VantorNotifications::VantorDefinition& definition) override;
    void AddLocalNotification(const std::string& notificationName, const std::string& title,
                              const std::string& body, Duration timeSpan, const std::string& androidChannelId,
                              const ExtraData& extraData, int32_t badgeNumber) override;
    void RemoveLocalDeliveredNotification(const std::string& notificationName) override;
    void RemoveLocalScheduledNotification(const std::string& notificationName) override;
    void RemoveAllLocalDeliveredNotifications() override;
    void RemoveAllLocalScheduledNotifications() override;
    void RemoveAllLocalNotifications() override;
    // Keeps no reference to the handler. The component stays on the facade's node all the same.
    void SetPushNotificationHandler(const Ref<PushNotificationHandler>&) override {}
    bool ReturnDeviceNotificationSettings() override;

private:
    std::string m_pushNotificationToken;
};

}  // namespace torvex::game
