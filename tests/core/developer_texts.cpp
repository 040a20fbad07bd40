// Texts that developers read, numbers without garbage, and references that are stored as text.
#include <gtest/gtest.h>

#include "allocations.h"
#include "core/byte_utils.h"
#include "core/char_array_builder.h"
#include "core/colour_utils.h"
#include "core/inspector_attributes.h"
#include "core/serializable_reference.h"
#include "core/string_utility.h"
#include "engine/app/clock.h"

namespace torvex {
namespace {

// Gives the written text, or the message of the FormatError, so one table can hold good and faulty
// formats alike. A refused format must leave the builder empty.
template <class T>
std::string Write(T value, const char* format) {
    CharArrayBuilder text(160);
    try {
        text.Append(value, format);
    } catch (const FormatError& error) {
        EXPECT_EQ(text.Length, 0);
        return error.what();
    }
    return text.ToString();
}

TEST(CharArrayBuilder, WritesNumbersByFormat) {
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    // Halves are rounded away from zero: 2.5 gives 3 and -0.25 gives -0.3. Rounding may add a
    // digit and with it a separator, as 999.996 becomes 1,000.00. F0 writes the exact value of the
    // float, so 1e20f ends in digits that the literal doesn't have.
    const std::tuple<float, const char*, const char*> floats[] = {
        {3.14159f, "F2", "3.14"},
        {2.5f, "F0", "3"},
        {-0.25f, "F1", "-0.3"},
        {1234567.5f, "N1", "1,234,567.5"},
        {999.996f, "N2", "1,000.00"},
        {0, "F1", "0.0"},
        {0, "E2", "0.00E+000"},
        {0, "G", "0"},
        {9.999f, "E2", "1.00E+001"},
        {-9.999f, "e2", "-1.00e+001"},
        {0.125f, "P1", "12.5 %"},
        {1234.5f, "G", "1234.5"},
        {100, "G", "100"},
        {12345678, "G", "1.234568E+07"},
        {0.00001f, "g", "1e-05"},
        {1e20f, "F0", "100000002004087734272"},
        {-1e20f, "N1", "-100,000,002,004,087,734,272.0"},
        {kInfinity, "F2", "Infinity"},
        {-kInfinity, "G", "-Infinity"},
        {kInfinity - kInfinity, "N0", "NaN"},
        {1, "Q", "Unsupported float format \"Q\""},
        {1, "F100", "Precision too high in format \"F100\" - maximum allowed is 99"},
        {1, "F2x", "Failed to parse integer precision from format \"F2x\""},
        {1, "", "Empty format \"\""},
    };
    for (const auto& [value, format, expected] : floats) EXPECT_EQ(Write(value, format), expected) << format;

    // The lowest int64_t has no positive counterpart in its type, so its digits can't be had by
    // simply negating it.
    const std::tuple<int64_t, const char*, const char*> integers[] = {
        {42, "D5", "00042"},
        {-5, "D3", "-005"},
        {1234, "N", "1,234.00"},
        {std::numeric_limits<int64_t>::min(), "N0", "-9,223,372,036,854,775,808"},
        {7, "P0", "700 %"},
        {255, "X4", "00FF"},
        {255, "x", "ff"},
        {0, "X", "0"},
        {-1, "X", "FFFFFFFFFFFFFFFF"},
        {12, "F1", "12.0"},
        {1, "Q", "Unsupported integer format \"Q\""},
    };
    for (const auto& [value, format, expected] : integers)
        EXPECT_EQ(Write(value, format), expected) << format;
    // The width of a negative number in hexadecimal follows its type: 8 digits here, 16 for the
    // int64_t above.
    EXPECT_EQ(Write(int32_t{-1}, "X"), "FFFFFFFF");
}

TEST(CharArrayBuilder, KeepsWhatItHoldsWhenItIsFull) {
    CharArrayBuilder text(8);
    text.Clear();
    EXPECT_FALSE(text.Dirty) << "it was empty before";
    // A positive width aligns right and a negative one left: "  ab", "c  " and "d" take 4 + 3 + 1
    // = 8 characters, which is just the capacity.
    text.Append("ab", 4);
    text.Append("c", -3);
    text.Append('d');
    EXPECT_EQ(text.ToString(), "  abc  d");
    // Marked clean first, so that the checks below show that a refused Append changes neither the
    // text nor Dirty.
    text.SetClean();
    EXPECT_THROW(text.Append('e'), RangeError);
    EXPECT_THROW(text.Append(1.5f, "F3"), RangeError);
    EXPECT_STREQ(text.Text(), "  abc  d");
    EXPECT_FALSE(text.Dirty);
    EXPECT_EQ(text.IndexOf('c'), 4);
    EXPECT_EQ(text.IndexOf('e'), -1);
    text.Clear();
    EXPECT_TRUE(text.Dirty);
    EXPECT_STREQ(text.Text(), "");
}

TEST(CharArrayBuilder, MakesNoGarbageBenchmark) {
    CharArrayBuilder text(32);
    // Counted after the builder exists, so its own buffer is left out. The longest text,
    // "1,368.630" and six digits, takes 15 of the 32 characters.
    const int before = Allocations();
    const Stopwatch watch;
    for (int i = 0; i < 1000; ++i) {
        text.Clear();
        text.Append(static_cast<float>(i) * 1.37f, "N3");
        text.Append(i, "D6");
    }
    const double seconds = watch.Seconds();
    const int allocations = Allocations() - before;
    EXPECT_EQ(allocations, 0);
    if (std::getenv("TORVEX_BENCH"))
        std::printf("rewriting a number 1,000 times: %d allocations, %.0f us\n", allocations, seconds * 1e6);
}

TEST(ByteUtils, ChooseTheUnit) {
    constexpr int64_t kMin = std::numeric_limits<int64_t>::min();
    // The full form changes its unit at 1024, the compact one as soon as the number would reach
    // 1000 when rounded. 1,023,488 bytes are exactly 999.5 KiB, so the compact form goes on to
    // 0.98 MiB, while one byte less stays in KiB.
    for (const auto& [count, full, compact] : std::vector<std::tuple<int64_t, const char*, const char*>>{
             {0, "0 bytes", "0 bytes"},
             {1, "1 byte", "1 byte"},
             {999, "999 bytes", "999 bytes"},
             {1000, "1,000 bytes", "0.98 KiB"},
             {1023, "1,023 bytes", "1.00 KiB"},
             {1024, "1.00 KiB", "1.00 KiB"},
             {1536, "1.50 KiB", "1.50 KiB"},
             {-2048, "-2.00 KiB", "-2.00 KiB"},
             {1'023'487, "999.50 KiB", "999.50 KiB"},
             {1'023'488, "999.50 KiB", "0.98 MiB"},
             {int64_t{1} << 60, "1.00 EiB", "1.00 EiB"},
             {kMin, "-8.00 EiB", "-8.00 EiB"}}) {
        EXPECT_EQ(ByteUtils::SizeString(count), full);
        EXPECT_EQ(ByteUtils::SizeStringCompact(count), compact);
    }
    EXPECT_EQ(ByteUtils::SizeString(5, true), "+5 bytes");
    EXPECT_EQ(ByteUtils::SizeString(1536, true), "+1.50 KiB");
    // A given unit is kept even where nothing is left of the number: 1536 bytes are about 0.0015
    // MiB.
    EXPECT_EQ(ByteUtils::SizeString(1536, ByteUtils::MiB), "0.00 MiB");
}

TEST(ByteUtils, DumpLinesOf32Bytes) {
    const uint8_t bytes[] = {0x41, 0, 0x7a};
    // The sum follows the layout: groups of eight bytes, with three characters for each byte but
    // the last, which has two, and three spaces between groups. After 41 00 7a the first group
    // still lacks four bytes of three characters and one of two. A short line is padded to full
    // width, so the text column stays in place.
    EXPECT_EQ(ByteUtils::HexDump(bytes),
              "0000: 41 00 7a " + std::string(4 * 3 + 2 + 3 + 2 * (7 * 3 + 2 + 3) + 7 * 3 + 2, ' ') +
                  "     " + "A.z" + std::string(32, ' ') + "\n");
    std::vector<uint8_t> many(70, '.');
    many[32] = 'B';
    // The limit of 33 bytes leaves a second line with a single byte, the B at offset 0x20; the
    // other 37 bytes aren't shown.
    const std::string dump = ByteUtils::HexDump(many, 33);
    EXPECT_NE(dump.find("\n0020: 42 "), dump.npos) << dump;
    EXPECT_EQ(std::ranges::count(dump, '\n'), 2);
    EXPECT_EQ(ByteUtils::HexDump({}), "");
    // Asking for more bytes than there are throws instead of shortening the dump.
    EXPECT_THROW(ByteUtils::HexDump(bytes, 4), RangeError);
}

TEST(Placeholders, AreFilledAndKeepOrDropSections) {
    // The value of name looks like a placeholder itself, which shows that inserted text isn't
    // searched again.
    const VantorStringUtility::Table table{{"name", "Ka{vip}"}, {"vip", ""}}, empty;
    struct Case {
        const VantorStringUtility::Table& table;
        const char *text, *expected;
    };
    // Marks with a question mark work in pairs: the first decides by its name, the second only
    // closes, whatever it is called. In the fifth case a is unknown, so 1 goes; 2 lies outside;
    // vip is known, though empty, so 3 stays; 4 lies outside; d is unknown and has no partner, so
    // the rest goes. Unknown names and lone braces stay as they are.
    for (const Case& c : {Case{table, "Hi {name}, {who}{", "Hi Ka{vip}, {who}{"},
                          {empty, "{} stays {name}", "{} stays {name}"},
                          {table, "Hello{vip?} friend{end?}!", "Hello friend!"},
                          {empty, "Hello{vip?} friend{end?}!", "Hello!"},
                          {table, "{a?}1{b?}2{vip?}3{c?}4{d?}5", "234"},
                          {table, "{1?} {?}", "{1?} {?}"}})
        EXPECT_EQ(VantorStringUtility::NamedStringPredicatedReplacement(c.text, c.table), c.expected);
}

struct Wheel {
    REGISTERED_VALUE(Wheel)
    float width = 0;
};
struct SpareWheel : Wheel {
    REGISTERED_VALUE(SpareWheel)
};

}  // namespace
DESCRIBE_VALUE(Wheel) {
    FIELDS(width);
    ATTRIBUTE(Round, "yes");
}
DESCRIBE(SpareWheel, Wheel) {}
namespace {

// Writes the text straight into the field by its described name, past the constructors, so the
// reference hasn't yet looked at it.
template <class T>
T Stored(const char* field, const char* text) {
    T reference;
    T::StaticType().FindField(field)->SetValue(&reference, Value(std::string(text)));
    return reference;
}

TEST(StoredReferences, AreFoundOnFirstUse) {
    EXPECT_THROW(SerializableType().Type(), SerializableType::TypeUnsetException);
    EXPECT_EQ(SerializableType(Wheel::StaticType()).Type(), &Wheel::StaticType());
    // A name that fits no type gives null, while a reference without any name throws, as above.
    EXPECT_EQ(Stored<SerializableType>("m_typeName", "torvex::NoWheel").Type(), nullptr);

    constexpr const char* kText = "00112233-4455-6677-8899-aabbccddeeff";
    const SerializableGuid known(*Guid::Parse(kText)),
        stored = Stored<SerializableGuid>("m_guidString", kText);
    EXPECT_FALSE(known == stored) << "nobody has read it yet";
    // Reading is what parses the stored text, even on a const object, so the same comparison gives
    // another answer afterwards.
    EXPECT_EQ(stored.ToString(), kText);
    EXPECT_TRUE(known == stored);
    const auto broken = Stored<SerializableGuid>("m_guidString", "0011");
    // Broken text is accepted when it is stored and throws on first use; the reference stays
    // uninitialised.
    EXPECT_THROW(broken.Guid(), FormatError);
    EXPECT_FALSE(broken.IsInitialized());
}

TEST(InspectorAttributes, ListTheTypesThatFit) {
    using Types = std::vector<const Type*>;
    using Limit = LimitToTypeList;
    using enum Limit::LimitToTypeListOptions;
    const Types all{&SpareWheel::StaticType(), &Wheel::StaticType()};
    // Only Wheel carries the attribute; SpareWheel is listed because it derives from it.
    EXPECT_EQ(LimitToAttribute("Round").ValidTypes(), all);
    EXPECT_EQ(Limit(SpecifiedOnly, {all[1]}).ValidTypes(), Types{all[1]});
    EXPECT_EQ(Limit(SpecifiedAndDerived, {all[1]}).ValidTypes(), all);
}

TEST(Colours, ComeFromTheirHue) {
    // Hue runs from 0 to 1, and both ends are red. Without saturation the hue doesn't matter and
    // the value gives a grey; a hue of 2 is out of range and gives black.
    const std::pair<Vector3, Colour> cases[] = {
        {{0, 1, 1}, {1, 0, 0}},         {{1.0f / 3, 1, 1}, {0, 1, 0}},
        {{1, 1, 1}, {1, 0, 0}},         {{0.5f, 0, 0.25f}, {0.25f, 0.25f, 0.25f}},
        {{0.5f, 1, 0}, Colour::kBlack}, {{2, 1, 1}, Colour::kBlack}};
    for (const auto& [hsv, expected] : cases)
        EXPECT_EQ(ColourUtils::HsvToRgb(hsv.x, hsv.y, hsv.z).ToHex(), expected.ToHex()) << hsv.x;

    // Green, blue and the hues between them take different branches of the usual conversion, so
    // the samples are spread around the circle. White has no hue and counts as 0.
    for (const float hue : {0.0f, 0.1f, 0.3f, 0.45f, 0.6f, 0.75f, 0.95f})
        EXPECT_NEAR(ColourUtils::HueOf(ColourUtils::HsvToRgb(hue, 0.6f, 0.8f)), hue, 1e-4);
    EXPECT_EQ(ColourUtils::HueOf(Colour::kWhite), 0);
    // 0.3 * 255 = 76.5 goes down to 76, which is 4C, and 0.5 * 255 = 127.5 goes up to 128, which
    // is 80.
    EXPECT_EQ(Colour({0.3f, 0.5f, 0, 1}).ToHex(), "#4C8000FF") << "76.5 and 127.5 have even neighbours";
}

}  // namespace
}  // namespace torvex
