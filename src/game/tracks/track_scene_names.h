// How the scenes that hold tracks are named, and which layouts each has.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

struct TrackSceneNames {
    static constexpr const char *kDaySceneSuffix = "_Day", *kNightSceneSuffix = "_Night";
    static constexpr const char *kLegacyBeachTownSceneName = "BeachTown",
                                *kLegacyBeachCoastSceneName = "BeachCoast",
                                *kLegacyBeachValleySceneName = "BeachValley";
    static constexpr const char* kTrackListFormat = "{0}_TrackList";

    // Old tables name three places without their time of day.
    static std::string CheckForLegacySceneName(const std::string& scene);
    // The layouts of a scene, by its asset "BeachCoast_Day_TrackList"; none when it has no such asset.
    static std::vector<std::string> TrackPrefabNames(const std::string& scene);
    // Developers can store a wish for day or night, but every race keeps its own.
    static const std::string& GetForceTrackSceneName(const std::string& scene) { return scene; }
};

}  // namespace torvex::game
