// Turns the sheets of what cars can wear into the tables that the game loads.
#pragma once

#include <set>

#include "generator/sheets/sheet.h"
#include "generator/workshop.h"

namespace torvex::generator {

Job LooksJob(const std::string& tables);

// The looks that a prize can be: paints, stickers, and colours of wheels and brakes.
class LookKeys {
public:
    explicit LookKeys(const std::string& tables);
    static std::vector<std::string> Sheets();  // all that it reads

    // The key in a cell; refused when no look has it. With a * it stands for a look of each model.
    const std::string& Named(const Sheet& sheet, size_t row, const std::string& column) const;
    std::vector<std::string> InEachSet(const std::string& key) const;  // itself without a *

private:
    std::vector<std::string> m_sets;
    std::set<std::string> m_keys;
};

}  // namespace torvex::generator
