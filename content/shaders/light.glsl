// For shaders without the full light model: sun, sky and haze, reckoned at the corners of triangles.
// Corners pass on the light that falls on a surface and the air before it: shown(colour * light + air).

// Light as a screen shows it: rich middle tones, soft highlights, gamma-encoded. Nothing comes after.
vec3 shown(vec3 light) {
    light = max(mix(vec3(dot(light, vec3(0.2126, 0.7152, 0.0722))), light, 1.1), 0.0);
    return (light * (1.252 * light + 0.5456)) / (light * (1.252 * light + 0.751) + 0.2142);
}

// What a lamp that is faint by day gives: more when the sun is weak, until it is as bright as those that always are.
vec3 lampLight(vec3 colour, float glow) {
    float dusk = clamp(4.6 - frameUniforms.lightColorIntensity.w / frameUniforms.exposure, 0.0, 1.0);
    return colour * (glow * mix(1.0, max(0.5 / (colour.r + colour.g + colour.b + 0.001), 1.0), dusk));
}

vec3 hazeColour() { return frameUniforms.fogColor; }

// How much of what lies that way from the eye the air hides, 0 to 1.
float hazeAlong(vec3 way, vec4 air) {
    float up = max(way.y, 0.001);
    float thick = air.x * (1.0 - exp(-air.y * up)) / up;
    float hidden = 1.0 - exp2(-thick * max(length(way) - air.z, 0.0));
    return clamp(hidden, 0.0, air.w);
}
vec4 airOfScene() { return vec4(frameUniforms.fogDensity, frameUniforms.fogHeightFalloff, frameUniforms.fogStart, frameUniforms.fogMaxOpacity); }
float hazeAt(vec3 spot) { return hazeAlong(spot - frameUniforms.cameraPosition, airOfScene()); }

// Shade is the light that reaches the spot: 1 in the open. Deep corners get sun only from straight ahead.
vec3 lightAt(vec3 normal, float shade, float sunShare) {
    vec3 sky = max(frameUniforms.iblSH[0] + frameUniforms.iblSH[1] * normal.y, 0.0) * frameUniforms.iblLuminance;
    float facing = max(dot(normal, frameUniforms.lightDirection), 0.0);
    float open = min(facing * inversesqrt(max(1.0 - shade, 0.0001)), 1.0);
    vec3 sun = frameUniforms.lightColorIntensity.rgb * (frameUniforms.lightColorIntensity.w * facing * open * open * sunShare * 0.31831);
    return sky * shade + sun;
}
vec3 lightAt(vec3 normal, float shade) { return lightAt(normal, shade, 1.0); }
