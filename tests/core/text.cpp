/*
 * Checks the text helpers and what is shown through them: quoting, plurals, sorting, splitting,
 * dates, durations, time zones, lists, enumerations and values. Most tests walk a table of inputs
 * and expected results; some join several results into one string, so that one comparison covers
 * them all. Failure turns a thrown exception into its message for tests that compare the wording.
 * The labels for durations are shared by the whole program, so the test that sets them clears them
 * again.
 */
#include "core/text.h"

#include "core/enum_utils.h"
#include "core/list.h"
#include "core/path.h"
#include "core/time_text.h"
#include "core/time_zone.h"
#include "engine/engine.h"

namespace torvex {
namespace {

using Texts = std::vector<std::string>;

// What a call throws; nothing when it doesn't.
std::string Failure(const std::function<void()>& call) {
    try {
        call();
        return "";
    } catch (const std::exception& error) {
        return error.what();
    }
}

// ---------------------------------------------------------------- quoting

TEST(Quotes, CanBeTakenOffAgain) {
    struct Case {
        std::string text, quoted, ascii;
    };
    const Case cases[] = {
        {"say \"hi\"\n", R"("say \"hi\"\n")", R"("say \"hi\"\n")"},
        {"", R"("")", R"("")"},
        {"a\\b\t\r\x01", R"("a\\b\t\r\x01")", R"("a\\b\t\r\x01")"},
        {"é€🏁", "\"é€🏁\"", R"("\xE9\u20AC\uD83C\uDFC1")"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.quoted);
        EXPECT_EQ(Quote(c.text), c.quoted);
        EXPECT_EQ(Quote(c.text, true), c.ascii);
        EXPECT_EQ(Unquote(c.quoted), c.text);
        EXPECT_EQ(Unquote(c.ascii), c.text);
    }
    // An empty pair of bold tags after the "<" keeps rich text from taking it for the start of a
    // tag.
    EXPECT_EQ(Escape("<b>", false, true), "<<b></b>b>");
    // Each entity is resolved once: &amp;lt; ends as &lt; and not as "<". A written \n becomes a
    // line break as well.
    EXPECT_EQ(UnescapeXML("&lt;a&gt; &amp;lt; \\n"), "<a> &lt; \n");
    EXPECT_EQ(CharExtentions::Quote('\t') + CharExtentions::Quote(0x1B) + CharExtentions::Quote(0x20AC),
              R"('\t''\033''\u20AC')");
}

TEST(Quotes, BrokenOnesAreErrors) {
    // In turn: no quotes at all, none at the start, none at the end, an unknown escape, a text
    // that ends inside an escape, too few digits, and a digit that isn't hexadecimal.
    for (const char* text : {"", "a\"", "\"a", R"("\q")", R"("\)", R"("\u12")", R"("\x1g")"})
        EXPECT_THROW(Unquote(text), FormatError) << text;
    // The message quotes the faulty text in turn, which is why its own quote appears escaped.
    EXPECT_EQ(Failure([] { Unquote("\"a"); }), R"(Delimiter '"' not found in "\"a")");
    EXPECT_EQ(Failure([] { Unquote(R"("\q")"); }), R"(Unknown escape character q in "\"\\q\"")");
}

// ---------------------------------------------------------------- words and pieces

TEST(Words, ComeInTheRightNumber) {
    const Texts expected{"1 car",  "1,234 cars", "0 entries",       "2 boxes",
                         "3 days", "-1 dishes",  "there are 2 cars"};
    // Only 1 takes the singular here, so 0 and -1 get the plural. The y of "entry" becomes "ies",
    // that of "day" after a vowel just gets an s.
    EXPECT_EQ(expected, (Texts{Item(1, "car"), Item(1234, "car"), Item(0, "entry"), Item(2, "box"),
                               Item(3, "day"), Item(-1, "dish"), Item(2, "there is", "there are", "car")}));
    // The word for two falls back to the general plural when it is empty.
    EXPECT_EQ(Plural(2, "one", "both", "all") + Plural(3, "one", "both", "all") + Plural(2, "one", "", "all"),
              "bothallall");
    EXPECT_EQ(SeparateCamelCaseWordsWithSpaces("RaceEndHUD"), "Race End HUD");
    EXPECT_EQ(ToTitleCase("the player's LAST race"), "The Player's Last Race");
    // Swapping two neighbours counts as one step, not two, so the sum is 1 * 10 + 3.
    EXPECT_EQ(Distance("abcd", "acbd") * 10 + Distance("", "abc"), 13);
    // Digits of other scripts count too: an Arabic nine and a full-width five make 95.
    EXPECT_EQ(CharExtentions::ToDigit(0x669) * 10 + CharExtentions::ToDigit(0xFF15), 95);
    // '/' and ':' are the direct neighbours of '0' and '9', where a wrong bound would show.
    EXPECT_FALSE(CharExtentions::IsDigit('a') || CharExtentions::IsDigit('/') ||
                 CharExtentions::IsDigit(':'));
}

TEST(Words, StandInTheOrderOfALexicon) {
    // Case and accents decide only between words that are otherwise equal: etude, Etude, étude.
    // Elsewhere Ö sorts as O, between K and P, and not behind Z.
    const Texts expected{"",       "-x",  "8 Litre", "etude", "Etude", "étude",
                         "Kalder", "KDX", "kdx 2",   "Ölig",  "Pfeil", "Żuk"};
    // The words start in reverse, so a sort that does nothing can't pass.
    Texts words(expected.rbegin(), expected.rend());
    Sort(words, &CompareText);
    EXPECT_EQ(words, expected);
}

TEST(Pieces, AreCutWhereTheySay) {
    struct Case {
        const char *text, *separator;
        int count;
        const char* expected;  // none is "-"
    };
    // With a count, the last piece keeps the rest uncut, and missing pieces are filled up with
    // none. Without one, the empty piece after the last separator is dropped. An empty separator
    // cuts nothing.
    const Case cases[] = {
        {"a, b, ", ", ", 0, "a|b"}, {"a, b, c", ", ", 2, "a|b, c"}, {"a", ", ", 3, "a|-|-"},
        {"", ", ", 0, ""},          {"a b", "", 0, "a b"},
    };
    for (const Case& c : cases) {
        const auto pieces = Split(c.text, c.separator, c.count);
        EXPECT_EQ(Join(Map(pieces, [](const auto& piece) { return piece.value_or("-"); }), "|"), c.expected);
    }
    // Cutting at a single character keeps the empty pieces at both ends, unlike the form above.
    EXPECT_EQ(Split(",a,", ','), (Texts{"", "a", ""}));
    EXPECT_EQ(SplitLines("a\r\nb\r\n\nc"), (Texts{"a", "b", "", "c"}));
    // A run of separators becomes one replacement, and those at the ends vanish.
    EXPECT_EQ(Replace("--a-+b+", {"-", "+"}, "/"), "a/b");
    // The limit counts bytes, and a character is kept whole or dropped: é needs two, so "aé" fits
    // into 3 but not into 2, and the flag needs four.
    EXPECT_EQ(Utf8Truncate("aé", 2) + Utf8Truncate("aé", 3) + Utf8Truncate("🏁", 3), "aaé");
    // Broken UTF-8 is an error even where the limit would cut nothing: here a character that is
    // begun but not finished, below one that starts in its middle.
    EXPECT_THROW(Utf8Truncate("a\xC3", 9), FormatError);
    EXPECT_THROW(Utf8Truncate("\x80", 9), FormatError);
    // Alpha 0.5 is 127.5 of 255 and is rounded up to 80 in hexadecimal.
    EXPECT_EQ(RichText("go", Colour{1, 0, 0, 0.5f}, true, false, 30),
              "<size=30><b><color=#FF000080>go</color></b></size>");
    // Combine adds its slash even after a part that ends in one, and the suffix goes in front of
    // the extension.
    EXPECT_EQ(Path::Combine("a", "b/", "c") + Path::AddSuffix("dir/file.png", "_Thumb") +
                  Path::AddPrefix("f.x", "p"),
              "a/b//cdir/file_Thumb.png/pf.x");
}

// ---------------------------------------------------------------- dates

TEST(Dates, OfTheBackendComeBackAsTheyWere) {
    const DateTime date = ParseIso8601Milli("2024-03-05T07:08:09.010Z");
    EXPECT_EQ(ToIso8601Milli(date) + ToIso8601(date), "2024-03-05T07:08:09.010Z2024-03-05T07:08:09Z");
    // The form with milliseconds leaves the kind open, although its text ends in Z, while the one
    // without gives a UTC date.
    EXPECT_EQ(date.GetKind(), DateTime::Kind::Unspecified);
    EXPECT_EQ(TryParseIso8601("2024-03-05T07:08:09Z")->GetKind(), DateTime::Kind::Utc);
    // The two forms are not interchangeable: milliseconds are refused here, just like a month 13.
    EXPECT_FALSE(TryParseIso8601("2024-03-05T07:08:09.010Z") || TryParseIso8601("2024-13-05T07:08:09Z"));
    EXPECT_EQ(ParseUniversal("2024-03-05 07:08:09Z"), ParseIso8601("2024-03-05T07:08:09Z"));
    EXPECT_EQ(Failure([] { ParseIso8601Milli("soon"); }),
              "\"soon\" is no date of the form 2024-03-05T07:08:09.010Z");

    EXPECT_EQ(ToCultureShortString(date) + " " + ToCultureShortString(date, "de-AT"), "3/5/2024 05.03.2024");
    EXPECT_EQ(ToCultureLongString(date) + " " + ToCultureTimeString(date), "Tuesday, March 5, 2024 7:08 AM");
    EXPECT_EQ(ToCultureLongString(date, "de-AT") + " " + ToCultureTimeString(date, "de-AT"),
              "Dienstag, 5. März 2024 07:08");

    // Java timestamps count milliseconds and may be negative, so -1500 lies 1.5 seconds before the
    // epoch.
    EXPECT_EQ(UnixEpoch - FromJavaTimestamp(-1500), Duration::FromSeconds(1.5));
    EXPECT_EQ(ToUnixTimestamp(FromUnixTimestamp(-5)), -5);
    // A date too late for 32 bits stops at the largest number instead of wrapping into the past.
    EXPECT_EQ(ToUnixTimestamp(ParseIso8601("2200-01-01T00:00:00Z")), INT32_MAX);
    EXPECT_TRUE(IsWeekend(ParseIso8601("2026-12-26T00:00:00Z")) &&
                !IsWeekend(ParseIso8601("2026-12-28T00:00:00Z")));
}

TEST(Dates, LieInPeriodsOfAnyYear) {
    struct Case {
        const char *date, *start, *end;
        bool expected;
    };
    // A period from December to January runs across the turn of the year, so 5 January is inside
    // and 15 January is not. Midnight of the first day is still outside. 29 February works
    // although the year of the period has no such day.
    const Case cases[] = {
        {"2030-12-10", "2024-12-01", "2025-01-10", true},  {"2030-01-05", "2024-12-01", "2025-01-10", true},
        {"2030-01-15", "2024-12-01", "2025-01-10", false}, {"2030-06-01", "2024-06-01", "2024-06-30", false},
        {"2030-06-02", "2024-06-01", "2024-06-30", true},  {"2024-02-29", "2025-02-27", "2025-03-01", true},
    };
    for (const Case& c : cases)
        EXPECT_EQ(WithinPeriodIgnoringYear(*DateTime::ParseIso(c.date), *DateTime::ParseIso(c.start),
                                           *DateTime::ParseIso(c.end)),
                  c.expected)
            << c.date;
}

TEST(Durations, AreToldInSections) {
    // The labels are global, so they are set before the table is walked and cleared behind it.
    SetLocalisedLabels("d", "h", "m", "s");
    struct Case {
        double seconds;
        bool singleDayInHours;
        int sections;
        const char* expected;
    };
    constexpr double kDay = 86'400, kHour = 3600;
    // A single day may be told in hours: 24 + 3 gives 27h, and 245 seconds are 4m 05s. From two
    // days on, days are used. Minutes of zero are skipped, the sections limit how many units
    // appear, and a negative duration is shown as 0s, while half a second gives 00s.
    const Case cases[] = {
        {kDay + 3 * kHour + 245, true, 4, "27h 04m 05s"},
        {2 * kDay + 3 * kHour, true, 4, "02d 03h 00s"},
        {2 * kDay + 3 * kHour + 240, true, 2, "02d 03h"},
        {2 * kHour, true, 2, "02h 00s"},
        {0.5, true, 4, "00s"},
        {0, true, 4, "0s"},
        {-9, true, 4, "0s"},
        {59, true, 4, "59s"},
        {kDay, true, 4, "24h 00s"},
        {kDay, false, 4, "01d 00s"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(ToLongString(Duration::FromSeconds(c.seconds), c.singleDayInHours, c.sections), c.expected);
    SetLocalisedLabels("", "", "", "");

    // The flag adds milliseconds to the clock. 7384 seconds beyond a day are 2 hours, 3 minutes
    // and 4 seconds. Time changes its form at one second and at one minute.
    const Texts clocks{Format(Duration::FromSeconds(-90)),
                       Format(Duration::FromSeconds(3 * kDay + 4 * kHour), true),
                       Format(Duration::FromSeconds(kDay + 7384)),
                       StopwatchExtensions::Time(0.25),
                       StopwatchExtensions::Time(1),
                       StopwatchExtensions::Time(60)};
    EXPECT_EQ(Join(clocks, "|"), "-00:01:30|3 days, 04:00:00.000|1 day, 02:03:04|250.000ms|1.000s|1m00.000s");
}

TEST(TimeZones, KnowDaylightTime) {
    // The zone is one hour ahead of UTC, and two in summer. Both changes are given in the local
    // time before the change, 2:00 on 31 March and 3:00 on 27 October, so both fall on 01:00 UTC.
    const TimeZoneInfo zone{Duration::FromSeconds(3600),
                            "Mid",
                            "MST",
                            "MDT",
                            {{*DateTime::ParseIso("2024-01-01"),
                              *DateTime::ParseIso("2030-12-31"),
                              Duration::FromSeconds(3600),
                              {3, 31, Duration::FromSeconds(7200)},
                              {10, 27, Duration::FromSeconds(10'800)}}}};
    struct Case {
        const char *utc, *wall;
        bool isDaylight;
    };
    // The pairs lie one second apart around each change: the clock jumps from 01:59:59 to 03:00 in
    // spring and from 02:59:59 back to 02:00 in autumn.
    const Case cases[] = {
        {"2026-01-15T12:00:00Z", "2026-01-15T13:00:00", false},
        {"2026-03-31T00:59:59Z", "2026-03-31T01:59:59", false},
        {"2026-03-31T01:00:00Z", "2026-03-31T03:00:00", true},
        {"2026-10-27T00:59:59Z", "2026-10-27T02:59:59", true},
        {"2026-10-27T01:00:00Z", "2026-10-27T02:00:00", false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.utc);
        const DateTime utc = *DateTime::ParseIso(c.utc);
        const auto zoned = zone.ToZoned(utc);
        EXPECT_EQ(zoned.date, *DateTime::ParseIso(c.wall));
        EXPECT_EQ(zoned.isDaylight, c.isDaylight);
        // The daylight flag is needed for the way back, since the hour from 2 to 3 happens twice
        // in autumn.
        EXPECT_EQ(zone.ToUtc(zoned.date, zoned.isDaylight), utc);
    }
    // Without the flag, 02:30 in autumn could mean two moments, and in spring 02:30 doesn't exist.
    // The two get different exceptions.
    EXPECT_THROW(zone.ToUtc(*DateTime::ParseIso("2026-10-27T02:30:00")), AmbiguousTime);
    EXPECT_THROW(zone.ToUtc(*DateTime::ParseIso("2026-03-31T02:30:00")), InvalidTime);
    EXPECT_EQ(zone.ZonedString(*DateTime::ParseIso("2026-07-01")), "2026-07-01 00:00:00 +02:00");
}

// ---------------------------------------------------------------- lists, enumerations, values

TEST(Lists, AnswerTheUsualQuestions) {
    const std::vector<int> none, numbers{1, 2, 3};
    const List<std::string> words{"a", "b", "c"};
    EXPECT_EQ(First(numbers) * 10 + Last(numbers), 13);
    EXPECT_EQ(FirstOrDefault(none), 0);
    EXPECT_EQ(Failure([&] { First(none); }), "Requested first element of empty IList int");
    EXPECT_EQ(Failure([&] { Last(List<std::string>::New()); }),
              "Requested last element of empty IList string");
    EXPECT_EQ(Reduce(numbers, std::plus<int>()), 6);
    EXPECT_EQ(Filter(numbers, [](int n) { return n != 2; }), (std::vector{1, 3}));
    EXPECT_EQ(Join(Map(numbers, [](int n) { return n / 2.0; }), ", "), "0.5, 1, 1.5");
    EXPECT_EQ(QuoteJoin(words, ","), R"("a","b","c")");
    // Both calls take their item out of the list, although words is const. With three items the
    // result is the same whichever call runs first.
    EXPECT_EQ(TakeLast(words) + TakeFirst(words), "ca");
    // One item is left, so index 1 is already out of range.
    EXPECT_THROW(TakeAt(words, 1), RangeError);
    EXPECT_EQ(words.Count(), 1);
    EXPECT_EQ(SubArray(numbers, 1), (std::vector{2, 3}));
    // Two items are asked for from index 2, where just one remains.
    EXPECT_THROW(SubArray(numbers, 2, 2), RangeError);
    EXPECT_TRUE(SequenceEquals(List<int>(), List<int>()) && SequenceEquals(List<int>{1}, List<int>{1}));
    // A list that was not created equals another such list, but not an empty one.
    EXPECT_FALSE(SequenceEquals(List<int>(), List<int>::New()) || SequenceEquals(List<int>{1}, List<int>{2}));
}

TEST(Enumerations, AreReadAsPeopleWriteThem) {
    EXPECT_EQ(EnumUtils::GetNames<SocketEventCode>().back(), "None");
    EXPECT_EQ(EnumUtils::Count<SocketEventCode>(), 4);
    struct Case {
        const char* text;
        std::optional<int> expected;
    };
    // Names must match in case, and spaces around them don't matter. Several are combined bit by
    // bit, 5 | 34 = 39. Numbers pass even without a member of that value, but an empty piece makes
    // the whole text invalid.
    const Case cases[] = {{"Cars", 5}, {"cars", {}}, {" Cars , UI ", 5 | 34},
                          {"3", 3},    {"-1", -1},   {"99", 99},
                          {"", {}},    {"Cars,", {}}};
    for (const Case& c : cases) {
        const auto topic = EnumUtils::TryParse<Topic>(c.text);
        EXPECT_EQ(topic ? std::optional(static_cast<int>(*topic)) : std::nullopt, c.expected) << c.text;
    }
    // A number too large for the enumeration throws, where an unknown name gives an empty result.
    EXPECT_THROW(EnumUtils::TryParse<Topic>("99999999999"), RangeError);
    EXPECT_EQ(EnumUtils::NextValue(Topic::UnitTests), Topic::_);
    // UI is the last of the given values, so the fallback Audio is returned.
    EXPECT_EQ(EnumUtils::NextValue({Topic::Cars, Topic::UI}, Topic::UI, Topic::Audio), Topic::Audio);
    // Parsing lets 99 through, so Valid is the check for a real member.
    EXPECT_FALSE(EnumUtils::Valid(static_cast<Topic>(99)));
}

TEST(Values, AreShownAsInSource) {
    const Ref<Node> node = Node::Make("Car");
    // The suffix or cast shows the type, so that 5, 5L and (byte)7 can be told apart.
    const Texts shown{
        ValueUtils::ToString(5),          ValueUtils::ToString(int64_t{5}),   ValueUtils::ToString(1.5f),
        ValueUtils::ToString(uint8_t{7}), ValueUtils::ToString("a\"b"),       ValueUtils::ToString(Topic::UI),
        ValueUtils::ToString(true),       ValueUtils::ToString(List<int>{1}), ValueUtils::ToString(Value())};
    EXPECT_EQ(Join(shown, " "),
              R"(5 5L 1.5f (byte)7 "a\"b" Topic.UI true Collection containing 1 item null)");
    // The Ref outlives its node, and showing it must still work and say that the object is gone.
    DestroyNow(node);
    EXPECT_TRUE(ValueUtils::ToString(node).ends_with("\"*** DESTROYED OBJECT ***\""))
        << ValueUtils::ToString(node);
    EXPECT_EQ(TypeUtils::Name<List<std::vector<int64_t>>>(), "List<vector<long>>");
}

}  // namespace
}  // namespace torvex
