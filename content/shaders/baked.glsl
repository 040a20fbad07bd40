// The light of a room lies in its corners: the hue in their colour, the root of an eighth of its strength in their alpha.
#include "scene.glsl"

void materialVertex(inout MaterialVertexInputs material) {
    material.baked = vec4(material.color.rgb * (material.color.a * material.color.a * 8.0 * bakedLightBy(materialParams.lightmapScale)), 0.0);
}
