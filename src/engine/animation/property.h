// One field that animations write, whatever its type: up to four numbers, or a text.
#pragma once

#include "engine/object/node.h"

namespace torvex {

class AnimatedProperty {
public:
    // "Panel:Rectangle.position.y", seen from the node. "Node" has position, rotation, scale and active. None, with
    // a line in the log, when there is no such field.
    static std::optional<AnimatedProperty> Find(const Node& from, const std::string& target);

    struct Value {
        Vector4 numbers{0};
        std::string text;
    };
    Value Read() const;
    void Write(const Value& value) const;
    bool IsContinuous() const { return m_isContinuous; }  // blends; others change at once
    bool IsSameAs(const AnimatedProperty& other) const;

private:
    enum class Place : uint8_t { Field, Position, Rotation, Scale, Active };
    static std::optional<AnimatedProperty> OfNode(Node& node, std::string_view name);
    static std::optional<AnimatedProperty> OfField(Component& component, std::string_view name);
    bool TakeMember(std::string_view name);

    Place m_place = Place::Field;
    Ref<Node> m_node;
    Ref<Component> m_component;
    void* m_address = nullptr;
    const Shape* m_shape = nullptr;
    int m_first = 0, m_count = 1;  // of the numbers
    bool m_isContinuous = true;
};

}  // namespace torvex
