// The design's tables as the rules read them. Prices and chances stand only here.
#pragma once

#include "core/csv.h"

namespace torvex::backend {

class Tables {
public:
    explicit Tables(std::string folder);  // throws ContentError

    // "Fuel", "max": a value of a sheet with keys. Throws ContentError when it is missing.
    int64_t Number(const std::string& sheet, const std::string& key) const;

    template <class Row>
    const std::vector<Row>& Rows(const std::string& sheet) const {
        static const std::vector<Row> rows = ReadCsv<Row>(Text(sheet), sheet);
        return rows;
    }
    std::string Text(const std::string& sheet) const;

private:
    std::string m_folder;
    mutable std::map<std::string, TextMap<std::string>> m_values;
};

}  // namespace torvex::backend
