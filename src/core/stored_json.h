// The JSON dialect of stored and published tables. It differs from responses in two things: an id is an object,
// {"m_byteString": its text, "m_bytes": its 16 bytes}, and no list has null entries.
#pragma once

#include "core/json.h"

namespace torvex {

void ReadStoredJson(JsonReader& reader, const Shape& shape, void* value);

// The text of an id counts when it is one, else its bytes. An id may be its bare text too.
template <class T>
Shared<T> ParseStoredJson(std::string_view bytes) {
    return ParseJson<T>(bytes, ReadStoredJson);
}

std::string ToStoredJson(const Record& record);

}  // namespace torvex
