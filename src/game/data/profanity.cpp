/*
 * Splits text into lower-case words and looks them up in search tries, one for each language and
 * list. Terms and player texts go through the same NormaliseText, so both have the same form when
 * they meet. It leaves out stop words by asking the stop word tries, which is why those must be
 * filled and built before the other lists. The controller then builds the white list, and with its
 * help the black list; later checks for profanity search the black list alone.
 */
#include "game/data/profanity.h"

#include "core/letter_case.h"
#include "core/list.h"
#include "core/text.h"

namespace torvex::game {
namespace {

using enum ProfanityTrieTypeEnum;

std::string ToUtf8(const std::u32string& text) {
    std::string utf8;
    for (const char32_t character : text) AppendCharacter(utf8, character);
    return utf8;
}

// In lower case. A text that isn't sound UTF-8 ends where it breaks.
std::u32string Decode(std::string_view text) {
    std::u32string characters;
    try {
        while (!text.empty()) characters += ToLower(TakeCharacter(text));
    } catch (const FormatError&) {
    }
    return characters;
}

bool IsSeparator(char32_t c) { return IsPunctuation(c) || IsWhiteSpace(c); }

// Marks inside a word belong to it, as in "don't".
bool IsInsideWord(const std::u32string& text, size_t at) {
    // In "don't" the mark has a letter on either side and stays. The last one in "dogs'" goes, and
    // "a--b" falls into two words, because each dash has a separator beside it.
    return at > 0 && at + 1 < text.size() && !IsSeparator(text[at - 1]) && !IsSeparator(text[at + 1]);
}

template <class Lists>
void BuildAll(Lists& lists) {
    for (auto& [language, trie] : lists) trie.Build();
}

template <class Lists>
void Search(const Lists& lists, const std::string& languageCode, const std::vector<std::u32string>& texts,
            std::vector<CheckWord>& words) {
    for (const auto& [language, trie] : lists) {
        // A language with a list of its own is searched alone; otherwise no trie is skipped.
        if (lists.Contains(languageCode) && language != languageCode) continue;
        for (const int position : trie.Find(texts)) {
            // The trie answers with positions in texts, which serve as indexes into words, so both
            // vectors must have the same order and length. A language is noted once for a word,
            // however many of its terms match.
            auto& languages = words[static_cast<size_t>(position)].languages;
            if (std::ranges::find(languages, language) == languages.end()) languages.push_back(language);
        }
    }
}

}  // namespace

// ---------------------------------------------------------------- the lists

void VantorProfanity::AddStopListTerm(const std::string& text, const std::string& languageCode) {
    // The type StopWord makes NormaliseText keep every word; with another type, terms already in a
    // built stop list would be filtered out.
    m_stopWordSearchTrees[languageCode].Add(NormaliseText(text, StopWord).texts);
}

void VantorProfanity::AddWhiteListTerm(const std::string& text, const std::string& languageCode) {
    m_whiteListSearchTrees[languageCode].Add(NormaliseText(text, WhiteList).texts);
}

// Several words become one sequence of characters, so that they are found however they are written.
void VantorProfanity::AddBlackListTerm(const std::string& text, const std::string& languageCode) {
    std::u32string term;
    // NormaliseText has already dropped the stop words: if "the" is one, "the bad word" is stored
    // as "badword".
    for (const std::u32string& word : NormaliseText(text, BlackList).texts) term += word;
    m_blackListSearchTrees[languageCode].Add(term);
}

void VantorProfanity::BuildStopWordList() { BuildAll(m_stopWordSearchTrees); }
void VantorProfanity::BuildWhiteList() { BuildAll(m_whiteListSearchTrees); }
void VantorProfanity::BuildBlackList() { BuildAll(m_blackListSearchTrees); }

// ---------------------------------------------------------------- searching

bool VantorProfanity::IsStopWord(const std::u32string& word) const {
    std::vector<CheckWord> words(1);
    // The empty code names no language, so a word that is a stop word in one language is left out
    // whatever language the text is in.
    Search(m_stopWordSearchTrees, "", {word}, words);
    return !words[0].languages.empty();
}

VantorProfanity::Words VantorProfanity::NormaliseText(const std::string& original,
                                                      ProfanityTrieTypeEnum type) const {
    const std::u32string text = Decode(original);
    Words found;
    std::u32string word;
    int wordIndex = 0;
    size_t begin = 0;
    for (size_t at = 0; at < text.size(); ++at) {
        const bool belongs = !IsSeparator(text[at]) || (IsPunctuation(text[at]) && IsInsideWord(text, at));
        if (belongs) word += text[at];
        // The last character has no separator after it, so it goes on to finish the word here. In
        // "Hey, don't" the words are "hey" with index 0 at character 0 and "don't" with index 1 at
        // character 5.
        if (belongs && at + 1 < text.size()) continue;

        if (!word.empty()) {
            if (type == StopWord || !IsStopWord(word)) {
                // Both vectors grow together, which Search relies on.
                found.words.push_back({ToUtf8(word), wordIndex, begin, {}});
                found.texts.push_back(word);
            }
            word.clear();
            // Counted for a dropped stop word too, so the index still fits the original text.
            ++wordIndex;
        }
        begin = at + 1;
    }
    return found;
}

VantorProfanityCheckTrieResult VantorProfanity::Find(const std::string& text, const std::string& languageCode,
                                                     ProfanityTrieTypeEnum type) const {
    Words found = NormaliseText(text, type);
    switch (type) {
        case StopWord: Search(m_stopWordSearchTrees, languageCode, found.texts, found.words); break;
        case BlackList: Search(m_blackListSearchTrees, languageCode, found.texts, found.words); break;
        case WhiteList: Search(m_whiteListSearchTrees, languageCode, found.texts, found.words); break;
    }
    // The normalised text holds the words that were kept, whether or not they were found in a
    // list, with single spaces between them.
    VantorProfanityCheckTrieResult result{Join(Map(found.words, &CheckWord::word), " "), {}};
    for (const CheckWord& word : found.words)
        if (!word.languages.empty()) result.detectedWords.push_back(word);
    return result;
}

// ---------------------------------------------------------------- word lists

std::vector<ProfanityFilterRecord> ParseWordList(std::string_view text) {
    std::vector<ProfanityFilterRecord> records;
    for (const std::string& line : SplitLines(text))
        if (const size_t comma = line.find(','); comma != line.npos)
            records.push_back({line.substr(0, comma), line.substr(comma + 1)});
    return records;
}

ProfanityFilterController::ProfanityFilterController(const Records& blackList, const Records& whiteList,
                                                     const Records& stopWords) {
    // Each list is built before the next one is added, because adding searches the lists before
    // it.
    for (const auto& [language, text] : stopWords) m_profanity.AddStopListTerm(text, language);
    m_profanity.BuildStopWordList();
    for (const auto& [language, text] : whiteList) m_profanity.AddWhiteListTerm(text, language);
    m_profanity.BuildWhiteList();
    for (const auto& [language, text] : blackList)
        if (!m_profanity.Find(text, language, WhiteList).wordsDetected())
            m_profanity.AddBlackListTerm(text, language);
    m_profanity.BuildBlackList();
}

}  // namespace torvex::game
