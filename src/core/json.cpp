/*
 * Turns JSON text into values and back, led by a Shape that tells what lies behind an untyped
 * pointer. Read switches on the kind of the shape and comes back to itself for members, items and
 * entries, while ReadAny lets the text decide the types; both draw their tokens from one
 * JsonReader, which keeps the position, the depth and the count of items. Write takes the same way
 * back and appends to a single string. Bad text throws JsonError with its byte position, and what
 * was read before that stays in the target.
 */
#include "core/json.h"

#include <charconv>

#include "core/complete_json.h"
#include "core/json_resolver.h"
#include "core/stored_json.h"
#include "core/text.h"

namespace torvex {
namespace {

bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsSpace(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }

// Wire writes a GUID as text and leaves absent members out. Complete differs in writing absent
// members as null. Stored leaves them out too, but writes a GUID as an object with its text and
// its bytes; when reading, it takes that object or a plain text, and refuses null in a list.
enum class Form { Wire, Complete, Stored };

// Declared ahead because they and the helpers below call each other, once for each level of
// nesting.
void Read(JsonReader& reader, const Shape& shape, void* value, Form form);
void Write(std::string& to, const Shape& shape, const void* value, Form form);

// The keys of the text lead, not the fields of the type: a field that the text doesn't name keeps
// the value it had, and a key without a member is skipped with its value. Keys are compared as
// they stand in the text, with escapes undecoded.
void ReadMembers(JsonReader& reader, const Type& type, void* owner, Form form) {
    const RecordFormatter& formatter = GeneratedResolver::Instance().GetFormatter(type);
    if (!reader.TakeBegin('{')) reader.Fail("an object is expected for " + type.name);
    for (int count = 0; !reader.TakeEnd('}', count);) {
        if (const RecordFormatter::Member* member = formatter.Find(reader.RawKey()))
            Read(reader, *member->shape, static_cast<char*>(owner) + member->offset, form);
        else
            reader.Skip();
    }
}

// All 16, or none at all for the id that names nothing.
Guid ReadGuidBytes(JsonReader& reader) {
    std::vector<uint8_t> read;
    ReadJson(reader, ShapeOf<std::vector<uint8_t>>(), &read);
    Guid::Bytes bytes{};
    // The count has to be checked before the copy, which would write past the 16 bytes of the
    // array if the list were longer. Null is read as an empty list, so it gives the zero Guid just
    // as [] does.
    if (!read.empty() && read.size() != bytes.size()) reader.Fail("a GUID has 16 bytes");
    std::copy(read.begin(), read.end(), bytes.begin());
    return Guid(bytes);
}

Guid ReadGuid(JsonReader& reader, Form form) {
    // Outside of Wire, TakeBegin either enters the object or leaves the text where it is, so both
    // ways of writing a GUID can be read.
    if (form == Form::Wire || !reader.TakeBegin('{')) {
        const std::string text = reader.Text();
        const auto guid = Guid::Parse(text);
        if (!guid) reader.Fail("\"" + text + "\" is no GUID");
        return *guid;
    }
    std::optional<Guid> ofText;
    Guid ofBytes;
    for (int count = 0; !reader.TakeEnd('}', count);) {
        const std::string_view key = reader.RawKey();
        if (key == "m_byteString")
            ofText = reader.TakeNull() ? std::nullopt : Guid::Parse(reader.Text());
        else if (key == "m_bytes")
            ofBytes = ReadGuidBytes(reader);
        else
            reader.Skip();
    }
    // A text that could be parsed goes before the bytes, whichever of the two came first. If it is
    // null, missing or no GUID, the bytes decide, and without them the result is the zero Guid.
    return ofText.value_or(ofBytes);
}

void ReadItems(JsonReader& reader, const Shape& shape, void* value, Form form) {
    if (!reader.TakeBegin('[')) reader.Fail("an array is expected");
    // Read has already reset the value with false, which is what null leaves behind. The true here
    // makes a list that exists, so [] and null stay different.
    shape.reset(value, true);
    for (int count = 0; !reader.TakeEnd(']', count);) {
        // In the other forms null goes on to the element, where a text becomes empty and a shared
        // record becomes none.
        if (form == Form::Stored && reader.TakeNull()) reader.Fail("a list of a table has a gap");
        reader.CountItem();
        Read(reader, *shape.element(), shape.add(value, nullptr), form);
    }
}

void ReadEnumeration(JsonReader& reader, const Shape& shape, void* value) {
    // The limits span signed and unsigned numbers of 32 bits, so a flag in the highest bit is
    // accepted as 2147483648 as well as -2147483648.
    if (reader.Next() != '"') return shape.setNumber(value, reader.Integer(INT32_MIN, UINT32_MAX));
    // "Name", "3", or names joined by commas, whose values are combined.
    const std::string text = reader.Text();
    int64_t combined = 0;
    std::string_view rest = text;
    for (bool isLast = false; !isLast;) {
        const size_t comma = rest.find(',');
        isLast = comma == rest.npos;
        // The word is cut before rest moves on. Without a comma, npos makes it all that is left,
        // and the loop ends after it.
        std::string_view word = rest.substr(0, comma);
        if (!isLast) rest.remove_prefix(comma + 1);
        while (word.starts_with(' ')) word.remove_prefix(1);
        while (word.ends_with(' ')) word.remove_suffix(1);

        int64_t number = 0;
        const auto member = shape.enumeration->Find(word);
        // The number is tried even when a member was found, but then its result is ignored.
        // Without a member the whole word must be a number: "3" passes, "3x" stops before the x
        // and fails.
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
        if (!member && (error != std::errc() || end != word.data() + word.size() || word.empty()))
            reader.Fail(shape.enumeration->Name() + " has no member " + text);
        // With a member A of value 1, "A, 4" gives 1 | 4 = 5.
        combined |= member.value_or(number);
    }
    shape.setNumber(value, combined);
}

void ReadEntries(JsonReader& reader, const Shape& shape, void* value, Form form) {
    if (!reader.TakeBegin('{')) reader.Fail("an object is expected");
    shape.reset(value, true);
    for (int count = 0; !reader.TakeEnd('}', count);) {
        reader.CountItem();
        // The key goes back between quotes undecoded, so that a second reader can decode its
        // escapes and read it by the shape of the key. Whole numbers lose the quotes again,
        // because Integer expects bare digits: "12" is read as 12.
        std::string quoted = "\"" + std::string(reader.RawKey()) + "\"";
        if (shape.key->kind == Shape::Kind::Int32 || shape.key->kind == Shape::Kind::Int64)
            quoted = quoted.substr(1, quoted.size() - 2);
        const std::shared_ptr<void> key = shape.key->make();
        JsonReader keyReader(quoted);
        ReadJson(keyReader, *shape.key, key.get());
        // Refuses what is left of a key: in "12x" Integer takes 12, and the x fails here.
        keyReader.End();

        Read(reader, *shape.element(), shape.add(value, key.get()),
             form);  // the last of two equal keys counts
    }
}

// Each value counts as an item here, also the outermost one and those within objects. The nesting
// is bounded by TakeBegin.
Value ReadAny(JsonReader& reader) {
    reader.CountItem();
    if (reader.TakeNull()) return {};
    switch (reader.Next()) {
        case '"': return reader.Text();
        case 't':
        case 'f': return reader.Bool();
        case '[': {
            reader.TakeBegin('[');
            const auto items = List<Value>::New();
            for (int count = 0; !reader.TakeEnd(']', count);) items.Add(ReadAny(reader));
            return items;
        }
        case '{': {
            reader.TakeBegin('{');
            const auto entries = JsonObject::New();
            for (int count = 0; !reader.TakeEnd('}', count);) {
                // The key is copied with its quotes so that a reader of its own can decode the
                // escapes, while the main reader goes on to the value.
                const std::string quoted = "\"" + std::string(reader.RawKey()) + "\"";
                entries.Set(JsonReader(quoted).Text(), ReadAny(reader));
            }
            return entries;
        }
        default: break;
    }
    const double number = reader.Number();
    // 2.5 stays a double, and so does a whole number beyond 9e15. Of the rest, 7 becomes an
    // int32_t and 3000000000 an int64_t; 7.0 counts as whole too, since only the value is looked
    // at.
    if (number != std::floor(number) || std::abs(number) > 9e15) return number;
    if (std::abs(number) <= INT32_MAX) return static_cast<int32_t>(number);
    return static_cast<int64_t>(number);
}

}  // namespace

// ---------------------------------------------------------------- tokens

void JsonReader::Fail(const std::string& what) const {
    // Callers count on this not returning: some use an optional right after testing it. The
    // position is capped because a backslash as the last byte makes StringBytes step beyond the
    // end.
    throw JsonError("byte " + std::to_string(std::min(m_at, m_bytes.size())) + ": " + what);
}

char JsonReader::Next() {
    while (m_at < m_bytes.size() && IsSpace(m_bytes[m_at])) ++m_at;
    // The end shows as '\0', which begins no token, so callers need no test of their own for it.
    return m_at < m_bytes.size() ? m_bytes[m_at] : '\0';
}

void JsonReader::End() {
    Next();
    // Compares the position and not the result of Next, since a zero byte in the text would look
    // like the end.
    if (m_at < m_bytes.size()) Fail("nothing may follow the value");
}

void JsonReader::CountItem() {
    // The count runs over the whole life of the reader, so many short lists use up the limit just
    // as one long list does.
    if (++m_items > kMostItems)
        Fail("a text of more than " + std::to_string(kMostItems) + " items isn't read");
}

bool JsonReader::TakeNull() {
    // No other value begins with n, so anything but null can fail at once. With another first
    // character nothing but space is consumed, and the caller may try something else.
    if (Next() != 'n') return false;
    if (!m_bytes.substr(m_at).starts_with("null")) Fail("not a value");
    m_at += 4;
    return true;
}

bool JsonReader::TakeBegin(char bracket) {
    if (Next() != bracket) return false;
    // Read, ReadAny and Skip call themselves for nested values, so this limit also bounds how deep
    // the stack grows. TakeEnd gives the level back.
    if (++m_depth > kDeepest) Fail("nested too deeply");
    ++m_at;
    return true;
}

// Meant as the condition of a loop whose count starts at 0; it handles the commas as well. For
// [1,2] the first call sees 1 and asks for no comma, the second takes the comma, and the third
// takes the bracket and ends the loop. In [1,] the bracket after the comma fails.
bool JsonReader::TakeEnd(char bracket, int& count) {
    const char next = Next();
    if (next == bracket) {
        ++m_at;
        --m_depth;
        return true;
    }
    if (count++ > 0) {
        if (next != ',') Fail("a comma or the end is expected");
        ++m_at;
        if (Next() == bracket) Fail("a value is expected after the comma");
    }
    return false;
}

std::string_view JsonReader::StringBytes(bool& hasEscapes) {
    if (Next() != '"') Fail("a text is expected");
    const size_t from = ++m_at;
    hasEscapes = false;
    for (; m_at < m_bytes.size(); ++m_at) {
        const char c = m_bytes[m_at];
        // The result is a view into the bytes of the reader, without the quotes; m_at is left
        // behind the closing one.
        if (c == '"') return m_bytes.substr(from, m_at++ - from);
        if (static_cast<unsigned char>(c) < 0x20) Fail("a control character stands in a text");
        if (c != '\\') continue;
        hasEscapes = true;
        ++m_at;
    }
    Fail("a text without an end");
}

std::string_view JsonReader::RawKey() {
    bool hasEscapes;
    const std::string_view key = StringBytes(hasEscapes);
    if (Next() != ':') Fail("a colon is expected");
    ++m_at;
    return key;
}

std::string JsonReader::Text() {
    bool hasEscapes;
    const std::string_view raw = StringBytes(hasEscapes);
    if (!hasEscapes) return std::string(raw);

    const auto hex = [&](size_t at) {
        uint32_t unit = 0;
        // The length is tested first, so from_chars stays within the text. It must then use all
        // four characters: 12G4 stops at the G and fails.
        if (at + 4 > raw.size() ||
            std::from_chars(raw.data() + at, raw.data() + at + 4, unit, 16).ptr != raw.data() + at + 4)
            Fail("four hexadecimal digits are expected");
        return unit;
    };
    std::string text;
    for (size_t i = 0; i < raw.size(); ++i) {
        if (raw[i] != '\\') {
            text += raw[i];
            continue;
        }
        // There is always a character after the backslash, because StringBytes has stepped over
        // one before it found the closing quote.
        switch (raw[++i]) {
            case '"':
            case '\\':
            case '/': text += raw[i]; break;
            case 'b': text += '\b'; break;
            case 'f': text += '\f'; break;
            case 'n': text += '\n'; break;
            case 'r': text += '\r'; break;
            case 't': text += '\t'; break;
            case 'u': {
                uint32_t point = hex(i + 1);
                i += 4;
                if (point >= 0xD800 && point < 0xDC00 && raw.substr(i + 1).starts_with("\\u")) {
                    const uint32_t low = hex(i + 3);
                    if (low >= 0xDC00 && low < 0xE000) {
                        point = 0x10000 + ((point - 0xD800) << 10) + (low - 0xDC00);
                        i += 6;
                    }
                }
                if (point >= 0xD800 && point < 0xE000) point = 0xFFFD;  // half of a pair
                AppendCharacter(text, point);
                break;
            }
            default: Fail("an unknown escape in a text");
        }
    }
    return text;
}

std::string_view JsonReader::NumberText() {
    Next();
    const size_t from = m_at;
    const auto at = [&] { return m_at < m_bytes.size() ? m_bytes[m_at] : '\0'; };
    const auto digits = [&] {
        if (!IsDigit(at())) Fail("a number is expected");
        while (IsDigit(at())) ++m_at;
    };
    if (at() == '-') ++m_at;
    // A leading zero stands alone: of 012 only the 0 is taken, and the 1 then fails where a comma
    // or an end is expected.
    if (at() == '0')
        ++m_at;
    else
        digits();
    if (at() == '.') {
        ++m_at;
        digits();
    }
    if (at() == 'e' || at() == 'E') {
        ++m_at;
        if (at() == '+' || at() == '-') ++m_at;
        digits();
    }
    return m_bytes.substr(from, m_at - from);
}

int64_t JsonReader::Integer(int64_t lowest, int64_t highest) {
    const std::string_view text = NumberText();
    int64_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // NumberText also lets fractions and exponents through, but from_chars stops at them, so 1.0
    // and 1e3 fail here even though they are whole.
    if (error != std::errc() || end != text.data() + text.size() || number < lowest || number > highest)
        Fail("a whole number within its limits is expected, not " + std::string(text));
    return number;
}

double JsonReader::Number() {
    const std::string_view text = NumberText();
    double number = 0;
    // 1e999 fails here instead of becoming infinite.
    if (std::from_chars(text.data(), text.data() + text.size(), number).ec != std::errc())
        Fail("the number " + std::string(text) + " is too large or too small");
    return number;
}

bool JsonReader::Bool() {
    Next();
    const std::string_view rest = m_bytes.substr(m_at);
    const bool value = rest.starts_with("true");
    if (!value && !rest.starts_with("false")) Fail("true or false is expected");
    m_at += value ? 4 : 5;
    return value;
}

// What is skipped must still be well formed: texts are decoded and numbers converted only to find
// errors. Skipped items aren't counted, but their depth is.
void JsonReader::Skip() {
    if (TakeNull()) return;
    switch (Next()) {
        case '"': Text(); return;
        case 't':
        case 'f': Bool(); return;
        case '[':
            TakeBegin('[');
            for (int count = 0; !TakeEnd(']', count);) Skip();
            return;
        case '{':
            TakeBegin('{');
            for (int count = 0; !TakeEnd('}', count);) {
                RawKey();
                Skip();
            }
            return;
        default: Number();
    }
}

// ---------------------------------------------------------------- values

namespace {

void Read(JsonReader& reader, const Shape& shape, void* value, Form form) {
    switch (shape.kind) {
        case Shape::Kind::Bool: *static_cast<bool*>(value) = reader.Bool(); return;
        case Shape::Kind::Byte:
            *static_cast<uint8_t*>(value) = static_cast<uint8_t>(reader.Integer(0, 255));
            return;
        case Shape::Kind::Int32:
            *static_cast<int32_t*>(value) = static_cast<int32_t>(reader.Integer(INT32_MIN, INT32_MAX));
            return;
        case Shape::Kind::Int64: *static_cast<int64_t*>(value) = reader.Integer(INT64_MIN, INT64_MAX); return;
        case Shape::Kind::Float: *static_cast<float*>(value) = static_cast<float>(reader.Number()); return;
        case Shape::Kind::Double: *static_cast<double*>(value) = reader.Number(); return;
        case Shape::Kind::Text:
            if (reader.TakeNull())
                static_cast<std::string*>(value)->clear();
            else
                *static_cast<std::string*>(value) = reader.Text();
            return;
        case Shape::Kind::Enumeration: return ReadEnumeration(reader, shape, value);
        case Shape::Kind::Vector3:
        case Shape::Kind::Vector4: {
            const int size = shape.kind == Shape::Kind::Vector3 ? 3 : 4;
            if (!reader.TakeBegin('[')) reader.Fail("an array is expected");
            int read = 0;
            for (int count = 0; !reader.TakeEnd(']', count); ++read) {
                const auto number = static_cast<float>(reader.Number());
                // Numbers beyond the size are read but not stored, since they would land behind
                // the vector; the count then fails below.
                if (read < size) static_cast<float*>(value)[read] = number;
            }
            if (read != size) reader.Fail(std::to_string(size) + " numbers are expected");
            return;
        }
        case Shape::Kind::Colour: {
            const std::string text = reader.Text();
            const auto colour = Colour::FromHex(text);
            if (!colour) reader.Fail("\"" + text + "\" is no colour");
            *static_cast<Colour*>(value) = *colour;
            return;
        }
        case Shape::Kind::Guid: *static_cast<Guid*>(value) = ReadGuid(reader, form); return;
        // Only the ticks of the parsed date are kept, and they are marked as UTC.
        case Shape::Kind::DateTime: {
            const std::string text = reader.Text();
            const auto date = DateTime::ParseIso(text);
            if (!date) reader.Fail("\"" + text + "\" is no date");
            *static_cast<DateTime*>(value) = DateTime(date->Ticks(), DateTime::Kind::Utc);
            return;
        }
        // The record lies within its owner, so null isn't accepted, nothing is made and
        // AfterReading isn't called.
        case Shape::Kind::Inline: return ReadMembers(reader, shape.type(), value, form);
        case Shape::Kind::Shared: {
            if (reader.TakeNull()) {
                shape.setRecord(value, nullptr);
                return;
            }
            const Type& type = shape.type();
            if (!type.makeRecord) throw Error(type.fullName + " can't be made from JSON");
            Record* record = type.makeRecord();
            shape.setRecord(value, record);  // owns it from here on, also when reading fails
            // The offsets of the members count from the start of the whole object. The cast to
            // void* finds that start, even where the Record part lies further inside.
            ReadMembers(reader, type, dynamic_cast<void*>(record), form);
            // Comes last, when all members of the text are in place; it isn't reached if one of
            // them fails.
            record->AfterReading();
            return;
        }
        case Shape::Kind::Optional:
            // The old value goes first, so null leaves none. Otherwise add makes the place that
            // the element is read into.
            shape.reset(value, false);
            if (!reader.TakeNull()) Read(reader, *shape.element(), shape.add(value, nullptr), form);
            return;
        case Shape::Kind::Sequence:
            shape.reset(value, false);
            if (!reader.TakeNull()) ReadItems(reader, shape, value, form);
            return;
        case Shape::Kind::Map:
            shape.reset(value, false);
            if (!reader.TakeNull()) ReadEntries(reader, shape, value, form);
            return;
        case Shape::Kind::Any: *static_cast<Value*>(value) = ReadAny(reader); return;
        default: throw Error(std::string(shape.name) + " can't be read from JSON");
    }
}

}  // namespace

// Doesn't ask for the end of the text, because it also reads values in the middle of one, as in
// ReadGuidBytes. Who reads a whole text calls End afterwards.
void ReadJson(JsonReader& reader, const Shape& shape, void* value) { Read(reader, shape, value, Form::Wire); }
void ReadStoredJson(JsonReader& reader, const Shape& shape, void* value) {
    Read(reader, shape, value, Form::Stored);
}

Value ParseAnyJson(std::string_view bytes) {
    JsonReader reader(bytes);
    Value value = ReadAny(reader);
    reader.End();
    return value;
}

JsonObject ToSerializableDictionary(const Colour& colour) {
    return {{"r", colour.r}, {"g", colour.g}, {"b", colour.b}, {"a", colour.a}};
}

// ---------------------------------------------------------------- writing

void WriteJsonText(std::string& to, std::string_view text) {
    static constexpr char kDigits[] = "0123456789abcdef";
    to += '"';
    for (const char c : text) {
        switch (c) {
            case '"': to += "\\\""; break;
            case '\\': to += "\\\\"; break;
            case '\n': to += "\\n"; break;
            case '\r': to += "\\r"; break;
            case '\t': to += "\\t"; break;
            default:
                if (static_cast<unsigned char>(c) >= 0x20) {
                    to += c;
                } else {
                    to += "\\u00";
                    to += kDigits[c >> 4];
                    to += kDigits[c & 15];
                }
        }
    }
    to += '"';
}

namespace {

template <class N>
void WriteNumber(std::string& to, N number) {
    // to_chars would write inf or nan, which no JSON reader has to accept.
    if constexpr (std::is_floating_point_v<N>)
        if (!std::isfinite(number))
            throw RangeError("JSON has no form for a number that is infinite or none");
    // Without a precision, to_chars writes the shortest digits that read back as the same number,
    // at most 24 characters for a double and 20 for an int64_t.
    char text[40];
    to.append(text, std::to_chars(text, text + sizeof text, number).ptr);
}

// Most of a response are keys, ids and dates, in which nothing has to be escaped.
void WritePlainText(std::string& to, std::string_view text) {
    to += '"';
    to += text;
    to += '"';
}

void WriteGuid(std::string& to, const Guid& guid, Form form) {
    if (form != Form::Stored) return WritePlainText(to, guid.ToString());
    to += R"({"m_byteString":)";
    WriteJsonText(to, guid.IsValid() ? guid.ToString() : "");
    to += R"(,"m_bytes":[)";
    // The bytes go out in the order of memory, so the first three groups appear reversed against
    // the text: 01020304 begins with 4,3,2,1.
    for (const uint8_t byte : guid.ToByteArray()) {
        if (to.back() != '[') to += ',';
        WriteNumber(to, int{byte});
    }
    to += "]}";
}

void WriteMembers(std::string& to, const Type& type, const void* owner, Form form) {
    to += '{';
    type.ForEachField(
        const_cast<void*>(owner),
        [&](const Field& field, const void* value) {
            // A shape without exists has values that can't be absent. Complete lets the absent
            // ones through, and Write makes null of them.
            const bool isAbsent = field.shape->exists && !field.shape->exists(value);
            if (field.key.empty() || (isAbsent && form != Form::Complete)) return;
            // No value ends in an opening brace, so this holds only before the first member that
            // is really written, however many were left out before it.
            if (to.back() != '{') to += ',';
            WritePlainText(to, field.key);
            to += ':';
            Write(to, *field.shape, value, form);
        },
        true);
    to += '}';
}

// Keys are always texts, also numbers.
void WriteKey(std::string& to, const Shape& shape, const void* key) {
    std::string text;
    // The key is written on its own first to see whether it has quotes: 5 gets them and becomes
    // "5", a text keeps those it has. ReadEntries takes them off again for whole numbers.
    WriteJson(text, shape, key);
    to += text.starts_with('"') ? text : "\"" + text + "\"";
    to += ':';
}

void Write(std::string& to, const Shape& shape, const void* value, Form form) {
    switch (shape.kind) {
        case Shape::Kind::Bool: to += *static_cast<const bool*>(value) ? "true" : "false"; return;
        case Shape::Kind::Byte: return WriteNumber(to, int{*static_cast<const uint8_t*>(value)});
        case Shape::Kind::Int32: return WriteNumber(to, *static_cast<const int32_t*>(value));
        case Shape::Kind::Int64: return WriteNumber(to, *static_cast<const int64_t*>(value));
        case Shape::Kind::Float: return WriteNumber(to, *static_cast<const float*>(value));
        case Shape::Kind::Double: return WriteNumber(to, *static_cast<const double*>(value));
        case Shape::Kind::Text: return WriteJsonText(to, *static_cast<const std::string*>(value));
        // Written as its number, though ReadEnumeration takes names too.
        case Shape::Kind::Enumeration: return WriteNumber(to, shape.number(value));
        case Shape::Kind::Vector3:
        case Shape::Kind::Vector4:
            for (int i = 0; i < (shape.kind == Shape::Kind::Vector3 ? 3 : 4); ++i) {
                to += i == 0 ? '[' : ',';
                WriteNumber(to, static_cast<const float*>(value)[i]);
            }
            to += ']';
            return;
        case Shape::Kind::Colour: return WriteJsonText(to, static_cast<const Colour*>(value)->ToHex());
        case Shape::Kind::Guid: return WriteGuid(to, *static_cast<const Guid*>(value), form);
        case Shape::Kind::DateTime:
            return WritePlainText(
                to, DateTime(static_cast<const DateTime*>(value)->Ticks(), DateTime::Kind::Utc).ToIso());
        case Shape::Kind::Inline: return WriteMembers(to, shape.type(), value, form);
        case Shape::Kind::Shared: {
            Record* record = shape.record(value);
            if (!record) {
                to += "null";
                return;
            }
            // Has to run before the members are written, so that they show what it changes. The
            // type is then asked of the record itself, so a derived one is written with its own
            // fields.
            record->BeforeWriting();
            return WriteMembers(to, record->GetType(), dynamic_cast<void*>(record), form);
        }
        case Shape::Kind::Optional:
            if (shape.exists(value))
                Write(to, *shape.element(), shape.item(value, 0), form);
            else
                to += "null";
            return;
        case Shape::Kind::Sequence:
            // A list that isn't there becomes null and an empty one [], the difference that Read
            // keeps with its two calls of reset.
            if (!shape.exists(value)) {
                to += "null";
                return;
            }
            to += '[';
            for (size_t i = 0; i < shape.count(value); ++i) {
                if (i > 0) to += ',';
                Write(to, *shape.element(), shape.item(value, i), form);
            }
            to += ']';
            return;
        case Shape::Kind::Map:
            if (!shape.exists(value)) {
                to += "null";
                return;
            }
            to += '{';
            for (size_t i = 0; i < shape.count(value); ++i) {
                if (i > 0) to += ',';
                WriteKey(to, *shape.key, shape.keyAt(value, i));
                Write(to, *shape.element(), shape.item(value, i), form);
            }
            to += '}';
            return;
        case Shape::Kind::Any: {
            const Value& any = *static_cast<const Value*>(value);
            if (any.IsNothing())
                to += "null";
            else
                Write(to, *any.GetShape(), any.Data(), form);
            return;
        }
        default: throw Error(std::string(shape.name) + " can't be written as JSON");
    }
}

std::string TextOf(const Record& record, Form form) {
    std::string text;
    // BeforeWriting isn't const, so the cast lets it change a record that the caller handed over
    // as const. The outermost record needs the call here, because Write makes it only for shared
    // records further inside.
    const_cast<Record&>(record).BeforeWriting();
    WriteMembers(text, record.GetType(), dynamic_cast<const void*>(&record), form);
    return text;
}

}  // namespace

void WriteJson(std::string& to, const Shape& shape, const void* value) {
    Write(to, shape, value, Form::Wire);
}

std::string ToJson(const Value& value) {
    std::string text;
    WriteJson(text, ShapeOf<Value>(), &value);
    return text;
}

std::string ToJson(const Record& record) { return TextOf(record, Form::Wire); }
std::string ToCompleteJson(const Record& record) { return TextOf(record, Form::Complete); }
std::string ToStoredJson(const Record& record) { return TextOf(record, Form::Stored); }

}  // namespace torvex
