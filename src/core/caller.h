// Names the function in which a line of code stands.
#pragma once

#include <source_location>

#include "core/prelude.h"

namespace torvex {

//     void Load(std::source_location caller = std::source_location::current()) { …(FunctionName(caller)) … }
// "torvex::Garage::Load"; code in a lambda counts to the function around it.
std::string FunctionName(const std::source_location& place);

}  // namespace torvex
