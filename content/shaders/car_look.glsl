// What a spot of a car is made of. Fast machines ask for each pixel, slow ones for each corner of a triangle.
struct Look {
    vec3 diffuse, specular, glow;
    float roughness;
    vec3 tilt;  // of the flakes below the coat
    vec3 coat;  // what that mirrors from the front
    float coatRoughness, coatMirrorRoughness;
    float shade;
    float opacity, fade;  // of what isn't mirrored, and of all
};

Look lookOf(vec3 diffuse, vec3 specular, float roughness, float shade) {
    return Look(diffuse, specular, vec3(0.0), roughness, vec3(0.0), vec3(0.0), 1.0, 1.0, clamp(shade, 0.0, 1.0), 1.0, 1.0);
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

// More is mirrored at a flat angle, and less so by a rough surface.
vec3 sheen(vec3 fromTheFront, float roughness, float away) {
    float flat_ = away * away;
    flat_ *= flat_ * away * (1.0 - roughness) * (1.0 - roughness) * min(dot(fromTheFront, vec3(16.5)), 1.0);
    return mix(fromTheFront, vec3(1.0), flat_);
}
