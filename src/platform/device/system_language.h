// Which of the game's languages a device gets, and what else goes by the language.
#pragma once

#include "engine/uikit/font.h"
#include "engine/uikit/localisation/texts.h"

namespace torvex::game {

// Languages that can stand in for each other, the best first: "ZH_TW", "ZH_HK".
struct LanguageGrouping {
    REGISTERED_VALUE(LanguageGrouping)
    std::string m_sName;
    std::vector<std::string> m_sLanguages;
};

class SystemLanguage {
public:
    // The one that is chosen; before that, the game's best one for this device.
    static LanguageCode GetSystemLanguageCode();
    static std::string GetSystemLanguageString();  // "PT-BR"
    static std::string GetSystemCountry();
    LanguageCode LanguageForLocale(const std::string& language, const std::string& country) const;
    // Country and script may be empty. The default language when nothing is near; N for no language at all.
    LanguageCode GetBestAvailableLanguageCode(std::string language, std::string country,
                                              const std::string& script) const;
    static std::string LanguageScriptToCountry(const std::string& language, const std::string& script);
    static bool LanguageStringCompare(std::string_view a, std::string_view b);  // whatever the separator
    // The English one where the language has none of its own.
    template <class T>
    static Shared<T> LocaliseAsset(const std::string& name) {
        const Shared<T> own = Languages::Asset<T>(name);
        return own ? own : Languages::Asset<T>(name, "EN");
    }
    static std::string LocaliseFontName(const std::string& key);
    static Shared<Font> LocaliseFont(const std::string& key, const Shared<Font>& defaultFont);
    static const std::vector<std::string>& LocaliseSheetNames() {
        return LocalizationSettings::Get().sheetTitles;
    }

    std::vector<LanguageCode> m_disabledLanguages;  // never chosen for a device
    std::vector<LanguageGrouping> m_languageGroupings;

private:
    LanguageCode FromGroupings(const std::string& code) const;

    static inline Value g_fontMap;  // nothing until it is read
};

}  // namespace torvex::game
