// The layers that the game's code knows by number; content/layers.yaml names them and says who meets whom.
#pragma once

namespace torvex::game {

struct CollisionLayers {
    static constexpr int kDefault = 0, kTransparentFX = 1, kIgnoreRaycast = 2, kWater = 4, kUI = 5,
                         kReflections = 8, kRoad = 9, kDeepWater = 10, kMud = 11, kDeepMud = 12, kBeach = 13,
                         kBeachRunOff = 14, kReset = 15, kProp = 16, kAIGhost = 17, kCarBody = 18,
                         kCarWheel = 19, kFrontendCar = 20, kFrontendEnv = 21, kDebris = 22, kParticles = 23,
                         kNoSurfaceCarBody = 24, kRenderDepthProxy = 25, kWaterRunOff = 26, kPostEffects = 27,
                         kFinishLine = 28, kAICollisionDetection = 29, kRaceVolume = 30, kWallCollision = 31;
    // Floors that lines are painted on, a bit for each.
    static constexpr int kPaintedSurfaces = 1 << kWater | 1 << kRoad | 1 << kMud | 1 << kBeach;
};

}  // namespace torvex::game
