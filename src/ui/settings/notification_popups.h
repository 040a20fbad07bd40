// Asking for notifications, and choosing among them.
#pragma once

#include "engine/uikit/control.h"
#include "engine/uikit/screens/blurred_background.h"

namespace torvex::game {

class AllowNotificationsPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(AllowNotificationsPopup)
public:
    void AllowNotifications();  // any other way out stores nothing
};

class NotificationSettingsPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(NotificationSettingsPopup)
public:
    static constexpr float kToggleOffAlpha = 0.5f;  // of a locked switch

    void RefreshContent(const Value& payload) override;
    void OnAppPause(bool isPaused) override;  // the device's setting may have changed meanwhile

    void OnNotificationsToggleChanged(bool isOn);
    void OnCategoryToggleChanged();

private:
    void UpdateToggles();
    void TurnOffNotifications();
    void ShowCategories(bool areUnlocked);

    Ref<Toggle> m_notificationsToggle;
    std::vector<Ref<Toggle>> m_toggles;  // in the order of NotificationsManager::kCategoryKeys
    Ref<Label> m_notificationsMessage;
};

}  // namespace torvex::game
