// Spreads the corner of an effect's quad round its spot, towards the camera.
void spreadCorner(inout MaterialVertexInputs material) {
    vec3 spread = getCustom0().xyz, axis = getCustom1().xyz;
    vec3 toEye = frameUniforms.cameraPosition - material.worldPosition.xyz;
    float away = length(toEye);
    vec3 right = getWorldFromViewMatrix()[0].xyz, up = getWorldFromViewMatrix()[1].xyz;
    vec2 reach = spread.xy;
    vec3 across = cross(axis, toEye);
    if (dot(across, across) > 0.000001) {
        // Seen from its end, a streak stays as long as it is wide.
        right = normalize(across);
        up = cross(toEye / away, right);
        reach.y = sign(reach.y) * max(abs(reach.y) * dot(axis, up), abs(reach.x));
    }
    vec3 offset = right * reach.x + up * reach.y;
    material.worldPosition.xyz += offset;

    float size = length(spread.xy);
    // A shaded puff is round and has a side in the sun; else it is lit alike all over.
    vec3 normal = vec3(0.0, 1.0, 0.0);
    if (size > 0.0) normal = normalize(normal + frameUniforms.lightDirection * 0.5 + (materialParams.PARTICLE_SHADING ? offset / size * 0.6 : vec3(0.0)));
    float facing = max(dot(normal, frameUniforms.lightDirection), 0.0);
    // A puff thins out before the camera flies through it.
    float near = smoothstep(0.0, 1.0, away / max(size * 2.0, 0.001) - 0.5);
    material.tint = vec4(pow(material.color.rgb, vec3(2.2)), material.color.a * near);
    // Sun and sky that reach it; in a tunnel little does.
    vec4 map = materialParams.worldSpaceProbemapParams;
    vec3 spot = material.worldPosition.xyz + getWorldOffset();
    vec2 reaching = map.x > 0.0 ? textureLod(materialParams_worldSpaceProbemap, vec2(spot.x, -spot.z) * map.xy + map.zw, 0.0).rb : vec2(1.0);
    // How clear of the ground it is, how much the air hides, and the sun and the share of the sky that fall on it.
    material.air = vec4((spread.z + offset.y) / (0.05 + size * 0.3), hazeAt(material.worldPosition.xyz), facing * reaching.x * frameUniforms.lightColorIntensity.w * 0.31831, reaching.y);
}
