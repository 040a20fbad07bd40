/*
 * Holds the table of texts for the current language, looks texts up by key and rewrites numbers in
 * that language's notation. The table is loaded by the first lookup or by SwitchTo, and each new
 * table also renews the labels for units of time.
 */
#include "engine/uikit/localisation/texts.h"

#include "core/files.h"
#include "core/time_text.h"
#include "engine/object/node_find.h"
#include "engine/uikit/widgets/vantor_text.h"

namespace torvex {
namespace {

std::string g_language;  // empty until one is chosen
Shared<TextTable> g_table;

void Use(const Shared<TextTable>& table) {
    // Must be stored before the labels are looked up: Localise calls Use when there is no table,
    // and the two would call each other without end.
    g_table = table;
    if (table)
        SetLocalisedLabels(Localise(LocalisationKeys::TIME_DAY), Localise(LocalisationKeys::TIME_HOUR),
                           Localise(LocalisationKeys::TIME_MINUTE), Localise(LocalisationKeys::TIME_SECOND));
}

}  // namespace

Shared<TextTable> TextTable::FromFile(const std::string& path) {
    const auto file = ReadFile(path);
    if (!file) throw ContentError(path + " can't be read");
    const auto table = Make<TextTable>();
    // The first line's entry. Each line break opens another, so a key's number is its line counted
    // from 0.
    table->texts.emplace_back();
    // A backslash and an n become a line break inside the text; before other characters the
    // backslash is dropped. One that ends the file is kept.
    for (size_t i = 0; i < file->size(); ++i) {
        const char c = (*file)[i];
        if (c == '\n')
            table->texts.emplace_back();
        else if (c == '\\' && i + 1 < file->size())
            table->texts.back() += (*file)[++i] == 'n' ? '\n' : (*file)[i];
        else
            table->texts.back() += c;
    }
    return table;
}

const std::string& Languages::Current() {
    return g_language.empty() ? LocalizationSettings::Get().defaultLangCode : g_language;
}
LanguageCode Languages::Chosen() {
    return g_language.empty() ? LanguageCode::N : LocalizationSettings::GetLanguageEnum(g_language);
}

void Languages::SwitchTo(const std::string& code) {
    const auto table = Resources::Load<TextTable>(code);
    // A code without a table changes nothing: language, texts and fonts stay.
    if (!table) return;
    const LocalizationSettings& settings = LocalizationSettings::Get();
    // Compared before g_language changes, as Current() would otherwise name the new language on
    // both sides.
    if (settings.FontNameOf(code) != settings.FontNameOf(Current()))
        for (const Ref<Label>& label : All<Label>(Inactive::Too)) label->OnFieldsWritten();
    g_language = code;
    Use(table);
    // Comes last, so that the texts are looked up in the new table.
    for (const Ref<VantorText>& text : All<VantorText>(Inactive::Too)) text->RefreshLocalisation();
}

const std::string& Localise(LocalisationKeys key) {
    static const std::string none;
    // While no table can be loaded, each call tries again and returns the empty text.
    if (!g_table) Use(Resources::Load<TextTable>(Languages::Current()));
    const auto place = static_cast<size_t>(key);
    return g_table && place < g_table->texts.size() ? g_table->texts[place] : none;
}

std::string LocaliseNumber(std::string number) {
    const std::string& language = Languages::Current();
    if (language != "DE" && language != "ES" && language != "IT" && language != "PT-BR") return number;
    // Both signs are swapped in one pass; replacing one after the other would leave only one kind.
    for (char& c : number) c = c == ',' ? '.' : c == '.' ? ',' : c;
    return number;
}

std::string FillText(LocalisationKeys key, const std::string& text,
                     std::initializer_list<FormatArgument> values) {
    try {
        return FormatAll(text, values);
    } catch (const FormatError& error) {  // a translator's slip must not cost a screen
        Debug::LogException(error, "filling the text {0}", NameOf(key));
        return text;
    }
}

}  // namespace torvex
