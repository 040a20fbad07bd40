// From what a spot of a car is made of to its colour. COATED is 1 for paint. Slow machines have car_plain.glsl instead.
#include "car_lights.glsl"
#include "car_look.glsl"
#include "car_weave.glsl"

// ---- what it mirrors

// How much the surface turns within a pixel. What it mirrors there melts together, where it would else break into dots.
float turnOfSurface() { return length(fwidth(normalize(getWorldGeometricNormalVector()))); }

// Without a brightness of its own the cube is the sky.
vec3 mirroredIn(samplerCube cube, vec4 place, vec3 low, vec3 high, vec3 way, float roughness) {
    float blur = roughness * (2.0 - roughness);
    if (place.w <= 0.0) return textureLod(cube, way, frameUniforms.iblRoughnessOneLevel * blur).rgb * frameUniforms.iblLuminance;
    // A room is seen where its walls are. Out of doors the box says nothing of how far things are.
    if (!ON(SHADER_LOD_1) && !ON(SHADER_LOD_2) && distance(low, high) < 40.0) {
        vec3 at = mirrorZ(getWorldPosition() + getWorldOffset()), ray = mirrorZ(way);
        vec3 reach = max((high - at) / ray, (low - at) / ray);
        way = mirrorZ(at + ray * min(reach.x, min(reach.y, reach.z)) - place.xyz);
    }
    float size = log2(float(textureSize(cube, 0).x)), widest = size - 1.5;
    return textureLod(cube, way, clamp(size + log2(turnOfSurface() + 0.0001), widest * blur, widest)).rgb * place.w;
}

// Never less than the scene's colours for below and above.
vec3 mirrored(vec3 way, float roughness) {
    vec3 seen = mirroredIn(materialParams_reflectionCubemap1, materialParams.reflectionCubemapPosAndHDRScale1,
                            materialParams.reflectionCubemapMin1.xyz, materialParams.reflectionCubemapMax1.xyz, way, roughness);
    if (ON(REFLECTION_CUBEMAP_BLEND)) {
        vec3 second = mirroredIn(materialParams_reflectionCubemap2, materialParams.reflectionCubemapPosAndHDRScale2,
                                 materialParams.reflectionCubemapMin2.xyz, materialParams.reflectionCubemapMax2.xyz, way, roughness);
        seen = mix(second, seen, materialParams.reflectionCubemapBlend);
    }
    vec3 least = mix(materialParams.reflectionCubemapAmbientColor.rgb, materialParams.reflectionCubemapSkyColor.rgb,
                     clamp(way.y * 4.0 + 0.3, 0.0, 1.0));
    return max(seen, least * least * frameUniforms.exposure);
}

// How much of the first light the shadow picture lets through, when that light is the sun. A car's shadow is cast by a
// coarser stand-in, so the spot is looked up a little outside the skin.
float sunlit(vec3 normal) {
#if defined(HAS_SHADOWING) && defined(HAS_DIRECTIONAL_LIGHTING)
    bool hasShadows = (frameUniforms.directionalShadows & 1u) != 0u && (frameUniforms.cascades & 256u) != 0u;
    if (!hasShadows || ON(SHADER_LOD_2) || dot(toLight(0), frameUniforms.lightDirection) < 0.99) return 1.0;
    vec4 at = frameUniforms.lightFromWorldMatrix[0] * vec4(getWorldPosition() + normal * 0.12 + frameUniforms.lightDirection * 0.3, 1.0);
    at.xyz /= at.w;
    vec2 step_ = 0.9 / vec2(textureSize(light_shadowMap, 0).xy);
    float sum = 0.0;
    for (int i = 0; i < 4; ++i)
        sum += texture(light_shadowMap, vec4(at.xy + step_ * (vec2(i & 1, i >> 1) * 2.0 - 1.0), 0.0, clamp(at.z, 0.0, 1.0)));
    return sum * 0.25;
#else
    return 1.0;
#endif
}

// Of one light, for a surface that mirrors all.
float highlight(vec3 normal, vec3 toEye, vec3 toLamp, float roughness) {
    vec3 between = normalize(toEye + toLamp);
    float turn = turnOfSurface();
    float wide = sqrt(max(pow(roughness, 4.0), 0.000064) + min(turn * turn * 0.5, 0.18)), near = clamp(dot(normal, between), 0.0, 1.0);
    float facing = clamp(dot(normal, toLamp), 0.0, 1.0), seen = clamp(dot(normal, toEye), 0.001, 1.0);
    float spot = wide / (1.0 + near * near * (wide * wide - 1.0));
    return min(spot * spot * facing * 0.5 / mix(2.0 * facing * seen + 0.0001, facing + seen, wide), 40.0);
}

vec3 highlights(vec3 normal, vec3 toEye, float roughness, float first) {
    vec3 sum = colourOfLight(0).rgb * (colourOfLight(0).a * first * highlight(normal, toEye, toLight(0), roughness));
    if (ON(TWO_SPEC_LIGHTS)) sum += colourOfLight(1).rgb * (colourOfLight(1).a * highlight(normal, toEye, toLight(1), roughness));
    return sum;
}

// Light, with the alpha multiplied in.
vec4 lit(Look look) {
    vec3 normal = normalize(getWorldGeometricNormalVector()), toEye = getWorldViewVector();
    if (ON(DEBUG_ALBEDO)) return vec4(look.diffuse, 1.0);
    if (ON(DEBUG_ROUGHNESS)) return vec4(vec3(look.roughness), 1.0);
    if (ON(DEBUG_METALNESS)) return vec4(look.specular, 1.0);
    if (ON(DEBUG_OCCLUSION)) return vec4(vec3(look.shade), 1.0);
    if (ON(DEBUG_NORMALS)) return vec4(mirrorZ(normal) * 0.5 + 0.5, 1.0);
    if (ON(DEBUG_VERTEX_COLOURS)) return vec4(getColor().rgb, 1.0);
    if (ON(DEBUG_CHROME)) return vec4(mirrored(reflect(-toEye, normal), materialParams.debugChromeRoughness), 1.0);

    float first = sunlit(normal), away = 1.0 - clamp(dot(normal, toEye), 0.0, 1.0);
    vec3 light;
    if (hasOwnLights()) {
        light = ownLightAt(normal, look.shade, first);
    } else {
        light = textureLod(light_iblSpecular, normal, frameUniforms.iblRoughnessOneLevel).rgb * (frameUniforms.iblLuminance * look.shade);
        light += colourOfLight(0).rgb * (max(dot(normal, toLight(0)), 0.0) * first * look.shade);
    }
    vec3 flake = normalize(normal + look.tilt);
    vec3 seen = mirrored(reflect(-toEye, flake), look.roughness);
#if COATED
    // Rough flakes catch light from all round, also where the paint looks at dark road.
    seen = mix(seen, max(seen, light), min(look.roughness * 1.3, 1.0) * 0.8);
#endif
    seen += highlights(flake, toEye, look.roughness, first);
    vec3 colour = look.diffuse * light * look.opacity + sheen(look.specular, look.roughness, away) * seen * look.shade;
#if COATED
    seen = mirrored(reflect(-toEye, normal), look.coatMirrorRoughness) + highlights(normal, toEye, look.coatRoughness, first);
    colour = mix(colour, seen * look.shade, sheen(look.coat, look.coatMirrorRoughness, away));
#endif
    return vec4(colour + look.glow, look.opacity);
}
