/*
 * Chooses and adapts the names shown for race opponents and bosses, falling back to a general text
 * where there is no race or no name.
 */
#include "game/player/opponent_names.h"

#include "core/random.h"
#include "engine/uikit/localisation/texts.h"

namespace torvex::game {

std::string OpponentNameOf(const Shared<RaceEventData>& event) {
    constexpr int kNumRaceOpponentLocalisationKeys = 41;
    if (!event) return Localise(LocalisationKeys::HUD_TORVEX_RACER);
    uint64_t seed = 0;
    // Folding the bytes of the ID into the seed makes the draw depend on nothing but the race.
    for (const uint8_t byte : event->ID.ToByteArray()) seed = seed * 31 + byte;
    Random draw(seed);  // its own, so that no other draw of the game changes
    const int first = static_cast<int>(LocalisationKeys::RACE_OPPONENT_1);
    // The opponent keys must stay consecutive in the enum, as the drawn index is added to the
    // first one.
    return Localise(static_cast<LocalisationKeys>(first + draw.Index(kNumRaceOpponentLocalisationKeys)));
}

std::string BossName(const BossData& boss) {
    return Languages::Current() == "DE" && !boss.ShortNameDe.empty() ? boss.ShortNameDe : boss.ShortName;
}

std::string InSentence(const std::string& name) {
    return name.starts_with("The ") ? "the " + name.substr(4) : name;
}

std::string NameOrUnknown(const std::string& name) {
    return name.empty() ? Localise(Parse<LocalisationKeys>("NAME_UNKNOWN")) : name;
}

}  // namespace torvex::game
