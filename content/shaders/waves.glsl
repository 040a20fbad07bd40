// The foam of one wave. Depth is 0 at the water's edge and 1 where waves begin; a wave is where it has come to, how much
// of its wake shows, and how much of its edge.
float foamOf(float depth, vec3 wave) {
    float behind = depth - (1.0 - wave.x);
    float front = smoothstep(-0.03, 0.0, behind);
    return front * (wave.z * (1.0 - smoothstep(0.02, 0.09, behind)) + wave.y * 0.4 * (1.0 - smoothstep(0.0, 0.4, behind)));
}
