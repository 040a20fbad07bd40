// The files of one track: what is seen, what cars drive on, and the template that a race loads.
#pragma once

#include "generator/tracks/layout.h"
#include "generator/tracks/place.h"
#include "generator/workshop.h"

namespace torvex::generator {

void WriteTrack(Output& output, const Place& place, const Layout& layout);

}  // namespace torvex::generator
