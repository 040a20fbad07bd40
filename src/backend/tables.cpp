/*
 * Serves the sheets of a folder as text, cells, single values and filled records, and beside them
 * pictures, word lists, badges and recorded drives. A sheet goes through Text and ParseCsv into
 * Cells, which keeps the parsed form; Value looks up a key, and Number and Date parse what it
 * finds. SetMember turns a cell into JSON for the field named by the column or key. Badges and
 * drives are read at first use and then kept, while ReadWordLists must have run before HasBadWords
 * is asked.
 */
#include "backend/tables.h"

#include <filesystem>

#include "core/debug.h"
#include "core/files.h"
#include "core/format.h"
#include "core/json.h"
#include "core/log.h"
#include "core/number_text.h"
#include "core/yaml.h"

namespace torvex::backend {
namespace {

// Does nothing for an empty cell, a list, or a key that the record lacks. Spreadsheets write TRUE and FALSE, also where a
// switch is text.
void SetMember(Record& record, const std::string& key, const std::string& cell, const std::string& place) {
    // FindField gets the address of this pointer and may move it to the object that holds the
    // field, so the value is written through owner and not through record.
    void* owner = dynamic_cast<void*>(&record);
    const Field* field = record.GetType().FindField(key, &owner);
    if (!field || cell.empty() || field->shape->kind == Shape::Kind::Sequence) return;

    const Shape::Kind kind = field->shape->kind;
    const std::string value = cell == "TRUE" ? "true" : cell == "FALSE" ? "false" : cell;
    std::string json;
    // Numbers and switches go into the JSON bare, the rest as a quoted string: the cell 12 becomes
    // 12 for an Int32 field and "12" for text. A word in a number's cell thus fails as JSON and
    // ends as a ContentError.
    if (kind == Shape::Kind::Bool || kind == Shape::Kind::Int32 || kind == Shape::Kind::Float)
        json = value;
    else
        WriteJsonText(json, value);
    try {
        JsonReader reader(json);
        ReadJson(reader, *field->shape, field->In(owner));
        reader.End();
    } catch (const JsonError& error) {
        throw ContentError(place + ", " + key + ": " + error.what());
    }
}

}  // namespace

void ReportWrongCell(const std::string& fault) {
    if (Debug::isDebugBuild) throw ContentError(fault);
    // Outside debug builds this returns, so callers must be able to go on without the cell.
    LogError(fault);
}

void ReportWrongCellsOf(const std::function<void()>& work) {
    try {
        work();
    } catch (const ContentError& error) {
        ReportWrongCell(error.what());
    }
}

std::string Tables::Text(const std::string& sheet) const {
    auto text = ReadFile(m_folder + "/" + sheet + ".csv");
    if (!text) throw ContentError("the sheet " + sheet + " is missing in " + m_folder);
    return *std::move(text);
}

std::optional<std::string> Tables::NewsPicture(const std::string& name) const {
    return ReadFile(m_folder + "/news/" + name + ".png");
}

std::optional<std::string> Tables::GamePicture(const std::string& name) const {
    return ReadFile(m_folder + "/../textures/games/game_" + name + ".png");
}

const std::string& Tables::Value(const std::string& sheet, const std::string& key) const {
    for (const KeyValueRow& row : Rows<KeyValueRow>(sheet))
        if (row.key == key) return row.value;
    throw ContentError(sheet + " has no row " + key);
}

void Tables::ReadWordLists() {
    const auto read = [&](const std::string& list) {
        std::vector<game::ProfanityFilterRecord> all;
        for (const char* language : {"eng", "deu"}) {
            const std::string file = m_folder + "/../data/" + list + "-" + language + ".txt";
            const auto words = ReadFile(file);
            // The blacklist must exist in both languages. Another list may be missing, but one
            // that exists and can't be read throws, so that it isn't taken for missing.
            if (!words && (list == "blacklist" || std::filesystem::exists(file)))
                throw ContentError("the word list " + file + " can't be read");
            if (!words) continue;  // not every language has all lists
            for (game::ProfanityFilterRecord& word : game::ParseWordList(*words))
                all.push_back(std::move(word));
        }
        return all;
    };
    m_badWords.emplace(read("blacklist"), read("whitelist"), read("stopwords"));
}

bool Tables::HasBadWords(const std::string& text) const { return m_badWords->ContainsProfanity(text); }

const Tables::BadgePictures& Tables::Badges() const {
    if (m_badges) return *m_badges;
    const std::string file = m_folder + "/../data/ClubSettings.yaml";
    const Yaml yaml = ParseYaml(ReadFile(file).value_or(""), file);
    const Yaml* settings = yaml.Find("ClubSettings");
    const auto read = [&](const char* key) {
        std::vector<std::string> names;
        const Yaml* list = settings ? settings->Find(key) : nullptr;
        if (list)
            for (const Yaml& name : list->items) names.push_back(name.text);
        if (names.empty()) throw ContentError(file + " has no " + key);
        return names;
    };
    // Assigned only once both lists are read: if one throws, m_badges stays unset and the next
    // call tries again.
    m_badges = {read("m_availableIconBackground"), read("m_availableIconForegrounds")};
    return *m_badges;
}

const RecordedDrives& Tables::Drives() const {
    if (!m_drives) m_drives.emplace(m_folder + "/../ghosts");
    return *m_drives;
}

int64_t Tables::Number(const std::string& sheet, const std::string& key, int64_t least) const {
    const std::string& text = Value(sheet, key);
    const auto number = TryParseNumber<int64_t>(text);
    if (!number || *number < least)
        throw ContentError(
            Format("{0}, {1}: \"{2}\" is no whole number of at least {3}", sheet, key, text, least));
    return *number;
}

DateTime Tables::Date(const std::string& sheet, const std::string& key) const {
    const std::string& text = Value(sheet, key);
    const auto date = DateTime::ParseIso(text);
    if (!date) throw ContentError(Format("{0}, {1}: \"{2}\" is no date", sheet, key, text));
    return *date;
}

const Csv& Tables::Cells(const std::string& sheet) const {
    // The null second part of the key marks an entry that holds a Csv, which the cast below relies
    // on. If reading throws, the entry stays empty and the next call reads again.
    std::shared_ptr<void>& csv = m_rows[{sheet, nullptr}];
    if (!csv) csv = std::make_shared<Csv>(ParseCsv(Text(sheet), sheet));
    return *static_cast<const Csv*>(csv.get());
}

void Tables::FillFromRow(const std::string& sheet, size_t row, Record& record) const {
    const Csv& csv = Cells(sheet);
    const std::string place = Format("{0}, row {1}", sheet, row + 2);
    for (size_t i = 0; i < csv.columns.size(); ++i)
        SetMember(record, csv.columns[i], csv.rows.at(row)[i], place);
}

void Tables::FillFromValues(const std::string& sheet, Record& record) const {
    // Wrapped row by row, so that outside debug builds a wrong value costs only its own setting.
    // Of two filled rows with the same key the later one wins here, whereas Value returns the
    // first.
    for (const KeyValueRow& row : Rows<KeyValueRow>(sheet))
        ReportWrongCellsOf([&] { SetMember(record, row.key, row.value, sheet); });
}

}  // namespace torvex::backend
