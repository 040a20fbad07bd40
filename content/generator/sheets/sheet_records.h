// Records of the game from the rows of a sheet.
#pragma once

#include "generator/sheets/sheet.h"

namespace torvex::generator {

using Names = std::map<std::string, std::string>;

// A record's members take the columns of their own names in lower case, or those that the table names.
template <class T>
Type SheetType(const Sheet& sheet, const Names& columns) {
    Type type = T::StaticType();
    std::vector<Field> fields;
    for (Field field : type.fields) {
        const auto named = columns.find(field.name);
        field.key = named != columns.end() ? named->second : field.name;
        if (named == columns.end())
            std::transform(field.key.begin(), field.key.end(), field.key.begin(),
                           [](unsigned char c) { return std::tolower(c); });
        const bool isThere = std::find(sheet.csv.columns.begin(), sheet.csv.columns.end(), field.key) !=
                             sheet.csv.columns.end();
        if (isThere)
            fields.push_back(field);
        else if (named != columns.end())
            throw ContentError(sheet.name + " has no column " + field.key);
    }
    type.fields = fields;
    return type;
}

template <class T>
Shared<T> FromRow(const Sheet& sheet, const Type& type, size_t row) {
    const auto record = Make<T>();
    ReadCsvRow(sheet.csv, row, sheet.name, type, record.Get());
    return record;
}

}  // namespace torvex::generator
