// What the law of the player's region asks of the game: an age gate, a consent form, the right to forbid the sale of
// data. A small service without login tells; its answer holds for a day, and is used longer when no newer one comes.
#pragma once

#include "core/date.h"
#include "core/registry.h"
#include "engine/object/routine.h"

namespace torvex::game {

struct CMPRestrictionsDTO : Record {
    REGISTERED(CMPRestrictionsDTO)
public:
    std::optional<std::string> serverId, requestId, serverTime;
    bool IsCMPRequired = false, IsInCCPARegion = false, IsAgeGateRequired = false;
};

// An unreadable time counts as none: the answer is then used, but not kept for a day.
class RegionRestrictions {
public:
    static constexpr const char* k_serialisedCMPRestrictionModelKey = "RegionRestrictedStrategyModel";
    static constexpr double kRequestTimeout = 5;  // seconds
    static constexpr Duration kCacheValidity{86'400 * Duration::kTicksPerSecond};

    // Asks the service, unless the kept answer is fresh.
    static Routine Fetch(std::string address);
    static std::string DefaultAddress();  // on the backend; throws Error when there is none

    static Shared<CMPRestrictionsDTO> Latest();  // however old; none when there never was one
    static bool IsFresh();
    static void Reset();

    // From an answer of the service; none for what is no such record.
    static Shared<CMPRestrictionsDTO> Read(const std::string& text);
};

}  // namespace torvex::game
