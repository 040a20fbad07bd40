#include "waves.glsl"

#define WAVES vec3(materialParams.worldMapWaveAOffset, materialParams.worldMapWaveAFade, materialParams.worldMapWaveAEdgeFade), \
              vec3(materialParams.worldMapWaveBOffset, materialParams.worldMapWaveBFade, materialParams.worldMapWaveBEdgeFade), \
              vec3(materialParams.worldMapWaveCOffset, materialParams.worldMapWaveCFade, materialParams.worldMapWaveCEdgeFade)

// The sea of the map. The first number of a corner's place in the picture is the depth in metres.
vec3 mapWater(vec2 place, float time, vec3 shallow, vec3 deep, mat3 waves) {
    float depth = place.x + 0.12 * sin(place.y + time);
    vec3 colour = mix(shallow, deep, smoothstep(0.0, 7.0, depth));
    float near = depth / 2.6;
    float foam = foamOf(near, waves[0]) + foamOf(near, waves[1]) + foamOf(near, waves[2]);
    return mix(colour, vec3(1.1), clamp(foam, 0.0, 1.0) * 0.8);
}
