// What a polished surface shows of the sky, for fragment shaders without the full light model.
vec3 mirrored(vec3 normal, float roughness) {
    vec3 way = reflect(getWorldPosition() - frameUniforms.cameraPosition, normal);
    float level = frameUniforms.iblRoughnessOneLevel * roughness * (2.0 - roughness);
    return textureLod(light_iblSpecular, way, level).rgb * frameUniforms.iblLuminance;
}
