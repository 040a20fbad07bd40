/*
 * Finds the reflection boxes that a position lies in and hands their cubes and walls to a
 * material. UpdateInfluence turns the node's place and scale into the half sizes that the tests
 * use. GetActiveReflections weighs the boxes of the shared list, sorts them and answers with none,
 * one or two and their shares. Find or Assign has to fill that list first; the answer and the
 * scratch list behind it are static and shared by all callers.
 */
#include "game/scenery/reflection_cubemap.h"

#include "engine/render/reflection.h"
#include "engine/render/renderer.h"
#include "game/scenery/shader_lods.h"

namespace torvex::game {
namespace {

void SetBox(Material& material, const ReflectionCubemapPropertyIDs& ids, const Vector4& posAndHDRScale,
            const Vector3& low, const Vector3& high) {
    material.Set(ids.PosAndHDRScaleID, posAndHDRScale);
    material.Set(ids.MinID, Vector4(low, 0));
    material.Set(ids.MaxID, Vector4(high, 0));
}

}  // namespace

DESCRIBE(ReflectionCubemap, Component) { FIELDS(FullInfluenceSize, InfluenceOffset, HDRScale, GUID); }
DESCRIBE(ReflectionCubemapBoxProjection, DataAsset) {
    FIELDS(CubemapPos, BoxMinX, BoxMaxX, BoxMinY, BoxMaxY, BoxMinZ, BoxMaxZ);
}

ReflectionCubemapPropertyIDs::ReflectionCubemapPropertyIDs(int slot)
    : CubemapID(Format("_ReflectionCubemap{0}", slot)),
      PosAndHDRScaleID(Format("_ReflectionCubemapPosAndHDRScale{0}", slot)),
      MinID(Format("_ReflectionCubemapMin{0}", slot)),
      MaxID(Format("_ReflectionCubemapMax{0}", slot)) {}

// ---------------------------------------------------------------- one box

void ReflectionCubemap::UpdateInfluence() {
    // A GUID that is already there stays, so a box keeps its identity when this runs again after a
    // move.
    if (GUID.empty()) GUID = Guid::Random().ToString();
    InfluenceCentre = GetNode()->Position() + InfluenceOffset;
    Extents = GetNode()->LocalScale() * 0.5f;
    FullInfluenceExtents = FullInfluenceSize * 0.5f;
}

bool ReflectionCubemap::Influences(const Vector3& position) const {
    return glm::all(glm::lessThanEqual(glm::abs(position - InfluenceCentre), Extents));
}

float ReflectionCubemap::CalculateInfluenceWeight(const Vector3& position) {
    constexpr float kThinnestBand = 1e-5f;  // metres; both boxes may end at the same wall
    // Per axis, how far the spot is on its way from the inner wall to the outer one. With half
    // sizes of 6 and 10, a spot 8 from the middle gets (8 - 6) / (10 - 6) = 0.5, and one at 4 gets
    // -0.5.
    const Vector3 depth = (glm::abs(position - InfluenceCentre) - FullInfluenceExtents) /
                          glm::max(Extents - FullInfluenceExtents, kThinnestBand);
    // The axis nearest to its rim decides. The box keeps the result, because GetActiveReflections
    // sorts and blends by it.
    return InfluenceWeight = std::max({depth.x, depth.y, depth.z});
}

void ReflectionCubemap::SetShaderProperties(Material& material, const ReflectionCubemapPropertyIDs& ids) {
    if (const Ref<ReflectionProbe> probe = Find<ReflectionProbe>(); probe && Renderer::IsRunning())
        Cubemap = probe->Cube();
    material.Set(ids.CubemapID, Cubemap);
    // Without a cube the scale goes out as 0, whatever HDRScale says.
    SetBox(material, ids, Vector4(GetNode()->Position(), Cubemap ? HDRScale : 0), InfluenceCentre - Extents,
           InfluenceCentre + Extents);
}

void ReflectionCubemap::SetNullShaderProperties(Material& material, const ReflectionCubemapPropertyIDs& ids) {
    material.Set(ids.CubemapID, Shared<Texture>());
    SetBox(material, ids, Vector4(0), Vector3(0), Vector3(0));
}

void ReflectionCubemapBoxProjection::SetShaderProperties(Material& material) const {
    SetBox(material, ReflectionCubemapPropertyIDs(1), Vector4(CubemapPos, 0), {BoxMinX, BoxMinY, BoxMinZ},
           {BoxMaxX, BoxMaxY, BoxMaxZ});
}

// ---------------------------------------------------------------- all boxes

void ActiveReflectionCubemaps::SetShaderKeywords(Material& material, bool blend) {
    material.Set(ReflectionCubemapKeywords[0], !blend);
    material.Set(ReflectionCubemapKeywords[1], blend);
}

void ReflectionCubemaps::Find() { AllCubemaps = All<ReflectionCubemap>(); }
void ReflectionCubemaps::Free() {
    AllCubemaps.clear();
    OverlappingCubemaps.clear();
    ActiveCubemaps = {};
}

const ActiveReflectionCubemaps& ReflectionCubemaps::GetActiveReflections(const Vector3& position) {
    ActiveCubemaps = {};
    if (AllCubemaps.empty()) return ActiveCubemaps;

    auto& found = OverlappingCubemaps;
    found.clear();
    for (const Ref<ReflectionCubemap>& box : AllCubemaps) {
        // References that have gone null are skipped, so the list may outlive some of its boxes.
        if (!box || !box->GetNode()->IsActive() || !box->Influences(position)) continue;
        const float weight = box->CalculateInfluenceWeight(position);
        const auto isShallower = [&](const auto& other) { return other->InfluenceWeight > weight; };
        // Keeps the list sorted from deepest to shallowest. Boxes of equal weight stay in the
        // order of AllCubemaps.
        found.insert(std::find_if(found.begin(), found.end(), isShallower), box);
    }
    if (found.empty()) {
        Debug::Log(Topic::Cubemaps, "No influencing cubemaps for car position: ({0:f4}, {1:f4}, {2:f4})",
                   position.x, position.y, position.z);
        return ActiveCubemaps;
    }

    const float first = found[0]->InfluenceWeight;
    // At 0 or less the spot is in the inner box of the deepest one, which then counts alone.
    if (found.size() == 1 || !ShaderLods::ReflectionCubemapBlending() || first <= 0)
        return ActiveCubemaps = {1, {1, 0}, {found[0], nullptr}};

    // Each counts by how deep the spot lies in it, and how shallow in the other. On both rims they count alike.
    const float second = found[1]->InfluenceWeight;
    // Weights of 0.2 and 0.6 give 0.6 * 0.8 = 0.48 and 0.2 * 0.4 = 0.08, so shares of 6/7 and 1/7.
    // The second share is 0 when the first weight reaches 0 or the second reaches 1, so nothing
    // jumps where blending starts or ends. A third box is ignored.
    const float own = second * (1 - first), other = first * (1 - second);
    const float share = own + other > 0 ? own / (own + other) : 0.5f;
    return ActiveCubemaps = {2, {share, 1 - share}, {found[0], found[1]}};
}

}  // namespace torvex::game
