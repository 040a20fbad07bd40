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

size_t ColumnIn(const Csv& sheet, const std::string& name) {
    const auto found = std::find(sheet.columns.begin(), sheet.columns.end(), name);
    if (found == sheet.columns.end()) throw ContentError("Localization has no column " + name);
    return static_cast<size_t>(found - sheet.columns.begin());
}

// Texts that C++ has no constant for are numbered on behind it, in the order of their rows.
std::vector<std::string> KeysWithoutConstant(const std::vector<Csv>& sheets) {
    std::vector<std::string> keys;
    for (const Csv& sheet : sheets)
        for (const auto& row : sheet.rows)
            if (const std::string& key = row[ColumnIn(sheet, "key")]; !TryParse<LocalisationKeys>(key))
                keys.push_back(key);
    return keys;
}

std::string TableOf(const std::vector<Csv>& sheets, const std::string& language) {
    const std::string column = ColumnOf(language);
    std::unordered_map<std::string, std::string> texts;
    for (const Csv& sheet : sheets) {
        const size_t keyColumn = ColumnIn(sheet, "key"), textColumn = ColumnIn(sheet, column);
        for (const auto& row : sheet.rows)
            if (!texts.emplace(row[keyColumn], Escape(row[textColumn])).second)
                throw ContentError("Localization: " + row[keyColumn] + " stands there twice");
    }

    std::vector<std::string> keys;
    for (const auto& [name, number] : DescribeEnum(LocalisationKeys()).Members()) keys.push_back(name);
    for (const std::string& key : KeysWithoutConstant(sheets)) keys.push_back(key);

    std::string table;
    for (const std::string& key : keys) {
        if (key != "None" && key != "Custom" && texts[key].empty())
            throw ContentError("Localization: " + key + " has no text in the column " + column);
        table += texts[key] + "\n";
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
        std::string keys;
        for (const std::string& key : KeysWithoutConstant(sheets)) keys += key + "\n";
        output.Write("texts/Keys.txt", keys);
        for (const std::string& language : languages)
            output.Write("texts/" + language + ".txt", TableOf(sheets, language));
    };
    files.push_back(path);
    return {{"Texts", files, write}};
}

}  // namespace torvex::generator
