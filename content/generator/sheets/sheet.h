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
};

}  // namespace torvex::generator
