// The three lights that a car takes from its place; without any, the scene's sun and sky. The game's z is mirrored
// against the one here.
#include "light.glsl"

vec3 mirrorZ(vec3 v) { return vec3(v.xy, -v.z); }
bool hasOwnLights() { return materialParams.lightAmbientColor.a > 0.0; }

vec4 row(mat4 m, int i) { return vec4(m[0][i], m[1][i], m[2][i], m[3][i]); }
// Both kinds are read, as that takes less time than to choose.
vec3 toLight(int i) { return mix(frameUniforms.lightDirection, mirrorZ(row(materialParams.lightDirs, i).xyz), float(hasOwnLights())); }
// What it makes of a white surface that faces it; alpha tells whether it draws highlights.
vec4 colourOfLight(int i) {
    vec4 sun = vec4(frameUniforms.lightColorIntensity.rgb * (frameUniforms.lightColorIntensity.w * 0.31831), 1.0) * float(i == 0);
    return mix(sun, row(materialParams.lightColors, i) * vec4(vec3(frameUniforms.exposure), 1.0), float(hasOwnLights()));
}

// Shade is the light that reaches the spot; "first" how much of the first light does.
vec3 ownLightAt(vec3 normal, float shade, float first) {
    vec3 facing = max((materialParams.lightDirs * vec4(mirrorZ(normal), 0.0)).xyz, 0.0);
    float open = min(facing.x * inversesqrt(max(1.0 - shade, 0.0001)), 1.0);
    facing *= vec3(open * open * first, shade, shade);
    vec3 ambient = materialParams.lightAmbientColor.rgb;
    return (ambient * ambient * shade + (vec4(facing, 0.0) * materialParams.lightColors).rgb) * frameUniforms.exposure;
}

vec3 cornerLightAt(vec3 normal, float shade) { return mix(lightAt(normal, shade), ownLightAt(normal, shade, 1.0), float(hasOwnLights())); }
