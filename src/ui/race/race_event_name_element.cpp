/*
 * Shows a race's track name and a picture of its surroundings, chosen by how the scene's name
 * begins. Without a payload or a race, Refresh empties the label and hides the icon, so an element
 * used again keeps nothing of the race before.
 */
#include "ui/race/race_event_name_element.h"

#include "engine/uikit/localisation/texts.h"
#include "game/player/race_event_payload.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

SpritesPalette::Key BiomeOf(const std::string& scene) {
    using Key = SpritesPalette::Key;
    constexpr std::pair<std::string_view, Key> kBiomes[] = {
        {"BeachValley", Key::RaceBiomeBeachValley}, {"DesertTown", Key::RaceBiomeDesertTown},
        {"MountainDam", Key::RaceBiomeMountainDam}, {"OffRoad", Key::RaceBiomeOffRoad},
        {"ItalyTown", Key::RaceBiomeItaly},         {"TracksAndLaps", Key::RaceBiomeTracksAndLaps}};
    // The first matching prefix wins, so a prefix that begins another one must stand after it.
    // Anything may follow the prefix in the scene's name.
    for (const auto& [place, picture] : kBiomes)
        if (scene.starts_with(place)) return picture;
    return Key::RaceBiomeBeachTown;
}

}  // namespace

DESCRIBE(RaceEventNameElement, Component) { FIELDS(m_icon, m_label); }

void RaceEventNameElement::Refresh(const Shared<RaceEventPayload>& payload) {
    const Shared<RaceEventData> race = payload ? payload->RaceEvent() : nullptr;
    SetText(m_label, race ? Localise(race->TrackPrefabKey()) : "");
    SetActive(m_icon, static_cast<bool>(race));
    if (m_icon && race) m_icon->SetSprite(SpritesPalette::GetSprite(BiomeOf(race->TrackScene)));
}

}  // namespace torvex::game
