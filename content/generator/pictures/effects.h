// The pictures of particles and marks: puffs, drops, grit, a spark, flames, the tread of a tyre. They are grey; the
// effect gives the colour.
#pragma once

#include "generator/workshop.h"

namespace torvex::generator {

void WriteEffectPictures(Output& output);

}  // namespace torvex::generator
