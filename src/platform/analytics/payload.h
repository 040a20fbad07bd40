// What an analytics event carries. Entries keep the order of adding, since one provider sends only the first 25.
#pragma once

#include "core/value.h"

namespace torvex::game {

// A value may be absent, which is not the same as empty.
using TextPayload = OrderedMap<std::string, std::optional<std::string>>;
using ObjectPayload = OrderedMap<std::string, Value>;

ObjectPayload ToObjectPayload(const TextPayload& payload);
std::string PayloadText(const Value& value);  // empty for an absent value

}  // namespace torvex::game
