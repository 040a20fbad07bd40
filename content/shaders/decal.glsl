// Where a spot of the body lies on the decal sheet: 6 mm a pixel, 1024 pixels square.
// From the top: left side, right side, seen from above, front and rear beside each other.
vec2 decalPixel(vec3 p, vec3 n) {
    p = vec3(clamp(p.x, -0.97, 0.97), clamp(p.y, 0.02, 1.24), p.z);  // a tall or wide car stays in its part of the sheet
    if (n.x > 0.55) return p.x < 0.0 ? vec2(512.0 - p.z / 0.006, 210.0 - p.y / 0.006) : vec2(512.0 + p.z / 0.006, 420.0 - p.y / 0.006);
    if (n.y > n.z * 0.6) return vec2(512.0 + p.z / 0.006, 585.0 + p.x / 0.006);
    return p.z > 0.0 ? vec2(256.0 - p.x / 0.006, 960.0 - p.y / 0.006) : vec2(768.0 + p.x / 0.006, 960.0 - p.y / 0.006);
}
// The same from 0 to 1, the lowest row first.
vec2 decalSpot(vec3 p, vec3 n) {
    vec2 spot = decalPixel(p, n) / 1024.0;
    return vec2(spot.x, 1.0 - spot.y);
}
