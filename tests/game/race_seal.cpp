/*
 * Holds the rounding and the seal of a race's result to fixed expected texts, so that a change to
 * either shows here before the two sides disagree. The same body is sealed repeatedly while single
 * fields change, which shows what the seal covers.
 */
#include "game/data/race_seal.h"

namespace torvex::game {
namespace {

TEST(RaceSeal, GameAndBackendAgree) {
    const JsonObject body =
        ParseAnyJson(
            R"({"raceToken":"0f8fad5b-d9cb-469f-a165-70867728950e","finishTime":62.5,"lapTimes":[31.2,31.3],)"
            R"("playerCarEngineUpgradePercent":0.125,"haveGoalsProgressed":true,"numberOfOvertakes":12.3})")
            .As<JsonObject>();
    // Times round to whole numbers with halves going up, so 62.5 gives 63. The upgrade share
    // becomes a percentage first: 0.125 is 12.5 and then 13. The overtakes stay unrounded, and
    // their digits show a float widened to double.
    EXPECT_EQ(
        RoundedRaceEnd(body),
        R"({"raceToken":"0f8fad5b-d9cb-469f-a165-70867728950e","finishTime":63,"lapTimes":[31,31],)"
        R"("playerCarEngineUpgradePercent":13,"haveGoalsProgressed":true,"numberOfOvertakes":12.3000001907349})");
    const std::string token = "0f8fad5b-d9cb-469f-a165-70867728950e";
    EXPECT_EQ(SealRaceEnd(body, token, "testkey1", "0123456789abcdef"),
              "cMofiiOby7fJO0b0sLPYcKiiHiGdlpSH6kWi58YEABg=");

    body.Set("raceEndId", "anything");  // is no part of what it seals
    EXPECT_EQ(SealRaceEnd(body, token, "testkey1", "0123456789abcdef"),
              "cMofiiOby7fJO0b0sLPYcKiiHiGdlpSH6kWi58YEABg=");
    body.Set("finishTime", 61.0f);
    EXPECT_NE(SealRaceEnd(body, token, "testkey1", "0123456789abcdef"),
              "cMofiiOby7fJO0b0sLPYcKiiHiGdlpSH6kWi58YEABg=");
    // A key of seven characters yields no seal, where the eight used above do.
    EXPECT_EQ(SealRaceEnd(body, token, "testkey", "0123456789abcdef"), std::nullopt);
}

TEST(RaceSeal, ATextMayEndWithinACharacter) {
    // The byte F0 opens a four-byte UTF-8 character that never follows. The text before it must
    // survive; what replaces the byte is left open.
    EXPECT_TRUE(RoundedRaceEnd({{"scene", "Coast\xF0"}}).starts_with(R"({"scene":"Coast)"));
}

}  // namespace
}  // namespace torvex::game
