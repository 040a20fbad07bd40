/*
 * Runs sentences through the word splitter and through filters built from small lists, and
 * compares the words that come out. Each filter gets three lists in CSV form: the bad terms,
 * phrases that are allowed, and stop words that are passed over. The found words are joined to one
 * string, so that a case checks their order and languages too.
 */
#include "game/data/profanity.h"

#include <gtest/gtest.h>

#include "core/list.h"
#include "core/text.h"

namespace torvex::game {
namespace {

TEST(Profanity, TextsAreCutIntoWords) {
    const struct {
        const char *text, *expected;
    } cases[] = {
        {"Hello, World!", "hello world"},
        {"don't e-mail", "don't e-mail"},
        {"a..b", "a b"},
        {"-5", "5"},
        {"$100", "$100"},
        {"x - y", "x y"},
        {"ÄRGER", "ärger"},
        {"STRAẞE ŁÓDŹ", "straße łódź"},
        {"...", ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(VantorProfanity().Find(c.text, "", ProfanityTrieTypeEnum::StopWord).normalisedText,
                  c.expected)
            << c.text;
}

TEST(Profanity, BadWordsAreFoundHoweverTheyAreWritten) {
    // "ab cd" is one term of two words: it is found as "abcd" and with "the" in between, but "ab"
    // alone is not enough. "not ok" is a bad term too, yet the allowed "ok" clears it.
    const ProfanityFilterController filter(
        ParseWordList("eng,ab cd\neng,xyz\ndeu,blöd\neng,not ok\nno comma\n"), ParseWordList("eng,ok"),
        ParseWordList("eng,the"));
    const struct {
        const char* text;
        const char* expected;  // words and their languages
    } cases[] = {
        {"fine", ""},
        {"abcd", "abcd eng"},
        {"AB, the CD!", "ab eng, cd eng"},
        {"ab", ""},
        {"wxyzw", "wxyzw eng"},
        {"Saublöd", "saublöd deu"},
        {"not ok", ""},
        {"", ""},
    };
    for (const auto& c : cases) {
        const auto found = filter.CheckTextForProfanity(c.text, "");
        EXPECT_EQ(Join(Map(found.detectedWords,
                           [](const CheckWord& word) { return word.word + " " + Join(word.languages, "+"); }),
                       ", "),
                  c.expected)
            << c.text;
    }
    // An empty language, as in the cases above, searches the terms of all languages; "deu" leaves
    // out the English "xyz".
    EXPECT_FALSE(filter.CheckTextForProfanity("xyz", "deu").wordsDetected());
    const ProfanityFilterController longer(ParseWordList("eng,ab\neng,ab cd\n"), {}, {});
    EXPECT_TRUE(longer.CheckTextForProfanity("ab", "eng").wordsDetected()) << "a longer term begins with it";
    const auto found = filter.CheckTextForProfanity("the xyz", "eng");
    ASSERT_EQ(found.detectedWords.size(), 1u);
    // The word index counts the stop word before it, and the sentence index is where "xyz" begins,
    // after the four characters of "the ".
    EXPECT_EQ(found.detectedWords[0].wordIndex, 1);
    EXPECT_EQ(found.detectedWords[0].sentenceIndex, 4u);
}

}  // namespace
}  // namespace torvex::game
