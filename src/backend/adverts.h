// Nobody can prove that he watched an advert, so each kind has a cap and a pause. Kinds are named as in the table.
#pragma once

#include "backend/call.h"
#include "game/data/wire/rewarded_ads.h"

namespace torvex::backend {

Shared<game::AdConfig> AdConfigOf(const Call& call, const std::string& type);
Shared<game::AdProgress> AdProgressOf(Call& call, const std::string& type);
Shared<game::RewardedAd> WatchAd(Call& call, const std::string& type);  // refused when it is too early

}  // namespace torvex::backend
