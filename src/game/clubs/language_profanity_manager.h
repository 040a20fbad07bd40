// Whether a club's name or description is fit to be seen, by the word lists of English and the player's language.
#pragma once

#include "engine/engine.h"
#include "game/data/profanity.h"

namespace torvex::game {

class LanguageProfanityManager : public Component {
    REGISTERED(LanguageProfanityManager)
public:
    static constexpr const char* kEnglishTag = "eng";
    static constexpr const char *kBlackListCSVPath = "blacklist-{0}", *kWhiteListCSVPath = "whitelist-{0}",
                                *kStopWordListCSVPath = "stopwords-{0}";  // texts in content/data

    void OnCreate() override;

    bool IsInitialized() const { return m_profanityController.has_value(); }
    void InitProfanityController(const std::string& playerLanguage);  // "PT-BR"; once
    void ReInitializeProfanityController(const std::string& playerLanguage);
    bool ContainsProfanity(const std::string& text) const;  // false before the lists are there

private:
    std::optional<ProfanityFilterController> m_profanityController;
};

}  // namespace torvex::game
