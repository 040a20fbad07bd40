// Everything that is drawn of one car. The car's controller, or a DisplayCar, tells it what to show.
//
// Names sort its parts: "Car Paint" and "Car Detail" in a shader's title; "wheel", "tyre", "caliper", "head", "brake"
// and "badge" in a material's name; "spoke", "blur" and "caliper" in those of a wheel's children. A wheel's x axis
// points out of the car. Each story has a file: car_visuals_paint.cpp, _lighting, _wheels, _proxies,
// _particles.
#pragma once

#include "engine/engine.h"
#include "engine/render/mesh.h"
#include "game/car_body/car_wheel.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_variant.h"
#include "game/scenery/reflection_cubemap.h"
#include "game/scenery/spline_lighting.h"

namespace torvex {
class ParticleSystem;
class Rigidbody;
class WheelCollider;
struct Contact;
}  // namespace torvex

namespace torvex::game {

class CarController;
class CarLightGroundGlow;
class CarPhysics;
class CarResources;
class CarShadow;
class DriverController;
class ExhaustFlameController;
class GlobalCarParams;

class CarVisuals : public Component {
    REGISTERED(CarVisuals)
public:
    static constexpr int LodCount = 3;
    static constexpr int OpaqueWheelRenderQueue = 2030, AlphaWheelRenderQueue = 3000, BadgeRenderQueue = 3001;
    static constexpr Topic LogTopic = Topic::Cars;

    // The kind of a detail material, told by its keyword.
    NESTED_ENUM(eShaderType, int32_t, DEFAULT, TYRE, WHEEL, BADGE, LIGHT, LIGHT_GLASS, WINDOW, CARBON_FIBRE,
                BRAKE_CALIPER, LIGHT_GLASS_TINTED)

    using Nodes = std::vector<Ref<Node>>;
    using Renderers = std::vector<Ref<MeshRenderer>>;
    using WheelRenderers =
        std::array<Ref<MeshRenderer>, CarWheel::Count>;  // none where a wheel lacks the part

    // The panels of one detail level.
    struct LodMeshVariants {
        REGISTERED_VALUE(LodMeshVariants)
        // Which of the meshes that come with the car's resources a panel shows.
        struct MeshInfo {
            REGISTERED_VALUE(MeshInfo)
            Ref<MeshRenderer> MeshFilter;
            std::string MeshName;
        };

        Ref<Node> Parent;
        std::vector<MeshInfo> MeshInfos;
        Nodes Bases, Badges, Doors, WingMirrors, Skirts, Boots, Bonnets, Roofs, Spoilers, FrontBumpers,
            RearBumpers, FrontWings, RearWings;

        void SetLayer(int layer) const;
    };
    // A part of a wheel, and its mesh for each detail level; all have the same slots.
    struct WheelLodInfo {
        REGISTERED_VALUE(WheelLodInfo)
        struct MeshInfo {
            REGISTERED_VALUE(MeshInfo)
            Asset<torvex::Mesh> Mesh;
            std::vector<Asset<Material>> Materials;  // none: the part keeps those that it has
        };

        int32_t OriginalLodIndex = 0;
        Ref<MeshRenderer> MeshFilter;
        std::vector<MeshInfo> LodMeshInfos;
    };
    struct Box {
        Vector3 centre{0}, extents{0};
    };

    // ================ the template

    Ref<Node> VisualBodyTransform;  // its parent holds all that is drawn
    Nodes WheelMeshes{CarWheel::Count};
    Ref<Node> SuspensionMesh;
    Nodes ExhaustPoints;
    Ref<Node> CameraLocationContainer, CameraLocationBonnet, CameraLocationGrill, CameraLocationLookBackClose,
        CameraLocationRearViewMirror;
    bool UseHighStartCameras = false;
    LodMeshVariants Lod0MeshVariants, Lod1MeshVariants, Lod2MeshVariants;
    std::vector<WheelLodInfo> WheelLodInfos;
    Asset<Mesh> m_depthProxyMeshBody, m_depthProxyMeshWheel;  // else proxies are made of what is shown
    float m_visualBodyBoundsOffset = 0;                       // metres that the body's centre lies higher
    bool m_customiseSpareTyre = false;

    // ---- wheels
    float MaxWheelBlurSpeed = 30, MaxWheelBlurOpacity = 0.75f;  // mph
    float WheelAODepthScale = 0.5f, WheelAODepthOffset = 0.5f, WheelAOHeightScale = 0.5f,
          WheelAOHeightOffset = 0.5f;
    float WheelDriftEmissionStartSlip = 0.1f, WheelDriftEmissionEndSlip = 0.3f,
          WheelDriftEmissionMaxDist = 80;
    // How high a hub may rise over its collider.
    float MaxWheelCompressionFront = std::numeric_limits<float>::infinity();
    float MaxWheelCompressionRear = std::numeric_limits<float>::infinity();
    bool WheelBackfaceBlocker = true;
    Asset<Template> WheelBackfaceBlockerPrefab;

    // ---- the body's sway: degrees, and speeds in mph
    float BodyPitchAccelForce = -1, BodyPitchAccelMax = 3, BodyPitchDecelMax = 3,
          BodyPitchHeightScale = 0.01f;
    float BodyPitchForceSmoothing = 0.95f, BodyPitchMaxForceSpeed = 10, BodyPitchMaxSpeed = 40;
    float BodyRollForce = -0.05f, BodyRollMax = 10, BodyRollHeightScale = 0.005f,
          BodyRollForceSmoothing = 0.9f;

    // ---- lamps
    float RearLightBrightness = 0.5f;
    float HeadlightOffset = 0, HeadlightWidthScale = 1, BrakelightOffset = 0, BrakelightWidthScale = 1;

    // ================ the car as it stands; each reference may be none

    Ref<game::CarController> CarController;
    Ref<game::CarPhysics> CarPhysics;
    Shared<game::CarResources> CarResources;
    Ref<game::CarShadow> CarShadow;
    Ref<DriverController> Driver;
    Ref<CarLightGroundGlow> CarHeadlightGroundGlow, CarBrakelightGroundGlow;
    Renderers HeadlightGlows, BrakelightGlows;
    WheelRenderers WheelMeshRenderers, WheelSpokeMeshRenderers, WheelSpokeBlurredMeshRenderers,
        BrakeCaliperMeshRenderers;
    Ref<Node> CarDepthProxy, CarShadowProxy, CarGhostProxy;

    Shared<CarVariant> Variant;
    int Lod = 0;          // set by SetLod; 0 is the finest
    Box LocalBodyBounds;  // in the body's space
    // Metres by which the rear wheels look larger than they drive, and the front wheels larger than those.
    float WheelRadiusOffset = 0, FrontWheelRadiusOffset = 0;
    float FrontWheelCamber = 0, RearWheelCamber = 0;
    bool CarShadowSupported = true;
    bool MaterialsDuplicated = false, WheelBlurEnabled = false;
    bool GhostEnabled = true, VisualMeshesEnabled = true;
    float BrakeLightTimer = 0, MainLightTimer = 0;  // how far the lamps are lit, 0 to 1

    // ================ set-up (car_visuals.cpp)

    CarVisuals();
    ~CarVisuals() override;
    void OnCreate() override;
    void OnLateUpdate() override { UpdateProxies(); }
    void OnDestroy() override;

    void SetController(Ref<game::CarController> controller) { CarController = std::move(controller); }
    void SetPhysics(Ref<game::CarPhysics> physics) { CarPhysics = std::move(physics); }
    void SetResources(Shared<game::CarResources> resources) { CarResources = std::move(resources); }

    void InitShaderProperties();
    // Gives the car its own copies of its materials, and the shared ones back.
    void DuplicateMaterials();
    void UnDuplicateMaterials();
    void InitMaterialProperties();
    void FindActiveMeshesAndMaterials();
    static eShaderType GetDetailShaderType(const Material& material);
    static bool IsWheelMaterial(const Material& material);

    void SetLod(int lod);
    int FixMeshLod(int lod) const;  // the nearest finer level that the car has
    void ResetWheelLods();          // the wheels keep their first meshes from now on
    void SetLayer(int mesh, int suspension, int wheel, int headlights, int brakelights, int shadow);

    bool Visible() const { return VisualBodyTransform->IsActiveSelf(); }
    void SetVisible(bool isVisible);
    void EnableVisualMeshes(bool enable);
    void EnableShadow(bool enable);
    // To see what they cost: these parts are drawn with the library's plainest shader from now on.
    void KillBodyShaders();
    void KillWheelShaders();
    void Reset();

    // ================ paint, decals and tints (car_visuals_paint.cpp)

    void ApplyVariant(const Shared<CarVariant>& variant);
    void ApplyVariant();  // the same again, at the present level
    const Shared<Material>& GetPaintMaterial() const { return DefaultPaintMaterial; }
    const Shared<Material>& GetWheelMaterial() const { return FrontWheelSpokesMaterial; }
    const Shared<Material>& GetCaliperMaterial() const { return BrakeCaliperMaterial; }
    static Vector4 EstimatedShaderDiffuseColour(const CarPaintLibrary::ColorProperties& colour);
    static Vector4 EstimatedShaderPaintDiffuseColour(const CarPaintLibrary::PaintColorProperties& colours,
                                                     CarPaintLibrary::eBodyMaterial material);

    // ================ light (car_visuals_lighting.cpp)

    // In each frame. Only what has changed is written.
    void UpdateLighting(const InterpolatedSplineLightingNode& node, const ActiveReflectionCubemaps& cubemaps);
    void UpdateLighting(
        const Ref<SplineLightingNode>& nearest);  // with what it and the scene's boxes give here
    void ClearCachedLightingData();
    void UpdateLights(bool brakeLightsOn, bool mainLightsOn, bool instant);
    void CreateLightGroundGlows();

    // ================ wheels and sway (car_visuals_wheels.cpp); degrees

    void UpdateVisualWheels(const std::vector<Ref<WheelCollider>>& colliders, float visualSteerAngleL,
                            float visualSteerAngleR, float frontWheelSpeedMPH, float rearWheelSpeedMPH,
                            float startlineWheelSpeedNormalised);
    // Of a recorded drive, whose colliders don't move. An axle's extension is the local height of its wheels.
    void UpdateVisualWheels(float frontAxleExtension, float rearAxleExtension, float visualSteerAngleL,
                            float visualSteerAngleR, float frontWheelSpeedMPH, float rearWheelSpeedMPH,
                            float frontWheelsRps, float rearWheelsRps, float startlineWheelSpeedNormalised);
    void UpdateWheelBlur(float frontWheelSpeedMPH, float rearWheelSpeedMPH,
                         float startlineWheelSpeedNormalised);
    void UpdateBodyRoll(const Vector3& look, float speedMS, float carAngle);
    void ApplyBodyRollTransform(const Vector3& pitchAxis, float pitch, float roll);
    static Vector3 CalculateBobble(const Vector3& position, const Vector3& up, float amount,
                                   float speedSquared);
    static Vector3 GetFloorPos(const WheelCollider& collider);
    // A share that is kept in each of 60 steps a second, for the step that runs now.
    static float GetTimeAdjustedFilterDamping(float damping);

    // ================ proxies, ghost look and mounts (car_visuals_proxies.cpp)

    void CreateDepthProxies();
    void CreateGhostProxies();
    void UpdateProxies();
    void EnableGhost(bool enable);
    void SetGhostOpacity(float opacity);  // 0: the car; 1: only its ghost; both in between
    Pose GetRearViewMirrorTransforms();
    void SetGrillCameraPosition();
    Vector3 GetVisualBodyCentre() const;

    // ================ dust, spray, flames and sparks (car_visuals_particles.cpp); only in races

    static constexpr size_t kFloorsWithParticles = static_cast<size_t>(eFloorMaterial::Reset) + 1;
    using ParticleSystems = std::vector<Ref<ParticleSystem>>;
    // One effect of one wheel.
    struct WheelParticle {
        Ref<ParticleSystem> m_root;  // none where a floor has no effect
        ParticleSystems m_allParticles;
        std::vector<Vector2> m_startLifetimes, m_startSpeeds, m_startSizes;  // as a front wheel's were made
        bool m_isPlaying = false;
    };
    using WheelParticles = std::array<WheelParticle, kFloorsWithParticles>;  // by floor

    // Opponents get the cheaper form of an effect, where there is one.
    void CreateParticleSystems(const GlobalCarParams& tuning, float wheelRadius,
                               eFloorMaterial startlineFloor, bool isPlayer, float wheelRadiusOffset);
    void InitTrails();
    // For each wheel, in each step. Only the floor's effect plays, and only above an alpha of 0.1.
    void UpdateParticleSystems(size_t wheel, eFloorMaterial floor, float alpha, bool isCountdown,
                               float sideSlip);
    void EnableExhaustFlames(bool enable, bool superBoost);
    // True when it rubs along another car and is the faster one there; sparks then fly.
    bool UpdateTradingPaintParticles(const Contact& contact, const Rigidbody& own, bool isFirstImpact);
    WheelParticles& ParticlesOfWheel(size_t wheel);

private:
    struct DuplicateMaterialUndo {
        Ref<MeshRenderer> Renderer;
        int Index;
        Shared<torvex::Material> Material;
    };
    struct Panel;
    struct Lighting;
    using Materials = std::vector<Shared<Material>>;

    // ---- the log, on the topic of cars
    template <class... A>
    void Info(std::string_view text, const A&... values) const {
        Debug::Log({LogTopic, this}, text, values...);
    }
    template <class... A>
    void Warn(std::string_view text, const A&... values) const {
        Debug::LogWarning({LogTopic, this}, text, values...);
    }
    template <class... A>
    void Error(std::string_view text, const A&... values) const {
        Debug::LogError({LogTopic, this}, text, values...);
    }

    // ---- set-up
    void FindOriginalMaterials();
    void FindBodyMaterials(const Ref<MeshRenderer>& renderer, const Shared<Material>& material);
    void FindWheelParts(size_t wheel);
    void AddMeshLodScript(const MeshRenderer& renderer, bool isCaliper) const;
    Shared<Material> DuplicateBodyMaterial(const Shared<Material>& source);
    Shared<Material> DuplicateWheelMaterial(const Shared<Material>& source, const WheelRenderers& renderers,
                                            size_t left, bool forceBlending = false);
    void ReplaceMaterial(const Ref<MeshRenderer>& renderer, const Shared<Material>& old,
                         const Shared<Material>& with);
    std::array<Material*, 8> WheelMaterials() const;  // each may be none
    Renderers AllRenderers(Inactive inactive) const;
    const LodMeshVariants& MeshVariantsOf(int lod) const;
    static bool IsPaint(const Material& material);
    bool IsFirstOfItsKind(std::string fault);

    // ---- paint
    static std::span<const Panel> Panels();  // all but the body
    void ApplyMeshVariants(const CarVariant& variant, int lod);
    void ApplyMeshVariants(const LodMeshVariants& set, const CarVariant& variant, bool isActive);
    void TakeLodMeshes(const LodMeshVariants& set);
    void ApplyMeshVariant(const std::string& meshName, const Nodes& meshes, const Shared<Material>& paint);
    void CreateWheelBackfaceBlockers();
    void ApplyPaintProperties(const CarPaintLibrary::PaintMaterialProperties& finish,
                              const CarPaintLibrary::PaintColorProperties& colours, bool noDecals,
                              Material& material) const;
    void ApplyDecalProperties(bool noDecals, Material& material) const;
    void ApplyWindowProperties() const;
    void ApplyWheelProperties() const;

    // ---- light
    void UpdateLighting(Material* material, const Lighting& lighting) const;
    void UpdateAOPlanes(Material* material, const Vector4& horizontal, const Vector4& vertical) const;
    void ShowGlows(const Shared<Material>& material, const Vector4& colour, const Renderers& sprites,
                   const Ref<CarLightGroundGlow>& ground, float level, bool isOn) const;

    // ---- wheels
    void UpdateCaliper(size_t wheel, float left, float right);
    void UpdateAxleBlur(size_t left, float blur);
    void UpdateTyreBlur(const Shared<Material>& tyre, float blur) const;

    // ---- proxies
    Shared<Mesh> CreateDepthProxyMeshCar(std::vector<Shared<Mesh>>& body) const;
    Ref<Node> CreateProxyObject(const std::string& material, const std::string& name, bool shadowsOnly,
                                int layer, Shared<Material>& own) const;
    void EnableGhostProxies(bool enable);
    void DestroyProxies();
    void CreateRearViewMirrorCameraPosition(const Box& body);

    // ---- particles
    WheelParticle CreateWheelParticle(const std::string& name, size_t wheel, float size, float lift) const;
    static void GetInitialProperties(WheelParticle& entry);
    static void InvertLocalRotations(const ParticleSystems& systems);
    static void UpdateParticleSystems(WheelParticles& entries, eFloorMaterial floor, float alpha);
    static void SetParticlesAlpha(const ParticleSystems& systems, float alpha);
    static void SetFrontParticlesSideSlip(const WheelParticles& entries, float sideSlip);
    void SetWaterSplashParticles(const WheelParticles& entries, size_t wheel, size_t otherWheel) const;
    static void DestroyWheelParticle(WheelParticle& entry);
    void DestroyParticleSystems();

    Ref<Node> m_particleRoot;
    WheelParticles m_wheelParticlesLeft, m_wheelParticlesRight;  // of the rear wheels
    WheelParticles m_wheelParticlesLeftFront, m_wheelParticlesRightFront;
    WheelParticle m_wheelParticlesStartlineLeft, m_wheelParticlesStartlineRight;  // only the player's car
    Ref<ParticleSystem> m_tradingPaintParticles;
    float m_shapeRadius = 0.2f;  // metres round a touch from which sparks fly, on average
    std::vector<Ref<ExhaustFlameController>> ExhaustFlameControllers;
    Shared<Template> m_brakeLightTrailPrefab, m_exhaustTrailPrefab;  // at hand, but no car draws trails

    // ---- the parameters that change while it drives
    const PropertyID LightAmbientColorPropertyID{"_LightAmbientColor"}, LightDirsPropertyID{"_LightDirs"},
        LightColorsPropertyID{"_LightColors"}, ReflectionCubemapBlendID{"_ReflectionCubemapBlend"};
    const PropertyID EmissiveMasksPropertyID{"_EmissiveMasks"}, ColorPropertyID{"_Color"};
    const PropertyID AOHorizPlanePropertyID{"_AOHorizPlane"}, AOVertPlanePropertyID{"_AOVertPlane"},
        AOPlaneScaleAndOffsetsPropertyID{"_AOPlaneScaleAndOffsets"};
    const PropertyID WheelBlurPropertyID{"_AlbedoBlurAmount"},
        WheelSpokesOpacityPropertyID{"_WheelSpokesOpacity"};
    const PropertyID GhostShaderDensityPropertyID{"_Density"};
    const PropertyID WheelMatricesPropertyID[CarWheel::Count] = {"_WheelMatrices0", "_WheelMatrices1",
                                                                 "_WheelMatrices2", "_WheelMatrices3"};
    std::vector<game::ReflectionCubemapPropertyIDs> ReflectionCubemapPropertyIDs;  // by slot

    // ---- what all cars of the model share
    bool FoundOriginalMaterials = false;
    Shared<Material> OriginalPaintMaterial, OriginalWheelMaterial, OriginalTyreMaterial,
        OriginalBrakeCaliperMaterial, OriginalBrakeLightGlowMaterial, OriginalHeadLightGlowMaterial;
    Shared<Texture> DecalTexture;

    // ---- this car's own
    Shared<Material> DefaultPaintMaterial, DoorPaintMaterial, WingMirrorPaintMaterial, SkirtPaintMaterial,
        BootPaintMaterial, BonnetPaintMaterial, RoofPaintMaterial, SpoilerPaintMaterial,
        FrontBumperPaintMaterial, RearBumperPaintMaterial, FrontWingPaintMaterial, RearWingPaintMaterial;
    Shared<Material> FrontWheelMaterial, RearWheelMaterial, FrontTyreMaterial, RearTyreMaterial,
        FrontWheelSpokesMaterial, RearWheelSpokesMaterial, FrontWheelSpokesBlurredMaterial,
        RearWheelSpokesBlurredMaterial, BrakeCaliperMaterial, DetailsWheelMaterial;
    Shared<Material> BrakeLightMaterial, HeadLightMaterial, BrakeLightGlowMaterial, HeadLightGlowMaterial;
    Vector4 BrakeLightGlowColor{0}, HeadLightGlowColor{0};
    Materials BodyDetailMaterials;
    std::vector<DuplicateMaterialUndo> DuplicateMaterialsUndoList;

    // ---- what is shown now
    std::vector<Shared<Mesh>> ActiveBodyMeshes;
    Materials ActiveBodyPaintMaterials, ActiveBodyDetailMaterials;
    std::array<Ref<Node>, CarWheel::Count> m_wheelBackFaceBlockers;
    std::vector<std::string> m_faults;  // that the log has heard of

    // ---- the light that the materials hold
    InterpolatedSplineLightingNode LastActiveInterpolatedSplineLightingNode;
    ActiveReflectionCubemaps LastActiveReflectionCubemaps;
    int LastSpecLightCount = -1;

    // ---- motion
    std::array<float, CarWheel::Count> m_wheelTurns{};  // degrees that each has rolled
    float LastFrontWheelBlurAmount = 0, LastRearWheelBlurAmount = 0;
    float SmoothedPitchForce = 0, SmoothedRollForce = 0, LastCarSpeedMS = 0, LastCarAng = 0;
    Quaternion VisualBodyDefaultRotation{1, 0, 0, 0};
    Vector3 VisualBodyDefaultPosition{0};

    Shared<Mesh> CarDepthProxyMesh;
    Shared<Material> CarDepthProxyMat, CarShadowProxyMat, CarGhostProxyMat;
};

}  // namespace torvex::game
