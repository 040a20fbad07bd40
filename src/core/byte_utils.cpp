/*
 * Writes byte counts in a fitting unit, and bytes as lines of a dump. Units are chosen by
 * magnitude, so that a negative count gets the same one as its positive counterpart.
 */
#include "core/byte_utils.h"

#include "core/text.h"

namespace torvex {
namespace {

constexpr ByteUtils::SizeUnit kUnits[] = {ByteUtils::KiB, ByteUtils::MiB, ByteUtils::GiB,
                                          ByteUtils::TiB, ByteUtils::PiB, ByteUtils::EiB};

// The lowest number has no positive counterpart.
uint64_t Magnitude(int64_t count) {
    return count < 0 ? 0 - static_cast<uint64_t>(count) : static_cast<uint64_t>(count);
}

std::string HexLine(std::span<const uint8_t> bytes, size_t offset, size_t end) {
    constexpr size_t kLine = 32, kBlock = 8;
    std::string digits, characters;
    for (size_t i = 0; i < kLine; ++i) {
        // A short last line still runs through all 32 places, with blanks for the bytes it lacks,
        // so that its characters stay in their column.
        const bool endsBlock = i % kBlock == kBlock - 1, isLast = i == kLine - 1, exists = offset + i < end;
        const uint8_t byte = exists ? bytes[offset + i] : 0;
        digits += exists ? Format("{0:x2}", byte) : "  ";
        characters += !exists ? ' ' : byte >= 33 && byte <= 126 ? static_cast<char>(byte) : '.';
        if (isLast) break;
        digits += endsBlock ? "   " : " ";
        if (endsBlock) characters += ' ';
    }
    return Format("{0:x4}: {1}     {2}\n", offset, digits, characters);
}

}  // namespace

std::string ByteUtils::SizeString(int64_t count, bool showPlus) {
    const uint64_t magnitude = Magnitude(count);
    if (magnitude < static_cast<uint64_t>(KiB.Bytes)) {
        const char* const sign = count < 0 ? "-" : showPlus ? "+" : "";
        // Item gets the magnitude, so the sign has to be put in front here.
        return sign + Item(static_cast<int64_t>(magnitude), "byte");
    }
    // From the largest unit down: 1536 ends at KiB and gives "1.50 KiB". The search can't pass
    // KiB, since smaller counts have returned above.
    const SizeUnit* unit = std::end(kUnits) - 1;
    while (static_cast<uint64_t>(unit->Bytes) > magnitude) --unit;
    return SizeString(count, *unit, showPlus);
}

std::string ByteUtils::SizeString(int64_t count, const SizeUnit& unit, bool showPlus) {
    const float size = static_cast<float>(count) / static_cast<float>(unit.Bytes);
    return Format(showPlus ? "{0:+#,0.00;-#,0.00} {1}" : "{0:N2} {1}", size, unit.Name);
}

std::string ByteUtils::SizeStringCompact(int64_t count) {
    const uint64_t magnitude = Magnitude(count);
    if (magnitude < 1000) return Item(count, "byte");
    const SizeUnit* unit = std::begin(kUnits);
    // 1,023,488 bytes are 999.5 KiB and already move on, to "0.98 MiB". EiB is enough as the last
    // unit, as no int64_t is beyond 8 of them.
    while (unit + 1 != std::end(kUnits) &&
           static_cast<double>(magnitude) >= 999.5 * static_cast<double>(unit->Bytes))
        ++unit;
    return SizeString(count, *unit);
}

std::string ByteUtils::HexDump(std::span<const uint8_t> bytes, int count) {
    // A negative count takes all bytes, too.
    const size_t end = count > 0 ? static_cast<size_t>(count) : bytes.size();
    if (end > bytes.size())
        throw RangeError(
            Format("A dump of {0} was asked for, but there are only {1}", Item(count, "byte"), bytes.size()));
    std::string text;
    for (size_t offset = 0; offset < end; offset += 32) text += HexLine(bytes, offset, end);
    return text;
}

}  // namespace torvex
