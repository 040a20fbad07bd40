/*
 * Checks how values are written into texts, which faults a text can have, and the random numbers
 * and sorting that other code relies on. The tables of good texts are filled by calling Format, so
 * their loop only compares.
 */
#include "core/format.h"

#include "core/random.h"
#include "core/sort.h"
#include "engine/engine.h"

namespace torvex {
namespace {

// Halves go away from zero, judged by the decimal digits as written: 1.005 gives 1.01, although
// the nearest double lies slightly below it. A number that rounds to zero loses its minus, so
// -0.001 gives 0.00 and -0.2 takes the "+00" form.
TEST(Texts, AreFilledWithValues) {
    struct Case {
        std::string text, expected;
    };
    const DateTime date = *DateTime::ParseIso("2026-12-04T08:05:09.125Z");
    // A text without values is left untouched, doubled braces included. Widths count characters
    // and not bytes, so "é" gets two spaces in a width of three. The 90061.5 seconds are one day,
    // one hour, one minute and 1.5 seconds.
    const Case cases[] = {
        {Format("{0} {{"), "{0} {{"},
        {Format("{0} {{}}", 1), "1 {}"},
        {Format("{1}{0}{1}", "a", std::string("b")), "bab"},
        {Format("{0,4}|{0,-4}|{1, 3}", 7, "é"), "   7|7   |  é"},
        {Format("{0:#,##0}-{1:#,##0}", 1234567, 0), "1,234,567-0"},
        {Format("{0:N0} {0:n1} {1:N2}", 1234, -1234.5f), "1,234 1,234.0 -1,234.50"},
        {Format("{0:F0} {1:F0} {2:F2} {3:F1}", 2.5, -2.5, 1.005, 9.96), "3 -3 1.01 10.0"},
        {Format("{0:F} {1:F2} {2:F2}", 0.1f, -0.001, 1e-9), "0.10 0.00 0.00"},
        {Format("{0:D2} {1:D3} {2:D2}", 7, -7, 1234), "07 -007 1234"},
        {Format("{0:X2} {1:X8} {2:x} {3:X02}", 10, -1, 255, uint8_t{7}), "0A FFFFFFFF ff 07"},
        {Format("{0:00} {1:0000} {2:0.00} {3:0,0} {4:0.##}", 5, 12.5, 0.005, 1234, 2.50),
         "05 0013 0.01 1,234 2.5"},
        {Format("{0:+00;-00}{1:+00;-00}{2:+00;-00}", 2, -3, -0.2), "+02-03+00"},
        {Format("{0:0 'km/h'} {1:0%} {2:P}", 99.5, 0.125, 0.125), "100 km/h 13% 12.50 %"},
        {Format("{0} {1} {2} {3} {4}", 0.1f, 1e20, 100000.0, -1.5e-7f, 0.1 + 0.2),
         "0.1 1E+20 100000 -1.5E-07 0.30000000000000004"},
        {Format("{0:u} {0:yyyyMMdd_HHmm} {0:d} {0}", date),
         "2026-12-04 08:05:09Z 20261204_0805 12/4/2026 12/4/2026 8:05:09 AM"},
        {Format("{0} {1} {2}", Topic::UI, true, Vector2(1, 2.5f)), "UI True (1, 2.5)"},
        {Format("{0}|{1}|{2}", nullptr, std::optional<int>(), Value(7)), "||7"},
        {Format("{0} {1}", List<int>{1, 2}, Duration::FromSeconds(90061.5)), "1, 2 1.01:01:01.5000000"},
        {Format("{0} {1}", std::numeric_limits<int64_t>::min(), std::numeric_limits<uint64_t>::max()),
         "-9223372036854775808 18446744073709551615"},
    };
    for (const Case& c : cases) EXPECT_EQ(c.text, c.expected);
}

TEST(Texts, FaultyPlacesAreQuoted) {
    struct Case {
        const char *text, *fault;
    };
    const Case cases[] = {
        {"a {1}", "can't fill \"a {1}\": {1} has no value, 1 was given"},
        {"{x}", "can't fill \"{x}\": {x} is no place for a value"},
        {"{0", "can't fill \"{0\": a brace stands alone"},
        {"0}", "can't fill \"0}\": a brace stands alone"},
        {"{0,}", "can't fill \"{0,}\": {0,} is no place for a value"},
        {"{0:D2}", "can't fill \"{0:D2}\": a number can't be written as D2"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        try {
            // A single value is given, so {1} has none. It is a double, and D2 takes whole numbers
            // only.
            Format(c.text, 1.5);
            ADD_FAILURE();
        } catch (const FormatError& error) {
            EXPECT_STREQ(error.what(), c.fault);
        }
    }
}

TEST(RandomNumbers, NeverChange) {
    Random random(7);
    const uint64_t saved = random.Save();
    const std::vector<uint32_t> first{random.Next(), random.Next(), random.Next()};
    // Pins the sequence for seed 7; any change to the generator shows up here.
    EXPECT_EQ(first, (std::vector<uint32_t>{1273465047, 4201302492, 1760530922}));
    random.Restore(saved);
    EXPECT_EQ(random.Next(), first[0]);

    std::array<int, 6> counts{};
    // Both start outside the range from 2 to 3, so the first number replaces them.
    float least = 9, most = 0;
    for (int i = 0; i < 60'000; ++i) {
        ++counts[static_cast<size_t>(random.Index(6))];
        const float number = random.Range(2, 3);
        least = std::min(least, number);
        most = std::max(most, number);
    }
    // The spread of such a count is about 91, so 400 is generous, and the fixed seed makes every
    // run the same.
    for (const int count : counts) EXPECT_NEAR(count, 10'000, 400);
    EXPECT_GE(least, 2);
    EXPECT_LT(most, 3);
    EXPECT_THROW(random.Index(0), RangeError);
}

TEST(Sorting, KeepsEqualItemsAndSurvivesAnyAnswer) {
    List<std::string> words{"pear", "fig", "kiwi", "apple", "nut"};
    SortOn(words, &std::string::size);
    // Equal lengths keep their order: pear stays before kiwi.
    EXPECT_EQ(Format("{0}", words), "fig, nut, pear, kiwi, apple");
    // An order may answer with a signed number, as here, or with a bool, as below.
    Sort(words, [](const std::string& a, const std::string& b) { return a.compare(b); });
    EXPECT_EQ(Format("{0}", words), "apple, fig, kiwi, nut, pear");

    std::vector<int> numbers(1000);
    for (int i = 0; i < 1000; ++i) numbers[static_cast<size_t>(i)] = i;
    Random random(3);
    // Random answers are no valid order, which std::sort doesn't allow. Here the sort must still
    // end and keep every item.
    Sort(numbers, [&](int, int) { return random.Chance(0.5f); });
    EXPECT_THROW(Sort(numbers, [](int, int) -> bool { throw Error("no"); }), Error);
    Sort(numbers);
    // Finding 0 to 999 in order proves that neither the random order nor the exception lost or
    // doubled an item.
    for (int i = 0; i < 1000; ++i) EXPECT_EQ(numbers[static_cast<size_t>(i)], i);
}

}  // namespace
}  // namespace torvex
