// The scenes that hold tracks, and the developers' page that leads onto any of them.
#pragma once

#include "game/data/cars/car_data.h"

namespace torvex::game {

class TrackSelect {
public:
    static constexpr const char *kDaySceneSuffix = "_Day", *kNightSceneSuffix = "_Night";
    static constexpr const char *kLegacyBeachTownSceneName = "BeachTown",
                                *kLegacyBeachCoastSceneName = "BeachCoast",
                                *kLegacyBeachValleySceneName = "BeachValley";
    static constexpr const char* kDebugForceSceneVantorPrefs = "TrackSelect_Force_Scene_Pref";
    static constexpr const char* kTrackListFormat = "{0}_TrackList";
    NESTED_ENUM(ForceSceneState, int32_t, Off, Day, Night)

    // Old tables name three places without their time of day.
    static std::string CheckForLegacySceneName(const std::string& scene);
    // The layouts of a scene, by its asset "BeachCoast_Day_TrackList"; none when it has no such asset.
    static std::vector<std::string> TrackPrefabNames(const std::string& scene);

    // The page stores a wish for day or night, but every race keeps its own.
    static ForceSceneState GetForceSceneState() { return ForceSceneState::Off; }
    static const std::string& GetForceTrackSceneName(const std::string& scene) { return scene; }

    // The next track scene runs a drive of that car on that layout. A running race is given up.
    static void SetTestRacePayload(const Shared<CarData>& car, const std::string& scene,
                                   const std::string& layout);
    static void RenderDebugPanel();

private:
    static void FillSceneTrackList();
    static void RenderScene(const std::string& scene);

    static inline std::vector<std::string> m_trackSceneList;  // those with a list of layouts
    static inline std::map<std::string, bool> m_trackSceneTrackListsOpen;
};

}  // namespace torvex::game
