// Sheets of smoke that curl up behind a tyre. Their unit is the wheel's height, its hub is at the origin.
#pragma once

#include "generator/workshop.h"

namespace torvex::generator {

void WriteSmokeCurls(Output& output);

}  // namespace torvex::generator
