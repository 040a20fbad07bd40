/*
 * Reads and writes records as JSON in two forms: the strict one of ParseJson and ToJson, and the
 * stored one, where an id is an object. Base and Car cover the kinds of members a record can have
 * here, and their KEYS decide which names are read and in what order they are written. Most checks
 * send a text through a reader and compare what is written back, or the message with the byte
 * where reading stopped.
 */
#include "core/stored_json.h"

namespace torvex {
namespace {

// The gap between 1 and 4 lets the cases tell names from positions, and "Shop, 4" combine to 1 | 4
// = 5.
ENUM(Source, int32_t, Unknown, Shop, Boss = 4)

struct Base : Record {
    REGISTERED(Base)
public:
    // The default tells a missing key from a null: without the key "none" stays, while null
    // empties the member and it is left out of the output.
    std::optional<std::string> serverId{"none"};
};
DESCRIBE(Base, Record) { KEYS("serverId", serverId); }

struct Car : Base {
    REGISTERED(Car)
public:
    Guid id;
    int32_t level = 3;
    float power = 0;
    Source source = Source::Unknown;
    std::optional<DateTime> due;
    // A list that was not read is left out when writing, whereas one read as [] is written as [].
    List<std::string> paints;
    List<Shared<Car>> friends;
    Dictionary<int32_t, Shared<Car>> bySlot;
};
// The keys of Car are written before those of Base, so serverId ends each expected text.
DESCRIBE(Car, Base) {
    KEYS("id", id, "level", level, "power", power, "source", source, "due", due, "paints", paints, "friends",
         friends, "bySlot", bySlot);
}

std::string Read(const std::string& json) {
    try {
        const auto car = ParseJson<Car>(json);
        // The text null is valid and gives no car, which is not the same as an empty object.
        return car ? ToJson(*car) : "none";
    } catch (const JsonError& error) {
        return error.what();
    }
}

TEST(Json, RecordsReadStrictly) {
    // Level comes right after the id, so a case goes on with its number.
    const std::string zero = R"({"id":"00000000-0000-0000-0000-000000000000","level":)";
    struct Case {
        std::string json, expected;
    };
    // Keys match by exact case once their escapes are resolved, unknown ones are skipped, and the
    // last of equal keys wins. Dates are turned to UTC and cut to milliseconds: 01:30 at +02:00
    // becomes 23:30 of the day before. A bad number or date is reported behind its end, as in 9 +
    // 10 digits = byte 19, a wrong kind of value at its start. Nesting stops 63 brackets after the
    // 11 bytes of the key, at byte 74.
    const Case cases[] = {
        {"null", "none"},
        {"{}", zero + R"(3,"power":0,"source":0,"serverId":"none"})"},
        {R"({"Level":9,"l\u0065vel":9,"other":{"a":[1,{"b":null}]},"level":1,"level":2})",
         zero + R"(2,"power":0,"source":0,"serverId":"none"})"},
        {R"({"serverId":null,"source":"Boss","paints":[],"due":"2026-12-24"})",
         zero + R"(3,"power":0,"source":4,"due":"2026-12-24T00:00:00.000Z","paints":[]})"},
        {R"({"source":77,"power":1e-1,"friends":[null],"bySlot":{"5":null}})",
         zero + R"(3,"power":0.1,"source":77,"friends":[null],"bySlot":{"5":null},"serverId":"none"})"},
        {R"({"source":"Shop, 4","due":"2026-12-24T01:30:00.123456789+02:00"})",
         zero + R"(3,"power":0,"source":5,"due":"2026-12-23T23:30:00.123Z","serverId":"none"})"},
        {R"({"id":"0F8FAD5BD9CB469FA16570867728950E","due":"2026"})",
         R"({"id":"0f8fad5b-d9cb-469f-a165-70867728950e","level":3,"power":0,"source":0,)"
         R"("due":"2026-01-01T00:00:00.000Z","serverId":"none"})"},
        {R"({"due":"2026-12-24T10"})", "byte 22: \"2026-12-24T10\" is no date"},
        {R"({"id":{"m_bytes":[]}})", "byte 6: a text is expected"},
        {R"({"level":2147483648})", "byte 19: a whole number within its limits is expected, not 2147483648"},
        {R"({"level":1.5})", "byte 12: a whole number within its limits is expected, not 1.5"},
        {R"({"level":"1"})", "byte 9: a number is expected"},
        {R"({"level":null})", "byte 9: a number is expected"},
        {R"({"bySlot":{"5":{"level":1},"6":null,"5":null}})",
         zero + R"(3,"power":0,"source":0,"bySlot":{"5":null,"6":null},"serverId":"none"})"},
        {R"({"source":"Bos"})", "byte 15: Source has no member Bos"},
        {R"({"id":"{0f8fad5b-d9cb-469f-a165-70867728950e}"})",
         "byte 46: \"{0f8fad5b-d9cb-469f-a165-70867728950e}\" is no GUID"},
        {R"({"unknown":[1,]})", "byte 14: a value is expected after the comma"},
        {R"({"level":1} x)", "byte 12: nothing may follow the value"},
        {std::string(100, '['), "byte 0: an object is expected for Car"},
        {R"({"unknown":)" + std::string(100, '['), "byte 74: nested too deeply"},
    };
    for (const Case& c : cases) EXPECT_EQ(Read(c.json), c.expected) << c.json;
}

// Whoever sends a text can't make the game spend minutes or gigabytes on it.
TEST(Json, LargeTextsAreReadQuicklyOrNotAtAll) {
    const int kMost = JsonReader::kMostItems;
    // No comma may follow the last item, since the reader refuses one without a value after it.
    const auto repeat = [](const std::string& item, int count) {
        std::string items;
        for (int i = 0; i < count; ++i) items += (i > 0 ? "," : "") + item;
        return items;
    };
    std::string slots;
    // Half of the allowed items are the slots 0 to 99999, the other half repeat the last of them.
    // The count therefore stays at 100000, and a search through all slots at each repeat would
    // take some ten thousand million steps.
    for (int i = 0; i < kMost / 2; ++i) slots += "\"" + std::to_string(i) + "\":null,";
    const auto car = ParseJson<Car>(R"({"bySlot":{)" + slots + repeat(R"("99999":null)", kMost / 2) + "}}");
    EXPECT_EQ(car->bySlot.Count(), kMost / 2);

    // Exactly the limit is still read.
    EXPECT_EQ(ParseJson<Car>(R"({"paints":[)" + repeat(R"("")", kMost) + "]}")->paints.Count(), kMost);
    const std::string rest = ": a text of more than 200000 items isn't read";
    EXPECT_TRUE(Read(R"({"friends":[)" + repeat("{}", kMost + 1) + "]}").ends_with(rest));
    // Items at all depths share one limit: 100001 friends with one paint each make 200002, though
    // neither kind exceeds it alone.
    EXPECT_TRUE(Read(R"({"friends":[)" + repeat(R"({"paints":[""]})", kMost / 2 + 1) + "]}").ends_with(rest));
    // As arrays inside an array, kMost items are already too many.
    EXPECT_THROW(ParseAnyJson("[" + repeat("[]", kMost) + "]"), JsonError);
    EXPECT_THROW(ParseStoredJson<Car>(R"({"friends":[)" + repeat("{}", kMost + 1) + "]}"), JsonError)
        << "a downloaded table";
}

TEST(Json, TextsKeepTheirCharacters) {
    const std::string text = "\"Ärger\" \\ \n\x01 🏁";
    std::string json;
    WriteJsonText(json, text);
    EXPECT_EQ(JsonReader(json).Text(), text);
    // Two surrogates that belong together become one character, a lone one becomes U+FFFD.
    EXPECT_EQ(JsonReader(R"("\ud83c\udfc1 \/ \ud83c")").Text(), "🏁 / \xEF\xBF\xBD");
}

TEST(Json, AnyValueBecomesPlainOnes) {
    // 5000000000 doesn't fit into 32 bits and must come back unchanged.
    const std::string json = R"({"a":[1,2.5,true,null,"x"],"b":{"c":5000000000}})";
    EXPECT_EQ(ToJson(ParseAnyJson(json)), json);
}

TEST(Json, AStoredIdIsAnObject) {
    const std::string text = "0f8fad5b-d9cb-469f-a165-70867728950e", none = Guid().ToString(),
                      other = "3f2504e0-4f89-11d3-9a0c-0305e82c3301",
                      bytes = "[91,173,143,15,203,217,159,70,161,101,112,134,119,40,149,14]";
    Car car;
    EXPECT_TRUE(ToStoredJson(car).starts_with(R"({"id":{"m_byteString":"","m_bytes":[0,0,)"));
    car.id = *Guid::Parse(text);
    EXPECT_TRUE(ToStoredJson(car).starts_with(R"({"id":{"m_byteString":")" + text + R"(","m_bytes":)" +
                                              bytes + "},"));

    struct Case {
        const char* name;
        std::string json, expected;
    };
    // The text and the bytes name different ids in the first case, which shows that a readable
    // text wins. The bytes count where the text is no GUID, whichever key comes first.
    const Case cases[] = {
        {"the text comes first", R"({"m_byteString":")" + other + R"(","m_bytes":)" + bytes + "}", other},
        {"the text alone", R"({"m_byteString":")" + text + R"(","more":1})", text},
        {"the bytes where the text is none", R"({"m_bytes":)" + bytes + R"(,"m_byteString":"x"})", text},
        {"neither", R"({"m_byteString":null,"m_bytes":[]})", none},
        {"bare", '"' + text + '"', text},
    };
    for (const Case& c : cases) {
        // The id sits in a friend, so the stored form has to reach nested records as well.
        const auto read = ParseStoredJson<Car>(R"({"friends":[{"id":)" + c.json + "}]}");
        EXPECT_EQ(read->friends[0]->id.ToString(), c.expected) << c.name;
    }
    // An empty list of bytes passes as no id, but a list of the wrong length is an error.
    EXPECT_THROW(ParseStoredJson<Car>(R"({"id":{"m_bytes":[1,2]}})"), JsonError);
}

}  // namespace
}  // namespace torvex
