// Types are declared once: their fields, operations and enumerations. Everything else reads the declaration.
//
//   class CarLights : public Component {           DESCRIBE(CarLights, Component) {
//       REGISTERED(CarLights)                          FIELDS(m_range, m_mode);
//       …                                              OPERATIONS(EnableHeadlights);
//   };                                             }
#pragma once

#include "core/value.h"

namespace torvex {

// What a type or field says about itself to whoever knows the word: {"PersistSubPath", "Debug Panel"}.
struct Attribute {
    std::string name, value;
};

struct Field {
    std::string name;  // of the member
    std::string key;   // on the wire; empty when the field doesn't travel
    size_t offset;     // from the start of the object that declares it
    const Shape* shape;
    std::vector<Attribute> attributes = {};

    void* In(void* owner) const { return static_cast<char*>(owner) + offset; }
    const void* In(const void* owner) const { return static_cast<const char*>(owner) + offset; }
    Value GetValue(const void* owner) const { return shape->box(In(owner)); }
    void SetValue(void* owner, const Value& value) const;  // throws PayloadError for a value of another type
    const Attribute* FindAttribute(std::string_view attribute) const;
};

struct Operation {
    std::string name;
    const Shape* argument;  // none when it takes nothing
    std::function<void(void* owner, const Value& argument)> call;
};

struct Type {
    std::string name;      // "CarLights"
    std::string fullName;  // "torvex::game::CarLights"
    const Type* base = nullptr;
    std::ptrdiff_t baseOffset = 0;  // from an object of this type to its base

    std::vector<Field> fields;  // own ones only
    std::vector<Operation> operations;

    Record* (*makeRecord)() = nullptr;  // none for abstract types
    Object* (*makeObject)() = nullptr;

    uint32_t hooks = 0;         // which callbacks of the frame the class takes
    int order = 0;              // lower numbers run first
    std::string developerPage;  // where the developer panel shows it
    std::string serviceTemplate;
    std::vector<Attribute> attributes;

    // The values of an attribute, those of bases behind the own ones.
    std::vector<std::string> GetAttributes(std::string_view attribute) const;
    bool Is(const Type& other) const;
    // Finds in bases too; owner, when given, becomes the address that the field or operation belongs to.
    const Field* FindField(std::string_view name, void** owner = nullptr) const;
    const Operation* FindOperation(std::string_view name, void** owner = nullptr) const;

    // Calls visit(field, address of its value), base members first, or own ones first as on the wire.
    template <class Visit>
    void ForEachField(void* owner, Visit&& visit, bool ownFirst = false) const {
        if (base && !ownFirst) base->ForEachField(static_cast<char*>(owner) + baseOffset, visit, ownFirst);
        for (const Field& field : fields) visit(field, field.In(owner));
        if (base && ownFirst) base->ForEachField(static_cast<char*>(owner) + baseOffset, visit, ownFirst);
    }
};

// By short or full name. None when it is unknown, or when a short name belongs to several types.
const Type* FindType(std::string_view name);
std::vector<const Type*> AllTypes();                                  // by full name
bool RegisterType(std::string_view fullName, const Type& (*type)());  // ends the program for a double name

// The name that is most like a misspelt one; none when nothing is near.
std::optional<std::string> NearestName(std::string_view wanted, const std::vector<std::string>& names);

// Fills a Type. What depends on no class is compiled once: there are thousands of them.
struct TypeDescriber {
    Type& type;

    explicit TypeDescriber(Type& described) : type(described) {}
    void AddField(const char* name, const char* key, size_t offset, const Shape& shape);
    void AddOperation(const char* name, const Shape* argument,
                      std::function<void(void* owner, const Value& argument)> call);
    torvex::Field& Field(std::string_view name);  // throws Error when the class itself has no such field
};

// Inside DESCRIBE the macros below see the private members of T.
template <class T>
struct Describer : TypeDescriber {
    using TypeDescriber::AddOperation;
    using TypeDescriber::TypeDescriber;

    template <class B>
    void AddOperation(const char* name, void (B::*call)()) {
        AddOperation(name, nullptr, [call](void* owner, const Value&) { (static_cast<T*>(owner)->*call)(); });
    }
    template <class B, class A>
    void AddOperation(const char* name, void (B::*call)(A)) {
        AddOperation(name, &ShapeOf<std::decay_t<A>>(), [call](void* owner, const Value& argument) {
            (static_cast<T*>(owner)->*call)(argument.As<std::decay_t<A>>());
        });
    }
};

Type MakeType(std::string_view fullName, const Type& base, std::ptrdiff_t baseOffset);

template <class T, class Base>
Type MakeType() {
    std::ptrdiff_t baseOffset = 0;
    if constexpr (std::is_base_of_v<Base, T>) {
        T* const any = reinterpret_cast<T*>(uintptr_t{4096});  // only the distance counts
        baseOffset = reinterpret_cast<char*>(static_cast<Base*>(any)) - reinterpret_cast<char*>(any);
    }
    Type type = MakeType(TypeNameOf<T>(), Base::StaticType(), baseOffset);
    if constexpr (std::is_default_constructible_v<T>) {
        if constexpr (std::is_base_of_v<Record, T>) type.makeRecord = []() -> Record* { return new T; };
        if constexpr (std::is_base_of_v<Object, T>) type.makeObject = []() -> Object* { return new T; };
    }
    if constexpr (requires { T::template HooksOf<T>(); }) type.hooks = T::template HooksOf<T>();
    return type;
}

// Stands as the base of registered structs that have none.
struct Plain {
    static const Type& StaticType();
};

#define REGISTERED(T)                                                       \
public:                                                                     \
    const ::torvex::Type& GetType() const override { return StaticType(); } \
    static const ::torvex::Type& StaticType();                              \
                                                                            \
private:                                                                    \
    using Self = T;                                                         \
    static void Describe(::torvex::Describer<T>& d);

// For a struct that lies in its owner, such as a row of a table. Everything in it stays public.
#define REGISTERED_VALUE(T)                    \
    using Self = T;                            \
    static const ::torvex::Type& StaticType(); \
    static void Describe(::torvex::Describer<T>& d);

#define DESCRIBE(T, Base)                                                      \
    const ::torvex::Type& T::StaticType() {                                    \
        static const ::torvex::Type type = [] {                                \
            ::torvex::Type made = ::torvex::MakeType<T, Base>();               \
            ::torvex::Describer<T> d{made};                                    \
            T::Describe(d);                                                    \
            return made;                                                       \
        }();                                                                   \
        return type;                                                           \
    }                                                                          \
    [[maybe_unused]] static const bool TORVEX_JOIN(registered_, __COUNTER__) = \
        ::torvex::RegisterType(::torvex::TypeNameOf<T>(), &T::StaticType);     \
    void T::Describe([[maybe_unused]] ::torvex::Describer<T>& d)
#define DESCRIBE_VALUE(T) DESCRIBE(T, ::torvex::Plain)

// Inside a class template, with its description: REGISTERED_TEMPLATE(LoginResponse, VantorResponse, KEYS(…))
#define REGISTERED_TEMPLATE(T, Base, ...)                                   \
public:                                                                     \
    using Self = T;                                                         \
    const ::torvex::Type& GetType() const override { return StaticType(); } \
    static const ::torvex::Type& StaticType() {                             \
        static const ::torvex::Type type = [] {                             \
            ::torvex::Type made = ::torvex::MakeType<Self, Base>();         \
            [[maybe_unused]] ::torvex::Describer<Self> d{made};             \
            __VA_ARGS__                                                     \
            return made;                                                    \
        }();                                                                \
        return type;                                                        \
    }

#define FIELDS(...) TORVEX_EACH(TORVEX_FIELD, __VA_ARGS__)
#define KEYS(...) TORVEX_EACH_PAIR(TORVEX_KEY, __VA_ARGS__)
#define OPERATIONS(...) TORVEX_EACH(TORVEX_OPERATION, __VA_ARGS__)
#define ORDER(number) d.type.order = number
#define DEVELOPER_PAGE(title) d.type.developerPage = title
#define SERVICE_TEMPLATE(name) d.type.serviceTemplate = name
// ATTRIBUTE(PersistSubPath, "Debug Panel"); FIELD_ATTRIBUTE(m_colour, Renamed, "m_tint");
#define ATTRIBUTE(name, value) d.type.attributes.push_back({#name, value})
#define FIELD_ATTRIBUTE(member, name, value) d.Field(#member).attributes.push_back({#name, value})

#define TORVEX_FIELD(member) TORVEX_KEY("", member)
#define TORVEX_KEY(key, member) \
    d.AddField(#member, key, offsetof(Self, member), ::torvex::ShapeOf<decltype(Self::member)>());
#define TORVEX_OPERATION(name) d.AddOperation(#name, &Self::name);

// Applies a macro to each argument, or to each pair.
#define TORVEX_JOIN(a, b) TORVEX_JOIN_NOW(a, b)
#define TORVEX_JOIN_NOW(a, b) a##b
#define TORVEX_PARENS ()
#define TORVEX_EXPAND(...) TORVEX_EXPAND3(TORVEX_EXPAND3(TORVEX_EXPAND3(TORVEX_EXPAND3(__VA_ARGS__))))
#define TORVEX_EXPAND3(...) TORVEX_EXPAND2(TORVEX_EXPAND2(TORVEX_EXPAND2(TORVEX_EXPAND2(__VA_ARGS__))))
#define TORVEX_EXPAND2(...) TORVEX_EXPAND1(TORVEX_EXPAND1(TORVEX_EXPAND1(TORVEX_EXPAND1(__VA_ARGS__))))
#define TORVEX_EXPAND1(...) __VA_ARGS__
#define TORVEX_EACH(M, ...) __VA_OPT__(TORVEX_EXPAND(TORVEX_EACH_STEP(M, __VA_ARGS__)))
#define TORVEX_EACH_STEP(M, a, ...) M(a) __VA_OPT__(TORVEX_EACH_AGAIN TORVEX_PARENS(M, __VA_ARGS__))
#define TORVEX_EACH_AGAIN() TORVEX_EACH_STEP
#define TORVEX_EACH_PAIR(M, ...) __VA_OPT__(TORVEX_EXPAND(TORVEX_PAIR_STEP(M, __VA_ARGS__)))
#define TORVEX_PAIR_STEP(M, a, b, ...) M(a, b) __VA_OPT__(TORVEX_PAIR_AGAIN TORVEX_PARENS(M, __VA_ARGS__))
#define TORVEX_PAIR_AGAIN() TORVEX_PAIR_STEP

}  // namespace torvex
