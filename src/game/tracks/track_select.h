// Which layout a race runs on.
#pragma once

#include "game/data/races/race_event_data.h"

namespace torvex::game {

class TrackSelect {
public:
    static constexpr const char *kDaySceneSuffix = "_Day", *kNightSceneSuffix = "_Night";

    // Old tables name three places without their time of day.
    static std::string CheckForLegacySceneName(const std::string& scene);
    // The layouts of a scene, by its asset "BeachCoast_Day_TrackList"; none when it has no such asset.
    static std::vector<std::string> TrackPrefabNames(const std::string& scene);

    // Layouts and their scenes are still being made. A race whose own is missing takes that of the nearest race that
    // has one: in the same scene if possible, else of the same tier.
    static void TakeExistingLayout(RaceEventData& race);
};

}  // namespace torvex::game
