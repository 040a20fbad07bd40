/*
 * Builds a table from key to member offset for each record type, so that a JSON reader can fill a
 * record through its base address.
 */
#include "core/json_resolver.h"

namespace torvex {

RecordFormatter::RecordFormatter(const Type& type) {
    const size_t kOrigin = 4096;  // any address: only the distance counts
    // No record exists at this address; subtracting it again leaves the offset. With two equal
    // keys, emplace keeps the first.
    type.ForEachField(
        reinterpret_cast<void*>(kOrigin),
        [&](const Field& field, const void* place) {
            if (!field.key.empty())
                m_keyMapping.emplace(field.key,
                                     Member{reinterpret_cast<size_t>(place) - kOrigin, field.shape});
        },
        true);
}

const RecordFormatter::Member* RecordFormatter::Find(std::string_view key) const {
    const auto found = m_keyMapping.find(key);
    return found == m_keyMapping.end() ? nullptr : &found->second;
}

GeneratedResolver& GeneratedResolver::Instance() {
    static GeneratedResolver instance;
    return instance;
}

const RecordFormatter& GeneratedResolver::GetFormatter(const Type& type) {
    const std::lock_guard lock(m_mutex);
    // An unordered_map never moves its elements, so the reference stays good after the lock is
    // released.
    return m_lookup.try_emplace(&type, type).first->second;
}

}  // namespace torvex
