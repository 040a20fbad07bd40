/*
 * Loads a CSV file and gives out its cells as text, numbers or GUIDs. All reading goes through
 * Cell, and Find and IdOf follow a name from one sheet to a row of another. Bad content ends in a
 * ContentError, which Refuse gives the sheet, row and column to mend.
 */
#include "generator/sheets/sheet.h"

#include <charconv>
#include <set>

#include "core/files.h"

namespace torvex::generator {
namespace {

template <class N>
N NumberOf(const Sheet& sheet, size_t row, const std::string& column, const char* kind) {
    const std::string& cell = sheet.Cell(row, column);
    N number = 0;
    // The parser stops at the first character it can't use, so "12a" would give 12; comparing end
    // with the end of the cell catches that. Too large a number sets the fault, and "inf" or "nan"
    // fails the last test. An empty cell skips the checks and stays 0.
    const auto [end, fault] = std::from_chars(cell.data(), cell.data() + cell.size(), number);
    if (!cell.empty() && (fault != std::errc() || end != cell.data() + cell.size() || !std::isfinite(number)))
        sheet.Refuse(row, column, "\"" + cell + "\" is no " + kind);
    return number;
}

}  // namespace

Sheet::Sheet(const std::string& tables, std::string sheet) : name(std::move(sheet)) {
    const auto text = ReadFile(tables + "/" + name + ".csv");
    if (!text) throw ContentError("the sheet " + name + " is missing");
    csv = ParseCsv(*text, name);
}

// The row isn't checked and must be below Rows(). The reference points into the sheet and lasts no
// longer than it does.
const std::string& Sheet::Cell(size_t row, const std::string& column) const {
    const auto found = std::find(csv.columns.begin(), csv.columns.end(), column);
    if (found == csv.columns.end()) throw ContentError(name + " has no column " + column);
    return csv.rows[row][static_cast<size_t>(found - csv.columns.begin())];
}

void Sheet::Refuse(size_t row, const std::string& column, const std::string& what) const {
    // Rows count from 0 behind the heading, which is row 1 in a spreadsheet program, so row 0 is
    // reported as 2.
    throw ContentError(name + ", row " + std::to_string(row + 2) + ", " + column + ": " + what);
}

size_t Sheet::Find(const std::string& column, const std::string& text, const Sheet& asker, size_t row,
                   const std::string& cell) const {
    // The first match wins; a column that must not hold doubles needs RequireUnique.
    for (size_t i = 0; i < Rows(); ++i)
        if (Cell(i, column) == text) return i;
    asker.Refuse(row, cell, "there is no " + text + " in " + name);
}

Guid Sheet::IdOf(size_t row, const std::string& column, const Sheet& things, const std::string& nameColumn,
                 const std::string& idColumn) const {
    const std::string& wanted = Cell(row, column);
    // Must come before Find, which would search for an empty name and refuse it.
    if (wanted.empty()) return {};
    return things.Id(things.Find(nameColumn, wanted, *this, row, column), idColumn);
}

// Empty cells count as values too, so two of them are refused.
void Sheet::RequireUnique(const std::string& column) const {
    std::set<std::string> seen;
    for (size_t row = 0; row < Rows(); ++row)
        if (!seen.insert(Cell(row, column)).second)
            Refuse(row, column, Cell(row, column) + " stands there twice");
}

Guid Sheet::Id(size_t row, const std::string& column) const {
    const std::string& cell = Cell(row, column);
    const auto id = Guid::Parse(cell);
    if (!id && !cell.empty()) Refuse(row, column, "\"" + cell + "\" is no GUID");
    return id.value_or(Guid());
}

int32_t Sheet::Whole(size_t row, const std::string& column) const {
    return NumberOf<int32_t>(*this, row, column, "whole number");
}
float Sheet::Number(size_t row, const std::string& column) const {
    return NumberOf<float>(*this, row, column, "number");
}

// Builds the same path as the constructor of Sheet; the two must change together, or a job would
// list other files than it reads.
std::vector<std::string> FilesOf(const std::string& tables, const std::vector<std::string>& sheets) {
    std::vector<std::string> paths;
    for (const std::string& sheet : sheets) paths.push_back(tables + "/" + sheet + ".csv");
    return paths;
}

}  // namespace torvex::generator
