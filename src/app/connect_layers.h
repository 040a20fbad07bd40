// Lower layers don't know the higher ones, but a few steps lead up: this fills in who takes them. Once, before the first
// frame.
#pragma once

namespace torvex::game {

void ConnectLayers();

}  // namespace torvex::game
