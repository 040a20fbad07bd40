// JSON for files that people read and change: every key of a record is there, null where the member is absent.
#pragma once

#include "core/json.h"

namespace torvex {

std::string ToCompleteJson(const Record& record);

}  // namespace torvex
