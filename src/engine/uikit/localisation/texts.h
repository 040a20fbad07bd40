// The game's texts in the player's language.
//
//     SetText(m_lap, LocaliseFormat(LocalisationKeys::LAP_COMPLETE, lap));
#pragma once

#include "engine/resource/resources.h"
#include "engine/uikit/localisation/keys.h"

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
    // Codes such as "EN".
    static const std::string& Current();
    static std::vector<std::string> Available() { return Resources::Names(TextTable::kFolder); }
    // All texts with a key change at once; open screens are refreshed, for the texts that they fill themselves.
    static void SwitchTo(const std::string& code);
};

const std::string& Localise(LocalisationKeys key);  // empty when the language has no such text

// A text that doesn't fit its values is shown as it is.
std::string LocaliseFormatAll(LocalisationKeys key, std::initializer_list<FormatArgument> values);
template <class... A>
std::string LocaliseFormat(LocalisationKeys key, const A&... values) {
    return LocaliseFormatAll(key, {FormatArgument(values)...});
}

}  // namespace torvex
