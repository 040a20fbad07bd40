// The tables are written in English. A sheet with the columns en and de has the texts of German players; what it
// lacks stays English.
#pragma once

#include "backend/call.h"
#include "game/data/api/endpoint.h"

namespace torvex::backend {

void Translate(const Call& call, const std::string& sheet, std::optional<std::string>& text);

}  // namespace torvex::backend
