/*
 * Reads description files into trees and hands out Descriptions, light handles made of a shared
 * File and a pointer into its tree. The lookup by key does the central work: it notes the key as
 * asked for, then searches this map and, failing that, the one below. The typed getters build on
 * it and refuse what doesn't fit. RefuseUnread compares the tree with the notes, so it belongs
 * after the last read.
 */
#include "generator/description.h"

#include <charconv>
#include <filesystem>
#include <set>

#include "core/error.h"
#include "core/files.h"

namespace torvex::generator {

struct Description::File {
    std::string name;
    Yaml root;
    // Goes by the address of a map's node, so the tree mustn't change once handles point into it.
    std::map<const Yaml*, std::set<std::string, std::less<>>> asked;  // keys by map
};

namespace {

std::string PathOf(const std::string& name, const std::string& neighbour) {
    return std::filesystem::path(neighbour).replace_filename(name + ".yaml");
}

bool IsTakenAway(const Yaml& value) { return value.IsText() && value.text == "none"; }

}  // namespace

Description Description::FromFile(const std::string& path) {
    const std::optional<std::string> text = ReadFile(path);
    if (!text) throw ContentError(path + ": can't be read");
    Description description = FromText(*text, path);
    // This lookup comes before m_below is set, so it sees only the file's own key, and it notes
    // "like" as asked for. FromFile then does the same for the file below.
    if (description.m_value->kind == Yaml::Kind::Map)
        if (const Description like = description["like"]) {
            const std::string below = PathOf(like.Text(), path);
            if (!std::filesystem::exists(below)) like.Refuse("there is no " + below);
            description.m_below = std::make_shared<const Description>(FromFile(below));
        }
    return description;
}

// Follows the chain from file to file, nearest first. A path met twice means a circle and is
// refused. A file that can't be read counts as empty text here, while FromFile throws.
std::vector<std::string> Description::FilesOf(const std::string& path) {
    std::vector<std::string> files;
    for (std::string next = path; !next.empty();) {
        if (std::find(files.begin(), files.end(), next) != files.end())
            throw ContentError(path + " is like itself");
        files.push_back(next);
        const std::string text = ReadFile(next).value_or("");
        const Yaml root = ParseYaml(text, next);
        const Yaml* like = root.Find("like");
        next = like ? PathOf(like->text, next) : "";
    }
    return files;
}

Description Description::FromText(std::string_view text, const std::string& file) {
    Description description;
    description.m_file = std::make_shared<File>(File{file, ParseYaml(text, file), {}});
    // Points into the File on the heap, so it stays valid in copies of the handle, which share
    // that File.
    description.m_value = &description.m_file->root;
    return description;
}

Description Description::operator[](std::string_view key) const {
    Description found;
    if (!m_value) return found;
    Expect(Yaml::Kind::Map, "keys");
    // Noted before the search, so that a key the file leaves out is known too and RefuseUnread can
    // offer it as the right spelling.
    m_file->asked[m_value].emplace(key);
    const Yaml* value = m_value->Find(key);
    // The search has to end here, or the value below would come back.
    if (value && IsTakenAway(*value)) return found;

    const Description below = m_below ? (*m_below)[key] : Description();
    // This keeps its own file, so a complaint names the place where the value was written.
    if (!value) return below;
    found.m_file = m_file;
    found.m_value = value;
    // Only a map over a map is merged, one level at each lookup: {a: {y: 3}} over {a: {x: 1, y:
    // 2}} gives 3 for y and, through m_below, 1 for x.
    if (below && value->kind == Yaml::Kind::Map && below.m_value->kind == Yaml::Kind::Map)
        found.m_below = std::make_shared<const Description>(below);
    return found;
}

size_t Description::Size() const {
    if (!m_value) return 0;
    Expect(Yaml::Kind::Sequence, "a list");
    return m_value->items.size();
}

Description Description::Item(size_t index) const {
    if (!m_value) throw ContentError("an item of nothing was asked for");
    Expect(Yaml::Kind::Sequence, "a list");
    if (index >= m_value->items.size())
        Refuse("the list has " + std::to_string(m_value->items.size()) + " items, at least " +
               std::to_string(index + 1) + " are expected");
    // Gets no m_below, since a list replaces the one below as a whole.
    Description item;
    item.m_file = m_file;
    item.m_value = &m_value->items[index];
    return item;
}

// The names below come first, and one that is merely changed keeps its place: a, b, c below with
// "b: none" and d here give a, c, d. The names in this map are noted as asked for, but not the
// keys under them.
std::vector<std::string> Description::Names() const {
    std::vector<std::string> names;
    if (!m_value) return names;
    Expect(Yaml::Kind::Map, "keys");
    if (m_below) names = m_below->Names();
    for (const auto& [name, value] : m_value->entries) {
        m_file->asked[m_value].insert(name);
        const auto known = std::find(names.begin(), names.end(), name);
        if (IsTakenAway(value)) {
            if (known == names.end()) Refuse("there is no " + name + " to take away");
            names.erase(known);
        } else if (known == names.end()) {
            names.push_back(name);
        }
    }
    return names;
}

float Description::Number() const {
    Expect(Yaml::Kind::Text, "a number");
    const std::string& text = m_value->text;
    float number = 0;
    // The text has to be used up to its end, so 5m is refused, and so is an overflow. from_chars
    // also accepts inf and nan, which is why isfinite is needed.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number))
        Refuse("\"" + text + "\" is no number");
    return number;
}

std::string Description::Text() const {
    Expect(Yaml::Kind::Text, "a text");
    return m_value->text;
}

bool Description::Flag() const {
    Expect(Yaml::Kind::Text, "true or false");
    if (m_value->text != "true" && m_value->text != "false") Refuse("true or false is expected");
    return m_value->text == "true";
}

Vector3 Description::Triple() const {
    if (Size() != 3) Refuse("three numbers are expected");
    return {Number(0), Number(1), Number(2)};
}

float Description::Number(std::string_view key, float otherwise) const {
    const Description found = (*this)[key];
    return found ? found.Number() : otherwise;
}

std::string Description::Text(std::string_view key, const std::string& otherwise) const {
    const Description found = (*this)[key];
    return found ? found.Text() : otherwise;
}

Vector3 Description::Triple(std::string_view key, const Vector3& otherwise) const {
    const Description found = (*this)[key];
    return found ? found.Triple() : otherwise;
}

Line Description::Drawn(std::string_view key, float otherwise) const {
    const Description found = (*this)[key];
    if (!found) return Line(otherwise);
    if (found.m_value->IsText()) return Line(found.Number());
    std::vector<Line::Point> points;
    // The third number may be left out and is then 0; in Shape it is 0.01.
    for (const Description& p : found) points.push_back({p.Number(0), p.Number(1), p.Number(2, 0)});
    if (points.empty()) found.Refuse("a line needs a point");
    return Line(points);
}

Outline Description::Shape(std::string_view key) const {
    const Description found = (*this)[key];
    if (!found) Refuse("a \"" + std::string(key) + "\" is missing");
    std::vector<Outline::Corner> corners;
    for (const Description& p : found) corners.push_back({{p.Number(0), p.Number(1)}, p.Number(2, 0.01f)});
    if (corners.size() < 3) found.Refuse("a shape needs three corners");
    return Outline(corners);
}

// Needs a value to take the line from. Item and Expect therefore throw by themselves where there
// is none.
void Description::Refuse(const std::string& what) const {
    const std::string name = std::filesystem::path(m_file->name).filename();
    throw ContentError(name + ":" + std::to_string(m_value->line) + ": " + what);
}

// Goes through what this file itself says, not through m_below. Asking for a map doesn't count for
// its keys: those that weren't asked for in turn are still refused.
void Description::RefuseUnread() const {
    if (!m_value) return;
    // References into a std::map stay valid while the calls below add entries for further nodes.
    const auto& asked = m_file->asked[m_value];
    Description below;
    below.m_file = m_file;
    for (const auto& [name, value] : m_value->entries) {
        below.m_value = &value;
        if (!asked.contains(name)) {
            const auto nearest = NearestName(name, {asked.begin(), asked.end()});
            below.Refuse("nothing is called " + name + " here" + (nearest ? "; " + *nearest + "?" : ""));
        }
        below.RefuseUnread();
    }
    for (const Yaml& item : m_value->items) {
        below.m_value = &item;
        below.RefuseUnread();
    }
}

void Description::Expect(Yaml::Kind kind, const char* what) const {
    if (!m_value) throw ContentError(std::string(what) + " was expected where nothing stands");
    if (m_value->kind != kind) Refuse(std::string("expected here: ") + what);
}

}  // namespace torvex::generator
