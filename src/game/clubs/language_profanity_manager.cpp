/*
 * Loads the word lists for English and, if it is another one, the player's language, and asks the
 * filter built from them about a text. OnCreate does this with the system's language;
 * ReInitializeProfanityController does it again for a different one. The filter's presence is the
 * sole sign that loading has been done, and ContainsProfanity relies on it.
 */
#include "game/clubs/language_profanity_manager.h"

#include "core/files.h"
#include "core/letter_case.h"
#include "game/base/game.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

// Which lists a language has; none for an unknown one.
const char* GetLanguageTag(const std::string& language) {
    static const std::map<std::string, const char*> kTags{
        {"en", "eng"},   {"fr", "fra"},   {"de", "deu"}, {"it", "ita"},   {"es", "spa"},
        {"esmx", "spa"}, {"ptbr", "por"}, {"nl", "nld"}, {"ru", "rus"},   {"hu", "hun"},
        {"fi", "fin"},   {"ja", "jpn"},   {"ko", "kor"}, {"zhcn", "cmn"}, {"zhtw", "zho"},
    };
    // The keys above are in lower case without separators, so "PT-BR" and "pt_br" both become
    // "ptbr" and give "por". A new key has to be written the same way.
    std::string code = ToLower(language);
    std::erase_if(code, [](char c) { return c == '-' || c == '_'; });
    const auto found = kTags.find(code);
    return found == kTags.end() ? nullptr : found->second;
}

std::vector<ProfanityFilterRecord> ReadWordList(const std::string& name) {
    // A list that doesn't exist is passed over silently, while one that exists but can't be read
    // is logged. Both count as empty, so the other lists still load.
    const std::string path = Resources::PathOf("data", name);
    const std::optional<std::string> text = path.empty() ? std::nullopt : ReadFile(path);
    if (!text && !path.empty()) Debug::LogError("The word list {0} can't be read; its words pass.", path);
    if (!text || text->empty()) return {};
    auto records = ParseWordList(*text);
    Debug::Log("Loaded {0} containing {1} words.", name, records.size());
    return records;
}

}  // namespace

DESCRIBE(LanguageProfanityManager, Component) {}

Ref<LanguageProfanityManager> GameManagers::ProfanityManager() {
    return Game::Get()->Find<game::LanguageProfanityManager>();
}

void LanguageProfanityManager::OnCreate() { InitProfanityController(VantorCore::GetSystemLanguageString()); }

void LanguageProfanityManager::InitProfanityController(const std::string& playerLanguage) {
    // A second call changes nothing, whatever its language, so ReInitializeProfanityController has
    // to drop the filter first.
    if (IsInitialized()) return;
    std::vector<const char*> tags{kEnglishTag};
    // The string_view makes this compare the letters and not the pointers. Without the check, an
    // English player would get each English list twice.
    if (const char* tag = GetLanguageTag(playerLanguage); tag && tag != std::string_view(kEnglishTag))
        tags.push_back(tag);

    // Joins one kind of list over all tags. For "de" the tags are "eng" and "deu", so
    // kBlackListCSVPath gives "blacklist-eng" and then "blacklist-deu".
    const auto read = [&](const char* list) {
        std::vector<ProfanityFilterRecord> records;
        for (const char* tag : tags)
            for (ProfanityFilterRecord& record : ReadWordList(Format(list, tag)))
                records.push_back(std::move(record));
        return records;
    };
    m_profanityController.emplace(read(kBlackListCSVPath), read(kWhiteListCSVPath),
                                  read(kStopWordListCSVPath));
}

void LanguageProfanityManager::ReInitializeProfanityController(const std::string& playerLanguage) {
    m_profanityController.reset();
    InitProfanityController(playerLanguage);
}

bool LanguageProfanityManager::ContainsProfanity(const std::string& text) const {
    if (text.empty()) return false;
    // Here false means that the text wasn't checked, so a caller who must be sure asks
    // IsInitialized first.
    if (!IsInitialized()) {
        Debug::LogError("Profanity filter not initialized yet!");
        return false;
    }
    return m_profanityController->ContainsProfanity(text);
}

}  // namespace torvex::game
