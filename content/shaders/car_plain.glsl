// Cars for slow machines. There a pixel pays more for reading a uniform than for all its light, so it reads none: what it
// needs comes from the corners. "flat" is what all of them agree on.
#if AT_CORNERS
#define PASSED out
#else
#define PASSED in
#endif
layout(location = 12) flat PASSED vec4 passedSun;       // where the first light comes from
layout(location = 13) flat PASSED vec4 passedSunlight;  // what that makes of a white surface
layout(location = 14) PASSED vec3 passedLeast;          // what is mirrored at least
// The alphas of both lights turn the cube's colours into light: a sky's as they are, those of a place from what a screen shows.

#if AT_CORNERS

#include "car_lights.glsl"
#include "car_look.glsl"

// Where a corner looks by its reflection, and how directly it faces the eye.
vec4 wayFrom(vec3 spot, vec3 normal) {
    vec3 fromEye = spot - frameUniforms.cameraPosition;
    return vec4(reflect(fromEye, normal), -dot(normal, normalize(fromEye)));
}

void passSurroundings(vec3 way) {
    vec4 light = colourOfLight(0);
    float strength = materialParams.reflectionCubemapPosAndHDRScale1.w;
    passedSun = vec4(toLight(0), strength > 0.0 ? 0.0 : frameUniforms.iblLuminance);
    passedSunlight = vec4(light.rgb * light.a, max(0.36 * strength, 0.0));
    vec3 least = mix(materialParams.reflectionCubemapAmbientColor.rgb, materialParams.reflectionCubemapSkyColor.rgb,
                     clamp(normalize(way).y * 4.0 + 0.3, 0.0, 1.0));
    passedLeast = least * least * frameUniforms.exposure;
}

#else

#include "light.glsl"

// "Turn" is how much of its surroundings the surface mirrors within a pixel.
vec3 mirrored(vec3 way, float turn, float roughness) {
    float blur = roughness * (2.0 - roughness);
    // A lamp's reflection that is thinner than a pixel would break into dots.
    float texels = 1.4 * float(textureSize(materialParams_reflectionCubemap1, 0).x) * turn;
    vec3 seen = textureLod(materialParams_reflectionCubemap1, way, clamp(log2(texels + 0.01), 4.0 * blur, 4.0)).rgb;
    return max(seen * (passedSun.w + passedSunlight.w / (1.1 - seen)), passedLeast);
}

// A highlight as wide as the surface is rough. "Off" is how far the reflection misses the light.
vec3 highlight(float off, float roughness) {
    float wide = max(roughness * roughness * roughness * roughness, 0.002), spot = wide / (wide + off * 0.5);
    return passedSunlight.rgb * (spot * spot * 0.2 / (wide + 0.02));
}

#endif
