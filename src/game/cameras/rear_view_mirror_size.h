// Pixels of the mirror's picture. The race display measures its frame and says so here.
#pragma once

namespace torvex::game {

struct RearViewMirrorSize {
    static inline int Width = 320, Height = 80;  // never 0
};

}  // namespace torvex::game
