/*
 * Makes one text file for each language and checks the wording of the sheets that players read. In
 * a text file the place of a line stands for its key: first the constants of LocalisationKeys in
 * their order, then the other keys in the order that Keys.txt lists them. TextJobs reads the
 * settings at once, because they name the sheets and the languages, while the sheets are read when
 * a job runs. The words job writes nothing and can only refuse.
 */
#include "generator/sheets/texts.h"

#include <regex>
#include <set>

#include "core/csv.h"
#include "core/files.h"
#include "core/text.h"
#include "core/yaml.h"
#include "engine/uikit/localisation/keys.h"

namespace torvex::generator {
namespace {

// Gives the texts of a list in the settings, in their order. A missing section and a missing list
// end in the same error.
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
    // The backslash is doubled as well as the line break replaced. Otherwise a text that holds a
    // backslash and an n couldn't be told from a line break when it is read back.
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
    // Both Keys.txt and the tables take their order from here, so the two can't disagree.
    std::vector<std::string> keys;
    for (const Csv& sheet : sheets)
        for (const auto& row : sheet.rows)
            if (const std::string& key = row[ColumnIn(sheet, "key")]; !TryParse<LocalisationKeys>(key))
                keys.push_back(key);
    return keys;
}

// What the game fills in, as "{0".
std::set<std::string> PlaceholdersIn(const std::string& text) {
    // Matches the brace and the digits alone, so "{0}" and "{0:N2}" count as the same. The result
    // is a set, so a translation may change the order of placeholders or repeat them.
    static const std::regex placeholder(R"(\{\d+)");
    return {std::sregex_token_iterator(text.begin(), text.end(), placeholder), {}};
}

// Builds the file of one language in two passes: the first collects and checks the texts by key,
// the second writes them in the order of the keys.
std::string TableOf(const std::vector<Csv>& sheets, const std::string& language) {
    const std::string column = ColumnOf(language);
    std::unordered_map<std::string, std::string> texts;
    for (const Csv& sheet : sheets) {
        // Looked up for each sheet, since their columns may stand in a different order.
        const size_t keyColumn = ColumnIn(sheet, "key"), textColumn = ColumnIn(sheet, column),
                     englishColumn = ColumnIn(sheet, "en");
        for (const auto& row : sheet.rows) {
            const std::string &key = row[keyColumn], &text = row[textColumn];
            // The map spans all sheets, so a key is refused also when its second row stands in
            // another sheet.
            if (!texts.emplace(key, Escape(text)).second)
                throw ContentError("Localization: " + key + " stands there twice");
            // An empty text is left to the check below, which reports it as missing. With "{0} of
            // {1}" in English, a translation that has just "{0}" is refused.
            if (!text.empty() && PlaceholdersIn(text) != PlaceholdersIn(row[englishColumn]))
                throw ContentError("Localization: " + key + " has other placeholders in the column " +
                                   column + " than in en");
        }
    }

    std::vector<std::string> keys;
    for (const auto& [name, number] : DescribeEnum(LocalisationKeys()).Members()) keys.push_back(name);
    for (const std::string& key : KeysWithoutConstant(sheets)) keys.push_back(key);

    std::string table;
    for (const std::string& key : keys) {
        // For a key that no sheet has, texts[key] makes an empty entry, so a constant without a
        // row is refused like one with an empty cell. None and Custom may lack a text.
        if (key != "None" && key != "Custom" && texts[key].empty())
            throw ContentError("Localization: " + key + " has no text in the column " + column);
        // Written even when the text is empty, as for None; leaving a line out would shift all the
        // keys behind it.
        table += texts[key] + "\n";
    }
    return table;
}

// ---------------------------------------------------------------- one word for each thing

// The columns that players read, by language.
const std::map<std::string, std::vector<std::string>> kReadColumns{
    {"en", {"en", "goalString", "title", "text", "button"}}, {"de", {"de", "titleDe", "textDe", "buttonDe"}}};

// At the start of a word, whatever the case of its first letter.
bool Says(const std::string& text, const std::string& word) {
    // Case is ignored in every letter of the word, not just the first.
    const auto isAlike = [](char a, char b) {
        return std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b));
    };
    auto found = text.begin();
    // The end of the word isn't tested: "car" is found in "Cars" and "my car", but not in "scar".
    // A hit inside a word moves the search on by one, so "scar car" is still found.
    while ((found = std::search(found, text.end(), word.begin(), word.end(), isAlike)) != text.end()) {
        // The test for the beginning has to come first, as found[-1] would otherwise read in front
        // of the text.
        if (found == text.begin() || !std::isalpha(static_cast<unsigned char>(found[-1]))) return true;
        ++found;
    }
    return false;
}

// A row of the retired words holds the language, the old word and the word to use instead. The
// first text that says an old word ends the check.
void CheckWords(const std::string& file, const Csv& retired) {
    const Csv sheet = ParseCsv(ReadFile(file).value_or(""), file);
    for (const auto& entry : retired.rows) {
        // The lookup throws for a language that has no entry in the table above, so a new language
        // must be added there first.
        for (const std::string& name : kReadColumns.at(entry[0])) {
            const auto column = std::ranges::find(sheet.columns, name);
            // Sheets have different columns, so one that is missing here is passed over and not
            // refused.
            if (column == sheet.columns.end()) continue;
            for (const auto& row : sheet.rows)
                if (const std::string& text = row[static_cast<size_t>(column - sheet.columns.begin())];
                    Says(text, entry[1]))
                    throw ContentError(Format("{0}: {1} says {2}; the game's word is {3}", file, Quote(text),
                                              Quote(entry[1]), Quote(entry[2])));
        }
    }
}

// The retired words must stay first in the list: the job takes files[0] as the words and checks
// the files from 1 on.
Job WordsJob(const std::string& tables) {
    std::vector<std::string> files{tables + "/RetiredWords.csv"};
    for (const char* sheet :
         {"Localization", "LiveEventTexts", "OfferTexts", "SeasonPassGoals", "StoreProducts", "News", "Pages",
          "PromotedGames", "SeasonPassNames", "ClubSeasonNames", "ClubDescriptions"})
        files.push_back(tables + "/" + sheet + ".csv");
    return {"Words", files, [files](Output&) {
                const Csv retired = ParseCsv(ReadFile(files[0]).value_or(""), files[0]);
                for (size_t i = 1; i < files.size(); ++i) CheckWords(files[i], retired);
            }};
}

}  // namespace

std::vector<Job> TextJobs(const std::string& content) {
    const std::string path = content + "/data/LocalizationSettings.yaml";
    const Yaml settings = ParseYaml(ReadFile(path).value_or(""), path);
    // Title and folder belong together by index: the first title lies in the first folder.
    const auto titles = Words(settings, "sheetTitles"), folders = Words(settings, "spreadsheetIDs");
    const auto languages = Words(settings, "m_availableLanguages");
    // Tested before the loop below, which takes the folders by the index of the titles and would
    // run past a shorter list.
    if (titles.size() != folders.size())
        throw ContentError(path + ": each of sheetTitles needs its folder in spreadsheetIDs");

    std::vector<std::string> files;
    for (size_t i = 0; i < titles.size(); ++i)
        files.push_back(content + "/" + folders[i] + "/" + titles[i] + ".csv");
    // The lambda copies the list of files at this point, while it holds nothing but sheets. The
    // settings are added to it further down, after the copy, so they are never parsed as CSV.
    const auto write = [=](Output& output) {
        std::vector<Csv> sheets;
        for (const std::string& file : files) sheets.push_back(ParseCsv(ReadFile(file).value_or(""), file));
        std::string keys;
        for (const std::string& key : KeysWithoutConstant(sheets)) keys += key + "\n";
        output.Write("texts/Keys.txt", keys);
        for (const std::string& language : languages)
            output.Write("texts/" + language + ".txt", TableOf(sheets, language));
    };
    // The settings are listed as an input of the job too, because they decide which sheets and
    // languages it handles.
    files.push_back(path);
    return {{"Texts", files, write}, WordsJob(content + "/tables")};
}

}  // namespace torvex::generator
