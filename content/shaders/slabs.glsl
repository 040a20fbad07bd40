// The colour of a polished floor: slabs, and under the car a darker field with a bright edge.
vec3 slabs(vec2 p, vec3 field, vec3 inlay, vec3 colour, vec3 line) {
    float soft = length(fwidth(p)) * 0.7 + 0.001;
    vec2 q = abs(p) - field.xy + field.z;
    float edge = length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - field.z;
    vec3 base = mix(inlay, colour, smoothstep(-soft, soft, edge));
    base = mix(base, line, 1.0 - smoothstep(0.022, 0.022 + soft, abs(edge - 0.09)));
    vec2 joint = abs(fract(p / 1.5 + 0.5) - 0.5) * 1.5;
    return base * (1.0 - 0.35 * (1.0 - smoothstep(0.004, 0.004 + soft, min(joint.x, joint.y))) * step(0.12, edge));
}
