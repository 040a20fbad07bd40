// Messages that a server pushes to the device. No such server exists for this machine: it gets a token all the same, but
// only tests and developers send messages.
#pragma once

#include "core/signal.h"
#include "platform/service.h"

namespace torvex::game {

struct PushMessage {
    std::string from;
    std::map<std::string, std::string> data;
};

struct PushMessaging {
    static inline Signal<const std::string& /*sender*/, const std::string& /*token*/> TokenReceived;
    static inline Signal<const std::string& /*sender*/, const PushMessage&> MessageReceived;
    // Gives the device its token for this run, under which a server would reach it.
    static void RegisterToken();
};

// Passes on what was pushed, and keeps the latest.
class PushNotificationHandler : public Component {
    REGISTERED(PushNotificationHandler)
public:
    Signal<const std::string&> OnIOSDeviceTokenReceived, OnFCMPushTokenReceived;
    Signal<const PushMessage&> OnFCMPushNotificationReceived;

    const std::string& IosDeviceToken() const { return m_iosDeviceToken; }
    const std::string& FcmPushNotificationToken() const { return m_fcmPushNotificationToken; }
    const PushMessage& FcmPushNotificationMessage() const { return m_fcmPushNotificationMessage; }
    void SetIosDeviceToken(const std::string& token);
    void SetFcmPushNotificationToken(const std::string& token);
    void SetFcmPushNotificationMessage(const PushMessage& message);

private:
    std::string m_iosDeviceToken, m_fcmPushNotificationToken;
    PushMessage m_fcmPushNotificationMessage;
};

}  // namespace torvex::game
