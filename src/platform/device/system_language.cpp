/*
 * Picks a language for the device and finds the fonts that go with it. A language that was chosen
 * earlier wins, then the settings' default if the system's language isn't to be used, and
 * otherwise the device's language and country are matched against the available ones in steps from
 * exact to loose. The matching reads the groupings and disabled languages of the VantorCore
 * instance. Fonts go through a map from key to font name that is read at first use and then kept.
 */
#include "platform/device/system_language.h"

#include "core/files.h"
#include "core/json.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

using Settings = LocalizationSettings;

LanguageCode DefaultLanguage() { return Settings::GetLanguageEnum(Settings::Get().defaultLangCode); }

// Empty when the language has none.
std::string FontMapFile() {
    const std::string own = Resources::PathOf("data", "FontMap_" + Languages::Current());
    return own.empty() ? Resources::PathOf("data", "FontMap_EN") : own;
}

}  // namespace

DESCRIBE_VALUE(LanguageGrouping) { FIELDS(m_sName, m_sLanguages); }

// ---------------------------------------------------------------- the choice

LanguageCode SystemLanguage::GetSystemLanguageCode() {
    // N stands for no choice made yet.
    if (const LanguageCode chosen = Languages::Chosen(); chosen != LanguageCode::N) return chosen;
    if (!Settings::Get().useSystemLanguagePerDefault) return DefaultLanguage();
    return VantorCore::Get()->LanguageForLocale(Device::Facts().language, GetSystemCountry());
}

std::string SystemLanguage::GetSystemLanguageString() { return Settings::TextOf(GetSystemLanguageCode()); }
std::string SystemLanguage::GetSystemCountry() { return Device::Facts().country; }

LanguageCode SystemLanguage::LanguageForLocale(const std::string& language,
                                               const std::string& country) const {
    VantorCore::Log("Android Current Country Code = " + country);
    VantorCore::Log("Android Current Language Code = " + language);
    const LanguageCode best = GetBestAvailableLanguageCode(language, country, "");
    VantorCore::Log("Best available language code: " + NameOf(best));
    // A disabled match isn't replaced by the next best one but by the default language, which
    // isn't itself checked against the disabled ones.
    const bool isDisabled =
        std::find(m_disabledLanguages.begin(), m_disabledLanguages.end(), best) != m_disabledLanguages.end();
    return Settings::IsAvailable(Settings::TextOf(best)) && !isDisabled ? best : DefaultLanguage();
}

// The very language; a relative of it; the one of its script; the language of any country.
LanguageCode SystemLanguage::GetBestAvailableLanguageCode(std::string language, std::string country,
                                                          const std::string& script) const {
    // Each later step runs only while best is still N, so their order is the order of preference.
    // Both codes are put in capitals first because the comparison with the groupings heeds case.
    if (language.empty()) return LanguageCode::N;
    language = InCapitals(language);
    country = InCapitals(country);
    const std::string scriptCountry = LanguageScriptToCountry(language, script);

    LanguageCode best = Settings::GetLanguageEnumIfAvailable(language, country, false);
    // With a grouping of "ZH_TW" and "ZH_HK", a device with ZH and HK gets ZH_TW if the game has
    // only that one.
    if (best == LanguageCode::N) best = FromGroupings(country.empty() ? language : language + "_" + country);
    // Only Chinese with a known script has such a country. LanguageForLocale passes no script, so
    // this step is skipped for it.
    if (best == LanguageCode::N && !scriptCountry.empty())
        best = Settings::GetLanguageEnumIfAvailable(language, scriptCountry, false);
    if (best == LanguageCode::N) best = Settings::GetLanguageEnumIfAvailable(language, "", false);
    if (best == LanguageCode::N) best = Settings::GetLanguageEnumIfAvailable(language, "", true);
    return best == LanguageCode::N ? DefaultLanguage() : best;
}

LanguageCode SystemLanguage::FromGroupings(const std::string& code) const {
    const auto holds = [](const std::vector<std::string>& codes, const std::string& wanted) {
        return std::any_of(codes.begin(), codes.end(),
                           [&](const std::string& one) { return LanguageStringCompare(one, wanted); });
    };
    // The first grouping that holds the code decides. Its languages are tried in their listed
    // order, and if none is available the later groupings aren't asked.
    for (const LanguageGrouping& grouping : m_languageGroupings) {
        if (!holds(grouping.m_sLanguages, code)) continue;
        for (const std::string& relative : grouping.m_sLanguages)
            if (holds(Languages::Available(), relative)) return Settings::GetLanguageEnum(relative);
        break;
    }
    return LanguageCode::N;
}

std::string SystemLanguage::LanguageScriptToCountry(const std::string& language, const std::string& script) {
    if (InCapitals(language) != "ZH") return "";
    return InCapitals(script) == "HANS" ? "CN" : InCapitals(script) == "HANT" ? "TW" : "";
}

// Skips the third character, so "PT-BR" equals "PT_BR". If either code is shorter than five
// characters they must match exactly, so "PT" doesn't equal "PT_BR".
bool SystemLanguage::LanguageStringCompare(std::string_view a, std::string_view b) {
    if (a.size() < 5 || b.size() < 5) return a == b;
    return a.substr(0, 2) == b.substr(0, 2) && a.substr(3, 2) == b.substr(3, 2);
}

// ---------------------------------------------------------------- fonts

std::string SystemLanguage::LocaliseFontName(const std::string& key) {
    // A file that can't be read or parsed leaves the map at nothing, so the next call tries again;
    // until then keys serve as font names.
    if (g_fontMap.IsNothing()) {
        const std::optional<std::string> text = ReadFile(FontMapFile());
        if (!text) {
            VantorCore::LogError("Cannot load FontMap for current language: " + Languages::Current());
            return key;
        }
        try {
            g_fontMap = ParseAnyJson(*text);
        } catch (const std::exception& error) {  // a broken map leaves the usual fonts
            VantorCore::LogException(error);
        }
    }
    const std::optional<JsonObject> map = g_fontMap.If<JsonObject>();
    if (key.empty() || !map) return key;
    // An entry that isn't text gives an empty name, for which LocaliseFont takes the default font.
    if (const Value* name = map->Find(key)) return name->If<std::string>().value_or("");
    VantorCore::LogError("FontKey: " + key + " is missing from the FontMap");
    return key;
}

Shared<Font> SystemLanguage::LocaliseFont(const std::string& key, const Shared<Font>& defaultFont) {
    const std::string name = LocaliseFontName(key);
    if (name.empty()) return defaultFont;
    // The path is looked up first so that Load is only asked for a font that is there; a missing
    // one is logged and replaced by the default.
    const Shared<Font> font =
        Resources::PathOf(Font::kFolder, name).empty() ? nullptr : Resources::Load<Font>(name);
    if (!font) VantorCore::LogError("Font: " + name + " doesn't exist");
    return font ? font : defaultFont;
}

}  // namespace torvex::game
