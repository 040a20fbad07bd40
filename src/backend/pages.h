// The plain web pages that the game's links lead to on this machine: "pages/terms" and the like.
#pragma once

#include "backend/server.h"

namespace torvex::backend {

HttpReply ServePage(const std::string& name);  // refuses an unknown one

}  // namespace torvex::backend
