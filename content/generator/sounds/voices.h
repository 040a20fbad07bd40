// Instruments: they play the music and the sounds of the screens.
#pragma once

#include "generator/description.h"
#include "generator/sounds/wave.h"

namespace torvex::generator {

// One note of an instrument such as "bell", "bass" or "snare"; 60 is the middle C.
Samples Play(const std::string& voice, float note, float seconds);

// [voice, [at, note], [at, note, volume], …]: a few notes, times in seconds.
Wave PlayMotif(const Description& motif);
// A piece that can go round for ever: bars with a chord each, and parts that play steps of a sixteenth.
Wave PlayPiece(const Description& piece);

}  // namespace torvex::generator
