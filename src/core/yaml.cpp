/*
 * Reads YAML into registered values and writes them back. Parser turns libyaml's event stream into
 * a tree of Yaml nodes and throws ContentError on bad syntax. YamlReader then walks that tree
 * alongside a Shape and fills memory through it; a misfit is reported with its line and reading
 * goes on with the next member. While it descends, m_trail holds the way from the outermost value
 * to the current one, so each push needs its pop. Writing runs the other way: Flow prints a value
 * by its shape, and fields that print the same as in a new object are left out.
 */
#include "core/yaml.h"

#include <yaml.h>

#include <charconv>

namespace torvex {
namespace {

// Pulls one event at a time; m_event is the current one and belongs to this object until the next
// call of Next. The text and the file name are referred to, not copied, so both must outlive the
// parser.
class Parser {
public:
    Parser(std::string_view text, const std::string& file) : m_text(text), m_file(file) {
        yaml_parser_initialize(&m_parser);
        yaml_parser_set_encoding(&m_parser, YAML_UTF8_ENCODING);
        yaml_parser_set_input_string(&m_parser, reinterpret_cast<const unsigned char*>(text.data()),
                                     text.size());
    }
    // A copy would share libyaml's buffers, and both destructors would free them.
    Parser(const Parser&) = delete;
    ~Parser() {
        // The event starts zeroed, so deleting it is valid even if nothing was parsed. This also
        // runs when Fail throws out of ReadDocument.
        yaml_event_delete(&m_event);
        yaml_parser_delete(&m_parser);
    }

    // The first document. An empty file has none.
    Yaml ReadDocument() {
        Next();  // the stream begins
        Next();
        if (m_event.type != YAML_DOCUMENT_START_EVENT) return {};
        Next();
        return ReadNode();
    }

private:
    void Next() {
        // The library overwrites the event without freeing it, so the old one has to go first.
        yaml_event_delete(&m_event);
        if (yaml_parser_parse(&m_parser, &m_event)) return;
        const auto offset = static_cast<std::ptrdiff_t>(std::min(m_parser.problem_offset, m_text.size()));
        const size_t line =
            m_parser.error == YAML_READER_ERROR
                ? static_cast<size_t>(std::count(m_text.begin(), m_text.begin() + offset, '\n'))
                : m_parser.problem_mark.line;
        Fail(line, m_parser.problem);
    }
    // Takes the line counted from 0, as libyaml does, and prints it counted from 1.
    [[noreturn]] void Fail(size_t line, const std::string& what) const {
        throw ContentError(m_file + ":" + std::to_string(line + 1) + ": " + what);
    }

    // Begins at the node's first event and ends at its last.
    Yaml ReadNode() {
        // The caller must have loaded the node's first event. On return m_event is still the
        // node's last event, so the caller has to call Next before it reads on.
        Yaml node;
        node.line = static_cast<int>(m_event.start_mark.line) + 1;
        std::string anchor;
        switch (m_event.type) {
            case YAML_ALIAS_EVENT: {
                // An alias yields a copy of the anchored node, with the line numbers of the place
                // where it was first written. A node is recorded only once it is complete, so an
                // alias to a node from within itself isn't found, and the tree can't become
                // endless.
                const auto known = m_anchors.find(TextOf(m_event.data.alias.anchor));
                if (known == m_anchors.end()) Fail(m_event.start_mark.line, "nothing has this anchor");
                return known->second;
            }
            case YAML_SCALAR_EVENT: {
                const auto& scalar = m_event.data.scalar;
                anchor = TextOf(scalar.anchor);
                const std::string_view text(reinterpret_cast<const char*>(scalar.value), scalar.length);
                static constexpr std::string_view kNothing[] = {"", "~", "null", "Null", "NULL"};
                // Only unquoted words mean nothing: ~ breaks off here with kind Nothing, while "~"
                // in quotes stays a text. The break still leads to the anchor below, so an empty
                // node can be anchored too.
                if (scalar.style == YAML_PLAIN_SCALAR_STYLE && std::ranges::count(kNothing, text) > 0) break;
                node.kind = Yaml::Kind::Text;
                node.text = text;
                break;
            }
            case YAML_SEQUENCE_START_EVENT:
                anchor = TextOf(m_event.data.sequence_start.anchor);
                node.kind = Yaml::Kind::Sequence;
                // The first Next steps from the sequence's start to its first item or its end; the
                // later ones step past the last event of the item just read.
                for (Next(); m_event.type != YAML_SEQUENCE_END_EVENT; Next())
                    node.items.push_back(ReadNode());
                break;
            // Where a node is due, libyaml sends an alias, a scalar, or the start of a sequence or
            // map, so a map is what remains.
            default:
                anchor = TextOf(m_event.data.mapping_start.anchor);
                node.kind = Yaml::Kind::Map;
                for (Next(); m_event.type != YAML_MAPPING_END_EVENT; Next()) {
                    // A key is read as a node like any other, but just its text is kept. Repeated
                    // keys stay as separate entries.
                    std::string key = ReadNode().text;
                    Next();
                    node.entries.emplace_back(std::move(key), ReadNode());
                }
        }
        // An anchor used again replaces the earlier node for the aliases that follow.
        if (!anchor.empty()) m_anchors[anchor] = node;
        return node;
    }
    static std::string TextOf(const yaml_char_t* text) {
        return text ? reinterpret_cast<const char*>(text) : "";
    }

    const std::string_view m_text;
    const std::string& m_file;
    yaml_parser_t m_parser;
    yaml_event_t m_event{};
    std::map<std::string, Yaml> m_anchors;
};

template <class N>
bool ToNumber(std::string_view text, N& number) {
    // std::from_chars accepts no leading plus, so "+5" has to lose it first.
    if (text.starts_with('+')) text.remove_prefix(1);
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be used up, so "12px" fails. A number beyond the target's range fails as
    // well, such as 300 for a byte.
    return error == std::errc() && end == text.data() + text.size();
}

std::string NumberText(double value, bool single) {
    char text[40];
    // to_chars picks the shortest digits that read back as the same number. A float must be
    // narrowed first: 0.1f would otherwise be printed with the digits of its double,
    // 0.10000000149011612.
    const auto end = single ? std::to_chars(text, text + sizeof text, static_cast<float>(value))
                            : std::to_chars(text, text + sizeof text, value);
    // to_chars writes no terminating zero, so the end pointer sets the length.
    return {text, end.ptr};
}

std::vector<std::string> NamesOf(const EnumDescription& description) {
    std::vector<std::string> names;
    for (const auto& [name, value] : description.Members()) names.push_back(name);
    return names;
}

// The tail of a refusal: a wrong m_csh could add "; m_cash?". It is empty when no name is near
// enough.
std::string Meant(std::string_view wanted, const std::vector<std::string>& names) {
    const auto nearest = NearestName(wanted, names);
    return nearest ? "; " + *nearest + "?" : "";
}

}  // namespace

const Yaml* Yaml::Find(std::string_view key) const {
    // Of repeated keys the first one wins. The pointer leads into this node and lasts no longer
    // than its entries.
    for (const auto& [name, value] : entries)
        if (name == key) return &value;
    return nullptr;
}

Yaml ParseYaml(std::string_view text, const std::string& file) { return Parser(text, file).ReadDocument(); }

void* Trail::From(void* field) const {
    // Each step starts from the address the last one gave. With item 2 followed by a member at
    // offset 8, the field becomes the address of its item 2, then that address plus 8. Steps hold
    // indexes and offsets instead of addresses, so they can be applied again after a container has
    // moved its items.
    for (const Step& step : steps)
        field =
            step.container ? step.container->item(field, step.place) : static_cast<char*>(field) + step.place;
    return field;
}

// The result is false in each case, so that callers can report and fail in a single return.
bool YamlReader::Refuse(const Yaml& from, const std::string& what) {
    m_report(from.line, what);
    return false;
}

bool YamlReader::Read(const Yaml& from, const Shape& shape, void* value) {
    // The target's type decides what fits, since ToNumber parses straight into it. The failure is
    // reported here, so callers just pass the result on.
    const auto number = [&](auto& target) {
        return (from.IsText() && ToNumber(from.text, target)) ||
               Refuse(from, "\"" + from.text + "\" is no number that fits");
    };
    switch (shape.kind) {
        case Shape::Kind::Bool:
            if (!from.IsText() || (from.text != "true" && from.text != "false"))
                return Refuse(from, "\"" + from.text + "\" is neither true nor false");
            *static_cast<bool*>(value) = from.text == "true";
            return true;
        case Shape::Kind::Byte: return number(*static_cast<uint8_t*>(value));
        case Shape::Kind::Int32: return number(*static_cast<int32_t*>(value));
        case Shape::Kind::Int64: return number(*static_cast<int64_t*>(value));
        case Shape::Kind::Float: return number(*static_cast<float*>(value));
        case Shape::Kind::Double: return number(*static_cast<double*>(value));
        case Shape::Kind::Text:
            // A node of kind Nothing has an empty text, so ~ or a missing value makes the string
            // empty.
            if (!from.IsText() && !from.IsNothing()) return Refuse(from, "a text is expected");
            *static_cast<std::string*>(value) = from.text;
            return true;
        case Shape::Kind::Asset: *shape.assetName(value) = from.text; return true;
        case Shape::Kind::Enumeration: {
            const auto member = shape.enumeration->Find(from.text);
            if (!member)
                return Refuse(from, shape.enumeration->Name() + " has no member " + from.text +
                                        Meant(from.text, NamesOf(*shape.enumeration)));
            shape.setNumber(value, *member);
            return true;
        }
        case Shape::Kind::Guid: {
            const auto guid = Guid::Parse(from.text);
            if (!guid) return Refuse(from, "\"" + from.text + "\" is no GUID");
            *static_cast<Guid*>(value) = *guid;
            return true;
        }
        case Shape::Kind::DateTime: {
            const auto date = DateTime::ParseIso(from.text);
            if (!date) return Refuse(from, "\"" + from.text + "\" is no date such as 2026-12-24T18:30:00Z");
            *static_cast<DateTime*>(value) = *date;
            return true;
        }
        case Shape::Kind::Duration: {
            // Durations are written as seconds, with fractions allowed: 1.5 is one and a half
            // seconds.
            double seconds = 0;
            if (!number(seconds)) return false;
            *static_cast<Duration*>(value) = Duration::FromSeconds(seconds);
            return true;
        }
        // The vectors are filled as consecutive floats beginning at x, so their members must stay
        // in that order without gaps.
        case Shape::Kind::Vector2: return ReadNumbers(from, shape, &static_cast<Vector2*>(value)->x, 2);
        case Shape::Kind::Vector3: return ReadNumbers(from, shape, &static_cast<Vector3*>(value)->x, 3);
        case Shape::Kind::Vector4: return ReadNumbers(from, shape, &static_cast<Vector4*>(value)->x, 4);
        case Shape::Kind::Quaternion: {  // written as Euler angles
            // Read into a local first, so a refusal leaves the quaternion as it was.
            Vector3 angles(0);
            if (!ReadNumbers(from, shape, &angles.x, 3)) return false;
            *static_cast<Quaternion*>(value) = FromEuler(angles);
            return true;
        }
        case Shape::Kind::Colour: {
            // In YAML a # after a space begins a comment, so a colour has to be quoted in the
            // file; Flow writes it that way.
            const auto colour = Colour::FromHex(from.text);
            if (!colour) return Refuse(from, "\"" + from.text + "\" is no colour such as \"#ff4a3c\"");
            *static_cast<Colour*>(value) = *colour;
            return true;
        }
        case Shape::Kind::Curve: return ReadCurve(from, *static_cast<Curve*>(value));
        case Shape::Kind::Inline:
            if (from.kind != Yaml::Kind::Map)
                return Refuse(from, "members of " + shape.type().name + " are expected");
            // Members that aren't mentioned keep their present values. Refused members are
            // reported one by one, and the object still counts as read; its hook runs after the
            // last member.
            ReadMembers(from, shape.type(), value);
            if (shape.afterReading) shape.afterReading(value);
            return true;
        case Shape::Kind::Shared: return ReadRecord(from, shape, value);
        case Shape::Kind::Reference:
            if (!onReference) return Refuse(from, "a reference can't stand here");
            // The value itself isn't touched. The handler gets the name and the trail, with which
            // Trail::From can find the place later.
            onReference(from, shape, m_trail);
            return true;
        case Shape::Kind::Optional:
            shape.reset(value, false);
            // After the reset, ~ leaves the optional empty; anything else is read into a newly
            // added element.
            return from.IsNothing() || Read(from, *shape.element(), shape.add(value, nullptr));
        case Shape::Kind::Sequence: return ReadItems(from, shape, value);
        case Shape::Kind::Map: return ReadEntries(from, shape, value);
        case Shape::Kind::Any: {
            Value& any = *static_cast<Value*>(value);
            // The order decides the type. Whole numbers come first because 5 would also pass as a
            // float; 5.5 fails as int32_t and becomes a float, and so does 3000000000, which is
            // too large for one. What is neither number nor flag is kept as text.
            if (int32_t whole; ToNumber(from.text, whole))
                any = whole;
            else if (float real; ToNumber(from.text, real))
                any = real;
            else if (from.text == "true" || from.text == "false")
                any = from.text == "true";
            else
                any = from.text;
            return true;
        }
        case Shape::Kind::Opaque: break;
    }
    return Refuse(from, std::string(shape.name) + " can't be written in a file");
}

bool YamlReader::ReadNumbers(const Yaml& from, const Shape& shape, float* numbers, size_t count) {
    // A node that is no sequence has no items, so this refuses it too.
    if (from.items.size() != count)
        return Refuse(from, std::string(shape.name) + " takes " + std::to_string(count) + " numbers");
    // Collected here and copied at the end, so that one bad number leaves the target unchanged.
    // The array limits count to 4.
    std::array<float, 4> read{};
    for (size_t i = 0; i < count; ++i)
        if (!ToNumber(from.items[i].text, read[i]))
            return Refuse(from.items[i], "\"" + from.items[i].text + "\" is no number");
    std::copy_n(read.begin(), count, numbers);
    return true;
}

bool YamlReader::ReadCurve(const Yaml& from, Curve& curve) {
    curve.keys.clear();
    for (const Yaml& item : from.items) {
        Vector2 key(0);
        if (!ReadNumbers(item, ShapeOf<Vector2>(), &key.x, 2)) return false;
        // Equal times are allowed, which makes a jump possible: [1, 0], [1, 5] passes, but [1, 0],
        // [0.5, 5] is refused.
        if (!curve.keys.empty() && key.x < curve.keys.back().time)
            return Refuse(item, "a curve's keys must follow in time");
        curve.keys.push_back({key.x, key.y});
    }
    return !curve.keys.empty() || Refuse(from, "a curve is a list of [time, value] with one key or more");
}

bool YamlReader::ReadItems(const Yaml& from, const Shape& shape, void* value) {
    if (from.kind != Yaml::Kind::Sequence) return Refuse(from, "a list is expected");
    shape.reset(value, true);
    for (const Yaml& item : from.items) {
        void* place = shape.add(value, nullptr);
        // The item just added is the last, hence count - 1. A refused item keeps its place in the
        // list, so the later ones keep the indexes they have in the file.
        m_trail.steps.push_back({&shape, shape.count(value) - 1});
        Read(item, *shape.element(), place);
        m_trail.steps.pop_back();
    }
    return true;
}

bool YamlReader::ReadEntries(const Yaml& from, const Shape& shape, void* value) {
    if (from.kind != Yaml::Kind::Map) return Refuse(from, "keys with values are expected");
    shape.reset(value, true);
    for (const auto& [name, entry] : from.entries) {
        const std::shared_ptr<void> key = shape.key->make();
        // The key's text is wrapped in a node so that Read can convert it like a value, which lets
        // keys be numbers or enumeration members. It borrows the entry's line for reports.
        Yaml written;
        written.kind = Yaml::Kind::Text;
        written.text = name;
        written.line = entry.line;
        if (!Read(written, *shape.key, key.get())) continue;
        const size_t known = shape.count(value);
        void* place = shape.add(value, key.get());
        // If the count hasn't grown, the key was there already. Keys are compared after
        // conversion, so 1 and +1 are the same int32_t key. The second entry's value isn't read.
        if (shape.count(value) == known) {
            Refuse(entry, "the key " + name + " stands here twice");
            continue;
        }
        m_trail.steps.push_back({&shape, shape.count(value) - 1});
        Read(entry, *shape.element(), place);
        m_trail.steps.pop_back();
    }
    return true;
}

// A record of another type than the field's own names it: {RaceReward: {m_cash: 100}}.
bool YamlReader::ReadRecord(const Yaml& from, const Shape& shape, void* value) {
    if (from.IsNothing()) return shape.setRecord(value, nullptr);
    const Type* type = &shape.type();
    const Yaml* members = &from;
    // A single key counts as a type's name only if the declared type has no such field and the
    // named type is of its kind. Otherwise the map is taken as members, and a wrong name is then
    // reported there as an unknown field.
    if (from.entries.size() == 1 && !type->FindField(from.entries[0].first))
        if (const Type* named = FindType(from.entries[0].first); named && named->Is(*type)) {
            type = named;
            members = &from.entries[0].second;
        }
    if (!type->makeRecord) return Refuse(from, type->name + " needs the name of one of its kinds");
    Record* record = type->makeRecord();
    shape.setRecord(value, record);
    // Inside the record the trail begins anew and references are refused. Both are put back
    // afterwards, so records nested in records each restore the state of the level around them.
    const Trail outer =
        std::exchange(m_trail, {});  // records are shared by all copies, so no reference can lie in them
    const auto references = std::exchange(onReference, nullptr);
    // Offsets count from the start of the whole object. A Record pointer may point to a part
    // inside it; dynamic_cast to void* gives the start.
    ReadMembers(*members, *type, dynamic_cast<void*>(record));
    record->AfterReading();
    onReference = references;
    m_trail = outer;
    return true;
}

void YamlReader::ReadMembers(const Yaml& from, const Type& type, void* owner) {
    for (const auto& [name, entry] : from.entries) {
        void* holder = owner;
        // FindField may move holder to the base part that declares the field, and In then works
        // from there.
        const Field* field = type.FindField(name, &holder);
        if (!field) {
            std::vector<std::string> names;
            for (const Type* t = &type; t; t = t->base)
                for (const Field& known : t->fields) names.push_back(known.name);
            Refuse(entry, type.name + " has no field " + name + Meant(name, names));
            continue;
        }
        void* place = field->In(holder);
        // The offset counts from owner, not from holder: a field 8 bytes into a base part that
        // lies at 16 gives 24. Trail::From starts at the outer object and knows nothing of base
        // parts.
        m_trail.steps.push_back(
            {nullptr, static_cast<size_t>(static_cast<char*>(place) - static_cast<char*>(owner))});
        Read(entry, *field->shape, place);
        m_trail.steps.pop_back();
    }
}

// ---------------------------------------------------------------- writing

std::string YamlText(std::string_view text) {
    // Empty text needs quotes because it would be read back as nothing. The cast is needed since
    // isalnum is undefined for negative values, which the bytes of UTF-8 letters can be.
    const bool plain = !text.empty() && std::all_of(text.begin(), text.end(), [](char c) {
        return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '.' || c == '/';
    });
    // Unquoted, null would be read back as nothing, and YAML 1.1 takes the others as flags.
    static constexpr std::string_view kWords[] = {"true", "false", "null", "yes", "no",
                                                  "on",   "off",   "y",    "n"};
    if (plain && std::find(std::begin(kWords), std::end(kWords), text) == std::end(kWords))
        return std::string(text);

    std::string quoted = "\"";
    for (const char c : text) {
        if (c == '"' || c == '\\') quoted += '\\';
        // A raw line break inside quotes would be folded into a space when read, so it is written
        // as \n.
        if (c == '\n')
            quoted += "\\n";
        else
            quoted += c;
    }
    return quoted + "\"";
}

namespace {

// Declared ahead because Flow and Members call each other for nested objects.
std::string Members(const Type& type, const void* owner);

std::string Numbers(const float* numbers, size_t count) {
    std::string text = "[";
    for (size_t i = 0; i < count; ++i) text += (i ? ", " : "") + NumberText(numbers[i], true);
    return text + "]";
}

// A value on one line.
std::string Flow(const Shape& shape, const void* value) {
    switch (shape.kind) {
        case Shape::Kind::Bool: return *static_cast<const bool*>(value) ? "true" : "false";
        case Shape::Kind::Byte: return std::to_string(*static_cast<const uint8_t*>(value));
        case Shape::Kind::Int32: return std::to_string(*static_cast<const int32_t*>(value));
        case Shape::Kind::Int64: return std::to_string(*static_cast<const int64_t*>(value));
        case Shape::Kind::Float: return NumberText(*static_cast<const float*>(value), true);
        case Shape::Kind::Double: return NumberText(*static_cast<const double*>(value), false);
        case Shape::Kind::Text: return YamlText(*static_cast<const std::string*>(value));
        case Shape::Kind::Asset: return YamlText(*shape.assetName(const_cast<void*>(value)));
        case Shape::Kind::Enumeration: {
            // Reading goes by names, so a number without one can't be written and throws.
            const std::string* name = shape.enumeration->NameOf(shape.number(value));
            if (!name)
                throw RangeError(shape.enumeration->Name() + " has no name for " +
                                 std::to_string(shape.number(value)));
            return *name;
        }
        case Shape::Kind::Guid: return YamlText(static_cast<const Guid*>(value)->ToString());
        case Shape::Kind::DateTime: return YamlText(static_cast<const DateTime*>(value)->ToIso());
        case Shape::Kind::Duration:
            return NumberText(static_cast<const Duration*>(value)->TotalSeconds(), false);
        case Shape::Kind::Vector2: return Numbers(&static_cast<const Vector2*>(value)->x, 2);
        case Shape::Kind::Vector3: return Numbers(&static_cast<const Vector3*>(value)->x, 3);
        case Shape::Kind::Vector4: return Numbers(&static_cast<const Vector4*>(value)->x, 4);
        case Shape::Kind::Quaternion: {
            const Vector3 angles = ToEuler(*static_cast<const Quaternion*>(value));
            return Numbers(&angles.x, 3);
        }
        case Shape::Kind::Colour: return "\"" + static_cast<const Colour*>(value)->ToHex() + "\"";
        case Shape::Kind::Curve: {
            std::string text = "[";
            for (const Curve::Key& key : static_cast<const Curve*>(value)->keys)
                text += (text.size() > 1 ? ", " : "") + Numbers(&key.time, 2);
            return text + "]";
        }
        case Shape::Kind::Inline:
            // The hook may change the object before its fields are printed, hence the const_cast.
            if (shape.beforeWriting) shape.beforeWriting(const_cast<void*>(value));
            return "{" + Members(shape.type(), value) + "}";
        case Shape::Kind::Shared: {
            Record* record = shape.record(value);
            if (!record) return "~";
            record->BeforeWriting();
            const std::string members = "{" + Members(record->GetType(), dynamic_cast<void*>(record)) + "}";
            // The type's name is added only when the record is of another type than the field
            // declares; ReadRecord looks for that very form.
            return &record->GetType() == &shape.type() ? members
                                                       : "{" + record->GetType().name + ": " + members + "}";
        }
        case Shape::Kind::Optional:
            return shape.exists(value) ? Flow(*shape.element(), shape.item(value, 0)) : "~";
        case Shape::Kind::Sequence: {
            std::string text = "[";
            for (size_t i = 0; i < shape.count(value); ++i)
                text += (i ? ", " : "") + Flow(*shape.element(), shape.item(value, i));
            return text + "]";
        }
        case Shape::Kind::Map: {
            std::string text = "{";
            for (size_t i = 0; i < shape.count(value); ++i)
                text += (i ? ", " : "") + Flow(*shape.key, shape.keyAt(value, i)) + ": " +
                        Flow(*shape.element(), shape.item(value, i));
            return text + "}";
        }
        case Shape::Kind::Any: {
            const Value& any = *static_cast<const Value*>(value);
            return any.IsNothing() ? "~" : Flow(*any.GetShape(), any.Data());
        }
        case Shape::Kind::Reference:
        case Shape::Kind::Opaque: break;
    }
    // Unlike reading, writing stops at a kind it can't express.
    throw Error(std::string(shape.name) + " can't be written in a file");
}

// What a new object of the type would write, so that only differences are kept.
OrderedMap<std::string, std::string> Defaults(const Type& type) {
    OrderedMap<std::string, std::string> defaults;
    // A type that can't be created has no defaults, so its callers find nothing to compare with
    // and leave no field out for being normal.
    if (!type.makeRecord) return defaults;
    const Shared<Record> fresh(type.makeRecord());
    type.ForEachField(dynamic_cast<void*>(fresh.Get()), [&](const Field& field, const void* value) {
        defaults.Set(field.name, Flow(*field.shape, value));
    });
    return defaults;
}

std::string Members(const Type& type, const void* owner) {
    const auto defaults = Defaults(type);
    std::string text;
    type.ForEachField(const_cast<void*>(owner), [&](const Field& field, const void* value) {
        // Optional parts that hold nothing are left out altogether, instead of being written as ~.
        const bool isAbsent =
            field.shape->exists && field.shape->kind != Shape::Kind::Reference && !field.shape->exists(value);
        if (isAbsent) return;
        const std::string written = Flow(*field.shape, value);
        const std::string* normal = defaults.Find(field.name);
        // Printed texts are compared, not values. If a new object prints m_cash as 0, then 0 is
        // dropped and 100 gives "m_cash: 100".
        if (!normal || *normal != written) text += (text.empty() ? "" : ", ") + field.name + ": " + written;
    });
    return text;
}

}  // namespace

std::string WriteYaml(const Type& type, const void* owner, int indent) {
    const auto defaults = Defaults(type);
    const std::string space(static_cast<size_t>(indent), ' ');
    std::string text;
    // Each field takes one line of its own, with nested values in Flow's one-line form: an indent
    // of 2 gives "  m_cash: 100". Here an empty optional is written as ~ when a new object's
    // differs.
    type.ForEachField(const_cast<void*>(owner), [&](const Field& field, const void* value) {
        const std::string written = Flow(*field.shape, value);
        const std::string* normal = defaults.Find(field.name);
        if (!normal || *normal != written) text += space + field.name + ": " + written + "\n";
    });
    return text;
}

}  // namespace torvex
