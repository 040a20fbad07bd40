/*
 * Finds a field by its written target and moves its value between the component or node and a
 * common form of up to four numbers or a text. Find runs once when the animator binds; Read then
 * keeps the original, and Write is called for every update. A target ends either at a place of the
 * node itself, set through its methods, or at a field in a component's memory, reached by its
 * address and shape. A single member is kept as an offset and a count of 1.
 */
#include "engine/animation/property.h"

#include "core/log.h"
#include "engine/object/node_path.h"

namespace torvex {
namespace {

// Treats vectors and colours as floats in a row. For other kinds it gives null and leaves count
// alone, which OfField uses to refuse a field.
float* Numbers(const Shape& shape, void* address, int& count) {
    switch (shape.kind) {
        case Shape::Kind::Float: count = 1; return static_cast<float*>(address);
        case Shape::Kind::Vector2: count = 2; return static_cast<float*>(address);
        case Shape::Kind::Vector3: count = 3; return static_cast<float*>(address);
        case Shape::Kind::Vector4:
        case Shape::Kind::Colour: count = 4; return static_cast<float*>(address);
        default: return nullptr;
    }
}

}  // namespace

std::optional<AnimatedProperty> AnimatedProperty::Find(const Node& from, const std::string& target) {
    // The dot is sought after the colon, so a node name in the path may contain dots.
    // "Panel:Rectangle.position.y" gives the path "Panel", the type "Rectangle" and the field
    // "position.y".
    const size_t colon = target.find(':'), dot = target.find('.', colon == target.npos ? 0 : colon);
    const std::string path = colon == target.npos ? "" : target.substr(0, colon);
    const size_t begin = colon == target.npos ? 0 : colon + 1;
    const auto fail = [&](const std::string& what) {
        LogError(from.Path() + ": nothing to animate at " + target + ": " + what);
        return std::nullopt;
    };
    if (dot == target.npos) return fail("a component and its field are expected");
    const std::string type = target.substr(begin, dot - begin), field = target.substr(dot + 1);
    const Ref<Node> node = ResolvePath(from, path);
    if (!node) return fail("there is no node " + path);

    std::optional<AnimatedProperty> found;
    // "Node" stands for the node itself, which is not among its components.
    if (type == "Node") {
        found = OfNode(*node, field);
    } else {
        const Type* wanted = FindType(type);
        // The search goes on until a component of this type also has the field, so one that lacks
        // it does not end the search.
        for (Component* component : node->Components())
            if (!found && wanted && component->GetType().Is(*wanted)) found = OfField(*component, field);
    }
    if (!found) return fail(node->Path() + " has no such field");
    return found;
}

std::optional<AnimatedProperty> AnimatedProperty::OfNode(Node& node, std::string_view name) {
    static const std::map<std::string_view, Place> places = {{"position", Place::Position},
                                                             {"rotation", Place::Rotation},
                                                             {"scale", Place::Scale},
                                                             {"active", Place::Active}};
    const size_t dot = std::min(name.find('.'), name.size());
    const auto place = places.find(name.substr(0, dot));
    if (place == places.end()) return std::nullopt;
    AnimatedProperty property;
    property.m_node = &node;
    property.m_place = place->second;
    // Whether a node is active cannot be mixed, so it has one number and changes at once in a
    // blend.
    property.m_isContinuous = place->second != Place::Active;
    property.m_count = property.m_isContinuous ? 3 : 1;
    if (dot < name.size() && !property.TakeMember(name.substr(dot + 1))) return std::nullopt;
    return property;
}

std::optional<AnimatedProperty> AnimatedProperty::OfField(Component& component, std::string_view name) {
    const size_t dot = std::min(name.find('.'), name.size());
    // The cast gives the start of the complete object, whatever base the component was reached
    // through. FindField gets its address, and In works from the owner that is left there.
    void* owner = dynamic_cast<void*>(&component);
    const Field* field = component.GetType().FindField(name.substr(0, dot), &owner);
    if (!field) return std::nullopt;
    AnimatedProperty property;
    property.m_component = &component;
    // Points into the component, so Read and Write must check m_component before they use it.
    property.m_address = field->In(owner);
    property.m_shape = field->shape;
    switch (field->shape->kind) {
        // These kinds have no values between two others, so Animator::Write leaves them out of
        // blending. Any kind that remains must consist of floats.
        case Shape::Kind::Bool:
        case Shape::Kind::Int32:
        case Shape::Kind::Enumeration:
        case Shape::Kind::Text:
        case Shape::Kind::Asset: property.m_isContinuous = false; break;
        default:
            if (!Numbers(*field->shape, property.m_address, property.m_count)) return std::nullopt;
    }
    if (dot < name.size() && !property.TakeMember(name.substr(dot + 1))) return std::nullopt;
    return property;
}

bool AnimatedProperty::TakeMember(std::string_view name) {
    // Either set of letters works: "g" is missing from the first and is 1 in the second, and the
    // smaller result wins. Longer names give npos.
    const size_t place =
        name.size() == 1 ? std::min(std::string_view("xyzw").find(name), std::string_view("rgba").find(name))
                         : name.npos;
    // Refuses npos as well as a member that the field lacks, such as "z", place 2, on a vector of
    // two.
    if (place >= static_cast<size_t>(m_count)) return false;
    m_first = static_cast<int>(place);
    m_count = 1;
    return true;
}

bool AnimatedProperty::IsSameAs(const AnimatedProperty& other) const {
    // A whole position and its "x" are different properties, as their counts are 3 and 1.
    return m_place == other.m_place && m_address == other.m_address && m_node == other.m_node &&
           m_component == other.m_component && m_first == other.m_first && m_count == other.m_count;
}

AnimatedProperty::Value AnimatedProperty::Read() const {
    Value value;
    Vector4 all(0);
    if (m_place != Place::Field) {
        // With the node gone, a plain default value is returned.
        if (!m_node) return value;
        if (m_place == Place::Position) all = Vector4(m_node->LocalPosition(), 0);
        if (m_place == Place::Rotation) all = Vector4(ToEuler(m_node->LocalRotation()), 0);
        if (m_place == Place::Scale) all = Vector4(m_node->LocalScale(), 0);
        if (m_place == Place::Active) all.x = m_node->IsActiveSelf();
    } else {
        if (!m_component) return value;
        int count = 0;
        switch (m_shape->kind) {
            case Shape::Kind::Bool: all.x = *static_cast<const bool*>(m_address); break;
            case Shape::Kind::Int32:
                all.x = static_cast<float>(*static_cast<const int32_t*>(m_address));
                break;
            case Shape::Kind::Enumeration: all.x = static_cast<float>(m_shape->number(m_address)); break;
            // Texts and asset names travel in the text, and the numbers stay 0.
            case Shape::Kind::Text: value.text = *static_cast<const std::string*>(m_address); break;
            case Shape::Kind::Asset: value.text = *m_shape->assetName(m_address); break;
            default: {
                const float* const numbers = Numbers(*m_shape, m_address, count);
                std::copy_n(numbers, count, &all.x);
            }
        }
    }
    // Moves the chosen members to the front: for "y", m_first is 1 and all[1] lands in numbers[0].
    // Write does the reverse.
    for (int i = 0; i < m_count; ++i) value.numbers[i] = all[m_first + i];
    return value;
}

void AnimatedProperty::Write(const Value& value) const {
    // Members that are not animated keep their present value: writing 5 to "y" of (1, 2, 3) gives
    // (1, 5, 3).
    const auto merge = [&](Vector3 whole) {
        for (int i = 0; i < m_count; ++i) whole[m_first + i] = value.numbers[i];
        return whole;
    };
    if (m_place != Place::Field) {
        if (!m_node) return;
        if (m_place == Place::Position) m_node->SetLocalPosition(merge(m_node->LocalPosition()));
        // One angle cannot be set in a quaternion directly, so the present rotation is turned into
        // Euler angles, changed and turned back.
        if (m_place == Place::Rotation)
            m_node->SetLocalRotation(FromEuler(merge(ToEuler(m_node->LocalRotation()))));
        if (m_place == Place::Scale) m_node->SetLocalScale(merge(m_node->LocalScale()));
        if (m_place == Place::Active) m_node->SetActive(value.numbers.x >= 0.5f);
        return;
    }
    if (!m_component) return;
    int count = 0;
    const double number = RoundToEven(value.numbers.x);
    switch (m_shape->kind) {
        case Shape::Kind::Bool: *static_cast<bool*>(m_address) = value.numbers.x >= 0.5f; break;
        case Shape::Kind::Int32: *static_cast<int32_t*>(m_address) = ToInt32(number); break;
        case Shape::Kind::Enumeration:
            // A key may name the member or give its number. Read leaves the text empty, so an
            // original is restored by number; an unknown name leaves the field as it is.
            if (value.text.empty())
                m_shape->setNumber(m_address, ToInt32(number));
            else if (const auto member = m_shape->enumeration->Find(value.text))
                m_shape->setNumber(m_address, *member);
            break;
        case Shape::Kind::Text: *static_cast<std::string*>(m_address) = value.text; break;
        case Shape::Kind::Asset:
            // This runs on every update, so an unchanged name returns before the reset and without
            // telling the component.
            if (*m_shape->assetName(m_address) == value.text) return;
            m_shape->reset(m_address, true);
            *m_shape->assetName(m_address) = value.text;
            break;
        default: {
            float* numbers = Numbers(*m_shape, m_address, count);
            // The same saving for floats: equal numbers skip both the copy and the call below.
            if (std::equal(numbers + m_first, numbers + m_first + m_count, &value.numbers.x)) return;
            std::copy_n(&value.numbers.x, m_count, numbers + m_first);
        }
    }
    // Bools, integers, enumerations and texts come here on every write, changed or not, so
    // OnFieldsWritten may run each frame during a clip.
    m_component->OnFieldsWritten();
}

}  // namespace torvex
