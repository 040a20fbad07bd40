// What an editor may offer for a field, and when it shows it. They hold their data; the game reads none of them.
#pragma once

#include "core/registry.h"

namespace torvex {

// A reference to a type may name only those that carry an attribute.
class LimitToAttribute {
public:
    explicit LimitToAttribute(std::string_view attribute) {
        for (const Type* type : AllTypes())
            for (size_t i = type->GetAttributes(attribute).size(); i > 0; --i) m_typeList.push_back(type);
    }
    const std::vector<const Type*>& ValidTypes() const { return m_typeList; }

private:
    std::vector<const Type*> m_typeList;  // once for each time that it carries it
};

// … or only these, with all that derive from them.
class LimitToTypeList {
public:
    enum class LimitToTypeListOptions { SpecifiedOnly, SpecifiedAndDerived };

    LimitToTypeList(LimitToTypeListOptions options, std::vector<const Type*> validTypes) {
        if (options == LimitToTypeListOptions::SpecifiedOnly) {
            m_typeList = std::move(validTypes);
            return;
        }
        for (const Type* valid : validTypes)
            for (const Type* type : AllTypes())
                if (type->Is(*valid)) m_typeList.push_back(type);
    }
    const std::vector<const Type*>& ValidTypes() const { return m_typeList; }

private:
    std::vector<const Type*> m_typeList;
};

// A field is shown while another member has one of these values.
struct VisibleDependingOnAttribute {
    std::string member;
    std::vector<std::string> values{"true"};
};

}  // namespace torvex
