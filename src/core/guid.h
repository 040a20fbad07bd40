// The 16-byte identifier of cars, players, events and offers.
#pragma once

#include "core/prelude.h"

namespace torvex {

class Guid {
public:
    using Bytes = std::array<uint8_t, 16>;  // the first three groups of the text are little-endian

    constexpr Guid() = default;  // all zero: none
    constexpr explicit Guid(const Bytes& bytes) : m_bytes(bytes) {}

    // 32 hexadecimal digits in any case, plain or in groups of 8-4-4-4-12; none for anything else.
    static std::optional<Guid> Parse(std::string_view text);
    static Guid Random();  // version 4, from the system's source of random bytes

    bool IsValid() const { return m_bytes != Bytes{}; }
    const Bytes& ToByteArray() const { return m_bytes; }
    std::string ToString() const;  // lower case, in groups

    auto operator<=>(const Guid&) const = default;

private:
    Bytes m_bytes{};
};

}  // namespace torvex

template <>
struct std::hash<torvex::Guid> {
    size_t operator()(const torvex::Guid& guid) const noexcept {
        const auto& bytes = guid.ToByteArray();
        return std::hash<std::string_view>{}({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    }
};
