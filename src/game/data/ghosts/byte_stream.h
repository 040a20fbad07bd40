// Reads and writes the fields of a binary file one after the other, the lowest byte of a number first.
#pragma once

#include <bit>
#include <cstring>

#include "core/prelude.h"

namespace torvex {

static_assert(std::endian::native == std::endian::little);

class ByteWriter {
public:
    explicit ByteWriter(size_t size) { m_bytes.reserve(size); }

    template <class T>
    requires std::is_trivially_copyable_v<T>
    void Put(const T& value) { m_bytes.append(reinterpret_cast<const char*>(&value), sizeof value); }
    // Their number in one byte, then the items; what goes beyond 255 is left out.
    template <class T>
    void PutList(const std::vector<T>& items) {
        const size_t count = std::min<size_t>(items.size(), 255);
        Put(static_cast<uint8_t>(count));
        for (size_t i = 0; i < count; ++i) Put(items[i]);
    }
    std::string Take() { return std::move(m_bytes); }

private:
    std::string m_bytes;
};

// Beyond the end it gives zeros and isn't sound any more, so a caller looks once, at the end.
class ByteReader {
public:
    explicit ByteReader(std::string_view bytes) : m_rest(bytes) {}

    template <class T>
    requires std::is_trivially_copyable_v<T> T Take() {
        T value{};
        if (m_rest.size() < sizeof value) {
            Fail();
            return value;
        }
        std::memcpy(static_cast<void*>(&value), m_rest.data(), sizeof value);
        m_rest.remove_prefix(sizeof value);
        if constexpr (std::is_floating_point_v<T>)
            if (!std::isfinite(value)) Fail();
        return value;
    }
    template <class T>
    std::vector<T> TakeList() {
        std::vector<T> items(Take<uint8_t>());
        for (T& item : items) item = Take<T>();
        return items;
    }
    void Fail() {
        m_isSound = false;
        m_rest = {};
    }
    bool IsSound() const { return m_isSound; }

private:
    std::string_view m_rest;
    bool m_isSound = true;
};

}  // namespace torvex
