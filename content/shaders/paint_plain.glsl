// What car_plain.glsl is for all of a car, for its paint alone.
layout(location = 15) PASSED vec3 passedDiffuse;
layout(location = 16) flat PASSED vec4 passedCoat;    // what it mirrors from the front, and its roughness
layout(location = 17) flat PASSED vec4 passedSecond;  // colour and strength
layout(location = 18) flat PASSED vec3 passedFinish;  // roughness, how sharp the coat's glint is, 1 for carbon
#if PRINTED
layout(location = 19) flat PASSED vec4 passedDiffuses[4];  // of the tints, with their opacities
layout(location = 23) flat PASSED vec4 passedSpeculars[4];  // with their roughnesses
layout(location = 27) flat PASSED vec2 passedSheet;         // 1 if the decal has its own colours, and how far it is lifted

#if AT_CORNERS
void passDecals() {
    vec4 opacities = materialParams.decalOpacities * float(ON(DECALS_QUAD_TINT)), roughnesses = materialParams.decalRoughnesses;
    passedDiffuses[0] = vec4(materialParams.decalDiffuse4.rgb, opacities.w);
    passedDiffuses[1] = vec4(materialParams.decalDiffuse1.rgb, opacities.x);
    passedDiffuses[2] = vec4(materialParams.decalDiffuse2.rgb, opacities.y);
    passedDiffuses[3] = vec4(materialParams.decalDiffuse3.rgb, opacities.z);
    passedSpeculars[0] = vec4(materialParams.decalSpec4.rgb, roughnesses.w);
    passedSpeculars[1] = vec4(materialParams.decalSpec1.rgb, roughnesses.x);
    passedSpeculars[2] = vec4(materialParams.decalSpec2.rgb, roughnesses.y);
    passedSpeculars[3] = vec4(materialParams.decalSpec3.rgb, roughnesses.z);
    passedSheet = vec2(float(ON(DECALS_SIMPLE)), materialParams.second.z);
}
#else
#include "decal.glsl"
void coverWithDecals(inout Look look, vec3 place, vec3 axis) {
    vec4 sheet = texture(materialParams_decals, decalSpot(place - vec3(0.0, passedSheet.y, 0.0), normalize(axis)));
    vec4 masks = sheet.wxyz;  // the fourth lies lowest
    for (int i = 0; i < 4; ++i)
        cover(look, passedDiffuses[i], passedSpeculars[i], passedSpeculars[i].a, masks[i] * passedDiffuses[i].a);
    cover(look, sheet * sheet, vec4(0.0), 0.5, sheet.a * passedSheet.x);
}
#endif
#endif

#if !AT_CORNERS
#include "paint_skin.glsl"
#endif
