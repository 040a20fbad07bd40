#include "waves.glsl"

// The foam of the three waves that run up a track's shore; none where the scene moves no waves.
float breakers(float depth) {
    return foamOf(depth, vec3(materialParams.waveAOffset, materialParams.waveAFade, materialParams.waveAEdgeFade))
         + foamOf(depth, vec3(materialParams.waveBOffset, materialParams.waveBFade, materialParams.waveBEdgeFade))
         + foamOf(depth, vec3(materialParams.waveCOffset, materialParams.waveCFade, materialParams.waveCEdgeFade));
}
