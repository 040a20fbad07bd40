// From what a spot of a car is made of to its colour. PLAIN is 1 for slow machines, COATED for paint.
#include "car_lights.glsl"

struct Look {
    vec3 diffuse, specular, glow;
    float roughness;
    vec3 tilt;  // of the flakes below the coat
    vec3 coat;  // what that mirrors from the front
    float coatRoughness, coatMirrorRoughness;
    float shade, opacity;
};

Look lookOf(vec3 diffuse, vec3 specular, float roughness) {
    return Look(diffuse, specular, vec3(0.0), roughness, vec3(0.0), vec3(0.0), 1.0, 1.0, clamp(getColor().a, 0.0, 1.0), 1.0);
}

void cover(inout Look look, vec4 diffuse, vec4 specular, float roughness, float share) {
    look.diffuse = mix(look.diffuse, diffuse.rgb, share);
    look.specular = mix(look.specular, specular.rgb, share);
    look.roughness = mix(look.roughness, roughness, share);
}

// Each of four masks has a tint. The fourth lies lowest.
void coverWithTints(inout Look look, vec4 masks) {
    masks *= materialParams.decalOpacities;
    cover(look, materialParams.decalDiffuse4, materialParams.decalSpec4, materialParams.decalRoughnesses.w, masks.w);
    cover(look, materialParams.decalDiffuse1, materialParams.decalSpec1, materialParams.decalRoughnesses.x, masks.x);
    cover(look, materialParams.decalDiffuse2, materialParams.decalSpec2, materialParams.decalRoughnesses.y, masks.y);
    cover(look, materialParams.decalDiffuse3, materialParams.decalSpec3, materialParams.decalRoughnesses.z, masks.z);
}

// Woven carbon: two threads that pass over and under each other. About 1 on average.
float weave(vec3 place, vec3 axis, float threadsAMetre) {
    vec2 p = (axis.x > axis.y && axis.x > axis.z ? place.zy : axis.y > axis.z ? place.xz : place.xy) * threadsAMetre;
    float visible = clamp(1.7 - length(fwidth(p)) * 1.1, 0.0, 1.0);
    float over = step(2.0, mod(floor(p.x) + floor(p.y), 4.0)), thread = over > 0.5 ? fract(p.x) : fract(p.y);
    return mix(1.0, 1.9 - over * 1.2 - abs(thread - 0.5) * 1.2, visible);
}

// ---- what it mirrors

// How much the surface turns within a pixel. What it mirrors there melts together, where it would else break into dots.
float turnOfSurface() { return length(fwidth(normalize(getWorldGeometricNormalVector()))); }

// Without a brightness of its own the cube is the sky. Those of slow machines hold colours as the screen shows them.
vec3 mirroredIn(samplerCube cube, vec4 place, vec3 low, vec3 high, vec3 way, float roughness) {
    float blur = roughness * (2.0 - roughness);
#if PLAIN
    // A lamp's reflection that is thinner than a pixel would break into dots.
    float texels = 1.4 * float(textureSize(cube, 0).x) * length(fwidth(way));  // that pass within a pixel
    vec3 seen = textureLod(cube, way, clamp(log2(texels + 0.01), 4.0 * blur, 4.0)).rgb;
    return seen * (place.w > 0.0 ? 0.36 * place.w / (1.1 - seen) : vec3(frameUniforms.iblLuminance));
#else
    if (place.w <= 0.0) return textureLod(cube, way, frameUniforms.iblRoughnessOneLevel * blur).rgb * frameUniforms.iblLuminance;
    // A room is seen where its walls are. Out of doors the box says nothing of how far things are.
    if (!ON(SHADER_LOD_1) && !ON(SHADER_LOD_2) && distance(low, high) < 40.0) {
        vec3 at = mirrorZ(getWorldPosition() + getWorldOffset()), ray = mirrorZ(way);
        vec3 reach = max((high - at) / ray, (low - at) / ray);
        way = mirrorZ(at + ray * min(reach.x, min(reach.y, reach.z)) - place.xyz);
    }
    float size = log2(float(textureSize(cube, 0).x)), widest = size - 1.5;
    return textureLod(cube, way, clamp(size + log2(turnOfSurface() + 0.0001), widest * blur, widest)).rgb * place.w;
#endif
}

// Never less than the scene's colours for below and above.
vec3 mirrored(vec3 way, float roughness) {
    vec3 seen = mirroredIn(materialParams_reflectionCubemap1, materialParams.reflectionCubemapPosAndHDRScale1,
                            materialParams.reflectionCubemapMin1.xyz, materialParams.reflectionCubemapMax1.xyz, way, roughness);
#if !PLAIN
    if (ON(REFLECTION_CUBEMAP_BLEND)) {
        vec3 second = mirroredIn(materialParams_reflectionCubemap2, materialParams.reflectionCubemapPosAndHDRScale2,
                                 materialParams.reflectionCubemapMin2.xyz, materialParams.reflectionCubemapMax2.xyz, way, roughness);
        seen = mix(second, seen, materialParams.reflectionCubemapBlend);
    }
#endif
    vec3 least = mix(materialParams.reflectionCubemapAmbientColor.rgb, materialParams.reflectionCubemapSkyColor.rgb,
                     clamp(way.y * 4.0 + 0.3, 0.0, 1.0));
    return max(seen, least * least * frameUniforms.exposure);
}

// More is mirrored at a flat angle, and less so by a rough surface.
vec3 sheen(vec3 fromTheFront, float roughness, float away) {
    float flat_ = away * away;
    flat_ *= flat_ * away * (1.0 - roughness) * (1.0 - roughness) * min(dot(fromTheFront, vec3(16.5)), 1.0);
    return mix(fromTheFront, vec3(1.0), flat_);
}

#if PLAIN

// Ready for the screen. The light was reckoned at the corners.
vec4 lit(Look look) {
    vec3 normal = getWorldGeometricNormalVector(), toEye = normalize(frameUniforms.cameraPosition - getWorldPosition());
    vec3 way = reflect(-toEye, normal);
    float away = 1.0 - clamp(dot(normal, toEye), 0.0, 1.0);
    // A highlight as wide as the surface is rough.
    float off = 1.0 - dot(way, toLight(0)), wide = look.roughness * look.roughness;
    wide = max(wide * wide, 0.002);
    float spot = wide / (wide + off * 0.5);
    vec4 first = colourOfLight(0);
    vec3 sun = first.rgb * first.a, highlight = sun * (spot * spot * 0.2 / (wide + 0.02));
#if COATED
    // One look into the cube serves coat and flakes: the rougher they are, the more they show just the light.
    vec3 sharp = mirrored(way, look.coatMirrorRoughness);
    vec3 seen = mix(sharp * look.shade, variable_light.rgb * 0.8, min(look.roughness * 1.3, 1.0)) + highlight * look.shade;
    vec3 colour = look.diffuse * variable_light.rgb + look.specular * seen;
    float glint = max(1.0 - off * 220.0, 0.0) * max(1.0 - look.coatRoughness * 3.0, 0.0);
    glint *= min(0.1 / (turnOfSurface() + 0.001), 1.0);  // a tight edge turns past it within a pixel
    colour = mix(colour, (sharp + sun * (glint * glint * 12.0)) * look.shade, sheen(look.coat, look.coatMirrorRoughness, away));
#else
    vec3 seen = (mirrored(way, look.roughness) + highlight) * look.shade;
    vec3 colour = look.diffuse * variable_light.rgb * look.opacity + sheen(look.specular, look.roughness, away) * seen;
#endif
    return vec4(shown(colour + look.glow), look.opacity);
}

#else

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

#endif
