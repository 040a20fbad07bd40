/*
 * Keeps two lists of ids as one JSON file between runs. Adding and removing ids changes only
 * memory and marks the record dirty; CheckSavedData later prunes both lists against the managers'
 * active events and writes the file when something is pending. A missing or malformed file loads
 * as an empty record.
 */
#include "game/live_events/user_events_save_data.h"

#include <filesystem>

#include "core/files.h"
#include "core/json.h"
#include "game/live_events/live_events_manager.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {

// These keys are the file's format: under a changed key, lists saved earlier would no longer be
// found. m_dirty isn't among them.
DESCRIBE(UserEventsSaveData, Record) {
    KEYS("m_hubEventsIntroduced", m_hubEventsIntroduced, "m_hubEventsFocused", m_hubEventsFocused);
}

bool UserEventsSaveData::IsEventIntroduced(const Guid& id) const {
    return std::ranges::find(m_hubEventsIntroduced, id) != m_hubEventsIntroduced.end();
}
void UserEventsSaveData::AddEventIntroduced(const Guid& id) {
    m_hubEventsIntroduced.push_back(id);
    m_dirty = true;
}
void UserEventsSaveData::RemoveEventIntroduced(const Guid& id) {
    // Takes out each copy of the id, as adding doesn't look for duplicates.
    std::erase(m_hubEventsIntroduced, id);
    m_dirty = true;
}

bool UserEventsSaveData::IsEventFocused(const Guid& id) const {
    return std::ranges::find(m_hubEventsFocused, id) != m_hubEventsFocused.end();
}
void UserEventsSaveData::AddEventFocused(const Guid& id) {
    m_hubEventsFocused.push_back(id);
    m_dirty = true;
}
void UserEventsSaveData::RemoveEventFocused(const Guid& id) {
    std::erase(m_hubEventsFocused, id);
    m_dirty = true;
}

void UserEventsSaveData::CheckSavedData(const std::string& filePath) {
    // An id survives only if a manager reports its event as unlocked and active now, so the
    // managers need their events before this runs.
    std::unordered_set<Guid> running;
    for (const RaceEventType type : UserTierManager::kLiveEventRaceEventTypes)
        if (const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(type))
            for (const Shared<EventBase>& event : manager->GetUnlockedActiveEvents())
                running.insert(event->id);
    for (std::vector<Guid>* ids : {&m_hubEventsFocused, &m_hubEventsIntroduced})
        if (std::erase_if(*ids, [&](const Guid& id) { return !running.contains(id); }) > 0) m_dirty = true;
    // After a failed write m_dirty stays set, and the next call tries again even if it drops
    // nothing.
    if (m_dirty && Save(filePath)) m_dirty = false;
}

bool UserEventsSaveData::Save(const std::string& filePath) const {
    return ReplaceFile(filePath, ToJson(*this));
}

UserEventsSaveData UserEventsSaveData::LoadDataFile(const std::string& filePath) {
    const std::optional<std::string> text = ReadFile(filePath);
    if (!text) return {};
    try {
        return *ParseJson<UserEventsSaveData>(*text);
    } catch (const torvex::Error& error) {
        Debug::LogException(error, "while reading {0}; the hub's events count as new", filePath);
        return {};
    }
}

void UserEventsSaveData::DestroyDataFile(const std::string& filePath) {
    // With an error code the removal doesn't throw when there is no file.
    std::error_code missing;
    std::filesystem::remove(filePath, missing);
}

}  // namespace torvex::game
