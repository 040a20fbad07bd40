// A sheet of the design while the content program works on it.
#pragma once

#include "core/csv.h"
#include "core/error.h"

namespace torvex::generator {

struct Sheet {
    std::string name;
    Csv csv;

    Sheet(const std::string& tables, std::string sheet);  // refused when the file is missing
    size_t Rows() const { return csv.rows.size(); }
    const std::string& Cell(size_t row, const std::string& column) const;
    [[noreturn]] void Refuse(size_t row, const std::string& column, const std::string& what) const;
    // The row whose cell holds the text; refused, with the place that asks for it, when there is none.
    size_t Find(const std::string& column, const std::string& text, const Sheet& asker, size_t row,
                const std::string& cell) const;
    // The id of what a cell names in another sheet; not valid for an empty cell.
    Guid IdOf(size_t row, const std::string& column, const Sheet& things, const std::string& nameColumn,
              const std::string& idColumn = "id") const;
    int32_t Whole(size_t row, const std::string& column) const;
    float Number(size_t row, const std::string& column) const;
};

}  // namespace torvex::generator
