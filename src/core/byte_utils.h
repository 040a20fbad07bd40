// Sizes in bytes and the bytes themselves, as texts for developers.
#pragma once

#include "core/prelude.h"

namespace torvex {

struct ByteUtils {
    struct SizeUnit {
        int64_t Bytes;
        const char* Name;
    };
    static constexpr SizeUnit KiB{int64_t{1} << 10, "KiB"}, MiB{int64_t{1} << 20, "MiB"},
        GiB{int64_t{1} << 30, "GiB"}, TiB{int64_t{1} << 40, "TiB"}, PiB{int64_t{1} << 50, "PiB"},
        EiB{int64_t{1} << 60, "EiB"};

    // "1,023 bytes", "1.50 KiB", "+1.50 KiB": in the largest unit that isn't larger.
    static std::string SizeString(int64_t count, bool showPlus = false);
    static std::string SizeString(int64_t count, const SizeUnit& unit, bool showPlus = false);
    // Never more than three digits before the point: "999 bytes", "0.98 KiB".
    static std::string SizeStringCompact(int64_t count);

    // Lines of 32 bytes with their offset, in hexadecimal digits and as characters. A count of 0 takes all; one beyond
    // the end throws RangeError.
    static std::string HexDump(std::span<const uint8_t> bytes, int count = 0);
};

}  // namespace torvex
