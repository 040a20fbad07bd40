#include "generator/sheets/sheet.h"

#include "core/files.h"

namespace torvex::generator {

Sheet::Sheet(const std::string& tables, std::string sheet) : name(std::move(sheet)) {
    const auto text = ReadFile(tables + "/" + name + ".csv");
    if (!text) throw ContentError("the sheet " + name + " is missing");
    csv = ParseCsv(*text, name);
}

const std::string& Sheet::Cell(size_t row, const std::string& column) const {
    const auto found = std::find(csv.columns.begin(), csv.columns.end(), column);
    if (found == csv.columns.end()) throw ContentError(name + " has no column " + column);
    return csv.rows[row][static_cast<size_t>(found - csv.columns.begin())];
}

void Sheet::Refuse(size_t row, const std::string& column, const std::string& what) const {
    throw ContentError(name + ", row " + std::to_string(row + 2) + ", " + column + ": " + what);
}

size_t Sheet::Find(const std::string& column, const std::string& text, const Sheet& asker, size_t row,
                   const std::string& cell) const {
    for (size_t i = 0; i < Rows(); ++i)
        if (Cell(i, column) == text) return i;
    asker.Refuse(row, cell, "there is no " + text + " in " + name);
}

Guid Sheet::IdOf(size_t row, const std::string& column, const Sheet& things, const std::string& nameColumn,
                 const std::string& idColumn) const {
    const std::string& wanted = Cell(row, column);
    if (wanted.empty()) return {};
    return Guid::Parse(things.Cell(things.Find(nameColumn, wanted, *this, row, column), idColumn))
        .value_or(Guid());
}

int32_t Sheet::Whole(size_t row, const std::string& column) const {
    return static_cast<int32_t>(Number(row, column));
}

float Sheet::Number(size_t row, const std::string& column) const {
    const std::string& cell = Cell(row, column);
    char* end = nullptr;
    const float number = std::strtof(cell.c_str(), &end);
    if (*end) Refuse(row, column, "\"" + cell + "\" is no number");
    return number;
}

}  // namespace torvex::generator
