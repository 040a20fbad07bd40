// One value of a description file and what lies below it. Whatever doesn't fit stops the build with the file, the
// line and the reason; so does a key that nobody asked for, since it is misspelt.
//
// "like: Pip_City" at the top begins with what Pip_City.yaml beside it says. Maps are then changed key by key, all
// else is replaced; "none" takes a thing away.
#pragma once

#include "core/yaml.h"
#include "generator/forms/line.h"
#include "generator/forms/outline.h"

namespace torvex::generator {

class Description {
public:
    static Description FromFile(const std::string& path);
    static Description FromText(std::string_view text, const std::string& file);
    // A file, and those that it is like.
    static std::vector<std::string> FilesOf(const std::string& path);

    explicit operator bool() const { return m_value != nullptr; }
    bool Has(std::string_view key) const { return bool((*this)[key]); }
    // What stands under a key; nothing when it is missing.
    Description operator[](std::string_view key) const;

    // The items of a sequence. Nothing has none.
    size_t Size() const;
    bool IsList() const { return m_value && m_value->kind == Yaml::Kind::Sequence; }
    Description Item(size_t index) const;
    struct Iterator {
        const Description* list;
        size_t index;
        Description operator*() const { return list->Item(index); }
        Iterator& operator++() { return ++index, *this; }
        bool operator!=(const Iterator& other) const { return index != other.index; }
    };
    Iterator begin() const { return {this, 0}; }
    Iterator end() const { return {this, Size()}; }
    // The keys of a map whose names the writer of the file chooses, in written order; none that were taken away.
    std::vector<std::string> Names() const;

    float Number() const;
    std::string Text() const;
    bool Flag() const;
    Vector3 Triple() const;  // a colour or a place

    float Number(std::string_view key, float otherwise) const;
    std::string Text(std::string_view key, const std::string& otherwise) const;
    bool Flag(std::string_view key) const { return Has(key) && (*this)[key].Flag(); }
    Vector3 Triple(std::string_view key, const Vector3& otherwise) const;
    Line Drawn(std::string_view key, float otherwise) const;  // [[at, value, rounding], …] or one number
    Outline Shape(std::string_view key) const;                // [[x, y, rounding], …]
    float Number(size_t index) const { return Item(index).Number(); }
    float Number(size_t index, float otherwise) const { return index < Size() ? Number(index) : otherwise; }

    int LineNumber() const { return m_value->line; }
    // Throws ContentError with the file and line of this value.
    [[noreturn]] void Refuse(const std::string& what) const;
    // Refuses the first key below this value that nobody has asked for.
    void RefuseUnread() const;

private:
    struct File;
    void Expect(Yaml::Kind kind, const char* what) const;

    std::shared_ptr<File> m_file;
    const Yaml* m_value = nullptr;
    std::shared_ptr<const Description> m_below;  // what this map only changes
};

}  // namespace torvex::generator
