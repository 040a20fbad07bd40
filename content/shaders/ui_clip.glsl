// Places in pictures count from the top, rows of textures from the bottom.
vec2 upright(vec2 uv) { return vec2(uv.x, 1.0 - uv.y); }

// How much of a pixel lies within the box that the vertices name.
float inside(vec2 spot, vec4 box, float radius) {
    vec2 away = max(box.xy - spot, spot - box.zw) + radius;
    float distance = length(max(away, 0.0)) + min(max(away.x, away.y), 0.0) - radius;
    return clamp(0.5 - distance / length(dFdx(spot)), 0.0, 1.0);
}
#ifndef IS_UNMASKED
float masked(vec2 spot) {
    vec2 share = materialParams.maskAxes.xy * spot.x + materialParams.maskAxes.zw * spot.y + materialParams.maskOrigin;
    if (share != clamp(share, 0.0, 1.0)) return 0.0;
    vec4 uv = materialParams.maskUv;
    return textureLod(materialParams_mask, upright(mix(uv.xw, uv.zy, share)), 0.0).a;
}
#endif
