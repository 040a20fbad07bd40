// The promotion network of this machine: the publisher's other games, which the game advertises.
#pragma once

#include "backend/server.h"
#include "backend/tables.h"

namespace torvex::backend {

struct PromotedGame {
    REGISTERED_VALUE(PromotedGame)
    int32_t id = 0;
    std::string key;  // of its pictures and its page
    std::string name;
    std::vector<std::string> placements;  // "carousel", "recommended" and "more"
    std::string text, textDe;
};
const std::vector<PromotedGame>& PromotedGames(const Tables& tables);

HttpReply ServePromotedGames(const Tables& tables,
                             const std::string& host);  // host: that the request was sent to
HttpReply ServeGamePicture(const Tables& tables, const std::string& name);  // refuses an unknown one

}  // namespace torvex::backend
