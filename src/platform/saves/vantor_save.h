// Records of the player's own files, and their form as tables of names and values, nested like the records.
//
//     DESCRIBE(CarCustomisationSaveData, VantorSave) {
//         FIELDS(m_paint, m_oldPaint);
//         FIELD_ATTRIBUTE(m_paint, Renamed, "m_colour");       tables that call it m_colour still load
//         FIELD_ATTRIBUTE(m_oldPaint, Deleted, "m_oldPaint");  read when it is there, never written
//     }
//
// NonSerialized does the same as Deleted for what is no part of the save at all.
// ConflictData marks what a player would be shown to choose between two saves.
#pragma once

#include "core/json.h"

namespace torvex::game {

class VantorSave : public Record {
    REGISTERED(VantorSave)
public:
    // For the owner's use, around its own reading and writing.
    virtual void Reset() {}
    virtual void PreSave() {}
    virtual void PostSave() {}
    virtual void PostLoad() {}

    // What a table held beside the record's own members; written back with them. None: such entries are dropped.
    JsonObject m_extras;
};

// The top record of a save that a manager keeps.
class VantorSaveRoot : public VantorSave {
    REGISTERED(VantorSaveRoot)
public:
    int64_t _version = 0;
    bool _force = false, _resolved = false;
    std::string _deviceId;
};

// Only what the record's own class declares, not its bases. Fills the table and gives it back.
JsonObject SerializeToDictionary(JsonObject table, const VantorSave& save);
// A value of another type than its member is left out with a warning.
void DeserializeFromDictionary(const JsonObject& table, VantorSave& save);

// A table of its own, with its own copies of the records.
template <class K, class V>
Dictionary<K, V> DeepClone(const Dictionary<K, V>& table) {
    const auto clone = Dictionary<K, V>::New();
    for (const auto& [key, value] : table) clone.Set(key, value.Clone());
    return clone;
}

}  // namespace torvex::game
