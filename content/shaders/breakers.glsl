#include "waves.glsl"

// The three waves that run up a track's shore.
#define WAVES vec3(materialParams.waveAOffset, materialParams.waveAFade, materialParams.waveAEdgeFade), \
              vec3(materialParams.waveBOffset, materialParams.waveBFade, materialParams.waveBEdgeFade), \
              vec3(materialParams.waveCOffset, materialParams.waveCFade, materialParams.waveCEdgeFade)

// Their foam; none where the scene moves no waves.
float breakers(float depth, vec3 a, vec3 b, vec3 c) { return foamOf(depth, a) + foamOf(depth, b) + foamOf(depth, c); }
