// Colours, symbols and texts that go by the kind, class and tier of a race.
#pragma once

#include "engine/uikit/localisation/keys.h"
#include "game/entry/race_facts.h"
#include "ui/kit/palette.h"

namespace torvex::game {

// Of its tier on the road, and of its class elsewhere.
inline Colour RaceColour(CarClass carClass, int32_t tier) {
    return Palette::GetColour(carClass == CarClass::Road ? Palette::TierToMainTierKey(tier)
                                                         : Palette::CarClassToMainCarClassKey(carClass));
}

inline Shared<Sprite> RaceSymbol(RaceEventType kind, CarClass carClass) {
    using Key = SpritesPalette::Key;
    if (IsBossRace(kind)) return Resources::Load<Sprite>("icon_race_boss");
    if (kind == RaceEventType::DailyClass && carClass != CarClass::Italy)
        return SpritesPalette::GetCarClassIconSprite(carClass);
    if (RaceEventTypeExtensions::IsPvGEvent(kind)) return SpritesPalette::GetSprite(Key::HubEventTypeH2H);
    if (RaceEventTypeExtensions::IsLiveLadderEvent(kind))
        return SpritesPalette::GetSprite(Key::HubEventTypeCup);
    if (kind == RaceEventType::Milestone) return SpritesPalette::GetSprite(Key::HubEventTypeMilestone);
    return SpritesPalette::GetRaceTypeSprite(kind);
}

// Of a text that the three classes beside the road each have their own of.
inline LocalisationKeys KeyByClass(CarClass carClass, LocalisationKeys offRoad,
                                   LocalisationKeys tracksAndLaps, LocalisationKeys italy,
                                   LocalisationKeys other = LocalisationKeys::None) {
    switch (carClass) {
        case CarClass::OffRoad: return offRoad;
        case CarClass::TracksAndLaps: return tracksAndLaps;
        case CarClass::Italy: return italy;
        default: return other;
    }
}

}  // namespace torvex::game
