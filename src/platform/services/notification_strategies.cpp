/*
 * Schedules, replaces and cancels local notifications, and connects the game to push messages. The
 * Android strategy works on a NotificationCenter and keeps a map from names to ids, which it
 * mirrors in the preferences so that a later run can still find its notifications. Extra data
 * travels as text inside the notification and is turned back into pairs when one is received. Init
 * must come before the calls that post or cancel, because it creates the centre. The editor
 * strategy offers the same calls but only logs them, and grants authorization at once.
 */
#include "platform/services/notification_strategies.h"

#include "core/debug.h"
#include "core/text.h"
#include "core/time_text.h"
#include "engine/app/clock.h"
#include "platform/device/vantor_core.h"
#include "platform/log/vantor_log.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using Permission = NotificationCenter::Permission;
using Status = NotificationCenter::Status;

// The permission exists since version 13; before that every game may post.
constexpr float kFirstVersionWithPermission = 13;

// Asks for the permission, waits for the player's answer and passes the result to the completion,
// which may be empty.
Routine AwaitPermission(std::function<void(bool)> completion) {
    // Below version 13 the result is true from the start, and no answer can change it, since the
    // switch is skipped. Version 12 thus reports true even after Denied.
    bool hasNotificationPermission = VantorCore::OperatingSystemVersion() < kFirstVersionWithPermission;
    Permission answer = NotificationCenter::RequestPermission();
    // The answer is looked up once a frame, so the game goes on running while the player decides.
    while (answer == Permission::Pending) {
        co_await NextFrame();
        answer = NotificationCenter::permission;
    }

    const std::string section = "VantorNotifications::RequestAuthorization";
    // Only Allowed turns the result to true; the other answers differ just in what they log.
    if (!hasNotificationPermission) switch (answer) {
            case Permission::NotRequested:
                VantorCore::Log(
                    Format("{0}. Notification Permissions were not requested. This may be "
                           "because they were accepted or denied in the past. "
                           "hasNotificationPermission = {1}",
                           section, hasNotificationPermission));
                break;
            case Permission::Allowed:
                VantorLog::Get()->Log(
                    section, " Notifications Permission granted by the user, enabling push token request.");
                hasNotificationPermission = true;
                break;
            case Permission::Denied:
                VantorCore::Log(section +
                                ". Notifications Permissions were Denied. Local and Push "
                                "Notifications will not function");
                break;
            case Permission::DeniedForGood:
                VantorCore::Log(section + ". Notifications Denied with dont ask again enabled");
                break;
            case Permission::Blocked:
                VantorCore::Log(section + ". Notifications have been blocked for the application");
                break;
            default: VantorCore::Log(section + ". Default switch case reached. Somethings gone wrong");
        }
    Debug::Log("{0} Has notifications permissions? {1}", section, hasNotificationPermission);
    // Reached once, after the waiting has ended, so the completion gets a final answer.
    if (completion) completion(hasNotificationPermission);
}

// The co_return makes this a coroutine, so callers get a Routine just as from AwaitPermission.
Routine GrantAtOnce(std::function<void(bool)> completion) {
    VantorCore::Log("Notifications Authorization has been given");
    if (completion) completion(true);
    co_return;
}

}  // namespace

// ---------------------------------------------------------------- the device

void AndroidNotificationStrategy::Init() {
    // The centre comes first, because both the listener and the channel are registered with it.
    m_center = NotificationCenter::Create();
    SubscribeToListeners();
    // Android 8 and later show a notification only if its channel is registered, so the default
    // one is set up before anything is posted.
    CreateChannel(VantorNotifications::k_defaultNotificationChannelName, "Generic Notifications",
                  static_cast<int32_t>(VantorNotifications::Priority::Default),
                  VantorNotifications::k_defaultNotificationChannelId);
    // Loads the names of earlier runs, so that adding one of them again replaces its notification
    // instead of posting a second.
    GetNotificationsFromSave();
}

void AndroidNotificationStrategy::SubscribeToListeners() {
    // The handle is kept because UnsubscribeFromListeners needs it to remove this very listener.
    m_received = m_center->Received.Add(&ProcessReceivedNotifications);
}

void AndroidNotificationStrategy::UnsubscribeFromListeners() {
    // The centre is missing until Init has run, hence the check. The two push signals belong to
    // PushMessaging itself and need none.
    if (m_center) m_center->Received.Remove(m_received);
    PushMessaging::TokenReceived.Remove(m_token);
    PushMessaging::MessageReceived.Remove(m_message);
}

void AndroidNotificationStrategy::CreateChannel(const std::string& channelName,
                                                const std::string& description, int32_t importance,
                                                const std::string& customID) {
    // In the channel's record the id comes first and the visible name second, unlike in the
    // parameters.
    m_center->RegisterChannel({customID, channelName, description, importance});
    Debug::Log("Channel Made: " + channelName);
}

// Rebuilds the map from the save. It holds a count and, for each index below it, a name and an id
// under keys that end in the index: with a count of 2, the indexes 0 and 1 are read.
void AndroidNotificationStrategy::GetNotificationsFromSave() {
    m_notifications.clear();
    const int32_t count = VantorPlayerPrefs::GetInt(m_sAndroidNumLiveNotifsKey);
    for (int32_t i = 0; i < count; ++i) {
        const std::string name =
            VantorPlayerPrefs::GetString(m_androidNotificationNameBaseKey + std::to_string(i));
        // An entry whose id is missing gets -1. One without a name is logged but not taken into
        // the map.
        const int32_t id = VantorPlayerPrefs::GetInt(m_androidLiveNotifIDBaseKey + std::to_string(i), -1);
        VantorCore::Log(
            Format("Notification with Name: {0} and ID of: {1} was found in the save data and "
                   "added to the dictionary",
                   name, id));
        if (!name.empty()) m_notifications.emplace(name, id);  // the first one wins
    }
}

std::map<std::string, int32_t> AndroidNotificationStrategy::ReturnAndroidNotificationList() {
    // The map is read from the save again first, so the result shows what is stored and not just
    // what this run remembers.
    GetNotificationsFromSave();
    return m_notifications;
}

void AndroidNotificationStrategy::AddLocalNotification(
    const VantorNotifications::VantorDefinition& definition) {
    // The parameters are copied one by one so that a repeated key is noticed. Such a key leaves
    // out the whole notification, not just the parameter.
    ExtraData data;
    for (const auto& [key, value] : definition.m_parameters)
        if (!data.Add(key, value))
            return Debug::LogError("Notification {0} has the parameter {1} twice. It is left out.",
                                   definition.m_notificationName, key);
    AddLocalNotification(definition.m_notificationName, definition.m_title, definition.m_body,
                         definition.TriggerTime(), definition.m_androidChannelId, data,
                         definition.m_badgeNumber);
}

// Posts under a name that identifies the notification: a known name replaces its predecessor and
// keeps the id, a new one gets an id from the centre and an entry in the save. Without a name it
// could be neither found nor replaced later, so nothing is posted.
void AndroidNotificationStrategy::AddLocalNotification(const std::string& notificationName,
                                                       const std::string& title, const std::string& body,
                                                       Duration timeSpan, const std::string& androidChannelId,
                                                       const ExtraData& extraData, int32_t /*badgeNumber*/) {
    if (notificationName.empty())
        return VantorCore::Log("Name is empty or null - Notification not scheduled - Exit");

    // The delay becomes a point in time, counted from now in UTC. The extra data goes along as
    // text, which ProcessReceivedNotifications reads back.
    DeviceNotification notification{title, body, Clock::UtcNow() + timeSpan, "", "", DictToString(extraData)};
    // The icons are ordinary entries of the extra data and remain in its text, so the receiver
    // sees them too.
    if (const std::string* icon = extraData.Find("largeIcon")) notification.largeIcon = *icon;
    if (const std::string* icon = extraData.Find("smallIcon")) notification.smallIcon = *icon;

    if (const auto known = m_notifications.find(notificationName); known != m_notifications.end()) {
        VantorCore::Log(
            Format("Notification of name {0} already exists. Cancelling existing notification with ID {1}",
                   notificationName, known->second));
        // The old notification is cancelled before the new one is posted under the same id. As the
        // id stays, the map and the save need no change.
        m_center->Cancel(known->second);
        m_center->PostAs(known->second, notification, androidChannelId);
    } else {
        VantorCore::Log(
            Format("Notification of name {0} does not exist. Adding to Dictionary", notificationName));
        const int32_t id = m_center->Post(notification, androidChannelId);
        m_notifications.emplace(notificationName, id);
        // The new entry goes to the first free index: with a count of 2 it is written under index
        // 2, and the count becomes 3. The count is raised last, so that it doesn't cover an entry
        // that isn't written yet.
        const int32_t count = VantorPlayerPrefs::GetInt(m_sAndroidNumLiveNotifsKey);
        VantorPlayerPrefs::SetInt(m_androidLiveNotifIDBaseKey + std::to_string(count), id);
        VantorPlayerPrefs::SetString(m_androidNotificationNameBaseKey + std::to_string(count),
                                     notificationName);
        VantorPlayerPrefs::SetInt(m_sAndroidNumLiveNotifsKey, count + 1);
    }
    VantorCore::Log(
        Format("VantorNotifications: Scheduled local notification: {0} : {1} in {2} seconds. EXTRADATA: {3}",
               title, body, Format(timeSpan), notification.intentData));
}

// Cancels the notification only if it has been delivered; one that is still scheduled stays. The
// name keeps its place in the map and in the save, so adding it again uses the same id.
void AndroidNotificationStrategy::RemoveLocalDeliveredNotification(const std::string& notificationName) {
    const auto known = m_notifications.find(notificationName);
    if (known == m_notifications.end())
        return Debug::Log("Delivered Notification of this name does not exist");
    if (m_center->StatusOf(known->second) == Status::Delivered) m_center->Cancel(known->second);
    // The status is asked for anew here, so the log shows the state after the cancelling.
    VantorCore::Log(
        Format("Status of removed delivered location is: {0}", m_center->StatusOf(known->second)));
}

// The counterpart for notifications that haven't fired yet: a delivered one stays where it is.
// Here, too, the name and its id remain known.
void AndroidNotificationStrategy::RemoveLocalScheduledNotification(const std::string& notificationName) {
    const auto known = m_notifications.find(notificationName);
    if (known == m_notifications.end())
        return VantorCore::Log(
            "Scheduled Notification of this name does not exist in this sessions dictionary");
    if (m_center->StatusOf(known->second) == Status::Scheduled) m_center->Cancel(known->second);
    VantorCore::Log(
        Format("Status of removed scheduled notification is: {0}", m_center->StatusOf(known->second)));
}

// This and the two methods below act on the centre alone. The map and the save keep their entries,
// so the names still lead to their old ids.
void AndroidNotificationStrategy::RemoveAllLocalDeliveredNotifications() {
    m_center->CancelAllWith(Status::Delivered);
}
void AndroidNotificationStrategy::RemoveAllLocalScheduledNotifications() {
    m_center->CancelAllWith(Status::Scheduled);
}
void AndroidNotificationStrategy::RemoveAllLocalNotifications() { m_center->CancelAll(); }

Routine AndroidNotificationStrategy::RequestAuthorization(std::function<void(bool)> completion) {
    return AwaitPermission(std::move(completion));
}

bool AndroidNotificationStrategy::ReturnDeviceNotificationSettings() {
    // Reads the current state without asking the player for anything.
    return NotificationCenter::areEnabled;
}

void AndroidNotificationStrategy::SetPushNotificationHandler(const Ref<PushNotificationHandler>& handler) {
    // InitializeFirebase copies the handler into its callbacks, so one that is set afterwards
    // takes effect only when that method runs again.
    m_pushNotificationHandler = handler;
}

void AndroidNotificationStrategy::InitializeFirebase() {
    VantorCore::Log("VantorNotifications::Firebase Init called");
    // Every request for permission connects anew; a message must still arrive only once.
    PushMessaging::TokenReceived.Remove(m_token);
    PushMessaging::MessageReceived.Remove(m_message);
    // The callbacks hold this copy and not the strategy, so they don't depend on its members.
    // Without a handler, messages are only logged.
    const Ref<PushNotificationHandler> handler = m_pushNotificationHandler;
    m_token =
        PushMessaging::TokenReceived.Add([handler](const std::string& sender, const std::string& token) {
            // The log names the sender but leaves out the token itself.
            VantorCore::Log("VantorNotifications:: a registration token arrived from " + sender);
            if (handler) handler->SetFcmPushNotificationToken(token);
        });
    m_message =
        PushMessaging::MessageReceived.Add([handler](const std::string& sender, const PushMessage& message) {
            VantorCore::Log(
                Format("VantorNotifications::MessageReceived. Message From {0} received from sender {1}",
                       message.from, sender));
            if (handler) handler->SetFcmPushNotificationMessage(message);
        });
    // Registering comes last, so that a token which arrives at once already finds its listener.
    PushMessaging::RegisterToken();
}

// Passes the extra data of a received notification to the game. A notification without data, or
// with a text that StringToDict refuses, is not passed on, and neither is one that arrives while
// no callback is set.
void AndroidNotificationStrategy::ProcessReceivedNotifications(const DeviceNotification& received) {
    if (received.intentData.empty()) return;
    VantorCore::Log("VantorNotifications: Local notification was received: " + received.intentData);
    const std::optional<ExtraData> data = StringToDict(received.intentData);
    if (data && VantorNotifications::NotificationReceived) VantorNotifications::NotificationReceived(*data);
}

// Joins the pairs with commas, in the order of the data: level 3 and mode hard become
// "level=3,mode=hard". Empty data gives an empty text, which the receiver ignores.
std::string AndroidNotificationStrategy::DictToString(const ExtraData& data) {
    std::string text;
    for (const auto& [key, value] : data) text += (text.empty() ? "" : ",") + key + "=" + value;
    return text;
}

// Reverses DictToString. One bad piece voids the whole text: "level=3,mode" gives nothing, because
// "mode" has no second side, and so does a key that comes twice.
std::optional<INotificationsStrategy::ExtraData> AndroidNotificationStrategy::StringToDict(
    const std::string& text) {
    ExtraData data;
    for (const std::string& piece : Split(text, ',')) {
        const std::vector<std::string> sides = Split(piece, '=');
        if (sides.size() < 2 || !data.Add(sides[0], sides[1])) return std::nullopt;
    }
    return data;
}

// ---------------------------------------------------------------- runs of developers

void EditorNotificationStrategy::Init() {
    VantorCore::Log(
        "Editor Strategy has been initialized. Pretending to call Authorization and setting "
        "Listeners");
    VantorCore::Log("Subscribing to Listeners");
}

Routine EditorNotificationStrategy::RequestAuthorization(std::function<void(bool)> completion) {
    // Set as soon as the method is called, before the returned routine reports the grant, so the
    // completion can already find a token.
    m_pushNotificationToken = "ed1t0r";
    return GrantAtOnce(std::move(completion));
}

// The empty map tells callers that no notification is known, whatever was added before in this
// run.
std::map<std::string, int32_t> EditorNotificationStrategy::ReturnAndroidNotificationList() {
    VantorCore::Log("Pretending to Return Android Notifications");
    return {};
}

void EditorNotificationStrategy::CreateChannel(const std::string&, const std::string&, int32_t,
                                               const std::string&) {
    VantorCore::Log("Pretending to Create an Android Channel");
}

// Logs the seconds as the definition holds them. The parameters are neither shown nor checked for
// repeated keys as on the device.
void EditorNotificationStrategy::AddLocalNotification(
    const VantorNotifications::VantorDefinition& definition) {
    VantorCore::Log(
        Format("Local Notification with extra Data created with the following parameters - "
               "Name: {0} Title: {1} Description: {2} Seconds to Show: {3}",
               definition.m_notificationName, definition.m_title, definition.m_body,
               definition.m_fireSecondsFromNow));
}
// Nothing is posted or remembered, so a repeated name is not replaced but simply logged again.
void EditorNotificationStrategy::AddLocalNotification(const std::string& notificationName,
                                                      const std::string& title, const std::string& body,
                                                      Duration timeSpan, const std::string&, const ExtraData&,
                                                      int32_t) {
    VantorCore::Log(
        Format("Local Notification Scheduled: Name: {0} Title: {1} Description: {2} Seconds to Show: {3}",
               notificationName, title, body, Format(timeSpan)));
}

// The name isn't looked up, so unknown names get the same message as known ones.
void EditorNotificationStrategy::RemoveLocalDeliveredNotification(const std::string& notificationName) {
    VantorCore::Log("Pretending to remove the delivered notification with name: " + notificationName);
}
void EditorNotificationStrategy::RemoveLocalScheduledNotification(const std::string& notificationName) {
    VantorCore::Log("Pretending to remove the scheduled notification with name: " + notificationName);
}
void EditorNotificationStrategy::RemoveAllLocalDeliveredNotifications() {
    VantorCore::Log("Pretending to remove All Delivered Notifications");
}
void EditorNotificationStrategy::RemoveAllLocalScheduledNotifications() {
    VantorCore::Log("Pretending to remove All Scheduled Notifications");
}
void EditorNotificationStrategy::RemoveAllLocalNotifications() {
    VantorCore::Log("Pretending to remove All Notifications");
}

// Answers false even though RequestAuthorization grants everything here, so the two must not be
// taken for the same question.
bool EditorNotificationStrategy::ReturnDeviceNotificationSettings() {
    VantorLog::Get()->Log("System Notifications :: ", "Not Available in Editor, returning false");
    return false;
}

}  // namespace torvex::game
