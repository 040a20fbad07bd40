/*
 * Drives local notifications by hand and shows the result as a list of text lines. Buttons
 * schedule a fixed or a typed notification or remove some, and each of these operations ends in
 * UpdateNotificationList, which rebuilds the whole list from the services instead of patching it.
 * An incoming notification triggers the same rebuild through OnReceived. No copy of the list is
 * kept here, so the services stay the one source of what is shown.
 */
#include "tools/platform/notification_tester.h"

#include "engine/uikit/label.h"
#include "platform/device/vantor_core.h"
#include "platform/services/notifications.h"

namespace torvex::game {

DESCRIBE(NotificationTestManager, Component) {
    FIELDS(scrollviewTextbox, notificationListContent, notificationNameInput, notificationTitleInput,
           notificationDescriptionInput, notificationChannelInput);
    FIELDS(removeScheduledNotificationInput, removeDeliveredNotificationInput, customNotificationButton);
    OPERATIONS(CreateDefaultNotification, CreateCustomNotification, EnableCustomButton, RemoveNotifications);
}

// Create comes first because UpdateNotificationList reaches the service through Get.
// notificationListContent must already be set at this point, since the first rebuild uses it
// without a check.
void NotificationTestManager::OnCreate() {
    const Ref<VantorNotifications> notifications = VantorNotifications::Create();
    notifications->Initialize();
    notifications->RequestAuthorization();
    NotificationCenter::Get()->Received.Add(this, &NotificationTestManager::OnReceived);
    UpdateNotificationList();
}

void NotificationTestManager::UpdateNotificationList() {
    for (const Ref<Node>& line : notificationListContent->Children()) Destroy(line);
    // Names and ids come from the notification service, while the status is asked of the device's
    // center by id. A line therefore shows the status at the time of the rebuild and stays as it
    // is until the next one.
    for (const auto& [name, id] : VantorNotifications::Get()->GetAndroidNotifications()) {
        const std::string status(NameOf(NotificationCenter::Get()->StatusOf(id)));
        SetText(Instantiate(scrollviewTextbox, notificationListContent)->FindInChildren<Label>(),
                Format("Notification Name: <color=orange>{0}</color> - Notification Status: "
                       "<color=orange>{1}</color> - NotificationID: <color=orange>{2}</color>",
                       name, status, id));
    }
}

void NotificationTestManager::CreateDefaultNotification() {
    VantorNotifications::VantorDefinition definition;
    definition.m_notificationName = definition.m_title = "Default Notification";
    definition.m_body = "This is a Default Notification";
    definition.m_fireSecondsFromNow = 5;
    definition.m_parameters = {{"key1", "value1"}, {"key2", "value2"}};
    VantorNotifications::Get()->AddLocalNotification(definition);
    VantorCore::Log("Creating a Default Notification");
    UpdateNotificationList();
}

void NotificationTestManager::CreateCustomNotification() {
    VantorNotifications::Get()->AddLocalNotification(
        notificationNameInput->GetText(), notificationTitleInput->GetText(),
        notificationDescriptionInput->GetText(), int64_t{5}, notificationChannelInput->GetText(), {}, 1);
    UpdateNotificationList();
}

// Missing name, title or description turns the button off. With these three and a channel it goes
// on. With the three but no channel neither happens, so a button that was on stays on and one that
// was off stays off.
void NotificationTestManager::EnableCustomButton() {
    const bool isFilled = !notificationNameInput->GetText().empty() &&
                          !notificationTitleInput->GetText().empty() &&
                          !notificationDescriptionInput->GetText().empty();
    // Without a channel it stays as it was.
    if (!isFilled || !notificationChannelInput->GetText().empty())
        customNotificationButton->SetInteractable(isFilled);
}

// The number is the position in Removal, 0 for Scheduled up to 4 for All, so reordering that enum
// changes what a caller's number does. A number outside it matches no case and just rebuilds the
// list.
void NotificationTestManager::RemoveNotifications(int32_t removal) {
    const Ref<VantorNotifications> notifications = VantorNotifications::Get();
    switch (static_cast<Removal>(removal)) {
        case Removal::Scheduled:
            notifications->RemoveLocalScheduledNotification(removeScheduledNotificationInput->GetText());
            break;
        case Removal::Delivered:
            notifications->RemoveLocalDeliveredNotification(removeDeliveredNotificationInput->GetText());
            break;
        case Removal::AllScheduled: notifications->RemoveAllLocalScheduledNotifications(); break;
        case Removal::AllDelivered: notifications->RemoveAllLocalDeliveredNotifications(); break;
        case Removal::All: notifications->RemoveAllLocalNotifications(); break;
    }
    UpdateNotificationList();
}

}  // namespace torvex::game
