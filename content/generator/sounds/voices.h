// Instruments: they play the music and the sounds of the screens.
#pragma once

#include "generator/description.h"
#include "generator/sounds/wave.h"

namespace torvex::generator {

// One note of an instrument such as "bell", "bass" or "snare"; 60 is the middle C.
Samples Play(const std::string& voice, float note, float seconds);

// [voice, [at, note], [at, note, volume, length], …]: a few notes, times in seconds. A loop ends with its own length,
// over which the last notes ring on into the first. A list of such lists plays them together.
Wave PlayMotif(const Description& motif);
// A piece that can go round for ever: bars with a chord each, and parts that play steps of a sixteenth.
Wave PlayPiece(const Description& piece);
// How long its bars are and where its parts start, as comments for the game.
std::vector<std::string> PartsOf(const Description& piece);

}  // namespace torvex::generator
