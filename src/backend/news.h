// The campaign server of this machine: the game's news, by their ids.
#pragma once

#include "backend/server.h"
#include "backend/tables.h"

namespace torvex::backend {

// Takes {"campaignIds": […]}; host: that the request was sent to.
HttpReply ServeCampaigns(const Tables& tables, const std::string& request, const std::string& host);
HttpReply ServeNewsPicture(const Tables& tables, const std::string& name);  // refuses an unknown one

}  // namespace torvex::backend
