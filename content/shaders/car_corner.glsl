// The vertex stage of paint and details: the place in the car's own space and the normal there.
#include "car_lights.glsl"

void placeCorner(inout MaterialVertexInputs material) {
    material.place = vec4(mirrorZ(getPosition().xyz), 0.0);
    material.light = vec4(transpose(mat3(getWorldFromModelMatrix())) * material.worldNormal, 0.0);
}
