#include "core/serializable_reference.h"

#include "core/text.h"

namespace torvex {

DESCRIBE_VALUE(SerializableType) { FIELDS(m_typeName); }
DESCRIBE_VALUE(SerializableGuid) { FIELDS(m_guidString); }

const Type* SerializableType::Type() const {
    if (!IsSet()) throw TypeUnsetException("Cannot get the type of a SerializableType if the type is unset.");
    if (!m_type || m_type->fullName != m_typeName) m_type = FindType(m_typeName);
    return m_type;
}

void SerializableType::SetType(const torvex::Type& type) {
    m_type = &type;
    m_typeName = type.fullName;
}

const Guid& SerializableGuid::Guid() const {
    if (m_isInitialized || m_guidString.empty()) return m_guid;
    const std::optional<torvex::Guid> guid = torvex::Guid::Parse(m_guidString);
    if (!guid) throw FormatError(Quote(m_guidString) + " is no GUID");
    m_guid = *guid;
    m_isInitialized = true;
    return m_guid;
}

void SerializableGuid::SetGuid(const torvex::Guid& guid) {
    if (m_isInitialized && m_guid == guid) return;
    m_guid = guid;
    m_guidString = guid.ToString();
    m_isInitialized = true;
}

}  // namespace torvex
