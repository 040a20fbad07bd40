/*
 * Writes a tree of nodes as YAML text. ToYaml starts with an empty string and no indent; Append
 * adds a node's own lines, then calls itself for the children, so one string collects the tree
 * from the root down. Fields that still hold their default are left out. Names and values go in
 * unquoted, just as they stand.
 */
#include "generator/node_text.h"

#include <charconv>

namespace torvex::generator {
namespace {

void Append(std::string& text, const NodeText& node, const std::string& indent, bool isItem) {
    // The dash takes the place of the last two spaces, so the first key lines up with those below
    // it. An item therefore needs an indent of two or more; the root has none and passes false.
    const std::string start = isItem ? indent.substr(2) + "- " : indent;
    text += start + "node: " + node.name + "\n";
    if (!node.like.empty()) text += indent + "template: " + node.like + "\n";
    if (!node.layer.empty()) text += indent + "layer: " + node.layer + "\n";
    if (!node.tag.empty()) text += indent + "tag: " + node.tag + "\n";
    if (!node.isActive) text += indent + "active: false\n";
    if (node.position != Vector3(0)) text += indent + "position: " + ToText(node.position) + "\n";
    if (node.rotation != Vector3(0)) text += indent + "rotation: " + ToText(node.rotation) + "\n";
    if (!node.changes.empty()) text += indent + "set:\n";
    for (const auto& [what, value] : node.changes) text += indent + "  " + what + ": " + value + "\n";
    if (!node.components.empty()) text += indent + "components:\n";
    for (std::string component : node.components) {
        // Later lines of a component move in two deeper than the text behind its dash.
        for (size_t at = 0; (at = component.find('\n', at)) != std::string::npos; ++at)
            component.insert(at + 1, indent + "      ");
        text += indent + "  - " + component + "\n";
    }
    if (!node.children.empty()) text += indent + "children:\n";
    for (const NodeText& child : node.children) Append(text, child, indent + "    ", true);
}

}  // namespace

std::string ToText(float number) {
    const float rounded = std::round(number * 10000) / 10000;
    char text[32];
    // A negative zero would print its sign: -0.00001 rounds to -0 and comes out as "0" here.
    const auto end =
        std::to_chars(text, text + sizeof text, rounded == 0 ? 0.0f : rounded, std::chars_format::fixed);
    return {text, end.ptr};
}

std::string ToText(const Vector3& v) {
    return "[" + ToText(v.x) + ", " + ToText(v.y) + ", " + ToText(v.z) + "]";
}

std::string ToText(const Vector4& v) {
    return "[" + ToText(v.x) + ", " + ToText(v.y) + ", " + ToText(v.z) + ", " + ToText(v.w) + "]";
}

std::string NodeText::ToYaml() const {
    std::string text;
    Append(text, *this, "", false);
    return text;
}

}  // namespace torvex::generator
