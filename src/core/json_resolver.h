// Finds the JSON reader of a record type. Readers are generated from each record's KEYS.
#pragma once

#include <mutex>

#include "core/registry.h"

namespace torvex {

// The keys of a record and of its bases, and the members that they fill.
class RecordFormatter {
public:
    struct Member {
        size_t offset;  // from the start of the record
        const Shape* shape;
    };

    explicit RecordFormatter(const Type& type);
    const Member* Find(std::string_view key) const;  // byte for byte; none for a key that the record lacks

private:
    TextMap<Member> m_keyMapping;
};

// Makes the reader of a type when it is first needed, and keeps it for the rest of the run. For any thread.
class GeneratedResolver {
public:
    static GeneratedResolver& Instance();
    const RecordFormatter& GetFormatter(const Type& type);

private:
    std::mutex m_mutex;
    std::unordered_map<const Type*, RecordFormatter> m_lookup;
};

}  // namespace torvex
