// Tells where the program was when it crashes.
#pragma once

namespace torvex {

// From now on a fatal signal prints its name and the stack, on the terminal and in the log's file, before it ends the
// program as usual.
void ReportCrashes();

}  // namespace torvex
