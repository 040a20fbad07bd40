// Finds bad words in what players write. Three lists for each language: what is bad, what is fine although it holds
// something bad, and words that don't count at all.
#pragma once

#include "core/collections.h"
#include "core/search_tries.h"
#include "core/shape.h"

namespace torvex::game {

ENUM(ProfanityTrieTypeEnum, int32_t, StopWord, BlackList, WhiteList)

struct CheckWord {
    std::string word;                    // in lower case
    int wordIndex = 0;                   // among all words of the text, also those that don't count
    size_t sentenceIndex = 0;            // where it begins, in characters
    std::vector<std::string> languages;  // whose list has it
};

struct VantorProfanityCheckTrieResult {
    std::string normalisedText;
    std::vector<CheckWord> detectedWords;
    bool wordsDetected() const { return !detectedWords.empty(); }
};

// The stop words come first and are built before anything else is added.
class VantorProfanity {
public:
    void AddStopListTerm(const std::string& text, const std::string& languageCode);
    void AddWhiteListTerm(const std::string& text, const std::string& languageCode);
    void AddBlackListTerm(const std::string& text, const std::string& languageCode);
    void BuildStopWordList();
    void BuildWhiteList();
    void BuildBlackList();

    // A language that has no such list, such as "", searches those of all languages.
    VantorProfanityCheckTrieResult Find(const std::string& text, const std::string& languageCode,
                                        ProfanityTrieTypeEnum type) const;

private:
    struct Words {
        std::vector<std::u32string> texts;
        std::vector<CheckWord> words;
    };
    Words NormaliseText(const std::string& text, ProfanityTrieTypeEnum type) const;
    bool IsStopWord(const std::u32string& word) const;

    OrderedMap<std::string, StringTrie> m_stopWordSearchTrees, m_whiteListSearchTrees;  // by language
    OrderedMap<std::string, CharTrie> m_blackListSearchTrees;
};

// A line of a word list: "eng,some words".
struct ProfanityFilterRecord {
    std::string languageCode, text;
};
std::vector<ProfanityFilterRecord> ParseWordList(std::string_view text);

class ProfanityFilterController {
public:
    using Records = std::vector<ProfanityFilterRecord>;
    ProfanityFilterController(const Records& blackList, const Records& whiteList, const Records& stopWords);

    VantorProfanityCheckTrieResult CheckTextForProfanity(const std::string& text,
                                                         const std::string& languageCode) const {
        return m_profanity.Find(text, languageCode, ProfanityTrieTypeEnum::BlackList);
    }
    bool ContainsProfanity(const std::string& text) const {
        return CheckTextForProfanity(text, "").wordsDetected();
    }

private:
    VantorProfanity m_profanity;
};

}  // namespace torvex::game
