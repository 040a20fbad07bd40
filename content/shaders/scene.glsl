// What a scene's ShaderConsts tell. Each shader declares those that it takes; all are 0 in a scene without any.

// As factors, where 1 leaves a surface as it was made.
float bakedLightBy(float lightmapScale) { return lightmapScale > 0.0 ? lightmapScale * 0.5 : 1.0; }
// The light of a room lies in its corners: the hue in their colour, the root of an eighth of its strength in their alpha.
vec3 bakedLight(vec4 colour, float lightmapScale) { return colour.rgb * (colour.a * colour.a * 8.0 * bakedLightBy(lightmapScale)); }
float glossBy(float lightmapSpecScale) { return lightmapSpecScale > 0.0 ? lightmapSpecScale : 1.0; }

// The game's z is mirrored against the one here.
vec3 towards(vec4 envLightDir) { return vec3(envLightDir.xy, -envLightDir.z); }

// What the haze before a spot passes on of the sun, as a share of its own light. Each step of the falloff halves the glow's size.
float scatterAt(vec3 spot, vec4 envLightDir, float falloff) {
    float facing = dot(normalize(spot - frameUniforms.cameraPosition), towards(envLightDir));
    return 0.6 * exp2((facing - 1.0) * 8.0 * exp2(falloff));
}
