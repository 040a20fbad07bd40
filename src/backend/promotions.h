// The promotion network of this machine: the publisher's other games, which the game advertises.
#pragma once

#include "backend/server.h"
#include "backend/tables.h"

namespace torvex::backend {

HttpReply ServePromotedGames(const std::string& host);                      // that the request was sent to
HttpReply ServeGamePicture(const Tables& tables, const std::string& name);  // refuses an unknown one

}  // namespace torvex::backend
