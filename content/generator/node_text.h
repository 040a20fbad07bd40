// Templates as text: nodes with their components and children.
#pragma once

#include "core/math.h"

namespace torvex::generator {

// Rounded to four decimals, without needless digits.
std::string ToText(float number);
std::string ToText(const Vector3& v);
std::string ToText(const Vector4& v);
inline std::string ToText(const Vector2& v) { return "[" + ToText(v.x) + ", " + ToText(v.y) + "]"; }

struct NodeText {
    std::string name, layer, tag;
    std::string like;                                          // the template that it begins with
    std::vector<std::pair<std::string, std::string>> changes;  // of that template: "Hull/MeshCollider.m_mesh"
    Vector3 position{0}, rotation{0};                          // relative to the parent; degrees
    std::vector<std::string> components;                       // "MeshRenderer: {m_mesh: Halden_Coupe_Body}"
    std::vector<NodeText> children;
    bool isActive = true;

    NodeText& Add(NodeText child) { return children.emplace_back(std::move(child)); }
    std::string ToYaml() const;
};

}  // namespace torvex::generator
