// The device's notifications. One is shown when it is due, also while the window is hidden, but not after the game
// has ended.
#pragma once

#include "core/date.h"
#include "core/signal.h"
#include "platform/service.h"

namespace torvex::game {

struct DeviceNotification {
    std::string title, text;
    DateTime fireTime;                 // in UTC
    std::string smallIcon, largeIcon;  // names of icons; may be empty
    std::string intentData;            // the sender's own
};

class NotificationCenter : public VantorSingleton<NotificationCenter> {
    REGISTERED(NotificationCenter)
public:
    NESTED_ENUM(Status, int32_t, Unknown, Scheduled, Delivered)
    NESTED_ENUM(Permission, int32_t, NotRequested, Pending, Allowed, Denied, DeniedForGood, Blocked)

    struct Channel {
        std::string id, name, description;
        int32_t importance = 3;
    };
    void RegisterChannel(Channel channel) { m_channels[channel.id] = std::move(channel); }

    // Gives an id that no notification had before, in this run or an earlier one. Nothing is posted on a channel that
    // doesn't exist, but the id is taken all the same.
    int32_t Post(const DeviceNotification& notification, const std::string& channelId);
    void PostAs(int32_t id, const DeviceNotification& notification, const std::string& channelId);

    void Cancel(int32_t id) { m_notifications.erase(id); }
    void CancelAll() { m_notifications.clear(); }
    void CancelAllWith(Status status);
    Status StatusOf(int32_t id) const;
    const DeviceNotification* Find(int32_t id) const;  // none once it was cancelled
    size_t Count() const { return m_notifications.size(); }

    static Permission RequestPermission() { return permission; }  // a desktop doesn't ask
    static inline Permission permission = Permission::Allowed;
    static inline bool areEnabled = true;  // in the device's settings

    Signal<const DeviceNotification&> Received;  // it is due while the game runs

    void OnUpdate() override;

private:
    static constexpr const char* kLastIdKey = "NotificationCenter.LastId";
    struct Entry {
        DeviceNotification notification;
        bool isDelivered = false;
    };

    std::map<std::string, Channel> m_channels;
    std::map<int32_t, Entry> m_notifications;
    int32_t m_lastId = 0;
};

}  // namespace torvex::game
