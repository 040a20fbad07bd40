// YAML for scenes, templates and data. A file becomes a small tree that remembers its line numbers; registered
// values are read from it and written to it by reflection.
#pragma once

#include "core/registry.h"

namespace torvex {

struct Yaml {
    enum class Kind : uint8_t { Nothing, Text, Sequence, Map };
    Kind kind = Kind::Nothing;
    std::string text;
    std::vector<Yaml> items;
    struct Entry;
    std::vector<Entry> entries;  // in written order
    int line = 0;                // counted from 1

    bool IsNothing() const { return kind == Kind::Nothing; }
    bool IsText() const { return kind == Kind::Text; }
    const Yaml* Find(std::string_view key) const;  // none when it is missing, also in what is no map
};
struct Yaml::Entry {
    std::string first;  // the key
    Yaml second;
};

// Throws ContentError ("file:line: what is wrong").
Yaml ParseYaml(std::string_view text, const std::string& file);

// Where a value lies inside a field: through items and members, from the outside in.
struct Trail {
    struct Step {
        const Shape* container;  // of an item; none for a member
        size_t place;            // index of the item, or offset of the member
    };
    std::vector<Step> steps;
    void* From(void* field) const;
};

// Fills values of any shape. What doesn't fit is reported and left out; the rest is read.
class YamlReader {
public:
    using Report = std::function<void(int line, const std::string& what)>;
    explicit YamlReader(Report report) : m_report(std::move(report)) {}

    // False when nothing could be taken over.
    bool Read(const Yaml& from, const Shape& shape, void* value);
    // Reads the members of a registered object from a map.
    void ReadMembers(const Yaml& from, const Type& type, void* owner);

    // What a reference is called, and where it stands. Without this, references are refused.
    std::function<void(const Yaml& from, const Shape& shape, const Trail& trail)> onReference;

private:
    bool Refuse(const Yaml& from, const std::string& what);
    bool ReadNumbers(const Yaml& from, const Shape& shape, float* numbers, size_t count);
    bool ReadItems(const Yaml& from, const Shape& shape, void* value);
    bool ReadEntries(const Yaml& from, const Shape& shape, void* value);
    bool ReadRecord(const Yaml& from, const Shape& shape, void* value);
    bool ReadCurve(const Yaml& from, Curve& curve);

    Report m_report;
    Trail m_trail;
};

// Writes a registered object as a map: all fields that differ from a new object's.
std::string WriteYaml(const Type& type, const void* owner, int indent = 0);

// The text as a plain word where it can be one, else in quotes.
std::string YamlText(std::string_view text);

}  // namespace torvex
