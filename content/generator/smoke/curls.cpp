#include "generator/smoke/curls.h"

namespace torvex::generator {
namespace {

constexpr int kSteps = 6;

// From the road behind the tyre, back and up in an arc. A broad one is seen from ahead and behind, an upright one from
// the side.
MeshData Curl(float length, float halfWidth, bool isUpright) {
    MeshData sheet;
    sheet.parts.push_back({"smoke", {}});
    for (uint32_t i = 0; i <= kSteps; ++i) {
        const float along = static_cast<float>(i) / kSteps, angle = along * kPi * 0.6f;
        const Vector3 middle(0, -0.5f + length * (1 - std::cos(angle)) * 0.5f, -length * std::sin(angle));
        const Vector3 side = isUpright ? Vector3(0, std::cos(angle), std::sin(angle)) : kRight;
        for (const float end : {-1.0f, 1.0f})
            sheet.vertices.push_back({middle + side * (end * halfWidth * (0.6f + 0.4f * along)), kUp,
                                      Vector2((end + 1) / 2, along)});
        if (i == 0) continue;
        for (const uint32_t corner : {0u, 1u, 3u, 0u, 3u, 2u})
            sheet.parts[0].indices.push_back(2 * (i - 1) + corner);
    }
    return sheet;
}

}  // namespace

void WriteSmokeCurls(Output& output) {
    output.WriteMesh("SmokeCurl_Side", Curl(1.1f, 0.4f, true));
    output.WriteMesh("SmokeCurl_Ahead", Curl(0.9f, 0.45f, false));
    output.WriteMesh("SmokeCurl_Behind", Curl(1.3f, 0.5f, false));
}

}  // namespace torvex::generator
