/*
 * Puts one facade over the strategies for the device and the editor, and passes push tokens and
 * messages on to listeners. Initialize picks the strategy; the other calls use it without testing
 * the pointer, so Initialize has to come first. A request for permission leads to a dependency
 * check and then to Firebase, each step started from the callback of the one before. Push data
 * flows the other way: a setter of the handler stores the value, raises its signal and then logs.
 */
#include "platform/services/notifications.h"

#include "platform/analytics/services.h"
#include "platform/device/vantor_core.h"
#include "platform/services/notification_strategies.h"

namespace torvex::game {

DESCRIBE(PushNotificationHandler, Component) {}
DESCRIBE(VantorNotifications, Component) {}

// The static is made at the first call and lives as long as the process, so repeated registrations
// report the same token, while a new run draws another.
void PushMessaging::RegisterToken() {
    static const std::string kToken = Guid::Random().ToString();
    TokenReceived("this device", kToken);
}

// The field is set before the signal goes out, so a listener that reads the handler instead of its
// argument already finds the new token. The log tells of the update but leaves out the token.
void PushNotificationHandler::SetIosDeviceToken(const std::string& token) {
    m_iosDeviceToken = token;
    OnIOSDeviceTokenReceived(token);
    VantorCore::Log("VantorNotifications:: the device token was updated.");
}
// The new token isn't compared with the old one, so listeners must expect to hear the same token
// more than once.
void PushNotificationHandler::SetFcmPushNotificationToken(const std::string& token) {
    m_fcmPushNotificationToken = token;
    OnFCMPushTokenReceived(token);
    VantorCore::Log("VantorNotifications:: the push token was updated.");
}
// Only the latest message is kept. A listener that needs each of them has to take it from the
// signal, as the next one overwrites the field.
void PushNotificationHandler::SetFcmPushNotificationMessage(const PushMessage& message) {
    m_fcmPushNotificationMessage = message;
    OnFCMPushNotificationReceived(message);
    VantorCore::Log("VantorNotifications:: FCM Remote Message Received.");
}

// Both are defaulted here because the unique_ptr needs the whole INotificationsStrategy to delete
// it, and the header only declares that class.
VantorNotifications::VantorNotifications() = default;
VantorNotifications::~VantorNotifications() = default;

// A second call would destroy the present strategy, along with what it holds in memory, and start
// with a new one.
void VantorNotifications::Initialize() {
    if (VantorCore::IsDeviceEditor())
        m_notificationStrategy = std::make_unique<EditorNotificationStrategy>();
    else
        m_notificationStrategy = std::make_unique<AndroidNotificationStrategy>();
    m_notificationStrategy->Init();
    m_notificationStrategy->SetPushNotificationHandler(GetNode()->Add<PushNotificationHandler>());
}

void VantorNotifications::RequestAuthorization() {
    // The answer may come much later, so the callbacks hold a Ref to this component, and the
    // innermost one tests it before use.
    Start(m_notificationStrategy->RequestAuthorization([service = Ref(this)](bool isAllowed) {
        // A refusal ends the chain: neither the dependency check nor Firebase is started from
        // here.
        if (!isAllowed)
            return VantorCore::Log(
                "VantorNotifications::Request Authorization. Authorization not given - "
                "Local and Remote Notifications wont work");
        VantorCore::Log("VantorNotifications::Request Authorization. Local and Push Tokens will be enabled");
        FirebaseCheckAndFixDependencies::StartDependencyCheck([service](bool) {
            if (service) service->InitializeFirebase();
        });
    }));
}

void VantorNotifications::InitializeFirebase() { m_notificationStrategy->InitializeFirebase(); }

bool VantorNotifications::IsDeviceNotificationsEnabled() const {
    return m_notificationStrategy->ReturnDeviceNotificationSettings();
}

void VantorNotifications::CreateChannel(const std::string& channelName, const std::string& description,
                                        Priority importance, const std::string& channelID) {
    // The strategy gets the bare number of the enum, so High arrives as 4 and Default as 3.
    // Renumbering Priority would change what is passed for every channel.
    m_notificationStrategy->CreateChannel(channelName, description, static_cast<int32_t>(importance),
                                          channelID);
}
void VantorNotifications::AddLocalNotification(const VantorDefinition& definition) {
    m_notificationStrategy->AddLocalNotification(definition);
}
void VantorNotifications::AddLocalNotification(const std::string& notificationName, const std::string& title,
                                               const std::string& body, Duration timeSpan,
                                               const std::string& androidChannelId,
                                               const ExtraData& extraData, int32_t badgeNumber) {
    m_notificationStrategy->AddLocalNotification(notificationName, title, body, timeSpan, androidChannelId,
                                                 extraData, badgeNumber);
}
void VantorNotifications::AddLocalNotification(const std::string& notificationName, const std::string& title,
                                               const std::string& body, int64_t fireIn,
                                               const std::string& androidChannelId,
                                               const ExtraData& extraData, int32_t badgeNumber) {
    // Seconds become ticks, so 60 turns into 60 * kTicksPerSecond. The explicit Duration also
    // selects the other overload; passing fireIn itself would call this method again without end.
    AddLocalNotification(notificationName, title, body, Duration(fireIn * Duration::kTicksPerSecond),
                         androidChannelId, extraData, badgeNumber);
}

void VantorNotifications::RemoveLocalDeliveredNotification(const std::string& notificationName) {
    m_notificationStrategy->RemoveLocalDeliveredNotification(notificationName);
}
void VantorNotifications::RemoveLocalScheduledNotification(const std::string& notificationName) {
    m_notificationStrategy->RemoveLocalScheduledNotification(notificationName);
}
void VantorNotifications::RemoveAllLocalDeliveredNotifications() {
    m_notificationStrategy->RemoveAllLocalDeliveredNotifications();
}
void VantorNotifications::RemoveAllLocalScheduledNotifications() {
    m_notificationStrategy->RemoveAllLocalScheduledNotifications();
}
void VantorNotifications::RemoveAllLocalNotifications() {
    m_notificationStrategy->RemoveAllLocalNotifications();
}

// Turns the ids of the Android list into decimal text, so an id of 17 becomes "17". The result is
// a fresh copy, and changing it doesn't touch the strategy. The iOS list has its own getter.
std::map<std::string, std::string> VantorNotifications::GetNotifications() const {
    std::map<std::string, std::string> notifications;
    for (const auto& [name, id] : GetAndroidNotifications()) notifications[name] = std::to_string(id);
    return notifications;
}
std::map<std::string, int32_t> VantorNotifications::GetAndroidNotifications() const {
    return m_notificationStrategy->ReturnAndroidNotificationList();
}
std::optional<std::map<std::string, std::string>> VantorNotifications::GetIosNotifications() const {
    return m_notificationStrategy->ReturnIosNotificationList();
}

}  // namespace torvex::game
