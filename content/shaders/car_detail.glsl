// What the parts of a car are made of that aren't paint.

// The vertex colour is a mask for each of three tints.
void coverWithTriple(inout Look look, vec3 masks) {
    masks *= materialParams.colorOpacities.xyz;
    cover(look, materialParams.diffuseColor3, materialParams.specColor3, materialParams.colorRoughnesses.z, masks.z);
    cover(look, materialParams.diffuseColor2, materialParams.specColor2, materialParams.colorRoughnesses.y, masks.y);
    cover(look, materialParams.diffuseColor1, materialParams.specColor1, materialParams.colorRoughnesses.x, masks.x);
}

// A wheel grows darker towards the middle of the car and up into its arch.
float shadeOfArch(vec3 place) {
    vec4 at = vec4(place, 1.0), by = materialParams.AOPlaneScaleAndOffsets;
    return clamp(abs(dot(at, materialParams.AOHorizPlane)) * by.x + by.y, 0.0, 1.0) *
           clamp((1.15 - dot(at, materialParams.AOVertPlane) * 1.3) * by.z + by.w, 0.0, 1.0);
}

// Of a spot with this vertex colour in the game's world; "away" is 0 when it faces the eye, 1 at its outline.
Look lookOfDetail(vec4 vertexColour, vec2 uv, vec3 ink, vec3 place, float away) {
    vec3 masks = vertexColour.rgb;
    bool isMasked = ON(WHEEL) || ON(LIGHT) || ON(WINDOW) || ON(BRAKE_CALIPER);
    vec3 colour = materialParams.colour * ink * (ON(LIGHT) ? masks.bbb : isMasked ? vec3(1.0) : masks);
    Look look = lookOf(colour * (1.0 - materialParams.metallic), mix(vec3(0.04), colour, materialParams.metallic), materialParams.roughness, vertexColour.a);
    look.glow = materialParams.glow;

    if (ON(WINDOW) || ON(LIGHT_GLASS)) {
        float opacity = materialParams.opacity;
        if (ON(WINDOW)) {
            cover(look, materialParams.diffuseColor0, materialParams.specColor0, materialParams.roughness, 1.0);
            coverWithTriple(look, masks);
            opacity = mix(materialParams.diffuseColor0.a, materialParams.diffuseColor1.a, materialParams.colorOpacities.x);
        }
        look.opacity = mix(opacity, 1.0, away * away);
    } else if (ON(LIGHT)) {
        // Green is what always shines, red what the switches add, blue how bright the lamp is when dark.
        vec2 on = materialParams.emissiveMasks.xy;
        look.glow = look.glow * masks.g + (materialParams.emissive1 * on.x + materialParams.emissive2 * on.y) * masks.r;
    } else if (ON(BRAKE_CALIPER)) {
        coverWithTints(look, vec4(masks, 0.0));
    } else if (ON(WHEEL) || ON(TYRE)) {
        look.shade *= shadeOfArch(place);
        if (ON(WHEEL)) {
            coverWithTriple(look, masks);
            // In blurred spokes, u is the share of the gaps.
            look.fade = materialParams.wheelSpokesOpacity * (1.0 - uv.x);
        }
    }
    return look;
}
