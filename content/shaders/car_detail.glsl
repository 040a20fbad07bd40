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

// Of a spot with this vertex colour in the game's world; "away" is 0 when it faces the eye, 1 at its outline. There are no
// branches: slow machines take all of them, and read uniforms slowly in there.
Look lookOfDetail(vec4 vertexColour, vec2 uv, vec3 ink, vec3 place, float away) {
    vec3 masks = vertexColour.rgb;
    float window = float(ON(WINDOW)), light = float(ON(LIGHT)), wheel = float(ON(WHEEL)), caliper = float(ON(BRAKE_CALIPER));
    vec3 tint = mix(mix(masks, vec3(1.0), max(max(window, wheel), caliper)), masks.bbb, light);
    vec3 colour = materialParams.colour * ink * tint;
    Look look = lookOf(colour * (1.0 - materialParams.metallic), mix(vec3(0.04), colour, materialParams.metallic), materialParams.roughness, vertexColour.a);

    cover(look, materialParams.diffuseColor0, materialParams.specColor0, materialParams.roughness, window);
    coverWithTriple(look, masks * max(window, wheel));
    coverWithTints(look, vec4(masks, 0.0) * caliper);
    float pane = mix(materialParams.diffuseColor0.a, materialParams.diffuseColor1.a, materialParams.colorOpacities.x);
    look.opacity = mix(1.0, mix(mix(materialParams.opacity, pane, window), 1.0, away * away), max(window, float(ON(LIGHT_GLASS))));

    // Green is what always shines, red what the switches add, blue how bright the lamp is when dark.
    vec3 switched = materialParams.emissive1 * materialParams.emissiveMasks.x + materialParams.emissive2 * materialParams.emissiveMasks.y;
    look.glow = materialParams.glow * mix(1.0, masks.g, light) + switched * (masks.r * light);

    look.shade *= mix(1.0, shadeOfArch(place), max(wheel, float(ON(TYRE))));
    // In blurred spokes, u is the share of the gaps.
    look.fade = mix(1.0, materialParams.wheelSpokesOpacity * (1.0 - uv.x), wheel);
    return look;
}
