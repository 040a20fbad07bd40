/*
 * Stores an enumeration value as the name of its type and of its member, and turns the two back
 * into a value on demand. SetEnum writes the names and registers the type; Type and Enum look it
 * up in a shared table, so a type must have been through Know or SetEnum before they can resolve
 * it.
 */
#include "engine/uikit/screens/serializable_enum.h"

#include "core/type_names.h"

namespace torvex {
namespace {

TextMap<const Shape*>& KnownEnumerations() {
    static TextMap<const Shape*> shapes;
    return shapes;
}

}  // namespace

void AddMembers(EnumDescription& enumeration, const std::vector<std::string>& names) {
    std::string members;
    // Known members are written with their numbers, so rebuilding the description doesn't renumber
    // them.
    for (const auto& [name, number] : enumeration.Members())
        members += name + " = " + std::to_string(number) + ",";
    const size_t known = members.size();
    for (const std::string& name : names)
        if (!enumeration.Find(name)) members += name + ",";
    // Rebuilt only if a name was really added.
    if (members.size() > known) enumeration = EnumDescription(std::string(enumeration.Name()), members);
}

DESCRIBE_VALUE(SerializableEnum<>) { FIELDS(m_enumType, m_enumStringName); }

bool SerializableEnum<>::Know(const Shape& shape) {
    // The table keeps a pointer, so the shape must outlive it. For a name already taken the first
    // shape stays and the result is false.
    return KnownEnumerations().emplace(TypeUtils::Name(shape.name), &shape).second;
}

void SerializableEnum<>::SetEnum(const torvex::Value& value) {
    const Shape* shape = value.GetShape();
    if (!shape || !shape->enumeration)
        throw PayloadError(std::string(value.TypeName()) + " is no enumeration");
    Know(*shape);
    const int64_t number = shape->number(value.Data());
    const std::string* name = shape->enumeration->NameOf(number);
    m_enumType = TypeUtils::Name(shape->name);
    // A number without a member is kept as its digits.
    m_enumStringName = name ? *name : std::to_string(number);
    m_enum = value;
}

const Shape& SerializableEnum<>::Type() const {
    if (m_enumType.empty()) throw Error("Cannot get the type of a SerializableType if the type is unset.");
    const auto known = KnownEnumerations().find(m_enumType);
    if (known == KnownEnumerations().end()) throw ContentError("no enumeration is known as " + m_enumType);
    return *known->second;
}

const torvex::Value& SerializableEnum<>::Enum() const {
    const Shape& shape = Type();
    // The kept value counts only while its type matches m_enumType; otherwise it is built anew
    // from the names.
    if (m_enum.GetShape() == &shape) return m_enum;
    const std::optional<int64_t> number = shape.enumeration->Find(m_enumStringName);
    if (!number) throw ContentError(m_enumType + " has no member " + m_enumStringName);
    const std::shared_ptr<void> value = shape.make();
    shape.setNumber(value.get(), *number);
    return m_enum = shape.box(value.get());
}

}  // namespace torvex
