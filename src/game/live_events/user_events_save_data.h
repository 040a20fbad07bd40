// Which events of the hub were introduced and focused already, across runs of the game.
#pragma once

#include "core/registry.h"

namespace torvex::game {

class UserEventsSaveData : public Record {
    REGISTERED(UserEventsSaveData)
public:
    std::vector<Guid> HubEventsIntroduced() const { return m_hubEventsIntroduced; }
    std::vector<Guid> HubEventsFocused() const { return m_hubEventsFocused; }

    bool IsEventIntroduced(const Guid& id) const;
    void AddEventIntroduced(const Guid& id);
    void RemoveEventIntroduced(const Guid& id);
    bool IsEventFocused(const Guid& id) const;
    void AddEventFocused(const Guid& id);
    void RemoveEventFocused(const Guid& id);

    // Drops events that run no more, and saves what has changed.
    void CheckSavedData(const std::string& filePath);
    bool Save(const std::string& filePath) const;                         // false when it can't be written
    static UserEventsSaveData LoadDataFile(const std::string& filePath);  // empty without a readable file
    static void DestroyDataFile(const std::string& filePath);

private:
    std::vector<Guid> m_hubEventsIntroduced, m_hubEventsFocused;
    bool m_dirty = false;  // changed since the last save
};

}  // namespace torvex::game
