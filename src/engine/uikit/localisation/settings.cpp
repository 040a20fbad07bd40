/*
 * Converts between language codes as text and as LanguageCode, and tells which languages the game
 * has. All of it rests on one settings object, loaded at first use. Texts join language and
 * country with the separator from the settings, enum names with an underscore, so conversions swap
 * the two.
 */
#include "engine/uikit/localisation/settings.h"

#include "core/debug.h"

namespace torvex {
namespace {

char Separator() {
    const std::string& separator = LocalizationSettings::Get().languageCountrySeparator;
    // Only the first character counts. An empty setting falls back to the underscore, which makes
    // the swaps below change nothing.
    return separator.empty() ? '_' : separator.front();
}

}  // namespace

DESCRIBE(LocalizationSettings, DataAsset) {
    FIELDS(sheetTitles, spreadsheetIDs, m_availableLanguages, useSystemLanguagePerDefault, defaultLangCode,
           languageCountrySeparator, m_japaneseFontName, m_koreanFontName, m_chineseCNFontName,
           m_chineseTWFontName);
}

std::string InCapitals(std::string code) {
    // The unsigned parameter matters: toupper is undefined for negative values, which a plain char
    // can have.
    std::transform(code.begin(), code.end(), code.begin(), [](unsigned char c) { return std::toupper(c); });
    return code;
}

LocalizationSettings& LocalizationSettings::Get() {
    static const Shared<LocalizationSettings> settings = [] {
        const auto loaded = Resources::Load<LocalizationSettings>("LocalizationSettings");
        // Without the resource, the defaults in the class hold, such as "EN" and "-".
        return loaded ? loaded : Make<LocalizationSettings>();
    }();
    return *settings;
}

LanguageCode LocalizationSettings::GetLanguageEnum(const std::string& language) {
    std::string name = InCapitals(language);
    // With "-" as separator, "zh-tw" is "ZH-TW" by now and becomes "ZH_TW", the name of the enum
    // member.
    std::replace(name.begin(), name.end(), Separator(), '_');
    const std::optional<LanguageCode> code = TryParse<LanguageCode>(name);
    if (!code) Debug::LogError("ERROR: There is no language: [{0}]", name);
    return code.value_or(LanguageCode::N);
}

LanguageCode LocalizationSettings::GetLanguageEnumIfAvailable(const std::string& language,
                                                              const std::string& country, bool anyCountry) {
    if (country.empty() && anyCountry) {
        // The order of the available languages decides: "PT" gives whichever code starting with PT
        // comes first. Only two-letter languages can match.
        for (const std::string& code : Get().m_availableLanguages)
            if (code.substr(0, 2) == language) return GetLanguageEnum(code);
        return LanguageCode::N;
    }
    const std::string code = country.empty() ? language : language + Separator() + country;
    // Asking for availability first keeps a language that the game lacks from being logged as an
    // error.
    return IsAvailable(code) ? GetLanguageEnum(code) : LanguageCode::N;
}

std::string LocalizationSettings::TextOf(LanguageCode code) {
    std::string text = NameOf(code);
    std::replace(text.begin(), text.end(), '_', Separator());
    return text;
}

const std::string& LocalizationSettings::FontNameOf(const std::string& code) const {
    // Static, because the function returns a reference that must outlive the call.
    static const std::string none;
    switch (GetLanguageEnum(code)) {
        case LanguageCode::JA: return m_japaneseFontName;
        case LanguageCode::KO: return m_koreanFontName;
        case LanguageCode::ZH_CN: return m_chineseCNFontName;
        case LanguageCode::ZH_TW: return m_chineseTWFontName;
        default: return none;
    }
}

bool LocalizationSettings::IsAvailable(const std::string& code) {
    const std::vector<std::string>& available = Get().m_availableLanguages;
    // The comparison is exact, so capitals and separator must match the list.
    return std::find(available.begin(), available.end(), code) != available.end();
}

}  // namespace torvex
