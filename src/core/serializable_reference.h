// References that are stored as text: to a registered type and to a GUID. What the text means is found on first use.
#pragma once

#include "core/registry.h"

namespace torvex {

class SerializableType {
public:
    class TypeUnsetException : public Error {
    public:
        using Error::Error;
    };
    REGISTERED_VALUE(SerializableType)

    SerializableType() = default;
    SerializableType(const torvex::Type& type) { SetType(type); }

    bool IsSet() const { return !m_typeName.empty(); }
    // None when no type has that name; the next call looks again. Throws TypeUnsetException without a name.
    const torvex::Type* Type() const;
    void SetType(const torvex::Type& type);

private:
    std::string m_typeName;  // with its namespaces
    mutable const torvex::Type* m_type = nullptr;
};

class SerializableGuid {
public:
    REGISTERED_VALUE(SerializableGuid)

    SerializableGuid() = default;
    SerializableGuid(const torvex::Guid& guid) { SetGuid(guid); }

    // All zero when there is none. A text that is none throws FormatError, and the reference stays unset.
    const torvex::Guid& Guid() const;
    void SetGuid(const torvex::Guid& guid);
    bool IsInitialized() const { return m_isInitialized; }
    std::string ToString() const { return Guid().ToString(); }

    // Of the values as they are known: one that still is text only isn't read for it.
    bool operator==(const SerializableGuid& other) const { return m_guid == other.m_guid; }
    size_t GetHashCode() const { return std::hash<torvex::Guid>()(m_guid); }

private:
    std::string m_guidString;
    mutable torvex::Guid m_guid;
    mutable bool m_isInitialized = false;
};

}  // namespace torvex
