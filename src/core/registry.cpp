#include "core/registry.h"

#include <charconv>
#include <cstdio>
#include <cstdlib>

namespace torvex {
namespace {

std::string_view Trim(std::string_view text) {
    const size_t from = text.find_first_not_of(" \t\n");
    return from == text.npos ? "" : text.substr(from, text.find_last_not_of(" \t\n") + 1 - from);
}

using TypeGetter = const Type& (*)();
std::map<std::string, TypeGetter, std::less<>>& Registered() {
    static std::map<std::string, TypeGetter, std::less<>> types;
    return types;
}

// How many letters must change to turn one word into the other.
size_t Distance(std::string_view a, std::string_view b) {
    std::vector<size_t> row(b.size() + 1);
    for (size_t j = 0; j <= b.size(); ++j) row[j] = j;
    for (size_t i = 1; i <= a.size(); ++i) {
        size_t diagonal = std::exchange(row[0], i);
        for (size_t j = 1; j <= b.size(); ++j) {
            const size_t change = diagonal + (std::tolower(a[i - 1]) != std::tolower(b[j - 1]));
            diagonal = row[j];
            row[j] = std::min({row[j] + 1, row[j - 1] + 1, change});
        }
    }
    return row.back();
}

}  // namespace

EnumDescription::EnumDescription(std::string_view type, std::string_view members)
    : m_name(type.substr(type.rfind(':') + 1)) {
    int64_t next = 0;
    while (!members.empty()) {
        const size_t comma = std::min(members.find(','), members.size());
        std::string_view word = Trim(members.substr(0, comma));
        members.remove_prefix(std::min(comma + 1, members.size()));
        if (word.empty()) continue;
        if (const size_t equals = word.find('='); equals != word.npos) {
            const std::string_view number = Trim(word.substr(equals + 1));
            const int base = number.starts_with("0x") ? 16 : 10;
            const char* from = number.data() + (base == 16 ? 2 : 0);
            if (std::from_chars(from, number.data() + number.size(), next, base).ptr !=
                number.data() + number.size())
                throw Error(m_name + ": the value of " + std::string(word) + " must be a plain number");
            word = Trim(word.substr(0, equals));
        }
        m_byName.emplace(word, next);
        m_byValue.emplace(next, m_members.size());
        m_members.emplace_back(word, next++);
    }
}

const std::string* EnumDescription::NameOf(int64_t value) const {
    const auto found = m_byValue.find(value);
    return found == m_byValue.end() ? nullptr : &m_members[found->second].first;
}

std::optional<int64_t> EnumDescription::Find(std::string_view name) const {
    const auto found = m_byName.find(name);
    return found == m_byName.end() ? std::nullopt : std::optional(found->second);
}

void TypeDescriber::AddField(const char* name, const char* key, size_t offset, const Shape& shape) {
    if (shape.kind == Shape::Kind::Opaque)
        throw Error(type.fullName + "." + name + " is of a type that can't be stored");
    type.fields.push_back({name, key, offset, &shape});
}

void TypeDescriber::AddOperation(const char* name, const Shape* argument,
                                 std::function<void(void* owner, const Value& argument)> call) {
    type.operations.push_back({name, argument, std::move(call)});
}

Field& TypeDescriber::Field(std::string_view name) {
    for (torvex::Field& field : type.fields)
        if (field.name == name) return field;
    throw Error(type.fullName + " has no field " + std::string(name) + " of its own");
}

Type MakeType(std::string_view fullName, const Type& base, std::ptrdiff_t baseOffset) {
    Type type;
    type.fullName = fullName;
    // Without its namespaces; a template's arguments keep theirs.
    type.name = type.fullName.substr(type.fullName.rfind(':', type.fullName.find('<')) + 1);
    type.base = &base;
    type.baseOffset = baseOffset;
    type.order = base.order;
    return type;
}

void Field::SetValue(void* owner, const Value& value) const {
    if (value.GetShape() != shape)
        throw PayloadError(name + " is a " + std::string(shape->name) + ", not " +
                           std::string(value.TypeName()));
    shape->assign(In(owner), value.Data());
}

const Attribute* Field::FindAttribute(std::string_view wanted) const {
    const auto found = std::find_if(attributes.begin(), attributes.end(),
                                    [&](const Attribute& attribute) { return attribute.name == wanted; });
    return found == attributes.end() ? nullptr : &*found;
}

std::vector<std::string> Type::GetAttributes(std::string_view wanted) const {
    std::vector<std::string> values;
    for (const Type* type = this; type; type = type->base)
        for (const Attribute& attribute : type->attributes)
            if (attribute.name == wanted) values.push_back(attribute.value);
    return values;
}

bool Type::Is(const Type& other) const {
    for (const Type* type = this; type; type = type->base)
        if (type == &other) return true;
    return false;
}

const Field* Type::FindField(std::string_view wanted, void** owner) const {
    for (const Field& field : fields)
        if (field.name == wanted) return &field;
    if (!base) return nullptr;
    if (owner) *owner = static_cast<char*>(*owner) + baseOffset;
    return base->FindField(wanted, owner);
}

const Operation* Type::FindOperation(std::string_view wanted, void** owner) const {
    for (const Operation& operation : operations)
        if (operation.name == wanted) return &operation;
    if (!base) return nullptr;
    if (owner) *owner = static_cast<char*>(*owner) + baseOffset;
    return base->FindOperation(wanted, owner);
}

const Type& Record::StaticType() {
    static const Type type{.name = "Record", .fullName = "torvex::Record"};
    return type;
}

const Type& Plain::StaticType() {
    static const Type type{.name = "Plain", .fullName = "torvex::Plain"};
    return type;
}

bool RegisterType(std::string_view fullName, TypeGetter type) {
    if (Registered().emplace(fullName, type).second) return true;
    std::fprintf(stderr, "two types are called %.*s\n", static_cast<int>(fullName.size()), fullName.data());
    std::abort();
}

const Type* FindType(std::string_view name) {
    if (name.find(':') != name.npos) {
        const auto found = Registered().find(name);
        return found == Registered().end() ? nullptr : &found->second();
    }
    static const TextMap<const Type*> byShortName = [] {
        TextMap<const Type*> types;
        for (const auto& [fullName, type] : Registered()) {
            const auto [place, isNew] = types.emplace(type().name, &type());
            if (!isNew) place->second = nullptr;
        }
        return types;
    }();
    const auto found = byShortName.find(name);
    return found == byShortName.end() ? nullptr : found->second;
}

std::vector<const Type*> AllTypes() {
    std::vector<const Type*> types;
    for (const auto& [name, type] : Registered()) types.push_back(&type());
    return types;
}

std::optional<std::string> NearestName(std::string_view wanted, const std::vector<std::string>& names) {
    std::optional<std::string> nearest;
    size_t best = std::max<size_t>(2, wanted.size() / 3) + 1;
    for (const std::string& name : names)
        if (const size_t distance = Distance(wanted, name); distance < best) {
            best = distance;
            nearest = name;
        }
    return nearest;
}

}  // namespace torvex
