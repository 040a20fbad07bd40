// The developers' page that leads onto any track.
#pragma once

#include "game/data/cars/car_data.h"
#include "game/tracks/track_scene_names.h"

namespace torvex::game {

class TrackSelect : public TrackSceneNames {
public:
    static constexpr const char* kDebugForceSceneVantorPrefs = "TrackSelect_Force_Scene_Pref";
    NESTED_ENUM(ForceSceneState, int32_t, Off, Day, Night)

    // The page stores a wish for day or night, but every race keeps its own.
    static ForceSceneState GetForceSceneState() { return ForceSceneState::Off; }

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
