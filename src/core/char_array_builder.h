// Builds a text in memory that is taken once, so that a number on the screen can be rewritten each frame without
// making garbage. Positions count bytes.
#pragma once

#include "core/error.h"

namespace torvex {

class CharArrayBuilder {
public:
    explicit CharArrayBuilder(int capacity);

    int Length = 0;
    bool Dirty = false;  // its content has changed since SetClean
    const int Capacity;

    void SetClean() { Dirty = false; }
    void Clear();
    char operator[](int position) const { return Chars[static_cast<size_t>(position)]; }
    int IndexOf(char character) const;  // -1 when it isn't there
    std::string_view View() const { return {Chars.data(), static_cast<size_t>(Length)}; }
    const char* Text() const { return Chars.data(); }  // ends with a NUL
    std::string ToString() const { return std::string(View()); }
    static int GetLength(std::span<const char> text);  // up to its NUL, or all of it

    // All of these throw RangeError, and change nothing, when there is no room.
    void Append(char character) { Append(std::string_view(&character, 1)); }
    // Filled up with blanks: before it for a positive width, behind it for a negative one.
    void Append(std::string_view text, int width = 0);

    // Numbers, by the usual letters with their precision: "F2", "N0", "P1", "E3", "G", "D5", "X8". Halves are rounded
    // away from zero. A format that isn't known throws FormatError.
    void Append(int32_t value, std::string_view format = "G");
    void Append(uint32_t value, std::string_view format = "G");
    void Append(int64_t value, std::string_view format = "G");
    void Append(float value, std::string_view format = "G");
    void CheckSize(int size) const;

private:
    std::vector<char> Chars;  // one more than the capacity, for the NUL
};

}  // namespace torvex
