// The four graphics quality levels.
#pragma once

#include "core/prelude.h"

namespace torvex {

struct QualityLevel {
    float sceneScale;  // share of the window's size that the scene has at first
    int shadowPixels;  // on a side of the picture of all shadows; 0 for none
    int samples;       // a pixel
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

    // ---- how many pixels the scene has: its share of the window's width and height. What lies over it stays sharp.
    static float SceneScale(int windowLines);
    static inline float screenScale = 1;       // chosen by hand, beside the level's
    static inline bool drawsAllPixels = true;  // for pictures that must be the same on each machine
    // A finger moves the camera. Until shortly after that, a scene that lacks pixels already has still fewer.
    static void NoteDrag();
    // The seconds that a frame took until it was to be seen. Where many take too long, the scene gives way; where
    // there is time, it gets all pixels.
    static void NoteFrame(double seconds);
};

}  // namespace torvex
