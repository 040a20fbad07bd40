// Reads and writes JSON through the reflection data of registered types. Requests and responses use it. Reading is
// strict: one wrong value fails the whole text.
#pragma once

#include "core/registry.h"

namespace torvex {

// Says where and what: "byte 118: a whole number is expected".
class JsonError : public Error {
public:
    using Error::Error;
};

// One token after the other. Each operation fails with a JsonError when something else comes next.
class JsonReader {
public:
    static constexpr int kDeepest = 64;  // levels of nesting
    static constexpr int kMostItems =
        200'000;  // in all lists and dictionaries of a text; they take more room here

    explicit JsonReader(std::string_view bytes) : m_bytes(bytes) {}

    bool TakeNull();
    bool TakeBegin(char bracket);  // false when another token comes next
    // True at the end of an object or array; else takes the comma that stands before all items but the first.
    bool TakeEnd(char bracket, int& count);
    std::string_view RawKey();  // the bytes between the quotes as they stand; takes the colon too

    std::string Text();
    int64_t Integer(int64_t lowest, int64_t highest);  // neither fraction nor exponent
    double Number();
    bool Bool();
    void Skip();       // one whole value; it must be sound JSON too
    void End();        // nothing may follow
    void CountItem();  // fails when there are too many

    char Next();  // the character that begins the next token; 0 at the end
    [[noreturn]] void Fail(const std::string& what) const;

private:
    std::string_view NumberText();
    std::string_view StringBytes(bool& hasEscapes);

    std::string_view m_bytes;
    size_t m_at = 0;
    int m_depth = 0, m_items = 0;
};

void ReadJson(JsonReader& reader, const Shape& shape, void* value);

// A registered record from a JSON object; none for null. Keys match byte for byte, unknown ones are skipped,
// absent ones leave the member at its default, the last of two equal ones counts.
template <class T>
Shared<T> ParseJson(std::string_view bytes, void (*read)(JsonReader&, const Shape&, void*) = ReadJson) {
    JsonReader reader(bytes);
    Shared<T> record;
    read(reader, ShapeOf<Shared<T>>(), &record);
    reader.End();
    return record;
}
// None where that would fail.
template <class T>
Shared<T> TryParseJson(std::string_view bytes) {
    try {
        return ParseJson<T>(bytes);
    } catch (const JsonError&) {
        return nullptr;
    }
}
// Any text: whole numbers become int32 or int64, others double, objects Dictionary<std::string, Value>, arrays
// List<Value>.
Value ParseAnyJson(std::string_view bytes);

using JsonObject = Dictionary<std::string, Value>;
JsonObject ToSerializableDictionary(const Colour& colour);  // r, g, b and a

// Records write the members that have keys. Absent members are left out, absent items become null. Times are
// written as UTC with milliseconds, enumerations as numbers, floats in their shortest exact form.
std::string ToJson(const Value& value);
std::string ToJson(const Record& record);
void WriteJson(std::string& to, const Shape& shape, const void* value);
void WriteJsonText(std::string& to, std::string_view text);

}  // namespace torvex
