// Woven carbon: two threads that pass over and under each other. About 1 on average.
float weave(vec3 place, vec3 axis, float threadsAMetre) {
    vec2 p = (axis.x > axis.y && axis.x > axis.z ? place.zy : axis.y > axis.z ? place.xz : place.xy) * threadsAMetre;
    float visible = clamp(1.7 - length(fwidth(p)) * 1.1, 0.0, 1.0);
    float over = step(2.0, mod(floor(p.x) + floor(p.y), 4.0)), thread = over > 0.5 ? fract(p.x) : fract(p.y);
    return mix(1.0, 1.9 - over * 1.2 - abs(thread - 0.5) * 1.2, visible);
}
