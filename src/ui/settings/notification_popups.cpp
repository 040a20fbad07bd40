/*
 * Keeps the notification switches, the stored preferences and the device's own setting in step.
 * One master preference stands above a list of category preferences, and a master key that is
 * missing means that the player hasn't chosen yet. UpdateToggles compares the preferences with the
 * device on each refresh and each return to the app, and may write to them. The toggle handlers go
 * the other way and store what the player picks.
 */
#include "ui/settings/notification_popups.h"

#include "game/main/notifications_manager.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/notifications.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

constexpr const char* kMasterKey = NotificationsManager::kLocalNotificationsEnabledKey;
constexpr auto& kCategoryKeys = NotificationsManager::kCategoryKeys;

// Dims the whole row through the CanvasGroup found from the toggle's parent, to 0.5 when locked.
void Unlock(const Ref<Toggle>& toggle, bool isUnlocked) {
    if (!toggle) return;
    toggle->SetInteractable(isUnlocked);
    if (const Ref<CanvasGroup> row = toggle->GetNode()->Parent()->Find<CanvasGroup>())
        row->SetAlpha(isUnlocked ? 1 : NotificationSettingsPopup::kToggleOffAlpha);
}

}  // namespace

DESCRIBE(AllowNotificationsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage);
    OPERATIONS(AllowNotifications);
}
DESCRIBE(NotificationSettingsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_notificationsToggle, m_toggles, m_notificationsMessage);
    OPERATIONS(OnNotificationsToggleChanged, OnCategoryToggleChanged);
}

void AllowNotificationsPopup::AllowNotifications() {
    // Stores the master key first, so the settings popup no longer treats the choice as open.
    VantorPlayerPrefs::SetInt(kMasterKey, 1);
    NotificationsManager::SetCategoriesPlayerPrefs(true);
    NotificationsManager::RequestNotificationsAuthorization();
    Close();
}

void NotificationSettingsPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    UpdateToggles();
}

void NotificationSettingsPopup::OnAppPause(bool isPaused) {
    if (!isPaused) UpdateToggles();
}

void NotificationSettingsPopup::UpdateToggles() {
    // Nothing is written before the first choice, as a stored 0 would count as one and
    // OnNotificationsToggleChanged would then not ask for authorization.
    if (!VantorPlayerPrefs::HasKey(kMasterKey)) return ShowCategories(false);
    const bool isAllowed = VantorNotifications::Get()->IsDeviceNotificationsEnabled();
    const bool isOn = isAllowed && VantorPlayerPrefs::GetInt(kMasterKey) == 1;
    Debug::Log(!isAllowed ? "Notifications off in device settings"
               : isOn     ? "Notifications on in device settings, and on in player prefs"
                          : "Notifications on in device settings, and off in player prefs");
    if (isAllowed && !NotificationsManager::AllPlayerPrefsCategoriesSetUp())
        NotificationsManager::SetCategoriesPlayerPrefs(true);
    Unlock(m_notificationsToggle, isAllowed);
    if (m_notificationsToggle) m_notificationsToggle->SetOnQuietly(isOn);
    // If the device refuses, the master preference becomes 0 too. Allowing notifications on the
    // device later unlocks the switch but leaves it off until the player turns it on.
    isOn ? ShowCategories(true) : TurnOffNotifications();
    SetActive(m_notificationsMessage, isOn || !isAllowed);
}

void NotificationSettingsPopup::ShowCategories(bool areUnlocked) {
    for (size_t i = 0; i < std::min(m_toggles.size(), kCategoryKeys.size()); ++i) {
        Unlock(m_toggles[i], areUnlocked);
        // Set quietly because OnCategoryToggleChanged stores all the switches at once; called from
        // this loop, it would save the old state of those not reached yet.
        if (m_toggles[i]) m_toggles[i]->SetOnQuietly(VantorPlayerPrefs::GetInt(kCategoryKeys[i]) == 1);
    }
}

void NotificationSettingsPopup::OnNotificationsToggleChanged(bool isOn) {
    SetActive(m_notificationsMessage, isOn);
    if (!isOn) return TurnOffNotifications();
    // Read before the key is written in the next line, after which HasKey would be true.
    const bool isFirstChoice = !VantorPlayerPrefs::HasKey(kMasterKey);
    VantorPlayerPrefs::SetInt(kMasterKey, 1);
    // Later switches from off to on keep the categories the player had chosen, as long as all of
    // them are stored.
    if (isFirstChoice || !NotificationsManager::AllPlayerPrefsCategoriesSetUp())
        NotificationsManager::SetCategoriesPlayerPrefs(true);
    if (isFirstChoice) NotificationsManager::RequestNotificationsAuthorization();
    ShowCategories(true);
}

void NotificationSettingsPopup::TurnOffNotifications() {
    VantorPlayerPrefs::SetInt(kMasterKey, 0);
    VantorCore::Log("Turning Off Notifications");
    // The categories are only locked. Their stored values stay and come back when the master
    // switch is turned on.
    ShowCategories(false);
}

void NotificationSettingsPopup::OnCategoryToggleChanged() {
    for (size_t i = 0; i < std::min(m_toggles.size(), kCategoryKeys.size()); ++i)
        if (m_toggles[i]) VantorPlayerPrefs::SetInt(kCategoryKeys[i], m_toggles[i]->IsOn() ? 1 : 0);
}

}  // namespace torvex::game
