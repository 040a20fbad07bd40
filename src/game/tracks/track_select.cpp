#include "game/tracks/track_select.h"

#include "engine/engine.h"
#include "engine/object/scene.h"
#include "game/data/races/race_database.h"
#include "game/tracks/track_data.h"

namespace torvex::game {
namespace {

bool Exists(const RaceEventData& race) {
    return Scenes::Exists(race.TrackScene) && !Resources::PathOf("templates", race.TrackPrefab).empty();
}

}  // namespace

std::string TrackSelect::CheckForLegacySceneName(const std::string& scene) {
    if (scene != "BeachTown" && scene != "BeachCoast" && scene != "BeachValley") return scene;
    Debug::LogError("Adding _Day to legacy track scene name {0}.", scene);
    return scene + kDaySceneSuffix;
}

std::vector<std::string> TrackSelect::TrackPrefabNames(const std::string& scene) {
    const std::string name = Format("{0}_TrackList", scene);
    if (Resources::PathOf("data", name).empty()) return {};
    const auto list = Resources::Load<TrackList>(name);
    return list ? list->TrackPrefabNames() : std::vector<std::string>();
}

void TrackSelect::TakeExistingLayout(RaceEventData& race) {
    if (Exists(race)) return;
    const auto distance = [&](const RaceEventData& other) {
        return (other.TrackScene != race.TrackScene) * 100 + (other.CarClass != race.CarClass) * 10 +
               std::abs(other.Tier - race.Tier);
    };
    Shared<RaceEventData> nearest;
    for (const Shared<RaceEventData>& other : RaceEventsDatabase::RaceEvents())
        if (Exists(*other) && (!nearest || distance(*other) < distance(*nearest))) nearest = other;
    if (!nearest) return;
    Debug::LogWarning("{0} runs on {1}, as {2} isn't made yet.", race.Name, nearest->TrackPrefab,
                      race.TrackPrefab);
    race.TrackScene = nearest->TrackScene;
    race.TrackPrefab = nearest->TrackPrefab;
}

}  // namespace torvex::game
