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
    void RequireUnique(const std::string& column) const;

    // Cells by their kinds. What isn't of the kind is refused; an empty cell is 0, or an id that isn't valid.
    Guid Id(size_t row, const std::string& column) const;
    template <DescribedEnum E>
    E Choice(size_t row, const std::string& column) const {
        const auto value = TryParse<E>(Cell(row, column));
        if (!value) Refuse(row, column, "\"" + Cell(row, column) + "\" is no " + DescribeEnum(E{}).Name());
        return *value;
    }
    int32_t Whole(size_t row, const std::string& column) const;
    float Number(size_t row, const std::string& column) const;
};

// The files of sheets, for the job that reads them.
std::vector<std::string> FilesOf(const std::string& tables, const std::vector<std::string>& sheets);

}  // namespace torvex::generator
