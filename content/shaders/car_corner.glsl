// The vertex stage of paint and details: the place in the car's own space and the normal there; for slow machines the
// light instead.
#include "car_lights.glsl"

void placeCorner(inout MaterialVertexInputs material) {
    material.place = vec4(mirrorZ(getPosition().xyz), 0.0);
#if PLAIN
    material.light = vec4(cornerLightAt(material.worldNormal, material.color.a), 0.0);
#else
    material.light = vec4(transpose(mat3(getWorldFromModelMatrix())) * material.worldNormal, 0.0);
#endif
}
