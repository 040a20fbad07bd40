// How much of a pixel shows paint. Red vertex colour is 0 on a shut line and 1 beside it, 7 mm away. A line that is
// thinner than a pixel pales, so that it never breaks into dots. The inside of a panel is bare and dark; a pixel of it
// that shows along an outline isn't.
float skinAt(float red, float width, float away) {
    float pixel = width * 0.7 + 0.0001;
    float gap = clamp((0.0025 - clamp(red, 0.0, 1.0) * 0.007) / pixel + 0.5, 0.0, 1.0);
    return gl_FrontFacing || away > 0.85 ? 1.0 - gap * min(0.008 / pixel, 1.0) * clamp(2.0 - pixel / 0.012, 0.0, 1.0) : 0.0;
}
