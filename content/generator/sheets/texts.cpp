#include "generator/sheets/texts.h"

#include "core/csv.h"
#include "core/files.h"
#include "core/yaml.h"
#include "engine/uikit/localisation/keys.h"

namespace torvex::generator {
namespace {

std::vector<std::string> Words(const Yaml& file, const std::string& key) {
    const Yaml* settings = file.Find("LocalizationSettings");
    const Yaml* list = settings ? settings->Find(key) : nullptr;
    if (!list) throw ContentError("LocalizationSettings has no " + key);
    std::vector<std::string> words;
    for (const Yaml& item : list->items) words.push_back(item.text);
    return words;
}

// "PT-BR" stands in the column "ptbr".
std::string ColumnOf(const std::string& language) {
    std::string column;
    for (const unsigned char c : language)
        if (std::isalnum(c)) column += static_cast<char>(std::tolower(c));
    return column;
}

// A text keeps to one line.
std::string Escape(const std::string& text) {
    std::string line;
    for (const char c : text)
        if (c == '\n')
            line += "\\n";
        else
            line += (c == '\\' ? "\\" : "") + std::string(1, c);
    return line;
}

// texts: by key.
void ReadTexts(const Csv& sheet, const std::string& language, std::vector<std::string>& texts) {
    const auto column = [&](const std::string& name) {
        const auto found = std::find(sheet.columns.begin(), sheet.columns.end(), name);
        if (found == sheet.columns.end()) throw ContentError("Localization has no column " + name);
        return static_cast<size_t>(found - sheet.columns.begin());
    };
    const size_t keyColumn = column("key"), textColumn = column(ColumnOf(language));
    for (const auto& row : sheet.rows) {
        const auto key = TryParse<LocalisationKeys>(row[keyColumn]);
        if (!key) throw ContentError("Localization: no key is called " + row[keyColumn]);
        std::string& text = texts[static_cast<size_t>(*key)];
        if (!text.empty()) throw ContentError("Localization: " + row[keyColumn] + " stands there twice");
        text = Escape(row[textColumn]);
    }
}

std::string TableOf(const std::vector<Csv>& sheets, const std::string& language) {
    const auto& keys = DescribeEnum(LocalisationKeys::None).Members();
    std::vector<std::string> texts(keys.size());
    for (const Csv& sheet : sheets) ReadTexts(sheet, language, texts);

    std::string table;
    for (const auto& [name, number] : keys) {
        const std::string& text = texts[static_cast<size_t>(number)];
        const auto key = static_cast<LocalisationKeys>(number);
        const bool hasText = key != LocalisationKeys::None && key != LocalisationKeys::Custom;
        if (hasText && text.empty())
            throw ContentError("Localization: " + name + " has no text in the column " + ColumnOf(language));
        table += text + "\n";
    }
    return table;
}

}  // namespace

std::vector<Job> TextJobs(const std::string& content) {
    const std::string path = content + "/data/LocalizationSettings.yaml";
    const Yaml settings = ParseYaml(ReadFile(path).value_or(""), path);
    const auto titles = Words(settings, "sheetTitles"), folders = Words(settings, "spreadsheetIDs");
    const auto languages = Words(settings, "m_availableLanguages");
    if (titles.size() != folders.size())
        throw ContentError(path + ": each of sheetTitles needs its folder in spreadsheetIDs");

    std::vector<std::string> files;
    for (size_t i = 0; i < titles.size(); ++i)
        files.push_back(content + "/" + folders[i] + "/" + titles[i] + ".csv");
    const auto write = [=](Output& output) {
        std::vector<Csv> sheets;
        for (const std::string& file : files) sheets.push_back(ParseCsv(ReadFile(file).value_or(""), file));
        for (const std::string& language : languages)
            output.Write("texts/" + language + ".txt", TableOf(sheets, language));
    };
    files.push_back(path);
    return {{"Texts", files, write}};
}

}  // namespace torvex::generator
