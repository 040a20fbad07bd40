// Short paths to nodes, so that a template doesn't spell out the inner structure of the templates that it uses.
#pragma once

#include "engine/object/node.h"

namespace torvex {

// As Node::FindNode, but a name that no child has may be that of the only descendant with it: "Confirm/Label" finds
// "Plate/Buttons/Confirm/Face/Label". With a scope, the first name may also be the only one anywhere below the scope.
// When it finds nothing, problem says why.
Ref<Node> ResolvePath(const Node& from, std::string_view path, const Node* scope = nullptr,
                      std::string* problem = nullptr);

}  // namespace torvex
