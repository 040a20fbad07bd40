// A type-erased value, possibly empty: the payload of an event or of a call by name.
#pragma once

#include "core/shape.h"

namespace torvex {

class Value {
public:
    Value() = default;  // nothing
    Value(std::nullptr_t) {}
    Value(const char* text) : Value(std::string(text)) {}
    Value(std::string_view text) : Value(std::string(text)) {}
    template <class V>
    requires(!std::is_same_v<std::decay_t<V>, Value> && !std::is_convertible_v<V, std::string_view>)
        Value(V&& value)
        : m_shape(&ShapeOf<std::decay_t<V>>()), m_data(Own(new std::decay_t<V>(std::forward<V>(value)))) {}
    Value(std::string text)
        : m_shape(&ShapeOf<std::string>()), m_data(Own(new std::string(std::move(text)))) {}

    bool IsNothing() const { return m_shape == nullptr; }
    const Shape* GetShape() const { return m_shape; }
    const void* Data() const { return m_data.get(); }
    std::string_view TypeName() const { return m_shape ? m_shape->name : "nothing"; }

    // The value when it is of this very type. A record or object may also be read as one of its bases.
    template <class V>
    std::optional<V> If() const {
        if (!m_shape) return std::nullopt;
        const Shape& wanted = ShapeOf<V>();
        if (m_shape == &wanted) return *static_cast<const V*>(m_data.get());
        if constexpr (std::is_default_constructible_v<V>) {
            V converted{};
            if (m_shape->record && wanted.setRecord && wanted.setRecord(&converted, m_shape->record(Data())))
                return converted;
            if (m_shape->object && wanted.setObject && wanted.setObject(&converted, m_shape->object(Data())))
                return converted;
        }
        return std::nullopt;
    }
    template <class V>
    bool Is() const {
        return If<V>().has_value();
    }
    // Throws PayloadError when the value is of another kind.
    template <class V>
    V As() const {
        if (auto value = If<V>()) return *std::move(value);
        throw PayloadError("expected " + std::string(TypeNameOf<V>()) + ", got " + std::string(TypeName()));
    }

private:
    const Shape* m_shape = nullptr;
    std::shared_ptr<const void> m_data;
};

template <class V>
Value detail::Box(const void* value) {
    return Value(*static_cast<const V*>(value));
}

}  // namespace torvex
