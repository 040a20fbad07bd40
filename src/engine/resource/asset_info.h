// Names a resource and its kind without holding it, for lists in reports.
#pragma once

#include "core/text.h"
#include "core/type_names.h"
#include "engine/resource/resources.h"

namespace torvex {

struct AssetInfo {
    std::string Name, Type;

    AssetInfo(std::string name, std::string typeName) : Name(std::move(name)), Type(std::move(typeName)) {}
    explicit AssetInfo(const Resource& resource) : AssetInfo(resource.Name(), resource.GetType().name) {}

    const torvex::Type* GetTypeObject() const { return FindType(Type); }
    std::string ToString() const { return "<" + Type + "> " + Quote(Name); }
    int CompareTo(const AssetInfo& other) const {  // by kind, then by name
        const int byType = CompareText(Type, other.Type);
        return byType != 0 ? byType : CompareText(Name, other.Name);
    }
};

}  // namespace torvex
