// The game's texts in the player's language.
//
//     SetText(m_lap, LocaliseFormat(LocalisationKeys::LAP_COMPLETE, lap));
#pragma once

#include "engine/resource/resources.h"
#include "engine/uikit/localisation/keys.h"
#include "engine/uikit/localisation/settings.h"

namespace torvex {

// All texts of one language, a line for each key. The build makes it from the sheet of texts.
class TextTable : public Resource {
public:
    static constexpr std::string_view kFolder = "texts";
    static Shared<TextTable> FromFile(const std::string& path);

    std::vector<std::string> texts;
};

class Languages {
public:
    // Codes such as "EN" or "PT-BR". Until one is chosen, texts are those of the settings' default.
    static const std::string& Current();
    static LanguageCode Chosen();  // N until then
    static const std::vector<std::string>& Available() {
        return LocalizationSettings::Get().m_availableLanguages;
    }
    // All labels with a key change at once, and so do the units of ToLongString.
    static void SwitchTo(const std::string& code);

    // The resource "Name_DE" for a German player; none when the language has none of its own.
    template <class T>
    static Shared<T> Asset(const std::string& name, const std::string& code = Current()) {
        const std::string local = name + "_" + code;
        return Resources::PathOf(T::kFolder, local).empty() ? nullptr : Resources::Load<T>(local);
    }
};

const std::string& Localise(LocalisationKeys key);  // empty when the language has no such text

// Swaps comma and point where the player's language writes "1.234,5" for "1,234.5".
std::string LocaliseNumber(std::string number);
template <class... A>
std::string FormatNumber(std::string_view format, const A&... values) {
    return LocaliseNumber(Format(format, values...));
}

// A text that doesn't fit its values is shown as it is; the log names its key.
std::string FillText(LocalisationKeys key, const std::string& text,
                     std::initializer_list<FormatArgument> values);
// Numbers come as the player's language writes them: "1,500" or "1.500".
template <class... A>
std::string LocaliseFormat(LocalisationKeys key, const A&... values) {
    const auto argument = []<class T>(const T& value) {
        FormatArgument text(value);
        if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool> && !std::is_same_v<T, char>)
            text.value = FormatNumber("{0:#,##0.##}", value);
        return text;
    };
    return FillText(key, Localise(key), {argument(values)...});
}

}  // namespace torvex
