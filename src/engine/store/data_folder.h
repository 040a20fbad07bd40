// Where the game keeps what must survive a restart. "--data FOLDER" puts it elsewhere.
#pragma once

#include "core/prelude.h"

namespace torvex {

// Without a slash at the end. Made at the first call; throws Error when it, or a file in it, can't be used.
const std::string& DataFolder();
void SetDataFolder(const std::string& folder);  // for tests

}  // namespace torvex
