/*
 * Rewrites the shorthands in a component's template fields into the plain fields that they stand
 * for, and colour names into hex text, using one lazily loaded tree of design tokens. Expand
 * copies the written fields into a Fields object, lets the steps for that kind of component take
 * shorthands out and imply plain fields, and resolves colours last, so that implied fields are
 * covered too. Faults go to the caller's report with the line of the shorthand, and the work goes
 * on. Code that asks for a single colour or number uses the same tree, but gets a log entry and a
 * stand-out value instead.
 */
#include "engine/uikit/styles.h"

#include <charconv>

#include "core/files.h"
#include "core/log.h"
#include "engine/resource/resources.h"

namespace torvex {
namespace {

using Report = YamlReader::Report;

// ---------------------------------------------------------------- tokens

const Yaml& Tokens() {
    // Loaded on first use and then kept. While the tree is still nothing, as when no file is
    // found, the next call looks again.
    static Yaml tokens;
    if (tokens.IsNothing())
        if (const std::string file = Resources::PathOf("ui", "tokens"); !file.empty())
            tokens = ParseYaml(ReadFile(file).value_or(""), file);
    return tokens;
}

// "type.size.body"; an empty value when there is no such token.
const Yaml& Token(std::string_view path) {
    // The reference stays valid after the call because both the tree and the empty value are
    // static. An empty path gives the whole tree.
    static const Yaml kNone;
    const Yaml* token = &Tokens();
    while (token && !path.empty()) {
        // Without a further dot the rest of the path is the last key, and removing it ends the
        // loop.
        const size_t dot = std::min(path.find('.'), path.size());
        token = token->Find(path.substr(0, dot));
        path.remove_prefix(std::min(dot + 1, path.size()));
    }
    return token ? *token : kNone;
}

std::vector<std::string> NamesIn(const Yaml& group, const std::string& prefix = "") {
    std::vector<std::string> names;
    for (const auto& [name, value] : group.entries) names.push_back(prefix + name);
    return names;
}

std::string Unknown(const std::string& kind, const std::string& name, const std::vector<std::string>& known) {
    const auto nearest = NearestName(name, known);
    return "there is no " + kind + " " + name + (nearest ? "; " + *nearest + "?" : "");
}

// The whole text has to be a number: "12px", a leading blank or an empty text gives nothing.
std::optional<float> ToNumber(std::string_view text) {
    float number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

// Made-up values carry the line of the shorthand, so that a later fault in them still points into
// the template.
Yaml Text(std::string text, int line) {
    return {.kind = Yaml::Kind::Text, .text = std::move(text), .line = line};
}

Yaml Numbers(std::initializer_list<float> numbers, int line) {
    Yaml list{.kind = Yaml::Kind::Sequence, .line = line};
    for (const float number : numbers) list.items.push_back(Text(std::to_string(number), line));
    return list;
}

// ---------------------------------------------------------------- colours

std::optional<Colour> FindColour(std::string_view name) {
    // "bone 25%" has its blank at 4 and 8 signs, so 8 - 4 - 2 = 2 signs are read after the blank:
    // "25", an alpha of 0.25. The part before the blank is looked up as a name of its own.
    if (const size_t blank = name.find(' '); blank != name.npos && name.ends_with('%')) {
        const auto colour = FindColour(name.substr(0, blank));
        const auto percent = ToNumber(name.substr(blank + 1, name.size() - blank - 2));
        return colour && percent ? std::optional(colour->WithAlpha(*percent / 100)) : std::nullopt;
    }
    // A name in "colour" hides the same one in "palette". Grounds keep their prefix, since the
    // whole name is then the path from the root of the tree.
    const Yaml* token = Token("colour").Find(name);
    if (!token) token = Token("palette").Find(name);
    if (!token && name.starts_with("ground.")) token = &Token(name);
    if (!token) return std::nullopt;

    // A token is either the hex text itself or a group with "colour" and perhaps "alpha". The
    // inner colour must be hex; it isn't looked up as another name. An alpha that is no number
    // counts as 1.
    const Yaml *base = token->Find("colour"), *alpha = token->Find("alpha");
    const auto colour = Colour::FromHex((base ? base : token)->text);
    return colour && alpha ? colour->WithAlpha(ToNumber(alpha->text).value_or(1)) : colour;
}

std::string UnknownColour(std::string_view name) {
    std::vector<std::string> names = NamesIn(Token("colour"));
    for (const std::string& other : NamesIn(Token("palette"))) names.push_back(other);
    for (const std::string& other : NamesIn(Token("ground"), "ground.")) names.push_back(other);
    return Unknown("colour", std::string(name), names);
}

// Wherever the field holds colours: itself, in a list, a map or a struct.
void ResolveColours(Yaml& value, const Shape& shape, const Report& report) {
    switch (shape.kind) {
        case Shape::Kind::Colour:
            // Hex text stays as written, also when it is malformed after its "#"; only names are
            // replaced.
            if (!value.IsText() || value.text.starts_with('#') || Colour::FromHex(value.text)) return;
            if (const auto colour = FindColour(value.text)) {
                value.text = colour->ToHex();
            } else {
                report(value.line, UnknownColour(value.text));
                // After the report a valid colour takes the name's place, so the rest of the
                // component can still be read.
                value.text = "#FF00FF";
            }
            return;
        case Shape::Kind::Optional: return ResolveColours(value, *shape.element(), report);
        case Shape::Kind::Sequence:
            for (Yaml& item : value.items) ResolveColours(item, *shape.element(), report);
            return;
        case Shape::Kind::Map:
            for (auto& [key, item] : value.entries) ResolveColours(item, *shape.element(), report);
            return;
        case Shape::Kind::Inline:
            for (auto& [key, item] : value.entries)
                if (const Field* field = shape.type().FindField(key))
                    ResolveColours(item, *field->shape, report);
            return;
        default: return;
    }
}

// ---------------------------------------------------------------- shorthands

// The fields of one component. What is written out wins over what a shorthand implies.
class Fields {
public:
    // The report is kept by reference and has to outlive this object.
    Fields(Yaml written, const Report& report) : m_fields(std::move(written)), m_report(report) {}

    // Removes the key and hands over its value. The copy comes first because the found pointer
    // leads into the entries that are erased.
    std::optional<Yaml> Take(std::string_view key) {
        const Yaml* found = m_fields.Find(key);
        if (!found) return std::nullopt;
        Yaml value = *found;
        std::erase_if(m_fields.entries, [&](const auto& entry) { return entry.first == key; });
        return value;
    }
    // The pointer leads into the entries, so don't use it after a Take or an Imply.
    const Yaml* Find(std::string_view key) const { return m_fields.Find(key); }
    // Adds only what is missing. Of two steps that imply the same field, the earlier one therefore
    // wins.
    void Imply(const std::string& key, Yaml value) {
        if (!Find(key)) m_fields.entries.emplace_back(key, std::move(value));
    }
    void Fault(const Yaml& at, const std::string& what) const { m_report(at.line, what); }
    Yaml& All() { return m_fields; }

private:
    Yaml m_fields;
    const Report& m_report;
};

// One number stands for all N, so 8 becomes {8, 8, 8, 8}; a list needs exactly N. One unreadable
// number voids the whole.
template <size_t N>
std::optional<std::array<float, N>> ReadNumbers(const Yaml* from) {
    if (!from || (!from->IsText() && from->items.size() != N)) return std::nullopt;
    std::array<float, N> numbers{};
    for (size_t i = 0; i < N; ++i) {
        const auto number = ToNumber((from->IsText() ? *from : from->items[i]).text);
        if (!number) return std::nullopt;
        numbers[i] = *number;
    }
    return numbers;
}

// Replaces a named anchor by its four numbers; an anchor written as a list stays. The implied
// pivot is the middle of the anchor: {0, 1, 1, 1} gives (0.5, 1). An unknown name is reported and
// leaves no anchor behind.
void ExpandAnchor(Fields& fields) {
    const Yaml* name = fields.Find("anchor");
    if (!name || !name->IsText()) return;
    const Yaml written = *fields.Take("anchor");
    const auto anchor = ReadNumbers<4>(Token("anchor").Find(written.text));
    if (!anchor) return fields.Fault(written, Unknown("anchor", written.text, NamesIn(Token("anchor"))));

    const auto [left, bottom, right, top] = *anchor;
    fields.Imply("anchor", Numbers({left, bottom, right, top}, written.line));
    fields.Imply("pivot", Numbers({(left + right) / 2, (bottom + top) / 2}, written.line));
}

// Along a stretched axis both insets count; along another, the one of the edge that it is anchored to.
void ExpandInset(Fields& fields) {
    const std::optional<Yaml> written = fields.Take("inset");
    if (!written) return;
    const int line = written->line;
    // Without an anchor the rectangle fills its parent. A named anchor must have been expanded
    // before this, or it would not read as numbers below.
    fields.Imply("anchor", Numbers({0, 0, 1, 1}, line));
    fields.Imply("pivot", Numbers({0.5f, 0.5f}, line));
    const auto inset = ReadNumbers<4>(&*written), anchor = ReadNumbers<4>(fields.Find("anchor"));
    const auto pivot = ReadNumbers<2>(fields.Find("pivot"));
    if (!inset || !anchor || !pivot)
        return fields.Fault(*written, "an inset is one number, or four: left, bottom, right and top");
    if (fields.Find("position"))
        return fields.Fault(*written, "an inset decides the position; leave one out");

    // A written size still counts along an axis that isn't stretched, such as the height of a bar
    // across the top.
    std::array<float, 2> size = ReadNumbers<2>(fields.Find("size")).value_or(std::array<float, 2>{}),
                         position{};
    for (size_t axis = 0; axis < 2; ++axis) {
        const float low = (*inset)[axis], high = (*inset)[axis + 2];
        const bool isStretched = (*anchor)[axis] != (*anchor)[axis + 2];
        // With a middle pivot, insets of 10 and 30 on a stretched axis give position 10 * 0.5 - 30
        // * 0.5 = -10 and size -40. Anchored to the far edge, the share is 1 and the position is
        // -30; to the near edge, it is 10.
        const float share = isStretched ? (*pivot)[axis] : (*anchor)[axis];
        position[axis] = low * (1 - share) - high * share;
        if (isStretched) size[axis] = -(low + high);
    }
    const bool isPoint = (*anchor)[0] == (*anchor)[2] && (*anchor)[1] == (*anchor)[3];
    fields.Imply("position", Numbers({position[0], position[1]}, line));
    if (isPoint) return;  // it keeps the size of the template that it changes
    // The written size has been read already. It has to go, because Imply would otherwise keep it
    // and drop the computed one.
    fields.Take("size");
    fields.Imply("size", Numbers({size[0], size[1]}, line));
}

// "none" becomes 0 unless a size token bears that name. An unknown size is reported and the field
// stays unset.
void ImplyTextSize(Fields& fields, const std::string& field, const std::string& name, const Yaml& at) {
    const Yaml* size = Token("type.size").Find(name);
    if (size || name == "none") return fields.Imply(field, Text(size ? size->text : "0", at.line));
    fields.Fault(at, Unknown("text size", name, NamesIn(Token("type.size"))));
}

void ExpandTextStyle(Fields& fields) {
    // Comes before the style, so that a shrinkTo of the component's own wins over the one that the
    // style brings.
    if (const auto least = fields.Take("shrinkTo")) ImplyTextSize(fields, "m_minSize", least->text, *least);
    const std::optional<Yaml> name = fields.Take("style");
    if (!name) return;
    const Yaml* style = Token("type.style").Find(name->text);
    if (!style) return fields.Fault(*name, Unknown("text style", name->text, NamesIn(Token("type.style"))));

    // A style may leave out members: it then gets the font "text", a line spacing of 1, the size
    // "body" and no shrinking.
    const auto member = [&](const char* key, const char* otherwise) {
        return style->Find(key) ? style->Find(key)->text : otherwise;
    };
    fields.Imply("m_font", Text(member("font", "text"), name->line));
    fields.Imply("m_lineSpacing", Text(member("lineSpacing", "1"), name->line));
    ImplyTextSize(fields, "m_size", member("size", "body"), *name);
    ImplyTextSize(fields, "m_minSize", member("shrinkTo", "none"), *name);
}

void ExpandTextKey(Fields& fields) {
    if (const auto key = fields.Take("textKey")) fields.Imply("m_localisationKey", *key);
    // A key written under its plain name switches localisation on as well, unless m_isLocalised is
    // written out.
    if (const Yaml* key = fields.Find("m_localisationKey"))
        fields.Imply("m_isLocalised", Text("true", key->line));
}

void ExpandClick(Fields& fields) {
    const std::optional<Yaml> action = fields.Take("onClick");
    if (!action) return;
    // A written m_actionType stays, even beside onClick.
    fields.Imply("m_actionType", Text("Custom", action->line));
    fields.Imply("m_customEvents", *action);
}

// Compares names up the chain of bases, so a derived component takes the shorthands of its bases
// too.
bool Is(const Type& type, std::string_view name) {
    return type.name == name || (type.base && Is(*type.base, name));
}

}  // namespace

// Takes the names that templates use, "bone 25%" included, but no hex text.
Colour Styles::GetColour(std::string_view name) {
    if (const auto colour = FindColour(name)) return *colour;
    LogError(UnknownColour(name));
    return {1, 0, 1, 1};
}

float Styles::GetNumber(std::string_view path) {
    if (const auto number = ToNumber(Token(path).text)) return *number;
    LogError("there is no number " + std::string(path) + " among the design tokens");
    return 0;
}

Yaml Styles::Expand(const Type& component, const Yaml& written, const Report& report) {
    Fields fields(written, report);
    // The anchor goes first, since the inset reads its numbers and pivot.
    if (Is(component, "Rectangle")) {
        ExpandAnchor(fields);
        ExpandInset(fields);
    }
    if (Is(component, "Graphic"))
        if (const auto colour = fields.Take("colour")) fields.Imply("m_tint", *colour);
    if (Is(component, "Label")) ExpandTextStyle(fields);
    if (Is(component, "VantorText")) ExpandTextKey(fields);
    if (Is(component, "VantorButton")) ExpandClick(fields);

    // Keys that the component lacks pass through unchanged.
    for (auto& [key, value] : fields.All().entries)
        if (const Field* field = component.FindField(key)) ResolveColours(value, *field->shape, report);
    // All gives a reference, so without the move the fields would be copied.
    return std::move(fields.All());
}

}  // namespace torvex
