#include "scene.glsl"

void materialVertex(inout MaterialVertexInputs material) {
    material.baked = vec4(bakedLight(material.color, materialParams.lightmapScale), 0.0);
}
