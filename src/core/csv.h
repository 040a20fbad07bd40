// Tables of the design, one file a sheet: names of the columns first, then a row a line. A row type names its
// columns with KEYS.
#pragma once

#include "core/registry.h"

namespace torvex {

struct Csv {
    std::vector<std::string> columns;
    std::vector<std::vector<std::string>> rows;  // as many cells as there are columns
};

// Cells may stand in quotes. Throws ContentError for a row with too many or too few cells. Empty rows at the end are
// dropped.
Csv ParseCsv(std::string_view text, const std::string& file);

// Fills a row from cells. An empty cell leaves the default. Unknown columns are passed over; a column that the
// row needs and the sheet lacks, or a cell that doesn't fit, throws ContentError with file, row and column.
void ReadCsvRow(const Csv& csv, size_t row, const std::string& file, const Type& type, void* target);

template <class Row>
std::vector<Row> ReadCsv(std::string_view text, const std::string& file) {
    const Csv csv = ParseCsv(text, file);
    std::vector<Row> rows(csv.rows.size());
    for (size_t i = 0; i < rows.size(); ++i) ReadCsvRow(csv, i, file, Row::StaticType(), &rows[i]);
    return rows;
}

// Reads "Fuel.csv" and its like: a key and a value in each row.
struct KeyValueRow {
    REGISTERED_VALUE(KeyValueRow)
    std::string key, value;
};

}  // namespace torvex
