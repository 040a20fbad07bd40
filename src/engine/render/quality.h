// Four levels of looks and cost.
#pragma once

#include "core/prelude.h"

namespace torvex {

struct QualityLevel {
    float sceneScale;    // share of the window's size that the scene is drawn at
    int shadowCascades;  // 0 for no shadows
    int shadowPixels;    // of each
    int samples;         // a pixel
    bool smoothsEdges, hasBloom, hasContactShade;
    bool isPlain;      // simple shaders, light at corners only, straight into the window
    int skyPixels;     // on a side of the sky's cube
    int mirrorPixels;  // on a side of what paint mirrors
    int mirrorSamples;
    int particles;  // at most, in all effects together
    float detail;   // factor on the distances at which things lose detail
};

class Quality {
public:
    static constexpr int kLevels = 4;  // Low, Medium, High, VeryHigh
    static int Level();
    static void SetLevel(int level);
    static const QualityLevel& Current();
};

}  // namespace torvex
