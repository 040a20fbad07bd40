// What the lamps of a tunnel throw on its walls.
const vec3 kTunnelLight = vec3(0.14, 0.115, 0.085);

// The share of the sun that reaches a spot. A tunnel has none, but the hill above it has.
float sunReaching(vec3 spot) {
    if (materialParams.projectedLightmapEnabled == 0.0) return 1.0;
    spot += getWorldOffset();
    vec4 fit = materialParams.projectedLightmapScaleOffset;
    vec2 light = textureLod(materialParams_projectedLightmap, vec2(spot.x, -spot.z) * fit.xy + fit.zw, 0.0).rg;
    float height = spot.y * materialParams.world2ProjectedLightmap.x + materialParams.world2ProjectedLightmap.y;
    return height > light.g ? 1.0 : light.r;
}
