/*
 * Finds search terms in a text that is cut into words and gives the indices of the words involved,
 * ascending and without repeats. CharTrie matches characters, also across word borders, while
 * StringTrie matches sequences of whole words. Both take their terms through Add, then need Build
 * before Find.
 */
#include "core/search_tries.h"

#include <gtest/gtest.h>

namespace torvex {
namespace {

using Words = std::vector<std::u32string>;

TEST(SearchTries, CharactersAreFoundInsideWordsAndAcrossThem) {
    const struct {
        const char* name;
        Words terms, text;
        // In "us", "hers" the term "she" spans both words, hence {0, 1}. While "bc" is found on
        // the way along "xbcd", the word "x" of that longer beginning is reported too.
        std::vector<int> expected;
    } cases[] = {
        {"inside a word, once", {U"he", U"she", U"hers"}, {U"ushers"}, {0}},
        {"across two words", {U"he", U"she", U"hers"}, {U"us", U"hers"}, {0, 1}},
        {"each word again", {U"he"}, {U"the", U"hex"}, {0, 1}},
        {"along a longer beginning", {U"xbcd", U"bc"}, {U"x", U"b", U"c"}, {0, 1, 2}},
        {"a cut forgets earlier words", {U"ab"}, {U"x", U"ab"}, {1}},
        {"no words", {U"he"}, {}, {}},
        {"no terms", {}, {U"he"}, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        CharTrie trie;
        for (const auto& term : c.terms) trie.Add(term);
        trie.Build();
        EXPECT_EQ(trie.Find(c.text), c.expected);
    }
}

TEST(SearchTries, PhrasesAreWholeWords) {
    const struct {
        const char* name;
        std::vector<Words> terms;
        Words text;
        // "red" belongs to two phrases but its index 2 appears once.
        std::vector<int> expected;
    } cases[] = {
        {"each word once",
         {{U"big", U"red"}, {U"red", U"car"}, {U"car"}},
         {U"a", U"big", U"red", U"car"},
         {1, 2, 3}},
        {"no part of a word", {{U"car"}}, {U"cars"}, {}},
        {"after a false start", {{U"a", U"a", U"b"}}, {U"a", U"a", U"a", U"b"}, {1, 2, 3}},
        {"an empty phrase is never found", {{}}, {U"a"}, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        StringTrie trie;
        for (const auto& term : c.terms) trie.Add(term);
        trie.Build();
        EXPECT_EQ(trie.Find(c.text), c.expected);
    }
}

TEST(SearchTries, StillFindAfterTheyMoved) {
    std::vector<StringTrie> languages(1);
    languages[0].Add(Words{U"big", U"red"});
    // Growing the vector moves the trie between Add and Build, so links to its old place would no
    // longer hold.
    languages.resize(100);
    languages[0].Build();
    EXPECT_EQ(languages[0].Find({U"a", U"big", U"red"}), (std::vector{1, 2}));
}

}  // namespace
}  // namespace torvex
