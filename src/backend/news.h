// The campaign server of this machine: the game's news, by their ids.
#pragma once

#include "backend/server.h"

namespace torvex::backend {

HttpReply ServeCampaigns(const std::string& request);  // {"campaignIds": […]}

}  // namespace torvex::backend
