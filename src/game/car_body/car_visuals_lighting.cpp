// The light that falls on a car, and the light of its own lamps.
#include "core/motion.h"
#include "game/car_body/car_physics.h"
#include "game/car_body/car_shadow.h"
#include "game/car_body/car_visuals.h"
#include "game/scenery/shader_lods.h"

namespace torvex::game {
namespace {

// Of the glows on the ground: metres, and multiples of the car's width.
constexpr float k_headlightLength = 6, k_headlightLengthOffset = -0.6f, k_headlightWidthScalar = 3;
// The brake glow's offset is positive and the headlight's negative, yet both slide the glow in
// under the car, because one lies behind the tail and the other ahead of the nose.
constexpr float k_brakelightLength = 3, k_brakelightLengthOffset = 0.3f, k_brakelightWidthScalar = 2.5f;

// What all materials get in one frame, and which of it is new.
struct Lighting {
    // Held by reference, so the set passed in must live as long as this struct, which is one call
    // of UpdateLighting.
    const ActiveReflectionCubemaps& cubemaps;
    bool SetCubemapsToNull, UpdateCubemap1, UpdateCubemap2, UpdateCubemapBlend, UpdateCubemapShaderKeywords;
    bool UpdateLightingMaterialProperties = false, UpdateLightingShaderKeywords = false;
    Vector4 ambient{0};
    Matrix4 directions{0}, colours{0};  // a row for each light; those with highlights come first
    int specularLights = 0;

    // Compares the new set with the one the materials hold. Going from two cubemaps to none raises
    // just SetCubemapsToNull and the keyword flag, since the other three ask for a Count above
    // zero.
    Lighting(const ActiveReflectionCubemaps& now, const ActiveReflectionCubemaps& last)
        : cubemaps(now),
          SetCubemapsToNull(now.Count == 0 && last.Count != 0),
          UpdateCubemap1(now.Count > 0 && now.Cubemaps[0] != last.Cubemaps[0]),
          UpdateCubemap2(now.Count > 1 && now.Cubemaps[1] != last.Cubemaps[1]),
          UpdateCubemapBlend(now.Count > 0 && now.Weights[0] != last.Weights[0]),
          UpdateCubemapShaderKeywords(now.Count != last.Count) {}

    // Runs only when the node has changed; raising UpdateLightingMaterialProperties at the end is
    // what makes SetLighting write these values.
    void Take(const InterpolatedSplineLightingNode& node) {
        InterpolatedSplineLight SplineLights[] = {node.Light1, node.Light2, node.Light3};
        int shining = 0;
        // Moves each light with highlights up behind those already found and keeps their order.
        // With speculars 0, 0.5 and 0.3 the second light goes to the front, then the third follows
        // it, giving 0.5, 0.3, 0. Lights that are pushed back have already been visited, so none
        // is missed.
        for (InterpolatedSplineLight& light : SplineLights)
            if (light.Specular != 0) std::rotate(SplineLights + shining++, &light, &light + 1);
        for (int row = 0; row < std::ssize(SplineLights); ++row) {
            directions[row] = Vector4(-SplineLights[row].Dir, 0);
            colours[row] = ShaderColours::ToLinear(SplineLights[row].Color, SplineLights[row].Specular);
        }
        // Indexing a glm matrix gives a column, so the lights were written as columns and are
        // turned into rows here. The fourth row stays zero, as there are three lights.
        directions = glm::transpose(directions);
        colours = glm::transpose(colours);
        ambient = {node.AmbientColor.r, node.AmbientColor.g, node.AmbientColor.b, node.AmbientColor.a};
        // With no highlights at all the count is still 1. Otherwise the quality level caps it: two
        // shining lights under a limit of 1 give 1, and the sorting above decides which one keeps
        // its highlight.
        specularLights = shining == 0 ? 1 : std::min(shining, ShaderLods::NumSpecularLights());
        UpdateLightingMaterialProperties = true;
    }
};

// Writes to one material just what the flags call for. A null material is skipped, so callers can
// pass optional ones unchecked.
void SetLighting(const CarLighting& own, Material* material, const Lighting& lighting) {
    if (!material) return;
    if (lighting.UpdateLightingMaterialProperties) {
        material->Set(own.LightAmbientColorPropertyID, lighting.ambient);
        material->Set(own.LightDirsPropertyID, lighting.directions);
        material->Set(own.LightColorsPropertyID, lighting.colours);
    }
    if (lighting.UpdateLightingShaderKeywords)
        InterpolatedSplineLighting::SetShaderKeywords(*material, lighting.specularLights);

    const ActiveReflectionCubemaps& active = lighting.cubemaps;
    // When this flag is up the three cubemap flags below are down, so nothing writes over the null
    // cubemap or the blend of 0.
    if (lighting.SetCubemapsToNull) {
        ReflectionCubemap::SetNullShaderProperties(*material, own.ReflectionCubemapPropertyIDs[0]);
        material->Set(own.ReflectionCubemapBlendID, 0.0f);
    }
    if (lighting.UpdateCubemap1)
        active.Cubemaps[0]->SetShaderProperties(*material, own.ReflectionCubemapPropertyIDs[0]);
    if (lighting.UpdateCubemap2)
        active.Cubemaps[1]->SetShaderProperties(*material, own.ReflectionCubemapPropertyIDs[1]);
    if (lighting.UpdateCubemapBlend) material->Set(own.ReflectionCubemapBlendID, active.Weights[0]);
    if (lighting.UpdateCubemapShaderKeywords) active.SetShaderKeywords(*material);
}

void UpdateAOPlanes(const CarWheelLooks& wheels, Material* material, const Vector4& horizontal,
                    const Vector4& vertical) {
    if (!material) return;
    material->Set(wheels.AOHorizPlanePropertyID, horizontal);
    material->Set(wheels.AOVertPlanePropertyID, vertical);
}

// The halos of a pair of lamps, and their light on the road.
void ShowGlows(const CarLighting& lamps, const Shared<Material>& material, const Vector4& colour,
               const CarVisuals::Renderers& sprites, const Ref<CarLightGroundGlow>& ground, float level,
               bool isOn) {
    // Only the alpha follows the level: an alpha of 0.8 at level 0.45 becomes 0.36, and the hue
    // stays.
    if (material) material->Set(lamps.ColorPropertyID, Vector4(Vector3(colour), colour.w * level));
    for (const Ref<MeshRenderer>& sprite : sprites)
        if (sprite) sprite->SetEnabled(isOn);
    if (!ground) return;
    ground->Opacity(level);
    ground->Enable(isOn);
}

}  // namespace

// ---------------------------------------------------------------- the light of the place

void CarVisuals::UpdateLighting(const Ref<SplineLightingNode>& nearest) {
    // The lights are looked up at the body's origin, the reflections at the centre of its bounds.
    UpdateLighting(InterpolatedSplineLighting::GetLights(nearest, VisualBodyTransform->Position()),
                   ReflectionCubemaps::GetActiveReflections(GetVisualBodyCentre()));
}

void CarVisuals::UpdateLighting(const InterpolatedSplineLightingNode& node,
                                const ActiveReflectionCubemaps& cubemaps) {
    // Has to be built before the cache is overwritten at the end, or no change would be seen.
    Lighting lighting(cubemaps, LastActiveReflectionCubemaps);
    // Starts from the cached count, so that an unchanged node leaves the keyword flag below down.
    lighting.specularLights = LastSpecLightCount;
    if (!InterpolatedSplineLightingNode::Compare(node, LastActiveInterpolatedSplineLightingNode))
        lighting.Take(node);
    lighting.UpdateLightingShaderKeywords = lighting.specularLights != LastSpecLightCount;

    // Once duplicated, the car writes to its own copies, and only to those now in the active
    // lists. Before that it writes to the original materials.
    if (MaterialsDuplicated) {
        for (const Shared<Material>& material : ActiveBodyPaintMaterials)
            SetLighting(*this, material.Get(), lighting);
        for (const Shared<Material>& material : ActiveBodyDetailMaterials)
            SetLighting(*this, material.Get(), lighting);
        SetLighting(*this, BrakeCaliperMaterial.Get(), lighting);
        SetLighting(*this, DetailsWheelMaterial.Get(), lighting);
    } else {
        SetLighting(*this, OriginalPaintMaterial.Get(), lighting);
        for (const Shared<Material>& material : BodyDetailMaterials)
            SetLighting(*this, material.Get(), lighting);
    }
    const Pose body = VisualBodyTransform->WorldPose();
    // The first plane has the body's right axis as its normal and parts left from right; the
    // second has the up axis and parts above from below. Both pass through the body's origin and
    // are written in each call, as they move with the car.
    const Vector4 horizontal = MathUtils::PlaneToVector4(body.Direction(kRight), body.position);
    const Vector4 vertical = MathUtils::PlaneToVector4(body.Direction(kUp), body.position);
    // The array may hold nulls, which both functions skip.
    for (Material* material : WheelMaterials()) {
        SetLighting(*this, material, lighting);
        UpdateAOPlanes(*this, material, horizontal, vertical);
    }
    UpdateAOPlanes(*this, DetailsWheelMaterial.Get(), horizontal, vertical);

    // The cache is updated after the last material is written. The node is kept only if it was
    // taken, so the cache names the one that the materials really hold.
    LastActiveReflectionCubemaps.CopyFrom(cubemaps);
    LastSpecLightCount = lighting.specularLights;
    if (lighting.UpdateLightingMaterialProperties) LastActiveInterpolatedSplineLightingNode = node;
}

void CarLighting::InitShaderProperties() {
    ReflectionCubemapPropertyIDs.clear();
    // Slots count from 1 but the vector from 0, so index 0 holds the names for slot 1. Clearing
    // first lets this be called again.
    for (int slot = 1; slot <= ActiveReflectionCubemaps::MaxCubemaps; ++slot)
        ReflectionCubemapPropertyIDs.emplace_back(slot);
    ClearCachedLightingData();
}

void CarLighting::ClearCachedLightingData() {
    LastSpecLightCount = -1;
    // A Count of -1 equals no real count, so the next update sets the cubemap keywords again, and
    // the null cubemap if there is none here.
    LastActiveReflectionCubemaps = {.Count = -1};
    LastActiveInterpolatedSplineLightingNode = InterpolatedSplineLightingNode::Default();
}

// ---------------------------------------------------------------- lamps

void CarLighting::UpdateLights(bool brakeLightsOn, bool mainLightsOn, bool instant) {
    constexpr float kFadeSpeed = 8;         // per second
    constexpr float kBrakeAtNight = 0.45f;  // the brake lamps' level while only the main lights are on
    // At 60 frames a second a step is 8 / 60, about 0.13, so a full fade takes an eighth of a
    // second. An instant step of 1 covers the whole range in either direction.
    const float step = instant ? 1 : kFadeSpeed * Clock::Step(), least = mainLightsOn ? kBrakeAtNight : 0;
    // Rising stops at 1 and falling at the floor. When the main lights come on with the brakes
    // off, the level goes from 0 to 0.45 at once; when they go off it fades from there to 0.
    const float brake = BrakeLightTimer =
        brakeLightsOn ? std::min(BrakeLightTimer + step, 1.0f) : std::max(BrakeLightTimer - step, least);
    const float main = MainLightTimer = Clamp01(MainLightTimer + (mainLightsOn ? step : -step));

    const float rear = main * RearLightBrightness;
    // The tail light is in x and the brake light in y, so one material shows both.
    if (BrakeLightMaterial) BrakeLightMaterial->Set(EmissiveMasksPropertyID, Vector4(rear, brake, 0, 0));
    if (HeadLightMaterial) HeadLightMaterial->Set(EmissiveMasksPropertyID, Vector4(main, 0, 0, 0));
    // The stronger of the two sets the glow: with full main lights and no braking, 0.5 from the
    // default rear brightness beats 0.45.
    ShowGlows(*this, BrakeLightGlowMaterial, BrakeLightGlowColor, BrakelightGlows, CarBrakelightGroundGlow,
              std::max(brake, rear), brake > 0);
    ShowGlows(*this, HeadLightGlowMaterial, HeadLightGlowColor, HeadlightGlows, CarHeadlightGroundGlow, main,
              main > 0);
}

void CarVisuals::CreateLightGroundGlows() {
    const auto& [centre, extents] = LocalBodyBounds;
    // Gives none if the glow can't be made, which ShowGlows accepts.
    const auto create = [&](const char* name, float ahead, float widths, float length) {
        const Ref<CarLightGroundGlow> glow = InstantiateAs<CarLightGroundGlow>(name, GetNode());
        if (!glow) return glow;
        // Turned by 90 degrees about x the glow lies flat, and its own y, scaled by the length,
        // runs along the car.
        glow->GetNode()->SetLocalPose({{0, 0, ahead}, FromEuler({90, 0, 0})});
        // Extents are half sizes, hence the 2: with 0.9 m and a factor of 3 the glow is 5.4 m
        // wide.
        glow->GetNode()->SetLocalScale({2 * LocalBodyBounds.extents.x * widths, length, 1});
        glow->RigidBody = CarPhysics && CarPhysics->RigidBody ? CarPhysics->RigidBody->GetNode() : GetNode();
        return glow;
    };
    const float nose = centre.z + extents.z, tail = centre.z - extents.z;
    // With no template offset the centre is 3 - 0.6 = 2.4 m ahead of the nose, so a glow 6 m long
    // begins 0.6 m behind it.
    CarHeadlightGroundGlow = create("CarHeadlightGroundGlow",
                                    nose + k_headlightLength / 2 + k_headlightLengthOffset + HeadlightOffset,
                                    k_headlightWidthScalar * HeadlightWidthScale, k_headlightLength);
    // Mirrored at the tail: the centre is 1.5 - 0.3 = 1.2 m behind it, and the near edge 0.3 m
    // under the car.
    CarBrakelightGroundGlow =
        create("CarBrakelightGroundGlow",
               tail - k_brakelightLength / 2 + k_brakelightLengthOffset + BrakelightOffset,
               k_brakelightWidthScalar * BrakelightWidthScale, k_brakelightLength);
}

}  // namespace torvex::game
