#include "waves.glsl"

// The sea of the map. The first number of a corner's place in the picture is the depth in metres.
vec3 mapWater() {
    float depth = getUV0().x + 0.12 * sin(getUV0().y + materialParams.waveTime);
    vec3 colour = mix(materialParams.shallow, materialParams.deep, smoothstep(0.0, 7.0, depth));
    float near = depth / 2.6;
    float foam = foamOf(near, vec3(materialParams.worldMapWaveAOffset, materialParams.worldMapWaveAFade, materialParams.worldMapWaveAEdgeFade))
               + foamOf(near, vec3(materialParams.worldMapWaveBOffset, materialParams.worldMapWaveBFade, materialParams.worldMapWaveBEdgeFade))
               + foamOf(near, vec3(materialParams.worldMapWaveCOffset, materialParams.worldMapWaveCFade, materialParams.worldMapWaveCEdgeFade));
    return mix(colour, vec3(1.1), clamp(foam, 0.0, 1.0) * 0.8);
}
