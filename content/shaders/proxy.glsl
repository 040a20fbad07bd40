// The stand-in of a car: the colour of a vertex tells which wheel's matrix places it, and black is the body.
void placeProxy(inout MaterialVertexInputs material, float swell) {
    vec4 wheel = material.color;
    mat4 place = materialParams.wheelMatrices0 * wheel.x + materialParams.wheelMatrices1 * wheel.y +
                 materialParams.wheelMatrices2 * wheel.z + materialParams.wheelMatrices3 * wheel.w +
                 mat4(1.0 - dot(wheel, vec4(1.0)));
    const vec4 mirror = vec4(1.0, 1.0, -1.0, 1.0);  // between the game's z and the one here
    mat4 toWorld = getWorldFromModelMatrix();
    vec4 normal = vec4(transpose(mat3(toWorld)) * material.worldNormal, 0.0);
    material.outward = vec4(normalize((toWorld * (mirror * (place * (mirror * normal)))).xyz), 0.0);
    material.worldPosition = toWorld * (mirror * (place * (mirror * getPosition()))) + material.outward * swell;
}
