// The colour of the dust at a spot of the lens, and how much it hides.
vec4 dustAt(vec2 spot) {
    vec4 picture = texture(materialParams_picture, spot);
    float cover = clamp((picture.a + materialParams._AlphaBias - 1.0) * 0.7, 0.0, 0.5);
    return vec4(picture.rgb * materialParams.colour.rgb, cover);
}
