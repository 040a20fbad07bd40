#include "game/race/race_sounds.h"

#include <set>

#include "engine/engine.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

constexpr const char* kFallback = "SFXRaceEightCylinderAndFourCylinderMultiple";

}  // namespace

std::string ChooseRaceAmbience(const std::vector<SFX::Engine>& engines) {
    const char* size = engines.size() > 2 ? "Multiple" : "Two";
    const std::set<SFX::Engine> kinds(engines.begin(), engines.end());
    if (kinds.size() == 1) return Format("SFXRace{0}{1}", NameOf(*kinds.begin()), size);
    if (kinds.size() == 2)
        return Format("SFXRace{0}And{1}{2}", NameOf(*kinds.begin()), NameOf(*kinds.rbegin()), size);
    Debug::LogWarning("Unsupported SFX race case using {0} engine types.", kinds.size());
    return kFallback;
}

void RaceController::CreateSFX() {
    const RaceEventType kind = RaceEventPayload() ? RaceEventPayload()->RaceEventType() : RaceEventType::None;
    Instantiate("SFXCar", GetNode());
    Instantiate("SFXRaceUI", GetNode());
    if (kind == RaceEventType::FTUE) Instantiate("SFXRaceIntroFTUE", GetNode());
    if (kind == RaceEventType::Smash || (IsPlayingFromScene && DefaultToSmashEvent)) {
        Instantiate("SFXSmashRaceUI", GetNode());
        return;
    }

    std::vector<SFX::Engine> engines;
    if (PlayerCarData) engines.push_back(PlayerCarData->Engine);
    for (const Opponent& opponent : OpponentCarData) engines.push_back(opponent.Data->Engine);
    const std::string name = ChooseRaceAmbience(engines);
    Debug::Log("Chose SFX race prefab {0}", name);
    if (Instantiate(name, GetNode())) return;
    Debug::LogWarning("Unable to load SFX race prefab {0} falling back to {1}", name, kFallback);
    Instantiate(kFallback, GetNode());
}

}  // namespace torvex::game
