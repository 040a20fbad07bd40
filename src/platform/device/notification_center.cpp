/*
 * Keeps the notifications in a map by id and, in OnUpdate, finds those whose time has come. Each
 * of these is marked as delivered, shown through notify-send if that is allowed and it isn't too
 * old, and then passed to the listeners of Received. Delivered ones stay in the map until they are
 * cancelled or replaced, so their status can still be asked.
 */
#include "platform/device/notification_center.h"

#include <filesystem>

#include "core/debug.h"
#include "engine/app/clock.h"
#include "engine/render/texture.h"
#include "platform/device/desktop_program.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

void Show(const DeviceNotification& notification) {
    Debug::Log("Notification: {0}: {1}", notification.title, notification.text);
    if (Clock::IsHeadless()) return;
    std::vector<std::string> program{"notify-send", "--app-name=" + VantorCore::GetProductName()};
    const std::string icon = Resources::PathOf(Texture::kFolder, notification.largeIcon);
    if (!icon.empty()) program.push_back("--icon=" + std::filesystem::absolute(icon).string());
    // The "--" ends the options, so that a title starting with a dash is still text.
    program.insert(program.end(), {"--", notification.title, notification.text});
    StartDesktopProgram(program);
}

}  // namespace

DESCRIBE(NotificationCenter, Component) {}

int32_t NotificationCenter::Post(const DeviceNotification& notification, const std::string& channelId) {
    // The preferences may have been deleted during the run.
    m_lastId = std::max(m_lastId, VantorPlayerPrefs::GetInt(kLastIdKey, 0, false)) + 1;
    // With 41 stored, a new run gives 42. Saving comes before PostAs, which may refuse the
    // channel, so the number is used up either way.
    VantorPlayerPrefs::SetInt(kLastIdKey, m_lastId, false);
    PostAs(m_lastId, notification, channelId);
    return m_lastId;
}

void NotificationCenter::PostAs(int32_t id, const DeviceNotification& notification,
                                const std::string& channelId) {
    if (!m_channels.contains(channelId))
        return Debug::LogError("There is no notification channel {0}; \"{1}\" won't be shown.", channelId,
                               notification.text);
    // The same id again replaces the old entry and makes it undelivered, so it can come up once
    // more.
    m_notifications[id] = {notification};
}

void NotificationCenter::CancelAllWith(Status status) {
    std::erase_if(m_notifications, [&](const auto& entry) { return StatusOf(entry.first) == status; });
}

NotificationCenter::Status NotificationCenter::StatusOf(int32_t id) const {
    const auto found = m_notifications.find(id);
    if (found == m_notifications.end()) return Status::Unknown;
    return found->second.isDelivered ? Status::Delivered : Status::Scheduled;
}

const DeviceNotification* NotificationCenter::Find(int32_t id) const {
    const auto found = m_notifications.find(id);
    return found == m_notifications.end() ? nullptr : &found->second.notification;
}

// Who wakes the computer isn't told of all that came up while it slept.
void NotificationCenter::OnUpdate() {
    const DateTime oldest = Clock::UtcNow() - Duration::FromSeconds(3600);
    std::vector<DeviceNotification> due;  // a listener may post or cancel others
    for (auto& [id, entry] : m_notifications) {
        if (entry.isDelivered || entry.notification.fireTime > Clock::UtcNow()) continue;
        // Marked before the listeners run, so StatusOf already tells them Delivered.
        entry.isDelivered = true;
        due.push_back(entry.notification);
    }
    for (const DeviceNotification& notification : due) {
        // Due at 10:00 and found at 10:59 it may be shown, found at 11:30 it isn't; the listeners
        // hear of it in both cases.
        if (areEnabled && permission == Permission::Allowed && notification.fireTime >= oldest)
            Show(notification);
        Received(notification);
    }
}

}  // namespace torvex::game
