/*
 * Builds cubes, spheres and ribbons along a spline, and works out ambient light for a direction.
 * The meshes are computed as vertices and indices in one slot called "surface", while a ribbon is
 * returned as bare arrays. SampleLightProbe turns the scene's environment into coefficients, which
 * ShadeSH9 then evaluates.
 */
#include "engine/render/mesh_tools.h"

#include "engine/object/scene.h"
#include "engine/render/light.h"

namespace torvex {
namespace {

constexpr uint32_t kSteps = 24, kRings = 16;  // of a sphere: meridians and parallels
constexpr uint32_t kRow = kSteps + 1;         // the seam has its vertices twice

MeshData OneSlot(size_t vertices) {
    MeshData data;
    data.vertices.resize(vertices);
    data.parts.push_back({"surface", {}});
    return data;
}

}  // namespace

Shared<Mesh> MeshUtils::GetCube(float xSize, float ySize, float zSize) {
    MeshData data = OneSlot(8);
    const Vector3 size(xSize, ySize, zSize);
    // The bits of i choose the corner: bit 0 is x, bit 1 is z, bit 2 is y. Corner 5 is thus (0.5,
    // 0.5, -0.5) times the size. The index list below relies on this order.
    for (uint32_t i = 0; i < 8; ++i)
        data.vertices[i] = {(Vector3(i & 1, i >> 2 & 1, i >> 1 & 1) - 0.5f) * size, Vector3(0)};
    data.parts[0].indices = {1, 0, 4, 4, 5, 1, 2, 6, 4, 4, 0, 2, 3, 7, 6, 6, 2, 3,
                             5, 7, 3, 3, 1, 5, 6, 7, 5, 5, 4, 6, 2, 0, 1, 1, 3, 2};
    return Make<Mesh>(std::move(data));
}

// Rings of vertices from the upper to the lower pole.
Shared<Mesh> MeshUtils::GetSphere(float radius) {
    // The upper pole is vertex 0, then come 16 rings of 25, and the lower pole is 401.
    constexpr uint32_t kTop = 0, kBottom = 1 + kRings * kRow;
    MeshData data = OneSlot(kBottom + 1);
    const auto place = [&](uint32_t vertex, const Vector3& direction, const Vector2& uv) {
        data.vertices[vertex] = {direction * radius, Normalised(direction * radius), uv};
    };
    place(kTop, kUp, {0, 1});
    place(kBottom, -kUp, {0, 0});
    for (uint32_t ring = 0; ring < kRings; ++ring)
        for (uint32_t step = 0; step < kRow; ++step) {
            const float down = static_cast<float>(ring + 1) / static_cast<float>(kRings + 1);
            // The remainder puts the last vertex of a ring exactly on the first; only u differs, 1
            // instead of 0, so the texture closes at the seam.
            const float a = kPi * down, b = 2 * kPi * static_cast<float>(step % kSteps) / kSteps;
            place(1 + ring * kRow + step, {std::sin(a) * std::cos(b), std::cos(a), std::sin(a) * std::sin(b)},
                  {static_cast<float>(step) / kSteps, 1 - down});
        }

    std::vector<uint32_t>& indices = data.parts[0].indices;
    const auto add = [&](uint32_t a, uint32_t b, uint32_t c) { indices.insert(indices.end(), {a, b, c}); };
    for (uint32_t step = 0; step < kSteps; ++step) add(step + 2, step + 1, kTop);
    for (uint32_t ring = 0; ring + 1 < kRings; ++ring)
        for (uint32_t step = 0; step < kSteps; ++step) {
            const uint32_t current = 1 + ring * kRow + step, next = current + kRow;
            add(current, current + 1, next + 1);
            add(current, next + 1, next);
        }
    // Counts back from the lower pole through the last ring, 376 to 400; the first triangle is
    // 401, 399, 400.
    for (uint32_t step = 0; step < kSteps; ++step) add(kBottom, kBottom - 2 - step, kBottom - 1 - step);
    return Make<Mesh>(std::move(data));
}

SplineUtils::Ribbon SplineUtils::GenerateMeshForSplineSection(const Spline& spline, float start, float end) {
    constexpr size_t kWidths = 2;
    const int length = ToInt32(std::floor(spline.Distance(end) - spline.Distance(start)));
    // Also catches an end that lies before the start. From here on there are at least two rows, so
    // rows - 1 below is never zero.
    if (length < 1) return {};

    // Two rows for each whole unit of length: 3.7 gives 6 rows, 12 vertices and 10 triangles. The
    // rows are spaced evenly in the spline's parameter, not in distance.
    const auto rows = static_cast<uint32_t>(2 * length);
    Ribbon ribbon{std::vector<Vector3>(2 * rows), {}};
    for (uint32_t i = 0; i < rows; ++i) {
        const float place = start + (end - start) / static_cast<float>(rows - 1) * static_cast<float>(i);
        const Spline::Frame frame = spline.At(place);
        const Vector3 side = Cross(frame.up, frame.tangent), widths = spline.Value(kWidths, place);
        // One edge fills the first half of the array and the other the second, so vertex i faces
        // vertex rows + i.
        ribbon.vertices[i] = frame.position + side * std::abs(widths.y);
        ribbon.vertices[rows + i] = frame.position - side * std::abs(widths.x);
    }
    for (uint32_t i = 0; i + 1 < rows; ++i)
        ribbon.triangles.insert(ribbon.triangles.end(), {i, i + rows, i + 1, i + 1, i + rows, i + rows + 1});
    return ribbon;
}

// The sky from above and the ground from below, blended in between.
Vector3 LightProbeUtil::SampleLightProbe(const Vector3& normal) {
    const Ref<SceneLighting> scene = First<SceneLighting>();
    const Shared<Environment> air = scene ? Resources::Load<Environment>(scene->environment) : nullptr;
    if (!air) return Vector3(0);
    const Vector3 above = air->SkyLight() * air->ambient, below = air->ground * air->ambient;
    // Starts at zero, so only the constant and the y term count. With 0.8 above and 0.2 below they
    // are 0.5 and 0.3: a normal straight up gives 0.8, a level one 0.5, one straight down 0.2.
    Coefficients sample{};
    for (int channel = 0; channel < 3; ++channel) {
        sample[static_cast<size_t>(channel)][0] = (above[channel] + below[channel]) / 2;
        sample[static_cast<size_t>(channel)][1] = (above[channel] - below[channel]) / 2;
    }
    return ShadeSH9(sample, normal);
}

// Expects a normal of length 1 and doesn't normalise it. Coefficient 6 is weighted by 3z² - 1,
// which is why it appears twice in the sum.
Vector3 LightProbeUtil::ShadeSH9(const Coefficients& coefficients, const Vector3& normal) {
    const auto [x, y, z] = std::array{normal.x, normal.y, normal.z};
    Vector3 light;
    for (int channel = 0; channel < 3; ++channel) {
        const std::array<float, 9>& k = coefficients[static_cast<size_t>(channel)];
        light[channel] = k[0] + x * k[3] + y * k[1] + z * k[2] - k[6] + x * y * k[4] + y * z * k[5] +
                         3 * z * z * k[6] + z * x * k[7] + (x * x - y * y) * k[8];
    }
    return light;
}

}  // namespace torvex
