// The vertex stage of paint and details: the place in the car's own space, and for slow machines the light.
#include "car_lights.glsl"

void placeCorner(inout MaterialVertexInputs material) {
    material.place = vec4(mirrorZ(getPosition().xyz), 0.0);
#if PLAIN
    material.light = vec4(cornerLightAt(material.worldNormal, material.color.a), 0.0);
#endif
}
