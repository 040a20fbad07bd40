// Type erasure: reads and writes a value when only its address is known. All formats (templates, JSON, saved
// files, developer pages, log texts) walk shapes, so a type that has one works in all of them.
#pragma once

#include "core/curve.h"
#include "core/date.h"
#include "core/guid.h"
#include "core/math.h"
#include "core/shared.h"

namespace torvex {

class Object;
class Value;
struct Type;

// The members of an enumeration in the order in which they are written.
class EnumDescription {
public:
    using Member = std::pair<std::string, int64_t>;

    // members: "None = -1, Road, OffRoad"
    EnumDescription(std::string_view type, std::string_view members);

    const std::string& Name() const { return m_name; }  // without its namespaces
    const std::vector<Member>& Members() const { return m_members; }
    const std::string* NameOf(int64_t value) const;  // none for a number without a name
    std::optional<int64_t> Find(std::string_view name) const;

private:
    std::string m_name;
    std::vector<Member> m_members;
    TextMap<int64_t> m_byName;
    std::unordered_map<int64_t, size_t> m_byValue;
};

// The description is found through the type of its argument, so a nested enumeration declares it as a friend.
#define ENUM(Name, Base, ...)               \
    enum class Name : Base { __VA_ARGS__ }; \
    TORVEX_DESCRIBE_ENUM(inline, Name, #__VA_ARGS__)
#define NESTED_ENUM(Name, Base, ...)        \
    enum class Name : Base { __VA_ARGS__ }; \
    TORVEX_DESCRIBE_ENUM(friend, Name, #__VA_ARGS__)
#define TORVEX_DESCRIBE_ENUM(Where, Name, members)                                                 \
    [[maybe_unused]] Where const ::torvex::EnumDescription& DescribeEnum(Name) {                   \
        static const ::torvex::EnumDescription description(::torvex::TypeNameOf<Name>(), members); \
        return description;                                                                        \
    }

template <class E>
concept DescribedEnum = std::is_enum_v<E> && requires(E value) {
    DescribeEnum(value);
};

// The member's name, or the number when it has none.
template <DescribedEnum E>
std::string NameOf(E value) {
    const std::string* name = DescribeEnum(value).NameOf(static_cast<int64_t>(value));
    return name ? *name : std::to_string(static_cast<int64_t>(value));
}
template <DescribedEnum E>
std::optional<E> TryParse(std::string_view text) {
    const auto value = DescribeEnum(E{}).Find(text);
    return value ? std::optional(static_cast<E>(*value)) : std::nullopt;
}
// Throws RangeError for an unknown name.
template <DescribedEnum E>
E Parse(std::string_view text) {
    if (const auto value = TryParse<E>(text)) return *value;
    throw RangeError(DescribeEnum(E{}).Name() + " has no member " + std::string(text));
}

struct Shape {
    // clang-format off
    enum class Kind : uint8_t {
        Bool, Byte, Int32, Int64, Float, Double, Text, Enumeration, Guid, DateTime, Duration,
        Vector2, Vector3, Vector4, Quaternion, Colour, Curve,
        Inline,     // a registered struct that lies in its owner
        Shared,     // a record that several hold
        Reference,  // a Ref to a scene object
        Asset,      // the name of a resource
        Optional, Sequence, Map,
        Any,        // a Value
        Opaque,     // can be carried, not written
    };
    // clang-format on
    Kind kind = Kind::Opaque;
    std::string_view name;  // the C++ type, with its namespaces
    const EnumDescription* enumeration = nullptr;
    const Type& (*type)() = nullptr;               // Inline, and the target of Shared, Reference
    void (*beforeWriting)(void* value) = nullptr;  // Inline, when it has such methods; records have their own
    void (*afterReading)(void* value) = nullptr;
    const Shape* key = nullptr;           // Map
    const Shape* (*element)() = nullptr;  // Optional, Sequence, Map

    std::shared_ptr<void> (*make)() = nullptr;  // a default value; none for types without one
    Value (*box)(const void* value) = nullptr;
    // Gives a copy of its own, also of a List or Dictionary; records stay shared. None for types without a copy.
    void (*assign)(void* to, const void* from) = nullptr;

    // Enumeration
    int64_t (*number)(const void* value) = nullptr;
    void (*setNumber)(void* value, int64_t number) = nullptr;

    // Shared; false when the record is of another type
    Record* (*record)(const void* value) = nullptr;
    bool (*setRecord)(void* value, Record* record) = nullptr;

    // Reference; false when the object is of another type
    Object* (*object)(const void* value) = nullptr;
    bool (*setObject)(void* value, Object* object) = nullptr;
    std::string (*path)(const void* value) = nullptr;  // where the object stands; empty for none

    // Asset: the kind of resource, such as "Texture"
    std::string_view assetKind;
    std::string* (*assetName)(void* value) = nullptr;

    // Optional, Sequence, Map; the last two may exist without items
    bool (*exists)(const void* value) = nullptr;
    size_t (*count)(const void* value) = nullptr;
    void (*reset)(void* value, bool exists) = nullptr;
    void* (*item)(const void* value, size_t index) = nullptr;
    const void* (*keyAt)(const void* value, size_t index) = nullptr;  // Map
    // Appends a default item. The key of a Map that is there already gives its item.
    void* (*add)(void* value, const void* key) = nullptr;
};

template <class V>
const Shape& ShapeOf();

// Takes over a value. One kind of pointer serves all types; make_shared would add several functions for each, and
// there are thousands.
template <class V>
std::shared_ptr<void> Own(V* value) {
    return {static_cast<void*>(value), +[](void* owned) { delete static_cast<V*>(owned); }};
}

namespace detail {

// Filled in once for each kind of type. Higher layers add theirs.
template <class V>
struct Shaper {
    static void Fill(Shape& shape) {
        if constexpr (DescribedEnum<V>) {
            shape.kind = Shape::Kind::Enumeration;
            shape.enumeration = &DescribeEnum(V{});
            shape.number = [](const void* value) {
                return static_cast<int64_t>(*static_cast<const V*>(value));
            };
            shape.setNumber = [](void* value, int64_t number) {
                *static_cast<V*>(value) = static_cast<V>(number);
            };
        } else if constexpr (requires { V::StaticType(); }) {
            shape.kind = Shape::Kind::Inline;
            shape.type = &V::StaticType;
            if constexpr (requires(V & value) { value.BeforeWriting(); })
                shape.beforeWriting = [](void* value) { static_cast<V*>(value)->BeforeWriting(); };
            if constexpr (requires(V & value) { value.AfterReading(); })
                shape.afterReading = [](void* value) { static_cast<V*>(value)->AfterReading(); };
        }
    }
};

template <Shape::Kind K>
struct PlainShaper {
    static void Fill(Shape& shape) { shape.kind = K; }
};
// clang-format off
template <> struct Shaper<bool> : PlainShaper<Shape::Kind::Bool> {};
template <> struct Shaper<uint8_t> : PlainShaper<Shape::Kind::Byte> {};
template <> struct Shaper<int32_t> : PlainShaper<Shape::Kind::Int32> {};
template <> struct Shaper<int64_t> : PlainShaper<Shape::Kind::Int64> {};
template <> struct Shaper<float> : PlainShaper<Shape::Kind::Float> {};
template <> struct Shaper<double> : PlainShaper<Shape::Kind::Double> {};
template <> struct Shaper<std::string> : PlainShaper<Shape::Kind::Text> {};
template <> struct Shaper<Guid> : PlainShaper<Shape::Kind::Guid> {};
template <> struct Shaper<DateTime> : PlainShaper<Shape::Kind::DateTime> {};
template <> struct Shaper<Duration> : PlainShaper<Shape::Kind::Duration> {};
template <> struct Shaper<Vector2> : PlainShaper<Shape::Kind::Vector2> {};
template <> struct Shaper<Vector3> : PlainShaper<Shape::Kind::Vector3> {};
template <> struct Shaper<Vector4> : PlainShaper<Shape::Kind::Vector4> {};
template <> struct Shaper<Quaternion> : PlainShaper<Shape::Kind::Quaternion> {};
template <> struct Shaper<Colour> : PlainShaper<Shape::Kind::Colour> {};
template <> struct Shaper<Curve> : PlainShaper<Shape::Kind::Curve> {};
template <> struct Shaper<Value> : PlainShaper<Shape::Kind::Any> {};
// clang-format on

template <class T>
struct Shaper<Shared<T>> {
    static void Fill(Shape& shape) {
        shape.kind = Shape::Kind::Shared;
        shape.type = []() -> const Type& { return T::StaticType(); };
        shape.exists = [](const void* value) {
            return static_cast<const Shared<T>*>(value)->Get() != nullptr;
        };
        shape.record = [](const void* value) -> Record* {
            return const_cast<std::remove_const_t<T>*>(static_cast<const Shared<T>*>(value)->Get());
        };
        shape.setRecord = [](void* value, Record* record) {
            T* target = dynamic_cast<T*>(record);
            if (record && !target) return false;
            *static_cast<Shared<T>*>(value) = Shared<T>(target);
            return true;
        };
    }
};

template <class T>
struct Shaper<std::optional<T>> {
    static void Fill(Shape& shape) {
        using V = std::optional<T>;
        shape.kind = Shape::Kind::Optional;
        shape.element = [] { return &ShapeOf<T>(); };
        shape.exists = [](const void* value) { return static_cast<const V*>(value)->has_value(); };
        shape.count = [](const void* value) { return size_t(static_cast<const V*>(value)->has_value()); };
        shape.reset = [](void* value, bool) { static_cast<V*>(value)->reset(); };
        shape.item = [](const void* value, size_t) -> void* {
            return const_cast<T*>(&**static_cast<const V*>(value));
        };
        shape.add = [](void* value, const void*) -> void* { return &static_cast<V*>(value)->emplace(); };
    }
};

template <class T>
struct Shaper<std::vector<T>> {
    static void Fill(Shape& shape) {
        using V = std::vector<T>;
        shape.kind = Shape::Kind::Sequence;
        shape.element = [] { return &ShapeOf<T>(); };
        shape.exists = [](const void*) { return true; };
        shape.count = [](const void* value) { return static_cast<const V*>(value)->size(); };
        shape.reset = [](void* value, bool) { static_cast<V*>(value)->clear(); };
        shape.item = [](const void* value, size_t index) -> void* {
            return const_cast<T*>(&(*static_cast<const V*>(value))[index]);
        };
        shape.add = [](void* value, const void*) -> void* { return &static_cast<V*>(value)->emplace_back(); };
    }
};

template <class T>
struct Shaper<List<T>> {
    static void Fill(Shape& shape) {
        using V = List<T>;
        shape.kind = Shape::Kind::Sequence;
        shape.element = [] { return &ShapeOf<T>(); };
        shape.exists = [](const void* value) { return static_cast<const V*>(value)->Exists(); };
        shape.count = [](const void* value) { return size_t(static_cast<const V*>(value)->Count()); };
        shape.reset = [](void* value, bool exists) { *static_cast<V*>(value) = exists ? V::New() : V(); };
        shape.item = [](const void* value, size_t index) -> void* {
            return static_cast<const V*>(value)->begin() + index;
        };
        shape.add = [](void* value, const void*) -> void* {
            return &static_cast<V*>(value)->All().emplace_back();
        };
    }
};

template <class K, class T, class V, auto Map>
struct MapShaper {
    static void Fill(Shape& shape) {
        shape.kind = Shape::Kind::Map;
        shape.key = &ShapeOf<K>();
        shape.element = [] { return &ShapeOf<T>(); };
        shape.item = [](const void* value, size_t index) -> void* {
            return &(Map(value)->begin() + std::ptrdiff_t(index))->second;
        };
        shape.keyAt = [](const void* value, size_t index) -> const void* {
            return &(Map(value)->begin() + std::ptrdiff_t(index))->first;
        };
        shape.add = [](void* value, const void* key) -> void* {
            return &(*Map(value))[*static_cast<const K*>(key)];
        };
    }
};

template <class K, class T>
OrderedMap<K, T>* PlainMap(const void* value) {
    return static_cast<OrderedMap<K, T>*>(const_cast<void*>(value));
}
template <class K, class T>
OrderedMap<K, T>* SharedMap(const void* value) {
    return &static_cast<const Dictionary<K, T>*>(value)->All();
}

template <class K, class T>
struct Shaper<OrderedMap<K, T>> : MapShaper<K, T, OrderedMap<K, T>, &PlainMap<K, T>> {
    static void Fill(Shape& shape) {
        MapShaper<K, T, OrderedMap<K, T>, &PlainMap<K, T>>::Fill(shape);
        shape.exists = [](const void*) { return true; };
        shape.count = [](const void* value) { return size_t(PlainMap<K, T>(value)->Count()); };
        shape.reset = [](void* value, bool) { PlainMap<K, T>(value)->Clear(); };
    }
};
template <class K, class T>
struct Shaper<Dictionary<K, T>> : MapShaper<K, T, Dictionary<K, T>, &SharedMap<K, T>> {
    static void Fill(Shape& shape) {
        using V = Dictionary<K, T>;
        MapShaper<K, T, V, &SharedMap<K, T>>::Fill(shape);
        shape.exists = [](const void* value) { return static_cast<const V*>(value)->Exists(); };
        shape.count = [](const void* value) { return size_t(static_cast<const V*>(value)->Count()); };
        shape.reset = [](void* value, bool exists) { *static_cast<V*>(value) = exists ? V::New() : V(); };
    }
};

template <class V>
Value Box(const void* value);  // in value.h

}  // namespace detail

template <class V>
const Shape& ShapeOf() {
    static const Shape shape = [] {
        Shape s;
        s.name = TypeNameOf<V>();
        detail::Shaper<V>::Fill(s);
        if constexpr (std::is_default_constructible_v<V>) s.make = [] { return Own(new V()); };
        if constexpr (std::is_copy_constructible_v<V>) s.box = &detail::Box<V>;
        if constexpr (std::is_copy_assignable_v<V>)
            s.assign = [](void* to, const void* from) {
                const V& source = *static_cast<const V*>(from);
                if constexpr (requires { source.Exists(), source.Clone(); })
                    *static_cast<V*>(to) = source.Clone();
                else
                    *static_cast<V*>(to) = source;
            };
        return s;
    }();
    return shape;
}

}  // namespace torvex
