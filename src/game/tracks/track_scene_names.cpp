/*
 * Turns scene names into the form with a time of day, and finds a scene's layouts through its list
 * asset.
 */
#include "game/tracks/track_scene_names.h"

#include "game/data/races/race_event_data.h"
#include "game/tracks/track_data.h"

namespace torvex::game {

std::string TrackSceneNames::CheckForLegacySceneName(const std::string& scene) {
    if (scene != kLegacyBeachTownSceneName && scene != kLegacyBeachCoastSceneName &&
        scene != kLegacyBeachValleySceneName)
        return scene;
    Debug::LogError("Adding _Day to legacy track scene name {0}.", scene);
    return scene + kDaySceneSuffix;
}

std::vector<std::string> TrackSceneNames::TrackPrefabNames(const std::string& scene) {
    const std::string name = Format(kTrackListFormat, scene);
    // Looks for the asset first, so a scene without a list gives an empty result and Load isn't
    // called.
    if (Resources::PathOf("data", name).empty()) return {};
    const auto list = Resources::Load<TrackList>(name);
    return list ? list->TrackPrefabNames() : std::vector<std::string>();
}

// The call hands back its argument, so the reference is to TrackScene itself.
const std::string& RaceEventData::TrackSceneName() const {
    return TrackSceneNames::GetForceTrackSceneName(TrackScene);
}

}  // namespace torvex::game
