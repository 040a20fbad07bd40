// The player's options, and where those of the race are stored, how they stand at first and which event tells of a
// change: one table that the options, the race and its cameras ask.
#pragma once

#include "core/shape.h"

namespace torvex::game {

ENUM(OptionType, int32_t, None = -1, SFX, Music, TiltControls, RearViewMirror, SwapNitrous, TargetedAds,
     ShowHud, ShowOpponentTag, ShowOpponentGhost, ShowRacingLine, ShowTorvexPoints, ShowSocialName)

struct RaceOptions {
    static bool Has(OptionType option);  // the others are stored elsewhere
    static bool IsOn(OptionType option);
    static void Set(OptionType option, bool isOn);  // stores it, and tells whoever shows it
};

}  // namespace torvex::game
