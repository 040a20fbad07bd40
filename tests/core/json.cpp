#include "core/json.h"

namespace torvex {
namespace {

ENUM(Source, int32_t, Unknown, Shop, Boss = 4)

struct Base : Record {
    REGISTERED(Base)
public:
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
    List<std::string> paints;
    List<Shared<Car>> friends;
    Dictionary<int32_t, Shared<Car>> bySlot;
};
DESCRIBE(Car, Base) {
    KEYS("id", id, "level", level, "power", power, "source", source, "due", due, "paints", paints, "friends",
         friends, "bySlot", bySlot);
}

std::string Read(const std::string& json) {
    try {
        const auto car = ParseJson<Car>(json);
        return car ? ToJson(*car) : "none";
    } catch (const JsonError& error) {
        return error.what();
    }
}

TEST(Json, RecordsReadStrictly) {
    const std::string zero = R"({"id":"00000000-0000-0000-0000-000000000000","level":)";
    struct Case {
        std::string json, expected;
    };
    const Case cases[] = {
        {"null", "none"},
        {"{}", zero + R"(3,"power":0,"source":0,"serverId":"none"})"},
        {R"({"Level":9,"l\u0065vel":9,"other":{"a":[1,{"b":null}]},"level":1,"level":2})",
         zero + R"(2,"power":0,"source":0,"serverId":"none"})"},
        {R"({"serverId":null,"source":"Boss","paints":[],"due":"2026-12-24"})",
         zero + R"(3,"power":0,"source":4,"due":"2026-12-24T00:00:00.000Z","paints":[]})"},
        {R"({"source":77,"power":1e-1,"friends":[null],"bySlot":{"5":null}})",
         zero + R"(3,"power":0.1,"source":77,"friends":[null],"bySlot":{"5":null},"serverId":"none"})"},
        {R"({"level":1.5})", "byte 12: a whole number within its limits is expected, not 1.5"},
        {R"({"level":"1"})", "byte 9: a number is expected"},
        {R"({"level":null})", "byte 9: a number is expected"},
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

TEST(Json, TextsKeepTheirCharacters) {
    const std::string text = "\"Ärger\" \\ \n\x01 🏁";
    std::string json;
    WriteJsonText(json, text);
    EXPECT_EQ(JsonReader(json).Text(), text);
    EXPECT_EQ(JsonReader(R"("\ud83c\udfc1 \/ \ud83c")").Text(), "🏁 / \xEF\xBF\xBD");
}

TEST(Json, AnyValueBecomesPlainOnes) {
    const std::string json = R"({"a":[1,2.5,true,null,"x"],"b":{"c":5000000000}})";
    EXPECT_EQ(ToJson(ParseAnyJson(json)), json);
}

}  // namespace
}  // namespace torvex
