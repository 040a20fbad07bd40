#include "scene.glsl"

// Slabs, and under the car a darker field with a bright edge. The mirrored room lies over both.
vec3 showFloor() {
    vec2 p = getUV0();
    float soft = length(fwidth(p)) * 0.7 + 0.001;
    vec3 field = materialParams.field;
    vec2 q = abs(p) - field.xy + field.z;
    float edge = length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - field.z;
    vec3 base = mix(materialParams.inlay, materialParams.colour, smoothstep(-soft, soft, edge));
    base = mix(base, materialParams.line, 1.0 - smoothstep(0.022, 0.022 + soft, abs(edge - 0.09)));
    vec2 joint = abs(fract(p / 1.5 + 0.5) - 0.5) * 1.5;
    base *= 1.0 - 0.35 * (1.0 - smoothstep(0.004, 0.004 + soft, min(joint.x, joint.y))) * step(0.12, edge);
    base *= variable_baked.rgb;
    if (materialParams.realtimeRenderDisabledOffset > 0.5) return base;

    float facing = clamp(getWorldViewVector().y, 0.0, 1.0);
    float shine = materialParams.gloss * glossBy(materialParams.lightmapSpecScale) * (0.06 + 0.7 * pow(1.0 - facing, 3.5));
    float level = max(1.0 + materialParams.realtimeRoughnessBlurBias, 0.0);
    vec3 seen = textureLod(materialParams_realtimeReflectionTex, getNormalizedViewportCoord().xy, level).rgb;
    return base * (1.0 - shine * 0.5) + min(seen, vec3(3.0)) * shine;
}
