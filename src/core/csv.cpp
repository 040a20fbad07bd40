/*
 * Splits the text of a sheet into a table of strings, then fills the described fields of a row
 * object from one row of that table. ParseCsv takes the first row that isn't empty as the names of
 * the columns and holds each later row to that number of cells. ReadCsvRow goes by the fields of
 * the type, finds the column of each by its key, and hands the cell through AsYaml to YamlReader,
 * which converts it. Row numbers in errors count the header as row 1 and leave out empty lines.
 */
#include "core/csv.h"

#include "core/yaml.h"

namespace torvex {
namespace {

// "TRUE" and "FALSE" of the sheets, and all else as it is written elsewhere.
Yaml AsYaml(const std::string& cell, const Shape& shape, int line) {
    Yaml yaml;
    yaml.kind = Yaml::Kind::Text;
    yaml.text = cell;
    yaml.line = line;
    if (shape.kind == Shape::Kind::Bool)
        std::transform(yaml.text.begin(), yaml.text.end(), yaml.text.begin(),
                       [](unsigned char c) { return std::tolower(c); });
    if (shape.kind != Shape::Kind::Sequence) return yaml;

    yaml.kind = Yaml::Kind::Sequence;  // "2;3;4"
    // With "<=", a ';' at the end gives one more, empty item: for "2;" from is 0, then 2, then 3,
    // which yields "2" and "".
    for (size_t from = 0; from <= cell.size();) {
        const size_t end = std::min(cell.find(';', from), cell.size());
        // Pieces take the shape of the element, so booleans in a list are lowered too. A list
        // within a list can't be split further, as no ';' is left in a piece.
        yaml.items.push_back(AsYaml(cell.substr(from, end - from), *shape.element(), line));
        from = end + 1;
    }
    return yaml;
}

}  // namespace

DESCRIBE_VALUE(KeyValueRow) { KEYS("key", key, "value", value); }

Csv ParseCsv(std::string_view text, const std::string& file) {
    // The UTF-8 byte order mark would otherwise become part of the first column's name, and no key
    // would match it.
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    Csv csv;
    // The last cell is the open one, so there must be at least one at any time; endRow leaves a
    // single empty cell behind for the next row.
    std::vector<std::string> cells(1);
    bool isQuoted = false;
    const auto endRow = [&] {
        if (cells.size() == 1 && cells[0].empty()) return;  // an empty line
        if (csv.columns.empty()) {
            csv.columns = std::exchange(cells, std::vector<std::string>(1));
            return;
        }
        // The row isn't stored yet, so the first one below the header has size 0 and is reported
        // as row 2.
        if (cells.size() != csv.columns.size())
            throw ContentError(file + ", row " + std::to_string(csv.rows.size() + 2) + ": " +
                               std::to_string(cells.size()) + " cells, but " +
                               std::to_string(csv.columns.size()) + " columns");
        csv.rows.push_back(std::exchange(cells, std::vector<std::string>(1)));
    };
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (isQuoted) {
            // Commas and line breaks in quotes belong to the cell. A doubled quote stands for one:
            // the second is added and skipped by ++i.
            if (c != '"')
                cells.back() += c;
            else if (text.substr(i + 1).starts_with('"'))
                cells.back() += text[++i];
            else
                isQuoted = false;
        } else if (c == '"') {
            isQuoted = true;
        } else if (c == ',') {
            cells.emplace_back();
        } else if (c == '\n') {
            endRow();
        } else if (c != '\r') {
            cells.back() += c;
        }
    }
    if (isQuoted) throw ContentError(file + ": a quote has no end");
    // Ends a last row without a line break; after a final line break it finds one empty cell and
    // does nothing.
    endRow();
    const auto isEmpty = [](const std::vector<std::string>& row) {
        return std::ranges::all_of(row, &std::string::empty);
    };
    while (!csv.rows.empty() && isEmpty(csv.rows.back())) csv.rows.pop_back();  // spreadsheets leave some
    return csv;
}

void ReadCsvRow(const Csv& csv, size_t row, const std::string& file, const Type& type, void* target) {
    const auto where = [&](const std::string& column) {
        return file + ", row " + std::to_string(row + 2) + ", " + column + ": ";
    };
    type.ForEachField(target, [&](const Field& field, void* value) {
        const auto column = std::find(csv.columns.begin(), csv.columns.end(), field.key);
        if (column == csv.columns.end())
            throw ContentError(where(field.key) + "the sheet has no such column");
        // The index fits each row, because ParseCsv refuses rows whose width differs from the
        // header's.
        const std::string& cell = csv.rows[row][static_cast<size_t>(column - csv.columns.begin())];
        if (cell.empty()) return;
        YamlReader reader([&](int, const std::string& what) { throw ContentError(where(field.key) + what); });
        reader.Read(AsYaml(cell, *field.shape, static_cast<int>(row) + 2), *field.shape, value);
    });
}

}  // namespace torvex
