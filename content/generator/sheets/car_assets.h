// The cars, their upgrades and their makers.
#pragma once

#include "generator/sheets/sheet.h"
#include "generator/workshop.h"

namespace torvex::generator {

// The name of one of a car's looks. The row "*" is for all cars without a row of their own; its "*" is the model.
std::string VariantOf(const Sheet& cars, size_t car, const Sheet& variants, const std::string& column);

// The two tables that the backend can replace, and the hashes by which game and backend tell their states.
void WriteReplaceable(Output& output, const std::string& tables);
void WriteUpgrades(Output& output, const std::string& tables);
void WriteManufacturers(Output& output, const std::string& tables);
void WriteCarDifficulties(Output& output, const std::string& tables);

}  // namespace torvex::generator
