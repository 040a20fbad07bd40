// Exceptions, thrown when an invariant is broken. Expected failures (a missing resource, a refused request, a full
// disk) are returned instead.
#pragma once

#include "core/callstack.h"

namespace torvex {

class Error : public std::runtime_error {
public:
    explicit Error(const std::string& what) : std::runtime_error(what), m_callstack(Callstack::Here()) {}
    const Callstack& Calls() const { return m_callstack; }  // that led to it

private:
    Callstack m_callstack;
};

// A reference, record or list that should be there is none.
class NoneError : public Error {
public:
    using Error::Error;
};

// An event or call brought a value of another kind.
class PayloadError : public Error {
public:
    using Error::Error;
};

// An index or number outside its limits.
class RangeError : public Error {
public:
    using Error::Error;
};

// A file of the game's content that can't be read as it stands.
class ContentError : public Error {
public:
    using Error::Error;
};

// A text whose places don't fit the values that should fill them.
class FormatError : public Error {
public:
    using Error::Error;
};

// "torvex::game::UserCar" of a type, as the compiler writes it.
template <class T>
constexpr std::string_view TypeNameOf() {
    constexpr std::string_view text = __PRETTY_FUNCTION__;
    constexpr size_t from = text.find("T = ") + 4;
    return text.substr(from, text.find_first_of(";]", from) - from);
}

}  // namespace torvex
