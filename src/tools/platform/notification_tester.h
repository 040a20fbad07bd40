// The notification screen: schedules and removes local notifications, and lists those that the device knows.
#pragma once

#include "engine/uikit/control.h"
#include "engine/uikit/input_field.h"
#include "platform/device/notification_center.h"

namespace torvex::game {

class NotificationTestManager : public Component {
    REGISTERED(NotificationTestManager)
public:
    enum class Removal : int32_t { Scheduled, Delivered, AllScheduled, AllDelivered, All };

    void OnCreate() override;
    void CreateDefaultNotification();
    void CreateCustomNotification();
    void EnableCustomButton();  // once name, title and description are filled
    void RemoveNotifications(int32_t removal);

private:
    void OnReceived(const DeviceNotification& /*due*/) { UpdateNotificationList(); }
    void UpdateNotificationList();

    std::string scrollviewTextbox = "TesterLine";
    Ref<Node> notificationListContent;
    Ref<InputField> notificationNameInput, notificationTitleInput, notificationDescriptionInput,
        notificationChannelInput, removeScheduledNotificationInput, removeDeliveredNotificationInput;
    Ref<Button> customNotificationButton;
};

}  // namespace torvex::game
