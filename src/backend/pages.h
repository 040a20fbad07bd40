// The plain web pages that the game's links lead to on this machine: "pages/terms" and the like.
#pragma once

#include "backend/server.h"
#include "backend/tables.h"

namespace torvex::backend {

// Refuses an unknown name. The languages are those of the browser, the preferred one first.
HttpReply ServePage(const Tables& tables, const std::string& name, const std::string& languages = "");

}  // namespace torvex::backend
