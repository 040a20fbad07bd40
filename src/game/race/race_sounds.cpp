/*
 * Picks by name the sound prefabs and the music of a race. CreateSFX puts the car and UI sounds on
 * the race's node, collects the engine of each car, has ChooseRaceAmbience turn that list into a
 * prefab name and instantiates it, with kFallback as the way out. ChooseRaceMusic keeps no state,
 * so its caller has to remember the last piece and pass it in.
 */
#include "game/race/race_sounds.h"

#include <algorithm>
#include <set>

#include "engine/audio/audio_blend.h"
#include "engine/engine.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

constexpr const char* kFallback = "SFXRaceEightCylinderAndFourCylinderMultiple";

}  // namespace

std::string ChooseRaceAmbience(const std::vector<SFX::Engine>& engines) {
    // Counts cars, not kinds: three cars with the same engine give "Multiple", while one car alone
    // still gets "Two".
    const char* size = engines.size() > 2 ? "Multiple" : "Two";
    // The set drops duplicates and sorts by enum value, so the order on the grid doesn't matter.
    // Prefabs for two kinds must be named with the lower value first.
    const std::set<SFX::Engine> kinds(engines.begin(), engines.end());
    if (kinds.size() == 1) return Format("SFXRace{0}{1}", NameOf(*kinds.begin()), size);
    if (kinds.size() == 2)
        return Format("SFXRace{0}And{1}{2}", NameOf(*kinds.begin()), NameOf(*kinds.rbegin()), size);
    Debug::LogWarning("Unsupported SFX race case using {0} engine types.", kinds.size());
    return kFallback;
}

std::string ChooseRaceMusic(std::string_view scene, std::string_view last) {
    struct Place {
        std::string_view scene;
        const char *piece, *other;
    };
    // The first row whose prefix fits wins, so longer prefixes must stand before shorter ones:
    // with "Beach" on top, "BeachTown" would get Music_RaceCoast.
    constexpr Place kPlaces[] = {{"BeachTown", "Music_RaceTown", "Music_RaceCoast"},
                                 {"BeachValley", "Music_RaceMountain", "Music_RaceCoast"},
                                 {"Beach", "Music_RaceCoast", "Music_RaceTown"},
                                 {"Smash", "Music_RaceCoast", "Music_RaceDesert"},
                                 {"Desert", "Music_RaceDesert", "Music_RaceTown"},
                                 {"OffRoad", "Music_RaceDesert", "Music_RaceMountain"},
                                 {"Italy", "Music_RaceTown", "Music_RaceCoast"},
                                 {"", "Music_RaceMountain", "Music_RaceTown"}};
    const Place& place =
        *std::ranges::find_if(kPlaces, [&](const Place& p) { return scene.starts_with(p.scene); });
    return last == place.piece ? place.other : place.piece;
}

// The template for many cars knows two kinds of engine; those on the grid may be others, or more.
static void UseEngines(Node& ambience, const std::vector<SFX::Engine>& engines) {
    // Counts only the "Grid_" layers and wraps around: three engines on five such layers give 0,
    // 1, 2, 0, 1. The list must not be empty, or the modulo divides by zero; CreateSFX returns
    // before that.
    size_t next = 0;
    for (const Ref<AudioLayer>& layer : ambience.FindAllInChildren<AudioLayer>())
        if (layer->m_sound.starts_with("Grid_"))
            layer->m_sound = "Grid_" + std::string(NameOf(engines[next++ % engines.size()]));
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
    if (engines.empty()) return;  // a race without cars doesn't start
    const std::string name = ChooseRaceAmbience(engines);
    Debug::Log("Chose SFX race prefab {0}", name);
    if (const Ref<Node> ambience = Instantiate(name, GetNode())) {
        if (name == kFallback) UseEngines(*ambience, engines);
        return;
    }
    Debug::LogWarning("Unable to load SFX race prefab {0} falling back to {1}", name, kFallback);
    Instantiate(kFallback, GetNode());
}

}  // namespace torvex::game
